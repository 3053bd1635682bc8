/*
 * Does the arithmetic of 4 by 4 matrices that are stored as columns and applied to column vectors.
 * Perspective and Orthographic build projections that take near to -1 and far to 1, Project
 * applies a matrix to a point and divides by W, and Inverse leads back.
 */
#include "Engine/Render/Matrix4.h"

#include <numbers>

namespace Zelk::Engine {

namespace {
Vec4 Times(const Vec4& v, float k) { return {v.X * k, v.Y * k, v.Z * k, v.W * k}; }
Vec4 Plus(const Vec4& a, const Vec4& b) { return {a.X + b.X, a.Y + b.Y, a.Z + b.Z, a.W + b.W}; }
}

// The axes get W 0 and the position W 1, so the translation moves points, whose W is 1, but not
// directions, whose W is 0.
Matrix4::Matrix4(const Matrix& m)
    : Columns{{m.Right.X, m.Right.Y, m.Right.Z, 0},
              {m.Up.X, m.Up.Y, m.Up.Z, 0},
              {m.Forward.X, m.Forward.Y, m.Forward.Z, 0},
              {m.Position.X, m.Position.Y, m.Position.Z, 1}}
{}

Vec4 Matrix4::operator*(const Vec4& v) const
{
    return Plus(Plus(Times(Columns[0], v.X), Times(Columns[1], v.Y)), Plus(Times(Columns[2], v.Z), Times(Columns[3], v.W)));
}

Matrix4 Matrix4::operator*(const Matrix4& m) const
{
    // Each column of the product is this matrix applied to a column of m, so in a * b it is b that
    // acts on a vector first.
    return {*this * m.Columns[0], *this * m.Columns[1], *this * m.Columns[2], *this * m.Columns[3]};
}

Vec3 Matrix4::Project(const Vec3& point) const
{
    const Vec4 p = *this * Vec4{point.X, point.Y, point.Z, 1};
    // A point whose W becomes 0 has no finite image; it gives the zero vector instead of a
    // division by zero.
    return p.W == 0 ? Vec3() : Vec3{p.X / p.W, p.Y / p.W, p.Z / p.W};
}

Matrix4 Matrix4::Transposed() const
{
    const Vec4* c = Columns;
    return {{c[0].X, c[1].X, c[2].X, c[3].X},
            {c[0].Y, c[1].Y, c[2].Y, c[3].Y},
            {c[0].Z, c[1].Z, c[2].Z, c[3].Z},
            {c[0].W, c[1].W, c[2].W, c[3].W}};
}

Matrix4 Matrix4::Inverse() const
{
    // By the minors of its upper and lower two rows, in double precision: projections reach far.
    double a[4][4];
    for (int c = 0; c < 4; c++) {
        const Vec4& v = Columns[c];
        // The array goes by row and then column, the other way round from Columns.
        a[0][c] = v.X, a[1][c] = v.Y, a[2][c] = v.Z, a[3][c] = v.W;
    }
    // The minors of rows 0 and 1, for the column pairs 01, 02, 03, 12, 13 and 23. Those of rows 2
    // and 3 follow in c, in the same order.
    const double s[] = {a[0][0] * a[1][1] - a[1][0] * a[0][1], a[0][0] * a[1][2] - a[1][0] * a[0][2],
                        a[0][0] * a[1][3] - a[1][0] * a[0][3], a[0][1] * a[1][2] - a[1][1] * a[0][2],
                        a[0][1] * a[1][3] - a[1][1] * a[0][3], a[0][2] * a[1][3] - a[1][2] * a[0][3]};
    const double c[] = {a[2][0] * a[3][1] - a[3][0] * a[2][1], a[2][0] * a[3][2] - a[3][0] * a[2][2],
                        a[2][0] * a[3][3] - a[3][0] * a[2][3], a[2][1] * a[3][2] - a[3][1] * a[2][2],
                        a[2][1] * a[3][3] - a[3][1] * a[2][3], a[2][2] * a[3][3] - a[3][2] * a[2][3]};
    // Each minor meets the one of the two columns that it leaves out, with alternating signs by
    // position: s[0] of columns 0 and 1 goes with c[5] of columns 2 and 3.
    const double determinant = s[0] * c[5] - s[1] * c[4] + s[2] * c[3] + s[3] * c[2] - s[4] * c[1] + s[5] * c[0];
    // A matrix without an inverse gives all zeros. Only an exact 0 counts as such.
    if (determinant == 0)
        return {{}, {}, {}, {}};
    const double k = 1 / determinant;
    const auto row = [&](double x, double y, double z, double w) {
        return Vec4{float(x * k), float(y * k), float(z * k), float(w * k)};
    };
    // The cofactors over the determinant are written out row by row, but the constructor takes
    // columns, so the result is transposed at the end.
    return Matrix4(row(a[1][1] * c[5] - a[1][2] * c[4] + a[1][3] * c[3], -a[0][1] * c[5] + a[0][2] * c[4] - a[0][3] * c[3],
                       a[3][1] * s[5] - a[3][2] * s[4] + a[3][3] * s[3], -a[2][1] * s[5] + a[2][2] * s[4] - a[2][3] * s[3]),
                   row(-a[1][0] * c[5] + a[1][2] * c[2] - a[1][3] * c[1], a[0][0] * c[5] - a[0][2] * c[2] + a[0][3] * c[1],
                       -a[3][0] * s[5] + a[3][2] * s[2] - a[3][3] * s[1], a[2][0] * s[5] - a[2][2] * s[2] + a[2][3] * s[1]),
                   row(a[1][0] * c[4] - a[1][1] * c[2] + a[1][3] * c[0], -a[0][0] * c[4] + a[0][1] * c[2] - a[0][3] * c[0],
                       a[3][0] * s[4] - a[3][1] * s[2] + a[3][3] * s[0], -a[2][0] * s[4] + a[2][1] * s[2] - a[2][3] * s[0]),
                   row(-a[1][0] * c[3] + a[1][1] * c[1] - a[1][2] * c[0], a[0][0] * c[3] - a[0][1] * c[1] + a[0][2] * c[0],
                       -a[3][0] * s[3] + a[3][1] * s[1] - a[3][2] * s[0], a[2][0] * s[3] - a[2][1] * s[1] + a[2][2] * s[0]))
        .Transposed();
}

Matrix4 Matrix4::Perspective(float verticalDegrees, float aspect, float near, float far)
{
    // Degrees times pi / 360 is half the angle in radians. For 90 degrees the tangent is 1, and so
    // is y.
    const float y = 1 / std::tan(verticalDegrees * std::numbers::pi_v<float> / 360);
    // The 1 in the third column copies the depth into W, which makes the later division shrink
    // what is far. With near 1 and far 3, depth z becomes (2z - 3) / z: -1 at 1, and 1 at 3. Near
    // and far must differ, and aspect must not be 0.
    return {
        {y / aspect, 0, 0, 0}, {0, y, 0, 0}, {0, 0, (far + near) / (far - near), 1}, {0, 0, -2 * far * near / (far - near), 0}};
}

Matrix4 Matrix4::Orthographic(float left, float right, float bottom, float top, float near, float far)
{
    // Scales each range to a length of 2 and moves its middle to 0; W stays 1. Left 0 and right 10
    // give a scale of 0.2 and a shift of -1, so 0 lands at -1 and 10 at 1. The two ends of a range
    // must differ.
    return {{2 / (right - left), 0, 0, 0},
            {0, 2 / (top - bottom), 0, 0},
            {0, 0, 2 / (far - near), 0},
            {-(right + left) / (right - left), -(top + bottom) / (top - bottom), -(far + near) / (far - near), 1}};
}

}
