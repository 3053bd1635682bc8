#pragma once

#include "SelfTests/Scenario.h"

namespace Zelk::Protocol::Game {
struct CorpsPageRow;
}

namespace Zelk::SelfTests {

/// Windows that the server opens, one after the other and without a server: what they show, what they ask for, and how they close.
class ZelkW5Sv49Test final : public Scenario {
    static std::string Said(uint32_t id, const std::vector<std::string>& values = {});    // as the game writes it

    Routine Steps() override;

    // Over the whole screen: ZelkW5Sv49Test.Screen.cpp
    Routine Curtain();
    Routine Danger();

    Routine ItemTips();    // ZelkW5Sv49Test.ItemTips.cpp
    void CheckTimeLeft();
    void CheckBound();
    void CheckRequirements();

    // The guilds' NPC: ZelkW5Sv49Test.CorpsNpc.cpp
    Routine CorpsNpc();
    Routine GuildList();
    Routine GuildJoining();
    Routine GuildFounding();
    Routine GuildPages();
    Routine GuildClosing();
    void TellGuilds(int32_t page, int32_t pages, const std::vector<Protocol::Game::CorpsPageRow>& rows) const;

    // Services of NPCs, each in a source of its own.
    Routine Master();
    Routine WarFlag();
    Routine Unbind();
    Routine Impart();
    Routine ImpartToReel();
    Routine InheritFromReel();
    Routine ImpartAmongWindows();

    // The assistant, and the prize for being online: ZelkW5Sv49Test.Assistant.cpp, ZelkW5Sv49Test.Prize.cpp
    Routine Assistant();
    Routine AssistantOpening();
    void CheckAssistantLook();
    Routine AssistantDaily();
    Routine AssistantTrips();
    Routine AssistantAway();
    Routine AssistantSchedule();
    Routine OnlinePrize();

    // Of other players: ZelkW5Sv49Test.People.cpp
    Routine NearbyTeams();
    Routine ReliveOffer();

    void Open(uint16_t panel) const;                                           // as an NPC does
    void Tell(uint16_t message, const std::vector<uint32_t>& values) const;    // a message without arguments
    template <typename T>
    Routine Built(std::string what, bool (*hasArt)() = nullptr)    // a failure without it, or without its pictures
    {
        co_await Await([] { return bool(T::Instance); }, 3);
        Check(T::Instance && (!hasArt || hasArt()), what);
    }
};

}
