#pragma once

#include "GameData/Tables/KeyedTable.h"

#include <array>

namespace Zelk::GameData::Tables {

/// The effects of the star chart for a type and level.
struct XingPanRow {
    int32_t Id = -1;
    int32_t Type = -1;
    int32_t Level = -1;
    std::array<std::pair<int32_t, int32_t>, 8> Effects = {};    // effect and value; -1: none

    static XingPanRow Read(const ExcelBinTable& table, int32_t row);
};

class XingPanDataTable : public KeyedTable<XingPanDataTable, XingPanRow, &XingPanRow::Id, Repeated::Stays> {
public:
    static constexpr const char* FileName = "XingPanDataTable.bin";
    using KeyedTable::KeyedTable;

    /// The row whose effects count at a level: the highest one of the type that isn't above it. -1 without one.
    int32_t EffectRowId(int32_t type, int32_t level) const;
};

}
