/*
 * Checks searching, options, replacing and limits of Regex on UTF-8 text. Positions are byte
 * offsets into the std::string, while a dot or a class matches whole characters.
 */
#include "Base/Regex.h"

#include "Base/Errors.h"

#include <gtest/gtest.h>

using namespace Zelk::Base;

TEST(Regex, FindsWithGroups)
{
    const Regex link("&<([0-9]{4})(.*?)&>(!)?");
    const std::string text = "şu &<0012Kılıç&> ve &<0013Ok&>!";

    const auto first = link.Find(text);
    ASSERT_TRUE(first);
    EXPECT_EQ(first->At, text.find('&'));
    EXPECT_EQ(first->Text, "&<0012Kılıç&>");
    // Group 0 is the whole match, and the optional "!" that took no part gives an empty text
    // instead of shortening the list.
    EXPECT_EQ(first->Groups, (std::vector<std::string_view>{"&<0012Kılıç&>", "0012", "Kılıç", ""}));
    // Starting one byte behind the first match skips its opening "&<", so the second link is
    // found.
    EXPECT_EQ(link.Find(text, first->At + 1)->Groups[2], "Ok");
    EXPECT_EQ(link.FindAll(text).size(), 2u);
    EXPECT_FALSE(link.Find(text, text.size() + 1));
}

TEST(Regex, KnowsUnicodeAndItsOptions)
{
    const struct { const char *pattern, *text; int options; bool matches; } cases[] = {
        {R"(^\p{Lu}\w+$)", "Şahin", Regex::None, true},
        {"^.$", "ğ", Regex::None, true},
        {"ÇELİK", "çelik", Regex::None, false},
        {"ÇEL", "çel", Regex::IgnoreCase, true},
        {"^b$", "a\nb\nc", Regex::None, false},
        {"^b$", "a\nb\nc", Regex::Multiline, true},
        {"a.b", "a\nb", Regex::None, false},
        {"a.b", "a\nb", Regex::DotAll, true},
        {"b", "\xFF\xC3 b", Regex::None, true},    // broken text is searched around its breaks
    };
    for (const auto& c : cases)
        EXPECT_EQ(Regex(c.pattern, c.options).Matches(c.text), c.matches) << c.pattern << " in " << c.text;
}

TEST(Regex, Replaces)
{
    // Traced for "ab": $2$1$0 gives "baab", "$$" gives one $, and as there is no third group "$3"
    // stays, as does the lone $ at the end. For "x*" a match is empty before ş, then takes x, then
    // is empty at the end: three dashes.
    const struct { const char *pattern, *text, *with, *result; } cases[] = {
        {R"((\d+)(\s+sefer))", "3 sefer, 4 sefer", "7$2", "7 sefer, 7 sefer"},
        {"(a)(b)", "xabx", "$2$1$0$$$3$", "xbaab$$3$x"},
        {"x*", "şx", "-", "-ş--"},    // empty matches neither stand still nor cut a character
        {"b", "aaa", "-", "aaa"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Regex(c.pattern).Replace(c.text, c.with), c.result) << c.pattern;
    EXPECT_EQ(Regex("[a-z]").Replace("a1b", [](const Regex::Match& m) { return std::string(2, m.Text[0]); }), "aa1bb");
}

TEST(Regex, BadPatternsAreRefusedAndEndlessSearchesEnd)
{
    EXPECT_THROW(Regex("(a"), ArgumentError);
    // The a's can be split in a vast number of ways, all of which fail at the b. The search must
    // give up and report no match, while 20,000 plain steps below must still succeed.
    EXPECT_FALSE(Regex("^(a|aa)+$").Matches(std::string(100, 'a') + "b"));
    EXPECT_TRUE(Regex("^(?:a|b)*c$").Matches(std::string(20'000, 'a') + "c")) << "long is not endless";
}
