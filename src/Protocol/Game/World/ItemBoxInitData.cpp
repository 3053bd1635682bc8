/*
 * Reads and writes a box's state, name and scale.
 */
#include "Protocol/Game/World/ItemBoxInitData.h"

namespace Zelk::Protocol::Game {

void ItemBoxInitData::Fields(ArchiveFields& f)
{
    ChaInitData::Fields(f);
    const uint8_t version = f.Stamp(CurrentVersion, Version);
    f(State, NameTextId);
    // A copy, so that writing leaves Scale itself unchanged.
    float scale = Scale > 0 ? Scale : 1;
    f.Optional(version != 0, scale, 1);
    if (f.Reading())
        Scale = scale;
}

}
