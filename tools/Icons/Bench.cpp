/*
 * Turns simple descriptions such as profiles, lines and corners into surfaces of one mesh. Every
 * shape goes into the same Shape, under the place, colour and surface set last, so the order of
 * calls matters. Sculpted is the way in: it finds a registered recipe by name, lets it work on a
 * fresh Bench and takes the mesh and the turn from it.
 */
#include "Bench.h"

#include "Base/Errors.h"
#include "Wares.h"

#include <cmath>

namespace Icons {

using Figures::Along;
using Zelk::Engine::Cross;

// Replaces the place instead of adding to it, so calls do not pile up. The mirror stands
// outermost: x 0.5 ends at -0.5. Code that sets Shape.Place itself must multiply onto the present
// value to keep the mirror.
void Bench::Put(const Vec3& at, const Quat& turn, const Vec3& size)
{
    const Matrix seen{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {}};    // the world's x runs to the left
    Shape.Place = seen * Matrix::Of(at, turn, size);
}

void Bench::Of(Stuff stuff, const Color& color, float gloss)
{
    Shape.Ink(Lit(color, 0.86f), Lit(color, 1.08f));
    // The surface is worked out once and is the same at every point; only the ink varies.
    Shape.Picture = [surface = Surface(stuff, gloss)](float, float) { return surface; };
}

void Bench::Lathe(std::vector<Vec2> profile, int columns)
{
    std::vector<Vec3> rings;
    for (const Vec2& ring : profile)
        rings.push_back({ring.X, ring.Y, 0});
    Shape.Sheet(
        [&](float u, float v) {
            const Vec3 ring = Along(rings, v);
            // Keeps a curve that dips below zero near the axis from coming out on the other side.
            const float radius = std::max(ring.X, 0.0f);
            // Inside Bench plain Turn is the quaternion member, so the full circle has to be
            // called Icons::Turn.
            return Vec3{std::sin(u * Icons::Turn) * radius, ring.Y, std::cos(u * Icons::Turn) * radius};
        },
        columns, int(profile.size()) * 4);
}

void Bench::Facets(const std::vector<Vec2>& profile, int columns, float turn)
{
    // Every pair of neighbours gets a sheet of its own, which leaves a crease at each ring. Fewer
    // than two points add nothing. turn counts full circles, not degrees: with 6 columns, 1.0 / 12
    // puts a side where a corner was.
    for (size_t i = 0; i + 1 < profile.size(); i++)
        Shape.Sheet(
            [&](float u, float v) {
                const Vec2 ring = profile[i] + (profile[i + 1] - profile[i]) * v;
                const float angle = (u + turn) * Icons::Turn;
                return Vec3{std::sin(angle) * ring.X, ring.Y, std::cos(angle) * ring.X};
            },
            columns, 1);
}

// Line and radii are both stretched over v 0 to 1, so their counts need not match. The ends stay
// open; taper them or cover them with a ball.
void Bench::Pipe(const std::vector<Vec3>& line, const std::vector<float>& radii, int rows)
{
    std::vector<Vec3> sizes;
    for (const float radius : radii)
        sizes.push_back({radius, 0, 0});
    Shape.Sheet(
        [&](float u, float v) {
            const Vec3 way = (Along(line, std::min(v + 0.02f, 1.0f)) - Along(line, std::max(v - 0.02f, 0.0f))).Normalized();
            // side must not be parallel to the line. Crossing with z fails when the pipe runs
            // along z, so x takes over there.
            const Vec3 side = Cross(way, std::abs(way.Z) > 0.95f ? Vec3{1, 0, 0} : Vec3{0, 0, 1}).Normalized();
            return Along(line, v)
                   + (side * std::sin(u * Icons::Turn) + Cross(side, way) * std::cos(u * Icons::Turn))
                         * std::max(Along(sizes, v).X, 0.0f);
        },
        14, rows);
}

void Bench::Loop(const Vec3& at, float radius, float thick, const Quat& turn, float oval)
{
    Shape.Sheet(
        [&](float u, float v) {
            // v follows the loop, u goes round its tube. oval stretches only y, before turn is
            // applied.
            const float a = v * Icons::Turn, out = radius + std::cos(u * Icons::Turn) * thick;
            return at + turn * Vec3{std::cos(a) * out, std::sin(a) * out * oval, std::sin(u * Icons::Turn) * thick};
        },
        12, 40);
}

void Bench::Plate(const std::vector<Vec2>& corners, float z, float depth)
{
    // The whole part of at picks a corner, the rest goes towards the next: with 4 corners u 0.625
    // gives 2.5, halfway from corner 2 to 3. The remainder brings u 1 back to corner 0. corners
    // must not be empty.
    const auto edge = [&](float u) {
        const float at = u * float(corners.size());
        const auto i = size_t(at) % corners.size();
        return corners[i] + (corners[(i + 1) % corners.size()] - corners[i]) * (at - std::floor(at));
    };
    Vec2 middle;
    for (const Vec2& corner : corners)
        middle += corner * (1 / float(corners.size()));
    // The front fans out from the middle, so the whole outline must be visible from there, or the
    // sheet folds over itself.
    Shape.Sheet(
        [&](float u, float v) {
            const Vec2 at = middle + (edge(u) - middle) * v;
            return Vec3{at.X, at.Y, z + depth / 2};
        },
        int(corners.size()), 1);
    Shape.Sheet(
        [&](float u, float v) {
            const Vec2 at = edge(u);
            return Vec3{at.X, at.Y, z + depth * (0.5f - v)};
        },
        int(corners.size()), 1);
}

void Bench::Disc(const Vec3& at, float radius, float depth)
{
    // The lathe's axis is laid towards the viewer for this one shape, and the caller's place is
    // put back afterwards.
    const Matrix before = Shape.Place;
    Shape.Place = before * Matrix::Of(at, Quat::Euler(90, 0, 0), {1, 1, 1});
    Lathe({{0, -depth / 2},
           {radius * 0.9f, -depth / 2},
           {radius, -depth / 4},
           {radius, depth / 4},
           {radius * 0.9f, depth / 2},
           {radius * 0.9f, depth / 2},
           {0, depth / 2}},
          36);
    Shape.Place = before;
}

void Bench::Rock(const Vec3& at, const Vec3& radius, int seed)
{
    // The seed only shifts the waves, so the same seed gives the same rock. u goes through 2 and 3
    // whole waves, which closes the seam.
    const auto rough = [=](float u, float v) {
        return 0.84f + 0.16f * std::sin(u * Icons::Turn * 2 + float(seed) * 1.7f) * std::sin(v * 9 + float(seed))
               + 0.1f * std::sin(u * Icons::Turn * 3 + v * 7 + float(seed) * 2.3f);
    };
    Shape.Sheet(
        [&](float u, float v) {
            const float y = -std::cos(v * Icons::Turn / 2), around = std::sin(v * Icons::Turn / 2), out = rough(u, v);
            return at
                   + Vec3{std::sin(u * Icons::Turn) * around * radius.X, y * radius.Y,
                          std::cos(u * Icons::Turn) * around * radius.Z}
                         * out;
        },
        8, 6);
}

void Bench::Leaf(const Vec3& from, const Vec3& to, float width)
{
    // A leaf must not point straight at the viewer, as side would then have no length.
    const Vec3 way = to - from, side = Cross(way, {0, 0, 1}).Normalized();
    Shape.Sheet(
        [&](float u, float v) {
            // Zero at both ends and widest at v 0.42, nearer the stem. width is the half width.
            const float wide = std::sin(std::pow(v, 0.8f) * Icons::Turn / 2) * width, across = u * 2 - 1;
            return from + way * v + side * (across * wide)
                   + Vec3{0, 0, std::abs(across) * wide * 0.5f + std::sin(v * 3) * width * 0.4f};
        },
        4, 8);
}

std::vector<Vec2> Round(const Vec2& half, float corner)
{
    std::vector<Vec2> corners;
    for (int i = 0; i < 24; i++) {
        // The half step keeps points off the axes, so each quarter gets six. With half {1, 0.5}
        // and corner 0.2 the first is about {1.0, 0.33}. corner must not exceed the smaller half.
        const float a = (float(i) + 0.5f) / 24 * Turn, x = std::cos(a), y = std::sin(a);
        corners.push_back(
            {(x < 0 ? -1.0f : 1.0f) * (half.X - corner) + x * corner, (y < 0 ? -1.0f : 1.0f) * (half.Y - corner) + y * corner});
    }
    return corners;
}

Thing Sculpted(std::string_view name, std::vector<Color> colors)
{
    const auto ware = Ware::All().find(name);
    if (ware == Ware::All().end())
        throw Zelk::Base::MissingKey("nobody sculpted a " + std::string(name));
    Bench bench(std::move(colors));
    ware->second(bench);
    Thing thing;
    thing.Mesh = std::move(bench.Shape.Mesh);
    thing.Mesh.Weights.clear();
    // Mirroring x keeps turns about x and reverses those about y and z, so the turn has to match
    // what Put did to the mesh: -45 degrees about z becomes 45.
    const Quat& turn = bench.Turn;    // seen from the other side
    thing.Turn = {turn.X, -turn.Y, -turn.Z, turn.W};
    return thing;
}

}
