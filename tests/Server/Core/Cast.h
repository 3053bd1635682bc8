#pragma once

#include <string>

namespace Server {

class GameServer;

/// The characters that scenarios play: rich enough for every shop, and dressed but for weapon, armour and helmet, which they
/// put on themselves.
void AddCast(GameServer& server, const std::string& account);    // only within Do

}
