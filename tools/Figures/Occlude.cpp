/*
 * Darkens vertex colours where other surfaces stand close by, so that folds and joints look
 * shaded. The triangles of the given shapes go into one tree of boxes, so one shape can shade
 * another. Each vertex then sends out short rays, and how far they get decides how much of its
 * colour stays. The tree is complete before the vertices are shared out in parallel, and is only
 * read from then on. Colours are multiplied in place, so a second call would darken them again.
 */
#include "Sculpt.h"

#include "Engine/Core/Parallel.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Figures {

using Zelk::Engine::Cross;
using Zelk::Engine::Dot;

namespace {

/// Triangles in boxes within boxes, so that a ray meets few of them.
class Triangles {
public:
    explicit Triangles(std::span<Shape* const> shapes)
    {
        for (const Shape* shape : shapes) {
            const auto& indices = shape->Mesh.Submeshes.empty() ? std::vector<uint32_t>() : shape->Mesh.Submeshes[0].Indices;
            for (size_t i = 0; i + 2 < indices.size(); i += 3) {
                const auto corner = [&](size_t k) { return shape->Mesh.Vertices[indices[i + k]]; };
                Triangle t{corner(0), corner(1) - corner(0), corner(2) - corner(0)};
                // Swapping the sides turns their cross product round, so that it agrees with the
                // normal at the first corner. The `outsides` test relies on this.
                if (Dot(Cross(t.Side, t.Other), shape->Mesh.Normals[indices[i]]) < 0)
                    std::swap(t.Side, t.Other);
                _all.push_back(t);
            }
        }
        // Runs even without triangles: Hit starts at box 0, which therefore has to exist.
        Divide(0, _all.size());
    }

    /// How far something is, at most `reach`; with `outsides` only what turns its outside to the ray.
    float Hit(const Vec3& from, const Vec3& way, float reach, bool outsides) const
    {
        // Dividing by a plain zero would give infinity, and that times zero is not a number when a
        // ray starts exactly on a box's face.
        const auto over = [](float step) { return 1 / (step == 0 ? 1e-9f : step); };
        return Hit({from, way, {over(way.X), over(way.Y), over(way.Z)}, outsides}, reach, 0);
    }

private:
    struct Ray {
        Vec3 From, Way, OverWay;    // OverWay: one divided by it
        bool Outsides;
    };
    struct Triangle {    // its outside is where Side x Other points
        Vec3 Corner, Side, Other;
    };
    struct Box {
        Vec3 Low, High;
        size_t First, End, Inner;    // Inner: the second one within it, 0: none; the first follows it
    };

    float Hit(const Ray& ray, float reach, size_t box) const
    {
        const Box& b = _boxes[box];
        float near = 0, far = reach;
        const auto cut = [&](float low, float high, float from, float overWay) {
            const float a = (low - from) * overWay, c = (high - from) * overWay;
            near = std::max(near, std::min(a, c)), far = std::min(far, std::max(a, c));
        };
        cut(b.Low.X, b.High.X, ray.From.X, ray.OverWay.X);
        cut(b.Low.Y, b.High.Y, ray.From.Y, ray.OverWay.Y);
        cut(b.Low.Z, b.High.Z, ray.From.Z, ray.OverWay.Z);
        if (near > far)
            return reach;
        // What the first half finds becomes the reach for the second: after a hit at 0.1, boxes
        // that begin further off than 0.1 are passed over.
        if (b.Inner)
            return Hit(ray, Hit(ray, reach, box + 1), b.Inner);
        for (size_t i = b.First; i < b.End; i++)
            reach = std::min(reach, Hit(_all[i], ray, reach));
        return reach;
    }

