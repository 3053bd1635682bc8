/*
 * Turns a key such as "str" or "eld2" into the text, bonus and tooltip of one row. Get looks the
 * key up in two tables of member pointers, then among the single keys, and hands what is left to
 * ElementRow, which gives an empty Row for a key it can't parse. The row builders stack: Plain
 * makes the text, WithPercent clamps a percentage, and WithTip fills in the tooltip. Their
 * coefficients are read from ZelkFormulaCfg on each call.
 */
#include "Features/Character/ZelkAttribColumn.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Character/ZelkAttrib.h"
#include "Features/Character/ZelkBattleAbility.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNoticeOut.h"

namespace Zelk::Character::ZelkAttribColumn {

using Base::ToInt;
using Game::ZelkFormulaCfg;
using A = ZelkAttrib;

namespace {

constexpr uint32_t PowerTip = 64310, LuckTip = 64325, LuckDefenceTip = 64326, LuckDamageTip = 64327, LuckDamageDefenceTip = 64328,
                   FreezeTip = 64329, PoisonTip = 64330;

/// A row that shows a value and its bonus together.
template <typename T>
struct Sum {
    // Value and Bonus are pointers to members, so one table serves whichever ZelkAttrib is passed
    // to Get. Capped decides whether a negative total is shown as INT32_MAX; "dex" and "hpMax"
    // turn that off and show the negative number.
    std::string_view Key;
    T A::*Value, A::*Bonus;
    bool Capped = true;
};
constexpr Sum<int32_t> WholeSums[] = {{"str", &A::Str, &A::Str0},         {"wis", &A::Wisdom, &A::Wisdom0},
                                      {"dex", &A::Dex, &A::Dex0, false},  {"con", &A::Con, &A::Con0},
                                      {"hit", &A::RateHit, &A::RateHit0}, {"dodge", &A::RateDog, &A::RateDog0}};
constexpr Sum<float> RealSums[] = {{"patk", &A::Patk, &A::Patk0},           {"patkMax", &A::PatkUp, &A::Patk1},
                                   {"matk", &A::Matk, &A::Matk0},           {"matkMax", &A::MatkUp, &A::Matk1},
                                   {"pdef", &A::Pdef, &A::Pdef0},           {"mdef", &A::Mdef, &A::Mdef0},
                                   {"hpMax", &A::MaxHp, &A::MaxHp0, false}, {"mpMax", &A::MaxMp, &A::MaxMp0}};

// The bonus goes in as it is, without Correct, because its sign picks the colour.
Row Plain(int32_t value, std::optional<int32_t> bonus = {}, bool capped = true)
{
    return {.Text = std::to_string(capped ? Correct(value) : value), .Bonus = bonus};
}

Row WithTip(Row row, float tip, uint32_t textId, const std::string& shown)
{
    row.Tip = tip;
    row.TipTextId = textId;
    // The text holds the mark "&001" where the number belongs.
    row.TipText = Base::Replace(UI::ZelkNoticeOut::T(textId), "&001", shown);
    return row;
}

Row WithPercent(Row row, float percent, uint32_t textId)
{
    // Written so that NaN also becomes 0, since a comparison with NaN is false. A division of 0 by
    // 0 in LuckRow would otherwise reach the tooltip.
    percent = percent > 0 ? percent : 0;
    return WithTip(std::move(row), percent, textId, Base::Format("{0:0}%", percent));
}

Row LuckRow(int32_t luck, int32_t bonus, uint32_t textId)
{
    // With C1 at 1000 and C2 at 0, a luck of 250 gives 250 / 1000 * 100, so 25%. A C2 above 0
    // makes each further point count for less.
    return WithPercent(Plain(luck, bonus, false), float(luck) / (LuckRateC1() + LuckRateC2() * float(luck)) * 100, textId);
}

Row LuckDamageRow(float value, float shown, int32_t level, uint32_t textId)
{
    // The text shows the bonus alone, while the tooltip counts base and bonus. With C1 at 0.1 and
    // C2 at 10, level 50 divides by 15, so a base of 1 and a bonus of 2 read "2.0" with a tip of
    // 20%.
    return WithPercent({.Text = Base::ToText(shown, "0.0")}, (value + shown) / (LuckC1() * float(level) + LuckC2()) * 100,
                       textId);
}

/// A point of resistance is a whole, not a hundredth: 5 of them read 500%.
Row ResistanceRow(int32_t value, int32_t bonus, uint32_t textId)
{
    return WithPercent({.Text = "0%"}, 100 * float(A::Total(value, bonus)), textId);
}

Row ElementRow(const A& attrib, std::string_view key)
{
    const bool isDefence = key.starts_with("eld");
    // Accepts "el" or "eld" followed by one character. A character below '0' turns into a huge
    // size_t, so the check against Elements below refuses it as it does a digit above 4.
    const size_t element = key.starts_with("el") && key.size() == (isDefence ? 4 : 3) ? size_t(key.back() - '0') : SIZE_MAX;
    if (element >= A::Elements)
        return {};
    const int32_t value = ToInt((isDefence ? attrib.ElemDef : attrib.ElemAtk)[element]);
    // "eld1" is the one key that keeps a negative value. The tip is worked out from the number
    // shown: 30 with C3 at 5 gives 150.
    const int32_t shown = key == "eld1" ? value : Correct(value), tip = ToInt(ElementC3() * float(shown));
    return WithTip(Plain(shown, value, false), float(tip), ElemTip(int32_t(element), isDefence), std::to_string(tip));
}

}

float LuckRateC1() { return ZelkFormulaCfg::GetFloatIn("ERF_Fight_Luck_Rate", "C1"_key, 1000); }
float LuckRateC2() { return ZelkFormulaCfg::GetFloatIn("ERF_Fight_Luck_Rate", "C2"_key, 0); }
float LuckC1() { return ZelkFormulaCfg::GetFloatIn("ERF_Fight_Luck_MAttr_Scale", "C1"_key, 0.1f); }
float LuckC2() { return ZelkFormulaCfg::GetFloatIn("ERF_Fight_Luck_MAttr_Scale", "C2"_key, 10); }
float ElementC3() { return ZelkFormulaCfg::GetFloatIn("ERF_Fight_Element_MAttr_Scale", "C3"_key, 5); }

std::string Row::ToString() const
{
    // A row with all parts reads like "120 [20] (tip)"; a bonus of 0 is still printed, as only a
    // missing one is left out.
    return Text + (Bonus ? Base::Format(" [{0}]", *Bonus) : "") + (TipText.empty() ? "" : " (" + TipText + ")");
}

Row Get(const A& attrib, std::string_view key, float hp, float mp, int32_t level)
{
    // Whole numbers are added with wrapping, and the bonus is also shown by itself: 100 and 20
    // give the text "120" and the bonus 20.
    for (const auto& sum : WholeSums)
        if (key == sum.Key)
            return Plain(A::Total(attrib.*sum.Value, attrib.*sum.Bonus), attrib.*sum.Bonus, sum.Capped);
    // These are added as floats first and cut to whole numbers afterwards, so fractions of base
    // and bonus can together make up one more point.
    for (const auto& sum : RealSums)
        if (key == sum.Key)
            return Plain(ToInt(attrib.*sum.Value + attrib.*sum.Bonus), ToInt(attrib.*sum.Bonus), sum.Capped);
    if (key == "hp" || key == "mp")
        return Plain(ToInt(key == "hp" ? hp : mp));
    if (key == "power")
        return {.Text = std::to_string(ZelkBattleAbility::Current(level)),
                .TipTextId = PowerTip,
                .TipText = UI::ZelkNoticeOut::T(PowerTip)};
    if (key == "luck")
        return LuckRow(A::Total(attrib.Luck, attrib.Luck0), attrib.Luck0, LuckTip);
    // There is no separate bonus field here, so the value itself serves as the bonus and colours
    // the row.
    if (key == "luckdef")
        return LuckRow(attrib.LuckDefeat, attrib.LuckDefeat, LuckDefenceTip);
    if (key == "luckdmg")
        return LuckDamageRow(attrib.LuckDamage, attrib.LuckDamage0, level, LuckDamageTip);
    if (key == "luckdmgdef")
        return LuckDamageRow(attrib.LuckDamageDefeat, attrib.LuckDamageDefeat0, level, LuckDamageDefenceTip);
    if (key == "antifrz")
        return ResistanceRow(attrib.AntiFrz, attrib.AntiFrz0, FreezeTip);
    if (key == "antipsn")
        return ResistanceRow(attrib.AntiPsn, attrib.AntiPsn0, PoisonTip);
    return ElementRow(attrib, key);
}

}
