#pragma once

#include "GameData/Items/ItemDef.h"
#include "GameData/Tables/KeyedTable.h"

#include <filesystem>

namespace Zelk::GameData::Items {

/// All item tables of a client as one look-up by item id.
class ItemTables {
public:
    static constexpr std::pair<ItemTableFile, const char*> FileNames[] = {
        {ItemTableFile::Equip, "Equip_0.bin"}, {ItemTableFile::Item, "item_0.bin"}, {ItemTableFile::Medic, "Medic_0.bin"},
        {ItemTableFile::Stuff, "Stuff_0.bin"}, {ItemTableFile::Gem, "Gem_0.bin"},   {ItemTableFile::Ghost, "Ghost_0.bin"},
    };

    static ItemTables Load(const std::filesystem::path& tablesDir);    // throws MissingFile when there is not one of them
    explicit ItemTables(const std::vector<std::pair<ItemTableFile, Tables::ExcelBinTable>>& tables);

    int32_t Count(ItemTableFile file) const { return int32_t(All(file).size()); }
    const std::vector<ItemDef>& All(ItemTableFile file) const;
    const ItemDef* Find(int32_t id) const;          // wherever it stands
    const ItemDef* FindStrict(int32_t id) const;    // only in the file where its id belongs

private:
    using ItemsById = Tables::KeyedRows<ItemDef, &ItemDef::Id>;

    const ItemsById* Loaded(ItemTableFile file) const;

    std::vector<std::pair<ItemTableFile, ItemsById>> _files;    // as they were loaded
};

}
