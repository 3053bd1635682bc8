/*
 * Turns a row of an item table into an ItemDef and derives amounts and texts from its fields. Read
 * lets the column list fill the fields that match a cell, then adds what needs more work: the
 * table's kind, whether the item stacks, and two lists of effects.
 */
#include "GameData/Items/ItemDef.h"

#include "Base/Numbers.h"
#include "GameData/Tables/RowColumns.h"

namespace Zelk::GameData::Items {

using Tables::ExcelBinTable;

namespace {

using Tables::Cell;

constexpr int32_t EffectPairs = 8;
// ToString indexes this by the value of ItemTableFile, so the order must follow that enum and a
// new value needs a name here.
constexpr const char* FileNames[] = {"None", "Equip", "Item", "Medic", "Stuff", "Gem", "Ghost"};

using Row = ItemDef;
using At = ItemColumns;
using Columns = Tables::RowColumns<
    Row, Cell<&Row::Id, At::Id>, Cell<&Row::NameTextId, At::NameTextId>, Cell<&Row::DescTextId, At::DescTextId>,
    Cell<&Row::Level, At::Level>, Cell<&Row::NeedLevel, At::NeedLevel>, Cell<&Row::NeedStr, At::NeedStr>,
    Cell<&Row::NeedWisdom, At::NeedWisdom>, Cell<&Row::NeedCon, At::NeedCon>, Cell<&Row::NeedDex, At::NeedDex>,
    Cell<&Row::NeedProfession, At::NeedProfession>, Cell<&Row::NeedSex, At::NeedSex, -1>,
    Cell<&Row::AttackParam, At::AttackParam, -1>, Cell<&Row::AttackRange, At::AttackRange, -1>,
    Cell<&Row::UseCooldown, At::UseCooldown, -1>, Cell<&Row::SuitId, At::SuitId, -1>, Cell<&Row::WearMax, At::WearMax, 1>,
    Cell<&Row::ShapeId, At::ShapeId, -1>, Cell<&Row::PlaceType, At::PlaceType>, Cell<&Row::DealFlags, At::DealType>,
    Cell<&Row::NoDecompose, At::CanSmelt>, Cell<&Row::CanForge, At::CanForge>, Cell<&Row::CanWearDie, At::CanWearDie>,
    Cell<&Row::WearTimeLost, At::WearTimeLost>, Cell<&Row::EffectTime, At::EffectTime>, Cell<&Row::Price, At::Price, 1.0f>,
    Cell<&Row::ContainNum, At::ContainNum, 1>, Cell<&Row::FoldNum, At::FoldNum>, Cell<&Row::PickUse, At::PickUse>,
    Cell<&Row::TouchPick, At::TouchPick>, Cell<&Row::NotRepair, At::NotRepair>, Cell<&Row::SkillId, At::SkillId, -1>,
    Cell<&Row::SkillLevel, At::SkillLevel, -1>, Cell<&Row::CanInDepot, At::CanInDepot>,
    Cell<&Row::MustDropWhenDead, At::MustDropWhenDead>, Cell<&Row::PreciousValue, At::PreciousValue>,
    Cell<&Row::IsMatching, At::IsMatching, -1>, Cell<&Row::InstantImbibeRate, At::InstantImbibeRate>>;

// Reads eight pairs of id and value lying side by side, the last one starting at firstColumn + 14.
// Unused pairs are returned too, so an index in the result is the number of the pair.
std::vector<ItemSubEffect> ReadEffects(const ExcelBinTable& t, int32_t row, int32_t firstColumn)
{
    std::vector<ItemSubEffect> effects;
    for (int32_t column = firstColumn; column < firstColumn + 2 * EffectPairs; column += 2)
        effects.push_back({t.GetInt(row, column, -1), float(t.GetInt(row, column + 1, 0))});
    return effects;
}

}

std::string ItemSubEffect::ToString() const { return Base::Format("{0}/{1}", Id, LevelOrRate); }

// A price below zero counts as 0. The half is added before the conversion, so 12.6 goes in as
// 13.1.
int32_t ItemDef::MoneyAmount() const { return Base::ToInt(std::max(Price, 0.0f) + 0.5f); }

// An item with WearTimeLost set never stacks, whatever its FoldNum. A FoldNum of 0 or less still
// gives a stack of one.
int32_t ItemDef::MaxStack() const { return !Stackable || WearTimeLost != 0 ? 1 : std::max(1, FoldNum); }

ItemDef ItemDef::Read(const ExcelBinTable& t, int32_t row, ItemTableFile table)
{
    ItemDef item = Columns::Read(t, row);
    item.Table = table;
    item.Stackable = t.GetInt(row, ItemColumns::CanSplice, 0) == 0;    // the column forbids it
    item.SubEffects = ReadEffects(t, row, ItemColumns::SubEffect0Id);
    // Only this list loses its unused pairs, so its indexes are no longer pair numbers.
    // AdEffectGroups keeps all eight, and whoever walks it has to expect negative ids.
    std::erase_if(item.SubEffects, [](const ItemSubEffect& effect) { return effect.Id < 0; });
    item.AdEffectGroups = ReadEffects(t, row, ItemColumns::EffectGroup0Id);
    return item;
}

std::string ItemDef::ToString() const { return Base::Format("Item {0} ({1}#{2})", Id, FileNames[size_t(Table)], RowIndex); }

}
