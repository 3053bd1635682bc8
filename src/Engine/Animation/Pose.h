#pragma once

#include "Engine/Animation/Clip.h"
#include "Engine/Core/Four.h"

#include <array>
#include <memory>
#include <span>
#include <vector>

/// The arithmetic of poses, for many figures a frame: four numbers at a time.
namespace Zelk::Engine {

/// Where a bone is in its parent.
struct BonePlace {
    Four Rotation{0, 0, 0, 1}, Position{0, 0, 0, 1}, Scale{1, 1, 1, 1};

    static BonePlace Of(const Vec3& position, const Quat& rotation, const Vec3& scale)
    {
        return {{rotation.X, rotation.Y, rotation.Z, rotation.W},
                {position.X, position.Y, position.Z, 1},
                {scale.X, scale.Y, scale.Z, 1}};
    }
};

/// A matrix as the device wants it: for each axis of the result its shares of x, y and z, then the position.
struct Rows {
    Four X{1, 0, 0, 0}, Y{0, 1, 0, 0}, Z{0, 0, 1, 0};

    static Rows Of(const Matrix& m)
    {
        return {{m.Right.X, m.Up.X, m.Forward.X, m.Position.X},
                {m.Right.Y, m.Up.Y, m.Forward.Y, m.Position.Y},
                {m.Right.Z, m.Up.Z, m.Forward.Z, m.Position.Z}};
    }
    static Rows Of(const BonePlace& place)    // its rotation may have any length but 0
    {
        const Four &q = place.Rotation, &p = place.Position, &s = place.Scale;
        const Four squares = q * q, twice = q * (2 / (squares[0] + squares[1] + squares[2] + squares[3]));
        const float x = q[0], y = q[1], z = q[2], w = q[3], x2 = twice[0], y2 = twice[1], z2 = twice[2];
        const float xx = x * x2, yy = y * y2, zz = z * z2, xy = x * y2, xz = x * z2, yz = y * z2;
        const float wx = w * x2, wy = w * y2, wz = w * z2;
        return {Four{1 - (yy + zz), xy - wz, xz + wy, p[0]} * s, Four{xy + wz, 1 - (xx + zz), yz - wx, p[1]} * s,
                Four{xz - wy, yz + wx, 1 - (xx + yy), p[2]} * s};
    }
    Rows operator*(const Rows& o) const { return {Across(X, o), Across(Y, o), Across(Z, o)}; }

private:
    static Four Across(Four row, const Rows& o) { return row[0] * o.X + row[1] * o.Y + row[2] * o.Z + row * Four{0, 0, 0, 1}; }
};

/// A clip for the bones of one kind of figure.
class BoundClip {
public:
    /// `bones` in the order of their numbers, as the clip names them; `rest`: where they are when nothing moves them.
    BoundClip(std::shared_ptr<const AnimationClip> clip, std::span<const std::string> bones, std::span<const BonePlace> rest);

    const AnimationClip& Clip() const { return *_clip; }

    /// The places of all bones at a share of the clip, 0 .. 1. There is room for one bone more. `own`: the rest of a figure
    /// that differs from the others, else empty.
    void Sample(float share, std::span<const BonePlace> own, BonePlace* into) const;

private:
    std::shared_ptr<const AnimationClip> _clip;
    std::vector<BonePlace> _base;                                         // with all that the clip keeps still
    std::vector<uint16_t> _rotations, _positions, _scales;                // whom the clip's moving values belong to
    std::vector<uint16_t> _freeRotations, _freePositions, _freeScales;    // whom it leaves alone
};

void Mix(BonePlace* into, const BonePlace* with, size_t count, float share);

}
