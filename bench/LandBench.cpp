/*
 * Times the drawing of land: a map loaded, a village at the quality tiers 0 to 3, with and without
 * software rendering, and forty fires. The benchmarks share the global world, so each one resets
 * it before building and again at the end. Count adds the drawing statistics to the results and
 * has to run before that last reset.
 */
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Terrain/Terrain.h"
#include "Stage/MapStage.h"

#include <benchmark/benchmark.h>

using namespace Zelk::Engine;

namespace {

void LoadMap(benchmark::State& state)
{
    PackagedScenes::Register();
    for (auto _ : state) {
        // The reset is inside the loop, so the time includes clearing away the map loaded before.
        World::Reset();
        Scene::SetActive(Scene::Load("Dinginova"));
    }
    state.counters["renderers"] = double(FindAll<Renderer>().size());
    World::Reset();
}
BENCHMARK(LoadMap)->Name("Land: a map of 960 by 960 is loaded again")->Unit(benchmark::kMillisecond);

/// A village in full view, as a tier of the game's quality shows it.
std::unique_ptr<MapStage> BuildVillage(int64_t tier)
{
    World::Reset();
    Screen::PutSize(1280, 720);
    auto stage = std::make_unique<MapStage>(std::vector<std::string>{"-zelkGrafik", std::to_string(tier)});
    stage->Show({"Pinarbasi", {228, 8, 92}, {240, 0, 120}});
    stage->Camera->MyNode().LookAt({240, 30, 120});
    return stage;
}

void Count(benchmark::State& state)
{
    const Graphics::Statistics counted = Graphics::Counted();
    state.counters["draws"] = counted.DrawCalls;
    state.counters["instances"] = counted.Instances;
    state.counters["vertices"] = double(counted.Vertices);
}

void Village(benchmark::State& state)
{
    const auto stage = BuildVillage(state.range(0));
    for (auto _ : state)
        World::Frame(0.016f);
    Count(state);
    World::Reset();
}
BENCHMARK(Village)->Name("Land: a village in view")->ArgName("tier")->DenseRange(0, 3)->Unit(benchmark::kMicrosecond);

void SoftwareVillage(benchmark::State& state)
{
    const auto stage = BuildVillage(state.range(0));
    Graphics::Open(Graphics::Kind::OffScreen);
    // The first picture is drawn and read before the loop, so that one-time work isn't timed.
    Graphics::DrawFrame();    // compiles the shaders
    Graphics::WindowPicture()->Read(0, 0, 1, 1);
    for (auto _ : state) {
        Graphics::DrawFrame();
        // A pixel can be handed back only when the picture is done, so the read keeps the drawing
        // itself within the measured time.
        benchmark::DoNotOptimize(Graphics::WindowPicture()->Read(0, 0, 1, 1));
    }
    Count(state);
    Graphics::Close();
    World::Reset();
}
// Process CPU time adds up the work of all threads, while real time shows how long the picture
// took.
BENCHMARK(SoftwareVillage)
    ->Name("Land: a village drawn in software")
    ->ArgName("tier")
    ->DenseRange(0, 3)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

/// Forty fires before a camera at (0, 10, -60): each of 50 particles that flutter and change their colours.
void LightFires()
{
    for (int i = 0; i < 40; i++) {
        // Added disabled, so that the settings are complete before the system starts.
        const auto fire = Node::Create("Fire")->AddDisabled<ParticleSystem>();
        fire->MyNode().SetPosition({float(i % 10) * 4 - 20, 0, float(i / 10) * 4});
        // 50 particles a second that live for one second make 50 at a time, or 2,000 over the 40
        // fires.
        fire->EditSettings().RateOverTime = 50;
        fire->EditSettings().Lifetime = 1;
        fire->EditSettings().Flutter = 1;
        // Fades in from clear to white over the first 0.3 of the life, then out again towards
        // orange.
        fire->EditSettings().ColorOverLife.Keys = {{0, {1, 1, 1, 0}}, {0.3f, {1, 1, 1, 1}}, {1, {1, 0.5f, 0, 0}}};
        fire->SetEnabled(true);
        // Runs one lifetime ahead, so that the fires burn in full from the first timed frame.
        fire->Simulate(1);
    }
}

void Fires(benchmark::State& state)
{
    World::Reset();
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MyNode().SetPosition({0, 10, -60});
    LightFires();
    for (auto _ : state)
        World::Frame(0.016f);
    Count(state);
    World::Reset();
}
BENCHMARK(Fires)
    ->Name("Land: a frame with 2,000 particles")
    ->Unit(benchmark::kMicrosecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

}
