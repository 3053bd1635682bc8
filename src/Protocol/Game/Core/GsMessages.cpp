/*
 * Builds the server's scene messages: a command number, three 16-bit parameters and a packed
 * payload. Movement goes through ReceiveCommand, which puts the kind of action into Para1 and the
 * object's id in front of the record. CommandData is the counterpart that recognises such a
 * message by command, action and size.
 */
#include "Protocol/Game/Core/GsMessages.h"

#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/PlayerDataInitData.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::ToBytes;

namespace {
constexpr uint16_t Actor = 1;    // not an item
}

SPackMessage GsMessages::ReceiveCommand(uint32_t crid, uint16_t nucl, std::string_view payload)
{
    // The id's four bytes lead the data, so a 13-byte MoveInfo makes a message of 17.
    return {FmiCmd::FMI_STOC_RECEIVECOMMAND, nucl, NoPara, NoPara, U32(crid).append(payload)};
}

std::optional<std::string_view> GsMessages::CommandData(const SPackMessage& m, uint16_t nucl, size_t size)
{
    // The size includes the id: an idle command is found with 4 + 5 = 9, not with the 5 of
    // IdleInfo::WireSize.
    if (m.Cmd != FmiCmd::FMI_STOC_RECEIVECOMMAND || m.Para1 != nucl || m.Data.size() != size)
        return std::nullopt;
    return m.Data;
}

SPackMessage GsMessages::CreateObj(const CreateObjPayload& p, uint16_t from)
{
    return {FmiCmd::FMI_STOC_CREATE_OBJ, Actor, from, NoPara, p.ToArray()};
}

SPackMessage GsMessages::ActiveObj(const CreateObjPayload& p)
{
    return {FmiCmd::FMI_STOC_ACTIVE_OBJ, Actor, 0, NoPara, p.ToArray()};
}

SPackMessage GsMessages::ActiveObjStale(uint32_t crid, uint32_t excelId, uint32_t actorIdOverride)
{
    const CreateObjPayload header{.Crid = crid, .ExcelId = excelId, .ActorIdOverride = actorIdOverride};
    // Para2 is 1 here and 0 in ActiveObj, which tells the two forms apart. InitData stays empty,
    // so the data is just the 12 header bytes.
    return {FmiCmd::FMI_STOC_ACTIVE_OBJ, Actor, 1, NoPara, header.ToArray()};
}

SPackMessage GsMessages::DisactiveObj(uint32_t crid) { return {FmiCmd::FMI_STOC_DISACTIVE_OBJ, 0, 0, 0, U32(crid)}; }

SPackMessage GsMessages::DestroyObj(uint32_t crid, uint16_t mode)
{
    return {FmiCmd::FMI_STOC_DESTROY_OBJ, mode, NoPara, NoPara, U32(crid)};
}

SPackMessage GsMessages::Move(uint32_t crid, const MoveInfo& m) { return ReceiveCommand(crid, Nucl::NUCL_MOVE, ToBytes(m)); }
SPackMessage GsMessages::Idle(uint32_t crid, const IdleInfo& m) { return ReceiveCommand(crid, Nucl::NUCL_IDLE, ToBytes(m)); }

SPackMessage GsMessages::SetPos(uint32_t crid, const SetPosInfo& m)
{
    return ReceiveCommand(crid, Nucl::NUCL_SETPOS, ToBytes(m));
}

SPackMessage GsMessages::MuRectify(uint32_t crid, const MuRectifyInfo& m)
{
    return ReceiveCommand(crid, Nucl::NUCL_MURECTIFY, ToBytes(m));
}

SPackMessage GsMessages::InitPlayerData(const PlayerDataInitData& d)
{
    return {FmiCmd::FMI_STOC_INIT_PLAYERDATA, NoPara, NoPara, NoPara, ToBytes(d)};
}

SPackMessage GsMessages::PingTestReturn(uint32_t tick) { return {FmiCmd::FMI_STOC_PING_TEST_RETURN, 0, 0, 0, U32(tick)}; }

std::string GsMessages::U32(uint32_t v) { return ArchiveExtensions::Pack(v); }

}
