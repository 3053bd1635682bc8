/*
 * Draws one of four emblems as a stack of bevelled metal pieces. The request's text picks a
 * function, and any text but the three it names gives the fist. Each function describes its pieces
 * in shares of the brush's size, so the emblems scale with it, and hands them to a shared routine
 * that adds the outline, the colour and the light. A later piece covers an earlier one along with
 * its outline, so the order of the calls decides what lies in front.
 */
#include "Look.h"

#include <cmath>

namespace Sheets {

namespace {

/// Metal with a bevelled edge, lit from the upper left.
void Forge(Brush& brush, const Shape& shape, const Color& high = GoldHigh, const Color& low = GoldLow)
{
    const float side = brush.Width, bevel = side * 0.055f;
    brush.Fill(Grown(shape, side * 0.018f), Black);
    brush.Fill(shape, [&, height = brush.Height](const Vec2& p) {
        // The change of the distance over one pixel in each direction gives an arrow of about
        // length 1 that points out of the shape.
        const Vec2 outwards{shape(p + Vec2{0.5f, 0}) - shape(p - Vec2{0.5f, 0}),
                            shape(p + Vec2{0, 0.5f}) - shape(p - Vec2{0, 0.5f})};
        // At the rim, an edge that faces up gets light 0.8 and so a shade of 1.42; one that faces
        // down gets -0.8 and 0.62. Further in than the bevel `edge` is 0 and the shade stays at
        // 1.02.
        const float edge = 1 - Smooth(0, bevel, -shape(p)), light = -0.55f * outwards.X - 0.8f * outwards.Y;
        return Shade(Mix(high, low, 0.05f + 0.7f * p.Y / height), 1.02f + 0.5f * edge * light);
    });
}

/// A leaf that grows from its foot, 0 upwards, in parts of a turn.
Shape Petal(const Brush& brush, Vec2 foot, float turn, float length, float width)
{
    const float angle = turn * 2 * float(M_PI);
    const Vec2 up{std::sin(angle), -std::cos(angle)}, across{-up.Y, up.X};
    std::vector<Vec2> edge;
    constexpr int steps = 12;
    for (int i = 0; i < 2 * steps; i++) {
        // Runs up one side and down the other: t is 0 at the foot, 1 at the tip for i = 12, and
        // 1/12 at the last corner. The power moves the widest place down from the middle to about
        // 0.42 of the length.
        const float t = float(i < steps ? i : 2 * steps - i) / steps, bulge = std::sin(float(M_PI) * std::pow(t, 0.8f));
        // Foot, length and width are all shares of the brush's width, the foot's height too.
        edge.push_back((foot + up * (length * t) + across * (width * (i < steps ? -bulge : bulge))) * brush.Width);
    }
    return Polygon(edge);
}

void Shield(Brush& brush)
{
    const float w = brush.Width, h = brush.Height;
    const auto plate = [=](float grown) {
        const auto at = [=](float x, float y) {
            // Scales around {0.5, 0.48}, so the inner plate keeps the outline's form: at 0.72 the
            // top point moves from 0.05 down to 0.17.
            return Vec2{w * (0.5f + (x - 0.5f) * grown), h * (0.48f + (y - 0.48f) * grown)};
        };
        return Polygon({at(0.5f, 0.05f), at(0.62f, 0.12f), at(0.88f, 0.15f), at(0.87f, 0.5f), at(0.76f, 0.73f), at(0.5f, 0.96f),
                        at(0.24f, 0.73f), at(0.13f, 0.5f), at(0.12f, 0.15f), at(0.38f, 0.12f)});
    };
    Forge(brush, plate(1));
    Forge(brush, plate(0.72f), Shade(Cinnabar, 1.5f), Shade(Cinnabar, 0.7f));
    Forge(brush, Disc({w * 0.5f, h * 0.43f}, w * 0.13f));
}

void Lotus(Brush& brush)
{
    constexpr Vec2 foot{0.5f, 0.84f};
    // The lowest leaves come first, 0.48 long, and the next pair, 0.552 long, lies over them.
    for (const float turn : {0.2f, 0.12f})
        for (const float side : {-1.0f, 1.0f})
            Forge(brush, Petal(brush, foot, side * turn, 0.48f + 0.9f * (0.2f - turn), 0.115f), Shade(Jade, 1.5f),
                  Shade(Jade, 0.6f));
    // The upright leaf is last, in front of its two neighbours.
    for (const float turn : {-0.065f, 0.065f, 0.0f})
        Forge(brush, Petal(brush, foot, turn, turn == 0 ? 0.74f : 0.66f, 0.13f));
}

void Bolt(Brush& brush)
{
    const float w = brush.Width, h = brush.Height;
    Forge(brush, Rim(Disc(brush.Middle(), w * 0.42f), w * 0.075f), Shade(Water, 1.5f), Shade(Water, 0.7f));
    Forge(brush, Polygon({{w * 0.6f, h * 0.03f},
                          {w * 0.24f, h * 0.54f},
                          {w * 0.46f, h * 0.54f},
                          {w * 0.36f, h * 0.97f},
                          {w * 0.78f, h * 0.41f},
                          {w * 0.55f, h * 0.41f},
                          {w * 0.72f, h * 0.03f}}));
}

void Fist(Brush& brush)
{
    const float w = brush.Width, h = brush.Height;
    Forge(brush, Box({w * 0.3f, h * 0.7f, w * 0.42f, h * 0.26f}, w * 0.04f), Shade(Cinnabar, 1.5f), Shade(Cinnabar, 0.7f));
    Forge(brush, Box({w * 0.16f, h * 0.3f, w * 0.68f, h * 0.46f}, w * 0.12f));
    // The four fingers touch, from 0.15 to 0.85 of the width. They are forged one by one because
    // the outline of each draws the line that parts it from the one before.
    for (int finger = 0; finger < 4; finger++)
        Forge(brush, Box({w * (0.15f + 0.175f * float(finger)), h * 0.12f, w * 0.175f, h * 0.38f}, w * 0.075f));
    Forge(brush, Box({w * 0.3f, h * 0.46f, w * 0.5f, h * 0.17f}, w * 0.08f));    // the thumb
}

const Look emblem("classemblem", [](Brush& brush, std::string_view detail) {
    if (detail == "shield")
        Shield(brush);
    else if (detail == "lotus")
        Lotus(brush);
    else if (detail == "bolt")
        Bolt(brush);
    else
        Fist(brush);
});

}

}
