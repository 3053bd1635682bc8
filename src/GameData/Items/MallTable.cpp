/*
 * Reads the goods of the mall and tells for which currencies each row is sold.
 */
#include "GameData/Items/MallTable.h"

namespace Zelk::GameData::Items {

namespace {

using Tables::Cell;
using Row = MallRow;
using Columns = Tables::RowColumns<Row, Cell<&Row::Serial, 0>, Cell<&Row::ItemId, 1>, Cell<&Row::PageMask, 2>,
                                   Cell<&Row::Point, 3>, Cell<&Row::Score, 4>>;

// Every tab bit except 10 and 11, which stand for the other two currencies.
constexpr int32_t PaidTabs = 0x7FFFFFFF & ~(1 << MallTabs::Money) & ~(1 << MallTabs::Binding);

}

bool MallRow::Allows(MallCoin coin) const
{
    switch (coin) {
    // The mask must be positive because -1, the default, has all bits set. A mask of 1024 is sold
    // for FreeMoney only, 1025 for TongBao too.
    case MallCoin::TongBao: return PageMask > 0 && (PageMask & PaidTabs);
    case MallCoin::BindTongBao: return InTab(MallTabs::Binding);
    case MallCoin::FreeMoney: return InTab(MallTabs::Money);
    default: return false;
    }
}

MallRow MallRow::Read(const Tables::ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

MallTable MallTable::Load(const std::filesystem::path& tablesDir)
{
    return MallTable(Tables::ReadRows<MallRow>(Tables::ExcelBinTable::Load(tablesDir / FileName)));
}

MallTable::MallTable(std::vector<MallRow> rows) : Rows(std::move(rows))
{
    // RowIndex is the place in Rows, the same number that GetRow takes, so the order must not
    // change afterwards.
    for (size_t i = 0; i < Rows.size(); i++)
        Rows[i].RowIndex = int32_t(i);
}

const MallRow* MallTable::GetRow(int32_t index) const
{
    return index >= 0 && index < int32_t(Rows.size()) ? &Rows[index] : nullptr;
}

}
