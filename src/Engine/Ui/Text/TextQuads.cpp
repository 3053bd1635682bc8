/*
 * Turns a text that is already set into quads, appended in the order marks, underlay, outline,
 * letters, lines, sprites, so the marks come first and the letters after their own effects. A pen
 * walks the layout once for each of these layers and adds the corner and the line's start and base
 * line to each place. Letters carry in Uv2 where their edge lies in the distance field, so
 * thickening, blur and outline reuse one glyph picture. Bars are marked as plain colour there
 * instead.
 */
#include "Engine/Ui/Text/TextQuads.h"

#include "Engine/Render/Texture.h"
#include "Engine/Ui/Quads.h"
#include "Engine/Ui/Text/GlyphAtlas.h"
#include "Engine/Ui/Text/SpriteSheet.h"

#include <cmath>

namespace Zelk::Engine::Ui {

namespace {

using Character = TextLayout::Character;
using Run = TextLayout::Run;

// The value of the field on the outline of a glyph, about 0.502; a lower threshold gives a thicker
// letter, a higher one a thinner.
constexpr float Rim = 128 / 255.0f;                                                        // in a distance field
constexpr float PerEm = 0.5f * float(GlyphAtlas::EmPixels) / float(GlyphAtlas::Spread);    // how the field falls over an em
constexpr float Reach = 0.12f;                                                             // ems of an effect of 1
constexpr float Least = 0.02f;    // an edge at 0 would fill the whole quad

// Keeps references to the quads and the layout, so both must outlive it; it lives within one
// DrawText call.
class Pen {
public:
    Pen(Quads& quads, const TextLayout& layout, const Vec2& corner) : _quads(quads), _layout(layout), _corner(corner) {}

    /// The letters once: thickened by some ems, blurred over some, moved; or the outline that lies around them.
    template <typename ColorOf>
    void Letters(float thicken, float blur, const Vec2& moved, ColorOf colorOf, float outline = 0)
    {
        // No run has this index, so the first letter drawn always works out colour and look. Both
        // are then kept until the run changes, also from the characters on into the ellipses.
        int runIndex = -1;
        const Run* run = nullptr;
        Color color;
        Vec2 look;
        const auto draw = [&](const Character& c) {
            if (!c.Visible || !c.Picture)
                return;
            // The result is dropped: the call is made for its effect on the glyph that Picture
            // points to, whose Field and Uv are read below.
            if (!c.Picture->Known)    // the atlas has begun anew since the text was set
                _layout.Runs[c.Run].Font->GlyphOf(c.Code);
            if (c.Picture->Field.Width <= 0)
                return;
            if (c.Run != runIndex) {
                run = &_layout.Runs[size_t(runIndex = c.Run)];
                color = colorOf(*run);
                // Ems outward lower the threshold, and the run's own thickening is added to each
                // edge, so the outline and underlay of a thickened run grow along with its
                // letters.
                const auto edge = [&](float ems) { return std::max(Least, Rim - (ems + run->Thicken) * PerEm); };
                // The sign of the second value tells two cases apart: zero or more is a blur,
                // below zero is an outline whose inner edge is the value without its sign. As an
                // edge is never under Least, an outline can't come out as 0 and pass for a sharp
                // letter.
                look = {edge(thicken + outline), outline > 0 ? -edge(thicken) : blur * PerEm};
            }
            const TextLayout::Line& line = _layout.Lines[c.Line];
            const Rect &field = c.Picture->Field, &uv = c.Picture->Uv;
            // The shift is in ems of the run, so an underlay lies further off under larger
            // letters.
            const float x = _corner.X + line.Start + c.X + moved.X * run->Size,
                        y = _corner.Y + line.Baseline + moved.Y * run->Size;
            const float left = x + field.X * run->Size, right = left + field.Width * run->Size;
            const float low = y + field.Y * run->Size, high = low + field.Height * run->Size;
            // The lean grows with the height above the base line, which itself stays put. With a
            // slant of 0.2, a top 10 units up moves 2 to the right and a bottom 2 units down moves
            // 0.4 to the left.
            const float leanLow = (low - y) * run->Slant, leanHigh = (high - y) * run->Slant;
            Vertex* v = _quads.Grow(1);
            // The corners go lower left, upper left, upper right, lower right. Shade picks its
            // colours by this order, so the two must change together.
            v[0] = {{left + leanLow, low, 0}, color, {uv.X, uv.Y}, look};
            v[1] = {{left + leanHigh, high, 0}, color, {uv.X, uv.Top()}, look};
            v[2] = {{right + leanHigh, high, 0}, color, {uv.Right(), uv.Top()}, look};
            v[3] = {{right + leanLow, low, 0}, color, {uv.Right(), uv.Y}, look};
        };
        for (const Character& c : _layout.Characters)
            draw(c);
        for (const Character& c : _layout.Ellipses)
            draw(c);
    }

