/*
 * Declares the column layout of the recipe table, the recipe itself and the table that groups
 * recipes by product type. A table is built either from a binary table, which is first read into
 * recipes, or directly from a list of them; both ways end in the same constructor, which does the
 * grouping and sorting.
 */
#pragma once

#include "GameData/Tables/RowColumns.h"

#include <array>
#include <filesystem>
#include <map>

namespace Zelk::GameData::Items {

// Zero-based column numbers. Names without a value count on from the one before, so their order
// must follow the table.
struct MaterialComposeColumns {
    enum : int32_t {
        Key, ProductId, ProductType, ComposeTime, Product1Rate, NameTextId, PlayerLevelRequire, FamiliarRequire, FamiliarParam1,
        FamiliarParam2, SkillLevelRequire, ToolId, ToolAbrasion, ReduceType, ReduceValue, MoneyRequire,
        Material1,    // pairs of id and count
        // Set by hand because the ingredient pairs before it have no names of their own: 16 + 6 *
        // 2 = 28.
        Product2Id = 28, Product2Rate,
        // Follows column 29 and so equals 30, the number of columns.
        Count,
        // A number of pairs, not a column.
        MaterialSlots = 6
    };
};

/// An ingredient.
struct ComposeMaterial {
    int32_t ExcelId = 0;    // -1: none
    int32_t Count = 0;

    bool operator==(const ComposeMaterial&) const = default;
    std::string ToString() const;
};

struct MaterialComposeRecipe {
    uint32_t Key = 0;
    int32_t ProductId = 0;
    int32_t ProductType = 0;    // groups the table
    float ComposeTime = 3;      // seconds
    int32_t Product1Rate = 0;
    uint32_t NameTextId = 0;
    int32_t PlayerLevelRequire = 0;
    float FamiliarRequire = 0;    // proficiency
    float FamiliarParam1 = 0;
    float FamiliarParam2 = 0;
    int32_t SkillLevelRequire = 0;
    int32_t ToolId = 0;
    int32_t ToolAbrasion = 0;
    int32_t ReduceType = 0;
    int32_t ReduceValue = 0;
    int32_t MoneyRequire = 0;
    std::vector<ComposeMaterial> Materials;
    int32_t Product2Id = -1;    // that may come instead; -1: none
    int32_t Product2Rate = 0;

    std::vector<ComposeMaterial> Needed() const;    // without empty places

    static MaterialComposeRecipe Read(const Tables::ExcelBinTable& table, int32_t row);
};

/// The recipes of the production professions (`material_compose_table.bin`), by product type and then by level.
class MaterialComposeTable {
public:
    static constexpr const char* FileName = "material_compose_table.bin";

    static MaterialComposeTable Load(const std::filesystem::path& path);
    static MaterialComposeTable LoadFromDir(const std::filesystem::path& tablesDir) { return Load(tablesDir / FileName); }
    explicit MaterialComposeTable(const Tables::ExcelBinTable& table) : MaterialComposeTable(Read(table)) {}
    // Takes the rows in any order; their order only matters between recipes of the same type and
    // level.
    explicit MaterialComposeTable(const std::vector<MaterialComposeRecipe>& rows);

    static std::vector<MaterialComposeRecipe> Read(const Tables::ExcelBinTable& table);

    int32_t Count() const;
    std::vector<int32_t> Types() const;
    // A type enters the map only together with a recipe, so true also means that OfType is not
    // empty.
    bool HasType(int32_t type) const { return _byType.contains(type); }
    const std::vector<MaterialComposeRecipe>& OfType(int32_t type) const;
    std::vector<const MaterialComposeRecipe*> All() const;
    // Null when the type is unknown or has no such product.
    const MaterialComposeRecipe* Find(int32_t type, int32_t productId) const;

private:
    std::map<int32_t, std::vector<MaterialComposeRecipe>> _byType;
};

}
