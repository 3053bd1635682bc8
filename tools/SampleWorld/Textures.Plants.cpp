/*
 * Paints the sheet of leaves, blossoms, bark and lotus for the plants, and a strip of four meadow
 * tufts. Each painter returns a Paint of its own, sized in cells of the atlas or 256 pixels square
 * for a tuft, and PaintPlants lays these pieces into the two pictures before it writes them. Spots
 * and strokes cover what was painted earlier, so the painters start with what is dark or lies
 * behind and end with what is light or in front. High y is up.
 */
#include "Textures.h"
#include "Atlas.h"
#include "Paint.h"

#include "Base/Files.h"

#include <cmath>
#include <numbers>

namespace SampleWorld {

namespace {

using Zelk::Engine::Rect;

constexpr int Side = 512, Cell = Side / int(Atlas::Cells);
constexpr float Turn = 2 * std::numbers::pi_v<float>;

// Backgrounds keep the colour of the leaves with alpha 0, so smoothing across a leaf's rim mixes
// in more of that colour and not black.
Color Clear(const Color& color) { return {color.R, color.G, color.B, 0}; }

void Leaf(Paint& paint, Vec2 at, float angle, float size, const Color& color)
{
    paint.Spot(at, {size, size * 0.42f}, angle, [&](float u, float v) {
        // The strip around v = 0 is lighter and forms the midrib; the last factor darkens the leaf
        // a little towards its tip.
        return Shade(color, (std::abs(v) < 0.12f ? 1.12f : 1.0f) * (0.92f + 0.1f * v) * (1 - 0.08f * u));
    });
}

/// How far a cluster reaches in a direction: it grows in sprays, with bays between them.
float Sprays(float angle) { return 0.76f + 0.16f * std::sin(angle * 7) + 0.08f * std::sin(angle * 3 + 1); }

/// Leaves over leaves, the lighter the later; ragged towards the rim.
Paint Cluster(int count, float size, const Color& dark, const Color& light, uint32_t seed)
{
    Paint paint(8 * Cell, 8 * Cell, Clear(Lerp(dark, light, 0.4f)));
    Chance chance(seed);
    for (int i = 0; i < count; i++) {
        // The root spreads the leaves evenly over the area. With size 0.052 the furthest one ends
        // at 0.43 + 0.052 * 1.2 = 0.49, just inside the picture; larger leaves need a smaller
        // reach.
        const float depth = float(i) / float(count), angle = chance() * Turn, away = std::sqrt(chance()) * 0.43f * Sprays(angle);
        const Vec2 at{0.5f + std::cos(angle) * away, 0.5f + std::sin(angle) * away};
        // Later and higher leaves get more light: halfway through the count at a height of 0.8,
        // sun is 0.375 + 0.25 = 0.625.
        const float sun = std::clamp(depth * 0.75f + (at.Y - 0.3f) * 0.5f, 0.0f, 1.0f);
        Leaf(paint, at, angle + chance(-0.9f, 0.9f), size * chance(0.75f, 1.2f),
             Shade(Lerp(dark, light, sun), chance(0.9f, 1.08f)));
    }
    return paint;
}

Paint Blossoms()
{
    Paint paint = Cluster(60, 0.04f, Color::Of(110, 92, 70), Color::Of(136, 138, 82), 3);
    // Gives the untouched pixels a clear pink in place of the twigs' brown, since petals will form
    // most of the outline. It has to run before the petals are painted.
    paint.Each([](float, float, const Color& color) { return color.A > 0 ? color : Clear(Color::Of(232, 170, 180)); });
    Chance chance(9);
    for (int i = 0; i < 220; i++) {
        const float depth = float(i) / 220, angle = chance() * Turn, away = std::sqrt(chance()) * 0.45f * Sprays(angle),
                    size = chance(0.016f, 0.024f);
        const Vec2 at{0.5f + std::cos(angle) * away, 0.5f + std::sin(angle) * away};
        const float sun = std::clamp(depth * 0.7f + (at.Y - 0.25f) * 0.5f, 0.0f, 1.0f);
        const Color petal = Lerp(Color::Of(200, 108, 134), Color::Of(248, 208, 214), sun);
        const float turn = chance() * Turn;
        for (int leaf = 0; leaf < 5; leaf++) {
            const float a = turn + float(leaf) * Turn / 5;
            paint.Spot({at.X + std::cos(a) * size, at.Y + std::sin(a) * size}, {size * 0.85f, size * 0.66f}, a,
                       Shade(petal, chance(0.95f, 1.04f)));
        }
        paint.Spot(at, {size * 0.42f, size * 0.42f}, 0, Color::Of(216, 120, 110));
    }
    return paint;
}

/// Tufts of needles that point away from their middle.
Paint NeedleTufts()
{
    Paint paint(8 * Cell, 8 * Cell, Clear(Color::Of(60, 96, 62)));
    Chance chance(13);
    constexpr int Tufts = 74;
    for (int tuft = 0; tuft < Tufts; tuft++) {
        const float depth = float(tuft) / Tufts, angle = chance() * Turn, away = std::sqrt(chance()) * 0.37f;
        const Vec2 at{0.5f + std::cos(angle) * away, 0.5f + std::sin(angle) * away};
        const float sun = std::clamp(depth * 0.75f + (at.Y - 0.35f) * 0.5f, 0.0f, 1.0f), size = chance(0.07f, 0.11f);
        for (int needle = 0; needle < 26; needle++) {
            const float turn = chance() * Turn, reach = size * chance(0.6f, 1.0f);
            const Color color = Shade(Lerp(Color::Of(32, 62, 50), Color::Of(122, 160, 92), sun), chance(0.82f, 1.12f));
            paint.Stroke(at, {at.X + std::cos(turn) * reach, at.Y + std::sin(turn) * reach}, 0.012f, color, 0.003f);
        }
    }
    return paint;
}

Paint Strands()
{
    Paint paint(4 * Cell, 8 * Cell, Clear(Color::Of(126, 156, 74)));
    Chance chance(17);
    for (int strand = 0; strand < 17; strand++) {
        const float x = 0.08f + 0.84f * float(strand) / 16, end = chance(0.02f, 0.35f), wave = chance() * Turn;
        const float sun = chance();
        // Hangs leaf after leaf from the top edge down to the strand's own end. The sine lets the
        // strand sway, and wave starts each one at another point of it.
        for (float y = 0.99f; y > end; y -= 0.017f) {
            const float at = x + std::sin(y * 5 + wave) * 0.03f;
            const Color color =
                Lerp(Color::Of(88, 122, 56), Color::Of(176, 198, 98), std::clamp(sun * 0.7f + chance(0.0f, 0.3f), 0.0f, 1.0f));
            // A quarter turn back points straight down, and chance turns the leaf up to 0.7 to
            // either side.
            Leaf(paint, {at + chance(-0.03f, 0.03f), y}, -Turn / 4 + chance(-0.7f, 0.7f), 0.055f, color);
        }
    }
    return paint;
}

Paint BambooTuft()
{
    Paint paint(4 * Cell, 4 * Cell, Clear(Color::Of(116, 150, 70)));
    Chance chance(19);
    for (int i = 0; i < 80; i++) {
        // All these angles have a negative sine, so the leaves hang down, from about 155 to 23
        // degrees below the level.
        const float depth = float(i) / 80, angle = chance(-2.7f, -0.4f), away = chance(0.0f, 0.3f);
        const Vec2 from{0.5f + chance(-0.24f, 0.24f), 0.72f + chance(-0.2f, 0.2f)};
        Leaf(paint, {from.X + std::cos(angle) * away * 0.6f, from.Y + std::sin(angle) * away}, angle, chance(0.1f, 0.15f),
             Lerp(Color::Of(72, 112, 52), Color::Of(172, 196, 96), depth));
    }
    return paint;
}

Paint Bark()
{
    Paint paint(4 * Cell, 2 * Cell);
    paint.Each([](float x, float y, const Color&) {
        // The noise runs faster across than along, which draws the cracks out lengthwise; they are
        // darkest where it crosses 0.5.
        const float crack = std::abs(Clouds(x * 9, y * 2, 64, 4, 3) - 0.5f) * 3;
        return Shade(Color::Of(138, 108, 82), 0.5f + 0.6f * std::min(crack, 1.0f) + 0.12f * Clouds(x * 30, y * 8, 64, 2, 7));
    });
    return paint;
}

Paint LotusFlower()
{
    Paint paint(2 * Cell, 2 * Cell, Clear(Color::Of(240, 180, 196)));
    for (int ring = 0; ring < 3; ring++)
        for (int i = 0; i < 8 - ring; i++) {
            // Rings of 8, 7 and 6 petals, from the outside in, at 0.27, 0.18 and 0.09 from the
            // middle. Inner rings come later and cover the roots of the outer ones.
            const float angle = (float(i) + ring * 0.5f) * Turn / float(8 - ring), away = 0.27f - 0.09f * float(ring);
            paint.Spot({0.5f + std::cos(angle) * away, 0.5f + std::sin(angle) * away}, {0.19f, 0.1f}, angle, [&](float u, float) {
                return Lerp(Color::Of(255, 232, 230), Color::Of(226, 118, 156), 0.5f + u * 0.5f - 0.15f * float(ring));
            });
        }
    paint.Spot({0.5f, 0.5f}, {0.08f, 0.08f}, 0, Color::Of(240, 204, 92));
    return paint;
}

Paint LotusPad()
{
    Paint paint(2 * Cell, 2 * Cell, Clear(Color::Of(86, 130, 78)));
    paint.Spot({0.5f, 0.5f}, {0.47f, 0.47f}, 0, [](float u, float v) {
        const float angle = std::atan2(v, u), rays = std::abs(std::fmod(angle / Turn * 12 + 12, 1.0f) - 0.5f);
        const Color color =
            Shade(Lerp(Color::Of(72, 122, 72), Color::Of(134, 170, 92), (u * u + v * v)), 1.08f - 0.22f * Smooth(0.1f, 0, rays));
        // Cuts the notch of the pad, a wedge of about 18 degrees.
        return std::abs(angle - 0.9f) < 0.16f ? Clear(color) : color;
    });
    return paint;
}

/// What grows in meadows, seen from the side: blades, and flowers unless their colour is clear.
Paint Tuft(uint32_t seed, const Color& flower)
{
    constexpr int Blades = 90, Parts = 6;
    Paint paint(256, 256, Clear(Color::Of(108, 138, 66)));    // squeezed to half its height later
    Chance chance(seed);
    const auto stalk = [&](float root, float lean, float high, float width, const Color& color) {
        const float foot = chance(0.02f, 0.14f);
        Vec2 from{root, foot};
        for (int part = 1; part <= Parts; part++) {
            const float t = float(part) / Parts, before = float(part - 1) / Parts;
            // The lean grows with the square of t, so a stalk leaves the ground nearly upright and
            // bends towards its tip.
            const Vec2 to{root + lean * t * t, foot + (high - foot) * t};
            // Each part begins as wide as the last one ended, or the joints would show steps: part
            // 3 ends with 1 - 0.25 of the width, and part 4 starts with the same.
            paint.Stroke(from, to, width * (1 - before * before) + 0.003f, Shade(color, 0.84f + 0.26f * t),
                         width * (1 - t * t) + 0.003f);
            from = to;
        }
        return from;
    };
    for (int i = 0; i < Blades; i++) {
        const float off = chance(-0.36f, 0.36f), light = std::clamp(float(i) / Blades + chance(-0.3f, 0.3f), 0.0f, 1.0f);
        // Blades at the sides are shorter, which rounds the tuft: at 0.36 from the middle about
        // two thirds of the height remain.
        stalk(0.5f + off, off * 0.12f + chance(-0.08f, 0.08f), chance(0.4f, 0.92f) * (1 - 2.6f * off * off),
              chance(0.01f, 0.018f), Lerp(Color::Of(84, 120, 54), Color::Of(146, 170, 84), light));
    }
    for (int i = 0; i < 6 && flower.A > 0; i++) {
        const Vec2 head = stalk(chance(0.2f, 0.8f), chance(-0.06f, 0.06f), chance(0.6f, 0.86f), 0.005f, Color::Of(104, 140, 60));
        for (int petal = 0; petal < 6; petal++) {
            const float angle = float(petal) * Turn / 6;
            // Ring and petals are nearly twice as high as wide, because the later squeeze halves
            // the height and brings them close to round.
            paint.Spot(head + Vec2{std::cos(angle) * 0.018f, std::sin(angle) * 0.032f}, {0.013f, 0.024f}, 0,
                       Shade(flower, chance(0.9f, 1)));
        }
        paint.Spot(head, {0.008f, 0.015f}, 0, Color::Of(236, 176, 52));
    }
    return paint;
}

}

void PaintPlants(const Folder& out)
{
    Paint sheet(Side, Side, {0, 0, 0, 0});
    const auto put = [&](const Rect& at, const Paint& piece) {
        // Rounds each edge to the nearest border between cells, so a rectangle set slightly inside
        // its cells still gets a piece that fills them whole.
        const auto edge = [](float value) { return std::round(value * Atlas::Cells) / Atlas::Cells; };
        sheet.Lay(piece, edge(at.X), edge(at.Y), edge(at.Right()), edge(at.Top()));
    };
    put(Atlas::Foliage, Cluster(250, 0.052f, Color::Of(52, 88, 44), Color::Of(156, 190, 84), 5));
    put(Atlas::Blossom, Blossoms());
    put(Atlas::Needles, NeedleTufts());
    put(Atlas::Willow, Strands());
    put(Atlas::BambooLeaves, BambooTuft());
    put(Atlas::TreeBark, Bark());
    put(Atlas::Lotus, LotusFlower());
    put(Atlas::LotusLeaf, LotusPad());
    Zelk::Base::Files::Write(out / "bitki.png", sheet.Picture().Png());

    constexpr Color None{0, 0, 0, 0};
    const Color flowers[] = {None, Color::Of(250, 248, 236), Color::Of(252, 214, 72), Color::Of(176, 150, 232)};
    Paint tufts(1024, 128);
    // Squeezes each square tuft into a quarter of the strip, 256 by 128. The 4 and the strip's
    // width go with the number of flowers; the first has none and stays plain grass.
    for (uint32_t i = 0; i < std::size(flowers); i++)
        tufts.Lay(Tuft(29 + i, flowers[i]), float(i) / 4, 0, float(i + 1) / 4, 1);
    Zelk::Base::Files::Write(out / "cim.png", tufts.Picture().Png());
}

}
