/*
 * Opens an SDL window and turns what SDL reports into calls of Input, Screen and Application. Pump
 * takes the waiting events through State::Take, which hands them on by kind; then it ends a held
 * pointer and, for a while after a Resize, looks at frame and size again. TakeSize records the
 * window's size and tells Screen the picture's, and Pixel uses both to turn window points into
 * picture pixels counted from the lower left. The GL context is apart from this: MakeCurrent makes
 * it when drawing begins.
 */
#include "Engine/Core/Window.h"

#include "Base/Log.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/LowMemory.h"
#include "Engine/Core/WindowSize.h"

#include <SDL.h>

#include <atomic>
#include <optional>

namespace Zelk::Engine {

namespace {

// Set once the constructor has its window, and cleared first by the destructor, so nobody gets a
// window that failed to open or is being taken down.
Window* current = nullptr;

// The order of the questions decides: digits by place, then the sign the layout gives the key,
// then the place again. On a French keyboard the key at the place of Q has the symbol 'a', 97, and
// is tried as Key(97); on a Russian one the symbol lies above 127, and the place decides. A key
// nobody knows is Key::None.
Key KeyOf(const SDL_Keysym& pressed)
{
    const auto within = [&](SDL_Scancode first, SDL_Scancode last) {
        return pressed.scancode >= first && pressed.scancode <= last;
    };
    // Counts on both enums running in the same order without gaps: the scancode of F3 is two after
    // F1, so the result is two after Key::F1.
    const auto from = [&](Key key, SDL_Scancode first) { return Key(int(key) + pressed.scancode - first); };

    // Digits by their place: on some keyboards their row writes other signs without Shift.
    if (within(SDL_SCANCODE_1, SDL_SCANCODE_9))
        return from(Key::D1, SDL_SCANCODE_1);
    // SDL's scancodes put 0 behind 9, so it isn't part of the run above.
    if (pressed.scancode == SDL_SCANCODE_0)
        return Key::D0;
    // SDL's symbols for arrows, function keys and the keypad are far above 127 and go on to the
    // questions by place. Return, Tab and Space are below it and stand in no table further down,
    // so they can be found only here.
    if (pressed.sym < 128 && !NameOf(Key(pressed.sym)).empty())
        return Key(pressed.sym);

    // Letters of other alphabets: by their place, too.
    if (within(SDL_SCANCODE_A, SDL_SCANCODE_Z))
        return from(Key::A, SDL_SCANCODE_A);
    if (within(SDL_SCANCODE_F1, SDL_SCANCODE_F12))
        return from(Key::F1, SDL_SCANCODE_F1);
    if (within(SDL_SCANCODE_F13, SDL_SCANCODE_F15))
        return from(Key::F13, SDL_SCANCODE_F13);
    if (within(SDL_SCANCODE_KP_1, SDL_SCANCODE_KP_9))
        return from(Key::Pad1, SDL_SCANCODE_KP_1);

    static const std::map<SDL_Scancode, Key> others{{SDL_SCANCODE_GRAVE, Key::BackQuote},
                                                    {SDL_SCANCODE_MINUS, Key::Minus},
                                                    {SDL_SCANCODE_EQUALS, Key::Equals},
                                                    {SDL_SCANCODE_LEFTBRACKET, Key::LeftBracket},
                                                    {SDL_SCANCODE_RIGHTBRACKET, Key::RightBracket},
                                                    {SDL_SCANCODE_BACKSLASH, Key::Backslash},
                                                    {SDL_SCANCODE_SEMICOLON, Key::Semicolon},
                                                    {SDL_SCANCODE_APOSTROPHE, Key::Quote},
                                                    {SDL_SCANCODE_COMMA, Key::Comma},
                                                    {SDL_SCANCODE_PERIOD, Key::Period},
                                                    {SDL_SCANCODE_SLASH, Key::Slash},
                                                    {SDL_SCANCODE_KP_0, Key::Pad0},
                                                    {SDL_SCANCODE_KP_PERIOD, Key::PadPeriod},
                                                    {SDL_SCANCODE_KP_DIVIDE, Key::PadDivide},
                                                    {SDL_SCANCODE_KP_MULTIPLY, Key::PadMultiply},
                                                    {SDL_SCANCODE_KP_MINUS, Key::PadMinus},
                                                    {SDL_SCANCODE_KP_PLUS, Key::PadPlus},
                                                    {SDL_SCANCODE_KP_ENTER, Key::PadEnter},
                                                    {SDL_SCANCODE_KP_EQUALS, Key::PadEquals},
                                                    {SDL_SCANCODE_UP, Key::Up},
                                                    {SDL_SCANCODE_DOWN, Key::Down},
                                                    {SDL_SCANCODE_RIGHT, Key::Right},
                                                    {SDL_SCANCODE_LEFT, Key::Left},
                                                    {SDL_SCANCODE_INSERT, Key::Insert},
                                                    {SDL_SCANCODE_HOME, Key::Home},
                                                    {SDL_SCANCODE_END, Key::End},
                                                    {SDL_SCANCODE_PAGEUP, Key::PageUp},
                                                    {SDL_SCANCODE_PAGEDOWN, Key::PageDown},
                                                    {SDL_SCANCODE_NUMLOCKCLEAR, Key::NumLock},
                                                    {SDL_SCANCODE_CAPSLOCK, Key::CapsLock},
                                                    {SDL_SCANCODE_SCROLLLOCK, Key::ScrollLock},
                                                    {SDL_SCANCODE_LSHIFT, Key::LeftShift},
                                                    {SDL_SCANCODE_RSHIFT, Key::RightShift},
                                                    {SDL_SCANCODE_LCTRL, Key::LeftControl},
                                                    {SDL_SCANCODE_RCTRL, Key::RightControl},
                                                    {SDL_SCANCODE_LALT, Key::LeftAlt},
                                                    {SDL_SCANCODE_RALT, Key::RightAlt},
                                                    {SDL_SCANCODE_LGUI, Key::LeftWindows},
                                                    {SDL_SCANCODE_RGUI, Key::RightWindows},
                                                    {SDL_SCANCODE_MODE, Key::AltGr},
                                                    {SDL_SCANCODE_PAUSE, Key::Pause},
                                                    {SDL_SCANCODE_PRINTSCREEN, Key::Print},
                                                    {SDL_SCANCODE_HELP, Key::Help},
                                                    {SDL_SCANCODE_APPLICATION, Key::Menu},
                                                    {SDL_SCANCODE_MENU, Key::Menu},
                                                    {SDL_SCANCODE_AC_BACK, Key::Escape}};    // of a phone
    const auto found = others.find(pressed.scancode);
    return found == others.end() ? Key::None : found->second;
}

// The unsigned difference stays right when the 32 bits of the tick counter run over: from
// 4294967290 to 10 it is 16 ms, thus 0.016. The ticks must not lie after now.
float SecondsSince(uint32_t ticks) { return float(SDL_GetTicks() - ticks) / 1000; }

Screen::Resolution Of(const SDL_DisplayMode& mode) { return {mode.w, mode.h, mode.refresh_rate}; }

Screen::Resolution DesktopOf(int display)    // all zeroes when there is none
{
    SDL_DisplayMode mode{};
    SDL_GetDesktopDisplayMode(display, &mode);
    return Of(mode);
}

}

/// What the system draws around a window.
struct WindowFrame {
    int Above = 0, Left = 0, Below = 0, Right = 0;

