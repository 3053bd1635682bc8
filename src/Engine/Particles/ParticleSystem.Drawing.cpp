/*
 * Turns a system's living particles into vertices, as quads or as copies of a mesh. Draw reads the
 * record alone, so material, block and sorting must have been put there beforehand by Show. It
 * picks a way to draw, finds each particle's place relative to the viewer and the two half sides
 * of its quad, and writes four corners for it. Sorted systems go through one list shared by all
 * calls, so two of them must not be drawn at the same time.
 */
#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Core/Four.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/Programs.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace Zelk::Engine {

namespace {

/// A particle as the viewer sees it; places are counted from him.
struct Seen {
    // Points into the particle lists and is good just for the one drawing.
    const Particle* Particle;
    Vec3 Place;
    // Depth along the view, not distance, so that particles side by side count as equally far.
    float Far;
};

/// How large a unit is there. Most effects are as large as they were made.
float ScaleOf(const Matrix& place)
{
    constexpr float unseen = 1e-4f;
    const float volume = std::abs(place.Determinant());
    return std::abs(volume - 1) < unseen ? 1 : std::cbrt(volume);
}

/// From the middle to the right and to the upper edge.
struct Sides {
    Vec3 Right, Up;
};

// Turns clockwise: at 90 degrees the upper edge points to where the right was. `size` is half an
// edge, as the sides are counted from the middle.
Sides Turned(const Vec3& right, const Vec3& up, const Particle& p, float size)
{
    if (p.Rotation == 0)
        return {right * size, up * size};
    const float sine = std::sin(p.Rotation * Particle::ToRadians) * size,
                cosine = std::cos(p.Rotation * Particle::ToRadians) * size;
    return {right * cosine - up * sine, right * sine + up * cosine};
}

/// A battle has thousands of them, so that their numbers are written four at once.
void PutCorners(Vertex* corners, const Vec3& middle, const Sides& sides, const Rect& picture, const Particle& p)
{
    struct Packed {    // a vertex
        Four PlaceAndRed, ColorAndLeft;
        float Bottom, Life, Chance;
    };
    // Measured to the end of the last number, since the alignment of Four may add padding behind
    // it that must not be copied. It checks the size alone; the order of the fields has to match
    // Vertex, too.
    static_assert(offsetof(Packed, Chance) + sizeof(float) == sizeof(Vertex));
    const Color& c = p.Color;
    // Red rides in the fourth number of the place. The sides have 0 there, so adding and
    // subtracting them leaves it as it is.
    const Four at{middle.X, middle.Y, middle.Z, c.R}, right{sides.Right.X, sides.Right.Y, sides.Right.Z, 0},
        up{sides.Up.X, sides.Up.Y, sides.Up.Z, 0};
    const auto put = [&](int number, const Four& place, float x, float y) {
        const Packed vertex{place, {c.G, c.B, c.A, x}, y, p.Age / p.Lifetime, p.Chance};
        std::memcpy(&corners[number], &vertex, sizeof(Vertex));
    };
    const float left = picture.X, bottom = picture.Y;
    put(0, at - right - up, left, bottom);
    put(1, at - right + up, left, bottom + picture.Height);
    put(2, at + right + up, left + picture.Width, bottom + picture.Height);
    put(3, at + right - up, left + picture.Width, bottom);
}

// Pictures count from the upper left, but Y grows upwards. With 4 columns and 2 rows, a Frame of
// 0.7 gives 5.6 and so number 5: second column, lower row, X 0.25 and Y 0. A Frame of 1 would give
// 8 and is held at 7.
Rect PictureOf(const ParticleSettings& s, const Particle& p)
{
    const int columns = std::max(s.Columns, 1), rows = std::max(s.Rows, 1), count = columns * rows;
    if (count == 1)
        return {0, 0, 1, 1};
    const int number = std::clamp(int(p.Frame * float(count)), 0, count - 1);
    const float width = 1 / float(columns), height = 1 / float(rows);
    return {float(number % columns) * width, 1 - float(number / columns + 1) * height, width, height};
}

}

