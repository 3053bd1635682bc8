/*
 * Turns rows of a binary table into recipes and serves them grouped by product type. One column
 * list fills the plain fields of a recipe, and a loop adds its ingredient pairs. The constructor
 * then spreads the recipes over an ordered map and sorts each group by the player level it
 * requires. The lookups hand out pointers and references into that map, so the table must outlive
 * them.
 */
#include "GameData/Items/MaterialComposeTable.h"

namespace Zelk::GameData::Items {

using Tables::ExcelBinTable;

namespace {

using Tables::Cell;
using Row = MaterialComposeRecipe;
using At = MaterialComposeColumns;
using Columns =
    Tables::RowColumns<Row, Cell<&Row::Key, At::Key, 0xFFFFFFFF>, Cell<&Row::ProductId, At::ProductId, -1>,
                       Cell<&Row::ProductType, At::ProductType, -1>, Cell<&Row::ComposeTime, At::ComposeTime>,
                       Cell<&Row::Product1Rate, At::Product1Rate>, Cell<&Row::NameTextId, At::NameTextId>,
                       Cell<&Row::PlayerLevelRequire, At::PlayerLevelRequire>, Cell<&Row::FamiliarRequire, At::FamiliarRequire>,
                       Cell<&Row::FamiliarParam1, At::FamiliarParam1>, Cell<&Row::FamiliarParam2, At::FamiliarParam2>,
                       Cell<&Row::SkillLevelRequire, At::SkillLevelRequire>, Cell<&Row::ToolId, At::ToolId>,
                       Cell<&Row::ToolAbrasion, At::ToolAbrasion>, Cell<&Row::ReduceType, At::ReduceType>,
                       Cell<&Row::ReduceValue, At::ReduceValue>, Cell<&Row::MoneyRequire, At::MoneyRequire>,
                       Cell<&Row::Product2Id, At::Product2Id, 0>, Cell<&Row::Product2Rate, At::Product2Rate>>;

}

std::string ComposeMaterial::ToString() const { return Base::Format("{0}×{1}", ExcelId, Count); }

std::vector<ComposeMaterial> MaterialComposeRecipe::Needed() const
{
    std::vector<ComposeMaterial> needed = Materials;
    // The id alone decides, so a count of 0 does not drop an ingredient.
    std::erase_if(needed, [](const ComposeMaterial& material) { return material.ExcelId == -1; });
    return needed;
}

MaterialComposeRecipe MaterialComposeRecipe::Read(const ExcelBinTable& table, int32_t row)
{
    MaterialComposeRecipe recipe = Columns::Read(table, row);
    for (int32_t slot = 0; slot < At::MaterialSlots; slot++) {
        // Each slot takes two columns, the id and then the count: slot 0 reads columns 16 and 17,
        // slot 5 reads 26 and 27.
        const int32_t column = At::Material1 + 2 * slot;
        // Empty slots are stored too, so a recipe read here has six entries and an index in
        // Materials is the slot number.
        recipe.Materials.push_back({table.GetInt(row, column, 0), table.GetInt(row, column + 1, 0)});
    }
    return recipe;
}

MaterialComposeTable MaterialComposeTable::Load(const std::filesystem::path& path)
{
    return MaterialComposeTable(ExcelBinTable::Load(path));
}

std::vector<MaterialComposeRecipe> MaterialComposeTable::Read(const ExcelBinTable& table)
{
    return Tables::ReadRows<MaterialComposeRecipe>(table);
}

MaterialComposeTable::MaterialComposeTable(const std::vector<MaterialComposeRecipe>& rows)
{
    for (const MaterialComposeRecipe& recipe : rows)
        _byType[recipe.ProductType].push_back(recipe);
    // The stable sort keeps table order among equal levels: levels 10, 5, 10 become 5, 10, 10 with
    // the earlier 10 still first.
    for (auto& [type, recipes] : _byType)
        std::ranges::stable_sort(recipes, {}, &MaterialComposeRecipe::PlayerLevelRequire);
}

// Builds the whole pointer list on each call, so keep the result rather than ask in a loop.
int32_t MaterialComposeTable::Count() const { return int32_t(All().size()); }

// The map is ordered, so the types come out ascending and without repeats.
std::vector<int32_t> MaterialComposeTable::Types() const
{
    std::vector<int32_t> types;
    for (const auto& [type, recipes] : _byType)
        types.push_back(type);
    return types;
}

const std::vector<MaterialComposeRecipe>& MaterialComposeTable::OfType(int32_t type) const
{
    // Static, so that the reference returned for an unknown type stays valid after the call.
    static const std::vector<MaterialComposeRecipe> none;
    const auto recipes = _byType.find(type);
    return recipes == _byType.end() ? none : recipes->second;
}

std::vector<const MaterialComposeRecipe*> MaterialComposeTable::All() const
{
    std::vector<const MaterialComposeRecipe*> all;
    for (const auto& [type, recipes] : _byType)
        for (const MaterialComposeRecipe& recipe : recipes)
            all.push_back(&recipe);
    return all;
}

// Searches the sorted group from its start, so of several recipes for one product the one with the
// lowest player level wins, and then the earlier row.
const MaterialComposeRecipe* MaterialComposeTable::Find(int32_t type, int32_t productId) const
{
    for (const MaterialComposeRecipe& recipe : OfType(type))
        if (recipe.ProductId == productId)
            return &recipe;
    return nullptr;
}

}
