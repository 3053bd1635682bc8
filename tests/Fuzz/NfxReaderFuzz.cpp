/*
 * Feeds the input to the stream reader in small pieces, then decodes the first PACK on its own and
 * encodes it again.
 */
#include "Fuzz/Fuzz.h"
#include "Protocol/Nfx/NfxPackWriter.h"
#include "Protocol/Nfx/NfxReader.h"

#include <cstdlib>

using namespace Zelk::Protocol::Nfx;

std::vector<std::string> Fuzz::Seeds()
{
    NfxPackWriter writer;
    writer.SendCommand(NetMiddleCommand::NMC_LOGIN, 1, 2, 3, std::string(386, 'x'));
    writer.SendCommand(NetMiddleCommand::NMC_LISTCHARACTER, 0, 0, 0);
    const std::string shared = writer.Flush();
    writer.Push(MPack::Create(MPackType::MPT_DATA, 0xFFFF, 0, 0, 0, std::string(488, 'y')));
    return {shared, shared + writer.Flush()};
}

/// What was read writes the same PACKs again.
void Fuzz::Run(std::string_view input)
{
    NfxReader reader;
    // Pieces of seven bytes split headers and bodies across calls: 16 bytes arrive as 7, 7 and 2.
    // The min keeps the last step within the rest.
    for (std::string_view rest = input; !rest.empty(); rest.remove_prefix(std::min(rest.size(), size_t(7))))
        reader.Append(rest.substr(0, 7));
    // Without a complete PACK there may not even be a header to read below.
    if (reader.PacksReceived == 0)
        return;
    const std::string_view pack = input.substr(0, PackHeader::Read(input).PackSize);
    std::vector<MPack> mpacks;
    NfxPack::Decode(pack, {}, mpacks);
    if (NfxPack::Encode(mpacks, {}) != pack)
        std::abort();
}
