/*
 * Answers which effects a kind of item has, as numbers and as tooltip text, out of tables that are
 * read once into one shared state. Lookups go through Loaded(), which runs Load first; Load hands
 * over to Preload while nothing has been read. For an item row, Of walks the slots, DefSlot turns
 * a slot into one effect or a range, Value scales levels into numbers and Text puts them into
 * words. Lookups use the tables without holding the lock, so Reset must not run beside them.
 */
#include "Features/Items/ZelkItemBaseEffects.h"

#include "Base/ConfigKey.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/TextTable.h"
#include "Features/Items/KeyedRuleRows.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Texts/ZelkEffectTips.h"

#include <atomic>
#include <cmath>
#include <mutex>

namespace Zelk::Items {

using Effects = ZelkItemBaseEffects;

namespace {

// An effect with this formula takes its level as its value, without a factor.
constexpr int32_t NoFormula = -1;
// Ids from 0 to 49999 in an item's slot name an effect, those from 80000 to 99999 a group. DefSlot
// gives nothing for the ids between and beyond.
constexpr int32_t PlainIdsEnd = 50000, FirstGroupId = 80000, LastGroupId = 99999;

using Group = std::array<Effects::Limits, 16>;

// The defaults serve an effect that has no row: Value then gives back the level.
struct SubEffect {
    int32_t Formula = NoFormula;
    float Factor = 1, SecondFactor = 0;
    int32_t Type = 0;
    std::array<float, 5> Base = {};

