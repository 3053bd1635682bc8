#include "Stage/PlayedGame.h"
#include "UI/Guide/ZelkGuideContent.h"

#include <benchmark/benchmark.h>

/// "e" is on every page and needs a snippet of each; "qqzz" is on none, so that all of their text is read.
static void SearchTheGuideBook(benchmark::State& state, const char* query)
{
    const PlayedGame game;
    for (auto _ : state)
        benchmark::DoNotOptimize(Zelk::UI::ZelkGuideContent::Search(query));
}
BENCHMARK_CAPTURE(SearchTheGuideBook, all, "e")->Name("the guide book searched, all pages hit")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SearchTheGuideBook, none, "qqzz")->Name("the guide book searched in vain")->Unit(benchmark::kMicrosecond);
