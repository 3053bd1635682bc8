// The parts of the second-generation interface. They are drawn at two pixels a unit, which is what the largest screens show.

#include "Look.h"

#include "Base/Numbers.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace Sheets {

namespace {

constexpr Color White{1, 1, 1, 1};

/// Lacquer in a fine line of gold.
void Plate(Brush& brush, float radius, const Paint& ground, const Paint& rim, float width = 2)
{
    const Shape box = Box(brush.All(), radius);
    // The ground starts one pixel further in than the rim is wide, so a thin dark line of this
    // backing shows between them; the rim comes last to lie over the edge.
    brush.Fill(Grown(box, -0.5f), Black.WithAlpha(0.9f));
    brush.Fill(Grown(box, -width - 1), ground);
    brush.Fill(Rim(box, width), rim);
}

Paint Rimmed(const Brush& brush, float alpha = 1)
{
    return Down(0, Mix(Gold, GoldHigh, 0.7f).WithAlpha(alpha), brush.Height, Mix(GoldLow, Gold, 0.6f).WithAlpha(alpha));
}

/// "plate", with its grounds: dark, chat, input, band.
const Look plate("w5plate", [](Brush& brush, std::string_view detail) {
    const float h = brush.Height;
    if (detail == "input")
        Plate(
            brush, 4, Down(0, {0, 0, 0, 0.85f}, h, Deep.WithAlpha(0.8f)), [](const Vec2&) { return GoldLow.WithAlpha(0.8f); },
            1.5f);
    else if (detail == "chat")
        brush.Fill(Box(brush.All(), 4), Down(0, Color{0.16f, 0.13f, 0.1f, 0.72f}, h, {0.08f, 0.06f, 0.05f, 0.82f}));
    else if (detail == "band") {    // repeats to the side
        // Nothing in the band depends on x and no corner is rounded, so copies side by side join
        // without a seam.
        brush.Each(Down(0, Lacquer.WithAlpha(0.96f), h, Black.WithAlpha(0.96f)));
        brush.Fill(Box({0, 0, brush.Width, 3}), Down(0, GoldHigh, 3, GoldLow));
        brush.Fill(Box({0, 8, brush.Width, 1}), GoldLow.WithAlpha(0.5f));
    } else {
        // "dark" has no case of its own: it and each unknown or empty detail end up here.
        Plate(brush, 5, Down(0, Color{0.125f, 0.095f, 0.07f, 0.97f}, h, {0.055f, 0.042f, 0.034f, 0.97f}), Rimmed(brush));
        brush.Fill(Rim(Box({5, 5, brush.Width - 10, h - 10}, 2), 1), GoldLow.WithAlpha(0.28f));
    }
});

const Look header("w5header", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    brush.Each(Down(0, Mix(Lacquer, Cinnabar, 0.28f).WithAlpha(0.95f), h, Deep.WithAlpha(0.75f)));
    brush.Fill(Box({0, 0, w, 1}), GoldHigh.WithAlpha(0.25f));
    // The gradient is given the range of the strip, h - 2 to h; over the full height these two
    // pixels would show nearly one colour.
    brush.Fill(Box({0, h - 2, w, 2}), Down(h - 2, Gold.WithAlpha(0.85f), h, GoldLow.WithAlpha(0.6f)));
});

/// A cell: "w5cell", "w5cell dark", "w5cell hover", "w5cell press", "w5cell icon", "w5cell quality"; "w5cell rare blue"
/// around a thing. The dark ones are the bars': signs are bright, while things in a bag may be dark themselves.
const Look cell("w5cell", [](Brush& brush, std::string_view detail) {
    const float w = brush.Width, h = brush.Height;
    const Shape box = Box(brush.All(), 5);
    // hover and press paint only a thin veil and a rim, no opaque ground, so they can lie over a
    // cell and its content.
    if (detail == "hover") {
        brush.Fill(box, Down(0, GoldHigh.WithAlpha(0.3f), h, GoldHigh.WithAlpha(0.04f)));
        brush.Fill(Rim(box, 3), GoldHigh);
    } else if (detail == "press") {
        brush.Fill(box, Black.WithAlpha(0.45f));
        brush.Fill(Rim(box, 3), Gold);
    } else if (detail == "quality" || detail.starts_with("rare")) {    // the first takes its colour from outside
        // The five letters dropped are "rare" and its space, which leaves "blue" of "rare blue". A
        // bare "rare" is too short and makes substr throw.
        const Color color = detail == "quality" ? White : ColorNamed(detail.substr(5));
        const Shape inner = Grown(box, -3);
        // A shape gives the distance to its edge, negative inside. In a cell 100 wide the tint
        // starts 20 pixels deep and grows to 0.42 at the edge.
        brush.Fill(inner, [=](const Vec2& p) { return color.WithAlpha(0.42f * Smooth(-w * 0.2f, 0, inner(p))); });
        brush.Fill(Rim(Grown(box, -1), 2.4f), color);
    } else {
        const bool isDark = detail == "dark";
        const Color edge = isDark ? Black : Deep, ground = isDark ? Color::Of(31, 27, 26) : Color::Of(50, 41, 35);
        brush.Fill(box, Black);
        brush.Fill(Grown(box, -2), [=](const Vec2& p) {
            // The distance from the top makes up 0.6 of the brightness, that from the nearer side
            // 0.4. The first is full at 45 percent of the height, the second at a quarter of the
            // width. No shade comes from below, so the cell looks sunk.
            const float depth = Smooth(0, h * 0.45f, p.Y) * 0.6f + 0.4f * Smooth(0, w * 0.25f, std::min(p.X, w - p.X));
            return Mix(edge, ground, depth);
        });
        brush.Fill(Rim(Grown(box, -1), 1.6f), Rimmed(brush, detail == "icon" ? 1.0f : 0.75f));
    }
});

