/*
 * Holds the rules for composing materials: which ids take part, which recipes a profession may
 * use, which product comes out and when the next attempt is allowed.
 */
#include "GameData/Items/MaterialCompose.h"

#include "GameData/Items/ItemRanges.h"
#include "GameData/Items/MaterialComposeTable.h"

namespace Zelk::GameData::Items::MaterialCompose {

namespace {

constexpr int32_t NoProduct = -1;
constexpr double Rolls = 101;    // 0 to 100

}

bool IsStuff(int32_t id) { return id == 448810 || ItemRanges::ComposeStuff.Has(id); }

// These ranges lie inside ComposeStuff, so a prescription also counts as stuff.
bool IsPrescription(int32_t id) { return IsOneOf(ItemRanges::Prescriptions, id); }

bool ProMatches(uint8_t pro, int32_t type)
{
    switch (pro) {
    case ProGuiShou: return type >= GuiShouFirst && type < GuiShouEnd;
    case ProHuaTuo: return type >= HuaTuoFirst && type < HuaTuoEnd;
    default: return false;
    }
}

int32_t RollProduct(const MaterialComposeRecipe& recipe, int32_t roll0To100)
{
    // The comparison includes the rate, so a rate of 0 still wins on a roll of 0.
    const bool second = recipe.Product2Id != NoProduct && roll0To100 <= recipe.Product2Rate;
    return second ? recipe.Product2Id : recipe.ProductId;
}

double Product2Chance(const MaterialComposeRecipe& recipe)
{
    // Matches RollProduct for even rolls: a rate of 49 wins on 50 of 101 values.
    return recipe.Product2Id == NoProduct ? 0 : std::clamp((recipe.Product2Rate + 1.0) / Rolls, 0.0, 1.0);
}

bool TooSoon(double now, double last, float composeTime) { return now < last + composeTime; }

}
