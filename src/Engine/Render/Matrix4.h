#pragma once

#include "Engine/Core/Math.h"

namespace Zelk::Engine {

/// Any projection, or a shader's matrix: four columns.
struct Matrix4 {
    Vec4 Columns[4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    Matrix4() = default;
    Matrix4(const Vec4& a, const Vec4& b, const Vec4& c, const Vec4& d) : Columns{a, b, c, d} {}
    Matrix4(const Matrix& m);

    bool operator==(const Matrix4&) const = default;
    Vec4 operator*(const Vec4& v) const;
    Matrix4 operator*(const Matrix4& m) const;
    Vec3 Project(const Vec3& point) const;    // divided by W
    Matrix4 Inverse() const;
    Matrix4 Transposed() const;

    // Views look along +z. Depth runs from -1 (near) to 1 (far).
    static Matrix4 Perspective(float verticalDegrees, float aspect, float near, float far);
    static Matrix4 Orthographic(float left, float right, float bottom, float top, float near, float far);
};

}
