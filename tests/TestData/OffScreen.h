#pragma once

#include "Engine/Render/Graphics.h"

#include <cstdlib>

namespace TestData {

/// Real pixels without a display, for as long as this lives: a member of the test suite, since opening takes a while.
struct OffScreen {
    OffScreen()
    {
        setenv("LP_NUM_THREADS", "1", 0);    // tests run side by side
        Zelk::Engine::Graphics::Open(Zelk::Engine::Graphics::Kind::OffScreen);
    }
    OffScreen(const OffScreen&) = delete;
    ~OffScreen() { Zelk::Engine::Graphics::Close(); }
};

}
