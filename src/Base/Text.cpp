#include "Base/Text.h"

namespace Zelk::Base {

bool IsWhiteSpace(char32_t c)
{
    if (c < 0x80)
        return c == ' ' || (c >= '\t' && c <= '\r');
    return c == 0x85 || c == 0xA0 || c == 0x1680 || (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F
           || c == 0x205F || c == 0x3000;
}

std::string_view TrimStart(std::string_view text)
{
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        if (!IsWhiteSpace(NextCodePoint(text, at)))
            return text.substr(start);
    }
    return {};
}

std::string_view TrimEnd(std::string_view text)
{
    while (!text.empty()) {
        size_t start = text.size() - 1;
        while (start > 0 && (uint8_t(text[start]) & 0xC0) == 0x80)    // back to the first byte of the character
            start--;
        size_t at = start;
        if (!IsWhiteSpace(NextCodePoint(text, at)) || at != text.size())
            break;
        text = text.substr(0, start);
    }
    return text;
}

std::string_view Trim(std::string_view text) { return TrimEnd(TrimStart(text)); }
bool IsBlank(std::string_view text) { return TrimStart(text).empty(); }

std::string_view Trim(std::string_view text, std::string_view bytes)
{
    const size_t first = text.find_first_not_of(bytes);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(bytes) - first + 1);
}

std::vector<std::string_view> SplitAny(std::string_view text, std::string_view separators, bool dropEmpty)
{
    std::vector<std::string_view> pieces;
    for (size_t at = 0;;) {
        const size_t end = text.find_first_of(separators, at);
        const std::string_view piece = text.substr(at, end - at);
        if (!dropEmpty || !piece.empty())
            pieces.push_back(piece);
        if (end == text.npos)
            return pieces;
        at = end + 1;
    }
}

std::vector<std::string_view> Split(std::string_view text, char separator, bool dropEmpty)
{
    return SplitAny(text, std::string_view(&separator, 1), dropEmpty);
}

std::vector<std::string_view> SplitLines(std::string_view text)
{
    std::vector<std::string_view> lines;
    while (!text.empty()) {
        const size_t end = std::min(text.find_first_of("\r\n"), text.size());
        lines.push_back(text.substr(0, end));
        text.remove_prefix(end);
        text.remove_prefix(text.starts_with("\r\n") ? 2 : text.empty() ? 0 : 1);
    }
    return lines;
}

std::string Join(const std::vector<std::string>& pieces, std::string_view separator)
{
    std::string out;
    for (size_t i = 0; i < pieces.size(); i++) {
        if (i)
            out += separator;
        out += pieces[i];
    }
    return out;
}

std::string Replace(std::string_view text, std::string_view what, std::string_view with)
{
    std::string out;
    for (size_t at = 0;;) {
        const size_t found = what.empty() ? text.npos : text.find(what, at);
        out += text.substr(at, found - at);
        if (found == text.npos)
            return out;
        out += with;
        at = found + what.size();
    }
}

std::string ToHex(std::string_view bytes)
{
    static constexpr char Digits[] = "0123456789abcdef";
    std::string out;
    out.reserve(bytes.size() * 2);
    for (const char c : bytes) {
        out += Digits[uint8_t(c) >> 4];
        out += Digits[uint8_t(c) & 15];
    }
    return out;
}

std::string EscapeUri(std::string_view text)
{
    static constexpr char Digits[] = "0123456789ABCDEF";
    std::string out;
    for (const char c : text) {
        const bool unreserved =
            (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || Contains("-_.~", {&c, 1});
        if (unreserved) {
            out += c;
        } else {
            out += '%';
            out += Digits[uint8_t(c) >> 4];
            out += Digits[uint8_t(c) & 15];
        }
    }
    return out;
}

std::string UnescapeUri(std::string_view text)
{
    const auto digit = [](char c) {
        return c >= '0' && c <= '9' ? c - '0' : (c | 0x20) >= 'a' && (c | 0x20) <= 'f' ? (c | 0x20) - 'a' + 10 : -1;
    };
    std::string out;
    for (size_t at = 0; at < text.size(); at++) {
        const int high = text[at] == '%' && at + 2 < text.size() ? digit(text[at + 1]) : -1;
        const int low = high >= 0 ? digit(text[at + 2]) : -1;
        if (low >= 0)
            at += 2;
        out += low >= 0 ? char(high << 4 | low) : text[at];
    }
    return out;
}

std::string SafeFileName(std::string_view name, char replacement)
{
    std::string out(name);
    const bool onlyDots = name.find_first_not_of('.') == name.npos;    // ".." would leave the folder
    for (char& c : out)
        if (uint8_t(c) < 0x20 || Contains("<>:\"/\\|?*", {&c, 1}) || onlyDots)
            c = replacement;
    return out;
}

}
