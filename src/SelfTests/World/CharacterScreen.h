#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"

#include <cstdint>

namespace Zelk::SelfTests {

class Scenario;

/// Another character of the same account, by the way that a player takes.
namespace CharacterScreen {

Engine::Routine Play(Engine::Ref<Scenario> by,
                     int32_t slot);                  // from the list of characters into the world, in the village of -zelkKoy
Engine::Routine Return(Engine::Ref<Scenario> by);    // and back, through the system menu

}

}
