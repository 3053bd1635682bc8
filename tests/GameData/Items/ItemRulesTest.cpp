/*
 * Tests the rules that need no table files: which kind, file, price class and equipment slot an
 * item id means, who may wear an item, how it stacks and how move speed grows. The id alone drives
 * most of these answers, through number ranges, so the cases sit close to the edges of the ranges.
 * Requirement checks, stack sizes and money amounts work on an ItemDef that is filled in by hand.
 */
#include "GameData/Items/EquipSlots.h"
#include "GameData/Items/ItemDef.h"
#include "GameData/Items/MoveSpeedFormula.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace GameData::Items;

TEST(ItemIds, TheIdTellsTheKind)
{
    using enum ItemTableType;
    // Ranges have gaps and repeats, so a kind can't be undone into one range: Equip appears at
    // 10000 to 409999 and again at 580000, 660450, 670000 and 6570000. Neighbours such as 440600
    // and 440601, or 586299 and 586300, fix the last id of one kind and the first of the next.
    const std::pair<int32_t, ItemTableType> cases[] = {
        {INT32_MIN, Invalid}, {0, Invalid}, {1, Group}, {9999, Group}, {10000, Equip}, {409999, Equip}, {410000, Medic},
        {420000, Stuff}, {439999, Gem}, {440000, Item}, {440499, Item}, {440500, GatherTool}, {440600, GatherTool}, {440601, Item},
        {441000, TreasureMap}, {442000, Item}, {448999, Item}, {449500, SoulPearl}, {450000, Horse}, {460000, Gold},
        {470000, Money}, {480000, Relive}, {490000, Item}, {500000, Horse}, {570000, Ghost}, {575000, GhostNew}, {580000, Equip},
        {582000, Card}, {586000, Item}, {586299, Item}, {586300, SkillBook}, {590000, Item}, {620000, FashionDress},
        {650000, LgcItemPack}, {659899, LgcItemPack}, {659900, Item}, {659998, Item}, {659999, SkillBook}, {660000, Enounce},
        {660100, Item}, {660299, Item}, {660300, SkillBook}, {660450, Equip}, {660500, SkillBook}, {660600, VipPet},
        {660700, SkillBook}, {670000, Equip}, {729999, Equip}, {730000, SkillBook}, {800000, Xingshi}, {820000, EquipUpdateStone},
        {830000, SoulAnimal}, {850000, SaMaterial}, {860000, SkillBook}, {1000000, Skill}, {1100000, SkillBook},
        {1104999, SkillBook}, {1105000, SummonSkill}, {1110000, SummonForgetSkill}, {1120000, HonorItem}, {1139999, SurBox},
        {1140000, Invalid}, {6569999, Invalid}, {6570000, Equip}, {7199998, Equip}, {7199999, Invalid},
    };
    for (const auto& [id, kind] : cases)
        EXPECT_EQ(ItemIds::GetTableType(id), kind) << id;
}

TEST(ItemIds, TheKindTellsTheFile)
{
    std::string files;
    // One digit is added per kind, starting at -2, so a digit's place tells its kind. The loop
    // runs past both ends on purpose, to show that unknown kinds give 0.
    for (int32_t kind = -2; kind <= 30; kind++)
        files += Base::ToText(int32_t(ItemIds::GetTableFile(ItemTableType(kind))));
    // The pieces join into one string of 33 digits: -2 to 0, 1 to 12, 13 to 20, 21 to 29, and 30.
    // Kind 19 gives 0 too, although it lies in the middle.
    EXPECT_EQ(files, "000" "134522221222" "66112202" "111222222" "0") << "kinds -2 to 30";
}

TEST(ItemIds, PricedEquipment)
{
    // The price type is a numbering of its own and several ranges may share one: 40000, 140000 and
    // 340000 are all 2. Equipment ids can lack one, as 130000 does, and then give -1.
    const std::pair<int32_t, int32_t> cases[] = {
        {285000, 1}, {340000, 2}, {140000, 2}, {40000, 2}, {129999, 2}, {320000, 3}, {290000, 4}, {330000, 5}, {79999, 6},
        {300000, 7}, {310000, 8}, {690000, 9}, {680000, 10}, {670000, 11}, {720000, 12}, {10000, -1}, {130000, -1}, {700000, -1}, {-5, -1},
    };
    for (const auto& [id, type] : cases)
        EXPECT_EQ(ItemIds::GetPriceEquipType(id), type) << id;
}

TEST(EquipSlots, TypesAndPositions)
{
    // The type is often the id divided by 10000, so 25000 gives 2, but some ranges are mapped
    // elsewhere, such as 581999 to 42 and 670000 to 44. The position doesn't follow from the type
    // alone: 455000 and 690000 both have type 45 but go to 9 and 12. A type may also have no
    // position, as 62 has.
    const struct { int32_t id, type, pos; } cases[] = {
        {0, 0, -1}, {-1, 0, -1}, {25000, 2, 4}, {60000, 6, 4}, {40000, 4, 5}, {80000, 8, 5}, {240000, 24, 4}, {270000, 27, 5},
        {280000, 28, 2}, {290000, 29, 0}, {300000, 30, 1}, {310000, 31, 6}, {320000, 32, 8}, {330000, 33, 3}, {340000, 34, 5},
        {400000, 40, 5}, {425000, 0, -1}, {581999, 42, 5}, {582000, 0, -1}, {660400, 43, 10}, {660500, 66, -1},
        {670000, 44, 11}, {680000, 46, 13}, {690000, 45, 12}, {700000, 47, 15}, {710000, 48, 14}, {720000, 41, 10},
        {830000, 52, -1}, {840000, 52, -1}, {455000, 45, 9}, {520000, 52, -1}, {649500, 64, 18}, {625000, 62, -1},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(EquipSlots::GetEquipType(c.id), c.type) << c.id;
        EXPECT_EQ(int32_t(EquipSlots::GetDressPos(c.id)), c.pos) << c.id;
    }
}

