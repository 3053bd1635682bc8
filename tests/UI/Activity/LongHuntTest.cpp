/*
 * Plays an hour of automatic hunting and checks that kills go on minute by minute and that memory
 * settles. Two traps are laid before the hunt begins: a monster in a place where no step leads,
 * and one behind a fence that is built into the client's path finder. The clock is skipped ahead
 * between frames, so the hour takes far fewer frames than in play.
 */
#include "Base/Clock.h"
#include "Engine/Core/World.h"
#include "Features/ZelkSystemSet.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Player.h"
#include "Stage/PlayedGame.h"

#include "Engine/Ui/Toggle.h"
#include "TestData/HeapInUse.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/ZelkGameUi.h"

#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Map/ZelkWalkGrid.h"
#include "Game/Units/ZelkAvatar.h"

#include <gtest/gtest.h>

using namespace Zelk;

namespace {

/// With another way round that is longer than any hunt goes.
void BuildFence(Game::ZelkGameClient& client, int32_t x, int32_t besideZ)
{
    constexpr int32_t half = 60;
    const auto isOpen = [&](int32_t cellX, int32_t cellZ) {
        return client.Walk->CellAt(cellX, cellZ) & Map::ZelkWalkGrid::Walk && (cellX != x || std::abs(cellZ - besideZ) > half);
    };
    // The walk grid keeps its cells; only the finder is replaced, by one that sees column x closed
    // from besideZ - 60 to besideZ + 60, 121 cells.
    client.Paths = std::make_shared<Game::ZelkPathFinder>(client.Walk->width, isOpen);
}

/// The nearest place from which no step leads anywhere, nor to it: in water, behind walls.
Base::Vec2 OutOfReach(const Game::ZelkGameClient& client)
{
    constexpr float arm = 2;
    const Base::Vec2 here = client.Self->Pos2();
    const auto isClosed = [&](Base::Vec2 at) {
        for (float x = -arm; x <= arm; x++)
            for (float z = -arm; z <= arm; z++)
                if (client.IsWalkable(at.X + x, at.Y + z))
                    return false;
        return true;
    };
    std::optional<Base::Vec2> nearest;
    // A place no nearer than the best one so far skips the look at the 25 points around it. With
    // nothing closed in range, value() throws.
    for (float x = -100; x <= 100; x++)
        for (float z = -100; z <= 100; z++)
            if (const Base::Vec2 at = here + Base::Vec2{x, z};
                (!nearest || (at - here).Length() < (*nearest - here).Length()) && isClosed(at))
                nearest = at;
    return nearest.value();
}

}

TEST(LongHunt, AnHourAmongFencesAndWaterWithoutStandingStillOrGrowing)
{
    constexpr int minutes = 60, warmAfter = 20;    // by then the logs and statistics hold what they usually do
    constexpr size_t slack = 4 << 20;
    PlayedGame game;
    UI::ZelkAutoKillUi& hunt = *game.Ui->AutoKill;
    game.OnServer([](Server::Player& player) {
        player.Immortal = true;
        for (const float aside : {-3.0f, 3.0f})
            player.World.Add<Server::Monster>(player.Scene, player.X + aside, player.Z - 3, *player.World.Rows.FindKind(12001));
    });
    const Base::Vec2 away = OutOfReach(*game.Client), here = game.Client->Self->Pos2();
    BuildFence(*game.Client, int32_t(here.X) - 8, int32_t(here.Y));
    // The second stands 14 to the side, 6 beyond the fence at 8, so the straight way to it is cut.
    game.OnServer([&](Server::Player& player) {
        for (const Base::Vec2 place : {away, here - Base::Vec2{14, 0}})
            player.World.Add<Server::Monster>(player.Scene, place.X, place.Y, *player.World.Rows.FindKind(12001));
    });
    hunt.Toggle();
    size_t warm = 0;
    for (int minute = 1; minute <= minutes; minute++) {
        const int32_t kills = hunt.Kills;
        for (int beat = 0; beat < 120; beat++) {    // of half a second: a long frame, then a usual one
            Base::Clock::Skip(0.475);
            Engine::World::Frame(0.475f);
            game.Frame();
        }
        // Compared anew each minute, so a hunt stuck on either trap fails within that minute and
        // tells its last reason.
        ASSERT_GT(hunt.Kills, kills) << "minute " << minute << ": " << hunt.LastReason;
        if (minute == warmAfter)
            warm = TestData::HeapInUse();
    }
    EXPECT_LT(TestData::HeapInUse(), warm + slack);
}
