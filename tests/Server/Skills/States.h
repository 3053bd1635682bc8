#pragma once

#include "Server/Combat/Fighter.h"

/// The states that skills leave on fighters.
namespace Server::States {

enum : int32_t { Stunned = 0, Chilled = 3, Burning = 4, Fortified = 12, Shielded = 13, Mending = 14 };

void Put(Fighter& on, int32_t state, float seconds, const Fighter& by);
void Clear(Fighter& on);
bool Has(const Fighter& who, int32_t state);
bool Holds(Fighter& who);                                             // who is stunned stands where he is
float SecondsLeft(const Fighter& who, int32_t state);                 // 0 without it
float DamageShare(const Fighter& attacker, const Fighter& target);    // 1 without any state

}
