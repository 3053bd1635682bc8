#pragma once

#include <cstdint>

namespace Zelk::GameData::Items {

/// The kind of an item, which its id alone tells.
enum class ItemTableType : int32_t {
    Invalid = -1,
    Group, Equip, Medic, Stuff, Gem, GatherTool, TreasureMap, SoulPearl, Item, Horse,
    Gold, Money, Relive, Ghost, GhostNew, Card, FashionDress, LgcItemPack, Enounce, Skill,
    VipPet, Xingshi, EquipUpdateStone, SoulAnimal, SaMaterial, SkillBook, SummonSkill, SummonForgetSkill, HonorItem, SurBox,
};

/// The file that holds an item's row.
enum class ItemTableFile : int32_t { None, Equip, Item, Medic, Stuff, Gem, Ghost };

/// What the range of an item's id says.
namespace ItemIds {

ItemTableType GetTableType(int32_t id);
ItemTableFile GetTableFile(ItemTableType kind);
int32_t GetPriceEquipType(int32_t id);    // 1 to 12 for equipment whose price follows its stars, otherwise -1
inline bool IsMoney(int32_t id) { return GetTableType(id) == ItemTableType::Money; }

}

}