    static WindowFrame Of(SDL_Window* window)
    {
        WindowFrame frame;
        // SDL fills in zeroes when it can't tell, so an unknown frame equals none at all.
        SDL_GetWindowBordersSize(window, &frame.Above, &frame.Left, &frame.Below, &frame.Right);
        return frame;
    }
    bool operator==(const WindowFrame&) const = default;
};

struct Window::State {
    // What Place was asked for and what came of it. PlaceAgain needs the size as wished, before it
    // was cut to the room on the display, the frame to see that it has changed, and the position
    // to see whether the window was moved since.
    struct Placing {
        int Width, Height;
        WindowFrame Around;
        SDL_Point At{};
    };

    SDL_Window* Window = nullptr;
    SDL_GLContext Context = nullptr;
    SDL_Cursor* Cursor = nullptr;
    // In pixels of the window, even while the picture is smaller. Written by TakeSize and atomic
    // because the thread that draws reads them through DrawableSize.
    std::atomic<int> Width = 0, Height = 0;
    int PictureWidth = 0, PictureHeight = 0;    // of a full screen that shows a smaller picture, stretched; else 0
    bool IsRealSize = false;                    // the window system told it, whose points are pixels
    uint64_t UnsureUntil = 0;                   // the window system may still grant or refuse a size
    std::optional<Placing> Placed;              // the window, just now
    int Interval = -1;                          // of the buffer swaps; not set yet
    std::vector<SDL_FingerID> Fingers;          // a finger's number is its place; 0 where one has left
    SDL_Point PressedAt{};                      // the last press of a button
    std::optional<SDL_Point> HeldAt;            // where the pointer goes back to
    SDL_FPoint Beyond{};                        // where it would be if the screen had no edge

