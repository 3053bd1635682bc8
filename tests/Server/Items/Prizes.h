#pragma once

#include <cstdint>

namespace Server {

class Player;

/// What somebody has won or earned is never lost: without room in his bag it waits for some, also over a log-out.
namespace Prizes {

bool Give(Player& player, uint32_t kind, int32_t count);    // false: some of it waits
int32_t Awaited(Player& player, uint32_t kind);             // how many of it wait
void SayBagIsFull(const Player& player);                    // and that the rest comes by itself

}

}
