/*
 * Models the smaller things of a village, one function for each, out of boxes, columns, beams,
 * turned profiles and sheets. A function sets the picture, tint and slot with With, adds the parts
 * that use them and returns the finished Shape. Things then gives every shape its name and its
 * materials, whose order has to match the slots that the shape used. Posts and plinths start below
 * y = 0, so they still reach the ground where it dips a little.
 */
#include "Models.h"
#include "Atlas.h"
#include "Paint.h"

#include <cmath>
#include <numbers>

namespace SampleWorld {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;
// Names of materials: what follows World/ has to agree with the table that WriteModels writes out.
const std::string Stuff = "World/Buildings/yapi", Tiles = "World/Buildings/cati", Lamp = "World/Things/fener",
                  Frame = "World/Things/fener_govde";

/// A paper lantern that hangs from its top.
void Lantern(Shape& to, const Vec3& top, float size, const Color& tint)
{
    // The paper goes to slot 1, so a model with lanterns needs the shining material as its second
    // one.
    to.With({0, 0, 1, 1}, tint, 1);
    // All measures hang down from top in shares of size: the cord to 0.25, the paper to 1.25, the
    // tassel to 1.75. At a size of 0.56 the whole lantern is 0.98 long.
    to.Turned(top - Vec3{0, size * 1.25f, 0},
              {{size * 0.28f, 0},
               {size * 0.52f, size * 0.28f},
               {size * 0.56f, size * 0.5f},
               {size * 0.5f, size * 0.75f},
               {size * 0.28f, size}},
              8);
    to.With(Atlas::Gold);
    for (const float y : {size * 1.3f, size * 0.28f})
        to.Column(top - Vec3{0, y, 0}, size * 0.3f, size * 0.08f, 6);
    to.With(Atlas::Cloth, {0.8f, 0.2f, 0.16f, 1});
    to.Column(top - Vec3{0, size * 1.75f, 0}, size * 0.07f, size * 0.48f, 4, size * 0.03f);
    to.With(Atlas::Dark);
    to.Column(top - Vec3{0, size * 0.25f, 0}, size * 0.03f, size * 0.25f, 3);
}

const Color RedPaper{1, 0.42f, 0.34f, 1}, WarmPaper{1, 0.9f, 0.7f, 1};

Shape LanternPost()
{
    Shape shape;
    shape.With(Atlas::Stone);
    shape.Box({0, -0.4f, 0}, {0.6f, 0.68f, 0.6f});
    shape.With(Atlas::Lacquer, {0.9f, 0.86f, 0.86f, 1});
    shape.Column({0, 0.2f, 0}, 0.09f, 3.1f, 6, 0.07f);
    shape.Beam({0, 2.95f, -0.75f}, {0, 3.02f, 0.75f}, 0.1f, 0.1f);
    shape.With(Atlas::Gold);
    // Starts 0.05 below the top of the post, which ends at 3.3, so that no gap shows between them.
    shape.Turned({0, 3.25f, 0}, {{0.1f, 0}, {0.14f, 0.1f}, {0, 0.3f}}, 6);
    for (const float z : {-0.66f, 0.66f})
        Lantern(shape, {0, 2.95f, z}, 0.56f, RedPaper);
    return shape;
}

Shape StoneLantern()
{
    Shape shape;
    shape.With(Atlas::Stone, {1.05f, 1.03f, 1, 1});
    shape.Turned({0, -0.3f, 0}, {{0.46f, 0}, {0.46f, 0.42f}, {0.2f, 0.55f}, {0.17f, 1.2f}, {0.4f, 1.36f}, {0.4f, 1.46f}}, 6,
                 false);
    shape.Turned({0, 1.56f, 0}, {{0.62f, 0}, {0.2f, 0.34f}, {0.12f, 0.42f}, {0, 0.62f}}, 6, false);
    shape.With({0, 0, 1, 1}, WarmPaper, 1);
    // Stands on the upper plate, at 1.46 - 0.3 = 1.16, and ends at 1.58, just inside the roof that
    // begins at 1.56.
    shape.Column({0, 1.16f, 0}, 0.25f, 0.42f, 6);
    return shape;
}

/// Lanterns on a line between two poles: over a street, eight wide.
Shape LanternLine()
{
    Shape shape;
    // A parabola for t from 0 to 1: 4.5 high at both poles and 3.6 in the middle.
    const auto rope = [](float t) { return Vec3{(t - 0.5f) * 8, 4.5f - 0.9f * (1 - (2 * t - 1) * (2 * t - 1)), 0}; };
    for (const float x : {-4.0f, 4.0f}) {
        shape.With(Atlas::Lacquer);
        shape.Column({x, -0.5f, 0}, 0.1f, 5.1f, 6, 0.08f);
        shape.With(Atlas::Gold);
        shape.Turned({x, 4.6f, 0}, {{0.12f, 0}, {0.15f, 0.1f}, {0, 0.32f}}, 6);
    }
    shape.With(Atlas::Dark);
    for (int i = 0; i < 8; i++)
        shape.Beam(rope(float(i) / 8), rope(float(i + 1) / 8), 0.03f, 0.03f);
    // Six lanterns at sevenths of the rope, none at the poles, the odd ones red. The two in the
    // middle hang from about 3.62, so their tassels end near 2.88: that is the headroom of the
    // street.
    for (int i = 1; i < 7; i++)
        Lantern(shape, rope(float(i) / 7), 0.42f, i % 2 ? RedPaper : WarmPaper);
    return shape;
}

Shape Gate()
{
    Shape shape;
    for (const float x : {-4.6f, -2.4f, 2.4f, 4.6f}) {
        // The inner pair of posts is the taller one. Both heights end a little above the foot of
        // the roof over them, so the tops vanish inside it.
        const float high = std::abs(x) < 3 ? 5.3f : 4;
        shape.With(Atlas::Stone);
        shape.Box({x, -0.6f, 0}, {0.9f, 1.3f, 1.3f});
        shape.With(Atlas::Lacquer);
        shape.Column({x, 0.6f, 0}, 0.24f, high - 0.6f, 8, 0.21f);
    }
    const auto beam = [&](float x, float y, float width) {
        shape.With(Atlas::Frieze);
        shape.Box({x, y, 0}, {width, 0.5f, 0.3f}, true);
    };
    // Each beam is centred on its x and reaches past the posts it joins: the upper middle one
    // spans -2.8 to 2.8 over posts at -2.4 and 2.4.
    beam(0, 4.5f, 5.6f), beam(0, 3.55f, 5), beam(-3.5f, 3.2f, 2.6f), beam(3.5f, 3.2f, 2.6f);
    shape.With(Atlas::Sign);
    // Deeper than the beams, 0.36 against 0.3, so the sign stands out from them and does not
    // flicker in the same plane.
    shape.Box({0, 3.98f, 0}, {2, 0.6f, 0.36f}, true);
    Add(shape, Roof{5.2f, 0.7f, 0.95f, 0.75f, 0.5f, {0.46f, 0.64f, 0.56f, 1}, 0.9f}, {0, 5.1f, 0});
    for (const float x : {-3.7f, 3.7f})
        Add(shape, Roof{2.1f, 0.6f, 0.7f, 0.6f, 0.4f, {0.46f, 0.64f, 0.56f, 1}, 0.8f}, {x, 3.75f, 0});
    return shape;
}

Shape Well()
{
    Shape shape;
    shape.With(Atlas::Slab);
    shape.Column({0, -0.6f, 0}, 1.7f, 0.72f, 8);
    // Both rings have the same height, which makes a flat tread from the edge of the step to the
    // wall.
    shape.Turned({0, 0.12f, 0}, {{1.7f, 0}, {0.95f, 0}}, 8, false);
    shape.With(Atlas::Blocks);
    shape.Column({0, 0.1f, 0}, 0.95f, 0.8f, 8, 0.88f);
    shape.With(Atlas::Slab);
    // The profile climbs the outside of the rim, crosses its top and turns down into the shaft as
    // far as 0.65, just above the water at 0.62.
    shape.Turned({0, 0.9f, 0}, {{0.98f, 0}, {0.98f, 0.12f}, {0.66f, 0.12f}, {0.64f, -0.25f}}, 8, false);
    shape.With(Atlas::Dark, {0.5f, 0.8f, 1, 1});
    shape.Turned({0, 0.62f, 0}, {{0.66f, 0}, {0, 0.001f}}, 8);
    shape.With(Atlas::Lacquer);
    for (const float x : {-1.15f, 1.15f})
        shape.Column({x, 0, 0}, 0.1f, 2.5f, 6);
    shape.With(Atlas::Beam);
    shape.Beam({-1.2f, 2.1f, 0}, {1.2f, 2.1f, 0}, 0.18f, 0.18f);
    shape.With(Atlas::Straw);
    shape.Beam({0.2f, 1, 0}, {0.2f, 2.1f, 0}, 0.04f, 0.04f);
    shape.With(Atlas::Planks);
    shape.Column({0.2f, 0.98f, 0}, 0.2f, 0.34f, 7, 0.25f);
    Add(shape, Roof{2.3f, 1.3f, 0.85f, 0.5f, 0.35f, {0.78f, 0.56f, 0.44f, 1}, 0.7f}, {0, 2.45f, 0});
    return shape;
}

Shape Stall(const Color& cloth)
{
    Shape shape;
    for (const Vec2& at : {Vec2{-1.4f, -0.8f}, {1.4f, -0.8f}, {-1.4f, 0.9f}, {1.4f, 0.9f}}) {
        shape.With(Atlas::Bamboo);
        // The posts at the back are half a unit taller, since the awning climbs towards them.
        shape.Column({at.X, -0.3f, at.Y}, 0.05f, at.Y > 0 ? 2.4f : 2.9f, 5);
    }
    shape.With(Atlas::Awning, cloth);
    // The front edge is at v = 0. The sine is zero at both edges and lets the cloth sag by 0.12
    // between them: half way it is 2.26 high instead of 2.38.
    const auto sail = [](float u, float v) {
        return Vec3{1.75f - 3.5f * u, 2.02f + 0.72f * v - 0.12f * std::sin(v * Turn / 2), 1.3f - 2.3f * v};
    };
    shape.Sheet(4, 2, sail);
    // The same cloth with u reversed, which turns its faces round so that it can be seen from
    // below too.
    shape.Sheet(4, 2, [&](float u, float v) { return sail(1 - u, v); });
    shape.With(Atlas::Planks);
    shape.Box({0, 0, 0.35f}, {2.7f, 0.78f, 0.9f});
    Chance chance(5);
    for (int i = 0; i < 4; i++) {
        const float x = -1.02f + 0.68f * float(i);
        shape.With(Atlas::Basket);
        shape.Column({x, 0.78f, 0.35f}, 0.25f, 0.18f, 7, 0.31f);
        const Color ware[] = {{1, 1, 1, 1}, {0.9f, 0.5f, 0.4f, 1}, {0.8f, 1.1f, 0.5f, 1}, {1.1f, 1.1f, 0.7f, 1}};
        // One tint for each basket: the loop and the list must keep the same length.
        shape.With(Atlas::Fruit, ware[i]);
        // Begins at 0.93, inside the basket that ends at 0.96, and is as wide there as the basket
        // is, 0.3.
        shape.Turned({x, 0.93f, 0.35f}, {{0.3f, 0}, {0.2f, 0.12f}, {0, 0.17f}}, 7);
    }
    return shape;
}

Shape Jars()
{
    Shape shape;
    const std::vector<Vec2> profile{{0.2f, 0}, {0.36f, 0.25f}, {0.38f, 0.45f}, {0.24f, 0.7f}, {0.26f, 0.78f}};
    const struct {
        Vec3 At;
        float Size;
        Color Tint;
    } jars[] = {{{0, -0.05f, 0}, 1, {1, 1, 1, 1}},
                {{0.75f, -0.05f, 0.2f}, 0.8f, {0.6f, 0.7f, 0.8f, 1}},
                {{0.3f, -0.05f, 0.68f}, 0.62f, {1.1f, 0.9f, 0.7f, 1}}};
    for (const auto& jar : jars) {
        // A fresh copy for each jar, so that the sizes do not multiply from one jar to the next.
        std::vector<Vec2> sized = profile;
        for (Vec2& ring : sized)
            ring = ring * jar.Size;
        shape.With(Atlas::Clay, jar.Tint);
        shape.Turned(jar.At, sized, 8);
        shape.With(Atlas::Cloth, {0.8f, 0.3f, 0.24f, 1});
        // The lid sits on the last ring of the profile, whose height is 0.78 before scaling; the
        // two numbers have to change together.
        shape.Turned(jar.At + Vec3{0, 0.78f * jar.Size, 0}, {{0.28f * jar.Size, 0}, {0.16f * jar.Size, 0.1f}, {0, 0.12f}}, 7);
    }
    return shape;
}

/// Four long.
Shape Fence()
{
    Shape shape;
    shape.With(Atlas::Bamboo);
    // Five posts for four spans, from -2 to 2, so fences set four apart share the place of their
    // end posts.
    for (int i = 0; i <= 4; i++)
        shape.Column({float(i) - 2, -0.4f, 0}, 0.05f, 1.35f, 5);
    for (const float y : {0.35f, 0.78f})
        shape.Beam({-2.05f, y, 0}, {2.05f, y, 0}, 0.06f, 0.07f);
    return shape;
}

Shape Flag()
{
    Shape shape;
    shape.With(Atlas::Bamboo);
    shape.Column({0, -0.4f, 0}, 0.06f, 5.4f, 5, 0.04f);
    shape.With(Atlas::Beam);
    shape.Beam({0, 4.72f, -0.05f}, {0, 4.72f, 1.05f}, 0.05f, 0.05f);
    shape.With(Atlas::Banner);
    // The ripple fades with 1 - v and is gone at the top, where the cloth is tied to its pole.
    const auto cloth = [](float u, float v) {
        return Vec3{0.1f * std::sin(v * 5 + u * 2) * (1 - v), 2.1f + 2.6f * v, 0.06f + 0.95f * u};
    };
    shape.Sheet(1, 4, cloth);
    shape.Sheet(1, 4, [&](float u, float v) { return cloth(1 - u, v); });
    return shape;
}

/// An arched bridge along z: four wide, twelve long, its middle 1.5 above its ends.
Shape Bridge()
{
    Shape shape;
    constexpr int Parts = 8;
    // From z = -6 to 6. Each part ends where the next begins, as both ask for the same t, so the
    // deck has no cracks.
    const auto deck = [](float t) { return Vec3{0, BridgeHeight(t), (t - 0.5f) * BridgeLength}; };
    for (int i = 0; i < Parts; i++) {
        const Vec3 a = deck(float(i) / Parts), b = deck(float(i + 1) / Parts), side{1.9f, 0, 0}, down{0, -0.5f, 0};
        shape.With(Atlas::Planks, {1.1f, 1.05f, 1, 1});
        shape.Quad(a - side, b - side, b + side, a + side);
        shape.With(Atlas::Slab);
        // The two flanks list their corners in opposite turns so that each faces outwards; the
        // underside is likewise turned against the deck.
        shape.Quad(a + side + down, a + side, b + side, b + side + down);
        shape.Quad(b - side + down, b - side, a - side, a - side + down);
        shape.With(Atlas::Dark, {1.4f, 1.2f, 1, 1});
        shape.Quad(a + side + down, b + side + down, b - side + down, a - side + down);
        for (const float x : {-1.8f, 1.8f}) {
            shape.With(Atlas::Lacquer);
            shape.Beam(a + Vec3{x, 0.85f, 0}, b + Vec3{x, 0.85f, 0}, 0.12f, 0.1f);
            // One post at the start of each part. The far end gets none, but the stone pillars
            // stand at both ends.
            shape.Box(a + Vec3{x, -0.1f, 0}, {0.16f, 1.1f, 0.16f});
        }
    }
    for (const float x : {-1.8f, 1.8f})
        for (const float z : {-6.0f, 6.0f}) {
            shape.With(Atlas::Stone);
            shape.Box({x, -1, z}, {0.42f, 2.2f, 0.42f});
            shape.Turned({x, 1.2f, z}, {{0.2f, 0}, {0.24f, 0.16f}, {0, 0.36f}}, 6);
        }
    return shape;
}

Shape Boat()
{
    Shape shape;
    shape.With(Atlas::Planks);
    // u runs along the boat and v round its ribs, from one rim under the keel to the other.
    // Amidships the keel is at -0.2 and the rim at 0.42; at the tips both are 0.5 higher and the
    // width shrinks to nothing.
    const auto hull = [](float u, float v) {
        // The lower bound keeps a rounding error at the tips from putting a negative number under
        // the root.
        const float z = (u - 0.5f) * 4.6f, wide = 0.75f * std::sqrt(std::max(1 - std::pow(std::abs(2 * u - 1), 3.0f), 0.0f));
        const float around = (v - 0.5f) * Turn / 2;
        return Vec3{-std::sin(around) * wide, 0.42f - 0.62f * std::cos(around) + 0.5f * std::pow(std::abs(2 * u - 1), 3.0f), z};
    };
    shape.Sheet(8, 4, [&](float u, float v) { return hull(1 - u, v); });
    shape.Sheet(8, 4, hull);
    for (const float z : {-0.9f, 0.9f})
        shape.Box({0, 0.2f, z}, {1.2f, 0.07f, 0.3f}, true);
    return shape;
}

/// On its block, with a hammer lying on it and a trough beside it.
Shape Anvil()
{
    Shape shape;
    const Color iron{0.5f, 0.52f, 0.58f, 1};
    shape.With(Atlas::Bark);
    shape.Column({0, -0.2f, 0}, 0.42f, 0.72f, 9, 0.38f);
    shape.With(Atlas::Stone, iron);
    shape.Box({0, 0.52f, 0}, {0.5f, 0.12f, 0.34f});
    shape.Box({0, 0.62f, 0}, {0.3f, 0.16f, 0.2f});
    shape.Box({0, 0.76f, 0}, {0.74f, 0.18f, 0.3f}, true);
    shape.Sheet(6, 1, [](float u, float v) {    // its horn
        // A cone lying along -x that starts just inside the block and comes to a point at v = 1.
        const float around = u * Turn, wide = 0.09f * (1 - v);
        return Vec3{-0.36f - 0.34f * v, 0.86f + std::sin(around) * wide, std::cos(around) * wide * 1.4f};
    });
    shape.With(Atlas::Beam);
    shape.Beam({0.05f, 0.97f, -0.3f}, {0.12f, 0.97f, 0.2f}, 0.04f, 0.04f);
    shape.With(Atlas::Stone, iron);
    shape.Box({0.12f, 0.93f, 0.2f}, {0.24f, 0.1f, 0.1f});
    shape.With(Atlas::Planks);
    shape.Box({0.95f, -0.1f, 0.1f}, {0.5f, 0.5f, 0.9f});
    shape.With(Atlas::Dark, {0.5f, 0.8f, 1, 1});
    // Its top is at 0.41, a hundredth above the trough's, or the wood would hide the water.
    shape.Box({0.95f, 0.36f, 0.1f}, {0.4f, 0.05f, 0.8f});
    return shape;
}

/// A smith's fire below its chimney. The embers shine like a lantern.
Shape Forge()
{
    Shape shape;
    shape.With(Atlas::Blocks, {0.9f, 0.84f, 0.8f, 1});
    shape.Box({0, -0.4f, 0}, {1.9f, 1.2f, 1.3f});
    shape.Box({0, 0.8f, -0.5f}, {1.9f, 1, 0.3f});
    for (const float x : {-0.82f, 0.82f})
        shape.Box({x, 0.8f, 0.06f}, {0.26f, 1, 0.84f});
    shape.Box({0, 1.75f, -0.05f}, {1.9f, 0.25f, 1.2f}, true);
    shape.With(Atlas::Blocks, {0.72f, 0.68f, 0.66f, 1});
    shape.Box({0, 2, -0.2f}, {0.9f, 1.6f, 0.7f});
    shape.With(Atlas::Dark);
    shape.Box({0, 3.6f, -0.2f}, {0.6f, 0.03f, 0.4f});
    // Slot 1 again, for the embers alone; the masonry stays with the first material.
    shape.With({0, 0, 1, 1}, {1.2f, 0.42f, 0.16f, 1}, 1);
    shape.Turned({0, 0.8f, 0.05f}, {{0.55f, 0}, {0.4f, 0.12f}, {0, 0.2f}}, 8);
    return shape;
}

/// A stone with a name that nobody reads any more.
Shape Tombstone()
{
    Shape shape;
    shape.With(Atlas::Slab, {0.8f, 0.84f, 0.8f, 1});
    shape.Box({0, -0.4f, 0}, {0.9f, 0.56f, 0.5f});
    shape.With(Atlas::Stone, {0.86f, 0.88f, 0.86f, 1});
    shape.Box({0, 0.16f, 0}, {0.62f, 1, 0.16f});
    shape.Box({0, 1.16f, 0}, {0.44f, 0.14f, 0.16f});
    return shape;
}

/// Stones that water has built up from a cave's floor.
Shape Stalagmites()
{
    Shape shape;
    shape.With(Atlas::Stone, {0.74f, 0.7f, 0.72f, 1});
    // The first entry is spelled out as a tuple because the braces of the others take their type
    // from it.
    for (const auto& [x, z, radius, height] :
         {std::tuple(0.0f, 0.0f, 0.75f, 4.4f), {1.1f, 0.5f, 0.5f, 2.4f}, {-0.7f, 0.9f, 0.42f, 1.6f}, {0.2f, -1.1f, 0.46f, 2.9f}})
        shape.Turned({x, -0.4f, z},
                     {{radius, 0},
                      {radius * 0.72f, height * 0.2f},
                      {radius * 0.5f, height * 0.36f},
                      {radius * 0.36f, height * 0.64f},
                      {radius * 0.16f, height * 0.86f},
                      {0, height}},
                     7);
    return shape;
}

Shape Bench()
{
    Shape shape;
    shape.With(Atlas::Beam, {1.3f, 1.2f, 1.1f, 1});
    shape.Box({0, 0.42f, 0}, {1.7f, 0.08f, 0.42f}, true);
    for (const float x : {-0.65f, 0.65f})
        shape.Box({x, -0.2f, 0}, {0.1f, 0.62f, 0.34f});
    return shape;
}

}

