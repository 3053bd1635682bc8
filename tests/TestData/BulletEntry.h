#pragma once

#include "TestData/ByteWriter.h"

namespace TestData {

/// An entry of Bullet.idx up to its lists of effects. Fields that are kept hold their own numbers.
inline ByteWriter BulletEntry(uint32_t version)
{
    ByteWriter entry;
    entry.U32s({version, 2, 3, 4, 5}).F32s({6, 7, 8}).U32(1).F32s({9, 10, 11}).U32s({12, 13}).F32(14).U32(2);
    entry.F32s({15, 16, 17}).U32s({18, 1});
    if (version >= 2)
        entry.U32(1);
    return entry.U32(0);
}

/// A link to an effect, as bullets carry it.
inline ByteWriter BulletEffect(uint32_t id) { return ByteWriter().U32s({1001, id, 5, 2}).F32(0.5f); }

}
