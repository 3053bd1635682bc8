#pragma once

namespace Server {

class GameServer;

/// Life for a player who is alone: other players who walk about where one begins, and townspeople who stroll.
void KeepCompany(GameServer& server);    // only within Do

}
