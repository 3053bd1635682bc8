// Grounds, frames and the parts of controls.

#include "Look.h"

#include <algorithm>

namespace Sheets {

namespace {

// Up is both the state at rest and the fallback. Down changes more than colours: Face swaps its
// gradient and a sign moves, so callers keep the State itself.
enum class State { Up, Light, Down, Gray };

// Any other word, the empty one included, gives Up. The tab relies on this when its detail is
// "on".
State StateNamed(std::string_view name)
{
    return name == "light" ? State::Light : name == "down" ? State::Down : name == "gray" ? State::Gray : State::Up;
}

/// A colour as it is in that state.
Color In(State state, const Color& color)
{
    // A plain mean of the three channels, so {0.9, 0.6, 0.3} gives 0.6. Gray mixes towards it by
    // 0.85 and not by 1, which leaves a trace of the colour.
    const float gray = (color.R + color.G + color.B) / 3;
    switch (state) {
    case State::Up: return color;
    // The alpha is put back after mixing with GoldHigh, so a translucent colour, such as the sun
    // on the banner, keeps its own.
    case State::Light: return Mix(Shade(color, 1.35f), GoldHigh, 0.06f).WithAlpha(color.A);
    case State::Down: return Shade(color, 0.7f);
    case State::Gray: return Mix(color, {gray, gray, gray, color.A}, 0.85f);
    }
    // Reached just by a value that is none of the four enumerators; without it the function could
    // end without returning a colour.
    return color;
}

// Builds the ground of a button from the outside in: black, a gold line one pixel in, the filling
// two pixels in, then a shine. Later fills cover the middle of earlier ones, so the order must
// stay. Signs, words and crosses are drawn by the callers afterwards.
void Face(Brush& brush, State state, const Color& top, const Color& bottom)
{
    // Below a height of 16 the corners shrink with the button: a height of 12 gives a radius of 3.
    const float radius = std::min(4.0f, brush.Height / 4);
    const Shape box = Box(brush.All(), radius);
    brush.Fill(box, Black);
    const Paint rim = GoldDown(0, brush.Height);
    // A Paint gives a colour for a point, so the state has to be applied inside, point by point.
    brush.Fill(Rim(Grown(box, -1), 1), [&](const Vec2& p) { return In(state, rim(p)); });
    const bool pressed = state == State::Down;
    // Pressed swaps the two colours, so the light comes from below and the face looks sunken. The
    // gradient runs from 2 to the height less 2, just as far as the filling does.
    brush.Fill(Grown(box, -2), Down(2, In(state, pressed ? bottom : top), brush.Height - 2, In(state, pressed ? top : bottom)));
    // Starts and ends 4 pixels in, the largest radius a corner can have, so the shine keeps clear
    // of the rounding.
    brush.Fill(Box({4, 2, brush.Width - 8, 1}), In(state, Mix(top, GoldHigh, 0.35f)).WithAlpha(pressed ? 0.2f : 0.7f));
}

void Cross(Brush& brush, const Color& color)
{
    const Vec2 middle = brush.Middle();
    // Sizes follow the shorter side, so the cross fits a long button too. A side of 40 gives a
    // reach of 8 and strokes of 4; below 20 the strokes stay at 2 and don't get thinner.
    const float reach = std::min(brush.Width, brush.Height) * 0.2f, width = std::max(2.0f, reach * 0.5f);
    const Shape cross = Both(Line(middle - Vec2{reach, reach}, middle + Vec2{reach, reach}, width),
                             Line(middle - Vec2{reach, -reach}, middle + Vec2{reach, -reach}, width));
    brush.Fill(Grown(cross, 1), Black.WithAlpha(0.7f));
    brush.Fill(cross, color);
}

// The reach is measured along the axes, not across the slanted sides. It takes a Paint, so a plain
// colour has to be wrapped in a function.
void Diamond(Brush& brush, const Vec2& middle, float reach, const Paint& paint)
{
    brush.Fill(Polygon({middle - Vec2{reach, 0}, middle - Vec2{0, reach}, middle + Vec2{reach, 0}, middle + Vec2{0, reach}}),
               paint);
}

const Look nothing("nothing", [](Brush&, std::string_view) {});    // for icons that aren't there yet

// The ground of a window: lacquer, a double rim, a diamond in each corner.
const Look window("window", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    const Shape box = Box(brush.All(), 5);
    const Paint gold = GoldDown(0, h);
    brush.Fill(box, Black);
    brush.Fill(Rim(Grown(box, -1), 2), gold);
    brush.Fill(Grown(box, -3), Down(0, Lacquer.WithAlpha(0.97f), h, Deep.WithAlpha(0.97f)));
    brush.Fill(Rim(Box({6, 6, w - 12, h - 12}, 2), 1), GoldLow.WithAlpha(0.55f));
    // With the centre 7 pixels in and a reach of 5.5, a diamond spans 1.5 to 12.5, so it hides the
    // corner of the inner line and isn't cut off by the picture. The black one goes first and
    // shows around the gold one by about a pixel: 1.5 more reach is 1.06 across a side.
    for (const Vec2 corner : {Vec2{7, 7}, {w - 7, 7}, {7, h - 7}, {w - 7, h - 7}}) {
        Diamond(brush, corner, 5.5f, [](const Vec2&) { return Black; });
        Diamond(brush, corner, 4, gold);
    }
});

// Hollow, to lie on a ground of any colour: a gold edge, and a shine below the upper one.
const Look rim("rim", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    const Shape box = Box(brush.All(), 4);
    // Light above and dark below at low alpha, and no opaque box beneath as in the window, so the
    // ground keeps its own colour.
    brush.Fill(Grown(box, -2), Down(2, GoldHigh.WithAlpha(0.16f), h - 2, Black.WithAlpha(0.2f)));
    brush.Fill(Rim(box, 1), Black);
    brush.Fill(Rim(Grown(box, -1), 1.2f), GoldDown(0, h));
    brush.Fill(Box({4, 2, w - 8, 1}), GoldHigh.WithAlpha(0.3f));
});

