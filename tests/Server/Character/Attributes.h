#pragma once

#include "Server/Core/Player.h"

namespace Server::Attributes {

enum class Effect : int32_t { Attack = 1, MagicAttack = 2, Defence = 3 };
float OfEquipment(const Player& player, Effect effect);    // what the worn pieces add
float LifeOfConstitution(const Player& player);
int32_t Power(Player& player);    // one number for what it wears, has learnt and is

void Show(Player& player);    // to himself, after a change

}
