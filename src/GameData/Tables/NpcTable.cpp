/*
 * Binds the members of an NPC row to their columns and finds rows by key. The column numbers
 * decide what is read; the order of the list only sets the order in which ToString shows the
 * members.
 */
#include "GameData/Tables/NpcTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = NpcRow;
using Columns =
    RowColumns<Row, Cell<&Row::Id, 0>, Cell<&Row::Key, 1>, Cell<&Row::NameTextId, 2>, Cell<&Row::ArtModelId, 8>,
               Cell<&Row::Level, 9>, Cell<&Row::MaxHp, 15>, Cell<&Row::MaxMp, 91>, Cell<&Row::WalkSpeedLevel, 33>,
               Cell<&Row::RunSpeedLevel, 34>, Cell<&Row::MoveMode, 48>, Cell<&Row::TurnSpeed, 49>, Cell<&Row::Scaling, 88>,
               Cell<&Row::RadarIcon, 94>, Cell<&Row::BossType, 100>, Cell<&Row::LawmanType, 103>>;

}

NpcRow NpcRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

std::string NpcRow::ToString() const { return Columns::Show(*this); }

const NpcRow* NpcTable::FindByKey(std::string_view key) const
{
    // The builder fills a map from key to place in Rows. RowIndex serves as that place because
    // RawTable reads one row for each file row, and emplace keeps the first of equal keys.
    const auto& keys = _keys.Get([this] {
        std::map<std::string, int32_t, Base::LessIgnoreCase> lines;
        for (const NpcRow& row : Rows)
            lines.emplace(row.Key, row.RowIndex);
        return lines;
    });
    const auto line = keys.find(key);
    return line == keys.end() ? nullptr : &Rows[line->second];
}

}
