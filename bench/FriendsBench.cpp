/*
 * Times how long the friends window takes to redraw with 200 friends after the last of them has
 * switched between online and offline.
 */
#include "Features/ZelkSystemSet.h"
#include "Stage/PlayedGame.h"
#include "UI/Social/ZelkW5FriendUi.h"

#include <benchmark/benchmark.h>

using namespace Zelk;

namespace {

/// Somebody has come or gone, so that many rows show another friend than before.
void FriendListOf200(benchmark::State& state)
{
    PlayedGame game;
    game.Settle();
    auto& friends = game.Modules().Friends->Lists[Protocol::Game::FriendListType::Friend];
    // 7919 shares no factor with 1000, so the names differ and come unsorted: Çağrı0, Çağrı919,
    // Çağrı838.
    for (uint32_t n = 0; n < 200; n++)
        friends.push_back({.GlobalId = 100 + n, .Online = n % 3 == 0, .Name = Base::Format("Çağrı{0}", n * 7919 % 1000)});
    game.Press(Engine::Key::F);
    game.Wait(1);
    for (auto _ : state) {
        friends.back().Online ^= true;
        UI::ZelkW5FriendUi::Instance->Redraw();
    }
}
BENCHMARK(FriendListOf200)->Unit(benchmark::kMicrosecond)->Iterations(500);

}
