/*
 * Declares the single call that sends a player his skill list.
 */
#pragma once

#include "Server/Player.h"

namespace Server::Skills {

void SendList(Player& player);

}