    void Place(int width, int height);
    void PlaceAgain();
    void TakeSize();
    Vec2 Pixel(float x, float y) const;    // from the window's points, counted from the upper left
    int FingerNumber(SDL_FingerID finger);
    void Take(const SDL_Event& event);
    void TakeWindow(const SDL_WindowEvent& event);
    void TakeMotion(const SDL_MouseMotionEvent& event);
    void LetGo();
    void TakeFinger(const SDL_TouchFingerEvent& event, TouchPhase phase);
};

Window::Window(const std::string& title, int width, int height) : _state(std::make_unique<State>())
{
    // The hints come before the library starts, since some are read only then. This one leaves
    // SIGINT and SIGTERM to the program, where SDL would make a quit event of them.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");    // a touch is no mouse here, nor the other way round
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // With this the button arrives as SDL_SCANCODE_AC_BACK, which KeyOf makes Key::Escape.
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");    // else it leaves the game
    // By default SDL asks X11 compositors to step aside for its windows.
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        throw Base::NotSupported(std::string("no display: ") + SDL_GetError());
    // If SDL_VIDEODRIVER is set, somebody has chosen the driver, and then even this one will do.
    if (SDL_GetCurrentVideoDriver() == std::string_view("offscreen") && !Application::Environment("SDL_VIDEODRIVER")) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);    // the last resort of the library: nobody would see the window
        throw Base::NotSupported("no display to open a window on");
    }

    // Pictures are drawn elsewhere and copied here, so the window itself needs neither depth nor samples.
    constexpr std::pair<SDL_GLattr, int> wanted[] = {{SDL_GL_CONTEXT_MAJOR_VERSION, 3},
                                                     {SDL_GL_CONTEXT_MINOR_VERSION, 3},
                                                     {SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE},
                                                     {SDL_GL_DEPTH_SIZE, 0},
                                                     {SDL_GL_STENCIL_SIZE, 0}};
    // Before the window is created, since SDL chooses its pixel format by these.
    for (const auto& [attribute, value] : wanted)
        SDL_GL_SetAttribute(attribute, value);
    _state->Window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                      SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!_state->Window) {
        // Copied before the library is shut down, which may change its error text. The destructor
        // doesn't run for a constructor that throws, so the video system has to be given back
        // here.
        const std::string why = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw Base::NotSupported("no window: " + why);
    }
    // On desktops SDL begins with text input switched on. Text shall come only between
    // StartTextInput and StopTextInput.
    SDL_StopTextInput();
    current = this;
    // Gives Screen a size before the first event has been pumped.
    _state->TakeSize();
}

