/*
 * Plays mouse and finger events to the device input under a fake clock and checks which become
 * taps, turns or zooms. Events put into the engine's input take effect with the next World::Frame;
 * after it a test asks for the tap or the camera delta. Asking uses the answer up, so several
 * calls ignore their result just to leave nothing behind for the next step. The last test covers
 * the scripted input, which hands out what was queued without any device.
 */
#include "Game/Client/ZelkDeviceInput.h"

#include "Base/Clock.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/World.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Start/ZelkMobileMode.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Game;

namespace {

struct HandsTest : testing::Test {
    HandsTest()
    {
        // Time stands still except in Frame, so the gaps between clicks are exact whatever the
        // speed of the machine.
        Base::Clock::Source = [this] { return Base::Clock::Reading{.Nanoseconds = int64_t(Now * 1e9)}; };
        Input.IsOverUi = [](Vec2 at) { return at.X < 100; };    // a window along the left edge
    }
    ~HandsTest() override
    {
        // The source refers to this fixture and must not outlive it; the mobile mode is global as
        // well.
        Base::Clock::Source = nullptr;
        ZelkMobileMode::ForTests(std::nullopt, 0);
    }
    void Frame(float seconds = 0.1f)
    {
        Now += seconds;
        Engine::World::Frame(seconds);
    }
    // The press and the question for the tap share a frame, and the remaining frames have no
    // length, so the time between two clicks is exactly the second one's after. LastTapDouble
    // speaks of the tap taken last and is therefore read after TryGetTap.
    bool Click(Vec2 at, float after = 0.1f)    // whether it was a double one
    {
        Frame(after);
        Engine::Input::PutMouse(at);
        Engine::Input::PutButton(0, true);
        Frame(0);
        EXPECT_EQ(Input.TryGetTap(), at);
        const bool isDouble = Input.LastTapDouble();
        Engine::Input::PutButton(0, false);
        Frame(0);    // a press in the frame of a release would wait
        return isDouble;
    }
    void Finger(int finger, TouchPhase phase, Vec2 at, float after = 0.1f)
    {
        Engine::Input::PutTouch(finger, phase, at);
        Frame(after);
    }

    // Declared before Input, so that it is built first and destroyed last.
    const TestData::CleanWorld _world;
    double Now = 10;
    ZelkDeviceInput Input;
};

}

TEST_F(HandsTest, TwoQuickClicksAtAPlaceAreADoubleOne)
{
    EXPECT_FALSE(Click({500, 500}));
    // One pixel away and 0.4 s later still makes a pair. Below, 3 pixels at 0.2 s are too far and
    // 0.6 s at the same place is too late.
    EXPECT_TRUE(Click({501, 499}, 0.4f));
    EXPECT_FALSE(Click({501, 499}, 0.2f)) << "the third begins anew";
    EXPECT_FALSE(Click({504, 499}, 0.2f));
    EXPECT_FALSE(Click({504, 499}, 0.6f));
}

TEST_F(HandsTest, TwoClicksASecondApartAreSingleOnesAlsoWhereOneFrameSwallowsBoth)
{
    for (const auto& [apart, isDouble] : {std::pair{1.0f, false}, {0.3f, true}}) {
        // A long pause, so that the first click can't pair with one of the round before.
        Frame(2);
        Engine::Input::PutMouse({500, 500});
        // Both clicks land in one frame, each with its own age. They are handed out one a frame,
        // and their ages, not the frames, decide whether they are a pair.
        for (const float secondsAgo : {apart, 0.0f}) {
            Engine::Input::PutButton(0, true, secondsAgo);
            Engine::Input::PutButton(0, false, secondsAgo);
        }
        Frame(1);
        EXPECT_TRUE(Input.TryGetTap() && !Input.LastTapDouble());
        Frame(1);
        EXPECT_TRUE(Input.TryGetTap());
        EXPECT_EQ(Input.LastTapDouble(), isDouble);
        Frame(1);
    }
}

