#pragma once

#include "Server/Core/Player.h"

namespace Server::Stalls {

bool IsCell(Player& player, int32_t panel, int32_t x, int32_t y);    // into which he may lay something now
bool IsKeeping(Player& player);
void Seed(Player& keeper);    // opens a stall with a few goods at the first place of his scene

}
