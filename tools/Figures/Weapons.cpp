/*
 * Models weapons and tools in the space of the hand that holds them: the grip lies around the
 * origin, the length runs along z and blades are broad along y. Most are put together from Rod,
 * which turns a profile into a round shaft, and Blade, which sweeps a flat diamond along z; Tassel
 * adds a hanging strand. Colours are set before the parts they belong to. Measures are metres, so
 * whoever wants another size places the Shape differently.
 */
#include "Weapons.h"

#include <cmath>
#include <numbers>

namespace Figures {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

/// A tube along z through (z, radius).
void Rod(Shape& into, std::vector<Vec2> profile, int sides, const Vec3& middle = {})
{
    // The profile becomes rings stacked along y, which the sheet below lays down along z. Points
    // must go from low to high z, or the surface turns inside out.
    std::vector<Ring> rings;
    for (const Vec2& at : profile)
        rings.push_back({{0, at.X, 0}, at.Y, at.Y});
    const Surface tube = Tube(rings);
    into.Sheet(
        [=](float u, float v) {
            const Vec3 at = tube(u, v);
            // Swapping y and z alone would mirror the tube and show its inside; the minus on x
            // makes it a plain turn.
            return middle + Vec3{-at.X, at.Z, at.Y};
        },
        sides, int(profile.size()) * 2);
}

/// A blade in the plane of y and z: from its middle line and half width at each place.
void Blade(Shape& into, const Color& metal, float from, float to, float thick, const std::function<Vec2(float t)>& shape)
{
    // With four columns the corners lie at u 0, 0.25, 0.5 and 0.75. Only the one at 0, the edge
    // towards +y, is outside the dark range and shines.
    into.Paint = [=](float u, float v) { return Lit(metal, (std::abs(u - 0.5f) < 0.3f ? 0.8f : 1.12f) * (0.9f + 0.15f * v)); };
    into.Sheet(
        [=](float u, float v) {    // around: edge, side, back, side
            const Vec2 at = shape(v);
            const float a = u * Turn;
            // Half the width along y, `thick` along x, thinning to 0.3 of it at the tip. The
            // factor -1 on x sets the direction around so that the outside is seen.
            return Vec3{std::sin(a) * thick * (1 - v * 0.7f), at.X + std::cos(a) * at.Y, from + (to - from) * v} * Vec3{-1, 1, 1};
        },
        4, 9);
}

void Tassel(Shape& into, const Vec3& at, const Color& color)
{
    into.Ink(Lit(color, 0.75f), color);
    // Falls along -y, across the weapon and not along it, by 0.16.
    into.Lock(std::vector<Vec3>{at, at + Vec3{0, -0.08f, -0.015f}, at + Vec3{0, -0.16f, -0.02f}}, 0.016f, 0.016f, {0, 0, 1}, 4,
              0.5f);
    into.Ball(at, {0.014f, 0.014f, 0.014f}, 5, 3);
}

}

void Saber(Shape& into, const Color& metal, const Color& grip, const Color& tassel)
{
    into.Ink(Lit(grip, 0.8f), grip);
    Rod(into, {{-0.12f, 0.013f}, {0, 0.0165f}, {0.09f, 0.014f}}, 6);
    into.Ink(tassel, Lit(tassel, 1.2f));
    Rod(into, {{-0.15f, 0.004f}, {-0.14f, 0.022f}, {-0.12f, 0.02f}, {-0.11f, 0.01f}}, 6);
    // Two discs back to back make the guard, as each is seen from one side only. Grip and blade
    // meet here at z 0.1.
    into.Disc({0, 0, 0.1f}, {0, 0, 1}, 0.046f, 8, 0.012f);
    into.Disc({0, 0, 0.1f}, {0, 0, -1}, 0.046f, 8, 0.008f);
    Blade(into, metal, 0.1f, 0.84f, 0.007f, [](float t) {    // broad towards the end, bent upwards
        // The width grows to 0.0364 at t 0.78 and then follows a quarter of an ellipse down to 0
        // at the tip; 0.0484 is 0.22 squared, the length of that last part. The max keeps a
        // rounding error at t 1 from giving the root of a negative number.
        const float wide =
            t < 0.78f ? 0.02f + 0.021f * t : (0.0364f) * std::sqrt(std::max(0.0f, 1 - (t - 0.78f) * (t - 0.78f) / 0.0484f));
        return Vec2{0.1f * t * t - 0.012f, wide};
    });
    Tassel(into, {0, -0.012f, -0.15f}, tassel);
}

