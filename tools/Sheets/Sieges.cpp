/*
 * Paints a castle on its own, a map of the realm with its cities, and a banner for a won or lost
 * siege. Each Look pairs a name with a painting function, which gets the Brush and the detail
 * given with that name. Keep only builds a Shape, so the three share one castle and choose its
 * size, towers and colours themselves. What is filled later covers what was filled before, so the
 * order of the calls matters.
 */
#include "Look.h"
#include "Realm.h"

// The power map, the signs of its cities, and the ribbons of victory and defeat.
namespace Sheets {

namespace {

/// A wall with one to three towers.
Shape Keep(const Vec2& foot, float size, int towers)
{
    // Y grows downwards and foot is the middle of the bottom edge, so everything rises by
    // subtraction.
    Shape keep = Box({foot.X - size * 0.42f, foot.Y - size * 0.32f, size * 0.84f, size * 0.32f}, 1);
    for (int i = 0; i < towers; i++) {
        // side is -1, 0, 1 for three towers and -0.5, 0.5 for two, which puts two at a quarter of
        // size from the middle.
        const float side = float(i) - float(towers - 1) / 2, x = foot.X + side * size * (towers == 2 ? 0.5f : 0.32f);
        // Only an odd count has a tower at exactly 0, and that one stands taller.
        const float top = foot.Y - size * (side == 0 ? 0.64f : 0.5f);
        keep = Both(Both(keep, Box({x - size * 0.1f, top, size * 0.2f, foot.Y - top})),
                    Polygon({{x - size * 0.18f, top}, {x, top - size * 0.22f}, {x + size * 0.18f, top}}));
    }
    return keep;
}

const Look keep("keep", [](Brush& brush, std::string_view detail) {
    // The detail must start with a digit: "3" gives three towers.
    const Shape shape = Keep({brush.Width / 2, brush.Height * 0.92f}, brush.Width * 0.98f, detail[0] - '0');
    brush.Fill(Grown(shape, 1.5f), Black);
    brush.Fill(shape, GoldDown(0, brush.Height));
});

const Look realm("realm", [](Brush& brush, std::string_view) {
    constexpr Color Paper{0.8f, 0.71f, 0.52f, 1}, Sea{0.3f, 0.43f, 0.47f, 1};
    constexpr Color Dyes[] = {Jade, Gold, Cinnabar, Jade, Brown, Cinnabar, Water, Jade, Gold};
    brush.Each([&](const Vec2& p) {
        // 0 is sea, and 1 to 9 pick a dye, so a higher number would read past Dyes.
        const uint8_t land = Realm::LandAt(p.X, p.Y);
        float border = 0, shore = 0;
        for (const Vec2& way : {Vec2{1, 0}, Vec2{-1, 0}, Vec2{0, 1}, Vec2{0, -1}}) {
            border += Realm::LandAt(p.X + way.X * 1.3f, p.Y + way.Y * 1.3f) != land ? 0.4f : 0;
            for (const float far : {4.0f, 9.0f, 15.0f})
                shore += Realm::LandAt(p.X + way.X * far, p.Y + way.Y * far) != land ? 0.05f : 0;
        }
        const float hills = Noise(p / 46, 5, 5) - Noise((p + Vec2{2, 2}) / 46, 5, 5);
        const Color ground = land ? Shade(Mix(Paper, Dyes[land - 1], 0.24f + shore), 1 + hills * 2.6f)
                                  : Mix(Sea, Paper, 0.1f + shore + 0.16f * Noise({p.X / 60, p.Y / 14}, 9));
        // One foreign neighbour gives 0.4, two 0.8, and three or four stop at 0.85.
        return Mix(ground, Brown, std::min(border, 0.85f));
    });
    for (const Realm::Seat& seat : Realm::Seats)
        brush.Fill(Keep({seat.X + 22, seat.Y + 26}, 26, 3), Brown);
});

const Look outcome("outcome", [](Brush& brush, std::string_view detail) {
    const bool won = detail == "victory";
    const float middle = brush.Width / 2, y = won ? 248 : 165;    // where the window writes its word
    const Color cloth = won ? Cinnabar : Color{0.2f, 0.21f, 0.24f, 1}, metal = won ? Gold : Color{0.52f, 0.52f, 0.5f, 1};
    brush.Glow(Oval({middle, y - 20}, {300, 30}), 100, (won ? GoldHigh : Black).WithAlpha(0.55f));
    const Shape walls = Keep({middle, y - 56}, won ? 200 : 120, won ? 3 : 2);
    brush.Fill(Grown(walls, 3), Black);
    brush.Fill(walls, Down(y - 230, Shade(metal, 1.25f), y - 56, Shade(metal, 0.6f)));
    for (const float side : {-1.0f, 1.0f}) {
        const Shape tail = Polygon({{middle + side * 340, y - 34},
                                    {middle + side * 490, y - 34},
                                    {middle + side * 446, y + 24},
                                    {middle + side * 490, y + 82},
                                    {middle + side * 340, y + 82}});
        // The band comes later and hides the inner 50 of each tail, from 340 to 390.
        brush.Fill(tail, Shade(cloth, 0.55f));
        brush.Fill(Rim(tail, 3), Shade(metal, 0.7f));
    }
    const Shape band = Box({middle - 390, y - 60, 780, 120}, 6);
    brush.Glow(band, 14, Black.WithAlpha(0.7f));
    brush.Fill(band, Down(y - 60, cloth, y + 60, Shade(cloth, 0.5f)));
    brush.Fill(Rim(band, 4), metal);
    brush.Fill(Rim(Grown(band, -10), 1.5f), metal.WithAlpha(0.6f));
});

}

}
