/*
 * Loads the costs, coefficients and upgrade rows of card sockets and answers questions about them.
 * Load starts from the built-in defaults and overwrites them with what the formula file and the
 * upgrade table provide; the lookups then work on that result. The rules at the end need no loaded
 * data.
 */
#include "Features/Forge/ZelkCardParams.h"

#include "Base/ConfigKey.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Features/Forge/RuleFiles.h"
#include "Features/Items/KeyedRuleRows.h"

#include <cmath>

namespace Zelk::Ztl {

using Base::Format;

// A Money of 1.5 gives 15000 copper.
int64_t ZelkLingShiRow::Cost() const { return Base::ToLong(Money * 10000.0f); }

std::string ZelkLingShiRow::ToString() const
{
    return Format("{0} sv {1}: oran {2:0.##} → {3} / {4}, ücret {5:0.##}×10⁴, soket sv {6}", Id, Level, Rate, Succeed, Lost,
                  Money, EquipLevel);
}

ZelkCardParams::ZelkCardParams()
{
    // Levels 0 to 14 get 1.25, 15 and 16 get 2.5, and 17 to 29 get 3.
    for (size_t level = 0; level < EffectCoefficient.size(); level++)
        EffectCoefficient[level] = level < 15 ? 1.25f : level < 17 ? 2.5f : 3;
}

ZelkCardParams ZelkCardParams::Load(const std::string& clientRoot)
{
    ZelkCardParams p;
    p.Source = RuleFiles::Reading("ruh taşı", [&] {
        RuleFiles files(clientRoot);
        p.CfgLoaded = files.OpenFormulas(false).has_value();
        const auto readList = [&](const Base::ConfigKey& key, auto& list) {    // a short one ends in zeros
            // The list is emptied just when the key exists, so a missing key keeps the defaults,
            // while "1,2" for four holes gives 1, 2, 0, 0.
            if (files.Numbers(key))
                files.Read(key, list = {});
        };
        files.Read("StilettoMax"_key, p.StilettoMax);
        files.Read("StilettoCostItemID"_key, p.StilettoCostItemId);
        files.Read("ClearStilettoCostItemID"_key, p.ClearCostItemId);
        readList("StilettoCostMoney"_key, p.StilettoCostMoney);
        readList("StilettoCostItemNum"_key, p.StilettoCostItemNum);
        readList("ClearStilettoCostItemNum"_key, p.ClearStilettoCostItemNum);
        readList("EffectCoefficient"_key, p.EffectCoefficient);
        files.Read("BlessingNum"_key, p.BlessingNum);
        files.Read("BlessingMoney"_key, p.BlessingMoney);
        files.Read("BlessingProportion"_key, p.BlessingProportion);

        files.EachRow("LingShiUpLevel", [&](const ExcelBinTable& t, int32_t row) {
            const auto whole = [&](int32_t column) { return t.GetInt(row, column, 0); };
            const auto real = [&](int32_t column) { return t.GetFloat(row, column, 0); };
            // A row without a valid id is skipped, and emplace keeps the first of two rows with
            // the same id. The columns follow the field order of ZelkLingShiRow.
            if (const int32_t id = t.GetInt(row, 0, -1); id >= 0)
                p.UpLevel.emplace(id, ZelkLingShiRow{id, whole(1), real(2), real(3), whole(4), whole(5), whole(6), whole(7),
                                                     whole(8), real(9)});
        });
        p.TableLoaded = !p.UpLevel.empty();
        return Format("{0}; LingShiUpLevel {1} satır", p.CfgLoaded ? "cfg" : "cfg yok", p.UpLevel.size());
    });
    return p;
}

int32_t ZelkCardParams::AccountEffect(float value, int32_t itemLevel) const
{
    // Levels beyond the array use its ends: 40 counts as 29. With the defaults, a value of 10 at
    // level 16 gives 25.
    return Base::ToInt(EffectCoefficient[size_t(std::clamp(itemLevel, 0, 29))] * value);
}

int32_t ZelkCardParams::BlessingCost(int32_t left) const
{
    // The price grows as `left` falls: with the defaults 0 costs 10 and -1 costs 10 × 1.5 = 15.
    return Base::ToInt(BlessingMoney * std::pow(double(BlessingProportion), -double(left)));
}

const ZelkLingShiRow* ZelkCardParams::Row(int32_t cardId) const { return Items::RowOf(UpLevel, cardId); }

namespace ZelkCardRules {

int32_t Rank(int32_t star) { return std::clamp(star, 2, 6) - 1; }
// The thousands digit decides: an id ending in 3012 gives 3 - 2 = 1, defence. Digits outside 2 to
// 5 fall to the nearest end.
int32_t Type(int32_t id) { return std::clamp(id % 10000 / 1000 - 2, 0, 3); }

bool CanEmbedByType(int32_t equipType, int32_t cardType)
{
    constexpr int32_t takes[] = {1, 0, 3, 1, 3, 0, 2, 0, 1, 1, 2};    // by equipment type, from 1
    // Each equipment type takes one card type: type 3 reads entry 2 and takes 3, special.
    return equipType >= 1 && size_t(equipType) <= std::size(takes) && takes[equipType - 1] == cardType;
}

const char* TypeText(int32_t type)
{
    constexpr const char* words[] = {"saldırı", "savunma", "yaşam", "özel"};
    // A negative type becomes a huge size_t and so ends at "?" as well.
    return size_t(type) < std::size(words) ? words[type] : "?";
}

}

}
