// What lies on the empty places of a character's equipment: shapes of the things that belong there.

#include "Look.h"

#include <map>

namespace Sheets {

namespace {

/// Corners in hundredths of the picture.
Shape Outline(const Brush& brush, std::initializer_list<Vec2> corners, bool mirrored = false)
{
    // Corners come as numbers from 0 to 100 and leave as pixels, so one table serves brushes of
    // different sizes.
    std::vector<Vec2> points;
    // X and Y scale separately, so a shape stretches along with a picture that isn't square.
    // Mirroring flips X about 50 before it scales: on a brush 64 wide, X 22 lands at 14.08 and its
    // mirror image, 78, at 49.92.
    for (const Vec2& corner : corners)
        points.push_back({(mirrored ? 100 - corner.X : corner.X) * brush.Width / 100, corner.Y * brush.Height / 100});
    return Polygon(std::move(points));
}

// The list describes one half. Where the halves are to join they must reach X 50, as the chest
// does; the shoulders stop at 47, which leaves a gap from 47 to 53.
Shape Twice(const Brush& brush, std::initializer_list<Vec2> corners)    // and its mirror image
{
    return Both(Outline(brush, corners), Outline(brush, corners, true));
}

// The centre follows both sides of the picture but the radius follows the width alone, so it stays
// a circle in a picture that isn't square.
Shape Round(const Brush& brush, float x, float y, float radius)
{
    return Disc({x * brush.Width / 100, y * brush.Height / 100}, radius * brush.Width / 100);
}

using Draw = Shape (*)(const Brush& b);

// The functions build their shape when a picture is drawn, because it depends on the size of the
// brush. They capture nothing, which lets them be stored as plain function pointers.
const std::map<std::string_view, Draw> things{
    {"head",
     [](const Brush& b) {
         return Both(Twice(b, {{50, 8}, {22, 30}, {18, 62}, {30, 78}, {34, 52}, {50, 48}}),
                     Outline(b, {{46, 2}, {54, 2}, {56, 30}, {44, 30}}));
     }},
    {"necklace",
     [](const Brush& b) {
         // Oval takes pixels, so the shares are multiplied out here. The chain's lowest point is
         // at 0.34 + 0.30 = 0.64 of the height and the pendant starts at 0.58, so the two overlap
         // and read as one piece.
         const Shape chain = Rim(Oval({b.Width / 2, b.Height * 0.34f}, {b.Width * 0.32f, b.Height * 0.3f}), b.Width * 0.055f);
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
         // In a square picture the top of the ring is at 62 - 30 = 32, and the stone reaches down
         // to 38, so it sits on the ring without a gap.
         return Both(Rim(Round(b, 50, 62, 30), b.Width * 0.09f), Outline(b, {{50, 8}, {66, 22}, {50, 38}, {34, 22}}));
     }},
    {"boots", [](const Brush& b) { return Twice(b, {{20, 14}, {42, 14}, {42, 84}, {8, 84}, {8, 70}, {22, 60}}); }},
    {"weapon",
     [](const Brush& b) {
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

const Look equipment("w5equip", [](Brush& brush, std::string_view name) {
    // A name that isn't in the table makes at() throw std::out_of_range, so a new place needs its
    // entry there first.
    const Shape shape = things.at(name)(brush);
    // The grown copy has to come before the figure: the next fill covers all but its edge, which
    // then sets the figure off from the ground.
    brush.Fill(Grown(shape, 2), Black.WithAlpha(0.7f));
    // The colours run over the height of the brush, not of the shape, so the belt, from 30 to 70,
    // shows just the middle of the range.
    brush.Fill(shape, Down(0, Mix(GoldLow, Brown, 0.25f), brush.Height, Shade(Brown, 0.6f)));
    brush.Fill(Rim(shape, 1.5f), Gold.WithAlpha(0.55f));
});

}

}
