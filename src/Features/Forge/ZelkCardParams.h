#pragma once

#include "GameData/Items/ItemRanges.h"

#include <array>
#include <cstdint>
#include <string>
#include <unordered_map>

namespace Zelk::Ztl {

/// What becomes of a card (soul stone) when it is upgraded.
struct ZelkLingShiRow {
    int32_t Id = 0, Level = 0;
    float Rate = 0;                   // 0 to 1
    float Money = 0;                  // in gold
    int32_t Succeed = 0, Lost = 0;    // the card after a success and after a failure; below 1: none
    int32_t EquipLevel = 0;           // the least need level of what may carry it
    int32_t Valuation = 0, Backtrack = 0;
    float BlessRate = 0;

    int64_t Cost() const;    // in copper
    std::string ToString() const;
};

/// The numbers of card sockets. What the client's data lacks keeps its default.
struct ZelkCardParams {
    using ByHole = std::array<int32_t, 4>;

    ZelkCardParams();
    static ZelkCardParams Load(const std::string& clientRoot);    // never throws

    int32_t StilettoMax = 4, StilettoCostItemId = 586300, ClearCostItemId = 586000;
    ByHole StilettoCostMoney = {}, StilettoCostItemNum = {1, 2, 8, 16}, ClearStilettoCostItemNum = {1, 1, 1, 1};
    std::array<float, 30> EffectCoefficient;    // by the equipment's item level
    int32_t BlessingNum = 5, BlessingMoney = 10;
    float BlessingProportion = 1.5f;
    std::unordered_map<int32_t, ZelkLingShiRow> UpLevel;
    bool CfgLoaded = false, TableLoaded = false;
    std::string Source = "varsayılan";

    int32_t CostGold(int32_t hole) const { return Of(StilettoCostMoney, hole); }
    int32_t StilettoItemNum(int32_t hole) const { return Of(StilettoCostItemNum, hole); }
    int32_t ClearItemNum(int32_t hole) const { return Of(ClearStilettoCostItemNum, hole); }
    int32_t AccountEffect(float value, int32_t itemLevel) const;
    int32_t BlessingCost(int32_t left) const;           // once none is free: 0, -1, …
    const ZelkLingShiRow* Row(int32_t cardId) const;    // null: none

private:
    static int32_t Of(const ByHole& values, int32_t hole) { return hole >= 1 && hole <= 4 ? values[size_t(hole - 1)] : 0; }
};

/// What follows from ids alone.
namespace ZelkCardRules {

constexpr bool IsCard(int32_t id) { return GameData::Items::ItemRanges::Card.Has(id); }
int32_t Rank(int32_t star);    // the holes that equipment needs for a card of this colour
int32_t Type(int32_t id);      // attack, defence, life, special
bool CanEmbedByType(int32_t equipType, int32_t cardType);
constexpr int32_t ItemLevel(int32_t needLevel) { return needLevel / 10; }
const char* TypeText(int32_t type);

}

}
