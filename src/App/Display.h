#pragma once

#include <memory>

namespace Zelk::Engine {
class Window;
}

namespace Zelk::App {

/// Without a window the program draws off-screen, or not at all, as the command line says. `mayHideItself`: it draws off-screen
/// where there is no display.
std::unique_ptr<Engine::Window> OpenDisplay(bool mayHideItself);

/// What the command line wants of the window, whatever the player's settings say.
void TakeScreenSwitches();

}
