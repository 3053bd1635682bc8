/*
 * Checks that a GBK field ends at its first NUL, whatever follows it, and that a second byte such
 * as 0x5C or 0x41 stays part of its character.
 */
#include "Formats/Text/Gbk.h"

#include <gtest/gtest.h>

using namespace std::string_view_literals;
namespace Gbk = Zelk::Formats::Text::Gbk;

TEST(Gbk, AFieldEndsAtItsFirstNul)
{
    // The sv suffix keeps the NULs inside the literals; a plain C string would already end at the
    // first one.
    const struct {
        std::string_view field;
        const char* text;
    } cases[] = {
        {""sv, ""},
        {"\0AB"sv, ""},
        {"AB\0CD"sv, "AB"},
        {"\xC4\xE3\xBA\xC3"sv, "你好"},
        {"\x95\x5C\x95\x41\0\x95"sv, "昞旳"},    // second bytes that look like a backslash and a letter
    };
    for (const auto& c : cases)
        EXPECT_EQ(Gbk::DecodeCString(c.field), c.text);
    EXPECT_EQ(Gbk::RawCString("\x95\x5C\0\x95"sv), "\x95\x5C");
    EXPECT_FALSE(Gbk::IsFallback());
}
