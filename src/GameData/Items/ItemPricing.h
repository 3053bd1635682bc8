#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string_view>

namespace Zelk::GameData::Items {

struct ItemDef;
class ShopTable;

enum class ItemValueCalc : int32_t {
    NpcSell,       // what a merchant asks
    PlayerSell,    // what a player gets
    Repair,
    BuyBack,
};

struct ItemPriceParams {
    float C1 = 2;     // of a merchant's price
    float C2 = 0;     // of the stars, squared
    float C3 = -1;    // of the stars, subtracted
    float C4 = 2;     // of the price for buying back

    static const ItemPriceParams Default;
};

struct ItemRepairPriceParams {
    static constexpr size_t BandCount = 13;

    /// The factor for the items of a span of levels.
    struct Band {
        int32_t Min = 0;
        int32_t Max = 0;    // inclusive
        int32_t Para = 0;
    };

    std::array<Band, BandCount> Bands;
    float C1 = 0;    // of the stars, squared
    float C2 = 0;    // of the stars, subtracted

    static const ItemRepairPriceParams Default;

    static ItemRepairPriceParams Load(const std::filesystem::path& cfgPath);    // Default when the file is missing
    static ItemRepairPriceParams Parse(std::string_view cfgText);               // its [GLB] section

    int32_t PriceParaFor(int32_t needLevel) const;    // 0 outside the bands
};

/// What items cost. All arithmetic is in single precision and cut in the end, as on the server.
namespace ItemPricing {

int32_t Calc(const ItemDef& def, int32_t itemCount, ItemValueCalc type, int32_t matchingLevel, const ShopTable* shop = nullptr,
             const ItemPriceParams* p = nullptr, int32_t wear = 0, const ItemRepairPriceParams* repair = nullptr);

/// `wear` is the durability that is left.
int32_t Repair(int32_t needLevel, int32_t matchingLevel, int32_t wear, int32_t tableWearMax,
               const ItemRepairPriceParams* p = nullptr);

}

}
