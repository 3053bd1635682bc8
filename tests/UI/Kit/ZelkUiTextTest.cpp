/*
 * Checks how keys, ready-made sentences, numbers and game text references become what the player
 * reads. The chosen language is static: SetLanguage switches it for the calls that follow, and the
 * fixture forgets it after each test. What cannot be resolved comes back unchanged instead of
 * failing.
 */
#include "Game/Texts/ZelkUiText.h"

#include "Engine/Assets/Assets.h"
#include "Game/Texts/ZelkUiNumbers.h"
#include "TestData/AssetFolder.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;

namespace {

struct UiText : testing::Test {
    ~UiText() override { ZelkUiText::ForgetLanguage(); }
};

}

TEST_F(UiText, FindsTheShippedTextsInBothLanguages)
{
    for (const char* language : {"tr", "en"}) {
        ZelkUiText::SetLanguage(language);
        // An unknown key is returned as it is, so a result that differs from the key proves that a
        // text was found.
        EXPECT_NE(ZelkUiText::T("W5.COMMON.OK"), "W5.COMMON.OK") << language;
    }
    EXPECT_EQ(ZelkUiText::T("W5.NO.SUCH"), "W5.NO.SUCH");
    ZelkUiText::SetLanguage("xx");
    EXPECT_EQ(ZelkUiText::T("W5.COMMON.OK"), ZelkUiText::Table("tr").at("W5.COMMON.OK")) << "Turkish where a language lacks it";
}

TEST_F(UiText, TranslatesWhatModulesHaveFilledIn)
{
    ZelkUiText::SetLanguage("en");
    const struct {
        const char *said, *shown;
    } cases[] = {
        {"seviye 30 gerekli", "You need level 30 for this."},
        {"seviye 9 < 12", "You need level 12 for this."},
        {"Ali30 gerekli", "Ali30 gerekli"},    // nothing is known like that
        {"30", "30"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ZelkUiText::T(c.said), c.shown);
    ZelkUiText::SetLanguage("tr");
    EXPECT_EQ(ZelkUiText::T("seviye 9 < 12"), "Bunun için 12. seviye gerekir.");
}

TEST_F(UiText, WritesNumbersAsTheLanguageDoes)
{
    // Only the first entry spells out std::pair; the list takes its type from it and the braced
    // entries convert.
    for (const auto& [language, numbers] :
         {std::pair("tr", "1.234.567 1,5"), {"pseudo", "1.234.567 1,5"}, {"en", "1,234,567 1.5"}}) {
        ZelkUiText::SetLanguage(language);
        EXPECT_EQ(ZelkUiText::Num(1'234'567) + " " + ZelkUiText::Num(1.5, "0.##"), numbers) << language;
    }
}

TEST_F(UiText, StandsForTextsOfTheGame)
{
    const struct {
        const char *text, *shown;
    } cases[] = {
        {"=TxtId:abc|x", "=TxtId:abc|x"},    // no number
        {"=TxtId:4000000001", "#4000000001"}, {"=TxtId:4000000001|Tamam", "Tamam"},
        {"=TxtId:4000000001|", ""},           {"Tamam", "Tamam"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ZelkUiText::Resolve(c.text), c.shown) << c.text;
}

TEST_F(UiText, MarksEveryTextForTranslators)
{
    // Placeholders and tags stay untouched, so a marked text can still be filled and styled.
    EXPECT_EQ(ZelkUiText::PseudoLoc("Tamam {0} <b>Evet</b>"), "[Támám {0} <b>Évët</b>~~~ ]");
    EXPECT_EQ(ZelkUiText::PseudoLoc(""), "");
    ZelkUiText::SetLanguage("pseudo");
    EXPECT_EQ(ZelkUiText::T("W5.NO.SUCH"), "W5.NO.SUCH");
    EXPECT_TRUE(ZelkUiText::T("W5.COMMON.OK").starts_with('['));
}

TEST_F(UiText, LeavesWhatCannotBeFilled)
{
    // One value is missing, so the whole pattern stays as it was rather than becoming "1 / {1}".
    EXPECT_EQ(ZelkUiText::Filled("{0} / {1}", {1}), "{0} / {1}");
    EXPECT_EQ(ZelkUiText::Filled("{0} / {1}", {1, 2}), "1 / 2");
    EXPECT_EQ(ZelkUiText::Filled("}", {1}), "}");
}
