/*
 * Adds destination, side and scale behind the base layer.
 */
#include "Protocol/Game/World/DynamicInitData.h"

#include "Base/Errors.h"

#include <cstdlib>

namespace Zelk::Protocol::Game {

void DynamicInitData::Fields(ArchiveFields& f)
{
    ChaInitData::Fields(f);
    // The side travels as one signed byte. Widening first keeps abs defined for the lowest
    // int32_t.
    if (!f.Reading() && std::abs(int64_t(GameSide)) > 127)
        throw Base::ArgumentOutOfRange("GameSide");
    f.Stamp(CurrentDynamicVersion, DynamicVersion);
    f.As<int8_t>(GameSide);
    f.Pos(DestX);
    f.Pos(DestZ);
    f(Scaling);
}

}
