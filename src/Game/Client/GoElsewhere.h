#pragma once

#include <string_view>

namespace Zelk::Game {

class ZelkGameClient;

/// The player wants to go somewhere else, or to somebody else: nothing that was begun before may lead the character back.
/// Ends the fight, the walk into a skill's reach, following somebody, and the talk or the pick-up on the way.
void GoElsewhere(ZelkGameClient& client, std::string_view reason);

}
