#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string_view>
#include <vector>

namespace Zelk::GameData::Tables {

/// The parameters of the exam, from a "key = value" file.
class KeJuConfig {
public:
    static KeJuConfig Load(const std::filesystem::path& cfgPath);    // the defaults when the file is missing
    static KeJuConfig Parse(std::string_view text);

    int32_t MaxTimes = 20;
    int32_t AnswerTime = 10000;    // milliseconds
    int32_t DailyQuestionNum = 20;
    int32_t FetchQuestionItemLevel = 20;
    std::array<int32_t, 3> BeginTime = {-1, -1, -1};
    std::array<int32_t, 3> EndTime = {-1, -1, -1};

    /// The first `n` whole numbers in a text; `def` for each one that isn't there.
    static std::vector<int32_t> IntsOf(std::string_view s, size_t n, int32_t def);
};

}
