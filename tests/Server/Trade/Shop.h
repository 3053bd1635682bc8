#pragma once

#include "Server/Core/Player.h"

namespace Server::Shop {

void Open(Player& player, uint32_t group, int32_t npcType);

}
