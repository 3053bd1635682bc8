/*
 * Measures how long event and season windows take to open, and what the events centre costs while
 * it stands open. The opening benchmarks bring a played game to the state that their window needs,
 * then hand an open and a close action to MeasureOpening, which times the opening and the text
 * layout.
 */
#include "Engine/Ui/Text/Label.h"
#include "Stage/AtTheEvents.h"
#include "UI/Season/ZelkW5HellEntryWin.h"
#include "UI/Season/ZelkW5J71dUi.h"
#include "UI/Season/ZelkW5MatchResultWin.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using namespace Zelk::UI;
using namespace AtTheEvents;

namespace {

/// With its texts laid out, as the next picture would.
void MeasureOpening(benchmark::State& state, PlayedGame& game, const Node& window, auto open, auto close)
{
    for (auto _ : state) {
        open();
        // The labels are gathered after each opening, so those it has just made are included; the
        // search for them is timed as well.
        for (const auto& label : window.All<Label>())
            benchmark::DoNotOptimize(label->Layout().Size);
        // Closing and the 1.1 seconds after it stay off the clock. A caller whose close does
        // nothing has to keep to a single iteration.
        state.PauseTiming();
        close();
        game.Wait(1.1f);
        state.ResumeTiming();
    }
}

void EventsCentreOpens(benchmark::State& state)
{
    PlayedGame game;
    TurnClockTo(game, Weekday::Saturday, 20, 18);
    // The argument picks the tab, so the two Args give a result for each.
    MeasureOpening(
        state, game, Center().MyNode(), [&] { ZelkW5TalvorUi::Instance->OpenCenter(int32_t(state.range())); },
        [] { Center().Hide(); });
}
BENCHMARK(EventsCentreOpens)
    ->Arg(ZelkW5EventsWin::TabToday)
    ->Arg(ZelkW5EventsWin::TabBattle)
    ->Unit(benchmark::kMicrosecond)
    ->Iterations(30);

// A second pass would find the window already open, hence one iteration and an empty close.
void EventsCentreOpensForTheFirstTime(benchmark::State& state)
{
    PlayedGame game;
    TurnClockTo(game, Weekday::Saturday, 20, 18);
    MeasureOpening(state, game, Center().MyNode(), [] { Center().Open(); }, [] {});
}
BENCHMARK(EventsCentreOpensForTheFirstTime)->Unit(benchmark::kMicrosecond)->Iterations(1);

/// 0: a frame within a second. 1: the frame in which its countdowns turn.
void EventsCentreStandsOpen(benchmark::State& state)
{
    PlayedGame game;
    TurnClockTo(game, Weekday::Saturday, 20, 18);
    Center().Open();
    game.Wait(1);
    // Called directly with no frame around it, so the time is that of the window alone.
    for (auto _ : state)
        state.range() ? Center().Refresh() : Center().Update();
}
BENCHMARK(EventsCentreStandsOpen)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond)->Iterations(2000);

void MatchResultOpens(benchmark::State& state)
{
    PlayedGame game;
    // The order matters: the opening below reads LastMatch, so the season has to be there first,
    // and the match has to be begun and ended by command with time to play in between.
    AwaitSeason(game);
    game.Command(".arena basla");
    game.Wait(6);
    game.Command(".arena bitir");
    game.Wait(0.5f);
    ZelkW5J71dUi& ui = *ZelkW5J71dUi::Instance;
    MeasureOpening(
        state, game, ui.Result->MyNode(), [&] { ui.Open(Module().LastMatch, /*pushed*/ true); }, [&] { ui.Result->Hide(); });
}
BENCHMARK(MatchResultOpens)->Unit(benchmark::kMicrosecond)->Iterations(10);

void HellEntryOpens(benchmark::State& state)
{
    PlayedGame game;
    AwaitSeason(game);
    ZelkW5HellEntryWin& window = *ZelkW5J71dUi::Instance->Hell;
    MeasureOpening(state, game, window.MyNode(), [] { ZelkW5J71dUi::TryOpenHell(1); }, [&] { window.Hide(); });
}
BENCHMARK(HellEntryOpens)->Unit(benchmark::kMicrosecond)->Iterations(20);

}
