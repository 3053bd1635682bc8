#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"

#include <cstdint>

namespace Zelk::SelfTests {

class Scenario;

/// Learns the first level of a skill, with the character level and the experience that it takes. Nothing for one that is known.
Engine::Routine LearnSkill(Engine::Ref<Scenario> play, int32_t slot);

}
