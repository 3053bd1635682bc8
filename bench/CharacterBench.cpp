/*
 * Times two jobs of the character features in a played game: renewing the titles over 300 heads,
 * and showing an achievement page out of 1,000 rows. The crowd comes in through spawn messages
 * from the server side, the rows by swapping the achievement tables. The loops then call the
 * components directly and run no whole frames.
 */
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Core/Player.h"
#include "Stage/PlayedGame.h"
#include "UI/Character/ZelkW5AchievementUi.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using Achievements::ZelkAchievements;

namespace {

/// A frame while titles change all the time, so that one pass over all heads follows the other.
void TitlesOver300Heads(benchmark::State& state)
{
    PlayedGame game;
    game.OnServer([](Server::Player& player) {
        for (uint32_t i = 1; i <= 300; i++) {
            Protocol::Game::PlayerSpawn spawn = player.Spawn();
            // Each is a copy of the player's own spawn with ids moved away from his: the first by
            // 1,001, the last by 1,300.
            spawn.Crid += 1000 + i;
            spawn.GlobalId += 1000 + i;
            spawn.PraiseType = 1;
            spawn.PraiseId = 20;
            spawn.JhPraiseId = 23;
            player.Send(Protocol::Game::PlayerObjectBuilder::BuildCreateObj(spawn, Protocol::Game::EnterRoomType::FromLocalRoom));
        }
    });
    game.Until("the crowd", [&] { return game.Client->Others.Count() >= 300; });
    game.Wait(1);
    for (auto _ : state) {
        // Marked before each pass, so that the titles count as changed every time.
        game.Modules().Title->Visual->MarkDirty();
        game.Modules().Title->Visual->LateUpdate();
    }
}
BENCHMARK(TitlesOver300Heads)->Unit(benchmark::kMillisecond)->Iterations(200);

void AchievementListOf1000(benchmark::State& state)
{
    PlayedGame game;
    game.Wait(1);
    // The first row of the real table is copied 1,000 times; Id and Order then take the index, so
    // that no two rows are the same.
    std::vector rows(1000, ZelkAchievements::Rows().at(0));
    for (int32_t i = 0; i < 1000; i++)
        rows[i].Id = rows[i].Order = i;
    ZelkAchievements::SetTables(rows, {});
    UI::ZelkW5AchievementUi::Instance->OpenWindow();
    for (auto _ : state)
        UI::ZelkW5AchievementUi::Instance->ShowPage(1);
    // The tables belong to the class and not to this game, so the made-up rows are taken out by
    // hand.
    ZelkAchievements::SetTables({}, {});
}
BENCHMARK(AchievementListOf1000)->Unit(benchmark::kMillisecond)->Iterations(200);

}
