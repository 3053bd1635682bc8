#pragma once

#include <cstdint>

/// The rank of monsters, by which frames and marks tell bosses.
namespace Zelk::UI::ZelkW5NpcRank {

constexpr int32_t BossTypeColumn = 100;

int32_t BossType(uint32_t excelId);    // -1: unknown

}
