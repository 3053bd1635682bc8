/*
 * Turns formulas into skinned meshes. A Surface maps u and v to a point, a Skin maps a point to
 * bone weights, and Shape's methods describe their forms as surfaces that all end in Add, which
 * samples them into corners and triangles. Add reads the Place, Paint, Picture and Skin that the
 * shape holds at that moment, so these are set before a form is added. u runs around and v along;
 * normals come from the order of the two, so a surface whose v runs the other way faces inwards.
 */
#include "Sculpt.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Figures {

using Zelk::Engine::Cross;
using Zelk::Engine::Dot;

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

/// Smoothly through values at 0, 1, 2, ...
template <typename T>
T Curve(const T& a, const T& b, const T& c, const T& d, float t)
{
    // t 0 gives b and t 1 gives c; a and d only bend the way between. The curve can overshoot: 0,
    // 1, 1, 0 gives 1.125 at t 0.5, which is why Tube clamps the sizes it gets from here.
    const float t2 = t * t, t3 = t2 * t;
    return b + ((c - a) * t + (a * 2 - b * 5 + c * 4 - d) * t2 + (b * 3 - a - c * 3 + d) * t3) * 0.5f;
}

struct Span {
    size_t First;
    float Share;
};
Span SpanAt(size_t count, float t)
{
    const float at = std::clamp(t, 0.0f, 1.0f) * float(count - 1);
    // Stops one short of the last point, so that first + 1 exists: with 5 points, t 1 gives first
    // 3 and share 1. A single point gives 0 and 0; there must be at least one.
    const size_t first = std::min(size_t(at), count < 2 ? 0 : count - 2);
    return {first, at - float(first)};
}

}

Color Mixed(const Color& a, const Color& b, float share) { return Zelk::Engine::Lerp(a, b, std::clamp(share, 0.0f, 1.0f)); }

Color Lit(const Color& color, float light)
{
    const auto part = [&](float value) { return std::clamp(value * light, 0.0f, 1.0f); };
    return {part(color.R), part(color.G), part(color.B), color.A};
}

// ---- surfaces

Vec3 Along(std::span<const Vec3> points, float t)
{
    const auto [first, share] = SpanAt(points.size(), t);
    const auto at = [&](size_t i) { return points[std::min(i, points.size() - 1)]; };
    // Past either end a neighbour is made up by going straight on, so two points give a straight
    // line. Points share t evenly, however far apart they lie.
    return Curve(first ? at(first - 1) : at(0) * 2 - at(1), at(first), at(first + 1),
                 first + 2 < points.size() ? at(first + 2) : at(first + 1) * 2 - at(first), share);
}

Surface Tube(std::vector<Ring> rings)
{
    std::vector<Vec3> places, sizes;
    for (const Ring& ring : rings) {
        places.push_back(ring.At);
        sizes.push_back({ring.Wide, ring.Deep, ring.Square});
    }
    return [places, sizes](float u, float v) {
        const Vec3 middle = Along(places, v), size = Along(sizes, v);
        // u 0 is the front (+Z) and 0.25 is +X. The larger of the two is at least 0.707, so the
        // division below is sound. At u 0.125 a Square of 1 pushes the point out by 1.34, a little
        // less than the 1.41 of a sharp corner.
        const float x = std::sin(u * Turn), z = std::cos(u * Turn), square = std::clamp(size.Z, 0.0f, 1.0f);
        // Towards a box with round corners.
        const float most = std::max(std::abs(x), std::abs(z)), out = 1 + square * (std::pow(1 / most, 0.85f) - 1);
        return middle + Vec3{x * std::max(size.X, 0.0f) * out, 0, z * std::max(size.Y, 0.0f) * out};
    };
}

