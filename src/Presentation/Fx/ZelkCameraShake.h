#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <cstdint>
#include <vector>

namespace Zelk::Fx {

using Engine::Ref;
using Engine::Vec3;

/// Shakes the camera that it stands on.
class ZelkCameraShake : public Engine::Component {
public:
    /// `att` 0: weaker with the distance from `pos`; 1: fading with time; 2: both; else neither.
    static void Fire(int32_t att, const Vec3& pos, const Vec3& amp, float dur, float freq, float radius);
    static inline int32_t Fired = 0;    // also without a camera that could shake

    float intensity = 1;

    void LateUpdate() override;
    void Enable() override { _inst = this; }
    void Disable() override;

private:
    struct Shake {
        Vec3 pos, amp;
        double t0;
        float dur, freq, radius;
        int32_t att;
    };

    static inline Ref<ZelkCameraShake> _inst;
    std::vector<Shake> _list;
    Vec3 _applied, _last;    // what was added, and where the camera stood then
};

}
