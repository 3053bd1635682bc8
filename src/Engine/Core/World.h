#pragma once

#include "Engine/Core/InOrder.h"
#include "Engine/Core/RunningRoutine.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {

/// The frame: named steps, one after the other. Main thread only.
class World {
public:
    /// Input, Ui events, Starts, DebugDraws, Updates, Routines, Animation, LateUpdates, Layout, Cameras, EndOfFrame,
    /// Destruction, and Rest, which does nothing: behind it the program waits for the next frame.
    static void Frame(float realDelta);

    static void InsertBefore(std::string_view step, std::string name, std::function<void()> run);    // throws MissingKey
    static void Remove(std::string_view name);
    static std::vector<std::string> Steps();    // in their order

    static Ref<RunningRoutine> Run(Routine routine);    // of no component: until it ends
    static const Clock& Now();
    static void Reset();    // for tests: no scenes, no inserted steps, no input, the clock at its start
};

/// A step that a system adds to every frame, registered by one line in its own source. The steps of a place are a chain: each
/// but the first names the one that it follows. What the game puts between two steps of the engine names both.
///
///     static const FrameStep step("Layout", "Particles", {.After = "Canvases"}, &MoveAll);
class FrameStep {
public:
    FrameStep(const char* place, const char* name, Neighbours others, void (*run)());    // place: Ui events, Animation, Layout, Cameras
};

}
