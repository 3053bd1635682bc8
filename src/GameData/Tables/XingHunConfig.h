#pragma once

#include "Base/ConfigKey.h"

#include <array>
#include <cstdint>
#include <filesystem>
#include <string_view>

namespace Zelk::Base {
class ConfigText;
}

namespace Zelk::GameData::Tables {

/// The parameters of star souls, their chart and the augury, from `FormulaParameter.cfg`.
class XingHunConfig {
public:
    static constexpr std::array<Base::ConfigKey, 6> RandItemKeys = {"WhiteRandItem"_key,  "BlueRandItem"_key,   "YellowRandItem"_key,
                                                                "PurpleRandItem"_key, "MaypopRandItem"_key, "OrangeRandItem"_key};

    static XingHunConfig Load(const std::filesystem::path& cfgPath);    // the values below when the file is missing
    static XingHunConfig Parse(std::string_view text);
    static XingHunConfig From(const Base::ConfigText& file);

    std::array<std::array<int32_t, 6>, 5> CreatePro = {{
        {100, 22, 2, 0, 0, 0},
        {100, 55, 5, 0, 0, 0},
        {100, 65, 15, 0, 0, 0},
        {100, 82, 27, 2, 0, 0},
        {100, 100, 57, 17, 2, 0},
    }};
    std::array<std::array<int32_t, 20>, 6> RandItems = {};
    int32_t MaxRandItem = 15;
    std::array<int32_t, 5> AuguryMoney = {30000, 100000, 250000, 500000, 800000};
    std::array<int32_t, 5> AuguryProbability = {3000, 4000, 4000, 4000, 0};
    std::array<int32_t, 7> XingPanOpenLevel = {40, 50, 60, 70, 80, 90, 90};    // of the player, by page of the chart
    std::array<std::array<int32_t, 9>, 7> XingPanPos = {{                      // 1: a closed cell of a page
        {1, 0, 0, 0, 0, 1, 0, 1, 1},
        {1, 0, 1, 1, 0, 1, 0, 0, 0},
        {0, 1, 0, 1, 0, 1, 0, 1, 0},
        {1, 0, 1, 0, 1, 0, 0, 1, 0},
        {1, 0, 1, 0, 0, 0, 1, 0, 1},
        {1, 1, 0, 0, 0, 0, 0, 1, 1},
        {0, 1, 1, 0, 1, 0, 1, 0, 0},
    }};
    int32_t MaxXingHunLevel = 30;
    float AuguryPoint = 0.5f;
    int32_t AuguryNumPerDay = 30;
    float AuguryMoneyAddRate = 8;    // percent
    float AuguryMoneyAddMaxRate = 500;
};

}
