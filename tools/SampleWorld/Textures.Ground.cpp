#include "Textures.h"

#include "Base/Files.h"
#include "Paint.h"

#include <cmath>
#include <numbers>

namespace SampleWorld {

namespace {

constexpr int Side = 512;
constexpr float Turn = 2 * std::numbers::pi_v<float>;

Color Between(const Color& a, const Color& b, float t) { return Lerp(a, b, std::clamp(t, 0.0f, 1.0f)); }

/// A meadow from above: many blades over darker gaps, some clover, few flowers.
Paint Grass()
{
    Paint paint(Side, Side);
    paint.Each([](float x, float y, const Color&) {
        return Between(Color::Of(72, 106, 42), Color::Of(96, 130, 52), Clouds(x * 6, y * 6, 6, 4, 11) * 1.6f - 0.3f);
    });
    Chance chance(5);
    const auto blades = [&](int count, float light, float length) {
        for (int i = 0; i < count; i++) {
            const Vec2 at{chance(), chance()};
            const float angle = chance() * Turn, reach = length * chance(0.6f, 1.3f);
            const float dry = Noise(at.X * 5, at.Y * 5, 5, 31);
            const Color color =
                Shade(Between(Color::Of(104, 146, 54), Color::Of(150, 162, 74), dry * 1.3f - 0.35f), light * chance(0.86f, 1.1f));
            const Vec2 tip{at.X + std::cos(angle) * reach, at.Y + std::sin(angle) * reach};
            paint.Stroke(at, tip, 0.0062f, Shade(color, 0.82f), 0.002f);
            paint.Stroke({at.X + 0.001f, at.Y + 0.001f}, tip, 0.003f, color, 0.001f);
        }
    };
    blades(5200, 0.86f, 0.035f);
    blades(5200, 0.98f, 0.03f);
    for (int i = 0; i < 90; i++) {    // clover
        const Vec2 at{chance(), chance()};
        const float angle = chance() * Turn, size = chance(0.006f, 0.009f);
        for (int leaf = 0; leaf < 3; leaf++) {
            const float turn = angle + float(leaf) * Turn / 3;
            paint.Spot({at.X + std::cos(turn) * size, at.Y + std::sin(turn) * size}, {size, size * 0.8f}, turn,
                       [](float u, float v) { return Shade(Color::Of(94, 148, 66), 0.95f + 0.15f * v - 0.1f * std::abs(u)); });
        }
    }
    blades(2600, 1.1f, 0.026f);
    return paint;
}

/// Trodden earth with pebbles and a little straw.
Paint Earth()
{
    Paint paint(Side, Side);
    paint.Each([](float x, float y, const Color&) {
        const float wide = Clouds(x * 4, y * 4, 4, 5, 3), fine = Clouds(x * 32, y * 32, 32, 3, 9);
        return Shade(Between(Color::Of(142, 112, 78), Color::Of(192, 162, 118), wide * 1.5f - 0.25f), 0.88f + 0.22f * fine);
    });
    Chance chance(17);
    for (int i = 0; i < 900; i++) {    // crumbs
        const Vec2 at{chance(), chance()};
        const float size = chance(0.0015f, 0.004f);
        paint.Spot({at.X + size * 0.4f, at.Y - size * 0.5f}, {size * 1.1f, size}, 0, Color::Of(104, 80, 56, 130));
        paint.Spot(at, {size, size * 0.8f}, chance() * Turn, Shade(Color::Of(184, 154, 114), chance(0.85f, 1.1f)));
    }
    for (int i = 0; i < 75; i++) {    // pebbles
        const Vec2 at{chance(), chance()};
        const float size = chance(0.005f, 0.013f), angle = chance() * Turn;
        const Color stone = Between(Color::Of(150, 140, 126), Color::Of(186, 172, 150), chance());
        paint.Spot({at.X + size * 0.35f, at.Y - size * 0.45f}, {size * 1.1f, size * 0.85f}, angle, Color::Of(88, 68, 48, 150));
        paint.Spot(at, {size, size * 0.72f}, angle, [&](float u, float v) {
            const float lit = std::cos(angle) * v - std::sin(angle) * -u;
            return Shade(stone, 0.92f + 0.2f * lit - 0.12f * (u * u + v * v));
        });
    }
    for (int i = 0; i < 110; i++) {
        const Vec2 at{chance(), chance()};
        const float angle = chance() * Turn, reach = chance(0.01f, 0.03f);
        paint.Stroke(at, {at.X + std::cos(angle) * reach, at.Y + std::sin(angle) * reach}, 0.002f, Color::Of(206, 184, 128, 170),
                     0.001f);
    }
    return paint;
}

/// Flagstones of many shapes with grass in the gaps.
Paint Flagstones()
{
    constexpr int Rows = 7;
    struct Stone {
        Vec2 Place;
        Color Color;
        float Tilt;
    };
    std::vector<Stone> stones;
    Chance chance(23);
    for (int y = 0; y < Rows; y++)
        for (int x = 0; x < Rows; x++)
            stones.push_back({{(float(x) + chance(0.16f, 0.84f)) / Rows, (float(y) + chance(0.16f, 0.84f)) / Rows},
                              Shade(Between(Color::Of(164, 156, 142), Color::Of(188, 172, 148), chance()), chance(0.88f, 1.06f)),
                              chance() * Turn});
    Paint paint(Side, Side);
    paint.Each([&](float x, float y, const Color&) {
        x += (Noise(x * 20, y * 20, 20, 7) - 0.5f) * 0.012f, y += (Noise(x * 20, y * 20, 20, 8) - 0.5f) * 0.012f;
        float nearest = 9, second = 9;
        const Stone* stone = nullptr;
        Vec2 from;
        for (const Stone& each : stones) {
            Vec2 way{x - each.Place.X, y - each.Place.Y};
            way = {way.X - std::round(way.X), way.Y - std::round(way.Y)};
            const float away = way.Length();
            if (away < nearest)
                second = std::exchange(nearest, away), stone = &each, from = way;
            else
                second = std::min(second, away);
        }
        const float edge = (second - nearest) * Rows;
        const float grain = Clouds(x * 40, y * 40, 40, 3, 5), worn = Clouds(x * 9, y * 9, 9, 3, 13);
        const float lit = (from.X * std::cos(stone->Tilt) + from.Y * std::sin(stone->Tilt)) * Rows * 0.1f;
        const Color face = Shade(stone->Color, 0.84f + 0.2f * grain + 0.12f * worn + lit + 0.05f * Smooth(0.4f, 0.1f, edge));
        const Color gap = Between(Color::Of(92, 84, 62), Color::Of(96, 118, 56), worn * 2.4f - 0.7f);
        return Between(Shade(gap, 0.7f + 0.5f * grain), face, Smooth(0.05f, 0.16f, edge));
    });
    return paint;
}

/// Weathered rock in slanting layers, with moss where it lies flat.
Paint Rock()
{
    Paint heights(Side, Side);
    heights.Each([](float x, float y, const Color&) {
        const float bend = Clouds(x * 3, y * 3, 3, 4, 41);
        const float layers = std::abs(std::fmod(y * 5 + bend * 2.4f + 10, 1.0f) - 0.5f) * 2;
        const float cracks = std::abs(Clouds(x * 7, y * 7, 7, 4, 43) - 0.5f) * 5;
        return Color{0.45f * layers + 0.3f * std::min(cracks, 1.0f) + 0.35f * Clouds(x * 14, y * 14, 14, 4, 47), 0, 0, 1};
    });
    Paint paint(Side, Side);
    for (int y = 0; y < Side; y++)
        for (int x = 0; x < Side; x++) {
            const float height = heights.At(x, y).R, lit = (height - heights.At(x + 2, y - 3).R) * 1.6f;
            const float u = float(x) / Side, v = float(y) / Side, warm = Clouds(u * 4, v * 4, 4, 3, 53);
            Color color = Between(Color::Of(122, 116, 110), Color::Of(166, 150, 130), warm * 1.6f - 0.3f);
            color = Between(color, Color::Of(104, 116, 70), Smooth(0.58f, 0.75f, Clouds(u * 6, v * 6, 6, 4, 59)) * 0.6f);
            paint.At(x, y) = Shade(color, std::clamp(0.72f + 0.32f * height + lit, 0.45f, 1.25f));
        }
    return paint;
}

void Save(const Folder& file, const Paint& paint) { Zelk::Base::Files::Write(file, paint.Picture().Jpeg(86)); }

}

void PaintGrounds(const Folder& out)
{
    Save(out / "cimen_Cao01.jpg", Grass());
    Save(out / "toprak_yol.jpg", Earth());
    Save(out / "tas_doseme.jpg", Flagstones());
    Save(out / "kaya.jpg", Rock());
}

}
