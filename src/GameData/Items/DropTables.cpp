/*
 * Reads packages and groups from two tables into maps by id. A package is a row of slots, each
 * naming a group or a further package, and a group is a row of item ids. A caller starts with the
 * packages that ReadNpcDrops finds in an NPC's row and follows them through TryGetPackage and
 * TryGetGroup. Nothing is rolled here, and whether an id leads anywhere shows only at the lookup.
 */
#include "GameData/Items/DropTables.h"

#include "GameData/Tables/ExcelBinTable.h"

namespace Zelk::GameData::Items {

using Tables::ExcelBinTable;

namespace {

constexpr uint32_t None = 0xFFFFFFFF;

struct PackageColumns {
    enum : int32_t { Id = 0, FirstSlot = 2, SlotWidth = 3 };    // a slot is id, chance and whether it is a package
};

struct GroupColumns {
    enum : int32_t { Id = 1, ItemCount = 3, FirstItem = 4 };
};
constexpr uint32_t MostItemsInGroup = 200;

bool IsEmpty(uint32_t id) { return id == 0 || id == None; }

std::vector<DropSlot> ReadSlots(const ExcelBinTable& table, int32_t row)
{
    std::vector<DropSlot> slots;
    for (int32_t slot = 0; slot < DropTables::PackageSlots; slot++) {
        // Slots lie side by side, three columns each: slot 4 starts at 2 + 4 * 3 = 14, with its
        // chance in 15 and the package mark in 16.
        const int32_t column = PackageColumns::FirstSlot + slot * PackageColumns::SlotWidth;
        // An empty slot is skipped without ending the row, so an index in the result isn't the
        // slot's number in the table.
        if (const uint32_t id = table.GetUInt(row, column, None); !IsEmpty(id))
            slots.push_back({int32_t(id), table.GetFloat(row, column + 1, 0), table.GetInt(row, column + 2, 0) != 0});
    }
    return slots;
}

std::vector<int32_t> ReadItems(const ExcelBinTable& table, int32_t row)
{
    // The count comes from the data, so it is capped before the list is sized. Unlike empty slots,
    // items with id 0 stay in the list.
    std::vector<int32_t> items(std::min(table.GetUInt(row, GroupColumns::ItemCount, 0), MostItemsInGroup));
    for (size_t i = 0; i < items.size(); i++)
        items[i] = table.GetInt(row, GroupColumns::FirstItem + int32_t(i), 0);
    return items;
}

template <typename T>
const T* FindIn(const std::unordered_map<int32_t, T>& map, int32_t id)
{
    const auto found = map.find(id);
    return found == map.end() ? nullptr : &found->second;
}

}

std::string DropSlot::ToString() const { return Base::Format("{0} {1} × {2}", IsSubPackage ? "paket" : "grup", Id, Chance); }

DropTables DropTables::Load(const std::filesystem::path& tablesDir)
{
    const ExcelBinTable packages = ExcelBinTable::Load(tablesDir / MonsterDropFile);
    return DropTables(packages, ExcelBinTable::Load(tablesDir / DropItemGroupFile));
}

DropTables::DropTables(const ExcelBinTable& packages, const ExcelBinTable& groups)
{
    // Of rows with the same id the first stays. Packages are stored under whatever id is read,
    // even 0, while a group whose id is None is left out.
    for (int32_t row = 0; row < packages.RowCount(); row++)
        _packages.try_emplace(packages.GetInt(row, PackageColumns::Id, 0), ReadSlots(packages, row));
    for (int32_t row = 0; row < groups.RowCount(); row++)
        if (const uint32_t id = groups.GetUInt(row, GroupColumns::Id, None); id != None)
            _groups.try_emplace(int32_t(id), ReadItems(groups, row));
}

const std::vector<DropSlot>* DropTables::TryGetPackage(int32_t id) const { return FindIn(_packages, id); }

const std::vector<int32_t>* DropTables::TryGetGroup(int32_t id) const { return FindIn(_groups, id); }

std::vector<NpcDropEntry> DropTables::ReadNpcDrops(const ExcelBinTable& npcTable, int32_t row)
{
    std::vector<NpcDropEntry> drops;
    for (int32_t column = NpcDropColumn0; column < NpcDropColumn0 + 2 * NpcDropSlots; column += 2)
        if (const uint32_t id = npcTable.GetUInt(row, column, 0); !IsEmpty(id))
            drops.push_back({int32_t(id), npcTable.GetFloat(row, column + 1, 0)});
    return drops;
}

}
