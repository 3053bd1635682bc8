// Small pictures: signs, words, marks, things.

#include "Look.h"

#include "Base/Numbers.h"

#include <algorithm>

namespace Sheets {

namespace {

const Look sign("sign", [](Brush& brush, std::string_view detail) {    // "sign ⚔ red"
    // FirstWord takes the character off detail and leaves the colour, so it has to run before
    // ColorNamed.
    const std::string_view character = FirstWord(detail);
    Sign(brush, brush.All(), character, ColorNamed(detail));
});

const Look drawing("drawing", [](Brush& brush, std::string_view detail) {    // "drawing fist red", of "outlines.tsv"
    const std::string_view name = FirstWord(detail);
    // The drawing gets 2 pixels less than the brush on each side, and is then centred by the size
    // it really came out with.
    const Letters letters = Letters::Drawing(name, brush.Width - 4, brush.Height - 4);
    Raise(brush, letters, brush.Middle() - Vec2{float(letters.Width), float(letters.Height)} * 0.5f, ColorNamed(detail));
});

const Look word("word", [](Brush& brush, std::string_view text) { Word(brush, brush.All(), text); });
const Look dimWord("dimword", [](Brush& brush, std::string_view text) { Word(brush, brush.All(), text, ColorNamed("gray")); });

// A sign on a gold disc, as maps have them.
const Look coin("coin", [](Brush& brush, std::string_view detail) {
    const Vec2 middle = brush.Middle();
    const float radius = std::min(middle.X, middle.Y) - 0.5f;
    const std::string_view character = FirstWord(detail);
    brush.Fill(Disc(middle, radius), Black);
    brush.Fill(Disc(middle, radius - 1), GoldDown(middle.Y - radius, middle.Y + radius));
    // Only the colour is left in detail by now. Without one the ground keeps close to Deep, with
    // 0.12 of the default colour instead of 0.4.
    brush.Fill(Disc(middle, radius - 2.2f), Mix(Deep, ColorNamed(detail), detail.empty() ? 0.12f : 0.4f));
    // "-" stands for a bare coin without a sign.
    if (character != "-") {
        const float reach = radius * 0.72f;
        Sign(brush, {middle.X - reach, middle.Y - reach, reach * 2, reach * 2}, character, GoldHigh);
    }
});

// A smaller one with a wide margin, enamelled in its colour.
const Look pin("pin", [](Brush& brush, std::string_view detail) {
    const Vec2 middle = brush.Middle();
    // Only the width counts here: a picture 100 wide gets a radius of 36 and so a margin of 14 at
    // each side. The sign's square reaches 0.68 of the radius, which keeps its corners inside the
    // disc, at about 0.96.
    const float radius = middle.X * 0.72f, reach = radius * 0.68f;
    const std::string_view character = FirstWord(detail);
    const Color enamel = ColorNamed(detail);
    brush.Fill(Disc(middle, radius), Black);
    brush.Fill(Disc(middle, radius - 1.2f), GoldDown(middle.Y - radius, middle.Y + radius));
    brush.Fill(Disc(middle, radius - 3), Down(middle.Y - radius, Shade(enamel, 0.62f), middle.Y + radius, Shade(enamel, 0.34f)));
    Sign(brush, {middle.X - reach, middle.Y - reach, reach * 2, reach * 2}, character, Ink);
});

const Look dot("dot", [](Brush& brush, std::string_view detail) {
    const Vec2 middle = brush.Middle();
    const float radius = std::min(middle.X, middle.Y) - 1;
    const Color color = ColorNamed(detail);
    // The black disc ends half a pixel before the nearer edge of the picture, and the coloured one
    // 1.1 pixels further in, which leaves a thin dark rim.
    brush.Fill(Disc(middle, radius + 0.5f), Black);
    brush.Fill(Disc(middle, radius - 0.6f), Down(0, Mix(color, {1, 1, 1, 1}, 0.5f), brush.Height, Shade(color, 0.7f)));
});

// The shape of a round mask.
const Look disc("disc", [](Brush& brush, std::string_view) {
    brush.Fill(Disc(brush.Middle(), std::min(brush.Width, brush.Height) / 2), Color{1, 1, 1, 1});
});

// The shield behind crest and badge, without anything on it. It fills the whole brush, so it has
// to be painted before the sign or word.
void Shield(Brush& brush, const Color& color)
{
    const float w = brush.Width, h = brush.Height;
    // The box makes the straight top and the oval the pointed belly. Both run from 0.1 to 0.9 of
    // the width, so their sides meet. The oval alone would rise to -0.05 of the height, above the
    // flat edge, and Common cuts that off at 0.06.
    const Shape shape =
        Common(Both(Box({w * 0.1f, h * 0.06f, w * 0.8f, h * 0.5f}, w * 0.06f), Oval({w / 2, h * 0.45f}, {w * 0.4f, h * 0.5f})),
               Box({0, h * 0.06f, w, h}));
    brush.Fill(shape, Black);
    brush.Fill(Grown(shape, -1), GoldDown(0, h));
    // The gold border is what this smaller shape leaves free. A width of 100 insets it by 5; below
    // a width of 50 the inset stays at 2.5, so the gold does not vanish on small pictures.
    brush.Fill(Grown(shape, -std::max(2.5f, w * 0.05f)), Down(0, Shade(color, 0.75f), h, Shade(color, 0.25f)));
}

const Look crest("crest", [](Brush& brush, std::string_view detail) {
    Shield(brush, ColorNamed(detail));
    Sign(brush, {brush.Width * 0.25f, brush.Height * 0.18f, brush.Width * 0.5f, brush.Height * 0.55f}, "♞", GoldHigh);
});

const Look badge("badge", [](Brush& brush, std::string_view detail) {
    // The colour comes first here, unlike in sign, because the rest of the detail is the text and
    // may hold more than one word.
    const Color color = ColorNamed(FirstWord(detail));
    Shield(brush, color);
    Word(brush, {brush.Width * 0.15f, brush.Height * 0.22f, brush.Width * 0.7f, brush.Height * 0.5f}, detail, GoldHigh);
});

// One star for both star and stars. Only the kind "empty" gives the dull one with a thin rim;
// anything else, even an empty text, gives gold.
void OneStar(Brush& brush, const Vec2& middle, float radius, std::string_view kind)
{
    // The star sits lower than middle by 0.08 of its radius, 2 pixels for a radius of 25, while
    // the gradient stays where it was.
    const Shape star = Star(middle + Vec2{0, radius * 0.08f}, radius);
    const Paint gold = GoldDown(middle.Y - radius, middle.Y + radius);
    brush.Fill(Grown(star, 0.8f), Black.WithAlpha(0.8f));
    if (kind == "empty") {
        brush.Fill(star, Shade(Brown, 0.7f));
        brush.Fill(Rim(star, 1), GoldLow);
    } else
        brush.Fill(star, gold);
}

const Look star("star", [](Brush& brush, std::string_view detail) {
    // The radius may go a little beyond half the height: 100 by 80 gives 84 / 2 - 1 = 41.
    OneStar(brush, brush.Middle(), std::min(brush.Width, brush.Height * 1.05f) / 2 - 1, detail);
});
const Look stars("stars", [](Brush& brush, std::string_view count) {
    // Text that is no number counts as one star, and zero or less paints nothing, as the loop does
    // not run.
    const int stars = Zelk::Base::ParseInt(count).value_or(1);
    // Each star gets a square of twice the radius, so the tighter of width and height decides.
    // Three stars on 120 by 40 get 20 - 0.5 = 19.5, with their middles at -39, 0 and 39 from the
    // centre.
    const float radius = std::min(brush.Width / float(stars * 2), brush.Height / 2) - 0.5f;
    for (int i = 0; i < stars; i++)
        OneStar(brush, brush.Middle() + Vec2{(float(i) - float(stars - 1) / 2) * radius * 2, 0}, radius, "");
});

const Look gem("gem", [](Brush& brush, std::string_view detail) {    // "gem -" is the hole for one
    const Vec2 m = brush.Middle();
    const float r = std::min(m.X, m.Y) - 1.5f;
    // Angle 0 points straight up and the angles run clockwise, since Y grows downwards.
    const auto corner = [&](float angle, float radius) { return m + Vec2{std::sin(angle) * radius, -std::cos(angle) * radius}; };
    std::vector<Vec2> outer;
    for (int i = 0; i < 6; i++)
        outer.push_back(corner(float(i) * float(M_PI) / 3, r));
    // The gold edge reaches 1 pixel beyond the corners, which the 1.5 taken off r leaves room for.
    brush.Fill(Grown(Polygon(outer), 1), GoldDown(0, brush.Height));
    brush.Fill(Polygon(outer), Black);
    if (detail == "-")
        return;
    const Color color = ColorNamed(detail);
    for (int i = 0; i < 6; i++) {
        // The light runs between 0.55 and 1.3. Facet 5, at the upper left, is the brightest with
        // about 1.3, and facet 2 opposite the darkest with about 0.55.
        const float light = 0.55f + 0.75f * (0.5f + 0.5f * std::cos(float(i) * float(M_PI) / 3 + 1.2f));
        // The remainder closes the ring: the last facet joins corner 5 to corner 0.
        brush.Fill(Polygon({outer[size_t(i)], outer[size_t(i + 1) % 6], m}), Shade(color, light));
    }
    // The glint lies up and to the left, on the side of the brightest facet.
    brush.Fill(Disc(m - Vec2{r, r} * 0.3f, r * 0.14f), Color{1, 1, 1, 0.8f});
});

const Look rune("rune", [](Brush& brush, std::string_view detail) {
    const float w = brush.Width, h = brush.Height;
    Frame(brush, brush.All(), 3, Down(0, Shade(Water, 0.4f), h, Black));
    // The whole detail is the character, as the colour is fixed.
    Sign(brush, {1, 1, w - 2, h - 2}, detail, ColorNamed("blue"));
});

void Key(Brush& brush, const Rect& area, std::string_view text)    // of a keyboard
{
    const auto [x, y, w, h] = area;
    brush.Fill(Box(area, 5), Black);
    brush.Fill(Box({x + 1, y + 1, w - 2, h - 2}, 4), Down(y, Shade(Ink, 0.75f), y + h, Shade(Ink, 0.35f)));
    // The face leaves 2 pixels free above and 6 below, so the front of the key shows under it.
    brush.Fill(Box({x + 3, y + 2, w - 6, h - 8}, 3), Down(y, Ink, y + h, Shade(Ink, 0.78f)));
    const Letters letter = Letters::Word(text, h * 0.55f, w - 8);
    // Centred on the face, not on the whole key: both have their middle at h / 2 - 2 below y.
    brush.Stamp(letter, {x + (w - float(letter.Width)) / 2, y + (h - 6 - float(letter.Height)) / 2 + 1},
                [](const Vec2&) { return Lacquer; });
}
const Look key("key", [](Brush& brush, std::string_view text) { Key(brush, brush.All(), text); });

// Those that one walks by, as they lie on a keyboard.
const Look walkingKeys("walkingkeys", [](Brush& brush, std::string_view) {
    // Two rows and a gap of 2 fill the height: 64 gives keys of 31, the lower row starting at 33.
    // Three keys and two gaps make the width that left centres.
    const float side = brush.Height / 2 - 1, left = brush.Width / 2 - side * 1.5f - 2;
    Key(brush, {left + side + 2, 0, side, side}, "W");
    for (int i = 0; i < 3; i++)
        Key(brush, {left + float(i) * (side + 2), side + 2, side, side}, std::string_view("ASD").substr(size_t(i), 1));
});

// Ingots and coins in a heap.
const Look ingot("ingot", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    // Only the lower half of the oval is kept. The flat rim has the same middle and width, so it
    // covers the cut.
    const Shape boat = Common(Oval({w / 2, h * 0.42f}, {w * 0.48f, h * 0.5f}), Box({0, h * 0.42f, w, h}));
    const Shape rim = Oval({w / 2, h * 0.42f}, {w * 0.48f, h * 0.15f}), heart = Oval({w / 2, h * 0.36f}, {w * 0.22f, h * 0.26f});
    // The parts are outlined as one shape, so no black line runs between them.
    brush.Fill(Grown(Both(Both(boat, rim), heart), 1), Black);
    brush.Fill(boat, GoldDown(h * 0.3f, h));
    brush.Fill(rim, Mix(Gold, GoldLow, 0.5f));
    brush.Fill(heart, Down(h * 0.1f, {1, 0.95f, 0.75f, 1}, h * 0.6f, Gold));
});

const Look chest("chest", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    const Rect body{w * 0.08f, h * 0.45f, w * 0.84f, h * 0.47f}, lid{w * 0.08f, h * 0.1f, w * 0.84f, h * 0.4f};
    brush.Glow(Box({w * 0.2f, h * 0.3f, w * 0.6f, h * 0.4f}, 4), w * 0.22f, GoldHigh.WithAlpha(0.5f));
    brush.Fill(Both(Box(body, 3), Box(lid, h * 0.18f)), Black);
    brush.Fill(Grown(Box(lid, h * 0.18f), -1.5f), Down(lid.Y, Shade(Cinnabar, 1.3f), lid.Top(), Shade(Cinnabar, 0.6f)));
    brush.Fill(Grown(Box(body, 3), -1.5f), Down(body.Y, Cinnabar, body.Top(), Shade(Cinnabar, 0.45f)));
    const Paint gold = GoldDown(0, h);
    // The straps end flush with the body, from 0.08 to 0.92 of the width, and the middle one is
    // centred at 0.5.
    for (const float x : {0.08f, 0.44f, 0.8f})
        brush.Fill(Box({w * x, h * 0.12f, w * 0.12f, h * 0.8f}, 2), gold);
    // This band hides the seam, where the lid reaches down to 0.5 and the body starts at 0.45.
    brush.Fill(Box({w * 0.08f, h * 0.44f, w * 0.84f, h * 0.07f}), gold);
    brush.Fill(Disc({w / 2, h * 0.55f}, w * 0.11f), Black);
    brush.Fill(Disc({w / 2, h * 0.55f}, w * 0.085f), gold);
    brush.Fill(Box({w / 2 - 1, h * 0.52f, 2, h * 0.09f}), Black);
});

