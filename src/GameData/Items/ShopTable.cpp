/*
 * Loads the rows that merchants sell and indexes them once, in the constructor, by merchant group
 * and by item. Groups hold copies of the rows, so a later change to the public Rows reaches
 * neither index.
 */
#include "GameData/Items/ShopTable.h"

namespace Zelk::GameData::Items {

namespace {

using Tables::Cell;
using Row = ShopRow;
using Columns =
    Tables::RowColumns<Row, Cell<&Row::GroupId, 0>, Cell<&Row::Page, 1>, Cell<&Row::ItemId, 2>, Cell<&Row::PricePara, 19>,
                       Cell<&Row::ItemType, 21>, Cell<&Row::Nation, 23>, Cell<&Row::BuyCooldown, 24>>;

constexpr float LeastPricePara = 0.0001f;
constexpr float MostPricePara = 100000;

}

ShopRow ShopRow::Read(const Tables::ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

ShopTable ShopTable::Load(const std::filesystem::path& tablesDir)
{
    return ShopTable(Tables::ExcelBinTable::Load(tablesDir / FileName));
}

ShopTable::ShopTable(const Tables::ExcelBinTable& table) : Rows(Tables::ReadRows<ShopRow>(table))
{
    for (const ShopRow& row : Rows) {
        // emplace leaves an existing entry alone, so the first row of an item sets its factor.
        _pricePara.emplace(row.ItemId, row.PricePara);
        std::vector<ShopRow>& group = _groups[row.GroupId];
        // The lookup above has just created the group if it was new, so empty means the first row
        // of this group.
        if (group.empty())
            GroupIds.push_back(row.GroupId);
        group.push_back(row);
    }
}

const ShopRow* ShopTable::GetRow(int32_t index) const
{
    return index >= 0 && index < int32_t(Rows.size()) ? &Rows[index] : nullptr;
}

const std::vector<ShopRow>& ShopTable::Group(int32_t groupId) const
{
    static const std::vector<ShopRow> none;
    const auto group = _groups.find(groupId);
    return group == _groups.end() ? none : group->second;
}

float ShopTable::PriceParaFor(int32_t itemId) const
{
    const auto para = _pricePara.find(itemId);
    // The end test must come first, as para can't be read there. A NaN factor fails both
    // comparisons and so also yields 1.
    const bool sensible = para != _pricePara.end() && para->second >= LeastPricePara && para->second <= MostPricePara;
    return sensible ? para->second : 1;
}

}
