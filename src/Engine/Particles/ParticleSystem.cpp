#include "Engine/Particles/ParticleSystem.h"

#include "Engine/Core/Parallel.h"
#include "Engine/Core/Prefetch.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Render/DrawList.h"

#include <bit>

namespace Zelk::Engine {

namespace {

constexpr float LongestStep = 0.1f;    // seconds
constexpr size_t PartSize = 2500;      // particles that are moved about as soon as another thread wakes

std::vector<ParticleSystem*>& Systems()
{
    static auto& systems = *new std::vector<ParticleSystem*>();
    return systems;
}

const FrameStep step("Layout", "Particles", &ParticleSystem::MoveAll);

}

ParticleSystem::ParticleSystem()
{
    SetMaterial(DefaultMaterial());
    CastShadows = Shadows::Off;
    ReceiveShadows = false;
}

const std::shared_ptr<Material>& ParticleSystem::DefaultMaterial()
{
    static const auto& material = *new auto(std::make_shared<Engine::Material>(Shader::Find("ZELK/Parcacik")));
    return material;
}

void ParticleSystem::Play()
{
    _plays++;
    uint64_t seed = Seed;
    if (!seed) {    // so that a scene looks the same every time, but two fires in it don't
        const Vec3 at = MyNode().WorldPosition();
        for (const char c : MyNode().Name)
            seed = (seed ^ uint8_t(c)) * 0x100000001B3;
        seed ^= uint64_t(std::bit_cast<uint32_t>(at.X + at.Y * 0.37f)) << 32 | std::bit_cast<uint32_t>(at.Z);
    }
    _swarm.Begin(Settings, seed + _plays);
}

void ParticleSystem::StopEmitting() { _swarm.Emits = false; }
void ParticleSystem::Clear() { _swarm.Living.clear(); }

void ParticleSystem::Simulate(float seconds) { Move(MyNode().World(), seconds); }

void ParticleSystem::Move(const Matrix& node, float seconds)
{
    do {
        const float step = std::min(seconds, LongestStep);
        _swarm.Move(Settings, node, step);
        seconds -= step;
    } while (seconds > 0);
}

void ParticleSystem::Enable()
{
    Renderer::Enable();
    _place = int(Systems().size());
    Systems().push_back(this);
    if (PlayOnEnable)
        Play();
}

void ParticleSystem::Disable()
{
    Renderer::Disable();
    if (_place < 0)
        return;
    Systems()[size_t(_place)] = Systems().back();
    Systems()[size_t(_place)]->_place = _place;
    Systems().pop_back();
    _place = -1;
    _swarm.Emits = false;
    _swarm.Living.clear();
}

/// Only what has grown to its full size, so that it is found again where it will be.
bool ParticleSystem::Rests() const
{
    return Settings.Looping && !AlwaysSimulate && Emitting() && !Visible() && _swarm.Time > Settings.Lifetime.Largest();
}

void ParticleSystem::MoveAll()
{
    struct Job {
        ParticleSystem* System;
        Matrix Node;    // nodes belong to the main thread
    };
    static auto& jobs = *new std::vector<Job>();
    jobs.clear();
    size_t particles = 0;
    constexpr size_t Ahead = 4;
    const std::vector<ParticleSystem*>& all = Systems();
    for (size_t i = 0; i < all.size(); i++) {
        const ParticleSystem* const later = all[std::min(i + Ahead, all.size() - 1)];
        Prefetch(later, sizeof(Renderer));
        Prefetch(&later->_swarm, sizeof(_swarm));
        Prefetch(&all[std::min(i + Ahead / 2, all.size() - 1)]->MyNode(), sizeof(Node));
        if (ParticleSystem* const system = all[i]; system->Alive() && !system->Rests()) {
            jobs.push_back({system, system->MyNode().World()});
            particles += system->_swarm.Living.size();
        }
    }
    const float seconds = Time::Delta();
    const size_t atOnce = particles > PartSize ? jobs.size() * PartSize / particles : jobs.size();
    Parallel::Run(jobs.size(), atOnce, [&](size_t first, size_t end) {
        for (size_t i = first; i < end; i++) {
            const ParticleSystem& next = *jobs[std::min(i + 1, end - 1)].System;
            Prefetch(&next.Settings, sizeof(next.Settings));
            Prefetch(next._swarm.Living.data(), std::min(next._swarm.Living.size(), Ahead) * sizeof(Particle));
            jobs[i].System->Move(jobs[i].Node, seconds);
        }
    });
}

Bounds ParticleSystem::LocalBounds() const
{
    return Settings.InWorld ? _swarm.Around.Through(MyNode().World().Inverse()) : _swarm.Around;
}

Bounds ParticleSystem::WorldBounds() const { return Settings.InWorld ? _swarm.Around : _swarm.Around.Through(MyNode().World()); }

}
