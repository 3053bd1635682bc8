/*
 * Holds the ring tasks of three kinds, each read from its own file, and builds a quest definition
 * for every task it accepts. All ways of filling the table end in Add, which keeps the rows by
 * kind, the definitions in one common list, and an index from id to both. Find and Def go through
 * that index, while Suitable walks the rows of one kind.
 */
#include "GameData/Tables/CircleTaskTable.h"

#include "Base/Files.h"
#include "Formats/IO/CaseInsensitivePath.h"

namespace Zelk::GameData::Tables {

namespace {

// This order is also the loading order, so when two files hold the same id, the master task wins
// over the employ task, and that one over the hotel task.
constexpr std::array Kinds = {CircleKind::Master, CircleKind::Employ, CircleKind::Hotel};
constexpr int32_t QuestTaskType = 3;

using Row = CircleTaskRow;
using Columns =
    RowColumns<Row, Cell<&Row::Id, 0>, Cell<&Row::LevelMin, 1>, Cell<&Row::LevelMax, 2>, Cell<&Row::NameId, 3>,
               Cell<&Row::StoryId, 4>, Cell<&Row::CueId, 5>, Cell<&Row::Exp, 6>, Cell<&Row::Money, 7>, Cell<&Row::Ring10Item, 8>,
               CellArray<&Row::ChanceItems, 9, 2>, CellArray<&Row::Chances, 10, 2>, CellArray<&Row::NpcTalk, 15, 2>,
               CellArray<&Row::PlayerTalk, 16, 2>, Cell<&Row::QuestItem, 21>, Cell<&Row::DelItem0, 22>, Cell<&Row::DelItem1, 23>>;

// Bounds are inclusive for every kind. A row from 0 to 0 suits only level 0 as a master task, but
// any level as one of the other kinds.
bool Suits(CircleKind kind, const CircleTaskRow& row, int32_t level)
{
    if (kind == CircleKind::Master)
        return row.LevelMin <= level && level <= row.LevelMax;
    // Here 0 sets no bound, and a missing one closes the task.
    return row.LevelMin >= 0 && row.LevelMax >= 0 && (row.LevelMin == 0 || row.LevelMin <= level)
           && (row.LevelMax == 0 || level <= row.LevelMax);
}

}

CircleTaskRow CircleTaskRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

CircleTaskTable CircleTaskTable::Load(const std::filesystem::path& tablesDir)
{
    CircleTaskTable tasks(nullptr, nullptr, nullptr);
    // A missing file just leaves its kind without tasks.
    for (const CircleKind kind : Kinds)
        if (const auto file = Formats::IO::InAnyCase(tablesDir, FileNames[size_t(kind)]); Base::Files::Exists(file))
            tasks.AddAll(kind, ExcelBinTable::Load(file));
    return tasks;
}

CircleTaskTable::CircleTaskTable(const ExcelBinTable* master, const ExcelBinTable* employ, const ExcelBinTable* hotel)
{
    // The kind's number is the index here, so the order must match the values of CircleKind.
    const std::array tables = {master, employ, hotel};
    for (const CircleKind kind : Kinds)
        if (const ExcelBinTable* table = tables[size_t(kind)])
            AddAll(kind, *table);
}

CircleTaskTable::CircleTaskTable(const std::vector<std::pair<CircleKind, CircleTaskRow>>& rows)
{
    for (const auto& [kind, row] : rows)
        Add(kind, row);
}

void CircleTaskTable::AddAll(CircleKind kind, const ExcelBinTable& table)
{
    for (const CircleTaskRow& row : ReadRows<CircleTaskRow>(table))
        Add(kind, row);
}

void CircleTaskTable::Add(CircleKind kind, const CircleTaskRow& row)
{
    auto& rows = _rows[size_t(kind)];
    if (row.Id < 0 || !_places.emplace(row.Id, Place{kind, int32_t(rows.size()), int32_t(_defs.size())}).second)
        return;
    rows.push_back(row);
    _defs.push_back({.Id = row.Id,
                     .NameId = row.NameId,
                     .StoryId = row.StoryId,
                     .CueId = row.CueId,
                     .Money = row.Money,
                     .Exp = row.Exp,
                     .SceneType = SceneTypes[size_t(kind)],
                     .TaskType = QuestTaskType});
}

const CircleTaskRow* CircleTaskTable::Find(int32_t id) const
{
    const auto place = _places.find(id);
    return place == _places.end() ? nullptr : &Rows(place->second.Kind)[place->second.Line];
}

const MissionDef* CircleTaskTable::Def(int32_t id) const
{
    const auto place = _places.find(id);
    return place == _places.end() ? nullptr : &_defs[place->second.Def];
}

std::vector<const CircleTaskRow*> CircleTaskTable::Suitable(CircleKind kind, int32_t level) const
{
    std::vector<const CircleTaskRow*> suitable;
    for (const CircleTaskRow& row : Rows(kind))
        if (Suits(kind, row, level))
            suitable.push_back(&row);
    return suitable;
}

// Judges by the number alone, so a kind comes back even for an id that the table doesn't hold.
// Both ends of each range belong to it: 15999 is a master task, 16000 an employ task, and 19000
// has no kind.
std::optional<CircleKind> CircleTaskTable::KindOf(int32_t id)
{
    if (id >= 15000 && id <= 15999)
        return CircleKind::Master;
    if (id >= 16000 && id <= 17999)
        return CircleKind::Employ;
    if (id >= 18000 && id <= 18999)
        return CircleKind::Hotel;
    return {};
}

}
