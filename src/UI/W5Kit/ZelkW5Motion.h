#pragma once

#include "Engine/Core/Routine.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>

namespace Zelk::UI {

/// Ways to get there, and routines that go them: `Run(ZelkW5Motion::Fade(group, 0, 1, 0.2f))`
namespace ZelkW5Motion {

using Engine::Routine;

float OutCubic(float t);
float InCubic(float t);
float OutBack(float t, float s = 1.4f);    // a little too far, then back
float Smooth(float t);                     // slow at both ends, where it stays

/// Calls `step` from 0 to 1.
Routine Tween(float duration, std::function<void(float)> step, float delay = 0);
Routine SlideIn(Ref<Box> r, Vec2 from, float duration, float delay = 0);
Routine Fade(Ref<Group> cg, float from, float to, float duration, float delay = 0);

}

}
