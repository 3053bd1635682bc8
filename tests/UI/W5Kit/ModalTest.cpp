/*
 * Checks the questions and menus that lie over the game. Questions wait in line behind the shared
 * ZelkW5Modal::Current, and the next one is shown when the current one is answered, dismissed,
 * withdrawn or loses what it is about. The fixture's questions write their answers into one list,
 * so a test can tell an accepted question from a refused one and from one that ended without an
 * answer. Menus go through ZelkW5Popup::Current in the same way, but a new one does not wait.
 */
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Stage.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

struct Modal : KitStage {
    Ref<Box> Root = ZelkW5Ui::Stretch("Root", &Game->Box());
    std::vector<std::string> Answers;

    // An accepted question is recorded as "name:text" and a refused one as "no name"; without an
    // input field the text is empty, as in "a:". The callbacks hold a pointer to this fixture, so
    // they must not run after it is gone.
    ZelkW5Modal::Question Ask(std::string name)
    {
        return {.message = Markup::Plain(name),
                .okText = "Tamam",
                .cancelText = "İptal",
                .onOk = [this, name](const std::string& text) { Answers.push_back(name + ":" + text); },
                .onCancel = [this, name] { Answers.push_back("no " + name); }};
    }
    // With no question open this is an empty string, so it can be compared without a check for
    // null.
    std::string Shown() const { return ZelkW5Modal::Current ? ZelkW5Modal::Current->text->Text() : ""; }
};

TEST_F(Modal, AsksOneAfterTheOther)
{
    for (const char* name : {"a", "b", "c"})
        ZelkW5Modal::Show(Root, Ask(name));
    EXPECT_EQ(Shown(), "a");
    ZelkW5Modal::Current->Finish(true);
    EXPECT_EQ(Shown(), "b");
    Engine::Ui::Click(&ZelkW5Modal::Current->cancel->MyNode());
    EXPECT_EQ(Shown(), "c");
    Press(Engine::Key::Escape);
    EXPECT_FALSE(ZelkW5Modal::IsOpen());
    EXPECT_EQ(Answers, (std::vector<std::string>{"a:", "no b"})) << "Escape answers nothing";
}

TEST_F(Modal, GivesBackANumberWithinItsLimits)
{
    auto question = Ask("n");
    question.inputDefault = "1";
    question.numeric = true;
    question.min = 1;
    question.max = 99;
    ZelkW5Modal::Show(Root, question);
    // 500 is put in directly, past whatever typing would allow, so the limit has to be applied
    // when the answer is given.
    ZelkW5Modal::Current->input->field->SetText("500", false);
    Press(Engine::Key::Return);
    EXPECT_EQ(Answers, std::vector<std::string>{"n:99"});

    ZelkW5Modal::Show(Root, question);
    Frames();
    // The field is clicked the way a player does it. Press and release each need a frame of their
    // own, or the input would never see the button down.
    const Ref<Box> field = Box::Of(ZelkW5Modal::Current->input->field->MyNode());
    Engine::Input::PutMouse(field->ToScreen(field->Area().Center(), nullptr));
    for (const bool isDown : {true, false}) {
        Engine::Input::PutButton(0, isDown);
        Frames();
    }
    // If the click merely placed the cursor, the answer would contain the old 1 as well, such as
    // 15 instead of 5.
    Engine::Input::PutText("5");
    Frames();
    Press(Engine::Key::Return);
    EXPECT_EQ(Answers.back(), "n:5") << "the 1 that was there is replaced";
}

TEST_F(Modal, OkCanBeSwitchedOff)
{
    auto question = Ask("a");
    question.okEnabled = false;
    ZelkW5Modal::Show(Root, question);
    // Neither the key nor a direct call of Finish gets past the switch, and the question stays
    // open for a later try.
    Press(Engine::Key::Return);
    ZelkW5Modal::Current->Finish(true);
    EXPECT_EQ(Shown(), "a");
    ZelkW5Modal::Current->SetOkEnabled(true);
    Press(Engine::Key::Return);
    EXPECT_EQ(Answers, std::vector<std::string>{"a:"});
}

TEST_F(Modal, QuestionsEndWithWhatTheyAreAbout)
{
    bool there = true;
    auto about = Ask("item");
    // The question asks this again while it is open. It refers to the local variable, which
    // therefore has to outlive the question.
    about.valid = [&] { return there; };
    ZelkW5Modal::Show(Root, about);
    const ZelkW5Ticket second = ZelkW5Modal::Show(Root, Ask("withdrawn"));
    const Ref<Box> window = ZelkW5Ui::Stretch("Window", &Game->Box());
    ZelkW5Modal::Show(window, Ask("of a window"));
    ZelkW5Modal::Show(Root, Ask("last"));
    // The ticket is const, so Withdraw is called on a copy, which stands for the same question. It
    // is still waiting at this point and must be passed over when its turn comes.
    ZelkW5Ticket(second).Withdraw();
    there = false;
    Frames();
    EXPECT_EQ(Shown(), "of a window");
    // A question ends with the window it was shown in, here by destruction, and the next in line
    // moves up without an answer being recorded.
    window->MyNode().Destroy();
    Frames(2);
    EXPECT_EQ(Shown(), "last");
    EXPECT_TRUE(Answers.empty());
    ZelkW5Modal::Current->Dismiss();
}