/// What an empty cell shows: a worn star of four points.
const Look emptyCell("w5empty", [](Brush& brush, std::string_view) {
    const Vec2 m = brush.Middle();
    const float r = brush.Width * 0.26f, waist = r * 0.22f;
    std::vector<Vec2> corners;
    for (int i = 0; i < 8; i++) {
        // Even corners reach out, odd ones form the waist; the first points straight up, as y runs
        // downwards. At a width of 100 the two are 26 and 5.72 pixels from the middle.
        const float angle = float(i) * float(M_PI) / 4, reach = i % 2 ? waist : r;
        corners.push_back(m + Vec2{std::sin(angle) * reach, -std::cos(angle) * reach});
    }
    brush.Fill(Polygon(corners), GoldLow.WithAlpha(0.32f));
    brush.Fill(Rim(Polygon(corners), 1), Gold.WithAlpha(0.35f));
});

const Look flash("w5flash", [](Brush& brush, std::string_view) {    // around a cell that is ready again
    // The inset of 10 pixels is the reach of the glow below, so its outer half fades out before
    // the picture ends.
    const Shape box = Box({10, 10, brush.Width - 20, brush.Height - 20}, 7);
    brush.Each([=](const Vec2& p) {
        const float d = box(p);
        // Strongest on the edge of the box and gone 10 pixels to either side; the power makes it
        // drop sooner, so that halfway 0.5 becomes 0.33. Within 4 pixels of the edge it turns to
        // white.
        return Mix(GoldHigh, White, Smooth(4, 0, std::fabs(d))).WithAlpha(std::pow(1 - Smooth(0, 10, std::fabs(d)), 1.6f));
    });
});

/// The fill of a gauge; "gray" takes its colour from outside.
const Look bar("w5bar", [](Brush& brush, std::string_view detail) {
    const float h = brush.Height;
    const Color color = detail == "gray" ? White
                        : detail == "hp" ? Color{0.89f, 0.33f, 0.25f, 1}
                        : detail == "mp" ? Color{0.3f, 0.58f, 0.94f, 1}
                                         : Color{0.85f, 0.64f, 0.25f, 1};
    brush.Each([=](const Vec2& p) {
        // The edges are given in reverse, so the gloss is full above 0.36 of the height and gone
        // below 0.42. Only y counts, so the fill looks the same at any length.
        const float y = p.Y / h, gloss = Smooth(0.42f, 0.36f, y) * 0.22f;
        return Mix(Shade(color, 1 - 0.42f * Smooth(0.3f, 1, y)), White, gloss).WithAlpha(1);
    });
});

const Look groove("w5groove", [](Brush& brush, std::string_view) {
    // Half the shorter side as radius gives round ends whether the groove lies or stands.
    const Shape box = Box(brush.All(), std::min(brush.Width, brush.Height) / 2);
    brush.Fill(box, GoldLow);
    brush.Fill(Grown(box, -2), Down(0, Black, brush.Height, Deep));
});

// ---- buttons

Color Lit(std::string_view state, const Color& color)
{
    const float gray = (color.R + color.G + color.B) / 3;
    // A fifth of the hue is left: 0.62, 0.17 and 0.11 average 0.3 and become 0.364, 0.274 and
    // 0.262, which are then darkened.
    if (state == "off")
        return Shade(Mix(color, {gray, gray, gray, color.A}, 0.8f), 0.7f);
    // The gold mixed in is opaque and would raise the alpha of a translucent colour, so the old
    // one is put back. States without a case, such as "up", leave the colour as it is.
    return state == "hover"   ? Mix(Shade(color, 1.4f), GoldHigh, 0.12f).WithAlpha(color.A)
           : state == "press" ? Shade(color, 0.65f)
                              : color;
}

const Look roundButton("w5round", [](Brush& brush, std::string_view state) {
    const Vec2 m = brush.Middle();
    const float r = m.X - 1;
    brush.Fill(Disc(m, r), Black);
    // Each disc covers the middle of the one before, which leaves a dark edge of 1.5 pixels, a
    // gold ring of 3.5 and a dark line of 1.5 around the face.
    brush.Fill(Disc(m, r - 1.5f), Down(0, Lit(state, GoldHigh), brush.Height, Lit(state, GoldLow)));
    brush.Fill(Disc(m, r - 5), Black);
    brush.Fill(Disc(m, r - 6.5f), [=](const Vec2& p) {
        // The light sits half a radius above the middle and dies 1.5 radii away, which is just the
        // lowest point of the button.
        const float light = 1 - Smooth(0, r * 1.5f, (p - m + Vec2{0, r * 0.5f}).Length());
        return Lit(state, Mix(Deep, Brown, 0.25f + light));
    });
});