// Bridge shapes its deck with this, so whatever is placed by it stays on the planks. Takes the
// share of the length, not units: 0 and 1 give 0.04, 0.5 gives 1.54.
float BridgeHeight(float along) { return 1.5f * std::sin(along * Turn / 2) + 0.04f; }

/// Lies on a square: twelve wide, in parts so that it can follow the ground.
Shape Carpet()
{
    Shape shape;
    shape.With({0, 0, 1, 1});
    shape.Sheet(6, 6, [](float u, float v) { return Vec3{u * 12 - 6, 0.03f, v * 12 - 6}; });
    return shape;
}

std::vector<Model> Things()
{
    std::vector<Model> all;
    // Slot 0 is the common material of the buildings; second, if given, becomes slot 1, the tiles
    // of a roof or the glow of a fire.
    const auto add = [&](std::string name, Shape shape, std::string second = "") {
        std::vector<std::string> materials{Stuff};
        if (!second.empty())
            materials.push_back(second);
        all.push_back({std::move(name), std::move(shape), materials});
    };
    // Anything that calls Lantern, or uses slot 1 for paper, needs Lamp in second place.
    all.push_back({"DengDirek", LanternPost(), {Frame, Lamp}});
    all.push_back({"DengTas", StoneLantern(), {Frame, Lamp}});
    all.push_back({"DengIp", LanternLine(), {Frame, Lamp}});
    add("Kapi", Gate(), Tiles);
    add("Kuyu", Well(), Tiles);
    add("Tezgah1", Stall({1, 1, 1, 1}));
    add("Tezgah2", Stall({1.1f, 0.72f, 0.6f, 1}));
    add("Kupler", Jars());
    add("Cit", Fence());
    add("Sancak", Flag());
    add("Kopru", Bridge());
    add("Kayik", Boat());
    add("Sira", Bench());
    add("Ors", Anvil());
    add("Ocak", Forge(), Lamp);
    add("MezarTasi", Tombstone());
    add("Dikit", Stalagmites());
    all.push_back({"DiHua01", Carpet(), {"World/Ground/diHua"}});
    return all;
}

}
