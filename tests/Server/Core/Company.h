#pragma once

#include <string>
#include <vector>

namespace Server {

class GameServer;
class GameWorld;
class Player;

/// Life for a player who is alone: other players who walk about where one begins, and townspeople who stroll.
void KeepCompany(GameServer& server);                                 // only within Do
void GreetFirst(GameWorld& world, std::vector<std::string> lines);    // whoever comes in first reads them
bool IsCompany(Player& player);                                       // nobody plays it, so it says yes to whoever asks

}
