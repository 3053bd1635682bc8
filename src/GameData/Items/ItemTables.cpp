/*
 * Loads the item tables that are present and finds items in them by id. Each file becomes its own
 * keyed set of rows, kept in the order of loading. A look-up derives the expected file from the id
 * and tries it first; Find then goes through the others as well.
 */
#include "GameData/Items/ItemTables.h"

#include "Base/Files.h"

namespace Zelk::GameData::Items {

using Tables::ExcelBinTable;

namespace {

std::vector<ItemDef> ReadItems(const ExcelBinTable& table, ItemTableFile file)
{
    std::vector<ItemDef> items;
    // Rows without a positive id are left out, so positions in the result can differ from row
    // numbers in the file.
    for (int32_t row = 0; row < table.RowCount(); row++)
        if (ItemDef item = ItemDef::Read(table, row, file); item.Id > 0)
            items.push_back(std::move(item));
    return items;
}

ItemTableFile FileOf(int32_t id) { return ItemIds::GetTableFile(ItemIds::GetTableType(id)); }

}

ItemTables ItemTables::Load(const std::filesystem::path& tablesDir)
{
    std::vector<std::pair<ItemTableFile, ExcelBinTable>> tables;
    for (const auto& [file, name] : FileNames)
        if (Base::Files::Exists(tablesDir / name))
            tables.emplace_back(file, ExcelBinTable::Load(tablesDir / name));
    // Some files may be absent, but having none at all is an error.
    if (tables.empty())
        throw Base::MissingFile("Eşya tablosu bulunamadı: " + tablesDir.string());
    return ItemTables(tables);
}

ItemTables::ItemTables(const std::vector<std::pair<ItemTableFile, ExcelBinTable>>& tables)
{
    for (const auto& [file, table] : tables)
        _files.emplace_back(file, ItemsById(ReadItems(table, file)));
}

const ItemTables::ItemsById* ItemTables::Loaded(ItemTableFile file) const
{
    const auto loaded = std::ranges::find(_files, file, &std::pair<ItemTableFile, ItemsById>::first);
    return loaded == _files.end() ? nullptr : &loaded->second;
}

const std::vector<ItemDef>& ItemTables::All(ItemTableFile file) const
{
    // Static, so that the returned reference stays valid for a file that wasn't loaded.
    static const std::vector<ItemDef> none;
    const ItemsById* items = Loaded(file);
    return items ? items->Rows : none;
}

const ItemDef* ItemTables::Find(int32_t id) const
{
    // An id whose kind has no file, such as a Skill id, ends here, even if some table held a row
    // with it.
    if (FileOf(id) == ItemTableFile::None)
        return nullptr;
    if (const ItemDef* item = FindStrict(id))
        return item;
    // For rows that stand in another file than their id suggests. If several files hold the id,
    // the one loaded first wins.
    for (const auto& [file, items] : _files)
        if (const ItemDef* item = items.Find(id))
            return item;
    return nullptr;
}

const ItemDef* ItemTables::FindStrict(int32_t id) const
{
    const ItemsById* items = Loaded(FileOf(id));
    return items ? items->Find(id) : nullptr;
}

}
