#pragma once

#include "Protocol/Game/Core/ObjCmd.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/World/PropBlock.h"

namespace Zelk::Protocol::Game {

enum class RideState : int32_t { Idle = 0, Horse = 1, GetEquipInfo = 2, LiftItem = 3, Count = 4 };
enum class RideMoveMode : uint8_t { Ambulate = 1, Ride = 2 };

/// Properties that change with the mount.
namespace RideNupl {
enum : uint16_t { RUNSPEED = 22, WALKSPEED = 24, MOVEMODE = 26 };
}

/// Who rides what.
struct RideInfo : ArchiveRecord<RideInfo> {
    static constexpr size_t Size = 12;
    static constexpr uint32_t Version = 1000;

    uint32_t RideExcelId = 0;
    RideState State = RideState::Idle;
    void Fields(ArchiveFields& f);    // throws ProtocolException for another version

    static std::optional<RideInfo> TryParse(const SPackMessage& message, uint32_t& crid);
};

/// A piece of a mount's equipment that changed.
struct RideEquipInfo : ArchiveRecord<RideEquipInfo> {
    static constexpr size_t Size = 12;

    int32_t Pos = 0;
    uint32_t ShapeId = 0;
    void Fields(ArchiveFields& f);

    static std::optional<RideEquipInfo> TryParse(const SPackMessage& message, uint32_t& crid);
};

/// Who flies along which line.
struct FlyStateInfo : ArchiveRecord<FlyStateInfo> {
    uint32_t State = 0;    // 1: flying
    uint32_t ExcelId = 0xFFFFFFFF;
    uint32_t Line = 0xFFFFFFFF;
    int32_t Index = 0;    // the point to land at
    void Fields(ArchiveFields& f);

    static std::optional<FlyStateInfo> TryParse(std::string_view data);    // of the command, with the object's id
};

namespace RideStateRequest {

HPackMessage AddTo(HPackChainWriter& writer, RideState state);
RideState Parse(const HPackMessage& message);

}

/// Prepares mounting.
namespace MountCmd {

ObjCmd Create(uint32_t selfCrid);
bool Is(const ObjCmd& command);

}

namespace RidePropBlockExtensions {

PropBlock& Speed(PropBlock& block, uint16_t id, float speed, float quotiety);
PropBlock& U8(PropBlock& block, uint16_t id, uint8_t value);

}

namespace RideMessages {

SPackMessage Ride(uint32_t crid, uint32_t rideExcelId, RideState state);
SPackMessage Mount(uint32_t crid);
PropBlock SpeedBlock(uint32_t actorId, uint32_t crid, uint32_t sceneRaw, float run, float walk,
                     std::optional<RideMoveMode> moveMode = {}, float runQ = 1, float walkQ = 1);

}

}
