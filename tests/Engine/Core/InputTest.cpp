/*
 * Checks how keys, text, mouse and touches are turned into what a frame sees. The Put calls only
 * queue events; World::Frame takes in as many as can be told apart within one frame and leaves the
 * rest, in order, for the next ones. Down, up, typed text and deltas last one frame, while held
 * states go on until a release or Clear. Most tests therefore queue a burst and then check frame
 * by frame how it was split.
 */
#include "Engine/Core/Input.h"

#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;

namespace {
// Input is shared by the whole process, so each test gets a clean world of its own.
class InputTest : public testing::Test {
    TestData::CleanWorld _clean;
};
}

// Enter may move the focus, so text that follows it is kept for the next frame, when its new
// receiver can read it.
TEST_F(InputTest, WhatIsTypedAfterEnterWaitsForWhoeverIsMeant)
{
    Input::PutText("a");
    Input::PutKey(Key::Return, true);
    Input::PutKey(Key::Return, false);
    Input::PutText("b");
    World::Frame(0.1f);
    EXPECT_EQ(Input::Typed(), "a");
    World::Frame(0.1f);
    EXPECT_EQ(Input::Typed(), "b");
}

TEST_F(InputTest, KeysAreSeenFromTheNextFrameOn)
{
    Input::PutKey(Key::Return, true);
    EXPECT_FALSE(Input::KeyDown(Key::Return));
    World::Frame(0.1f);
    EXPECT_TRUE(Input::KeyDown(Key::Return) && Input::KeyHeld(Key::Return) && Input::AnyKeyDown());
    World::Frame(0.1f);
    EXPECT_TRUE(!Input::KeyDown(Key::Return) && Input::KeyHeld(Key::Return) && !Input::AnyKeyDown());

    // A press of a key already held is no new KeyDown, but it does appear as a stroke, as for a
    // repeated letter.
    Input::PutKey(Key::Return, true);    // the system repeats it
    Input::PutKey(Key::F1, true);
    Input::PutKey(Key::F1, false);    // a tap within one frame is not lost
    Input::PutKey(Key::D1, true);
    Input::PutText("1");
    World::Frame(0.1f);
    EXPECT_FALSE(Input::KeyDown(Key::Return));
    EXPECT_TRUE(Input::KeyDown(Key::F1) && Input::KeyUp(Key::F1) && !Input::KeyHeld(Key::F1));
    // F1 was pressed first, yet D1 leads: this list doesn't follow the order of pressing, the
    // strokes do.
    EXPECT_EQ(Input::KeysDown(), (std::vector<Key>{Key::D1, Key::F1}));
    std::string strokes;
    for (const Stroke& stroke : Input::Strokes())
        strokes += std::string(NameOf(stroke.Key)) + stroke.Text + " ";
    // The key D1 and the text "1" are two strokes, hence "1" twice. Releases add none.
    EXPECT_EQ(strokes, "Return F1 1 1 ");
    EXPECT_EQ(Input::Typed(), "1");

    // Lets go of held keys, and the next frame reports that as an ordinary KeyUp.
    Input::Clear();
    World::Frame(0.1f);
    EXPECT_TRUE(Input::KeyUp(Key::Return) && !Input::KeyHeld(Key::Return));
}

// Control's release waits a frame because A was pressed while it was held; otherwise the frame
// would show A alone. The text queued behind the release waits with it.
TEST_F(InputTest, AChordWithinOneFrameIsStillAChord)
{
    Input::PutKey(Key::LeftControl, true);
    Input::PutKey(Key::A, true);
    Input::PutKey(Key::A, false);
    Input::PutKey(Key::LeftControl, false);
    Input::PutText("x");
    World::Frame(0.1f);
    EXPECT_TRUE(Input::KeyDown(Key::A) && Input::KeyHeld(Key::LeftControl));
    EXPECT_EQ(Input::Typed(), "");
    World::Frame(0.1f);
    EXPECT_TRUE(Input::KeyUp(Key::LeftControl) && !Input::KeyHeld(Key::LeftControl));
    EXPECT_EQ(Input::Typed(), "x");
}

