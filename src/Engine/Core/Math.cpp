/*
 * Does the arithmetic of rotations, transforms and boxes. Rotations are quaternions taken to have
 * unit length: they are built from angles, axes or directions, and taken apart again through the
 * axes they turn. Matrices hold the turned and scaled axes as columns, and boxes go through them
 * as a center with extents.
 */
#include "Engine/Core/Math.h"

#include <algorithm>
#include <numbers>

namespace Zelk::Engine {

namespace {

constexpr float Degrees = 180 / std::numbers::pi_v<float>;
constexpr float Nothing = 1e-6f;

float Turn(float degrees)    // 0 .. 360
{
    const float turn = std::fmod(degrees, 360.0f);
    // fmod keeps the sign: -90 becomes 270. A tiny negative angle can round to 360 itself.
    return turn < 0 ? turn + 360 : turn;
}

// The axes must be perpendicular and of length 1. Each branch divides by four times a component
// that is large enough there: a half turn about y has the trace -1, so W is 0 and the third branch
// divides by 4 * Y instead.
Quat FromAxes(const Vec3& x, const Vec3& y, const Vec3& z)
{
    const float trace = x.X + y.Y + z.Z;
    if (trace > 0) {
        const float s = std::sqrt(trace + 1) * 2;
        return {(y.Z - z.Y) / s, (z.X - x.Z) / s, (x.Y - y.X) / s, s / 4};
    }
    if (x.X > y.Y && x.X > z.Z) {
        const float s = std::sqrt(1 + x.X - y.Y - z.Z) * 2;
        return {s / 4, (y.X + x.Y) / s, (z.X + x.Z) / s, (y.Z - z.Y) / s};
    }
    if (y.Y > z.Z) {
        const float s = std::sqrt(1 + y.Y - x.X - z.Z) * 2;
        return {(y.X + x.Y) / s, s / 4, (z.Y + y.Z) / s, (z.X - x.Z) / s};
    }
    const float s = std::sqrt(1 + z.Z - x.X - y.Y) * 2;
    return {(z.X + x.Z) / s, (z.Y + y.Z) / s, s / 4, (x.Y - y.X) / s};
}

}

Quat Quat::operator*(const Quat& o) const
{
    return {W * o.X + X * o.W + Y * o.Z - Z * o.Y, W * o.Y - X * o.Z + Y * o.W + Z * o.X, W * o.Z + X * o.Y - Y * o.X + Z * o.W,
            W * o.W - X * o.X - Y * o.Y - Z * o.Z};
}

Vec3 Quat::operator*(const Vec3& v) const
{
    const Vec3 axis{X, Y, Z};
    // Gives the same as q * v * q^-1 with two cross products, but only for a quaternion of length
    // 1.
    return v + Cross(axis, Cross(axis, v) + v * W) * 2;
}

Vec3 Quat::EulerAngles() const
{
    const Vec3 right = *this * Vec3{1, 0, 0}, up = *this * Vec3{0, 1, 0}, forward = *this * Vec3{0, 0, 1};
    const float level = std::hypot(forward.X, forward.Z);
    // Between -90 and 90, so other angles come back in another form: Euler(100, 0, 0) gives 80,
    // 180, 180.
    const float x = std::atan2(-forward.Y, level);
    if (level < Nothing)    // straight up or down: y and z turn about the same axis
        return {Turn(x * Degrees), Turn(std::atan2(-right.Z, right.X) * Degrees), 0};
    return {Turn(x * Degrees), Turn(std::atan2(forward.X, forward.Z) * Degrees), Turn(std::atan2(right.Y, up.Y) * Degrees)};
}

Quat Quat::Euler(float x, float y, float z)
{
    return AngleAxis(y, {0, 1, 0}) * AngleAxis(x, {1, 0, 0}) * AngleAxis(z, {0, 0, 1});
}

Quat Quat::AngleAxis(float angle, const Vec3& axis)
{
    const float half = angle / Degrees / 2;
    const Vec3 part = axis.Normalized() * std::sin(half);
    return {part.X, part.Y, part.Z, std::cos(half)};
}

Quat Quat::Look(const Vec3& forward, const Vec3& up)
{
    const Vec3 z = forward.Normalized();
    if (z == Vec3())
        return {};
    Vec3 x = Cross(up, z).Normalized();
    // Up and forward are parallel here, so another up is tried, and for a vertical forward a fixed
    // x axis.
    if (x == Vec3())
        x = Cross({0, 1, 0}, z).Normalized();
    if (x == Vec3())
        x = {1, 0, 0};
    return FromAxes(x, Cross(z, x), z);
}

float Dot(const Quat& a, const Quat& b) { return a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W; }

float Angle(const Quat& a, const Quat& b)
{
    // q and -q are the same rotation, hence abs. Rounding can lift the cosine above 1, where acos
    // gives NaN.
    const float cosine = std::min(std::abs(Dot(a, b)), 1.0f);
    // Counts less than about 0.16 degrees as none.
    return cosine > 1 - Nothing ? 0 : std::acos(cosine) * 2 * Degrees;
}

Quat Slerp(const Quat& a, const Quat& b, float t)
{
    t = std::clamp(t, 0.0f, 1.0f);
    const float cosine = Dot(a, b);
    const float angle = std::acos(std::min(std::abs(cosine), 1.0f));
    float first = 1 - t, second = t;
    // For nearly equal rotations the sine is close to zero, and the plain weights 1 - t and t
    // serve instead.
    if (const float sine = std::sin(angle); sine > Nothing) {
        first = std::sin(first * angle) / sine;
        second = std::sin(second * angle) / sine;
    }
    if (cosine < 0)    // the short way round
        second = -second;
    const Quat mixed{a.X * first + b.X * second, a.Y * first + b.Y * second, a.Z * first + b.Z * second,
                     a.W * first + b.W * second};
    const float length = std::sqrt(Dot(mixed, mixed));
    return {mixed.X / length, mixed.Y / length, mixed.Z / length, mixed.W / length};
}

Quat TurnTowards(const Quat& from, const Quat& to, float mostDegrees)
{
    const float angle = Angle(from, to);
    // With 90 degrees to go and 30 allowed, t is 1/3. An angle of 0 doesn't get to the division
    // unless mostDegrees is negative.
    return angle <= mostDegrees ? to : Slerp(from, to, mostDegrees / angle);
}

Matrix Matrix::Of(const Vec3& p, const Quat& q, const Vec3& s)
{
    return {{(1 - 2 * (q.Y * q.Y + q.Z * q.Z)) * s.X, 2 * (q.X * q.Y + q.W * q.Z) * s.X, 2 * (q.X * q.Z - q.W * q.Y) * s.X},
            {2 * (q.X * q.Y - q.W * q.Z) * s.Y, (1 - 2 * (q.X * q.X + q.Z * q.Z)) * s.Y, 2 * (q.Y * q.Z + q.W * q.X) * s.Y},
            {2 * (q.X * q.Z + q.W * q.Y) * s.Z, 2 * (q.Y * q.Z - q.W * q.X) * s.Z, (1 - 2 * (q.X * q.X + q.Y * q.Y)) * s.Z},
            p};
}

Matrix Matrix::Inverse() const
{
    const float determinant = Determinant();
    // Also catches a determinant so small that its reciprocal overflows. The empty braces matter:
    // a default Matrix is the identity.
    if (determinant == 0 || !std::isfinite(1 / determinant))
        return {{}, {}, {}, {}};
    const Vec3 x = Cross(Up, Forward) / determinant, y = Cross(Forward, Right) / determinant, z = Cross(Right, Up) / determinant;
    // x, y and z are the rows of the inverse, so they are laid out across the columns.
    return {{x.X, y.X, z.X}, {x.Y, y.Y, z.Y}, {x.Z, y.Z, z.Z}, {-Dot(x, Position), -Dot(y, Position), -Dot(z, Position)}};
}

// A default box is a point at the origin and keeps that in: including {5, 0, 0} makes it reach
// from 0 to 5.
void Bounds::Include(const Vec3& point) { Include(Bounds{point, {}}); }

void Bounds::Include(const Bounds& other)
{
    const Vec3 a = Min(), b = other.Min(), c = Max(), d = other.Max();
    *this = Between({std::min(a.X, b.X), std::min(a.Y, b.Y), std::min(a.Z, b.Z)},
                    {std::max(c.X, d.X), std::max(c.Y, d.Y), std::max(c.Z, d.Z)});
}

bool Bounds::Contains(const Vec3& point) const
{
    const Vec3 away = point - Center;
    return std::abs(away.X) <= Extents.X && std::abs(away.Y) <= Extents.Y && std::abs(away.Z) <= Extents.Z;
}

Bounds Bounds::Through(const Matrix& m) const
{
    // Absolute values add up the farthest corner: a cube with extents of 1, turned by 45 degrees
    // about y, reaches 0.707 + 0.707 = 1.414 along x.
    const auto reach = [&](float Vec3::* axis) {
        return std::abs(m.Right.*axis) * Extents.X + std::abs(m.Up.*axis) * Extents.Y + std::abs(m.Forward.*axis) * Extents.Z;
    };
    return {m.Point(Center), {reach(&Vec3::X), reach(&Vec3::Y), reach(&Vec3::Z)}};
}

}
