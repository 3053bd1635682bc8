/*
 * Operates a slider by mouse, by touch and by code, and checks its value, what it tells its
 * listeners, and where its fill and handle end up. The fixture builds one slider from 0 to 100 in
 * whole numbers and gathers each told value in a string, so a test sees the order and the number
 * of the messages at once. One test places the slider in a scroll view, where the direction of a
 * touch decides which of the two gets it.
 */
#include "Engine/Ui/Slider.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

struct Sliders : testing::Test {
    TestData::CleanWorld Clean;
    Ref<Slider> Control;
    // Every value told, each followed by a blank, such as "25 26 ".
    std::string Told;

    Sliders()
    {
        Screen::PutSize(400, 400);
        EventSystem::Ensure();
        // Covers 100 to 310 across and 100 to 120 upwards.
        const Ref<Box> box = Box::Create("Slider", &Canvas::Create("Canvas")->Box(), {{}, {}, {}, {100, 100}, {210, 20}});
        box->Add<Image>();
        const Ref<Box> fillArea = Box::Create("FillArea", box), handleArea = Box::Create("HandleArea", box);
        fillArea->Stretch();
        // Five off either end leaves the middle of the handle 105 to 305 to move in: 200 pixels
        // for 100 values, two for each.
        handleArea->Stretch(5, 0, 5, 0);
        Control = box->Add<Slider>();
        Control->SetFill(Box::Create("Fill", fillArea, {{0, 0}, {1, 1}, {0, 0}, {}, {}}));
        Control->SetHandle(Box::Create("Handle", handleArea, {{0, 0}, {0, 1}, {0.5f, 0.5f}, {}, {10, 0}}));
        Control->Handle()->Add<Image>();
        Control->SetWhole(true);
        Control->SetRange(0, 100);
        // Added last, so that the setup above is not told.
        Control->Changed.Add([this](float value) { Told += Zelk::Base::Format("{0} ", value); });
    }
    // Moves and sets the button in one frame. The height of 110 is the middle of the slider.
    void Point(float x, bool down)
    {
        Input::PutMouse({x, 110});
        Input::PutButton(0, down);
        World::Frame(0.02f);
    }
};

}

TEST_F(Sliders, FollowThePointer)
{
    Point(155, true);
    // (155 - 105) / 200 is a quarter.
    EXPECT_EQ(Control->Value(), 25) << "a press on the way";
    // Stands for 26.2, which becomes 26. A way of 2.4 pixels is enough to count.
    Point(157.4f, true);
    EXPECT_EQ(Told, "25 26 ") << "whole numbers only, no threshold";
    Point(1000, true);
    Point(1000, false);
    EXPECT_EQ(Told, "25 26 100 ");
    // The handle's middle is at 305, so it is grabbed 3 to the left of it. At 282 the middle is
    // then at 285, and (285 - 105) / 200 gives 90.
    Point(302, true);
    EXPECT_EQ(Control->Value(), 100) << "the handle stays where it was grabbed";
    Point(282, true);
    EXPECT_EQ(Control->Value(), 90);
    Point(282, false);
    Control->SetInteractable(false);
    Point(155, true);
    EXPECT_EQ(Control->Value(), 90);
}

TEST_F(Sliders, LeaveAFingerThatGoesUpToThePageAroundThem)
{
    const Ref<Box> page = Box::Create("Page", Box::Of(*Control->MyNode().Parent()), {{}, {}, {}, {}, {400, 200}}),
                   content = Box::Create("Content", page, {{0, 1}, {1, 1}, {0, 1}, {}, {0, 500}});
    const Ref<ScrollView> view = page->Add<ScrollView>();
    view->SetContent(content);
    // The slider keeps its place on the screen, so the same pointer places still meet it.
    Control->MyNode().SetParent(&content->MyNode(), /*keepWorldPlace*/ true);
    const auto draw = [&](Vec2 way) {
        const Vec2 from{155, 110};
        for (const auto& [phase, at] :
             {std::pair(TouchPhase::Began, from), {TouchPhase::Moved, from + way}, {TouchPhase::Ended, from + way}}) {
            Input::PutTouch(0, phase, at);
            World::Frame(0.02f);
        }
    };
    draw({60, 5});
    // Mostly sideways, so the slider keeps the finger: (215 - 105) / 200 is 0.55.
    EXPECT_EQ(Control->Value(), 55);
    EXPECT_EQ(content->Position().Y, 0);
    draw({5, 60});
    // The press at 155 alone would mean 25. As the finger then goes up, the page takes it over and
    // the slider has to return to its former value.
    EXPECT_EQ(Control->Value(), 55) << "as it was before the press";
    EXPECT_GT(content->Position().Y, 40);
}

TEST_F(Sliders, ShowTheirValue)
{
    // None of these calls is told: the first and the last two ask for silence, and the second
    // brings no change.
    Control->SetValue(40, false);
    Control->SetValue(40);
    Control->SetValue(NAN, false);
    // A value that is no number falls to the lower end.
    EXPECT_EQ(Control->Value(), 0);
    Control->SetValue(39.6f, false);
    EXPECT_EQ(Told, "");
    EXPECT_FLOAT_EQ(Control->Share(), 0.4f);
    // The fill area is as wide as the slider, and 0.4 of 210 is 84.
    EXPECT_FLOAT_EQ(Control->Fill()->Width(), 84);
    EXPECT_FLOAT_EQ(Control->Handle()->WorldCorners()[0].X, 100 + 5 + 80 - 5);
    Control->SetRange(50, 60);
    // The value 40 lies below the new range and moves up to 50. That is a change of value, so it
    // is told.
    EXPECT_EQ(Told, "50 ");
    EXPECT_EQ(Control->Handle()->Place().AnchorMin.X, 0);
}
