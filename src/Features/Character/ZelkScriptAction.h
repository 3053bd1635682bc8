#pragma once

#include <cstdint>

namespace Zelk::Character::ZelkScriptAction {

/// Has a player's character play the action of a script. Not built yet.
inline bool Play(uint32_t, int32_t) { return false; }

}
