/*
 * Times planning a route between two scenes, and refreshing a live map on which some of 500 marks
 * move. Both do the costly first part before the loop: the route is planned once so that the maps
 * are read, and the map gets its canvas and its crowd. The map asks for its marks through a
 * callback, which is how the benchmark feeds it without a game.
 */
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Game/Client/ZelkClientData.h"
#include "TestData/SampleClient.h"
#include "UI/Map/ZelkW5MapLive.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <benchmark/benchmark.h>

using namespace Zelk;

namespace {

/// From one end of the sample world to the other; its maps have been read.
void TravelRoute(benchmark::State& state)
{
    Game::ZelkClientData::Root = TestData::SampleClient().string();
    std::string why;
    // This first call reads the maps and also proves that a route exists. If it fails, the
    // benchmark is skipped with the reason and the loop is not entered.
    if (!World::ZelkAutoPath::PlanScenes(70, 80, why))
        return state.SkipWithError(why.c_str());
    for (auto _ : state)
        benchmark::DoNotOptimize(World::ZelkAutoPath::PlanScenes(70, 80, why));
}
BENCHMARK(TravelRoute)->Unit(benchmark::kMicrosecond);

/// The live marks of an open map, of which so many move in each frame.
void TravelMapOf500Marks(benchmark::State& state)
{
    Engine::World::Reset();
    const auto canvas = Engine::Node::Create("Arayuz")->Add<Engine::Ui::Canvas>();
    const auto live = UI::ZelkW5MapLive::Create(UI::ZelkW5Ui::TL("Harita", &canvas->Box(), 0, 0, 640, 640), {});
    std::vector<UI::ZelkW5MapLive::Seen> crowd;
    // The marks fill 20 rows of 25, from 10 to 298 in x and from 10 to 295 in the other direction.
    for (uint32_t i = 0; i < 500; i++)
        crowd.push_back({.kind = UI::ZelkW5RadarObjs::Kind::Monster,
                         .crid = i,
                         .pos = {float(10 + i % 25 * 12), float(10 + i / 25 * 15)},
                         .name = "Bozkır Kurdu"});
    // The crowd is held by reference, so moves made in the loop are seen at the next call, and the
    // callback must not outlive this function. Copying the list is part of the measured refresh.
    live->Objects = [&](int32_t, bool, bool, bool, auto& into) { into = crowd; };
    float step = 0.1f;
    for (auto _ : state) {
        // The sign flips in each round, so the marks swing between two places and don't drift off
        // the map. The argument must not exceed 500, the size of the crowd.
        step = -step;
        for (int64_t i = 0; i < state.range(0); i++)
            crowd[size_t(i)].pos.X += step;
        live->Refresh(31, 31, 320, {});
    }
    Engine::World::Reset();
}
BENCHMARK(TravelMapOf500Marks)->Arg(100)->Arg(500)->Unit(benchmark::kMicrosecond);

}
