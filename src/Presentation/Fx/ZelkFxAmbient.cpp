/*
 * Keeps only the nearest ambient effects of a map playing. Start turns them all off; from then on
 * Update makes a new choice once per interval, in which FindCandidates sorts those in range and
 * view, and Switch is called only where the choice differs from _on. The three vectors _on,
 * _wanted and effects share their indices.
 */
#include "Presentation/Fx/ZelkFxAmbient.h"

#include "Engine/Assets/KnownComponent.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"

namespace Zelk::Fx {

namespace {
const Engine::KnownComponent<ZelkFxAmbient> knownFxAmbient;
}

void ZelkFxAmbient::Start()
{
    if (!Engine::Application::IsMobile() && !mobileProfile) {
        maxVisible = maxVisiblePc;
        maxDistance = maxDistancePc;
    }
    _on.assign(effects.size(), false);
    for (const Ref<ZelkFxEffect>& fx : effects)
        if (fx)
            fx->MyNode().SetActive(false);
}

void ZelkFxAmbient::Enable()
{
    Current = this;
    _next = 0;
}

void ZelkFxAmbient::Disable()
{
    // Another one may have been enabled meanwhile and taken Current over; that one must stay.
    if (Current.Get() == this)
        Current = nullptr;
}

void ZelkFxAmbient::Update()
{
    if (Engine::Time::Unscaled() >= _next)
        ForceRefresh();
}

void ZelkFxAmbient::ForceRefresh()
{
    // Set before the camera test, so without a camera the last choice stays and the next try comes
    // an interval later.
    _next = Engine::Time::Unscaled() + interval;
    const Ref<Engine::Camera> camera = ZelkFxEffect::GameCamera();
    if (!camera)
        return;
    FindCandidates(*camera);
    _visibleCount = std::clamp(maxVisible, 0, Candidates());
    _wanted.assign(effects.size(), false);
    for (size_t i = 0; i < size_t(_visibleCount); i++)
        _wanted[_order[i].second] = true;
    // Effects added since Start count as off.
    _on.resize(effects.size());
    for (size_t i = 0; i < effects.size(); i++)
        if (effects[i] && _on[i] != _wanted[i])
            Switch(i, _wanted[i]);
}

void ZelkFxAmbient::FindCandidates(const Engine::Camera& camera)
{
    const Vec3 eye = camera.MyNode().WorldPosition();
    _order.clear();
    for (size_t i = 0; i < effects.size(); i++) {
        if (!effects[i])
            continue;
        const Vec3 place = effects[i]->MyNode().WorldPosition(), scale = effects[i]->MyNode().WorldScale();
        // The largest axis counts: radius 2 at scale (1, 3, 1) gives 6, so an effect 50 away is
        // still within a maxDistance of 45.
        const float radius = std::max(1.0f, effects[i]->radius * std::max({scale.X, scale.Y, scale.Z}));
        const float distance = Distance(eye, place);
        if (distance - radius <= maxDistance
            && (!frustumCull || camera.Sees({place + Vec3{0, radius / 2, 0}, {radius, radius, radius}})))
            _order.emplace_back(distance, i);
    }
    // Equal distances are ordered by index, so ties don't make effects flicker between choices.
    std::sort(_order.begin(), _order.end());
}

void ZelkFxAmbient::Switch(size_t index, bool on)
{
    ZelkFxEffect& fx = *effects[index];
    _on[index] = on;
    fx.MyNode().SetActive(on);
    if (on) {
        fx.autoRestart = true;
        fx.Play();
    } else {
        fx.StopImmediate();
    }
}

int32_t ZelkFxAmbient::AliveParticles() const
{
    int32_t sum = 0;
    for (size_t i = 0; i < std::min(_on.size(), effects.size()); i++)
        sum += _on[i] && effects[i] ? effects[i]->AliveParticles() : 0;
    return sum;
}

}
