/*
 * Describes an item or money on the ground, with optional parts that hang on the bits of one byte.
 * Callers set the values, and ComputeFlag derives the bits from them.
 */
#pragma once

#include "Protocol/Game/World/ChaInitData.h"

namespace Zelk::Protocol::Game {

/// An item or money on the ground.
class ItemObjInitData final : public ChaInitData {
public:
    // The eight flags fill the byte; a ninth would need a wider field.
    enum ItemFlags : uint8_t {
        ITEM_IS_MONEY = 0x01,
        ITEM_IS_HAVE_PLAYER = 0x02,
        ITEM_IS_HAVE_SUBEFFECT = 0x04,
        ITEM_IS_COUNT_NOT_ONE = 0x08,
        ITEM_IS_HAIR = 0x10,
        ITEM_IS_HAVE_GHOST = 0x20,
        ITEM_IS_HAVE_MATCHING_LEVEL = 0x40,
        ITEM_IS_HAVE_LIVEFIRST = 0x80,
    };

    void Fields(ArchiveFields& f) override;
    uint8_t ComputeFlag() const;

    uint8_t ItemVersion = 0;
    uint8_t FlagRead = 0;
    bool IsMoney = false;
    uint32_t Money = 0;
    uint32_t OwnerGlobalId = 0xFFFFFFFF;    // who may pick it up first
    // Travels only with an owner.
    float LeftTime = 0;                     // seconds
    uint32_t SubEffectFlag = 0;
    int32_t Count = 1;
    // Any other value makes Fields throw when writing.
    uint32_t HairGlobalId = 0xFFFFFFFF;
    std::string HairName;
    uint32_t GhostNpcId = 0xFFFFFFFF;
    int32_t MatchingLevel = 0;
    bool LiveFirst = false;
};

}
