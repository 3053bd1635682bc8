#pragma once

#include "Server/Core/Player.h"

namespace Server::Teams {

std::vector<Player*> Of(Player& player);    // all members with himself, the leader first; empty without a team
void Leave(Player& player);

}
