/*
 * Times four task and calendar boards, once when they open and once while they stand open, and a
 * battle display that follows a clock. A benchmark argument chooses the board, and Open and
 * Refresh both switch on it, so one body serves all four. The tasks are awaited before a board is
 * opened. The battle benchmark replaces the battle's clock with its own, to move time on without
 * waiting.
 */
#include "Stage/AtTheTasks.h"
#include "UI/Season/ZelkW5LoginPopup.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using namespace Zelk::UI;
using namespace AtTheTasks;

namespace {

// The order matters: DenseRange(TaskTab, GuildTab) runs from the first value to the last, so a
// board placed outside these two would not be measured.
enum Board { TaskTab, CalendarTab, SmallCalendar, GuildTab };

// The comma operator opens the board and then yields its node, so the node is fetched after the
// opening. TaskTab and CalendarTab share the default case, as they are two tabs of the same
// center.
Node& Open(int64_t board)
{
    switch (board) {
    case SmallCalendar: return Host().LoginPopup->Open(), Host().LoginPopup->MyNode();
    case GuildTab: return ZelkW5GuildUi::Instance->OpenTasks(), GoalsPanel().MyNode();
    default: return Host().OpenCenter(board == TaskTab ? ZelkW5TalvorUi::TasksTab : ZelkW5TalvorUi::LoginTab), Center().MyNode();
    }
}

void Refresh(int64_t board)
{
    switch (board) {
    case TaskTab: return Center().TasksPanel->Refresh();
    case CalendarTab: return Center().LoginPanel->Refresh();
    case SmallCalendar: return Host().LoginPopup->Refresh();
    case GuildTab: return GoalsPanel().Refresh();
    }
}

/// For the first time, with its texts laid out.
void SeasonBoardOpens(benchmark::State& state)
{
    PlayedGame game({.Company = true});
    AwaitTasks(game);
    for (auto _ : state) {
        const Node& window = Open(state.range());
        Refresh(state.range());
        for (const auto& label : window.All<Label>())
            benchmark::DoNotOptimize(label->Layout().Size);
    }
}
// One iteration, since a second would find the board already opened and its texts laid out.
BENCHMARK(SeasonBoardOpens)->DenseRange(TaskTab, GuildTab)->Unit(benchmark::kMicrosecond)->Iterations(1);

/// With the host, which drives the cards.
void SeasonBoardStandsOpen(benchmark::State& state)
{
    PlayedGame game({.Company = true});
    AwaitTasks(game);
    Open(state.range());
    game.Wait(1);
    for (auto _ : state) {
        Host().Update();
        Refresh(state.range());
    }
}
BENCHMARK(SeasonBoardStandsOpen)->DenseRange(TaskTab, GuildTab)->Unit(benchmark::kMicrosecond)->Iterations(5000);

void LastStandFollowsTheZone(benchmark::State& state)
{
    PlayedGame game;
    EnterBattle(game);
    game.Command(".daralma basla");
    game.Wait(1);
    double now = Battle().Clock();
    // The lambda refers to the local `now`, so each step of a 60th of a second reaches the battle
    // at once. 3,000 rounds make 50 seconds of battle.
    Battle().Clock = [&] { return now; };
    for (auto _ : state) {
        now += 1 / 60.0f;
        BattleHud().LateUpdate();
    }
    // The clock must be put back before `now` goes out of scope. The game is destroyed after it
    // and would otherwise hold a clock that reads a dead variable.
    Battle().Clock = &Systems::ZelkLink::Now;
}
BENCHMARK(LastStandFollowsTheZone)->Unit(benchmark::kMicrosecond)->Iterations(3000);

}
