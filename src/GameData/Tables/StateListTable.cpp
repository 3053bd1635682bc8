/*
 * Ties the twenty columns of the state sheet to the fields of a row, once for both reading and
 * printing. The effects come as pairs of name and place, so take care that a name's cell is
 * followed by the place of the same number.
 */
#include "GameData/Tables/StateListTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = StateRow;
using At = StateListColumns;
using Columns = RowColumns<Row, Cell<&Row::StateId, At::StateId>, Cell<&Row::IsAvail, At::IsAvail>, Cell<&Row::Type, At::Type>,
                           Cell<&Row::BeUserEffect1, At::BeUserEffect1>, Cell<&Row::BeUserPlace1, At::BeUserPlace1>,
                           Cell<&Row::BeUserEffect2, At::BeUserEffect2>, Cell<&Row::BeUserPlace2, At::BeUserPlace2>,
                           Cell<&Row::DieEffect1, At::DieEffect1>, Cell<&Row::DiePlace1, At::DiePlace1>,
                           Cell<&Row::DieEffect2, At::DieEffect2>, Cell<&Row::DiePlace2, At::DiePlace2>,
                           Cell<&Row::UserEffect1, At::UserEffect1>, Cell<&Row::UserPlace1, At::UserPlace1>,
                           Cell<&Row::UserEffect2, At::UserEffect2>, Cell<&Row::UserPlace2, At::UserPlace2>,
                           Cell<&Row::IconId, At::IconId>, Cell<&Row::IconId2, At::IconId2>, Cell<&Row::TooltipId, At::TooltipId>,
                           Cell<&Row::InceptYaw, At::InceptYaw>, Cell<&Row::TooltipNameId, At::TooltipNameId>>;

}

// RowIndex has no cell in the list, because it is a position in the file and not a column.
StateRow StateRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

std::string StateRow::ToString() const { return Columns::Show(*this); }

}
