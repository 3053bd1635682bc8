#pragma once

#include "Engine/Core/CopyOnWrite.h"
#include "Engine/Particles/ParticleSwarm.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/Renderer.h"

#include <span>

namespace Zelk::Engine {

/// Fire, smoke, sparks: many small pictures or meshes in one drawing. All systems move together after the late updates, on
/// all cores; a battle has a thousand of them with four particles each, so what they need for it lies in lists that all share.
/// Other systems below its node are left alone by everything here.
class ParticleSystem : public Renderer {
public:
    ParticleSystem();

    static const std::shared_ptr<Engine::Material>& DefaultMaterial();    // soft dots that add light

    const ParticleSettings& Settings() const { return *_settings; }    // shared by all copies of a template
    ParticleSettings& EditSettings();                                  // its own, at any time; don't keep the reference
    const CopyOnWrite<ParticleSettings>& SharedSettings() const { return _settings; }
    void SetSettings(CopyOnWrite<ParticleSettings> settings);
    bool PlayOnEnable = true;
    bool AlwaysSimulate = false;    // else a looping system rests while no camera sees it and nothing carries it away
    uint32_t Seed = 0;              // 0: from its name and place

    void Play();            // from the start; who lives goes on
    void StopEmitting();    // who lives goes on
    void Clear();

    bool Emitting() const { return Mine().Emits; }
    int Count() const { return int(Mine().Count); }
    bool Alive() const { return Emitting() || Count() > 0; }
    float Time() const { return std::max(Mine().Time, 0.0f); }
    std::span<const Particle> Particles() const { return Mine().Particles(); }    // until the next frame
    void Simulate(float seconds);                                                 // at once, in small steps, while it is enabled

    /// Until it is disabled it stands still below that node above it, which alone is asked for its place and layer.
    void Ride(const Ref<Node>& carrier);

    Kind RendererKind() const override { return Kind::Particles; }
    Bounds LocalBounds() const override;
    Bounds WorldBounds() const override { return Mine().World; }
    void Draw(DrawList& list) const override;
    void Enable() override;
    void Disable() override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Renderer::Fields(visit);
        visit("settings", &ParticleSystem::_settings);
        visit("playOnEnable", &ParticleSystem::PlayOnEnable);
        visit("alwaysSimulate", &ParticleSystem::AlwaysSimulate);
        visit("seed", &ParticleSystem::Seed);
    }

    static void MoveAll();    // a step of the frame

    // For cameras.
    static void Survey(uint32_t layers, const Bounds* only, std::vector<RenderScene::Sighting>& seen);
    static void DrawOne(DrawList& list, uint32_t number);

private:
    /// All that the frame asks of a system that runs. What every camera asks first lies together.
    struct Running : ParticleSwarm {
        ParticleSystem* System = nullptr;
        const ParticleSettings* Settings = nullptr;
        uint32_t Part = 0, First = 0, Count = 0;    // of the particles
        uint32_t Layer = 1;
        Bounds World;    // around its particles

        // As the last survey found them.
        const Engine::Material* Material = nullptr;
        const PropertyBlock* Block = nullptr;
        int SortingLayer = 0, SortingOrder = 0;
        bool ReceivesShadows = false;

        bool Moves = false;                    // in this frame
        Matrix Place;                          // of its node
        const Engine::Node* Node = nullptr;    // that is asked for its place: its own, or the carrier
        Ref<Engine::Node> Carrier;
        Matrix OnCarrier;

        void Look() { World = Settings->InWorld ? Around : Around.Through(Place); }
        std::span<const Particle> Particles() const;
        void Draw(DrawList& list) const;
        void DrawMeshes(DrawList& list, const Matrix& place, float scale) const;
    };
    static std::vector<Running>& All();

    Running& Mine() { return _place < 0 ? _idle : All()[size_t(_place)]; }
    const Running& Mine() const { return const_cast<ParticleSystem*>(this)->Mine(); }
    bool Rests(const Running& mine) const;
    void Show(Running& mine) const;

    CopyOnWrite<ParticleSettings> _settings;
    int _place = -1;    // among those that are enabled
    uint32_t _plays = 0;
    Running _idle;    // while it is disabled
};

}
