/*
 * Reads role skills by the column numbers in RoleSkillColumns, whose enumerators count from 0, so
 * their order must match the file's.
 */
#include "GameData/Tables/RoleSkillTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = RoleSkillRow;
using At = RoleSkillColumns;
using Columns =
    RowColumns<Row, Cell<&Row::SkillId, At::SkillId>, Cell<&Row::Role, At::Role>, Cell<&Row::NeedLevel, At::NeedLevel>,
               Cell<&Row::NeedSkillId, At::NeedSkillId>, Cell<&Row::NeedSkillLevel, At::NeedSkillLevel>,
               Cell<&Row::Page, At::Page>, Cell<&Row::Line, At::Line>, Cell<&Row::MaxLevel, At::MaxLevel>>;

}

RoleSkillRow RoleSkillRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

std::string RoleSkillRow::ToString() const { return Columns::Show(*this); }

// Scans the rows in file order. The pointers lead into Rows and hold only while the table lives
// and Rows is unchanged; an unknown role gives an empty list.
std::vector<const RoleSkillRow*> RoleSkillTable::ForRole(int32_t role) const
{
    std::vector<const RoleSkillRow*> rows;
    for (const RoleSkillRow& row : Rows)
        if (row.Role == role)
            rows.push_back(&row);
    return rows;
}

}
