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

#include <gtest/gtest.h>

using namespace Zelk;

TEST(LongHunt, AnHourWithoutStandingStillOrGrowing)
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
    hunt.Toggle();
    size_t warm = 0;
    for (int minute = 1; minute <= minutes; minute++) {
        const int32_t kills = hunt.Kills;
        for (int beat = 0; beat < 120; beat++) {    // of half a second: a long frame, then a usual one
            Base::Clock::Skip(0.475);
            Engine::World::Frame(0.475f);
            game.Frame();
        }
        ASSERT_GT(hunt.Kills, kills) << "minute " << minute << ": " << hunt.LastReason;
        if (minute == warmAfter)
            warm = TestData::HeapInUse();
    }
    EXPECT_LT(TestData::HeapInUse(), warm + slack);
}
