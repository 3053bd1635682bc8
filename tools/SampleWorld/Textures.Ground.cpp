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

/// Snow with soft drifts; here and there a blade looks out.
Paint Snow()
{
    Paint paint(Side, Side);
    paint.Each([](float x, float y, const Color&) {
        const float drift = Clouds(x * 4, y * 4, 4, 4, 61), fine = Clouds(x * 40, y * 40, 40, 2, 67);
        return Shade(Between(Color::Of(178, 192, 214), Color::Of(222, 228, 236), drift * 1.7f - 0.35f), 0.965f + 0.05f * fine);
    });
    Chance chance(67);
    for (int i = 0; i < 130; i++) {
        const Vec2 at{chance(), chance()};
        const float angle = chance() * Turn, reach = chance(0.008f, 0.02f);
        paint.Stroke(at, {at.X + std::cos(angle) * reach, at.Y + std::sin(angle) * reach}, 0.0024f, Color::Of(150, 156, 128, 150),
                     0.001f);
    }
    return paint;
}

/// Sand in ripples, with shells.
Paint Sand()
{
    Paint paint(Side, Side);
    paint.Each([](float x, float y, const Color&) {
        const float bend = Clouds(x * 4, y * 4, 4, 3, 71) * 5, ripple = 0.5f + 0.5f * std::sin((y * 14 + bend) * Turn);
        const float fine = Clouds(x * 50, y * 50, 50, 2, 73);
        return Shade(
            Between(Color::Of(206, 180, 132), Color::Of(232, 210, 164), ripple * 0.7f + Clouds(x * 5, y * 5, 5, 3, 79) * 0.4f),
            0.92f + 0.12f * fine);
    });
    Chance chance(73);
    for (int i = 0; i < 36; i++) {
        const Vec2 at{chance(), chance()};
        const float size = chance(0.004f, 0.008f);
        paint.Spot({at.X + size * 0.4f, at.Y - size * 0.4f}, {size, size * 0.8f}, 0, Color::Of(150, 122, 84, 150));
        paint.Spot(at, {size, size * 0.75f}, chance() * Turn, Shade(Color::Of(244, 226, 204), chance(0.9f, 1.04f)));
    }
    return paint;
}

/// The colours; what is lighter lies higher, which gives the normals and the mask (metallic, occlusion, height, smoothness).
void Save(const Folder& out, const std::string& name, const Paint& paint, float steepness, float smoothness)
{
    using Zelk::Base::Files::Write;
    Paint heights(Side / 2, Side / 2), mask(Side / 2, Side / 2);
    for (int y = 0; y < Side / 2; y++)
        for (int x = 0; x < Side / 2; x++) {
            Paint& wide = const_cast<Paint&>(paint);
            float light = 0;
            for (const auto& [dx, dy] : {std::pair(0, 0), {1, 0}, {0, 1}, {1, 1}}) {
                const Color& c = wide.At(x * 2 + dx, y * 2 + dy);
                light += (c.R * 0.3f + c.G * 0.59f + c.B * 0.11f) / 4;
            }
            heights.At(x, y) = {light, 0, 0, 1};
            mask.At(x, y) = {0, std::clamp(light * 1.5f + 0.2f, 0.0f, 1.0f), light, smoothness * light};
        }
    Write(out / (name + ".jpg"), paint.Picture().Jpeg(86));
    Write(out / (name + "_normal.jpg"), heights.Normals(steepness).Jpeg(90));
    Write(out / (name + "_maske.png"), mask.Picture().Png());
}