Window::~Window()
{
    current = nullptr;
    // The context goes before its window, and the window before the video system. There is no
    // context if MakeCurrent was never called.
    if (_state->Context)
        SDL_GL_DeleteContext(_state->Context);
    SDL_FreeCursor(_state->Cursor);
    SDL_DestroyWindow(_state->Window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

Window* Window::Current() { return current; }

void Window::ShowFailure(const std::string& title, const std::string& text)
{
    // SDL can show this box without a parent window and even before it is initialised, so a
    // failure to open the window can be told this way too.
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}
SDL_Window* Window::Native() const { return _state->Window; }

void Window::SetTitle(const std::string& title) { SDL_SetWindowTitle(_state->Window, title.c_str()); }

// ---- what the system tells

void Window::Pump()
{
    for (SDL_Event event; SDL_PollEvent(&event);)
        _state->Take(event);
    // After the events, so that the last motion and the release still count at the place beyond
    // the edge, before the pointer jumps back. The hold lasts until the last button is up, not
    // just the one that began it.
    if (_state->HeldAt && SDL_GetMouseState(nullptr, nullptr) == 0)
        _state->LetGo();
    // Asked each frame instead of waiting for an event, since a refused size may bring none. The
    // frame comes first, because PlaceAgain may change the size that TakeSize then reads.
    if (SDL_GetTicks64() < _state->UnsureUntil) {
        _state->PlaceAgain();
        _state->TakeSize();
    }
}

void Window::State::Take(const SDL_Event& event)
{
    switch (event.type) {
    case SDL_QUIT: Application::Quit(); break;
    case SDL_APP_WILLENTERBACKGROUND: Application::Paused.RaiseGuarded("Paused", true); break;
    case SDL_APP_DIDENTERFOREGROUND: Application::Paused.RaiseGuarded("Paused", false); break;
    case SDL_APP_LOWMEMORY: Application::MemoryRunsLow.RaiseGuarded("MemoryRunsLow"); break;
    case SDL_WINDOWEVENT: TakeWindow(event.window); break;
    case SDL_KEYDOWN:
    case SDL_KEYUP: Input::PutKey(KeyOf(event.key.keysym), event.type == SDL_KEYDOWN); break;
    case SDL_TEXTINPUT: Input::PutText(event.text.text); break;
    case SDL_TEXTEDITING: Input::PutComposition(event.edit.text); break;
    case SDL_MOUSEMOTION: TakeMotion(event.motion); break;
    case SDL_MOUSEWHEEL:
        // A flipped wheel reports its values with the sign reversed, so it is turned back: -1.5
        // goes on as 1.5.
        Input::PutWheel(event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -event.wheel.preciseY : event.wheel.preciseY);
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        // SDL counts left 1, middle 2, right 3, while Input gets 0, 2 and 1. Other buttons, such
        // as those at the side, are passed on as -1.
        const int button = event.button.button == SDL_BUTTON_LEFT     ? 0
                           : event.button.button == SDL_BUTTON_RIGHT  ? 1
                           : event.button.button == SDL_BUTTON_MIDDLE ? 2
                                                                      : -1;
        // The place goes ahead of the button, so that the press counts where it happened. In
        // relative mode the event's place means nothing, and the one TakeMotion has summed up
        // stays.
        if (!SDL_GetRelativeMouseMode())
            Input::PutMouse(Pixel(float(event.button.x), float(event.button.y)));
        Input::PutButton(button, event.type == SDL_MOUSEBUTTONDOWN, SecondsSince(event.button.timestamp));
        // In window points, as the warp in LetGo needs them. HoldPointer takes a copy, so a second
        // press during a hold doesn't change where the pointer returns to.
        if (event.type == SDL_MOUSEBUTTONDOWN)
            PressedAt = {event.button.x, event.button.y};
        break;
    }
    case SDL_FINGERDOWN: TakeFinger(event.tfinger, TouchPhase::Began); break;
    case SDL_FINGERMOTION: TakeFinger(event.tfinger, TouchPhase::Moved); break;
    case SDL_FINGERUP: TakeFinger(event.tfinger, TouchPhase::Ended); break;
    }
}

void Window::State::TakeWindow(const SDL_WindowEvent& event)
{
    switch (event.event) {
    // SDL sends this one for changes by the program as well as by the user, unlike
    // SDL_WINDOWEVENT_RESIZED.
    case SDL_WINDOWEVENT_SIZE_CHANGED: TakeSize(); break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: Application::FocusChanged.RaiseGuarded("FocusChanged", true); break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        Input::Clear();    // their ends go to another window
        Application::FocusChanged.RaiseGuarded("FocusChanged", false);
        break;
    case SDL_WINDOWEVENT_LEAVE:
        if (!HeldAt && SDL_GetMouseState(nullptr, nullptr) == 0)    // a drag goes on outside
            Input::PutMouse(Input::Outside);
        break;
    }
}

/// At the edge the system tells no place any more, only how far the mouse went on.
void Window::State::TakeMotion(const SDL_MouseMotionEvent& event)
{
    // Beyond goes on from the last absolute place. In a window 1920 wide, a held pointer that
    // reaches x = 1919 switches to relative mode; two more moves of 10 then give 1939, and a drag
    // goes on though the screen has ended. Without a hold the mode is never switched on here.
    if (SDL_GetRelativeMouseMode()) {
        Beyond.x += float(event.xrel);
        Beyond.y += float(event.yrel);
    } else {
        Beyond = {float(event.x), float(event.y)};
        int width = 0, height = 0;
        SDL_GetWindowSize(Window, &width, &height);
        if (HeldAt && (event.x <= 0 || event.y <= 0 || event.x >= width - 1 || event.y >= height - 1))
            SDL_SetRelativeMouseMode(SDL_TRUE);
    }
    Input::PutMouse(Pixel(Beyond.x, Beyond.y));
}

void Window::State::LetGo()
{
    // Relative mode ends first: while it lasts, there is no visible pointer to put back.
    SDL_SetRelativeMouseMode(SDL_FALSE);
    if (SDL_GetKeyboardFocus() == Window)    // else the player has gone to another window, and the pointer with him
        SDL_WarpMouseInWindow(Window, HeldAt->x, HeldAt->y);
    HeldAt = {};
}

void Window::State::TakeFinger(const SDL_TouchFingerEvent& event, TouchPhase phase)
{
    // SDL gives a finger's place as shares counted from the top, Input wants pixels from the
    // bottom: y = 0.25 on a picture 1000 high becomes 750.
    const int finger = FingerNumber(event.fingerId);
    Input::PutTouch(finger, phase, {event.x * float(Screen::Width()), (1 - event.y) * float(Screen::Height())},
                    SecondsSince(event.timestamp));
    // Freed only after the end has been passed on, so that Began, Moved and Ended of a touch carry
    // the same number.
    if (phase == TouchPhase::Ended)
        Fingers[finger] = 0;
}

int Window::State::FingerNumber(SDL_FingerID finger)
{
    finger++;    // the system may begin with 0
    // First the finger itself, then the first free place; the other way round, a known finger
    // could get a second number. Ids 4 and 7 are kept as {5, 8} and numbered 0 and 1. When the
    // first leaves, {0, 8} remains, and a new finger gets number 0 again, while the other keeps
    // its 1.
    for (const SDL_FingerID wanted : {finger, SDL_FingerID(0)})
        if (const auto place = std::find(Fingers.begin(), Fingers.end(), wanted); place != Fingers.end()) {
            *place = finger;
            return int(place - Fingers.begin());
        }
    Fingers.push_back(finger);
    return int(Fingers.size()) - 1;
}

void Window::State::TakeSize()
{
    int width = 0, height = 0;
    IsRealSize = RealSize(Window, width, height);
    // Otherwise SDL's own idea of the size in pixels, which on dense displays is larger than the
    // size in points.
    if (!IsRealSize)
        SDL_GL_GetDrawableSize(Window, &width, &height);
    Width = width;
    Height = height;
    // A picture of 1280 x 720 in a window of 1920 x 1080 makes the Screen 1280 x 720. The picture
    // never gets larger than the window; each side is cut by itself. A window of size 0 is passed
    // on as it is.
    if (PictureWidth > 0 && width > 0 && height > 0)
        Screen::PutSize(std::min(PictureWidth, width), std::min(PictureHeight, height));
    else
        Screen::PutSize(width, height);
}

Vec2 Window::State::Pixel(float x, float y) const
{
    int width = 1, height = 1;
    // The events' points must be divided by a size in the same unit: pixels if the window system
    // told the size, else SDL's points. At least 1, so that an empty window divides by no zero.
    if (IsRealSize)
        width = std::max<int>(Width, 1), height = std::max<int>(Height, 1);
    else
        SDL_GetWindowSize(Window, &width, &height);
    // With a window of 1920 x 1080 and a picture of 1280 x 720, the point (960, 1079) becomes
    // (640, 0): the lowest row of the window is row 0 of the picture.
    return {x * float(Screen::Width()) / float(width), (float(height) - 1 - y) * float(Screen::Height()) / float(height)};
}

// ---- drawing

void Window::MakeCurrent()
{
    // Made on the thread that draws and then kept, so a later call only binds it again.
    if (!_state->Context)
        _state->Context = SDL_GL_CreateContext(_state->Window);
    if (!_state->Context)
        throw Base::NotSupported(std::string("the graphics driver lacks OpenGL 3.3: ") + SDL_GetError());
    if (SDL_GL_MakeCurrent(_state->Window, _state->Context) != 0)
        throw Base::NotSupported(std::string("no GL in the window: ") + SDL_GetError());
}

// A context can be current on one thread at a time, so it must be released here before another
// thread may take it.
void Window::ReleaseContext() { SDL_GL_MakeCurrent(_state->Window, nullptr); }

void Window::SwapBuffers()
{
    // Sets the interval only when it has changed. The wanted value is remembered even if the
    // driver refuses it, so it isn't asked again each frame.
    if (const int wanted = Screen::VerticalSync(); std::exchange(_state->Interval, wanted) != wanted)
        SDL_GL_SetSwapInterval(wanted);
    SDL_GL_SwapWindow(_state->Window);
}

void Window::DrawableSize(int& width, int& height) const
{
    width = _state->Width;
    height = _state->Height;
}

// ---- the display

namespace {

/// In the middle of its display, and no larger than what that has room for beside its title: a player who has chosen the
/// display's own size would else miss the lowest part of the picture.
void PlaceOnDisplay(SDL_Window* window, int width, int height, const WindowFrame& around)
{
    SDL_Rect room{};
    // Without a known room the window just gets its size and stays where it is.
    if (SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(window), &room) != 0 || room.w < 1 || room.h < 1)
        return SDL_SetWindowSize(window, width, height);
    // The size is that of the content, and the frame comes on top. In a room of 1920 x 1040 with a
    // title 30 high, a wished 1920 x 1080 becomes 1920 x 1010 at y = 30, while 1280 x 720 stays
    // and goes to y = 30 + (1040 - 30 - 720) / 2 = 175.
    width = std::min(width, room.w - around.Left - around.Right);
    height = std::min(height, room.h - around.Above - around.Below);
    SDL_SetWindowSize(window, width, height);
    SDL_SetWindowPosition(window, room.x + around.Left + (room.w - around.Left - width - around.Right) / 2,
                          room.y + around.Above + (room.h - around.Above - height - around.Below) / 2);
}

}