void Sword(Shape& into, const Color& metal, const Color& grip, const Color& tassel)
{
    into.Ink(Lit(grip, 0.8f), grip);
    Rod(into, {{-0.11f, 0.013f}, {0, 0.015f}, {0.085f, 0.013f}}, 6);
    into.Ink(tassel, Lit(tassel, 1.2f));
    Rod(into, {{-0.14f, 0.004f}, {-0.125f, 0.02f}, {-0.105f, 0.01f}}, 6);
    into.Box({0, 0, 0.095f}, {0.022f, 0.11f, 0.024f});
    Blade(into, metal, 0.1f, 0.86f, 0.006f,
          [](float t) { return Vec2{0, t < 0.9f ? 0.022f - 0.006f * t : 0.0166f * (1 - t) * 10}; });
    Tassel(into, {0, -0.012f, -0.14f}, tassel);
}

void Spear(Shape& into, const Color& shaft, const Color& metal, const Color& tassel)
{
    into.Ink(Lit(shaft, 0.85f), shaft);
    Rod(into, {{-0.92f, 0.014f}, {0, 0.0145f}, {0.85f, 0.012f}}, 6);
    Blade(into, metal, 0.86f, 1.14f, 0.01f,
          [](float t) { return Vec2{0, 0.038f * std::sin(std::min(1.0f, t * 1.4f + 0.3f) * Turn / 2 * 0.62f) * (1 - t * t)}; });
    into.Ink(Lit(tassel, 0.7f), Lit(tassel, 1.1f));
    Rod(into, {{0.72f, 0.045f}, {0.78f, 0.036f}, {0.86f, 0.014f}}, 7);
}

void Staff(Shape& into, const Color& shaft, const Color& metal, const Color& jewel)
{
    into.Ink(Lit(shaft, 0.85f), shaft);
    Rod(into, {{-0.92f, 0.013f}, {0, 0.0145f}, {0.62f, 0.013f}}, 6);
    into.Ink(Lit(metal, 0.85f), Lit(metal, 1.15f));
    Rod(into, {{0.58f, 0.016f}, {0.62f, 0.026f}, {0.66f, 0.015f}}, 6);
    into.Sheet(
        [](float u, float v) {    // a crescent that holds a jewel
            // An arc of 4.9 radians, about 281 degrees, with its middle (v 0.5) pointing down at
            // the shaft and the gap at the top. It is 0.015 thick in the middle and under 0.004 at
            // the horns.
            const float a = (v - 0.5f) * 4.9f - Turn / 4, thick = 0.013f * std::cos((v - 0.5f) * 2.9f) + 0.002f;
            const Vec3 out{0, std::cos(a), std::sin(a)};
            return Vec3{0, 0, 0.775f} + out * (0.1f + std::cos(u * Turn) * thick) + Vec3{std::sin(u * Turn) * thick, 0, 0};
        },
        5, 14);
    into.Ink(Lit(jewel, 0.85f), Lit(jewel, 1.25f));
    into.Ball({0, 0, 0.78f}, {0.05f, 0.05f, 0.05f}, 8, 6);
}

void Fan(Shape& into, const Color& cloth, const Color& edge, const Color& ribs)
{
    constexpr int Folds = 12;
    into.Paint = [=](float u, float v) {
        // Adding 0.5 before the cut rounds to the nearest fold, so that a u of k / 12 can't slip
        // to the fold before by a rounding error.
        return v > 0.9f ? edge : v < 0.32f ? ribs : Lit(cloth, int(u * Folds + 0.5f) % 2 ? 1.08f : 0.86f);
    };
    // Rows stand close on both sides of 0.32 and 0.9, where the paint changes, so the colours
    // change within a narrow strip and don't smear across the cloth.
    const float rows[] = {0, 0.3f, 0.34f, 0.88f, 0.92f, 1};
    into.Sheet(
        [](float u, float v) {
            const float a = (u - 0.5f) * 2.5f, far = 0.01f + 0.3f * v, fold = int(u * Folds + 0.5f) % 2 ? 0.008f : -0.008f;
            // Neighbouring columns lie 0.008 to either side, which makes the pleats; times v, they
            // close up towards the pivot.
            return Vec3{fold * v, std::sin(a) * far, std::cos(a) * far - 0.01f};
        },
        Folds, rows);
    into.Ink(ribs);
    into.Ball({0, 0, 0}, {0.014f, 0.014f, 0.014f}, 5, 3);
}