const Look box("w5button", [](Brush& brush, std::string_view detail) {    // "w5button gold hover"
    static const std::map<std::string_view, Color> grounds{{"bright", {0.84f, 0.65f, 0.32f, 1}},
                                                           {"gold", {0.47f, 0.33f, 0.11f, 1}},
                                                           {"red", Shade(Cinnabar, 0.85f)},
                                                           {"green", Shade(Jade, 0.62f)},
                                                           {"plain", {0.2f, 0.16f, 0.125f, 1}}};
    // Takes the kind off the front, so that from here on detail is the state alone: "gold hover"
    // leaves "hover". An unknown kind makes the lookup below throw out_of_range, while Lit lets
    // unknown states pass.
    const std::string_view kind = FirstWord(detail);
    const Color ground = grounds.at(kind);
    const float h = brush.Height;
    const Shape shape = Box(brush.All(), 5);
    brush.Fill(shape, Black);
    brush.Fill(Grown(shape, -3), Down(0, Lit(detail, Shade(ground, 1.25f)), h, Lit(detail, Shade(ground, 0.62f))));
    brush.Fill(Box({6, 4, brush.Width - 12, 1.5f}), White.WithAlpha(detail == "press" ? 0.04f : 0.16f));
    brush.Fill(Rim(Grown(shape, -1), 2), Down(0, Lit(detail, kind == "plain" ? GoldLow : GoldHigh), h, Lit(detail, GoldLow)));
});

// Both strokes pass through m; the second has y turned round, so it climbs where the first falls.
void Cross(Brush& brush, const Vec2& m, float reach, float width, const Color& color)
{
    brush.Fill(Line(m - Vec2{reach, reach}, m + Vec2{reach, reach}, width), color);
    brush.Fill(Line(m - Vec2{reach, -reach}, m + Vec2{reach, -reach}, width), color);
}

const Look close("w5close", [](Brush& brush, std::string_view state) {
    const Vec2 m = brush.Middle();
    const float r = m.X - 5;
    // Despite its name this is a box with round corners, not turned. The 5 pixels around it are
    // the room for the glow.
    const Shape diamond = Box({5, 5, brush.Width - 10, brush.Height - 10}, 6);
    if (state != "up")
        brush.Glow(diamond, 5, GoldHigh.WithAlpha(state == "hover" ? 0.5f : 0.2f));
    brush.Fill(diamond, Black);
    brush.Fill(Grown(diamond, -1), Down(0, Lit(state, GoldHigh), brush.Height, Lit(state, GoldLow)));
    brush.Fill(Grown(diamond, -3), Down(0, Lit(state, Shade(Cinnabar, 0.72f)), brush.Height, Lit(state, Shade(Cinnabar, 0.3f))));
    // The wider dark cross goes first and stays visible as an edge around the bright one.
    Cross(brush, m, r * 0.42f, 5.5f, Black.WithAlpha(0.6f));
    Cross(brush, m, r * 0.42f, 3.4f, Lit(state, GoldHigh));
});

const Look tab("w5tab", [](Brush& brush, std::string_view state) {
    const float w = brush.Width, h = brush.Height;
    const bool on = state == "on";
    // The box is 12 pixels taller than the picture and cut off there, so its lower corners,
    // rounded by 8, fall outside and the tab ends straight.
    const Shape shape = Common(Box({0, 0, w, h + 12}, 8), Box({0, 0, w, h}));
    brush.Fill(shape, Down(0, on ? Mix(Brown, Cinnabar, 0.35f) : Lit(state, {0.15f, 0.12f, 0.095f, 0.9f}), h,
                           on ? Color{0.1f, 0.07f, 0.05f, 0.95f} : Lit(state, {0.08f, 0.065f, 0.05f, 0.9f})));
    // The same cut leaves the rim open below; in place of a bottom line it fades to a quarter of
    // its strength.
    brush.Fill(Common(Rim(Box({0, 0, w, h + 12}, 8), 2), Box({0, 0, w, h})),
               Down(0, on ? GoldHigh : Lit(state, GoldLow), h, (on ? Gold : GoldLow).WithAlpha(0.25f)));
});

const Look tick("w5tick", [](Brush& brush, std::string_view detail) {
    const float w = brush.Width, h = brush.Height;
    // Only "on" draws the mark, and without a box; anything else draws the box without a mark, so
    // the two can be laid over each other.
    if (detail != "on") {
        Plate(brush, 5, Down(0, Black, h, Color{0.13f, 0.1f, 0.08f, 1}), Rimmed(brush), 2);
        return;
    }
    // The strokes share the point at 0.42 and 0.73, which closes the joint. The wider dark mark
    // has to be filled first to end up as an outline.
    const auto mark = [=](float width) {
        return Both(Line({w * 0.22f, h * 0.52f}, {w * 0.42f, h * 0.73f}, width),
                    Line({w * 0.42f, h * 0.73f}, {w * 0.8f, h * 0.26f}, width));
    };
    brush.Fill(mark(w * 0.17f), Black.WithAlpha(0.5f));
    brush.Fill(mark(w * 0.11f), White);    // takes its colour from outside
});

