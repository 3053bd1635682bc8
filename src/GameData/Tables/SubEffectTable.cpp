/*
 * Reads and prints the rows of sub effects through one list of fourteen cells, each of which takes
 * its column from the enum, so moving a column means changing SubEffectColumns and not this list.
 */
#include "GameData/Tables/SubEffectTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = SubEffectRow;
using At = SubEffectColumns;
using Columns =
    RowColumns<Row, Cell<&Row::Id, At::Id>, Cell<&Row::CalcLayer, At::CalcLayer>, Cell<&Row::FormulaType, At::FormulaType>,
               Cell<&Row::LevelMax, At::LevelMax>, Cell<&Row::Param1, At::Param1>, Cell<&Row::Param2, At::Param2>,
               Cell<&Row::Type, At::Type>, Cell<&Row::BaseC1, At::BaseC1>, Cell<&Row::BaseC2, At::BaseC2>,
               Cell<&Row::BaseC3, At::BaseC3>, Cell<&Row::MultiC1, At::MultiC1>, Cell<&Row::MultiC2, At::MultiC2>,
               Cell<&Row::TypeEx, At::TypeEx>, Cell<&Row::CalcType, At::CalcType>>;

}

SubEffectRow SubEffectRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

std::string SubEffectRow::ToString() const { return Columns::Show(*this); }

}
