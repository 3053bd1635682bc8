/*
 * Wraps PCRE2 for UTF-8 text. The constructor compiles a pattern into a Code that copies of the
 * Regex share, and Find runs it once from a byte offset. FindAll repeats Find from behind each
 * match, and both Replace forms build their result from FindAll's list. The matches hold views
 * into the searched text, so that text must outlive them.
 */
#include "Base/Regex.h"

#include "Base/Errors.h"

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace Zelk::Base {

namespace {

constexpr uint32_t MostSteps = 1'000'000;    // a few milliseconds; honest patterns need some for each byte

PCRE2_SPTR Units(std::string_view text) { return reinterpret_cast<PCRE2_SPTR>(text.data()); }

const pcre2_match_context* Limits()
{
    // Made once, at the first search, and kept until the process ends; afterwards it is only read,
    // so all threads can share it.
    static const pcre2_match_context* const limits = [] {
        pcre2_match_context* made = pcre2_match_context_create(nullptr);
        pcre2_set_match_limit(made, MostSteps);
        return made;
    }();
    return limits;
}

/// "$1", "$12" and "$$" in what replaces a match.
std::string Expand(std::string_view with, const Regex::Match& match)
{
    std::string out;
    for (size_t at = 0; at < with.size();) {
        const size_t dollar = std::min(with.find('$', at), with.size());
        out += with.substr(at, dollar - at);
        size_t end = dollar + 1, group = 0;
        // Digits are read only while the number is still a possible group, so a long row of them
        // can't overflow. With three groups, "$12" reads 12, finds no such group, writes the "$"
        // and goes on with "12" as plain text.
        while (end < with.size() && with[end] >= '0' && with[end] <= '9' && group < match.Groups.size())
            group = group * 10 + size_t(with[end++] - '0');

        if (end > dollar + 1 && group < match.Groups.size())
            out += match.Groups[group];
        else if (dollar < with.size())    // no group: as it stands, "$$" as one
            out += '$', end = dollar + 1 + with.substr(dollar + 1).starts_with('$');
        at = end;
    }
    return out;
}

}

struct Regex::Code {
    Code(std::string_view pattern, uint32_t options)
    {
        int error = 0;
        PCRE2_SIZE at = 0;
        Pattern = pcre2_compile(Units(pattern), pattern.size(), options, &error, &at, nullptr);
        if (!Pattern) {
            PCRE2_UCHAR message[200];
            pcre2_get_error_message(error, message, sizeof message);
            throw ArgumentError("pattern " + std::string(pattern) + ", position " + std::to_string(at) + ": "
                                + reinterpret_cast<const char*>(message));
        }
        pcre2_jit_compile(Pattern, PCRE2_JIT_COMPLETE);    // where the system forbids it, the pattern is interpreted
    }
    ~Code() { pcre2_code_free(Pattern); }

    pcre2_code* Pattern;
};

Regex::Regex(std::string_view pattern, int options)
{
    // With the last flag, bytes that aren't valid UTF-8 simply match nothing; without it they
    // would make the whole search fail.
    uint32_t flags = PCRE2_UTF | PCRE2_UCP | PCRE2_MATCH_INVALID_UTF;
    flags |= options & IgnoreCase ? PCRE2_CASELESS : 0;
    flags |= options & Multiline ? PCRE2_MULTILINE : 0;
    flags |= options & DotAll ? PCRE2_DOTALL : 0;
    _code = std::make_shared<Code>(pattern, flags);
}

std::optional<Regex::Match> Regex::Find(std::string_view text, size_t from) const
{
    if (from > text.size())
        return std::nullopt;
    // Each search has its own match data, as the compiled pattern is shared between threads and
    // the results can't be.
    const std::unique_ptr<pcre2_match_data, decltype(&pcre2_match_data_free)> data(
        pcre2_match_data_create_from_pattern(_code->Pattern, nullptr), &pcre2_match_data_free);
    const auto match = [&](uint32_t options) {
        return pcre2_match(_code->Pattern, Units(text), text.size(), from, options, data.get(),
                           const_cast<pcre2_match_context*>(Limits()));
    };
    int groups = match(0);
    if (groups == PCRE2_ERROR_JIT_STACKLIMIT)    // the interpreter takes its memory from the heap
        groups = match(PCRE2_NO_JIT);
    // No match and a search that ran into the step limit both end here and look the same to the
    // caller.
    if (groups < 0)
        return std::nullopt;

    const PCRE2_SIZE* ends = pcre2_get_ovector_pointer(data.get());
    Match found;
    // Sized by the pattern, not by the match: (a)|(b) on "a" returns 2, yet Groups has three
    // entries and the last stays empty. So an index that is valid for the pattern is valid for
    // each match.
    found.Groups.resize(pcre2_get_ovector_count(data.get()));
    for (size_t i = 0; i < size_t(groups); i++)
        if (ends[2 * i] != PCRE2_UNSET)
            found.Groups[i] = text.substr(ends[2 * i], ends[2 * i + 1] - ends[2 * i]);
    found.At = ends[0];
    found.Text = found.Groups[0];
    return found;
}

std::vector<Regex::Match> Regex::FindAll(std::string_view text) const
{
    std::vector<Match> all;
    for (size_t from = 0; std::optional<Match> match = Find(text, from);) {
        from = match->At + match->Text.size();
        // An empty match would be found again at the same place for ever. Continuation bytes
        // (10xxxxxx) are skipped so that the next search starts at a whole character; behind the
        // text's end, Find gives none and the loop stops.
        if (match->Text.empty())    // go on behind the next character
            do
                from++;
            while (from < text.size() && (text[from] & 0xC0) == 0x80);
        all.push_back(std::move(*match));
    }
    return all;
}

std::string Regex::Replace(std::string_view text, std::string_view with) const
{
    return Replace(text, [with](const Match& match) { return Expand(with, match); });
}

std::string Regex::Replace(std::string_view text, const std::function<std::string(const Match&)>& with) const
{
    std::string out;
    size_t done = 0;
    for (const Match& match : FindAll(text)) {
        // First the text between the last match and this one, then the replacement: "a1b2" with
        // "#" for each digit grows to "a#", then "a#b#".
        out += text.substr(done, match.At - done);
        out += with(match);
        done = match.At + match.Text.size();
    }
    return out += text.substr(done);
}

}
