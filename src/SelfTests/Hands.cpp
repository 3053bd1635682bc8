/*
 * Builds gestures as lists of steps, where a step is a function that sets one input state and a
 * time to keep it. Building one touches no input: that begins when the gesture is turned into a
 * Routine and Play runs its steps in order, at least a frame apart. A Spot is resolved to a screen
 * point when it is made, so a control that moves afterwards is still aimed at where it was.
 */
#include "SelfTests/Hands.h"

#include "Base/Errors.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "SelfTests/Eyes.h"

#include <iterator>

namespace Zelk::SelfTests::Hands {

using Engine::Key;
using Engine::Routine;
using Engine::TouchPhase;
using Engine::Vec2;
namespace Input = Engine::Input;

namespace {

constexpr int DragSteps = 4;

Vec2 Between(const Spot& from, const Spot& to, int step)
{
    // From x 100 to 200 the steps 1 to 4 give 125, 150, 175 and 200: the start is left out and the
    // last step lands on the target. The cast keeps the division from being one of integers.
    return from.Screen + (to.Screen - from.Screen) * (float(step) / DragSteps);
}

Gesture::Step Move(Vec2 to)
{
    return {[to] { Input::PutMouse(to); }};
}
Gesture::Step Put(int button, bool down)
{
    return {[=] { Input::PutButton(button, down); }};
}
Gesture::Step Put(Key key, bool down)
{
    return {[=] { Input::PutKey(key, down); }};
}
Gesture::Step Touch(TouchPhase phase, Vec2 at, float seconds = 0)
{
    return {[=] { Input::PutTouch(0, phase, at); }, seconds};
}

// The steps come by value, as the coroutine goes on after the gesture that held them is gone.
Routine Play(std::vector<Gesture::Step> steps)
{
    for (const Gesture::Step& step : steps) {
        step.Put();
        // Unscaled time keeps a hold as long as asked when the game's time is slowed or stopped.
        // The wait comes before the test, so 0 seconds still gives the state a frame.
        const double end = Engine::Time::Unscaled() + step.Seconds;
        do
            co_await Engine::NextFrame();
        while (Engine::Time::Unscaled() < end);
    }
}

}

Gesture Gesture::operator+(Gesture next) &&
{
    std::ranges::move(next.Steps, std::back_inserter(Steps));
    return std::move(*this);
}

Gesture Gesture::AtOnce() &&
{
    // The steps run within a single Put, in their order, and their Seconds are dropped.
    const auto putAll = [steps = std::move(Steps)] {
        for (const Step& step : steps)
            step.Put();
    };
    constexpr auto nothing = [] {};    // the input holds back what one frame can't show
    return {{{putAll}, {nothing}, {nothing}}};
}

Gesture::operator Routine() && { return Play(std::move(Steps)); }

Spot::Spot(const Engine::Component& control)
{
    const Engine::Ui::Box* const box = Engine::Ui::Box::Of(control.MyNode());
    if (!box)
        throw Base::MissingObject(control.MyNode().Name + " is no part of the interface");
    Screen = Eyes::MiddleOf(*box);
}

Spot::Spot(std::string_view path)
{
    const auto box = Eyes::Find(path);
    if (!box)
        throw Base::MissingObject("nobody sees " + std::string(path));
    Screen = Eyes::MiddleOf(*box);
}

Gesture Point(const Spot& at) { return {{Move(at.Screen)}}; }
Gesture Click(const Spot& at, int button) { return {{Move(at.Screen), Put(button, true), Put(button, false)}}; }
Gesture DoubleClick(const Spot& at) { return Click(at) + Click(at); }

Gesture Wheel(const Spot& at, float notches)
{
    return Point(at) + Gesture{{{[notches] { Input::PutWheel(notches); }}}};
}

Gesture Drag(const Spot& from, const Spot& to, int button)
{
    // The button goes down in a frame of its own before the pointer moves, and comes up a frame
    // after it reached the target: seven steps in all.
    Gesture drag{{Move(from.Screen), Put(button, true)}};
    for (int step = 1; step <= DragSteps; step++)
        drag.Steps.push_back(Move(Between(from, to, step)));
    drag.Steps.push_back(Put(button, false));
    return drag;
}

Gesture Press(Key key) { return {{Put(key, true), Put(key, false)}}; }

// The modifier goes down first and up last, so both states of the key fall inside it.
Gesture Chord(Key modifier, Key key) { return Gesture{{Put(modifier, true)}} + Press(key) + Gesture{{Put(modifier, false)}}; }

Gesture Type(std::string text)
{
    return {{{[text = std::move(text)] { Input::PutText(text); }}}};
}

Gesture Tap(const Spot& at) { return Hold(at, 0); }

Gesture Hold(const Spot& at, float seconds)
{
    // The time belongs to the first step, so the finger lifts after it; a Tap, with 0, stays down
    // for a frame.
    return {{Touch(TouchPhase::Began, at.Screen, seconds), Touch(TouchPhase::Ended, at.Screen)}};
}

Gesture Swipe(const Spot& from, const Spot& to)
{
    Gesture swipe{{Touch(TouchPhase::Began, from.Screen)}};
    for (int step = 1; step <= DragSteps; step++)
        swipe.Steps.push_back(Touch(TouchPhase::Moved, Between(from, to, step)));
    swipe.Steps.push_back(Touch(TouchPhase::Ended, to.Screen));
    return swipe;
}

}
