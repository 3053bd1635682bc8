/*
 * Plays a finger on a panel and checks what the touch module makes of it: a tap is a left click, a
 * long still press a right click, and a drag scrolls. The fixture turns mobile mode on and gives
 * the panel a relay that writes its clicks into Clicks. Tests put touch phases into the input and
 * run frames between them, since each phase has to be seen by a frame.
 */
#include "UI/Kit/ZelkTouchModule.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/Stage.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"

namespace Zelk::UI {

using Engine::TouchPhase;

/// A panel that tells of its clicks, in reach of a finger.
struct Touching : KitStage {
    std::string Clicks;
    Ref<Box> Panel = ZelkUiKit::Rect("Panel", &Game->Box(), {}, {}, {}, {100, 100}, {200, 200});

    Touching()
    {
        Zelk::Game::ZelkMobileMode::ForTests(true, 1);
        ZelkTouchModule::Ensure();
        Panel->Add<Image>();
        const auto relay = Panel->Add<ZelkClickRelay>();
        relay->onLeft = [this] { Clicks += "left "; };
        relay->onRight = [this] { Clicks += "right "; };
    }

    /// Down for so long, drawn so far, then up.
    void Hold(float seconds, float pixels = 0, int finger = 0)
    {
        const Vec2 from{200, 200}, to{200 + pixels, 200};
        Engine::Input::PutTouch(finger, TouchPhase::Began, from);
        Frames();
        Engine::Input::PutTouch(finger, TouchPhase::Moved, to);
        // Turns seconds into frames of 0.02 s, so 0.6 s takes about 30. The move comes at the
        // start, so a drawn finger rests at its new place for the whole time.
        Frames(int(seconds / 0.02f));
        Engine::Input::PutTouch(finger, TouchPhase::Ended, to);
        Frames(2);
    }
};

TEST_F(Touching, AFingerThatStaysClicksRight)
{
    const struct {
        float Seconds, Pixels;
        // The limit lies between 0.2 and 0.6 s. Two seconds still give one right click, and a
        // finger drawn 60 pixels gives a left click however long it is held.
        const char* Clicks;
    } cases[] = {{0.2f, 0, "left "}, {0.6f, 0, "right "}, {2, 0, "right "}, {0.6f, 60, "left "}};
    for (const auto& c : cases) {
        Clicks.clear();
        Hold(c.Seconds, c.Pixels);
        EXPECT_EQ(Clicks, c.Clicks) << c.Seconds << " s, " << c.Pixels << " pixels";
    }
}

TEST_F(Touching, ButtonsAreOnlyTapped)
{
    const int32_t before = ZelkTouchModule::LongPresses;
    int pressed = 0;
    ZelkUiKit::Button("Button", Panel, "", 10, {})->Clicked.Add([&] { pressed++; });
    Hold(1);
    EXPECT_EQ(pressed, 1);
    // The counter is static and keeps counts from earlier tests, so it is compared with its value
    // before the hold.
    EXPECT_EQ(ZelkTouchModule::LongPresses, before);
    EXPECT_EQ(Clicks, "");
}

TEST_F(Touching, ARowWithAMenuIsTappedAndHeld)
{
    std::string done;
    const Ref<Engine::Ui::Button> row = ZelkUiKit::Button("Row", Panel, "", 10, {});
    row->Clicked.Add([&] { done += "tapped "; });
    row->MyNode().Add<ZelkW5RowPress>()->right = [&](Vec2) { done += "held "; };
    Hold(0.2f);
    Hold(1);
    // The long hold calls only the menu handler; letting go must not add a second "tapped ".
    EXPECT_EQ(done, "tapped held ");
}

TEST_F(Touching, PanelsScrollUnderAFinger)
{
    float scrolled = 0;
    Panel->Add<ZelkMobileDragScroll>()->scrollBy = [&](float up) { scrolled += up; };
    Engine::Input::PutTouch(0, TouchPhase::Began, {200, 150});
    Frames();
    for (const float y : {180.0f, 190.0f, 230.0f}) {
        Engine::Input::PutTouch(0, TouchPhase::Moved, {200, y});
        Frames();
    }
    // The steps of 30, 10 and 40 pixels add up to the full 80, so none of the way is lost before
    // scrolling starts.
    EXPECT_NEAR(scrolled, 80, 0.5f);
    Engine::Input::PutTouch(0, TouchPhase::Ended, {200, 230});
    Frames();
}

TEST_F(Touching, RoundButtonsGiveWay)
{
    Panel->Add<ZelkMobilePress>();
    Engine::Input::PutTouch(0, TouchPhase::Began, {200, 200});
    Frames(6);
    // Six frames are enough to reach the pressed scale of 0.92, and six more to return to 1.
    EXPECT_NEAR(Panel->MyNode().Scale().X, 0.92f, 1e-4f);
    Engine::Input::PutTouch(0, TouchPhase::Ended, {200, 200});
    Frames(6);
    EXPECT_NEAR(Panel->MyNode().Scale().X, 1, 1e-4f);
}

}
