/*
 * Holds promotion gifts by id; when an id repeats, the first row is kept and later ones are
 * dropped.
 */
#pragma once

#include "GameData/Tables/KeyedTable.h"

namespace Zelk::GameData::Tables {

/// A gift; -1 is "nothing of that".
struct PromotionGiftRow {
    int32_t Id = 0;
    int32_t TextId = -1;
    int32_t IconId = -1;
    int32_t Type = -1;
    int32_t Money = -1;
    int32_t Exp = -1;
    // Read stores the empty places too; GivenItems does the cutting.
    std::vector<int32_t> Items;    // up to the first empty place
    int32_t PrestigeId = -1;
    int32_t PraiseId = -1;

    std::vector<int32_t> GivenItems() const;

    static PromotionGiftRow Read(const ExcelBinTable& table, int32_t row);
};

class PromotionGiftTable : public KeyedTable<PromotionGiftTable, PromotionGiftRow, &PromotionGiftRow::Id> {
public:
    static constexpr const char* FileName = "PromotionGiftData.bin";
    using KeyedTable::KeyedTable;

    // Hides the base's Find, which would return a row stored under 0 or -1.
    const PromotionGiftRow* Find(int32_t id) const    // 0 and -1 are no gifts
    {
        return id == 0 || id == -1 ? nullptr : KeyedTable::Find(id);
    }
};

}
