#pragma once

#include "Server/Core/Player.h"

namespace Server::Depot {

void Open(Player& player);                                           // asks for the password first, if there is one
bool IsCell(Player& player, int32_t panel, int32_t x, int32_t y);    // into which he may lay something now

}
