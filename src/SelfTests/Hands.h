#pragma once

#include "Engine/Core/Keys.h"
#include "Engine/Core/Math.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Routine.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// A player's hands on the interface. What they do enters where the window puts input, so whatever lies over a control takes its
/// click. A gesture is a list of input states, each of which the game sees for a frame. A scenario awaits it:
///
///     co_await Hands::Click("W5Canta/Sirala");
///     co_await Hands::Drag(cell, otherCell);
///
/// Tests play the same gestures on a `PlayedGame`. Taps on the world are the scenario's `input`.
namespace Zelk::SelfTests::Hands {

struct Gesture {
    struct Step {
        std::function<void()> Put;
        float Seconds = 0;    // until the next one; a frame at least
    };
    std::vector<Step> Steps;

    Gesture operator+(Gesture next) &&;
    Gesture AtOnce() &&;    // as on a slow machine: all of it falls into one frame
    operator Engine::Routine() &&;
};

/// Where a gesture goes, in the picture: the middle of a control, if it is given one.
struct Spot {
    Spot(Engine::Vec2 screen) : Screen(screen) {}
    Spot(const Engine::Component& control);
    template <typename T>
    Spot(const Engine::Ref<T>& control) : Spot(*control)
    {}
    Spot(std::string_view path);    // as `Eyes::Find` takes it; throws MissingObject when nobody sees it
    Spot(const char* path) : Spot(std::string_view(path)) {}
    Spot(const std::string& path) : Spot(std::string_view(path)) {}

    Engine::Vec2 Screen;
};

constexpr int LeftButton = 0, RightButton = 1;

Gesture Point(const Spot& at);
Gesture Click(const Spot& at, int button = LeftButton);
Gesture DoubleClick(const Spot& at);
Gesture Wheel(const Spot& at, float notches);    // up is positive
Gesture Drag(const Spot& from, const Spot& to, int button = LeftButton);

Gesture Press(Engine::Key key);
Gesture Chord(Engine::Key modifier, Engine::Key key);
Gesture Type(std::string text);    // into the field that has the focus

Gesture Tap(const Spot& at);
Gesture Hold(const Spot& at, float seconds);    // a finger
Gesture Swipe(const Spot& from, const Spot& to);

}
