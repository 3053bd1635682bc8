#pragma once

#include "Features/Skills/ZelkSkillFx.h"
#include "Presentation/Fx/ZelkFxEffect.h"

namespace Zelk::Skills {

/// A bullet: effects on a carrier that flies, or that stands somewhere for a while.
struct ZelkSkillFx::Mermi {
    enum class Phase { Waiting, Out, Fading };
    struct Effect {
        Ref<Fx::ZelkFxEffect> Fx;
        int32_t Generation;
    };
    static constexpr float LongestFlight = 3, FadeSeconds = 0.3f;

    CastPtr c;    // null for a normal attack
    const ZelkBulletRow* b = nullptr;
    Place owner, skeleton, target, destBone;
    Vec2 targetPos;
    bool fly = false, hitOnArrival = false;
    int32_t seq = 0;

    Phase phase = Phase::Waiting;
    int64_t lastFrame = 0;
    double wake = 0;    // when it takes off; later, when it has faded
    Place go;           // the carrier
    std::vector<Effect> list;

    double t0 = 0;    // its take-off
    int64_t f0 = 0;
    Vec3 start, fwd;
    Vec3 virt;         // where it would be on a straight line
    float relA = 0;    // above the ground, at the take-off
    float travelled = 0;
    bool arrived = false, atMaxRange = false, mapGone = false;

    // Only for the detailed log.
    double tLaunch = 0;
    float dtMax = 0;
    int32_t steps = 0;
    bool reused = false, carrierPooled = false, blastFound = false;

    void StopEffects() const;
    std::string How() const;    // its flight has ended
};

}
