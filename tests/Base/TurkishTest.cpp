/*
 * Checks the Turkish rules for case, sorting, the locative ending and numbers, which differ from
 * the language-neutral ones in Base/Text: here i pairs with İ and ı with I.
 */
#include "Base/Turkish.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace Turkish = Zelk::Base::Turkish;

TEST(Turkish, CaseKeepsTheTwoLettersIApart)
{
    EXPECT_EQ(Turkish::ToUpper("ışık ilgi şömine"), "IŞIK İLGİ ŞÖMİNE");
    EXPECT_EQ(Turkish::ToLower("IŞIK İLGİ ŞÖMİNE"), "ışık ilgi şömine");
    EXPECT_EQ(Turkish::Capitalize("iki kişi"), "İki kişi");
    EXPECT_EQ(Turkish::Capitalize(""), "");
}

TEST(Turkish, SortsLikeADictionary)
{
    // Ç follows c, ğ follows g and ı comes before i. Accents such as â and letter case decide only
    // between words that are otherwise equal, so "hâl" still precedes "hala".
    const std::vector<std::string> sorted = {"_x",  "7 kat", "Ali",  "ali can", "cam", "çam", "dağ",   "gaz", "ğ",    "hal",
                                             "hâl", "hala",  "ılık", "Irmak",   "iğ",  "İnci", "zil", "zilli", "Ω", "桃"};
    std::vector<std::string> names = sorted;
    // Starting from the reverse order, a stable sort would leave two names that wrongly compare
    // equal in the wrong order.
    std::reverse(names.begin(), names.end());
    std::stable_sort(names.begin(), names.end(), [](const auto& a, const auto& b) { return Turkish::Compare(a, b) < 0; });
    EXPECT_EQ(names, sorted);

    EXPECT_LT(Turkish::Compare("ali", "Ali"), 0);
    EXPECT_EQ(Turkish::CompareIgnoreCase("ışık İNCİ", "IŞIK inci"), 0);
    EXPECT_NE(Turkish::CompareIgnoreCase("isi", "ISI"), 0);
}

TEST(Turkish, TheEndingFollowsTheLastSpokenWord)
{
    // 43 ends in "üç", a front vowel and a voiceless consonant, hence "te"; 10 is "on", hence
    // "da".
    for (const auto& [number, ending] : {std::pair(0, "da"), {3, "te"}, {6, "da"}, {10, "da"}, {20, "de"}, {43, "te"}, {60, "ta"},
                                         {70, "te"}, {80, "de"}, {90, "da"}, {100, "de"}})
        EXPECT_EQ(Turkish::Locative(number), ending) << number;
}

TEST(Turkish, WritesNumbersWithDotsAndADecimalComma)
{
    EXPECT_EQ(Turkish::Number(1234567), "1.234.567");
    EXPECT_EQ(Turkish::Number(-999), "-999");
    EXPECT_EQ(Turkish::Number(1234.56, "N0"), "1.235");
    EXPECT_EQ(Turkish::Number(1234.56, "#,0"), "1.235");
    // 2.25 is exact in binary, so this is a true tie, and it is rounded away from zero.
    EXPECT_EQ(Turkish::Number(2.25, "0.#"), "2,3");
    EXPECT_EQ(Turkish::Number(2.0, "0.##"), "2");
}
