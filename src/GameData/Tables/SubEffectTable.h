/*
 * Describes the sheet of sub effects by column positions, a typed row and a table of rows, with
 * fourteen columns from 0 to 13.
 */
#pragma once

#include "GameData/Tables/RawTable.h"

namespace Zelk::GameData::Tables {

struct SubEffectColumns {
    enum : int32_t {
        Id, CalcLayer, FormulaType, LevelMax, Param1, Param2, Type,
        BaseC1, BaseC2, BaseC3, MultiC1, MultiC2,
        TypeEx, CalcType,
        Count
    };
};

/// An effect that damages and items name, with the constants of its formulas.
struct SubEffectRow {
    int32_t Id = -1;
    int32_t CalcLayer = 0;
    int32_t FormulaType = 0;
    int32_t LevelMax = -1;
    float Param1 = 0;
    float Param2 = 0;
    int32_t Type = 0;
    // The constants don't start at zero, so a row made by default isn't neutral; set them if a
    // formula should have no effect.
    float BaseC1 = 0.5f;
    float BaseC2 = 0.003f;
    float BaseC3 = 1.04f;
    float MultiC1 = 0.5f;
    float MultiC2 = 0.002f;
    int32_t TypeEx = 0;
    int32_t CalcType = 1;
    // Not a column, but compared by == like the other fields, so equal effects at different
    // indexes differ.
    int32_t RowIndex = -1;    // in the file

    static SubEffectRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const SubEffectRow&) const = default;
    std::string ToString() const;
};

class SubEffectTable : public RawTable<SubEffectTable, SubEffectRow> {
public:
    static constexpr const char* FileName = "SubEffect_001.bin";

    using RawTable::RawTable;
};

}
