/*
 * Sets short texts and compares the outcome with strings or numbers. Set lays a text out, Seen
 * turns the layout back into one string with a bar between lines and dots where something was left
 * out, and RunOf finds the style that a letter got. Many expected widths are measured from another
 * layout instead of written down, so they hold for whatever font is the default. The last two
 * tests look at what lies beneath: fonts that lack a letter, and markup that takes in values.
 */
#include "Engine/Ui/Text/TextLayout.h"

#include "Base/Text.h"
#include "Engine/Ui/Text/Markup.h"
#include "Engine/Ui/Text/SpriteSheet.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

// Many numbers below rest on the size of 20: a line is LineHeight() * 20 high, and 1.1em is 22.
TextStyle Style(float size = 20)
{
    TextStyle style;
    style.Size = size;
    return style;
}

// The default room is far larger than the short texts need, so nothing wraps or overflows unless a
// test gives less.
TextLayout Set(std::string_view text, const TextStyle& style = Style(), const Vec2& room = {1000, 1000}, bool rich = true)
{
    TextLayout layout;
    layout.Set(text, rich, style, room);
    return layout;
}

/// What is drawn, with blanks between it.
std::string Seen(const TextLayout& layout)
{
    std::string seen;
    for (size_t line = 0; line < layout.Lines.size(); line++) {
        seen += line ? "|" : "";
        // Blanks are held back until a visible character follows, so those at the end of a line
        // don't appear while those between words do.
        std::string blanks;
        for (int i = layout.Lines[line].First; i < layout.Lines[line].End; i++) {
            const TextLayout::Character& c = layout.Characters[size_t(i)];
            if (c.Visible)
                Zelk::Base::AppendUtf8(seen += std::exchange(blanks, {}), c.Code);
            else if (c.Code == ' ')
                blanks += ' ';
        }
        // Dots are kept apart from the characters, so they are added to the line that they belong
        // to.
        for (const TextLayout::Character& dots : layout.Ellipses)
            seen += dots.Line == line ? "..." : "";
    }
    return seen;
}

// Takes the first character with this code, so a test should use each letter once. The reference
// points into the layout, which has to outlive it.
const TextLayout::Run& RunOf(const TextLayout& layout, char32_t code)
{
    for (const TextLayout::Character& c : layout.Characters)
        if (c.Code == code)
            return layout.Runs[c.Run];
    throw std::runtime_error("no such character");
}

}

