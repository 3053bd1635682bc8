#pragma once

#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <optional>

/// What makes the interface fit phones: it keeps clear of notches, and what is touched is large enough for a finger.
namespace Zelk::UI::ZelkW5Mobil {

using Engine::Rect;

constexpr float TouchRef = 88;        // pixels of a screen 1080 high that a finger needs
constexpr float PageShare = 0.97f;    // of the safe area, for a panel
constexpr float TextMul = 1.13f;
constexpr float PassEvery = 1;
constexpr const char* PadName = "W5DokunmaAlani";

bool On();
float Text(float size);
float Legible(float size);    // of letters in a window that shrinks to a phone's screen
float Grown(float size);      // to what small letters grow on phones where their place allows: the larger size of SetAutoSize

// What no notch covers. `-zelkGuvenliAlan LEFT,RIGHT,TOP,BOTTOM` plays a phone, with the pixels of `-zelkW` and `-zelkH`.
Rect SafeArea();
std::optional<Vec2> SimScreen();
void SimulateSafeArea(std::optional<Rect> r);    // none: the screen's own again
Rect SafeFrac();                                 // as shares of the screen
Rect SafeRect(const Rect& root);                 // the safe part of a root that covers the screen
Rect PanelRoom(const Rect& root);                // where panels may stand in it

void Pass(const Ref<Box>& root);    // over a scaled root: windows into the safe area, larger touch areas
void KeepInside(const Ref<Box>& w, const Rect& root, const Rect& safe);

// Windows that are larger than the screen would shrink, and their letters with them. On phones they are as large as the screen,
// and a page in them is as wide as its region and scrolls. On the desktop both give back what they are given.
Vec2 WindowSize(const Ref<Box>& root, Vec2 size);
/// What a window gains in width when it is as high as a phone's screen; `most`: that it has use for.
float RoomBeside(Vec2 size, float most);
float LegibleIn(float height, float size);    // of letters in such a window; elsewhere that size
/// `size`: that its content was laid out for. `above`: how far badges may stand out of its upper edge.
Ref<Box> Page(const Ref<Box>& region, Vec2 size, float above = 0);

float Growth(const Ref<Box>& window, const Vec2& root);    // of one that leaves room on a phone's screen; else 1
Vec2 GrowMenu(const Ref<Box>& menu);    // until a finger hits its rows; returns the size that it takes of its parent
void GrowPanel(
    const Ref<Box>& panel);    // the same for a legacy panel or box, which no scaled root holds; it stays on the screen

// Touch areas. Neighbours never claim the same pixels.
float TouchPx(float pxH);
int Pad(const Ref<Box>& tree);    // returns how many controls it has made larger
int Pad(const Ref<Box>& tree, const Ref<Engine::Camera>& cam, float min);
inline int64_t PadsMade = 0;

Rect ScreenRect(const Ref<Box>& r, const Ref<Engine::Camera>& cam);

}
