/*
 * Reports the deeds Login, OnlineMinutes and MonsterKill through Did. Entering starts a timer that
 * renews itself and checks the day again, so staying past midnight counts as a new Login. The day
 * and week keys follow the season's clock, not the machine's.
 */
#include "Server/Season/Tally.h"

#include "Features/Season/TalvorModule.h"
#include "Features/Season/TalvorTaskRules.h"
#include "Server/Guild/Teams.h"

// The deeds that no other area reports: coming, staying and hunting.
namespace Server::Season {

using namespace Zelk::Talvor;

namespace {

struct Visits {
    uint32_t LastDay = 0;
};

void CountDay(Player& player)
{
    // IsOn comes first, so a day is not marked while the season is off and can still count later.
    if (IsOn(player.World) && std::exchange(player.Who.More.Get<Visits>().LastDay, DayKey(player.World)) != DayKey(player.World))
        Did(player, "Login");
}

void CountMinutes(GameWorld& world, uint32_t crid)
{
    world.After(60, [&world, crid] {
        // Looked up by Crid each time, as the player may have left; the chain then ends.
        if (Player* const player = world.Find<Player>(crid)) {
            CountDay(*player);
            Did(*player, "OnlineMinutes");
            CountMinutes(world, crid);
        }
    });
}

void BeginToCount(Player& player)
{
    CountDay(player);
    CountMinutes(player.World, player.Crid);
}

void OnKilled(Fighter& dead, Fighter& by)
{
    if (Player* const hunter = dynamic_cast<Player*>(&by))
        for (Player* const each : Teams::Near(*hunter, dead))
            Did(*each, "MonsterKill");
}

const Area tally("SeasonTally", {.Entered = BeginToCount, .Killed = OnKilled});

}

uint32_t DayKey(GameWorld& world) { return TalvorTaskRules::DayKey(TalvorModule::Wall(Now(world))); }
uint32_t WeekKey(GameWorld& world) { return TalvorTaskRules::WeekKey(TalvorModule::Wall(Now(world))); }

}
