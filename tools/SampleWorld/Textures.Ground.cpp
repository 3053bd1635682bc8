/*
 * Paints the grounds and the flat pieces that lie on them. Each of six painters returns a Stuff,
 * colours and heights of one size, from which Save derives four files: a half-size picture, the
 * full colours, normals and a mask. PaintGrounds paints and saves each ground in a task of its
 * own, waits for all of them, and then makes the grit normals and four loose pieces one after the
 * other. Noise on the grounds gets its own scale as its period, so that opposite edges meet; a
 * change to one number needs the same change to the other.
 */
#include "Textures.h"

#include "Base/Files.h"
#include "Paint.h"

#include <array>
#include <cmath>
#include <future>
#include <numbers>

namespace SampleWorld {

namespace {

constexpr int Side = 1024;    // of the ground sets; the maps themselves get half of it
// PaintGrounds spells this name once more in its table. Both must stay the same, or Save no longer
// recognises the meadow and writes it without tufts.
constexpr std::string_view Meadow = "cimen_Cao01";
constexpr float Turn = 2 * std::numbers::pi_v<float>;

// Callers rely on the clamp, since they stretch noise past both ends to get patches of plain
// colour: damp * 3 - 1 is -0.4 for a damp of 0.2, which gives a unchanged.
Color Between(const Color& a, const Color& b, float t) { return Lerp(a, b, std::clamp(t, 0.0f, 1.0f)); }

// The weights add up to 1, so white gives 1 and a grey gives its own value.
float Light(const Color& color) { return color.R * 0.3f + color.G * 0.59f + color.B * 0.11f; }
Color Level(float height) { return {height, 0, 0, 1}; }

/// A kind of ground: its colours, and in red how high it stands, from 0 to 1.
struct Stuff {
    // Earth and Rock fill or name these two by position, so their order matters. They need the
    // same size too, because painters use one pixel position for both.
    Paint Colors{Side, Side}, Heights{Side, Side};
};

/// What is lighter lies higher.
Stuff Raised(Paint colors, float middle, float contrast)
{
    Stuff stuff{colors, colors};
    // The heights start as a copy of the colours, and each pixel is replaced by its own lightness.
    // The middle lands on 0.6; for the meadow, a lightness of 0.57 gives 0.6 + 0.1 * 2.2 = 0.82.
    stuff.Heights.Each([=](float, float, const Color& color) { return Level(0.6f + (Light(color) - middle) * contrast); });
    return stuff;
}

/// A meadow from above: many blades over darker gaps, some clover, few flowers.
Stuff Grass()
{
    Paint paint(Side, Side);
    paint.Each([](float x, float y, const Color&) {
        return Between(Color::Of(72, 102, 48), Color::Of(96, 126, 60), Clouds(x * 6, y * 6, 6, 4, 11) * 0.8f + 0.1f);
    });
    Chance chance(5);
    const auto blades = [&](int count, float light, float length) {
        for (int i = 0; i < count; i++) {
            const Vec2 at{chance(), chance()};
            const float angle = chance() * Turn, reach = length * chance(0.6f, 1.3f);
            // Read at the root, so blades that stand close together share a tint, and the meadow
            // gets dry patches instead of single dry blades.
            const float dry = Noise(at.X * 5, at.Y * 5, 5, 31);
            const Color color =
                Shade(Between(Color::Of(104, 141, 66), Color::Of(146, 158, 84), dry * 0.5f + 0.05f), light * chance(0.86f, 1.1f));
            const Vec2 tip{at.X + std::cos(angle) * reach, at.Y + std::sin(angle) * reach};
            // The wide dark stroke goes first, and the narrow one covers its middle. What stays
            // visible is a dark rim that parts the blade from those below, in the heights as well,
            // since they come from lightness.
            paint.Stroke(at, tip, 0.0046f, Shade(color, 0.8f), 0.0014f);
            paint.Stroke({at.X + 0.001f, at.Y + 0.001f}, tip, 0.0024f, color, 0.0008f);
        }
    };
    // The layers go from dark and long to light and short, so the upper ones also stand higher
    // once Raised has read them. The last layer comes after the clover, which therefore sits among
    // the blades and not on top.
    blades(8000, 0.82f, 0.033f);
    blades(7000, 0.95f, 0.028f);
    for (int i = 0; i < 90; i++) {    // clover
        const Vec2 at{chance(), chance()};
        const float angle = chance() * Turn, size = chance(0.006f, 0.009f);
        for (int leaf = 0; leaf < 3; leaf++) {
            const float turn = angle + float(leaf) * Turn / 3;
            paint.Spot({at.X + std::cos(turn) * size, at.Y + std::sin(turn) * size}, {size, size * 0.8f}, turn,
                       [](float u, float v) { return Shade(Color::Of(94, 148, 66), 0.95f + 0.15f * v - 0.1f * std::abs(u)); });
        }
    }
    blades(3600, 1.06f, 0.024f);
    return Raised(paint, 0.47f, 2.2f);
}

/// The lowest quality has no grass that stands up, so its meadow shows tufts, light and dark ones.
Paint Tufted(Paint meadow)
{
    constexpr int tufts = 150, blades = 22;
    Chance chance(23);
    for (int i = 0; i < tufts; i++) {
        const Vec2 at{chance(), chance()};
        // Out of five tufts three are dark and two light: i % 5 of 0, 1 and 2 takes the first
        // range, 3 and 4 the second.
        const float size = chance(0.022f, 0.05f), light = i % 5 < 3 ? chance(0.62f, 0.8f) : chance(1.1f, 1.3f);
        const Color color = Shade(Color::Of(104, 136, 64), light);
        meadow.Spot({at.X + size * 0.2f, at.Y - size * 0.35f}, {size * 0.9f, size * 0.6f}, 0, [](float u, float v) {
            return Color::Of(52, 78, 34).WithAlpha(0.45f * Smooth(1, 0.3f, std::sqrt(u * u + v * v)));
        });
        for (int blade = 0; blade < blades; blade++) {
            // Each blade draws its angle within its own part of the turn, about 16 degrees for 22
            // blades. Free angles could leave a tuft with a bald side.
            const float angle = Turn * (float(blade) + chance()) / blades, reach = size * chance(0.6f, 1.15f);
            meadow.Stroke(at, {at.X + std::cos(angle) * reach, at.Y + std::sin(angle) * reach * 0.8f + size * 0.2f}, 0.006f,
                          Shade(color, chance(0.85f, 1.15f)), 0.0015f);
        }
    }
    return meadow;
}

/// Trodden earth with pebbles and a little straw.
Stuff Earth()
{
    Stuff stuff;
    auto& [paint, heights] = stuff;
    // The heights have to be ready before the colours, which read them below to darken the
    // hollows.
    heights.Each([](float x, float y, const Color&) {
        return Level(0.12f + 0.36f * Clouds(x * 9, y * 9, 9, 3, 19) + 0.2f * Clouds(x * 48, y * 48, 48, 3, 9));
    });
    paint.Each([&](float x, float y, const Color&) {
        const float wide = Clouds(x * 4, y * 4, 4, 5, 3), height = heights.At(int(x * Side), int(y * Side)).R;
        return Shade(Between(Color::Of(140, 110, 78), Color::Of(188, 158, 116), wide * 1.3f - 0.15f),
                     0.72f + 0.5f * height + 0.12f * Noise(x * 400, y * 400, 400, 2));
    });
    Chance chance(17);
    // The pebbles go from many small ones to few large ones, so the large ones lie on top. Each
    // row holds the count, the least and most size, and the height of the pebble's crown.
    for (const auto& [count, least, most, top] :
         {std::tuple(2600, 0.0012f, 0.003f, 0.62f), {420, 0.003f, 0.007f, 0.8f}, {60, 0.008f, 0.017f, 1}})
        for (int i = 0; i < count; i++) {
            const Vec2 at{chance(), chance()}, size = Vec2{1, chance(0.6f, 0.9f)} * chance(least, most);
            const float angle = chance() * Turn;
            const Color stone = Shade(Between(Color::Of(150, 140, 126), Color::Of(190, 166, 130), chance()), chance(0.8f, 1.1f));
            // A larger dark spot under the stone remains as a rim around it, which sets the stone
            // into the earth. It must be painted first.
            paint.Spot(at, size * 1.25f, angle, Color::Of(88, 68, 48, 110));
            paint.Spot(at, size, angle, [&](float u, float v) { return Shade(stone, 1.04f - 0.16f * (u * u + v * v)); });
            heights.Spot(at, size, angle, [&](float u, float v) {
                // A dome from 0.42 at the rim to top in the middle: with a top of 1, a point at
                // 0.6 of the radius stands at 0.42 + 0.58 * 0.8 = 0.88. The max keeps the root
                // from a negative number when u and v reach past the rim.
                return Level(0.42f + (top - 0.42f) * std::sqrt(std::max(1 - u * u - v * v, 0.0f)));
            });
        }
    // Straw goes into the colours alone, so it leaves no trace in normals or mask.
    for (int i = 0; i < 130; i++) {
        const Vec2 at{chance(), chance()};
        const float angle = chance() * Turn, reach = chance(0.01f, 0.03f);
        paint.Stroke(at, {at.X + std::cos(angle) * reach, at.Y + std::sin(angle) * reach}, 0.0016f, Color::Of(206, 184, 128, 170),
                     0.001f);
    }
    return stuff;
}

/// Flagstones of many shapes, worn round and cracked, with moss in the gaps.
Stuff Flagstones()
{
    constexpr int Rows = 9;
    struct Stone {
        Vec2 Place;    // in its cell
        Color Color;
        Vec2 Tilt;
        float Top;
    };
    std::vector<Stone> stones;
    Chance chance(23);
    // One stone for each cell of a 9 by 9 grid, stored row by row. Places keep 0.14 away from the
    // cell's border, so two stones cannot fall on the same spot.
    for (int i = 0; i < Rows * Rows; i++)
        stones.push_back({{chance(0.14f, 0.86f), chance(0.14f, 0.86f)},
                          Shade(Between(Color::Of(144, 142, 136), Color::Of(164, 152, 132), chance()), chance(0.9f, 1.05f)),
                          {chance(-0.2f, 0.2f), chance(-0.2f, 0.2f)},
                          chance(0.72f, 0.88f)});
    Stuff stuff;
    stuff.Colors.Each([&](float x, float y, const Color&) {
        // Position counted in cells, pushed by noise up to 0.07 either way so that the gaps do not
        // run dead straight.
        const Vec2 at =
            Vec2{x, y} * Rows + Vec2{Clouds(x * 22, y * 22, 22, 3, 7) - 0.5f, Clouds(x * 22, y * 22, 22, 3, 27) - 0.5f} * 0.14f;
        const Stone* stone = nullptr;
        // Longer than any way to a stone in the nine cells, so the first one tried always replaces
        // it and stone is set after the loop.
        Vec2 from{9, 9};
        std::array<Vec2, 9> ways;
        for (size_t i = 0; i < ways.size(); i++) {
            // Walks the cell itself and the eight around it: i = 5 is one column on in the same
            // row.
            const int column = int(std::floor(at.X)) + int(i % 3) - 1, row = int(std::floor(at.Y)) + int(i / 3) - 1;
            // Cells past the edge take the stone from the opposite side, so the pattern repeats:
            // column -1 becomes (-1 + 18) % 9 = 8. Adding 2 * Rows first keeps the remainder from
            // being negative.
            const Stone& each = stones[size_t((column + 2 * Rows) % Rows + (row + 2 * Rows) % Rows * Rows)];
            ways[i] = at - Vec2{float(column), float(row)} - each.Place;
            if (ways[i].Length() < from.Length())
                stone = &each, from = ways[i];
        }
        float nearness = 0;    // to all its neighbours, which rounds the corners
        for (const Vec2& way : ways)
            if (const float between = (way - from).Length(); between > 0)
                nearness += std::exp(-15 * (way.X * way.X + way.Y * way.Y - from.X * from.X - from.Y * from.Y) / between);
        // Turns the sum back into a distance in cells. One neighbour at 0.1 gives 0.1, but two at
        // 0.1 give about 0.077, so corners, where several are near, are worn rounder than straight
        // edges.
        const float edge = -std::log(nearness) / 30, face = Smooth(0.008f, 0.034f, edge);
        const float grain = Clouds(x * 90, y * 90, 90, 3, 5), worn = Clouds(x * 14, y * 14, 14, 4, 13),
                    damp = Clouds(x * 5, y * 5, 5, 2, 15);
        // A crack follows the line where the worn noise equals the stone's Top less 0.3. As Top
        // differs, the line breaks off at each gap and does not run on through the neighbour.
        const float crack = Smooth(0.012f, 0, std::abs(worn - stone->Top + 0.3f)) * Smooth(0.5f, 0.4f, damp);
        const float top =
            stone->Top + from.X * stone->Tilt.X + from.Y * stone->Tilt.Y + 0.2f * (worn - 0.5f) + 0.05f * grain - 0.08f * crack;
        const float bevel = std::clamp((edge - 0.008f) / 0.11f, 0.0f, 1.0f);
        // Eases from the gap up to the face: a bevel of 0.5 is already at 0.75 of the way, so
        // stones rise steeply and flatten on top.
        stuff.Heights.At(int(x * Side), int(y * Side)) = Level(std::lerp(0.14f + 0.2f * grain, top, bevel * (2 - bevel)));
        const Color moss = Color::Of(94, 112, 64);
        const Color rock = Between(Shade(stone->Color, 0.72f + 0.26f * grain + 0.26f * worn - 0.2f * crack), moss,
                                   Smooth(0.13f, 0.02f, edge) * Smooth(0.45f, 0.7f, damp) * grain);
        return Between(Shade(Between(Color::Of(98, 86, 66), moss, damp * 3 - 1), 0.55f + 0.7f * grain), rock, face);
    });
    return stuff;
}

/// Weathered rock in slanting layers, with moss where it lies flat.
Stuff Rock()
{
    Paint heights(Side, Side);
    heights.Each([](float x, float y, const Color&) {
        const float bend = Clouds(x * 3, y * 3, 3, 4, 41);
        // Folds the fraction into a wave from 1 down to 0 and back. Five whole layers fit the
        // height, so the top edge meets the bottom one; keep that factor whole.
        const float layers = std::abs(std::fmod(y * 5 + bend * 2.4f + 10, 1.0f) - 0.5f) * 2;
        const float cracks = std::abs(Clouds(x * 7, y * 7, 7, 4, 43) - 0.5f) * 5;
        return Color{0.45f * layers + 0.3f * std::min(cracks, 1.0f) + 0.35f * Clouds(x * 14, y * 14, 14, 4, 47), 0, 0, 1};
    });
    Paint paint(Side, Side);
    for (int y = 0; y < Side; y++)
        for (int x = 0; x < Side; x++) {
            // Compares each spot with one 4 columns on and 6 rows towards low y; where that one is
            // higher, lit is negative and the rock darkens. At the border this asks for column
            // 1027 or row -6, so At has to accept positions outside the picture.
            const float height = heights.At(x, y).R, lit = (height - heights.At(x + 4, y - 6).R) * 1.6f;
            const float u = float(x) / Side, v = float(y) / Side, warm = Clouds(u * 4, v * 4, 4, 3, 53);
            Color color = Between(Color::Of(122, 116, 110), Color::Of(166, 150, 130), warm * 1.6f - 0.3f);
            // Moss follows a noise of its own: none below 0.58, and from 0.75 on it covers with
            // 0.6, so the rock still shows through.
            color = Between(color, Color::Of(104, 116, 70), Smooth(0.58f, 0.75f, Clouds(u * 6, v * 6, 6, 4, 59)) * 0.6f);
            paint.At(x, y) = Shade(color, std::clamp(0.72f + 0.32f * height + lit, 0.45f, 1.25f));
        }
    return {paint, heights};
}

/// Snow with soft drifts; here and there a blade looks out.
Stuff Snow()
{
    Paint paint(Side, Side);
    paint.Each([](float x, float y, const Color&) {
        const float drift = Clouds(x * 4, y * 4, 4, 4, 61), fine = Clouds(x * 40, y * 40, 40, 2, 67);
        return Shade(Between(Color::Of(164, 177, 198), Color::Of(200, 206, 215), drift * 1.7f - 0.35f), 0.965f + 0.05f * fine);
    });
    Chance chance(67);
    for (int i = 0; i < 130; i++) {
        const Vec2 at{chance(), chance()};
        const float angle = chance() * Turn, reach = chance(0.008f, 0.02f);
        paint.Stroke(at, {at.X + std::cos(angle) * reach, at.Y + std::sin(angle) * reach}, 0.0024f, Color::Of(150, 156, 128, 150),
                     0.001f);
    }
    return Raised(paint, 0.75f, 4);
}

/// Sand in ripples, with shells.
Stuff Sand()
{
    Paint paint(Side, Side);
    paint.Each([](float x, float y, const Color&) {
        // Twenty whole waves fit the height, which keeps the edges matching; the bend moves them
        // sideways by up to 1.6 waves.
        const float bend = Clouds(x * 3, y * 3, 3, 2, 71) * 1.6f, ripple = 0.5f + 0.5f * std::sin((y * 20 + bend) * Turn);
        const float fine = Clouds(x * 50, y * 50, 50, 2, 73), calm = Smooth(0.35f, 0.7f, Clouds(x * 4, y * 4, 4, 3, 79));
        return Shade(Between(Color::Of(166, 141, 100), Color::Of(192, 168, 124), ripple * 0.4f * calm + 0.3f + fine * 0.3f),
                     0.94f + 0.1f * fine);
    });
    Chance chance(73);
    for (int i = 0; i < 36; i++) {
        const Vec2 at{chance(), chance()};
        const float size = chance(0.004f, 0.008f);
        paint.Spot({at.X + size * 0.4f, at.Y - size * 0.4f}, {size, size * 0.8f}, 0, Color::Of(150, 122, 84, 150));
        paint.Spot(at, {size, size * 0.75f}, chance() * Turn, Shade(Color::Of(244, 226, 204), chance(0.9f, 1.04f)));
    }
    return Raised(paint, 0.78f, 3);
}

Paint Halved(Paint paint)
{
    Paint half(paint.Width / 2, paint.Height / 2);
    for (int y = 0; y < half.Height; y++)
        for (int x = 0; x < half.Width; x++)
            half.At(x, y) = Between(Between(paint.At(x * 2, y * 2), paint.At(x * 2 + 1, y * 2), 0.5f),
                                    Between(paint.At(x * 2, y * 2 + 1), paint.At(x * 2 + 1, y * 2 + 1), 0.5f), 0.5f);
    return half;
}

/// The picture of the maps, and its set: colours, normals and the mask (metallic, occlusion, height, smoothness).
void Save(const Folder& out, const std::string& name, const Stuff& stuff, float steepness, float smoothness)
{
    using Zelk::Base::Files::Write;
    Paint mask = Halved(stuff.Heights);
    mask.Each([=](float, float, const Color& level) {
        // Occlusion reaches 1, fully open, at a height of about 0.62, while 0.2 gives 0.46.
        // Smoothness grows with the height, so gaps stay dull and worn tops shine.
        return Color{0, std::clamp(level.R * 1.3f + 0.2f, 0.0f, 1.0f), level.R, smoothness * level.R};
    });
    // Tufted works on a copy, so the full-size colours written next stay without tufts.
    Write(out / (name + ".jpg"), Halved(name == Meadow ? Tufted(stuff.Colors) : stuff.Colors).Picture().Jpeg(86));
    Write(out / (name + "_renk.jpg"), stuff.Colors.Picture().Jpeg(88));
    Write(out / (name + "_normal.jpg"), Halved(stuff.Heights).Normals(steepness).Jpeg(92));
    // A PNG, because smoothness sits in alpha, which a JPEG cannot hold.
    Write(out / (name + "_maske.png"), mask.Picture().Png());
}

/// Grit, for the normals that all grounds get from nearby.
Paint Grit()
{
    Paint heights(256, 256);
    heights.Each([](float x, float y, const Color&) { return Level(Clouds(x * 24, y * 24, 24, 3, 101)); });
    return heights;
}

/// Earth that the wind has blown over a road.
Paint Dust()
{
    Paint paint(256, 256);
    paint.Each([](float x, float y, const Color&) {
        const float rim = Vec2{x * 2 - 1, y * 2 - 1}.Length(), grain = Clouds(x * 30, y * 30, 64, 3, 103);
        return Shade(Color::Of(132, 108, 78), 0.8f + 0.4f * grain)
            .WithAlpha(Smooth(0.95f, 0.2f, rim) * Smooth(0.3f, 0.7f, Clouds(x * 5, y * 5, 64, 4, 107) * 0.7f + grain * 0.3f));
    });
    return paint;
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
        // Eight petals, and eight more turned by half a step, so the outer ones point into the
        // bays between the inner ones.
        const float petals = 0.5f + 0.5f * std::cos(angle * 8), inner = 0.5f + 0.5f * std::cos(angle * 8 + Turn / 2);
        int stone = 0;
        // The order of the cases decides: the middle and the two thin rings come first and cut
        // through whatever petals reach them. What no case claims keeps stone 0, the ground
        // colour.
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
        color.A = Smooth(1.004f, 0.996f, std::max(std::abs(u), std::abs(v)) + 0.01f * Clouds(x * 14, y * 14, 14, 3, 89));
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
        // An exponent of 0.5 would spread the leaves evenly; 0.8 heaps them towards the middle.
        // With the largest leaf they reach 0.476, so none is cut off at the edge.
        const float angle = chance() * Turn, away = std::pow(chance(), 0.8f) * 0.44f, turn = chance() * Turn,
                    size = chance(0.02f, 0.036f);
        const Vec2 at{0.5f + std::cos(angle) * away, 0.5f + std::sin(angle) * away};
        paint.Spot({at.X + 0.006f, at.Y - 0.008f}, {size, size * 0.5f}, turn, Color::Of(40, 36, 24, 90));
        // The 4 has to match the number of colours in leaves.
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
    // Holds the painters as functions and not their results, so that each ground is painted inside
    // its own task.
    const std::tuple<const char*, Stuff (*)(), float, float> stuffs[] = {
        {"cimen_Cao01", Grass, 1.2f, 0.12f}, {"toprak_yol", Earth, 3, 0.2f}, {"tas_doseme", Flagstones, 3.2f, 0.5f},
        {"kaya", Rock, 4.5f, 0.25f},         {"kar", Snow, 5, 0.5f},         {"kum_Cao03", Sand, 2, 0.15f}};
    std::vector<std::future<void>> painters;
    // The tasks copy what they need, the folder included, and share no Paint with each other.
    for (const auto& [name, paint, steepness, smoothness] : stuffs)
        painters.push_back(std::async(std::launch::async, [=] { Save(out, name, paint(), steepness, smoothness); }));
    for (std::future<void>& painter : painters)
        painter.get();
    Zelk::Base::Files::Write(out / "kumlu_normal.jpg", Grit().Normals(2.5f).Jpeg(92));
    const std::pair<const char*, Paint> pieces[] = {
        {"diHua", Mosaic()}, {"yaprak_yigini", FallenLeaves()}, {"birikinti", Puddle()}, {"toz", Dust()}};
    for (const auto& [name, paint] : pieces)
        Zelk::Base::Files::Write(out / (std::string(name) + ".png"), paint.Picture().Png());
}

}