void Window::State::Place(int width, int height)
{
    Placed = {width, height, WindowFrame::Of(Window)};
    PlaceOnDisplay(Window, width, height, Placed->Around);
    // Read back instead of computed, since PlaceAgain compares it with what SDL reports later.
    SDL_GetWindowPosition(Window, &Placed->At.x, &Placed->At.y);
}

/// After a full screen the system gives the frame back only later.
void Window::State::PlaceAgain()
{
    const WindowFrame frame = Placed ? WindowFrame::Of(Window) : WindowFrame();
    if (!Placed || frame == Placed->Around)
        return;
    // Emptied here, so that one Resize is corrected at most once, and a window the player has
    // moved is left alone from then on.
    const Placing before = *std::exchange(Placed, {});
    SDL_Point at{};
    SDL_GetWindowPosition(Window, &at.x, &at.y);
    // With a title 30 high and no other border, a shift down by 30 still counts as the frame's
    // doing, one by 31 as the player's.
    const bool isMoved =    // by the player; the frame itself pushes it by no more than its own width
        std::abs(at.x - before.At.x) > frame.Left + frame.Right || std::abs(at.y - before.At.y) > frame.Above + frame.Below;
    if (!isMoved)
        PlaceOnDisplay(Window, before.Width, before.Height, frame);
}

