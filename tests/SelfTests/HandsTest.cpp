/*
 * Plays the scenarios' key presses, clicks and typing in a running game, both as an awaited
 * routine and as a gesture that a test plays at once.
 */
#include "SelfTests/Hands.h"

#include "Engine/Core/World.h"
#include "SelfTests/Eyes.h"
#include "Stage/PlayedGame.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Key;
namespace Hands = SelfTests::Hands;
namespace Eyes = SelfTests::Eyes;

namespace {

// The flag is held by reference across the waits, so it must outlive the routine.
Engine::Routine OpenAndClose(bool& wasOpen)
{
    co_await Hands::Press(Key::B);
    wasOpen = bool(Eyes::Find("W5Canta"));
    co_await Hands::Click("W5Canta/Kapat");
}

}

TEST(Hands, AScenarioAndATestPlayTheSameGestures)
{
    PlayedGame game;
    bool wasOpen = false;
    const auto run = Engine::World::Run(OpenAndClose(wasOpen));
    // The handle turns false when the routine has ended, which is what the wait looks for.
    game.Until("the end", [&] { return !run; });
    EXPECT_TRUE(wasOpen);
    const auto isClosed = [] { return !Eyes::Find("W5Canta"); };
    game.Until("the bag is closed", isClosed, 2);

    game.Play(Hands::Press(Key::B).AtOnce());
    ASSERT_TRUE(Eyes::Find("W5Canta"));
    EXPECT_TRUE(Eyes::IsUncovered(game.See("W5Canta/Kapat")));
    game.Play(Hands::Click("W5Canta/Kapat").AtOnce());
    game.Until("the bag is closed again", isClosed, 2);
    // The throw comes from the call itself, without a wait: a click looks for its target when it
    // is made, so the window has to be open by then.
    EXPECT_THROW(Hands::Click("W5Canta/Kapat"), Base::MissingObject);
}

TEST(Hands, ALineAndItsEnterMayFallIntoOneFrame)
{
    PlayedGame game;
    game.Press(Key::Return);
    // The two gestures are joined first and then played as one, so no frame passes between the
    // text and its Return.
    game.Play((Hands::Type("selam") + Hands::Press(Key::Return)).AtOnce());
    game.Settle();
    EXPECT_NE(game.Ui->Chat->LogText().find("selam"), std::string::npos) << game.Ui->Chat->LogText();
}
