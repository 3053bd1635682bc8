#pragma once

#include "Server/Core/Player.h"

/// The points of the mall, with which services are paid. Telling the player how many he has is not built yet.
namespace Server::Points {

struct Purse {
    int64_t Held = 5000;
};

inline bool Pay(Player& player, int64_t price)
{
    int64_t& held = player.Who.More.Get<Purse>().Held;
    if (held < price)
        return false;
    held -= price;
    return true;
}

}
