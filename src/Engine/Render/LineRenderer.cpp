/*
 * Turns points into a flat coloured band. Draw walks the points in world space and makes
 * cross-sections, each with a centre, a sideways offset of half the width and the length covered
 * so far. Each section gives two vertices, each neighbouring pair two triangles, and ColorAt the
 * colour by share of the whole length.
 */
#include "Engine/Render/LineRenderer.h"

#include "Base/Numbers.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/SpriteRenderer.h"

namespace Zelk::Engine {

namespace {
// A cosine of 0.8 is a turn of about 37 degrees.
constexpr float SharpTurn = 0.8f;    // cosine; gentler ones need no corner vertices
}

LineRenderer::LineRenderer()
{
    SetMaterial(SpriteRenderer::DefaultMaterial());
    CastShadows = Shadows::Off;
}

Bounds LineRenderer::LocalBounds() const
{
    if (Points.empty())
        return {};
    Bounds bounds{Points[0], {}};
    for (const Vec3& point : Points)
        bounds.Include(point);
    // The band may face any way, so half its width is added along all three axes.
    bounds.Extents += Vec3{1, 1, 1} * (Width / 2);
    return bounds;
}

Bounds LineRenderer::WorldBounds() const { return InWorld ? LocalBounds() : LocalBounds().Through(MyNode().World()); }

Engine::Color LineRenderer::ColorAt(float along) const
{
    if (Colors.empty())
        return {};
    // Stops at the first key at or beyond the place and blends from the one before, which needs
    // sorted keys. With keys at 0.2 and 0.6, 0.3 lies a quarter of the way between them.
    for (size_t i = 0; i < Colors.size(); i++)
        if (along <= Colors[i].At) {
            if (i == 0)
                break;
            const Key &before = Colors[i - 1], &after = Colors[i];
            return Lerp(before.Color, after.Color, (along - before.At) / std::max(after.At - before.At, 1e-6f));
        }
    return along <= Colors[0].At ? Colors[0].Color : Colors.back().Color;
}

void LineRenderer::Draw(DrawList& list) const
{
    const size_t count = Points.size();
    if (count < 2 || !Material())
        return;
    const Matrix place = InWorld ? Matrix() : MyNode().World();

    // Cross-sections: one where the line goes on, several where it turns and has corner vertices.
    struct Section {
        Vec3 Center, Side;
        float Along;
    };
    // Kept between calls to reuse its memory, so two Draws must not run at the same time.
    static auto& sections = *new std::vector<Section>();
    sections.clear();
    float length = 0;
    const auto way = [&](size_t from, size_t to) { return (place.Point(Points[to]) - place.Point(Points[from])).Normalized(); };
    // A closed line visits its first point once more: four points give sections at 0, 1, 2, 3 and
    // 0.
    for (size_t i = 0; i < count + (Closed ? 1 : 0); i++) {
        const size_t at = i % count, before = (at + count - 1) % count, after = (at + 1) % count;
        const bool first = !Closed && at == 0, last = !Closed && at == count - 1;
        // An open end has a neighbour on one side only, so there both directions are the same.
        const Vec3 in = first ? way(at, after) : way(before, at), out = last ? in : way(at, after);
        const Vec3 center = place.Point(Points[at]);
        if (i)
            length += Distance(center, sections.back().Center);
        const Vec3 facing = FacesView ? center - list.Viewer() : place.Forward;
        // With two corner vertices a sharp corner gets three sections at one centre, whose
        // directions go from in to out at 0, 0.5 and 1. Otherwise a single section takes the
        // direction halfway between them.
        const int turns = CornerVertices > 0 && Dot(in, out) < SharpTurn ? CornerVertices + 1 : 1;
        for (int turn = 0; turn < turns; turn++) {
            const Vec3 along = (turns == 1 ? in + out : Lerp(in, out, float(turn) / float(turns - 1))).Normalized();
            sections.push_back({center, Cross(facing, along).Normalized() * (Width / 2), length});
        }
    }

    const DrawList::Triangles band = list.AddTriangles(*Material(), sections.size() * 2, (sections.size() - 1) * 6);
    for (size_t i = 0; i < sections.size(); i++) {
        const Section& s = sections[i];
        // If all points coincide the length is 0, and the division is avoided.
        const float along = length > 0 ? s.Along / length : 0;
        const Engine::Color color = ColorAt(along);
        band.Vertices[i * 2] = {s.Center - s.Side, color, {along, 0}, {}};
        band.Vertices[i * 2 + 1] = {s.Center + s.Side, color, {along, 1}, {}};
    }
    for (uint32_t i = 0; i + 1 < sections.size(); i++) {
        // Section i owns vertices 2i and 2i + 1. For i = 1 the triangles are 2, 3, 5 and 2, 5, 4.
        const uint32_t corner = i * 2, corners[] = {corner, corner + 1, corner + 3, corner, corner + 3, corner + 2};
        std::copy(std::begin(corners), std::end(corners), band.Indices.begin() + i * 6);
    }
}

}
