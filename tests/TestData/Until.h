/*
 * Runs the engine's frames until a condition holds, for about twenty seconds at most.
 */
#pragma once

#include "Engine/Core/World.h"

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <thread>

namespace TestData {

/// Frames until something is so that other threads bring about.
inline void Until(const std::function<bool()>& condition, float frameSeconds = 0.01f)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition()) {
        // A failed assertion leaves this function but not the test that called it.
        ASSERT_LT(std::chrono::steady_clock::now(), end);
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        Zelk::Engine::World::Frame(frameSeconds);
    }
}

}
