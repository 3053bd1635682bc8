/*
 * Moves the camera by the sum of all running shakes. Fire puts a shake on the list of the
 * component enabled last, and LateUpdate drops the finished ones and adds up the rest. `_applied`
 * and `_last` pass from frame to frame, so that the old offset is taken off before a new one is
 * added and the camera does not drift.
 */
#include "Presentation/Fx/ZelkCameraShake.h"

#include "Base/Numbers.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Time.h"

#include <cmath>

namespace Zelk::Fx {

void ZelkCameraShake::Fire(int32_t att, const Vec3& pos, const Vec3& amp, float dur, float freq, float radius)
{
    Fired++;
    if (_inst && dur > 0)
        _inst->_list.push_back({pos, amp, Engine::Time::Now(), dur, std::max(1.0f, freq), radius, att});
}

void ZelkCameraShake::Disable()
{
    // Another camera may have been enabled since; it stays in charge.
    if (_inst == this)
        _inst = {};
}

void ZelkCameraShake::LateUpdate()
{
    constexpr float unmoved = 1e-5f;
    Engine::Node& camera = MyNode();
    Vec3 home = camera.WorldPosition();
    if ((home - _last).Length() < unmoved)    // else somebody has placed it anew
        home = home - _applied;
    _applied = {};
    const double now = Engine::Time::Now();
    std::erase_if(_list, [&](const Shake& shake) { return now - shake.t0 >= shake.dur; });
    for (const Shake& shake : _list) {
        const float t = float(now - shake.t0), angle = t * shake.freq * 2 * float(M_PI);
        // For mode 2, halfway through and at a quarter of the radius, the weight is 0.5 * 0.75 =
        // 0.375.
        float weight = shake.att == 1 || shake.att == 2 ? 1 - t / shake.dur : 1;
        if ((shake.att == 0 || shake.att == 2) && shake.radius > 0)
            weight *= Base::Clamp01(1 - (home - shake.pos).Length() / shake.radius);
        const Vec3 offset{shake.amp.X * std::sin(angle), shake.amp.Y * std::sin(1.13f * angle + 1),
                          shake.amp.Z * std::sin(0.87f * angle + 2)};
        _applied = _applied + camera.WorldRotation() * offset * (weight * intensity);
    }
    _last = home + _applied;
    camera.SetWorldPosition(_last);
}

}
