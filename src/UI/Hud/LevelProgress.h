#pragma once

#include <optional>

#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkCombatData.h"

namespace Zelk::UI {

/// The player's experience since the present level began. It may lie outside the level while the two are told one by one.
struct LevelProgress {
    int64_t Gained = 0, Needed = 1;

    float Share() const { return float(double(Gained) / double(Needed)); }

    static std::optional<LevelProgress> Of(const Game::ZelkCombat& combat)    // none: not told yet, or the table ends here
    {
        const int64_t start = Game::ZelkCombatData::ExpToReach(combat.Level),
                      next = Game::ZelkCombatData::ExpToReach(combat.Level + 1);
        if (!combat.ExpKnown || start < 0 || start >= next)
            return {};
        return LevelProgress{std::max<int64_t>(combat.Exp, 0) - start, next - start};
    }
};

}
