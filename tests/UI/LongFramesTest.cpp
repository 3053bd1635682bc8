/*
 * Plays gestures in a running game with all their steps squeezed into one frame by AtOnce, and
 * checks that input which closes or fills something is not taken a second time by what lies behind
 * it. For clicks that is the ground and the people on it, for keys the shortcuts that open
 * windows.
 */
#include "Engine/Ui/Canvas.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "Stage/PlayedGame.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Engine::Key;
namespace Hands = SelfTests::Hands;

// On a slow machine, and at each hitch of a quick one, a whole gesture falls into one frame.

TEST(LongFrames, AClickThatClosesAWindowReachesNobodyBehindIt)
{
    PlayedGame game;
    // The place is copied when the lambda is made, before the first click, so each call compares
    // with the starting point. A click that got through would set the hero walking or leave a talk
    // pending.
    const auto stays = [&, place = game.Client->Self->Pos2()](const std::string& what) {
        game.Wait(0.3f);
        EXPECT_EQ(game.Client->Self->Pos2(), place) << what;
        EXPECT_FALSE(game.Client->Self->Moving()) << what;
        EXPECT_FALSE(game.Client->PendingTalk) << what;
    };
    game.Press(Key::B);
    game.Wait(0.5f);
    game.Play(Hands::Click("W5Canta/Kapat").AtOnce());
    game.Until("the bag is closed", [&] { return !game.Find("W5Canta"); }, 2);
    stays("behind the bag");

    for (const bool isQuick : {true, false}) {
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Modal, "test", "You are in no guild.");
        game.Wait(0.3f);
        auto click = Hands::Click(ZelkMsgBallUi::BoxButton(true));
        game.Play(isQuick ? std::move(click).AtOnce() : std::move(click));
        EXPECT_FALSE(ZelkMsgBallUi::ModalOpen());
        stays("behind the message");
    }

    // Proves that the click did hit the button, as a miss would leave the hero standing just as
    // well.
    bool agreed = false;
    ZelkW5Modal::Show(&game.Ui->canvas->Box(), {.message = Markup("?"), .onOk = [&](const std::string&) { agreed = true; }});
    game.Wait(0.5f);
    game.Play(Hands::Click(ZelkW5Modal::Current->ok).AtOnce());
    EXPECT_TRUE(agreed);
    stays("behind the question");
}

TEST(LongFrames, WhatIsTypedIntoTheChatOpensNoWindows)
{
    PlayedGame game;
    // Counting the windows also catches one that K might open, while Find looks for the bag alone.
    const size_t open = ZelkW5Window::OnScreen().size();
    // B opens the bag outside the chat, so the letters pressed after the text show whether the
    // chat keeps keys to itself.
    const auto line = [](const char* text) { return Hands::Type(text) + Hands::Press(Key::B) + Hands::Press(Key::K); };
    game.Press(Key::Return);
    game.Play((line("first") + Hands::Press(Key::Return)).AtOnce());
    game.Wait(10);    // nobody may say one thing after the other
    // Here even the Enter that opens the chat lies in the same frame as the text and the Enter
    // that sends it.
    game.Play((Hands::Press(Key::Return) + line("second") + Hands::Press(Key::Return)).AtOnce());    // Enter opened it as well
    game.Settle();
    game.Wait(0.5f);
    EXPECT_FALSE(game.Find("W5Canta"));
    EXPECT_EQ(ZelkW5Window::OnScreen().size(), open);
    for (const char* said : {"first", "second"})
        EXPECT_NE(game.Ui->Chat->LogText().find(said), std::string::npos) << said << " in " << game.Ui->Chat->LogText();
    EXPECT_FALSE(game.Ui->Chat->Typing());
    game.Press(Key::B);
    EXPECT_TRUE(game.Find("W5Canta")) << "the keys work again";

    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Modal, "test", "You are in no guild.");
    // With no message open, Return would open the chat, so both must be closed after this one
    // press.
    game.Press(Key::Return);
    EXPECT_FALSE(ZelkMsgBallUi::ModalOpen() || game.Ui->Chat->Typing()) << "Enter was for the message";
}
