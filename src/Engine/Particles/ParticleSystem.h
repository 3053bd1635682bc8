#pragma once

#include "Engine/Particles/ParticleSwarm.h"
#include "Engine/Render/Renderer.h"

namespace Zelk::Engine {

/// Fire, smoke, sparks: many small pictures or meshes in one drawing. All systems move together after the late updates, on
/// all cores. Other systems below its node are left alone by everything here.
class ParticleSystem : public Renderer {
public:
    ParticleSystem();

    static const std::shared_ptr<Engine::Material>& DefaultMaterial();    // soft dots that add light

    ParticleSettings Settings;    // may change at any time
    bool PlayOnEnable = true;
    bool AlwaysSimulate = false;    // else a looping system rests while no camera sees it
    uint32_t Seed = 0;              // 0: from its name and place

    void Play();            // from the start; who lives goes on
    void StopEmitting();    // who lives goes on
    void Clear();

    bool Emitting() const { return _swarm.Emits; }
    int Count() const { return int(_swarm.Living.size()); }
    bool Alive() const { return Emitting() || Count() > 0; }
    float Time() const { return std::max(_swarm.Time, 0.0f); }
    const std::vector<Particle>& Particles() const { return _swarm.Living; }
    void Simulate(float seconds);    // at once, in small steps

    Kind RendererKind() const override { return Kind::Particles; }
    Bounds LocalBounds() const override;
    Bounds WorldBounds() const override;
    void Draw(DrawList& list) const override;
    void Enable() override;
    void Disable() override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Renderer::Fields(visit);
        visit("settings", &ParticleSystem::Settings);
        visit("playOnEnable", &ParticleSystem::PlayOnEnable);
        visit("alwaysSimulate", &ParticleSystem::AlwaysSimulate);
        visit("seed", &ParticleSystem::Seed);
    }

    static void MoveAll();    // a step of the frame

private:
    bool Rests() const;
    void Move(const Matrix& node, float seconds);    // on any thread
    void DrawMeshes(DrawList& list, const Matrix& place, float scale) const;

    ParticleSwarm _swarm;
    uint32_t _plays = 0;
    int _place = -1;    // among those that are enabled
};

}
