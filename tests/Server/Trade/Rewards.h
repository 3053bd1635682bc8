#pragma once

#include "Server/Core/Player.h"

/// What players get for nothing.
namespace Server::Rewards {

uint32_t FromAbsence(Player& player, int64_t wanted);    // how much of it the pool had; the caller gives it

}
