/*
 * Fills the ring task settings from a config file, starting from the defaults in the class.
 * ReadGlb gathers the keys of one section, Numbers pulls the figures out of a value's text, and
 * From writes them over the defaults. A key that is missing leaves its default in place.
 */
#include "GameData/Tables/CircleTaskParams.h"

#include "Base/ConfigKey.h"
#include "Base/Numbers.h"
#include "Base/TextTable.h"

namespace Zelk::GameData::Tables {

namespace {

constexpr size_t MostWeekClearTasks = 10;

void Set(int32_t& value, const CircleTaskParams::Values& map, const Base::ConfigKey& key)
{
    // A value without any number also leaves the default as it was.
    value = CircleTaskParams::Int(map, key).value_or(value);
}

CircleTaskParams::Factors ToFactors(const std::vector<double>& numbers)
{
    // The array starts as zeros, so a short list isn't filled up from the defaults: "1.5,2" gives
    // 1.5, 2 and eight zeros. Numbers after the tenth are dropped.
    CircleTaskParams::Factors factors = {};
    for (size_t i = 0; i < std::min(factors.size(), numbers.size()); i++)
        factors[i] = float(numbers[i]);
    return factors;
}

std::vector<int32_t> ToTaskIds(const std::vector<double>& numbers)
{
    std::vector<int32_t> ids;
    for (const double number : numbers) {
        const int32_t id = Base::ToInt(number);
        // The value -1 ends the list, so "5,-1,7" gives just 5.
        if (id == -1 || ids.size() == MostWeekClearTasks)
            break;
        ids.push_back(id);
    }
    return ids;
}

}

CircleTaskParams CircleTaskParams::Load(const std::filesystem::path& cfgPath) { return From(Base::ConfigText::Load(cfgPath)); }

CircleTaskParams CircleTaskParams::From(const Base::ConfigText& file)
{
    CircleTaskParams params;
    const Values map = ReadGlb(file);
    for (size_t kind = 0; kind < Keys.size(); kind++) {
        // The names are bound by position and must follow the order of the entries in Keys.
        const auto& [startLevel, everyTime, everyDay, countExtra] = Keys[kind];
        Set(params.StartLevel[kind], map, startLevel);
        Set(params.EveryTimeMs[kind], map, everyTime);
        Set(params.EveryDayNum[kind], map, everyDay);
        if (const auto value = map.find(countExtra.Name()); value != map.end())
            params.CountExtra[kind] = ToFactors(Numbers(value->second));
    }
    Set(params.ZhuShouEveryDayMasterNum, map, "ZhuShouEveryDayMasterNum"_key);
    // The file's keys start with Pro10 although the fields start with Pre10; the lookup goes by
    // the key.
    Set(params.Pre10ExpMultiple, map, "Pro10ExpMultiple"_key);
    Set(params.Pre10MoneyMultiple, map, "Pro10MoneyMultiple"_key);
    if (const auto value = map.find("WeekClearTaskID"_key.Name()); value != map.end())
        params.WeekClearTaskIds = ToTaskIds(Numbers(value->second));
    return params;
}

CircleTaskParams::Values CircleTaskParams::ReadGlb(const Base::ConfigText& file)
{
    Values values;
    for (const Base::ConfigText::Line& line : file.Lines())
        if (Base::EqualsIgnoreCase(line.Section, "GLB"))
            values.emplace(line.Key, line.Value);    // the first one of a key counts
    return values;
}

std::vector<double> CircleTaskParams::Numbers(std::string_view text)
{
    std::vector<double> numbers;
    std::string digits;
    const auto finish = [&] {
        if (const auto number = Base::ParseDouble(digits))
            numbers.push_back(*number);
        digits.clear();
    };
    for (const char c : text.substr(0, text.find(';'))) {
        // A minus counts only at the start of a number. In "5-3" it ends the 5 and is dropped
        // itself, which gives 5 and 3.
        if ((c >= '0' && c <= '9') || c == '.' || (c == '-' && digits.empty()))
            digits += c;
        else
            finish();
    }
    // A number at the very end has no separator behind it, so it is finished here.
    finish();
    return numbers;
}

std::optional<int32_t> CircleTaskParams::Int(const Values& map, const Base::ConfigKey& key)
{
    const auto value = map.find(key.Name());
    const std::vector<double> numbers = value == map.end() ? std::vector<double>() : Numbers(value->second);
    // Only the first number counts: "20,30" gives 20.
    return numbers.empty() ? std::nullopt : std::optional(Base::ToInt(numbers.front()));
}

}
