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
BENCHMARK(LoadMap)->Name("a map of 960 by 960 is loaded again")->Unit(benchmark::kMillisecond);

/// A village in full view: its terrain with grass, its houses and woods.
void BuildVillage()
{
    World::Reset();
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
    camera->MyNode().SetPosition({200, terrain->SampleHeight({200, 0, 80}) + 26, 80});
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
BENCHMARK(Village)->Name("a village in view")->Unit(benchmark::kMicrosecond);

}
