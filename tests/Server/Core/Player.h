#pragma once

#include "Server/Combat/Fighter.h"
#include "Server/Core/GameWorld.h"

namespace Zelk::Protocol::Game {
struct PlayerSpawn;
}

namespace Server {

/// A character in the game.
class Player final : public Fighter {
public:
    Player(GameWorld& world, uint32_t crid, Character& who, GameWorld::Sink sink);

    Character& Who;
    bool LooksAround = false;    // the scene is loaded, and the others may be shown
    std::set<uint32_t> Seen;     // the objects that are shown
    Belongings More;             // what an area keeps only while the player is here

    void Send(const SPackMessage& message) const { _sink(message); }
    template <typename Messages>
    void SendAll(const Messages& messages) const
    {
        for (const SPackMessage& message : messages)
            Send(message);
    }
    void Tell(std::string_view text) const;    // the server's own words in the chat

    float MaxHp() const override;
    float MaxMp() const { return 100 + 10.0f * float(Who.Level); }
    void Gain(int64_t exp);
    void SetLevel(int32_t level);
    void Die();

    void GoTo(uint8_t scene, float x, float z);    // there, or within the scene
    void LookAround();                             // shows what came into view and hides what left it
    Zelk::Protocol::Game::PlayerSpawn Spawn() const;
    SPackMessage Appear() const override;
    void Tick(float seconds) override;

private:
    void OnDeath(Fighter& by) override;

    GameWorld::Sink _sink;
    float _sinceLook = 0;
};

}
