#pragma once

#include "Server/Core/WorldObject.h"

namespace Server {

struct BoxKind {
    uint32_t ExcelId, Actor, NameTextId;
    uint8_t GatherType;
    float Seconds, Scale;
    uint32_t Holds = 0;    // an item
    uint32_t Needs = 0;    // one that who gathers has to have; 0: none
    float BackAfter = 30;
};

/// Something that a player takes by staying beside it for long enough.
class GatherBox : public WorldObject {
public:
    static constexpr float Reach = 4;    // the client's 2, and what the server's walk may lag

    GatherBox(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, const BoxKind& kind)
        : WorldObject(world, crid, scene, x, z), _kind(kind)
    {}

    uint32_t NameTextId() const { return _kind.NameTextId; }
    SPackMessage Appear() const override;
    void Touched(Player& player) override;
    void Tick(float seconds) override;
    static void Disturb(Player& player);    // whatever he is gathering

protected:
    virtual bool Yield(Player& player) = 0;    // false: he can't have it, and it stays

    const BoxKind _kind;

private:
    void SetBy(uint32_t player);

    uint32_t _by = 0;    // who is at it
    float _left = 0;
};

}
