/*
 * Times opening a shop with a thousand goods, and a whole game frame with and without stalls
 * around the player. Both put their data straight into the game's own modules instead of receiving
 * it from a server. The shop's table is set through a static call and so has to be taken away
 * again at the end, while the stalls belong to the game made for that run.
 */
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/ZelkSystemSet.h"
#include "Stage/PlayedGame.h"
#include "UI/Trade/ZelkW5MarketUi.h"

#include <benchmark/benchmark.h>

using namespace Zelk;

namespace {

void MallOfAThousandGoodsOpened(benchmark::State& state)
{
    std::vector<Shop::MallRow> rows;
    for (int32_t i = 0; i < 1000; i++)
        rows.push_back({i, i, 412100 + i % 4, 3, 10 + i, -1});
    PlayedGame game({.Level = 20});
    Shop::ZelkGameShop::SetTable(std::make_shared<Shop::MallTable>(rows));
    for (auto _ : state) {
        UI::ZelkW5MarketUi::Instance->TestShow();
        UI::ZelkW5MarketUi::Instance->Update();
        // Closing is left out of the time. One frame runs with the shop open, and another after
        // the event lets the game deal with it before the next opening.
        state.PauseTiming();
        game.Frame();
        game.Modules().Shop->Closed.Raise();
        game.Frame();
        state.ResumeTiming();
    }
    Shop::ZelkGameShop::SetTable(nullptr);
}
BENCHMARK(MallOfAThousandGoodsOpened)->Unit(benchmark::kMicrosecond)->Iterations(200);

/// A whole frame of the game: what the stalls cost is the difference between the two.
void FrameAmongStalls(benchmark::State& state)
{
    PlayedGame game;
    Economy::ZelkStall& stalls = *game.Modules().Stall;
    const Base::Vec2 self = stalls.SelfPos();
    // The stalls form a square grid around the player, 4 apart, from -18 to 18 both ways: stall 37
    // stands at 7 * 4 - 18 = 10 and 3 * 4 - 18 = -6. The map's key and Index must agree, and both
    // start at 2.
    for (int32_t i = 0; i < state.range(0); i++)
        stalls.Places[i + 2] = {.Index = i + 2,
                                .X = self.X + float(i % 10 * 4 - 18),
                                .Z = self.Y + float(i / 10 * 4 - 18),
                                .Owner = 9000 + i,
                                .Name = "Pazar " + std::to_string(i)};
    // Places was written to directly, so the version is raised by hand to mark the change. The
    // wait then keeps the building of the stalls out of the time.
    stalls.SeqVersion++;
    game.Wait(2);
    for (auto _ : state)
        game.Frame();
}
BENCHMARK(FrameAmongStalls)->Arg(0)->Arg(100)->Unit(benchmark::kMicrosecond)->Iterations(500);

}
