/*
 * Declares the drop data, which the constructor reads from two tables and which is then only
 * looked up by id.
 */
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <unordered_map>
#include <vector>

namespace Zelk::GameData::Tables {
class ExcelBinTable;
}

namespace Zelk::GameData::Items {

/// Something that may drop: an item of a group, or a whole package.
struct DropSlot {
    int32_t Id = 0;
    // Kept as the table has it; its range isn't checked on reading.
    float Chance = 0;
    // Tells where Id belongs: to TryGetPackage when true, to TryGetGroup otherwise.
    bool IsSubPackage = false;

    bool operator==(const DropSlot&) const = default;
    std::string ToString() const;
};

struct NpcDropEntry {
    int32_t PackageId = 0;
    float Rate = 0;

    bool operator==(const NpcDropEntry&) const = default;
};

/// What monsters drop: packages of slots, and groups of items.
class DropTables {
public:
    static constexpr const char* MonsterDropFile = "MonsterDrop.bin";
    static constexpr const char* DropItemGroupFile = "DropItemGroup_001.bin";
    // Empty slots count here, so a loaded package may have fewer.
    static constexpr int32_t PackageSlots = 50;
    // Package id and rate alternate from here, so the six pairs fill columns 36 to 47.
    static constexpr int32_t NpcDropColumn0 = 36;
    static constexpr int32_t NpcDropSlots = 6;

    static DropTables Load(const std::filesystem::path& tablesDir);
    DropTables(const Tables::ExcelBinTable& packages, const Tables::ExcelBinTable& groups);

    int32_t PackageCount() const { return int32_t(_packages.size()); }
    int32_t GroupCount() const { return int32_t(_groups.size()); }
    // The pointer leads into the map and is valid no longer than this object.
    const std::vector<DropSlot>* TryGetPackage(int32_t id) const;    // null for an unknown one
    // An empty list is a known group without items; null is an unknown group.
    const std::vector<int32_t>* TryGetGroup(int32_t id) const;

    static std::vector<NpcDropEntry> ReadNpcDrops(const Tables::ExcelBinTable& npcTable, int32_t row);

private:
    std::unordered_map<int32_t, std::vector<DropSlot>> _packages;
    std::unordered_map<int32_t, std::vector<int32_t>> _groups;
};

}
