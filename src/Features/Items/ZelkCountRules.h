/*
 * Stateless arithmetic that bounds how many of an item fit, can be bought or split off, and what a
 * purchase costs.
 */
#pragma once

#include "Base/Numbers.h"
#include "GameData/Items/ItemDef.h"

#include <algorithm>
#include <vector>

/// How many of an item can be bought, carried or split off.
namespace Zelk::Items::ZelkCountRules {

using GameData::Items::ItemDealFlags;
using GameData::Items::ItemTableType;

constexpr int32_t BuyCap = 1000;
enum class SplitResult { Cancel = 0, TakeAll = 1, Split = 2 };

constexpr bool IsMultiBuy(ItemTableType t) { return t >= ItemTableType::Medic && t <= ItemTableType::Gem; }
constexpr bool IsSpecial(int32_t f) { return (f & ItemDealFlags::NoDrop) && (f & ItemDealFlags::NoTrade); }    // of the quest bag

// A free cell takes a full stack and a started stack what it still lacks: with a fold of 20, 2
// free cells and stacks of 15 and 20 give 40 + 5 + 0 = 45.
inline int32_t RoomInPanel(int32_t freeOpenCells, const std::vector<int32_t>& sameItemCounts, bool canFold, int32_t fold)
{
    const int64_t perCell = canFold ? std::max(1, fold) : 1;
    int64_t room = perCell * std::max(0, freeOpenCells);
    for (const int32_t count : sameItemCounts)
        room += canFold ? std::max<int64_t>(0, perCell - count) : 0;
    return int32_t(std::min<int64_t>(room, INT32_MAX));
}

constexpr int32_t BuyMax(int32_t canPut) { return std::clamp(canPut, 0, BuyCap); }
inline int64_t BuyTotal(int64_t unit, int32_t n, float pkRate, float vip)
{
    // The unit price becomes whole before it is multiplied, so n pieces cost exactly n times one.
    return int64_t(Base::ToInt(float(unit) * vip * pkRate)) * n;
}

constexpr bool CanSplit(bool stackable, bool soulJar, int32_t count) { return stackable && !soulJar && count > 1; }
constexpr SplitResult SplitOutcome(int64_t n, int32_t count)
{
    return n == count ? SplitResult::TakeAll : n < 1 ? SplitResult::Cancel : SplitResult::Split;
}

}
