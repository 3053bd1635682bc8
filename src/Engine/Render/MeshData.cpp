/*
 * Derives normals, tangents and bounds from the raw lists, and grows a mesh by another mesh or by
 * single quads. Indices are used unchecked, so they must name existing vertices, and lists must be
 * empty or as long as Vertices. Tangents build on normals, so ComputeNormals comes first.
 */
#include "Engine/Render/Mesh.h"

namespace Zelk::Engine {

void MeshData::ComputeNormals()
{
    Normals.assign(Vertices.size(), {});
    for (const Submesh& submesh : Submeshes)
        for (size_t i = 0; !submesh.Lines && i + 2 < submesh.Indices.size(); i += 3) {
            const uint32_t* corner = &submesh.Indices[i];
            const Vec3& a = Vertices[corner[0]];
            const Vec3 face = Cross(Vertices[corner[1]] - a, Vertices[corner[2]] - a);    // longer for larger triangles
            for (int k = 0; k < 3; k++)
                Normals[corner[k]] += face;
        }
    for (Vec3& normal : Normals) {
        // A vertex that no triangle uses, or whose faces cancel out, has length 0 and gets the
        // upward normal instead of a division by zero.
        const float length = normal.Length();
        normal = length > 0 ? normal / length : Vec3{0, 1, 0};
    }
}

void MeshData::ComputeTangents()
{
    std::vector<Vec3> along(Vertices.size()), up(Vertices.size());
    Tangents.assign(Vertices.size(), {1, 0, 0, 1});
    if (Uv.empty() || Normals.empty())
        return;
    for (const Submesh& submesh : Submeshes)
        for (size_t i = 0; !submesh.Lines && i + 2 < submesh.Indices.size(); i += 3) {
            const uint32_t* corner = &submesh.Indices[i];
            const Vec3 b = Vertices[corner[1]] - Vertices[corner[0]], c = Vertices[corner[2]] - Vertices[corner[0]];
            const Vec2 s = Uv[corner[1]] - Uv[corner[0]], t = Uv[corner[2]] - Uv[corner[0]];
            // Twice the signed area in texture space; 0 means the coordinates give no direction.
            // For the first triangle of a unit quad, b = (0, 1, 0), c = (1, 1, 0), s = (0, 1) and
            // t = (1, 1), so area is -1, along gets (1, 0, 0) and up gets (0, 1, 0).
            const float area = s.X * t.Y - t.X * s.Y;
            if (area == 0)
                continue;
            for (int k = 0; k < 3; k++) {
                along[corner[k]] += (b * t.Y - c * s.Y) / area;
                up[corner[k]] += (c * s.X - b * t.X) / area;
            }
        }
    for (size_t i = 0; i < Vertices.size(); i++) {
        // Taking away the share along the normal leaves a tangent at right angles to it. If
        // nothing is left, the default from above stays. W is -1 where the cross product points
        // against growing v.
        const Vec3 tangent = (along[i] - Normals[i] * Dot(Normals[i], along[i])).Normalized();
        if (tangent != Vec3())
            Tangents[i] = {tangent.X, tangent.Y, tangent.Z, Dot(Cross(Normals[i], tangent), up[i]) < 0 ? -1.0f : 1.0f};
    }
}

Bounds MeshData::ComputeBounds() const
{
    if (Vertices.empty())
        return {};
    Vec3 min = Vertices[0], max = min;
    for (const Vec3& v : Vertices) {
        min = {std::min(min.X, v.X), std::min(min.Y, v.Y), std::min(min.Z, v.Z)};
        max = {std::max(max.X, v.X), std::max(max.Y, v.Y), std::max(max.Z, v.Z)};
    }
    return Bounds::Between(min, max);
}

namespace {
/// A list that only one of two meshes has is filled up for the other.
template <typename T>
void AppendList(std::vector<T>& to, size_t had, const std::vector<T>& from, size_t more, const T& fill)
{
    if (to.empty() && from.empty())
        return;
    // The list has either had elements or none, so this fills only a missing one. With 4 old and 3
    // new vertices and no list in the other mesh, the last resize adds 3 fills behind the 4 old
    // values.
    to.resize(had, fill);
    to.insert(to.end(), from.begin(), from.end());
    to.resize(had + more, fill);
}
}

void MeshData::Append(const MeshData& other, const Matrix& place)
{
    const size_t had = Vertices.size(), more = other.Vertices.size();
    AppendList(Normals, had, other.Normals, more, {0, 1, 0});
    AppendList(Tangents, had, other.Tangents, more, {1, 0, 0, 1});
    AppendList(Uv, had, other.Uv, more, {});
    AppendList(Uv2, had, other.Uv2, more, {});
    AppendList(Colors, had, other.Colors, more, {});
    AppendList(Weights, had, other.Weights, more, {});
    Vertices.resize(had + more);
    std::ranges::transform(other.Vertices, Vertices.begin() + ptrdiff_t(had), [&](const Vec3& v) { return place.Point(v); });

    const bool mirrored = place.Determinant() < 0;
    // Cross products of the axes keep normals perpendicular under uneven scale. With x doubled,
    // normal (1, 1, 0) becomes (1, 2, 0), still at right angles to the edge (-1, 1, 0), now (-2,
    // 1, 0). Under a mirroring matrix they come out reversed, hence the factor -1.
    const Matrix upright{Cross(place.Up, place.Forward), Cross(place.Forward, place.Right), Cross(place.Right, place.Up), {}};
    for (size_t i = had; i < Normals.size(); i++)
        Normals[i] = upright.Direction(Normals[i]).Normalized() * (mirrored ? -1 : 1);
    for (size_t i = had; i < Tangents.size(); i++) {
        const Vec3 t = place.Direction({Tangents[i].X, Tangents[i].Y, Tangents[i].Z}).Normalized();
        Tangents[i] = {t.X, t.Y, t.Z, mirrored ? -Tangents[i].W : Tangents[i].W};
    }

    if (Submeshes.size() < other.Submeshes.size())
        Submeshes.resize(other.Submeshes.size());
    for (size_t s = 0; s < other.Submeshes.size(); s++) {
        const Submesh& from = other.Submeshes[s];
        std::vector<uint32_t>& to = Submeshes[s].Indices;
        const size_t first = to.size();
        // An empty submesh must not change how the indices already here are drawn.
        if (!from.Indices.empty())
            Submeshes[s].Lines = from.Lines;
        to.resize(first + from.Indices.size());
        std::ranges::transform(from.Indices, to.begin() + ptrdiff_t(first),
                               [&](uint32_t index) { return index + uint32_t(had); });
        // Mirroring turns triangles round; swapping two corners makes the same side visible again.
        for (size_t i = first; mirrored && !from.Lines && i + 2 < to.size(); i += 3)
            std::swap(to[i + 1], to[i + 2]);
    }
}

void MeshData::AddQuad(const Vec3& lowerLeft, const Vec3& upperLeft, const Vec3& upperRight, const Vec3& lowerRight,
                       const Rect& uv, const Color& color)
{
    const auto first = uint32_t(Vertices.size());
    Vertices.insert(Vertices.end(), {lowerLeft, upperLeft, upperRight, lowerRight});
    // Earlier vertices without coordinates get zeros, so the new four line up with their vertices.
    // Normals, tangents and weights are not extended: if present, they must be filled up before a
    // Mesh checks the data.
    Uv.resize(first);
    Uv.insert(Uv.end(), {{uv.X, uv.Y}, {uv.X, uv.Top()}, {uv.Right(), uv.Top()}, {uv.Right(), uv.Y}});
    Colors.resize(first);
    Colors.insert(Colors.end(), 4, color);
    if (Submeshes.empty())
        Submeshes.emplace_back();
    for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
        Submeshes[0].Indices.push_back(first + corner);
}

}
