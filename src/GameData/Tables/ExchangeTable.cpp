/*
 * Fills offers from the first three columns of a grid and finds them by line or by id; a search by
 * id goes through the rows in order, so the first of several equal ids wins.
 */
#include "GameData/Tables/ExchangeTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = ExchangeRow;
using Columns = RowColumns<Row, Cell<&Row::Id, 0>, Cell<&Row::ItemId, 1>, Cell<&Row::Value, 2>>;

}

ExchangeRow ExchangeRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

ExchangeTable ExchangeTable::Load(const std::filesystem::path& tablesDir, const std::string& file)
{
    return FromBin(ExcelBinTable::Load(tablesDir / file));
}

const ExchangeRow* ExchangeTable::AtLine(int64_t index) const
{
    // Compared with 64 bits, so a huge index can't be cut down to a valid line.
    return index >= 0 && index < Count() ? &Rows[size_t(index)] : nullptr;
}

const ExchangeRow* ExchangeTable::FindId(int64_t id) const
{
    const auto row = std::ranges::find(Rows, id, &ExchangeRow::Id);
    return row == Rows.end() ? nullptr : &*row;
}

}
