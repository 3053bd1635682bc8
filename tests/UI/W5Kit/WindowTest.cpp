/*
 * Tests the life of a window: opening and closing, who decides on closing, dragging, staying on
 * the screen, and its order against tooltips. Make puts a window under a scaled root, and the
 * tests drive it with clicks, keys and mouse positions set by hand, with frames between them.
 * Positions count from the middle of the screen, so a window's limits are half of what the screen
 * leaves over. Opening animations are off by default, so that sizes hold at once; the test of
 * growing windows turns them on.
 */
#include "Engine/Ui/Button.h"
#include "SelfTests/Judges.h"
#include "Stage.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

struct Windows : KitStage {
    Ref<Box> Root = ZelkW5Scale::Root("W5Deneme", &Game->Box());
    // The override is shared by the whole process, which is why the destructor resets it.
    Windows() { ZelkW5UiFx::WindowAnimOverride = false; }
    ~Windows() override { ZelkW5UiFx::WindowAnimOverride.reset(); }
    Ref<ZelkW5Window> Make(Vec2 size = {400, 300}) { return ZelkW5Window::Create(Root, "Pencere", "W5.TEST", size); }
};

TEST_F(Windows, TellWhenTheyOpenAndHaveClosed)
{
    const auto window = Make();
    std::vector<bool> told;
    const auto hears = window->Toggled.Subscribe([&](bool open) { told.push_back(open); });
    EXPECT_FALSE(window->IsOpen());
    // Only real changes are told. Closing what is closed and opening what is open, by call or by
    // Follow, stay silent, so what is left is Open, the click and Toggle.
    window->Close();
    window->Follow(false);
    window->Open();
    window->Open();
    window->Follow(true);
    Engine::Ui::Click(&window->CloseButton->MyNode());
    EXPECT_FALSE(window->IsShown());
    window->Toggle();
    EXPECT_EQ(told, (std::vector<bool>{true, false, true}));
}

TEST_F(Windows, LeaveClosingToTheirOwnerWhenAsked)
{
    const auto window = Make();
    int asked = 0;
    window->escCloses = true;
    // With a request set, the close button and Escape only call it. The window stays open until
    // its owner closes it.
    window->CloseRequest = [&] { asked++; };
    window->Open();
    Frames(2);
    Engine::Ui::Click(&window->CloseButton->MyNode());
    Press(Engine::Key::Escape);
    EXPECT_EQ(asked, 2);
    EXPECT_TRUE(window->IsShown());
}

TEST_F(Windows, EscapeClosesTheOneOpenedLast)
{
    const auto first = Make(), second = Make();
    first->escCloses = second->escCloses = true;
    // Opened against the order of creation, so the test shows that the time of opening decides.
    // One press closes one window.
    second->Open();
    Frames(2);
    first->Open();
    Frames(2);
    Press(Engine::Key::Escape);
    EXPECT_FALSE(first->IsShown());
    EXPECT_TRUE(second->IsShown());
}

TEST_F(Windows, AreDraggedButStayInside)
{
    const auto window = Make();
    window->Open();
    // Mouse positions count upwards from the bottom. The window of 300 reaches 150 above the
    // middle, so this point lies 10 below its upper edge, where it can be gripped.
    Engine::Input::PutMouse({960, 540 + 140});
    Frames(2);
    Engine::Input::PutButton(0, true);
    Frames();
    Engine::Input::PutMouse({1060, 640});
    Frames();
    Engine::Input::PutMouse({1100, 660});
    Frames();
    EXPECT_TRUE(window->Dragged);
    EXPECT_GT(window->Rect()->Position().X, 0);
    Engine::Input::PutMouse({1900, 1079});
    Frames();
    Engine::Input::PutButton(0, false);
    Frames();
    // The pointer went further than the window may. The window stops where its edges meet the
    // screen's: (1920 - 400) / 2 = 760 and (1080 - 300) / 2 = 390.
    EXPECT_EQ(window->Rect()->Position(), (Vec2{760, 390}));
    window->Rect()->SetSize({3000, 100});
    // Exempt from the cap, the window keeps its 3000 units. With its left edge at the screen's,
    // its middle is (3000 - 1920) / 2 = 540 to the right.
    window->Rect()->Add<ZelkW5ScaleCapExempt>();
    ZelkW5WindowDrag::KeepInside(window->Rect());
    EXPECT_EQ(window->Rect()->Position().X, 540) << "one that is too wide shows its left edge";
}

