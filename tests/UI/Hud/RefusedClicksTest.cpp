#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Stage/PlayedGame.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Key;

TEST(RefusedClicks, TellThePlayerWhy)
{
    PlayedGame game;
    const struct {
        const char* What;
        std::function<void()> Do;
        const char *Text, *Log;
    } cases[] = {
        {"a key of an empty place", [&] { game.Press(Key::D0); }, "Bu yuva boş.", "kısayol 10: boş yuva"},
        {"a walk out of the map", [&] { UI::ZelkW5HudRadar::Instance->RadarMoveClick(-500, -500, 2000); }, "Oraya yürünemiyor.",
         "[radar] "},
    };
    for (const auto& c : cases) {
        std::string told;
        const auto heard = UI::ZelkUiNotify::Posted.Subscribe([&](const auto& notice) { told += notice.Text; });
        c.Do();
        game.Frame();
        EXPECT_EQ(told, c.Text) << c.What;
        EXPECT_NE(game.Client->Log.back().find(c.Log), std::string::npos) << c.What << ": " << game.Client->Log.back();
    }
}
