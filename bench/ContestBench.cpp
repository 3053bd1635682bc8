/*
 * Times the ranking window with 1,000 rows, once for opening it and once for scrolling its list.
 * OpenWith1000 shows the window and feeds it one made-up message, and the loops then lay out its
 * labels too, so that the cost of the texts is in the result.
 */
#include "Engine/Ui/ScrollView.h"
#include "Features/ZelkSystemSet.h"
#include "Stage/PlayedGame.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/W5Kit/ZelkW5LongList.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using UI::ZelkW5RankUi;

namespace {

ZelkW5RankUi& OpenWith1000(PlayedGame& game)
{
    std::vector<Protocol::Game::RankLevelRow> rows;
    // Index and Level have to fit into one byte: Index runs from 1 to 250, four rows to each, and
    // Level from 60 down to 11. 7919 shares no factor with 1000, so the names are all different
    // and out of order.
    for (uint32_t i = 0; i < 1000; i++)
        rows.push_back({.Index = uint8_t(1 + i / 4),
                        .Level = uint8_t(60 - i / 20),
                        .Pro = uint8_t(i % 3),
                        .RoleId = 100 + i,
                        .Name = Base::Format("Çağrı{0}", i * 7919 % 1000)});
    ZelkW5RankUi::Instance->Show(true);
    game.Settle();
    game.Modules().Link.Feed(Net::RawGameEvent{Protocol::Game::RankMessages::Level(99, rows)});
    game.Wait(1);
    return *ZelkW5RankUi::Instance;
}

/// Lays out what is seen, as the next picture would.
void SetTexts(const std::vector<Engine::Ref<UI::Label>>& labels)
{
    for (const auto& label : labels)
        benchmark::DoNotOptimize(label->Layout().Size);
}

void RankListOf1000Opens(benchmark::State& state)
{
    PlayedGame game;
    ZelkW5RankUi& window = OpenWith1000(game);
    // Taken once, before the loop; a label made later would be missing from the layout.
    const auto labels = window.ListRect()->MyNode().All<UI::Label>();
    for (auto _ : state) {
        state.PauseTiming();
        window.ListScroll()->SetVerticalPosition(0);    // so that every row is written anew
        // Closing and the 0.3 seconds after it stay off the clock.
        window.Close();
        game.Wait(0.3f);
        state.ResumeTiming();
        window.Show(true);
        SetTexts(labels);
    }
}
BENCHMARK(RankListOf1000Opens)->Unit(benchmark::kMicrosecond)->Iterations(50);

void RankListScrolls(benchmark::State& state)
{
    PlayedGame game;
    ZelkW5RankUi& window = OpenWith1000(game);
    const auto list = window.ListRect()->Find<UI::ZelkW5LongList>();
    const auto labels = window.ListRect()->MyNode().All<UI::Label>();
    int32_t row = 0;
    for (auto _ : state) {
        // Moves by a thousandth of the range each pass: 1 at row 0, 0.75 at row 250, 0.001 at row
        // 999, then 1 again.
        list->Scroll->SetVerticalPosition(1 - float(row++ % 1000) / 1000);
        // Called by hand, as no frame of the game runs in this loop.
        list->LateUpdate();
        SetTexts(labels);
    }
}
BENCHMARK(RankListScrolls)->Unit(benchmark::kMicrosecond)->Iterations(5000);

}
