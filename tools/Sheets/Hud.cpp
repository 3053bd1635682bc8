// The HUD's pictures: enamelled emblems for its buttons, and the controls for fingers.

#include "Look.h"

#include <cmath>
#include <map>
#include <numbers>

namespace Sheets {

namespace {

constexpr Color Steel{0.78f, 0.83f, 0.88f, 1}, Leather{0.66f, 0.4f, 0.19f, 1}, Paper{0.96f, 0.88f, 0.68f, 1},
    Red{0.82f, 0.2f, 0.15f, 1}, Blue{0.27f, 0.55f, 0.92f, 1}, Green{0.33f, 0.74f, 0.48f, 1}, Brass{0.96f, 0.76f, 0.3f, 1},
    Skin{0.97f, 0.8f, 0.62f, 1}, Night{0.13f, 0.11f, 0.2f, 1};

// Emblems are laid out in a square of 100 by 100.

struct Layer {
    // Distances in units of the square, negative inside; Emboss turns them into pixels.
    Shape Outline;
    // The colour before any light falls on it. Emboss shades it, or puts a grey in its place.
    Color Enamel;
};
using Emblem = std::vector<Layer>;

// A point counts as inside when it is within the shape and outside the hole. 5 deep in the shape
// and 2 deep in the hole gives max(-5, 2) = 2, which is outside. The returned function keeps its
// own copies of both shapes.
Shape Without(Shape shape, Shape hole)
{
    return [=](const Vec2& p) { return std::max(shape(p), -hole(p)); };
}

// Asks the shape about the point on the other side of X 50. That holds in the square of 100 alone,
// not for shapes in pixels.
Shape Mirrored(Shape shape)
{
    return [=](const Vec2& p) { return shape({100 - p.X, p.Y}); };
}

Shape Paired(const Shape& half) { return Both(half, Mirrored(half)); }

// It turns the point back rather than the shape on. With Y pointing down, 90 degrees sends the
// point 93, 50 to 50, 7, so what stood at the top shows up on the right. Distances stay true,
// which edges and outlines need.
Shape Turned(Shape shape, float degrees)    // about the middle, with the clock
{
    const float angle = degrees * std::numbers::pi_v<float> / 180, sine = std::sin(angle), cosine = std::cos(angle);
    return [=](const Vec2& p) {
        const Vec2 d = p - Vec2{50, 50};
        return shape({50 + d.X * cosine + d.Y * sine, 50 - d.X * sine + d.Y * cosine});
    };
}

// Copies spread evenly over the circle, the given shape being the first: 4 times means 0, 90, 180
// and 270 degrees. Each copy is turned from the original and not from the sum so far. With 1 or
// less the shape comes back alone.
Shape Around(const Shape& shape, int times)
{
    Shape all = shape;
    for (int i = 1; i < times; i++)
        all = Both(all, Turned(shape, 360.0f * float(i) / float(times)));
    return all;
}

// Layers are drawn from first to last, so those of the right operand end up on top. In the team's
// emblem that puts the middle figure in front.
Emblem operator+(Emblem below, const Emblem& above)
{
    below.insert(below.end(), above.begin(), above.end());
    return below;
}

// The shoulders are an oval cut off flat below, and the head follows so that it lies over them.
// For y 46 and size 16 the oval is centred at 86 and begins at 61.2, just above the chin at 62, so
// no gap opens; the cut is at 89.2.
Emblem Bust(float x, float y, float size, const Color& robe)    // y: the middle of the head
{
    const Shape shoulders = Oval({x, y + 2.5f * size}, {1.9f * size, 1.55f * size});
    return {{Common(shoulders, Box({0, 0, 100, y + 2.7f * size})), robe}, {Disc({x, y}, size), Skin}};
}

// Upright at 0 degrees, with the tip at -6, outside the square. It is meant to be turned towards a
// corner: the tip is 56 from the middle, so at 45 degrees it comes to about 89.6, 10.4, well
// inside. The grip is laid over the blade's end, and guard and pommel over the grip.
Emblem Sword(float degrees)
{
    return {{Turned(Polygon({{50, -6}, {58, 6}, {57, 68}, {43, 68}, {42, 6}}), degrees), Steel},
            {Turned(Line({50, 72}, {50, 94}, 9), degrees), Red},
            {Turned(Both(Line({34, 71}, {66, 71}, 8), Disc({50, 98}, 7)), degrees), Brass}};
}

// Built on the first call and kept until the program ends, so the reference and the layers in it
// stay valid. Within an entry the lowest layer stands first; a layer put in the wrong place would
// be hidden or would hide others.
const std::map<std::string_view, Emblem>& Emblems()
{
    static const std::map<std::string_view, Emblem> emblems{
        {"helmet",
         {{Oval({50, 18}, {11, 14}), Red},
          {Oval({50, 66}, {22, 24}), Night},
          {Without(
               Both(Common(Disc({50, 54}, 33), Box({0, 0, 100, 58})), Paired(Polygon({{17, 54}, {50, 54}, {42, 94}, {12, 82}}))),
               Both(Box({29, 54, 42, 13}, 5), Box({42, 58, 16, 44}))),
           Steel},
          {Both(Line({19, 49}, {81, 49}, 7), Line({50, 26}, {50, 66}, 8)), Brass}}},
        {"pouch",
         {{Polygon({{28, 8}, {42, 14}, {50, 7}, {58, 14}, {72, 8}, {60, 34}, {40, 34}}), Leather},
          {Both(Oval({50, 66}, {37, 28}), Polygon({{40, 32}, {60, 32}, {82, 54}, {18, 54}})), Leather},
          {Line({36, 33}, {64, 33}, 8), Red},
          {Without(Disc({50, 66}, 14), Box({46, 62, 8, 8})), Brass}}},
        {"book",
         {{Box({20, 16, 64, 78}, 7), Paper},
          {Box({14, 7, 66, 76}, 7), Blue},
          {Box({14, 7, 13, 76}, 5), Brass},
          {Polygon({{60, 16}, {38, 49}, {51, 49}, {45, 75}, {70, 39}, {56, 39}}), Brass}}},
        {"scroll",
         {{Box({22, 16, 56, 68}), Paper},
          {Paired(Both(Line({16, 15}, {50, 15}, 15), Line({16, 85}, {50, 85}, 15))), Leather},
          {Both(Polygon({{43, 29}, {57, 29}, {53, 56}, {47, 56}}), Disc({50, 67}, 6)), Red}}},
        {"shield",
         {{Polygon({{50, 5}, {88, 17}, {84, 60}, {50, 96}, {16, 60}, {12, 17}}), Brass},
          {Polygon({{50, 16}, {78, 25}, {75, 56}, {50, 83}, {25, 56}, {22, 25}}), Red},
          {Polygon({{34, 32},
                    {41, 32},
                    {41, 39},
                    {46, 39},
                    {46, 32},
                    {54, 32},
                    {54, 39},
                    {59, 39},
                    {59, 32},
                    {66, 32},
                    {66, 46},
                    {61, 48},
                    {62, 66},
                    {38, 66},
                    {39, 48},
                    {34, 46}}),
           Paper}}},
        {"friends", Bust(66, 28, 15, Blue) + Bust(38, 40, 17, Green)},
        {"team", Bust(27, 28, 12, Blue) + Bust(73, 28, 12, Red) + Bust(50, 46, 16, Green)},
        {"anvil",
         {{Polygon({{5, 48}, {92, 48}, {92, 60}, {70, 68}, {68, 78}, {82, 92}, {28, 92}, {42, 78}, {38, 68}, {20, 62}}), Steel},
          {Line({44, 24}, {90, 12}, 9), Leather},
          {Polygon({{24, 12}, {46, 6}, {55, 38}, {33, 44}}), Brass}}},
        {"seal",
         {{Paired(Polygon({{34, 56}, {48, 64}, {34, 97}, {28, 85}, {15, 88}})), Paper},
          {Both(Disc({50, 42}, 31), [wax = Around(Disc({50, 19}, 9), 10)](const Vec2& p) { return wax(p + Vec2{0, 8}); }), Red},
          {Star({50, 43}, 21), Brass}}},
        {"shards",
         {{Polygon({{46, 8}, {20, 22}, {8, 56}, {26, 86}, {40, 88}, {34, 62}, {48, 44}, {38, 28}}), Steel},
          {Polygon({{60, 12}, {84, 28}, {92, 60}, {74, 90}, {54, 92}, {48, 66}, {62, 48}, {52, 32}}), Brass}}},
        {"card",
         {{Turned(Box({18, 12, 50, 72}, 6), -16), Blue},
          {Turned(Box({32, 14, 52, 74}, 6), 10), Paper},
          {Turned(Polygon({{58, 28}, {74, 51}, {58, 74}, {42, 51}}), 10), Red}}},
        {"crystals",
         {{Polygon({{10, 40}, {28, 44}, {46, 88}, {28, 92}, {6, 58}}), Green},
          {Polygon({{90, 34}, {94, 54}, {72, 92}, {54, 88}, {72, 40}}), Red},
          {Polygon({{50, 4}, {67, 26}, {62, 94}, {38, 94}, {33, 26}}), Blue}}},
        {"orb",
         {{Disc({50, 50}, 45), Brass},
          {Disc({50, 50}, 37), Night},
          {Both(Without(Both(Common(Disc({50, 50}, 37), Box({0, 0, 50, 100})), Disc({50, 31.5f}, 18.5f)),
                        Both(Disc({50, 68.5f}, 18.5f), Disc({50, 31.5f}, 6))),
                Disc({50, 68.5f}, 6)),
           Green}}},
        {"gear",
         {{Without(Both(Disc({50, 50}, 33), Around(Box({41, 5, 18, 22}, 3), 8)), Disc({50, 50}, 11)), Steel},
          {Rim(Disc({50, 50}, 20), 9), Brass}}},
        {"ingot",
         {{Oval({50, 42}, {24, 22}), Brass},
          {Without(Common(Oval({50, 34}, {46, 52}), Box({0, 28, 100, 54}, 8)), Oval({50, 26}, {40, 26})), Brass},
          {Polygon({{50, 58}, {59, 67}, {50, 76}, {41, 67}}), Red}}},
        {"hunt", Emblem{{Both(Rim(Disc({50, 50}, 37), 9), Around(Line({50, 7}, {50, 22}, 8), 4)), Green}} + Sword(45)},
        {"eye",
         {{Common(Disc({50, 78}, 56), Disc({50, 22}, 56)), Paper}, {Disc({50, 50}, 22), Blue}, {Disc({50, 50}, 9), Night}}},
        {"crown",
         {{Polygon({{8, 26}, {32, 48}, {50, 12}, {68, 48}, {92, 26}, {82, 76}, {18, 76}}), Brass},
          {Box({16, 74, 68, 14}, 4), Red},
          {Disc({50, 56}, 8), Blue}}},
        {"lantern",
         {{Line({50, 6}, {50, 92}, 8), Brass},
          {Box({34, 15, 32, 66}, 4), Brass},
          {Oval({50, 48}, {38, 27}), Red},
          {Oval({50, 48}, {15, 25}), {1, 0.6f, 0.3f, 1}}}},
        {"cup",
         {{Paired(Rim(Disc({24, 32}, 18), 7)), Brass},
          {Both(Line({50, 54}, {50, 80}, 12), Common(Oval({50, 14}, {29, 48}), Box({0, 8, 100, 92}))), Brass},
          {Box({27, 78, 46, 15}, 4), Leather},
          {Star({50, 32}, 14), Red}}},
        {"swords", Sword(-42) + Sword(42)},
        {"flag",
         {{Polygon({{22, 14}, {94, 22}, {74, 40}, {90, 62}, {22, 62}}), Red},
          {Both(Line({20, 12}, {20, 92}, 9), Disc({20, 11}, 7)), Brass},
          {Disc({50, 39}, 10), Paper}}},
        {"star", {{Star({50, 53}, 48), Blue}, {Star({50, 53}, 24), Paper}}},
        {"letter",
         {{Box({6, 20, 88, 62}, 5), Paper},
          {Polygon({{8, 22}, {92, 22}, {50, 60}}), {0.9f, 0.78f, 0.52f, 1}},
          {Disc({50, 56}, 13), Red}}},
        {"map",
         {{Polygon({{8, 22}, {36, 12}, {64, 22}, {92, 12}, {92, 78}, {64, 88}, {36, 78}, {8, 88}}), Paper},
          {Polygon({{36, 12}, {64, 22}, {64, 88}, {36, 78}}), Green},
          {Disc({66, 46}, 11), Red}}},
        {"compass",
         {{Rim(Disc({50, 50}, 44), 10), Brass},
          {Turned(Polygon({{50, 4}, {64, 50}, {36, 50}}), 40), Red},
          {Turned(Polygon({{50, 96}, {36, 50}, {64, 50}}), 40), Paper}}},
        {"horse",
         {{Polygon({{52, 12}, {74, 20}, {90, 48}, {92, 92}, {60, 92}}), Night},
          {Without(Polygon({{44, 5},
                            {52, 16},
                            {68, 28},
                            {78, 54},
                            {78, 92},
                            {28, 92},
                            {36, 70},
                            {50, 50},
                            {36, 54},
                            {20, 64},
                            {8, 52},
                            {34, 22}}),
                   Disc({40, 34}, 4)),
           {0.88f, 0.62f, 0.34f, 1}}}},
        {"house",
         {{Box({18, 42, 64, 50}), Paper}, {Polygon({{50, 6}, {96, 50}, {4, 50}}), Red}, {Box({41, 62, 18, 30}, 3), Leather}}},
        {"talk",
         {{Both(Box({6, 14, 88, 58}, 22), Polygon({{26, 66}, {52, 66}, {20, 94}})), Paper},
          {Both(Paired(Disc({29, 43}, 6)), Disc({50, 43}, 6)), Leather}}},
        {"jump",
         {{Polygon({{50, 6}, {86, 44}, {64, 44}, {64, 66}, {36, 66}, {36, 44}, {14, 44}}), Brass},
          {Both(Line({38, 77}, {62, 77}, 7), Line({24, 91}, {76, 91}, 7)), Paper}}},
        {"menu", {{Around(Box({12, 12, 33, 33}, 7), 4), Brass}}},
        {"wreath", {{Both(Around(Oval({50, 17}, {10, 15}), 8), Disc({50, 50}, 11)), {1, 1, 1, 1}}}},
    };
    return emblems;
}

/// Lit from the upper left along its edges, and darker towards the bottom.
void Emboss(Brush& brush, const Layer& layer, bool gray)
{
    // Both are in units of the square, and are multiplied by k where pixels are needed.
    constexpr float bevel = 6, outline = 2.6f;
    // 104 units fit the width, 2 of them on either side of the square. The scale comes from the
    // width alone, so the picture should be square.
    const float k = brush.Width / 104;    // room for the outline
    // Pixels go into units, and the distance found there goes back into pixels. For a width of 52,
    // k is 0.5, and the pixel 26, 26 becomes 52 less 2, the middle of the emblem. Without the last
    // factor, edges and bevels would change their width with the size.
    const Shape shape = [&](const Vec2& p) { return layer.Outline(p / k - Vec2{2, 2}) * k; };
    // Weighted by how bright the eye finds each channel, then dimmed by a quarter: Red comes to
    // 0.38 and ends as about 0.29.
    const float light = 0.75f * (0.3f * layer.Enamel.R + 0.59f * layer.Enamel.G + 0.11f * layer.Enamel.B);
    const Color enamel = gray ? Color{light, light, light, 1} : layer.Enamel;

    // The outline belongs to the layer and not to the whole emblem, so it also darkens the layers
    // below and keeps the parts apart.
    brush.Fill(Grown(shape, outline * k), Black.WithAlpha(0.85f));
    brush.Fill(shape, [&](const Vec2& p) {
        // The edge value is 1 at the border and falls to 0 at the depth of the bevel. The facing
        // compares two points one pixel apart, towards the upper left and the lower right; it is
        // positive where the nearest border lies to the upper left, and for true distances stays
        // between -1 and 1.
        const float edge = 1 - Smooth(0, bevel * k, -shape(p)),
                    facing = shape(p - Vec2{0.3f, 0.4f}) - shape(p + Vec2{0.3f, 0.4f});
        // From 1.08 at the top to 0.72 at the bottom of the picture, so the layers of an emblem
        // share one light.
        const Color flat = Shade(enamel, 1.08f - 0.36f * p.Y / brush.Height);
        // A border towards the light gets up to 0.55 of a warm white, one turned away is shaded
        // down to 0.55. Both effects carry the edge value, so the inside of a large layer stays
        // flat.
        return facing > 0 ? Mix(flat, {1, 0.98f, 0.9f, 1}, 0.55f * edge * facing) : Shade(flat, 1 + 0.45f * edge * facing);
    });
}

const Look emblem("hudemblem", [](Brush& brush, std::string_view detail) {    // "hudemblem pouch gray"
    const std::string_view name = FirstWord(detail);
    // An unknown name throws std::out_of_range. The order of the layers is the order of drawing.
    for (const Layer& layer : Emblems().at(name))
        Emboss(brush, layer, detail == "gray");
});

// The ground of a round control; "glass" lets the world shine through.
const Look pad("hudpad", [](Brush& brush, std::string_view detail) {
    const Vec2 middle = brush.Middle();
    // Rims are given for a radius of 60 and scaled by unit: a width of 122 gives a radius of 60
    // and a unit of 1. One pixel stays free around the disc for its soft edge.
    const float radius = middle.X - 1, unit = radius / 60, alpha = detail == "glass" ? 0.62f : 0.96f;
    brush.Fill(Disc(middle, radius), [=](const Vec2& p) {
        // The light is centred half a radius above the middle and ends 1.5 radii from there, which
        // is just the lowest point of the disc.
        const float light = 1 - Smooth(0, radius * 1.5f, (p - middle + Vec2{0, radius * 0.5f}).Length());
        return Mix(Black, Brown, 0.15f + 0.75f * light).WithAlpha(alpha);
    });
    // Wider than the gold ring that follows, so that black shows on both sides of it.
    brush.Fill(Rim(Disc(middle, radius), 6 * unit), Black);
    brush.Fill(Rim(Disc(middle, radius - unit), 3.4f * unit), GoldDown(0, brush.Height));
    brush.Fill(Rim(Disc(middle, radius - 7.5f * unit), 0.9f * unit), Gold.WithAlpha(0.4f));
});

const Look directions("huddirections", [](Brush& brush, std::string_view) {
    // The square fills the whole width here, with no margin as in Emboss, since no outline is
    // added.
    const float k = brush.Width / 100;
    const Shape arrows = Around(Polygon({{50, 7}, {57, 16}, {50, 13.5f}, {43, 16}}), 4);
    // Four dots at the top, right, bottom and left are turned together by 45 degrees, which puts
    // them between the arrows.
    const Shape marks = Both(arrows, Turned(Around(Disc({50, 12}, 1.2f), 4), 45));
    brush.Fill([=](const Vec2& p) { return marks(p / k) * k; }, GoldHigh);
});

const Look knob("hudknob", [](Brush& brush, std::string_view) {
    // Gold of radius 48 under red of radius 36 leaves a gold ring 12 units wide. Each part has its
    // own bevel, so the knob looks stepped; the order can't change, as the larger disc would cover
    // the rest.
    Emboss(brush, {Disc({50, 50}, 48), Gold}, false);
    Emboss(brush, {Disc({50, 50}, 36), Cinnabar}, false);
    Emboss(brush, {Polygon({{50, 32}, {56, 44}, {68, 50}, {56, 56}, {50, 68}, {44, 56}, {32, 50}, {44, 44}}), Brass}, false);
});

// A soft plate behind a caption.
const Look shade("hudshade", [](Brush& brush, std::string_view) {
    // A radius of half the height makes the ends half circles.
    const Shape shape = Box(brush.All(), brush.Height / 2);
    // Clear at the edge and full from 0.4 of the height inwards. The deepest point is at 0.5, so
    // full strength is kept to the middle fifth of the height.
    brush.Each([=](const Vec2& p) { return Color{1, 1, 1, Smooth(0, brush.Height * 0.4f, -shape(p))}; });
});

}

}