    /// A bar over neighbours that share a line and a look, from `low` to `high` above the base line.
    template <typename Wants, typename Heights, typename ColorOf>
    void Bars(Wants wants, Heights heights, ColorOf colorOf)
    {
        const auto& all = _layout.Characters;
        for (size_t i = 0; i < all.size();) {
            const Run& run = _layout.Runs[all[i].Run];
            // A bar ends where the run or the line changes; a run that wraps gets one bar on each
            // line.
            size_t end = i + 1;
            while (end < all.size() && all[end].Run == all[i].Run && all[end].Line == all[i].Line)
                end++;
            // Drops what isn't drawn at the end, such as white space or cut off characters, while
            // spaces between letters stay covered. For two letters and two spaces, end is 4 and
            // last is 2; for spaces alone last falls back to i and no bar is drawn.
            size_t last = end;
            while (last > i && !all[last - 1].Visible)
                last--;
            // The run is asked first, so heights and colorOf may rely on what wants has checked.
            // The test of the line skips characters whose line has no entry in Lines.
            if (wants(run) && last > i && all[i].Line < _layout.Lines.size()) {
                const TextLayout::Line& line = _layout.Lines[all[i].Line];
                // Both are in ems and become units through the size of the run.
                const auto [low, high] = heights(run);
                const float x = _corner.X + line.Start + all[i].X, y = _corner.Y + line.Baseline;
                Bar({x, y + low * run.Size, all[last - 1].X + all[last - 1].Advance - all[i].X, (high - low) * run.Size},
                    colorOf(run));
            }
            i = end;
        }
    }

    void Bar(const Rect& area, const Color& color)
    {
        // Taken before the quad is added, so that only its own vertices are marked below and not
        // the letters before it.
        const size_t first = _quads.Count() * 4;
        _quads.Add(area, {}, color);
        for (Vertex& v : _quads.Vertices().subspan(first))
            v.Uv2.X = Quads::PlainColor;
    }

