#pragma once

#include "GameData/Tables/RowColumns.h"

#include <filesystem>
#include <unordered_map>

namespace Zelk::GameData::Items {

/// An item that merchants of a group sell.
struct ShopRow {
    int32_t RowIndex = 0;
    int32_t GroupId = -1;
    int32_t Page = -1;
    int32_t ItemId = -1;
    float PricePara = 1;    // factor of the price
    int32_t ItemType = 0;
    int32_t Nation = -1;
    int32_t BuyCooldown = -1;

    static ShopRow Read(const Tables::ExcelBinTable& table, int32_t row);
};

/// What merchants sell (`SellItems.bin`).
class ShopTable {
public:
    static constexpr const char* FileName = "SellItems.bin";

    static ShopTable Load(const std::filesystem::path& tablesDir);
    explicit ShopTable(const Tables::ExcelBinTable& table);

    std::vector<ShopRow> Rows;
    std::vector<int32_t> GroupIds;    // in the order of their first rows

    const ShopRow* GetRow(int32_t index) const;    // null outside the rows
    const std::vector<ShopRow>& Group(int32_t groupId) const;
    float
    PriceParaFor(int32_t itemId) const;    // by the first row that sells the item; 1 for an unknown item or a senseless factor

private:
    std::unordered_map<int32_t, std::vector<ShopRow>> _groups;
    std::unordered_map<int32_t, float> _pricePara;    // by item
};

}
