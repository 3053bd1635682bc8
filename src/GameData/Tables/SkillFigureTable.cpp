/*
 * One list of cells ties each field of a figure row to its sheet column, and both Read and
 * ToString go through it, so a new field needs its own cell here or neither of them will handle
 * it.
 */
#include "GameData/Tables/SkillFigureTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = SkillFigureRow;
using At = SkillFigureColumns;
using Columns = RowColumns<Row, Cell<&Row::DataAttackId, At::DataAttackId>, Cell<&Row::Default, At::Default>,
                           Cell<&Row::HorseUp, At::HorseUp>, Cell<&Row::HorseDown, At::HorseDown>,
                           Cell<&Row::HorseShootFront, At::HorseShootFront>, Cell<&Row::HorseShootLeft, At::HorseShootLeft>,
                           Cell<&Row::HorseShootRight, At::HorseShootRight>>;

}

SkillFigureRow SkillFigureRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

std::string SkillFigureRow::ToString() const { return Columns::Show(*this); }

}
