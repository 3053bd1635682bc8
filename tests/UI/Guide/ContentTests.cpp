/*
 * Tests how the guide's marked-up text becomes pages and how those are searched, shortened and
 * shown, without starting a game. Parse turns a text into a Doc and collects faults instead of
 * stopping, while Current gives the guide itself for the language and arguments in force. Key
 * names and feature states come from replaceable functions that the fixture restores, whereas a
 * test that changes the language or the arguments undoes that itself.
 */
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Guide/IGuideStore.h"
#include "UI/Guide/ZelkGuideContent.h"

#include <gtest/gtest.h>

namespace Zelk::UI::ZelkGuideContent {

namespace {

using Texts = std::vector<std::string>;

struct GuideText : testing::Test {
    GuideText()
    {
        // The key's label is a character that would open a tag, so the test of tags can see
        // whether labels are escaped.
        KeyLabel = [](std::string_view binding) { return binding == "ITEM1" ? "<" : ""; };
        KeyFunctions = [] { return std::vector<KeyFunction>{{"Çanta: ", "ITEM1"}, {"Tuşsuz", "NONE"}, {"", "ITEM1"}}; };
    }
    ~GuideText() override
    {
        KeyLabel = DefaultKeyLabel;
        KeyFunctions = DefaultKeyFunctions;
        Status = DefaultStatus;
    }
};

}

TEST_F(GuideText, BothLanguagesHaveTheSamePages)
{
    const auto outline = [](const char* language) {
        ZelkUiText::SetLanguage(language);
        Texts lines;
        for (const GuideSection& section : Current().Sections)
            for (const GuidePage& page : section.Pages)
                lines.push_back(Base::Format("{0} {1} {2} {3} {4} {5} {6} {7}", page.ToString(), section.Icon, page.Anim,
                                             page.Art, page.Show, page.Site, int(page.Feature), page.Steps.size()));
        EXPECT_EQ(Current().Errors, Texts()) << language;
        return lines;
    };
    // English comes first, so Turkish is still set when the title is checked below.
    const Texts english = outline("en"), turkish = outline("tr");
    EXPECT_EQ(Current().Page("ekran")->Title, "Ekranı tanı");
    EXPECT_EQ(english, turkish);
    EXPECT_GT(turkish.size(), 30u);
    ZelkUiText::ForgetLanguage();
}

TEST_F(GuideText, APhoneIsToldOfNoKey)
{
    const auto before = Engine::Application::Arguments();
    Engine::Application::SetArguments({"-zelkMobile"});
    for (const char* language : {"en", "tr"}) {
        ZelkUiText::SetLanguage(language);
        for (const GuideSection& section : Current().Sections)
            for (const GuidePage& page : section.Pages) {
                EXPECT_FALSE(page.HasKeyTable()) << page.ToString();
                for (const std::string_view text : AllTexts(page))
                    EXPECT_FALSE(text.empty() || Base::Contains(text, "[[tus:") || Base::Contains(text, "telefon:"))
                        << page.ToString() << ": " << text;
            }
        EXPECT_EQ(Current().Errors, Texts());
    }
    ZelkUiText::ForgetLanguage();
    Engine::Application::SetArguments(before);
    // With the arguments back the table must return, so Current may not hold on to what was read
    // for a phone.
    EXPECT_TRUE(Current().Page("tuslar")->HasKeyTable());
}

TEST_F(GuideText, FaultsAreNamedWithTheirLines)
{
    // Lines count from 1. 4294967299 is 2^32 + 3, so cut to 32 bits it would pass as the expected
    // third step; "1.d" lacks the space and is no step at all. A section and a page share one set
    // of ids, and a heading must start at the line's first character.
    const std::pair<const char*, Texts> cases[] = {
        {"<!-- a\n# b\n--> c\n\n", {}},
        {"## A {#a}\r\nmetin\r\n", {"satır 1: sayfa bölümsüz", "satır 2: sayfa dışında metin «metin»"}},
        {"# S {#s}\n## A {#a}\n1. a\n3. b\n4294967299. c\n1.d", {"satır 4: adım sırası", "satır 5: adım sırası"}},
        {"# S {#x ozellik=Sezon}\n## A {#x}", {"satır 1: bilinmeyen özellik «Sezon»", "sayfa kimliği iki kez: x"}},
        {"# {#a}\n # B", {"satır 1: bölüm kimliksiz", "satır 2: sayfa dışında metin «# B»", "bölüm sayfasız: "}},
    };
    for (const auto& [text, errors] : cases)
        EXPECT_EQ(Parse(text).Errors, errors) << text;
}

TEST_F(GuideText, TheReadableRestOfADamagedTextIsKept)
{
    // Of two values for anim the later wins, and true does not count as yeni. In AllTexts the
    // steps follow the blocks, so "adım" comes last, and the key table stands as an empty text.
    const Doc doc = Parse("\xFF\xFE\n# S {#s yeni=true}\n## A {#a anim=x =y anim=pk}\n-  madde\n7. adım\n### üç\n[[kisayollar]]");
    const GuidePage& page = *doc.Page("a");
    EXPECT_EQ(page.ToString(), "s/a");
    EXPECT_EQ(page.Anim, "pk");
    EXPECT_FALSE(page.Section->New);
    EXPECT_EQ(AllTexts(page), (std::vector<std::string_view>{"A", "madde", "### üç", "", "adım"}));
    EXPECT_TRUE(page.HasKeyTable());
}

TEST_F(GuideText, NeitherTheTextNorAKeyBringsTags)
{
    const char* raw = "**<b>** [[tus:ITEM1]] [[tus:NONE]] [[veri:bayrak.yerde]]";
    EXPECT_EQ(Plain(raw), "<b> < — 10");
    EXPECT_EQ(Rich(raw).Shown(), "<b> \u2009<\u2009 \u2009—\u2009 10");
}

TEST_F(GuideText, KeysWithoutANameInTheSettingsGetOne)
{
    // The thousands choose the modifier and the rest the key: 2065 is 2000 + 65, Alt and A. 4065
    // has no known modifier and shows the key alone; 250 has no known key and shows its number.
    for (const auto& [value, name] : {std::pair{2065, "Alt+A"}, {1112, "Ctrl+F1"}, {4065, "A"}, {3038, "Shift+↑"}, {250, "#250"}})
        EXPECT_EQ(Fallback(value), name);
}

TEST_F(GuideText, SearchRanksTitlesOverSectionsOverText)
{
    const Doc doc = Parse("# Işık {#s}\nara: lamba\n## Gece {#gece}\nBir kuşatma başlar.\n"
                          "# Savaş {#t}\n## Kuşatma {#tam}\n## Kuşatmı {#kok}\n## Tuşlar {#tus}\n[[kisayollar]]");
    // Word scores add up, and each word must match: "savaş kuşatma" gives tam 5 for its section
    // and 8 for its title, 13 in all. A match that differs in the ending, as Kuşatmı does, costs
    // one point.
    const std::pair<const char*, Texts> cases[] = {
        {"KUSATMA", {"tam 8", "kok 7", "gece 1"}}, {"ISIK", {"gece 5"}}, {"lamba", {"gece 4"}}, {"lambı", {"gece 3"}},
        {"savaş kuşatma", {"tam 13", "kok 12"}},   {"canta", {"tus 1"}}, {"tuşsuz", {}},        {" ?! ", {}},
    };
    for (const auto& [query, expected] : cases) {
        Texts found;
        for (const Hit& hit : Search(query, &doc))
            found.push_back(hit.Page->Id + " " + std::to_string(hit.Score));
        EXPECT_EQ(found, expected) << query;
    }
    EXPECT_EQ(Fold("IŞIK 2'de İ"), "isik 2 de i");
}

TEST_F(GuideText, SnippetsCountLettersNotBytes)
{
    GuidePage page;
    page.Blocks.push_back({.Raw = "şşşşşşşşş ğğğğğğğğğ ööööööööö üüüüüüüüü **kale** ççççççççç ııııııııı şşşşşşşşş ğğğğğğğğğ öö"});
    // These letters take two bytes each in UTF-8, so counting bytes would halve the piece or split
    // a letter. Without a match the piece starts at the beginning and has dots at its end alone.
    EXPECT_EQ(Snip(page, "kale"), "…ööööööööö üüüüüüüüü kale ççççççççç ııııııııı şşşşşşşşş ğğğğğ…");
    EXPECT_EQ(Snip(page, "yok"), "şşşşşşşşş ğğğğğğğğğ ööööööööö üüüüüüüüü kale ççççççççç ı…");
}

TEST_F(GuideText, ASectionIsNewWhileItsNewsAreOnAndUnseen)
{
    const Doc doc = Parse("# S {#s}\n## Eski {#eski}\n## Yeni {#yeni yeni=1 ozellik=sezon}");
    const GuideSection* section = &doc.Sections.front();
    ZelkGuideMemoryStore store;
    using enum TalvorAvail;
    // The new page depends on the season alone, so the state of the events must not matter.
    // Unknown counts as on, Probing does not.
    for (const auto& [events, season, isNew] : {std::tuple{Disabled, Probing, false},
                                                {Enabled, Disabled, false},
                                                {Disabled, Enabled, true},
                                                {Enabled, Unknown, true}}) {
        Status = [=](GuideFeature feature) { return feature == GuideFeature::Events ? events : season; };
        EXPECT_EQ(IsNew(section, &store), isNew) << int(events) << ' ' << int(season);
    }
    // Reading the older page is enough to end the section's news, though the new page stays
    // unread.
    MarkRead(&store, doc.Page("eski"));
    EXPECT_FALSE(IsNew(section, &store));
    EXPECT_FALSE(Read(&store, doc.Page("yeni")));
}

}
