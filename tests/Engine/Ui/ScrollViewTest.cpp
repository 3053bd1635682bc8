/*
 * Drives a scroll view with made-up mouse, wheel and touch input, and reads how far its content
 * has moved. The fixture builds the same list for each test, and its helpers put an input and then
 * run a frame, so that an expectation sees the result. Some tests set a second list or a lane into
 * the content, to see which of the two takes a drag or the wheel. The last ones follow the link
 * between the view and its bar in both directions.
 */
#include "Engine/Ui/ScrollView.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

/// A list 100 wide and 200 high with a bar at its right; its rows hang from the top.
struct Scrolling : testing::Test {
    // Stands first, so it is set up before the constructor builds anything and goes after the
    // references below.
    TestData::CleanWorld Clean;
    Ref<Box> Root, Viewport, Content;
    Ref<ScrollView> View;
    Ref<ScrollBar> Bar;

    Scrolling()
    {
        Screen::PutSize(400, 400);
        Root = &Canvas::Create("Canvas")->Box();
        EventSystem::Ensure();
        // Covers 100 to 200 across and 100 to 300 upwards on the screen. The pointer places in the
        // tests are chosen from this.
        const Ref<Box> list = Box::Create("List", Root, {{}, {}, {}, {100, 100}, {100, 200}});
        Viewport = Box::Create("Viewport", list);
        // Leaves 20 at the right for the bar, so the viewport is 80 wide.
        Viewport->Stretch(0, 0, 20, 0);
        Viewport->Add<Image>();
        // Pinned to the top edge and 500 high in a viewport of 200, so 300 can be hidden: its Y
        // runs from 0 at the top to 300 at the end.
        Content = Box::Create("Content", Viewport, {{0, 1}, {1, 1}, {0, 1}, {}, {0, 500}});
        // Ends 4 short of the list's right edge and is 10 wide, so it covers 186 to 196 across.
        const Ref<Box> bar = Box::Create("Bar", list, {{1, 0}, {1, 1}, {1, 0}, {-4, 0}, {10, 0}});
        bar->Add<Image>();
        const Ref<Box> handle = Box::Create("Handle", bar);
        handle->Stretch();
        handle->Add<Image>();
        Bar = bar->Add<ScrollBar>();
        // The value 1 is then at the top, as it is for the vertical position of the view.
        Bar->SetDirection(ScrollBar::Direction::BottomToTop);
        Bar->SetHandle(handle);
        View = Viewport->Add<ScrollView>();
        View->SetContent(Content);
        View->SetVerticalBar(Bar);
        // The pointer rests on the viewport, so tests may turn the wheel or press without moving
        // there first.
        Input::PutMouse({150, 200});
        Frame();
    }

    void Frame(int count = 1)
    {
        for (int i = 0; i < count; i++)
            World::Frame(0.02f);
    }
    // A whole move happens within one frame, however far it goes.
    void MoveTo(float x, float y)
    {
        Input::PutMouse({x, y});
        Frame();
    }
    void Button(bool down)
    {
        Input::PutButton(0, down);
        Frame();
    }
    float Hidden() const { return Content->Position().Y; }    // above the viewport
    /// A list of its own at the top of the content, 100 high. The rows in it.
    Ref<Box> AddList(float height)
    {
        // Takes up 200 to 300 on the screen while the page is at its top. Rows of 150 leave 50 to
        // scroll, rows of 80 leave nothing. The list itself is the parent of the rows that are
        // returned.
        const Ref<Box> inner = Box::Create("Inner", Content, {{0, 1}, {1, 1}, {0, 1}, {}, {0, 100}});
        inner->Add<Image>();
        const Ref<Box> rows = Box::Create("Rows", inner, {{0, 1}, {1, 1}, {0, 1}, {}, {0, height}});
        inner->Add<ScrollView>()->SetContent(rows);
        return rows;
    }
};

}

TEST_F(Scrolling, AListThatOpensHasItsBarRightAtOnce)
{
    const Ref<Node> list = Viewport->MyNode().Parent();
    list->SetActive(false);
    Frame();
    // Opens the list in the middle of a frame, as a click would. The bar has to be right when that
    // same frame ends, not one later.
    World::InsertBefore("Updates", "A click", [&] {
        list->SetActive(true);
        Content->SetHeight(100);    // all of it fits
    });
    Frame();
    // The step refers to locals of this test, so it must not stay behind.
    World::Remove("A click");
    EXPECT_TRUE(Viewport->MyNode().Active());
    EXPECT_FALSE(Bar->MyNode().Active());
}

