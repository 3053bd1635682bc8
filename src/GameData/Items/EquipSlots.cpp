/*
 * Works out from an item's id what type of equipment it is and where it is worn, and checks
 * whether a wearer meets its requirements. GetDressPos goes by the item's table, and for equipment
 * GetEquipType gives the type and PosOfType the position. CanEquipAt builds on that and adds
 * fashion and the second finger.
 */
#include "GameData/Items/EquipSlots.h"

#include "GameData/Items/ItemDef.h"
#include "GameData/Items/ItemRanges.h"

namespace Zelk::GameData::Items::EquipSlots {

namespace {

constexpr int32_t IdsOfAType = 10000;

constexpr bool In(int32_t value, int32_t first, int32_t last) { return value >= first && value <= last; }

DressPos PosOfType(int32_t equipType)
{
    switch (equipType) {
    case BowArrow:
    case CrossbowArrow:
    case SmallShield:
    case BigShield:
    case Assistant: return DressPos::LeftHand;
    case Armor: return DressPos::Body;
    case Armet: return DressPos::Head;
    case Baldric: return DressPos::Neck;
    case Ring: return DressPos::LeftFinger;
    case Shoes: return DressPos::Foot;
    case Cuff: return DressPos::Wrist;
    case BackFlag:
    case Medal: return DressPos::BackFlag;
    case Bangle: return DressPos::Bangle;
    case Sash: return DressPos::Sash;
    case Shoulder: return DressPos::Shoulder;
    case Headdress: return DressPos::Headdress;
    case Pinion: return DressPos::Pinion;
    case Pickaxe: return DressPos::RightHand;
    default:    // weapons
        // The range 4 to 27 also spans the shields 6 and 7 and Assistant 24, which go to the left
        // hand only because they have cases of their own.
        return In(equipType, 4, 27) || In(equipType, 34, 40) ? DressPos::RightHand : DressPos::None;
    }
}

bool LevelFits(const ItemDef& d, int32_t level)
{
    // The limit itself is excluded: -30 admits level 29 but not 30. Widening comes before the
    // negation because the lowest int32_t has no positive counterpart.
    if (d.NeedLevel < 0)    // an upper limit
        return level < -int64_t(d.NeedLevel);
    return level >= d.NeedLevel || d.NeedLevel == 0;
}

bool ProfessionFits(const ItemDef& d, int32_t profession)
{
    // A bit mask with bit n for profession n, where 0 admits everyone: 6 admits professions 1 and
    // 2. The range check keeps the shift valid.
    return d.NeedProfession == 0 || (In(profession, 0, 30) && (d.NeedProfession >> profession & 1));
}

}

int32_t GetEquipType(int32_t id)
{
    if (ItemRanges::Stuff.Has(id))
        return Invalid;
    // Ids come in blocks of 10000: 280017 gives 28, Armor. Blocks numbered unlike their type are
    // translated below, and the others pass through even when the enum has no name for them.
    const int32_t type = id / IdsOfAType;
    switch (type) {
    case 58: return id < ItemRanges::Card.First ? Pickaxe : Invalid;
    // Ids of this block outside the medal range keep 66, for which PosOfType has no position.
    case 66: return ItemRanges::Medal.Has(id) ? int32_t(Medal) : type;
    case 67: return Bangle;
    case 68: return Shoulder;
    case 69: return Sash;
    case 70: return Headdress;
    case 71: return Pinion;
    case 72: return BackFlag;
    case 83:
    case 84: return SoulAnimal;
    default: return type;
    }
}

bool IsTwoHandedType(int32_t equipType)
{
    return In(equipType, 21, 23) || In(equipType, 25, 27) || In(equipType, 34, 40) || equipType == Pickaxe;
}

DressPos GetDressPos(int32_t id)
{
    switch (ItemIds::GetTableType(id)) {
    case ItemTableType::Equip: return PosOfType(GetEquipType(id));
    case ItemTableType::Horse: return ItemRanges::Ride.Has(id) ? DressPos::Horse : DressPos::None;
    case ItemTableType::FashionDress: return IsFollowPetItem(id) ? DressPos::FashionPet : DressPos::None;
    default: return DressPos::None;
    }
}

bool IsFollowPetItem(int32_t id) { return ItemRanges::FollowPet.Has(id); }

int32_t FashionDressPos(int32_t id)
{
    if (ItemRanges::FashionHead.Has(id))
        return int32_t(DressPos::FashionHead);
    if (ItemRanges::FashionBody.Has(id))
        return int32_t(DressPos::FashionBody);
    return -1;
}

bool CanEquipAt(int32_t id, int32_t pos)
{
    const DressPos home = GetDressPos(id);
    if (home == DressPos::LeftFinger)    // a ring fits either finger
        return pos == int32_t(DressPos::LeftFinger) || pos == int32_t(DressPos::RightFinger);
    // GetDressPos gives no position for fashion clothes, so they are matched here. Without the
    // test for 0 or more, a pos of -1 would match the -1 of an item that is no fashion.
    if (home == DressPos::None)
        return FashionDressPos(id) >= 0 && pos == FashionDressPos(id);
    return pos == int32_t(home);
}

int32_t CheckRequirements(const ItemDef& d, int32_t level, int32_t profession, int32_t sex, int32_t str, int32_t wisdom,
                          int32_t con, int32_t dex)
{
    if (!LevelFits(d, level))
        return -3;
    if (!ProfessionFits(d, profession))
        return -8;
    // A NeedSex of -1 admits everyone. For the attributes below, a value equal to the need is
    // enough.
    if (d.NeedSex != -1 && sex != d.NeedSex)
        return -7;
    if (str < d.NeedStr)
        return -4;
    if (wisdom < d.NeedWisdom)
        return -5;
    if (con < d.NeedCon)
        return -6;
    if (dex < d.NeedDex)
        return -9;
    return 0;
}

}
