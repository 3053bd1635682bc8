#include "Protocol/Game/World/RideMessages.h"

#include "Base/Format.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

void RideInfo::Fields(ArchiveFields& f)
{
    uint32_t version = Version;
    f(version);
    if (version != Version)
        throw ProtocolException(Base::Format("CRideInfo sürümü {0} (1000 olmalı)", version));
    f(RideExcelId, State);
}

std::optional<RideInfo> RideInfo::TryParse(const SPackMessage& message, uint32_t& crid)
{
    crid = 0;
    const auto data = GsMessages::CommandData(message, Nucl::NUCL_RIDE, sizeof(crid) + Size);
    if (!data)
        return std::nullopt;
    ArchiveReader reader(*data);
    crid = reader.U32();
    RideInfo info;
    try {
        info.Read(reader);
    } catch (const ProtocolException&) {
        return std::nullopt;
    }
    return info;
}

HPackMessage RideStateRequest::AddTo(HPackChainWriter& writer, RideState state)
{
    return writer.Add(FmiCmd::FMI_CTOS_ER_RIDESTATE, uint16_t(state), NoPara, NoPara);
}

RideState RideStateRequest::Parse(const HPackMessage& message) { return RideState(message.Para1); }

ObjCmd MountCmd::Create(uint32_t selfCrid) { return {.Cmd = CmdUnit::CMD_UNIT_MOUNT, .Crid = selfCrid}; }
bool MountCmd::Is(const ObjCmd& command) { return command.Cmd == CmdUnit::CMD_UNIT_MOUNT && command.Payload.empty(); }

PropBlock& RidePropBlockExtensions::Speed(PropBlock& block, uint16_t id, float speed, float quotiety)
{
    return block.Add(id, speed, quotiety);
}

PropBlock& RidePropBlockExtensions::U8(PropBlock& block, uint16_t id, uint8_t value) { return block.Add(id, value); }

SPackMessage RideMessages::Ride(uint32_t crid, uint32_t rideExcelId, RideState state)
{
    const RideInfo info{.RideExcelId = rideExcelId, .State = state};
    return GsMessages::ReceiveCommand(crid, Nucl::NUCL_RIDE, ArchiveExtensions::ToBytes(info));
}

SPackMessage RideMessages::Mount(uint32_t crid) { return GsMessages::ReceiveCommand(crid, Nucl::NUCL_MOUNT); }

PropBlock RideMessages::SpeedBlock(uint32_t actorId, uint32_t crid, uint32_t sceneRaw, float run, float walk,
                                   std::optional<RideMoveMode> moveMode, float runQ, float walkQ)
{
    PropBlock block{actorId, crid, sceneRaw};
    RidePropBlockExtensions::Speed(block, RideNupl::WALKSPEED, walk, walkQ);
    RidePropBlockExtensions::Speed(block, RideNupl::RUNSPEED, run, runQ);
    if (moveMode)
        RidePropBlockExtensions::U8(block, RideNupl::MOVEMODE, uint8_t(*moveMode));
    return block;
}

}