const Look smallBox("w5box", [](Brush& brush, std::string_view) {    // a box for a tick, with room around it
    // 0.2 + 0.6 + 0.2 make up the width, so the box is centred if the picture is square; the
    // height isn't looked at.
    const float side = brush.Width * 0.6f, edge = brush.Width * 0.2f;
    const Shape box = Box({edge, edge, side, side}, 4);
    brush.Fill(box, Down(edge, Black, side, Color{0.13f, 0.1f, 0.08f, 1}));
    brush.Fill(Rim(box, 2), Gold);
});

const Look row("w5row", [](Brush& brush, std::string_view detail) {
    const float w = brush.Width, h = brush.Height;
    const bool on = detail == "on";
    const Color ground = on ? Mix(Brown, Cinnabar, 0.3f) : Color{0.16f, 0.13f, 0.1f, 1};
    // Strongest at the left, with 0.65 of that remaining at the right: 0.95 falls to about 0.62
    // and 0.75 to about 0.49.
    brush.Each([=](const Vec2& p) { return ground.WithAlpha((on ? 0.95f : 0.75f) * (1 - 0.35f * Smooth(0, w, p.X))); });
    brush.Fill(Box({0, h - 1, w, 1}), (on ? Gold : GoldLow).WithAlpha(on ? 0.8f : 0.3f));
    if (on)
        brush.Fill(Box({0, 0, w, 1}), Gold.WithAlpha(0.8f));
});

// A switch: its way, and the knob on it.
const Look way("w5switch", [](Brush& brush, std::string_view state) {
    const float h = brush.Height;
    const Shape shape = Box(brush.All(), h / 2);
    brush.Fill(shape, state == "on" ? Gold : GoldLow);
    // Darker above than below, the reverse of the knob, which makes the way look hollow.
    brush.Fill(Grown(shape, -2.5f), state == "on" ? Down(0, Shade(Jade, 0.5f), h, Shade(Jade, 0.95f))
                                                  : Down(0, Black, h, Color{0.16f, 0.13f, 0.1f, 1}));
});
const Look knob("w5knob", [](Brush& brush, std::string_view state) {
    const Vec2 m = brush.Middle();
    const float r = m.X - 1;
    brush.Fill(Disc(m, r), Black);
    brush.Fill(Disc(m, r - 1.5f),
               state == "on" ? GoldDown(0, brush.Height) : Down(0, Shade(Ink, 0.65f), brush.Height, Shade(Ink, 0.3f)));
});

// ---- lines and ornaments

/// The upper left corner of a window; the others are its mirror images.
const Look corner("w5corner", [](Brush& brush, std::string_view) {
    const float w = brush.Width;
    // The strokes grow with the width but the leaves don't: they end 30 pixels past reach. A width
    // of 150 puts their tips at 147; below about 137 they would be cut off.
    const float at = w * 0.11f, reach = w * 0.78f;
    const Paint gold = GoldDown(0, w * 0.7f);
    Shape lines = Both(Line({at, at}, {reach, at}, 5), Line({at, at}, {at, reach}, 5));
    lines = Both(lines, Both(Line({at + 14, at + 14}, {reach * 0.62f, at + 14}, 2.5f),
                             Line({at + 14, at + 14}, {at + 14, reach * 0.62f}, 2.5f)));
    for (const bool across : {true, false})    // a leaf at each end
        lines = Both(lines, across ? Polygon({{reach - 4, at}, {reach + 10, at - 7}, {reach + 30, at}, {reach + 10, at + 7}})
                                   : Polygon({{at, reach - 4}, {at - 7, reach + 10}, {at, reach + 30}, {at + 7, reach + 10}}));
    // All strokes and leaves are joined into one shape before this, so the dark edge runs round
    // the whole and doesn't cross the gold where they meet.
    brush.Fill(Grown(lines, 1.5f), Black.WithAlpha(0.8f));
    brush.Fill(lines, gold);
    const auto diamond = [=](float r) { return Polygon({{at - r, at}, {at, at - r}, {at + r, at}, {at, at + r}}); };
    brush.Fill(diamond(17), Black);
    brush.Fill(diamond(15), gold);
    brush.Fill(diamond(9), Cinnabar);
});

