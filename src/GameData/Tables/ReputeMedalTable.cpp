/*
 * Reads a medal row from the first five columns; absent cells leave -1.
 */
#include "GameData/Tables/ReputeMedalTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = ReputeMedalRow;
using Columns = RowColumns<Row, Cell<&Row::ItemId, 0>, Cell<&Row::Type, 1>, Cell<&Row::Level, 2>, Cell<&Row::NeedRepute, 3>,
                           Cell<&Row::NeedExp, 4>>;

}

ReputeMedalRow ReputeMedalRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

}
