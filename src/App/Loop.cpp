#include "App/Loop.h"

#include "App/FastClock.h"
#include "Base/Clock.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Window.h"
#include "Engine/Core/World.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <thread>

namespace Zelk::App {

using namespace Engine;

namespace {

std::atomic<int> told = 0;    // by a signal

void Hear(int signal)
{
    told = signal;
    if (signal != SIGHUP)    // a terminal that is closed sends it twice
        std::signal(signal, SIG_DFL);
}

/// The shortest frame: by the target rate, and by the display's where the drawing does not wait for it.
double ShortestFrame()
{
    double seconds = 0;
    if (const int target = Screen::TargetFrameRate(); target > 0)
        seconds = 1.0 / target;
    if (const int sync = Screen::VerticalSync(); sync > 0) {
        const int refresh = Screen::DisplaySize().Refresh;
        constexpr double Leeway = 0.9;    // a display that is waited for sets the pace itself
        seconds = std::max(seconds, Leeway * sync / (refresh > 0 ? refresh : 60));
    }
    return seconds;
}

/// The frames' own: nothing has moved on while the machine slept.
double Now() { return Base::Clock::Seconds() - Base::Clock::Slept(); }

void WaitForNextFrame(double last)
{
    constexpr double fastClockStep = 1.0 / 60;
    if (FastClock::Leads())
        FastClock::RealPace::Holds() ? FastClock::RealPace::Step(ShortestFrame()) : FastClock::Step(fastClockStep);
    else if (const double early = last + ShortestFrame() - Now(); early > 0)
        std::this_thread::sleep_for(std::chrono::duration<double>(early));
}

}

void RunFrames(Window* window, const std::function<void()>& afterEach)
{
    for (const int signal : {SIGINT, SIGTERM})
        std::signal(signal, &Hear);
    if (std::signal(SIGHUP, &Hear) == SIG_IGN)    // nohup: the game outlasts its terminal
        std::signal(SIGHUP, SIG_IGN);
    double last = Now();
    while (!Application::Quitting()) {
        WaitForNextFrame(last);
        const double now = Now();
        if (window)
            window->Pump();
        Engine::World::Frame(float(now - std::exchange(last, now)));
        if (afterEach)
            afterEach();
        if (told)
            Application::QuitNow(128 + told);
    }
}

}
