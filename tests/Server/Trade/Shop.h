#pragma once

#include "Server/Core/Player.h"

namespace Server::Shop {

void Open(Player& player, uint32_t group, int32_t npcType);
void Allow(Player& player, uint32_t group);    // trading in a shop that the client opens by itself

}
