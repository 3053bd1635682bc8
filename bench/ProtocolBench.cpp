/*
 * Times how the bytes of a crowded minute become messages and then records, next to a plain copy
 * of the same bytes, and how one player's data is loaded. Decode is the shared path: it feeds the
 * bytes to the NfxReader in pieces as from a socket, passes the packs to the SPackChainReader and
 * hands the messages to the caller's function. Messages and Records differ only in that function.
 */
#include "CrowdedMinute.h"

#include "Protocol/Game/Core/SPackChainReader.h"
#include "Protocol/Game/World/UpdateObjReader.h"
#include "Protocol/Nfx/NfxReader.h"

#include <benchmark/benchmark.h>

#include <cstring>

using namespace Zelk::Protocol;
using namespace Zelk::Protocol::Game;

namespace {

/// The measure of the others: each may take ten times as long, and 200 ns a message.
void Copy(benchmark::State& state)
{
    std::string copy(CrowdedMinute::Get().Bytes.size(), '\0');
    for (auto _ : state) {
        std::memcpy(copy.data(), CrowdedMinute::Get().Bytes.data(), copy.size());
        benchmark::DoNotOptimize(copy.data());
        // Makes the compiler treat the copied bytes as read, so that it can't drop the memcpy.
        benchmark::ClobberMemory();
    }
    state.counters["bytes"] = double(copy.size());
}
BENCHMARK(Copy)->Name("a crowded minute, copied")->Unit(benchmark::kMicrosecond);

template <typename Take>
void Decode(benchmark::State& state, Take take)
{
    const std::string_view bytes = CrowdedMinute::Get().Bytes;
    for (auto _ : state) {
        // Both readers are made anew for each pass, so that nothing left over from one reaches the
        // next.
        Nfx::NfxReader reader;
        SPackChainReader chain;
        for (size_t at = 0; at < bytes.size(); at += CrowdedMinute::SocketRead) {
            // A piece may end in the middle of a pack, so the inner loop takes what is complete
            // and then goes on to the next piece. The last piece may be shorter, as substr stops
            // at the end.
            reader.Append(bytes.substr(at, CrowdedMinute::SocketRead));
            while (const auto mpack = reader.TryRead())
                for (const SPackMessage& message : chain.Feed(mpack->Data))
                    take(message);
        }
    }
    // The rate counts the messages of all passes; inverted, it gives the time for one message.
    state.counters["per message"] = benchmark::Counter(
        double(CrowdedMinute::Get().Messages), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

void Messages(benchmark::State& state)
{
    Decode(state, [](const SPackMessage& message) { benchmark::DoNotOptimize(message.Data.data()); });
}
BENCHMARK(Messages)->Name("a crowded minute, to messages")->Unit(benchmark::kMicrosecond);

template <typename Record>
void Read(const SPackMessage& message)
{
    ArchiveReader reader(message.Data);
    // The record begins after the first four bytes, so they are read and dropped.
    reader.U32();
    Record record;
    record.Read(reader);
    benchmark::DoNotOptimize(record);
}

void Records(benchmark::State& state)
{
    Decode(state, [](const SPackMessage& message) {
        // Whatever is neither an object update nor 7 or 3 is read as DamageInfo, so another kind
        // of message in the minute needs a branch of its own.
        if (message.Cmd == FmiCmd::FMI_STOC_UPDATE_OBJ)
            benchmark::DoNotOptimize(UpdateObjReader::Parse(message));
        else if (message.Para1 == 7)
            Read<MoveInfo>(message);
        else if (message.Para1 == 3)
            Read<DoAttackInfo>(message);
        else
            Read<DamageInfo>(message);
    });
}
BENCHMARK(Records)->Name("a crowded minute, to records")->Unit(benchmark::kMicrosecond);

void LoadPlayer(benchmark::State& state)
{
    SoldierInitData player;
    player.PlayerName = "Ayşegül";
    for (size_t i = 0; i < 10; i++)
        player.Equipment[i] = EquipmentInfo{.ShapeId = 1};
    const std::string bytes = ArchiveExtensions::ToBytes(player);
    for (auto _ : state) {
        // A new object for each pass, so that its making is timed too and no old values remain in
        // it.
        SoldierInitData read;
        ArchiveExtensions::LoadFromBuffer(read, bytes);
        benchmark::DoNotOptimize(read);
    }
}
BENCHMARK(LoadPlayer)->Name("a player that comes into view");

}
