#include "Protocol/Game/World/RideMessages.h"

#include "Base/Format.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

namespace {

void Version(ArchiveFields& f, const char* record)
{
    uint32_t version = RideInfo::Version;
    f(version);
    if (version != RideInfo::Version)
        throw ProtocolException(Base::Format("{0} sürümü {1} (1000 olmalı)", record, version));
}

/// A record behind the id of its object; none when it is of another version or ends early.
template <typename Record>
std::optional<Record> TryRead(std::string_view data, uint32_t& crid)
{
    ArchiveReader reader(data);
    Record record;
    try {
        crid = reader.U32();
        record.Read(reader);
    } catch (const Base::Error&) {
        return std::nullopt;
    }
    return record;
}

}

void RideInfo::Fields(ArchiveFields& f)
{
    Game::Version(f, "CRideInfo");
    f(RideExcelId, State);
}

void RideEquipInfo::Fields(ArchiveFields& f)
{
    Version(f, "CRideEquipInfo");
    f(Pos, ShapeId);
}

void FlyStateInfo::Fields(ArchiveFields& f)
{
    Version(f, "CFlyStateInfo");
    f(State, ExcelId, Line, Index);
}

std::optional<RideInfo> RideInfo::TryParse(const SPackMessage& message, uint32_t& crid)
{
    crid = 0;
    const auto data = GsMessages::CommandData(message, Nucl::NUCL_RIDE, sizeof(crid) + Size);
    return data ? TryRead<RideInfo>(*data, crid) : std::nullopt;
}

std::optional<RideEquipInfo> RideEquipInfo::TryParse(const SPackMessage& message, uint32_t& crid)
{
    crid = 0;
    const auto data = GsMessages::CommandData(message, Nucl::NUCL_CHANGE_RIDE_EQUIP, sizeof(crid) + Size);
    return data ? TryRead<RideEquipInfo>(*data, crid) : std::nullopt;
}

std::optional<FlyStateInfo> FlyStateInfo::TryParse(std::string_view data)
{
    uint32_t crid;
    return TryRead<FlyStateInfo>(data, crid);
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
