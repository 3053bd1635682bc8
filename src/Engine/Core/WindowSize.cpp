/*
 * Asks the X server for a window's true size and answers false for other window systems or when
 * the question fails.
 */
#include "Engine/Core/WindowSize.h"

#include <SDL.h>
#include <SDL_syswm.h>

bool Zelk::Engine::RealSize([[maybe_unused]] SDL_Window* window, [[maybe_unused]] int& width, [[maybe_unused]] int& height)
{
#ifdef SDL_VIDEO_DRIVER_X11
    SDL_SysWMinfo info;
    // SDL checks this version before it fills in the struct, so it must be set first.
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11)
        return false;
    // Looked up once, at run time, so this call needs no linking against libX11.
    static const auto ask = reinterpret_cast<decltype(&XGetWindowAttributes)>(
        SDL_LoadFunction(SDL_LoadObject("libX11.so.6"), "XGetWindowAttributes"));
    XWindowAttributes real;
    if (!ask || !ask(info.info.x11.display, info.info.x11.window, &real))
        return false;
    width = real.width;
    height = real.height;
    return true;
#else
    return false;
#endif
}
