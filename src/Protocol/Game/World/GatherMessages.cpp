/*
 * Builds the packets about gathering and reads the start of it back. DoCollection and
 * TryParseDoCollection are counterparts: the player's crid comes first, then the CollectionInfo.
 * StateBlock makes only a property block, of the kind that CombatMessages::UpdateObj packs for
 * sending.
 */
#include "Protocol/Game/World/GatherMessages.h"

#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

void CollectionInfo::Fields(ArchiveFields& f)
{
    // Version 0 carries the crid alone, so type and time keep the values they had.
    if (f.Stamp(CurrentVersion, Version) != 0)
        f(GatherType, GatherTime);
    f(CollectionCrid);
}

SPackMessage GatherMessages::DoCollection(uint32_t playerCrid, uint8_t gatherType, float gatherTime, uint32_t targetCrid)
{
    const CollectionInfo info{.GatherType = gatherType, .GatherTime = gatherTime, .CollectionCrid = targetCrid};
    return GsMessages::ReceiveCommand(playerCrid, Nucl::NUCL_DO_COLLECTION, ArchiveExtensions::ToBytes(info));
}

SPackMessage GatherMessages::GatherNumber(uint32_t crid, int32_t number)
{
    // Clamped before the cast to a byte: 300 is sent as 255, where the cast alone would give 44.
    return GsMessages::ReceiveCommand(crid, Nucl::NUCL_UPDATE_GATHER_NUMBER, Pack(uint8_t(std::clamp(number, 0, 255))));
}

PropBlock GatherMessages::StateBlock(uint32_t actorId, uint32_t crid, uint32_t sceneRaw, int32_t state)
{
    return PropBlock{actorId, crid, sceneRaw}.I32(NUPL_ITEMOBJ_STATE, state);
}

SPackMessage GatherMessages::RemoveTaskItemRoll(int32_t excelId, int32_t count)
{
    return {FmiCmd::FMI_STOC_ITEM_ROLLMSG, MsgRemoveTaskItem, BallItem, NoPara, Pack(excelId, count)};
}

std::optional<CollectionInfo> GatherMessages::TryParseDoCollection(const SPackMessage& m, uint32_t& playerCrid)
{
    // Cleared first, so that a failed parse does not leave an old crid with the caller.
    playerCrid = 0;
    const auto data = GsMessages::CommandData(m, Nucl::NUCL_DO_COLLECTION, sizeof(playerCrid) + CollectionInfo::Size);
    if (!data)
        return std::nullopt;
    ArchiveReader r(*data);
    playerCrid = r.U32();
    CollectionInfo info;
    info.Read(r);
    return info;
}

}
