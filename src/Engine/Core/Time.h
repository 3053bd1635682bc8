#pragma once

#include "Engine/Core/Routine.h"

#include <cstdint>

/// The clocks of the frame, in seconds. They stand still while a frame runs, but for Real().
namespace Zelk::Engine::Time {

float Now();             // game time: scaled, stopped when the scale is 0
float Delta();
float Unscaled();        // for the UI
float UnscaledDelta();
float Real();            // since the start, read now
int64_t Frame();

float Scale();
void SetScale(float scale);
float LargestDelta();    // game time never steps further in one frame
void SetLargestDelta(float seconds);
float CaptureStep();     // above 0: game time steps by this each frame, however long it took
void SetCaptureStep(float seconds);

const Clock& Frozen();                // all of the frame's clocks, exact
void Advance(float realDelta);        // by the frame
void Reset();

}
