/*
 * Plays a user's input to a window: keys, buttons and pointer through the X server, text through
 * SDL's own queue. On X11 the constructor sets _display only when the window and the libraries
 * allow it; Exists() tells so and has to be asked before the methods that use the display
 * unchecked. Type needs no display. Without X11 the others do nothing and return false where they
 * return anything.
 */
#include "Engine/Core/SystemInput.h"

#include <SDL.h>
#include <SDL_syswm.h>

namespace Zelk::Engine {

#ifdef SDL_VIDEO_DRIVER_X11

namespace {

template <typename Function>
Function* Find(const char* library, const char* name)
{
    void* const loaded = SDL_LoadObject(library);
    // Never unloaded, since the pointers found stay in use. Null when the library or the function
    // is missing.
    return loaded ? reinterpret_cast<Function*>(SDL_LoadFunction(loaded, name)) : nullptr;
}

/// Looked up when they are needed: the game starts without these libraries too.
struct Calls {
    static constexpr const char *Core = "libX11.so.6", *Test = "libXtst.so.6";
    using Press = int(Display*, unsigned, int, unsigned long);
    using Move = int(Display*, int, int, unsigned long);

    decltype(XSync)* Sync = Find<decltype(XSync)>(Core, "XSync");
    decltype(XGetInputFocus)* GetFocus = Find<decltype(XGetInputFocus)>(Core, "XGetInputFocus");
    decltype(XKeysymToKeycode)* CodeOf = Find<decltype(XKeysymToKeycode)>(Core, "XKeysymToKeycode");
    decltype(XWarpPointer)* Warp = Find<decltype(XWarpPointer)>(Core, "XWarpPointer");
    Press* Key = Find<Press>(Test, "XTestFakeKeyEvent");
    Press* Button = Find<Press>(Test, "XTestFakeButtonEvent");
    Move* MoveBy = Find<Move>(Test, "XTestFakeRelativeMotionEvent");
};

const Calls& X()
{
    static const Calls calls;
    return calls;
}

Display* Of(void* display) { return static_cast<Display*>(display); }

}

SystemInput::SystemInput(SDL_Window* window) : _window(window)
{
    SDL_SysWMinfo info;
    // SDL compares the version with its own before it fills the struct, so it has to be set before
    // the call.
    SDL_VERSION(&info.version);
    if (window && SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11 && X().Sync && X().Key) {
        _display = info.info.x11.display;
        _id = info.info.x11.window;
    }
}

void SystemInput::Focus()
{
    SDL_RaiseWindow(_window);
    SDL_SetWindowInputFocus(_window);    // there may be no window manager
    // Called for its sync and pump; the result is of no use here.
    Delivered(true);
}

bool SystemInput::HasFocus() const
{
    ::Window focus = 0;
    int revert = 0;
    X().GetFocus(Of(_display), &focus, &revert);
    return focus == _id;
}

bool SystemInput::Key(uint32_t keySymbol, bool down)
{
    // 0 means that no key of the current layout has this symbol: nothing is sent.
    const KeyCode code = X().CodeOf(Of(_display), keySymbol);
    return code != 0 && Delivered(X().Key(Of(_display), code, down, CurrentTime));
}

// The last argument is a delay for XTest: CurrentTime is 0, so at once.
bool SystemInput::Button(unsigned number, bool down) { return Delivered(X().Button(Of(_display), number, down, CurrentTime)); }
bool SystemInput::MoveBy(int dx, int dy) { return Delivered(X().MoveBy(Of(_display), dx, dy, CurrentTime)); }

bool SystemInput::MoveTo(float x, float y)
{
    int width = 0, height = 0;
    SDL_GetWindowSize(_window, &width, &height);
    // x and y are parts of the window's size, from its upper left corner: 0.5 of a width of 1280
    // gives 640.
    return Delivered(X().Warp(Of(_display), None, _id, 0, 0, 0, 0, int(x * float(width)), int(y * float(height))));
}

bool SystemInput::Delivered(int sent)
{
    // Waits until the server has handled the request, so that the pump can already find its
    // events; False keeps those in the queue.
    X().Sync(Of(_display), False);
    SDL_PumpEvents();    // in front of text that follows
    return sent != 0;
}

#else

SystemInput::SystemInput(SDL_Window* window) : _window(window) {}
void SystemInput::Focus() {}
bool SystemInput::HasFocus() const { return false; }
bool SystemInput::Key(uint32_t, bool) { return false; }
bool SystemInput::Button(unsigned, bool) { return false; }
bool SystemInput::MoveBy(int, int) { return false; }
bool SystemInput::MoveTo(float, float) { return false; }

#endif

bool SystemInput::Exists() const { return _display; }

/// X11 has no event for a character: a key would have to be redefined, for every program on the display.
bool SystemInput::Type(const std::string& text)
{
    // False for bytes that continue a UTF-8 character: é is C3 A9, and A9 & C0 is 80, so both
    // bytes go in one event.
    const auto begins = [](char byte) { return (uint8_t(byte) & 0xC0) != 0x80; };
    for (auto first = text.begin(); first != text.end();) {
        const auto next = std::find_if(first + 1, text.end(), begins);
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        // The event was zeroed, so the byte kept free ends the text.
        std::string(first, next).copy(event.text.text, sizeof event.text.text - 1);
        // Anything but 1 means refused or filtered out; the characters before it stay in the
        // queue.
        if (SDL_PushEvent(&event) != 1)
            return false;
        first = next;
    }
    return true;
}

}