void Torch(Shape& into, const Color& shaft, const Color& metal, const Color& flame)
{
    into.Ink(Lit(shaft, 0.85f), shaft);
    Rod(into, {{-0.5f, 0.008f}, {-0.46f, 0.013f}, {0.42f, 0.015f}}, 6);
    into.Ink(Lit(metal, 0.85f), Lit(metal, 1.2f));
    Rod(into, {{0.38f, 0.016f}, {0.42f, 0.03f}, {0.46f, 0.058f}, {0.49f, 0.06f}, {0.5f, 0.03f}}, 8);
    into.Paint = [=](float, float v) { return Mixed(Lit(flame, 0.8f), Color::Of(255, 226, 130), v); };
    for (int i = 0; i < 5; i++) {    // it burns
        // The first flame stands in the middle and is the tallest, 0.32; the others stand 0.034
        // off and reach 0.23 or 0.2 in turn.
        const float a = float(i) * Turn / 5, far = i ? 0.034f : 0.0f, high = i ? 0.2f + 0.03f * float(i % 2) : 0.32f;
        const Vec3 out{std::cos(a) * far, std::sin(a) * far, 0};
        into.Lock(std::vector<Vec3>{out + Vec3{0, 0, 0.47f}, out * 1.5f + Vec3{0, 0, 0.48f + high * 0.3f},
                                    out * 1.6f + Vec3{0, -0.01f, 0.48f + high * 0.62f},
                                    out * 0.2f + Vec3{0.01f, 0.012f, 0.48f + high}},
                  0.036f, 0.03f, {1, 0.2f, 0}, 5);
    }
}

void Knuckles(Shape& into, const Color& metal, const Color& cloth)
{
    into.Ink(Lit(cloth, 0.85f), cloth);
    // The grip fills the fist; the four studs sit near its surface at y -0.046 and stick out to
    // -0.06.
    into.Ball({0, 0, 0}, {0.031f, 0.05f, 0.05f}, 8, 5);
    into.Ink(Lit(metal, 0.85f), Lit(metal, 1.2f));
    for (int i = 0; i < 4; i++)
        into.Ball({0.012f, -0.046f, -0.03f + 0.02f * float(i)}, {0.016f, 0.014f, 0.011f}, 5, 3);
}

void Axe(Shape& into, const Color& shaft, const Color& metal)
{
    into.Ink(Lit(shaft, 0.8f), shaft);
    Rod(into, {{-0.2f, 0.014f}, {0.1f, 0.016f}, {0.56f, 0.014f}}, 6);
    into.Paint = [=](float, float v) { return Lit(metal, 0.75f + 0.5f * v); };
    into.Sheet(
        [](float u, float v) {
            // v runs from the shaft to the cutting edge. Half the height grows from 0.03 to 0.1,
            // mostly near the end because v is squared, while the thickness falls to 0; the sine
            // draws the corners back by 0.02, so the edge is curved.
            const float a = u * Turn, wide = 0.03f + 0.07f * v * v;
            return Vec3{std::cos(a) * 0.016f * (1 - v), 0.008f + 0.15f * v - 0.02f * std::abs(std::sin(a)) * v,
                        0.48f + std::sin(a) * wide};
        },
        6, 4);
}

void Hammer(Shape& into, const Color& shaft, const Color& metal)
{
    into.Ink(Lit(shaft, 0.8f), shaft);
    Rod(into, {{-0.14f, 0.014f}, {0.1f, 0.016f}, {0.36f, 0.015f}}, 6);
    into.Ink(Lit(metal, 0.7f), Lit(metal, 1.2f));
    // The head lies across the shaft, along y, and the shaft ends in its middle.
    into.Box({0, 0, 0.36f}, {0.075f, 0.17f, 0.08f});
}

}
