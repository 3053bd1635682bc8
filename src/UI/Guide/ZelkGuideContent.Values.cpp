/*
 * Supplies the key labels and numbers that the guide's tokens and key table show. Key() and Data()
 * ask the replaceable functions KeyLabel and DataValue, which start out as the defaults defined
 * here. An empty string means that there is nothing to tell: Key() and Data() turn it into a dash,
 * while KeyRows() leaves the row out. KeyRows() lists the season's own keys first and then those
 * that KeyFunctions returns.
 */
#include "UI/Guide/ZelkGuideContent.h"

#include "Base/ConfigKey.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Season/TalvorCorpsData.h"
#include "Features/Season/TalvorSeasonData.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkUiNumbers.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/PlayerAction.h"
#include "UI/Settings/ZelkW5SettingsUi.h"

#include <cmath>

namespace Zelk::UI::ZelkGuideContent {

namespace {

constexpr int32_t FlagSecondsOnGround = 10;
constexpr int32_t FirstFunctionKey = 112, LastFunctionKey = 135;
constexpr std::array Modifiers{"", "Ctrl+", "Alt+", "Shift+", ""};
constexpr std::pair<int32_t, const char*> KeyNames[] = {{13, "Enter"}, {27, "Esc"}, {32, "Boşluk"}, {33, "PgUp"}, {34, "PgDn"},
                                                        {37, "←"},     {38, "↑"},   {39, "→"},      {40, "↓"},    {187, "="},
                                                        {189, "-"},    {191, "/"},  {192, "`"},     {220, "\\"}};

std::string KeyName(int32_t code)
{
    // Codes of letters and digits equal their characters, so 65 gives "A".
    if ((code >= 'A' && code <= 'Z') || (code >= '0' && code <= '9'))
        return {char(code)};
    // 112 gives F1 and 135 gives F24.
    if (code >= FirstFunctionKey && code <= LastFunctionKey)
        return Base::Format("F{0}", code - FirstFunctionKey + 1);
    for (const auto& [known, name] : KeyNames)
        if (known == code)
            return ZelkUiText::T(name);
    return Base::Format("#{0}", code);
}

std::string OrDash(std::string text) { return text.empty() ? "—" : text; }

}

// The thousands choose the modifier and the rest is the key: 1065 gives "Ctrl+A", 2112 "Alt+F1".
// The cast to unsigned and the remainder keep the index within the array for any value.
std::string Fallback(int32_t value) { return Modifiers[uint32_t(value) / 1000 % Modifiers.size()] + KeyName(value % 1000); }

std::string DefaultKeyLabel(std::string_view binding)
{
    // A shortcut that is missing or is not a number counts as 0, and so gets an empty label.
    const int32_t value = Base::ParseInt(Settings::ZelkSettings::GetShortcut(binding).value_or("")).value_or(0);
    if (value <= 0 || !Settings::ZelkKeyBindings::IsActive(binding))
        return {};
    const std::string text = ZelkW5SettingsUi::KeyText(value);
    // An empty text or one with a leading # is no readable name, so the label is put together from
    // the number instead.
    if (text.empty() || text.starts_with('#'))
        return Fallback(value);
    // Closes the gaps around the plus in two steps: "Ctrl + A" becomes "Ctrl+ A", then "Ctrl+A".
    return Base::Replace(Base::Replace(text, " +", "+"), "+ ", "+");
}

std::string Key(std::string_view binding) { return OrDash(KeyLabel(binding)); }

std::vector<KeyFunction> DefaultKeyFunctions()
{
    std::vector<KeyFunction> functions;
    // KeyRows() adds the keys of TalvorKeys itself, so they are left out here or they would be
    // listed twice.
    const auto isOfSeason = [](const std::string& binding) {
        return std::ranges::any_of(TalvorKeys, [&](const TalvorKey& each) { return each.Binding == binding; });
    };
    for (const PlayerAction* const action : PlayerAction::All())
        if (action->HasKey() && action->IsOffered() && !isOfSeason(action->Row.Key))
            functions.push_back({action->KeyTitle(), action->Row.Key});
    return functions;
}

std::vector<KeyRow> KeyRows()
{
    std::vector<KeyRow> rows;
    const auto add = [&](std::string label, const std::string& binding) {
        // Cuts colons and spaces off the end, so "Harita: " becomes "Harita".
        label.erase(label.find_last_not_of(": ") + 1);
        if (std::string key = KeyLabel(binding); !key.empty())
            rows.push_back({std::move(label), std::move(key), binding});
    };
    // A key tied to a feature needs the status Enabled itself; unlike On(), an unknown status does
    // not fall back on the events.
    for (const TalvorKey& entry : TalvorKeys)
        if (entry.Feature == GuideFeature::None || Status(entry.Feature) == TalvorAvail::Enabled)
            add(ZelkUiText::T(entry.Label), entry.Binding);
    for (const KeyFunction& function : KeyFunctions())
        if (!function.Label.empty())
            add(function.Label, function.Binding);
    return rows;
}

// Zero and negative numbers count as unknown, so Data() shows a dash for them.
std::string Num(int64_t n) { return n < 1 ? "" : ZelkUiText::Num(n); }

float BattleCfg(const Base::ConfigKey& key)
{
    static Game::ZelkClientData::Cached<Base::ConfigText> battle(
        [] { return Game::ZelkClientData::Config("erdata/SysBattleParam.cfg", {.ExactNames = true, .LastWins = true}); });
    // A missing key and a value that is no number both end as NaN.
    const std::string* const value = battle->Find("ER_BATTLE_INFO", key.Name());
    return value ? Base::ConfigText::Float(*value).value_or(NAN) : NAN;
}

const Protocol::Game::TalvorPlatInfo* PlatNow()
{
    const Talvor::ZelkTalvorSeason* const season = Talvor::ZelkTalvorSeason::Get();
    // The season keeps ownership of the pass. The result is also null when the pass is enabled but
    // the season holds no data for it.
    return season && season->PlatAvail == TalvorAvail::Enabled ? season->Plat.get() : nullptr;
}

std::string DefaultDataValue(std::string_view name)
{
    using namespace Talvor;
    const TalvorSeasonsFile& seasons = TalvorSeasonData::File();
    const TalvorCorpsFile& corps = TalvorCorpsData::File();
    const TalvorPlatRules::PlatFile& usual = TalvorPlatRules::File();
    // While the server offers the pass its own percentages are told, otherwise those of the rules
    // file. The trial minutes come from the file in both cases.
    const TalvorPlatInfo* const pass = PlatNow();
    // The whole table is built on each call, so asking for one name reads all the sources. A name
    // added here belongs in DataNames too.
    const std::pair<std::string_view, int64_t> values[] = {
        {"sezon.gun", seasons.lengthDays},
        {"sezon.kademe", seasons.card.tiers},
        {"sezon.kademe_puan", seasons.card.xpPerTier},
        {"sezon.gunluk_sinir", seasons.card.dailyXpCap},
        {"sezon.alma_gun", seasons.claimDays},
        {"gorev.gunluk", TalvorData::Tasks().dailyCount},
        {"takvim.gun", TalvorData::Login().length},
        {"veldran.yuva", corps.dailySlots},
        {"veldran.kisi", corps.perMember},
        {"veldran.min", corps.minContribution},
        {"veldran.kademe", std::ssize(corps.tiers)},
        {"bayrak.mesafe", Base::RoundToInt(BattleCfg("BattleBigFlagAwardDis"_key))},
        {"bayrak.yerde", FlagSecondsOnGround},
        {"plat.deneyim", pass ? pass->ExpPercent : usual.expPercent},
        {"plat.altin", pass ? pass->MoneyPercent : usual.moneyPercent},
        {"plat.zindan", pass ? pass->DungeonExtra : usual.dungeonExtra},
        {"plat.isinlanma", pass ? pass->TeleportDiscount : usual.teleportDiscountPercent},
        {"plat.deneme", usual.trialMinutes}};
    for (const auto& [known, value] : values)
        if (known == name)
            return Num(value);
    // A name that is not in the table gives an empty string, which Data() shows as a dash.
    return {};
}

std::string Data(std::string_view name) { return OrDash(DataValue(name)); }

}
