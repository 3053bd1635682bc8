/*
 * Checks how texts and bytes are put into fields of fixed length and read back, and how addresses
 * become numbers. Writing cuts a long text, closes it with a zero and fills the rest; reading
 * stops at the first zero or at the end of the field. A window that is too short throws.
 */
#include "Protocol/Wire.h"

#include "Base/Errors.h"
#include "Base/Text.h"
#include "Protocol/NetIp.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol;
using TestData::Hex;
using Zelk::Base::ArgumentError;
using Zelk::Base::ArgumentOutOfRange;

TEST(Wire, TextFieldsAreCutToLeaveAZeroAndFilledWithZeros)
{
    // The field starts full of exclamation marks, so a byte that the writer forgot would show.
    const auto wide = [](int32_t chars, std::string_view text) {
        std::string field(size_t(2 * chars), '!');
        Wire::WriteWString(field, chars, text);
        return field;
    };
    EXPECT_EQ(wide(4, "aş"), Hex("61 00 5F 01 00*4"));
    EXPECT_EQ(wide(3, "abcdef"), Hex("61 00 62 00 00 00"));
    // The character consists of the units D83D and DE00, and two units of room keep the first and
    // a zero.
    EXPECT_EQ(wide(2, "😀"), Hex("3D D8 00 00")) << "cut by unit, even inside a character";
    EXPECT_EQ(wide(21, ""), std::string(42, '\0'));
    EXPECT_EQ(wide(0, "a"), "");

    const auto ansi = [](int32_t bytes, std::string_view text, const TextEncoding* encoding = nullptr) {
        std::string field(size_t(bytes), '!');
        Wire::WriteAnsi(field, bytes, text, encoding);
        return field;
    };
    EXPECT_EQ(ansi(6, "ÄB€"), Hex("C4 42 3F 00*3"));
    EXPECT_EQ(ansi(3, "abcdef"), Hex("61 62 00"));
    const TextEncoding gbk{Zelk::Base::ToGbk, Zelk::Base::FromGbk};
    // The second character is B9 FA; the cut falls inside it, since one byte must stay for the
    // zero.
    EXPECT_EQ(ansi(4, "中国", &gbk), Hex("D6 D0 B9 00"));
    EXPECT_EQ(Wire::ReadAnsi(Hex("D6 D0 B9 FA"), 4, &gbk), "中国");

    std::string raw(4, '!');
    Wire::WriteBytes(raw, 4, "abcdef");
    EXPECT_EQ(raw, "abcd") << "bytes need no zero at the end";
    Wire::WriteBytes(raw, 4, "x");
    EXPECT_EQ(raw, Hex("78 00 00 00"));
}

TEST(Wire, TextEndsAtTheFirstZeroOrWithItsField)
{
    EXPECT_EQ(Wire::ReadWString(Hex("61 00 5F 01 00 00 62 00"), 4), "aş");
    EXPECT_EQ(Wire::ReadWString(Hex("61 00 62 00 63 00"), 2), "ab");
    EXPECT_EQ(Wire::ReadWString(Hex("61 00 00 00"), 21), "a") << "a short window is enough for a text that ends in it";
    // Three bytes contain neither 21 units nor a zero unit, so the end of the text can't be known.
    EXPECT_THROW(Wire::ReadWString(Hex("61 00 62"), 21), ArgumentOutOfRange);
    // The length is given because a view of the bare literal would already stop at its first zero.
    EXPECT_EQ(Wire::ReadAnsi(std::string_view("abc\0xyz\0\0\0", 10), 10), "abc");
    EXPECT_EQ(Wire::ReadAnsi(Hex("C4 42"), 2), "ÄB");
    EXPECT_THROW(Wire::ReadAnsi("abc", 4), ArgumentOutOfRange);
}

TEST(Wire, AWindowThatIsTooShortStaysUntouched)
{
    std::string window = "ab";
    // Two units need 4 bytes and the window has 2. The size must be checked before anything is
    // written, or the comparison at the end would fail.
    EXPECT_THROW(Wire::WriteWString(window, 2, "x"), ArgumentOutOfRange);
    EXPECT_THROW(Wire::WriteAnsi(window, 3, "x"), ArgumentOutOfRange);
    EXPECT_THROW(Wire::WriteBytes(window, 3, "x"), ArgumentOutOfRange);
    EXPECT_EQ(window, "ab");
}

TEST(NetIp, TheFirstNumberIsTheLowestByte)
{
    // Stored lowest byte first, such a number has its bytes in the order of the text: 0A 01 02 03.
    EXPECT_EQ(NetIp::ToRaw("10.1.2.3"), 0x0302010Au);
    EXPECT_EQ(NetIp::FromRaw(0xFF02010A), "10.1.2.255");
    for (const char* bad : {"::1", "", "1.2.3", "1.2.3.4.5", "1.2.3.256", "1.2.3.4 ", "1..3.4", "a.b.c.d", "-1.2.3.4"})
        EXPECT_THROW(NetIp::ToRaw(bad), ArgumentError) << bad;
}
