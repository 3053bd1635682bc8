/*
 * Changes and compares the case of UTF-8 text, one code point at a time. ToUpper for a single
 * character is the base: Step compares two characters by it, and the comparisons and searches are
 * built on Step. ASCII is handled by arithmetic, the rest by the system's C.UTF-8 locale; if that
 * can't be had, characters beyond ASCII stay as they are.
 */
#include "Base/Text.h"

#include <clocale>
#include <cwctype>

namespace Zelk::Base {

namespace {

constexpr char32_t DotlessI = U'ı', DottedI = U'İ';

/// Unicode's own rules, whatever language the device speaks.
locale_t Unicode()
{
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return locale;
}

/// Moves both behind their next character; the difference of the two in upper case.
int Step(std::string_view a, size_t& atA, std::string_view b, size_t& atB)
{
    // Equal ASCII bytes need no decoding, which is the common case. Beyond ASCII an equal first
    // byte says little, so both characters are decoded.
    if (a[atA] == b[atB] && uint8_t(a[atA]) < 0x80) {
        atA++, atB++;
        return 0;
    }
    const char32_t x = NextCodePoint(a, atA), y = NextCodePoint(b, atB);
    return x == y ? 0 : int(ToUpper(x)) - int(ToUpper(y));
}

/// How much of `text`, from `at` on, spells `start`; npos when it begins with something else.
size_t MatchIgnoreCase(std::string_view text, size_t at, std::string_view start)
{
    const size_t from = at;
    for (size_t atStart = 0; atStart < start.size();)
        if (at >= text.size() || Step(text, at, start, atStart) != 0)
            return text.npos;
    // Counts bytes of `text`, which may differ from start.size(): "ſ" takes two bytes and matches
    // "s" with one. An empty start gives 0, not npos.
    return at - from;
}

}

char32_t ToUpper(char32_t c)
{
    if (c < 0x80)
        return c >= 'a' && c <= 'z' ? c - 0x20 : c;
    return c == DotlessI || !Unicode() ? c : char32_t(towupper_l(wint_t(c), Unicode()));
}

char32_t ToLower(char32_t c)
{
    if (c < 0x80)
        return c >= 'A' && c <= 'Z' ? c + 0x20 : c;
    // Likewise İ stays, instead of turning into a plain i.
    return c == DottedI || !Unicode() ? c : char32_t(towlower_l(wint_t(c), Unicode()));
}

std::string MapText(std::string_view text, char32_t (*change)(char32_t))
{
    std::string out;
    out.reserve(text.size());
    for (size_t at = 0; at < text.size();)
        AppendUtf8(out, change(NextCodePoint(text, at)));
    return out;
}

std::string ToUpper(std::string_view text) { return MapText(text, ToUpper); }
std::string ToLower(std::string_view text) { return MapText(text, ToLower); }

std::string ToLowerAscii(std::string_view text)
{
    std::string out(text);
    for (char& c : out)
        if (c >= 'A' && c <= 'Z')
            c = char(c + 0x20);
    return out;
}

int CompareIgnoreCase(std::string_view a, std::string_view b)
{
    size_t atA = 0, atB = 0;
    while (atA < a.size() && atB < b.size())
        if (const int difference = Step(a, atA, b, atB))
            return difference;
    // With one text used up the shorter comes first: "ab" against "ABC" gives 0 - 1 = -1.
    return int(atA < a.size()) - int(atB < b.size());
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) { return CompareIgnoreCase(a, b) == 0; }
bool StartsWithIgnoreCase(std::string_view text, std::string_view start) { return MatchIgnoreCase(text, 0, start) != text.npos; }

bool EndsWithIgnoreCase(std::string_view text, std::string_view end)
{
    // Measured in UTF-16 units because the two cases of a letter can differ in bytes; cutting by
    // end.size() could split a character.
    const size_t letters = Utf16Length(end), all = Utf16Length(text);
    return letters <= all && EqualsIgnoreCase(text.substr(Utf16ToByte(text, all - letters)), end);
}

size_t FindIgnoreCase(std::string_view text, std::string_view part, size_t from)
{
    for (size_t at = from; at <= text.size();) {
        if (MatchIgnoreCase(text, at, part) != text.npos)
            return at;
        // The end itself is tried as well, so an empty part is found there; then the search stops
        // before reading past the text.
        if (at == text.size())
            break;
        NextCodePoint(text, at);
    }
    return text.npos;
}

}