namespace {
Vec3 NormalOf(const Surface& surface, float u, float v)
{
    constexpr float Step = 0.004f;
    // v has ends and must not leave 0 to 1, so at an end the slope is taken from one side. u may
    // run over.
    const float low = std::max(v - Step, 0.0f), high = std::min(v + Step, 1.0f);
    const float more = 1 / Step;    // small lengths would count as none
    Vec3 normal =
        Cross((surface(u + Step, v) - surface(u - Step, v)) * more, (surface(u, high) - surface(u, low)) * more).Normalized();
    if (normal != Vec3())
        return normal;
    // At a pole the whole ring is one point, so the step in u has no length and the cross product
    // is zero. Eight normals around a nearby ring are summed instead; their sideways parts cancel
    // out on an even ring.
    const float inner = v < 0.5f ? v + 0.03f : v - 0.03f;    // at a pole: of the ring beside it
    for (int i = 0; i < 8; i++)
        normal += Cross((surface(float(i) / 8 + Step, inner) - surface(float(i) / 8 - Step, inner)) * more,
                        (surface(float(i) / 8, inner + Step) - surface(float(i) / 8, inner - Step)) * more);
    return normal.Normalized();
}
}

Surface Outside(Surface surface, float by)
{
    // Moves along the normal, so the gap stays by even where the surface tapers. Each call asks
    // the inner surface at least five times, which multiplies when these are nested.
    return [surface = std::move(surface), by](float u, float v) { return surface(u, v) + NormalOf(surface, u, v) * by; };
}

Surface Part(Surface surface, float u0, float u1, float v0, float v1)
{
    // u0 -0.25 and u1 0.25 cut the front half out of a Tube. Swapping one pair of limits turns the
    // normals over.
    return [=, surface = std::move(surface)](float u, float v) { return surface(u0 + (u1 - u0) * u, v0 + (v1 - v0) * v); };
}

// ---- bones

Skin Only(int bone)
{
    return [bone](const Vec3&) { return BoneWeights{{uint16_t(bone), 0, 0, 0}, {1, 0, 0, 0}}; };
}

Skin Near(const Skeleton& skeleton, std::vector<int> bones, float soft)
{
    struct Line {
        int Bone;
        Vec3 From, To;
    };
    std::vector<Line> lines;
    for (const int bone : bones) {
        const Vec3 from = skeleton.Bones[size_t(bone)].At;
        Vec3 to = from;
        // The bone's line ends at its first child that lies elsewhere; the search relies on
        // children coming after their parent. Without such a child the line is a single point.
        for (size_t child = size_t(bone) + 1; child < skeleton.Bones.size(); child++)
            if (skeleton.Bones[child].Parent == bone && skeleton.Bones[child].At != from) {
                to = skeleton.Bones[child].At;
                break;
            }
        lines.push_back({bone, from, to});
    }
    return [lines, soft](const Vec3& at) {
        std::vector<std::pair<float, int>> near;
        for (const Line& line : lines) {
            const Vec3 way = line.To - line.From;
            const float along =
                way.LengthSquared() > 0 ? std::clamp(Dot(at - line.From, way) / way.LengthSquared(), 0.0f, 1.0f) : 0;
            near.emplace_back((at - line.From - way * along).Length(), line.Bone);
        }
        std::sort(near.begin(), near.end());
        BoneWeights weights{{}, {}};
        float sum = 0;
        for (size_t i = 0; i < std::min<size_t>(4, near.size()); i++) {
            // The nearest bone gets a share of 1, so sum cannot be zero as long as bones is not
            // empty and soft is above 0. With soft 0.1 and distances 0.02 and 0.07 the squared
            // shares are 1 and 0.25, which gives weights of 0.8 and 0.2.
            const float share = std::max(0.0f, 1 - (near[i].first - near[0].first) / soft);
            weights.Bones[i] = uint16_t(near[i].second);
            sum += weights.Weights[i] = share * share;
        }
        for (float& weight : weights.Weights)
            weight /= sum;
        return weights;
    };
}

