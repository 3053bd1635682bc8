#pragma once

#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/Core/SceneId.h"

#include <numbers>

namespace Server {

using Zelk::Protocol::Game::SPackMessage;

class GameWorld;
class Player;

/// Anything that stands in a scene and is seen there. The world owns it.
class WorldObject {
public:
    WorldObject(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z)
        : World(world), Crid(crid), Scene(scene), X(x), Z(z)
    {}
    virtual ~WorldObject() = default;

    GameWorld& World;
    const uint32_t Crid;
    uint8_t Scene;
    float X, Z;
    float Dir = 0;                                               // north
    static constexpr float South = std::numbers::pi_v<float>;    // where a player's camera stands at first

    virtual SPackMessage Appear() const = 0;    // what a player is told who comes to see it
    struct Mark {
        uint32_t NameText = 0;    // 0: none
        int32_t Picture = 0;      // 0: a dot
    };
    virtual Mark OnRadar(const Player& /*viewer*/) const { return {}; }    // also from afar, and on the map
    virtual void Touched(Player& /*by*/) {}
    virtual void Tick(float /*seconds*/) {}

    Zelk::Protocol::Game::SceneId SceneId() const { return Zelk::Protocol::Game::SceneId::Create(Scene, 0); }
    float DistanceTo(float x, float z) const;
    float DistanceTo(const WorldObject& other) const;    // infinite in another scene
    void TurnTo(float x, float z);
};

}