TEST_F(Scrolling, TheWheelStopsAtBothEnds)
{
    std::vector<float> told;
    View->Changed.Add([&](const Vec2& position) { told.push_back(position.Y); });
    EXPECT_EQ(View->Position(), (Vec2{0, 1}));
    // Already at the top, so this moves nothing and is not told either: told ends up with two
    // entries for three turns.
    Input::PutWheel(1);
    Frame();
    EXPECT_EQ(Hidden(), 0);
    Input::PutWheel(-2);
    Frame();
    // One notch is 19 units, so two make 38.
    EXPECT_EQ(Hidden(), 38);
    Input::PutWheel(-100);
    Frame();
    // A hundred notches would be 1900, but only 300 are hidden.
    EXPECT_EQ(Hidden(), 300);
    EXPECT_EQ(View->Position().Y, 0);
    ASSERT_EQ(told.size(), 2u);
    EXPECT_NEAR(told[0], 1 - 38 / 300.0f, 1e-5f);
}

TEST_F(Scrolling, ThePositionHoldsWhileTheContentChanges)
{
    View->SetVerticalPosition(0);
    // No frame in between: a position that is set takes effect at once.
    EXPECT_EQ(Hidden(), 300);
    Content->SetHeight(350);
    Frame();
    // With 350 in a viewport of 200 only 150 can be hidden.
    EXPECT_EQ(Hidden(), 150) << "never beyond its end";
    Content->SetHeight(1000);
    Frame();
    EXPECT_EQ(Hidden(), 150) << "more rows below don't move those that are seen";
    Content->SetHeight(50);
    Frame();
    EXPECT_EQ(Hidden(), 0);
    // Content that fits reports the top.
    EXPECT_EQ(View->Position().Y, 1);

    Content->SetAnchors({0, 0}, {1, 0});    // a log stands on its last line
    Content->SetPivot({0, 0});
    Frame();
    EXPECT_EQ(Hidden(), 0);
    Content->SetHeight(500);
    View->SetVerticalPosition(0);
    EXPECT_EQ(Hidden(), 0);
    View->SetVerticalPosition(1);
    // Measured from the bottom now: 0 shows the last line, and the top is reached by moving the
    // content down by the 300 that don't fit.
    EXPECT_EQ(Hidden(), -300);
}

TEST_F(Scrolling, ADragGoesOnByItself)
{
    Button(true);
    // The way up to here is spent on starting the drag and does not count: of 280 - 200 = 80 the
    // content follows 280 - 210 = 70.
    MoveTo(150, 210);    // it begins here
    MoveTo(150, 250);
    MoveTo(150, 280);
    EXPECT_EQ(Hidden(), 70);
    Button(false);
    Frame(3);
    const float after = Hidden();
    EXPECT_GT(after, 70);
    Frame(3);
    EXPECT_GT(Hidden(), after);
    View->Stop();
    const float stopped = Hidden();
    Frame(3);
    EXPECT_EQ(Hidden(), stopped);

    // Pressed at 280. The first move of 10 again only starts the drag, so just the one from 270 to
    // 260 is seen.
    Button(true);
    View->Inertia = false;
    MoveTo(150, 270);
    MoveTo(150, 260);
    EXPECT_FLOAT_EQ(Hidden(), stopped - 10);
    Button(false);
    Frame(2);
    EXPECT_FLOAT_EQ(Hidden(), stopped - 10);
}

TEST_F(Scrolling, ASecondFingerLeavesItToTheFirst)
{
    View->Inertia = false;
    const auto put = [&](int finger, TouchPhase phase, float y) {
        Input::PutTouch(finger, phase, {150, y});
        Frame();
    };
    put(0, TouchPhase::Began, 150);
    put(0, TouchPhase::Moved, 190);
    // Read rather than reckoned, since only what the second finger does to it matters here.
    const float before = Hidden();
    put(1, TouchPhase::Began, 250);
    put(1, TouchPhase::Moved, 210);
    EXPECT_EQ(Hidden(), before);
    put(1, TouchPhase::Ended, 210);
    put(0, TouchPhase::Moved, 200);
    // The first finger went from 190 to 200. Had the second one counted, its way from 250 to 210
    // would show as well.
    EXPECT_FLOAT_EQ(Hidden(), before + 10) << "the other has left, not this one";
}

