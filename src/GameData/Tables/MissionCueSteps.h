#pragma once

#include <cstdint>
#include <filesystem>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Zelk::GameData::Tables {

/// How many steps the cue text of each quest has.
class MissionCueSteps {
public:
    static const std::filesystem::path RelativePath;    // of the texts, below the client's root

    static MissionCueSteps Load(const std::filesystem::path& txtResPath, const std::vector<int32_t>& cueIds);
    static MissionCueSteps FromCounts(std::unordered_map<int32_t, int32_t> steps);

    int32_t StepsFor(int32_t cueId) const;    // 0 for a cue that it doesn't know
    static int32_t CountSteps(std::string_view text);

private:
    std::unordered_map<int32_t, int32_t> _steps;    // by cue id
};

}
