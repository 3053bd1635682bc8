// The pictures of the season's events: armies, fortresses and beasts against a burning sky, and their medallions.

#include "Look.h"

#include "Base/Numbers.h"

#include <algorithm>
#include <map>

namespace Sheets {

namespace {

// Takes 0xRRGGBB: 0xC8341F becomes 200, 52 and 31, each divided by 255. Red is not masked, so the
// top byte has to be zero.
constexpr Color Rgb(uint32_t hex) { return {float(hex >> 16) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255, 1}; }
constexpr Color Red = Rgb(0xC8341F), Blue = Rgb(0x2F6FC0), Green = Rgb(0x2F9C7C), Fire = Rgb(0xFFB04A);

// A hash instead of a generator: the same i and kind give the same number from 0 to 1, so pictures
// repeat and the order of calls does not matter. Kind separates the uses of one i. The products
// wrap as unsigned numbers, and the upper 16 bits are kept.
float Chance(int i, int kind) { return float((uint32_t(i) * 2654435761u + uint32_t(kind) * 40503u) * 2246822519u >> 16) / 65535; }

/// Draws a figure in its own units: x forwards, y upwards from its feet.
struct Pen {
    Brush& On;
    Vec2 Foot;
    float Size;    // pixels of a unit
    float Way;     // 1: it looks to the right; -1: to the left
    Paint Ink;