void Window::Resize(int width, int height, Screen::Mode mode)
{
    SDL_Window* const window = _state->Window;
    // Otherwise PlaceAgain could bring the size of an earlier windowed mode into a full screen.
    _state->Placed.reset();
    if (mode == Screen::Mode::Exclusive) {
        SDL_DisplayMode wanted{}, closest{};
        wanted.w = width;
        wanted.h = height;
        // SDL looks for a mode at least as large as the wanted one. If there is none, the mode set
        // before stays. It has to be set ahead of SDL_SetWindowFullscreen, which switches to it.
        if (SDL_GetClosestDisplayMode(SDL_GetWindowDisplayIndex(window), &wanted, &closest))
            SDL_SetWindowDisplayMode(window, &closest);
    }
    const bool borderless = mode == Screen::Mode::Borderless;
    // Only Borderless stretches a smaller picture; the other modes must reset this, or TakeSize
    // below would go on cutting the Screen to the old size.
    _state->PictureWidth = borderless ? width : 0;
    _state->PictureHeight = borderless ? height : 0;
    // Indexed by the mode's number, so it must follow the order of Screen::Mode. Both zeroes leave
    // the full screen.
    const uint32_t flags[] = {SDL_WINDOW_FULLSCREEN, SDL_WINDOW_FULLSCREEN_DESKTOP, 0, 0};
    SDL_SetWindowFullscreen(window, flags[int(mode)]);
    if (mode == Screen::Mode::Maximised)
        SDL_MaximizeWindow(window);
    if (mode == Screen::Mode::Windowed) {
        // Out of the maximised state first, so that Place measures and sizes an ordinary window.
        SDL_RestoreWindow(window);
        _state->Place(width, height);
    }
    constexpr uint64_t msToMakeUpItsMind = 2000;
    _state->UnsureUntil = SDL_GetTicks64() + msToMakeUpItsMind;
    _state->TakeSize();
}

