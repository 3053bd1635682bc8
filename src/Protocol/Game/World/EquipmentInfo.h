#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"

namespace Zelk::Protocol::Game {

/// An item as others see it worn. It counts when it has a shape.
struct EquipmentInfo : ArchiveRecord<EquipmentInfo> {
    static constexpr size_t WireSize = 13;

    uint32_t ShapeId = 0xFFFFFFFF;
    uint32_t Flag = 0;
    uint32_t ExcelId = 0xFFFFFFFF;
    uint8_t ShowStyle = 0;
    void Fields(ArchiveFields& f) { f(ShapeId, Flag, ExcelId, ShowStyle); }

    // Packed in the flag; setters keep the low bits of a value.
    uint32_t DressPos() const { return Flag & 31; }
    uint32_t UseWeaponState() const { return Flag >> 5 & 15; }
    uint32_t Level() const { return Flag >> 9 & 15; }
    uint32_t ParticleType() const { return Flag >> 13 & 1023; }
    uint32_t StarLevel() const { return Flag >> 23 & 15; }
    uint32_t SmeltLevel() const { return Flag >> 27 & 31; }
    void SetDressPos(uint32_t value) { Set(value, 0, 31); }
    void SetUseWeaponState(uint32_t value) { Set(value, 5, 15); }
    void SetLevel(uint32_t value) { Set(value, 9, 15); }
    void SetParticleType(uint32_t value) { Set(value, 13, 1023); }
    void SetStarLevel(uint32_t value) { Set(value, 23, 15); }
    void SetSmeltLevel(uint32_t value) { Set(value, 27, 31); }

private:
    void Set(uint32_t value, int shift, uint32_t mask) { Flag = (Flag & ~(mask << shift)) | (value & mask) << shift; }
};

}
