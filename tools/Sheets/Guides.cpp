// The pictures of the guides for beginners, and of films.

#include "Look.h"

namespace Sheets {

namespace {

/// It is stretched over the whole screen, so it reaches a pixel beyond what is cut of it.
const Look cinema("cinema",
                  [](Brush& brush, std::string_view) { brush.Each([](const Vec2&) { return Color{0.02f, 0.015f, 0.01f, 1}; }); });

/// A swordsman and a wolf in its ring, as shadows over a landscape of 504 by 292.
const Look hunt("hunt", [](Brush& brush, std::string_view) {
    const Color shadow{0.07f, 0.05f, 0.05f, 1}, red{0.9f, 0.25f, 0.18f, 1};
    const Shape ring = Rim(Oval({372, 240}, {84, 20}), 4);
    brush.Glow(ring, 10, red.WithAlpha(0.5f));
    brush.Fill(ring, red);

    const Shape wolf = Polygon({{292, 176},
                                {314, 162},
                                {318, 142},
                                {330, 156},
                                {352, 164},
                                {408, 168},
                                {428, 176},
                                {458, 196},
                                {450, 204},
                                {424, 192},
                                {430, 242},
                                {419, 242},
                                {404, 206},
                                {360, 206},
                                {348, 244},
                                {337, 244},
                                {338, 200},
                                {320, 186},
                                {296, 185}});
    const Shape robe =
        Polygon({{112, 136}, {142, 136}, {146, 178}, {168, 246}, {150, 246}, {128, 204}, {104, 246}, {86, 246}, {110, 180}});
    const Shape swordsman = Both(Both(Disc({128, 118}, 15), Disc({122, 99}, 6)), Both(robe, Line({136, 146}, {176, 158}, 11)));
    for (const Shape& figure : {wolf, swordsman}) {
        brush.Glow(figure, 7, GoldHigh.WithAlpha(0.55f));
        brush.Fill(figure, shadow);
    }
    brush.Fill(Both(Line({172, 162}, {236, 112}, 4), Line({176, 148}, {188, 163}, 4)), GoldHigh);
    brush.Fill(Disc({314, 170}, 2.5f), red);
});

}

}
