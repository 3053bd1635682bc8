#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <cstdint>
#include <vector>

/// Draws the interface after everything that changes the colours of the world. Root canvases register once; what is drawn
/// through their camera comes late by itself.
namespace Zelk::UI::ZelkW5UiPost {

constexpr int Layer = 5;
constexpr int SortingLayer = 5;    // "W5UI"

void Init();                                 // before the first scene
void Register(const Ref<Canvas>& canvas);    // its root
void Nested(const Ref<Canvas>& canvas);      // one with an order of its own
bool Handles(const Ref<Canvas>& canvas);
bool Enabled();    // not after "-zelkUiPostEski"

// For tests.
inline int32_t Frames = 0;    // pictures with a late interface
inline int32_t Moved = 0;     // canvases with an order of their own that nobody had told of
inline int32_t Stray = 0;     // renderers that nobody draws: on the interface's layer, but below no registered canvas

}