void ParticleSystem::Running::Draw(DrawList& list) const
{
    const ParticleSettings& s = *Settings;
    const std::span<const Particle> particles = Particles();
    if (particles.empty() || !Material)
        return;
    list.Use({.Center = World.Center, .Block = Block, .SortingLayer = SortingLayer, .SortingOrder = SortingOrder});
    // Layer has a single bit set, and the count of zeros below it gives its number back: 32 is
    // layer 5.
    if (!list.ForShadows() && Programs::IsLit(*Material->Shader()))
        list.Light(World, std::countr_zero(Layer), ReceivesShadows);
    // Particles in the world got the node's scale at birth; applying it again would count it
    // twice.
    const float scale = s.InWorld ? 1 : ScaleOf(Place);
    if (s.Drawn == ParticleSettings::Look::Mesh) {
        DrawMeshes(list, {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, Place.Position}, scale);
        return;
    }

    // Counted from the viewer, so that neighbours with the same material are one drawing.
    const Vec3 viewer = list.Viewer(), origin = Place.Position - viewer;
    // Room for four corners for each particle, so `draw` must run exactly once for each of them.
    Vertex* corner = list.AddQuads(*Material, particles.size(), {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, viewer}).data();
    const auto placeOf = [&](const Particle& p) {
        // In the node's space, the two large positions are subtracted first and the small offset
        // is added afterwards, which keeps its precision far from the world's origin.
        return s.InWorld ? p.Position - viewer : Place.Direction(p.Position) + origin;
    };
    const auto draw = [&](const Particle& p, Vec3 middle) {
        const float half = p.Size * scale / 2;
        Sides sides;
        switch (s.Drawn) {
        case ParticleSettings::Look::Flat: {
            // The node's heading laid flat, so that the pictures turn with it on the ground.
            const Vec3 forward = Vec3{Place.Forward.X, 0, Place.Forward.Z}.Normalized();
            sides = Turned({forward.Z, 0, -forward.X}, forward, p, half);
            break;
        }
        case ParticleSettings::Look::Upright:
            sides = Turned(Cross({0, 1, 0}, list.Forward()).Normalized(), {0, 1, 0}, p, half);
            break;
        case ParticleSettings::Look::Stretched: {
            const Vec3 velocity = s.InWorld ? p.Velocity : Place.Direction(p.Velocity), way = velocity.Normalized();
            // With a size of 1, Length 2, SpeedLength 0.1 and a speed of 10, this is 1 + 0.5 =
            // 1.5, half of the whole length of 3. The middle then moves back by 1, and the head
            // stays 0.5 ahead of the particle, as without stretching.
            const float length = half * s.Length + velocity.Length() * s.SpeedLength / 2;
            // `middle` is also the line of sight, so the side is at right angles to it and to the
            // flight, and shows the viewer the full width.
            const Vec3 side = Cross(way, middle).Normalized();
            sides = {side * half, way * length};
            middle -= way * (length - half);    // its head flies where the particle is
            break;
        }
        default: sides = Turned(list.Right(), list.Up(), p, half);
        }
        PutCorners(corner, middle, sides, PictureOf(s, p), p);
        corner += 4;
    };
    if (!s.Sorted) {
        for (const Particle& p : particles)
            draw(p, placeOf(p));
        return;
    }
    static auto& all = *new std::vector<Seen>();
    all.clear();
    for (const Particle& p : particles) {
        const Vec3 place = placeOf(p);
        all.push_back({&p, place, Dot(place, list.Forward())});
    }
    // Equally far ones keep their order in the list; otherwise they could change places from frame
    // to frame and flicker.
    std::sort(all.begin(), all.end(),
              [](const Seen& a, const Seen& b) { return a.Far != b.Far ? a.Far > b.Far : a.Particle < b.Particle; });
    for (const Seen& each : all)
        draw(*each.Particle, each.Place);
}

// Writes one copy of the first submesh for each particle, with vertices relative to `place`, which
// has no rotation or scale of its own.
void ParticleSystem::Running::DrawMeshes(DrawList& list, const Matrix& place, float scale) const
{
    const ParticleSettings& s = *Settings;
    const std::span<const Particle> particles = Particles();
    if (!s.Mesh || !s.Mesh->SubmeshCount())
        return;
    const MeshData& mesh = s.Mesh->Data();
    const std::vector<uint32_t>& indices = mesh.Submeshes[0].Indices;
    const size_t each = mesh.Vertices.size(), count = particles.size();
    const DrawList::Triangles all = list.AddTriangles(*Material, each * count, indices.size() * count, place);
    for (size_t i = 0; i < count; i++) {
        const Particle& p = particles[i];
        // Each particle tumbles around an axis made from its chance. The fixed 0.4 keeps it from
        // being zero: a chance of 0.5 gives 0, 0.4, 0, which is straight up.
        const Vec3 axis{p.Chance - 0.5f, 0.4f, std::fmod(p.Chance * 7, 1.0f) - 0.5f};
        const Vec3 at = s.InWorld ? p.Position - place.Position : Place.Direction(p.Position);
        const Matrix turned = Matrix::Of(at, Quat::AngleAxis(p.Rotation, axis.Normalized()), Vec3{1, 1, 1} * (p.Size * scale));
        for (size_t k = 0; k < each; k++)
            all.Vertices[i * each + k] = {turned.Point(mesh.Vertices[k]),
                                          mesh.Colors.empty() ? p.Color : p.Color * mesh.Colors[k],
                                          mesh.Uv.empty() ? Vec2() : mesh.Uv[k],
                                          {p.Age / p.Lifetime, p.Chance}};
        // Indices count from the start of their own copy: with 24 vertices, those of the third
        // begin at 48.
        for (size_t k = 0; k < indices.size(); k++)
            all.Indices[i * indices.size() + k] = uint32_t(i * each) + indices[k];
    }
}

}
