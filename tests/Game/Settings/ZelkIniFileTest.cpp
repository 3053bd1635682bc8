/*
 * Parses, looks up, edits and writes back INI text, comparing the whole text or the list of
 * entries. Lines that are no entries are kept, so an edit touches the lines of its key and leaves
 * the rest as written. A section may appear in several blocks: looking up goes through them in
 * order, setting stays in the first, and removing covers them all. Written lines end in CRLF;
 * where that does not matter, Text strips the carriage returns.
 */
#include "Game/Settings/ZelkIniFile.h"

#include <gtest/gtest.h>

using Zelk::Settings::ZelkIniFile;
using Entries = std::vector<ZelkIniFile::Entry>;

namespace {

std::string Text(const ZelkIniFile& file)    // without the marks of Windows
{
    std::string text = file.ToString();
    std::erase(text, '\r');
    return text;
}

}

TEST(ZelkIniFile, TheFirstLineOfAKeyHoldsWhereverItsSectionGoesOn)
{
    // Section and key are compared without case, and the [GFX] block continues [Gfx]. For k the
    // earliest of three lines wins, while x is found in the later block. Entries still lists each
    // line with its own spelling. Blank lines at the end are not written back.
    const ZelkIniFile file = ZelkIniFile::Parse("a=1\r\n[Gfx]\nk=1\r\nk=2\n[GFX]\nk=3\nx=4\n\n\n");
    EXPECT_EQ(file.Get("gfx", "K"), "1");
    EXPECT_EQ(file.Get("Gfx", "x"), "4");
    EXPECT_EQ(file.Get("Gfx", "a"), std::nullopt) << "above any section";
    EXPECT_EQ(file.Get("", "a"), std::nullopt);
    EXPECT_EQ(file.Entries(),
              (Entries{{"", "a", "1"}, {"Gfx", "k", "1"}, {"Gfx", "k", "2"}, {"GFX", "k", "3"}, {"GFX", "x", "4"}}));
    EXPECT_EQ(file.ToString(), "a=1\r\n[Gfx]\r\nk=1\r\nk=2\r\n[GFX]\r\nk=3\r\nx=4\r\n");
    EXPECT_EQ(ZelkIniFile::Parse("").ToString(), "");
}

TEST(ZelkIniFile, WhatIsNoKeyIsPassedOverAndKept)
{
    // Passed over are two remarks, a line without a key, an unclosed heading and a word without an
    // equals sign. The entry e still belongs to S, so the unclosed heading opened no section. The
    // first equals sign divides, which leaves "5 = 6" as the value.
    const std::string text = "[S]\n;a=1\n # b=2\n=3\n[c=4\nd\n e = 5 = 6 \n[]\nf=\n  \ng=7\n";
    const ZelkIniFile file = ZelkIniFile::Parse(text);
    EXPECT_EQ(file.Entries(), (Entries{{"S", "e", "5 = 6"}, {"", "f", ""}, {"", "g", "7"}}));
    EXPECT_EQ(file.Get("", "g"), "7") << "of the section without a name";
    EXPECT_EQ(Text(file), text);
}

TEST(ZelkIniFile, SettingChangesOneLineAndTheRestStays)
{
    // A replaced line takes the caller's spelling of the key and loses its spaces and its remark.
    // A new key goes after the last line of the block that is not blank, and a missing section is
    // added at the end. A k above the sections or in B is not taken for the one in A.
    const struct {
        const char *section, *key, *value, *before, *after;
    } cases[] = {
        {"Gfx", "BWINDOWED", "1", "[Gfx]\n bWindowed = 0 ; a remark\nx=1\n", "[Gfx]\nBWINDOWED=1\nx=1\n"},
        {"gfx", "y", "5", "[Gfx]\nk=1\n[GFX]\ny=3\n", "[Gfx]\nk=1\ny=5\n[GFX]\ny=3\n"},    // the first block is looked at alone
        {"A", "k", "1", "[A]\nx=1\n; end\n\n \n[B]\n", "[A]\nx=1\n; end\nk=1\n\n \n[B]\n"},
        {"A", "k", "1", "[A]\n\n[B]\n", "[A]\nk=1\n\n[B]\n"},
        {"A", "k", "1", "k=0\n[B]\nk=2\n", "k=0\n[B]\nk=2\n[A]\nk=1\n"},
        {"A", "k", "1", "", "[A]\nk=1\n"},
    };
    for (const auto& c : cases) {
        ZelkIniFile file = ZelkIniFile::Parse(c.before);
        file.Get(c.section, c.key);    // what was found before is forgotten
        file.Set(c.section, c.key, c.value);
        EXPECT_EQ(Text(file), c.after);
        EXPECT_EQ(file.Get(c.section, c.key), c.value) << c.after;
    }
}

TEST(ZelkIniFile, RemovingTakesEveryLineOfTheKey)
{
    // The k above the sections and the one in B stay, and so does the heading [Gfx], though no key
    // is left under it.
    ZelkIniFile file = ZelkIniFile::Parse("k=0\n[Gfx]\nk=1\nK=2\n[B]\nk=3\n[GFX]\nk=4\nx=5\n");
    EXPECT_TRUE(file.Remove("gfx", "k"));
    EXPECT_EQ(Text(file), "k=0\n[Gfx]\n[B]\nk=3\n[GFX]\nx=5\n");
    EXPECT_FALSE(file.Remove("gfx", "k"));
}

TEST(ZelkIniFile, NumbersAsTheLegacyFilesHaveThem)
{
    // Spaces, semicolons and an f after the number are passed over, but a comma is no decimal
    // point, and nan is refused although C can read it as a float.
    const std::pair<const char*, std::optional<float>> cases[] = {{"2.4f", 2.4f},
                                                                  {"1.10000;", 1.1f},
                                                                  {" 10000. ;; ", 10000.0f},
                                                                  {"-1.5e2F", -150.0f},
                                                                  {"+3", 3.0f},
                                                                  {"1,5", {}},
                                                                  {"", {}},
                                                                  {"f", {}},
                                                                  {"yes", {}},
                                                                  {"nan", {}}};
    for (const auto& [text, value] : cases)
        EXPECT_EQ(ZelkIniFile::TryFloat(text), value) << text;
    EXPECT_EQ(ZelkIniFile::TryFloat(std::nullopt), std::nullopt);

    for (const auto& [value, text] :
         std::map<float, std::string>{{70.0f, "70.000000"}, {-1.6f, "-1.600000"}, {0.0164f, "0.016400"}})
        EXPECT_EQ(ZelkIniFile::FormatFloat(value), text);
}