    // Picture rows count downwards, so y is subtracted. With the foot at 100, 200, a size of 50
    // and way -1, the point 0.5, 1 lands on 75, 150.
    Vec2 At(const Vec2& p) const { return {Foot.X + p.X * Size * Way, Foot.Y - p.Y * Size}; }
    // The same place and size with one flat colour. The colour is captured by value, so the new
    // pen may outlive the argument, but not the brush it refers to.
    Pen In(const Color& color) const
    {
        return {On, Foot, Size, Way, [color](const Vec2&) { return color; }};
    }
    // Fills an outline whose corners are given in order around it. It needs at least one corner.
    // The list comes by value because the corners are turned into pixels in place.
    void Patch(std::vector<Vec2> corners) const
    {
        // The box is gathered after the conversion, since a pen that looks left swaps the sides.
        // It only limits the pixels that are visited; two more on each side leave room for the
        // edge.
        Vec2 low = At(corners[0]), high = low;
        for (Vec2& corner : corners) {
            corner = At(corner);
            low = {std::min(low.X, corner.X), std::min(low.Y, corner.Y)};
            high = {std::max(high.X, corner.X), std::max(high.Y, corner.Y)};
        }
        On.FillWithin({low.X - 2, low.Y - 2, high.X - low.X + 4, high.Y - low.Y + 4}, Polygon(std::move(corners)), Ink);
    }
    void Dot(const Vec2& middle, float radius) const
    {
        const float reach = radius * Size + 2;
        On.FillWithin({At(middle).X - reach, At(middle).Y - reach, reach * 2, reach * 2}, Disc(At(middle), radius * Size), Ink);
    }
    // A four-cornered patch with a disc at each end, so limbs that meet at a joint join roundly.
    // The ends must differ, as their distance is a divisor.
    void Limb(const Vec2& from, const Vec2& to, float thick, float thin) const    // radii at its ends
    {
        // The direction turned by a quarter and brought to length 1, so that thick and thin are
        // true radii.
        const Vec2 across = Vec2{from.Y - to.Y, to.X - from.X} / (to - from).Length();
        Patch({from + across * thick, to + across * thin, to - across * thin, from - across * thick});
        Dot(from, thick);
        Dot(to, thin);
    }
    // Limbs from joint to joint, with the radius changing evenly by joint number and not by
    // length: three joints from 0.06 to 0.035 get 0.06, 0.0475 and 0.035. Neighbours share the
    // radius at their joint. Fewer than two joints draw nothing.
    void Chain(const std::vector<Vec2>& joints, float thick, float thin) const
    {
        const auto radius = [&](size_t i) { return thick + (thin - thick) * float(i) / float(joints.size() - 1); };
        for (size_t i = 1; i < joints.size(); i++)
            Limb(joints[i - 1], joints[i], radius(i - 1), radius(i));
    }
    // A round glow in its own colour; the pen's ink is not used. Opacity falls with the square of
    // the distance left to the rim, so half way out a quarter of it remains. The max keeps the
    // square from rising again beyond the rim.
    void Light(const Vec2& middle, float radius, const Color& color) const
    {
        const Vec2 at = At(middle);
        const float reach = radius * Size;
        On.FillWithin({at.X - reach, at.Y - reach, reach * 2, reach * 2}, Disc(at, reach), [&](const Vec2& p) {
            return color.WithAlpha(color.A * std::pow(std::max(0.0f, 1 - (p - at).Length() / reach), 2.0f));
        });
    }
};

// ---- figures, each about one unit high

void Soldier(const Pen& pen, float lean)
{
    pen.Chain({{0, 0.48f}, {0.12f, 0.27f}, {0.13f, 0}}, 0.06f, 0.035f);
    pen.Chain({{-0.02f, 0.48f}, {-0.09f, 0.25f}, {-0.19f, 0}}, 0.06f, 0.035f);
    pen.Patch({{-0.15f, 0.33f}, {0.16f, 0.35f}, {0.08f, 0.57f}, {0.15f, 0.78f}, {-0.11f, 0.79f}, {-0.07f, 0.57f}});
    pen.Dot({0.03f, 0.87f}, 0.065f);
    pen.Patch({{-0.08f, 0.83f}, {0.11f, 0.88f}, {0.04f, 0.95f}, {0.02f, 1.06f}, {0, 0.95f}});
    pen.Chain({{0.08f, 0.75f}, {0.17f, 0.61f}, {0.26f, 0.66f}}, 0.045f, 0.03f);
    // The spear's direction, also the measure of its length: lean 0 points straight up, 0.5 gives
    // 0.5, 0.75. The shaft runs from 0.55 below the hand to 0.7 above it, and the tip goes on from
    // there to 0.88.
    const Vec2 hand{0.26f, 0.66f}, along{lean, 1 - lean * 0.5f};
    pen.Limb(hand - along * 0.55f, hand + along * 0.7f, 0.009f, 0.009f);
    pen.Limb(hand + along * 0.7f, hand + along * 0.88f, 0.024f, 0.001f);
}

// The cloak is painted first so that the body covers its inner edge. The blade has a fixed light
// colour and stands out whatever the pen's ink is.
void Hero(const Pen& pen, const Color& cloak)
{
    pen.In(cloak).Patch({{0.02f, 0.8f},
                         {-0.14f, 0.8f},
                         {-0.36f, 0.68f},
                         {-0.62f, 0.64f},
                         {-0.5f, 0.54f},
                         {-0.66f, 0.42f},
                         {-0.45f, 0.4f},
                         {-0.5f, 0.27f},
                         {-0.24f, 0.36f},
                         {-0.05f, 0.5f}});
    pen.In(cloak).Chain({{0.03f, 1.01f}, {-0.05f, 1.05f}, {-0.14f, 1}, {-0.25f, 0.99f}}, 0.024f, 0.003f);
    pen.Chain({{0.02f, 0.47f}, {0.21f, 0.3f}, {0.21f, 0.02f}, {0.29f, 0}}, 0.07f, 0.022f);
    pen.Chain({{-0.02f, 0.47f}, {-0.13f, 0.24f}, {-0.31f, 0.03f}, {-0.25f, 0}}, 0.07f, 0.022f);
    pen.Patch({{-0.18f, 0.3f}, {0, 0.36f}, {0.21f, 0.34f}, {0.08f, 0.57f}, {0.15f, 0.78f}, {-0.1f, 0.79f}, {-0.06f, 0.57f}});
    pen.Patch({{-0.19f, 0.73f}, {-0.08f, 0.82f}, {0.13f, 0.81f}, {0.22f, 0.75f}, {0, 0.68f}});
    pen.Dot({0.035f, 0.875f}, 0.058f);
    pen.Patch({{-0.07f, 0.82f}, {0.115f, 0.895f}, {0.06f, 0.94f}, {0.03f, 1.02f}, {-0.01f, 0.93f}});
    pen.Chain({{0.13f, 0.75f}, {0.27f, 0.7f}, {0.36f, 0.81f}}, 0.045f, 0.028f);
    pen.Chain({{-0.12f, 0.74f}, {-0.2f, 0.6f}, {-0.12f, 0.5f}}, 0.042f, 0.028f);
    pen.In(Rgb(0xFFF3D6)).Limb({0.38f, 0.86f}, {0.62f, 1.3f}, 0.017f, 0.003f);
    pen.Limb({0.33f, 0.88f}, {0.43f, 0.82f}, 0.01f, 0.01f);
}

// A flag on a pole, its cloth trailing behind the way the pen looks. The number i shifts the waves
// and folds, so that banners side by side differ.
void Banner(const Pen& pen, const Color& cloth, int i)
{
    std::vector<Vec2> edge;
    // One walk around the cloth: steps -8 to -1 go out along the upper edge, 0 is the far end, and
    // 1 to 8 come back along the lower one. Out is 0 at the pole, where the wave vanishes and the
    // cloth stays fixed at 0.97 and 0.68. Odd steps jag the lower edge by 0.02.
    for (int step = -8; step <= 8; step++) {
        const float out = 1 - float(std::abs(step)) / 8, wave = 0.03f * out * std::sin(out * 7 + float(i) * 2) - 0.07f * out;
        edge.push_back({-0.44f * out, wave + (step < 0 ? 0.97f - 0.05f * out : 0.68f + 0.2f * out + 0.02f * float(step % 2))});
    }
    // Inks are asked in pixels, so dividing by the size keeps the number of folds the same for
    // small and large banners. The ink refers to this call's arguments and must not be kept beyond
    // it.
    Pen{pen.On, pen.Foot, pen.Size, pen.Way,
        [&](const Vec2& p) { return Shade(cloth, 0.85f + 0.25f * std::sin((p.X + p.Y * 0.3f) / pen.Size * 17 + float(i))); }}
        .Patch(edge);
    pen.Limb({0, 0}, {0, 1}, 0.008f, 0.006f);
    pen.Limb({0, 1}, {0, 1.08f}, 0.014f, 0.001f);
}

// Y is the underside and half is half the width. The eaves turn up to y + 0.06 at their tips, the
// ridge lies at y + 0.14. Only widths follow half; heights stay the same.
void Roof(const Pen& pen, float y, float half)
{
    pen.Patch({{-half, y + 0.06f},
               {-half * 0.8f, y},
               {half * 0.8f, y},
               {half, y + 0.06f},
               {half * 0.68f, y + 0.05f},
               {half * 0.36f, y + 0.14f},
               {-half * 0.36f, y + 0.14f},
               {-half * 0.68f, y + 0.05f}});
}

// Each floor is 0.27 higher and its half width 0.07 smaller than the one below, so six floors are
// the limit: a seventh would have no width. Height grows with the floors: with its spire, a tower
// of three is 0.98 units high and one of five 1.52.
void Tower(const Pen& pen, int floors, const Color& lamp)
{
    for (int floor = 0; floor < floors; floor++) {
        const float y = 0.27f * float(floor), half = 0.42f - 0.07f * float(floor);
        // The wall starts slightly below its floor, inside the roof of the previous one, whose
        // ridge reaches y + 0.04. This leaves no gap between floors.
        pen.Patch({{-half * 0.6f, y - 0.02f}, {half * 0.6f, y - 0.02f}, {half * 0.6f, y + 0.2f}, {-half * 0.6f, y + 0.2f}});
        Roof(pen, y + 0.17f, half);
        for (const float x : {-0.34f * half, 0.0f, 0.34f * half})
            pen.In(lamp).Patch(
                {{x - 0.018f, y + 0.07f}, {x + 0.018f, y + 0.07f}, {x + 0.018f, y + 0.14f}, {x - 0.018f, y + 0.14f}});
    }
    pen.Limb({0, 0.27f * float(floors)}, {0, 0.27f * float(floors) + 0.17f}, 0.016f, 0.002f);
}

void Gate(const Pen& pen)
{
    for (const float x : {-0.62f, -0.3f, 0.3f, 0.62f})
        pen.Limb({x, -0.1f}, {x, std::fabs(x) > 0.5f ? 0.56f : 0.8f}, 0.03f, 0.026f);
    pen.Limb({-0.66f, 0.5f}, {0.66f, 0.5f}, 0.016f, 0.016f);
    pen.Limb({-0.36f, 0.7f}, {0.36f, 0.7f}, 0.03f, 0.03f);
    Roof(pen, 0.78f, 0.56f);
    // Each side roof gets a pen of its own, its foot moved to the post. At has already applied the
    // way, and a roof is symmetric, so way 1 will do.
    for (const float x : {-0.54f, 0.54f})
        Roof({pen.On, pen.At({x, 0}), pen.Size, 1, pen.Ink}, 0.55f, 0.3f);
}

// Built from back to front: spikes, body, legs, mane, head and eye. Each layer hides the roots of
// the one before, so the order matters.
void Dragon(const Pen& pen, const Color& mane, const Color& eye)
{
    constexpr int Joints = 60;
    // The middle of the body, from the neck at t 0 to the tail at t 1. 9.4 is about three times
    // pi, which makes one and a half swings; the upward swing widens towards the tail.
    const auto spine = [](float t) {
        return Vec2{0.1f - 0.62f * t - 0.24f * std::sin(t * 9.4f),
                    0.8f - 0.72f * t + 0.13f * std::sin(t * 9.4f + 0.5f) * (1 + t)};
    };
    // Radius along the spine: 0.057 at the neck, 0.081 at its widest near t 0.34, and 0.006 at the
    // tail, where the sine comes back to about 0.
    const auto girth = [](float t) { return 0.006f + 0.075f * std::sin(0.75f + t * 2.39f); };
    for (int i = 1; i < Joints; i += 2) {
        const float t = float(i) / Joints;
        // The spine's direction is taken from a point 0.01 further on. Turning it by a quarter
        // towards the back gives the side on which the spikes stand; a share of the direction
        // itself slants them to the tail.
        const Vec2 along = (spine(t + 0.01f) - spine(t)) / (spine(t + 0.01f) - spine(t)).Length(), out{along.Y, -along.X};
        pen.In(mane).Limb(spine(t), spine(t) + out * (girth(t) + 0.055f) + along * 0.04f, girth(t) * 0.7f, 0.001f);
    }
    for (int i = 0; i < Joints; i++)
        pen.Limb(spine(float(i) / Joints), spine(float(i + 1) / Joints), girth(float(i) / Joints), girth(float(i + 1) / Joints));
    for (const float t : {0.42f, 0.55f}) {
        const Vec2 paw = spine(t) + Vec2{0.26f, t < 0.5f ? 0.06f : -0.1f};
        pen.Chain({spine(t), spine(t) + Vec2{0.14f, -0.08f}, paw}, 0.04f, 0.018f);
        for (const Vec2& claw : {Vec2{0.04f, 0.07f}, Vec2{0.085f, 0.015f}, Vec2{0.06f, -0.05f}})
            pen.Limb(paw, paw + claw, 0.014f, 0.001f);
    }
    // Strands fan out from one root behind the head. The squared term bends the fan: the ends run
    // from -0.06, 0.98 down to 0.132, 0.7.
    for (int i = 0; i < 5; i++)
        pen.In(mane).Limb({0.12f, 0.87f}, {-0.06f + 0.012f * float(i * i), 0.98f - 0.07f * float(i)}, 0.04f, 0.001f);
    // One outline with the open mouth cut into it: the corner at 0.22, 0.835 is the depth of the
    // gap between the jaws.
    pen.Patch({{0.06f, 0.9f},
               {0.17f, 0.95f},
               {0.23f, 0.945f},
               {0.26f, 0.91f},
               {0.35f, 0.9f},
               {0.38f, 0.925f},
               {0.41f, 0.89f},
               {0.39f, 0.85f},
               {0.37f, 0.815f},
               {0.355f, 0.85f},
               {0.22f, 0.835f},
               {0.32f, 0.77f},
               {0.345f, 0.795f},
               {0.35f, 0.745f},
               {0.27f, 0.75f},
               {0.23f, 0.69f},
               {0.21f, 0.76f},
               {0.08f, 0.79f}});
    pen.Chain({{0.16f, 0.93f}, {0.08f, 1.02f}, {-0.05f, 1.08f}}, 0.018f, 0.002f);
    pen.Limb({0.09f, 1.01f}, {0.09f, 1.1f}, 0.011f, 0.001f);
    pen.Chain({{0.37f, 0.89f}, {0.45f, 0.91f}, {0.49f, 0.98f}, {0.56f, 0.99f}}, 0.005f, 0.002f);
    pen.In(eye).Limb({0.205f, 0.905f}, {0.245f, 0.888f}, 0.012f, 0.004f);
}

void Tiger(const Pen& pen, const Color& stripe, const Color& eye)
{
    pen.Chain({{-0.4f, 0.38f}, {-0.53f, 0.4f}, {-0.63f, 0.49f}, {-0.64f, 0.62f}, {-0.56f, 0.72f}, {-0.6f, 0.8f}}, 0.03f, 0.018f);
    pen.Chain({{-0.32f, 0.33f}, {-0.33f, 0.17f}, {-0.5f, 0.09f}, {-0.55f, 0}}, 0.1f, 0.03f);
    pen.Chain({{-0.28f, 0.34f}, {-0.14f, 0.21f}, {-0.27f, 0.08f}, {-0.18f, 0.01f}}, 0.1f, 0.032f);
    // The trunk takes two chains because one can only change its thickness in a single direction.
    // Both have radius 0.105 where they meet, the narrow waist between hips and chest.
    pen.Chain({{-0.31f, 0.35f}, {-0.14f, 0.44f}}, 0.12f, 0.105f);
    pen.Chain({{-0.14f, 0.44f}, {0.08f, 0.56f}}, 0.105f, 0.145f);
    pen.Limb({0.08f, 0.57f}, {0.24f, 0.73f}, 0.13f, 0.105f);
    for (const Vec2& paw : {Vec2{0.48f, 0.55f}, Vec2{0.4f, 0.33f}}) {
        // The elbow follows the height of the paw: 0.465 for the raised one and 0.355 for the
        // lower.
        pen.Chain({{0.1f, 0.53f}, {0.26f, paw.Y * 0.5f + 0.19f}, paw}, 0.08f, 0.04f);
        for (const Vec2& claw : {Vec2{0.07f, 0.035f}, Vec2{0.085f, -0.015f}, Vec2{0.055f, -0.06f}})
            pen.Limb(paw, paw + claw, 0.018f, 0.001f);
    }
    pen.Dot({0.19f, 0.845f}, 0.034f);
    pen.Patch({{0.18f, 0.81f},
               {0.27f, 0.855f},
               {0.34f, 0.835f},
               {0.43f, 0.8f},
               {0.44f, 0.755f},
               {0.42f, 0.705f},
               {0.405f, 0.745f},
               {0.32f, 0.725f},
               {0.375f, 0.665f},
               {0.395f, 0.695f},
               {0.405f, 0.64f},
               {0.35f, 0.615f},
               {0.2f, 0.64f}});
    // The stripes start along the slope of the back; the last two are lifted by 0.02 and 0.04
    // because the neck rises more steeply. Every other one is longer. They come after the body,
    // which would cover them.
    for (int i = 0; i < 8; i++) {
        const Vec2 back{-0.36f + 0.07f * float(i), 0.43f + 0.042f * float(i) + (i > 5 ? 0.02f * float(i - 5) : 0)};
        pen.In(stripe).Chain({back, back + Vec2{0.045f, -0.06f}, back + Vec2{0.05f, -0.13f - 0.03f * float(i % 2)}}, 0.013f,
                             0.001f);
    }
    pen.In(eye).Limb({0.31f, 0.805f}, {0.345f, 0.793f}, 0.011f, 0.004f);
}

// ---- the stage: places are shares of the picture's width and height, sizes shares of its height

struct Mood {
    // High and Low colour the top and the bottom of the sky, Sun the disc and its glow, and Night
    // the nearest silhouettes.
    Color High, Low, Sun, Night;
};
constexpr Mood Dusk{Rgb(0x2A1830), Rgb(0xE8843C), Rgb(0xFFE9B0), Rgb(0x140B0A)},
    Inferno{Rgb(0x160406), Rgb(0xD8381A), Rgb(0xFFC45A), Rgb(0x0E0404)},
    JadeNight{Rgb(0x061A22), Rgb(0x3FA38A), Rgb(0xE4FFF0), Rgb(0x04100E)},
    Smoke{Rgb(0x151222), Rgb(0xB8502A), Rgb(0xFFD08A), Rgb(0x0D0909)},
    Witching{Rgb(0x100A26), Rgb(0x8A56CC), Rgb(0xF0E2FF), Rgb(0x0A0614)},
    Golden{Rgb(0x4A2410), Rgb(0xF0B850), Rgb(0xFFF6D0), Rgb(0x180E06)},
    Triumph{Rgb(0x2C0E08), Rgb(0xA8501C), Rgb(0xD88A38), Rgb(0x120805)},
    Ashes{Rgb(0x0C0E14), Rgb(0x454C5A), Rgb(0x5C6472), Rgb(0x08090C)},
    Haze{Rgb(0x1A1620), Rgb(0x7A6248), Rgb(0x9A8260), Rgb(0x0E0B0A)};

// A brush with the colours of one scene. Sky covers the whole picture and has to come first; what
// follows is laid over it, from far to near. The brush is only referred to and must outlive the
// stage.
struct Stage {
    Brush& On;
    Mood Air;

