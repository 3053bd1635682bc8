#pragma once

namespace Zelk::Engine {

enum class Wave { Earliest, BeforeFirstScene, AfterFirstScene };

/// A function that runs at start, registered by one line in its own source:
/// `static const StartHook hook("ZelkAudio", Wave::AfterFirstScene, [] { ... });`
/// The hooks of a wave run in name order, each in its own guard.
class StartHook {
public:
    StartHook(const char* name, Wave wave, void (*run)());
    static void Run(Wave wave);
};

}
