#pragma once

#include "Base/Random.h"
#include "Engine/Particles/ParticleSettings.h"

#include <numbers>
#include <vector>

namespace Zelk::Engine {

struct Particle {
    static constexpr float ToRadians = std::numbers::pi_v<float> / 180;

    Vec3 Position, Velocity;    // in the world or the node's space, as the settings say
    float Age = 0, Lifetime = 1;
    float BirthSize = 1;
    float Rotation = 0;    // degrees
    float Chance = 0;      // its own, for all that may vary
    Color BirthColor;

    // Now.
    float Size = 1;
    Engine::Color Color;
    float Frame = 0;
};

/// How one system emits. Its particles lie among those of others. Knows no nodes, so that any thread can move it.
class ParticleSwarm {
public:
    Bounds Around;    // all of its particles; in their space
    bool Emits = false;
    float Time = 0;    // since the emission began; negative while it is delayed

    void Begin(const ParticleSettings& settings, uint64_t seed);    // the emission; who lives goes on
    /// Its own particles are those behind the first `others`.
    void Move(const ParticleSettings& settings, const Matrix& node, float seconds, std::vector<Particle>& all, size_t others);

private:
    struct Emission;

    void Emit(const Emission& into, float seconds);
    void Add(const Emission& into, int count, float seconds, bool spread);

    Base::Random _random{1};
    float _owed = 0, _owedByWay = 0;    // parts of a particle
    bool _isFirst = true, _hasPlace = false;
    Vec3 _lastPlace;    // of the node
};

}