const Look line("w5line", [](Brush& brush, std::string_view detail) {    // fades at its ends; with a diamond in the middle
    const float w = brush.Width, h = brush.Height;
    const bool upright = detail == "v";
    brush.Each([=](const Vec2& p) {
        // along runs from 0 to 1 with the line, off is the distance in pixels from its middle. The
        // line is full up to 0.4 off and gone at 1.4. Only "v" stands upright; "gem" lies like the
        // plain one.
        const float along = upright ? p.Y / h : p.X / w, off = std::fabs(upright ? p.X - w / 2 : p.Y - h / 2);
        return Gold.WithAlpha(0.85f * Smooth(0, 0.35f, std::min(along, 1 - along)) * std::clamp(1.4f - off, 0.0f, 1.0f));
    });
    if (detail != "gem")
        return;
    const Vec2 m = brush.Middle();
    const float r = h / 2 - 1;
    const auto diamond = [=](float reach) {
        return Polygon({m - Vec2{reach * 1.3f, 0}, m - Vec2{0, reach}, m + Vec2{reach * 1.3f, 0}, m + Vec2{0, reach}});
    };
    brush.Fill(diamond(r), Black);
    brush.Fill(diamond(r - 1), GoldDown(0, h));
    brush.Fill(diamond(r * 0.45f), Cinnabar);
});

const Look ring("w5ring", [](Brush& brush, std::string_view detail) {
    const Vec2 m = brush.Middle();
    // The ring thickens with the radius only above about 67 pixels, where 0.045 of it passes 3; at
    // 100 it is 4.5.
    const float r = m.X - 2, width = std::max(3.0f, r * 0.045f);
    const bool red = detail == "red";
    const Color high = red ? Color{1, 0.42f, 0.3f, 1} : GoldHigh, low = red ? Shade(Cinnabar, 0.7f) : GoldLow;
    brush.Fill(Rim(Disc(m, r), width + 4), Black);
    brush.Fill(Rim(Disc(m, r - 2), width), Down(0, high, brush.Height, low));
    if (detail == "map")
        for (int i = 0; i < 4; i++) {
            const float angle = float(i) * float(M_PI) / 2;
            // This is the middle of the gold band, since a rim lies inside its shape. The beads
            // sit at the top, right, bottom and left.
            const Vec2 at = m + Vec2{std::sin(angle), -std::cos(angle)} * (r - 2 - width / 2);
            brush.Fill(Disc(at, width * 1.3f), Black);
            brush.Fill(Disc(at, width * 1.3f - 2), GoldDown(at.Y - width, at.Y + width));
        }
});

const Look glass("w5glass", [](Brush& brush, std::string_view) {    // a light from above on something round
    const Vec2 m = brush.Middle();
    const float r = m.X;
    brush.Fill(Disc(m, r), [=](const Vec2& p) {
        const float edge = Smooth(r * 0.72f, r, (p - m).Length());
        const float light = Smooth(r * 0.9f, r * 0.2f, (p - m + Vec2{0, r * 0.75f}).Length());
        // A paint gives one colour for a pixel, so the stronger of dark edge and light wins
        // instead of both being laid over each other.
        return edge * 0.6f > light * 0.14f ? Black.WithAlpha(edge * 0.6f) : White.WithAlpha(light * 0.14f);
    });
});

const Look pendant("w5pendant", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height, r = w * 0.3f;
    const Vec2 stone{w / 2, h * 0.34f};
    brush.Fill(Line({w / 2, 0}, {w / 2, h * 0.6f}, 4), GoldLow);
    // Seven threads fan out from one point, the middle one brightest at 1.1, the outermost at
    // 0.74. The clasp hides their upper ends and the lower end of the cord, so it has to come
    // last.
    for (int i = -3; i <= 3; i++)
        brush.Fill(Line({w / 2, h * 0.58f}, {w / 2 + float(i) * w * 0.07f, h * 0.97f}, 3.4f),
                   Shade(Cinnabar, 1.1f - 0.12f * std::fabs(float(i))));
    brush.Fill(Disc(stone, r + 3), Black);
    brush.Fill(Disc(stone, r + 2), GoldDown(stone.Y - r, stone.Y + r));
    brush.Fill(Disc(stone, r - 2), Down(stone.Y - r, Shade(Jade, 1.5f), stone.Y + r, Shade(Jade, 0.5f)));
    brush.Fill(Disc(stone - Vec2{r, r} * 0.3f, r * 0.16f), White.WithAlpha(0.7f));
    brush.Fill(Box({w / 2 - r * 0.5f, h * 0.55f, r, h * 0.07f}, 3), GoldDown(h * 0.55f, h * 0.62f));
});

const Look glow("w5glow", [](Brush& brush, std::string_view detail) {    // an oval of light
    const Vec2 m = brush.Middle();
    const Color color = detail.empty() ? GoldHigh : ColorNamed(detail);
    brush.Each([=](const Vec2& p) {
        // Dividing by half the width and half the height makes the length 1 all along the oval,
        // however flat the picture is.
        const Vec2 d{(p.X - m.X) / m.X, (p.Y - m.Y) / m.Y};
        const float near = std::max(0.0f, 1 - d.Length());
        // The curve is flat at both ends, so neither the middle nor the border shows a kink: near
        // at 0, 0.5 and 1 gives alpha 0, 0.375 and 0.75.
        return color.WithAlpha(near * near * (3 - 2 * near) * 0.75f);
    });
});

const Look disc("w5disc", [](Brush& brush, std::string_view) {    // the shadow at somebody's feet
    const Vec2 middle = brush.Middle();
    const float radius = brush.Width / 2 - 1;
    brush.Fill(Disc(middle, radius),
               [=](const Vec2& p) { return White.WithAlpha(1 - Smooth(radius * 0.3f, radius, (p - middle).Length())); });
});

