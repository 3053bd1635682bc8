/*
 * Answers questions about the screen and passes requests on to the current window; without one,
 * the values kept here stand in. Set asks a window to resize but leaves width, height and safeArea
 * alone: these change through PutSize, which the window calls. So Width() may still give the old
 * size right after Set().
 */
#include "Engine/Core/Screen.h"

#include "Engine/Core/Application.h"
#include "Engine/Core/Window.h"

#include <atomic>

namespace Zelk::Engine::Screen {

namespace {

int width = 1280, height = 720;
Rect safeArea{0, 0, 1280, 720};
Mode mode = Mode::Windowed;    // as asked for, where there is no window
// Atomic, unlike its neighbours: other threads may read and set it.
std::atomic<int> verticalSync = 1;
int targetFrameRate = -1;
bool cursorVisible = true;

}

int Width() { return width; }
int Height() { return height; }
Rect SafeArea() { return safeArea; }

void PutSize(int newWidth, int newHeight, Rect safe)
{
    width = newWidth;
    height = newHeight;
    // An empty rect means that none was told: the whole picture counts.
    safeArea = safe == Rect() ? Rect{0, 0, float(width), float(height)} : safe;
}

void Set(int newWidth, int newHeight, Mode newMode)
{
    if (newWidth <= 0 || newHeight <= 0)
        return;
    if (Window* window = Window::Current()) {
        window->Resize(newWidth, newHeight, newMode);
        return;
    }
    mode = newMode;
    PutSize(newWidth, newHeight);
}

float Dpi()
{
    constexpr float ofMonitors = 96;
    const float told = Window::Current() ? Window::Current()->Dpi() : 0;
    return told > 0 || Application::IsMobile() ? told : ofMonitors;
}
Mode CurrentMode() { return Window::Current() ? Window::Current()->Mode() : mode; }
Resolution Current() { return {width, height, DisplaySize().Refresh}; }
Resolution DisplaySize() { return Window::Current() ? Window::Current()->Display() : Resolution{width, height, 60}; }
Resolution MainDisplaySize() { return Window::Current() ? Window::Current()->MainDisplay() : DisplaySize(); }
std::string DisplayName() { return Window::Current() ? Window::Current()->DisplayName() : ""; }

std::vector<Resolution> Resolutions()
{
    return Window::Current() ? Window::Current()->Resolutions() : std::vector<Resolution>{DisplaySize()};
}

int VerticalSync() { return verticalSync; }
void SetVerticalSync(int frames) { verticalSync = std::max(frames, 0); }
int TargetFrameRate() { return targetFrameRate; }
// 0 and below all become -1, the one value for no limit.
void SetTargetFrameRate(int framesPerSecond) { targetFrameRate = framesPerSecond > 0 ? framesPerSecond : -1; }

bool CursorVisible() { return cursorVisible; }

void SetCursorVisible(bool visible)
{
    cursorVisible = visible;
    if (Window* window = Window::Current())
        window->ShowCursor(visible);
}

void HoldPointer()
{
    if (Window* window = Window::Current())
        window->HoldPointer();
}

void SetCursor(int cursorWidth, int cursorHeight, std::span<const uint8_t> rgba, int hotX, int hotY)
{
    // Dividing avoids a product that could overflow, and the sizes are checked first against a
    // division by zero. For 32 x 32, 4096 bytes give 4096 / 4 / 32 = 32 rows and pass; 4095 give
    // 31 and throw, with or without a window.
    if (cursorWidth <= 0 || cursorHeight <= 0 || rgba.size() / 4 / size_t(cursorWidth) < size_t(cursorHeight))
        throw Base::ArgumentError("the cursor's picture is smaller than its size");
    if (Window* window = Window::Current())
        window->SetCursor(cursorWidth, cursorHeight, rgba, hotX, hotY);
}

void ResetCursor()
{
    if (Window* window = Window::Current())
        window->ResetCursor();
}

}
