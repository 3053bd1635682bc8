#pragma once

#include "Engine/Render/Mesh.h"

#include <functional>
#include <string>
#include <vector>

namespace SampleWorld {

using Zelk::Engine::Color;
using Zelk::Engine::Matrix;
using Zelk::Engine::MeshData;
using Zelk::Engine::Quat;
using Zelk::Engine::Rect;
using Zelk::Engine::Vec2;
using Zelk::Engine::Vec3;

/// A mesh that is put together from simple parts. Slot, Uv and Tint hold for what is added next.
class Shape {
public:
    size_t Slot = 0;    // of the material
    Rect Uv{0, 0, 1, 1};
    Color Tint;

    Shape& With(const Rect& uv, const Color& tint = {}, size_t slot = 0);

    /// Seen from the side on which its corners run clockwise.
    void Quad(const Vec3& lowerLeft, const Vec3& upperLeft, const Vec3& upperRight, const Vec3& lowerRight);
    void Triangle(const Vec3& left, const Vec3& top, const Vec3& right);
    /// Six sides without the lower one; each shows the whole picture.
    void Box(const Vec3& middleOfFloor, const Vec3& size, bool withFloor = false);
    void Beam(const Vec3& from, const Vec3& to, float width, float height);    // four sides and no ends
    /// Rings around the upright axis; `profile` gives radius and height from the bottom up.
    void Turned(const Vec3& place, const std::vector<Vec2>& profile, int sides, bool smooth = true);
    void Column(const Vec3& place, float radius, float height, int sides = 6, float topRadius = -1);
    /// A sheet of (columns x rows) quads with smooth normals: `place(u, v)` for 0 .. 1, seen from where u runs to the right.
    /// `picture` tells where in the texture each place lies; else Uv does.
    void Sheet(int columns, int rows, const std::function<Vec3(float u, float v)>& place,
               const std::function<Vec2(float u, float v)>& picture = {});
    void Add(const Shape& other, const Matrix& place = {}, const Color& tint = {});

    void Round(size_t vertices, const Vec3& heart);    // the last ones are lit as if they lay on a ball

    /// Colours by place: shade under eaves, damp near the ground.
    void Tone(const std::function<float(const Vec3& at, const Vec3& normal)>& light);

    const MeshData& Mesh() const { return _mesh; }

private:
    uint32_t Vertex(const Vec3& place, const Vec3& normal, const Vec2& uv);
    std::vector<uint32_t>& Indices();

    MeshData _mesh;
};

inline Matrix Placed(const Vec3& at, float yaw = 0, const Vec3& scale = {1, 1, 1})
{
    return Matrix::Of(at, Quat::Euler(0, yaw, 0), scale);
}

/// A glTF file of meshes by name, for `Assets::Load<Mesh>("path#name")`.
std::string MeshFile(const std::vector<std::pair<std::string, Shape>>& meshes);

}