    // Silhouettes fade with distance: nearness 1 is plain Night, 0 is a haze of three parts Low
    // and one part High.
    Color Far(float nearness) const { return Mix(Mix(Air.Low, Air.High, 0.25f), Air.Night, nearness); }
    // On a picture of 800 x 400, the place 0.5, 0.7 with size 0.12 puts the feet at 400, 280 and
    // makes a unit 48 pixels. The colour is mixed once, not for each pixel.
    Pen At(float x, float y, float size, float way = 1, float nearness = 1) const
    {
        return {On, {x * On.Width, y * On.Height}, size * On.Height, way, [color = Far(nearness)](const Vec2&) { return color; }};
    }
    void Sky(float sunX, float sunY, float sunRadius) const
    {
        // Distances are measured in picture heights, so the sun's x is stretched by the
        // proportions. Otherwise the sun would not sit at its share of the width.
        const Vec2 sun{sunX * On.Width / On.Height, sunY};
        On.Each([&](const Vec2& pixel) {
            const Vec2 p = pixel / On.Height, out = p - sun;
            // Rays are noise over the angle around the sun. The angle is 0 straight up, which puts
            // its jump from pi to -pi straight below the sun. Adding 40 keeps the noise coordinate
            // positive, between about 18 and 62.
            const float far = out.Length(), rays = Noise({std::atan2(out.X, -out.Y) * 7 + 40, 0}, 3, 2);
            Color color = Mix(Air.High, Air.Low, Smooth(-0.1f, 0.85f, p.Y) * (0.45f + 0.55f * std::exp(-far * 0.7f)));
            color = Mix(color, Mix(Air.Low, Air.Sun, std::exp(-far * 2.5f)), std::exp(-far * 2.1f) * (0.7f + 0.45f * rays));
            // The disc's edge is softened over 0.004 of the height. With a radius of 0 no disc
            // appears and only the glow is left.
            color = Mix(color, Air.Sun, 1 - Smooth(sunRadius - 0.004f, sunRadius, far));
            // Noise that changes far faster downwards than sideways gives long flat bands. They
            // come after the sun and so drift across it.
            const float cloud = Smooth(0.5f, 0.72f, Noise({p.X * 1.7f + 9, p.Y * 8 + p.X * 0.6f}, 11, 5));
            return Mix(color, Mix(Air.High, Air.Low, 0.9f * std::exp(-far * 1.8f)), cloud * 0.7f);
        });
    }
    // A range of hills that fills everything below its crest, hiding the feet of whatever was
    // drawn before. Nearness also shifts the noise, so ridges of different depth get different
    // outlines. The power of 2.5 flattens low ground and leaves peaks: noise 0.4 gives 0.28 of the
    // height, 0.67 the whole.
    void Ridge(float y, float height, float jagged, float nearness) const
    {
        std::vector<float> crest;
        // One crest for each column saves working out the noise for every pixel. The extra entry
        // at the width keeps the lookup in range at the right edge.
        for (float x = 0; x <= On.Width; x++)
            crest.push_back(y - height * std::pow(Noise({x / On.Height * jagged + nearness * 31, 0}, 5, 5) * 1.5f, 2.5f));
        On.Each([&](const Vec2& p) {
            const float mist = Smooth(y - height, y + 0.1f, p.Y / On.Height) * (1 - nearness) * 0.75f;
            // Mist thickens towards the foot and is gone at nearness 1. The clamp softens the
            // crest over one pixel: half a pixel below it, the hill is half opaque.
            return Mix(Far(nearness), Air.Low, mist).WithAlpha(std::clamp(p.Y - crest[size_t(p.X)] * On.Height, 0.0f, 1.0f));
        });
    }
    /// It looks from `from` towards `to`.
    void Army(float from, float to, float y, float size, float nearness, const Color& cloth) const
    {
        // The number follows from the room in heights and the size of a man: from 0 to 0.43 at
        // size 0.12 on 800 x 400 gives 24.4, cut to 24, and one more. So there is at least one
        // soldier.
        const int count = int(std::fabs(to - from) * On.Width / On.Height / size * 3.4f) + 1;
        const float way = to > from ? 1 : -1;
        for (int i = 0; i < count; i++) {
            // Start and size go into the number, so two armies facing each other from 0 and 1
            // begin 90 apart and do not mirror one another.
            const int who = i + int(from * 90 + size * 700);
            // A man strays by at most 0.7 of his share of the way, so the row keeps its order and
            // stays between from and to.
            const float x = from + (to - from) * (float(i) + Chance(who, 1) * 0.7f) / float(count);
            // The second man and each fourth after him gets a banner, drawn before him so that he
            // covers its pole. The cloth's colour shows less the further away the army is.
            if (i % 4 == 1)
                Banner(At(x, y, size * (1.9f + 0.4f * Chance(who, 4)), way, nearness),
                       Mix(Far(nearness), cloth, nearness * 0.85f), who);
            Soldier(At(x, y + size * 0.1f * Chance(who, 2), size, way, nearness), 0.05f + 0.45f * Chance(who, 3));
        }
    }
    void Sparks(int count, const Color& color) const
    {
        for (int i = 0; i < count; i++) {
            // Squares of i, because Chance rises by a constant step, apart from wrapping, when its
            // first argument counts up by one; plain numbers would line the sparks up in a
            // pattern.
            const Pen spark = At(Chance(i * i, 7), Chance(i * i + 3 * i, 8), 0.004f + 0.012f * Chance(i, 9));
            spark.Light({}, 1.6f, color.WithAlpha(0.6f));
            spark.In(Mix(color, {}, 0.5f).WithAlpha(0.85f)).Limb({}, {0.3f, 0.45f}, 0.18f, 0.05f);
        }
    }
};

// Paints the sky and two ridges at once and hands the stage back, ready for the figures.
Stage Hell(Brush& brush, float sunY)
{
    const Stage stage{brush, Inferno};
    stage.Sky(0.5f, sunY, 0.17f);
    stage.Ridge(0.7f, 0.4f, 7, 0.4f);
    stage.Ridge(0.8f, 0.26f, 9, 0.65f);
    return stage;
}

void Battlefield(Brush& brush)
{
    const Stage stage{brush, Dusk};
    stage.Sky(0.5f, 0.44f, 0.12f);
    stage.Ridge(0.64f, 0.26f, 2.2f, 0.3f);
    // Both sides share one recipe: way turns the offsets around, so the left army ends at 0.43 and
    // the right one at 1 - 0.43 = 0.57. The far army comes first, then the near one, then the hero
    // in front.
    for (const auto& [edge, way, cloth] : {std::tuple(0.0f, 1.0f, Red), std::tuple(1.0f, -1.0f, Blue)}) {
        stage.Army(edge, edge + way * 0.43f, 0.7f, 0.12f, 0.55f, cloth);
        stage.Army(edge, edge + way * 0.3f, 0.78f, 0.24f, 0.82f, cloth);
        Hero(stage.At(edge + way * 0.37f, 0.8f, 0.36f, way), cloth);
    }
    stage.Ridge(0.8f, 0.03f, 4, 1);
    stage.Sparks(50, Fire);
}

void HellArena(Brush& brush)
{
    const Stage stage = Hell(brush, 0.44f);
    Gate(stage.At(0.5f, 0.76f, 0.62f, 1, 0.88f));
    Hero(stage.At(0.23f, 0.8f, 0.36f, 1), Red);
    Hero(stage.At(0.77f, 0.8f, 0.36f, -1), Blue);
    stage.Ridge(0.81f, 0.06f, 6, 1);
    stage.Sparks(130, Fire);
}

// Size picks the cast: 1 is a single larger hero, 3 adds two companions behind him, and anything
// above 3 puts two rows of an army there instead.
void HellParty(Brush& brush, int size)
{
    const Stage stage = Hell(brush, 0.38f);
    if (size > 3)
        for (const auto& [y, height, nearness] : {std::tuple(0.72f, 0.15f, 0.6f), std::tuple(0.8f, 0.25f, 0.85f)})
            stage.Army(0.15f, 0.9f, y, height, nearness, Fire);
    if (size == 3)
        for (const float x : {0.34f, 0.64f})
            Hero(stage.At(x, 0.8f, 0.33f, 1, 0.9f), Shade(Fire, 0.7f));
    Hero(stage.At(0.5f, 0.82f, size == 1 ? 0.52f : 0.45f), Shade(Red, 0.28f));
    stage.Ridge(0.83f, 0.05f, 6, 1);
    stage.Sparks(90, Fire);
}

void GuildStage(Brush& brush)
{
    const Stage stage{brush, JadeNight};
    stage.Sky(0.5f, 0.36f, 0.2f);
    stage.Ridge(0.66f, 0.36f, 3, 0.4f);
    Tower(stage.At(0.5f, 0.7f, 0.56f, 1, 0.8f), 3, Fire);
    stage.Army(0.05f, 0.38f, 0.79f, 0.22f, 1, Green);
    stage.Army(0.95f, 0.62f, 0.79f, 0.22f, 1, Green);
    // Drawn after the armies on purpose: their feet are at 0.79, and this ground hides their legs
    // from about 0.74 downwards.
    stage.Ridge(0.74f, 0.02f, 3, 0.9f);
    stage.Ridge(0.8f, 0.02f, 3, 1);
    for (int i = 0; i < 22; i++) {
        const Pen lantern = stage.At(Chance(i * i, 21), 0.05f + 0.4f * Chance(i * i + i, 5), 0.008f + 0.012f * Chance(i, 2));
        lantern.Light({}, 4, Fire.WithAlpha(0.6f));
        lantern.In(Fire).Limb({0, -0.3f}, {0, 0.4f}, 0.55f, 0.8f);
    }
}

void Siege(Brush& brush)
{
    const Stage stage{brush, Smoke};
    stage.Sky(0.66f, 0.48f, 0);
    stage.Ridge(0.66f, 0.26f, 2.5f, 0.4f);
    const Pen wall = stage.At(0.4f, 0.8f, 0.22f, 1, 0.86f);
    // The wall is 6 units of 0.22 heights long, 1.32 in all. Starting at 0.4 of the width, it runs
    // off the right edge as long as the picture is no wider than 2.2 times its height.
    wall.Patch({{-0.1f, 0}, {0.05f, 1}, {6, 1}, {6, 0}});
    // The battlements begin at 0.9, inside the wall, so no seam shows between them and its top.
    for (float x = 0.05f; x < 6; x += 0.2f)
        wall.Patch({{x, 0.9f}, {x, 1.1f}, {x + 0.12f, 1.1f}, {x + 0.12f, 0.9f}});
    wall.Light({2.1f, 0.3f}, 1, Fire.WithAlpha(0.6f));
    wall.In(Fire).Limb({2.1f, 0}, {2.1f, 0.48f}, 0.2f, 0.2f);
    // The towers stand at 0.58, exactly the top of the wall: 0.8 - 0.22.
    for (const auto& [x, size, floors] : {std::tuple(0.46f, 0.3f, 2), std::tuple(0.66f, 0.44f, 3), std::tuple(0.88f, 0.3f, 2)})
        Tower(stage.At(x, 0.58f, size, 1, 0.86f), floors, Fire);
    for (int i = 0; i < 12; i++) {
        const Pen arrow = stage.At(0.14f + 0.4f * Chance(i * i, 3), 0.14f + 0.26f * Chance(i * i + i, 6), 0.08f);
        arrow.Light({}, 0.3f, Fire);
        // The tail trails to the left, and its slope depends on the place: at 0.14 of the width it
        // hangs 0.62 below the head, at 0.54 it is 0.18 above. The arrows thus seem to climb up to
        // 0.45 and fall after it.
        arrow.In(Fire.WithAlpha(0.8f)).Limb({}, {-1, (arrow.Foot.X / brush.Width - 0.45f) * 2}, 0.035f, 0.002f);
    }
    stage.Army(0, 0.42f, 0.8f, 0.2f, 1, Red);
    stage.Ridge(0.8f, 0.03f, 4, 1);
    stage.Sparks(40, Fire);
}

void BossHunt(Brush& brush)
{
    const Stage stage{brush, Witching};
    stage.Sky(0.56f, 0.36f, 0.23f);
    stage.Ridge(0.7f, 0.34f, 3.5f, 0.45f);
    // Way -1 turns the dragon towards the hero. Its feet lie below the ground that is drawn next,
    // so the coils seem to rise from behind it.
    Dragon(stage.At(0.66f, 0.88f, 0.68f, -1), Rgb(0x4A2380), Rgb(0xFF6A4A));
    Hero(stage.At(0.25f, 0.78f, 0.3f), Red);
    stage.Ridge(0.8f, 0.06f, 4, 1);
    stage.Sparks(40, Rgb(0xD0A8FF));
}

void Arena(Brush& brush)
{
    const Stage stage{brush, Golden};
    stage.Sky(0.5f, 0.42f, 0.16f);
    stage.Ridge(0.7f, 0.3f, 3, 0.35f);
    Dragon(stage.At(0.3f, 0.86f, 0.62f), Rgb(0x1F7C62), Rgb(0x9CFFD8));
    Tiger(stage.At(0.75f, 0.8f, 0.6f, -1), Rgb(0xD87A20), Rgb(0xFFE39F));
    stage.Ridge(0.81f, 0.04f, 4, 1);
    stage.Sparks(40, Rgb(0xFFE39F));
}

/// Its middle stays calm: the outcome is written there.
void Band(Brush& brush, const Mood& air, const Color& left, const Color& right, int sparks)
{
    const Stage stage{brush, air};
    stage.Sky(0.5f, 0.55f, 0);
    stage.Ridge(0.8f, 0.34f, 2, 0.45f);
    // The armies reach 0.33 inwards from either edge, which leaves the middle third free.
    for (const auto& [edge, way, cloth] : {std::tuple(0.0f, 1.0f, left), std::tuple(1.0f, -1.0f, right)}) {
        stage.Army(edge, edge + way * 0.33f, 0.8f, 0.14f, 0.65f, cloth);
        stage.Army(edge, edge + way * 0.24f, 0.88f, 0.28f, 1, cloth);
    }
    stage.Ridge(0.82f, 0.04f, 3, 1);
    stage.Sparks(sparks, air.Sun);
}

void LanternNight(Brush& brush)    // behind the login calendar, whose days cover the upper half
{
    const Stage stage{brush, {Rgb(0x141A3C), Rgb(0xF08A48), Rgb(0xFFF0C8), Rgb(0x120A10)}};
    stage.Sky(0.5f, 0.74f, 0.1f);
    stage.Ridge(0.84f, 0.16f, 2.2f, 0.3f);
    stage.Ridge(0.9f, 0.12f, 3, 0.6f);
    for (const auto& [x, size, floors] :
         {std::tuple(0.08f, 0.24f, 5), std::tuple(0.2f, 0.17f, 2), std::tuple(0.79f, 0.15f, 3), std::tuple(0.91f, 0.26f, 4)})
        Tower(stage.At(x, 0.93f, size, 1, 0.92f), floors, Fire);
    stage.Ridge(0.93f, 0.03f, 4, 1);
    for (int i = 0; i < 70; i++) {
        // The third power makes large lanterns rare: a chance of 0.5 gives a size of only 0.013,
        // while 1 gives 0.036.
        const Pen lantern =
            stage.At(Chance(i * i, 2), 0.06f + 0.76f * Chance(i * i + i, 5), 0.01f + 0.026f * std::pow(Chance(i, 3), 3.0f));
        lantern.Light({0, 0.4f}, 2.4f, Fire.WithAlpha(0.55f));
        lantern.In(Rgb(0xFFA248)).Patch({{-0.3f, 0}, {-0.45f, 0.85f}, {-0.25f, 1.1f}, {0.25f, 1.1f}, {0.45f, 0.85f}, {0.3f, 0}});
        // The bright core comes last, over the wide glow and the paper, so the lantern seems lit
        // from within.
        lantern.Light({0, 0.2f}, 0.7f, Rgb(0xFFFBE0));
    }
}

const Look battle("battle", [](Brush& brush, std::string_view which) {
    // Built at the first call and kept. The keys point to literals, which last as long as the
    // program. A name that is not listed makes at() throw std::out_of_range.
    static const std::map<std::string_view, void (*)(Brush&)> scenes = {
        {"field", Battlefield},
        {"hell", HellArena},
        {"guild", GuildStage},
        {"siege", Siege},
        {"boss", BossHunt},
        {"arena", Arena},
        {"alone", [](Brush& on) { HellParty(on, 1); }},
        {"team", [](Brush& on) { HellParty(on, 3); }},
        {"host", [](Brush& on) { HellParty(on, 20); }},
        {"lanterns", LanternNight},
        {"last", [](Brush& on) { Band(on, Inferno, Red, Blue, 140); }},
        {"won", [](Brush& on) { Band(on, Triumph, Gold, Gold, 160); }},
        {"lost", [](Brush& on) { Band(on, Ashes, Rgb(0x50505A), Rgb(0x50505A), 90); }},
        {"drawn", [](Brush& on) { Band(on, Haze, Red, Blue, 30); }}};
    scenes.at(which)(brush);
});

/// "medallion 7e1a14": enamel of that colour in a golden ring. "dragon", "tiger", "gate" or "tower" may stand on it.
const Look medallion("medallion", [](Brush& brush, std::string_view detail) {
    // The colour is taken off the front of detail; the comparisons at the end rely on only the
    // figure's name being left.
    const Color enamel = Rgb(uint32_t(Zelk::Base::ParseHex(FirstWord(detail)).value()));
    const Vec2 middle = brush.Middle();
    // All measures come from the width, so the picture should be square. Ring widths are multiples
    // of a 48th of the radius and grow with the medallion.
    const float radius = middle.X - 1, unit = radius / 48;
    brush.Fill(Disc(middle, radius), Black);
    // Each smaller disc covers the middle of the one before, and what stays visible is the rings:
    // one unit of black, four of gold, one of black, then the enamel.
    brush.Fill(Disc(middle, radius - unit), GoldDown(0, brush.Height));
    brush.Fill(Disc(middle, radius - 5 * unit), Black);
    // The brightest point lies 0.35 of the radius above the middle, as if lit from above; from
    // there the enamel darkens towards the rim.
    brush.Fill(Disc(middle, radius - 6 * unit), [&](const Vec2& p) {
        return Mix(Shade(enamel, 1.25f), Shade(enamel, 0.3f),
                   Smooth(0, radius * 1.3f, (p - middle + Vec2{0, radius * 0.35f}).Length()));
    });
    brush.Fill(Rim(Disc(middle, radius - 9 * unit), 0.8f * unit), Gold.WithAlpha(0.45f));
    const auto pen = [&](float x, float y, float size) {
        return Pen{brush, Vec2{x, y} * brush.Width, size * brush.Width, 1, GoldDown(0, brush.Height * 1.2f)};
    };
    // With no word left, or another one, the medallion stays plain enamel.
    if (detail == "dragon")
        Dragon(pen(0.54f, 0.8f, 0.55f), GoldLow, Black);
    else if (detail == "tiger")
        Tiger(pen(0.52f, 0.72f, 0.54f), Black, Black);
    else if (detail == "gate")
        Gate(pen(0.5f, 0.66f, 0.42f));
    else if (detail == "tower")
        Tower(pen(0.5f, 0.75f, 0.6f), 3, Black);
});

}

}
