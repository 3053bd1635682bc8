/*
 * Checks two readers of text data: TextTable, which splits lines into tab-separated cells, and
 * ConfigText, which finds name=value lines by section. Both leave a missing or unreadable value to
 * the caller, as a default, nullopt or nullptr. The ConfigText tests share one sample, Rules, read
 * under different options.
 */
#include "Base/TextTable.h"

#include "Base/Files.h"

#include <gtest/gtest.h>

using namespace Zelk::Base;

TEST(TextTable, GivesColumnsOrTheCallersDefault)
{
    // The comment line, the empty line and the one with only a line end make no rows, which leaves
    // two.
    TextTable made("# id\tname\tprice\n\n7\tKılıç \t2.5\r\n\r\n-1\t\tx\n");
    const TextTable table = std::move(made);
    ASSERT_EQ(table.Count(), 2u);

    const TextRow& sword = table[0];
    EXPECT_EQ(sword.Count(), 3u);
    EXPECT_EQ(sword.Int(0), 7);
    EXPECT_EQ(sword.Text(1), "Kılıç ") << "cells are not trimmed";
    EXPECT_EQ(sword.Float(2, 0), 2.5f) << "the line's end is no part of the last cell";
    EXPECT_EQ(sword.Text(3, "-"), "-");
    // Column 3 lies beyond the row's three cells, so without a default there is no value.
    EXPECT_EQ(sword.Int(3), std::nullopt);

    const TextRow& other = table[1];
    EXPECT_EQ(other.Text(1, "-"), "") << "empty is not missing";
    // -1 does not fit an unsigned number and gives nullopt, while Long below reads it and ignores
    // its default.
    EXPECT_EQ(other.UInt(0), std::nullopt);
    EXPECT_EQ(other.Long(0, 5), -1);
    EXPECT_EQ(other.Float(2, 9), 9.0f);

    for (const TextRow& row : TextTable("1"))
        EXPECT_EQ(row.Text(0), "1");
}

namespace {

// Seven lines count: three MaxLevel, two Rate, Empty and Scenes. A line without a name, one
// without "=", a pure comment and the unclosed header are dropped.
constexpr std::string_view Rules = "MaxLevel = 90\n"
                                   "[GLB] ; common rules\r\n"
                                   "MaxLevel = 150 ; cap\n"
                                   "; MaxLevel = 1\n"
                                   "maxlevel=2\n"
                                   "Rate=1.5f//x\n"
                                   "=5\n"
                                   "no value\n"
                                   "[broken\n"
                                   "Empty =\n"
                                   "[ Arena ]\n"
                                   "Scenes = ( 1, 2,, x )\n"
                                   "Rate=3\n";

std::string ValueOr(const std::string* value) { return value ? *value : "none"; }

}

TEST(ConfigText, FindsTheFirstLineOfASection)
{
    const ConfigText rules(Rules);
    EXPECT_EQ(ValueOr(rules.Find("glb", "MAXLEVEL")), "150");
    EXPECT_EQ(ValueOr(rules.Find("MaxLevel")), "90") << "whatever its section";
    EXPECT_EQ(ValueOr(rules.Find("Arena", "Rate")), "3");
    EXPECT_EQ(ValueOr(rules.Find("GLB", "Empty")), "") << "a broken header opens no section";
    // A named section is searched alone, with no fallback to the MaxLevel lines elsewhere.
    EXPECT_EQ(rules.Find("Arena", "MaxLevel"), nullptr);
    EXPECT_EQ(rules.Lines().size(), 7u);
}

TEST(ConfigText, HonoursItsOptions)
{
    const ConfigText last(Rules, {.LastWins = true});
    EXPECT_EQ(ValueOr(last.Find("GLB", "MaxLevel")), "2");
    EXPECT_EQ(ValueOr(last.Find("Rate")), "3");

    // With "/" opening a comment, "1.5f//x" is cut to "1.5f". With exact names, "maxlevel" passes
    // over the "MaxLevel" with 150 and finds 2.
    const ConfigText exact(Rules, {.Comments = ";/", .ExactNames = true});
    EXPECT_EQ(ValueOr(exact.Find("GLB", "maxlevel")), "2");
    EXPECT_EQ(exact.Find("glb", "maxlevel"), nullptr);
    EXPECT_EQ(ValueOr(exact.Find("GLB", "Rate")), "1.5f");
}

TEST(ConfigText, ReadsNumbersAndLists)
{
    EXPECT_EQ(ConfigText::Int("1 // on"), 1);
    EXPECT_EQ(ConfigText::Int("1.5"), std::nullopt);
    EXPECT_EQ(ConfigText::Float("1.5f//x"), 1.5f);
    EXPECT_EQ(ConfigText::Float("f"), std::nullopt);
    // The brackets go and the pieces are trimmed, but the empty one between two commas keeps its
    // place.
    EXPECT_EQ(ConfigText::List("( 1, 2,, x )"), (std::vector<std::string_view>{"1", "2", "", "x"}));
}

TEST(ConfigText, LoadsLatin1AndForgivesAMissingFile)
{
    const Files::TemporaryFolder folder;
    Files::Write(folder.At() / "rules.cfg", "Ad=\xFCst\n");
    EXPECT_EQ(ValueOr(ConfigText::Load(folder.At() / "rules.cfg").Find("Ad")), "üst");
    EXPECT_TRUE(ConfigText::Load(folder.At() / "none.cfg").Lines().empty());
}
