/*
 * Keeps one set of frame clocks that change only in Advance and Reset, so a whole frame sees the
 * same values. Game time takes a limited and scaled step, unscaled time the full real one. Shaders
 * get the distance from a remembered copy of the clocks.
 */
#include "Engine/Core/Time.h"

#include "Base/Clock.h"

namespace Zelk::Engine::Time {

namespace {

constexpr double LongestForShaders = 6 * 60 * 60;

struct State {
    Clock Now;
    float UnscaledDelta = 0;
    float Scale = 1;
    float LargestDelta = 1 / 3.0f;
    float CaptureStep = 0;
    Clock ShadersSince;
} state;

}

double Now() { return state.Now.Time; }
float Delta() { return state.Now.Delta; }
double Unscaled() { return state.Now.RealTime; }
float UnscaledDelta() { return state.UnscaledDelta; }
double Real() { return Base::Clock::Seconds(); }
int64_t Frame() { return state.Now.Frame; }

float Scale() { return state.Scale; }
void SetScale(float scale) { state.Scale = std::max(scale, 0.0f); }
float LargestDelta() { return state.LargestDelta; }
void SetLargestDelta(float seconds) { state.LargestDelta = seconds; }
float CaptureStep() { return state.CaptureStep; }
void SetCaptureStep(float seconds) { state.CaptureStep = seconds; }

ShaderClocks ForShaders()
{
    const Clock &now = state.Now, &since = state.ShadersSince;
    return {float(now.Time - since.Time), float(now.RealTime - since.RealTime)};
}

void RestartForShaders() { state.ShadersSince = state.Now; }

const Clock& Frozen() { return state.Now; }

void Advance(float realDelta)
{
    // With the limit at 1/3, a frame of 2 s moves game time by 1/3 s, at scale 0.5 by 1/6 s. A
    // capture step passes over both the real length and the limit, but is scaled too.
    const float step = state.CaptureStep > 0 ? state.CaptureStep : std::min(realDelta, state.LargestDelta);
    state.UnscaledDelta = realDelta;
    state.Now.Frame++;
    state.Now.Delta = step * state.Scale;
    state.Now.Time += state.Now.Delta;
    state.Now.RealTime += realDelta;
    if (state.Now.RealTime - state.ShadersSince.RealTime > LongestForShaders)
        RestartForShaders();
}

void Reset()
{
    const int64_t frame = state.Now.Frame;    // whoever remembers a frame by its number never meets it again
    state = {};
    state.Now.Frame = frame;
    state.Now.Time = state.Now.RealTime = Base::Clock::Age();
    // Taken after the new times are set, so that the shaders' clocks begin at 0.
    RestartForShaders();
}

}
