#pragma once

#include "Protocol/Game/World/ShortcutBar.h"

namespace Zelk::Protocol::Game {

namespace ShortcutRules {

std::optional<std::string> Validate(const ShortcutEntry& entry);    // why it may not be set; none when it may

}

/// The first shortcuts of a character, by its profession.
namespace ShortcutDefaults {

constexpr uint8_t CloseSkill = 64, CastSkill = 65, BackSchoolSkill = 48;    // slots among the skills

bool IsRangedNew(int32_t profession);
bool IsRangedFill(int32_t profession);
void ApplyNew(ShortcutBar& bar, int32_t profession);
bool FillRButton(ShortcutBar& bar, int32_t profession);    // false when it holds something

}

}
