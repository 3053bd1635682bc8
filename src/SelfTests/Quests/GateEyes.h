#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"

#include <string>

namespace Zelk::Game {
class ZelkGameClient;
}
namespace Zelk::World {
struct ZelkGate;
}

/// What the player sees of the gates between scenes.
namespace Zelk::SelfTests::GateEyes {

std::string Tooltip();                              // that is shown now; empty: none
std::string Leads(const World::ZelkGate& gate);     // what it says of a gate, by the texts of the game
std::string Target(const World::ZelkGate& gate);    // the name of the scene behind it
Engine::Vec2 OnScreen(const Game::ZelkGameClient& client, Engine::Vec2 place);    // a point on the ground

}
