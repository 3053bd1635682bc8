#pragma once

#include "TestData/ByteWriter.h"

namespace TestData {

// Pieces of an entry of ActorFigure.idx.

/// An attack of one frame, without effects.
inline std::string FigureAttack(float duration)
{
    ByteWriter attack;
    attack.U32s({1001, 1});
    attack.U32(1001).F32(duration).U32s({7, 8}).F32s({1, 2, 3, 4}).U32s({0, 0, 55, 0});
    return attack.U32s({0, 6, 1, 0}).Bytes;    // effects, the kind of extra effect, one value for it
}

/// What stands before the attacks.
inline ByteWriter FigureHead(uint32_t version)
{
    ByteWriter head;
    return head.U32s({version, 77}).U32s({1, 0}).U32s({2, 0, 0}).U32s({1, 0, 0}).U32s({0, 0}).U32(0);
}

/// Normal attack 3 and skill attack 3 with these durations.
inline std::string Figure(float normal, float skill)
{
    ByteWriter figure = FigureHead(2);
    figure.U32(4).U8(0).U8(0).U8(0).U8(1).Raw(FigureAttack(normal));
    figure.U32s({5, 1, 3}).Raw(FigureAttack(skill));
    return figure.U32(88).Bytes;
}

}
