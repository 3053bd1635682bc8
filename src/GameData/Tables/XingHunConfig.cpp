/*
 * Builds the star soul parameters by laying a config text over the defaults of the class. Load,
 * Parse and From form a chain: file to text, text to keys, keys to fields. Without a file the
 * defaults stand as they are; with one, most missing keys keep their default, but the daily augury
 * count and the two money rates fall back to other values.
 */
#include "GameData/Tables/XingHunConfig.h"

#include "Base/ConfigKey.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/TextTable.h"

namespace Zelk::GameData::Tables {

namespace {

using Base::ConfigText;

// What a file without these keys means; it isn't what a missing file means.
constexpr float AuguryNumPerDayOfFile = 10;
// Serves both money rates, whose class defaults are 8 and 500.
constexpr float AuguryRatesOfFile = 0;

/// Fills a whole array: what the list lacks or spoils is 0.
template <size_t N>
void SetArray(std::array<int32_t, N>& numbers, const ConfigText& values, const Base::ConfigKey& key)
{
    // A missing key leaves the array's defaults alone, while a key that is there replaces every
    // element. For AuguryMoney, "(5,7)" gives 5, 7, 0, 0, 0; pieces beyond the array's size are
    // ignored.
    const std::string* value = values.Find(key.Name());
    if (!value)
        return;
    const auto pieces = Base::Split(Base::Trim(*value, "() "), ',');
    for (size_t i = 0; i < N; i++)
        numbers[i] = i < pieces.size() ? Base::ParseInt(pieces[i]).value_or(0) : 0;
}

float NumberOf(const ConfigText& values, const Base::ConfigKey& key, float otherwise)
{
    const std::string* value = values.Find(key.Name());
    // Takes only the leading run of number characters, so "15;" is parsed as 15. Without any other
    // character the search gives npos and substr keeps the whole value.
    const auto number = value ? Base::ParseFloat(value->substr(0, value->find_first_not_of("0123456789.-+"))) : std::nullopt;
    return number.value_or(otherwise);
}

}

XingHunConfig XingHunConfig::Load(const std::filesystem::path& cfgPath)
{
    return Base::Files::Exists(cfgPath) ? Parse(Base::FromLatin1(Base::Files::Read(cfgPath))) : XingHunConfig();
}

XingHunConfig XingHunConfig::Parse(std::string_view text) { return From(ConfigText(text)); }

XingHunConfig XingHunConfig::From(const ConfigText& values)
{
    XingHunConfig config;
    // Array indexes start at 0 but the numbers in the keys at 1.
    for (size_t i = 0; i < config.CreatePro.size(); i++)
        SetArray(config.CreatePro[i], values, "XingHunCreatePro_"_key.With(i + 1));
    // RandItems and RandItemKeys go by the same index, so their sizes and order must stay in step.
    for (size_t i = 0; i < config.RandItems.size(); i++)
        SetArray(config.RandItems[i], values, RandItemKeys[i]);
    for (size_t i = 0; i < config.XingPanPos.size(); i++)
        SetArray(config.XingPanPos[i], values, "XingPanPos_"_key.With(i + 1));
    SetArray(config.AuguryMoney, values, "AuguryMoney"_key);
    SetArray(config.AuguryProbability, values, "AuguryProbability"_key);
    SetArray(config.XingPanOpenLevel, values, "XingPanOpenLevel"_key);

    // The current default is also the fallback, so a missing key changes nothing here.
    config.MaxRandItem = Base::ToInt(NumberOf(values, "MaxRandItem"_key, float(config.MaxRandItem)));
    config.MaxXingHunLevel = Base::ToInt(NumberOf(values, "MaxXingHunLevel"_key, float(config.MaxXingHunLevel)));
    config.AuguryPoint = NumberOf(values, "AuguryPoint"_key, config.AuguryPoint);
    config.AuguryNumPerDay = Base::ToInt(NumberOf(values, "AuguryNumPerDay"_key, AuguryNumPerDayOfFile));
    // A count of 0 or less in the file also becomes 10.
    if (config.AuguryNumPerDay < 1)
        config.AuguryNumPerDay = int32_t(AuguryNumPerDayOfFile);
    config.AuguryMoneyAddRate = NumberOf(values, "AuguryMoneyAddRate"_key, AuguryRatesOfFile);
    config.AuguryMoneyAddMaxRate = NumberOf(values, "AuguryMoneyAddMaxRate"_key, AuguryRatesOfFile);
    return config;
}

}
