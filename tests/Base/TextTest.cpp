/*
 * Checks the text helpers, which work on UTF-8 strings: conversion to and from UTF-16, Latin-1 and
 * GBK, cutting by UTF-16 units, trimming, case, splitting and escaping. Broken input never throws
 * in these cases; it is replaced by U+FFFD, or by "?" where GBK has no such character. Conversions
 * are mostly checked in both directions against one table.
 */
#include "Base/Text.h"

#include <gtest/gtest.h>

using namespace Zelk::Base;
using namespace std::string_literals;

TEST(Text, EncodingsRoundTripAndMendWhatIsBroken)
{
    const std::string mixed = "Ağaç 桃花源 😀";
    EXPECT_EQ(FromUtf16(ToUtf16(mixed)), mixed);
    // The low byte comes first: 1F 01 is U+011F, "ğ". The s suffix keeps the zero byte in the
    // string.
    EXPECT_EQ(FromUtf16Bytes("A\0\x1F\x01!"s), "Ağ") << "an odd byte at the end is dropped";
    EXPECT_EQ(FromLatin1("\xFCn\xEE"), "ünî");

    // A sequence that begins well but is cut off gives one U+FFFD; bytes that can begin or
    // continue nothing valid give one each. Literals are split where a following letter would be
    // read as part of the hex escape.
    const struct { std::string broken, mended; } cases[] = {
        {"a\xFF" "b", "a\uFFFDb"},
        {"\xC0\xAF", "\uFFFD\uFFFD"},                  // a slash in too many bytes
        {"\xED\xA0\x80", "\uFFFD\uFFFD\uFFFD"},        // half a surrogate pair
        {"\xF4\x90\x80\x80", "\uFFFD\uFFFD\uFFFD\uFFFD"},    // beyond the last code point
        {"\xE6\xA1", "\uFFFD"},                        // cut off
        {"\xF0\x9F\x98" "A", "\uFFFD" "A"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(ValidUtf8(c.broken), c.mended);
        EXPECT_EQ(FromUtf16(ToUtf16(c.broken)), c.mended);
    }
    EXPECT_EQ(FromUtf16(std::u16string{u'a', char16_t(0xD83D), u'b', char16_t(0xDE00)}), "a\uFFFDb\uFFFD");
}

TEST(Text, GbkCoversCodePage936)
{
    const struct { std::string gbk, text; } cases[] = {
        {"weapon_01", "weapon_01"},
        {"\xCC\xD2\xBB\xA8\xD4\xB4 1", "桃花源 1"},
        {"\x81\x40\xFE\x4F", "丂﨩"},    // beyond the older GB2312
        {"\x80", "€"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(FromGbk(c.gbk), c.text);
        EXPECT_EQ(ToGbk(c.text), c.gbk);
    }
    EXPECT_EQ(FromGbk("\xCC"), "\uFFFD") << "cut in the middle of a character";
    // A line end cannot be the second byte of a character, so only the first byte is replaced and
    // the line end survives.
    EXPECT_EQ(FromGbk("\xCC\n\xBB\xA8"), "\uFFFD\n花") << "a broken character leaves the next line alone";
    EXPECT_EQ(ToGbk("Ağaç 😀"), "A?a? ?");
}

TEST(Text, CountsAndCutsInUtf16Units)
{
    const std::string_view text = "ağ😀桃";    // units: a ğ (high low) 桃
    EXPECT_EQ(Utf16Length(text), 5u);
    // A cut through a surrogate pair drops the half: units 0 to 2 hold a, ğ and the high half,
    // which leaves "ağ". SIZE_MAX checks that first + count does not wrap round.
    const struct { size_t first, count; const char* piece; } cases[] = {
        {0, 2, "ağ"},  {1, 1, "ğ"},         {2, 2, "😀"}, {0, 3, "ağ"},    // half a pair at the end
        {3, 2, "桃"},                                                         // and at the start
        {4, SIZE_MAX, "桃"}, {9, 1, ""}, {2, 0, ""}, {2, 1, ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Utf16Substring(text, c.first, c.count), c.piece) << c.first << ", " << c.count;
    // In bytes, a takes 1, ğ 2, the emoji 4 and 桃 3, so units 2, 4 and 5 begin at 3, 7 and 10.
    EXPECT_EQ(Utf16ToByte(text, 2), 3u);
    EXPECT_EQ(Utf16ToByte(text, 4), 7u);
    EXPECT_EQ(Utf16ToByte(text, 5), text.size());
}

TEST(Text, TrimsEveryWhiteSpaceOfUnicode)
{
    EXPECT_EQ(Trim("\u00A0\t \u3000桃 花\u2003\r\n\u0085"), "桃 花");
    EXPECT_EQ(Trim("\u200Ba\u200B "), "\u200Ba\u200B") << "the zero-width space is none";
    EXPECT_EQ(TrimStart(" a "), "a ");
    EXPECT_EQ(TrimEnd(" a "), " a");
    EXPECT_EQ(Trim("({1, 2})", "(){}"), "1, 2");
    EXPECT_TRUE(IsBlank(" \u3000\n"));
    EXPECT_FALSE(IsBlank(" .\n"));
}

TEST(Text, CaseIsInvariantForAllOfUnicode)
{
    // No language's rules apply: i becomes I, while ı, İ and ß stay as they are, since they have
    // no invariant partner.
    EXPECT_EQ(ToUpper("işaret ığ ß жук ω"), "IŞARET ıĞ ß ЖУК Ω");
    EXPECT_EQ(ToLower("IŞARET İĞ ЖУК Ω"), "işaret İğ жук ω");
    EXPECT_EQ(ToLowerAscii("ZelkUI/Ğ"), "zelkui/Ğ");

    EXPECT_TRUE(EqualsIgnoreCase("Çapraz_Ω", "çAPRAZ_ω"));
    EXPECT_FALSE(EqualsIgnoreCase("ısı", "ISI"));
    EXPECT_LT(CompareIgnoreCase("abc", "ABD"), 0);
    EXPECT_LT(CompareIgnoreCase("ab", "ABC"), 0);
    EXPECT_GT(CompareIgnoreCase("b", "ABC"), 0);
    EXPECT_TRUE(StartsWithIgnoreCase("Şehir_01", "şEH"));
    EXPECT_FALSE(StartsWithIgnoreCase("Şe", "şeh"));
    EXPECT_TRUE(EndsWithIgnoreCase("harita.ŞMP", ".şmp"));
    EXPECT_FALSE(EndsWithIgnoreCase("p", ".smp"));
    EXPECT_EQ(FindIgnoreCase("ağ ve AĞ", "Ağ"), 0u);
    // The result is a byte offset: "ağ ve " takes 7 bytes, as ğ has two.
    EXPECT_EQ(FindIgnoreCase("ağ ve AĞ", "ağ", 1), 7u);
    EXPECT_EQ(FindIgnoreCase("ağ", "x"), std::string_view::npos);
    EXPECT_EQ(FindIgnoreCase("ağ", ""), 0u);
}

TEST(Text, SplitsAndJoins)
{
    using Pieces = std::vector<std::string_view>;
    EXPECT_EQ(Split("a,,b,", ','), (Pieces{"a", "", "b", ""}));
    EXPECT_EQ(Split("a,,b,", ',', true), (Pieces{"a", "b"}));
    // An empty text is one empty piece here, but no line at all for SplitLines, which also adds
    // none after a final line end.
    EXPECT_EQ(Split("", ','), Pieces{""});
    EXPECT_EQ(SplitAny("1;2 3", "; "), (Pieces{"1", "2", "3"}));
    EXPECT_EQ(SplitLines("a\r\n\rb\n\nc\n"), (Pieces{"a", "", "b", "", "c"}));
    EXPECT_EQ(SplitLines(""), Pieces{});
    EXPECT_EQ(Join({"a", "", "b"}, ", "), "a, , b");
    EXPECT_EQ(Replace("aXXbX", "X", "--"), "a----b--");
    EXPECT_EQ(Replace("abc", "", "x"), "abc");
}

TEST(Text, EscapesForAddressesAndFiles)
{
    EXPECT_EQ(ToHex("\x00\xABz"s), "00ab7a");
    EXPECT_EQ(EscapeUri("a b/ğ~"), "a%20b%2F%C4%9F~");
    // Escapes that are cut short or hold no hex digits stay as they are.
    EXPECT_EQ(UnescapeUri("a%20b%2f%C4%9F%4%zz%"), "a b/ğ%4%zz%");
    EXPECT_EQ(SafeFileName("../Ağ:1?.png"), ".._Ağ_1_.png");
    // The dots are replaced only here, where the whole name would mean the parent folder.
    EXPECT_EQ(SafeFileName(".."), "__");
}
