#pragma once

#include "Server/Core/Player.h"

namespace Server::Attributes {

float Strength(Player& player);      // of a blow or a spell, by points and weapon
float Life(const Player& player);    // by points and all that is worn
float Mana(const Player& player);    // likewise
int32_t Power(Player& player);       // one number for what it wears, has learnt and is

void Show(Player& player);    // to himself, after a change

}
