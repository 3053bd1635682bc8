/*
 * Packs positions into steps of 0.05 and angles into fractions of a turn, and unpacks them again.
 */
#include "Protocol/Game/Core/ReducedData.h"

#include "Base/Errors.h"
#include "Base/Numbers.h"

#include <cmath>

namespace Zelk::Protocol::Game::ReducedData {

int16_t PackPos(float f)
{
    // The open range keeps the product inside int16_t, since 1638.35 * 20 = 32767.
    if (!(f > MinPos && f < MaxPos))    // a NaN too
        throw Base::ArgumentOutOfRange("f", "position outside (-1638.35, 1638.35)");
    return int16_t(double(f) * 20 + 0.5);
}

float UnpackPos(int16_t v) { return float(v) * PosPrecision; }

int32_t AngleQuantify(float radians, int32_t nBase)
{
    const double turns = Base::RoundEven(double(radians) * double(TwoPiR) * nBase);
    // A result outside int32_t, or a NaN, becomes INT32_MIN; the 64 bits keep INT32_MIN % -1 from
    // overflowing.
    const int64_t steps = std::abs(turns) <= INT32_MAX ? int64_t(turns) : INT32_MIN;
    return int32_t(nBase == 0 ? steps : steps % nBase);
}

int8_t PackDir256(float radians) { return int8_t(AngleQuantify(radians, 256)); }

float AngleUnquantify(int32_t n, int32_t nBase) { return float(double(int64_t(n) % nBase) * double(TwoPi) / nBase); }

}
