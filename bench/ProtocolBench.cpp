#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/SPackChainReader.h"
#include "Protocol/Game/Core/SPackChainWriter.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/UpdateObjReader.h"
#include "Protocol/Nfx/NfxPackWriter.h"
#include "Protocol/Nfx/NfxReader.h"

#include <benchmark/benchmark.h>

#include <cstring>

using namespace Zelk::Protocol;
using namespace Zelk::Protocol::Game;

namespace {

constexpr size_t SocketRead = 16384;

/// A minute of 200 players who move, fight and lose life, as it comes from the socket.
struct CrowdedMinute {
    std::string Bytes;
    int64_t Messages = 0;

    CrowdedMinute()
    {
        Nfx::NfxPackWriter packs;
        SPackChainWriter chain;
        const auto add = [&](const SPackMessage& message) {
            chain.Add(message);
            Messages++;
        };
        for (int second = 0; second < 60; second++) {
            for (uint32_t player = 1; player <= 200; player++) {
                const float at = float(player % 50);
                const uint32_t target = player % 200 + 1;
                add(GsMessages::Move(player, {.PosX = at, .PosZ = at, .DestX = at + 1, .DestZ = at}));
                add(CombatMessages::DoAttack(player, {.AttackerX = at, .TargetX = at + 1, .TargetCrid = target}));
                add(CombatMessages::Damage(target, {.AttackerCrid = player, .Value = 12}));
                add(CombatMessages::UpdateObj({PropBlock{.Crid = target}.F32(14, 100).F32(17, 50)}));
            }
            for (const std::string& block : chain.Flush())
                packs.Push(SPackChainWriter::ToMPack(block));
            Bytes += packs.Flush();
        }
    }
};

const CrowdedMinute& Minute()
{
    static const CrowdedMinute minute;
    return minute;
}

/// The measure of the others: each may take ten times as long, and 200 ns a message.
void Copy(benchmark::State& state)
{
    std::string copy(Minute().Bytes.size(), '\0');
    for (auto _ : state) {
        std::memcpy(copy.data(), Minute().Bytes.data(), copy.size());
        benchmark::DoNotOptimize(copy.data());
        benchmark::ClobberMemory();
    }
    state.counters["bytes"] = double(copy.size());
}
BENCHMARK(Copy)->Name("a crowded minute, copied")->Unit(benchmark::kMicrosecond);

template <typename Take>
void Decode(benchmark::State& state, Take take)
{
    const std::string_view bytes = Minute().Bytes;
    for (auto _ : state) {
        Nfx::NfxReader reader;
        SPackChainReader chain;
        for (size_t at = 0; at < bytes.size(); at += SocketRead) {
            reader.Append(bytes.substr(at, SocketRead));
            while (const auto mpack = reader.TryRead())
                for (const SPackMessage& message : chain.Feed(mpack->Data))
                    take(message);
        }
    }
    state.counters["per message"] = benchmark::Counter(double(Minute().Messages), benchmark::Counter::kIsIterationInvariantRate
                                                                                      | benchmark::Counter::kInvert);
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
    reader.U32();
    Record record;
    record.Read(reader);
    benchmark::DoNotOptimize(record);
}

void Records(benchmark::State& state)
{
    Decode(state, [](const SPackMessage& message) {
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
        SoldierInitData read;
        ArchiveExtensions::LoadFromBuffer(read, bytes);
        benchmark::DoNotOptimize(read);
    }
}
BENCHMARK(LoadPlayer)->Name("a player that comes into view");

}
