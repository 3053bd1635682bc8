#pragma once

#include "Server/Core/Player.h"

namespace Server::Depot {

void Open(Player& player);                                           // or asks for the password
bool IsCell(Player& player, int32_t panel, int32_t x, int32_t y);    // into which he may lay something now

}
