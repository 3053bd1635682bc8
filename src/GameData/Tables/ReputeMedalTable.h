/*
 * Holds what each medal needs, keyed by item id, with the first row kept for a repeated item.
 */
#pragma once

#include "GameData/Tables/KeyedTable.h"

namespace Zelk::GameData::Tables {

struct ReputeMedalRow {
    int32_t ItemId = -1;
    int32_t Type = -1;
    int32_t Level = -1;
    int32_t NeedRepute = -1;
    int32_t NeedExp = -1;

    static ReputeMedalRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const ReputeMedalRow&) const = default;
};

/// The medals of reputation, by item.
class ReputeMedalTable : public KeyedTable<ReputeMedalTable, ReputeMedalRow, &ReputeMedalRow::ItemId> {
public:
    static constexpr const char* FileName = "ReputeMedalAttribute.bin";
    static constexpr int32_t MinItem = 660400;
    static constexpr int32_t MaxItem = 660500;
    using KeyedTable::KeyedTable;

    // Tests the number range alone, both ends included; an id that passes may still have no row,
    // so Find can return null.
    static bool IsMedal(int32_t itemId) { return itemId >= MinItem && itemId <= MaxItem; }
};

}
