/*
 * Reads star chart rows and finds the row that holds a type's effects at a given level.
 */
#include "GameData/Tables/XingPanDataTable.h"

namespace Zelk::GameData::Tables {

namespace {

constexpr int32_t FirstEffectColumn = 3;

using Row = XingPanRow;
using Columns = RowColumns<Row, Cell<&Row::Id, 0>, Cell<&Row::Type, 1>, Cell<&Row::Level, 2>>;

}

XingPanRow XingPanRow::Read(const ExcelBinTable& table, int32_t row)
{
    XingPanRow read = Columns::Read(table, row);
    int32_t column = FirstEffectColumn;
    // Each effect takes two neighbouring columns: the first pair is in 3 and 4, the eighth in 17
    // and 18.
    for (auto& [effect, value] : read.Effects) {
        effect = table.GetInt(row, column++, -1);
        value = table.GetInt(row, column++, -1);
    }
    return read;
}

int32_t XingPanDataTable::EffectRowId(int32_t type, int32_t level) const
{
    if (level <= 0)
        return -1;
    // With ids 4 and 5 at levels 10 and 20, level 15 stops at 5 and gives 4.
    for (int32_t id = 1; id <= Count(); id++)    // the rows of a type have consecutive ids, in rising order of level
        if (const XingPanRow* row = Find(id); row && row->Type == type && row->Level >= level)
            return row->Level == level ? id : id - 1;
    return -1;
}

}