    void Sprites(const SpriteSheet& sheet, const Color& color, double seconds)
    {
        if (!sheet.Texture)
            return;
        const Vec2 whole = sheet.Texture->Size();
        for (const Character& c : _layout.Characters) {
            if (c.Sprite < 0 || !c.Visible)
                continue;
            const TextLayout::SpriteUse& use = _layout.Sprites[size_t(c.Sprite)];
            const int frames = use.Last - use.First + 1;
            // The time picks the picture and wraps around. For pictures 4 to 7 at 10 a second, 1.5
            // seconds give 15, 15 % 4 is 3, and picture 7 is shown. A rate of 0 stays on the
            // first.
            const int frame = use.ASecond > 0 ? int(int64_t(seconds * use.ASecond) % frames) : 0;
            const SpriteSheet::Picture& picture = sheet.Pictures[size_t(use.First + frame)];
            // From the measure of the sheet to units, so that a sprite grows with the size of its
            // run.
            const float unit = _layout.Runs[c.Run].Size / sheet.Em;
            const TextLayout::Line& line = _layout.Lines[c.Line];
            _quads.Texture = sheet.Texture;
            _quads.Add(
                {_corner.X + line.Start + c.X, _corner.Y + line.Baseline + picture.Bottom * unit, picture.Area.Width * unit,
                 picture.Area.Height * unit},
                {picture.Area.X / whole.X, picture.Area.Y / whole.Y, picture.Area.Width / whole.X, picture.Area.Height / whole.Y},
                color);
        }
    }

private:
    Quads& _quads;
    const TextLayout& _layout;
    Vec2 _corner;
};

void Shade(std::span<Vertex> letters, const TextGradient& colors)
{
    // In the order in which Letters writes its vertices. The span must start at the first vertex
    // of a quad, or the colours land on the wrong corners.
    const Color* corners[] = {&colors.BottomLeft, &colors.TopLeft, &colors.TopRight, &colors.BottomRight};
    for (size_t i = 0; i < letters.size(); i++)
        letters[i].Color = letters[i].Color * *corners[i % 4];
}

}

void DrawText(Quads& quads, const TextLayout& layout, const TextStyle& style, const TextEffects& effects, const Color& color,
              const Vec2& corner, double seconds)
{
    quads.OwnColor = true;
    Pen pen(quads, layout, corner);
    const Color plain = color.WithAlpha(1);    // the alpha comes with that of the whole text
    const auto colorOf = [&](const Run& run) { return run.Tint.value_or(plain); };
    // An effect keeps its own colour and takes only the alpha of a tag: a shade of 0.5 under
    // letters tinted with 0.5 comes to 0.25, and fades with them.
    const auto alphaOf = [&](const Run& run, const Color& c) { return c.WithAlpha(c.A * (run.Tint ? run.Tint->A : 1)); };
    // Half the reach, so a Dilate of 1 moves the edge by 0.06 ems, while the same value on the
    // underlay moves it by 0.12.
    const float thicken = effects.Dilate * Reach / 2;

    // Found beforehand, so that a text without marks or lines skips the walks over its characters.
    bool marked = false, lined = false;
    for (const Run& run : layout.Runs) {
        marked |= run.Mark.has_value();
        lined |= run.Underline || run.Strike;
    }
    if (marked)
        pen.Bars([](const Run& run) { return run.Mark.has_value(); },
                 [](const Run& run) { return std::pair(run.Font->Descender(), run.Font->Ascender()); },
                 [](const Run& run) { return *run.Mark; });
    if (const auto& shade = effects.Underlay)
        pen.Letters(thicken + shade->Dilate * Reach, shade->Softness * Reach, shade->Offset * Reach,
                    [&](const Run& run) { return alphaOf(run, shade->Color); });
    if (effects.OutlineWidth > 0)
        pen.Letters(
            thicken, 0, {}, [&](const Run& run) { return alphaOf(run, effects.OutlineColor); }, effects.OutlineWidth * Reach);

    // Marks where the letters themselves begin, so that the gradient leaves the quads before them
    // alone; the lines and sprites come after it and miss it too.
    const size_t letters = quads.Count() * 4;
    pen.Letters(thicken, 0, {}, colorOf);
    if (effects.Gradient)
        Shade(quads.Vertices().subspan(letters), *effects.Gradient);
    if (lined) {
        pen.Bars([](const Run& run) { return run.Underline; },
                 [](const Run& run) {
                     const float middle = run.Font->UnderlinePosition(), half = run.Font->UnderlineThickness() / 2;
                     return std::pair(middle - half, middle + half);
                 },
                 colorOf);
        pen.Bars([](const Run& run) { return run.Strike; },
                 [](const Run& run) {
                     // The bar sits around 0.36 of the height of a capital. With a cap height of
                     // 0.7 and a thickness of 0.05 it runs from 0.227 to 0.277 ems.
                     const float middle = run.Font->CapHeight() * 0.36f, half = run.Font->UnderlineThickness() / 2;
                     return std::pair(middle - half, middle + half);
                 },
                 colorOf);
    }
    if (!layout.Sprites.empty() && style.Sprites)
        pen.Sprites(*style.Sprites, {}, seconds);
}

}
