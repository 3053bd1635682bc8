#pragma once

#include <cstdint>

/// Positions and angles in a few bytes.
namespace Zelk::Protocol::Game::ReducedData {

constexpr float PosPrecision = 0.05f;
constexpr float MaxPos = 1638.35f;
constexpr float MinPos = -1638.35f;
constexpr float TwoPiR = 0.15915494f;
constexpr float TwoPi = 6.2831855f;

int16_t PackPos(float f);    // throws ArgumentOutOfRange
float UnpackPos(int16_t v);

int32_t AngleQuantify(float radians, int32_t nBase);    // in steps of a turn / nBase
int8_t PackDir256(float radians);
float AngleUnquantify(int32_t n, int32_t nBase);

}
