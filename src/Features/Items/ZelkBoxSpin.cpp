/*
 * Moves a light round a ring of 16 cells, one cell per Tick that is due, with all times taken from
 * the caller's clock. Begin starts it, Tick shortens the interval up to full speed, and Stop,
 * called from outside or by Tick once the time is up, makes it slow down until it has met the
 * target often enough.
 */
#include "Features/Items/ZelkBoxSpin.h"

#include <algorithm>

namespace Zelk::Items {

ZelkBoxSpin ZelkBoxSpin::Lottery17()
{
    ZelkBoxSpin spin;
    spin.AccelStepMs = 10;
    spin.ConstAfterMs = 2000;
    spin.AutoStopMs = 5000;
    spin.SlowStepMs = 0;
    return spin;
}

void ZelkBoxSpin::Begin(int32_t target, double now)
{
    State = Accelerating;
    Pos = Steps = 0;
    // Any number lands on the ring: -1 gives 15 and 16 gives 0.
    Target = (target % Slots + Slots) % Slots;
    _intervalMs = StartIntervalMs;
    _meetsLeft = Meets;
    _began = _lastStep = now;
}

void ZelkBoxSpin::Stop()
{
    if (!Running())
        return;
    State = Stopping;
    _intervalMs = 0;
    _meetsLeft = Meets;
}

void ZelkBoxSpin::Reset()
{
    State = Stopped;
    Pos = 0;
}

bool ZelkBoxSpin::Tick(double now)
{
    if (!Running())
        return false;
    const float elapsedMs = float((now - _began) * 1000);
    if (State != Stopping && elapsedMs >= float(AutoStopMs))
        Stop();
    else if (State == Accelerating && elapsedMs > float(ConstAfterMs)) {
        State = FullSpeed;
        _intervalMs = 0;
    }
    constexpr int32_t shortestMs = 15;    // a light that moves with each frame of a fast display only flickers
    if ((now - _lastStep) * 1000 < float(std::max(_intervalMs, shortestMs)))
        return false;

    _lastStep = now;
    Steps++;
    Pos = (Pos + 1) % Slots;
    if (State == Accelerating)
        _intervalMs = std::max(0, _intervalMs - AccelStepMs);
    if (State != Stopping)
        return false;
    _intervalMs += SlowStepMs;
    // With Meets at 2 the first pass over the target only counts, so stopping takes 17 to 32
    // steps.
    if (Pos == Target && --_meetsLeft <= 0)
        State = Stopped;
    return !Running();
}

}
