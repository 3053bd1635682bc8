/*
 * Loads the rules behind standing, namely prestige levels, both shops, medals and the formula
 * settings, into one cached set that the static getters read from. A table that fails to load
 * costs only itself: its error is noted and the others are still read. The settings start from
 * built-in defaults, which are overwritten key by key. The functions at the end combine these
 * rules with the player's current prestige.
 */
#include "Features/Contest/ZelkRepute.h"
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/TextTable.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "GameData/Tables/ExchangeTable.h"
#include "GameData/Tables/PrestigeLevelTable.h"
#include "GameData/Tables/ReputeMedalTable.h"

namespace Zelk::Repute {

using namespace GameData::Tables;
using Base::Format;

namespace {

struct Rules {
    // Holds the built-in levels until the file's replace them, so Levels() can return a reference
    // while the other tables may be null.
    PrestigeLevelTable Levels = PrestigeLevelTable::Default;
    std::optional<ExchangeTable> ReputeShop, MasterShop;
    std::optional<ReputeMedalTable> Medals;
    ReputeConfig Config;
    std::vector<std::string> Errors;
};

Rules LoadRules()
{
    const std::filesystem::path data = Formats::IO::InAnyCase(Game::ZelkClientData::Folder(), "erdata"),
                                tables = Formats::IO::InAnyCase(data, "Data");
    Rules rules;
    // Each assignment happens after its Load has returned, so a throwing Load leaves the default
    // or the empty optional in place. Errors other than Base::Error are not caught here.
    const auto read = [&](const char* file, const auto& load) {
        try {
            load(file);
        } catch (const Base::Error& error) {
            rules.Errors.push_back(Format("{0} okunamadı: {1}", file, error.what()));
        }
    };
    read(PrestigeLevelTable::FileName, [&](auto) { rules.Levels = PrestigeLevelTable::Load(tables); });
    read(ExchangeTable::ReputeFile, [&](auto file) { rules.ReputeShop = ExchangeTable::Load(tables, file); });
    read(ExchangeTable::MasterFile, [&](auto file) { rules.MasterShop = ExchangeTable::Load(tables, file); });
    read(ReputeMedalTable::FileName, [&](auto) { rules.Medals = ReputeMedalTable::Load(tables); });
    rules.Config = ReputeConfig::From(Game::ZelkFormulaCfg::File());
    return rules;
}

Game::ZelkClientData::Cached<Rules> rules(&LoadRules);

template <typename T>
const T* OrNull(const std::optional<T>& table)
{
    return table ? &*table : nullptr;
}

}

// Takes the text itself, while From takes lines that are already split; both end in the same
// reading.
ReputeConfig ReputeConfig::Parse(std::string_view text) { return From(Base::ConfigText(text)); }

ReputeConfig ReputeConfig::From(const Base::ConfigText& file)
{
    ReputeConfig config{.FromFile = !file.Lines().empty()};
    const auto take = [&]<typename T>(const Base::ConfigKey& key, T& field) {    // the last line of a key holds
        // Searches from the back, so the last of several lines with the same key is found. If its
        // value isn't a number, the default stays; an earlier line isn't tried.
        const auto line = std::ranges::find_if(file.Lines().rbegin(), file.Lines().rend(),
                                               [&](const auto& each) { return Base::EqualsIgnoreCase(each.Key, key.Name()); });
        // The trim takes off a float suffix, so "60f" is read as 60. Integer fields go through
        // ToInt, the others keep their fraction.
        if (const auto number = line != file.Lines().rend() ? Base::ParseDouble(Base::Trim(line->Value, "fF")) : std::nullopt)
            field = std::is_integral_v<T> ? T(Base::ToInt(*number)) : T(*number);
    };
    for (size_t tier = 0; tier < config.SceneCallLevel.size(); tier++) {
        take("SceneCallPraisePrestigeLevel"_key.With(tier), config.SceneCallLevel[tier]);
        take("SceneCallCoolDown"_key.With(tier), config.SceneCallCooldown[tier]);
        take("WorldCallPraisePrestigeLevel"_key.With(tier), config.WorldCallLevel[tier]);
    }
    take("EditPraisePrestigeLevel"_key, config.EditPraiseLevel);
    take("KillPlayerReducePrestigeLevel"_key, config.KillPenaltyLevelDiff);
    take("KillPlayerReducePrestigeValue"_key, config.KillPenaltyValue);
    return config;
}

// The loop runs on after a match, so the last tier reached wins; this relies on levels that rise
// from tier to tier. With the defaults, level 2 reaches tiers 0 to 2 and gives 14. A level below
// all tiers gives no value.
std::optional<int32_t> ReputeConfig::SceneCooldown(int32_t level) const
{
    std::optional<int32_t> cooldown;
    for (size_t tier = 0; tier < SceneCallLevel.size(); tier++)
        if (SceneCallLevel[tier] <= level)
            cooldown = SceneCallCooldown[tier];
    return cooldown;
}

const PrestigeLevelTable& ZelkRepute::Levels() { return rules->Levels; }

const ExchangeTable* ZelkRepute::ReputeShopTable() { return OrNull(rules->ReputeShop); }

const ExchangeTable* ZelkRepute::MasterShopTable() { return OrNull(rules->MasterShop); }

const ReputeMedalTable* ZelkRepute::Medals() { return OrNull(rules->Medals); }

const ReputeConfig& ZelkRepute::Config() { return rules->Config; }

const std::vector<std::string>& ZelkRepute::TableErrors() { return rules->Errors; }

// Loads again at once instead of at the next use. Don't keep pointers or references from the
// getters over this call. No event is raised, although new level limits can change what
// PrestigeLevel() returns.
void ZelkRepute::ReloadTables()
{
    rules.Forget();
    *rules;
}

int32_t ZelkRepute::PrestigeLevelOf(int32_t value) { return Levels().LevelOf(value); }

// Gives -1 at the top level, where no next one exists, and also while prestige is unknown. Without
// that second test the unknown level -1 would lead to the minimum of level 0.
int32_t ZelkRepute::NextPrestigeLevelMin() const
{
    const int32_t next = PrestigeLevel() + 1;
    return _prestigeKnown && next < PrestigeLevelTable::LevelCount ? Levels().MinValue(next) : -1;
}

std::optional<int32_t> ZelkRepute::SceneChatCooldown() const
{
    return _prestigeKnown ? Config().SceneCooldown(PrestigeLevel()) : std::nullopt;
}

// Null can mean that the item is no medal or that the medal table couldn't be read.
const ReputeMedalRow* ZelkRepute::MedalInfo(int32_t itemId)
{
    return ReputeMedalTable::IsMedal(itemId) && Medals() ? Medals()->Find(itemId) : nullptr;
}

}
