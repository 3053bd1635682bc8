/*
 * Paints the textures of buildings: one sheet of many pieces by day, its twin for what shines at
 * night, and separate pictures of roof tiles and lantern paper. Small functions each paint a piece
 * as a Wall, whose Day and Glow have the same size, and Sheets::Put lays both at the same place of
 * the two sheets. Within a piece the order of calls matters, since later shapes cover earlier ones
 * and a change through Each touches just what is already painted. PaintBuildings gathers the
 * pieces and writes the files.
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

constexpr int Side = 1024, Cell = Side / int(Atlas::Cells);
constexpr float Turn = 2 * std::numbers::pi_v<float>;

const Color Timber = Color::Of(92, 58, 42), Red = Color::Of(158, 52, 40), White = Color::Of(238, 228, 206),
            Sheet = Color::Of(246, 226, 176), Gilt = Color::Of(222, 176, 84), Night = Color::Of(58, 42, 36);

/// Paints a piece on its own, then lays it where it belongs. What shines at night stands in a second picture.
class Wall {
public:
    // Glow starts as opaque black, so a piece stays dark at night except where something is
    // painted into it.
    Wall(int columns, int rows, const Color& ground)
        : Day(columns * Cell, rows * Cell, ground), Glow(columns * Cell, rows * Cell, {0, 0, 0, 1})
    {}
    Paint Day, Glow;

    void Wood(float left, float bottom, float right, float top, const Color& color)    // a beam with light edges
    {
        Day.Box(left, bottom, right, top, color);
        // Wood blocks light: without this, bars and posts laid over a shining window would glow
        // along with it.
        Glow.Box(left, bottom, right, top, {0, 0, 0, 1});
        // Light falls from the upper left. Upright beams are lit on the left and dark on the
        // right, level ones lit on top: the left post of Frame, 0.045 wide, gets its light strip
        // at 0 .. 0.007 and its dark one at 0.038 .. 0.045.
        const bool upright = top - bottom > right - left;
        const float edge = 0.007f;
        Day.Box(left, upright ? bottom : top - edge, upright ? left + edge : right, top, Shade(color, 1.3f));
        Day.Box(upright ? right - edge : left, bottom, right, upright ? top : bottom + edge, Shade(color, 0.62f));
    }
    // The colour counts for the day alone; at night the place has one warm tone, and light sets
    // how strong it is.
    void Shine(float left, float bottom, float right, float top, const Color& color, float light)
    {
        Day.Box(left, bottom, right, top, color);
        Glow.Box(left, bottom, right, top, Shade({1, 0.72f, 0.4f, 1}, light));
    }
    void Frame()
    {
        Wood(0, 0, 0.045f, 1, Timber), Wood(0.955f, 0, 1, 1, Timber);
        Wood(0, 0.94f, 1, 1, Timber), Wood(0, 0, 1, 0.06f, Timber);
    }
    void Lattice(float left, float bottom, float right, float top, int columns, int rows)
    {
        // The paper has to come first, since each bar then cuts its own dark line into the glow.
        Shine(left, bottom, right, top, Sheet, 0.95f);
        const float bar = 0.0125f;
        // Columns and rows count the panes, so there is one bar more than that: 6 columns from 0.2
        // to 0.8 give 7 bars, 0.1 apart, the outer ones centred on the border.
        for (int i = 0; i <= columns; i++) {
            const float x = left + (right - left) * float(i) / float(columns);
            Wood(x - bar / 2, bottom, x + bar / 2, top, Shade(Timber, 1.1f));
        }
        for (int i = 0; i <= rows; i++) {
            const float y = bottom + (top - bottom) * float(i) / float(rows);
            Wood(left, y - bar / 2, right, y + bar / 2, Shade(Timber, 1.1f));
        }
    }
};

class Sheets {
public:
    Paint Day{Side, Side, Color::Of(128, 110, 90)}, Glow{Side, Side, {0, 0, 0, 1}};

    void Put(const Rect& at, const Wall& wall)
    {
        // Moves each edge to the nearest border between cells, so a rectangle drawn in a little
        // still has its cells filled to the rim: an edge at 2.1 cells goes to 2.
        const auto edge = [](float value) { return std::round(value * Atlas::Cells) / Atlas::Cells; };
        Day.Lay(wall.Day, edge(at.X), edge(at.Y), edge(at.Right()), edge(at.Top()));
        Glow.Lay(wall.Glow, edge(at.X), edge(at.Y), edge(at.Right()), edge(at.Top()));
    }
};

Wall Plastered(uint32_t seed)
{
    Wall wall(4, 4, White);
    wall.Day.Each([&](float x, float y, const Color& color) {
        // Smooth runs backwards here: damp is strongest at the floor and gone from y = 0.3
        // upwards. The shifted seed keeps its patches apart from those of the wear.
        const float worn = Clouds(x * 5, y * 5, 64, 4, seed), wet = Smooth(0.3f, 0, y) * Clouds(x * 8, y * 3, 64, 3, seed + 9);
        return Shade(Lerp(color, Color::Of(176, 156, 122), wet * 0.8f), 0.9f + 0.14f * worn);
    });
    // Framed after the plaster is weathered, so that stains and wear don't reach the beams.
    wall.Frame();
    return wall;
}

Wall WithWindow()
{
    Wall wall = Plastered(71);
    wall.Wood(0.16f, 0.3f, 0.84f, 0.82f, Red);
    wall.Lattice(0.2f, 0.35f, 0.8f, 0.78f, 6, 5);
    // Covers the lattice bar at x = 0.5 with a broader post, which also darkens the glow there.
    wall.Wood(0.48f, 0.33f, 0.52f, 0.8f, Red);
    wall.Wood(0.13f, 0.26f, 0.87f, 0.31f, Timber);
    return wall;
}

Wall WithDoor()
{
    Wall wall = Plastered(73);
    // Starts at 0 and so covers the lower beam of the frame, which would otherwise run across the
    // doorway.
    wall.Wood(0.14f, 0, 0.86f, 0.9f, Timber);
    for (const float left : {0.19f, 0.51f}) {
        wall.Wood(left, 0.03f, left + 0.3f, 0.85f, Red);
        wall.Lattice(left + 0.035f, 0.42f, left + 0.265f, 0.8f, 4, 6);
        wall.Wood(left + 0.04f, 0.08f, left + 0.26f, 0.35f, Shade(Red, 0.86f));
    }
    for (const float x : {0.47f, 0.53f})
        wall.Day.Spot({x, 0.4f}, {0.014f, 0.014f}, 0, Gilt);
    return wall;
}

Wall WithShop()
{
    Wall wall = Plastered(79);
    // A dim glow for the whole opening. The wares below are painted by day only and leave it as it
    // is, while the shelves are Wood and cut it into bands.
    wall.Shine(0.07f, 0.3f, 0.93f, 0.84f, Color::Of(96, 66, 46), 0.4f);
    Chance chance(3);
    for (int shelf = 0; shelf < 3; shelf++) {
        const float y = 0.36f + float(shelf) * 0.155f;
        for (float x = 0.11f; x < 0.88f; x += 0.062f) {
            const Color ware[] = {Color::Of(196, 122, 74), Color::Of(82, 122, 142), Color::Of(212, 178, 110),
                                  Color::Of(160, 60, 48)};
            // At most 0.1 high, so that wares stay clear of the next shelf: shelves are 0.155
            // apart and 0.02 thick, which leaves 0.135.
            const float high = chance(0.05f, 0.1f);
            wall.Day.Spot({x, y + high / 2}, {0.022f, high / 2}, 0, Shade(ware[chance.Of(4)], chance(0.8f, 1.05f)));
        }
        wall.Wood(0.07f, y - 0.02f, 0.93f, y, Shade(Timber, 1.2f));
    }
    wall.Wood(0.05f, 0.2f, 0.95f, 0.3f, Shade(Red, 0.9f));
    for (float x = 0.08f; x < 0.93f; x += 0.12f)
        wall.Wood(x, 0.03f, x + 0.11f, 0.2f, Shade(Timber, 1.25f));
    wall.Wood(0.05f, 0.84f, 0.95f, 0.94f, Red);
    return wall;
}

Wall WithMoonWindow()
{
    Wall wall = Plastered(83);
    // Each disc leaves a ring of the one before: timber from 0.29 to 0.265, red down to 0.235,
    // paper within. Only the paper is repeated in the glow.
    wall.Day.Spot({0.5f, 0.52f}, {0.29f, 0.29f}, 0, Timber);
    wall.Day.Spot({0.5f, 0.52f}, {0.265f, 0.265f}, 0, Red);
    wall.Day.Spot({0.5f, 0.52f}, {0.235f, 0.235f}, 0, Sheet);
    wall.Glow.Spot({0.5f, 0.52f}, {0.235f, 0.235f}, 0, Color{0.95f, 0.68f, 0.38f, 1});
    // The branch goes into both pictures, dark by day and black at night, so that it stands out
    // against the lit paper. It starts 0.226 from the middle and its tips end at 0.17, both within
    // the paper's 0.235.
    for (Paint* paint : {&wall.Day, &wall.Glow})
        for (int i = 0; i < 6; i++) {    // a plum branch before the paper
            const float angle = float(i) * 1.05f + 0.3f, x = 0.5f + std::cos(angle) * 0.17f, y = 0.52f + std::sin(angle) * 0.17f;
            const Color dark = paint == &wall.Day ? Shade(Timber, 0.9f) : Color{0, 0, 0, 1};
            paint->Stroke({0.34f, 0.36f}, {x, y}, 0.014f, dark, 0.006f);
            if (paint == &wall.Day)
                paint->Spot({x, y}, {0.024f, 0.024f}, 0, Color::Of(222, 120, 120));
        }
    return wall;
}

Wall Gabled()
{
    Wall wall = Plastered(89);
    wall.Wood(0.05f, 0.47f, 0.95f, 0.53f, Timber);
    wall.Wood(0.47f, 0.06f, 0.53f, 0.94f, Timber);
    return wall;
}

Wall Boarded()
{
    Wall wall(4, 4, Timber);
    Chance chance(7);
    for (int i = 0; i < 8; i++)
        wall.Wood(float(i) / 8, 0, float(i + 1) / 8, 1, Shade(Color::Of(136, 96, 64), chance(0.8f, 1.1f)));
    // Much finer across than upwards, 24 against 3, which draws the grain out along the boards.
    wall.Day.Each(
        [](float x, float y, const Color& color) { return Shade(color, 0.84f + 0.3f * Clouds(x * 24, y * 3, 64, 3, 3)); });
    return wall;
}

Wall Stones(int columns, int rows, const Color& stone, uint32_t seed)
{
    Wall wall(4, 4, Shade(stone, 0.55f));
    Chance chance(seed);
    for (int row = 0; row < rows; row++)
        for (int column = -1; column <= columns; column++) {
            const float wide = 1 / float(columns), high = 1 / float(rows), left = (float(column) + (row % 2 ? 0.5f : 0)) * wide;
            // Drawn before the test below, so skipped stones use up a number too; moving it would
            // change the tones of the rest.
            const Color color = Shade(stone, chance(0.84f, 1.08f));
            const float l = std::max(left + 0.01f, 0.0f), r = std::min(left + wide - 0.01f, 1.0f);
            if (r <= l)
                continue;
            const float bottom = float(row) * high + 0.01f, top = float(row + 1) * high - 0.01f;
            wall.Day.Box(l, bottom, r, top, color);
            wall.Day.Box(l, top - 0.012f, r, top, Shade(color, 1.14f));
            wall.Day.Box(l, bottom, r, bottom + 0.012f, Shade(color, 0.8f));
        }
    wall.Day.Each([seed](float x, float y, const Color& color) {
        // Moss needs both a dense patch of clouds, above 0.62, and a low place: it is full below y
        // = 0.1 and gone above 0.7.
        const float moss = Smooth(0.62f, 0.8f, Clouds(x * 6, y * 6, 64, 3, seed)) * Smooth(0.7f, 0.1f, y);
        return Shade(Lerp(color, Color::Of(104, 122, 66), moss * 0.7f), 0.86f + 0.26f * Clouds(x * 26, y * 26, 64, 3, seed + 5));
    });
    return wall;
}

/// One colour with some grain along x.
Wall Stuff(int columns, int rows, const Color& color, float grainX = 6, float grainY = 24, float strength = 0.3f)
{
    Wall wall(columns, rows, color);
    wall.Day.Each([&](float x, float y, const Color& before) {
        // Clouds of 0.5 leave the colour as it is. With a strength of 0.3, a cloud of 0 gives a
        // light of 0.85 and one of 1 gives 1.15.
        return Shade(before, 1 - strength / 2 + strength * Clouds(x * grainX, y * grainY, 64, 3, 19));
    });
    return wall;
}

Wall Frieze()
{
    Wall wall(8, 2, Color::Of(42, 96, 104));
    for (int i = 0; i < 8; i++) {
        const float x = (float(i) + 0.5f) / 8;
        wall.Day.Spot({x, 0.5f}, {0.05f, 0.08f}, 0, Color::Of(34, 72, 92));
        for (int petal = 0; petal < 6; petal++) {
            const float turn = float(petal) * Turn / 6;
            // The piece is 8 cells by 2, so the two offsets differ to make a true circle: 0.018 *
            // 8 and 0.072 * 2 are both 0.144 cells.
            wall.Day.Spot({x + std::cos(turn) * 0.018f, 0.5f + std::sin(turn) * 0.072f}, {0.012f, 0.012f}, 0,
                          i % 2 ? Color::Of(206, 92, 66) : Color::Of(226, 196, 128));
        }
        wall.Day.Spot({x, 0.5f}, {0.01f, 0.01f}, 0, Gilt);
        wall.Day.Box(float(i) / 8 - 0.004f, 0, float(i) / 8 + 0.004f, 1, Gilt);
    }
    // Painted last, so that the bands cover the ends of the upright gold bars.
    wall.Day.Box(0, 0.88f, 1, 1, Red), wall.Day.Box(0, 0, 1, 0.12f, Red);
    wall.Day.Box(0, 0.84f, 1, 0.88f, Gilt), wall.Day.Box(0, 0.12f, 1, 0.16f, Gilt);
    return wall;
}

Wall Signboard()
{
    Wall wall(4, 2, Gilt);
    wall.Day.Box(0.03f, 0.07f, 0.97f, 0.93f, Color::Of(44, 34, 40));
    Chance chance(31);
    for (const float x : {0.22f, 0.5f, 0.78f})    // strokes that belong to no script
        for (int i = 0; i < 6; i++) {
            // Odd strokes run level to the right with a slight rise, even ones fall.
            const bool level = i % 2;
            const Vec2 from{x + chance(-0.09f, 0.0f), 0.5f + chance(-0.26f, 0.26f)};
            const Vec2 to = level ? Vec2{from.X + chance(0.08f, 0.14f), from.Y + 0.03f}
                                  : Vec2{from.X + chance(-0.02f, 0.06f), from.Y - chance(0.1f, 0.3f)};
            // A falling stroke could get as low as 0.24 - 0.3 = -0.06; the limit of 0.14 keeps it
            // above the gilt rim, which ends at 0.07.
            wall.Day.Stroke(from, {to.X, std::max(to.Y, 0.14f)}, 0.026f, Shade(Gilt, 1.1f), 0.012f);
        }
    return wall;
}

Wall Striped(int columns, int rows, const Color& one, const Color& other, int stripes)
{
    Wall wall(columns, rows, one);
    // Even stripes keep the ground's colour. An even count makes the pattern go on without two
    // equal stripes meeting at the edge.
    for (int i = 1; i < stripes; i += 2)
        wall.Day.Box(float(i) / float(stripes), 0, float(i + 1) / float(stripes), 1, other);
    wall.Day.Each([](float x, float y, const Color& color) {
        return Shade(color, 0.9f + 0.14f * Clouds(x * 9, y * 2, 64, 3, 3) - 0.1f * (1 - y));
    });
    return wall;
}

Wall BannerCloth()
{
    Wall wall(2, 4, Color::Of(176, 44, 38));
    // The borders differ in numbers but hardly in width, as the cloth is 2 cells by 4: 0.09 * 2 =
    // 0.18 cells at the sides, 0.05 * 4 = 0.2 above and below.
    wall.Day.Box(0, 0, 0.09f, 1, Gilt), wall.Day.Box(0.91f, 0, 1, 1, Gilt);
    wall.Day.Box(0, 0, 1, 0.05f, Gilt), wall.Day.Box(0, 0.95f, 1, 1, Gilt);
    for (const float y : {0.76f, 0.5f, 0.24f}) {
        wall.Day.Spot({0.5f, y}, {0.24f, 0.24f}, 0, Gilt);
        wall.Day.Spot({0.5f, y}, {0.18f, 0.18f}, 0, Color::Of(150, 36, 32));
        wall.Day.Spot({0.5f, y}, {0.08f, 0.08f}, 0, Gilt);
    }
    return wall;
}

Wall Woven()
{
    Wall wall(2, 2, Color::Of(186, 146, 88));
    wall.Day.Each([](float x, float y, const Color& color) {
        // A chessboard of 10 by 10 squares: on odd ones the strand runs along x, on even ones
        // along y. The sine makes each strand dark at its edges, 0.7, and light in the middle,
        // 1.12.
        const bool over = (int(x * 10) + int(y * 10)) % 2;
        const float across = over ? std::fmod(y * 10, 1.0f) : std::fmod(x * 10, 1.0f);
        return Shade(color, 0.7f + 0.42f * std::sin(across * Turn / 2) + (over ? 0.05f : 0));
    });
    return wall;
}

Wall Fruits()
{
    Wall wall(2, 2, Color::Of(120, 60, 36));
    Chance chance(5);
    for (int y = 0; y < 6; y++)
        for (int x = 0; x < 6; x++)
            wall.Day.Spot(
                {(float(x) + 0.5f + (y % 2 ? 0.5f : 0)) / 6, (float(y) + 0.5f) / 6}, {0.1f, 0.1f}, 0,
                [&](float u, float v) { return Shade(Color::Of(236, 142, 62), 1 + 0.2f * (v - u) - 0.3f * (u * u + v * v)); });
    return wall;
}

Wall Canes()
{
    Wall wall(2, 2, Color::Of(150, 156, 78));
    wall.Day.Each([](float x, float y, const Color& color) {
        // Three joints to a cane, moved by 0.37 of their distance from one cane to the next so
        // that they don't line up.
        const float across = std::fmod(x * 4, 1.0f), joint = std::fmod(y * 3 + std::floor(x * 4) * 0.37f, 1.0f);
        return Shade(color, (0.62f + 0.55f * std::sin(across * Turn / 2)) * (joint < 0.06f ? 0.7f : 1));
    });
    return wall;
}

/// Oiled paper over ribs; lanterns tint it.
Paint LanternPaper()
{
    Paint paint(128, 64);
    paint.Each([](float x, float y, const Color&) {
        const float rib = std::abs(std::fmod(x * 8, 1.0f) - 0.5f) * 2;
        // The cloud's period of 8 matches x * 8, so the paper closes without a seam around a
        // lantern.
        const float light = (0.8f + 0.2f * std::sin(rib * Turn / 4)) * (0.9f + 0.1f * Clouds(x * 8, y * 8, 8, 2, 5));
        const bool band = std::abs(y - 0.5f) > 0.4f;
        return Shade(band ? Gilt : Color::Of(255, 242, 214), light);
    });
    return paint;
}

/// Rows of half round tiles; v runs up the roof. Light, so that each house can tint it.
Paint Tiles()
{
    constexpr int Columns = 8, Rows = 8;
    Paint paint(256, 256);
    paint.Each([](float x, float y, const Color&) {
        const float column = std::fmod(x * Columns, 1.0f), row = std::fmod(y * Rows, 1.0f);
        // Gives each tile a tone of its own that is the same in every run: column 2, row 3 is 14 +
        // 39 = 53, and 53 % 11 = 9 makes each about 0.82.
        const int number = int(x * Columns) * 7 + int(y * Rows) * 13;
        const float round =
            column < 0.62f ? std::sin(column / 0.62f * Turn / 2) : 0.2f - 0.2f * std::sin((column - 0.62f) / 0.38f * Turn / 2);
        // The lowest 0.13 of a row is the shadow where tiles overlap; above it the light fades
        // slowly, from 0.98 to 0.88.
        const float step = row < 0.13f ? 0.66f : 1 - 0.12f * row;
        const float worn = Clouds(x * 16, y * 16, 16, 3, 77), each = float(number % 11) / 11;
        const float light = (0.42f + 0.56f * round) * step * (0.86f + 0.14f * each) * (0.9f + 0.18f * worn);
        return Lerp(Color{light, light, light * 1.02f, 1}, Color{light * 0.84f, light * 0.95f, light * 0.7f, 1},
                    Smooth(0.6f, 0.8f, worn));
    });
    return paint;
}

}

void PaintBuildings(const Folder& out)
{
    Sheets sheets;
    sheets.Put(Atlas::Plaster, Plastered(61));
    sheets.Put(Atlas::Window, WithWindow());
    sheets.Put(Atlas::Door, WithDoor());
    sheets.Put(Atlas::Shop, WithShop());
    sheets.Put(Atlas::Gable, Gabled());
    sheets.Put(Atlas::MoonWindow, WithMoonWindow());
    sheets.Put(Atlas::Planks, Boarded());
    sheets.Put(Atlas::Blocks, Stones(4, 6, Color::Of(168, 158, 142), 5));
    sheets.Put(Atlas::Beam, Stuff(4, 2, Shade(Timber, 1.15f), 3, 24));
    sheets.Put(Atlas::Lacquer, Stuff(4, 2, Red, 3, 12, 0.16f));
    sheets.Put(Atlas::Slab, Stuff(2, 2, Color::Of(178, 168, 152), 16, 16, 0.26f));
    sheets.Put(Atlas::Ridge, Striped(2, 2, Color::Of(196, 196, 200), Color::Of(160, 160, 166), 8));
    sheets.Put(Atlas::Gold, Stuff(2, 2, Gilt, 6, 6, 0.2f));
    sheets.Put(Atlas::Paper, Stuff(2, 2, Sheet, 4, 4, 0.1f));
    sheets.Put(Atlas::Frieze, Frieze());
    sheets.Put(Atlas::Sign, Signboard());
    // Grain of 48 across and 5 upwards makes stalks that stand upright, while the beam's 3 and 24
    // make streaks along x.
    sheets.Put(Atlas::Straw, Stuff(2, 2, Color::Of(204, 172, 108), 48, 5, 0.5f));
    sheets.Put(Atlas::Bamboo, Canes());
    sheets.Put(Atlas::Cloth, Stuff(2, 2, {1, 1, 1, 1}, 20, 20, 0.12f));
    sheets.Put(Atlas::Awning, Striped(4, 2, Color::Of(232, 222, 200), Color::Of(64, 108, 134), 12));
    sheets.Put(Atlas::Banner, BannerCloth());
    sheets.Put(Atlas::Clay, Stuff(2, 2, Color::Of(164, 98, 66), 3, 24, 0.26f));
    sheets.Put(Atlas::Basket, Woven());
    sheets.Put(Atlas::Fruit, Fruits());
    sheets.Put(Atlas::Plain, Stuff(2, 2, {1, 1, 1, 1}, 8, 8, 0.06f));
    sheets.Put(Atlas::Dark, Stuff(2, 2, Night, 8, 8, 0.1f));
    sheets.Put(Atlas::Bark, Stuff(2, 2, Color::Of(122, 94, 70), 26, 4, 0.5f));
    sheets.Put(Atlas::Leaf, Stuff(2, 2, Color::Of(110, 150, 66), 12, 12, 0.5f));
    sheets.Put(Atlas::Stone, Stuff(4, 4, Color::Of(162, 156, 146), 9, 9, 0.44f));

    Zelk::Base::Files::Write(out / "yapi.jpg", sheets.Day.Picture().Jpeg(88));
    // Has the same layout as the day's sheet, so one set of texture coordinates serves both.
    Zelk::Base::Files::Write(out / "yapi_isik.jpg", sheets.Glow.Picture().Jpeg(80));
    Zelk::Base::Files::Write(out / "cati.jpg", Tiles().Picture().Jpeg(88));
    // Goes into Things, a folder beside out and not within it.
    Zelk::Base::Files::Write(out.parent_path() / "Things/fener.jpg", LanternPaper().Picture().Jpeg(88));
}

}