const Look title("title", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    // At a height of 24 the ground fills rows 0 to 22, the gold line then covers row 22, and black
    // takes row 23, which the ground left free.
    brush.Fill(Box({0, 0, w, h - 1}), Down(0, Brown.WithAlpha(0.9f), h, Lacquer.WithAlpha(0.6f)));
    brush.Fill(Box({0, h - 2, w, 1}), Gold);
    brush.Fill(Box({0, h - 1, w, 1}), Black);
});

// A sunken place: for lists, fields and cells.
const Look well("well", [](Brush& brush, std::string_view) {
    const Shape box = Box(brush.All(), 2);
    brush.Fill(box, GoldLow.WithAlpha(0.9f));
    // The dark part under the upper edge ends after 14 pixels however tall the place is, so a long
    // list gets the same shadow as a field. A place less than 14 high uses its whole height.
    brush.Fill(Grown(box, -1), Down(0, Black.WithAlpha(0.95f), std::min(brush.Height, 14.0f), Deep.WithAlpha(0.9f)));
});

const Look cell("cell", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    const Shape box = Box(brush.All(), 3);
    brush.Fill(box, Black);
    brush.Fill(Rim(Grown(box, -1), 1), GoldDown(0, h));
    brush.Fill(Grown(box, -2), Down(0, Deep, h, Mix(Lacquer, Brown, 0.35f)));    // a step lighter than what lies in it
    brush.Fill(Rim(Box({4, 4, w - 8, h - 8}, 1), 1), GoldLow.WithAlpha(0.3f));
});

// Around what is chosen.
const Look glow("glow", [](Brush& brush, std::string_view) {
    const Shape box = Box(brush.All(), 4);
    // A shape gives the distance to its edge, negative inside. The light rises from 0 at 9 pixels
    // deep to 0.4 at the edge, with 0.2 halfway, at 4.5. The last factor cuts it off outside,
    // where Smooth would stay at 1.
    brush.Each([&](const Vec2& p) { return GoldHigh.WithAlpha(0.4f * Smooth(-9, 0, box(p)) * (box(p) < 0 ? 1.0f : 0.0f)); });
    brush.Fill(Rim(box, 2), GoldHigh);
});

