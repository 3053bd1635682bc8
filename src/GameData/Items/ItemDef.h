/*
 * Models one row of an item table, the columns such a row has and the bits of its deal flags.
 * ItemTables fills these objects through Read, and the pricing and effect code then takes them as
 * plain values. The kind of an item is worked out from Id at each call, so it follows the id and
 * not the file named in Table.
 */
#pragma once

#include "GameData/Items/ItemIds.h"

#include <string>
#include <vector>

namespace Zelk::GameData::Tables {
class ExcelBinTable;
}

namespace Zelk::GameData::Items {

// Names without a number count on from the one before, so a name put into a run shifts the others
// up to the next explicit number. SkillLevel is 44, for instance, and column 45 has no name here.
struct ItemColumns {
    enum : int32_t {
        Id = 1, NameTextId, DescTextId, Level, NeedLevel, NeedStr, NeedWisdom, NeedCon, NeedDex, NeedProfession,
        NeedSex = 12, AttackParam, AttackRange, UseCooldown,
        SuitId = 17, WearMax, ShapeId, PlaceType, DealType,
        CanSmelt = 23, CanForge,
        CanWearDie = 26, CanSplice,
        WearTimeLost = 29, EffectTime, Price, ContainNum, FoldNum, PickUse, TouchPick,
        NotRepair = 42, SkillId, SkillLevel,
        CanInDepot = 46, MustDropWhenDead,
        // A pair takes two columns. Counted from 0, pair n starts at 56 + 2n, so pair 7 fills 70
        // and 71 and the next block can start at 72.
        SubEffect0Id = 56,       // eight pairs
        EffectGroup0Id = 72,     // eight pairs
        PreciousValue = 88,
        IsMatching = 96, LightColorId, InstantImbibeRate,
        Count = 100
    };
};

struct ItemDealFlags {
    // Single bits that add up: 9 means NoNpcSell and NoTrade together.
    enum : int32_t { None = 0, NoNpcSell = 1, NoDrop = 2, NoDestroy = 4, NoTrade = 8, Shortcut = 16 };
};

/// An effect of an item and the level for its formula.
struct ItemSubEffect {
    int32_t Id = 0;    // negative: none
    float LevelOrRate = 0;

    bool operator==(const ItemSubEffect&) const = default;
    std::string ToString() const;
};

/// A row of an item table.
struct ItemDef {
    int32_t Id = 0;
    ItemTableFile Table = ItemTableFile::None;    // where the row stands
    int32_t RowIndex = 0;
    int32_t NameTextId = 0;
    int32_t DescTextId = 0;
    int32_t Level = 0;
    int32_t NeedLevel = 0;    // negative: an upper limit
    int32_t NeedStr = 0;
    int32_t NeedWisdom = 0;
    int32_t NeedCon = 0;
    int32_t NeedDex = 0;
    int32_t NeedProfession = 0;    // a bit for each; 0: any
    int32_t NeedSex = 0;           // -1: any
    int32_t AttackParam = 0;
    int32_t AttackRange = 0;
    int32_t UseCooldown = 0;
    int32_t SuitId = 0;
    int32_t WearMax = 0;    // durability
    int32_t ShapeId = 0;
    int32_t PlaceType = 0;
    int32_t DealFlags = 0;    // ItemDealFlags
    bool NoDecompose = false;
    int32_t CanForge = 0;
    bool CanWearDie = false;
    bool Stackable = false;
    int32_t WearTimeLost = 0;
    float EffectTime = 0;
    float Price = 0;
    // ItemPricing::Calc takes anything below 1 as 1, multiplies sales and buying back by it, but
    // divides by it for gold.
    int32_t ContainNum = 0;
    int32_t FoldNum = 0;    // pieces in a stack
    bool PickUse = false;
    bool TouchPick = false;
    bool NotRepair = false;
    int32_t SkillId = 0;
    int32_t SkillLevel = 0;
    bool CanInDepot = false;
    bool MustDropWhenDead = false;
    // ItemEffects::BaseEffects reports positions in this list as ItemEffect::Index.
    std::vector<ItemSubEffect> SubEffects;        // only those that are there
    std::vector<ItemSubEffect> AdEffectGroups;    // all eight places
    int32_t PreciousValue = 0;
    int32_t IsMatching = 0;
    int32_t InstantImbibeRate = 0;

    ItemTableType TableType() const { return ItemIds::GetTableType(Id); }
    bool IsMoney() const { return TableType() == ItemTableType::Money; }
    int32_t MoneyAmount() const;
    int32_t MaxStack() const;

    static ItemDef Read(const Tables::ExcelBinTable& t, int32_t row, ItemTableFile table);
    std::string ToString() const;
};

}