TEST_F(InputTest, TheMouseAddsUpItsWay)
{
    Input::PutMouse({10, 10});
    World::Frame(0.1f);
    Input::PutMouse({20, 10});
    Input::PutMouse({30, 5});
    Input::PutWheel(1);
    Input::PutWheel(-3);
    Input::PutButton(1, true);
    Input::PutButton(7, true);
    World::Frame(0.1f);
    EXPECT_EQ(Input::Mouse(), (Vec2{30, 5}));
    // Measured from the place in the last frame, not from the last event: (30, 5) - (10, 10).
    // Wheel turns are added up in the same way, 1 - 3.
    EXPECT_EQ(Input::MouseDelta(), (Vec2{20, -5}));
    EXPECT_EQ(Input::Wheel(), -2);
    // Button 7 is outside what is tracked and is ignored.
    EXPECT_TRUE(Input::MouseDown(1) && !Input::MouseDown(0) && !Input::MouseDown(7));
    World::Frame(0.1f);
    EXPECT_EQ(Input::MouseDelta(), Vec2());
    EXPECT_TRUE(!Input::MouseDown(1) && Input::MouseHeld(1));
}

// A second press of a button needs a frame of its own, and moves queued behind it wait too, so
// each click is seen at its own place: 10, 50 and again 50.
TEST_F(InputTest, ClicksWithinOneFrameStayWhereTheyWere)
{
    for (const float x : {10.0f, 50.0f}) {
        Input::PutMouse({x, 0});
        Input::PutButton(0, true);
        Input::PutButton(0, false);
    }
    Input::PutButton(0, true);
    for (const float x : {10.0f, 50.0f, 50.0f}) {
        World::Frame(0.1f);
        EXPECT_TRUE(Input::MouseDown(0));
        EXPECT_EQ(Input::Mouse().X, x);
    }
    EXPECT_TRUE(Input::MouseHeld(0));
}

TEST_F(InputTest, WhatTheMouseDoesNextWaitsForAReleaseAndForTheWheel)
{
    Input::PutMouse({10, 0});
    Input::PutButton(0, true);
    World::Frame(0.1f);
    Input::PutButton(0, false);
    Input::PutButton(0, true);    // the second of two quick clicks
    Input::PutButton(0, false);
    Input::PutMouse({50, 0});
    Input::PutWheel(1);
    Input::PutMouse({90, 0});
    const auto seen = [] {
        World::Frame(0.1f);
        return std::to_string(int(Input::Mouse().X)) + (Input::MouseDown(0) ? " down" : "") + (Input::MouseUp(0) ? " up" : "")
               + (Input::Wheel() != 0 ? " wheel" : "");
    };
    // The release belongs to the press of the frame before. The second press waits, or the two
    // clicks would become one.
    EXPECT_EQ(seen(), "10 up");
    // The move to 50 has to wait until the release was seen at 10, where it happened.
    EXPECT_EQ(seen(), "10 down up");
    // The wheel turned at 50, so the move to 90 is held back for one more frame.
    EXPECT_EQ(seen(), "50 wheel");
    EXPECT_EQ(seen(), "90");
}

// If each move waited for the turn before it, these 30 pairs would take 30 frames. Instead, the
// first frame adds up all the turns, and by the second the pointer has arrived at 29 and the key
// is down.
TEST_F(InputTest, ARollingHandHoldsNothingUp)
{
    for (int i = 0; i < 30; i++) {
        Input::PutWheel(1);
        Input::PutMouse({float(i), 0});
    }
    Input::PutKey(Key::A, true);
    World::Frame(0.1f);
    EXPECT_EQ(Input::Wheel(), 30);
    World::Frame(0.1f);
    EXPECT_TRUE(Input::KeyDown(Key::A));
    EXPECT_EQ(Input::Mouse().X, 29);
}

// With a text field active, the press comes one frame after the text, so that the field gets
// "Bora" before a click can take the focus away. Without a field both arrive in one frame.
TEST_F(InputTest, APressWaitsForWhatWasTypedIntoAField)
{
    for (const bool isField : {true, false}) {
        SCOPED_TRACE(isField);
        isField ? Input::StartTextInput({}) : Input::StopTextInput();
        Input::PutText("Bora");
        Input::PutButton(0, true);
        Input::PutButton(0, false);
        World::Frame(0.1f);
        EXPECT_EQ(Input::Typed(), "Bora");
        EXPECT_EQ(Input::MouseDown(0), !isField);
        World::Frame(0.1f);
        EXPECT_EQ(Input::MouseDown(0), isField);
        // Clears the way for the next pass.
        World::Frame(0.1f);
    }
}