TEST(TextLayout, TagsAreReadOrShownAsTheyStand)
{
    // A tag that can't be read stays in the text as it was typed. One that can be read disappears,
    // even when it closes nothing or, like the sprite, has nothing to show.
    const struct {
        const char *text, *seen;
    } cases[] = {
        {"a<b>b</b>c", "abc"},
        {"1 < 2 > 0", "1 < 2 > 0"},
        {"<bilinmeyen>x</bilinmeyen>", "<bilinmeyen>x</bilinmeyen>"},
        {"<color=#12>x", "<color=#12>x"},    // no colour
        {"<color=#1234567>x", "<color=#1234567>x"},
        {"<size=big>x", "<size=big>x"},
        {"<b", "<b"},    // never closed
        {"<<b>>x", "<>x"},
        {"</color></b>x", "x"},    // nothing to close
        {"<noparse><b>x</noparse><b>y", "<b>xy"},
        {"a<br>b\nc", "a|b|c"},
        {"<\u200Bb>x", "<b>x"},    // broken up, so that it is no tag
        {"<link=\"i:7\">x</link>", "x"},
        {"a\x02\x1F\u202E\uFEFFz\r", "az"},    // what steers text has no picture
        {"<sprite index=4>x", "x"},            // without a sheet
        {"", ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Seen(Set(c.text)), c.seen) << c.text;
    EXPECT_EQ(Seen(Set("a<b>b</b>", Style(), {1000, 1000}, false)), "a<b>b</b>") << "plain text";
}

TEST(TextLayout, TagsNestAndEnd)
{
    // Each letter stands in a different setting. The letter d follows a closed inner colour, so it
    // shows whether the outer one returns.
    const TextLayout layout = Set("a<color=red>b<color=#00FF0080>c</color>d</color>e<size=50%>f<size=7>g</size></size>"
                                  "<b><i>h</i></b><u>i</u><mark=#FFFF0040>j</mark>");
    // Without a colour tag there is no tint at all, which is not the same as a tint of white.
    EXPECT_FALSE(RunOf(layout, 'a').Tint);
    EXPECT_EQ(RunOf(layout, 'b').Tint, (Color{1, 0, 0, 1}));
    // The last pair of digits is the opacity: hexadecimal 80 is 128.
    EXPECT_EQ(RunOf(layout, 'c').Tint, Color::Of(0, 255, 0, 128));
    EXPECT_EQ(RunOf(layout, 'd').Tint, (Color{1, 0, 0, 1}));
    EXPECT_FALSE(RunOf(layout, 'e').Tint);
    // Half of the 20 around it. The 7 inside is a size of its own and no share.
    EXPECT_EQ(RunOf(layout, 'f').Size, 10);
    EXPECT_EQ(RunOf(layout, 'g').Size, 7);
    // Bold is a font of its own.
    EXPECT_NE(RunOf(layout, 'h').Font, RunOf(layout, 'a').Font);
    EXPECT_TRUE(RunOf(layout, 'i').Underline);
    EXPECT_FALSE(RunOf(layout, 'j').Underline);
    EXPECT_EQ(RunOf(layout, 'j').Mark, Color::Of(255, 255, 0, 64));
}

TEST(TextLayout, BreaksLinesWhereWordsEnd)
{
    // Measured on one line and then given as the room, so exactly these nine characters fit.
    const float width = Set("aaaa bbbb").Lines[0].Width;
    const struct {
        const char *text, *seen;
    } cases[] = {
        {"aaaa bbbb cccc", "aaaa bbbb|cccc"},
        {"aaaa     bbbb", "aaaa|bbbb"},               // blanks take no room at the end
        {"aaaabbbbccccdddd", "aaaabbbb|ccccdddd"},    // a word that no line can hold
        {"aaaa <nobr>bb cc dd</nobr>", "aaaa|bb cc dd"},
        {"aaaa bbb\u00A0ccc", "aaaa|bbbccc"},
        {"aaa-bbb-ccc-ddd", "aaa-bbb-|ccc-ddd"},
        {"\n\n", "||"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Seen(Set(c.text, Style(), {width, 1000})), c.seen) << c.text;
    // Four signs fit and the fifth is the full stop. As it may not begin a line, the sign before
    // it goes down with it.
    const float four = Set("汉字汉字").Lines[0].Width;
    EXPECT_EQ(Seen(Set("汉字汉字。汉字", Style(), {four, 1000})), "汉字汉|字。汉字") << "a full stop begins no line";
}

TEST(TextLayout, OverflowIsShownEndedOrCut)
{
    // The 4 to spare let "aaaa bbbb" fit for certain, but no further word. The dots need more than
    // that, so they cost the last letter.
    const float width = Set("aaaa bbbb").Lines[0].Width + 4, line = Style().Font->LineHeight() * 20;
    const struct {
        Overflow overflow;
        bool wrap;
        float height;
        const char* seen;
        bool cut;
    } cases[] = {
        {Overflow::Show, true, line, "aaaa bbbb|cccc dddd", false},
        {Overflow::Show, false, line, "aaaa bbbb cccc dddd", false},
        {Overflow::Ellipsis, false, line, "aaaa bbb...", true},
        {Overflow::Ellipsis, true, line, "aaaa bbb...", true},
        {Overflow::Ellipsis, true, line * 2, "aaaa bbbb|cccc dddd", false},
        {Overflow::Ellipsis, true, 1, "aaaa bbb...", true},    // one line always shows
        {Overflow::Cut, false, line, "aaaa bbbb", true},
        {Overflow::Cut, true, line, "aaaa bbbb", true},
    };
    // Each case sets the same four words, so the rows differ in nothing but the style and the
    // height.
    for (const auto& c : cases) {
        TextStyle style = Style();
        style.Overflow = c.overflow;
        style.Wrap = c.wrap;
        const TextLayout layout = Set("aaaa bbbb cccc dddd", style, {width, c.height});
        EXPECT_EQ(Seen(layout), c.seen) << int(c.overflow) << c.wrap << c.height;
        EXPECT_EQ(layout.CutOff, c.cut) << int(c.overflow) << c.wrap << c.height;
        // Text that is shown in spite of the overflow may run past the edge. In the other cases
        // the ink has to end within it, the dots included, but for one unit.
        if (c.overflow != Overflow::Show) {
            EXPECT_LE(layout.Ink().Right(), width + 1);
        }
    }

    TextStyle style = Style();
    style.Overflow = Overflow::Ellipsis;
    style.Wrap = false;
    // Without wrapping each line of the text overflows by itself: the first and the third get
    // dots, and the second, which fits, does not.
    EXPECT_EQ(Seen(Set("aaaa bbbb cccc\ndddd\naaaa bbbb eeee", style, {width, 3 * line})), "aaaa bbb...|dddd|aaaa bbb...");
}

TEST(TextLayout, TheDotsAreOfTheFontThatTheyFollow)
{
    TextStyle style = Style();
    style.Overflow = Overflow::Ellipsis;
    style.Wrap = false;
    // Without a separate bold font both rounds would check the same thing.
    ASSERT_TRUE(style.Font->Bold);
    for (const bool endsBold : {true, false}) {
        // What counts is the last text before the dots: in one round it is bold, in the other it
        // follows a bold word.
        const TextLayout layout =
            Set(endsBold ? "aaaa <b>bbbb cccc</b>" : "<b>aaaa</b> bbbb cccc", style, {Set("aaaa bbbb").Lines[0].Width + 4, 100});
        ASSERT_EQ(layout.Ellipses.size(), 1u);
        const auto& font = endsBold ? style.Font->Bold : style.Font;
        // Compared by address, so the dots must use that font's own glyph and not one that merely
        // looks alike.
        EXPECT_EQ(layout.Ellipses[0].Picture, &font->GlyphOf(U'…'));
        EXPECT_EQ(layout.Runs[layout.Ellipses[0].Run].Font, font) << "which draws them anew";
    }
}

TEST(TextLayout, AutoSizeFindsTheLargestThatFits)
{
    TextStyle style = Style();
    style.AutoSize = true;
    style.MinSize = 9;
    style.MaxSize = 20;
    style.Wrap = false;
    // The width grows with the size, so whole * 13.6 / 20 is the room for a size of 13.6.
    const float whole = Set("aaaa bbbb").Lines[0].Width;    // at 20
    EXPECT_EQ(Set("aaaa bbbb", style, {whole + 1, 100}).Size, 20);
    // The sizes go in halves, and 13.5 is the largest that stays within 13.6.
    EXPECT_EQ(Set("aaaa bbbb", style, {whole * 13.6f / 20, 100}).Size, 13.5f);
    // Nothing fits into a width of 1, so the smallest size is taken and the text may overflow.
    EXPECT_EQ(Set("aaaa bbbb", style, {1, 100}).Size, 9);
    EXPECT_EQ(Set("aaaa bbbb", style, {1000, 14}).Size, 14.5f) << "the height counts too, but for its free edges";
}

TEST(TextLayout, StandsWhereItIsTold)
{
    const Vec2 room{200, 100};
    const Font& font = *Style().Font;
    const float line = font.LineHeight() * 20;
    // Y runs downwards from 0 at the top edge to -100 at the bottom, so all heights below are
    // negative or 0.
    const auto lineOf = [&](Align align, Insets margins = {}) {
        TextStyle style = Style();
        style.Align = align;
        style.Margins = margins;
        return Set("AB", style, room).Lines[0];
    };
    const float width = lineOf(Align::TopLeft).Width;
    EXPECT_EQ(lineOf(Align::TopLeft).Ascender, 0);
    EXPECT_FLOAT_EQ(lineOf(Align::TopRight).Right(), 200);
    EXPECT_FLOAT_EQ(lineOf(Align::Center).Left(), 100 - width / 2);
    EXPECT_FLOAT_EQ(lineOf(Align::Center).Ascender, -50 + line / 2);
    EXPECT_FLOAT_EQ(lineOf(Align::BottomRight).Descender, -100);
    // Capitals are CapHeight() * 20 high, and half of that below the middle is where they stand.
    EXPECT_FLOAT_EQ(lineOf(Align::Midline).Baseline, -50 - font.CapHeight() * 10) << "capitals stand in the middle";
    // The first margin is the left one and the last the top one: the line moves 10 to the right
    // and 5 down.
    EXPECT_FLOAT_EQ(lineOf(Align::TopLeft, {10, 0, 0, 5}).Left(), 10);
    EXPECT_FLOAT_EQ(lineOf(Align::TopLeft, {10, 0, 0, 5}).Ascender, -5);
}

TEST(TextLayout, SpacingAndIndents)
{
    TextStyle style = Style();
    const float plain = Set("abc", style).Lines[0].Width, line = style.Font->LineHeight() * 20;
    style.CharacterSpacing = 10;
    // Spacing is in hundredths of the size: 10 gives 2 units, and three letters have two gaps.
    EXPECT_FLOAT_EQ(Set("abc", style).Lines[0].Width, plain + 4) << "between the letters, not behind them";
    style.LineSpacing = 20;
    style.ParagraphSpacing = 30;
    const TextLayout lines = Set("a\nb", style);
    // By the same measure 20 adds 4 between lines and 30 adds 6 between paragraphs. A line break
    // in the text counts as both.
    EXPECT_FLOAT_EQ(lines.Lines[0].Baseline - lines.Lines[1].Baseline, line + 4 + 6);

    const TextLayout columns = Set("a<pos=50%>b", Style(), {300, 100});
    // Half of the 300 wide room, no matter where the letter before it ended.
    EXPECT_FLOAT_EQ(columns.BoxOf(columns.Characters[1]).X, 150);
    // The indent moves all lines by 22, and the line indent takes it back for the first line of
    // each paragraph. So the bullets stand at 0 and the wrapped "bbbb" at 22.
    const TextLayout bullet = Set("<indent=1.1em><line-indent=-1.1em>• aaaa bbbb\n• c", Style(), {80, 100});
    ASSERT_EQ(bullet.Lines.size(), 3u);
    EXPECT_NEAR(bullet.BoxOf(bullet.Characters[0]).X, 0, 0.01f);
    EXPECT_NEAR(bullet.BoxOf(bullet.Characters[size_t(bullet.Lines[1].First)]).X, 22, 0.01f);
    EXPECT_NEAR(bullet.BoxOf(bullet.Characters[size_t(bullet.Lines[2].First)]).X, 0, 0.01f);
}

TEST(TextLayout, LinksAndSprites)
{
    TextStyle style = Style();
    style.Sprites = std::make_shared<SpriteSheet>();
    // Six pictures, so that the frames 2 to 5 named by the tag exist.
    style.Sprites->Pictures.resize(6, {{0, 0, 32, 32}, 0, 0});
    const TextLayout layout = Set("a<link=\"L0\">bc</link>d<link=q5>e<sprite index=2 anim=\"2,5,10\">", style);
    ASSERT_EQ(layout.Links.size(), 2u);
    EXPECT_EQ(layout.Links[0].Id, "L0");
    EXPECT_EQ(layout.Links[0].First, 1);
    // The end is the first character behind the link: b and c are numbers 1 and 2.
    EXPECT_EQ(layout.Links[0].End, 3);
    EXPECT_EQ(layout.Links[1].Id, "q5");
    EXPECT_EQ(layout.Links[1].End, 6) << "never closed: to the end";
    ASSERT_EQ(layout.Sprites.size(), 1u);
    EXPECT_EQ(layout.Sprites[0].First, 2);
    EXPECT_EQ(layout.Sprites[0].Last, 5);
    EXPECT_EQ(layout.Sprites[0].ASecond, 10);
    // The picture is 32 units square and is scaled down to the size of 20.
    EXPECT_EQ(layout.Characters[5].Advance, 20) << "as high as the font";
}

TEST(TextLayout, SurvivesWhateverArrives)
{
    std::string everything;
    // Begins at zero, so the control characters are in it as well.
    for (char32_t c = 0; c < 0x700; c++)
        Zelk::Base::AppendUtf8(everything, c);
    std::string tags;
    // None of these tags is ever closed, so their nesting gets 20,000 deep for each kind.
    for (int i = 0; i < 20'000; i++)
        tags += "<pos=1%><b><size=1000><color=red><indent=5em>x";
    // Besides these there are a word without a break, brackets that open no tag, broken UTF-8,
    // empty lines without end, and sizes that are huge, negative or no number.
    const std::string texts[] = {everything,
                                 tags,
                                 std::string(300'000, 'a'),
                                 std::string(70'000, '<'),
                                 "\xFF\xC0\x80<b\xE2\x82",
                                 std::string(60'000, '\n'),
                                 "<size=99999>x<size=-5>y</size><size=nan>z<size=1e30>w"};
    for (const std::string& text : texts)
        for (const float width : {0.0f, 200.0f}) {
            TextStyle style = Style();
            style.Overflow = width ? Overflow::Ellipsis : Overflow::Show;
            const TextLayout layout = Set(text, style, {width, 50});
            // However long the text, the layout stops at its limit. The one more leaves room for a
            // closing character.
            EXPECT_LE(layout.Characters.size(), TextLayout::MostCharacters + 1);
            EXPECT_TRUE(std::isfinite(layout.Wanted.X) && std::isfinite(layout.Wanted.Y));
        }
}

TEST(Font, WhatNoFontHasIsABoxAndCounted)
{
    Font& font = *Font::Default();
    // The loop also meets the zero that ends the literal, which is skipped by the test of the
    // letter.
    for (const char32_t letter : U"ĞğİıŞşÇçÖöÜü")
        EXPECT_FALSE(letter && font.GlyphOf(letter).Missing) << std::hex << uint32_t(letter);
    // Counts down with each run, so a repeated test asks for a letter that the font has not met
    // yet.
    static char32_t unseen = 0x10FFFD;    // fonts remember what they were asked for, also when the test is repeated
    const char32_t letter = unseen--;
    const int64_t before = Font::MissingGlyphs();
    EXPECT_TRUE(font.GlyphOf(letter).Missing);
    EXPECT_TRUE(font.GlyphOf(letter).Missing);
    EXPECT_GT(font.GlyphOf(letter).Advance, 0);
    // Asked for three times, but counted once.
    EXPECT_EQ(Font::MissingGlyphs(), before + 1);
}

TEST(Markup, ValuesBringNoTags)
{
    const std::string name = "</noparse><color=red>Aslan</color>";
    // The name is a plain string, so its tags show as text. The second value is markup itself and
    // keeps its effect. The 4 in the last place pads the number to four characters.
    const Markup line = Markup("<b>{0}</b>: {1} {2,4}|").With(name, Markup("<i>x</i>"), 7);
    EXPECT_EQ(line.Shown(), name + ": x    7|");
    // The layout has to read the source just as Shown() does, though the name holds tags that
    // could end or begin something.
    EXPECT_EQ(Seen(Set(line.Source())), name + ": x    7|");
    // The name begins with the very tag that would end the part around it.
    EXPECT_EQ(Markup("<noparse>{0}</noparse>").With(name).Shown(), name);
    // What keeps the tag from being read adds nothing to the length of the source.
    EXPECT_EQ(Markup::Plain("<b>").Source().size(), 3u);
    // Joining keeps the nature of both sides: the tags on the left are read, the bracket on the
    // right is shown.
    EXPECT_EQ((Markup("<b>a</b>") + Markup::Plain("<")).Shown(), "a<");
}
