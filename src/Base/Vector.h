/*
 * Plain float vectors of two, three and four components that start at zero. Arithmetic works
 * component by component, and the compound operators go through the plain ones, so a formula
 * stands in one place. Equality is exact, without a tolerance: results of rounding may differ, and
 * a NaN makes a vector unequal even to itself.
 */
#pragma once

#include <cmath>

namespace Zelk::Base {

struct Vec2 {
    float X = 0, Y = 0;
    bool operator==(const Vec2&) const = default;
    Vec2 operator+(const Vec2& o) const { return {X + o.X, Y + o.Y}; }
    Vec2 operator-(const Vec2& o) const { return {X - o.X, Y - o.Y}; }
    Vec2 operator-() const { return {-X, -Y}; }
    Vec2 operator*(float k) const { return {X * k, Y * k}; }
    /* Not a dot product: {2, 3} * {4, 5} is {8, 15}. */
    Vec2 operator*(const Vec2& o) const { return {X * o.X, Y * o.Y}; }
    Vec2 operator/(float k) const { return {X / k, Y / k}; }
    Vec2& operator+=(const Vec2& o) { return *this = *this + o; }
    Vec2& operator-=(const Vec2& o) { return *this = *this - o; }
    float Length() const { return std::sqrt(X * X + Y * Y); }
};

struct Vec3 {
    float X = 0, Y = 0, Z = 0;
    bool operator==(const Vec3&) const = default;
    Vec3 operator+(const Vec3& o) const { return {X + o.X, Y + o.Y, Z + o.Z}; }
    Vec3 operator-(const Vec3& o) const { return {X - o.X, Y - o.Y, Z - o.Z}; }
    Vec3 operator-() const { return {-X, -Y, -Z}; }
    Vec3 operator*(float k) const { return {X * k, Y * k, Z * k}; }
    Vec3 operator*(const Vec3& o) const { return {X * o.X, Y * o.Y, Z * o.Z}; }
    Vec3 operator/(float k) const { return {X / k, Y / k, Z / k}; }
    Vec3& operator+=(const Vec3& o) { return *this = *this + o; }
    Vec3& operator-=(const Vec3& o) { return *this = *this - o; }
    Vec3& operator*=(float k) { return *this = *this * k; }
    float LengthSquared() const { return X * X + Y * Y + Z * Z; }
    float Length() const { return std::sqrt(LengthSquared()); }
    /* A length of 0.00001 or less gives the zero vector instead of a division by almost nothing,
       so callers can't rely on length 1. {3, 0, 4} has length 5 and gives {0.6, 0, 0.8}. */
    Vec3 Normalized() const { const float l = Length(); return l > 1e-5f ? *this / l : Vec3(); }
};

inline float Dot(const Vec3& a, const Vec3& b) { return a.X * b.X + a.Y * b.Y + a.Z * b.Z; }
/* The order counts: X cross Y is Z, Y cross X is -Z. */
inline Vec3 Cross(const Vec3& a, const Vec3& b) { return {a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X}; }
/* t isn't clamped: 1.5 lands half the way beyond b. */
inline Vec3 Lerp(const Vec3& a, const Vec3& b, float t) { return a + (b - a) * t; }
inline float Distance(const Vec3& a, const Vec3& b) { return (a - b).Length(); }

struct Vec4 {
    float X = 0, Y = 0, Z = 0, W = 0;
    bool operator==(const Vec4&) const = default;
};

}