TEST_F(Scrolling, AQuickSwipeScrollsAsFarAsASlowOne)
{
    View->Inertia = false;
    for (const int steps : {1, 2, 15}) {
        View->SetVerticalPosition(1);
        MoveTo(150, 120);
        Button(true);
        for (int i = 1; i <= steps; i++)
            MoveTo(150, 120 + 150 * float(i) / float(steps));
        Button(false);
        // The finger goes 150, of which 10 start the drag. In one step that is 150 - 10, in
        // fifteen steps of 10 it is the last fourteen.
        EXPECT_FLOAT_EQ(Hidden(), 140) << "in " << steps << " frames";
    }
}

TEST_F(Scrolling, AListAtItsEndDrawsThePageAroundIt)
{
    const Ref<Box> rows = AddList(150);
    Input::PutMouse({150, 210});
    Frame();
    Button(true);
    // At 290 the list has 50 to give for a way of 70, and the page does not take the rest. It
    // moves from the next step on: 20 up to 310, then 10 back, while the rows stay at their end.
    for (const auto& [y, ownRows, page] :
         {std::tuple{220.0f, 0, 0}, {240.0f, 20, 0}, {290.0f, 50, 0}, {310.0f, 50, 20}, {300.0f, 50, 10}}) {
        MoveTo(150, y);
        EXPECT_FLOAT_EQ(rows->Position().Y, float(ownRows)) << y;
        EXPECT_FLOAT_EQ(Hidden(), float(page)) << y;
    }
}

TEST_F(Scrolling, APageScrollsOnAfterAListInItHasVanishedUnderTheFinger)
{
    View->Inertia = false;
    const auto put = [&](int finger, TouchPhase phase, float y) {
        Input::PutTouch(finger, phase, {150, y});
        Frame();
    };
    for (const bool isRebuilt : {false, true})
        for (const int next : {0, 1}) {
            SCOPED_TRACE(testing::Message() << "rebuilt " << isRebuilt << ", finger " << next);
            View->SetVerticalPosition(1);
            const Ref<Node> list = AddList(150)->MyNode().Parent();
            Frame();
            put(0, TouchPhase::Began, 250);
            put(0, TouchPhase::Moved, 270);
            // Once the list is gone for good, once it is merely hidden. In both cases it held the
            // drag at that moment.
            isRebuilt ? list->DestroyNow() : list->SetActive(false);
            Frame();
            // The new press comes either from the same finger, which must lift first, or from a
            // second one while the first still lies on the screen.
            if (next == 0)
                put(0, TouchPhase::Ended, 270);
            put(next, TouchPhase::Began, 150);
            put(next, TouchPhase::Moved, 230);
            // From 150 to 230 is 80, less the 10 that start a drag.
            EXPECT_FLOAT_EQ(Hidden(), 70);
            put(next, TouchPhase::Ended, 230);
            // Lifts the first finger where the second one did the scrolling, so that the next
            // round begins with none down.
            put(0, TouchPhase::Ended, 270);
        }
}

TEST_F(Scrolling, AListThatFitsLeavesTheWheelToThePageAroundIt)
{
    const Ref<Box> rows = AddList(80);
    Input::PutMouse({150, 250});
    Input::PutWheel(-1);
    Frame();
    // The pointer is on the inner list, but its 80 fit into 100, so the notch passes on to the
    // page.
    EXPECT_EQ(Hidden(), 19);
    rows->SetHeight(150);
    Frame();
    Input::PutWheel(-1);
    Frame();
    EXPECT_EQ(Hidden(), 19);
    // Now 50 of the rows are hidden, so the inner list takes the notch and the page keeps its 19.
    EXPECT_EQ(rows->Position().Y, 19);
}

