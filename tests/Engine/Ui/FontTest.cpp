/*
 * Loads one Lato file plainly and as capitals, and pins its vertical measures and the kerning of
 * chosen pairs, so that text takes the same room whichever version is installed.
 */
#include "Engine/Ui/Text/Font.h"

#include <gtest/gtest.h>

using Zelk::Engine::Ui::Font;

/// Systems have different versions of Lato, which tell their measures in different tables.
TEST(Font, EveryLatoTakesTheSameRoom)
{
    const std::string file = Font::FileOf("lato/Lato-Regular.ttf");
    // The capitals are kerned by the letters they show: a and v must come as close as A and V.
    const auto font = Font::Load(file), capitals = Font::Load(file, "Title#capitals");
    EXPECT_FLOAT_EQ(font->Ascender(), 0.905f);
    EXPECT_FLOAT_EQ(font->Descender(), -0.295f);
    EXPECT_FLOAT_EQ(font->UnderlinePosition(), -0.1f);
    EXPECT_FLOAT_EQ(font->UnderlineThickness(), 0.097f);

    const struct {
        const char* what;
        Font& font;
        char32_t left, right;
        float kerning;
    } cases[] = {
        {"AV", *font, 'A', 'V', -0.054f},
        {"Tü", *font, 'T', U'ü', -0.1045f},
        {"fi, which could be one letter", *font, 'f', 'i', 0},
        {"Tş: only Western letters are kerned", *font, 'T', U'ş', 0},
        {"av in capitals", *capitals, 'a', 'v', -0.054f},
    };
    for (const auto& c : cases)
        EXPECT_FLOAT_EQ(c.font.Kerning(c.left, c.right), c.kerning) << c.what;
}
