#pragma once

#include "Server/Core/Player.h"

/// He keeps the furnace of cimelia and knows the stars. With his things to try comes the level that they ask for.
namespace Server::Stargazer {

constexpr uint32_t Id = 30641;
enum Text : uint32_t { AskAwaken = 50'018'001, AskRefine, AskPetBag, AskStars, WhichSamples };

void RaiseTo(Player& player, int32_t level);

// Cimelia.
void Teach(Player& player);                 // he may awaken, refine and wear them from now on
int32_t WornSlots(const Player& player);    // how many relics he may wear
void Awaken(Player& player, Item& item);    // rolls its effects; nobody is told
float SecondsToWake(uint32_t kind);
void OnPetBagRequest(Player& player, uint16_t op);    // the roll too

// Star souls. Their colours count from 1, white.
constexpr uint32_t SoulId(int32_t type, int32_t colour)
{
    return colour < 2 ? 800000 : uint32_t(800150 + 4000 * (type - 1) + 30 * colour);
}
void PutSoul(Player& player, uint32_t kind, int32_t panel, int32_t x, int32_t y);

}
