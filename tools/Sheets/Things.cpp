// Things that are told by their outline: what belongs on the empty places of a character's equipment, and icons.

#include "Look.h"

#include <map>

namespace Sheets {

namespace {

/// Corners in hundredths of the picture.
Shape Outline(const Brush& brush, std::initializer_list<Vec2> corners, bool mirrored = false)
{
    // X scales with the width and Y with the height, so an outline stretches with a picture that
    // is not square. Mirroring turns X into 100 - X, so 22 becomes 78.
    std::vector<Vec2> points;
    for (const Vec2& corner : corners)
        points.push_back({(mirrored ? 100 - corner.X : corner.X) * brush.Width / 100, corner.Y * brush.Height / 100});
    return Polygon(std::move(points));
}

// Corners are given for the left half only. Halves that run along 50 join into one shape, while
// those that stop short stay apart, as with boots, which end at 42 and go on at 58.
Shape Twice(const Brush& brush, std::initializer_list<Vec2> corners)    // and its mirror image
{
    return Both(Outline(brush, corners), Outline(brush, corners, true));
}

// The radius follows the width alone, so a circle stays round where an outline would stretch.
// Circles and outlines that should touch therefore fit as drawn only in a square picture.
Shape Round(const Brush& brush, float x, float y, float radius)
{
    return Disc({x * brush.Width / 100, y * brush.Height / 100}, radius * brush.Width / 100);
}

using Draw = Shape (*)(const Brush& b);

// Draw is a plain function pointer, so the entries can capture nothing and take all measures from
// the Brush. They give only the shape; the colours come from the Look that asks for it.
const std::map<std::string_view, Draw> things{
    {"head",
     [](const Brush& b) {
         // The inner edge of each half, at 34 and 66, leaves the face open below 48. The crest is
         // a separate bar on top.
         return Both(Twice(b, {{50, 8}, {22, 30}, {18, 62}, {30, 78}, {34, 52}, {50, 48}}),
                     Outline(b, {{46, 2}, {54, 2}, {56, 30}, {44, 30}}));
     }},
    {"necklace",
     [](const Brush& b) {
         const Shape chain = Rim(Oval({b.Width / 2, b.Height * 0.34f}, {b.Width * 0.32f, b.Height * 0.3f}), b.Width * 0.055f);
         // The pendant starts at 58, above the chain's lowest point at 64, so the two hang
         // together.
         return Both(chain, Outline(b, {{50, 58}, {64, 74}, {50, 94}, {36, 74}}));
     }},
    {"chest", [](const Brush& b) { return Twice(b, {{50, 20}, {36, 12}, {14, 24}, {20, 44}, {28, 42}, {26, 88}, {50, 92}}); }},
    {"shoulders",
     [](const Brush& b) { return Twice(b, {{47, 34}, {30, 22}, {10, 36}, {6, 66}, {18, 58}, {28, 70}, {34, 54}, {47, 58}}); }},
    {"bracers", [](const Brush& b) { return Twice(b, {{12, 16}, {42, 20}, {38, 82}, {20, 84}}); }},
    {"belt",
     [](const Brush& b) {
         return Both(Outline(b, {{4, 40}, {96, 40}, {96, 60}, {4, 60}}), Outline(b, {{36, 30}, {64, 30}, {64, 70}, {36, 70}}));
     }},
    {"finger",
     [](const Brush& b) {
         // The stone reaches down to 38 and the ring up to 32, so they overlap in a square
         // picture.
         return Both(Rim(Round(b, 50, 62, 30), b.Width * 0.09f), Outline(b, {{50, 8}, {66, 22}, {50, 38}, {34, 22}}));
     }},
    {"boots", [](const Brush& b) { return Twice(b, {{20, 14}, {42, 14}, {42, 84}, {8, 84}, {8, 70}, {22, 60}}); }},
    {"weapon",
     [](const Brush& b) {
         // Blade, guard and grip lie along one diagonal. The blade ends on the line y = x + 24 and
         // the guard begins on y = x + 28, which leaves a narrow gap between them.
         return Both(
             Both(Outline(b, {{88, 6}, {92, 12}, {42, 66}, {34, 58}}), Outline(b, {{24, 52}, {48, 76}, {43, 81}, {19, 57}})),
             Outline(b, {{30, 64}, {36, 70}, {14, 92}, {8, 86}}));
     }},
    {"shield", [](const Brush& b) { return Twice(b, {{50, 8}, {16, 18}, {18, 54}, {50, 94}}); }},
    {"trinket",
     [](const Brush& b) {
         return Both(Rim(Round(b, 50, 44, 32), b.Width * 0.08f),
                     Both(Round(b, 50, 44, 14), Outline(b, {{46, 74}, {54, 74}, {58, 96}, {42, 96}})));
     }},
    {"gloves",
     [](const Brush& b) {
         // One hand, not mirrored, because the thumb is only on the left. The corners at 44 are
         // the clefts between the fingers.
         return Both(Outline(b, {{28, 92},
                                 {72, 92},
                                 {76, 50},
                                 {70, 16},
                                 {62, 16},
                                 {60, 44},
                                 {56, 10},
                                 {47, 10},
                                 {46, 44},
                                 {40, 14},
                                 {32, 16},
                                 {32, 52},
                                 {16, 42},
                                 {10, 50},
                                 {26, 72}}),
                     Outline(b, {{28, 92}, {72, 92}, {72, 80}, {28, 80}}));
     }},
    {"shirt", [](const Brush& b) { return Twice(b, {{50, 26}, {38, 14}, {8, 30}, {16, 50}, {28, 46}, {28, 90}, {50, 90}}); }},
    {"pants", [](const Brush& b) { return Twice(b, {{50, 12}, {24, 12}, {16, 90}, {40, 90}, {50, 36}}); }},
};

// Looked up by the w5icon Look and built like things. One entry borrows the weapon from there when
// it is drawn, so a change to that outline shows in both.
const std::map<std::string_view, Draw> icons{
    {"agac",
     [](const Brush& b) {
         return Both(Twice(b, {{50, 4}, {24, 38}, {36, 36}, {16, 62}, {32, 58}, {10, 84}, {50, 84}}),
                     Outline(b, {{44, 80}, {56, 80}, {56, 97}, {44, 97}}));
     }},
    {"damla", [](const Brush& b) { return Both(Round(b, 50, 64, 28), Outline(b, {{50, 6}, {75, 52}, {25, 52}})); }},
    {"govde",
     [](const Brush& b) {
         // The head ends at 34 and the shoulders start at 36, so a thin gap parts them.
         return Both(Round(b, 50, 20, 14),
                     Twice(b, {{50, 36}, {22, 38}, {10, 66}, {20, 70}, {32, 54}, {32, 94}, {46, 94}, {50, 72}}));
     }},
    {"hedef",
     [](const Brush& b) {
         return Both(Both(Rim(Round(b, 50, 50, 40), b.Width * 0.08f), Rim(Round(b, 50, 50, 22), b.Width * 0.07f)),
                     Round(b, 50, 50, 7));
     }},
    {"kalkan", [](const Brush& b) { return Twice(b, {{50, 6}, {14, 16}, {16, 54}, {50, 96}}); }},
    {"kalp",
     [](const Brush& b) {
         // The side corners of the lower part, 13 and 87, lie almost on the circles: from (31, 34)
         // to (13, 45) it is about 21.1, against a radius of 21. That makes the sides run on
         // without a step.
         return Both(Both(Round(b, 31, 34, 21), Round(b, 69, 34, 21)), Outline(b, {{13, 45}, {50, 28}, {87, 45}, {50, 92}}));
     }},
    {"kilic", [](const Brush& b) { return things.at("weapon")(b); }},
    {"kitap", [](const Brush& b) { return Twice(b, {{48, 24}, {28, 14}, {8, 18}, {8, 80}, {28, 76}, {48, 86}}); }},
    {"metal",
     [](const Brush& b) {
         return Both(Outline(b, {{26, 30}, {74, 30}, {90, 62}, {10, 62}}), Outline(b, {{8, 68}, {92, 68}, {92, 80}, {8, 80}}));
     }},
    {"ruzgar",
     [](const Brush& b) {
         // One gust: a line that ends in a curl. y, from and to are parts of the whole, so they
         // are multiplied by 100 where Round and Outline want hundredths. The curl is a ring above
         // the line's end, of which only the half to the right of it is kept. Its middle is 11
         // higher with a radius of 15, so it comes down to the line.
         const auto gust = [&](float y, float from, float to) {
             return Both(Line({b.Width * from, b.Height * y}, {b.Width * to, b.Height * y}, b.Width * 0.09f),
                         Common(Rim(Round(b, to * 100, y * 100 - 11, 15), b.Width * 0.09f),
                                Outline(b, {{to * 100, 0}, {100, 0}, {100, 100}, {to * 100, 100}})));
         };
         return Both(Both(gust(0.36f, 0.08f, 0.6f), gust(0.58f, 0.18f, 0.76f)),
                     Line({b.Width * 0.08f, b.Height * 0.8f}, {b.Width * 0.58f, b.Height * 0.8f}, b.Width * 0.09f));
     }},
    {"simsek", [](const Brush& b) { return Outline(b, {{58, 4}, {22, 54}, {46, 54}, {36, 96}, {80, 40}, {54, 40}, {70, 4}}); }},
    {"su",
     [](const Brush& b) {
         // An empty disc outside the picture, only there to give Both something to start from.
         Shape waves = Disc({-9, -9}, 0);
         for (int row = 0; row < 3; row++)
             for (int i = 0; i < 4; i++) {
                 // Odd and even pieces slope in opposite ways, and each starts where the last one
                 // ended. In the first row piece 0 runs from (8, 39) to (29, 25), and piece 1 from
                 // there to (50, 39). Four pieces of 21 reach from 8 to 92.
                 const float x = 8 + float(i) * 21, y = 32 + float(row) * 20, up = i % 2 ? -7.0f : 7.0f;
                 waves = Both(waves, Line({x * b.Width / 100, (y + up) * b.Height / 100},
                                          {(x + 21) * b.Width / 100, (y - up) * b.Height / 100}, b.Width * 0.09f));
             }
         return waves;
     }},
    {"tac",
     [](const Brush& b) {
         // The band is kept apart from the crown by the strip between 76 and 80.
         return Both(Twice(b, {{50, 14}, {36, 46}, {10, 24}, {18, 76}, {50, 76}}),
                     Outline(b, {{18, 80}, {82, 80}, {82, 90}, {18, 90}}));
     }},
    {"toprak", [](const Brush& b) { return Outline(b, {{4, 84}, {32, 30}, {46, 54}, {62, 18}, {96, 84}}); }},
    {"tuy",
     [](const Brush& b) {
         // The quill goes from the lower left up into the feather, so the two form one shape.
         return Both(Outline(b, {{88, 6}, {52, 14}, {26, 42}, {22, 72}, {46, 70}, {74, 44}}),
                     Line({b.Width * 0.1f, b.Height * 0.92f}, {b.Width * 0.5f, b.Height * 0.46f}, b.Width * 0.05f));
     }},
    {"yumruk",
     [](const Brush& b) {
         Shape fist = Box({b.Width * 0.2f, b.Height * 0.42f, b.Width * 0.58f, b.Height * 0.38f}, b.Width * 0.1f);
         // The fingers are 0.13 wide and 0.148 apart, so slits of 0.018 part them, not quite 2
         // pixels at a width of 100. The last ends at 0.774, just within the fist at 0.78.
         for (int i = 0; i < 4; i++)
             fist = Both(fist, Box({b.Width * (0.2f + 0.148f * float(i)), b.Height * 0.22f, b.Width * 0.13f, b.Height * 0.4f},
                                   b.Width * 0.06f));
         return Both(fist, Outline(b, {{28, 76}, {70, 76}, {68, 96}, {30, 96}}));
     }},
};

// On an empty place: worn, so that a thing that lies there stands out.
const Look equipment("w5equip", [](Brush& brush, std::string_view name) {
    // A name that is not in the map throws std::out_of_range here, before anything is painted.
    const Shape shape = things.at(name)(brush);
    // The dark shape is 2 pixels larger and goes first, so it remains visible only as an edge.
    brush.Fill(Grown(shape, 2), Black.WithAlpha(0.7f));
    brush.Fill(shape, Down(0, Mix(GoldLow, Brown, 0.25f), brush.Height, Shade(Brown, 0.6f)));
    brush.Fill(Rim(shape, 1.5f), Gold.WithAlpha(0.55f));
});

const Look icon("w5icon", [](Brush& brush, std::string_view name) {
    // Names are looked up in icons alone, so those of the equipment throw here unless they have an
    // entry of their own.
    const Shape shape = icons.at(name)(brush);
    brush.Fill(Grown(shape, 2), Black.WithAlpha(0.7f));
    brush.Fill(shape, GoldDown(0, brush.Height));
});

}

}
