#include "Engine/Assets/Assets.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Terrain/Terrain.h"

#include <benchmark/benchmark.h>

using namespace Zelk::Engine;

namespace {

void LoadMap(benchmark::State& state)
{
    PackagedScenes::Register();
    for (auto _ : state) {
        World::Reset();
        Scene::SetActive(Scene::Load("Dinginova"));
    }
    state.counters["renderers"] = double(FindAll<Renderer>().size());
    World::Reset();
}
BENCHMARK(LoadMap)->Name("Land: a map of 960 by 960 is loaded again")->Unit(benchmark::kMillisecond);

/// A village in full view: its terrain with grass, its houses and woods.
void BuildVillage()
{
    World::Reset();
    Screen::PutSize(1280, 720);
    PackagedScenes::Register();
    Scene::SetActive(Scene::Load("Pinarbasi"));
    const auto terrain = FindAny<Terrain>();
    const auto data = terrain->Data()->Copy();
    data->SetDetailResolution(256, 32);
    data->SetDetails({{.Model = Assets::Load<Template>("World/Plants/Cim")}});
    data->SetDetailCounts(0, std::vector<uint8_t>(256 * 256, 2));
    terrain->SetData(data);
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->FieldOfView = 50;
    camera->MyNode().SetPosition({228, terrain->SampleHeight({228, 0, 92}) + 8, 92});
    camera->MyNode().LookAt({240, 30, 120});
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
    BuildVillage();
    for (auto _ : state)
        Graphics::DrawFrame();
    Count(state);
    World::Reset();
}
BENCHMARK(Village)->Name("Land: a village in view")->Unit(benchmark::kMicrosecond);

void SoftwareVillage(benchmark::State& state)
{
    BuildVillage();
    FindAny<Terrain>()->DrawTreesAndFoliage = state.range(0);
    Graphics::Open(Graphics::Kind::OffScreen);
    Graphics::DrawFrame();    // compiles the shaders
    Graphics::WindowPicture()->Read(0, 0, 1, 1);
    for (auto _ : state) {
        Graphics::DrawFrame();
        benchmark::DoNotOptimize(Graphics::WindowPicture()->Read(0, 0, 1, 1));
    }
    Count(state);
    Graphics::Close();
    World::Reset();
}
BENCHMARK(SoftwareVillage)
    ->Name("Land: a village drawn in software")
    ->ArgName("grass")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

/// Forty fires before a camera at (0, 10, -60): each of 50 particles that flutter and change their colours.
void LightFires()
{
    for (int i = 0; i < 40; i++) {
        const auto fire = Node::Create("Fire")->AddDisabled<ParticleSystem>();
        fire->MyNode().SetPosition({float(i % 10) * 4 - 20, 0, float(i / 10) * 4});
        fire->Settings.RateOverTime = 50;
        fire->Settings.Lifetime = 1;
        fire->Settings.Flutter = 1;
        fire->Settings.ColorOverLife.Keys = {{0, {1, 1, 1, 0}}, {0.3f, {1, 1, 1, 1}}, {1, {1, 0.5f, 0, 0}}};
        fire->SetEnabled(true);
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