Skin Between(Skin a, Skin b, std::function<float(const Vec3&)> share)
{
    return [=](const Vec3& at) {
        const float part = std::clamp(share(at), 0.0f, 1.0f);
        std::vector<std::pair<float, uint16_t>> all;
        const auto add = [&](const BoneWeights& weights, float by) {
            for (int i = 0; i < 4; i++) {
                // A bone known to both skins must take one slot, not two. With a part of 0.25, a
                // wholly on bone 3 and b half on 3 and half on 5, bone 3 gets 0.75 + 0.125 =
                // 0.875.
                const auto known =
                    std::find_if(all.begin(), all.end(), [&](const auto& each) { return each.second == weights.Bones[i]; });
                if (known != all.end())
                    known->first += weights.Weights[i] * by;
                else
                    all.emplace_back(weights.Weights[i] * by, weights.Bones[i]);
            }
        };
        add(a(at), 1 - part);
        add(b(at), part);
        std::sort(all.begin(), all.end(), [](const auto& x, const auto& y) { return x.first > y.first; });
        // Pads short lists with zeros, so that four entries can be read. Longer ones keep their
        // size, but only the four heaviest are used and brought back to a sum of 1.
        all.resize(std::max<size_t>(all.size(), 4));
        BoneWeights weights{{}, {}};
        float sum = 0;
        for (size_t i = 0; i < 4; i++)
            sum += all[i].first;
        for (size_t i = 0; i < 4; i++)
            weights.Weights[i] = all[i].first / sum, weights.Bones[i] = weights.Weights[i] > 0 ? all[i].second : 0;
        return weights;
    };
}

// ---- shapes

void Shape::Add(const std::vector<float>& us, std::span<const float> vs, const Surface& surface)
{
    if (Mesh.Submeshes.empty())
        Mesh.Submeshes.emplace_back();
    const auto first = uint32_t(Mesh.Vertices.size()), columns = uint32_t(us.size());
    // A mirroring Place would turn the triangles inside out, so their order is reversed below.
    const bool mirrored = Place.Determinant() < 0;
    for (const float v : vs)
        for (const float u : us) {
            const Vec3 at = Place.Point(surface(u, v));
            Mesh.Vertices.push_back(at);
            Mesh.Normals.push_back(Place.Direction(NormalOf(surface, u, v)).Normalized());
            Mesh.Colors.push_back(Paint ? Paint(u, v) : Color());
            Mesh.Uv.push_back(Picture ? Picture(u, v) : Vec2{0.97f, 0.97f});
            // Skin gets the placed point, so it compares positions in the figure's space and not
            // in the form's own.
            Mesh.Weights.push_back(Skin ? Skin(at) : BoneWeights());
        }
    std::vector<uint32_t>& indices = Mesh.Submeshes[0].Indices;
    const auto triangle = [&](uint32_t a, uint32_t b, uint32_t c) {
        const Vec3 &p = Mesh.Vertices[a], &q = Mesh.Vertices[b], &r = Mesh.Vertices[c];
        if (Cross(q - p, r - p).Length() > 1e-8f)    // not at a pole
            indices.insert(indices.end(), {a, mirrored ? c : b, mirrored ? b : c});
    };
    for (uint32_t row = 0; row + 1 < vs.size(); row++)
        for (uint32_t column = 0; column + 1 < columns; column++) {
            // With three corners to a row and first 0, the second row starts with a 3, b 4, c 7, d
            // 6.
            const uint32_t a = first + row * columns + column, b = a + 1, c = b + columns, d = a + columns;
            triangle(a, b, c);
            triangle(a, c, d);
        }
}

void Shape::Sheet(const Surface& surface, int columns, std::span<const float> rows)
{
    std::vector<float> us;
    for (int i = 0; i <= columns; i++)
        us.push_back(float(i) / float(columns));
    Add(us, rows, surface);
}

void Shape::Sheet(const Surface& surface, int columns, int rows)
{
    std::vector<float> vs;
    for (int i = 0; i <= rows; i++)
        vs.push_back(float(i) / float(rows));
    Sheet(surface, columns, vs);
}

void Shape::Ball(const Vec3& at, const Vec3& radius, int columns, int rows)
{
    Sheet(
        [=](float u, float v) {
            // v 0 is the bottom and 1 the top; rising with v makes the normals point outwards.
            const float height = -std::cos(v * Turn / 2), around = std::sin(v * Turn / 2);
            return at + Vec3{std::sin(u * Turn) * around * radius.X, height * radius.Y, std::cos(u * Turn) * around * radius.Z};
        },
        columns, rows);
}