    // Other formulas, NoFormula among them, are rounded to whole numbers in Value.
    bool KeepsFractions() const { return Formula == 0 || Formula == 1 || Formula == 4; }
};

struct Tables {
    std::unordered_map<int32_t, Group> Groups;
    std::unordered_map<int32_t, std::array<int32_t, 3>> Bales;    // of groups
    std::unordered_map<int32_t, SubEffect> SubEffects;
    std::unordered_map<int32_t, Effects::TipColumns> Tips;
    std::vector<float> Rates;    // from one star on
};

// Lock covers the filling of the tables and Source. Loaded is atomic because Load tests it without
// the lock.
struct State {
    std::mutex Lock;
    std::atomic<bool> Loaded = false;
    Tables All;
    std::string Source = "yüklenmedi";
};
State& state = *new State;    // a preload may still be at work when the program ends

// Sixteen triples follow the id: the first takes columns 1 to 3, the last (i = 15) columns 46 to
// 48.
Group ReadGroup(const ExcelBinTable& table, int32_t row)
{
    Group group;
    for (size_t i = 0; i < group.size(); i++) {
        const auto [effect, low, high] = IntCells<3>(table, row, 1 + 3 * int32_t(i), -1);
        group[i] = {effect, low, high};
    }
    return group;
}

SubEffect ReadSubEffect(const ExcelBinTable& table, int32_t row)
{
    SubEffect effect{.Formula = table.GetInt(row, 2, NoFormula),
                     .Factor = table.GetFloat(row, 4, 0),
                     .SecondFactor = table.GetFloat(row, 5, 0),
                     .Type = table.GetInt(row, 6, 0)};
    for (size_t i = 0; i < effect.Base.size(); i++)
        effect.Base[i] = table.GetFloat(row, 7 + int32_t(i), 0);
    return effect;
}

Effects::TipColumns ReadTip(const ExcelBinTable& table, int32_t row)
{
    const auto [tail, name] = IntCells<2>(table, row, 1, -1);
    const auto [form, noSign, showsValue] = IntCells<3>(table, row, 3, 0);
    return {tail, name, form, noSign, showsValue};
}

// The list's first rate is for one star. The result tells whether the line was there, not whether
// its parts were numbers; a part like 1.5f is read without its suffix.
bool ReadRates(const std::string& dir, std::vector<float>& rates)
{
    const Base::ConfigText file = Base::ConfigText::Load(Formats::IO::InAnyCase(dir, "../FormulaParameter.cfg"));
    const auto line =
        std::ranges::find_if(file.Lines(), [](const auto& each) { return each.Key.starts_with("ItemMacting_rate"_key.Name()); });
    if (line == file.Lines().end())
        return false;
    for (const std::string_view part : Base::ConfigText::List(line->Value))
        if (const auto rate = Base::ParseFloat(Base::Trim(part, "fF")))
            rates.push_back(*rate);
    return true;
}

const Tables& Loaded()
{
    Effects::Load();
    return state.All;
}

// Joins the groups in the order the bale lists them, up to 3 * 16 = 48 entries, unused ones
// included. Unknown groups are skipped, and an unknown bale gives an empty list.
std::vector<Effects::Limits> InBale(int32_t baleId)
{
    std::vector<Effects::Limits> all;
    if (const auto* bale = RowOf(Loaded().Bales, baleId))
        for (const int32_t groupId : *bale)
            if (const Group* group = RowOf(Loaded().Groups, groupId))
                all.insert(all.end(), group->begin(), group->end());
    return all;
}

// Null for an effect without a row; what stands in for it is up to the caller.
const SubEffect* SubEffectOf(int32_t effectId) { return RowOf(Loaded().SubEffects, effectId); }

// Whole values, within a millionth, are written without decimals, others with two: 5 gives "5" and
// 2.5 gives "2.50".
std::string Number(double value)
{
    const double whole = Base::RoundEven(value);
    return std::abs(value - whole) > 0.000001 ? Base::ToText(value, "0.00") : Base::ToText(whole, "0");
}

}

std::string Effects::Source()
{
    const std::lock_guard guard(state.Lock);
    return state.Source;
}

// The lock is held for the whole read, so a second thread waits here, then finds Loaded set and
// returns.
void Effects::Preload(const std::string& dir)
{
    const std::lock_guard guard(state.Lock);
    if (state.Loaded)
        return;
    Tables& all = state.All;
    std::vector<std::string> read;
    const auto note = [&read](const char* name, bool wasThere) {
        if (wasThere)
            read.push_back(name);
    };
    // An error ends the reading at that table. Those read before it stay in use, and Loaded is
    // still set below, so nothing is tried again until Reset.
    try {
        note("Effect_Group", ReadKeyedRows(dir, "Effect_Group.bin", all.Groups, ReadGroup));
        note("EffectDropBale", ReadKeyedRows(dir, "EffectDropBale.bin", all.Bales, [](const ExcelBinTable& table, int32_t row) {
                 return IntCells<3>(table, row, 1, -1);
             }));
        note("SubEffect_001", ReadKeyedRows(dir, "SubEffect_001.bin", all.SubEffects, ReadSubEffect));
        note("EffectTooltips", ReadKeyedRows(dir, "EffectTooltips.bin", all.Tips, ReadTip));
        note("ItemMacting_rate", ReadRates(dir, all.Rates));
    } catch (const std::exception& error) {
        Base::Log::Warning("[ZELK-ESYA] taban etki tabloları: {0}", error.what());
    }
    state.Source = read.empty() ? "yok: " + dir : Base::Join(read, ", ");
    // Must come last: a thread that sees it set goes on to use the tables without the lock.
    state.Loaded = true;
}

// If two threads both find nothing loaded, the second test in Preload lets one of them read. A
// DirOverride set after that has no effect until Reset.
void Effects::Load()
{
    if (!state.Loaded)
        Preload(DirOverride.empty() ? ZelkItemTipData::TablesDir() : DirOverride);
}

// The tables have to be emptied here, since ReadRates appends to what is there. Rows that were
// looked up before are gone afterwards.
void Effects::Reset()
{
    const std::lock_guard guard(state.Lock);
    state.Loaded = false;
    state.All = {};
}

// Where several groups of the bale have the effect, the first one's limits count. An unknown bale
// leaves both flags false and both limits -1.
void Effects::BaleLimits(int32_t baleId, int32_t effectId, bool& bale, bool& found, int32_t& lo, int32_t& hi)
{
    const std::vector<Limits> all = InBale(baleId);
    const auto limits = std::ranges::find(all, effectId, &Limits::EffectId);
    bale = Loaded().Bales.contains(baleId);
    found = limits != all.end();
    lo = found ? limits->Low : -1;
    hi = found ? limits->High : -1;
}

std::vector<Effects::Limits> Effects::BaleEffects(int32_t baleId)
{
    std::vector<Limits> all = InBale(baleId);
    // Unused entries have the id -1; 0 is dropped with them.
    std::erase_if(all, [](const Limits& limits) { return limits.EffectId <= 0; });
    return all;
}

// Gives a copy, which stays good after Reset.
std::optional<Effects::TipColumns> Effects::TipRow(int32_t effectId)
{
    const TipColumns* tip = RowOf(Loaded().Tips, effectId);
    return tip ? std::optional(*tip) : std::nullopt;
}

std::optional<std::pair<int32_t, int32_t>> Effects::Tip(int32_t effectId)
{
    const auto tip = TipRow(effectId);
    return tip ? std::optional(std::pair(tip->NameText, tip->Form)) : std::nullopt;
}

std::string Effects::PrefixText(int32_t effectId)
{
    return Game::ZelkEffectTips::Text(TipRow(effectId).value_or(TipColumns()).NameText);
}

std::optional<float> Effects::Param1(int32_t effectId)
{
    const SubEffect* effect = SubEffectOf(effectId);
    return effect ? std::optional(effect->Factor) : std::nullopt;
}

std::optional<std::array<float, 5>> Effects::BasePara(int32_t effectId)
{
    const SubEffect* effect = SubEffectOf(effectId);
    return effect ? std::optional(effect->Base) : std::nullopt;
}

// 0 stands both for formula 0 and for an effect without a row. IsMulti tells them apart: true for
// the first, false for the second.
int32_t Effects::SubFormula(int32_t effectId) { return SubEffectOf(effectId) ? SubEffectOf(effectId)->Formula : 0; }
bool Effects::IsMulti(int32_t effectId) { return SubEffectOf(effectId) && SubEffectOf(effectId)->KeepsFractions(); }
int32_t Effects::EffectType(int32_t effectId) { return SubEffectOf(effectId) ? SubEffectOf(effectId)->Type : 0; }

// Fills e and also returns a copy of it. With level 7, factor 1.5 and a star rate of 1.5 the value
// is 7 * 1.5 * 1.5 = 15.75; formulas 0, 1 and 4 keep that, others make it 16.
Effects::Eff Effects::Value(Eff& e, int32_t lv, int32_t max, int32_t star)
{
    const SubEffect effect = SubEffectOf(e.Id) ? *SubEffectOf(e.Id) : SubEffect();
    const std::vector<float>& rates = Loaded().Rates;
    const auto valueAt = [&](int32_t level) {
        double value = effect.Formula == NoFormula ? level : double(level) * double(effect.Factor);
        // Star 0, or a star past the end of the list, leaves the value as it is.
        if (star >= 1 && size_t(star) <= rates.size())
            value *= double(rates[size_t(star - 1)]);
        return effect.KeepsFractions() ? value : double(Base::ToInt(value + 0.5));
    };
    e.Value = valueAt(lv);
    // Callers without a range pass -1 as max, which is then not used.
    e.Upper = e.Range ? valueAt(max) : 0;
    return e;
}

Effects::Eff Effects::FromLevel(int32_t effectId, int32_t level)
{
    Eff effect{.Id = effectId};
    return Value(effect, level, -1, 0);
}

std::optional<Effects::Eff> Effects::DefSlot(const ZelkItemTipRow* row, int32_t i)
{
    // A null row or a slot out of range becomes -1, which neither branch below takes. A negative i
    // turns into a huge size_t and fails the same test.
    const int32_t id = row && size_t(i) < ZelkItemTipRow::EffectSlots ? row->SubEffectId[size_t(i)] : -1;
    if (id >= 0 && id < PlainIdsEnd) {
        Eff effect{.Id = id};
        return Value(effect, row->SubEffectLv[size_t(i)], -1, row->Star);
    }
    // The first used entry speaks for the whole group, as a range from its low to its high level.
    // A group that is unknown or has no used entry gives nothing.
    if (const Group* group = id >= FirstGroupId && id <= LastGroupId ? RowOf(Loaded().Groups, id) : nullptr)
        for (const Limits& limits : *group)
            if (Eff effect{.Id = limits.EffectId, .Range = true}; effect.Id >= 0)
                return Value(effect, limits.Low, limits.High, row->Star);
    return std::nullopt;
}

// Empty slots are left out, so a position in the result is not a slot number. A null row gives an
// empty list.
std::vector<Effects::Eff> Effects::Of(const ZelkItemTipRow* row)
{
    std::vector<Eff> all;
    for (int32_t slot = 0; slot < int32_t(ZelkItemTipRow::EffectSlots); slot++)
        if (const auto effect = DefSlot(row, slot))
            all.push_back(*effect);
    return all;
}

// Puts together head, name, value and tail. Without a tip row the result is empty, even if a head
// was given.
std::string Effects::Text(const Eff& e, std::string_view head)
{
    const auto tip = TipRow(e.Id);
    if (!tip)
        return {};
    std::string value;
    // A range is written without sign or percent, such as "5-10 ".
    if (tip->ShowsValue == 1 && e.Range)
        value = Number(e.Value) + "-" + Number(e.Upper) + " ";
    else if (tip->ShowsValue == 1) {
        // A factor is shown as its distance from 1: 1.25 becomes (1.25 - 1) * 100, written "+25%
        // ". The Percent form writes 5 as "+5% ".
        const bool isFactor = tip->Form == TipColumns::Factor;
        value = (tip->NoSign ? "" : "+") + Number(isFactor ? (e.Value - 1) * 100 : e.Value)
                + (isFactor || tip->Form == TipColumns::Percent ? "% " : " ");
    }
    return std::string(head) + Game::ZelkEffectTips::Text(tip->NameText) + " " + value
           + Game::ZelkEffectTips::Text(tip->TailText);
}

}
