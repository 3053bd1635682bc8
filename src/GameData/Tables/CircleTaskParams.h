#pragma once

#include "Base/ConfigKey.h"
#include "Base/Text.h"

#include <array>
#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

namespace Zelk::Base {
class ConfigText;
}

namespace Zelk::GameData::Tables {

/// The settings of the ring tasks, from the [GLB] section of `FormulaParameter.cfg`. Arrays of three are by CircleKind.
class CircleTaskParams {
public:
    using Factors = std::array<float, 10>;
    using Values = std::map<std::string, std::string, Base::LessIgnoreCase>;

    /// The keys of a kind: start level, time, number a day, count extra.
    static constexpr std::array<std::array<Base::ConfigKey, 4>, 3> Keys = {{
        {"MasterStartLV"_key, "MasterEveryTime"_key, "EveryDayMasterNum"_key, "EveryCountExtra"_key},
        {"EmployStartLV"_key, "EmployEveryTime"_key, "EveryDayEmployNum"_key, "EmployEveryCountExtra"_key},
        {"HotelStartLV"_key, "HotelEveryTime"_key, "EveryDayHotelNum"_key, "HotelEveryCountExtra"_key},
    }};
    static constexpr Factors DefaultCountExtra = {1.0f, 1.1f, 1.2f, 1.3f, 1.4f, 1.5f, 1.6f, 1.7f, 1.8f, 2.0f};

    static CircleTaskParams Load(const std::filesystem::path& cfgPath);    // the defaults when the file is missing
    static CircleTaskParams From(const Base::ConfigText& file);

    std::array<int32_t, 3> StartLevel = {20, 25, 20};
    std::array<int32_t, 3> EveryTimeMs = {2000, 60000, 2000};
    std::array<int32_t, 3> EveryDayNum = {100, 100, 10};
    std::array<Factors, 3> CountExtra = {DefaultCountExtra, DefaultCountExtra, DefaultCountExtra};
    int32_t ZhuShouEveryDayMasterNum = 10;
    int32_t Pre10ExpMultiple = 20;
    int32_t Pre10MoneyMultiple = 100;
    std::vector<int32_t> WeekClearTaskIds = {1147, 8062, 8063};

    static Values ReadGlb(const Base::ConfigText& file);
    static std::vector<double> Numbers(std::string_view text);    // up to a ";"
    static std::optional<int32_t> Int(const Values& map, const Base::ConfigKey& key);
};

}
