/*
 * Fills the world with players who have no connection and with townspeople who wander about.
 * KeepCompany first sets the townspeople strolling, then joins the players, and ties them to the
 * oldest character if there was one before. A flag among a player's belongings is what IsCompany
 * goes by. Apart from that, GreetFirst leaves lines with the world, which are told a little after
 * someone has entered.
 */
#include "Server/Core/Company.h"

#include "Base/Random.h"
#include "Base/Text.h"
#include "Protocol/Game/Season/TalvorProfileMessages.h"
#include "Server/Chat/Chat.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/Area.h"
#include "Server/Core/GameServer.h"
#include "Server/Core/Npc.h"
#include "Server/Guild/Guilds.h"
#include "Server/Quests/Rooms.h"
#include "Server/Quests/Story.h"
#include "Server/Season/Card.h"
#include "Server/Social/People.h"
#include "Server/Trade/Stalls.h"

namespace Server {

using Zelk::Protocol::Game::Profession;

namespace {

struct Companion {
    bool Is = false;
};

struct Home {
    uint8_t Scene;
    float X, Z, Range;
};

struct Greeting {
    std::vector<std::string> Lines;
};

void Greet(Player& player)
{
    constexpr float windowsStandAfter = 4;
    Contests::Later(player, windowsStandAfter, [](Player& who) {
        // The lines are taken out of the world as they are told, not when the player enters, so
        // whoever's turn comes next finds none.
        for (const std::string& line : std::exchange(who.World.More.Get<Greeting>().Lines, {}))
            who.Tell(line);
    });
}

const Area greeting("Greeting", {.Entered = Greet});

/// Goes somewhere near its home, rests, and goes on.
void Stroll(GameWorld& world, uint32_t crid, Home home)
{
    constexpr float LeastRest = 4, MostRest = 11;    // seconds, with the way
    // Looked up by its crid each time, since it may have gone during the rest. Then no further
    // round is planned and the strolling ends.
    Walker* const walker = world.Find<Walker>(crid);
    if (!walker)
        return;
    // The goal is chosen around the home and not around where the walker stands, so it can't drift
    // off: a home at X 100 with a Range of 5 gives 95 to 105.
    const float x = home.X + world.Dice.Range(-home.Range, home.Range), z = home.Z + world.Dice.Range(-home.Range, home.Range);
    const Npc* const npc = dynamic_cast<const Npc*>(walker);
    if (walker->Scene == home.Scene && !(npc && npc->IsTalking())
        && world.Rows.CanWalk(walker->Scene, walker->X, walker->Z, x, z))
        walker->WalkTo(x, z);
    // Planned even when it didn't walk, so a talk, a blocked way or another scene costs it just
    // this round.
    world.After(world.Dice.Range(LeastRest, MostRest), [&world, crid, home] { Stroll(world, crid, home); });
}

/// A player without a line: nobody reads what it is told.
Player& Join(GameServer& server, const std::string& name, Profession profession, int32_t level)
{
    constexpr float Range = 12;
    const std::string password = Zelk::Base::ToHex(Zelk::Base::Random::SecureBytes(16));    // nobody logs in with it
    // Refers to the account's own slot, so the account owns the character that Enter is given
    // below.
    std::unique_ptr<Character>& who = server.Accounts.Add(name, password).Characters[0];
    who = server.World.NewCharacter(name, profession);
    who->Level = level;
    who->More.Get<Chat::Talkative>().Answers = true;
    Player& player = server.World.Enter(*who, [](const SPackMessage&) {});
    // Otherwise set in OnOthersWanted, at a client's request, which never comes for a player
    // without one.
    player.LooksAround = true;
    player.More.Get<Companion>().Is = true;
    Stroll(server.World, player.Crid, {player.Scene, player.X, player.Z, Range});
    return player;
}

bool OffersQuests(const Npc& npc) { return std::ranges::count(Story::All(), npc.What.ExcelId, &QuestScript::Giver) > 0; }

}

void GreetFirst(GameWorld& world, std::vector<std::string> lines) { world.More.Get<Greeting>().Lines = std::move(lines); }

bool IsCompany(Player& player) { return player.More.Get<Companion>().Is; }

void KeepCompany(GameServer& server)
{
    // Asked before anyone joins, because Join adds accounts too, and on a server without any the
    // oldest would be one of the company.
    Character* const first = server.Accounts.Oldest();
    constexpr float Range = 5;
    for (const Npc* const npc : server.World.All<Npc>())
        if (!npc->HasTrade() && !Rooms::IsGuide(npc->What.ExcelId) && !OffersQuests(*npc))    // links lead to where they stand
            Stroll(server.World, npc->Crid, {npc->Scene, npc->X, npc->Z, Range});
    // Younger ones would get no requests to trade.
    Player& ayla = Join(server, "Ayla", Profession::NvMouShi, 16);
    Stalls::Seed(ayla);
    Season::GivePass(server.World, ayla.Who);
    Season::WearLook(Join(server, "Tarkan", Profession::NanShuShi, 15), Zelk::Protocol::Game::TalvorLookKind::Frame, 1);
    std::vector<Player*> company = server.World.Players();
    std::erase_if(company, [](Player* player) { return !IsCompany(*player); });
    People::SeedFamily(company);
    if (!first)
        return;
    Guilds::Seed(server.World, *first, server.World.Players());
    Season::SeedCard(server.World, *first);
    People::SeedMail(*company.front(), *first);
}

}
