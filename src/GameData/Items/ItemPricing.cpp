/*
 * Computes what an item costs to buy, sell, buy back or repair, and reads the repair parameters
 * from a config text. Calc picks the formula by the type of the calculation and hands repairs over
 * to Repair, which finds the factor for the item's level among the bands. Callers may pass their
 * own parameters; a null pointer selects the defaults.
 */
#include "GameData/Items/ItemPricing.h"

#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Base/TextTable.h"
#include "GameData/Items/ItemDef.h"
#include "GameData/Items/ShopTable.h"

namespace Zelk::GameData::Items {

const ItemPriceParams ItemPriceParams::Default;

const ItemRepairPriceParams ItemRepairPriceParams::Default = {
    .Bands = {{{1, 13, 1}, {14, 28, 15}, {29, 43, 90}, {44, 58, 202}, {59, 73, 352}, {74, 88, 684}, {89, 103, 684},
               {104, 118, 684}, {119, 133, 684}, {134, 148, 684}, {149, 163, 684}, {164, 178, 684}, {179, 193, 684}}},
    .C1 = 4,
    .C2 = 0,
};

namespace {

constexpr const char* Section = "GLB";

// Takes the first three integers in the text, whatever stands between them, and ignores the rest.
// A minus directly before a digit counts as its sign. Fewer than three numbers give a band of
// zeros, and a number beyond 32 bits throws.
ItemRepairPriceParams::Band ParseBand(const std::string& value)
{
    static const Base::Regex integer("-?\\d+");
    const std::vector<Base::Regex::Match> numbers = integer.FindAll(value);
    if (numbers.size() < 3)
        return {};
    const auto number = [&](size_t i) {
        if (const auto parsed = Base::ParseInt(numbers[i].Text))
            return *parsed;
        throw Base::DataFormatError(Base::Format("{0}: 32 bite sığmıyor", numbers[i].Text));
    };
    return {number(0), number(1), number(2)};
}

/// The number that a value begins with; 0 without one.
float LeadingNumber(const Base::ConfigText& values, std::string_view key)
{
    static const Base::Regex number("^[-+]?\\d*\\.?\\d+([eE][-+]?\\d+)?");
    const std::string* value = values.Find(Section, key);
    const auto match = value ? number.Find(*value) : std::nullopt;
    return match ? Base::ParseFloat(match->Text).value_or(0) : 0;
}

}

ItemRepairPriceParams ItemRepairPriceParams::Load(const std::filesystem::path& cfgPath)
{
    return Base::Files::Exists(cfgPath) ? Parse(Base::FromLatin1(Base::Files::Read(cfgPath))) : Default;
}

ItemRepairPriceParams ItemRepairPriceParams::Parse(std::string_view cfgText)
{
    // Starts from zeros and not from Default: a key that the text lacks leaves its band or
    // coefficient at 0. Only a missing file makes Load return Default.
    const Base::ConfigText values(cfgText, {.Comments = ""});    // numbers behind a ";" count, too
    ItemRepairPriceParams params;
    for (size_t i = 0; i < BandCount; i++)
        if (const std::string* value = values.Find(Section, "Item_Repair_Price_P" + Base::ToText(i + 1)))
            params.Bands[i] = ParseBand(*value);
    params.C1 = LeadingNumber(values, "Item_Repair_Price_C1");
    params.C2 = LeadingNumber(values, "Item_Repair_Price_C2");
    return params;
}

int32_t ItemRepairPriceParams::PriceParaFor(int32_t needLevel) const
{
    // The first band that holds the level wins, with both ends included.
    for (const Band& band : Bands)
        if (band.Min <= needLevel && needLevel <= band.Max)
            return band.Para;
    return 0;
}

namespace ItemPricing {

int32_t Calc(const ItemDef& def, int32_t itemCount, ItemValueCalc type, int32_t matchingLevel, const ShopTable* shop,
             const ItemPriceParams* p, int32_t wear, const ItemRepairPriceParams* repair)
{
    const ItemPriceParams& params = p ? *p : ItemPriceParams::Default;
    const float count = float(std::max(1, itemCount));
    const float unit = std::max(0.0f, def.Price);
    const float contain = float(std::max(1, def.ContainNum));
    const bool isSale = type == ItemValueCalc::NpcSell || type == ItemValueCalc::PlayerSell;
    // Gold is sold by its share of a full pack, rounded to the nearest by the added half: a price
    // of 3, 5 pieces and a pack of 2 give 7.5 and so 8. Stars play no part, and unlike the other
    // prices this one may be 0.
    if (isSale && def.TableType() == ItemTableType::Gold)
        return Base::ToInt(unit * count / contain + 0.5f);

    const int32_t stars = std::max(1, matchingLevel);
    const float m = float(stars);
    const bool starsCount = ItemIds::GetPriceEquipType(def.Id) != -1;
    // With the default parameters the factor is 0 * m * m + 1 * m, the number of stars itself,
    // because C3 is negative. A price of 100 at three stars makes a base of 300.
    const float base = unit * (starsCount ? params.C2 * m * m - params.C3 * m : 1);

    float price = 0;
    switch (type) {
    // This is the price of one piece, as neither count nor contain enters. The base of 300 becomes
    // 600 with the default C1 and no shop.
    case ItemValueCalc::NpcSell: price = (shop ? shop->PriceParaFor(def.Id) : 1) * (base * params.C1); break;
    case ItemValueCalc::PlayerSell: price = base * count * contain; break;
    // The price parameters in p don't matter here; repairs have their own in repair.
    case ItemValueCalc::Repair: return Repair(def.NeedLevel, stars, wear, def.WearMax, repair);
    case ItemValueCalc::BuyBack: price = base * count * contain * params.C4; break;
    }
    return std::max(1, Base::ToInt(price));
}

int32_t Repair(int32_t needLevel, int32_t matchingLevel, int32_t wear, int32_t tableWearMax, const ItemRepairPriceParams* p)
{
    const ItemRepairPriceParams& params = p ? *p : ItemRepairPriceParams::Default;
    const float m = float(std::max(1, matchingLevel));
    const float base = (params.C1 * m * m - params.C2 * m) * float(params.PriceParaFor(needLevel));
    // The share of durability that is gone. By default, level 30 at two stars has a base of 4 * 4
    // * 90 = 1440, and 25 left of 100 costs 0.75 of it, 1080. A table maximum of 0 charges the
    // whole base, which also avoids a division by zero.
    const float missing = tableWearMax == 0 ? 1 : 1 - float(std::max(0, wear)) / float(tableWearMax);
    // A level outside the bands or an item in full repair comes to 0 and is raised to 1.
    return std::max(1, Base::ToInt(base * missing));
}

}

}
