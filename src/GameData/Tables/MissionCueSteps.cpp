/*
 * Counts the steps in quest cue texts and keeps the counts by cue id. Load reads the wanted texts,
 * CountSteps splits each in thought, and StepsFor answers from the stored counts without touching
 * the text again.
 */
#include "GameData/Tables/MissionCueSteps.h"

#include "GameData/Tables/TxtResReader.h"

#include <unordered_set>

namespace Zelk::GameData::Tables {

namespace {
constexpr std::string_view StepSeparator = "!~";
}

const std::filesystem::path MissionCueSteps::RelativePath = std::filesystem::path("region") / "ChineseTaiwan" / "TxtRes.bin";

MissionCueSteps MissionCueSteps::Load(const std::filesystem::path& txtResPath, const std::vector<int32_t>& cueIds)
{
    // A set, because the filter below asks about ids one by one and the list may repeat them.
    const std::unordered_set<int32_t> wanted(cueIds.begin(), cueIds.end());
    MissionCueSteps cues;
    for (const auto& [id, text] : TxtResReader::Read(txtResPath, [&](uint32_t id) { return wanted.contains(int32_t(id)); }))
        cues._steps[int32_t(id)] = CountSteps(text);
    return cues;
}

MissionCueSteps MissionCueSteps::FromCounts(std::unordered_map<int32_t, int32_t> steps)
{
    MissionCueSteps cues;
    cues._steps = std::move(steps);
    return cues;
}

int32_t MissionCueSteps::StepsFor(int32_t cueId) const
{
    const auto steps = _steps.find(cueId);
    return steps == _steps.end() ? 0 : steps->second;
}

int32_t MissionCueSteps::CountSteps(std::string_view text)
{
    int32_t separators = 0;
    for (size_t at = text.find(StepSeparator); at != text.npos; at = text.find(StepSeparator, at + StepSeparator.size()))
        separators++;
    // Two steps need one separator, so "a!~b" gives 2, while a text without a separator gives 0,
    // not 1.
    return separators == 0 ? 0 : separators + 1;
}

}