const Look arrow("w5arrow", [](Brush& brush, std::string_view detail) {    // takes its colour from outside
    const float w = brush.Width, h = brush.Height;
    const bool left = detail == "left";
    // In both shapes the first point is the tip and the third a notch in the back. Any detail but
    // "left" points down.
    brush.Fill(left ? Polygon({{1, h / 2}, {w - 1, 1}, {w * 0.72f, h / 2}, {w - 1, h - 1}})
                    : Polygon({{w / 2, h - 1}, {1, 1}, {w / 2, h * 0.3f}, {w - 1, 1}}),
               White);
});

const Look spinner("w5spin", [](Brush& brush, std::string_view turn) {    // twelve beads, the brightest one wanders
    const Vec2 m = brush.Middle();
    const int first = Zelk::Base::ParseInt(turn).value_or(0);
    for (int i = 0; i < 12; i++) {
        // Brightness climbs clockwise from bead first, the dimmest at 1/12, round to the one just
        // before it: with first 3, bead 2 gets (2 - 3 + 12) % 12 + 1 = 12, so 1. Adding 12 keeps
        // the remainder from going negative for turns up to 12.
        const float angle = float(i) * float(M_PI) / 6, bright = float((i - first + 12) % 12 + 1) / 12;
        const Vec2 at = m + Vec2{std::sin(angle), -std::cos(angle)} * (m.X * 0.76f);
        brush.Fill(Disc(at, m.X * (0.06f + 0.07f * bright)), Mix(GoldLow, GoldHigh, bright).WithAlpha(0.25f + 0.75f * bright));
    }
});

const Look pointer("w5cursor", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    // The tip stands at 3, 2 rather than in the corner, as the dark edge grows 2 pixels outwards
    // and would be cut off.
    const Shape arrow = Polygon({{3, 2},
                                 {w * 0.72f, h * 0.56f},
                                 {w * 0.42f, h * 0.6f},
                                 {w * 0.56f, h * 0.92f},
                                 {w * 0.42f, h * 0.97f},
                                 {w * 0.28f, h * 0.65f},
                                 {3, h * 0.84f}});
    brush.Fill(Grown(arrow, 2), Black);
    brush.Fill(arrow, Down(0, {1, 0.96f, 0.85f, 1}, h, Gold));
});

/// The name of the game between two branches of light.
const Look logo("w5logo", [](Brush& brush, std::string_view name) {
    const float w = brush.Width, h = brush.Height;
    const Vec2 m = brush.Middle();
    brush.Each([=](const Vec2& p) { return Cinnabar.WithAlpha(0.4f * (1 - Smooth(0, w * 0.45f, (p - m).Length()))); });
    const Shape ring = Rim(Disc(m, w * 0.36f), 9);
    const Shape gap = Box({0, h * 0.37f, w, h * 0.26f});
    // Negating a distance turns a shape inside out, so this keeps what of the ring lies outside
    // the band where the name goes.
    const Shape open = Common(ring, [=](const Vec2& p) { return -gap(p); });
    brush.Fill(Grown(open, 3), Black.WithAlpha(0.8f));
    brush.Fill(open, GoldDown(h * 0.15f, h * 0.85f));
    brush.Fill(Common(Rim(Disc(m, w * 0.33f), 2), [=](const Vec2& p) { return -gap(p); }), Gold.WithAlpha(0.7f));
    // Look::Draw strips only the look's own name, so the whole rest, spaces and all, is the text;
    // it is set smaller if it is too wide.
    Word(brush, {w * 0.04f, h * 0.36f, w * 0.92f, h * 0.28f}, name, Gold);
});

// ---- signs

void Icon(Brush& brush, const Shape& shape, const Color& high, const Color& low)
{
    // The dark edge needs 2 pixels of room around the shape. The gradient below goes by the brush,
    // so a small shape shows only a part of it.
    brush.Fill(Grown(shape, 2), Black.WithAlpha(0.75f));
    brush.Fill(shape, Down(0, high, brush.Height, low));
}

const Look sign("w5sign", [](Brush& brush, std::string_view detail) {    // "w5sign ☠ white"
    const std::string_view character = FirstWord(detail);
    Sign(brush, brush.All(), character, ColorNamed(detail));
});

const Look flame("w5flame", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    const auto tongue = [=](float scale, float lean) {
        std::vector<Vec2> edge;
        for (int i = 0; i <= 24; i++) {
            // Walks round the edge: up climbs from 0 to 1 on the left for the first 12 steps, then
            // goes back to 0 on the right.
            const float t = float(i) / 24 * 2, up = t <= 1 ? t : 2 - t, side = t <= 1 ? -1.0f : 1.0f;
            // At the tip the angle is 0.92 pi + 0.25, almost pi, so the width closes to a point;
            // at the foot sin 0.25 keeps about a quarter.
            const float reach = std::sin(up * float(M_PI) * 0.92f + 0.25f) * (1 - up * 0.35f);
            // The square lets the lean bend mostly the tip. Scaling leaves the foot at 0.94 of the
            // height, so the inner tongue stands where the outer one does.
            edge.push_back({w / 2 + (side * reach * 0.34f + lean * up * up) * w * scale, h * 0.94f - up * h * 0.86f * scale});
        }
        return Polygon(edge);
    };
    Icon(brush, tongue(1, 0.08f), {1, 0.72f, 0.28f, 1}, Shade(Cinnabar, 1.2f));
    brush.Fill(tongue(0.62f, -0.05f), Down(h * 0.4f, {1, 0.95f, 0.7f, 1}, h, {1, 0.65f, 0.2f, 1}));
});

