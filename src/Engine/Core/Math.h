#pragma once

#include "Base/Vector.h"

/// Axes are left-handed: x right, y up, z forward. Angles are degrees; Euler angles turn about z, then x, then y.
namespace Zelk::Engine {

using Base::Vec2;
using Base::Vec3;
using Base::Vec4;
using Base::Cross;
using Base::Distance;
using Base::Dot;
using Base::Lerp;

/// Values as shown on the screen (sRGB); alpha is plain.
struct Color {
    float R = 1, G = 1, B = 1, A = 1;
    bool operator==(const Color&) const = default;
    Color operator*(const Color& o) const { return {R * o.R, G * o.G, B * o.B, A * o.A}; }
    Color WithAlpha(float alpha) const { return {R, G, B, alpha}; }
    static Color Of(int r, int g, int b, int a = 255) { return {float(r) / 255, float(g) / 255, float(b) / 255, float(a) / 255}; }
};
inline Color Lerp(const Color& a, const Color& b, float t)
{
    return {a.R + (b.R - a.R) * t, a.G + (b.G - a.G) * t, a.B + (b.B - a.B) * t, a.A + (b.A - a.A) * t};
}

/// X and Y are the lower left corner.
struct Rect {
    float X = 0, Y = 0, Width = 0, Height = 0;
    bool operator==(const Rect&) const = default;
    float Right() const { return X + Width; }
    float Top() const { return Y + Height; }
    Vec2 Size() const { return {Width, Height}; }
    Vec2 Center() const { return {X + Width / 2, Y + Height / 2}; }
    bool Contains(const Vec2& p) const { return p.X >= X && p.X < Right() && p.Y >= Y && p.Y < Top(); }
};

struct Quat {
    float X = 0, Y = 0, Z = 0, W = 1;
    bool operator==(const Quat&) const = default;
    Quat operator*(const Quat& o) const;         // o first, then this
    Vec3 operator*(const Vec3& v) const;
    Quat Inverse() const { return {-X, -Y, -Z, W}; }
    Vec3 EulerAngles() const;                    // each 0 .. 360
    float Yaw() const { return EulerAngles().Y; }

    static Quat Euler(float x, float y, float z);
    static Quat Euler(const Vec3& angles) { return Euler(angles.X, angles.Y, angles.Z); }
    static Quat AngleAxis(float angle, const Vec3& axis);
    static Quat Look(const Vec3& forward, const Vec3& up = {0, 1, 0});    // no rotation for a zero direction
};
float Dot(const Quat& a, const Quat& b);
Quat Slerp(const Quat& a, const Quat& b, float t);
float Angle(const Quat& a, const Quat& b);
Quat TurnTowards(const Quat& from, const Quat& to, float mostDegrees);

/// Rotation and scale in three columns, then the position.
struct Matrix {
    Vec3 Right{1, 0, 0}, Up{0, 1, 0}, Forward{0, 0, 1}, Position;

    static Matrix Of(const Vec3& position, const Quat& rotation, const Vec3& scale);
    Vec3 Point(const Vec3& p) const { return Direction(p) + Position; }
    Vec3 Direction(const Vec3& d) const { return Right * d.X + Up * d.Y + Forward * d.Z; }
    Matrix operator*(const Matrix& m) const { return {Direction(m.Right), Direction(m.Up), Direction(m.Forward), Point(m.Position)}; }
    Matrix Inverse() const;                      // of a flattened matrix: no finite one, gives zeroes
    float Determinant() const { return Dot(Cross(Right, Up), Forward); }
    bool operator==(const Matrix&) const = default;
};

/// A box along the axes.
struct Bounds {
    Vec3 Center, Extents;
    bool operator==(const Bounds&) const = default;
    Vec3 Min() const { return Center - Extents; }
    Vec3 Max() const { return Center + Extents; }
    Vec3 Size() const { return Extents * 2; }
    void Include(const Vec3& point);
    void Include(const Bounds& other);
    bool Contains(const Vec3& point) const;
    Bounds Through(const Matrix& m) const;       // the box around this one after the transform
    static Bounds Between(const Vec3& min, const Vec3& max) { return {(min + max) * 0.5f, (max - min) * 0.5f}; }
};

struct Ray {
    Vec3 Origin, Direction{0, 0, 1};
    Vec3 At(float distance) const { return Origin + Direction * distance; }
};

}
