/*
 * Holds ToText to exact texts for numbers and moments, and Format to its filling of placeholders
 * and its refusals. Tables pair a value and a style with the expected text, so a new rule is
 * mostly a new row, and a failing row prints its style. Format uses the same styles behind the
 * colon of a placeholder, as {1,8:0.00} shows. Broken patterns and unknown styles must end in an
 * ArgumentError.
 */
#include "Base/Format.h"

#include "Base/Errors.h"

#include <gtest/gtest.h>

#include <limits>

using namespace Zelk::Base;

TEST(Format, WritesNumbersInEveryStyle)
{
    // The type of the value decides, not just its amount: -1 as an int is FFFFFFFF, int16_t(-2) is
    // fffe. Decimals round as written, not as stored: 1.005 lies slightly below its name in
    // binary, yet F2 gives 1.01. A negative that rounds to zero loses its sign, so -0.01 takes the
    // first half of "+0.0;-0.0", while a lone "+0.0" gets the minus in front: "-+1.3".
    const struct { FormatValue value; const char *style, *text; } cases[] = {
        // whole numbers
        {-42, "", "-42"}, {UINT64_MAX, "", "18446744073709551615"}, {INT64_MIN, "", "-9223372036854775808"},
        {7, "D4", "0007"}, {-7, "D4", "-0007"}, {uint8_t(200), "", "200"},
        {255, "x", "ff"}, {255, "X4", "00FF"}, {-1, "X", "FFFFFFFF"}, {int16_t(-2), "x2", "fffe"}, {int64_t(-1), "X2", "FFFFFFFFFFFFFFFF"},
        {5, "00", "05"}, {5, "00000", "00005"}, {-5, "000", "-005"}, {1234567, "N0", "1,234,567"}, {-123, "N0", "-123"}, {1234567, "#,0", "1,234,567"},
        {0, "#,0", "0"}, {999, "#,##0", "999"}, {1000, "#,##0.0", "1,000.0"}, {12, "F1", "12.0"}, {3, "0.00", "3.00"}, {3, "0.##", "3"},
        {100, "0", "100"}, {0, "#", ""}, {INT64_MIN, "0", "-9223372036854775808"},

        // the shortest text that tells the number from its neighbours
        {0.1f, "", "0.1"}, {0.1, "", "0.1"}, {1 / 3.0f, "", "0.33333334"}, {1 / 3.0, "", "0.3333333333333333"}, {100.0, "", "100"},
        {16777216.0f, "", "16777216"}, {1e7f, "", "1E+07"}, {1e14, "", "100000000000000"}, {1e15, "", "1E+15"}, {-1.25e-7, "", "-1.25E-07"},
        {0.0001, "", "0.0001"}, {0.00001f, "", "1E-05"}, {1.5e300, "", "1.5E+300"},
        {std::numeric_limits<float>::quiet_NaN(), "F1", "NaN"}, {-std::numeric_limits<double>::infinity(), "0.0", "-Infinity"},
        {std::numeric_limits<float>::infinity(), "", "Infinity"},

        // fixed decimals, halves away from zero
        {0.25f, "F1", "0.3"}, {-0.25, "F1", "-0.3"}, {2.5, "F0", "3"}, {1.005, "F2", "1.01"}, {0.45f, "F1", "0.5"}, {9.96, "F1", "10.0"},
        {0.04, "F1", "0.0"}, {-0.04, "F1", "0.0"}, {0.06, "F1", "0.1"}, {1e20, "F0", "100000000000000000000"}, {1234.5, "N1", "1,234.5"}, {1.0, "f", "1.00"},
        {12345.678f, "F3", "12345.678"},

        // patterns
        {1.25, "0.0", "1.3"}, {1.25, "0.##", "1.25"}, {1.2, "0.##", "1.2"}, {1.0, "0.##", "1"}, {0.5, "0.###", "0.5"}, {0.5, "#.##", ".5"}, {1.0, "0.0#", "1.0"},
        {0.05, "0.000", "0.050"}, {0.05, "0.0#", "0.05"}, {123.0, "0.0", "123.0"}, {0.5f, "0", "1"}, {14.499999f, "0", "15"}, {-0.04, "0.0", "0.0"},
        {12.3, "00.00", "12.30"}, {1.3, "+0.0;-0.0", "+1.3"}, {-1.3, "+0.0;-0.0", "-1.3"}, {-0.01, "+0.0;-0.0", "+0.0"}, {-1.3, "+0.0", "-+1.3"},
        {12, "+#;-#;0", "+12"}, {-12, "+#;-#;0", "-12"}, {0, "+#;-#;0", "0"}, {1234567.891, "#,0.0", "1,234,567.9"}, {16777216.0f, "0", "16777216"},
        {4.5, "0.0 sn", "4.5 sn"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ToText(c.value, c.style), c.text) << c.style;
}

TEST(Format, WritesMoments)
{
    // Day, month, hour, minute and second differ and mostly have one digit, so swapped fields or
    // lost zeros show: d gives 7, dd gives 07, and 56 milliseconds give .056.
    const DateTime moment(2024, 3, 7, 15, 4, 9, 56);
    // A backslash takes the next character literally. Quotes enclose literal text, and two quoted
    // pieces side by side simply join, hence "oclock" without an apostrophe.
    const struct { const char *style, *text; } cases[] = {
        {"HH:mm:ss.fff", "15:04:09.056"}, {"ddd HH:mm", "Thu 15:04"}, {"dd.MM.yyyy HH:mm", "07.03.2024 15:04"}, {"yyyy-MM-dd HH:mm:ss", "2024-03-07 15:04:09"},
        {"u", "2024-03-07 15:04:09Z"}, {"HH\\:mm", "15:04"}, {"d MMM yy, h 'o''clock' tt", "7 Mar 24, 3 oclock PM"}, {"dddd MMMM M", "Thursday March 3"},
        {"", "03/07/2024 15:04:09"}, {"HHmm", "1504"}, {"o", "2024-03-07T15:04:09.0560000"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ToText(moment, c.style), c.text) << c.style;
}

TEST(Format, FillsPlaceholders)
{
    // An enum over uint8_t must come out as the number 2, not as a character.
    enum class Mode : uint8_t { Second = 2 };
    EXPECT_EQ(Format("{1} {0} {1}", "a", std::string("b")), "b a b");
    // Doubled braces stand for one: "{{" gives {, {0} gives 1, "}}" gives }, and the last pair
    // gives } again.
    EXPECT_EQ(Format("{{{0}}} }}", 1), "{1} }");
    // The text takes four units, as the emoji counts two. Width -5 therefore adds one space behind
    // it, 4 adds none, and 1 doesn't cut it.
    EXPECT_EQ(Format("[{0,-5}|{0,4}|{0,1}|{1,8:0.00}]", "ağ😀", 1.5), "[ağ😀 |ağ😀|ağ😀|    1.50]") << "widths count UTF-16 units";
    EXPECT_EQ(Format("{0} {1} {2} {3}", true, false, 'x', Mode::Second), "True False x 2");
    // A null text is written as nothing, and a number style on a text is ignored.
    EXPECT_EQ(Format("{0}|{1:0.0}", static_cast<const char*>(nullptr), "text"), "|text");
    EXPECT_EQ(Format("%{0:0} 桃", 99.5f), "%100 桃");
    EXPECT_EQ(Format("{0}{1}{2}{3}{4}{5}{6}{7}{8}{9}{10}{11}{12}{13}{14}{15}{16}{17}{18}{19}{20}{21}", 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11,
                     12, 13, 14, 15, 16, 17, 18, 19, 20, 21),
              "0123456789101112131415161718192021");
}

TEST(Format, RefusesBrokenPatterns)
{
    // One argument is passed, so {1} already points past the end. The widest width and the longest
    // index must be refused instead of filling memory or overflowing.
    for (const char* pattern : {"{", "}", "{0", "a } b", "{}", "{x}", "{1}", "{-1}", "{0 1}", "{0,}", "{0,x}", "{0,2000000000}", "{0:Q}", "{0:0%}", "{99999999999999999999}"})
        EXPECT_THROW(Format(pattern, 1), ArgumentError) << pattern;
    EXPECT_THROW(Format("{0:X}", 1.5), ArgumentError);
    EXPECT_THROW(Format("{0:Q}", DateTime()), ArgumentError);
}