const Look book("w5book", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    // side mirrors the page about the middle, where both share an edge; the spine is drawn later
    // over that seam.
    const auto page = [=](float side) {
        return Polygon({{w / 2, h * 0.24f},
                        {w / 2 + side * w * 0.24f, h * 0.16f},
                        {w / 2 + side * w * 0.42f, h * 0.2f},
                        {w / 2 + side * w * 0.42f, h * 0.78f},
                        {w / 2 + side * w * 0.24f, h * 0.74f},
                        {w / 2, h * 0.84f}});
    };
    Icon(brush, Both(page(-1), page(1)), Ink, Shade(Ink, 0.65f));
    brush.Fill(Line({w / 2, h * 0.25f}, {w / 2, h * 0.83f}, 2.4f), Brown);
    for (int i = 0; i < 4; i++)
        for (const float side : {-1.0f, 1.0f})
            brush.Fill(Line({w / 2 + side * w * 0.09f, h * (0.36f + 0.1f * float(i))},
                            {w / 2 + side * w * 0.34f, h * (0.32f + 0.1f * float(i))}, 1.8f),
                       Brown.WithAlpha(0.55f));
});

const Look coin("w5coin", [](Brush& brush, std::string_view detail) {
    const Vec2 m = brush.Middle();
    const float r = m.X - 1;
    const Color metal = detail == "silver"   ? Color{0.78f, 0.8f, 0.84f, 1}
                        : detail == "copper" ? Color{0.78f, 0.45f, 0.27f, 1}
                                             : Gold;
    brush.Fill(Disc(m, r), Shade(metal, 0.25f));
    brush.Fill(Disc(m, r - 1.5f), Down(0, Mix(metal, White, 0.55f), brush.Height, Shade(metal, 0.5f)));
    // Dark above and bright below, against the ring around it, so the field looks sunk.
    brush.Fill(Disc(m, r * 0.74f), Down(0, Shade(metal, 0.62f), brush.Height, Mix(metal, White, 0.25f)));
    const float hole = r * 0.26f;
    brush.Fill(Box({m.X - hole - 1.5f, m.Y - hole - 1.5f, hole * 2 + 3, hole * 2 + 3}, 1), Shade(metal, 1.15f));
    brush.Fill(Box({m.X - hole, m.Y - hole, hole * 2, hole * 2}, 1), Shade(metal, 0.2f));
});

const Look gear("w5gear", [](Brush& brush, std::string_view detail) {
    const Vec2 m = brush.Middle();
    const float r = m.X * 0.58f;
    Shape shape = Disc(m, r);
    for (int i = 0; i < 4; i++) {
        const float angle = float(i) * float(M_PI) / 4;
        const Vec2 way = Vec2{std::sin(angle), std::cos(angle)} * (m.X * 0.8f);
        // Each bar runs through the middle and makes two teeth, so four of them, turned by 45
        // degrees each, make eight.
        shape = Both(shape, Line(m - way, m + way, m.X * 0.24f));
    }
    // The distance is positive, thus outside, within 0.42 r of the middle, so Common cuts a real
    // hole there. With m.X at 50, r is 29 and the hole about 12 in radius.
    const Shape whole = Common(shape, [=](const Vec2& p) { return r * 0.42f - (p - m).Length(); });
    Icon(brush, whole, Lit(detail, Mix(Gold, GoldHigh, 0.5f)), Lit(detail, GoldLow));
});

const Look zoom("w5zoom", [](Brush& brush, std::string_view detail) {    // "w5zoom +"
    const Vec2 m = brush.Middle();
    const float r = m.X * 0.5f, width = m.X * 0.24f;
    const Shape dash = Line(m - Vec2{r, 0}, m + Vec2{r, 0}, width);
    Icon(brush, detail == "+" ? Both(dash, Line(m - Vec2{0, r}, m + Vec2{0, r}, width)) : dash, GoldHigh, Gold);
});

