#pragma once

namespace Server {

class GameServer;
class Player;

/// Life for a player who is alone: other players who walk about where one begins, and townspeople who stroll.
void KeepCompany(GameServer& server);    // only within Do
bool IsCompany(Player& player);          // nobody plays it, so it says yes to whoever asks

}
