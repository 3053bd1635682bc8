/*
 * Reads a star soul's row from the table's first six columns, in the same order as the struct
 * declares its fields.
 */
#include "GameData/Tables/XingHunUpdateTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = XingHunRow;
using Columns = RowColumns<Row, Cell<&Row::Id, 0>, Cell<&Row::Level, 1>, Cell<&Row::UpdateExp, 2>, Cell<&Row::NextId, 3>,
                           Cell<&Row::Valuation, 4>, Cell<&Row::Exp, 5>>;

}

XingHunRow XingHunRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

}