TEST_F(InputTest, ALostFocusCancelsWhatIsHeld)
{
    Input::PutButton(0, true);
    Input::PutButton(1, true);
    World::Frame(0.1f);
    Input::PutButton(1, false);
    Input::Clear();
    World::Frame(0.1f);
    // Clear ends the press of button 0 as cancelled, so that a caller can tell it from a click.
    // The release of button 1 was queued before and stays a real one.
    EXPECT_TRUE(Input::MouseUp(0) && Input::MouseCancelled(0));
    EXPECT_TRUE(Input::MouseUp(1) && !Input::MouseCancelled(1)) << "the hand had let go of that one";
    World::Frame(0.1f);
    EXPECT_FALSE(Input::MouseCancelled(0));
}

TEST_F(InputTest, EachPhaseOfATouchHasItsFrame)
{
    // Writes each touch as finger, phase and x, with the letter picked by the phase's number:
    // "0B1" is finger 0 beginning at 1.
    const auto touches = [] {
        World::Frame(0.1f);
        std::string all;
        for (const Touch& touch : Input::Touches())
            all += std::to_string(touch.Finger) + "BMSEC"[int(touch.Phase)] + std::to_string(int(touch.Position.X)) + " ";
        return all;
    };
    for (const auto& [phase, x] :
         {std::pair{TouchPhase::Began, 1.0f}, {TouchPhase::Moved, 2.0f}, {TouchPhase::Ended, 3.0f}, {TouchPhase::Began, 4.0f}})
        Input::PutTouch(0, phase, {x, 0});    // a tap and the next touch within one frame
    Input::PutTouch(1, TouchPhase::Began, {9, 0});
    Input::PutTouch(2, TouchPhase::Moved, {9, 0});    // of a finger that never came down
    EXPECT_EQ(touches(), "0B1 1B9 ");
    // The move to 2 and the end at 3 fall together, and finger 1, without news, is reported as
    // resting.
    EXPECT_EQ(touches(), "0E3 1S9 ");
    // Finger 0 had left the list, so its new touch stands behind finger 1.
    EXPECT_EQ(touches(), "1S9 0B4 ");
    Input::Clear();
    // Clear cancels touches where they last were, and a frame later they are gone.
    EXPECT_EQ(touches(), "1C9 0C4 ");
    EXPECT_EQ(touches(), "");
}

// The newest finger acts as mouse button 0. The older one loses the pointer when a second comes
// down and doesn't get it back after that one lifts, so its move to 30 and its end change nothing.
TEST_F(InputTest, TheLastFingerPointsUntilTheMouseDoes)
{
    const auto pointer = [] {
        World::Frame(0.1f);
        return std::string(Input::FingerPoints() ? "finger " : "mouse ") + std::to_string(int(Input::Mouse().X))
               + (Input::MouseDown(0) ? " down" : "") + (Input::MouseHeld(0) ? " held" : "") + (Input::MouseUp(0) ? " up" : "");
    };
    Input::PutTouch(0, TouchPhase::Began, {10, 0});
    Input::PutTouch(0, TouchPhase::Moved, {20, 0});
    EXPECT_EQ(pointer(), "finger 10 down held");
    EXPECT_EQ(pointer(), "finger 20 held");
    Input::PutTouch(1, TouchPhase::Began, {50, 0});    // taps while the first one steers
    EXPECT_EQ(pointer(), "finger 50 down held");
    Input::PutTouch(0, TouchPhase::Moved, {30, 0});
    Input::PutTouch(1, TouchPhase::Ended, {50, 0});
    EXPECT_EQ(pointer(), "finger 50 up");
    Input::PutTouch(0, TouchPhase::Ended, {30, 0});
    EXPECT_EQ(pointer(), "finger 50");
    Input::PutMouse({70, 0});
    Input::PutButton(0, true);
    EXPECT_EQ(pointer(), "mouse 70 down held");
    // While a mouse button is held, a new finger doesn't take the pointer away, or the drag would
    // jump to 10.
    Input::PutTouch(0, TouchPhase::Began, {10, 0});
    EXPECT_EQ(pointer(), "mouse 70 held");
    Input::PutButton(0, false);
    EXPECT_EQ(pointer(), "mouse 70 up");
}
