#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

/// Map space: x and z are horizontal, y is up, one unit is one walk cell; four by four cells make a block.
namespace Zelk::GameData::Maps::MapSpace {

constexpr float CellSize = 1.0f;
constexpr int32_t CellsPerBlock = 4;
constexpr float BlockSize = 4.0f;
constexpr float AltitudeStep = 0.005f;       // of a stored height
constexpr float ObjectPosStep = 0.05f;       // of a stored coordinate of an object
constexpr float DefaultAltitude = 100.0f;    // outside the map
constexpr float MoveDestBorder = 0.01f;      // kept from the edge by the destination of a move

inline int32_t ToCell(float meters)    // what no cell can hold is far outside
{
    const float cell = std::floor(meters);
    return cell >= -0x1p31f && cell < 0x1p31f ? int32_t(cell) : std::numeric_limits<int32_t>::min();
}
inline float CellOrigin(int32_t cell) { return float(cell); }
inline float CellCenter(int32_t cell) { return float(cell) + 0.5f; }
inline float BlockCenter(int32_t block) { return float(block) * BlockSize + BlockSize / 2; }

}
