/*
 * Measures the CPU cost of whole engine frames in a full scene of terrain, figures, fires and UI.
 * The scene is built once from sample assets and a few frames run before the measurement; each
 * pass then recolors the images and runs one frame. Two CPU clocks are read before and after the
 * loop, which tells the main thread's work from that of the whole process.
 */
#include "Engine/Animation/Animator.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Light.h"
#include "Engine/Terrain/Terrain.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"

#include <benchmark/benchmark.h>

#include <ctime>

using namespace Zelk::Engine;

namespace {

// CPU time and not wall time: the clock passed in decides whether it covers the calling thread or
// all threads of the process.
double Spent(clockid_t clock)    // ms
{
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}

/// A frame on the null device: people and wolves of the sample world on its ground, all in phases of their own, fires of
/// 2,000 particles, and a UI of 4,000 changing quads.
void Crowd(benchmark::State& state)
{
    World::Reset();
    Screen::PutSize(1920, 1080);
    const auto terrain = Node::Create("Ground")->Add<Terrain>();
    terrain->SetData(Assets::Load<TerrainData>("World/Maps/Pinarbasi"));
    // The height comes from the terrain, so its data has to be set first.
    const Vec3 square{236, terrain->SampleHeight({236, 0, 112}), 112};
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MyNode().SetPosition(square + Vec3{0, 12, -50});
    camera->MyNode().LookAt(square);
    Node::Create("Sun")->Add<Light>();

    const char* const names[] = {"Sakin_Hanci_001", "Sakin_Tuccar_001", "Sakin_Cicekci_001", "Sakin_Nobetci_001",
                                 "Canavar_Kurt_001"};
    for (int i = 0; i < state.range(0); i++) {
        // The five names take turns and 40 figures stand in a row: figure 41 has the second name
        // and stands at x - 19, z + 1 from the square.
        const std::string path = std::string("Figures/") + names[i % 5];
        const Ref<Node> figure = Assets::Load<Template>(path)->Clone();
        figure->SetPosition(square + Vec3{float(i % 40) - 20, 0, float(i / 40)});
        const auto animator = figure->Add<Animator>();
        animator->SetController(Assets::Load<AnimationController>(path));
        // Copies of one figure get different states and a number that grows by 0.37 a figure, so
        // that they don't move in step. The controller needs at least one state, as the index is
        // taken modulo their count.
        const auto& states = animator->Controller()->States();
        animator->Play(states[size_t(i) % states.size()].Hash, float(i) * 0.37f);
    }
    for (int i = 0; i < 10; i++) {
        const auto fire = Node::Create("Fire")->Add<ParticleSystem>();
        fire->MyNode().SetPosition(square + Vec3{float(i) * 3 - 15, 0, 5});
        // 200 a second, each living one second, come to about 200 particles a fire. Simulating two
        // seconds goes past one lifetime, so the number is level from the start.
        fire->EditSettings().RateOverTime = 200;
        fire->EditSettings().Lifetime = 1;
        fire->Simulate(2);
    }

    const Ref<Ui::Canvas> canvas = Ui::Canvas::Create("Canvas");
    std::vector<Ref<Ui::Image>> images;
    for (int i = 0; i < 4000; i++)
        images.push_back(
            Ui::Box::Create("Image", &canvas->Box(), {{}, {}, {}, {float(i % 80), float(i / 80)}, {8, 8}})->Add<Ui::Image>());
    float shade = 0;
    // Keeps the work that is done only on first use out of the measurement.
    for (int i = 0; i < 3; i++)
        World::Frame(0.016f);
    const double main = Spent(CLOCK_THREAD_CPUTIME_ID), all = Spent(CLOCK_PROCESS_CPUTIME_ID);
    for (auto _ : state) {
        // Climbs by 0.01 to about 1 and then starts over at 0, so each pass gives the images a
        // color they didn't have.
        shade = shade < 1 ? shade + 0.01f : 0;
        for (const Ref<Ui::Image>& image : images)
            image->SetColor({shade, 1, 1, 1});
        World::Frame(0.016f);
    }
    using Counter = benchmark::Counter;
    // kAvgIterations divides the difference by the number of passes, which makes it ms a frame.
    // The process clock includes the main thread, so the other threads' share is the second
    // counter less the first.
    state.counters["main thread ms"] = Counter(Spent(CLOCK_THREAD_CPUTIME_ID) - main, Counter::kAvgIterations);
    state.counters["all threads ms"] = Counter(Spent(CLOCK_PROCESS_CPUTIME_ID) - all, Counter::kAvgIterations);
    state.counters["draws"] = Graphics::Counted().DrawCalls;
    World::Reset();
}
BENCHMARK(Crowd)->Arg(150)->Arg(1000)->Unit(benchmark::kMicrosecond);

}
