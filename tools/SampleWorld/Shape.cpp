/*
 * Builds meshes from simple parts and turns them into a glTF file. Quads, triangles, rings and
 * sheets append vertices to one shared list, then put their numbers into the submesh of the
 * current slot, so Slot, Uv and Tint have to be set before a part is added. Round and Tone change
 * vertices that are already there. MeshFile takes the finished shapes, splits them by submesh and
 * mirrors them for the file's axes.
 */
#include "Shape.h"

#include "Base/Format.h"
#include "TestData/GlbWriter.h"

#include <cmath>
#include <numbers>

namespace SampleWorld {

using Zelk::Engine::Cross;
using Zelk::Engine::Dot;

namespace {
constexpr float Turn = 2 * std::numbers::pi_v<float>;
}

// What is left out falls back to its default: With(uv) alone also resets the tint and sets the
// slot to 0.
Shape& Shape::With(const Rect& uv, const Color& tint, size_t slot)
{
    Uv = uv, Tint = tint, Slot = slot;
    return *this;
}

// Fits uv into the rectangle Uv: with Uv {0.5, 0, 0.25, 0.5} the corner {1, 1} lands at {0.75,
// 0.5}. The four lists grow together, so one number serves them all.
uint32_t Shape::Vertex(const Vec3& place, const Vec3& normal, const Vec2& uv)
{
    _mesh.Vertices.push_back(place);
    _mesh.Normals.push_back(normal);
    _mesh.Uv.push_back({Uv.X + Uv.Width * uv.X, Uv.Y + Uv.Height * uv.Y});
    _mesh.Colors.push_back(Tint);
    return uint32_t(_mesh.Vertices.size() - 1);
}

std::vector<uint32_t>& Shape::Indices()
{
    // A submesh's place is its slot, so slots passed over get empty ones. Growing can move the
    // lists; don't keep the reference across a change of slot.
    if (_mesh.Submeshes.size() <= Slot)
        _mesh.Submeshes.resize(Slot + 1);
    return _mesh.Submeshes[Slot].Indices;
}

void Shape::Quad(const Vec3& lowerLeft, const Vec3& upperLeft, const Vec3& upperRight, const Vec3& lowerRight)
{
    // Taken from the diagonals, so that four corners which don't quite lie in one plane still
    // share one normal.
    const Vec3 normal = Cross(upperRight - lowerLeft, lowerRight - upperLeft).Normalized();
    const uint32_t a = Vertex(lowerLeft, normal, {0, 0});
    Vertex(upperLeft, normal, {0, 1}), Vertex(upperRight, normal, {1, 1}), Vertex(lowerRight, normal, {1, 0});
    Indices().insert(Indices().end(), {a, a + 1, a + 2, a, a + 2, a + 3});
}

void Shape::Triangle(const Vec3& left, const Vec3& top, const Vec3& right)
{
    const Vec3 normal = Cross(top - left, right - left).Normalized();
    const uint32_t a = Vertex(left, normal, {0, 0});
    Vertex(top, normal, {0.5f, 1}), Vertex(right, normal, {1, 0});
    Indices().insert(Indices().end(), {a, a + 1, a + 2});
}

void Shape::Box(const Vec3& middle, const Vec3& size, bool withFloor)
{
    const float l = middle.X - size.X / 2, r = middle.X + size.X / 2, b = middle.Y, t = b + size.Y, n = middle.Z - size.Z / 2,
                f = middle.Z + size.Z / 2;
    Quad({l, b, n}, {l, t, n}, {r, t, n}, {r, b, n});
    Quad({r, b, f}, {r, t, f}, {l, t, f}, {l, b, f});
    Quad({l, b, f}, {l, t, f}, {l, t, n}, {l, b, n});
    Quad({r, b, n}, {r, t, n}, {r, t, f}, {r, b, f});
    Quad({l, t, n}, {l, t, f}, {r, t, f}, {r, t, n});
    if (withFloor)
        Quad({l, b, f}, {l, b, n}, {r, b, n}, {r, b, f});
}

void Shape::Beam(const Vec3& from, const Vec3& to, float width, float height)
{
    // A nearly upright beam takes Z as its helper, since Y crossed with a way along Y is zero and
    // would give no side.
    const Vec3 way = (to - from).Normalized(),
               side = Cross(std::abs(way.Y) > 0.99f ? Vec3{0, 0, 1} : Vec3{0, 1, 0}, way).Normalized() * (width / 2),
               up = Cross(way, side).Normalized() * (height / 2);
    const Vec3 corners[] = {-side - up, -side + up, side + up, side - up};
    for (int i = 0; i < 4; i++)
        Quad(from + corners[(i + 1) % 4], to + corners[(i + 1) % 4], to + corners[i], from + corners[i]);
}

void Shape::Turned(const Vec3& place, const std::vector<Vec2>& profile, int sides, bool smooth)
{
    for (size_t ring = 0; ring + 1 < profile.size(); ring++) {
        const Vec2 &low = profile[ring], &high = profile[ring + 1];
        // From radius 1 to 0 over a height of 1 this is atan2(1, 1), so the normal tips up by 45
        // degrees; a straight wall gives 0.
        const float slope = std::atan2(low.X - high.X, high.Y - low.Y);    // of the normal
        for (int i = 0; i < sides; i++) {
            // Sides share no vertices, so u can reach 1 at the seam instead of dropping back to 0,
            // and flat sides can keep their own normals.
            const auto corner = [&](int step, const Vec2& at, float v) {
                const float angle = float(i + step) * Turn / float(sides),
                            face = smooth ? angle : (float(i) + 0.5f) * Turn / float(sides);
                const Vec3 normal{std::cos(face) * std::cos(slope), std::sin(slope), std::sin(face) * std::cos(slope)};
                return Vertex(place + Vec3{std::cos(angle) * at.X, at.Y, std::sin(angle) * at.X}, normal,
                              {float(i + step) / float(sides), v});
            };
            const float v0 = float(ring) / float(profile.size() - 1), v1 = float(ring + 1) / float(profile.size() - 1);
            const uint32_t a = corner(0, low, v0), b = corner(0, high, v1), c = corner(1, high, v1), d = corner(1, low, v0);
            // At radius 0 two corners coincide and one triangle would have no area. It is left
            // out, but its vertices still count.
            if (high.X > 0)
                Indices().insert(Indices().end(), {a, b, c});
            if (low.X > 0)
                Indices().insert(Indices().end(), {a, c, d});
        }
    }
}

void Shape::Column(const Vec3& place, float radius, float height, int sides, float topRadius)
{
    Turned(place, {{radius, 0}, {topRadius < 0 ? radius : topRadius, height}}, sides);
}

void Shape::Sheet(int columns, int rows, const std::function<Vec3(float, float)>& place,
                  const std::function<Vec2(float, float)>& picture)
{
    const uint32_t first = uint32_t(_mesh.Vertices.size());
    for (int row = 0; row <= rows; row++)
        for (int column = 0; column <= columns; column++) {
            const float u = float(column) / float(columns), v = float(row) / float(rows), step = 0.01f;
            // The normal comes from places a step to either side. Clamping keeps those within 0 ..
            // 1 and, at the top row, measures at 0.98, where a sheet that closes to a point still
            // has some width.
            const float x = std::clamp(u, step, 1 - step),
                        y = std::clamp(v, step, 1 - 2 * step);    // where edges meet there is no across
            // On a sheet one unit wide and high the product is only 0.02 * 0.02 = 0.0004 long; the
            // factor makes it 0.4 before it is normalized.
            const Vec3 across = place(x + step, y) - place(x - step, y), up = place(x, y + step) - place(x, y - step);
            Vertex(place(u, v), (Cross(up, across) * 1000).Normalized(), {u, v});
            if (picture)
                _mesh.Uv.back() = picture(u, v);
        }
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++) {
            // A row holds columns + 1 vertices: with 3 columns, the quad at column 1, row 1 has a
            // = first + 5 and b = first + 9, right above it.
            const uint32_t a = first + uint32_t(column + row * (columns + 1)), b = a + uint32_t(columns) + 1;
            Indices().insert(Indices().end(), {a, b, b + 1, a, b + 1, a + 1});
        }
}

