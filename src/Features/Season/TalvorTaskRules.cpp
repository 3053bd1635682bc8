/*
 * Does the calendar, countdown and progress arithmetic for daily logins and tasks. Apart from
 * TalvorTurnAsks, which remembers the ends it has reported, the functions depend only on their
 * arguments.
 */
#include "Features/Season/TalvorTaskRules.h"

#include "Features/Season/TalvorModule.h"

namespace Zelk::Talvor {

using Base::DateTime;

// For an end of 1000 it is true once from 1005 and once from 1060. If first called after 1060, the
// first ask is used up on that call and the second on the next.
bool TalvorTurnAsks::Due(int64_t end, int64_t now)
{
    if (end < 1 || now < end)
        return false;
    return (now - end >= FirstAfter && std::exchange(_first, end) != end)
           || (now - end >= SecondAfter && std::exchange(_second, end) != end);
}

namespace TalvorTaskRules {

namespace {

int DaysSinceMonday(DateTime date) { return (int(date.DayOfWeek()) + 6) % 7; }

}

TalvorDayState DayState(const TalvorLoginInfo* c, int32_t day, bool plat)
{
    using enum TalvorDayState;
    // A Length of 0 is treated as one day, so day 1 still gets a state.
    if (!c || day < 1 || day > std::max<int32_t>(c->Length, 1))
        return Future;
    if (plat && !c->Plat)
        return Locked;
    if (Bit(plat ? c->PlatClaimed : c->Claimed, day))
        return Claimed;
    return day < c->Today ? Missed : day == c->Today ? Today : Future;
}

std::string Binary(uint64_t bits) { return (bits > 1 ? Binary(bits >> 1) : "") + char('0' + (bits & 1)); }
DateTime DayDate(const TalvorLoginInfo& c, int32_t day) { return TalvorModule::Wall(c.CycleStartUnix).Date().AddDays(day - 1); }
uint32_t DayKey(DateTime wall) { return uint32_t(wall.Year() * 10'000 + wall.Month() * 100 + wall.Day()); }

uint32_t WeekKey(DateTime wall)
{
    // The Thursday of a week decides its ISO year. Friday 1 January 2027 goes back to 31 December
    // 2026 and gives 202653, not 202753.
    const DateTime thursday = wall.Date().AddDays(3 - DaysSinceMonday(wall));
    return uint32_t(thursday.Year() * 100 + wall.IsoWeek());
}

DateTime NextDay(DateTime wall) { return wall.Date().AddDays(1); }
DateTime NextWeek(DateTime wall) { return wall.Date().AddDays(7 - DaysSinceMonday(wall)); }

std::string Left(int64_t seconds, std::string_view dayWord)
{
    seconds = std::max<int64_t>(seconds, 0);
    const int64_t days = seconds / 86'400, hours = seconds / 3600 % 24, minutes = seconds / 60 % 60;
    // 90061 seconds give one day and 01:01; seconds are shown only when less than a day is left.
    return days > 0 ? Base::Format("{0} {1} {2:00}:{3:00}", days, dayWord, hours, minutes)
                    : Base::Format("{0:00}:{1:00}:{2:00}", hours, minutes, seconds % 60);
}

float Fill(const TalvorTaskInfo& task)
{
    if (task.Target == 0)
        return 0;
    // A task that has left InProgress shows a full bar, whatever its Progress says.
    return task.State != Protocol::Game::TalvorTaskState::InProgress ? 1
                                                                     : std::min(float(task.Progress) / float(task.Target), 1.0f);
}

}

}
