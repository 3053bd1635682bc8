#include "Base/Text.h"

#include <array>
#include <cstring>
#include <iconv.h>

namespace Zelk::Base {

namespace {

constexpr char32_t Broken = 0xFFFD;

bool IsAscii(std::string_view bytes)    // most texts of files and wire are, so this runs for each of them
{
    constexpr uint64_t HighBits = 0x8080808080808080;
    uint64_t eight = 0;
    while (bytes.size() >= sizeof eight) {
        std::memcpy(&eight, bytes.data(), sizeof eight);
        if (eight & HighBits)
            return false;
        bytes.remove_prefix(sizeof eight);
    }
    for (const char c : bytes)
        if (uint8_t(c) >= 0x80)
            return false;
    return true;
}

bool IsHighSurrogate(char16_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
bool IsLowSurrogate(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

/// Code page 936, read once from the system's converter. Without one every Chinese character is U+FFFD.
class Gbk {
public:
    static const Gbk& Table()
    {
        static const Gbk table;
        return table;
    }

    static bool IsLead(uint8_t byte) { return byte >= FirstLead && byte <= LastLead; }
    static bool IsTrail(uint8_t byte) { return byte >= FirstTrail; }
    char16_t Decode(uint8_t lead, uint8_t trail) const
    {
        return _decoded[size_t(lead - FirstLead) * Trails + trail - FirstTrail];
    }
    uint16_t Encode(char32_t codePoint) const { return codePoint < _encoded.size() ? _encoded[codePoint] : 0; }    // 0 for none

private:
    static constexpr int FirstLead = 0x81, LastLead = 0xFE, FirstTrail = 0x40, Trails = 0x100 - FirstTrail;

    Gbk()
    {
        _decoded.fill(char16_t(Broken));
        const iconv_t converter = iconv_open("UTF-16LE", "GBK");
        if (converter == iconv_t(-1))
            return;
        for (int lead = FirstLead; lead <= LastLead; lead++)
            for (int trail = FirstTrail; trail < 0x100; trail++) {
                char from[2] = {char(lead), char(trail)}, to[4];
                char *in = from, *out = to;
                size_t inLeft = sizeof from, outLeft = sizeof to;
                if (iconv(converter, &in, &inLeft, &out, &outLeft) == size_t(-1) || outLeft != 2) {
                    iconv(converter, nullptr, nullptr, nullptr, nullptr);
                    continue;
                }
                const char16_t unit = char16_t(uint8_t(to[0]) | uint8_t(to[1]) << 8);
                _decoded[size_t(lead - FirstLead) * Trails + size_t(trail - FirstTrail)] = unit;
                _encoded[unit] = uint16_t(lead << 8 | trail);
            }
        iconv_close(converter);
    }

    std::array<char16_t, size_t(LastLead - FirstLead + 1) * Trails> _decoded;
    std::array<uint16_t, 0x10000> _encoded = {};
};

constexpr uint8_t GbkEuro = 0x80;
constexpr char32_t Euro = 0x20AC;

}

void AppendUtf8(std::string& out, char32_t c)
{
    if (c < 0x80) {
        out += char(c);
    } else if (c < 0x800) {
        out += char(0xC0 | c >> 6);
        out += char(0x80 | (c & 0x3F));
    } else if (c < 0x10000) {
        if (c >= 0xD800 && c < 0xE000)    // half a pair
            c = Broken;
        out += char(0xE0 | c >> 12);
        out += char(0x80 | (c >> 6 & 0x3F));
        out += char(0x80 | (c & 0x3F));
    } else if (c < 0x110000) {
        out += char(0xF0 | c >> 18);
        out += char(0x80 | (c >> 12 & 0x3F));
        out += char(0x80 | (c >> 6 & 0x3F));
        out += char(0x80 | (c & 0x3F));
    } else {
        AppendUtf8(out, Broken);
    }
}

char32_t NextCodePoint(std::string_view text, size_t& at)
{
    const uint8_t lead = uint8_t(text[at++]);
    if (lead < 0x80)
        return lead;
    if (lead < 0xC2 || lead > 0xF4)
        return Broken;

    const int more = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    char32_t c = lead & (0x3F >> more);
    // The first byte behind the lead rules out longer spellings than needed, surrogates and what lies beyond U+10FFFF.
    uint8_t least = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
    uint8_t most = lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
    for (int i = 0; i < more; i++) {
        if (at >= text.size() || uint8_t(text[at]) < least || uint8_t(text[at]) > most)
            return Broken;
        c = c << 6 | (uint8_t(text[at++]) & 0x3F);
        least = 0x80;
        most = 0xBF;
    }
    return c;
}

std::u16string ToUtf16(std::string_view text)
{
    std::u16string out;
    out.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        const char32_t c = NextCodePoint(text, at);
        if (c < 0x10000) {
            out += char16_t(c);
        } else {
            out += char16_t(0xD7C0 + (c >> 10));
            out += char16_t(0xDC00 + (c & 0x3FF));
        }
    }
    return out;
}

std::string FromUtf16(std::u16string_view text)
{
    std::string out;
    out.reserve(text.size());
    for (size_t at = 0; at < text.size(); at++) {
        char32_t c = text[at];
        if (IsHighSurrogate(text[at]) && at + 1 < text.size() && IsLowSurrogate(text[at + 1]))
            c = 0x10000 + ((c - 0xD800) << 10) + (text[++at] - 0xDC00u);
        AppendUtf8(out, c);
    }
    return out;
}

std::string FromUtf16Bytes(std::string_view littleEndian)
{
    std::u16string units(littleEndian.size() / 2, u'\0');
    for (size_t i = 0; i < units.size(); i++)
        units[i] = char16_t(uint8_t(littleEndian[2 * i]) | uint8_t(littleEndian[2 * i + 1]) << 8);
    return FromUtf16(units);
}

std::string FromLatin1(std::string_view bytes)
{
    if (IsAscii(bytes))
        return std::string(bytes);
    std::string out;
    out.reserve(bytes.size() + bytes.size() / 4);
    for (const char c : bytes)
        AppendUtf8(out, uint8_t(c));
    return out;
}

std::string FromGbk(std::string_view bytes)
{
    if (IsAscii(bytes))
        return std::string(bytes);
    const Gbk& table = Gbk::Table();
    std::string out;
    out.reserve(bytes.size() + bytes.size() / 2);
    for (size_t at = 0; at < bytes.size(); at++) {
        const uint8_t byte = uint8_t(bytes[at]);
        if (byte < 0x80)
            out += char(byte);
        else if (byte == GbkEuro)
            AppendUtf8(out, Euro);
        else if (Gbk::IsLead(byte) && at + 1 < bytes.size() && Gbk::IsTrail(uint8_t(bytes[at + 1])))
            AppendUtf8(out, table.Decode(byte, uint8_t(bytes[++at])));
        else
            AppendUtf8(out, Broken);
    }
    return out;
}

std::string ToGbk(std::string_view text)
{
    if (IsAscii(text))
        return std::string(text);
    const Gbk& table = Gbk::Table();
    std::string out;
    out.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        const char32_t c = NextCodePoint(text, at);
        if (c < 0x80) {
            out += char(c);
        } else if (c == Euro) {
            out += char(GbkEuro);
        } else if (const uint16_t code = table.Encode(c)) {
            out += char(code >> 8);
            out += char(code & 0xFF);
        } else {
            out += '?';
        }
    }
    return out;
}

std::string ValidUtf8(std::string_view text)
{
    std::string out;
    out.reserve(text.size());
    for (size_t at = 0; at < text.size();)
        AppendUtf8(out, NextCodePoint(text, at));
    return out;
}

size_t Utf16Length(std::string_view text)
{
    if (IsAscii(text))
        return text.size();
    size_t units = 0;
    for (size_t at = 0; at < text.size();)
        units += NextCodePoint(text, at) < 0x10000 ? 1 : 2;
    return units;
}

size_t Utf16ToByte(std::string_view text, size_t unit)
{
    size_t units = 0;
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        units += NextCodePoint(text, at) < 0x10000 ? 1 : 2;
        if (units > unit)
            return start;
    }
    return text.size();
}

std::string Utf16Substring(std::string_view text, size_t first, size_t count)
{
    const size_t last = count > SIZE_MAX - first ? SIZE_MAX : first + count;    // behind the last unit
    size_t unit = 0, begin = text.size(), end = text.size();
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        const size_t next = unit + (NextCodePoint(text, at) < 0x10000 ? 1 : 2);
        if (unit >= first && begin == text.size())
            begin = start;
        if (next > last) {
            end = start;
            break;
        }
        unit = next;
    }
    return begin < end ? std::string(text.substr(begin, end - begin)) : std::string();
}

}
