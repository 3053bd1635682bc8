/*
 * Joins fixed rows of task definitions with a caller's progress into the tasks of a board. The
 * rows give id, period, event, argument and target; the caller's array gives progress and state by
 * position. A single task can then be found by id and changed in place.
 */
#include "SelfTests/Season/TaskBoards.h"

#include "Base/Errors.h"

#include <algorithm>

namespace Zelk::SelfTests::TaskBoards {

using namespace Protocol::Game;

namespace {

constexpr uint16_t AnyArg = 0xFFFF, RingQuests = 3;

struct Row {
    uint16_t Id;
    uint8_t Period, Event;
    uint32_t Target;
    uint16_t Arg = AnyArg;
};
constexpr uint8_t Day = TalvorTaskPeriod::Daily, Week = TalvorTaskPeriod::Weekly;
// The order is that of Progress and not of the ids: Battle (6) stands before Online (5), and
// WeekWin (103) comes last. A row added or moved here needs the same change in the callers' arrays
// and in the size of Progress, since progress[i] has no bounds check.
constexpr Row Rows[] = {
    {Login, Day, TalvorEventCode::Login, 1},
    {Kill, Day, TalvorEventCode::MonsterKill, 60},
    {Ring, Day, TalvorEventCode::QuestDone, 5, RingQuests},
    {Gather, Day, TalvorEventCode::Gather, 10},
    {Battle, Day, TalvorEventCode::BgJoin, 1},
    {Online, Day, TalvorEventCode::OnlineMinutes, 120},
    {WeekLogin, Week, TalvorEventCode::Login, 5},
    {WeekKill, Week, TalvorEventCode::MonsterKill, 800},
    {WeekRing, Week, TalvorEventCode::QuestDone, 30, RingQuests},
    {WeekBattle, Week, TalvorEventCode::BgJoin, 3},
    {WeekWin, Week, TalvorEventCode::BgWin, 1},
};

}

std::vector<TalvorTaskInfo> Tasks(const Progress& progress)
{
    std::vector<TalvorTaskInfo> tasks;
    for (size_t i = 0; i < std::size(Rows); i++)
        tasks.push_back({.Id = Rows[i].Id,
                         .Period = Rows[i].Period,
                         .Event = Rows[i].Event,
                         .Arg = Rows[i].Arg,
                         .Target = Rows[i].Target,
                         .Progress = progress[i].Progress,
                         .State = progress[i].State});
    return tasks;
}

// The reference points into the caller's vector and holds only until that vector grows or is
// replaced.
TalvorTaskInfo& Task(std::vector<TalvorTaskInfo>& tasks, uint16_t id)
{
    const auto task = std::ranges::find(tasks, id, &TalvorTaskInfo::Id);
    if (task == tasks.end())
        throw Base::ArgumentError("no such task");
    return *task;
}

}
