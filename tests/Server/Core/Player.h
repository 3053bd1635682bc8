#pragma once

#include "Server/Combat/Fighter.h"
#include "Server/Core/GameWorld.h"

#include <unordered_set>

namespace Zelk::Protocol::Game {
struct PlayerSpawn;
}

namespace Server {

/// A character in the game.
class Player final : public Fighter {
public:
    Player(GameWorld& world, uint32_t crid, Character& who, GameWorld::Sink sink);

    Character& Who;
    bool LooksAround = false;             // the scene is loaded, and the others may be shown
    bool Flies = false;                   // along a line, as its client shows it
    std::unordered_set<uint32_t> Seen;    // the objects that are shown
    int32_t Refusals = 0;
    Belongings More;    // what an area keeps only while the player is here

    void Send(const SPackMessage& message) const { _sink(message); }
    template <typename Messages>
    void SendAll(const Messages& messages) const
    {
        for (const SPackMessage& message : messages)
            Send(message);
    }
    void Tell(std::string_view text) const;    // the server's own words in the chat
    void SayWhyItEnds(uint16_t why) const;     // before his line is closed
    void Call(std::string_view text) const;    // in the middle of the screen, above all windows
    void Refuse(std::string_view what);        // what no sound client asks, for its own rules forbid it: a test fails on it

    float MaxHp() const override;
    float MaxMp() const;
    void Gain(int64_t exp);
    void SetLevel(int32_t level);
    void Die();

    void GoTo(uint8_t scene, float x, float z);    // there, or within the scene
    void Arrive(const SceneStart& at);             // likewise, but beside whoever stands there already
    void PutAt(float x, float z) override;
    bool ComesTo(float x, float z);    // as its client says; false: it can't be there yet, and is put back
    bool KnowsItsPlace() const;        // its client has had the time to learn where it was put
    bool KnowsItIsDead() const;        // its client has had the time to learn of its death
    void LookAround();                 // shows what came into view and hides what left it
    void ShowRadar(uint8_t scene);     // and whom it marks there
    Zelk::Protocol::Game::PlayerSpawn Spawn() const;
    SPackMessage Appear() const override;
    void Tick(float seconds) override;

private:
    void OnDeath(Fighter& by) override;

    GameWorld::Sink _sink;
    struct {
        float X = 0, Z = 0, Covered = 0;
    } _lastSeen;    // where its client has said that it is
    int64_t _putAt = 0, _diedAt = 0;
    float _sinceLook = 0;
};

}