TEST_F(Windows, OpenInsideASmallScreenHoweverLargeAndFarAsideTheyAre)
{
    const auto window = Make();
    // The window is wider than the screen and also off centre, so moving alone cannot bring it
    // inside: it must be made smaller too.
    window->Rect()->SetSize({2000, 600});
    window->Rect()->SetPosition({700, 0});
    window->Open();
    Frames(60);
    const Engine::Rect at = SelfTests::Judges::ScreenRect(window->Rect());
    EXPECT_GE(at.X, 0);
    EXPECT_LE(at.Right(), 1920);
    EXPECT_LT(at.Width, 1920);
}

TEST_F(Windows, EndInsideWhenTheyAreDraggedWhileTheyGrow)
{
    ZelkW5UiFx::WindowAnimOverride = true;
    const auto window = Make();
    window->Open();
    Frames(2);
    // Moved and held inside while the window is still small. Full grown it would reach 900 + 200 =
    // 1100, past the edge at 960, so the limits have to hold for its final size.
    window->Rect()->SetPosition({900, 500});
    window->StayInside();
    Frames(60);
    const Engine::Rect at = SelfTests::Judges::ScreenRect(window->Rect());
    EXPECT_TRUE(SelfTests::Judges::IsInside(at, {0, 0, 1920, 1080})) << SelfTests::Judges::Text(at);
}

TEST_F(Windows, StayInsideAScreenThatShrinks)
{
    const auto window = Make();
    // This fits the first screen, with edges at 900 of 960 and 450 of 540, but not the smaller
    // one, which ends at 400 and 300.
    window->Rect()->SetPosition({700, 300});
    window->Open();
    Engine::Screen::PutSize(800, 600);
    Frames(2);
    const Engine::Rect small = SelfTests::Judges::ScreenRect(window->Rect());
    EXPECT_TRUE(SelfTests::Judges::IsInside(small, {0, 0, 800, 600})) << SelfTests::Judges::Text(small);
    // Now larger than the screen itself, so it has to be scaled down, not just moved.
    window->Rect()->SetSize({1400, 900});
    Frames(20);    // it shrinks, and grows back
    Engine::Screen::PutSize(1920, 1080);
    Frames(20);
    const Engine::Rect large = SelfTests::Judges::ScreenRect(window->Rect());
    EXPECT_TRUE(SelfTests::Judges::IsInside(large, {0, 0, 1920, 1080})) << SelfTests::Judges::Text(large);
}

TEST_F(Windows, OpenBelowTooltips)
{
    // The tooltip is made first, so the order of creation alone would put the window above it.
    ZelkW5Tooltip::Create(Root);
    const auto window = Make();
    window->Open();
    const Ref<Node> box = Root->MyNode().FindChild(ZelkW5Tooltip::BoxName);
    EXPECT_GT(box->SiblingIndex(), window->MyNode().SiblingIndex());
}

TEST_F(Windows, TooltipsLieBelowTheirControlOrAboveIt)
{
    const auto tip = ZelkW5Tooltip::Create(Root);
    const Ref<Box> high = ZelkW5Ui::TL("High", Root, 0, 100, 50, 20), low = ZelkW5Ui::BR("Low", Root, 0, 0, 50, 20);
    const Ref<Box> box = Box::Of(*Root->MyNode().FindChild(ZelkW5Tooltip::BoxName));
    tip->Show(high, "kısa");
    // The control ends at 100 + 20 = 120, and a gap of 6 gives -126. The box keeps 4 from the
    // screen's side, although the control starts at 0.
    EXPECT_EQ(box->Position(), (Vec2{4, -126}));
    EXPECT_EQ(tip->Shown(), "kısa");
    // An empty text changes nothing; the tip goes away with Hide.
    tip->Show(high, "");
    EXPECT_EQ(tip->Shown(), "kısa");
    std::string text;
    for (int i = 0; i < 30; i++)
        text += "uzun açıklama ";
    tip->Show(low, text);
    // Long text stops at 360 wide and grows in height instead. There is no room below this
    // control, so the box stands above it: 20 for the control, 6 for the gap, then its own height.
    EXPECT_EQ(box->Width(), 360);
    EXPECT_FLOAT_EQ(box->Position().X, 1920 - 4 - 360);
    EXPECT_FLOAT_EQ(box->Position().Y, -1080 + 20 + 6 + box->Height());
    tip->Hide();
    EXPECT_EQ(tip->Shown(), "");
}

}
