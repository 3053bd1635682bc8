#pragma once

#include "Base/Event.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

/// How large the interface is drawn. Windows stand under scaled roots, whose units are those of the layouts; the smallest text
/// stays readable on any screen.
namespace Zelk::UI::ZelkW5Scale {

using Engine::Rect;

constexpr float MinTextPx = 10;
constexpr float MaxScreenShare = 0.95f;    // of the room, for a panel; larger ones shrink

float RefH();    // height of a scaled root
float Of(const Rect& r, const Ref<Canvas>& cv);
float HudK(const Rect& r, const Ref<Canvas>& cv, float needRefW);    // so that this width fits in, but never tiny

// Make a scaled root cover a room. They return the factor, and do nothing for a room without height.
float Fit(const Ref<Box>& scaled, const Rect& r);    // and shrinks panels that are too large for it from now on
float FitHud(const Ref<Box>& scaled, const Rect& r, float needRefW);
float Apply(const Ref<Box>& scaled, const Rect& r, float k, bool cap);

float PxPerRef(float px);                // pixels a unit takes on a screen of that height
float PixelHeight(const Ref<Box>& c);    // of the canvas around it; of the screen without one
float Current(const Ref<Canvas>& cv);

inline Base::Event<const Ref<Box>&> Refitted;    // a root whose screen has changed
void RaiseRefitted(const Ref<Box>& scaled);

/// A scaled root of its own for a window or a group of them: a stretched node with "Olcek" below, which follows its size.
Ref<Box> Root(std::string_view name, const Ref<Box>& parent);

}
