#pragma once

#include "Protocol/Game/Items/GameShopMessages.h"
#include "Server/Core/Player.h"

/// The points of the mall, with which services are paid too.
namespace Server::Points {

struct Purse {
    int64_t Held = 5000, Bound = 300;
};

inline int64_t Of(Player& player) { return player.Who.More.Get<Purse>().Held; }

inline bool Pay(Player& player, int64_t price)    // a negative one is earned
{
    int64_t& held = player.Who.More.Get<Purse>().Held;
    if (held < price)
        return false;
    held -= price;
    if (price != 0)
        player.Send(Zelk::Protocol::Game::GameShopMessages::GoldChanged(int32_t(held), int32_t(-price)));
    return true;
}

inline bool PayAny(Player& player, int64_t price)    // with the bound ones when the others don't suffice
{
    int64_t& bound = player.Who.More.Get<Purse>().Bound;
    if (Pay(player, price))
        return true;
    if (bound < price)
        return false;
    player.Send(Zelk::Protocol::Game::GameShopMessages::BindGoldChanged(int32_t(bound -= price), int32_t(-price)));
    return true;
}

}
