#pragma once

#include "Engine/Core/Math.h"

namespace Zelk::Game {

/// What texts in the world turn to, and keep their size for: the main camera, as it is in this frame.
struct MainView {
    static constexpr float Nearest = 0.1f;

    Engine::Vec3 Eye, Forward;
    Engine::Quat Turn;
    float Spread = 1;    // of what it sees, one unit away: height
    float Pixels = 0;    // height of its picture

    static const MainView* Now();    // null without a main camera
    float HeightAt(const Engine::Vec3& place) const { return Spread * std::max(Dot(place - Eye, Forward), Nearest); }
};

}
