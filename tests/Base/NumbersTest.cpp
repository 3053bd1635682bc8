/*
 * Pins down how texts become numbers and reals become whole numbers, mostly at the edges. Parsing
 * gives a value or nothing and doesn't throw. Turning a real into a whole number always gives some
 * value, even for infinity or NaN, because values out of range stop at the nearest end.
 */
#include "Base/Numbers.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace Zelk::Base;

namespace {
constexpr double NotANumber = std::numeric_limits<double>::quiet_NaN();
constexpr double Infinite = std::numeric_limits<double>::infinity();
}

TEST(Numbers, ParsesWholeNumbersOrNothing)
{
    // Blanks around the number and one sign are allowed, blanks or a second sign inside are not.
    // The pairs around 2147483647 and 2147483648 show that overflow gives nothing instead of
    // wrapping.
    const struct { const char* text; std::optional<int32_t> value; } cases[] = {
        {"42", 42}, {" +42\t", 42}, {"-7\r\n", -7}, {"007", 7}, {"2147483647", 2147483647}, {"-2147483648", INT32_MIN},
        {"2147483648", {}}, {"", {}}, {" ", {}}, {"+", {}}, {"+-1", {}}, {"++1", {}}, {"- 1", {}}, {"1 2", {}}, {"12a", {}}, {"1.0", {}}, {"0x10", {}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ParseInt(c.text), c.value) << '"' << c.text << '"';
    EXPECT_EQ(ParseUInt("4294967295"), 4294967295u);
    EXPECT_EQ(ParseUInt("-1"), std::nullopt);
    EXPECT_EQ(ParseLong("-9223372036854775808"), INT64_MIN);
    EXPECT_EQ(ParseULong("18446744073709551615"), UINT64_MAX);
    EXPECT_EQ(ParseHex("fFff"), 0xFFFFu);
    EXPECT_EQ(ParseHex("-1"), std::nullopt);
}

TEST(Numbers, ParsesRealNumbersOrNothing)
{
    // Too small and too large differ: 1e-60 becomes 0, but 1e60 is refused instead of becoming
    // infinity. Words, hexadecimal, a decimal comma and a trailing f are refused too.
    const struct { const char* text; std::optional<float> value; } cases[] = {
        {" 1.5 ", 1.5f}, {"+.5", 0.5f}, {"-2.", -2.0f}, {"1e3", 1000.0f}, {"1E-2", 0.01f}, {"0.1", 0.1f},
        {"1e-60", 0.0f}, {"0.00000000000000000000000000000000000000000000000000001", 0.0f},    // too small for a float is nothing
        {"1e60", {}}, {"100000000000000000000000000000000000000000000000000", {}}, {"1e99999999999", {}},
        {"nan", {}}, {"inf", {}}, {"-infinity", {}}, {"0x1p3", {}}, {"1,5", {}}, {"1.5f", {}}, {".", {}}, {"1e", {}}, {"", {}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ParseFloat(c.text), c.value) << '"' << c.text << '"';
    EXPECT_EQ(ParseDouble("0.1"), 0.1);
    EXPECT_EQ(ParseDouble("1e-99999999999"), 0.0);
}

TEST(Numbers, RealToWholeSurvivesEveryValue)
{
    // Cutting goes toward zero, so -0.9 gives 0. Rounding sends halves to the even neighbour, so
    // 2.5 gives 2 and 3.5 gives 4. NaN gives 0 in both.
    const struct { double value; int32_t cut, rounded; } cases[] = {
        {2.5, 2, 2}, {3.5, 3, 4}, {-2.5, -2, -2}, {-0.9, 0, -1}, {4294967295.0, INT32_MAX, INT32_MAX},
        {-1e300, INT32_MIN, INT32_MIN}, {Infinite, INT32_MAX, INT32_MAX}, {NotANumber, 0, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(ToInt(c.value), c.cut) << c.value;
        EXPECT_EQ(RoundToInt(c.value), c.rounded) << c.value;
    }
    // 9.3e18 lies just beyond the int64_t range, which ends near 9.22e18.
    EXPECT_EQ(ToLong(9.3e18), INT64_MAX);
    EXPECT_EQ(ToLong(-9.3e18), INT64_MIN);
    EXPECT_EQ(ToLong(-1.9), -1);

    // 0.125 and -1.375 are exact in binary, so they are true halves and test the choice of the
    // even digit: 0.12 and -1.38.
    EXPECT_EQ(RoundEven(0.125, 2), 0.12);
    EXPECT_EQ(RoundEven(-1.375, 2), -1.38);
    EXPECT_EQ(RoundEven(1e300, 2), 1e300);
    EXPECT_TRUE(std::isnan(RoundEven(NotANumber, 1)));
}

TEST(Numbers, SmallHelpers)
{
    // Comparisons with NaN are false, so a clamp built from them needs care to give 0 here.
    EXPECT_EQ(Clamp01(float(NotANumber)), 0.0f);
    EXPECT_EQ(Clamp01(7), 1.0f);
    EXPECT_EQ(Lerp(10, 20, 0.25f), 12.5f);
    // The factor is held within 0 and 1, so 3 stops at the far end.
    EXPECT_EQ(Lerp(10, 20, 3), 20.0f);

    // The tolerance near 1 lies between 0.0000005 and 0.000002, but near zero it shrinks so far
    // that 1e-30 already counts as different.
    EXPECT_TRUE(Approximately(1, 1.0000005f));
    EXPECT_FALSE(Approximately(1, 1.000002f));
    EXPECT_TRUE(Approximately(0, 1e-45f));
    EXPECT_FALSE(Approximately(0, 1e-30f));
}
