#pragma once

#include "Engine/Core/Routine.h"

#include <cstdint>

/// The clocks of the frame, in seconds. They stand still while a frame runs, but for Real().
namespace Zelk::Engine::Time {

double Now();             // game time: scaled, stopped when the scale is 0
float Delta();
double Unscaled();        // for the UI
float UnscaledDelta();
double Real();            // since the start, read now
int64_t Frame();

float Scale();
void SetScale(float scale);
float LargestDelta();    // game time never steps further in one frame
void SetLargestDelta(float seconds);
float CaptureStep();     // above 0: game time steps by this each frame, however long it took
void SetCaptureStep(float seconds);

/// What shaders see of Now() and Unscaled(). They count in floats, which after some hours step visibly: so these begin anew now and
/// then, best when nobody sees the jump.
struct ShaderClocks {
    float Now = 0, Unscaled = 0;
};
ShaderClocks ForShaders();
void RestartForShaders();

const Clock& Frozen();                // all of the frame's clocks, exact
void Advance(float realDelta);        // by the frame
void Reset();

}
