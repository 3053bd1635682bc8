#include "Base/Clock.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Graphics.h"
#include "FrameMeter.h"
#include "Game/Client/ZelkGameClient.h"
#include "Stage/PlayedGame.h"
#include "Stage/Siege.h"
#include "UI/Hud/ZelkW5Hud.h"

#include <benchmark/benchmark.h>

#include <thread>

using namespace Zelk;
using Engine::Key;

namespace {

/// With the graphics that a desktop begins with, and the log of a player.
PlayOptions OnADesktop(bool enters = true) { return {.Arguments = {"-zelkGrafik", "2", "-zelkLogQuiet"}, .Enters = enters}; }

/// The time of an iteration is what its frame has cost the main thread.
void MeasureFrames(benchmark::State& state, PlayedGame& game)
{
    const FrameMeter meter;
    for (auto _ : state) {
        game.Frame();
        state.SetIterationTime(meter.LastMs() / 1000);
    }
    state.counters["quick, ms"] = meter.MsOfShare(0.1);    // others on the machine disturb the rest
    state.counters["median, ms"] = meter.MsOfShare(0.5);
    state.counters["99 in 100, ms"] = meter.MsOfShare(0.99);    // a virtual machine that is held up spoils the longest
    state.counters["longest frame, ms"] = meter.MsOfShare(1);
    state.counters["allocations a frame"] = double(meter.Allocations()) / double(state.iterations());
    state.counters["draws"] = Engine::Graphics::Counted().DrawCalls;
    if (const std::vector<std::string> failures = game.TakeFailures(); !failures.empty())
        state.SkipWithError(failures.front().c_str());
}

/// At most 1.5 ms a frame, and none above 8 ms.
void Siege(benchmark::State& state)
{
    PlayedGame game(OnADesktop());
    StageSiege(game, int(state.range(0)));
    for (const Key key : {Key::B, Key::C, Key::G})
        game.Press(key);
    game.Wait(5);
    for (const char* window : {"W5Canta", "W5Karakter", "LoncaPenceresi"})
        if (!game.Find(window))
            return state.SkipWithError((std::string(window) + " is not open").c_str());
    MeasureFrames(state, game);
}
BENCHMARK(Siege)->Arg(300)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1200);

/// At most 0.3 ms a frame, and no allocation.
void IdleVillage(benchmark::State& state)
{
    PlayedGame game(OnADesktop());
    game.Wait(30);    // until the greetings have faded
    MeasureFrames(state, game);
}
BENCHMARK(IdleVillage)->Name("Village/idle")->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(2400);

/// Frames at 60 a second by the clock on the wall, as the program has them.
void PlayUntil(const std::function<bool()>& condition)
{
    constexpr double Frame = 1.0 / 60, Patience = 60;
    const Base::Clock::Stopwatch watch;
    for (double last = 0; !condition();) {
        if (last > Patience)
            throw std::runtime_error("the start never ends");
        std::this_thread::sleep_for(std::chrono::duration<double>(last + Frame - watch.Elapsed()));
        const double now = watch.Elapsed();
        Engine::World::Frame(float(now - std::exchange(last, now)));
    }
}

/// The character screen in 2.5 s, the world 1.5 s after "enter". Only the first game of a run finds nothing loaded yet, so
/// ask for this one alone.
void Start(benchmark::State& state)
{
    using Wall = std::chrono::steady_clock;
    auto began = Wall::now();
    double worked = ThreadMs();
    const auto note = [&](const std::string& stage) {
        state.counters[stage + ", s"] = std::chrono::duration<double>(Wall::now() - began).count();
        state.counters[stage + ", main thread s"] = (ThreadMs() - worked) / 1000;
        began = Wall::now();
        worked = ThreadMs();
    };
    for (auto _ : state) {
        PlayedGame game(OnADesktop(false));
        Game::ZelkGameClient& client = *game.Client;
        client.Connect();
        PlayUntil([&] { return client.Phase == Net::NetPhase::CharSelect && !client.Characters.empty(); });
        note("characters");
        client.EnterGame(0);
        PlayUntil([&] { return client.InTheWorld() && client.MapLoaded && !client.MapEntering() && UI::ZelkW5Hud::Instance; });
        note("world");
    }
}
BENCHMARK(Start)->Unit(benchmark::kSecond)->Iterations(1);

}
