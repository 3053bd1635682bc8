#pragma once

#include "Engine/Core/Screen.h"

#include <memory>
#include <string>

struct SDL_Window;

namespace Zelk::Engine {

/// The program's window. What the system tells it reaches the game through Input, Screen and Application, and they ask
/// it for what only it can do; the drawing is the only other user. Main thread, but for the calls of the thread that draws.
class Window {
public:
    Window(const std::string& title, int width, int height);    // throws NotSupported without a display
    ~Window();
    static Window* Current();    // null: there is none
    static void ShowFailure(const std::string& title, const std::string& text);    // in a box of the system's, until it is closed

    void Pump();                 // once a frame: what the system has told since
    void SetTitle(const std::string& title);

    // By the thread that draws.
    void MakeCurrent();          // GL; made by the first call; throws NotSupported
    void ReleaseContext();
    void SwapBuffers();          // waits as Screen::VerticalSync says
    void DrawableSize(int& width, int& height) const;    // in pixels

    // For Screen.
    void Resize(int width, int height, Screen::Mode mode);
    Screen::Mode Mode() const;
    Screen::Resolution Display() const;
    Screen::Resolution MainDisplay() const;
    std::vector<Screen::Resolution> Resolutions() const;
    std::string DisplayName() const;
    float Dpi() const;
    void ShowCursor(bool visible);
    void SetCursor(int width, int height, std::span<const uint8_t> rgba, int hotX, int hotY);
    void ResetCursor();
    void HoldPointer();    // until all its buttons are up: it moves on beyond the screen's edge, then is back where it was pressed

    // For Input and Application.
    bool TouchSupported() const;
    void StartTextInput(const Rect& at);
    void StopTextInput();
    std::string Clipboard() const;
    void SetClipboard(const std::string& text);
    static bool OpenAddress(const std::string& address);

    SDL_Window* Native() const;    // for SystemInput

private:
    struct State;
    std::unique_ptr<State> _state;
};

}
