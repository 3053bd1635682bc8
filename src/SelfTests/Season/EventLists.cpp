/*
 * Builds fixed event lists for the season's screens: running activities with absolute times, and a
 * weekly calendar in minutes of the day. The longer list starts from the shorter one and appends
 * to it. The given time only fills the server clock, so it alone decides how far off the events
 * seem.
 */
#include "SelfTests/Season/EventLists.h"

namespace Zelk::SelfTests::EventLists {

using namespace Protocol::Game;

TalvorEventsInfo Battles(int64_t now)
{
    constexpr uint16_t hours[] = {20, 21, 22}, length = 20;
    TalvorEventsInfo info{.ServerNowUnix = now};
    info.Activities = {{.Id = Battlefield,
                        .Kind = TalvorActivityKind::Battlefield,
                        .MinLevel = 30,
                        .State = TalvorActivityState::QueueOpen,
                        .StartUnix = BattleStart,
                        .EndUnix = BattleStart + length * 60,
                        .TicketItem = 590411,
                        .TicketPrice = TicketPrice,
                        .Queued = 37}};
    for (const uint16_t hour : hours)
        for (uint8_t day = 0; day < 7; day++)
            info.Calendar.push_back({.Weekday = day, .Minute = uint16_t(hour * 60), .Activity = Battlefield, .Length = length});
    return info;
}

TalvorEventsInfo BattlesAndArena(int64_t now)
{
    constexpr uint8_t sunday = 0, saturday = 6;
    TalvorEventsInfo info = Battles(now);
    info.Activities.push_back({.Id = Arena,
                               .Kind = TalvorActivityKind::Arena,
                               .MinLevel = 40,
                               .MaxLevel = 49,
                               .StartUnix = 1795345200,    // Sunday, 14:00 to 16:00
                               .EndUnix = 1795352400});
    for (const uint8_t day : {saturday, sunday}) {
        info.Calendar.push_back({.Weekday = day, .Minute = 15 * 60, .Activity = Battlefield, .Length = 20});
        // Matches the arena above: minute 840 is 14:00, and 120 minutes are its 7200 seconds.
        info.Calendar.push_back({.Weekday = day, .Minute = 14 * 60, .Activity = Arena, .Length = 120});
    }
    return info;
}

}