TEST_F(Scrolling, ASlantingDragMovesALaneAndThePageAroundIt)
{
    const Ref<Box> lane = Box::Create("Lane", Content, {{0, 1}, {1, 1}, {0, 1}, {}, {0, 100}});
    lane->Add<Image>();
    const Ref<Box> cards = Box::Create("Cards", lane, {{0, 0}, {0, 1}, {0, 1}, {}, {120, 0}});    // 40 wider
    const Ref<ScrollView> sideways = lane->Add<ScrollView>();
    sideways->SetContent(cards);
    sideways->Horizontal = true;
    sideways->Vertical = false;
    Input::PutMouse({160, 210});
    Frame();
    Button(true);
    MoveTo(160, 220);
    // Both count from (160, 220). The last step would take the cards to -60, but they end at -40,
    // while the page follows the finger to 290 - 220 = 70.
    for (const auto& [x, y, ownCards, page] :
         {std::tuple{150, 240.0f, -10, 20}, {140, 270.0f, -20, 50}, {100, 290.0f, -40, 70}}) {
        MoveTo(float(x), y);
        EXPECT_FLOAT_EQ(cards->Position().X, float(ownCards)) << x;
        EXPECT_FLOAT_EQ(Hidden(), float(page)) << y;
    }
}

TEST_F(Scrolling, AnElasticOneComesBack)
{
    View->Elastic = true;
    Button(true);
    MoveTo(150, 189);
    MoveTo(150, 110);
    // The pointer goes down by 90 in all with the content already at its top. The content follows
    // beyond its end, but by less than that.
    EXPECT_LT(Hidden(), -10);
    EXPECT_GT(Hidden(), -90) << "it follows less and less";
    Button(false);
    Frame(60);
    EXPECT_EQ(Hidden(), 0);
}

TEST_F(Scrolling, TheBarTellsAndMoves)
{
    // The viewport shows 200 of 500. The bar is 200 high too, so the handle takes 80 and has 120
    // left to move in.
    EXPECT_FLOAT_EQ(Bar->HandleSize(), 0.4f);
    EXPECT_EQ(Bar->Value(), 1);
    MoveTo(190, 250);    // on the handle, which covers 220 .. 300
    Button(true);
    MoveTo(190, 190);
    // Down by 60 of these 120, so half the way. A handle follows from the first pixel.
    EXPECT_FLOAT_EQ(View->Position().Y, 0.5f);
    MoveTo(190, 0);
    EXPECT_EQ(Hidden(), 300);
    Button(false);
    MoveTo(190, 290);
    Button(true);
    // The handle lay at the bottom, from 100 to 180, so 290 is outside it.
    EXPECT_EQ(Hidden(), 0) << "a press beside the handle brings it there";
    Button(false);
    Bar->SetValue(0.25f);
    // A value of 0.25 leaves three quarters of the 300 hidden above.
    EXPECT_FLOAT_EQ(Hidden(), 225);
}

TEST_F(Scrolling, AHiddenBarLeavesItsRoomToTheViewport)
{
    EXPECT_EQ(Viewport->Width(), 80);
    Content->SetHeight(100);
    Frame();
    EXPECT_FALSE(Bar->MyNode().Active());
    // The viewport now ends where the bar did, at 196, having begun at 100.
    EXPECT_EQ(Viewport->Width(), 96) << "as far as the bar reached";
    EXPECT_EQ(Content->Width(), 96);
    // Set while the viewport is widened. The new size must not show yet, but it has to count when
    // the bar comes back: 100 - 30 = 70.
    Viewport->SetSizeDelta({-30, -20});    // its owner changes its mind
    Viewport->SetPosition({-15, 0});
    Frame();
    EXPECT_EQ(Viewport->Width(), 96);
    Content->SetHeight(500);
    Frame();
    EXPECT_TRUE(Bar->MyNode().Active());
    EXPECT_EQ(Viewport->Width(), 70);

    View->SetVerticalBar(Bar, ScrollView::Show::Always);
    Content->SetHeight(100);
    Frame();
    EXPECT_TRUE(Bar->MyNode().Active());
    // Everything fits, so the handle fills the bar that stays.
    EXPECT_EQ(Bar->HandleSize(), 1);
}

TEST_F(Scrolling, SidewaysTheWheelServesToo)
{
    View->Horizontal = true;
    View->Vertical = false;
    Content->SetPlace({{0, 0}, {0, 1}, {0, 1}, {}, {400, 0}});
    Frame();
    // Nothing scrolls vertically any more, so the vertical bar goes too.
    EXPECT_FALSE(Bar->MyNode().Active());
    Input::PutWheel(-1);
    Frame();
    EXPECT_EQ(Content->Position(), (Vec2{-19, 0}));
    View->SetHorizontalPosition(1);
    // Reckoned from the viewport's present width, since that grows when the bar is hidden.
    EXPECT_EQ(Content->Position().X, Viewport->Width() - 400);
    EXPECT_EQ(View->Position(), (Vec2{1, 1}));
}
