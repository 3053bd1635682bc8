#include "Protocol/Game/World/PetMessages.h"

#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/RideMessages.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;
using GsMessages::ReceiveCommand;

HPackMessage FollowPetModeRequest::AddTo(HPackChainWriter& writer, int32_t mode)
{
    return writer.Add(FmiCmd::FMI_CTOS_SET_FOLLOWPET_MODE, uint16_t(mode), NoPara, 1);
}

int32_t FollowPetModeRequest::Parse(const HPackMessage& m) { return m.Para1; }

SPackMessage PetMessages::FollowPetMode(uint32_t playerCrid, uint8_t mode)
{
    return ReceiveCommand(playerCrid, Nucl::NUCL_FOLLOWPET_MODE, Pack(mode));
}

SPackMessage PetMessages::PetFollow(uint32_t petCrid, bool returnHost)
{
    return ReceiveCommand(petCrid, Nucl::NUCL_PET_FOLLOW, Pack(uint8_t(returnHost)));
}

SPackMessage PetMessages::SetPos(uint32_t petCrid, float x, float z)
{
    return GsMessages::SetPos(petCrid, {.PosX = x, .PosZ = z});
}

SPackMessage PetMessages::Idle(uint32_t petCrid, float x, float z) { return GsMessages::Idle(petCrid, {.PosX = x, .PosZ = z}); }

PropBlock PetMessages::SpeedBlock(uint32_t actorId, uint32_t petCrid, uint32_t sceneRaw, bool run, float speed)
{
    PropBlock block{actorId, petCrid, sceneRaw};
    return RidePropBlockExtensions::Speed(block, run ? RideNupl::RUNSPEED : RideNupl::WALKSPEED, speed, 1);
}

std::optional<PetMessages::ByteOf> PetMessages::TryParseByte(const SPackMessage& m, uint16_t nucl)
{
    const auto data = GsMessages::CommandData(m, nucl, 5);
    if (!data)
        return std::nullopt;
    ArchiveReader r(*data);
    return ByteOf{r.U32(), r.U8()};
}

}
