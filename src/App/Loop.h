#pragma once

#include <functional>

namespace Zelk::Engine {
class Window;
}

namespace Zelk::App {

/// Frames until the program quits, as far apart as Screen says. Without a window: off-screen. A first signal to end quits
/// in good order, a second one at once.
void RunFrames(Engine::Window* window, const std::function<void()>& afterEach = {});

}
