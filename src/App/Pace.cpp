/*
 * Sleeps between frames so that they come no closer than Screen's settings allow, and tells how
 * much time really passed by Base::Clock.
 */
#include "App/Pace.h"

#include "Base/Clock.h"
#include "Engine/Core/Screen.h"

#include <chrono>
#include <thread>

namespace Zelk::App {

using namespace Engine;

namespace {

double LeastSeconds()
{
    double least = 0;
    if (const int target = Screen::TargetFrameRate(); target > 0)
        least = 1.0 / target;
    if (const int sync = Screen::VerticalSync(); sync > 0) {
        const int refresh = Screen::DisplaySize().Refresh;
        constexpr double Leeway = 0.9;    // a display that is waited for sets the pace itself
        // The longer one wins: a target of 30 gives 33.3 ms, sync at 60 Hz only 15. With neither
        // set, nothing waits.
        least = std::max(least, Leeway * sync / (refresh > 0 ? refresh : 60));
    }
    return least;
}

}

float Pace::Next()
{
    double now = Base::Clock::Seconds();
    // The first call has no frame before it, so it waits one full interval from now.
    if (_last < 0)
        _last = now;
    if (const double wait = _last + LeastSeconds() - now; wait > 0) {
        std::this_thread::sleep_for(std::chrono::duration<double>(wait));
        now = Base::Clock::Seconds();
    }
    return float(now - std::exchange(_last, now));
}

}
