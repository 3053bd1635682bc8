/*
 * Loads the sheet that links item effects to skill levels and turns it into typed rows, with one
 * list of cells for both reading and printing.
 */
#include "GameData/Tables/SkillRelateEffectTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = SkillRelateEffectRow;
using At = SkillRelateEffectTable;
using Columns = RowColumns<Row, Cell<&Row::EffectId, At::EffectIdColumn>, Cell<&Row::SkillId, At::SkillIdColumn>,
                           Cell<&Row::SkillLevel, At::SkillLevelColumn>>;

}

SkillRelateEffectRow SkillRelateEffectRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

std::string SkillRelateEffectRow::ToString() const { return Columns::Show(*this); }

SkillRelateEffectTable SkillRelateEffectTable::Load(const std::filesystem::path& file)
{
    return SkillRelateEffectTable(ExcelBinTable::Load(file));
}

// The order matters: a base is initialised before the members, so ReadRows still sees the full
// table, and only then is it moved into Raw.
SkillRelateEffectTable::SkillRelateEffectTable(ExcelBinTable raw)
    : KeyedRows(ReadRows<SkillRelateEffectRow>(raw)), Raw(std::move(raw))
{}

}
