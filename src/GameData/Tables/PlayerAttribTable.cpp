/*
 * Reads player rows whose id column is known only at run time, from the table itself. That is why
 * Id stands outside Columns, and Read and ToString handle it separately.
 */
#include "GameData/Tables/PlayerAttribTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = PlayerAttribRow;
using Columns = RowColumns<Row, Cell<&Row::Key, 0>, Cell<&Row::NameTextId, 1>, Cell<&Row::ArtModelId, 9>>;

// Runs before the base constructor reads the rows, since Read uses the id column for each of them.
ExcelBinTable WithIdColumn(ExcelBinTable table)
{
    if (table.IdColumn() < 0)
        throw Base::ArgumentError("Oyuncu tablosunda kimlik sütunu yok.");
    return table;
}

}

PlayerAttribRow PlayerAttribRow::Read(const ExcelBinTable& table, int32_t row)
{
    PlayerAttribRow read = Columns::Read(table, row);
    read.Id = table.GetInt(row, table.IdColumn(), 0);
    return read;
}

std::string PlayerAttribRow::ToString() const
{
    return ShowRow("PlayerAttribRow",
                   {{"Id", Id}, {"Key", Key}, {"NameTextId", NameTextId}, {"ArtModelId", ArtModelId}, {"RowIndex", RowIndex}});
}

PlayerAttribTable::PlayerAttribTable(ExcelBinTable raw) : RawTable(WithIdColumn(std::move(raw))) {}

}
