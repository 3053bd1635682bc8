/*
 * Reduces the particle limits, rates and bursts of an effect whose systems together may hold more
 * than a ceiling. Uygula adds up the limits, Oran makes a factor of sum and ceiling, and Thinned
 * gives each system reduced settings from a cache keyed by the address of the full ones. Tavan
 * works the ceiling out once and keeps it until ForTests replaces it.
 */
#include "Presentation/Fx/ZelkFxMobil.h"

#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Engine/Core/LowMemory.h"
#include "Engine/Particles/ParticleSystem.h"
#include "Game/Start/ZelkMobileMode.h"

namespace Zelk::Fx::ZelkFxMobil {

using Engine::Amount;

namespace {

std::optional<int32_t> _tavan;

void Thin(Engine::ParticleSettings& settings, float factor)
{
    settings.MaxParticles = Olcekle(settings.MaxParticles, factor);
    settings.RateOverTime.Scale(factor);
    settings.RateOverDistance.Scale(factor);
    for (Engine::ParticleBurst& burst : settings.Bursts) {
        // Has to be read before the scaling: a constant burst of 3 at factor 0.1 becomes 0.3, and
        // is then raised to 1 so that it still shows.
        const bool whole = burst.Count.Mode == Amount::Mode::Constant && burst.Count.Most >= 1;
        burst.Count = Olcekle(burst.Count, factor);
        if (whole)
            burst.Count = float(std::max(1, Base::RoundToInt(burst.Count.Most)));
    }
}

using Settings = Engine::CopyOnWrite<Engine::ParticleSettings>;

struct Pair {
    Settings Full, Thin;    // holding the full ones keeps their address theirs
    float Factor = 1;
};

std::unordered_map<const Engine::ParticleSettings*, Pair>& Pairs()
{
    static auto& pairs = *new std::unordered_map<const Engine::ParticleSettings*, Pair>();
    return pairs;
}

const Base::Subscription lowMemory = Engine::Application::MemoryRunsLow.Subscribe([] { Pairs().clear(); });

/// All copies of an effect share them, as they shared the full ones: a battle has a thousand systems of some twenty kinds.
const Settings& Thinned(const Settings& full, float factor)
{
    Pair& pair = Pairs()[&*full];
    // A new pair has factor 1 and Uygula comes with less, so it is filled here. Another factor
    // starts again from the full settings, not from thinned ones.
    if (pair.Factor != factor) {
        pair = {full, full, factor};
        Thin(pair.Thin.Edit(), factor);
    }
    return pair.Thin;
}

}

const Base::Switch mostParticles("-zelkMobilParcacik", "how many particles a phone shows at most", "COUNT");

int32_t Tavan()
{
    if (!_tavan) {
        const auto asked = Base::ParseInt(mostParticles.Value());
        // An unreadable count gives 1024 and a negative one 0, which means no limit, as outside
        // mobile mode.
        _tavan = Game::ZelkMobileMode::On() ? std::max(0, asked.value_or(VarsayilanTavan)) : 0;
    }
    return *_tavan;
}

float Uygula(const Engine::Ref<Engine::Node>& efekt)
{
    if (Tavan() < 1 || !efekt)
        return 1;
    const auto systems = efekt->All<Engine::ParticleSystem>(true);
    int32_t sum = 0;
    for (const auto& system : systems)
        sum += system->Settings().MaxParticles;
    Toplam++;
    // A sum of 4096 under a ceiling of 1024 gives 0.25.
    const float factor = Oran(sum, Tavan());
    if (factor >= 1)
        return 1;
    for (const auto& system : systems)
        system->SetSettings(Thinned(system->SharedSettings(), factor));
    Seyreltilen++;
    return factor;
}

float Oran(int32_t toplam, int32_t tavan) { return tavan > 0 && tavan < toplam ? float(tavan) / float(toplam) : 1; }

int32_t Olcekle(int32_t n, float f) { return n < 1 ? n : std::max(1, Base::RoundToInt(float(n) * f)); }

Amount Olcekle(Amount c, float f)
{
    c.Scale(f);
    return c;
}

void ForTests(std::optional<int32_t> tavan)
{
    _tavan = tavan;
    Seyreltilen = Toplam = 0;
}

}
