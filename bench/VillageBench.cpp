/*
 * Times whole frames of a running game while a crowd of other players runs about near its own
 * player. Crowd announces the players as network events and then sends their move orders, a few in
 * each frame, so that the load is spread evenly. The model has to be loaded and the crowd warmed
 * up before the loop starts. Besides the usual time, the CPU time of the calling thread is
 * reported per frame.
 */
#include "Engine/Core/Screen.h"
#include "Game/Client/GameRun.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"

#include <benchmark/benchmark.h>

#include <ctime>

using namespace Zelk;

namespace {

// The clock counts CPU time, so waiting for other threads doesn't add to it. 2 s and 500,000,000
// ns give 2000 + 500 = 2500 ms. It has to be called on the same thread for both ends of a
// measurement.
double Spent()    // by this thread, ms
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}

/// Players who run to and fro on the village square, each told to turn back every other second.
class Crowd {
public:
    Crowd(Game::ZelkGameClient& client, uint32_t count) : _client(client), _count(count)
    {
        for (uint32_t i = 0; i < count; i++) {
            const auto init = std::make_shared<Net::SoldierInitData>();
            init->PlayerName = "Oyuncu" + std::to_string(i);
            init->Profession = Protocol::Game::Profession::NanWuJiang;
            init->PosX = init->DestX = X(i);
            init->PosZ = init->DestZ = Z(i, false);
            client.InjectNet(Net::PlayerObjectEvent{.Crid = First + i, .Init = init});
        }
    }
    void Frame()
    {
        constexpr uint32_t frames = 120;
        const bool isBack = _frame / frames % 2;
        // A player gets its order in the frame whose number matches its own modulo 120, so once in
        // two seconds at 60 frames. With 300 players, frame 0 orders players 0, 120 and 240, and
        // frame 60 orders 60 and 180.
        for (uint32_t i = _frame % frames; i < _count; i += frames)
            _client.InjectNet(Net::ObjMoveEvent{
                .Crid = First + i, .Move = {.PosX = X(i), .PosZ = Z(i, isBack), .DestX = X(i), .DestZ = Z(i, !isBack)}});
        _frame++;
        Engine::World::Frame(1 / 60.0f);
    }

private:
    static constexpr uint32_t First = 100'000;
    // Lanes are counted from the own player's current position, 25 to a row: player 30 runs at x -
    // 7, between z + 3 and z + 15.
    float X(uint32_t i) const { return _client.Self->Pos2().X - 12 + float(i % 25); }
    float Z(uint32_t i, bool there) const { return _client.Self->Pos2().Y + 2 + float(i / 25) + (there ? 12 : 0); }

    // The client is held by reference, so the crowd must not outlive the game. Village declares it
    // after the game for that reason.
    Game::ZelkGameClient& _client;
    const uint32_t _count;
    uint32_t _frame = 0;
};

void Village(benchmark::State& state)
{
    Engine::Screen::PutSize(1920, 1080);
    GameRun game;
    game.Enter();
    constexpr int32_t profession = 9;
    // Loading finishes later, so the game runs on until the model is ready. A class without an
    // entry is passed over.
    if (const auto* entry = Game::ZelkClassCatalog::Get(profession); entry && !entry->ModelReady()) {
        entry->LoadModel([](const auto&) {});
        game.Until("the model", [&] { return entry->ModelReady(); });
    }
    Crowd crowd(*game.Client, uint32_t(state.range(0)));
    // 240 frames are one run out and one run back for everybody, so the loop starts with all
    // players moving. With no players these are plain frames, the base to compare with.
    for (int i = 0; i < 240; i++)
        crowd.Frame();
    const double before = Spent();
    for (auto _ : state)
        crowd.Frame();
    // kAvgIterations divides the sum by the number of iterations, which gives milliseconds per
    // frame.
    state.counters["main thread ms"] = benchmark::Counter(Spent() - before, benchmark::Counter::kAvgIterations);
}
BENCHMARK(Village)->Name("a frame in the village with so many players running")->Arg(0)->Arg(300)->Unit(benchmark::kMicrosecond);

}