const Look button("button", [](Brush& brush, std::string_view detail) { Face(brush, StateNamed(detail), Brown, Lacquer); });
const Look tab("tab", [](Brush& brush, std::string_view detail) {
    // "on" is no state, so a chosen tab is drawn as Up in red, and "light", "down" and "gray"
    // apply to a tab that isn't chosen.
    Face(brush, StateNamed(detail), detail == "on" ? Shade(Cinnabar, 0.9f) : Lacquer,
         detail == "on" ? Shade(Cinnabar, 0.55f) : Deep);
});

// A button with a sign: "signbutton light ⚑".
const Look signButton("signbutton", [](Brush& brush, std::string_view detail) {
    // The state is taken off the front of detail before anything else reads it; what remains is
    // the sign drawn below.
    const State state = StateNamed(FirstWord(detail));
    Face(brush, state, Lacquer, Deep);
    // The sign moves down by a pixel together with the pressed face.
    const Vec2 pressed{0, state == State::Down ? 1.0f : 0.0f};
    // Taken from the height and used on both axes: at a height of 50 the sign keeps 7 pixels from
    // each side, however wide the button is.
    const float inset = brush.Height * 0.14f;
    Sign(brush, {inset + pressed.X, inset + pressed.Y, brush.Width - inset * 2, brush.Height - inset * 2}, detail,
         In(state, Gold));
});

// A button with a word: "wordbutton up Topla".
const Look wordButton("wordbutton", [](Brush& brush, std::string_view detail) {
    // As with the sign, the state must come off first, or it would be part of the word that is
    // drawn.
    const State state = StateNamed(FirstWord(detail));
    Face(brush, state, Brown, Lacquer);
    Word(brush, {4, 3, brush.Width - 8, brush.Height - 6}, detail, In(state, Gold));
});

const Look close("close", [](Brush& brush, std::string_view detail) {
    const State state = StateNamed(detail);
    Face(brush, state, Cinnabar, Shade(Cinnabar, 0.5f));
    Cross(brush, In(state, GoldHigh));
});

const Look card("card", [](Brush& brush, std::string_view) {
    Frame(brush, brush.All(), 4, Across(0, Brown, brush.Width, Deep));
    brush.Fill(Rim(Box({4, 4, brush.Width - 8, brush.Height - 8}, 2), 1), GoldLow.WithAlpha(0.4f));
});

