#pragma once

#include "Server/Core/Player.h"

namespace Server::Teams {

std::vector<Player*> Of(const Player& player);    // all members with himself, the leader first; empty without a team
std::vector<Player*> Near(Player& player, const WorldObject& deed);    // himself, and the mates who were close by
bool RollsForLoot(Player& player);
void Leave(Player& player);

}
