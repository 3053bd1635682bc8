/*
 * Describes a sheet of seven columns three times over, as positions, as a typed row and as a table
 * of such rows, with the positions feeding the cell list that reads and prints a row.
 */
#pragma once

#include "GameData/Tables/RawTable.h"

namespace Zelk::GameData::Tables {

struct SkillFigureColumns {
    // Positions count from 0 to 6 and Count is 7; a name put in the middle shifts those behind it.
    enum : int32_t { DataAttackId, Default, HorseUp, HorseDown, HorseShootFront, HorseShootLeft, HorseShootRight, Count };
};

/// The figure's attacks for an attack of a skill, on foot and on horseback. 0xFFFFFFFF is "none".
struct SkillFigureRow {
    // The empty value is what -1 becomes in 32 unsigned bits, so test for equality with it; a test
    // for less than zero can't succeed.
    uint32_t DataAttackId = 0xFFFFFFFF;
    uint32_t Default = 0xFFFFFFFF;
    uint32_t HorseUp = 0xFFFFFFFF;
    uint32_t HorseDown = 0xFFFFFFFF;
    uint32_t HorseShootFront = 0xFFFFFFFF;
    uint32_t HorseShootLeft = 0xFFFFFFFF;
    uint32_t HorseShootRight = 0xFFFFFFFF;

    static SkillFigureRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const SkillFigureRow&) const = default;
    std::string ToString() const;
};

class SkillFigureTable : public RawTable<SkillFigureTable, SkillFigureRow> {
public:
    static constexpr const char* FileName = "SkillAttackID2FigureAttackID.bin";

    using RawTable::RawTable;
};

}