void Shape::Add(const Shape& other, const Matrix& place, const Color& tint)
{
    // Tinted as a copy, so the other shape stays as it is and can be added again in another
    // colour.
    MeshData tinted = other._mesh;
    for (Color& color : tinted.Colors)
        color = color * tint;
    _mesh.Append(tinted, place);
}

void Shape::Round(size_t vertices, const Vec3& heart)
{
    // The count must not exceed the vertices there are. A Turned with 6 sides and 3 profile
    // points, for example, has just added 6 * 4 * 2 = 48.
    for (size_t i = _mesh.Vertices.size() - vertices; i < _mesh.Vertices.size(); i++)
        _mesh.Normals[i] = (_mesh.Vertices[i] - heart).Normalized();
}

void Shape::Tone(const std::function<float(const Vec3&, const Vec3&)>& light)
{
    for (size_t i = 0; i < _mesh.Vertices.size(); i++) {
        Color& color = _mesh.Colors[i];
        const float by = light(_mesh.Vertices[i], _mesh.Normals[i]);
        color = {color.R * by, color.G * by, color.B * by, color.A};
    }
}

std::string MeshFile(const std::vector<std::pair<std::string, Shape>>& meshes)
{
    TestData::GlbWriter file;
    std::string list, nodes, roots;
    int count = 0;
    for (const auto& [name, shape] : meshes) {
        const MeshData& mesh = shape.Mesh();
        nodes += Zelk::Base::Format(R"({0}{{"name": "{1}", "mesh": {2}}})", list.empty() ? "" : ", ", name, count);
        roots += (list.empty() ? "" : ", ") + std::to_string(count++);
        std::string primitives;
        for (const MeshData::Submesh& submesh : mesh.Submeshes) {    // each with its own vertices
            std::vector<float> places, normals, uv, colors;
            // Maps the shape's vertices to the submesh's own; UINT16_MAX marks those not taken
            // yet. With 16 bits and that mark, a submesh has room for 65535 vertices at most.
            std::vector<uint16_t> indices, numbers(mesh.Vertices.size(), UINT16_MAX);
            const auto use = [&](uint32_t i) {
                if (numbers[i] == UINT16_MAX) {    // the file's axes are right-handed, its light is linear
                    const Vec3 &at = mesh.Vertices[i], &normal = mesh.Normals[i];
                    const Color& c = mesh.Colors[i];
                    numbers[i] = uint16_t(places.size() / 3);
                    places.insert(places.end(), {-at.X, at.Y, at.Z});
                    normals.insert(normals.end(), {-normal.X, normal.Y, normal.Z});
                    uv.insert(uv.end(), {mesh.Uv[i].X, 1 - mesh.Uv[i].Y});
                    colors.insert(colors.end(), {c.R * c.R, c.G * c.G, c.B * c.B});
                }
                indices.push_back(numbers[i]);
            };
            // Mirroring X turns the triangles round, so the last two corners change places: 0, 1,
            // 2 is written as 0, 2, 1.
            for (size_t i = 0; i + 2 < submesh.Indices.size(); i += 3)
                use(submesh.Indices[i]), use(submesh.Indices[i + 2]), use(submesh.Indices[i + 1]);
            const int corners = int(places.size() / 3);
            primitives += Zelk::Base::Format(
                R"({0}{{"attributes": {{"POSITION": {1}, "NORMAL": {2}, "TEXCOORD_0": {3}, "COLOR_0": {4}}}, "indices": {5}}})",
                primitives.empty() ? "" : ", ", file.Floats("VEC3", places, corners), file.Floats("VEC3", normals, corners),
                file.Floats("VEC2", uv, corners), file.Floats("VEC3", colors, corners),
                file.Shorts("SCALAR", indices, int(indices.size())));
        }
        // Must come last in the loop: nodes and roots look at whether list is empty to know if
        // they need a comma.
        list += Zelk::Base::Format(R"({0}{{"name": "{1}", "primitives": [{2}]}})", list.empty() ? "" : ", ", name, primitives);
    }
    return file.Bytes("\"meshes\": [" + list + "], \"nodes\": [" + nodes + "], \"scenes\": [{\"nodes\": [" + roots + "]}]");
}

}
