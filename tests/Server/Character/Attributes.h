#pragma once

#include "Server/Core/Player.h"

namespace Server::Attributes {

enum class Effect : int32_t { Attack = 1, MagicAttack = 2, Defence = 3 };
float OfEquipment(const Player& player, Effect effect);    // what the worn pieces add

void Show(Player& player);    // to himself, after a change

}