Screen::Mode Window::Mode() const
{
    const uint32_t flags = SDL_GetWindowFlags(_state->Window);
    // SDL_WINDOW_FULLSCREEN_DESKTOP contains the bit of SDL_WINDOW_FULLSCREEN, so it is compared
    // as a whole and asked first. Otherwise a borderless window would pass for an exclusive one.
    if ((flags & SDL_WINDOW_FULLSCREEN_DESKTOP) == SDL_WINDOW_FULLSCREEN_DESKTOP)
        return Screen::Mode::Borderless;
    if (flags & SDL_WINDOW_FULLSCREEN)
        return Screen::Mode::Exclusive;
    return flags & SDL_WINDOW_MAXIMIZED ? Screen::Mode::Maximised : Screen::Mode::Windowed;
}

Screen::Resolution Window::Display() const { return DesktopOf(SDL_GetWindowDisplayIndex(_state->Window)); }
Screen::Resolution Window::MainDisplay() const { return DesktopOf(0); }

std::vector<Screen::Resolution> Window::Resolutions() const
{
    const int display = SDL_GetWindowDisplayIndex(_state->Window);
    std::vector<Screen::Resolution> all;
    // Walked from the end, so the result begins with the smallest. SDL's negative count for an
    // error ends the loop at once and leaves the list empty.
    for (int i = SDL_GetNumDisplayModes(display); i-- > 0;) {    // the largest comes first
        SDL_DisplayMode mode{};
        // SDL lists modes apart that differ just in their pixel format, which Of drops. One that
        // equals the entry before it is left out.
        if (SDL_GetDisplayMode(display, i, &mode) == 0 && (all.empty() || all.back() != Of(mode)))
            all.push_back(Of(mode));
    }
    return all;
}

