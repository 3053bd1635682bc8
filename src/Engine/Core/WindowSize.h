#pragma once

struct SDL_Window;

namespace Zelk::Engine {

/// Asks the window system itself, in pixels: the library believes in a size that was asked for and refused. False where it can't
/// be asked.
bool RealSize(SDL_Window* window, int& width, int& height);

}
