/*
 * Keeps the table from names to drawing functions and draws a look by its first word, handing on
 * the rest as detail. Constructors of static Look objects fill the table, so Draw has to come
 * after them. The other functions are tools that looks share: Sign and Word have Letters render
 * text to fit an area, and Raise stamps it, first in dark copies, then in its lit colour.
 */
#include "Look.h"

#include "Base/Errors.h"

#include <map>

namespace Sheets {

namespace {
std::map<std::string_view, Look::Drawing>& Looks()
{
    // Made on first use, so a Look in another source file can register however static objects are
    // ordered. The keys only point to the names, which must outlive the table.
    static std::map<std::string_view, Look::Drawing> looks;
    return looks;
}
}

Look::Look(std::string_view name, Drawing draw) { Looks().emplace(name, draw); }

void Look::Draw(std::string_view look, Brush& brush)
{
    const std::string_view name = FirstWord(look);
    const auto known = Looks().find(name);
    if (known == Looks().end())
        throw Zelk::Base::MissingKey(std::string("no look is called ") + std::string(name));
    known->second(brush, look);
}

std::string_view FirstWord(std::string_view& text)
{
    const size_t end = std::min(text.find(' '), text.size());
    const std::string_view word = text.substr(0, end);
    // Without a space the whole text is the word, and end + 1 would lie past it; the text is then
    // left empty.
    text.remove_prefix(std::min(end + 1, text.size()));
    return word;
}

Color ColorNamed(std::string_view name)
{
    static const std::map<std::string_view, Color> colors{{"red", {0.86f, 0.27f, 0.18f, 1}},
                                                          {"green", {0.45f, 0.78f, 0.42f, 1}},
                                                          {"blue", {0.4f, 0.66f, 0.95f, 1}},
                                                          {"violet", {0.72f, 0.46f, 0.9f, 1}},
                                                          {"white", Ink},
                                                          {"copper", {0.8f, 0.48f, 0.28f, 1}},
                                                          {"gray", {0.52f, 0.49f, 0.45f, 1}}};
    const auto known = colors.find(name);
    return known == colors.end() ? Gold : known->second;
}

Paint GoldDown(float from, float to)
{
    return [=](const Vec2& p) {
        const float share = (p.Y - from) / (to - from);
        return share < 0.5f ? Mix(GoldHigh, Gold, share * 2) : Mix(Gold, GoldLow, share * 2 - 1);
    };
}

void Frame(Brush& brush, const Rect& area, float radius, const Paint& ground)
{
    const Shape box = Box(area, radius);
    brush.Fill(box, Black);
    brush.Fill(Rim(Grown(box, -1), 1), GoldDown(area.Y, area.Top()));
    brush.Fill(Grown(box, -2), ground);
}

void Raise(Brush& brush, const Letters& letters, const Vec2& corner, const Color& color)
{
    // One pixel to each side makes an outline, the copies further down a shadow; they go first so
    // the letters cover them.
    for (const Vec2 way : {Vec2{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {1, 1}, {0, 2}})
        brush.Stamp(letters, corner + way, [](const Vec2&) { return Black.WithAlpha(0.55f); });
    brush.Stamp(letters, corner,
                Down(corner.Y, Mix(color, {1, 1, 1, 1}, 0.4f), corner.Y + float(letters.Height), Shade(color, 0.78f)));
}

void Sign(Brush& brush, const Rect& area, std::string_view character, const Color& color)
{
    const Letters sign = Letters::Sign(character, area.Width - 3, area.Height - 3);
    Raise(brush, sign, area.Center() - Vec2{float(sign.Width), float(sign.Height)} * 0.5f, color);
}

void Word(Brush& brush, const Rect& area, std::string_view text, const Color& color)
{
    const Letters word = Letters::Word(text, area.Height * 0.78f, area.Width - 2);
    // Centres the capitals, not the bitmap, so descenders don't lift a word: middle 20, CapHeight
    // 14 and Baseline 16 give 11, which puts the base line at 27 and the capitals from 13 to 27.
    const float top = area.Center().Y + word.CapHeight / 2 - float(word.Baseline);
    Raise(brush, word, {area.Center().X - float(word.Width) / 2, std::round(top)}, color);
}

}
