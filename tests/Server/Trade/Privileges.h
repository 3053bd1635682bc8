#pragma once

#include "Server/Core/Player.h"

/// VIP levels, cards and pets.
namespace Server::Privileges {

int32_t LevelOf(Player& player);
int64_t SecondsLeft(Player& player);        // of that level; 0: it has no end
float ShareOffPurchases(Player& player);    // that his card saves him in shops
float ShareOnSales(Player& player);
bool ShowsPet(Player& player);
bool Use(Player& player, uint32_t excelId);    // whether that is a card or a pet, which he has then

}
