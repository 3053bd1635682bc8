#pragma once

#include "Base/Vector.h"

#include <algorithm>
#include <numbers>

namespace Zelk::UI {

/// Where the world lies on the picture of a map. The picture's lower left corner is the world's origin; x grows to the right
/// and z upwards. Points on the picture count from that corner.
struct MapProjection {
    using Vec2 = Base::Vec2;

    static constexpr float LegacyWidth = 512;    // of the picture for which the sizes of marks are given

    float Coverage = -1;    // metres along each side; 0 or less: unknown
    Vec2 Size = {};         // of the picture as it is shown

    bool operator==(const MapProjection&) const = default;
    bool Valid() const { return Coverage > 0 && Size.X > 0 && Size.Y > 0; }
    float MarkScale() const { return Size.X / LegacyWidth; }

    Vec2 ToMap(Vec2 world) const { return Valid() ? world / Coverage * Size : Vec2(); }
    Vec2 ToWorld(Vec2 point) const { return Valid() ? Vec2{point.X / Size.X, point.Y / Size.Y} * Coverage : Vec2(); }
    bool Contains(Vec2 point) const { return Valid() && point.X >= 0 && point.X <= Size.X && point.Y >= 0 && point.Y <= Size.Y; }

    /// Whether some of a mark is on the picture that hangs from the point by its upper left corner.
    bool Overlaps(Vec2 point, Vec2 legacySize) const
    {
        const Vec2 mark = legacySize * MarkScale();
        return Valid() && point.X < Size.X && point.Y > 0 && point.X + mark.X > 0 && Size.Y - point.Y + mark.Y > 0;
    }

    /// The nearest place for the centre of a mark of that size that keeps all of it on the picture.
    Vec2 KeepInside(Vec2 point, float markSize = 0) const
    {
        const float half = markSize / 2;
        return {std::clamp(point.X, half, std::max(half, Size.X - half)),
                std::clamp(point.Y, half, std::max(half, Size.Y - half))};
    }

    /// By how many degrees to turn an arrow that points upwards.
    static float ArrowAngle(Vec2 from, Vec2 to)
    {
        const Vec2 way = to - from;
        return way.Length() > 0.001f ? std::atan2(way.Y, way.X) * 180 / std::numbers::pi_v<float> - 90 : 0;
    }
};

}
