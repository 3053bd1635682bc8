#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"

namespace Zelk::SelfTests {

class Scenario;

/// Logs in and enters the world with a new character, past the screens. One that an earlier run has left behind makes room for it.
/// Whether it has come so far is to be seen from `InWorld`.
Engine::Routine EnterAsNewcomer(Engine::Ref<Scenario> play);
Engine::Routine EnterAsTester(Engine::Ref<Scenario> play);      // with such a leftover, or with a new one where there is none
Engine::Routine BeginAsNewcomer(Engine::Ref<Scenario> play);    // from the list of characters on, if it has room

}
