#pragma once

#include <string>
#include <vector>

namespace Zelk::App {

/// What the self-tests want of the program that plays them, and of its server. They are a library of their own beside the
/// program, which the game knows nothing of: it is loaded when the arguments may be meant for it.
struct SelfTestRun {
    bool IsAsked = false;       // the arguments start one
    bool TellsByLog = false;    // or something that only measures. Either needs no display.
    bool WantsFastClock = false;
    bool IsLeftAlone = false;    // without the company that a test server keeps
    bool NeedsNoServer = false;

    static SelfTestRun Of(const std::vector<std::string>& arguments);
    static inline SelfTestRun (*Tell)(const std::vector<std::string>& arguments) = nullptr;    // the library sets it
};

}