    void Divide(size_t first, size_t end)
    {
        // An index, not a reference, because the calls below add boxes and may move the whole
        // vector. Pushing this box before its halves is what puts the first half at `place + 1`.
        const size_t place = _boxes.size();
        Box box{{1e9f, 1e9f, 1e9f}, {-1e9f, -1e9f, -1e9f}, first, end, 0};
        for (size_t i = first; i < end; i++)
            for (const Vec3& at : {_all[i].Corner, _all[i].Corner + _all[i].Side, _all[i].Corner + _all[i].Other})
                for (const auto axis : {&Vec3::X, &Vec3::Y, &Vec3::Z})
                    box.Low.*axis = std::min(box.Low.*axis, at.*axis), box.High.*axis = std::max(box.High.*axis, at.*axis);
        _boxes.push_back(box);
        if (end - first <= 4)
            return;
        const Vec3 size = box.High - box.Low;
        const auto axis = size.Y > size.X && size.Y > size.Z ? &Vec3::Y : size.X > size.Z ? &Vec3::X : &Vec3::Z;
        const size_t middle = (first + end) / 2;
        // Compares three times the centre: corner + (corner + side) + (corner + other). Halving by
        // count keeps the tree shallow even where centres coincide: 10 triangles become 5 and 5,
        // then 2 and 3.
        std::nth_element(_all.begin() + long(first), _all.begin() + long(middle), _all.begin() + long(end),
                         [&](const Triangle& a, const Triangle& b) {
                             return a.Corner.*axis * 3 + a.Side.*axis + a.Other.*axis
                                    < b.Corner.*axis * 3 + b.Side.*axis + b.Other.*axis;
                         });
        Divide(first, middle);
        const size_t second = _boxes.size();
        Divide(middle, end);
        _boxes[place].Inner = second;
    }

    static float Hit(const Triangle& t, const Ray& ray, float reach)
    {
        const Vec3 across = Cross(ray.Way, t.Other);
        const float volume = Dot(t.Side, across);
        // The volume is positive when the ray runs against the outside. Near zero the ray is
        // parallel to the triangle, or the triangle has no area, and the divisions below would be
        // meaningless.
        if (std::abs(volume) < 1e-12f || (ray.Outsides && volume < 0))
            return reach;
        const Vec3 away = ray.From - t.Corner, turned = Cross(away, t.Side);
        const float u = Dot(away, across) / volume, v = Dot(ray.Way, turned) / volume, far = Dot(t.Other, turned) / volume;
        return u >= 0 && v >= 0 && u + v <= 1 && far > 0 ? std::min(far, reach) : reach;
    }

    std::vector<Triangle> _all;
    std::vector<Box> _boxes;
};

}

void Occlude(std::span<Shape* const> shapes, float strength)
{
    constexpr int Rays = 40;
    constexpr float Reach = 0.45f;
    const Triangles all(shapes);
    for (Shape* shape : shapes)
        Zelk::Engine::Parallel::Run(shape->Mesh.Vertices.size(), 32, [&](size_t first, size_t end) {
            for (size_t i = first; i < end; i++) {
                // Lifted off the surface, or rounding could let a ray hit the triangles around its
                // own vertex.
                const Vec3 normal = shape->Mesh.Normals[i], from = shape->Mesh.Vertices[i] + normal * 0.012f;
                const Quat turn = Quat::Look(normal, std::abs(normal.Y) > 0.9f ? Vec3{1, 0, 0} : Vec3{0, 1, 0});
                float open = 0;
                for (int ray = 0; ray < Rays; ray++) {    // spread evenly over what the surface sees, more in front of it
                    const float away = std::sqrt((float(ray) + 0.5f) / Rays), angle = float(ray) * 2.39996f;
                    const Vec3 way = turn * Vec3{std::cos(angle) * away, std::sin(angle) * away, std::sqrt(1 - away * away)};
                    // What lies within cloth gets some light through it: a sleeve slips back from a raised arm.
                    constexpr float throughCloth = 0.7f;
                    // A miss returns the whole reach and counts as 1; a hit at a quarter of it
                    // counts as 0.5. Where a ray meets only the inside of cloth, right at its
                    // start, the first term is about 0 and the second 0.7, so the vertex never
                    // goes fully dark from it.
                    open += std::sqrt(all.Hit(from, way, Reach, false) / Reach) * (1 - throughCloth)
                            + std::sqrt(all.Hit(from, way, Reach, true) / Reach) * throughCloth;
                }
                const float dark = (1 - open / Rays) * strength * shape->Shade;
                Color& color = shape->Mesh.Colors[i];    // shadows keep their colour: reds and browns last longest
                // With `dark` at 0.5, red keeps 0.59, green 0.5 and blue 0.53. Strength times
                // Shade above 1 could push green below zero.
                color = {color.R * (1 - dark * 0.82f), color.G * (1 - dark), color.B * (1 - dark * 0.94f), color.A};
            }
        });
}

}
