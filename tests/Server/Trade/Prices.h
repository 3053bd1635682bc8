#pragma once

#include "Server/Core/Player.h"

/// What merchants ask and pay. Criminals get worse prices, who has a VIP card better ones.
namespace Server::Prices {

int64_t Of(Player& player, uint32_t excelId, int32_t count);    // of new goods
int64_t For(Player& player, const Item& item);                  // what the player gets
int64_t OfOwn(Player& player, const Item& sold);                // what he sold, once more

}
