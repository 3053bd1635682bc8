/*
 * Builds the houses, towers and town wall of the sample world as shapes, put together from boxes,
 * columns, wall pictures and roofs. A building function starts with an empty shape and adds to it,
 * mostly from the ground up. With picks the picture and tint for what is added next, so the order
 * of calls matters. Y is up, zero is the level of the ground, and the steps of a base lie towards
 * +Z. Buildings() names the results and pairs them with their materials.
 */
#include "Models.h"
#include "Atlas.h"

#include <cmath>

namespace SampleWorld {

namespace {

const std::vector<std::string> BuildingStuff{"World/Buildings/yapi", "World/Buildings/cati"};
const Color BlueTiles{0.5f, 0.6f, 0.7f, 1}, GreenTiles{0.46f, 0.64f, 0.56f, 1}, BrownTiles{0.78f, 0.56f, 0.44f, 1},
    GreyTiles{0.62f, 0.64f, 0.68f, 1};

/// Walls of bays around a rectangle. Each letter is a bay, seen from outside from left to right: plaster, Window, Door,
/// Shop, Moon window, planks (b), gable (g).
struct Walls {
    // Width runs along X and Depth along Z. The length of a string sets the number of equal bays
    // on its side: "WDW" on a side of 5.1 gives bays of 1.7, and an empty string leaves the side
    // open.
    float Width, Depth, Height;
    std::string_view Front, Right, Back, Left;
};

Rect PieceOf(char letter)
{
    switch (letter) {
    case 'W': return Atlas::Window;
    case 'D': return Atlas::Door;
    case 'S': return Atlas::Shop;
    case 'M': return Atlas::MoonWindow;
    case 'b': return Atlas::Planks;
    case 'g': return Atlas::Gable;
    default: return Atlas::Plaster;
    }
}

void Add(Shape& to, const Walls& walls, const Vec3& place, const Color& tint = {})
{
    const float w = walls.Width / 2, d = walls.Depth / 2;
    // Each entry holds the left corner of its side. The right corner is taken from the entry
    // before it, so the order mustn't change: the front runs from {w, d} to the corner of entry 3,
    // {-w, d}.
    const std::pair<Vec3, std::string_view> sides[] = {
        {{w, 0, d}, walls.Front}, {{w, 0, -d}, walls.Right}, {{-w, 0, -d}, walls.Back}, {{-w, 0, d}, walls.Left}};
    for (int i = 0; i < 4; i++) {    // from the left corner of each side to the left one of the side before it
        const Vec3 left = sides[i].first, right = sides[(i + 3) % 4].first;
        const float bays = float(sides[i].second.size());
        for (int bay = 0; bay < int(bays); bay++) {
            // With "WDW" and w = 2.55, bay 0 goes from x = 2.55 to 0.85 and the door from 0.85 to
            // -0.85. Both ends come from the same formula, so neighbouring bays meet without a
            // gap.
            const Vec3 a = place + Zelk::Engine::Lerp(left, right, float(bay) / bays),
                       b = place + Zelk::Engine::Lerp(left, right, float(bay + 1) / bays);
            const Vec3 up{0, walls.Height, 0};
            to.With(PieceOf(sides[i].second[size_t(bay)]), tint);
            to.Quad(a, a + up, b + up, b);
        }
    }
}

void Posts(Shape& to, std::initializer_list<Vec2> places, float bottom, float height, const Color& tint = {})
{
    for (const Vec2& at : places) {
        to.With(Atlas::Slab);
        to.Box({at.X, bottom, at.Y}, {0.42f, 0.14f, 0.42f});
        to.With(Atlas::Lacquer, tint);
        // The column starts inside its foot, which is 0.14 high, and is shortened by the same 0.1,
        // so that it ends at bottom + height.
        to.Column({at.X, bottom + 0.1f, at.Y}, 0.13f, height - 0.1f, 6);
    }
}

void Base(Shape& to, float width, float depth, float height, float stepAt)
{
    to.With(Atlas::Blocks, {1.02f, 1, 0.96f, 1});
    to.Box({0, -1.2f, 0}, {width, height + 1.2f, depth});    // into the ground, which may slope
    to.With(Atlas::Slab);
    to.Box({0, height - 0.08f, 0}, {width + 0.14f, 0.1f, depth + 0.14f});
    // The lower step lies further out. For a floor at 0.42 the tops are at about 0.28 and 0.14,
    // and both steps reach down to -0.4 for ground that falls away.
    for (int i = 0; i < 2; i++)
        to.Box({0, -0.4f, stepAt + 0.3f * float(i + 1) - 0.15f}, {1.9f, 0.4f + height * (0.66f - 0.33f * float(i)), 0.3f});
}

/// What the sky doesn't reach is darker.
void Weather(Shape& shape, float eaves, float deep)
{
    shape.Tone([=](const Vec3& at, const Vec3& normal) {
        // Darkest from 0.2 below the ground down, and without effect from about 0.73 up.
        const float ground = std::clamp(0.78f + at.Y * 0.3f, 0.72f, 1.0f);
        const bool wall = std::abs(normal.Y) < 0.4f && at.Y < eaves;
        // A wall gets 0.66 of the light right under the eaves and all of it from `deep` below
        // them. Faces that look up or down, and walls above the eaves, such as the inn's upper
        // story, keep a shade of 1.
        const float shade = wall ? std::clamp((eaves - at.Y) / deep, 0.0f, 1.0f) * 0.34f + 0.66f : 1;
        return ground * shade;
    });
}

/// A hall with a porch before it: six wide, eight deep.
Shape House(std::string_view front, const Color& tiles, const Color& plaster, float height = 2.75f)
{
    Shape shape;
    constexpr float Floor = 0.42f;
    Base(shape, 5.7f, 7, Floor, 3.5f);
    // These walls reach from z = -3.2 to 1.4, which leaves a porch up to the posts at z = 3. The
    // roof is 6.4 deep around zero, so it starts at the same back edge and still covers the posts.
    Add(shape, Walls{5.1f, 4.6f, height, front, "WgM", "gWg", "MgW"}, {0, Floor, -0.9f}, plaster);
    Posts(shape, {{-2.5f, 3}, {-0.95f, 3}, {0.95f, 3}, {2.5f, 3}}, Floor, height - 0.1f);
    shape.With(Atlas::Frieze);
    shape.Box({0, Floor + height - 0.34f, 3}, {5.3f, 0.32f, 0.16f}, true);
    // Has to come before the roof, which would otherwise be darkened as well.
    Weather(shape, Floor + height, 1.6f);
    Add(shape, Roof{5.1f, 6.4f, 2.15f, 0.95f, 0.55f, tiles, 0.62f}, {0, Floor + height, 0});
    return shape;
}

Shape Inn()
{
    Shape shape;
    constexpr float Floor = 0.42f, Story = 2.7f;
    Base(shape, 5.8f, 7.2f, Floor, 3.6f);
    Add(shape, Walls{5.2f, 5.4f, Story, "WDW", "WgW", "gWg", "WgW"}, {0, Floor, -0.6f});
    Posts(shape, {{-2.5f, 3.1f}, {-0.95f, 3.1f}, {0.95f, 3.1f}, {2.5f, 3.1f}}, Floor, Story - 0.1f);
    // The upper story starts 0.85 above the eaves of the lower one, so its foot is hidden in the
    // lower roof. It ends at 0.85 + 2.3 = 3.15 above them, which is where the second roof sits.
    Add(shape, Walls{4.4f, 4, 2.3f, "MWM", "WW", "WW", "WW"}, {0, Floor + Story + 0.85f, -0.6f}, {1, 0.97f, 0.92f, 1});
    shape.With(Atlas::Sign);
    shape.Box({0, Floor + Story - 0.42f, 3.18f}, {1.9f, 0.62f, 0.1f}, true);
    Weather(shape, Floor + Story, 1.5f);
    Add(shape, Roof{5.2f, 6.6f, 1.5f, 0.95f, 0.5f, GreenTiles, 0.7f}, {0, Floor + Story, 0});
    Add(shape, Roof{4.4f, 4, 1.9f, 0.9f, 0.6f, GreenTiles, 0.6f}, {0, Floor + Story + 3.15f, -0.6f});
    return shape;
}

/// Five floors, each smaller than the one below.
Shape Pagoda()
{
    Shape shape;
    Base(shape, 8.4f, 8.4f, 0.7f, 4.2f);
    float bottom = 0.7f, width = 6;
    for (int floor = 0; floor < 5; floor++) {
        const float height = floor ? 1.9f : 2.9f;
        Add(shape, Walls{width, width, height, floor ? "WWW" : "WDW", "WWW", "WWW", "WWW"}, {0, bottom, 0});
        shape.With(Atlas::Frieze);
        shape.Box({0, bottom + height - 0.3f, 0}, {width + 0.24f, 0.3f, width + 0.24f}, true);
        Add(shape,
            Roof{width, width, floor == 4 ? 2.2f : 1.15f, 1.15f, 0.6f, floor % 2 ? GreenTiles : BlueTiles,
                 floor == 4 ? 0.04f : 0.5f},
            {0, bottom + height, 0});
        // The gap of 0.75 is less than the rise of the roof, so the next floor grows out of it.
        // Floors start at 0.7, 4.35, 7, 9.65 and 12.3; after the last one `bottom` is 16.3, just
        // under the tip of the top roof, for the gold finial.
        bottom += height + (floor == 4 ? 2.1f : 0.75f);
        width -= 0.85f;
    }
    shape.With(Atlas::Gold);
    shape.Turned({0, bottom, 0}, {{0.16f, 0}, {0.36f, 0.25f}, {0.14f, 0.5f}, {0.26f, 0.75f}, {0.1f, 1}, {0.16f, 1.2f}, {0, 2}},
                 6);
    return shape;
}

Shape Pavilion()
{
    Shape shape;
    Base(shape, 5, 5, 0.5f, 2.5f);
    Posts(shape, {{-1.9f, -1.9f}, {1.9f, -1.9f}, {-1.9f, 1.9f}, {1.9f, 1.9f}}, 0.5f, 2.6f);
    shape.With(Atlas::Frieze);
    for (const float z : {-1.9f, 1.9f})
        shape.Box({0, 2.72f, z}, {4.1f, 0.34f, 0.16f}, true);
    for (const float x : {-1.9f, 1.9f})
        shape.Box({x, 2.72f, 0}, {0.16f, 0.34f, 4.1f}, true);
    shape.With(Atlas::Lacquer);    // a bench between the posts
    for (const float x : {-1.9f, 1.9f})
        shape.Box({x, 0.92f, 0}, {0.42f, 0.09f, 3.7f}, true);
    // There is no bench at z = 1.9, where the steps come up.
    shape.Box({0, 0.92f, -1.9f}, {3.7f, 0.09f, 0.42f}, true);
    Add(shape, Roof{3.9f, 3.9f, 2.3f, 1, 0.75f, GreenTiles, 0.03f}, {0, 3.05f, 0});
    shape.With(Atlas::Gold);
    shape.Turned({0, 5.2f, 0}, {{0.2f, 0}, {0.28f, 0.2f}, {0.1f, 0.45f}, {0, 0.9f}}, 6);
    return shape;
}

/// What is left of a hall: its floor, two walls that end in the air, and posts without a roof.
Shape Ruin()
{
    Shape shape;
    const Color moss{0.82f, 0.9f, 0.78f, 1};
    shape.With(Atlas::Slab, moss);
    shape.Box({0, -1.2f, 0}, {6, 1.45f, 5});
    // Puts blocks side by side, one unit apart, each with its own height. `way` must be one unit
    // along +X or +Z, since its X decides which side of the block is the long one. `at` is a copy,
    // so moving it doesn't touch the caller.
    const auto wall = [&](Vec3 at, const Vec3& way, std::initializer_list<float> heights) {
        for (const float height : heights) {
            shape.With(Atlas::Blocks, moss);
            shape.Box(at, {way.X > 0 ? 1.0f : 0.5f, height, way.X > 0 ? 0.5f : 1.0f});
            at = at + way;
        }
    };
    wall({-2.4f, 0.2f, -2.2f}, {1, 0, 0}, {2.5f, 2.9f, 1.9f, 1.3f, 0.5f});
    wall({-2.7f, 0.2f, -1.4f}, {0, 0, 1}, {2.2f, 1.5f, 0.7f});
    for (const auto& [x, z, height] : {std::tuple(2.4f, -1.8f, 3.1f), {2.4f, 1.9f, 1.4f}, {-0.4f, 1.9f, 2.3f}}) {
        shape.With(Atlas::Slab, moss);
        shape.Box({x, 0.2f, z}, {0.6f, 0.2f, 0.6f});
        shape.With(Atlas::Lacquer, {0.62f, 0.6f, 0.58f, 1});
        shape.Column({x, 0.3f, z}, 0.17f, height, 6);
    }
    shape.Beam({-1.8f, 0.45f, 2.2f}, {1.4f, 0.5f, 0.4f}, 0.3f, 0.3f);    // a fallen one
    for (const auto& [x, z, size] :
         {std::tuple(1.2f, -1.2f, 0.6f), {-1.4f, 0.6f, 0.45f}, {3.8f, 0.6f, 0.7f}, {-3.9f, 1.8f, 0.5f}}) {
        shape.With(Atlas::Blocks, moss);
        const float foot = std::abs(x) > 3 ? -1.5f : 0.2f;    // beside the floor the ground may be anywhere
        // The top stays at 0.2 + size wherever the foot is: the stone of 0.7 at x = 3.8 is 2.4
        // high, from -1.5 to 0.9.
        shape.Box({x, foot, z}, {size, size + 0.2f - foot, size * 0.8f});
    }
    return shape;
}

/// Forty long, three deep: the wall around a town.
Shape TownWall()
{
    Shape shape;
    constexpr int Parts = 10;
    for (int i = 0; i < Parts; i++) {
        shape.With(Atlas::Blocks, {1.04f, 1, 0.94f, 1});
        // The middles of the parts go from -18 to 18 in steps of 4, so the wall spans -20 to 20
        // and its open ends lie inside the two towers.
        const float x = (float(i) + 0.5f - Parts / 2) * 4;
        for (const float side : {1.0f, -1.0f}) {    // leaning inwards
            // `side` also swaps left and right, so that both faces look outwards. The top edges
            // come to z = 1.15 and -1.15, where the walkway begins.
            const Vec3 left{x + 2 * side, -1.5f, 1.4f * side}, right{x - 2 * side, -1.5f, 1.4f * side}, up{0, 5, -0.25f * side};
            shape.Quad(left, left + up, right + up, right);
        }
        shape.With(Atlas::Slab);
        shape.Quad({x - 2, 3.5f, -1.15f}, {x - 2, 3.5f, 1.15f}, {x + 2, 3.5f, 1.15f}, {x + 2, 3.5f, -1.15f});
        shape.With(Atlas::Blocks);
        for (const float z : {-1.05f, 1.05f})
            shape.Box({x, 3.5f, z}, {2.2f, 0.8f, 0.34f});
    }
    for (const float x : {-20.0f, 20.0f}) {
        shape.With(Atlas::Blocks);
        shape.Box({x, -1.5f, 0}, {3.4f, 6, 3.4f});
        Posts(shape, {{x - 1.2f, -1.2f}, {x + 1.2f, -1.2f}, {x - 1.2f, 1.2f}, {x + 1.2f, 1.2f}}, 4.5f, 1.9f);
        Add(shape, Roof{2.6f, 2.6f, 1.5f, 0.7f, 0.5f, BlueTiles, 0.04f}, {x, 6.4f, 0});
    }
    return shape;
}

}

std::vector<Model> Buildings()
{
    std::vector<Model> all;
    // Roofed buildings get both materials, in this order; the ruin below takes the front one
    // alone.
    const auto add = [&](std::string name, Shape shape) { all.push_back({std::move(name), std::move(shape), BuildingStuff}); };
    add("Ev1", House("WDW", BlueTiles, {1, 1, 1, 1}));
    add("Ev2", House("MDM", BrownTiles, {1, 0.96f, 0.88f, 1}));
    add("Dukkan", House("SDS", GreyTiles, {0.97f, 1, 0.96f, 1}, 2.9f));
    add("Han", Inn());
    add("Pagoda", Pagoda());
    add("Cardak", Pavilion());
    add("Sur", TownWall());
    all.push_back({"Harabe", Ruin(), {BuildingStuff.front()}});    // it has no roof left
    return all;
}

}
