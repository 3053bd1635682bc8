/*
 * Binds question members to columns and counts the options in use.
 */
#include "GameData/Tables/QuestionTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = QuestionRow;
using Columns = RowColumns<Row, Cell<&Row::Id, 0, -1>, Cell<&Row::TextId, 1>, CellArray<&Row::Options, 2>, Cell<&Row::Exp, 8>,
                           Cell<&Row::Money, 9>, Cell<&Row::Pearl, 10>, Cell<&Row::Prestige, 11>, Cell<&Row::Item, 12>>;

}

int32_t QuestionRow::OptionCount() const
{
    // Gaps are passed over, so {11, -1, 12, -1, -1, -1} counts 2 although the last option stands
    // third.
    return int32_t(std::ranges::count_if(Options, [](int32_t option) { return option >= 0; }));
}

QuestionRow QuestionRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

}
