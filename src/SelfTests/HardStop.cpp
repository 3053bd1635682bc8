/*
 * Ends the process from a detached thread, which needs nothing from a stuck main thread; _Exit
 * runs no destructors or exit handlers that could hang too.
 */
#include "SelfTests/HardStop.h"

#include "Base/Log.h"

#include <chrono>
#include <cstdlib>
#include <thread>

void Zelk::SelfTests::HardStop::After(double seconds)
{
    std::thread([seconds] {
        std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
        Base::Log::Error("the program hangs: it is ended");
        std::_Exit(1);
    }).detach();
}
