#pragma once

#include "Engine/Core/Math.h"

namespace Zelk::Engine::Ui {

/// Distances from the edges of a rectangle, inwards.
struct Insets {
    float Left = 0, Bottom = 0, Right = 0, Top = 0;
    bool operator==(const Insets&) const = default;
    Rect Within(const Rect& area) const
    {
        return {area.X + Left, area.Y + Bottom, area.Width - Left - Right, area.Height - Bottom - Top};
    }
};

}
