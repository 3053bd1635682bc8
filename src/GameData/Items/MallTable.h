#pragma once

#include "GameData/Tables/RowColumns.h"

#include <filesystem>

namespace Zelk::GameData::Items {

enum class MallCoin : int16_t {
    TongBao,        // the paid currency
    BindTongBao,    // its bound form
    FreeMoney,
};

/// The tabs of the mall, as bits of a row's page mask.
struct MallTabs {
    enum : int32_t { Hot = 0, Clothing = 6, Package = 9, Money = 10, Binding = 11, Count = 12 };

    static bool Has(int32_t mask, int32_t tab) { return mask > 0 && (mask >> (tab & 31) & 1); }
};

/// Something on offer.
struct MallRow {
    int32_t RowIndex = 0;
    int32_t Serial = -1;
    int32_t ItemId = -1;
    int32_t PageMask = -1;
    int32_t Point = -1;    // price in TongBao and in FreeMoney
    int32_t Score = -1;    // price in BindTongBao

    bool InTab(int32_t tab) const { return MallTabs::Has(PageMask, tab); }
    bool Allows(MallCoin coin) const;    // whether it is sold for that currency
    int32_t PriceFor(MallCoin coin) const { return coin == MallCoin::BindTongBao ? Score : Point; }

    static MallRow Read(const Tables::ExcelBinTable& table, int32_t row);
};

/// The goods of the mall (`PropSaleSysData.bin`).
class MallTable {
public:
    static constexpr const char* FileName = "PropSaleSysData.bin";

    static MallTable Load(const std::filesystem::path& tablesDir);
    explicit MallTable(std::vector<MallRow> rows);

    std::vector<MallRow> Rows;

    const MallRow* GetRow(int32_t index) const;    // null outside the rows
};

}
