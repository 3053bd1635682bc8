#pragma once

#include "GameData/Tables/KeyedTable.h"

namespace Zelk::GameData::Tables {

/// A star soul of one kind and level.
struct XingHunRow {
    int32_t Id = -1;
    int32_t Level = -1;
    int32_t UpdateExp = -1;    // to the next level
    int32_t NextId = -1;       // the row of this soul's next level
    int32_t Valuation = -1;
    int32_t Exp = -1;    // that it gives when it is consumed

    static XingHunRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const XingHunRow&) const = default;
};

class XingHunUpdateTable : public KeyedTable<XingHunUpdateTable, XingHunRow, &XingHunRow::Id, Repeated::Stays> {
public:
    static constexpr const char* FileName = "XingHunUpdateTable.bin";
    using KeyedTable::KeyedTable;

    const XingHunRow* At(int32_t line) const { return line >= 0 && line < Count() ? &Rows[line] : nullptr; }
};

}
