#pragma once

#include "Engine/Core/World.h"

namespace TestData {

/// An empty world for the length of a test. Make it the first base or member of a fixture.
struct CleanWorld {
    CleanWorld() { Zelk::Engine::World::Reset(); }
    CleanWorld(const CleanWorld&) = delete;
    ~CleanWorld() { Zelk::Engine::World::Reset(); }
};

}
