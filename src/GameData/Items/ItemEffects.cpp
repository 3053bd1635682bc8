/*
 * Turns the sub-effects of an item and its stars into the values that it adds to attributes. The
 * effect rows are read once into a keyed table. BaseEffects looks up each sub-effect there,
 * computes it with Value and passes the result through ScaleByStar.
 */
#include "GameData/Items/ItemEffects.h"

#include "Base/Numbers.h"
#include "GameData/Items/ItemDef.h"

#include <cmath>

namespace Zelk::GameData::Items {

using Tables::ExcelBinTable;

namespace {

using Tables::Cell;
using Row = SubEffectDef;
using Columns = Tables::RowColumns<Row, Cell<&Row::Id, 0>, Cell<&Row::Layer, 1>, Cell<&Row::Formula, 2>, Cell<&Row::C0, 4>,
                                   Cell<&Row::C1, 5>, Cell<&Row::EffectType, 6>>;

constexpr size_t MostBaseEffects = 8;
constexpr int32_t LastBaseEffectId = 49999;
constexpr int32_t BaseValueType = 1;

// Rows with a negative id are dropped before the key look-up is built.
std::vector<SubEffectDef> RowsWithId(const ExcelBinTable& table)
{
    std::vector<SubEffectDef> rows = Tables::ReadRows<SubEffectDef>(table);
    std::erase_if(rows, [](const SubEffectDef& row) { return row.Id < 0; });
    return rows;
}

}

SubEffectDef SubEffectDef::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

ItemEffects ItemEffects::Load(const std::filesystem::path& tablesDir)
{
    return ItemEffects(ExcelBinTable::Load(tablesDir / FileName));
}

ItemEffects::ItemEffects(const ExcelBinTable& table) : _effects(RowsWithId(table)) {}

// On a miss, d keeps what the caller had in it.
bool ItemEffects::TryGet(int32_t id, SubEffectDef& d) const
{
    const SubEffectDef* effect = _effects.Find(id);
    if (effect)
        d = *effect;
    return effect != nullptr;
}

int32_t ItemEffects::TypeOf(int32_t effectId) const
{
    const SubEffectDef* effect = _effects.Find(effectId);
    return effect ? effect->EffectType : -1;
}

float ItemEffects::Value(int32_t formula, int32_t level, int32_t seed, float c0, float c1)
{
    const float l = float(level);
    switch (formula) {
    case -1: return l;
    case 0:
    case 2:
    case 4: return l * c0;
    case 1:
    // The seed is cut to a signed byte, so its share runs from about -1 to 1. Level 10 with c0 = 2
    // and c1 = 4 gives 20 for seed 0 and 20 + (2 + 4) = 26 for seed 127.
    case 3: return l * c0 + float(int8_t(seed)) / 127 * (l * c1 / 20 + c1);    // the seed spreads the values of equal items
    default: return 0;
    }
}

float ItemEffects::ScaleByStar(float v, int32_t star)
{
    // Stars outside 1 to 8 return the value as it is, not even rounded. With two stars, 50 becomes
    // 37.5 and then 38.
    return star >= 1 && star <= int32_t(std::size(StarRate)) ? std::round(StarRate[star - 1] * v) : v;
}

std::vector<ItemEffect> ItemEffects::BaseEffects(const ItemDef& def, int32_t star) const
{
    std::vector<ItemEffect> effects;
    for (size_t i = 0; i < std::min(def.SubEffects.size(), MostBaseEffects); i++) {
        const auto [id, levelOrRate] = def.SubEffects[i];
        // Ids above the base range are skipped even when the table has a row for them.
        const SubEffectDef* effect = id >= 1 && id <= LastBaseEffectId ? _effects.Find(id) : nullptr;
        if (!effect)
            continue;
        // Seed 0 takes the spread out of formulas 1 and 3, so the same item and stars give the
        // same values.
        const float value = Value(effect->Formula, Base::ToInt(levelOrRate), 0, effect->C0, effect->C1);
        effects.push_back({.Index = int32_t(i), .EffectId = id, .Value = ScaleByStar(value, star), .ValueType = BaseValueType});
    }
    return effects;
}

}