void Shape::Lock(std::span<const Vec3> points, float width, float thick, const Vec3& front, int rows, float blunt)
{
    // Callers give the points from root to tip. Turned round, v grows towards the root, as the
    // thickness below needs.
    const std::vector<Vec3> line(points.rbegin(), points.rend());    // v 1: its root
    Sheet(
        [&, line](float u, float v) {
            const Vec3 middle = Along(line, v),
                       way = (Along(line, std::min(v + 0.02f, 1.0f)) - Along(line, std::max(v - 0.02f, 0.0f))).Normalized();
            // front must not run along the lock, or side has no length and the lock collapses.
            const Vec3 side = Cross(way, front).Normalized(), out = Cross(side, way);
            // 1 at the root and blunt at the tip; a blunt of 0 ends in a point.
            const float size = std::pow(std::max(v, 0.0f), 0.6f) * (1 - blunt) + blunt;
            return middle + side * (std::sin(u * Turn) * width * size) + out * (std::cos(u * Turn) * thick * size);
        },
        4, rows);
}

void Shape::Ribbon(std::span<const Vec3> points, float width, const Vec3& front, int rows, float endWidth)
{
    const std::vector<Vec3> line(points.rbegin(), points.rend());
    const float end = endWidth < 0 ? width : endWidth;
    Sheet(
        [&, line](float u, float v) {
            const Vec3 way = (Along(line, std::min(v + 0.02f, 1.0f)) - Along(line, std::max(v - 0.02f, 0.0f))).Normalized();
            return Along(line, v) + Cross(way, front).Normalized() * ((u - 0.5f) * (end + (width - end) * v));
        },
        1, rows);
}

void Shape::Box(const Vec3& at, const Vec3& size, const Quat& turn)
{
    const Matrix before = Place;
    // Each side is the same square at Z 1, turned, in a cube from -1 to 1, hence half the size.
    // Corners are not shared between sides, so the edges stay hard. Place is put back afterwards,
    // as it belongs to the caller.
    Place = Place * Matrix::Of(at, turn, size * 0.5f);
    for (const Quat& side : {Quat(), Quat::Euler(0, 90, 0), Quat::Euler(0, 180, 0), Quat::Euler(0, 270, 0), Quat::Euler(90, 0, 0),
                             Quat::Euler(-90, 0, 0)})
        Sheet([&](float u, float v) { return side * Vec3{u * 2 - 1, v * 2 - 1, 1}; }, 1, 1);
    Place = before;
}

void Shape::Disc(const Vec3& at, const Vec3& normal, float radius, int corners, float dome)
{
    // The helper direction must not be parallel to the normal, so an upright or nearly upright
    // normal gets Z instead of Y.
    const Quat turn = Quat::Look(normal, std::abs(normal.Y) > 0.9f ? Vec3{0, 0, 1} : Vec3{0, 1, 0});
    Sheet(
        [=](float u, float v) {    // v 1: the middle
            const float away = 1 - v, angle = u * Turn;
            return at + turn * Vec3{std::cos(angle) * radius * away, std::sin(angle) * radius * away, dome * (1 - away * away)};
        },
        corners, dome > 0 ? 2 : 1);
}

void BothSides(const Skeleton& skeleton, Shape& into, const std::function<void(Shape&)>& build)
{
    // A fresh Shape takes none of into's settings; build has to set its own skin, place and
    // colours.
    Shape right;
    build(right);
    into.Mesh.Append(right.Mesh);
    std::vector<uint16_t> other;
    for (const Bone& bone : skeleton.Bones) {
        std::string name = bone.Name;
        // Finds the bone on the other side by name. Skirt bones are swapped by their last digit, 0
        // with 5, 1 with 4 and 2 with 3; a name that fits no case stays its own partner.
        if (const size_t side = name.find(" R "); side != name.npos)
            name[side + 1] = 'L';
        else if (const size_t left = name.find(" L "); left != name.npos)
            name[left + 1] = 'R';
        else if (name == "Weapon00" || name == "Weapon01")
            name = name == "Weapon00" ? "Weapon01" : "Weapon00";
        else if (name.starts_with("Bip01 Skirt"))
            name.back() = char('0' + 5 - (name.back() - '0'));
        other.push_back(uint16_t(skeleton.Find(name)));
    }
    // Rewrites the weights in place, so the right side has to be appended before this.
    for (BoneWeights& weights : right.Mesh.Weights)
        for (uint16_t& bone : weights.Bones)
            bone = other[bone];
    into.Mesh.Append(right.Mesh, {.Right = {-1, 0, 0}});
}

}
