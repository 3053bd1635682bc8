/*
 * Times the forging window on its refining page with a helm and three crystals laid in, once for a
 * full redraw and once for an Update with nothing changed between the calls. OpenRefining prepares
 * both, and its order matters: the page is opened and given a second before the items are put in.
 */
#include "Features/Forge/ZelkZtl.h"
#include "Stage/AtTheSmith.h"
#include "UI/Forge/ZelkW5ZtlUi.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using UI::ZelkW5ZtlUi;

namespace {

ZelkW5ZtlUi& OpenRefining(PlayedGame& game)
{
    AtTheSmith smith(game);
    smith.Take("refine");
    ZelkW5ZtlUi::Instance->ServerTab(Ztl::ZelkZtlPages::Refine);
    game.Wait(1);
    smith.Put({AtTheSmith::Helm, AtTheSmith::Crystal, AtTheSmith::Crystal, AtTheSmith::Crystal});
    return *ZelkW5ZtlUi::Instance;
}

void ForgeRedraw(benchmark::State& state)
{
    PlayedGame game;
    ZelkW5ZtlUi& window = OpenRefining(game);
    for (auto _ : state)
        window.Redraw();
}
BENCHMARK(ForgeRedraw)->Unit(benchmark::kMicrosecond)->Iterations(2000);

void ForgeWindowUnchanged(benchmark::State& state)
{
    PlayedGame game;
    ZelkW5ZtlUi& window = OpenRefining(game);
    for (auto _ : state)
        window.Update();
}
BENCHMARK(ForgeWindowUnchanged)->Unit(benchmark::kMicrosecond)->Iterations(100000);

}
