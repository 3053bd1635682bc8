#pragma once

#include "Server/Core/Player.h"

namespace Server {

/// Fights between players: Killing.cpp
namespace Killing {
bool MayAttack(Player& attacker, Fighter& target);    // monsters always, players as the attacker's mode says
bool IsSafe(const Player& player);                    // in a zone where nobody fights players
bool IsAtPeace(const Player& player);
void Killed(Player& dead, Player& by);
int32_t DegreeOfCrime(const Player& player);    // 0 to 8
}

/// The ways back to life: Reliving.cpp
namespace Reliving {
void Offer(Player& dead, const Player& by, uint32_t skillId);
void InPlace(Player& dead);
}

/// Sitting, and the like: Character/Stances.cpp
namespace Stances {
void StandUp(Player& player);
bool Sits(Player& player);
bool ShowsDress(const Player& player);    // a costume, when he wears one
void ShowDress(Player& player);           // from now on
}

}
