#pragma once

#include "Engine/Particles/Amount.h"
#include "Engine/Render/Mesh.h"

#include <memory>
#include <vector>

namespace Zelk::Engine {

/// Many particles at once.
struct ParticleBurst {
    float Time = 0;    // in each run of the duration
    Amount Count = 10;
    int Cycles = 1;
    float Interval = 0.1f;    // between them

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("time", &ParticleBurst::Time);
        visit("count", &ParticleBurst::Count);
        visit("cycles", &ParticleBurst::Cycles);
        visit("interval", &ParticleBurst::Interval);
    }
};

/// Where particles begin, and which way they fly. Up is that of the node.
struct ParticleShape {
    enum class Form : uint8_t {
        Point,     // upwards
        Cone,      // upwards, from a disc
        Sphere,    // away from its centre
        Dome,      // its upper half
        Ring,      // outwards, lying flat
        Box,       // upwards
    };

    Form Kind = Form::Cone;
    float Radius = 0.5f;
    float Inside = 1;      // 0: only on its rim or surface; 1: anywhere in it
    float Angle = 20;      // of a cone: how far from straight up its rim flies
    Vec3 Size{1, 1, 1};    // of a box
    float Random = 0;      // 0: as the shape says; 1: any way

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("kind", &ParticleShape::Kind);
        visit("radius", &ParticleShape::Radius);
        visit("inside", &ParticleShape::Inside);
        visit("angle", &ParticleShape::Angle);
        visit("size", &ParticleShape::Size);
        visit("random", &ParticleShape::Random);
    }
};

/// How a particle system behaves and looks. Amounts "over life" run from the particle's birth (0) to its end (1), others
/// over the duration of the system.
struct ParticleSettings {
    enum class Look : uint8_t {
        Billboard,    // faces the viewer
        Stretched,    // and reaches back along its flight
        Flat,         // lies on the ground
        Upright,      // turns to the viewer, but stands straight
        Mesh,         // tumbles; drawn without normals
    };

    // When, and how many.
    float Duration = 5;
    bool Looping = true;
    Amount StartDelay;
    Amount RateOverTime = 10, RateOverDistance;
    std::vector<ParticleBurst> Bursts;
    int MaxParticles = 1000;

    // How they begin.
    ParticleShape Shape;
    bool InWorld = false;    // they don't follow the node
    Amount Lifetime = 5, Speed = 1, Size = 1, Rotation;
    Gradient Colors;    // each takes one of them

    // What becomes of them, over life.
    Amount SizeOverLife = 1;
    Gradient ColorOverLife;
    Amount Spin;       // degrees a second
    Amount Gravity;    // 1: they fall as stones do
    Amount Drag;       // share of the speed that is lost in a second
    Amount Rise;       // speed upwards in the world, on top of all else
    Amount Outward;    // speed away from the node's upright axis
    Amount Orbit;      // degrees a second around it
    Amount Flutter;    // speed of an aimless drift
    float FlutterSize = 1;

    // Their look.
    Look Drawn = Look::Billboard;
    float Length = 1, SpeedLength = 0;    // of stretched ones: in sizes, and for each unit a second
    int Columns = 1, Rows = 1;            // pictures in the texture, from the upper left
    Amount Frame;                         // which one, over life: 0 the first .. 1 the last
    bool Sorted = false;                  // from back to front; what only adds light needs it not
    std::shared_ptr<Engine::Mesh> Mesh;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("duration", &ParticleSettings::Duration);
        visit("looping", &ParticleSettings::Looping);
        visit("startDelay", &ParticleSettings::StartDelay);
        visit("rateOverTime", &ParticleSettings::RateOverTime);
        visit("rateOverDistance", &ParticleSettings::RateOverDistance);
        visit("bursts", &ParticleSettings::Bursts);
        visit("maxParticles", &ParticleSettings::MaxParticles);
        visit("shape", &ParticleSettings::Shape);
        visit("inWorld", &ParticleSettings::InWorld);
        visit("lifetime", &ParticleSettings::Lifetime);
        visit("speed", &ParticleSettings::Speed);
        visit("size", &ParticleSettings::Size);
        visit("rotation", &ParticleSettings::Rotation);
        visit("colors", &ParticleSettings::Colors);
        visit("sizeOverLife", &ParticleSettings::SizeOverLife);
        visit("colorOverLife", &ParticleSettings::ColorOverLife);
        visit("spin", &ParticleSettings::Spin);
        visit("gravity", &ParticleSettings::Gravity);
        visit("drag", &ParticleSettings::Drag);
        visit("rise", &ParticleSettings::Rise);
        visit("outward", &ParticleSettings::Outward);
        visit("orbit", &ParticleSettings::Orbit);
        visit("flutter", &ParticleSettings::Flutter);
        visit("flutterSize", &ParticleSettings::FlutterSize);
        visit("drawn", &ParticleSettings::Drawn);
        visit("length", &ParticleSettings::Length);
        visit("speedLength", &ParticleSettings::SpeedLength);
        visit("columns", &ParticleSettings::Columns);
        visit("rows", &ParticleSettings::Rows);
        visit("frame", &ParticleSettings::Frame);
        visit("sorted", &ParticleSettings::Sorted);
        visit("mesh", &ParticleSettings::Mesh);
    }
};

}