TEST_F(HandsTest, QuickClicksThatCloseAWindowAreNoneOnTheWorldBehindIt)
{
    // Each call takes 0.1 s, the length of its first frame, so calls in a row are quick clicks.
    const auto taps = [&] {
        Engine::Input::PutButton(0, true);
        Frame();
        const bool isTap = Input.TryGetTap().has_value();
        Engine::Input::PutButton(0, false);
        Frame(0);
        return isTap;
    };
    const auto overUi = Input.IsOverUi;
    Click({50, 500});
    // The click before this hit the window and was still handed out, as Click expects. Without
    // IsOverUi the window counts as closed, and the quick clicks that follow are swallowed until
    // there is a pause.
    Input.IsOverUi = nullptr;
    for (int click = 0; click < 6; click++)
        EXPECT_FALSE(taps()) << click;
    Frame(0.5f);
    EXPECT_TRUE(taps());
    Input.IsOverUi = overUi;
    Click({50, 500});
    Input.IsOverUi = nullptr;
    int held = 0;
    // Clicks go on without a pause this time. The bound of 20 ends the loop if no click ever gets
    // through; fewer than 12 swallowed ones means little more than a second.
    while (held < 20 && !taps())
        held++;
    EXPECT_LT(held, 12) << "after a second one means the enemy behind it";

    ZelkMobileMode::ForTests(true, 1);
    const auto fingerTaps = [&] {
        Finger(1, TouchPhase::Began, {50, 500});
        // Lets the input see the finger while it is down; its tap is due when it is lifted.
        Input.TryGetTap();
        Finger(1, TouchPhase::Ended, {50, 500});
        return Input.TryGetTap().has_value();
    };
    Input.IsOverUi = overUi;
    EXPECT_FALSE(fingerTaps());
    Input.IsOverUi = nullptr;
    for (int tap = 0; tap < 4; tap++)
        EXPECT_FALSE(fingerTaps()) << tap;
    Frame(0.5f);
    EXPECT_TRUE(fingerTaps());
}

TEST_F(HandsTest, TheMouseTurnsAndZoomsOutsideOfWindows)
{
    // The mouse is brought to its start before the button goes down, and the first delta is
    // dropped, so the result holds nothing but the way from there to the end.
    const auto drag = [&](Vec2 from, Vec2 to) {
        Engine::Input::PutMouse(from);
        Frame();
        Engine::Input::PutButton(1, true);
        Frame();
        Input.GetCameraDelta();
        Engine::Input::PutMouse(to);
        Frame();
        const ZelkCameraDelta delta = Input.GetCameraDelta();
        Engine::Input::PutButton(1, false);
        Frame();
        Input.GetCameraDelta();
        EXPECT_FALSE(Input.Dragging());
        return delta;
    };
    const ZelkCameraDelta right = drag({500, 500}, {510, 490});
    EXPECT_FLOAT_EQ(right.Yaw, 10 * ZelkDeviceInput::YawPerPixel());
    // 10 pixels up give 0.03. In the next drag the 3 pixels down are too few beside 10 sideways
    // and count as 0.
    EXPECT_FLOAT_EQ(right.Pitch, 0.03f);
    EXPECT_EQ(drag({500, 500}, {510, 503}).Pitch, 0) << "a trembling hand";
    EXPECT_EQ(drag({50, 500}, {500, 500}).Yaw, 0) << "it began on a window";
    // Both rounds cover the same 10 pixels. At 60 pixels a second nothing turns; at 250 the whole
    // way counts, including the pixels before it was known to be a turn.
    for (const auto& [framesASecond, turns] : {std::pair{60, false}, {250, true}}) {    // a pixel a frame
        float slow = 0;
        Engine::Input::PutMouse({500, 500});
        Frame();
        Engine::Input::PutButton(1, true);
        for (float x = 500; x <= 510; x++) {
            Engine::Input::PutMouse({x, 500});
            Frame(1.0f / float(framesASecond));
            slow += Input.GetCameraDelta().Yaw;
        }
        EXPECT_FLOAT_EQ(slow, turns ? right.Yaw : 0) << framesASecond;
        Engine::Input::PutButton(1, false);
        Frame();
        Input.GetCameraDelta();
    }

    // The jump from Outside to the place of the press must not be taken for a drag.
    Engine::Input::PutMouse(Engine::Input::Outside);
    Frame();
    Engine::Input::PutMouse({500, 500});
    Engine::Input::PutButton(1, true);
    Frame();
    EXPECT_EQ(Input.GetCameraDelta().Yaw, 0) << "it has come back into the window, and turned nothing yet";
    Engine::Input::PutButton(1, false);
    Frame();
    Input.GetCameraDelta();

    const auto taps = [&] {
        Engine::Input::PutButton(0, true);
        Frame();
        const bool isTap = Input.TryGetTap().has_value();
        Engine::Input::PutButton(0, false);
        Frame();
        return isTap;
    };
    Engine::Input::PutMouse({500, 500});
    Engine::Input::PutButton(1, true);
    Frame();
    Input.GetCameraDelta();
    // 50 pixels put the camera into a turn; a left click during it is no tap.
    Engine::Input::PutMouse({550, 500});
    Frame();
    Input.GetCameraDelta();
    EXPECT_FALSE(taps()) << "nobody sees where";
    Engine::Input::PutButton(1, false);
    Frame();
    Input.GetCameraDelta();
    EXPECT_TRUE(taps());

    Engine::Input::PutMouse({500, 500});
    Engine::Input::PutWheel(1);
    Frame();
    EXPECT_FLOAT_EQ(Input.GetCameraDelta().Zoom, -0.72f);
    Engine::Input::PutMouse({50, 500});
    Engine::Input::PutWheel(1);
    Frame();
    EXPECT_EQ(Input.GetCameraDelta().Zoom, 0);
}

