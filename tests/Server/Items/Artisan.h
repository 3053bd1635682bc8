#pragma once

#include "Server/Core/Player.h"

/// She unbinds, imparts and turns the wheel, and has a set of things to try it all with.
namespace Server::Artisan {

constexpr uint32_t Id = 30640, WishingCoin = 470090;
enum Text : uint32_t { AskSamples = 50'016'001, AskUnbind, AskImpart, AskInherit, AskWarFlag, AskLottery };

void GiveSamples(Player& player);

}
