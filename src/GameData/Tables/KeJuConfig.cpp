/*
 * Turns the exam's "key = value" text into settings, starting from the member defaults and
 * overwriting what the text gives. Load passes the file's text to Parse, which looks up each key
 * and lets IntsOf pick the digits out of its value.
 */
#include "GameData/Tables/KeJuConfig.h"

#include "Base/Files.h"
#include "Base/TextTable.h"

namespace Zelk::GameData::Tables {

KeJuConfig KeJuConfig::Load(const std::filesystem::path& cfgPath)
{
    return Base::Files::Exists(cfgPath) ? Parse(Base::FromLatin1(Base::Files::Read(cfgPath))) : KeJuConfig();
}

KeJuConfig KeJuConfig::Parse(std::string_view text)
{
    const Base::ConfigText values(text);
    KeJuConfig config;
    // The current number serves as the default, so a missing key or a value without digits leaves
    // it as it was.
    const auto setNumber = [&](int32_t& number, std::string_view key) {
        if (const std::string* value = values.Find(key))
            number = IntsOf(*value, 1, number).front();
    };
    // A key that is present replaces all three places: "12:30" gives {12, 30, -1}.
    const auto setTime = [&](std::array<int32_t, 3>& time, std::string_view key) {
        if (const std::string* value = values.Find(key))
            std::ranges::copy(IntsOf(*value, time.size(), -1), time.begin());
    };
    setNumber(config.MaxTimes, "nMaxTimesOfAnswerQuestions");
    setNumber(config.AnswerTime, "nAnswerTime");
    setNumber(config.DailyQuestionNum, "nDailyQuestionNum");
    setNumber(config.FetchQuestionItemLevel, "nFetchQuestionItemLevel");
    setTime(config.BeginTime, "nKeJuBeginTime");
    setTime(config.EndTime, "nKeJuEndTime");
    return config;
}

std::vector<int32_t> KeJuConfig::IntsOf(std::string_view s, size_t n, int32_t def)
{
    constexpr std::string_view digits = "0123456789";
    std::vector<int32_t> numbers;
    size_t at = 0;
    while (numbers.size() < n) {
        at = s.find_first_of(digits, at);
        if (at == s.npos)
            break;
        // The minus must touch the first digit; "5-3" reads as 5 and -3.
        const bool isNegative = at > 0 && s[at - 1] == '-';
        // Unsigned, since overflow of a signed number would be undefined behaviour.
        uint32_t number = 0;    // wraps
        for (; at < s.size() && digits.find(s[at]) != digits.npos; at++)
            number = number * 10 + uint32_t(s[at] - '0');
        numbers.push_back(int32_t(isNegative ? 0 - number : number));
    }
    numbers.resize(n, def);
    return numbers;
}

}
