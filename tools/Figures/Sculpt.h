#pragma once

#include "Skeleton.h"

#include "Engine/Render/Mesh.h"

#include <functional>
#include <span>
#include <vector>

namespace Figures {

using Zelk::Engine::BoneWeights;
using Zelk::Engine::MeshData;

Color Mixed(const Color& a, const Color& b, float share);
Color Lit(const Color& color, float light);    // 1: as it is

/// Places on a surface. u runs around from the front to the figure's right, v upwards: then its outside is seen.
using Surface = std::function<Vec3(float u, float v)>;

/// A level cut through something round. Between them surfaces run smoothly.
struct Ring {
    Vec3 At;
    float Wide, Deep;    // half sizes
    float Square = 0;    // 0: an ellipse, 1: nearly a box
};
Surface Tube(std::vector<Ring> rings);         // from the first ring (v 0) to the last
Surface Outside(Surface surface, float by);    // as far out everywhere
Surface Part(Surface surface, float u0, float u1, float v0, float v1);
Vec3 Along(std::span<const Vec3> points, float t);    // a smooth line through them, 0 .. 1

using Skin = std::function<BoneWeights(const Vec3& at)>;
Skin Near(const Skeleton& skeleton, std::vector<int> bones, float soft);    // the nearest ones; soft: how far they mix, in metres
Skin Only(int bone);
Skin Between(Skin a, Skin b, std::function<float(const Vec3& at)> share);

/// One mesh, put together from sheets. What is set holds for what is added next.
class Shape {
public:
    MeshData Mesh;
    float Shade = 1;    // how much of the others' shadow it takes

    Figures::Skin Skin;
    std::function<Color(float u, float v)> Paint;     // v upwards
    std::function<Vec2(float u, float v)> Picture;    // where in the figure's picture; unset: its white corner
    Matrix Place;                                     // mirrored ones too
    void Ink(const Color& color)
    {
        Paint = [color](float, float) { return color; };
    }
    void Ink(const Color& low, const Color& high)
    {
        Paint = [=](float, float v) { return Mixed(low, high, v); };
    }

    void Sheet(const Surface& surface, int columns, int rows);
    void Sheet(const Surface& surface, int columns, std::span<const float> rows);    // at these heights
    void Ball(const Vec3& at, const Vec3& radius, int columns, int rows);
    /// A pointed strand through points, three-sided: hair, ribbons, horns.
    void Lock(std::span<const Vec3> points, float width, float thick, const Vec3& front, int rows = 5, float blunt = 0);
    void Ribbon(std::span<const Vec3> points, float width, const Vec3& front, int rows, float endWidth = -1);    // flat
    void Box(const Vec3& at, const Vec3& size, const Quat& turn = {});
    void Disc(const Vec3& at, const Vec3& normal, float radius, int corners, float dome = 0);

private:
    void Add(const std::vector<float>& us, std::span<const float> vs, const Surface& surface);
};

/// Darkens what little light reaches, as all shapes stand together.
void Occlude(std::span<Shape* const> shapes, float strength);

/// Both sides from one: adds the mirror image of what `build` makes for the figure's right. Bones change sides too.
void BothSides(const Skeleton& skeleton, Shape& into, const std::function<void(Shape&)>& build);

}