// Hangs from its upper edge and ends in two points.
const Look banner("banner", [](Brush& brush, std::string_view detail) {
    const State state = StateNamed(detail);
    // The notch is as deep as 0.22 of the width, not of the height, so a longer banner keeps the
    // angle of its points.
    const float w = brush.Width, h = brush.Height, tail = w * 0.22f;
    // The cloth drawn in by some pixels, for nested layers. The upper edge stays at 6, under the
    // rod; the points rise by twice the inset and the notch by once. On 100 by 200 the points are
    // at 198 and the notch at 178; with an inset of 3 they are at 192 and 175.
    const auto cloth = [&](float inset) {
        return Polygon({{3 + inset, 6},
                        {w - 3 - inset, 6},
                        {w - 3 - inset, h - 2 - inset * 2},
                        {w / 2, h - tail - inset},
                        {3 + inset, h - 2 - inset * 2}});
    };
    brush.Fill(cloth(0), Black);
    const Paint gold = GoldDown(0, h);
    brush.Fill(cloth(1), [&](const Vec2& p) { return In(state, gold(p)); });
    const Color paper = Mix(Ink, GoldHigh, 0.22f), ink = Mix(Lacquer, Black, 0.45f);
    // Light gets its own mixture here, while the other states go through In.
    const auto lit = [&](float light) {    // paper is bright already: the light makes it golden
        return state == State::Light ? Mix(Shade(paper, light + 0.08f), GoldHigh, 0.55f) : In(state, Shade(paper, light));
    };
    brush.Fill(cloth(3), Down(6, lit(0.9f), h, lit(0.66f)));
    // Clips to the cloth 8 pixels in, so no part of the drawing crosses the red line at 7 or hangs
    // out over the notch.
    const auto drawn = [&](const Shape& shape, const Color& color) { brush.Fill(Common(shape, cloth(8)), In(state, color)); };
    drawn(Disc({w * 0.68f, h * 0.72f}, w * 0.1f), Cinnabar.WithAlpha(0.75f));    // an ink drawing: sun, hills, a roof
    // Three ridges from far to near. The base sinks from 0.79 to 0.86 of the height and the alpha
    // grows from 0.16 to 0.3, so nearer hills lie lower and darker. The second coordinate of the
    // noise differs for each, so that they don't share one outline.
    for (const float near : {0.0f, 0.5f, 1.0f})
        brush.Fill(cloth(8), [=](const Vec2& p) {
            const float ridge = h * (0.79f + 0.07f * near) - w * 0.3f * Noise({p.X / w * (3 - near), near * 9}, 5);
            // Nothing above the ridge, full strength from 3 pixels below it: that softens the
            // crest and fills the hill down to the cloth's end.
            return In(state, ink).WithAlpha((0.16f + 0.14f * near) * Smooth(0, 3, p.Y - ridge));
        });
    const Vec2 roof{w * 0.34f, h * 0.77f};
    // The lower storey comes first. At a width of 100 its roof reaches 17 to either side; the
    // upper one sits 13 higher and reaches 13. The upper wall ends 3 above the lower one's base
    // line, inside the lower roof, so no gap shows.
    for (const float storey : {0.0f, 1.0f}) {
        const Vec2 at = roof - Vec2{0, storey * w * 0.13f};
        const float half = w * (0.17f - 0.04f * storey);
        drawn(Box({at.X - half * 0.6f, at.Y, half * 1.2f, w * 0.1f}), ink.WithAlpha(0.55f));
        drawn(Polygon({at + Vec2{-half, w * 0.01f}, at + Vec2{-half * 0.4f, -w * 0.06f}, at + Vec2{half * 0.4f, -w * 0.06f},
                       at + Vec2{half, w * 0.01f}}),
              ink.WithAlpha(0.85f));
    }
    brush.Fill(Rim(cloth(7), 1), In(state, Cinnabar).WithAlpha(0.6f));
    // The rod comes last because it has to cover the upper edge of the cloth, which starts at 6,
    // within the rod's rows from 1 to 9.
    brush.Fill(Box({0, 1, w, 8}, 3), Black);
    brush.Fill(Box({1, 2, w - 2, 6}, 2), GoldDown(2, 8));
});

// A plate with ends that fade out, for names and rows.
const Look plate("plate", [](Brush& brush, std::string_view detail) {
    const float w = brush.Width, h = brush.Height;
    // Without a detail there is no colour to look up, so the ground is plain Deep.
    const Color ground = detail.empty() ? Deep : Mix(Deep, ColorNamed(detail), 0.45f);
    // Makes a Paint that fades over a fifth of the width at both ends: on 200 pixels it is clear
    // at 0, full from 40 to 160 and clear again at 200. The inner function must copy colour and
    // alpha, as they are gone once the outer one returns.
    const auto faded = [=](const Color& color, float alpha) {
        return [=](const Vec2& p) { return color.WithAlpha(alpha * Smooth(0, w * 0.2f, std::min(p.X, w - p.X))); };
    };
    brush.Each(faded(ground, 0.88f));
    // On a plate lower than 8 pixels two lines would take up too much of the height.
    if (h >= 8) {
        brush.Fill(Box({0, 0, w, 1}), faded(Gold, 0.9f));
        brush.Fill(Box({0, h - 1, w, 1}), faded(GoldLow, 0.9f));
    }
});

const Look rule("rule", [](Brush& brush, std::string_view) {
    const float w = brush.Width;
    brush.Each([=](const Vec2& p) { return Gold.WithAlpha(0.9f * Smooth(0, w * 0.35f, std::min(p.X, w - p.X))); });
});

const Look bar("bar", [](Brush& brush, std::string_view detail) {    // the fill of a gauge
    const Color color = ColorNamed(detail);
    brush.Each(Down(0, Mix(color, {1, 1, 1, 1}, 0.25f), brush.Height, Shade(color, 0.5f)));
    // At a height of 5 the share would be 0.75 of a pixel, so the shine is held at one whole
    // pixel.
    brush.Fill(Box({0, brush.Height * 0.2f, brush.Width, std::max(1.0f, brush.Height * 0.15f)}), Color{1, 1, 1, 0.3f});
});

