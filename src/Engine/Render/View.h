#pragma once

#include "Engine/Core/Four.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Render/Device/Commands.h"
#include "Engine/Render/Matrix4.h"
#include "Engine/Render/ShaderPrelude.h"

#include <vector>

namespace Zelk::Engine {

class Camera;
class Light;

/// To the nearest point of a box; 0 inside it.
inline float SquaredDistance(const Bounds& box, const Vec3& point)
{
    const Vec3 away = point - box.Center;
    const float x = std::max(std::abs(away.X) - box.Extents.X, 0.0f), y = std::max(std::abs(away.Y) - box.Extents.Y, 0.0f),
                z = std::max(std::abs(away.Z) - box.Extents.Z, 0.0f);
    return x * x + y * y + z * z;
}

/// From where and how something is drawn.
struct View {
    Vec3 Position, Right{1, 0, 0}, Up{0, 1, 0}, Forward{0, 0, 1};
    bool Orthographic = false;
    bool ForShadows = false;
    bool WithDetails = true;    // of terrains
    bool PlainLight = false;
    Vec3 Eye;                // of the camera, also where this is the view of its sun
    float Coarseness = 0;    // what distances from there are multiplied by for levels of detail
    uint32_t Layers = 0xFFFFFFFF;
    int Width = 1, Height = 1;
    Vec2 Picture{1, 1};    // as large as it is shown in the end: overlays have that size
    Matrix4 Projection;    // from a place seen from Position, along the axes of the world
    struct Sides {
        Four X{}, Y{}, Z{}, W{};
    };
    Sides Planes[2];    // of the same space: what lies behind one of the six is not seen; two are there twice
    Vec3 Hole;          // along Right and Up, and from there to its edges: what lies in it is not seen either

    struct Lamp {
        const Engine::Light* Light;
        Vec3 Place;         // from Position; or the direction to it
        float Range = 0;    // 0: directional
    };
    Scratch<Lamp> Lamps;    // at most ShaderPrelude::MostLights

    struct Shadow {       // of Lamps[0]
        Matrix4 ToMap;    // from the same space into the widest cascade
        float Strength = 0, Offset = 0, Reach = 0, Nearer = 0;
        int Cascades = 0;
        Vec4 IntoCascade[ShaderPrelude::MostCascades] = {};    // as _ShadowCascades has it
        bool Soft = false;
    };
    View::Shadow Shadow;

    static View Of(const Camera& camera, int width, int height);
    static View Unlit(const Camera& camera, int width, int height);    // without its lamps
    static View OfScreen(int width, int height);                       // a unit is a pixel
    void SetLens(const Matrix4& lens);    // what it sees along its own axes: gives Projection and Planes
    bool Sees(const Bounds& bounds) const
    {
        const Vec3 at = bounds.Center - Position, &e = bounds.Extents;
        for (const Sides& p : Planes) {
            const Four reach = __builtin_elementwise_abs(p.X) * e.X + __builtin_elementwise_abs(p.Y) * e.Y
                               + __builtin_elementwise_abs(p.Z) * e.Z;
            if (__builtin_reduce_or(p.X * at.X + p.Y * at.Y + p.Z * at.Z + p.W < -reach))
                return false;
        }
        return Hole.Z <= 0 || !InHole(bounds);
    }
    bool InHole(const Bounds& bounds) const
    {
        const auto within = [&](const Vec3& axis, float middle) {
            const Vec3& e = bounds.Extents;
            const float reach = std::abs(axis.X) * e.X + std::abs(axis.Y) * e.Y + std::abs(axis.Z) * e.Z;
            return std::abs(Dot(bounds.Center, axis) - middle) + reach < Hole.Z;
        };
        return within(Right, Hole.X) && within(Up, Hole.Y);
    }
    void Use() const;    // tells the device
};

}
