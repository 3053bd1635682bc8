#include "Base/Numbers.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "GameData/Items/EquipSlots.h"
#include "GameData/Items/ItemRanges.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Items/ItemDescription.h"

#include <bit>

namespace Zelk::UI::ZelkW5ItemTip {

namespace {

using GameData::Items::EquipSlots::GetEquipType;
using Items::ZelkItemTipData;
using Protocol::Game::ItemChildInfo;
using ZelkNoticeOut::CFormat;
using Tables = Items::ZelkItemBaseEffects;

constexpr int32_t NotImprovedText = 10752;
constexpr int32_t TaijiType = 47, WingsType = 48;     // as GetEquipType counts
constexpr int32_t SoulKind = 12, WarFlagKind = 13;    // as EquipTypeById counts
constexpr size_t Seals = 5;
enum : int32_t { Lacking, Held, Worn };

const Color Bonus = Color::Of(1, 127, 255);

bool IsShownEffect(int32_t id) { return id != -1 && Tables::HasTip(id); }

std::string PlainText(const ItemChildInfo& item, size_t slot)
{
    return Tables::Text({.Id = item.EffectId[slot], .Value = item.EffectValue[slot]});
}

std::string SealRange(int32_t effectId, int32_t low, int32_t high)
{
    const auto tip = Tables::Tip(effectId);
    if (!tip || tip->second != Tables::TipColumns::Factor)
        return Base::Format(" {0} - {1}", low, high);
    const auto step = Tables::Param1(effectId);
    return step ? Base::Format(" {0:0.0}% - {1:0.0}%", (*step * float(low) - 1) * 100, (*step * float(high) - 1) * 100) : "";
}

}

int32_t SonLevel(const ItemWholeInfo& w) { return std::popcount(w.SubEffectFlag >> 16 & 0x1F); }

int32_t CompoundNeed(int32_t color)
{
    static constexpr std::pair<Base::ConfigKey, int32_t> needs[] = {
        {"Compound_needScore_GrayToWhite"_key, 3},      {"Compound_needScore_WhiteToBlue"_key, 9},
        {"Compound_needScore_BlueToGreen"_key, 27},     {"Compound_needScore_GreenToPink"_key, 81},
        {"Compound_needScore_PinkToRed"_key, 162},      {"Compound_needScore_RedToYellow"_key, 324},
        {"Compound_needScore_YellowToGolden"_key, 648}, {"Compound_needScore_GoldenToPurple"_key, 1296}};
    return size_t(color) < std::size(needs) ? Game::ZelkFormulaCfg::Get(needs[color].first, needs[color].second) : 0;
}

Color CardColor(int32_t rank)
{
    if (!ItemDescription::Within(rank, 1, 5))
        return {0, 0, 0, 0};
    return rank == 1 ? Color() : Items::ZelkItemDb::StarColor(rank == 2 ? 0 : rank - 1);
}

Picture GemPic(int32_t k)
{
    static constexpr const char* names[] = {"QX_PIC_GEM_LEVEL0", "QX_PIC_GEM_LEVEL1", "QX_PIC_GEM_LEVEL2",
                                            "QX_PIC_GEM_LEVEL3", "QX_PIC_GEM_LEVEL5", "QX_PIC_GEM_LEVEL4"};
    return size_t(k) < std::size(names) ? ZelkSheets::Named(6, names[k]) : nullptr;
}

int32_t SuitState(int32_t excelId)
{
    constexpr int32_t firstSpareHand = 20;
    if (SuitStateOverride)
        return SuitStateOverride(excelId);
    int32_t state = Lacking;
    if (const auto& inventory = Items::ZelkInventory::Instance)
        for (const Items::ItemPtr& item : inventory->All())
            if (item->ExcelId == excelId && (item->IsEquipped() || Items::ZelkPanels::IsBagLike(item->Panel)))
                state = std::max<int32_t>(state, item->IsEquipped() && item->X < firstSpareHand ? Worn : Held);
    return state;
}

std::string SkillRelated(int32_t effectId, std::string text)
{
    const auto skill = ZelkItemTipData::SkillRelate(effectId);
    return skill ? CFormat(ItemDescription::Text(skill->first), {}) + CFormat(ItemDescription::Text(92572), {skill->second})
                 : text;
}

void ItemDescription::EquipEffects()
{
    if (_record) {
        Holes();
        InstanceBaseEffects(BaseEffectsTitle);
        HiddenEffects();
        SealEffects();
        Gems();
    } else {
        BaseEffects(BaseEffectsTitle);
        Blank();
        Pair(Text(SealTitle), Text(ClosedText), _normal, Unopened);
    }
    Blank();
    Add(Base::Format("{0}{1}\t", Text(64889), EquipScore(_row)), Score);
}

void ItemDescription::Effects(int32_t title) { _record ? InstanceBaseEffects(title) : BaseEffects(title); }

void ItemDescription::EffectPlus()
{
    Effects(BaseEffectsTitle);
    if (_record)
        HiddenEffects();
}

void ItemDescription::BaseEffects(int32_t title)
{
    const std::vector<Tables::Eff> effects = Tables::Of(_row);
    if (effects.empty())
        return;
    Blank();
    Add(Text(title));
    for (const Tables::Eff& effect : effects)
        if (const std::string text = Tables::Text(effect); !text.empty()) {
            Add("\t" + SkillRelated(effect.Id, text));
            if (_builder == Builder::Equip && IsEquipTable(_id))
                MarkLast(Text(NotImprovedText), Unopened);
        }
}

void ItemDescription::InstanceBaseEffects(int32_t title)
{
    constexpr uint8_t rangeType = 2;
    const ItemWholeInfo& item = *_record;
    const int32_t level = _ctx.Upgrade.value_or(item.LevelupItemLevel);
    const bool equipment = _builder == Builder::Equip && IsEquipTable(_id);
    const bool improvable =
        equipment && !ItemRanges::Medal.Has(_id) && GetEquipType(_id) != WingsType && EquipTypeById(_id) != SoulKind;
    const double leftByCurse = 1 - 0.1 * item.CurseLevel;
    bool titled = ItemRanges::Ride.Has(_id);    // a mount's effects follow its speed
    for (size_t slot = 0; slot < Items::ZelkItemTipRow::EffectSlots; slot++) {
        if (!IsShownEffect(item.EffectId[slot]))
            continue;
        if (!std::exchange(titled, true)) {
            Blank();
            Add(Text(title));
        }
        const Tables::Eff recorded{item.EffectId[slot], item.EffectValueType[slot] == rangeType, item.EffectValue[slot],
                                   item.EffectValueUp[slot]};
        Tables::Eff base = Tables::DefSlot(_row, int32_t(slot)).value_or(recorded);
        base.Value *= leftByCurse;
        base.Upper *= leftByCurse;
        Add("\t" + SkillRelated(recorded.Id, Tables::Text(equipment ? base : recorded)),
            item.CurseLevel ? Color::Of(255, 0, 0) : _normal);
        const Tables::Eff gain{recorded.Id, recorded.Range, recorded.Value - base.Value, recorded.Upper - base.Upper};
        if (level != 0)
            Add(equipment ? Tables::Text(gain, Text(75207)) : "", Bonus);
        else if (improvable)
            MarkLast(Text(NotImprovedText), Unopened);
    }
}

void ItemDescription::HiddenEffects()
{
    constexpr size_t first = 29;
    if (!ItemRanges::GreatWings.Has(_id) && !Within(EquipTypeById(_id), 1, 11))
        return;
    bool titled = false;
    for (size_t slot = first; slot < ItemWholeInfo::EffectSlots; slot++) {
        if (!IsShownEffect(_record->EffectId[slot]) || _record->HideAdFlag >> (slot - first) & 1
            || std::abs(_record->EffectValue[slot]) < 0.00001f)
            continue;
        if (!std::exchange(titled, true)) {
            Blank();
            Add(Keyed("LABEL_CHENGXU_CHONGWU_0605_051_897"));
        }
        Add(SkillRelated(_record->EffectId[slot], PlainText(*_record, slot)), Bonus);
    }
}

void ItemDescription::SealEffects()
{
    if (GetEquipType(_id) == WingsType || GetEquipType(_id) == TaijiType)
        return;
    Blank();
    Add(Text(SealTitle));
    for (size_t seal = 0; seal < Seals; seal++) {
        const size_t slot = FirstSeal + seal;
        const int32_t effect = _record->EffectId[slot];
        if (effect == -1)
            return MarkLast(Text(ClosedText), Unopened);
        if (!Tables::HasTip(effect))
            continue;
        const std::string text = SkillRelated(effect, PlainText(*_record, slot));
        const bool open = _record->SubEffectFlag >> slot & 1, next = int32_t(seal) == SonLevel(*_record);
        if (open || EquipTypeById(_id) == WarFlagKind) {
            Add(open ? text : Text(94028), Named("EffectPlus"));
            continue;
        }
        const std::string progress =
            Base::Format("{0}/{1}", next ? _record->CompoundStarCount * 5 : 0, CompoundNeed(int32_t(seal)));
        if (next && _record->CompoundScore > 0)
            Pair(text, progress, Named("UnCompleted"), Named("UnCompleted"));
        else if (!ClosedSeal(seal, next, progress))
            return;
    }
}

bool ItemDescription::ClosedSeal(size_t seal, bool next, const std::string& progress)
{
    if (!_row || _row->EffectGroup[seal] == -1)
        return false;
    const int32_t effect = _record->EffectId[FirstSeal + seal];
    bool bale = false, found = false;
    int32_t low = -1, high = -1;
    Tables::BaleLimits(_row->EffectGroup[seal], effect, bale, found, low, high);
    if (next && !bale)
        return false;
    Pair(Tables::PrefixText(effect) + SealRange(effect, low, high), progress, Named("UnView"), Named("UnView"));
    return true;
}

void ItemDescription::Holes()
{
    static constexpr int32_t pictureOfRank[] = {0, 3, 5, 1, 4, 2};
    if (EquipTypeById(_id) == SoulKind || !Within(_record->CardHoleCount, 1, 5))
        return;
    const std::vector<ItemChildInfo>& gems = _record->Gems;
    Line line{.Align = Align::Left};
    for (size_t hole = 0; hole < size_t(_record->CardHoleCount); hole++) {
        const auto inHole = std::ranges::find(gems, hole + 1, &ItemChildInfo::HoleIndex);
        const ItemChildInfo* gem = inHole != gems.end() ? &*inHole : hole < gems.size() ? &gems[hole] : nullptr;
        const bool set = gem && _record->CardHoleIndex[hole] != 0 && Within(gem->CardRank, 1, 5);
        line.Pics.push_back(GemPic(set ? pictureOfRank[gem->CardRank] : 0));
    }
    _lines.push_back(std::move(line));
}

void ItemDescription::Gems()
{
    static constexpr const char* holes[] = {
        "DIALOG_FUCK_MICROSOFT_120325_001_009_7990", "DIALOG_FUCK_MICROSOFT_120325_001_010_7991",
        "DIALOG_FUCK_MICROSOFT_120325_001_011_7992", "DIALOG_FUCK_MICROSOFT_120325_001_012_7993"};
    for (size_t i = 0; i < std::min(_record->Gems.size(), std::size(holes)); i++) {
        const ItemChildInfo& gem = _record->Gems[i];
        const auto id = int32_t(gem.ExcelId);
        if (id == -1)
            continue;
        const Items::ZelkItemTipRow* row = ZelkItemTipData::Get(id);
        const std::string name = Text(row ? row->NameId : 0);
        const int32_t level = ZelkItemTipData::GemLevel(id);
        if (level < 0)
            InstanceGaps.push_back(Base::Format("taş {0} LingShiUpLevel satırı yok", id));
        Add(CFormat("%s:" + Keyed("DIALOG_ZHENGLIAOSHI_0528_024_6833"),
                    {Keyed(holes[Within(gem.HoleIndex, 1, 4) ? size_t(gem.HoleIndex - 1) : i]),
                     name.empty() ? Items::ZelkItemDb::Name(id) : name, std::max(0, level)}));
        for (size_t slot = FirstSeal; slot < FirstSeal + Seals; slot++)
            if (IsShownEffect(gem.EffectId[slot]))    // the second effect adds to the first
                Add(slot == FirstSeal + 1 ? Base::Format("{0} +{1}", Tables::PrefixText(gem.EffectId[FirstSeal]),
                                                         Base::ToInt(gem.EffectValue[slot]))
                                          : PlainText(gem, slot),
                    CardColor(gem.CardRank));
    }
}

void ItemDescription::Suit()
{
    static constexpr const char* colorOfState[] = {"SuitLack", "SuitHold", "SuitUsing"};
    if (!_row || _row->SuitId == -1)
        return;
    const ZelkItemTipData::SuitRow* suit = ZelkItemTipData::Suit(_row->SuitId);
    if (!suit)
        return InstanceGaps.push_back(Base::Format("takım {0} SuitItemInfo satırı yok", _row->SuitId));

    std::vector<std::pair<int32_t, int32_t>> members;    // the text of its name, its state
    std::vector<Tables::Eff> effects;
    for (size_t at = 2; at < suit->size() && (*suit)[at] != -1; at += 4) {    // item, name, effect, level
        members.emplace_back((*suit)[at + 1], std::clamp<int32_t>(SuitState((*suit)[at]), Lacking, Worn));
        if (members.back().second == Worn)
            effects.push_back(Tables::FromLevel((*suit)[at + 2], (*suit)[at + 3]));
    }
    if (!effects.empty() && effects.size() < members.size())
        effects.pop_back();
    for (const Tables::Eff& effect : effects)
        if (Tables::HasTip(effect.Id))
            Centred(Tables::Text(effect), Named("EffectSuit"));
    Add(Text((*suit)[1]));
    for (const auto& [name, state] : members)
        Centred(Text(name), Named(colorOfState[state]));
}

}
