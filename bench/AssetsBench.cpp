/*
 * Times three paths of the asset code: parsing 1,000 text records into structs, cloning a small
 * node tree from a template, and asking for an asset by its path. The texts for the first two are
 * built before their loops, so that building them isn't timed.
 */
#include "Base/Files.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/KnownComponent.h"
#include "Engine/Assets/Template.h"
#include "Engine/Assets/TreeReader.h"
#include "Engine/Core/World.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

struct Row {
    int Id = 0, Count = 0;
    float Chance = 0;
    std::string Name, Icon;
    Color Tint;
    std::vector<int> Levels;
    bool Sold = false;

    // The keys are the ones that Records writes into its text; a field added here needs its key
    // there too, or it isn't exercised.
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("id", &Row::Id);
        visit("count", &Row::Count);
        visit("chance", &Row::Chance);
        visit("name", &Row::Name);
        visit("icon", &Row::Icon);
        visit("tint", &Row::Tint);
        visit("levels", &Row::Levels);
        visit("sold", &Row::Sold);
    }
};

void Records(benchmark::State& state)
{
    std::string text = "[\n";
    // Doubled braces come out as single ones, so record 7 begins with { id 7 and has the icon
    // Zelk/Icons/esya_7.
    for (int i = 0; i < 1000; i++)
        text +=
            Base::Format("    {{ id {0}, count 5, chance 0.25, name \"Demir kılıç {0}\", icon Zelk/Icons/esya_{0}, tint #FFCC00,"
                         " levels [1, 2, 3], sold true }}\n",
                         i);
    text += "]\n";
    for (auto _ : state)
        benchmark::DoNotOptimize(ReadText<std::vector<Row>>(text, "bench"));
    state.SetBytesProcessed(int64_t(state.iterations() * text.size()));
}
BENCHMARK(Records)->Name("a text asset of 1,000 records")->Unit(benchmark::kMicrosecond);

std::string Tree()
{
    std::string text;
    // The 29 parts and the root make the 30 nodes of the benchmark's name.
    for (int i = 0; i < 29; i++)
        text += Base::Format("node Part{0} {{ position {0} 0 1, Light {{ kind Point, color #FF8000, range 9 }} }}\n", i);
    return text;
}

void Templates(benchmark::State& state)
{
    World::Reset();
    const Template tree("Tree", [text = Tree()](Node& root) { TreeReader::Read(text, "bench", root); });
    for (auto _ : state) {
        const Ref<Node> copy = tree.Clone();
        // Destroying the copy and the frame after it stay off the clock; without them the copies
        // would pile up in the world.
        state.PauseTiming();
        copy->Destroy();
        World::Frame(0.016f);
        state.ResumeTiming();
    }
    World::Reset();
}
BENCHMARK(Templates)->Name("a template of 30 nodes cloned")->Unit(benchmark::kMicrosecond);

// The path stays the same, so every pass after the first repeats a question already asked.
void Misses(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(Assets::Load<Assets::TextFile>("Zelk/W5/Ikon/Hud/W5Hud_none_UP"));
}
BENCHMARK(Misses)->Name("a missing asset asked for again");

}
