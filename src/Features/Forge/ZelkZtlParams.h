#pragma once

#include "Protocol/Game/Items/ItemWholeInfo.h"

#include <map>

namespace Zelk::Ztl {

using Protocol::Game::FilledWith;

/// The numbers of refining and compounding. What the client's data lacks keeps its default.
struct ZelkZtlParams {
    static constexpr size_t PriceBands = 13, Stars = 8, PricedLevels = 30;
    static constexpr int32_t WarFlagType = 12;

    struct PriceBand {
        int32_t Low = 0, High = 0, Base = 0;    // need levels, and their price
    };

    std::array<int32_t, 9> CompoundNeedScore = {0, 3, 9, 27, 81, 162, 324, 648, 1296};    // by the colour to reach
    std::array<PriceBand, PriceBands> CompoundPrice = {};
    float CompoundPriceC1 = 0;
    std::array<std::array<float, Stars>, PriceBands> CompoundPriceQ =
        FilledWith<std::array<float, Stars>, PriceBands>(FilledWith<float, Stars>(1));
    std::array<int32_t, 32> UpdateNeedScore = FilledWith<int32_t, 32>(3);    // by refine level
    int32_t UpdateScorePow = 7;
    int32_t MaxRefineLevel = 16;
    std::array<float, 13> UpdateAttrC = {0, 0.08f, 1, 1.08f, 0.001f, 0.08f, 1, 0.08f, 1, 0.08f, 1, 0.08f, 1};    // from 1
    std::array<int32_t, 15> RefineNotice = FilledWith<int32_t, 15>(1);
    std::map<int32_t, int32_t> GemScore;
    std::map<std::pair<int32_t, int32_t>, std::array<int32_t, PricedLevels>> UpdatePrize;    // by band and equipment type
    std::map<int32_t, int32_t> EffectFormula;
    std::string Source = "varsayılan";
    bool CfgLoaded = false, GemsLoaded = false, PrizeLoaded = false;

    static ZelkZtlParams Load(const std::string& clientRoot);    // never throws
    static int32_t EquipType(int32_t id);                        // 1 to 12; -1: no equipment

    bool IsRefineGem(int32_t id) const { return GemScore.contains(id); }
    int32_t GemScoreOf(int32_t id) const { return IsRefineGem(id) ? GemScore.at(id) : 0; }
    int32_t NeedScoreFor(int32_t level) const { return UpdateNeedScore[size_t(std::clamp(level, 0, 31))]; }
    float UpdateChance(int32_t score, int32_t level) const;    // may exceed 1
    int32_t UpdateCost(int32_t needLevel, int32_t id, int32_t level) const;

    int32_t CompoundScoreFor(int32_t color) const { return color >= 1 && color <= 8 ? CompoundNeedScore[size_t(color)] : 0; }
    std::optional<int32_t> CompoundCost(int32_t needLevel, int32_t star) const;    // none: no band fits

    bool IsMultiEffect(int32_t effectId) const;
    float RefineValue(float baseValue, bool multi, int32_t level) const;
    int32_t NoticeTextId(int32_t level) const;    // -1: none
};

}
