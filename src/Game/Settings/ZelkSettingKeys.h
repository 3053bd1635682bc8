#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

namespace Zelk::Settings {

enum class ZelkSettingKind : int32_t { Bool, Int, Float };

/// One setting of GameOption.cfg.
struct ZelkSettingKey {
    static constexpr float NoBound = std::numeric_limits<float>::quiet_NaN();

    constexpr ZelkSettingKey(std::string_view section, std::string_view key, ZelkSettingKind kind, std::string_view otherwise,
                             std::string_view group, float min = NoBound, float max = NoBound)
        : Section(section), Key(key), Default(otherwise), Group(group), Kind(kind), Min(min), Max(max)
    {}

    std::string_view Section;    // where the file has it
    std::string_view Key;
    std::string_view Default;
    std::string_view Group;    // what is reset together, and where the shipped defaults have it; may be empty
    ZelkSettingKind Kind;
    float Min, Max;    // inclusive; NaN: none

    std::string ToString() const;    // "[Graphic] r_Gamma (Float, varsayılan 1.10000, sayfa AVSet)"
};

/// All settings, in the order in which a new file lists them.
struct ZelkSettingKeys {
    static const std::array<ZelkSettingKey, 129> All;
};

}
