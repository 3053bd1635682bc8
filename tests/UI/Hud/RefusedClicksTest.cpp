/*
 * Refused clicks are played in a PlayedGame, and the tests compare what the player reads through
 * ZelkUiNotify with what the client log or the stage's list of silences records about the same
 * refusal.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "SelfTests/Hands.h"
#include "Stage/PlayedGame.h"

#include <gtest/gtest.h>

using Zelk::Engine::Key;

TEST(RefusedClicks, TellThePlayerWhyOnceUnlessHeSeesIt)
{
    PlayedGame game;
    const struct {
        const char* What;
        std::function<void()> Do;
        const char *Text, *Log;
    } cases[] = {
        {"the key of an empty place", [&] { game.Press(Key::D0); }, "", "kısayol 10: boş yuva"},
        {"a module that tells by itself", [&] { game.Click("Dugme_Binek"); }, "Bineğe binmek için önce kamçı kuşan.",
         "[binek] kamçı kuşanılmamış (yuva 9)"},
    };
    for (const auto& c : cases) {
        std::string told;
        // The texts are joined, so a reason told twice comes out doubled and fails the comparison.
        // The subscription lives for one round, like the string it fills, which keeps the cases
        // apart.
        const auto heard = Zelk::UI::ZelkUiNotify::Posted.Subscribe([&](const auto& notice) { told += notice.Text; });
        c.Do();
        game.Frame();
        EXPECT_EQ(told, c.Text) << c.What;
        EXPECT_TRUE(game.Client->Log.back().ends_with(c.Log)) << c.What << ": " << game.Client->Log.back();
    }
}

TEST(RefusedClicks, AreHeardWhileThePlayerIsToldNothing)
{
    using Zelk::UI::ZelkNotice::Tell;
    PlayedGame game;
    const auto refuse = [&](const Zelk::Base::Refusal& refusal) {
        game.Play({.Steps = {{.Put = [&] { Tell("takim", refusal); }}}});
        return game.TakeSilences();
    };
    EXPECT_EQ(refuse("dolu"), std::vector<std::string>());
    // The plain refusal leaves no silence, while one wrapped by Told must turn up here as the name
    // given to Tell, a colon and the reason.
    EXPECT_EQ(refuse(Zelk::Base::Refusal::Told("dolu")), std::vector<std::string>{"takim: dolu"});
}
