/*
 * Runs each test against both the legacy and the modern message box. Notices go in through
 * ZelkNoticeOut and questions through Ask; floating and green texts live by time, while messages
 * and questions share one box and queue behind an open question. Each question carries a source,
 * by which it can be cancelled or renewed, and an id, by which it can be looked up or withdrawn.
 * The callbacks write "+name" or "-name" into Answers, so one string shows which answers ran and
 * in what order.
 */
#include "UI/Kit/ZelkMsgBallUi.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/W5Kit/Stage.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Modal.h"

namespace Zelk::UI {

using NoticeKind = ZelkUiNotify::Kind;

/// Both boxes: true is the legacy one.
struct Messages : KitStage, testing::WithParamInterface<bool> {
    Ref<ZelkMsgBallUi> Ui;
    std::string Answers;

    Messages()
    {
        // The choice of box is static, so it is made before Build and cleared again in the
        // destructor.
        ZelkMsgBallUi::ForceLegacyBox = GetParam();
        Ui = ZelkMsgBallUi::Build(Game, {});
    }
    ~Messages() override { ZelkMsgBallUi::ForceLegacyBox.reset(); }

    int64_t Ask(const std::string& name)
    {
        // The callbacks copy the name because they run after this call has returned, but they
        // write through this and so must not outlive the fixture.
        return ZelkMsgBallUi::Ask(
            name, [this, name] { Answers += "+" + name; }, [this, name] { Answers += "-" + name; }, "source of " + name, "");
    }
    static void Say(NoticeKind kind, std::string_view text) { ZelkNoticeOut::Show(kind, "test", text); }
};

// The generator turns the flag into a readable suffix, as in BallsRiseAndFade/Legacy.
INSTANTIATE_TEST_SUITE_P(Boxes, Messages, testing::Bool(), [](const auto& info) { return info.param ? "Legacy" : "Modern"; });

TEST_P(Messages, BallsRiseAndFade)
{
    for (const char* text : {"1", "2", "3", "4", "5"})
        Say(NoticeKind::Floating, text);
    // A fifth ball pushes out the oldest, as at most four are shown.
    EXPECT_EQ(Ui->ShownBalls(), 4u);
    Frames(1, 3.3f);
    const auto newest = [&] { return Ui->MyNode().Children().rbegin()[1]->Find<Label>(); };    // below the box
    EXPECT_EQ(newest()->Text(), "5");
    EXPECT_EQ(newest()->Color().A, 1);
    Frames(1, 0.4f);
    // The ball is still opaque at 3.3 s, half faded at 3.7 s and gone by 4.1 s.
    EXPECT_NEAR(newest()->Color().A, 0.5f, 0.01f);
    Frames(1, 0.4f);
    EXPECT_EQ(Ui->ShownBalls(), 0u);
}

TEST_P(Messages, LinesStartAgainWithANewText)
{
    Say(NoticeKind::Green, "one");
    Frames(1, 3);
    Say(NoticeKind::Green, "two");
    Frames(1, 3);
    // Six seconds have passed since "one" but only three since "two": a new text restarts the
    // time. One more second ends it.
    EXPECT_EQ(Ui->LastGreen(), "two");
    Frames(1, 1);
    EXPECT_EQ(Ui->LastGreen(), "");
}

TEST_P(Messages, ButtonsAnswerQuestions)
{
    Ask("a");
    EXPECT_EQ(Ui->LastModal(), "a");
    ZelkMsgBallUi::BoxButton(true)->Press();
    Ask("b");
    ZelkMsgBallUi::BoxButton(false)->Press();
    EXPECT_FALSE(ZelkMsgBallUi::ModalOpen());
    EXPECT_EQ(Answers, "+a-b");
    EXPECT_FALSE(ZelkMsgBallUi::AnswerPending(true));
}

TEST_P(Messages, WhatComesWaitsBehindAnOpenQuestion)
{
    const int64_t first = Ask("a");
    Say(NoticeKind::Modal, "a message");
    Ask("b");
    const int64_t last = Ask("c");
    EXPECT_EQ(Ui->LastModal(), "a");
    EXPECT_TRUE(ZelkMsgBallUi::IsPending(first) && ZelkMsgBallUi::IsPending(last));

    // The next entry comes up only after some time has passed, hence the frame before the check.
    // OK then closes it and frees the box for the one after.
    const auto answerNext = [&](const char* expected) {
        Frames(1, 0.1f);
        EXPECT_EQ(Ui->LastModal(), expected);
        Ui->OkButton()->Press();
    };
    answerNext("a");
    // Cancelling drops b from the queue without running its "no", so Answers never gets "-b". The
    // second call finds nothing left to cancel.
    EXPECT_TRUE(ZelkMsgBallUi::CancelFrom("source of b"));
    EXPECT_FALSE(ZelkMsgBallUi::CancelFrom("source of b"));
    Frames(1, 0.1f);
    // A plain message has nothing to refuse: its cancel button is hidden and OK moves to the
    // middle.
    EXPECT_FALSE(Ui->CancelButton()->MyNode().Active());
    EXPECT_EQ(Box::Of(Ui->OkButton()->MyNode())->Position().X, 0);
    answerNext("a message");
    answerNext("c");
    Frames(1, 0.1f);
    EXPECT_FALSE(ZelkMsgBallUi::ModalOpen());
    EXPECT_EQ(Answers, "+a+c");
}

/// The box would lie over its text, and leave its buttons to be clicked.
TEST_P(Messages, AMessageMakesRoomForAQuestionOfAWindow)
{
    Say(NoticeKind::Modal, "your pay");
    ZelkW5Modal::Show(&Game->Box(), {.message = Engine::Ui::Markup::Plain("quit?")});
    Frames(2);
    // The open message steps aside for the window's question and returns once that is dismissed. A
    // message that arrives meanwhile is shown at once.
    EXPECT_EQ(Ui->LastModal(), "");
    Say(NoticeKind::Modal, "told meanwhile");
    EXPECT_EQ(Ui->LastModal(), "told meanwhile");
    ZelkMsgBallUi::HideBox();
    ZelkW5Modal::Current->Dismiss();
    Frames(2);
    EXPECT_EQ(Ui->LastModal(), "your pay");
}

TEST_P(Messages, WhoAsksAgainRenewsHisQuestion)
{
    const int64_t first = Ask("a"), again = Ask("a"), other = Ask("b");
    // The same source replaces its earlier question, so the first id lapses and one OK gives a
    // single "+a".
    EXPECT_FALSE(ZelkMsgBallUi::IsPending(first));
    EXPECT_TRUE(ZelkMsgBallUi::Withdraw(other));
    EXPECT_TRUE(ZelkMsgBallUi::IsPending(again));
    Ui->OkButton()->Press();
    Frames(1, 0.1f);
    EXPECT_FALSE(ZelkMsgBallUi::ModalOpen());
    EXPECT_EQ(Answers, "+a");
}

TEST_P(Messages, ADoubleClickAnswersNoQuestionThatItHasBroughtUp)
{
    const auto click = [](Engine::Vec2 at) {
        Engine::Input::PutMouse(at);
        // Down and up each get a frame of their own, so that both changes are seen.
        for (const bool isDown : {true, false}) {
            Engine::Input::PutButton(0, isDown);
            Frames();
        }
    };
    const auto askInAWindow = [&] {
        const auto yes = [this] { Answers += "+b"; };
        ZelkW5Modal::Show(&Game->Box(), ZelkW5Modal::YesOrNo(Engine::Ui::Markup::Plain("b"), {"Yes", "No"}, yes));
    };
    for (const bool inAWindow : {false, true}) {
        const auto ask = [&] {
            inAWindow ? askInAWindow() : void(Ask("a"));
            Frames(15);    // it grows to its size
        };
        ask();
        // The first question only serves to find where its yes button lies. It is taken away again
        // so that the next click hits that spot before the real question comes up under the
        // pointer.
        const Ref<Box> yes = Box::Of(inAWindow ? ZelkW5Modal::Current->ok->MyNode() : Ui->OkButton()->MyNode());
        const Engine::Vec2 at = yes->ToScreen(yes->Area().Center(), yes->CanvasCamera());
        inAWindow ? ZelkW5Modal::Current->Dismiss() : void(ZelkMsgBallUi::CancelFrom("source of a"));
        Answers.clear();
        click(at);
        ask();
        for (int more = 0; more < 2; more++)
            click(at);
        // Both clicks land on the yes button, yet they follow the earlier click too closely to
        // count. After ten quiet frames the same click answers.
        EXPECT_EQ(Answers, "");
        Frames(10);
        click(at);
        EXPECT_EQ(Answers, inAWindow ? "+b" : "+a");
        Frames(30);
    }

    Say(NoticeKind::Modal, "a message");
    const Ref<Box> ok = Box::Of(Ui->OkButton()->MyNode());
    const Engine::Vec2 at = ok->ToScreen(ok->Area().Center(), ok->CanvasCamera());
    click({10, 10});
    click(at);
    Say(NoticeKind::Modal, "another one");
    // Messages have no such delay: the second one closes on a click that directly follows the
    // click on the first.
    click(at);
    EXPECT_FALSE(ZelkMsgBallUi::ModalOpen()) << "they ask nothing";
}

TEST_P(Messages, EscapeAnswersNothing)
{
    Ask("a");
    ZelkW5EscOrder::Ensure();
    EXPECT_TRUE(ZelkW5Esc::PressForTest());
    EXPECT_FALSE(ZelkMsgBallUi::ModalOpen());
    EXPECT_FALSE(ZelkW5Esc::PressForTest());
    // Escape closes the question without running either callback, and the second press finds
    // nothing to close.
    EXPECT_EQ(Answers, "");
}

TEST_P(Messages, QuestionsWaitForABox)
{
    Ui->MyNode().DestroyNow();
    const int64_t question = Ask("a");
    EXPECT_FALSE(ZelkMsgBallUi::ModalOpen());
    EXPECT_TRUE(ZelkMsgBallUi::IsPending(question));
    // With no box to show it, the question stays pending and can be answered from code, but only
    // once.
    EXPECT_TRUE(ZelkMsgBallUi::AnswerPending(false));
    EXPECT_FALSE(ZelkMsgBallUi::AnswerPending(false));
    EXPECT_EQ(Answers, "-a");
}

TEST_P(Messages, NamesBringNoMarkup)
{
    Say(NoticeKind::Green, "<size=99>Ali</size>");
    // The size stays at 26 and the tag shows up as plain letters, so a name cannot change how a
    // notice looks.
    EXPECT_EQ(Ui->MyNode().FindChild("Yesil")->Find<Label>()->Style().Size, 26);
    EXPECT_NE(Ui->MyNode().FindChild("Yesil")->Find<Label>()->ShownText().find("size=99"), std::string::npos);
}

}
