/*
 * Wraps a client's command for an object: command number, object id, then a payload whose layout
 * depends on the command. Move and ToCmd pack a typed record into it, and AddTo queues the result
 * as one game message. TryGetMove and TryParse go the other way, giving nullopt unless the command
 * and the exact payload size fit.
 */
#include "Protocol/Game/Core/ObjCmd.h"

#include "Base/Format.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

void ObjCmd::Fields(ArchiveFields& f)
{
    f(Cmd, Crid);
    f.Rest(Payload);
}

ObjCmd ObjCmd::Parse(std::string_view bytes)
{
    // Exactly 8 bytes pass and leave Payload empty.
    if (bytes.size() < HeaderSize)
        throw ProtocolException(Base::Format("OBJ_CMD data {0} < 8", bytes.size()));
    return ArchiveExtensions::FromBytes<ObjCmd>(bytes);
}

HPackMessage ObjCmd::AddTo(HPackChainWriter& w) const { return w.Add(FmiCmd::FMI_CTOS_GS_OBJ_CMD, 0, 0, 0, ToArray()); }

ObjCmd ObjCmd::Move(uint32_t crid, const MoveCommand& m, uint32_t cmd)
{
    return {.Cmd = cmd, .Crid = crid, .Payload = ArchiveExtensions::ToBytes(m)};
}

std::optional<MoveCommand> ObjCmd::TryGetMove() const
{
    // A stop is read as the same record, so callers must look at Cmd to tell it from a move.
    if ((Cmd != CmdUnit::CMD_UNIT_MOVE && Cmd != CmdUnit::CMD_UNIT_STOP) || Payload.size() != MovePayloadSize)
        return std::nullopt;
    return ArchiveExtensions::FromBytes<MoveCommand>(Payload);
}

ObjCmd UseErItemCmd::ToCmd(uint32_t selfCrid) const
{
    return {.Cmd = CmdUnit::CMD_UNIT_USE_ERITEM, .Crid = selfCrid, .Payload = ArchiveExtensions::ToBytes(*this)};
}

std::optional<UseErItemCmd> UseErItemCmd::TryParse(const ObjCmd& c)
{
    if (c.Cmd != CmdUnit::CMD_UNIT_USE_ERITEM || c.Payload.size() != PayloadSize)
        return std::nullopt;
    return ArchiveExtensions::FromBytes<UseErItemCmd>(c.Payload);
}

}
