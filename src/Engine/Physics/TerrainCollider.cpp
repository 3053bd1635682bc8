/*
 * Finds where a ray comes down through the ground. Entry cuts the ray to the box of the terrain,
 * walks it in steps and looks for a point above the ground followed by one below, then narrows the
 * place between them. A ray that starts below must first come out above, and one that falls into a
 * hole walks on.
 */
#include "Engine/Physics/TerrainCollider.h"

#include "Engine/Assets/KnownComponent.h"
#include "Engine/Core/Node.h"
#include "Engine/Terrain/TerrainData.h"

#include <cmath>

namespace Zelk::Engine {

namespace {

const KnownComponent<TerrainCollider> terrainCollider;

// Empty once To is below From. Clipping never lowers From under 0, so the -1 of a parallel ray
// outside stays empty.
struct Stretch {    // of a ray
    float From = 0, To = 1e9f;

    void Clip(float origin, float direction, float low, float high)
    {
        if (direction == 0) {
            To = origin < low || origin > high ? -1 : To;
            return;
        }
        // From 10 with direction -0.5 between 0 and 100: a is 20, b is -180, so 0 .. 20 is left.
        const float a = (low - origin) / direction, b = (high - origin) / direction;
        From = std::max(From, std::min(a, b));
        To = std::min(To, std::max(a, b));
    }
};

bool IsHole(const TerrainData& data, const Vec3& at)
{
    const int cells = data.HoleResolution();
    // A point on the far edge would give the index `cells`, one too many.
    const auto cell = [&](float place, float size) { return std::clamp(int(place / size * float(cells)), 0, cells - 1); };
    return cells > 0 && data.IsHole(cell(at.X, data.Size().X), cell(at.Z, data.Size().Z));
}

}

std::optional<float> TerrainCollider::Entry(const Ray& ray) const
{
    if (!Data)
        return {};
    const Ray way{ray.Origin - MyNode().WorldPosition(), ray.Direction};
    const Vec3 size = Data->Size();
    constexpr float Margin = 0.5f;    // for ground at the very top or bottom
    Stretch over;
    over.Clip(way.Origin.X, way.Direction.X, 0, size.X);
    over.Clip(way.Origin.Y, way.Direction.Y, -Margin, size.Y + Margin);
    over.Clip(way.Origin.Z, way.Direction.Z, 0, size.Z);

    const auto above = [&](float distance) {
        const Vec3 at = way.At(distance);
        return at.Y - Data->Height(at.X, at.Z);
    };
    /// Between a point above the ground and one below, where it is nearly straight.
    const auto crossing = [&](float from, float to) {
        float high = above(from), low = above(to);
        for (int i = 0; i < 6; i++) {
            // High is never below 0 and low always is, so the divisor isn't 0. With 3 above and 1
            // below, it tries three quarters of the way.
            const float between = from + (to - from) * high / (high - low), height = above(between);
            (height >= 0 ? from : to) = between;
            (height >= 0 ? high : low) = height;
        }
        return high < -low ? from : to;
    };

    // Half a cell over the ground for each step: with cells of 2 and a speed of 0.5, that is 2
    // along the ray. A vertical ray takes its whole stretch at once.
    const float speed = Vec2{way.Direction.X, way.Direction.Z}.Length(), cell = size.X / float(Data->HeightResolution() - 1);
    const float step = std::min(cell / 2 / std::max(speed, 1e-6f), std::max(over.To - over.From, 0.01f));
    const int steps = over.From <= over.To ? int((over.To - over.From) / step) + 1 : 0;
    bool wasAbove = steps > 0 && above(over.From) >= 0;
    for (int i = 1; i <= steps; i++) {
        const float at = over.From + float(i) * step;
        const bool isAbove = above(at) >= 0;
        if (std::exchange(wasAbove, isAbove) && !isAbove)
            if (const float entry = crossing(at - step, at); !IsHole(*Data, way.At(entry)))
                return entry;
    }
    return {};
}

}