const Look bin("w5bin", [](Brush& brush, std::string_view) {    // takes its colour from outside
    const float w = brush.Width, h = brush.Height;
    brush.Fill(Box({w * 0.16f, h * 0.2f, w * 0.68f, h * 0.09f}, 2), White);
    brush.Fill(Box({w * 0.38f, h * 0.1f, w * 0.24f, h * 0.12f}, 2), White);
    const Shape can = Polygon({{w * 0.22f, h * 0.34f}, {w * 0.78f, h * 0.34f}, {w * 0.72f, h * 0.92f}, {w * 0.28f, h * 0.92f}});
    Shape slits = Line({w * 0.5f, h * 0.44f}, {w * 0.5f, h * 0.82f}, w * 0.06f);
    // The outer slits lean from 0.14 to 0.12 off the middle, following the can as it narrows.
    for (const float side : {-1.0f, 1.0f})
        slits = Both(slits, Line({w * (0.5f + side * 0.14f), h * 0.44f}, {w * (0.5f + side * 0.12f), h * 0.82f}, w * 0.06f));
    // The slits are cut out rather than painted, so the ground shows through whatever colour the
    // bin is given.
    brush.Fill(Common(can, Grown([=](const Vec2& p) { return -slits(p); }, 0)), White);
});

const Look wreath("w5wreath", [](Brush& brush, std::string_view) {    // of the strong among monsters: wings around a crown
    const float w = brush.Width, h = brush.Height;
    const Vec2 m{w / 2, h * 0.62f};
    for (const float side : {-1.0f, 1.0f})
        for (int i = 0; i < 5; i++) {
            // From the lowest feather to the steepest, 0.35 to 1.43 radians, the reach shrinks
            // from 0.46 to 0.28 of the width.
            const float angle = 0.35f + float(i) * 0.27f, reach = w * (0.46f - 0.045f * float(i));
            const Vec2 tip = m + Vec2{side * std::cos(angle) * reach, -std::sin(angle) * reach * 0.95f};
            const Vec2 root = m + Vec2{side * w * 0.08f, 0};
            // Lies 0.09 of the height below the middle of the feather, while the opposite corner
            // is only 0.03 above it, so the blade sags.
            const Vec2 bend = (root + tip) * 0.5f + Vec2{0, h * 0.09f};
            Icon(brush, Polygon({root, (root + tip) * 0.5f - Vec2{0, h * 0.03f}, tip, bend}), GoldHigh, GoldLow);
        }
    // Comes after the wings to cover their roots.
    Icon(brush,
         Polygon({{w * 0.36f, h * 0.78f},
                  {w * 0.32f, h * 0.44f},
                  {w * 0.43f, h * 0.58f},
                  {w * 0.5f, h * 0.36f},
                  {w * 0.57f, h * 0.58f},
                  {w * 0.68f, h * 0.44f},
                  {w * 0.64f, h * 0.78f}}),
         GoldHigh, Gold);
    brush.Fill(Disc({w / 2, h * 0.66f}, w * 0.04f), Cinnabar);
});

const Look person("w5person", [](Brush& brush, std::string_view detail) {    // "w5person female"; takes its colour from outside
    const float w = brush.Width, h = brush.Height;
    const Shape head = Disc({w / 2, h * 0.3f}, w * 0.17f);
    // The oval's middle lies near the lower border, so only its upper part shows; the box cuts it
    // straight at 0.92.
    const Shape shoulders =
        Common(Oval({w / 2, h * 0.98f}, {w * (detail == "female" ? 0.3f : 0.38f), h * 0.46f}), Box({0, 0, w, h * 0.92f}));
    brush.Fill(Both(head, shoulders), White);
    // The disc cut out of the oval is larger than the head and sits lower. In a square picture
    // both end at 0.13 of the height, so the band touches the head on top and stands off at its
    // sides.
    if (detail == "female")
        brush.Fill(Common(Oval({w / 2, h * 0.36f}, {w * 0.24f, h * 0.26f}),
                          [=](const Vec2& p) { return Disc({w / 2, h * 0.33f}, w * 0.2f)(p) * -1; }),
                   White);
    else if (detail == "male")
        brush.Fill(Both(Disc({w / 2, h * 0.1f}, w * 0.07f), Line({w * 0.36f, h * 0.17f}, {w * 0.64f, h * 0.17f}, w * 0.05f)),
                   White);
});

const Look horned("w5horned", [](Brush& brush, std::string_view) {    // takes its colour from outside
    const float w = brush.Width, h = brush.Height;
    Shape head = Polygon(
        {{w * 0.28f, h * 0.4f}, {w * 0.72f, h * 0.4f}, {w * 0.68f, h * 0.68f}, {w * 0.5f, h * 0.94f}, {w * 0.32f, h * 0.68f}});
    for (const float side : {-1.0f, 1.0f})
        head = Both(head, Polygon({{w * (0.5f + side * 0.1f), h * 0.42f},
                                   {w * (0.5f + side * 0.3f), h * 0.34f},
                                   {w * (0.5f + side * 0.4f), h * 0.08f},
                                   {w * (0.5f + side * 0.46f), h * 0.34f},
                                   {w * (0.5f + side * 0.24f), h * 0.54f}}));
    Shape eyes = Line({w * 0.36f, h * 0.54f}, {w * 0.45f, h * 0.6f}, w * 0.06f);
    eyes = Both(eyes, Line({w * 0.64f, h * 0.54f}, {w * 0.55f, h * 0.6f}, w * 0.06f));
    // The horns are already joined to the head, so the eyes are cut out of the whole and the
    // ground shows through them.
    brush.Fill(Common(head, [=](const Vec2& p) { return -eyes(p); }), White);
});

}

}
