#pragma once

#include <cstdint>

/// How strong the own character is. Not built yet.
namespace Zelk::Character::ZelkBattleAbility {

inline int32_t Current(int32_t) { return 0; }

}
