/*
 * Maps speed levels linearly to metres a second, 0.51 a level, after clamping them to 0..30.
 */
#pragma once

#include <algorithm>
#include <cstdint>

/// From speed levels to metres a second.
namespace Zelk::GameData::Items::MoveSpeedFormula {

constexpr float CMin = 0;
constexpr float CMax = 15.3f;
constexpr int32_t CLevelMax = 30;
constexpr int32_t FootRunLevel = 11;
constexpr int32_t FootWalkLevel = 4;

constexpr float Speed(int32_t level)
{
    // Level 11 gives 11 * 0.51, about 5.61.
    return CMin + float(std::clamp(level, 0, CLevelMax)) * ((CMax - CMin) / float(CLevelMax));
}

// Level 0 and below count as level 1.
constexpr float PropSpeed(int32_t level) { return Speed(std::max(1, level)); }

}
