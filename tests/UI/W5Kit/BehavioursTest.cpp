/*
 * Drives the small interactive pieces of the kit on a staged canvas: a count dot, a modal
 * question, timed routines, hover scaling and guide balloons. The tests send input or step time
 * with Frames, then read the outcome back from nodes and static state such as
 * ZelkW5Modal::Current. The balloon tests also listen to the static Closed event, which passes on
 * the data value a balloon was shown with.
 */
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Stage.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Motion.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

struct Behaviours : KitStage {
    Ref<Box> Root = ZelkW5Ui::Stretch("Root", &Game->Box());
};

TEST_F(Behaviours, DotsCountToNine)
{
    const auto dot = ZelkW5NotifyDot::Add(Root);
    const std::pair<int32_t, const char*> cases[] = {{0, ""}, {9, "9"}, {10, "9+"}, {250, "9+"}, {-3, ""}};
    for (const auto& [count, text] : cases) {
        dot->Set(count);
        EXPECT_EQ(dot->MyNode().FindChild("Sayi")->Find<Engine::Ui::Label>()->Text(), text) << count;
        EXPECT_EQ(dot->Shown(), count > 0) << count;
    }
}

TEST_F(Behaviours, GuardedQuestionsWantTheButton)
{
    std::string answer;
    ZelkW5Modal::Show(Root, {.message = Markup("?"), .okText = "Tamam", .onOk = [&](const std::string&) { answer = "yes"; }});
    // The guard is put on ZelkW5Modal::Current, so Show has to come first. With it Return leaves
    // the question open although its button is enabled; the answer comes when Finish(true) is
    // called.
    ZelkW5NoEnterOk::On(ZelkW5Modal::Current);
    Frames();
    Press(Engine::Key::Return);
    EXPECT_TRUE(ZelkW5Modal::IsOpen());
    EXPECT_TRUE(ZelkW5Modal::Current->OkEnabled());
    ZelkW5Modal::Current->Finish(true);
    EXPECT_EQ(answer, "yes");
}

TEST_F(Behaviours, RoutinesGoFromZeroToOneAfterTheirDelay)
{
    std::vector<float> steps;
    // The tween lasts 0.2 s after a delay of 0.5 s. Four frames of 0.1 s reach 0.4 s, so no step
    // may have come; six more reach 1.0 s, past the end at 0.7 s. The first and last steps must be
    // exactly 0 and 1.
    Root->Get<ZelkW5NotifyDot>()->Run(ZelkW5Motion::Tween(0.2f, [&](float t) { steps.push_back(t); }, 0.5f));
    Frames(4, 0.1f);
    EXPECT_TRUE(steps.empty());
    Frames(6, 0.1f);
    ASSERT_GE(steps.size(), 2u);
    EXPECT_EQ(steps.front(), 0);
    EXPECT_EQ(steps.back(), 1);
}

TEST_F(Behaviours, PressedControlsDipAndGrowAgain)
{
    const Ref<Box> box = ZelkW5Ui::BL("Control", Root, 100, 100, 100, 100);
    ZelkW5Ui::Img(box, Color())->PointerTarget = true;
    box->Add<ZelkW5Hover>();
    Frames();
    // The box spans 100 to 200 both ways, so this point is its middle. The scale rises to 1.04
    // under the pointer, dips to 0.97 while the button is held and returns to 1 once the pointer
    // has left.
    Engine::Input::PutMouse({150, 150});
    Frames(20);
    EXPECT_FLOAT_EQ(box->MyNode().Scale().X, 1.04f);
    Engine::Input::PutButton(0, true);
    Frames();
    EXPECT_NEAR(box->MyNode().Scale().X, 0.97f, 0.001f);
    Engine::Input::PutButton(0, false);
    Engine::Input::PutMouse({500, 500});
    Frames(20);
    EXPECT_FLOAT_EQ(box->MyNode().Scale().X, 1);
}

struct Guide : Behaviours {
    std::vector<int32_t> Closed;
    // Declared after Closed and so destroyed before it: the handler writes into that vector.
    Base::Subscription Hears = ZelkW5GuideBalloon::Closed.Subscribe([this](int32_t step) { Closed.push_back(step); });
};

TEST_F(Guide, PointsAtItsTarget)
{
    using Dir = ZelkW5GuideBalloon::Dir;
    const Ref<Box> target = ZelkW5Ui::TL("Target", Root, 480, 300, 40, 20), left = ZelkW5Ui::TL("Left", Root, 100, 300, 40, 20);
    const auto balloon = ZelkW5GuideBalloon::Show(target, {.text = "Buraya dokun", .dir = Dir::Up, .data = 6});
    // The balloon stands 12 below its target: 300 + 20 + 12 = 332, negative because y grows
    // upwards.
    EXPECT_EQ(balloon->BoxRect()->Position(), (Vec2{385, -332}));
    // The same balloon is used again, which closes step 6. The target begins at x 100, too near
    // the edge for LeftOf, so the balloon goes to its right: 100 + 40 + 12 = 152.
    ZelkW5GuideBalloon::Show(left, {.text = "Şuraya", .dir = Dir::LeftOf, .data = 7});
    EXPECT_EQ(Closed, std::vector<int32_t>{6});
    EXPECT_EQ(balloon->BoxRect()->Position().X, 152) << "there is no room on the left";
    // A balloon doesn't outlive the visibility of its target: a frame later it is hidden, its data
    // is -1 and step 7 is reported.
    left->SetActive(false);
    Frames();
    EXPECT_FALSE(balloon->IsShown());
    EXPECT_EQ(balloon->Data(), -1);
    EXPECT_EQ(Closed, (std::vector<int32_t>{6, 7}));
}

TEST_F(Guide, HasASecondBalloonOfItsOwn)
{
    const Ref<Box> target = ZelkW5Ui::TL("Target", Root, 480, 300, 40, 20);
    ZelkW5GuideBalloon::Show(target, {.data = 1});
    const auto other = ZelkW5GuideBalloon::ShowOther(target, {.data = 2});
    EXPECT_FALSE(other == ZelkW5GuideBalloon::Current);
    // Closing the second balloon leaves the first one open and raises no Closed, so listeners
    // don't take it for a finished step.
    Engine::Ui::Click(other->BoxRect()->MyNode().FindChild("Kapat"));
    EXPECT_FALSE(other->IsShown());
    EXPECT_TRUE(ZelkW5GuideBalloon::Current->IsShown());
    EXPECT_TRUE(Closed.empty());
}

}
