/*
 * Pairs a plain row of numbers with a table that finds it by Id. Reading and lookup come from
 * KeyedTable; the class adds the file name and All, which gives the whole list of rows by
 * reference, without a copy.
 */
#pragma once

#include "GameData/Tables/KeyedTable.h"

namespace Zelk::GameData::Tables {

/// A title that a character can wear.
struct TitleRow {
    int32_t Id = 0;
    int32_t NameId = -1;    // text ids
    int32_t InfoId = -1;
    int32_t ChatNameId = -1;
    int32_t ChatChannelType = -1;
    int32_t IconId = -1;
    int32_t StarLevel = 0;
    std::vector<std::pair<int32_t, int32_t>> Effects;    // effect and value
    int32_t Time = 0;
    int32_t Type = 0;
    int32_t SmallType = -1;

    static TitleRow Read(const ExcelBinTable& table, int32_t row);
};

class TitleTable : public KeyedTable<TitleTable, TitleRow, &TitleRow::Id> {
public:
    static constexpr const char* FileName = "Prist_Effect.bin";
    using KeyedTable::KeyedTable;

    const std::vector<TitleRow>& All() const { return Rows; }
};

}
