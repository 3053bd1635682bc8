#pragma once

#include "Server/Core/Player.h"

/// Master contribution is earned in the circle of daily tasks, and spent elsewhere.
namespace Server::Circle {

uint32_t& Contribution(Character& who);
void Contribute(Player& player, int32_t change);    // changes it, and tells the player
void LookAtDay(Player& player);                     // tells him if a new one has brought new tasks

}
