/*
 * Queues server messages as bytes and cuts those over 488 bytes into a head, fragments and an end,
 * which SPackChainReader joins again. The head carries the original command, arguments and data
 * size as five 16-bit numbers, and each piece repeats the split key in its last two arguments.
 */
#include "Protocol/Game/Core/SPackChainWriter.h"

#include "Base/Errors.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Core/SPackChainReader.h"

namespace Zelk::Protocol::Game {

void SPackChainWriter::Add(const SPackMessage& msg)
{
    if (msg.PackSize() <= SPackMessage::MaxUnsplitPackSize) {
        _blocks.Add(msg.ToArray());
        return;
    }
    for (const SPackMessage& piece : Split(msg, SplitKey))
        _blocks.Add(piece.ToArray());
}

std::vector<SPackMessage> SPackChainWriter::Split(const SPackMessage& msg, uint32_t splitKey)
{
    // The head has 16 bits for the size. Checking it first means that Add queues nothing of a
    // message refused here.
    if (msg.Data.size() > UINT16_MAX)
        throw Base::ArgumentError("SPACK data too large to split");
    std::vector<SPackMessage> pieces;
    const auto add = [&](SplitPiece kind, std::string_view data) {
        pieces.push_back(
            {FmiCmd::FMI_STOC_SPLIT_PACK, uint16_t(kind), uint16_t(splitKey), uint16_t(splitKey >> 16), std::string(data)});
    };
    ArchiveWriter head;
    for (const size_t value : {size_t(msg.Cmd), size_t(msg.Para1), size_t(msg.Para2), size_t(msg.Para3), msg.Data.size()})
        head.U16(uint16_t(value));
    add(SplitPiece::Head, head.WrittenSpan());
    std::string_view rest = msg.Data;
    // 1000 bytes of data give two fragments of 478 and an end of 44; 956 bytes give one fragment
    // and a full end.
    for (; rest.size() > SPackMessage::MaxSplitFragmentData; rest.remove_prefix(SPackMessage::MaxSplitFragmentData))
        add(SplitPiece::Fragment, rest.substr(0, SPackMessage::MaxSplitFragmentData));
    add(SplitPiece::End, rest);
    return pieces;
}

Nfx::MPack SPackChainWriter::ToMPack(std::string_view block, uint16_t gateCharacterId, uint32_t authId)
{
    return Nfx::MPack::Create(Nfx::MPackType::MPT_DATA, gateCharacterId, 0, 0, 0, block, authId);
}

}
