#pragma once

#include "Engine/Core/InOrder.h"

namespace Zelk::Engine {

enum class Wave { Earliest, BeforeFirstScene, AfterFirstScene };

/// A function that runs at start, registered by one line in its own source:
/// `static const StartHook hook("ZelkAudio", Wave::AfterFirstScene, [] { ... });`
/// Each runs in its own guard. One that needs another of its wave names it: `{.After = "ZelkIcerik"}`, behind the function. The
/// others come by name.
class StartHook {
public:
    StartHook(const char* name, Wave wave, void (*run)(), Neighbours others = {});
    static void Run(Wave wave);
};

}
