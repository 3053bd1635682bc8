#pragma once

#include <cstdint>

/// What the client knows of fights beforehand. Experience and skill icons are not built yet.
namespace Zelk::Game::ZelkCombatData {

struct NpcStats {
    int32_t Level = 0;
    float MaxHp = 0;
};
NpcStats TryNpc(uint32_t excelId);    // all 0: unknown

}
