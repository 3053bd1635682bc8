#pragma once

#include <cstdint>

namespace Zelk::GameData::Items {

struct ItemDef;

/// Where a worn item sits.
enum class DressPos : int32_t {
    None = -1,
    Head, Neck, Body, Wrist, LeftHand, RightHand, LeftFinger, RightFinger, Foot, Horse, BackFlag,
    Bangle, Sash, Shoulder, Pinion, Headdress, FashionHead, FashionBody, FashionPet, FashionExtra, LeftHandBack, RightHandBack,
};

/// Who may wear what, and where.
namespace EquipSlots {

constexpr int32_t Count = 22;    // of dress positions

/// The equipment types that have a name of their own.
enum EquipType : int32_t {
    Invalid = 0, BowArrow = 2, CrossbowArrow = 3, SmallShield = 6, BigShield = 7, Assistant = 24,
    Armor = 28, Armet = 29, Baldric = 30, Ring = 31, Shoes = 32, Cuff = 33,
    BackFlag = 41, Pickaxe = 42, Medal = 43, Bangle = 44, Sash = 45, Shoulder = 46, Headdress = 47, Pinion = 48, SoulAnimal = 52,
};

int32_t GetEquipType(int32_t id);
bool IsTwoHandedType(int32_t equipType);
inline bool IsTwoHanded(int32_t id) { return IsTwoHandedType(GetEquipType(id)); }

DressPos GetDressPos(int32_t id);
bool IsFollowPetItem(int32_t id);
int32_t FashionDressPos(int32_t id);    // -1 for what is no fashion
bool CanEquipAt(int32_t id, int32_t pos);

/// 0 when the wearer may wear it, otherwise the code of the first requirement that isn't met: -3 level, -8 profession,
/// -7 sex, -4 strength, -5 wisdom, -6 constitution, -9 dexterity.
int32_t CheckRequirements(const ItemDef& d, int32_t level, int32_t profession, int32_t sex, int32_t str, int32_t wisdom,
                          int32_t con, int32_t dex);

}

}
