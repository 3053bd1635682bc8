/*
 * Writes and finds the codes that stand inside chat text, as plain functions without shared state.
 * Emoticons and links are recognised by a two-character mark followed by a fixed run of digits,
 * and a mark without them is passed over as ordinary text. To go through a text, a caller searches
 * again from behind the last find.
 */
#include "Features/Chat/ChatCodes.h"

#include "Base/Format.h"
#include "Base/Numbers.h"

namespace Zelk::Chat {

namespace {

constexpr size_t IdDigits = 4;

// The length is tested first, so that a code cut off at the end of the text fails instead of
// matching with fewer digits.
bool HasDigits(std::string_view text, size_t at, size_t count)
{
    return at + count <= text.size() && text.substr(at, count).find_first_not_of("0123456789") == text.npos;
}

}

std::string ChatCodes::EmoticonCode(int32_t gfx, int32_t width, int32_t height)
{
    constexpr int32_t Margin = 2, Largest = 999;
    // The width is capped at 997 before the margin is added, so it stays within three digits. Id
    // 57 at 30 by 28 gives "&30320280057"; the id must fit four digits to keep the length of 12.
    return Base::Format("&3{0:000}{1:000}{2:0000}", std::min(width, Largest - Margin) + Margin, std::min(height, Largest), gfx);
}

std::optional<ChatCodes::Emoticon> ChatCodes::FindEmoticon(std::string_view text, size_t from)
{
    constexpr std::string_view Mark = "&3";
    for (size_t at = text.find(Mark, from); at != text.npos; at = text.find(Mark, at + 1))
        if (HasDigits(text, at + Mark.size(), Emoticon::Length - Mark.size()))
            return Emoticon{at, *Base::ParseInt(text.substr(at + Emoticon::Length - IdDigits, IdDigits))};
    return std::nullopt;
}

std::string ChatCodes::ReplaceNames(std::string_view text, std::optional<std::string> (*codeOf)(std::string_view name))
{
    std::string replaced;
    for (size_t at = 0; at < text.size(); at++) {
        std::optional<std::string> code;
        size_t length = 0;
        if (text[at] == '\\') {
            const std::string_view rest = text.substr(at + 1), word = rest.substr(0, rest.find_first_of(" \\"));
            // Tries one letter more each time, up to the next space or backslash. If "ab" is
            // known, "\abc" becomes its code followed by "c": length is 2, and the loop's own step
            // passes the backslash. Without a match the backslash is copied like any letter.
            while (!code && length < word.size())
                code = codeOf(word.substr(0, ++length));
        }
        if (code) {
            replaced += *code;
            at += length;
        } else {
            replaced += text[at];
        }
    }
    return replaced;
}

std::optional<ChatCodes::Link> ChatCodes::FindLink(std::string_view text, size_t from)
{
    constexpr std::string_view Open = "&<", Close = "&>";
    for (size_t at = text.find(Open, from); at != text.npos; at = text.find(Open, at + 1)) {
        // A missing end mark gives npos, which is never less than the place of the line break, so
        // open links and links across lines are both refused.
        const size_t digits = at + Open.size(), label = digits + IdDigits, close = text.find(Close, label);
        if (HasDigits(text, digits, IdDigits) && close < text.find('\n', label))
            return Link{at, close + Close.size(), *Base::ParseInt(text.substr(digits, IdDigits)),
                        text.substr(label, close - label)};
    }
    return std::nullopt;
}

}
