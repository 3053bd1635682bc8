/*
 * Describes the start of gathering and declares the packets around it. The gatherer's crid is not
 * part of the record, so the parser hands it back through its second parameter.
 */
#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/World/PropBlock.h"

#include <optional>

namespace Zelk::Protocol::Game {

/// Someone begins to gather.
struct CollectionInfo : ArchiveRecord<CollectionInfo> {
    static constexpr uint8_t CurrentVersion = 1;
    // Bytes in version 1: 1 + 1 + 4 + 4. Keep it in step with Fields, since the parser asks for
    // this size.
    static constexpr size_t Size = 10;

    uint8_t Version = CurrentVersion;
    uint8_t GatherType = 0;
    float GatherTime = -1;
    uint32_t CollectionCrid = 0;    // the box or plant
    void Fields(ArchiveFields& f);
};

namespace GatherMessages {

constexpr uint16_t NUPL_ITEMOBJ_STATE = 21;
constexpr uint16_t MsgRemoveTaskItem = 24, BallItem = 7;

SPackMessage DoCollection(uint32_t playerCrid, uint8_t gatherType, float gatherTime, uint32_t targetCrid);
SPackMessage GatherNumber(uint32_t crid, int32_t number);
PropBlock StateBlock(uint32_t actorId, uint32_t crid, uint32_t sceneRaw, int32_t state);
SPackMessage RemoveTaskItemRoll(int32_t excelId, int32_t count);
std::optional<CollectionInfo> TryParseDoCollection(const SPackMessage& m, uint32_t& playerCrid);

}

}
