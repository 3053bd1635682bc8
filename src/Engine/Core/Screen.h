#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

/// The window, or the phone's screen. Sizes are pixels, the origin is the lower left corner.
namespace Zelk::Engine::Screen {

enum class Mode { Exclusive, Borderless, Maximised, Windowed };
struct Resolution {
    int Width = 0, Height = 0, Refresh = 0;
    bool operator==(const Resolution&) const = default;
};

int Width();
int Height();
float Dpi();                                   // a phone that doesn't tell gives 0, a desktop 96
Rect SafeArea();                               // without notches
void Set(int width, int height, Mode mode);    // a request; the system may have its own mind. Borderless: of the picture
Mode CurrentMode();
Resolution Current();
std::vector<Resolution> Resolutions();
std::string DisplayName();
Resolution DisplaySize();    // of the display that the window is on
Resolution MainDisplaySize();

int VerticalSync();
void SetVerticalSync(int frames);
int TargetFrameRate();    // -1: as fast as it goes
void SetTargetFrameRate(int framesPerSecond);

bool CursorVisible();
void SetCursorVisible(bool visible);
void HoldPointer();    // for a drag that no edge ends: once the buttons are up, the pointer is back where it was pressed
void SetCursor(int width, int height, std::span<const uint8_t> rgba, int hotX,
               int hotY);    // rows from the bottom; the hot spot from the upper left
void ResetCursor();

void PutSize(int width, int height, Rect safeArea = {});    // by the window; without one: tests and off-screen runs

}
