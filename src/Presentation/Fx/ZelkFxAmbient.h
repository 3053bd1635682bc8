#pragma once

#include "Presentation/Fx/ZelkFxEffect.h"

namespace Zelk::Fx {

/// The fires, fireflies and falling leaves of a map: only the nearest of those in view play.
class ZelkFxAmbient : public Engine::Component {
public:
    static inline Ref<ZelkFxAmbient> Current;

    std::vector<Ref<ZelkFxEffect>> effects;
    int32_t maxVisible = 24, maxVisiblePc = 64;
    float maxDistance = 45, maxDistancePc = 100;
    float interval = 0.25f;       // seconds between two choices
    bool mobileProfile = true;    // a phone's limits hold everywhere
    bool frustumCull = true;

    int32_t VisibleCount() const { return _visibleCount; }
    int32_t Candidates() const { return int32_t(_order.size()); }
    int32_t AliveParticles() const;
    void ForceRefresh();

    void Start() override;
    void Enable() override;
    void Disable() override;
    void Update() override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("effects", &ZelkFxAmbient::effects);
        visit("maxVisible", &ZelkFxAmbient::maxVisible);
        visit("maxVisiblePc", &ZelkFxAmbient::maxVisiblePc);
        visit("maxDistance", &ZelkFxAmbient::maxDistance);
        visit("maxDistancePc", &ZelkFxAmbient::maxDistancePc);
        visit("interval", &ZelkFxAmbient::interval);
        visit("mobileProfile", &ZelkFxAmbient::mobileProfile);
        visit("frustumCull", &ZelkFxAmbient::frustumCull);
    }

private:
    void FindCandidates(const Engine::Camera& camera);
    void Switch(size_t index, bool on);

    double _next = 0;
    std::vector<std::pair<float, size_t>> _order;    // distances and places in `effects`, the nearest first
    std::vector<bool> _on, _wanted;
    int32_t _visibleCount = 0;
};

}
