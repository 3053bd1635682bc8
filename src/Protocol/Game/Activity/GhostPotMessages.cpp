/*
 * Builds the pot's replies, which go out as roll messages with the outcome in the first parameter,
 * and reads back the success payload and the jar id of two client requests.
 */
#include "Protocol/Game/Activity/GhostPotMessages.h"

#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Protocol::Game::GhostPotMessages {

SPackMessage SuckSucceed(uint32_t jarErid, int32_t ghostExp)
{
    return {FmiCmd::FMI_STOC_ITEM_ROLLMSG, MsgSuckSucceed, BallSystem, NoPara, ArchiveExtensions::Pack(jarErid, ghostExp)};
}

SPackMessage SuckFailed() { return {FmiCmd::FMI_STOC_ITEM_ROLLMSG, MsgSuckFailed, BallSystem, NoPara}; }

std::optional<Sucked> ReadSuckSucceed(uint16_t para1, std::string_view payload)
{
    if (para1 != MsgSuckSucceed || payload.size() < 8)
        return std::nullopt;
    ArchiveReader r(payload);
    // Braced initialisers run left to right, so the jar id is read before the experience, matching
    // SuckSucceed.
    return Sucked{r.U32(), r.I32()};
}

std::optional<uint32_t> ReadQuizJar(const HPackMessage& m)
{
    if ((m.Cmd != FmiCmd::FMI_CTOS_ER_GHOST_CHOICE && m.Cmd != FmiCmd::FMI_CTOS_ER_GHOST_GET_PIC) || m.Data.size() != 4)
        return std::nullopt;
    return ArchiveReader(m.Data).U32();
}

}
