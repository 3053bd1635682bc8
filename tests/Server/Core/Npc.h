#pragma once

#include "Protocol/Game/World/NpcChatMessages.h"
#include "Server/Core/Catalog.h"
#include "Server/Core/Player.h"

namespace Server {

/// Someone to talk to. What can be said comes from the areas (Area::Rows::Choices).
class Npc final : public Walker {
public:
    Npc(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, const Kind& what)
        : Walker(world, crid, scene, x, z), What(what)
    {
        Speed = WalkSpeed;
        Dir = South;
    }
    static constexpr float WalkSpeed = 2;

    const Kind What;
    SPackMessage Appear() const override;
    Mark OnRadar(const Player& viewer) const override;    // who offers something
    void Tick(float seconds) override { Step(seconds); }
    bool IsTalking() const;    // to any player
    bool HasTrade() const;     // something to offer that nobody else has
};

/// What an NPC says, and what can be answered.
struct TalkPage {
    struct Option {
        Zelk::Protocol::Game::NpcChatOption Text;
        std::function<void(Player&, Npc&)> Chosen;
    };
    uint32_t TextId = 0;
    std::vector<Option> Options = {};
    bool Film = false;
};

namespace Talks {

void Show(Player& player, Npc& npc, const TalkPage& page);
void End(Player& player);
bool IsReading(Player& player);    // what somebody beside him says

}

}