const Look arrow("arrow", [](Brush& brush, std::string_view detail) {
    const std::string_view way = FirstWord(detail);
    const float w = brush.Width, h = brush.Height;
    // Left and right swap x and y instead of rotating, which gives the same picture since the
    // arrow is symmetrical. The tip at 0.5, 0.08 goes to 0.08, 0.5 for left and to 0.92, 0.5 for
    // right. Any other word points up.
    const auto turned = [&](float x, float y) {    // x and y of an arrow that points up, as shares
        return way == "down"    ? Vec2{x * w, (1 - y) * h}
               : way == "left"  ? Vec2{y * w, x * h}
               : way == "right" ? Vec2{(1 - y) * w, x * h}
                                : Vec2{x * w, y * h};
    };
    std::vector<Vec2> corners;
    for (const Vec2 at :
         {Vec2{0.5f, 0.08f}, {0.92f, 0.52f}, {0.66f, 0.52f}, {0.66f, 0.92f}, {0.34f, 0.92f}, {0.34f, 0.52f}, {0.08f, 0.52f}})
        corners.push_back(turned(at.X, at.Y));
    const Shape shape = Polygon(corners);
    brush.Fill(Grown(shape, 1), Black.WithAlpha(0.7f));
    const Color color = ColorNamed(detail);
    // The gradient isn't turned with the corners, so the light comes from above whichever way the
    // arrow points.
    brush.Fill(shape, Down(0, Mix(color, {1, 1, 1, 1}, 0.35f), h, Shade(color, 0.75f)));
});

// A box to tick; "tick on" is the mark alone.
const Look tick("tick", [](Brush& brush, std::string_view detail) {
    const float w = brush.Width, h = brush.Height;
    // A ticked box takes two pictures, one over the other, as the mark is drawn without the box.
    if (detail != "on") {
        Frame(brush, brush.All(), 2, Down(0, Black, h, Deep));
        return;
    }
    const Shape mark = Both(Line({w * 0.25f, h * 0.52f}, {w * 0.43f, h * 0.72f}, w * 0.13f),
                            Line({w * 0.43f, h * 0.72f}, {w * 0.78f, h * 0.28f}, w * 0.13f));
    brush.Fill(Grown(mark, 1), Black.WithAlpha(0.6f));
    brush.Fill(mark, GoldDown(h * 0.2f, h * 0.8f));
});

// A shade that comes in from one side: "edge left red".
const Look edge("edge", [](Brush& brush, std::string_view detail) {
    const std::string_view side = FirstWord(detail);
    const Color color = ColorNamed(detail);
    const float w = brush.Width, h = brush.Height;
    brush.Each([=](const Vec2& p) {
        // 0 at the named side and 1 at the opposite one; a word other than left, right or up means
        // the lower side.
        const float in = side == "left" ? p.X / w : side == "right" ? 1 - p.X / w : side == "up" ? p.Y / h : 1 - p.Y / h;
        const float along = side == "left" || side == "right" ? p.Y / h : p.X / w;
        // The noise shifts the depth at which the shade ends, so its border is ragged. It changes
        // faster along the side than inwards, which draws it out into streaks.
        const float rough = Noise({along * 9, in * 2}, 3) * 0.35f;
        return Shade(color, 0.75f).WithAlpha(0.9f * (1 - Smooth(0, 0.95f, in + rough)));
    });
});

// Over a scene in which people talk, in two layers: dark where the speaker's name, his words and the answers stand, else
// nearly clear, so that one sees who speaks.
const Look curtain("curtain", [](Brush& brush, std::string_view) {
    const float h = brush.Height;
    brush.Each([=](const Vec2& p) {
        // The upper shade falls from 0.8 to nothing at 0.14 of the height, the lower one climbs
        // from 0.48 to 0.85 at 0.82. The largest value wins, so the middle keeps 0.06 and the
        // parts don't add up.
        const float y = p.Y / h, above = 0.8f * (1 - Smooth(0, 0.14f, y)), below = 0.85f * Smooth(0.48f, 0.82f, y);
        return Color{0, 0, 0, std::max({0.06f, above, below})};
    });
});

}

}
