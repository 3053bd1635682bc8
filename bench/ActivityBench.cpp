/*
 * Times one target search of the auto-hunt window among 300 monsters. The server side adds them
 * around the player, and the loop starts only once the client counts that many units.
 */
#include "Server/Combat/Monster.h"
#include "Server/Core/Player.h"
#include "Stage/PlayedGame.h"

#include "Game/Client/ZelkGameClient.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/ZelkGameUi.h"
#include <benchmark/benchmark.h>

using namespace Zelk;

namespace {

void HuntChoosesAmong300(benchmark::State& state)
{
    constexpr size_t units = 300;
    PlayedGame game;
    game.OnServer([](Server::Player& player) {
        // A grid of 20 by 15, two apart: i = 299 stands at X + 18, Z + 13.
        for (size_t i = 0; i < units; i++)
            player.World.Add<Server::Monster>(player.Scene, player.X + float(i % 20) * 2 - 20, player.Z + float(i / 20) * 2 - 15,
                                              *player.World.Rows.FindKind(12001));
    });
    game.Until("the pack", [&] { return game.Client->Npcs.Count() >= units; });
    UI::ZelkAutoKillUi& hunt = *game.Ui->AutoKill;
    hunt.Center = hunt.SelfPos();
    for (auto _ : state)
        benchmark::DoNotOptimize(hunt.FindTarget(hunt.Center));
}

}

BENCHMARK(HuntChoosesAmong300)->Unit(benchmark::kMicrosecond);