/// A mosaic of flowers to lay on squares; its rim is worn.
Paint Mosaic()
{
    constexpr int Wide = 1024;
    Paint paint(Wide, Wide, Color::Of(176, 164, 140));
    const Color stones[] = {Color::Of(196, 186, 166), Color::Of(164, 72, 54), Color::Of(62, 106, 116), Color::Of(214, 176, 96),
                            Color::Of(120, 112, 100)};
    paint.Each([&](float x, float y, const Color&) {
        const float u = x * 2 - 1, v = y * 2 - 1, away = std::sqrt(u * u + v * v), angle = std::atan2(v, u);
        const float petals = 0.5f + 0.5f * std::cos(angle * 8), inner = 0.5f + 0.5f * std::cos(angle * 8 + Turn / 2);
        int stone = 0;
        if (away < 0.08f || std::abs(away - 0.8f) < 0.02f || std::abs(away - 0.47f) < 0.014f)
            stone = 3;
        else if (away < 0.18f + 0.24f * petals)
            stone = 1;
        else if (away < 0.45f)
            stone = 2;
        else if (away > 0.5f && away < 0.52f + 0.24f * inner)
            stone = 2;
        else if (away > 0.84f)
            stone = std::fmod((angle / Turn + 1) * 32, 1.0f) < 0.5f ? 1 : 4;
        const float grout = std::min(std::abs(std::fmod(x * 48, 1.0f) - 0.5f), std::abs(std::fmod(y * 48, 1.0f) - 0.5f));
        const float worn = Clouds(x * 40, y * 40, 40, 3, 83);
        Color color = Shade(stones[stone], (0.82f + 0.3f * worn) * (grout > 0.46f ? 0.78f : 1));
        color.A = Smooth(1.0f, 0.985f, std::max(std::abs(u), std::abs(v)) + 0.03f * Clouds(x * 14, y * 14, 14, 3, 89));
        return color;
    });
    return paint;
}

/// Leaves and petals that the wind has swept together.
Paint FallenLeaves()
{
    Paint paint(256, 256, {0.55f, 0.42f, 0.26f, 0});
    Chance chance(91);
    const Color leaves[] = {Color::Of(196, 128, 62), Color::Of(168, 92, 50), Color::Of(206, 168, 84), Color::Of(228, 160, 172)};
    for (int i = 0; i < 190; i++) {
        const float angle = chance() * Turn, away = std::pow(chance(), 0.8f) * 0.44f, turn = chance() * Turn,
                    size = chance(0.02f, 0.036f);
        const Vec2 at{0.5f + std::cos(angle) * away, 0.5f + std::sin(angle) * away};
        paint.Spot({at.X + 0.006f, at.Y - 0.008f}, {size, size * 0.5f}, turn, Color::Of(40, 36, 24, 90));
        const Color color = Shade(leaves[chance.Of(4)], chance(0.8f, 1.1f));
        paint.Spot(at, {size, size * 0.5f}, turn, [&](float, float v) { return Shade(color, std::abs(v) < 0.12f ? 0.8f : 1); });
    }
    return paint;
}

Paint Puddle()
{
    Paint paint(256, 256);
    paint.Each([](float x, float y, const Color&) {
        const float rim = Vec2{x * 2 - 1, y * 2 - 1}.Length() + (Clouds(x * 4, y * 4, 64, 3, 97) - 0.5f) * 0.7f;
        const Color color = Between(Color::Of(104, 118, 128), Color::Of(120, 98, 72), Smooth(0.35f, 0.7f, rim));
        return Color{color.R, color.G, color.B, Smooth(0.8f, 0.5f, rim) * 0.9f};
    });
    return paint;
}

}

void PaintGrounds(const Folder& out)
{
    Save(out, "cimen_Cao01", Grass(), 2.2f, 0.1f);
    Save(out, "toprak_yol", Earth(), 3.5f, 0.1f);
    Save(out, "tas_doseme", Flagstones(), 4.0f, 0.45f);
    Save(out, "kaya", Rock(), 4.0f, 0.2f);
    Save(out, "kar", Snow(), 3.0f, 0.5f);
    Save(out, "kum_Cao03", Sand(), 3.0f, 0.1f);
    const std::pair<const char*, Paint> pieces[] = {
        {"diHua", Mosaic()}, {"yaprak_yigini", FallenLeaves()}, {"birikinti", Puddle()}};
    for (const auto& [name, paint] : pieces)
        Zelk::Base::Files::Write(out / (std::string(name) + ".png"), paint.Picture().Png());
}

}
