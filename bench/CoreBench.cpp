/*
 * Times the core of the engine: frames over many components or routines, moved nodes, cloning,
 * searches by type and caught failures. Apart from the failures, the benchmarks reset the world
 * before they build their nodes and again when they are done, because it is shared by the whole
 * program and leftovers would weigh on the next one.
 */
#include "Engine/Core/Scene.h"
#include "Engine/Core/World.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

// Its Update does next to nothing, so a frame over 10,000 of these shows what the engine spends on
// the calls.
struct Counter : Component {
    int Frames = 0;
    void Update() override { Frames++; }
};

struct Idle : Component {};

// Two routines without an end. Wait asks for 1e9 seconds, which are 62.5 billion frames of 0.016,
// so it stays asleep throughout; Tick is due again in every frame.
struct Waiter : Component {
    Routine Wait()
    {
        for (;;)
            co_await Seconds(1e9);
    }
    Routine Tick()
    {
        for (;;)
            co_await NextFrame();
    }
};

template <typename T>
void Components(benchmark::State& state)
{
    World::Reset();
    for (int i = 0; i < 10000; i++)
        Node::Create("")->Add<T>();
    for (auto _ : state)
        World::Frame(0.016f);
    World::Reset();
}
BENCHMARK(Components<Counter>)->Name("10,000 updates")->Unit(benchmark::kMicrosecond);
BENCHMARK(Components<Idle>)->Name("10,000 components without Update")->Unit(benchmark::kMicrosecond);

void Moves(benchmark::State& state)
{
    World::Reset();
    std::vector<Ref<Node>> nodes;
    for (int i = 0; i < 1000; i++) {
        Ref<Node> node = Node::Create("");
        // node is the parent and then the new child, so each round goes one level deeper. The ten
        // descendants are kept from the top down, the root isn't, which gives 10,000 nodes from
        // 1,000 roots.
        for (int depth = 0; depth < 10; depth++)
            nodes.push_back(node = node->AddChild(""));
    }
    float at = 0;
    for (auto _ : state) {
        // A position other than that of the pass before, so that setting it is a real change. All
        // nodes are moved before the first is read.
        at++;
        for (const Ref<Node>& node : nodes)
            node->SetPosition({at, 0, 0});
        for (const Ref<Node>& node : nodes)
            benchmark::DoNotOptimize(node->World());
    }
    World::Reset();
}
BENCHMARK(Moves)->Name("10,000 moved nodes, ten deep")->Unit(benchmark::kMicrosecond);

// The routine to run is a template argument, so one body serves both the sleeping and the busy
// case.
template <Routine (Waiter::*Work)()>
void Routines(benchmark::State& state)
{
    World::Reset();
    const Ref<Waiter> waiter = Node::Create("")->Add<Waiter>();
    for (int i = 0; i < 1000; i++)
        waiter->Run((waiter.Get()->*Work)());
    for (auto _ : state)
        World::Frame(0.016f);
    World::Reset();
}
BENCHMARK(Routines<&Waiter::Wait>)->Name("1,000 waiting routines")->Unit(benchmark::kMicrosecond);
BENCHMARK(Routines<&Waiter::Tick>)->Name("1,000 routines resumed each frame")->Unit(benchmark::kMicrosecond);

void Trees(benchmark::State& state)
{
    World::Reset();
    const Ref<Node> pattern = Scene::Templates().AddRoot("");
    for (int i = 0; i < 100; i++)
        pattern->AddChild("")->Add<Counter>();
    // Cloning, destroying and the frame that follows are timed together.
    for (auto _ : state) {
        pattern->Clone()->Destroy();
        World::Frame(0.016f);
    }
    World::Reset();
}
BENCHMARK(Trees)->Name("a tree of 100 nodes cloned and destroyed")->Unit(benchmark::kMicrosecond);

template <typename T>
void Searches(benchmark::State& state)
{
    World::Reset();
    for (int i = 0; i < 10000; i++)
        Node::Create("")->Add<Counter>();
    // The one Waiter is added after the 10,000 Counters. For Idle nothing is added, so that search
    // has to end without a result.
    if constexpr (std::is_same_v<T, Waiter>)
        Node::Create("")->Add<Waiter>();
    for (auto _ : state)
        benchmark::DoNotOptimize(FindAny<T>());
    World::Reset();
}
BENCHMARK(Searches<Waiter>)->Name("one component found among 10,000")->Unit(benchmark::kMicrosecond);
BENCHMARK(Searches<Idle>)->Name("a component that isn't there sought among 10,000")->Unit(benchmark::kMicrosecond);

void Failures(benchmark::State& state)
{
    // Report is one function for the whole program; it is exchanged for an empty one so that
    // reporting isn't timed, and put back at the end.
    const auto before = std::exchange(Base::Guard::Report, [](const std::string&) {});
    // Reaching through an empty Ref is what throws here.
    for (auto _ : state)
        Base::Guard::Run("bench", [] { Ref<Node>()->Destroy(); });
    Base::Guard::Report = before;
}
BENCHMARK(Failures)->Name("one caught MissingObject")->Unit(benchmark::kMicrosecond);

}
