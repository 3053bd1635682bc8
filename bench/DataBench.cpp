// Reading data files, as a ratio to a plain copy of the same bytes in the same run.

#include "Base/Clock.h"
#include "Base/Files.h"
#include "Formats/Idx/IdxLibrary.h"
#include "GameData/Maps/GameMap.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "TestData/IdxFile.h"
#include "TestData/MapFile.h"
#include "TestData/RuleTable.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using GameData::Tables::ExcelBinTable;

namespace {

// The mean of 50 copies, since a single one would be too uneven a measure. DoNotOptimize sees the
// pointer, which keeps the compiler from dropping a copy that nobody reads.
double SecondsToCopy(const std::string& bytes)
{
    constexpr int times = 50;
    const Base::Clock::Stopwatch watch;
    for (int i = 0; i < times; i++) {
        std::string copy = bytes;
        benchmark::DoNotOptimize(copy.data());
    }
    return watch.Elapsed() / times;
}

// Reports, besides the usual time, how many plain copies one call of open is worth. A slower
// machine slows both sides, so the ratio says more than the time does, and the limits in the
// benchmarks' names refer to it.
template <typename Open>
void AgainstCopy(benchmark::State& state, const std::string& bytes, const Open& open)
{
    const double copy = SecondsToCopy(bytes);
    // Made after the copies have been timed, so that they aren't in the sum.
    const Base::Clock::Stopwatch watch;
    for (auto _ : state)
        benchmark::DoNotOptimize(open());
    // Seconds a pass, divided by seconds a copy: 100 passes in 1 s against a copy of 2 ms give
    // 0.01 / 0.002 = 5.
    state.counters["copies"] = watch.Elapsed() / double(state.iterations()) / copy;
}

std::string TableOf(int32_t rows)
{
    TestData::RuleTable table;
    for (int32_t id = 0; id < rows; id++) {
        TestData::RuleTable::Row& row = table.Rows.emplace_back();
        // Row 3 holds 3 to 18; column 0 is the row's own id.
        for (int32_t column = 0; column < 16; column++)
            row[column] = id + column;
    }
    return table.Bytes();
}

void OpenTable(benchmark::State& state)
{
    const std::string bytes = TableOf(20000);
    AgainstCopy(state, bytes, [&] { return ExcelBinTable::Parse(bytes); });
}
BENCHMARK(OpenTable)->Name("open a rule table of 20,000 rows of 16 cells, at most 5")->Unit(benchmark::kMicrosecond);

void ListLibrary(benchmark::State& state)
{
    TestData::IdxFile file{};
    for (uint32_t id = 0; id < 50000; id++)
        file.Entries.push_back({id, "C_Actor_" + std::to_string(id) + "_001.DAT", "?"});
    const std::string bytes = file.Bytes();
    // Lives as long as the function, so the file is there for every pass. The library is opened
    // from a file, while the copy it is compared to is made in memory.
    const Base::Files::TemporaryFolder folder;
    Base::Files::Write(folder.At() / "Actor.idx", bytes);
    AgainstCopy(state, bytes, [&] { return Formats::Idx::IdxLibrary::Open(folder.At() / "Actor.idx"); });
}
BENCHMARK(ListLibrary)->Name("list a library of 50,000 entries, at most 15")->Unit(benchmark::kMicrosecond);

void ReadMap(benchmark::State& state)
{
    const std::string bytes = TestData::MapFile(800).Bytes();
    // Load gets the bytes from memory, so unlike ListLibrary this ratio has no file access in it.
    AgainstCopy(state, bytes, [&] { return GameData::Maps::GameMap::Load(bytes, "large.map"); });
}
BENCHMARK(ReadMap)->Name("read a map of 800 x 800 cells, at most 8")->Unit(benchmark::kMicrosecond);

void FindRow(benchmark::State& state)
{
    const ExcelBinTable table = ExcelBinTable::Parse(TableOf(20000));
    uint32_t id = 0;
    // 7919 shares no factor with 20,000, so the walk visits all ids before one comes again, and it
    // jumps about: 7919, 15838, 3757. All of them lie in the table, so no search is a miss.
    for (auto _ : state)
        benchmark::DoNotOptimize(table.TryFindRowById(id = (id + 7919) % 20000));
}
BENCHMARK(FindRow)->Name("find a row by its id");

}
