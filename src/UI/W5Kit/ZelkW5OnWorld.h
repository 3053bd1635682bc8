#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

/// For what stands right on the world, without a window around it.
namespace Zelk::UI::ZelkW5OnWorld {

constexpr int32_t SortingOrder = -1;    // the game's canvas, with all windows, has 0

/// A button or sign of the HUD that is built elsewhere, often beside the window that it opens. It stays below every window, and
/// below the HUD itself, wherever its root is raised to. `extra` orders such pieces among each other.
void KeepBelowWindows(const Ref<Box>& piece, int32_t extra = 0);

/// A dark halo, so that the letters can be read over snow and blossoms too.
Ref<Label> Legible(const Ref<Label>& label);

}
