#pragma once

#include "Engine/Core/Routine.h"

#include <functional>
#include <string>
#include <string_view>

namespace Zelk::Engine {

/// The frame: named phases, each with named steps that run in order. Code may insert its own before any of them.
/// Main thread only.
class World {
public:
    /// Input, Ui events, Starts, Updates, Routines, Animation, LateUpdates, Layout, Cameras, EndOfFrame, Destruction.
    static void Frame(float realDelta);
    static void InsertBefore(std::string_view step, std::string name, std::function<void()> run);    // throws MissingKey
    static void Remove(std::string_view name);

    static const Clock& Now();
    static void Reset();    // for tests: no scenes, no steps of others, the clock at its start
};

}