const Look lock("lock", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    // The ring is cut at half the height, below the top of the body at 0.44, so the body painted
    // after it hides both ends.
    const Shape bow = Common(Rim(Oval({w / 2, h * 0.42f}, {w * 0.26f, h * 0.3f}), w * 0.11f), Box({0, 0, w, h * 0.5f}));
    const Shape body = Box({w * 0.16f, h * 0.44f, w * 0.68f, h * 0.46f}, w * 0.08f);
    brush.Fill(Grown(Both(bow, body), 1), Black.WithAlpha(0.8f));
    brush.Fill(bow, GoldDown(0, h * 0.5f));
    brush.Fill(body, GoldDown(h * 0.4f, h * 0.95f));
    brush.Fill(Both(Disc({w / 2, h * 0.62f}, w * 0.08f), Box({w * 0.47f, h * 0.62f, w * 0.06f, h * 0.15f})), Black);
});

// Where the camera looks on the radar.
const Look beam("beam", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    // The tip is at the bottom middle, where the light is strongest; it fades to nothing at the
    // top edge.
    brush.Fill(Polygon({{w / 2, h}, {0, 0}, {w, 0}}), Down(0, GoldHigh.WithAlpha(0), h, GoldHigh.WithAlpha(0.65f)));
});

}

}
