#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"

#include <cstdint>

namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::SelfTests {
class Scenario;
}

/// The keys and the mouse in the world, through RealInput: the camera, walking, the chat line and jumping.
namespace Zelk::SelfTests::ZelkKeySmoke {

Engine::Routine Run(Engine::Ref<Scenario> scenario, Engine::Ref<Game::ZelkGameClient> client);
Engine::Routine Hold(uint16_t vk, double seconds);    // and waits a little after it

}