std::string Window::DisplayName() const
{
    const char* name = SDL_GetDisplayName(SDL_GetWindowDisplayIndex(_state->Window));
    return name ? name : "";
}

float Window::Dpi() const
{
    float dpi = 0;
    // The diagonal density, the first of the three SDL offers; 0 if it is unknown.
    return SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(_state->Window), &dpi, nullptr, nullptr) == 0 ? dpi : 0;
}

// ---- the cursor

void Window::ShowCursor(bool visible) { SDL_ShowCursor(visible ? SDL_ENABLE : SDL_DISABLE); }

void Window::HoldPointer()
{
    // From now on TakeMotion may follow the mouse past the edge, until Pump finds no button down
    // and calls LetGo.
    if (!_state->HeldAt && SDL_GetMouseState(nullptr, nullptr) != 0)    // else a test holds the button, not a hand
        _state->HeldAt = _state->PressedAt;
}

void Window::SetCursor(int width, int height, std::span<const uint8_t> rgba, int hotX, int hotY)
{
    SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
    if (!picture)
        return;
    const size_t row = size_t(width) * 4;
    // The pixels come with the lowest row first, and SDL wants the top one first: with a height of
    // 32, row 0 is filled from row 31. Rows of the surface lie pitch bytes apart, which may be
    // more than four per pixel. The span must hold width * height * 4 bytes.
    for (int y = 0; y < height; y++)
        std::copy_n(&rgba[(height - 1 - y) * row], row, static_cast<uint8_t*>(picture->pixels) + y * picture->pitch);
    SDL_Cursor* cursor = SDL_CreateColorCursor(picture, hotX, hotY);
    SDL_FreeSurface(picture);
    // The former cursor then stays in use.
    if (!cursor)
        return;
    // The new cursor is set before the old one is freed, since SDL falls back to its default when
    // the one in use is freed.
    SDL_SetCursor(cursor);
    SDL_FreeCursor(std::exchange(_state->Cursor, cursor));
}

void Window::ResetCursor()
{
    // The default cursor belongs to SDL and is never kept in State::Cursor, which holds just those
    // made by SetCursor.
    SDL_SetCursor(SDL_GetDefaultCursor());
    SDL_FreeCursor(std::exchange(_state->Cursor, nullptr));
}

// ---- text and the rest of the desktop

bool Window::TouchSupported() const { return SDL_GetNumTouchDevices() > 0; }

void Window::StartTextInput(const Rect& at)
{
    int width = 1, height = 1;
    SDL_GetWindowSize(_state->Window, &width, &height);
    const float x = float(width) / float(Screen::Width()), y = float(height) / float(Screen::Height());
    // From picture pixels, counted from below, to window points, counted from above. With a window
    // of 800 x 600 and a picture of 1600 x 1200, an X of 200 and a top of 1000 give the place
    // (100, 600 - 500 = 100).
    const SDL_Rect place{int(at.X * x), int(float(height) - at.Top() * y), int(at.Width * x), int(at.Height * y)};
    SDL_SetTextInputRect(&place);
    // While input is active, another call merely moves the place, which tells the system where to
    // show its own input windows.
    if (!SDL_IsTextInputActive())
        SDL_StartTextInput();
}

void Window::StopTextInput() { SDL_StopTextInput(); }

std::string Window::Clipboard() const
{
    // SDL hands over memory that must go back through SDL_free, which happens after the text has
    // been copied into the result.
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void Window::SetClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

// True says that the system took the address, not that a page has opened.
bool Window::OpenAddress(const std::string& address) { return SDL_OpenURL(address.c_str()) == 0; }

}
