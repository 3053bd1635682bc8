#include "CrowdedMinute.h"

#include "Net/NetCommand.h"
#include "Net/NetConnection.h"
#include "Net/NetEvent.h"
#include "Net/ZelkNetClient.h"
#include "Server/Core/GameServer.h"

#include <benchmark/benchmark.h>

using namespace Zelk::Net;

namespace {

/// From the socket's bytes to the events in the hands of the main thread. It may take ten times as long as a copy of the
/// bytes, and 200 ns a message.
void Events(benchmark::State& state)
{
    const CrowdedMinute& minute = CrowdedMinute::Get();
    for (auto _ : state) {
        const auto channel = std::make_shared<NetChannel>();
        NetConnection connection(channel, {});
        Zelk::Protocol::Nfx::NfxReader packs;
        for (size_t at = 0; at < minute.Bytes.size(); at += CrowdedMinute::SocketRead) {
            packs.Append(std::string_view(minute.Bytes).substr(at, CrowdedMinute::SocketRead));
            while (const auto mpack = packs.TryRead())
                connection.HandleMPack(*mpack);
            while (const auto event = channel->Events.Take())
                benchmark::DoNotOptimize(event->Is<DamageEvent>());
        }
    }
    state.counters["per message"] =
        benchmark::Counter(double(minute.Messages), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(Events)->Name("a crowded minute, to events")->Unit(benchmark::kMicrosecond);

/// A command waits for one pass of the connection's loop, 10 ms at the most.
void Command(benchmark::State& state)
{
    Server::GameServer server;
    server.AddAccount("ayla", "1");
    const auto cfg = std::make_shared<ZelkNetConfig>();
    cfg->lsPort = server.Port();
    cfg->user = "ayla";
    cfg->passwordMd5 = ZelkNetConfig::Md5Hex("1");
    ZelkNetClient client(cfg);
    client.Start();
    int lists = 0;
    const auto wait = [&] {
        for (const int before = lists; lists == before; std::this_thread::yield())
            client.Drain([&](const NetEvent& event) { lists += event.Is<CharListEvent>(); }, 100);
    };
    wait();
    for (auto _ : state) {
        client.Send(CmdListChars{});
        wait();
    }
}
BENCHMARK(Command)->Name("a question to the gate, and its answer")->Unit(benchmark::kMillisecond)->UseRealTime();

}
