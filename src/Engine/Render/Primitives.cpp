/*
 * Builds the basic meshes from arithmetic alone and hands each out as one shared instance. Square
 * and cube are put together from quads; the round shapes are outlines that Turned sweeps round the
 * y axis. Make finishes them with normals, where they have none, and tangents. A mesh is built
 * when first asked for and kept in a function static, so its callers share it and a change to it
 * shows everywhere.
 */
#include "Engine/Render/Mesh.h"

#include <numbers>

namespace Zelk::Engine {

namespace {

constexpr int Slices = 24;

std::shared_ptr<Mesh> Make(const char* name, MeshData data)
{
    if (data.Normals.empty())
        data.ComputeNormals();
    data.Colors.clear();
    data.ComputeTangents();
    return std::make_shared<Mesh>(std::move(data), name);
}

/// Turns an outline (radius, height, normal's slope) round the y axis.
struct Point {
    float Radius, Y;
    Vec2 Normal;    // outwards, up
};
MeshData Turned(const std::vector<Point>& outline)
{
    MeshData data;
    data.Submeshes.resize(1);
    // Each row has one vertex more than slices: the last lies where the first does, but with u 0
    // instead of 1, so the texture does not run back across the seam.
    for (size_t row = 0; row < outline.size(); row++)
        for (int i = 0; i <= Slices; i++) {
            const Point& p = outline[row];
            const float angle = float(i) / Slices * 2 * std::numbers::pi_v<float>, c = std::cos(angle), s = std::sin(angle);
            data.Vertices.push_back({p.Radius * s, p.Y, p.Radius * c});
            data.Normals.push_back({p.Normal.X * s, p.Normal.Y, p.Normal.X * c});
            data.Uv.push_back({1 - float(i) / Slices, float(row) / float(outline.size() - 1)});
            if (row && i) {
                // The newest vertex is `upper`; `lower` is its neighbour one row of 25 back. At
                // row 1, i 1 they are 26 and 1: triangles 0, 1, 26 and 0, 26, 25.
                const auto upper = uint32_t(data.Vertices.size()) - 1, lower = upper - Slices - 1;
                for (const uint32_t index : {lower - 1, lower, upper, lower - 1, upper, upper - 1})
                    data.Submeshes[0].Indices.push_back(index);
            }
        }
    return data;
}

/// Half a circle from `fromDegrees` to `toDegrees` (-90: the south pole), around the height y.
void AddArc(std::vector<Point>& outline, float y, int fromDegrees, int toDegrees)
{
    for (int degrees = fromDegrees; degrees <= toDegrees; degrees += 15) {
        const float angle = float(degrees) * std::numbers::pi_v<float> / 180, c = std::cos(angle), s = std::sin(angle);
        outline.push_back({0.5f * c, y + 0.5f * s, {c, s}});
    }
}

MeshData SquareData()
{
    MeshData data;
    data.AddQuad({-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0});
    return data;
}

MeshData CubeData()
{
    MeshData data;
    for (const Vec2& turn : {Vec2{0, 0}, Vec2{0, 90}, Vec2{0, 180}, Vec2{0, 270}, Vec2{90, 0}, Vec2{-90, 0}}) {
        const Quat side = Quat::Euler(turn.X, turn.Y, 0);
        const auto corner = [&](float x, float y) { return side * Vec3{x, y, -0.5f}; };
        data.AddQuad(corner(-0.5f, -0.5f), corner(-0.5f, 0.5f), corner(0.5f, 0.5f), corner(0.5f, -0.5f));
    }
    return data;
}

MeshData SphereData()
{
    std::vector<Point> outline;
    AddArc(outline, 0, -90, 90);
    return Turned(outline);
}

MeshData CylinderData()
{
    // Points at the rims stand twice, once per normal, which keeps the edges hard. As v is counted
    // by rows, the wall spans 0.4 to 0.6.
    return Turned(
        {{0, -1, {0, -1}}, {0.5f, -1, {0, -1}}, {0.5f, -1, {1, 0}}, {0.5f, 1, {1, 0}}, {0.5f, 1, {0, 1}}, {0, 1, {0, 1}}});
}

MeshData CapsuleData()
{
    std::vector<Point> outline;
    // Each arc brings its own equator, at heights -0.5 and 0.5; joining these makes the straight
    // wall.
    AddArc(outline, -0.5f, -90, 0);
    AddArc(outline, 0.5f, 0, 90);
    return Turned(outline);
}

}

const std::shared_ptr<Mesh>& Mesh::Square()
{
    static const auto mesh = Make("Square", SquareData());
    return mesh;
}

const std::shared_ptr<Mesh>& Mesh::Cube()
{
    static const auto mesh = Make("Cube", CubeData());
    return mesh;
}

const std::shared_ptr<Mesh>& Mesh::Sphere()
{
    static const auto mesh = Make("Sphere", SphereData());
    return mesh;
}

const std::shared_ptr<Mesh>& Mesh::Cylinder()
{
    static const auto mesh = Make("Cylinder", CylinderData());
    return mesh;
}

const std::shared_ptr<Mesh>& Mesh::Capsule()
{
    static const auto mesh = Make("Capsule", CapsuleData());
    return mesh;
}

}
