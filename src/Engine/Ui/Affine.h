/*
 * Maps points between the planes of nested nodes with two axes and an offset. Of takes the map
 * from a node, the product chains maps from the inside outwards, and PointBack undoes one. Depth
 * is dropped, so a node tilted out of the plane is flattened onto it.
 */
#pragma once

#include "Engine/Core/Node.h"

namespace Zelk::Engine::Ui {

/// A place in a plane: turned, scaled, moved.
struct Affine {
    Vec2 Right{1, 0}, Up{0, 1}, Move;

    static Affine Of(const Node& node)    // in its parent
    {
        const Vec3 &at = node.Position(), &scale = node.Scale();
        // Spares the matrix for an unturned node.
        if (node.Rotation() == Quat())
            return {{scale.X, 0}, {0, scale.Y}, {at.X, at.Y}};
        const Matrix m = Matrix::Of(at, node.Rotation(), scale);
        return {{m.Right.X, m.Right.Y}, {m.Up.X, m.Up.Y}, {at.X, at.Y}};
    }
    bool operator==(const Affine&) const = default;
    Vec2 Direction(const Vec2& d) const { return Right * d.X + Up * d.Y; }
    Vec2 Point(const Vec2& p) const { return Direction(p) + Move; }
    // The right-hand map applies first: (a * b).Point(p) is a.Point(b.Point(p)).
    Affine operator*(const Affine& inner) const { return {Direction(inner.Right), Direction(inner.Up), Point(inner.Move)}; }
    Vec2 PointBack(const Vec2& p) const    // the inverse; the origin where there is none
    {
        // With Right (2, 0), Up (0, 4) and Move (10, 0), the point (14, 8) gives det 8, d (4, 8)
        // and the result (2, 2).
        const float det = Right.X * Up.Y - Right.Y * Up.X;
        const Vec2 d = p - Move;
        return det == 0 ? Vec2() : Vec2{(d.X * Up.Y - d.Y * Up.X) / det, (d.Y * Right.X - d.X * Right.Y) / det};
    }
    bool Flat() const { return Right.X * Up.Y == Right.Y * Up.X; }                                   // without an inverse
    bool KeepsAxes() const { return (Right.Y == 0 && Up.X == 0) || (Right.X == 0 && Up.Y == 0); }    // turned by quarters at most
    // The upright rectangle around the turned one. Axes that point left or down shift the corner:
    // a quarter turn against the clock makes 3 by 2 at the origin into 2 by 3 with its left at -2.
    Rect Around(const Rect& r) const
    {
        const Vec2 a = Point({r.X, r.Y}), across = Right * r.Width, up = Up * r.Height;
        const float left = a.X + std::min(across.X, 0.0f) + std::min(up.X, 0.0f),
                    low = a.Y + std::min(across.Y, 0.0f) + std::min(up.Y, 0.0f);
        return {left, low, std::fabs(across.X) + std::fabs(up.X), std::fabs(across.Y) + std::fabs(up.Y)};
    }
};

}
