#pragma once

#include "Moves.h"
#include "Person.h"

namespace Figures {

/// What equipment makes of a player: a plain and a splendid armour ("Shen_002", "Shen_003"), as many weapons ("WuQi_…"), and a
/// costume ("Shen_004").
std::vector<Figure> LooksOf(const Person& wearer, Arms arms);

}
