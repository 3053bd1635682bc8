/*
 * Loads the numbers behind refining and compounding from the client's rule files and computes
 * chances, costs and refined values from them. Load fills one object from a formula file and three
 * tables, and the other methods only read it. The tables are read even when the formulas can't be
 * opened, and the loaded flags tell which parts are there.
 */
#include "Features/Forge/ZelkZtlParams.h"

#include "Base/ConfigKey.h"
#include "Base/Numbers.h"
#include "Features/Forge/RuleFiles.h"
#include "Features/Items/KeyedRuleRows.h"
#include "GameData/Items/ItemIds.h"

#include <cmath>

namespace Zelk::Ztl {

using Base::Format;

namespace {

void ReadFormulas(const RuleFiles& files, ZelkZtlParams& p)
{
    constexpr Base::ConfigKey needs[] = {"Compound_needScore_GrayToWhite"_key,    "Compound_needScore_WhiteToBlue"_key,
                                         "Compound_needScore_BlueToGreen"_key,    "Compound_needScore_GreenToPink"_key,
                                         "Compound_needScore_PinkToRed"_key,      "Compound_needScore_RedToYellow"_key,
                                         "Compound_needScore_YellowToGolden"_key, "Compound_needScore_GoldenToPurple"_key};
    // The first step is stored at index 1, so index 0 keeps its default.
    for (size_t i = 0; i < std::size(needs); i++)
        files.Read(needs[i], p.CompoundNeedScore[i + 1]);
    for (size_t i = 0; i < p.PriceBands; i++) {
        // The key names count from 1, the array from 0. A band with fewer than three numbers is
        // left as it was.
        if (const auto band = files.Numbers("Item_Compound_Price_P"_key.With(i + 1)); band && band->size() >= 3)
            p.CompoundPrice[i] = {Base::ToInt((*band)[0]), Base::ToInt((*band)[1]), Base::ToInt((*band)[2])};
        files.Read("Item_Compound_Price_MatchLevel_Q"_key.With(i + 1), p.CompoundPriceQ[i]);
    }
    files.Read("Compound_Price_c1"_key, p.CompoundPriceC1);
    files.Read("Item_Update_Score_collocate_P"_key, p.UpdateNeedScore);
    files.Read("Item_Update_Score_P"_key, p.UpdateScorePow);
    files.Read("Level_Limit_MaxRefineLevel"_key, p.MaxRefineLevel);
    for (size_t i = 1; i < p.UpdateAttrC.size(); i++)
        files.Read("Item_Update_Attr_C"_key.With(i), p.UpdateAttrC[i]);
    files.Read("ZhuangBeiQiangHuaTiShiDengJi"_key, p.RefineNotice);
    // Says that the file was opened, not that each key was found in it.
    p.CfgLoaded = true;
}

}

ZelkZtlParams ZelkZtlParams::Load(const std::string& clientRoot)
{
    ZelkZtlParams p;
    p.Source = RuleFiles::Reading("ZTL", [&] {
        RuleFiles files(clientRoot);
        const auto formulas = files.OpenFormulas(true);
        if (formulas)
            ReadFormulas(files, p);
        files.EachRow("GemItemUpdate",
                      [&](const ExcelBinTable& t, int32_t row) { p.GemScore[t.GetInt(row, 0, -1)] = t.GetInt(row, 1, 0); });
        p.GemsLoaded = !p.GemScore.empty();
        files.EachRow("ItemUpdatePrizeTable", [&](const ExcelBinTable& t, int32_t row) {
            p.UpdatePrize[{t.GetInt(row, 0, -1), t.GetInt(row, 1, -1)}] = Items::IntCells<PricedLevels>(t, row, 2, 0);
        });
        p.PrizeLoaded = !p.UpdatePrize.empty();
        files.EachRow("SubEffect_001", [&](const ExcelBinTable& t, int32_t row) {
            // The first row of an effect id stays, while in the two tables above a later row
            // replaces an earlier one with the same key.
            p.EffectFormula.emplace(t.GetInt(row, 0, -1), t.GetInt(row, 2, 0));
        });
        return Format("{0}; taş {1}, ücret satırı {2}, ek etki {3}", formulas.value_or("cfg yok"), p.GemScore.size(),
                      p.UpdatePrize.size(), p.EffectFormula.size());
    });
    return p;
}

int32_t ZelkZtlParams::EquipType(int32_t id) { return GameData::Items::ItemIds::GetPriceEquipType(id); }

float ZelkZtlParams::UpdateChance(int32_t score, int32_t level) const
{
    constexpr float hopeless = 0.2f;
    const int32_t need = NeedScoreFor(level);
    // Nothing needed means certain success, and this also keeps the division below from meeting a
    // zero.
    if (need < 1)
        return 1;
    const auto chance = float(std::pow(double(float(score) / float(need)), UpdateScorePow));
    // Chances under 0.2 count as none. With a power of 1, a score of 50 out of 100 gives 0.5 and
    // 10 out of 100 gives 0. There is no upper limit here: 150 out of 100 gives 1.5.
    return chance > 0 && chance < hopeless ? 0 : chance;
}

int32_t ZelkZtlParams::UpdateCost(int32_t needLevel, int32_t id, int32_t level) const
{
    // Levels fall into groups of 30 that change one level early: 28 gives 1, 29 gives 2, 59 gives
    // 3. The wider type keeps the + 1 from overflowing.
    const auto row = UpdatePrize.find({int32_t((int64_t(needLevel) + 1) / 30 + 1), EquipType(id)});
    // A negative level becomes huge as size_t, so it fails the comparison and costs 0 like one
    // beyond the table.
    return row != UpdatePrize.end() && size_t(level) < PricedLevels ? row->second[size_t(level)] : 0;
}

std::optional<int32_t> ZelkZtlParams::CompoundCost(int32_t needLevel, int32_t star) const
{
    const auto above = size_t(std::clamp(star, 1, int32_t(Stars)) - 1);
    // The first band that holds the level counts, both ends included. With a C1 of 0.5, a base of
    // 100 and 3 stars, `above` is 2 and the price is (1 + 1) * 100 = 200 times that star's Q.
    for (size_t i = 0; i < PriceBands; i++)
        if (const PriceBand& band = CompoundPrice[i]; band.Low <= needLevel && needLevel <= band.High) {
            const float forStars = CompoundPriceC1 * float(above);    // rounded before the sum
            return Base::ToInt((forStars + 1) * float(band.Base) * CompoundPriceQ[i][above]);
        }
    return std::nullopt;
}

bool ZelkZtlParams::IsMultiEffect(int32_t effectId) const
{
    const auto kind = EffectFormula.find(effectId);
    return kind != EffectFormula.end() && (kind->second == 0 || kind->second == 1 || kind->second == 4);
}

float ZelkZtlParams::RefineValue(float baseValue, bool multi, int32_t level) const
{
    const auto& c = UpdateAttrC;
    const float sign = baseValue > 0 ? 1 : -1;
    const auto power = [&](size_t i, int32_t exponent) { return std::pow(double(c[i]), exponent); };
    if (multi)
        return std::clamp(float(power(3, level) * (baseValue - 1) + sign * c[4] * float(level)), -1.0f, 1.0f) + 1;

    const size_t pair = level <= 5 ? 1 : level <= 10 ? 5 : level <= 13 ? 7 : level <= 15 ? 9 : 11;    // growth, then step
    // Up to level 13 one factor applies to all levels; beyond it the growth builds on what was
    // reached. Level 16 gives c[11] * c[7]^13 * c[9]^2, while its step is c[12] times the full 16.
    const double growth = level <= 13   ? power(pair, level)
                          : level <= 15 ? power(9, level - 13) * power(7, 13)
                                        : power(11, level - 15) * power(7, 13) * power(9, 2);
    const float steps = sign * c[pair + 1] * float(level);
    // Cuts towards zero, so -12.7 becomes -12.
    return std::trunc(float(baseValue * growth + steps));
}

int32_t ZelkZtlParams::NoticeTextId(int32_t level) const
{
    constexpr size_t ranges = 4, firstText = 10;
    // The list starts with four pairs of lowest and highest level, and their texts start at index
    // 10: the second range is entries 2 and 3, its text entry 11. The first match wins.
    for (size_t i = 0; i < ranges; i++)
        if (RefineNotice[2 * i] <= level && level <= RefineNotice[2 * i + 1])
            return RefineNotice[firstText + i];
    return -1;
}

}
