/*
 * Reads a title in two steps: a cell list fills the single fields, and a loop then gathers the
 * effects, which are spread over pairs of columns.
 */
#include "GameData/Tables/TitleTable.h"

namespace Zelk::GameData::Tables {

namespace {

constexpr int32_t FirstEffectColumn = 7;
// The second column of the last pair, so pairs start at 7, 9, 11, 13 and 15.
constexpr int32_t LastEffectColumn = 16;

using Row = TitleRow;
using Columns = RowColumns<Row, Cell<&Row::Id, 0>, Cell<&Row::NameId, 1>, Cell<&Row::InfoId, 2>, Cell<&Row::ChatNameId, 3>,
                           Cell<&Row::ChatChannelType, 4>, Cell<&Row::IconId, 5>, Cell<&Row::StarLevel, 6>, Cell<&Row::Time, 22>,
                           Cell<&Row::Type, 23>, Cell<&Row::SmallType, 24>>;

}

TitleRow TitleRow::Read(const ExcelBinTable& table, int32_t row)
{
    TitleRow title = Columns::Read(table, row);
    // Pairs without an effect are dropped and the rest move up: 120, 3, -1, -1, 121, 1 in columns
    // 7 to 12 gives (120, 3) and (121, 1). A second value of -1 is kept.
    for (int32_t column = FirstEffectColumn; column < LastEffectColumn; column += 2)
        if (const int32_t effect = table.GetInt(row, column, -1); effect != -1)
            title.Effects.emplace_back(effect, table.GetInt(row, column + 1, -1));
    return title;
}

}
