#pragma once

#include <cstdint>

/// What quest rewards need to know of a profession (0 to 14).
namespace Zelk::GameData::Tables::MissionProfession {

int32_t AwardSlot(int32_t profession);    // the place of its item in a group of reward items; -1 without one
int32_t PlayerScriptClass(int32_t profession);

}
