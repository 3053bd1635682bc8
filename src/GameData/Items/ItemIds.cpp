/*
 * Classifies items by number alone: an id leads to a kind, and a kind to the table file that holds
 * its row. Equipment also gets a price type by its id. Both id look-ups walk a constant list of
 * ranges through ValueOf and fall back to a given value when no range fits.
 */
#include "GameData/Items/ItemIds.h"

#include <climits>

namespace Zelk::GameData::Items::ItemIds {

namespace {

template <typename T>
struct Range {
    int32_t First, Last;
    T Value;
};

/// The first range that holds the id decides.
template <typename T, size_t N>
T ValueOf(int32_t id, const Range<T> (&ranges)[N], T otherwise)
{
    // Both ends belong to a range. Ranges may overlap, so their order in the array is part of the
    // result.
    for (const Range<T>& range : ranges)
        if (id >= range.First && id <= range.Last)
            return range.Value;
    return otherwise;
}

using enum ItemTableType;

// Narrow ranges have to stand before the wide ones around them. 440550 is a GatherTool only
// because that entry precedes the Item range from 440000, while 440700 falls through to Item. The
// SkillBook entry overlaps many kinds and must stay behind them, or it would swallow ids such as
// 600000.
constexpr Range<ItemTableType> Types[] = {
    {INT_MIN, 0, Invalid},
    {1, 9999, Group},
    {10000, 409999, Equip},
    {410000, 419999, Medic},
    {420000, 429999, Stuff},
    {430000, 439999, Gem},
    {440500, 440600, GatherTool},
    {441000, 441999, TreasureMap},
    {449000, 449999, SoulPearl},
    {440000, 449999, Item},
    {450000, 459999, Horse},
    {460000, 469999, Gold},
    {470000, 479999, Money},
    {480000, 489999, Relive},
    {490000, 499999, Item},
    {500000, 569999, Horse},
    {570000, 574999, Ghost},
    {575000, 579999, GhostNew},
    {580000, 581999, Equip},
    {582000, 585999, Card},
    {586000, 586299, Item},
    {590000, 619999, Item},
    {620000, 649999, FashionDress},
    {650000, 659899, LgcItemPack},
    {659900, 659998, Item},
    {660000, 660099, Enounce},
    {660100, 660299, Item},
    {660400, 660499, Equip},
    {660600, 660699, VipPet},
    {670000, 729999, Equip},
    {800000, 819999, Xingshi},
    {820000, 829999, EquipUpdateStone},
    {830000, 849999, SoulAnimal},
    {850000, 859999, SaMaterial},
    {1000000, 1099999, Skill},
    {586300, 1104999, SkillBook},    // every gap above
    {1105000, 1109999, SummonSkill},
    {1110000, 1119999, SummonForgetSkill},
    {1120000, 1129999, HonorItem},
    {1130000, 1139999, SurBox},
    {6570000, 7199998, Equip},
};

// These ranges don't overlap, so their order is free. Equipment outside them, such as 130000 to
// 139999, gets -1 and is priced without its stars.
constexpr Range<int32_t> PriceTypes[] = {
    {280000, 289999, 1}, {340000, 409999, 2}, {140000, 279999, 2}, {40000, 59999, 2},    {80000, 129999, 2},
    {320000, 329999, 3}, {290000, 299999, 4}, {330000, 339999, 5}, {60000, 79999, 6},    {300000, 309999, 7},
    {310000, 319999, 8}, {690000, 699999, 9}, {680000, 689999, 10}, {670000, 679999, 11}, {720000, 729999, 12},
};

}

ItemTableType GetTableType(int32_t id)
{
    return ValueOf(id, Types, Invalid);
}

ItemTableFile GetTableFile(ItemTableType kind)
{
    switch (kind) {
    case Invalid:
    case Group:
    case Skill: return ItemTableFile::None;
    case Equip:
    case Horse:
    case Card:
    case FashionDress:
    case Xingshi:
    case EquipUpdateStone:
    case SoulAnimal: return ItemTableFile::Equip;
    case Medic: return ItemTableFile::Medic;
    case Stuff: return ItemTableFile::Stuff;
    case Gem: return ItemTableFile::Gem;
    case Ghost:
    case GhostNew: return ItemTableFile::Ghost;
    // Relies on the order of the enum: a kind added between Group and SurBox lands in the Item
    // file unless it has a case above, and one added behind SurBox gets no file.
    default: return kind > Group && kind <= SurBox ? ItemTableFile::Item : ItemTableFile::None;
    }
}

int32_t GetPriceEquipType(int32_t id)
{
    return ValueOf(id, PriceTypes, -1);
}

}