TEST(EquipSlots, TwoHands)
{
    std::string types;
    for (int32_t type = 0; type < 60; type++)
        if (EquipSlots::IsTwoHandedType(type))
            types += Base::ToText(type) + " ";
    EXPECT_EQ(types, "21 22 23 25 26 27 34 35 36 37 38 39 40 42 ");
}

TEST(EquipSlots, WhereAnItemMayBeWorn)
{
    // More is allowed here than GetDressPos tells: it gives 6 for ring 310000, which may also go
    // to 7, and -1 for 625000, which may go to 16. Position -1 itself is refused.
    const struct { int32_t id, pos; bool may; } cases[] = {
        {310000, 6, true}, {310000, 7, true}, {310000, 5, false},                                // a ring
        {625000, 16, true}, {625000, 17, false}, {635000, 17, true}, {645000, -1, false},        // fashion
        {280000, 2, true}, {280000, 3, false}, {411000, -1, false}, {411000, 0, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(EquipSlots::CanEquipAt(c.id, c.pos), c.may) << c.id << " at " << c.pos;
}

TEST(EquipSlots, TheFirstFailedRequirementIsTold)
{
    const auto item = [](auto change) {
        ItemDef d;
        // -1 asks for no particular sex, so a case depends on sex only if it sets NeedSex itself.
        d.NeedSex = -1;
        change(d);
        return d;
    };
    const auto needs = item([](ItemDef& d) { d.NeedStr = d.NeedWisdom = d.NeedCon = d.NeedDex = 5; });
    // A negative level is an upper bound: -30 admits 29 and refuses 30. NeedProfession is a bit
    // mask, so 1 << 9 admits profession 9 and not 8, and 0 admits everyone. A mask of -1 still
    // refuses profession 31, though that bit is set. The last five cases raise one attribute at a
    // time, which shows that strength, wisdom, con and dex are checked in this order.
    const struct { ItemDef d; int32_t level, profession, sex, str, wisdom, con, dex, code; } cases[] = {
        {item([](ItemDef& d) { d.NeedLevel = 30; }), 29, 0, 0, 0, 0, 0, 0, -3},
        {item([](ItemDef& d) { d.NeedLevel = 30; }), 30, 0, 0, 0, 0, 0, 0, 0},
        {item([](ItemDef& d) { d.NeedLevel = -30; }), 29, 0, 0, 0, 0, 0, 0, 0},
        {item([](ItemDef& d) { d.NeedLevel = -30; }), 30, 0, 0, 0, 0, 0, 0, -3},
        {item([](ItemDef&) {}), -1, 31, 0, 0, 0, 0, 0, 0},
        {item([](ItemDef& d) { d.NeedProfession = -1; }), 1, 31, 0, 0, 0, 0, 0, -8},
        {item([](ItemDef& d) { d.NeedProfession = 1 << 9; }), 1, 9, 0, 0, 0, 0, 0, 0},
        {item([](ItemDef& d) { d.NeedProfession = 1 << 9; }), 1, 8, 0, 0, 0, 0, 0, -8},
        {item([](ItemDef& d) { d.NeedSex = 1; }), 1, 0, 0, 0, 0, 0, 0, -7},
        {needs, 1, 0, 0, 4, 4, 4, 4, -4},
        {needs, 1, 0, 0, 5, 4, 4, 4, -5},
        {needs, 1, 0, 0, 5, 5, 4, 4, -6},
        {needs, 1, 0, 0, 5, 5, 5, 4, -9},
        {needs, 1, 0, 0, 5, 5, 5, 5, 0},
    };
    for (size_t i = 0; i < std::size(cases); i++) {
        const auto& c = cases[i];
        EXPECT_EQ(EquipSlots::CheckRequirements(c.d, c.level, c.profession, c.sex, c.str, c.wisdom, c.con, c.dex), c.code)
            << "case " << i;
    }
}

TEST(ItemDef, StacksAndMoney)
{
    ItemDef potion;
    potion.Stackable = true;
    potion.FoldNum = 99;
    EXPECT_EQ(potion.MaxStack(), 99);
    // An item whose wear time runs down can't share a stack, whatever FoldNum says.
    potion.WearTimeLost = 1;
    EXPECT_EQ(potion.MaxStack(), 1);

    // Halves round up, negative prices become 0, and a float too large for int32_t is capped
    // before it is converted.
    const std::pair<float, int32_t> prices[] = {{2.5f, 3}, {2.4f, 2}, {-7, 0}, {1e20f, INT32_MAX}};
    for (const auto& [price, amount] : prices) {
        ItemDef coins;
        coins.Price = price;
        EXPECT_EQ(coins.MoneyAmount(), amount) << price;
    }
}

TEST(MoveSpeedFormula, GrowsWithTheLevel)
{
    // Each level adds 0.51, so level 11 gives 5.61. Growth stops at level 30 with 15.3, and levels
    // below 0 count as 0.
    const std::pair<int32_t, float> cases[] = {{-5, 0}, {0, 0}, {4, 2.04f}, {11, 5.61f}, {30, 15.3f}, {99, 15.3f}};
    for (const auto& [level, speed] : cases)
        EXPECT_FLOAT_EQ(MoveSpeedFormula::Speed(level), speed) << level;
    EXPECT_FLOAT_EQ(MoveSpeedFormula::PropSpeed(0), 0.51f);
}