TEST_F(HandsTest, AFingerTapsOrTurns)
{
    ZelkMobileMode::ForTests(true, 1);
    Finger(1, TouchPhase::Began, {500, 500});
    EXPECT_EQ(Input.TryGetTap(), std::nullopt);
    // 10 pixels of travel still make a tap, at the place where the finger was lifted. 40 pixels
    // make a turn, and 0.6 s is too long.
    Finger(1, TouchPhase::Ended, {510, 500});
    EXPECT_EQ(Input.TryGetTap(), (Vec2{510, 500}));
    EXPECT_EQ(Input.TryGetTap(), std::nullopt) << "once";

    Finger(1, TouchPhase::Began, {500, 500});
    EXPECT_EQ(Input.TryGetTap(), std::nullopt);
    Finger(1, TouchPhase::Moved, {540, 500});
    EXPECT_GT(Input.GetCameraDelta().Yaw, 0);
    Finger(1, TouchPhase::Ended, {540, 500});
    EXPECT_EQ(Input.TryGetTap(), std::nullopt) << "it was a turn";

    Finger(1, TouchPhase::Began, {500, 500}, 0.6f);
    Input.TryGetTap();
    Finger(1, TouchPhase::Ended, {500, 500});
    EXPECT_EQ(Input.TryGetTap(), std::nullopt) << "it stayed too long";

    Finger(1, TouchPhase::Began, {50, 500});
    Input.GetCameraDelta();
    Finger(1, TouchPhase::Moved, {500, 500});
    EXPECT_EQ(Input.GetCameraDelta().Yaw, 0) << "it came from a window";
}

TEST_F(HandsTest, ATapIsntLostInSlowFrames)
{
    for (const bool withControls : {true, false}) {
        ZelkMobileMode::ForTests(withControls, 1);
        Engine::Input::PutTouch(1, TouchPhase::Began, {500, 500}, /*secondsAgo*/ 0.2f);
        Engine::Input::PutTouch(1, TouchPhase::Ended, {500, 500});
        // The frame is longer than a tap may last, but the finger was down for 0.2 s by its own
        // times. Press and release are shown in separate frames, so the tap arrives with the
        // second.
        Frame(0.8f);
        EXPECT_EQ(Input.TryGetTap(), std::nullopt);
        Frame(0.8f);
        EXPECT_EQ(Input.TryGetTap(), (Vec2{500, 500})) << withControls;
        Frame();
    }
}

TEST_F(HandsTest, TwoFingersZoomAndTurn)
{
    ZelkMobileMode::ForTests(true, 1);
    Engine::Input::PutTouch(1, TouchPhase::Began, {400, 500});
    Engine::Input::PutTouch(2, TouchPhase::Began, {600, 500});
    Frame();
    Input.GetCameraDelta();
    Engine::Input::PutTouch(1, TouchPhase::Moved, {350, 500});
    Engine::Input::PutTouch(2, TouchPhase::Moved, {650, 500});
    Frame();
    ZelkCameraDelta delta = Input.GetCameraDelta();
    // The fingers go from 200 to 300 pixels apart, which gives -3. Next they keep their 300 but
    // change from lying to standing, a quarter turn or 1.5708, whose sign is left open here.
    EXPECT_NEAR(delta.Zoom, -3, 1e-4f) << "nearer";
    EXPECT_NEAR(delta.Yaw, 0, 1e-3f);
    Engine::Input::PutTouch(1, TouchPhase::Moved, {500, 350});
    Engine::Input::PutTouch(2, TouchPhase::Moved, {500, 650});
    Frame();
    delta = Input.GetCameraDelta();
    EXPECT_NEAR(delta.Zoom, 0, 1e-3f);
    EXPECT_NEAR(std::abs(delta.Yaw), 1.5708f, 1e-3f);
}

TEST(ZelkScriptedInput, GivesWhatATestPutIn)
{
    ZelkScriptedInput input;
    // Queues two taps at the place, of which the second is marked as double. An empty queue clears
    // the mark.
    input.DoubleTap({3, 4});
    input.PressCancel();
    input.pendingZoom = 2;
    EXPECT_EQ(input.TryGetTap(), (Vec2{3, 4}));
    EXPECT_FALSE(input.LastTapDouble());
    EXPECT_EQ(input.TryGetTap(), (Vec2{3, 4}));
    EXPECT_TRUE(input.LastTapDouble());
    EXPECT_EQ(input.TryGetTap(), std::nullopt);
    EXPECT_FALSE(input.LastTapDouble());
    EXPECT_EQ(input.GetCameraDelta().Zoom, 2);
    EXPECT_EQ(input.GetCameraDelta().Zoom, 0);
    EXPECT_TRUE(input.CancelPressed());
    EXPECT_FALSE(input.CancelPressed());
}
