#pragma once

#include "Engine/Core/Math.h"

#include <algorithm>

namespace Zelk::Engine {

/// What both cover; without width or height where they don't meet.
inline Rect Common(const Rect& a, const Rect& b)
{
    const float x = std::max(a.X, b.X), y = std::max(a.Y, b.Y);
    return {x, y, std::max(0.0f, std::min(a.Right(), b.Right()) - x), std::max(0.0f, std::min(a.Top(), b.Top()) - y)};
}

/// Those that only touch don't.
inline bool Overlap(const Rect& a, const Rect& b)
{
    return a.X < b.Right() && b.X < a.Right() && a.Y < b.Top() && b.Y < a.Top();
}

}
