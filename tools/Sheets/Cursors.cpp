/*
 * Draws one frame of an animated pointer, chosen by a name and a frame number that the last
 * function reads from the request. Each pointer has a function that works out from the frame what
 * moves, then paints its parts from the back to the front. Places are fixed pixels and don't scale
 * with the brush. Most parts go through one helper that lays a dark edge beneath them, so parts
 * that should look like one piece have to be joined before they are painted.
 */
#include "Look.h"

#include "Base/Numbers.h"

#include <cmath>
#include <numbers>

// Pointers, frame by frame: "cursor hand 3".
namespace Sheets {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

Vec2 Around(const Vec2& middle, float radius, float turns)
{
    // Here 0 turns is at the right, and as y goes down, 0.25 is at the bottom.
    return {middle.X + radius * std::cos(turns * Turn), middle.Y + radius * std::sin(turns * Turn)};
}

/// A shape with a dark line around it, so that it shows on any ground.
void Outlined(Brush& brush, const Shape& shape, const Paint& paint)
{
    brush.Fill(Grown(shape, 1.2f), Black);
    brush.Fill(shape, paint);
}

/// A finger that points to the upper left corner, and taps.
void Hand(Brush& brush, int frame)
{
    // The pixels by which the finger is drawn back. The frame is the index, so it must be from 0
    // to 5.
    const float tap = std::array{0.0f, 0.0f, 1.0f, 2.0f, 1.0f, 0.0f}[size_t(frame)];
    const auto at = [&](float x, float y) { return Vec2{x + tap, y + tap}; };
    const Shape finger = Line(at(3.5f, 3.5f), at(15, 16), 5), palm = Oval(at(20, 20), {7.5f, 7});
    const Shape knuckles = Both(Line(at(17, 11), at(21, 15), 5), Line(at(22, 11), at(25, 16), 4.6f));
    const Shape thumb = Line(at(10, 20), at(16, 23), 4.6f);
    const Shape cuff = Line(at(22, 28), at(28, 22), 4);
    Outlined(brush, cuff, GoldDown(20, 30));
    // Joined into one shape, so that no dark lines run between the fingers and the palm. The cuff
    // comes first and slips beneath them.
    Outlined(brush, Both(Both(finger, palm), Both(knuckles, thumb)), Down(2, Ink, 28, Shade(Ink, 0.68f)));
    brush.Fill(Line(at(17.5f, 17), at(20.5f, 19.5f), 0.9f), Shade(Ink, 0.45f));
    brush.Fill(Line(at(21.5f, 15.5f), at(24, 18.5f), 0.9f), Shade(Ink, 0.45f));
    // The ring stays at {4, 4} while the hand moves. Its radius is 4 in frames 2 and 4, and 6 in
    // frame 3.
    if (tap > 0)
        brush.Fill(Rim(Disc({4, 4}, 2 + 2 * tap), 1.2f), GoldHigh);
}

/// Sparks that circle a gate.
void Gate(Brush& brush, int frame)
{
    const Vec2 middle{19, 19};
    brush.Fill(Grown(Rim(Disc(middle, 15), 3.4f), 1), Black);
    brush.Fill(Rim(Disc(middle, 15), 3.4f), GoldDown(4, 34));
    brush.Glow(Disc(middle, 4), 9, Water);
    brush.Fill(Disc(middle, 3), Ink);
    for (int i = 0; i < 4; i++) {
        // Each frame moves the sparks by a sixteenth of a turn. After four frames each stands
        // where the next one was, so four are enough for a loop.
        const float turns = (float(i) + float(frame) / 4) / 4;
        Outlined(brush, Star(Around(middle, 13.4f, turns), 4.2f), Down(0, Ink, 38, GoldHigh));
    }
}

/// A sword; a gleam runs along its blade.
void Sword(Brush& brush, int frame)
{
    // The corners mirror each other across the diagonal, along which the gleam runs too. The
    // guard, grip and knob that follow cover the blunt end.
    Outlined(brush, Polygon({{1, 1}, {8, 3}, {23, 18}, {18, 23}, {3, 8}}), Across(1, Shade(Ink, 1), 24, Shade(Ink, 0.6f)));
    brush.Fill(Line({4, 4}, {20, 20}, 0.9f), Shade(Ink, 0.45f));
    Outlined(brush, Line({14.5f, 26}, {26, 14.5f}, 3), GoldDown(14, 26));
    Outlined(brush, Line({22, 22}, {28, 28}, 3.4f), [](const Vec2&) { return Cinnabar; });
    Outlined(brush, Disc({29, 29}, 2), GoldDown(27, 31));
    if (frame == 0)
        return;
    // Two pixels further in each frame: 5 in frame 1, 19 in frame 8, near the end of the blade.
    const float along = 3 + 2 * float(frame);
    brush.Glow(Disc({along, along}, 1), 4, Ink);
    brush.Fill(Star({along, along}, 4), Color{1, 1, 1, 0.95f});
}

/// A coin over an open purse turns round.
void Purse(Brush& brush, int frame)
{
    Outlined(brush, Both(Oval({16, 22}, {10, 8}), Polygon({{10, 12}, {22, 12}, {25, 20}, {7, 20}})),
             Down(12, Cinnabar, 30, Deep));
    Outlined(brush, Line({10, 14}, {22, 14}, 2.6f), GoldDown(12, 16));
    // The coin narrows as it turns and is back at full width after 6 frames. In frame 3 the cosine
    // is 0; the lower limit keeps a visible edge and spares Oval a division by 0.
    const float width = std::max(std::abs(std::cos(float(frame) / 12 * Turn)) * 5, 1.2f);
    Outlined(brush, Oval({16, 6}, {width, 5}), Down(1, GoldHigh, 11, Gold));
    if (width > 3)
        brush.Fill(Rim(Oval({16, 6}, {width - 1.4f, 3.6f}), 0.8f), GoldLow);
}

/// A pile whose halves part.
void Halves(Brush& brush, int frame)
{
    // In frame 2 this is 4.2, which puts the inner sides at 11.8 and 20.2, on either side of the
    // line at 16.
    const float apart = 1 + float(frame) * 1.6f;
    const auto half = [&](float side) {
        const float x = 16 + side * apart, edge = 16 + side * (apart + 9);
        Outlined(brush, Polygon({{x, 6}, {edge, 9}, {edge, 20}, {x, 22}}), Down(5, GoldHigh, 23, GoldLow));
        brush.Fill(Line({x + side * 3, 12}, {edge - side * 2, 13}, 1), Shade(GoldLow, 0.7f));
        brush.Fill(Line({x + side * 3, 17}, {edge - side * 2, 17}, 1), Shade(GoldLow, 0.7f));
    };
    half(-1);
    half(1);
    brush.Fill(Line({16, 3}, {16, 25}, 0.9f), Ink);
}

const Look cursor("cursor", [](Brush& brush, std::string_view detail) {
    const std::string_view name = FirstWord(detail);
    // FirstWord has taken the name, so only the number is left; without one it is frame 0.
    const int frame = Zelk::Base::ParseInt(detail).value_or(0);
    if (name == "hand")
        Hand(brush, frame);
    else if (name == "gate")
        Gate(brush, frame);
    else if (name == "sword")
        Sword(brush, frame);
    else if (name == "purse")
        Purse(brush, frame);
    else
        Halves(brush, frame);
});

}

}
