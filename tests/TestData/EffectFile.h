/*
 * Writes sample pieces of effect files for parsers to read, in the layouts of several versions.
 * Later versions add fields in the middle, so each piece takes the version and branches where the
 * layouts part.
 */
#pragma once

#include "TestData/ByteWriter.h"

namespace TestData {

// Pieces of the legacy client's graphic effects.

inline ByteWriter RuleParam(int32_t type, uint32_t raw) { return ByteWriter().U32(0).I32(type).U32(raw); }

/// A static rule of three parameters and a dynamic one of one frame.
inline ByteWriter EffectRules()
{
    ByteWriter set;
    // The 2 counts the rules that follow: the one marked 1002 with its 3 parameters, then the one
    // marked 1001 with its single frame.
    set.U32s({9, 2});
    set.U32s({1002, 0, 5000}).U32s({0, 3});
    set.Raw(RuleParam(7, 0xC06CCCCD).Bytes).Raw(RuleParam(-1, 0xFFFFFFFE).Bytes).Raw(RuleParam(1, 0xFFFFFFFF).Bytes);
    set.U32s({1001, 0, 10000}).U32s({0, 1, 1});
    set.U32s({2002, 0, 0}).U32s({0, 1}).Raw(RuleParam(2, 0x3FC00000).Bytes).U32(0).F32(0.25f);
    return set;
}

inline ByteWriter EffectHead(uint32_t version, int32_t type)
{
    // The type stands last in every version. The head takes 16 bytes in version 0, 44 in version 1
    // and 53 in version 2, whose nine extra bytes come before the fields of version 1.
    ByteWriter head;
    head.U32s({1979, 1206, version});
    if (version >= 2)
        head.Padded("", 9, 'x');
    if (version >= 1)
        head.U32s({3, 44}).F32(5).I32(6).U32(7).F32s({8, 9});
    return head.I32(type);
}

inline ByteWriter ParticleEmitter(uint32_t version)
{
    ByteWriter e;
    e.U32s({version, 2, 3, 4}).F32s({5, 6, 7, 8, 9}).F32s({1, 2, 3}).F32s({4, 5, 6});
    if (version >= 2)
        e.U32(0);
    e.U32(11).F32s({12, 13}).U32(14).F32s({15, 16, 17, 18}).U32s({19, 20});
    if (version >= 2)
        e.U32s({0, 1, 0, 1, 0});
    e.U32(1).F32s({1, 2, 3, 4, 5, 6, 7});    // power
    if (version >= 1)
        e.F32s({11, 12, 13, 14, 15, 16});
    e.F32(0.5f);
    // The older layout keeps 100 and 10 inside one row of eight numbers. From version 2 on they
    // leave the row and form a list of their own, followed by its own 0.75.
    if (version >= 2)
        e.U32(1).U32s({1, 2, 3, 4, 5, 6}).F32(0.25f).U32(1).U32(1).U32s({100, 10}).F32(0.75f).U32(0);
    else
        e.U32(1).U32s({1, 2, 3, 100, 4, 5, 6, 10}).F32(0.25f).U32(1);
    e.U32(1).F32s({1, 2, 3, 4, 5, 6});    // scale
    if (version >= 2)
        e.U32(1);
    e.F32(0.5f).U32(1);
    e.U32(21).U32(1).F32s({1, 2, 3, 4, 5, 6, 7}).U32(1);    // roll
    return e.U32(1).F32s({1, 2, 3}).U32s({22, 23, 24, 25, 26}).F32(27).U32s({28, 29});
}

}
