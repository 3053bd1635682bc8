/*
 * Reads the quest rows and keeps them beside the raw table they came from. Groups and Counts
 * alternate from column 7 on: groups in 7, 9, 11 and 13, counts in 8, 10, 12 and 14.
 */
#include "GameData/Tables/MissionTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Def = MissionDef;
using Columns = RowColumns<Def, Cell<&Def::Id, 0>, Cell<&Def::NameId, 1>, Cell<&Def::StoryId, 2>, Cell<&Def::CueId, 3>,
                           Cell<&Def::Money, 4>, Cell<&Def::Exp, 5>, Cell<&Def::SelectItem, 6>, CellArray<&Def::Groups, 7, 2>,
                           CellArray<&Def::Counts, 8, 2>, Cell<&Def::SceneType, 15>, Cell<&Def::TaskType, 16>,
                           Cell<&Def::DelItemStart, 17>, Cell<&Def::DelItemEnd, 18>, Cell<&Def::Repute, 19>>;

std::vector<MissionDef> RowsWithId(const ExcelBinTable& table)
{
    std::vector<MissionDef> rows = ReadRows<MissionDef>(table);
    // After this, a place in Rows may differ from the row number in Raw.
    std::erase_if(rows, [](const MissionDef& row) { return row.Id < 0; });
    return rows;
}

}

MissionDef MissionDef::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

MissionTable MissionTable::Load(const std::filesystem::path& file) { return MissionTable(ExcelBinTable::Load(file)); }

// The base is initialised before Raw, so the rows are read before the table is moved away.
MissionTable::MissionTable(ExcelBinTable raw) : KeyedRows(RowsWithId(raw)), Raw(std::move(raw)) {}

}
