/*
 * Gathers monster and NPC places from two client tables into one list and turns its rows into
 * texts for the radar and the map. Readers go through Rows, which loads the tables when there is
 * no list yet or the client folder has changed. The list is constant and shared, so whoever keeps
 * the pointer still has the old list after a reload.
 */
#include "Features/Travel/ZelkFindPath.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Tables/ExcelBinTable.h"

namespace Zelk::World::ZelkFindPath {

using GameData::Tables::ExcelBinTable;

namespace {

std::shared_ptr<const std::vector<Row>> rows;
std::string loadedRoot;

// Appends to the given list row by row, so rows read before an exception stay in it. A missing
// file adds nothing.
void ReadTable(const char* name, bool ofMonsters, std::vector<Row>& into)
{
    const auto file = Game::ZelkClientData::Find(Base::Format("erdata/Data/{0}", name));
    if (!file)
        return;
    const ExcelBinTable table = ExcelBinTable::Load(*file);
    for (int32_t line = 0; line < table.RowCount(); line++) {
        const auto cell = [&](int32_t column) { return table.GetInt(line, column, -1); };
        Row row{.Scene = cell(0), .NameId = cell(1), .X = cell(2), .Z = cell(3)};
        if (ofMonsters) {
            row.Level = cell(4);
        } else if (const int32_t type = cell(4); type >= 0 && type <= 2) {
            // Kind 0 is the monster, so the types 0 to 2 move up by one: 0 becomes Npc and 2
            // becomes EventNpc. Rows of other types are left out.
            row.Kind = Kind(type + 1);
            row.IconType = cell(5);
        } else {
            continue;
        }
        into.push_back(row);
    }
}

}

Markup Row::Name() const
{
    // Tested before the cast, which would turn -1 into 4294967295.
    const auto text = NameId >= 0 ? Game::ZelkTexts::TryGet(uint32_t(NameId)) : std::nullopt;
    return text ? Game::ZelkTexts::Format(*text) : Markup();
}

const std::string& Root() { return Game::ZelkClientData::Folder(); }

void Load()
{
    // A failed or empty read counts as loaded too, so it isn't repeated while the folder stays the
    // same.
    if (rows && loadedRoot == Root())
        return;
    std::vector<Row> read;
    // Both tables share one try: a failure in the first also skips the second, while one in the
    // second keeps the monsters.
    try {
        ReadTable("Monster_Pos.bin", /*ofMonsters*/ true, read);
        ReadTable("NpcScene_Pos.bin", /*ofMonsters*/ false, read);
    } catch (const std::exception& error) {
        Base::Log::Warning("[BULUCU] tablolar: {0}", error.what());
    }
    SetRowsForTest(std::move(read));
}

const std::shared_ptr<const std::vector<Row>>& Rows()
{
    Load();
    return rows;
}

bool Loaded() { return !Rows()->empty(); }

void SetRowsForTest(std::optional<std::vector<Row>> given)
{
    // Passing nothing leaves no list, which makes the next Load read the files. A given list
    // counts as that of the current folder.
    rows = given ? std::make_shared<const std::vector<Row>>(std::move(*given)) : nullptr;
    loadedRoot = Root();
}

std::vector<Row> List(Kind kind, int32_t scene, bool sortNpcs)
{
    // Names are worked out once per row and not in each comparison. Unsorted kinds and monsters
    // get an empty key, and the stable sort then keeps their table order.
    std::vector<std::pair<std::string, const Row*>> named;
    for (const Row& row : *Rows())
        if (row.Kind == kind && row.Scene == scene)
            named.emplace_back(sortNpcs && kind != Kind::Monster ? row.Name().Shown() : std::string(), &row);
    std::ranges::stable_sort(named, [](const auto& a, const auto& b) { return a.first < b.first; });
    std::vector<Row> list;
    for (const auto& [name, row] : named)
        list.push_back(*row);
    return list;
}

std::pair<Markup, Markup> RadarText(const Row& r)
{
    // Levels outside 1 to 9999 give an empty second text. Level 35 puts "35" in place of "%d".
    if (r.Kind != Kind::Monster || r.Level < 1 || r.Level > 9999)
        return {r.Name(), {}};
    return {r.Name(), Game::ZelkTexts::Format(Base::Replace(UI::ZelkNoticeOut::T(LevelText), "%d", std::to_string(r.Level)))};
}

Markup MapText(const Row& r) { return r.Kind == Kind::Monster ? Markup("Lv{0,3} {1}").With(r.Level, r.Name()) : r.Name(); }

}
