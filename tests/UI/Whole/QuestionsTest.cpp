/*
 * Checks how open questions behave when the player leaves the world, presses Enter or clicks. Two
 * kinds are used: the modal of the window kit and the box of the message ball. Each test builds
 * its own PlayedGame, asks with callbacks that record an answer, drives keys, clicks and time, and
 * then compares the screen and the record with what should have happened.
 */
#include "Engine/Ui/Button.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/Whole/WholeGame.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Ui::Markup;
using UI::ZelkW5Modal;

TEST(Questions, EndWithTheCharacterThatWasAsked)
{
    PlayedGame game;
    std::string answers;
    const auto ask = [&](const char* name) {
        return ZelkW5Modal::Show(UI::ZelkW5Windows::Instance->Scaled,
                                 ZelkW5Modal::YesOrNo(Markup::Plain(name), {"Yes", "No"}, [&answers, name] { answers += name; }));
    };
    // The second is asked while the first is still up, so the player leaves with one question on
    // screen and one behind it.
    const auto shown = ask("shown"), waiting = ask("waiting");
    UI::ZelkMsgBallUi::Ask("legacy", [&] { answers += "legacy"; }, "test", "");
    ASSERT_TRUE(shown.Box() && UI::ZelkMsgBallUi::ModalOpen());

    game.Leave();
    EXPECT_FALSE(shown.Open() || waiting.Open() || UI::ZelkMsgBallUi::ModalOpen());
    // Enter would count as a yes. It is pressed once outside the world and once after entering
    // again, since a question could survive in either place.
    game.Press(Engine::Key::Return);
    game.Enter();
    game.Wait(1);
    game.Press(Engine::Key::Return);
    EXPECT_FALSE(ZelkW5Modal::IsOpen() || UI::ZelkMsgBallUi::ModalOpen());
    EXPECT_FALSE(UI::ZelkMsgBallUi::AnswerPending(true));
    EXPECT_EQ(answers, "");
}

TEST(Questions, EnterClosesTheMessageAboveThemFirst)
{
    PlayedGame game;
    for (const bool hasField : {false, true}) {
        SCOPED_TRACE(hasField);
        int32_t answers = 0;
        ZelkW5Modal::Question question{.message = Markup("A name?"), .onOk = [&](const std::string&) { answers++; }};
        // Setting inputDefault at all is what gives the question a text field; the first round
        // leaves it unset.
        if (hasField)
            question.inputDefault = "";
        ZelkW5Modal::Show(UI::ZelkW5Windows::Instance->Scaled, question);
        UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Modal, "test", "Letters and digits only.");
        game.Wait(0.5f);
        ASSERT_TRUE(UI::ZelkMsgBallUi::ModalOpen());
        game.Press(Engine::Key::Return);
        EXPECT_FALSE(UI::ZelkMsgBallUi::ModalOpen());
        EXPECT_EQ(answers, 0);
        if (hasField) {
            // The letter lands in the field only if the focus has come back to it after the
            // message closed.
            game.Type("b");    // the bag's key
            EXPECT_EQ(ZelkW5Modal::Current->input->Text(), "b");
        }
        game.Press(Engine::Key::Return);
        EXPECT_EQ(answers, 1);
    }
}

TEST(Questions, AClickOnTheBoxNeverReachesTheWorld)
{
    PlayedGame game;
    game.Wait(1);
    const auto box = game.Ui->MsgBalls->Box();
    UI::ZelkMsgBallUi::Ask("?", [] {}, "test", "");
    game.Wait(0.5f);
    EXPECT_TRUE(game.Ui->IsOverUi(box->ToScreen(box->Area().Center(), box->CanvasCamera()))) << "between its buttons";
    // A walk begun by the click would show as a changed position after the second waited below.
    const auto before = game.Client->Self->MyNode().WorldPosition();
    game.Click(*Engine::Ui::Box::Of(UI::ZelkMsgBallUi::BoxButton(true)->MyNode()));
    game.Wait(1);
    EXPECT_FALSE(UI::ZelkMsgBallUi::ModalOpen());
    EXPECT_EQ(game.Client->Self->MyNode().WorldPosition(), before);
}
