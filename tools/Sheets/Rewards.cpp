// What the season's boards show: chests, rewards, the signs of tasks, the camps' flags and the frame of a day.

#include "Look.h"

#include <cmath>
#include <map>

namespace Sheets {

namespace {

// Each picture is a Look: a name with a function that paints on the Brush it gets and may read the
// words after the name. Nearly all drawing goes through Easel, which turns hundredths of the
// picture's width into pixels, so the same numbers serve pictures of different sizes. Pieces are
// laid from back to front, and later ones hide the seams and ends of earlier ones. The deed Look
// takes both enamel and drawing from one table by name; dayframe alone works in plain pixels.
constexpr Color Paper{0.93f, 0.86f, 0.68f, 1}, Steel{0.84f, 0.87f, 0.9f, 1}, Scarlet{0.82f, 0.2f, 0.13f, 1},
    Leaf{0.4f, 0.74f, 0.38f, 1};

/// Draws in hundredths of the picture, each piece with a dark edge and lit from above.
struct Easel {
    Brush& On;

    // Heights are measured by the width as well, so a drawing fills a square picture: at 200 wide
    // a unit is 2 pixels, and {50, 50} lies at 100, 100 whatever the height.
    float Unit() const { return On.Width / 100; }
    Vec2 At(Vec2 p) const { return p * Unit(); }
    Shape Round(Vec2 middle, float radius) const { return Disc(At(middle), radius * Unit()); }
    Shape Egg(Vec2 middle, Vec2 radii) const { return Oval(At(middle), At(radii)); }
    Shape Block(Rect r, float radius = 0) const
    {
        return Box({r.X * Unit(), r.Y * Unit(), r.Width * Unit(), r.Height * Unit()}, radius * Unit());
    }
    Shape Stroke(Vec2 from, Vec2 to, float width) const { return Line(At(from), At(to), width * Unit()); }
    Shape Corners(std::vector<Vec2> corners) const
    {
        for (Vec2& corner : corners)
            corner = At(corner);
        return Polygon(std::move(corners));
    }
    // The shape comes in pixels, but top and bottom are hundredths, between which the light falls
    // from 1.22 to 0.62 of the colour. A bottom set below the shape's own keeps it paler, as paper
    // shaded from 10 to 140 shows.
    void Piece(const Shape& shape, const Color& color, float top = 10, float bottom = 90) const
    {
        On.Fill(Grown(shape, 1.6f * Unit()), Black.WithAlpha(0.9f));
        On.Fill(shape, Down(top * Unit(), Shade(color, 1.22f), bottom * Unit(), Shade(color, 0.62f)));
    }
    void Shine(Vec2 at, float size) const
    {
        On.Glow(Round(at, 0.5f), size * Unit(), GoldHigh.WithAlpha(0.7f));
        for (const Vec2 arm : {Vec2{size, 0}, Vec2{0, size}}) {
            // Swapping an arm's two parts gives its perpendicular only because each arm lies on an
            // axis: {10, 0} becomes {0, 1.6}, and the four corners make a narrow lozenge.
            const Vec2 across = Vec2{arm.Y, arm.X} * 0.16f;
            On.Fill(Corners({at - arm, at - across, at + arm, at + across}), Color{1, 0.98f, 0.88f, 1});
        }
    }
    void Coin(Vec2 at, float radius) const
    {
        Piece(Round(at, radius), Shade(Gold, 1.15f), at.Y - radius, at.Y + radius * 1.6f);
        On.Fill(Rim(Round(at, radius * 0.8f), radius * 0.07f * Unit()), GoldLow);
        On.Fill(Block({at.X - radius * 0.24f, at.Y - radius * 0.24f, radius * 0.48f, radius * 0.48f}), Lacquer);
    }
    void Tile(const Color& enamel) const    // the ground of a task's sign
    {
        On.Fill(Block({1, 1, 98, 98}, 16), Black);
        On.Fill(Block({3, 3, 94, 94}, 14), GoldDown(0, On.Height));
        On.Fill(Block({6.5f, 6.5f, 87, 87}, 11), [&](const Vec2& p) {
            return Mix(Shade(enamel, 1.1f), Shade(enamel, 0.28f), Smooth(0, On.Width * 0.7f, (p - At({50, 36})).Length()));
        });
    }
};

/// "treasure 2 open": of wood, of jade or of red lacquer.
const Look treasure("treasure", [](Brush& brush, std::string_view detail) {
    constexpr Color woods[] = {{0.5f, 0.31f, 0.16f, 1}, {0.17f, 0.52f, 0.42f, 1}, {0.72f, 0.15f, 0.11f, 1}};
    constexpr Color metals[] = {{0.74f, 0.52f, 0.3f, 1}, {0.8f, 0.83f, 0.86f, 1}, {0.93f, 0.74f, 0.3f, 1}};
    constexpr Color gems[] = {Brown, Jade, Water};
    const Easel e{brush};
    // The number is taken off first, as the comparison with "open" needs what is left. It must be
    // 1 to 3, since it indexes the three tables: "2 open" gives tier 1, jade.
    const auto tier = size_t(FirstWord(detail)[0] - '1');
    const Color wood = woods[tier], metal = metals[tier];
    const bool open = detail == "open";

    brush.Glow(e.Egg({50, 90}, {34, 2}), 7 * e.Unit(), Black.WithAlpha(0.7f));
    if (open) {
        e.Piece(e.Corners({{18, 52}, {12, 18}, {22, 9}, {78, 9}, {88, 18}, {82, 52}}), metal, 0, 80);
        brush.Fill(e.Corners({{22, 52}, {17, 20}, {24, 14}, {76, 14}, {83, 20}, {78, 52}}),
                   Down(0, Shade(wood, 0.3f), brush.Height * 0.55f, Shade(wood, 0.8f)));
        brush.Glow(e.Egg({50, 48}, {20, 4}), 30 * e.Unit(), GoldHigh.WithAlpha(0.9f));
        for (const Vec2 at : {Vec2{50, 44}, Vec2{37, 47}, Vec2{63, 47}, Vec2{26, 53}, Vec2{74, 53}, Vec2{44, 53}, Vec2{57, 53}})
            e.Coin(at, 8);
    } else {
        const Shape lid = Common(e.Block({10, 22, 80, 60}, 22), e.Block({0, 0, 100, 54}));
        e.Piece(lid, wood, 20, 66);
        brush.Fill(e.Stroke({24, 29}, {76, 29}, 2.5f), Ink.WithAlpha(0.25f));
        // The bands are the lid's outline grown by a unit and cut to strips, so they follow its
        // curve. Their places match the bands on the box below.
        for (const float x : {20.0f, 71.0f})
            e.Piece(Common(Grown(lid, e.Unit()), e.Block({x, 0, 9, 54})), metal, 20, 80);
    }
    e.Piece(e.Block({12, 54, 76, 34}, 2), Shade(wood, 0.9f), 44, 92);
    for (const float y : {67.0f, 77.0f})
        brush.Fill(e.Stroke({13, y}, {87, y}, 1), Black.WithAlpha(0.35f));
    for (const float x : {20.0f, 71.0f}) {
        e.Piece(e.Block({x, 54, 9, 34}), metal, 44, 100);
        for (const float y : {66.0f, 78.0f})
            brush.Fill(e.Round({x + 4.5f, y}, 1.5f), Shade(metal, 0.4f));
    }
    // Laid after lid, box and bands, so that the upper rail covers the seam at 54 and the lower
    // one the bands' ends.
    for (const float y : {52.0f, 85.0f})
        e.Piece(e.Block({9, y, 82, 6}, 2), metal, y - 2, y + 10);
    e.Piece(e.Corners({{50, 47}, {61, 54}, {59, 67}, {50, 74}, {41, 67}, {39, 54}}), metal, 46, 86);
    e.Piece(e.Round({50, 60}, 3.6f), gems[tier], 56, 66);
    if (open || tier == 2)
        e.Shine({open ? 30.0f : 78.0f, 28}, 9);
});

void Hourglass(const Easel& e)
{
    e.Piece(e.Corners({{32, 22}, {68, 22}, {64, 38}, {53, 50}, {64, 62}, {68, 78}, {32, 78}, {36, 62}, {47, 50}, {36, 38}}),
            Color{0.55f, 0.7f, 0.8f, 1});
    e.On.Fill(Both(e.Corners({{38, 36}, {62, 36}, {50, 50}}),
                   Both(e.Stroke({50, 48}, {50, 70}, 1.6f), e.Corners({{50, 62}, {66, 77}, {34, 77}}))),
              GoldHigh);
    for (const float y : {16.0f, 77.0f})
        e.Piece(e.Block({26, y, 48, 7}, 3), Gold, y, y + 10);
}

void Swords(const Easel& e)
{
    for (const float side : {-1.0f, 1.0f}) {
        // Steps along the blade, up and outwards, and across it at a right angle; side mirrors
        // both. at(33) is {83, 17} for side 1 and {17, 17} for side -1. One step moves a hundredth
        // both ways, so it is about 1.4 long.
        const auto at = [&](float along, float across = 0) { return Vec2{50 + side * (along + across), 50 - along + across}; };
        e.Piece(e.Corners({at(33), at(25, -4), at(-14, -4), at(-14, 4), at(25, 4)}), Steel);
        e.On.Fill(e.Stroke(at(27), at(-14), 1), Black.WithAlpha(0.3f));
        e.Piece(e.Stroke(at(-16), at(-27), 6), Scarlet);
        e.Piece(Both(e.Stroke(at(-15, -8), at(-15, 8), 5), e.Round(at(-29), 4.5f)), GoldHigh, 50, 100);
    }
}

void Herb(const Easel& e)
{
    for (const Vec2 tip : {Vec2{17, 52}, Vec2{83, 52}, Vec2{26, 26}, Vec2{74, 26}, Vec2{50, 14}}) {
        // A leaf's width follows its length: for the tip {50, 14}, along is {0, -60} and across
        // {10.2, 0}, so the leaf is 20.4 wide at 0.72 of its length.
        const Vec2 foot{50, 74}, along = tip - foot, across = Vec2{-along.Y, along.X} * 0.17f;
        e.Piece(e.Corners({foot, foot + along * 0.45f + across * 0.9f, foot + along * 0.72f + across, tip,
                           foot + along * 0.72f - across, foot + along * 0.45f - across * 0.9f}),
                Leaf);
        e.On.Fill(e.Stroke(foot, foot + along * 0.85f, 1.2f), Shade(Leaf, 0.4f));
    }
    e.Piece(e.Stroke({50, 72}, {50, 85}, 6), Shade(Leaf, 0.8f));
    e.Piece(e.Block({42, 71, 16, 6}, 2), Scarlet, 70, 84);
}

void Vault(const Easel& e)
{
    const auto arch = [&](float half) { return Both(e.Round({50, 46}, half), e.Block({50 - half, 46, 2 * half, 36})); };
    e.Piece(arch(30), Color{0.66f, 0.63f, 0.6f, 1});
    // Joints of the stones, 30 degrees apart over the upper half; the sine is negated as y counts
    // downwards. They start at the middle, but the opening filled next leaves only their part from
    // 19 to 30.
    for (int i = 0; i <= 6; i++)
        e.On.Fill(e.Stroke({50, 46}, Vec2{50, 46} + Vec2{std::cos(float(i) * 0.5236f), -std::sin(float(i) * 0.5236f)} * 30, 1.2f),
                  Black.WithAlpha(0.5f));
    e.On.Fill(arch(19), Down(28 * e.Unit(), Black, 96 * e.Unit(), Color{1, 0.5f, 0.15f, 1}));
    for (const float x : {39.0f, 50.0f, 61.0f})
        e.On.Fill(Common(arch(19), e.Stroke({x, 20}, {x, 62}, 3)), Shade(Steel, 0.5f));
    e.On.Fill(e.Stroke({32, 50}, {68, 50}, 3), Shade(Steel, 0.5f));
}

void Scroll(const Easel& e)
{
    e.Piece(e.Block({27, 20, 46, 60}), Paper, 10, 140);
    for (const float y : {35.0f, 47.0f, 59.0f})
        e.On.Fill(e.Stroke({35, y}, {y > 50 ? 50.0f : 65.0f, y}, 3), Brown);
    for (const float y : {15.0f, 76.0f})
        e.Piece(e.Block({20, y, 60, 9}, 4.5f), Gold, y, y + 12);
    e.Piece(e.Round({63, 65}, 7), Scarlet, 56, 80);
}

void Leaves(const Easel& e, int marked)    // of a calendar, with so many of its days done
{
    e.Piece(e.Block({19, 23, 62, 58}, 5), Paper, 10, 150);
    e.On.Fill(Common(e.Block({19, 23, 62, 58}, 5), e.Block({0, 0, 100, 39})), Scarlet);
    for (const float x : {34.0f, 66.0f})
        e.Piece(e.Stroke({x, 18}, {x, 28}, 5), GoldHigh);
    // Four columns and three rows: i = 5 falls in column 1, row 1, at {38.4, 55.5}. Days before
    // marked are jade, the one at marked is scarlet, later ones are faint; a marked of 12 would
    // leave none scarlet.
    for (int i = 0; i < 12; i++)
        e.On.Fill(e.Block({25 + 13.4f * float(i % 4), 44 + 11.5f * float(i / 4), 10, 8.5f}, 1.5f), i < marked ? Jade
                                                                                                   : i == marked
                                                                                                       ? Scarlet
                                                                                                       : Brown.WithAlpha(0.3f));
}

void Crest(const Easel& e)
{
    const Shape shield = e.Corners({{50, 15}, {78, 24}, {76, 54}, {66, 73}, {50, 86}, {34, 73}, {24, 54}, {22, 24}});
    e.Piece(shield, GoldHigh);
    e.On.Fill(Grown(shield, -4.5f * e.Unit()), Down(0, Scarlet, e.On.Height, Shade(Scarlet, 0.4f)));
    e.Piece(Star(e.At({50, 48}), 19 * e.Unit()), GoldHigh, 30, 90);
}

void Pennant(const Easel& e, const Color& cloth, float shrink = 1)
{
    // Pulls a point of the full-sized flag towards the middle: with 0.74 the pole's foot {19, 93}
    // comes to about {27, 82}. Widths and radii that should shrink too have to be multiplied on
    // their own.
    const auto at = [&](float x, float y) { return Vec2{50, 50} + (Vec2{x, y} - Vec2{50, 50}) * shrink; };
    const Shape flag =
        e.Corners({at(22, 16), at(40, 11), at(62, 18), at(93, 14), at(77, 36), at(91, 60), at(62, 63), at(40, 56), at(22, 61)});
    e.On.Fill(Grown(flag, 2.5f * e.Unit()), Black.WithAlpha(0.9f));
    // Dividing by unit and shrink brings the pixel back to the flag's full measure, so a smaller
    // flag keeps the same number of folds.
    e.On.Fill(flag, [&](const Vec2& p) { return Shade(cloth, 1 + 0.2f * std::sin(p.X / e.Unit() / shrink * 0.14f + 3)); });
    e.On.Fill(Rim(flag, 2.2f * e.Unit()), GoldHigh);
    e.On.Fill(Star(e.At(at(48, 37)), 13 * shrink * e.Unit()), GoldHigh);
    e.Piece(Both(e.Stroke(at(19, 12), at(19, 93), 7 * shrink), e.Round(at(19, 9), 6 * shrink)), Gold);
}

void ClosingRing(const Easel& e)
{
    const Shape ring = Rim(e.Round({50, 50}, 25), 4 * e.Unit());
    e.On.Glow(ring, 12 * e.Unit(), Color{1, 0.45f, 0.12f, 0.9f});
    e.On.Fill(ring, GoldHigh);
    e.Piece(Star(e.At({50, 51}), 13 * e.Unit()), GoldHigh, 40, 90);
    // Each arrowhead has its tip about 31 from the middle, just outside the ring, and its two
    // other corners farther out, so it points inwards.
    for (const Vec2 way : {Vec2{1, 1}, Vec2{1, -1}, Vec2{-1, 1}, Vec2{-1, -1}})
        e.Piece(
            e.Corners({Vec2{50, 50} + way * 22, Vec2{50 + way.X * 36, 50 + way.Y * 24}, Vec2{50 + way.X * 24, 50 + way.Y * 36}}),
            Paper, 0, 200);
}

/// "deed swords": the sign of a task, on enamel.
const Look deed("deed", [](Brush& brush, std::string_view which) {
    constexpr Color Wine{0.5f, 0.12f, 0.1f, 1}, Pine{0.12f, 0.36f, 0.27f, 1}, Night{0.16f, 0.25f, 0.48f, 1},
        Plum{0.36f, 0.18f, 0.44f, 1};
    // Built at first use and then kept. An entry holds the ground's colour and a plain function
    // pointer, so a lambda that passes further arguments to a drawing can't capture anything.
    static const std::map<std::string_view, std::pair<Color, void (*)(const Easel&)>> signs = {
        {"hourglass", {Night, Hourglass}},
        {"swords", {Wine, Swords}},
        {"herb", {Pine, Herb}},
        {"vault", {Plum, Vault}},
        {"scroll", {Brown, Scroll}},
        {"week", {Plum, [](const Easel& e) { Leaves(e, 7); }}},
        {"calendar", {Night, [](const Easel& e) { Leaves(e, 5); }}},
        {"crest", {Pine, Crest}},
        {"ring", {Wine, ClosingRing}},
        {"flag", {Night, [](const Easel& e) { Pennant(e, Scarlet, 0.74f); }}}};
    const Easel e{brush};
    // For a name that isn't in the table, at throws std::out_of_range before anything is drawn.
    e.Tile(signs.at(which).first);
    signs.at(which).second(e);
});

const Look pennant("pennant", [](Brush& brush, std::string_view camp) {
    Pennant({brush}, camp == "blue" ? Color{0.2f, 0.47f, 0.9f, 1} : Scarlet);
});

const Look coins("coins", [](Brush& brush, std::string_view) {
    const Easel e{brush};
    e.Coin({66, 34}, 22);
    e.Coin({62, 64}, 21);
    e.Coin({36, 48}, 27);
    e.Shine({22, 28}, 11);
});

const Look wisdom("wisdom", [](Brush& brush, std::string_view) {    // experience
    constexpr Color Azure{0.3f, 0.68f, 1, 1};
    const Easel e{brush};
    brush.Glow(e.Round({50, 46}, 26), 20 * e.Unit(), Azure.WithAlpha(0.8f));
    brush.Fill(e.Round({50, 46}, 31), [&](const Vec2& p) {
        // The light sits at {42, 34}, off the disc's middle, which rounds it to a ball. The edge
        // is at most about 45 from there, so the darkest tone, at 46, is nearly reached.
        return Mix(Color{0.8f, 0.95f, 1, 1}, Shade(Azure, 0.45f), Smooth(0, 46 * e.Unit(), (p - e.At({42, 34})).Length()));
    });
    for (const float y : {28.0f, 44.0f})
        e.Piece(e.Corners({{50, y}, {66, y + 13}, {66, y + 22}, {50, y + 9}, {34, y + 22}, {34, y + 13}}), GoldHigh, y, y + 50);
    e.Shine({76, 22}, 10);
});

const Look dayFrame("dayframe", [](Brush& brush, std::string_view) {
    // Measured in pixels, so that the frame keeps its thickness at different sizes. The middle
    // stays unpainted.
    const Shape edge = Grown(Box(brush.All(), 12), -5);
    brush.Fill(Rim(Grown(edge, 2), 7), Black.WithAlpha(0.8f));
    brush.Fill(Rim(edge, 3), GoldDown(0, brush.Height * 1.3f));
    for (const float x : {0.0f, 1.0f})
        for (const float y : {0.0f, 1.0f}) {
            // Counts inwards from the corner at hand: in a picture 200 wide, 3 across is 3 on the
            // left and 197 on the right, so one outline serves four corners.
            const auto at = [&](float across, float down) {
                return Vec2{x > 0 ? brush.Width - across : across, y > 0 ? brush.Height - down : down};
            };
            brush.Fill(Polygon({at(3, 3), at(23, 3), at(19, 9), at(12, 9), at(9, 12), at(9, 19), at(3, 23)}),
                       y > 0 ? Gold : GoldHigh);
        }
});

const Look passFrame("passframe", [](Brush& brush, std::string_view) {
    const Easel e{brush};
    e.Piece(e.Block({3, 3, 94, 94}, 10), Steel, 0, 110);
    brush.Fill(e.Block({10, 10, 80, 80}, 4), Shade(Cinnabar, 0.7f));
});

}

}
