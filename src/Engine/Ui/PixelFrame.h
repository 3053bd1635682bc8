#pragma once

#include "Engine/Core/Math.h"

#include <algorithm>

namespace Zelk::Engine::Ui {

/// Where a rectangle lies, and between which pixels its edges are drawn. What lies inside keeps whole pixels of distance from
/// the nearer edge: so frames are equally thick all around, and everything in a window moves as one.
struct PixelFrame {
    Rect Lies, Shown;
    bool operator==(const PixelFrame&) const = default;

    float X(float x, float pixelsPerUnit) const { return Edge(x, Lies.X, Lies.Right(), Shown.X, Shown.Right(), pixelsPerUnit); }
    float Y(float y, float pixelsPerUnit) const { return Edge(y, Lies.Y, Lies.Top(), Shown.Y, Shown.Top(), pixelsPerUnit); }
    Rect Around(const Rect& area, float pixelsPerUnit) const    // at least a pixel wide and high, unless it is empty
    {
        const float left = X(area.X, pixelsPerUnit), low = Y(area.Y, pixelsPerUnit), pixel = 1 / pixelsPerUnit;
        return {left, low, area.Width > 0 ? std::max(X(area.Right(), pixelsPerUnit) - left, pixel) : 0,
                area.Height > 0 ? std::max(Y(area.Top(), pixelsPerUnit) - low, pixel) : 0};
    }

private:
    static float Whole(float distance, float pixelsPerUnit)    // halves go away from the edge
    {
        return float(int(std::clamp(distance * pixelsPerUnit, -1e6f, 1e6f) + (distance < 0 ? -0.5f : 0.5f))) / pixelsPerUnit;
    }
    static float Edge(float at, float low, float high, float shownLow, float shownHigh, float pixelsPerUnit)
    {
        return at - low <= high - at ? shownLow + Whole(at - low, pixelsPerUnit) : shownHigh - Whole(high - at, pixelsPerUnit);
    }
};

}
