/*
 * Checks, builds and takes apart names made of a prefix, an id and perhaps a suffix. SuffixOf
 * finds the suffix, and TryParse strips suffix and prefix so that only the id remains. Failures
 * come back as none.
 */
#include "Features/Voice/ZelkVoiceNames.h"

#include "Base/Numbers.h"

namespace Zelk::Voice::ZelkVoiceNames {

namespace {

// Counted without the full stop.
constexpr size_t MaxSuffix = 64;

bool IsLetter(char c) { return c >= 'a' && c <= 'z'; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }

bool IsWord(std::string_view text, size_t longest, char alsoAllowed)
{
    return !text.empty() && text.size() <= longest
           && std::ranges::all_of(text, [=](char c) { return IsLetter(c) || IsDigit(c) || c == alsoAllowed; });
}

}

// IsWord refuses an empty text, so prefix[0] is read only when there is one.
bool PrefixOk(std::string_view prefix) { return IsWord(prefix, MaxPrefix, '_') && IsLetter(prefix[0]); }

std::optional<std::string> Format(std::string_view prefix, uint32_t id)
{
    return PrefixOk(prefix) && IdOk(id) ? std::optional(std::string(prefix) + std::to_string(id)) : std::nullopt;
}

std::optional<uint32_t> TryParse(std::string_view name, std::string_view prefix, std::string_view suffix)
{
    if (!name.ends_with(suffix))
        return std::nullopt;
    name.remove_suffix(suffix.size());
    if (!PrefixOk(prefix) || !name.starts_with(prefix))
        return std::nullopt;
    name.remove_prefix(prefix.size());
    // "vg_17.eu-2" with "vg_" and ".eu-2" leaves "17". A leading zero is refused, so "vg_017" is
    // not a second name for id 17.
    const auto id = !name.starts_with('0') && std::ranges::all_of(name, IsDigit) ? Base::ParseUInt(name) : std::nullopt;
    return id && IdOk(*id) ? id : std::nullopt;
}

std::optional<std::string> SuffixOf(std::string_view name)
{
    const size_t stop = name.find('.');
    // "vg_17" has an empty suffix, but "vg_17." has a bad one, because a word can't be empty. A
    // second full stop is refused too.
    if (name.empty() || (stop != name.npos && !IsWord(name.substr(stop + 1), MaxSuffix, '-')))
        return std::nullopt;
    return std::string(stop == name.npos ? "" : name.substr(stop));
}

}
