/*
 * Reckons what the window shows about a flag: its rank, the weight of its attributes, the score a
 * level needs and the cost of a training. LoadCfg gathers the figures from the configuration and a
 * level table, and all functions read them through the cached rules. ShowFlag chains them: weights
 * make the score, the score makes the rank percent, and that lowers the surcharge in CostOf.
 */
#include "UI/Services/ZelkW5WarFlagUi.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

namespace {

struct Rules {
    static constexpr int32_t Steps = 10, MostWeights = 32;
    struct Level {
        int32_t ScoreNeeded = 0, Cost = 0;
    };

    std::vector<float> Weights;              // pairs of effect and weight
    std::vector<int32_t> Grades, Rebates;    // from which rank on so many percent are taken off the surcharge
    std::vector<int32_t> Surcharges;         // pairs: after so many trainings a day, so many percent of the cost
    std::map<int32_t, Level> Levels;

    Level Of(int32_t level) const { return Levels.contains(level) ? Levels.at(level) : Level(); }
};

Rules LoadCfg()
{
    using Game::ZelkFormulaCfg;
    // A missing key becomes a list of zeros of full length, because CostOf reads by fixed index.
    // The weights may stay empty, as Weight checks the size.
    const auto list = [](const Base::ConfigKey& key, int32_t count) {
        return ZelkFormulaCfg::GetIntArray(key, count, 0).value_or(std::vector<int32_t>(size_t(count)));
    };
    Rules rules{
        ZelkFormulaCfg::GetFloatArray("CHAT_ITEM_BACKFLAG_SCORE"_key, 2 * Rules::MostWeights, 0).value_or(std::vector<float>()),
        list("CHAT_ITEM_RANK_GRADE"_key, Rules::Steps),
        list("CHAT_ITEM_RANK_RATE"_key, Rules::Steps),
        list("CHAT_ITEM_COST_LEVEL"_key, 2 * Rules::Steps),
        {}};
    if (const auto table = Game::ZelkClientData::Table("BackFlagLevelTable"))
        for (int32_t row = 0; row < table->RowCount(); row++)
            if (const int32_t level = table->GetInt(row, 0, -1); level >= 0)
                rules.Levels.insert({level, {table->GetInt(row, 1, 0), table->GetInt(row, 3, 0)}});
    return rules;
}

Game::ZelkClientData::Cached<Rules> rules(LoadCfg);

}

float ZelkW5WarFlagUi::Ranking(float cur, float max)
{
    constexpr double exponent = 0.72, aboveFloor = 0.95;
    const double best = max > 0 ? max : MinFlagScore;    // a server may know of no score yet
    const double gained = cur > MinFlagScore ? cur - MinFlagScore : 0;
    // A score of 775 or less gains nothing and gives 0.05. With a max of 775, a score of 1550
    // gains 775 and gives 1; more than that goes above 1, which RankPercent clamps.
    return float(aboveFloor * std::pow(gained, exponent) / std::pow(best, exponent) + 1 - aboveFloor);
}

float ZelkW5WarFlagUi::Weight(int32_t effectId)
{
    const std::vector<float>& weights = rules->Weights;
    for (size_t i = 0; i + 1 < weights.size(); i += 2)
        if (Base::ToInt(weights[i]) == effectId)
            return weights[i + 1];
    return 0;
}

int32_t ZelkW5WarFlagUi::ScoreNeeded(int32_t level) { return rules->Of(level).ScoreNeeded; }

int32_t ZelkW5WarFlagUi::CostOf(int32_t level, float rankPercent, int32_t trainedToday)
{
    const int32_t cost = rules->Of(level).Cost;
    float rebate = 0;
    // No early end: the last grade that is reached decides the rebate.
    for (size_t i = 0; i < Rules::Steps; i++)
        if (rankPercent >= float(rules->Grades[i]))
            rebate = float(rules->Rebates[i]) / 100;
    // The first pair whose count lies below today's trainings decides, so higher counts must stand
    // first to matter. The rebate lowers only the part above 100 percent: a cost of 100, a
    // surcharge entry of 150 and a rebate of 0.5 give 0.5 * 50 + 100 = 125.
    for (size_t i = 0; i < 2 * Rules::Steps; i += 2)
        if (rules->Surcharges[i] < std::max(0, trainedToday))
            return Base::ToInt((1 - rebate) * (float(cost) * (float(rules->Surcharges[i + 1]) - 100) / 100) + float(cost) + 0.5f);
    return cost;
}

float ZelkW5WarFlagUi::RankPercent(float score) const { return std::clamp(Ranking(score, _maxScore) * 100, 10.0f, 100.0f); }

Markup ZelkW5WarFlagUi::RankText(float score) const
{
    return Game::ZelkTexts::Format(ZelkW5Wording::Raw(84373), {std::to_string(Base::ToInt(RankPercent(score))) + "%"});
}

}
