/*
 * Writes the tip lines of a pet item. An item whose record holds a Hire with a RandAdEffect gets
 * the cimelia tip with facts, levels, effects, runes, skills and a closing line; other pets get
 * the egg tip with type, element and hatching time, followed by the effect description. The free
 * functions turn ids, points and raw values into texts, pictures and an order of effect slots. The
 * methods append to the lines of ItemDescription, so the order of their calls is the order on
 * screen.
 */
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkEffectTips.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Items/ItemRanges.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Items/ItemDescription.h"

namespace Zelk::UI::ZelkW5ItemTip {

namespace {

using JiLian::ZelkJiLian;
using ZelkNoticeOut::CFormat;
using Tables = Items::ZelkItemBaseEffects;

const Color Pale = Color::Of(255, 255, 153), Rose = Color::Of(255, 153, 153), Lime = Color::Of(204, 255, 153),
            Sky = Color::Of(102, 204, 255), White;

std::string TypeName(int32_t id) { return ItemDescription::Text(PetType(id) < 0 ? 0 : 1199 + PetType(id)); }
// The last three digits of the id, in steps of 200, pick one of five texts: an id ending in 450
// gives 450 / 200 = 2, so text 54452.
std::string ElementName(int32_t id) { return ItemDescription::Text(54450 + id % 1000 / 200); }

/// The row of the match table that so many points reach; null when there is none.
const Protocol::Game::HousecarlMatchRow* MatchRow(int32_t points)
{
    // Column 2 holds steps between rows, not totals, so they are summed until points / 5 is
    // reached. With steps 3 and 4, 27 points count as 5 and reach the second row, as 3 < 5 <= 7. A
    // row whose first column is 0 adds its step but is not returned.
    int64_t sum = 0;
    if (points >= 5)
        for (const auto& row : ZelkJiLian::MatchRows)
            if ((sum += row.at(2)) >= points / 5 && row[0] != 0)
                return &row;
    return nullptr;
}

/// An effect's name, and the rest from the first blank on.
std::pair<std::string, std::string> SplitEffect(std::string_view text)
{
    text = Base::TrimStart(text);
    const size_t blank = std::min(text.find(' '), text.size());
    return {std::string(text.substr(0, blank)), std::string(text.substr(blank))};
}

}

// Types repeat every 5000 ids, a thousand for each; remainders 3 and 4, like ids outside the pet
// range, give -1.
int32_t PetType(int32_t id)
{
    const int32_t type = (id - ItemRanges::Pet.First) / 1000 % 5;
    return ItemDescription::IsPet(id) && type < 3 ? type : -1;
}

std::string PetEffectText(int32_t effectId, float value, bool onlyValue)
{
    // How the tip's Form turns the raw value into the shown one: a Factor of 1.25 becomes 25, a
    // Share of 0.25 becomes 25, and an unlisted form leaves the value alone.
    enum : int32_t { Factor = 1, Hundredths, TenThousandths, Share };
    const auto tip = Tables::TipRow(effectId);
    if (!tip)
        return {};
    const std::string prefix = onlyValue ? "" : Game::ZelkEffectTips::Text(tip->NameText);
    const std::string suffix = Game::ZelkEffectTips::Text(tip->TailText);
    double v = tip->NoSign ? std::abs(value) : value;
    v = tip->Form == Factor           ? (v - 1) * 100
        : tip->Form == Hundredths     ? v / 100
        : tip->Form == TenThousandths ? v / 10000
        : tip->Form == Share          ? v * 100
                                      : v;
    // Float noise such as 14.99999 for 15 has to count as whole, so a value this close to a whole
    // number is rounded. This comes before the sign is tested, so -0.001 turns into 0 and can get
    // a plus.
    const double fraction = std::abs(v - std::trunc(v));
    const bool whole = fraction < 0.005 || fraction >= 0.995;
    if (whole)
        v = Base::ToInt(std::round(v));
    const bool percent = tip->Form == Factor || (tip->Form == Share && v >= 0), plus = !tip->NoSign && v >= 0;
    // An empty prefix still leaves the blank of the format in front, which is why CimeliaEffects
    // trims the start.
    const std::string text = tip->ShowsValue != 1
                                 ? prefix + suffix
                                 : Base::Format("{0} {1}{2}{3} {4}", prefix, plus ? "+" : "",
                                                Base::ToText(v, percent && !whole ? "0.0" : "0"), percent ? "%" : "", suffix);
    return whole && onlyValue ? std::string(Base::Trim(text, ItemDescription::Text(15946))) : text;
}

// Gives slot offsets, 0 to 7, rather than effect ids, and at most five of them. Effects of one
// type stand together, larger groups first: types 7, 3, 7, 9, 3 in slots 0 to 4 give 0, 2, 1, 4,
// 3.
std::vector<int32_t> CimeliaEffectOrder(const ItemWholeInfo& w)
{
    std::vector<std::pair<int32_t, std::vector<int32_t>>> groups;    // by the type of effect
    for (int32_t i = 0, found = 0; i < 8 && found < 5; i++) {
        const int32_t effect = w.EffectId[size_t(16 + i)];
        if (effect == -1)
            continue;
        const int32_t type = Tables::EffectType(effect);
        const auto group = std::ranges::find_if(groups, [&](const auto& other) { return other.first == type; });
        (group != groups.end() ? *group : groups.emplace_back(type, 0)).second.push_back(i);
        found++;
    }
    // Stable, so that groups of equal size keep the order in which their types were first met.
    std::ranges::stable_sort(groups, std::greater(), [](const auto& group) { return group.second.size(); });
    std::vector<int32_t> order;
    for (const auto& [type, slots] : groups)
        order.insert(order.end(), slots.begin(), slots.end());
    return order;
}

Picture Rune(int32_t k)
{
    return ItemDescription::Within(k, 1, 8) ? ZelkSheets::Named(696, "QX_HUNQIFUWEN_BK" + std::to_string(k)) : nullptr;
}

// Up to ten runes are drawn one by one; above that a picture for the tens leads and the ones
// follow. 23 runes give Rune(3) and three times Rune(1). Points that reach no row count as 0 runes
// and give no pictures.
std::vector<Picture> CimeliaRunePics(int32_t piPeiNum)
{
    const int32_t runes = MatchRow(piPeiNum) ? MatchRow(piPeiNum)->front() : 0;
    if (!ItemDescription::Within(runes, 1, 80))
        return {};
    std::vector<Picture> pictures(size_t(runes <= 10 ? runes : runes % 10 ? runes % 10 : 9), Rune(1));
    if (runes > 10)
        pictures.insert(pictures.begin(), Rune(std::min(runes / 10, 7) + 1));
    std::erase(pictures, nullptr);
    return pictures;
}

int32_t CimeliaRuneTextId(int32_t piPeiNum) { return MatchRow(piPeiNum) ? std::max(0, MatchRow(piPeiNum)->at(6)) : 78081; }

// Units with a count of 0 are left out: 1500 minutes are 90000 seconds, one day and one hour.
// Seconds are added on request, or when nothing else was written, so half a minute gives 30
// seconds and 0 still gives a text.
std::string ChinaTime(float minutes, bool seconds)
{
    const int32_t s = Base::ToInt(minutes * 60);
    std::string text;
    for (const auto& [textId, count] : {std::pair(4095, s / 86400), std::pair(1946, s / 3600 % 24), std::pair(4101, s / 60 % 60)})
        if (count != 0)
            text += CFormat(ItemDescription::Text(textId), {count});
    return text.empty() || (seconds && s % 60 != 0) ? text + CFormat(ItemDescription::Text(4106), {s % 60}) : text;
}

void ItemDescription::Pet()
{
    // Cimelia and its helpers read _record->Hire without a test and rely on this check.
    const bool awakened = _record && _record->Hire && _record->Hire->RandAdEffect;
    if (IsPet(_id))
        awakened ? Cimelia() : PetEgg();
    if (!awakened)
        EffectDesc();
}

void ItemDescription::PetEgg()
{
    constexpr float usualMinutes = 15;
    const bool hasPet = _record && _record->Hire;
    const float minutes = ZelkJiLian::HatchMinutes(_id);
    Add(WithPlayerName(KindName()), StarColor(), Large);
    if (DealType().value_or(0) & Items::ItemDealFlags::NoTrade)
        Add(Text(NoTradeText), _useless);
    Add(CFormat(Text(53286), {hasPet ? TypeName(_id) : ""}));
    Add(CFormat(Text(53291), {hasPet ? ElementName(_id) : ""}));
    Centred("   ", {0, 0, 0, 0});
    Add(CFormat(Text(4099), {ChinaTime(minutes < 0 ? usualMinutes : minutes, false)}));
    Separator();
    _ctx.Price == PriceKind::Stall ? Price() : Centred(Text(3881), _normal);
}

void ItemDescription::Cimelia()
{
    const auto& pet = *_record->Hire;
    int32_t sideStar = 0, composeCount = 0, masterLevel = 0, expUsed = 0;
    const int32_t level = ZelkJiLian::CompLevel(_id, pet.StarLevel, sideStar, composeCount, masterLevel, expUsed);
    if (_ctx.PlayerGid == pet.LockPlayerGid && _ctx.Panel == Items::ZelkPanels::HousecarlEquip)
        Add(Text(9378), Pale, Large);
    Add(Text(91808), White, Large);
    CimeliaFacts();
    for (const auto& [title, number] :
         {std::pair<int32_t, int64_t>(92589, masterLevel), {91799, level}, {91802, pet.StarLevel + 1LL}})
        Pair(Text(title), std::to_string(number), Pale, Pale);
    Pair(Text(81127), Text(CimeliaRuneTextId(pet.PiPeiNum)), _useless, _useless);
    CimeliaEffects();
    Blank();
    // Whole percents, cut off: 2 of 3 give 66, a share of 0.66. The max keeps a count of 0 from
    // dividing, and the clamp holds the share between 0 and 1.
    Add(Text(91803), _normal, Large).Bar =
        float(std::clamp<int64_t>(pet.ComposeSucNumb * 100LL / std::max(1, composeCount), 0, 100)) / 100;

    if (_ctx.Price == PriceKind::Stall && (_ctx.PriceValue > 0 || _ctx.PricePoints > 0)) {
        Separator();
        Add(_ctx.PricePoints > 0 ? CFormat(Text(91810), {_ctx.PricePoints})
                                 : Text(UnitPriceText) + ZelkNoticeOut::MoneyJyt(_ctx.PriceValue),
            Named("Price"));
    }
    if (_record->FunItemActiveFlag & 2)
        Centred(Text(25081), Color::Of(255, 255, 0));
    else if (pet.StarLevel + 1LL >= Game::ZelkFormulaCfg::Get("BindPetItemStarLv"_key, 8))
        Centred(Text(25084), White);
    CimeliaClosing();
}

void ItemDescription::CimeliaFacts()
{
    const auto& pet = *_record->Hire;
    // The pet's own name comes first, then the NPC that the row's AttackParam points to, then the
    // kind of item.
    std::string name = Game::ZelkTexts::Literal(pet.Name);
    if (name.empty() && _row && _row->AttackParam >= 1)
        name = Game::ZelkTexts::NpcName(uint32_t(_row->AttackParam));
    Pair(Text(91798), (name.empty() ? KindName() : name) + Text(pet.IsLocked ? 53250 : 0) + Text(pet.CopyItem ? 91809 : 0), Pale,
         StarColor());
    Pair(Text(91800), TypeName(_id), Pale, Pale);
    Pair(Text(91801), ElementName(_id), Pale, Pale);
}

void ItemDescription::CimeliaEffects()
{
    const auto& pet = *_record->Hire;
    const std::vector<int32_t> order = CimeliaEffectOrder(*_record);
    const auto effectAt = [this](size_t i) {
        return SplitEffect(PetEffectText(_record->EffectId[FirstSeal + i], _record->EffectValue[FirstSeal + i], false));
    };
    Blank();
    Add(Text(91804), White, Large);
    for (const size_t i : order) {
        const std::string name = effectAt(i).first;
        const std::string base(Base::TrimStart(PetEffectText(_record->EffectId[FirstSeal + i], pet.BkEffect[i], true)));
        if (!name.empty() || !base.empty())
            Pair(name, base, Rose, Rose);
    }
    Add(Text(91807), Rose);
    Blank();
    Add(Text(4495), Sky);
    if (const auto runes = CimeliaRunePics(pet.PiPeiNum); !runes.empty())
        _lines.push_back({.Align = Align::Left, .Pics = runes, .PicW = 14, .PicH = 16, .PicStep = 15});

    std::vector<Picture> skills;
    for (const auto& skill : pet.Skills)
        if (skill.SkillItemId != UINT32_MAX && skill.IsActived)
            if (Picture icon = Skills::ZelkSkillDb::SkillIcon(int32_t(skill.SkillItemId), skill.Level))
                skills.push_back(std::move(icon));
    if (!skills.empty()) {
        Blank();
        Add(Text(91805), Lime);
        _lines.push_back({.Align = Align::Left, .Pics = skills});
    }
    Blank();
    Add(Text(91806), Lime);
    for (const size_t i : order)
        if (const auto [name, value] = effectAt(i); !name.empty())
            Pair(name, value, Lime, Lime);
}

void ItemDescription::CimeliaClosing()
{
    const auto& pet = *_record->Hire;
    // UINT32_MAX means that no player has locked the pet; without a TotalExp to reach it counts as
    // trained.
    const bool locked = pet.LockPlayerGid != UINT32_MAX, trained = pet.TotalExp < 1 || pet.Exp >= pet.TotalExp;
    if (locked && _ctx.PlayerGid != pet.LockPlayerGid)
        return;
    if (_ctx.Price == PriceKind::Sell || _ctx.Price == PriceKind::BuyBack)
        return Price();
    // Outside another player's stall the closing line tells of training, and an unlocked, trained
    // pet gets none. Past this block lies just the buyer's view with its price.
    if (locked || _ctx.Price != PriceKind::Stall || _ctx.StallOwn) {
        if (locked || !trained)
            Centred(Text(trained ? 10710 : pet.ActivePosX != 0 ? 10708 : 10735), _normal);
        return;
    }
    if (_record->FunItemActiveFlag & 0b101)
        return;
    if (_ctx.PriceValue >= 1)
        Centred(Text(UnitPriceText) + ZelkNoticeOut::MoneyJyt(_ctx.PriceValue), Named("Price"));
    else if (_ctx.PricePoints >= 1)
        Centred(CFormat(Text(UnitPointsText), {_ctx.PricePoints}), Named("Price"));
}

}