TEST_F(Modal, WhatIsNotSeenTakesNoKeyAndHoldsNobodyBack)
{
    const Ref<Box> window = ZelkW5Ui::Stretch("Window", &Game->Box());
    const ZelkW5Ticket first = ZelkW5Modal::Show(window, Ask("first"));
    const ZelkW5Ticket second = ZelkW5Modal::Show(Root, Ask("second"));
    const Ref<Engine::Ui::Group> film = window->Get<Engine::Ui::Group>();
    // A fully transparent window is still open: its question keeps its place in line but must not
    // react to keys the player presses for something else.
    film->SetAlpha(0);
    Press(Engine::Key::Return);
    Press(Engine::Key::Escape);
    EXPECT_EQ(Shown(), "first") << "it waits until the film is over";
    EXPECT_TRUE(first.Box() && !second.Box());
    film->SetAlpha(1);
    // Unlike transparency, closing the window gives up the question at once, with no frame in
    // between. The alpha is set back first so that closing is the only cause.
    window->SetActive(false);
    EXPECT_EQ(Shown(), "second") << "its window was closed";
    EXPECT_FALSE(first.Open());
    // Asked in a window that is already closed, a question is dropped instead of put in line;
    // otherwise it would appear after second is answered.
    ZelkW5Modal::Show(window, Ask("of a closed window"));
    second.Box()->Finish(true);
    EXPECT_FALSE(ZelkW5Modal::IsOpen());
    EXPECT_EQ(Answers, std::vector<std::string>{"second:"});
}

TEST_F(Modal, GrowsWithItsText)
{
    ZelkW5Modal::Show(Root, Ask("short"));
    EXPECT_EQ(ZelkW5Modal::Current->Card->Size(), Look->dialogSize);
    // Without this the long question would wait in line, and Current would still be the short one.
    ZelkW5Modal::Current->Dismiss();
    std::string text;
    for (int i = 0; i < 60; i++)
        text += "uzun soru ";
    ZelkW5Modal::Show(Root, Ask(text));
    EXPECT_GT(ZelkW5Modal::Current->Card->Height(), Look->dialogSize.Y + 50);
    ZelkW5Modal::Current->Dismiss();
}

TEST_F(Modal, MenusStayOnTheScreenAndCloseBeforeTheyRun)
{
    // The control sits in the lower right corner, so a menu next to it would stick out unless it
    // is moved. Corner 2 is the upper right one and corner 0 the lower left one.
    const Ref<Box> control = ZelkW5Ui::BR("Control", Root, 0, 0, 60, 20);
    bool openedAnother = false;
    ZelkW5Popup::Show(Root, control, {{"one", {}}, {"two", [&] {
                                                        // This runs inside the click on the second option.
                                                        // Were the old menu closed after the callback
                                                        // instead of before, the menu opened here would be
                                                        // closed with it.
                                                        ZelkW5Popup::Show(Root, control, {{"three", {}}});
                                                        openedAnother = true;
                                                    }}});
    const Ref<Node> box = ZelkW5Popup::Current->MyNode().FindChild("Kutu");
    const auto corners = Box::Of(*box)->WorldCorners();
    EXPECT_NEAR(corners[2].X, 1920, 0.1f);
    EXPECT_NEAR(corners[0].Y, 0, 0.1f);
    Engine::Ui::Click(box->FindChild("Secenek1"));
    EXPECT_TRUE(openedAnother);
    EXPECT_TRUE(ZelkW5Popup::Current);
    Frames();
    Press(Engine::Key::Escape);
    EXPECT_FALSE(ZelkW5Popup::Current);
}

TEST_F(Modal, MenusHoldTheirLongestTextAndScrollWhereTheyAreLong)
{
    const Ref<Box> control = ZelkW5Ui::BR("Control", Root, 0, 0, 60, 20);
    for (const bool isPhone : {false, true}) {
        if (isPhone)
            BePhone();
        std::vector<ZelkW5Popup::Option> options(100, {"An option with a long name that no narrow menu holds", {}});
        ZelkW5Popup::Show(Root, control, options, 80);
        const Ref<Node> menu = ZelkW5Popup::Current->MyNode().FindChild("Kutu");
        // 0 is the lower end of the list, so the last of the 100 options, number 99 counted from
        // 0, comes into view.
        menu->Find<Engine::Ui::ScrollView>()->SetVerticalPosition(0);
        Frames();
        const Ref<Box> last = Box::Of(*menu->FindDeep("Secenek99"));
        const Ref<Label> text = last->MyNode().FindBelow<Label>();
        // The text needs no more width than its box has, so even the longest option is not cut
        // off.
        EXPECT_LE(text->PreferredWidth(), text->Box().Width()) << isPhone;
        const auto corners = last->WorldCorners();
        EXPECT_TRUE(corners[0].X >= 0 && corners[0].Y >= 0 && corners[2].X <= 1920 && corners[2].Y <= 200) << isPhone;
        EXPECT_GE(corners[1].Y - corners[0].Y, isPhone ? 45 : 20) << "all rows are as high as those of a short menu";
    }
}

}
