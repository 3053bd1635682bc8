// What holds something: bottles, bowls, bags.

#include "Bench.h"

#include <cmath>

namespace Icons {

namespace {

const Quat Above = Quat::Euler(18, 0, 0);    // one looks into it

// Stands on the height y with a foot of the given radius and widens to 1.1 times that; the
// bottle's goes from 0.8 to 1.04. It leaves Wood as the surface, so what follows must choose its
// own.
void Cork(Bench& b, float y, float radius)
{
    b.Plain(Wood);
    b.Lathe({{0, y}, {radius, y}, {radius * 1.1f, y + 0.22f}, {radius * 1.1f, y + 0.22f}, {0, y + 0.24f}});
}

const Ware bottle("bottle", [](Bench& b) {    // drink, neck
    // The glass is the drink moved 62 parts in a hundred towards a pale blue, so it goes with any
    // colour of drink.
    const Color drink = b.Ink(0, Scarlet), glass = Mixed(drink, {0.92f, 0.97f, 1}, 0.62f);
    b.Turn = Quat::Euler(10, 0, -14);
    b.Glazed(drink);
    // The drink ends at radius 0.52 and height 0.22, just where the profile of the glass begins.
    // Move both points together, or a gap opens.
    b.Lathe({{0, -1}, {0.5f, -1}, {0.72f, -0.9f}, {0.78f, -0.45f}, {0.7f, 0}, {0.52f, 0.22f}});
    b.Glazed(glass);
    b.Lathe({{0.52f, 0.22f}, {0.3f, 0.4f}, {0.25f, 0.62f}, {0.27f, 0.78f}});
    b.Metal(b.Ink(1, Gold));
    b.Loop({0, 0.4f, 0}, 0.3f, 0.06f, Quat::Euler(90, 0, 0));
    b.Glazed(glass);
    b.Loop({0, 0.8f, 0}, 0.27f, 0.07f, Quat::Euler(90, 0, 0));
    Cork(b, 0.8f, 0.2f);
});

const Ware flask("flask", [](Bench& b) {    // round, with a label
    const Color drink = b.Ink(0, {0.5f, 0.85f, 0.6f}), glass = Mixed(drink, {0.92f, 0.97f, 1}, 0.55f);
    b.Turn = Quat::Euler(10, 0, -10);
    b.Glazed(drink);
    b.Ball({0, -0.35f, 0}, {0.8f, 0.72f, 0.8f});
    b.Glazed(glass);
    // The neck starts at radius 0.42, where the ball is still 0.54 wide, so its lower edge is
    // hidden inside.
    b.Lathe({{0.42f, 0.18f}, {0.24f, 0.36f}, {0.22f, 0.66f}, {0.34f, 0.76f}, {0.34f, 0.8f}, {0.2f, 0.8f}});
    Cork(b, 0.76f, 0.18f);
    b.Plain(b.Ink(1, Bone), 0);
    b.Shape.Sheet(
        [](float u, float v) {
            // The label is bent round the ball, 0.75 radians to each side, and stays a little in
            // front of it: 0.83 against 0.8 at its middle, 0.76 against 0.72 at its upper and
            // lower edge. Closer in, the ball would show through.
            const float a = (u - 0.5f) * 1.5f, y = (v - 0.5f) * 0.62f, out = 0.83f * std::sqrt(1 - y * y / 0.6f);
            return Vec3{std::sin(a) * out, y - 0.35f, std::cos(a) * out};
        },
        16, 8);
});

const Ware vial("vial", [](Bench& b) {    // drink, metal: for what is rare
    const Color drink = b.Ink(0, {0.6f, 0.9f, 1});
    b.Turn = Quat::Euler(8, 0, -14);
    b.Gem(drink);
    b.Facets({{0, -1.05f}, {0.34f, -0.75f}, {0.5f, -0.1f}, {0.3f, 0.42f}, {0.2f, 0.55f}}, 8);
    b.Metal(b.Ink(1, Gold));
    b.Loop({0, -0.72f, 0}, 0.34f, 0.07f, Quat::Euler(90, 0, 0));
    b.Loop({0, 0.46f, 0}, 0.27f, 0.08f, Quat::Euler(90, 0, 0));
    b.Lathe({{0.2f, 0.5f}, {0.26f, 0.64f}, {0.1f, 0.78f}, {0.16f, 0.9f}, {0, 1.05f}});
    // The two handles are one shape, mirrored by the sign of side.
    for (const float side : {-1.0f, 1.0f})
        b.Pipe({{side * 0.3f, 0.45f, 0}, {side * 0.62f, 0.4f, 0}, {side * 0.66f, 0, 0}, {side * 0.46f, -0.3f, 0}},
               {0.05f, 0.06f, 0.06f, 0.03f});
});

/// A turned vessel with something in it.
void Turned(Bench& b, const std::vector<Vec2>& profile, float filled, float radius, const Color& content)
{
    // The caller chooses the surface of the vessel before the call; afterwards the surface is that
    // of the content and must be chosen again. The radius should lie between the inner and the
    // outer wall at the height filled, so that the edge of the content hides in the wall: in the
    // cauldron they are 0.72 and 0.81 wide at 0.34, and the radius is 0.74.
    b.Turn = Above;
    b.Lathe(profile);
    b.Plain(content, 0.6f);
    b.Lathe({{radius, filled}, {radius * 0.5f, filled + 0.02f}, {0, filled + 0.02f}});
}

const Ware jar("jar", [](Bench& b) {
    b.Plain(b.Ink(0, {0.74f, 0.44f, 0.28f}), 0.35f);
    Turned(b,
           {{0, -0.95f},
            {0.42f, -0.95f},
            {0.72f, -0.4f},
            {0.78f, 0.1f},
            {0.5f, 0.6f},
            {0.42f, 0.74f},
            {0.56f, 0.9f},
            {0.46f, 0.9f},
            {0.34f, 0.7f}},
           0.72f, 0.42f, b.Ink(1, Dark));
    // The bands are a darker shade of the jar's own clay, so they follow when a look gives another
    // colour.
    b.Plain(Lit(b.Ink(0, {0.74f, 0.44f, 0.28f}), 0.6f));
    b.Loop({0, 0.2f, 0}, 0.77f, 0.05f, Quat::Euler(90, 0, 0));
    b.Loop({0, 0, 0}, 0.79f, 0.03f, Quat::Euler(90, 0, 0));
});

const Ware spirit("spirit", [](Bench& b) {    // a jar that somebody looks out of
    b.Plain(b.Ink(0, {0.4f, 0.36f, 0.5f}), 0.6f);
    b.Turn = Above;
    b.Lathe({{0, -0.95f},
             {0.4f, -0.95f},
             {0.78f, -0.5f},
             {0.74f, -0.1f},
             {0.5f, 0.12f},
             {0.56f, 0.24f},
             {0.46f, 0.24f},
             {0.36f, 0.1f}});
    b.Light({0.7f, 0.95f, 1});
    // The body begins at radius 0.3 and height 0.1, within the inner wall that ends there at 0.36,
    // so it seems to rise out of the jar.
    b.Lathe({{0.3f, 0.1f}, {0.44f, 0.4f}, {0.42f, 0.75f}, {0.24f, 1.02f}, {0, 1.1f}});
    b.Plain(Dark, 0);
    // Eyes and mouth are centred close to the surface of the body and stand out at the front;
    // further back they would sink into it.
    for (const float x : {-0.15f, 0.15f})
        b.Ball({x, 0.68f, 0.42f}, {0.07f, 0.12f, 0.05f});
    b.Ball({0, 0.44f, 0.42f}, {0.06f, 0.06f, 0.05f});
});

const Ware cauldron("cauldron", [](Bench& b) {
    const Color bronze = b.Ink(0, {0.72f, 0.5f, 0.26f});
    b.Metal(bronze);
    Turned(b, {{0, -0.6f}, {0.5f, -0.5f}, {0.85f, 0}, {0.8f, 0.4f}, {0.9f, 0.5f}, {0.78f, 0.5f}, {0.7f, 0.3f}}, 0.34f, 0.74f,
           b.Ink(1, Dark));
    // Turned has left the colour of the content behind, so handles and legs need the bronze again.
    b.Metal(bronze);
    for (const float side : {-1.0f, 1.0f}) {
        // The handles stand upright; their lowest point, 0.66 - 0.2 = 0.46, is below the rim at
        // 0.5, which joins the two.
        b.Loop({side * 0.66f, 0.66f, 0}, 0.2f, 0.06f);
        b.Pipe({{side * 0.45f, -0.4f, 0.3f}, {side * 0.6f, -0.95f, 0.4f}}, {0.11f, 0.07f});
    }
    // The third leg stands at the back. All three start inside the body and end at the same
    // height, -0.95.
    b.Pipe({{0, -0.4f, -0.4f}, {0, -0.95f, -0.5f}}, {0.11f, 0.07f});
});

const Ware ewer("ewer", [](Bench& b) {
    const Color jade = b.Ink(0, {0.35f, 0.7f, 0.5f});
    b.Turn = Quat::Euler(8, 0, 0);
    b.Glazed(jade);
    b.Lathe({{0, -0.95f},
             {0.36f, -0.95f},
             {0.3f, -0.8f},
             {0.62f, -0.3f},
             {0.5f, 0.15f},
             {0.2f, 0.5f},
             {0.2f, 0.75f},
             {0.3f, 0.9f},
             {0, 1}});
    // The spout starts at 0.5 from the middle, where the wall is about 0.57 wide, so its open end
    // is hidden. The lower end of the handle is hidden in the same way.
    b.Pipe({{0.5f, -0.1f, 0}, {0.85f, 0.2f, 0}, {0.9f, 0.62f, 0}}, {0.13f, 0.08f, 0.06f});
    b.Pipe({{-0.22f, 0.7f, 0}, {-0.8f, 0.55f, 0}, {-0.75f, -0.05f, 0}, {-0.5f, -0.3f, 0}}, {0.05f, 0.07f, 0.07f, 0.05f});
    b.Metal(b.Ink(1, Gold));
    b.Loop({0, 0.5f, 0}, 0.21f, 0.05f, Quat::Euler(90, 0, 0));
    b.Ball({0, 1.04f, 0}, 0.09f);
});

const Ware chalice("chalice", [](Bench& b) {
    b.Metal(b.Ink(0, Gold));
    Turned(b,
           {{0, -1},
            {0.5f, -1},
            {0.46f, -0.88f},
            {0.12f, -0.7f},
            {0.16f, -0.45f},
            {0.1f, -0.25f},
            {0.55f, 0.05f},
            {0.68f, 0.55f},
            {0.7f, 0.85f},
            {0.6f, 0.85f},
            {0.56f, 0.5f}},
           0.68f, 0.6f, b.Ink(1, {0.5f, 0.3f, 0.9f}));
    b.Gem(b.Ink(1, {0.5f, 0.3f, 0.9f}));
    // Only three stones, at the front and 0.6 radians apart, as the others would not be seen.
    // Their middle is 0.66 out and the wall there about 0.63, so nearly half of each is sunk in.
    for (const float a : {-0.6f, 0.0f, 0.6f})
        b.Ball({std::sin(a) * 0.66f, 0.35f, std::cos(a) * 0.66f}, 0.11f);
});

const Ware bowl("bowl", [](Bench& b) {    // bowl, content
    b.Plain(b.Ink(0, Wood), 0.4f);
    Turned(b, {{0, -0.5f}, {0.4f, -0.5f}, {0.42f, -0.4f}, {0.85f, 0.05f}, {0.95f, 0.42f}, {0.86f, 0.42f}, {0.76f, 0.1f}}, 0.28f,
           0.86f, b.Ink(1, {0.97f, 0.95f, 0.88f}));
    // This must come after Turned, which sets the turn to Above. The steeper 28 degrees show more
    // of what is in the bowl.
    b.Turn = Quat::Euler(28, 0, 0);
});

const Ware meal("meal", [](Bench& b) {    // for a pet
    b.Plain(b.Ink(0, {0.3f, 0.5f, 0.75f}), 0.7f);
    Turned(b, {{0, -0.5f}, {0.7f, -0.5f}, {0.9f, 0.05f}, {0.82f, 0.12f}, {0.7f, 0}}, 0, 0.75f, Leather);
    b.Plain({0.66f, 0.34f, 0.2f}, 0.7f);
    // The first ball lies in the middle and 0.16 higher, the other eight on a ring round it. A
    // step of 2.4 radians is close to the golden angle, so they spread without falling on each
    // other.
    for (int i = 0; i < 9; i++)
        b.Ball({0.42f * std::sin(float(i) * 2.4f) * (i ? 1.0f : 0), 0.12f + (i ? 0 : 0.16f), 0.42f * std::cos(float(i) * 2.4f)},
               {0.2f, 0.15f, 0.2f});
    b.Plain(Bone, 0.5f);
    b.Pipe({{-0.5f, 0.5f, 0}, {0.5f, 0.16f, 0.1f}}, {0.07f, 0.07f});
    // Only the upper end of the bone has its two knobs; the other end is down in the food.
    for (const Vec3& end : {Vec3{-0.56f, 0.58f, 0}, Vec3{-0.58f, 0.46f, 0}})
        b.Ball(end, 0.1f);
});

const Ware cup("cup", [](Bench& b) {
    b.Metal(b.Ink(0, {0.85f, 0.5f, 0.32f}));
    Turned(b, {{0, -0.75f}, {0.42f, -0.75f}, {0.5f, -0.6f}, {0.6f, 0.2f}, {0.68f, 0.7f}, {0.6f, 0.7f}, {0.54f, 0.3f}}, 0.5f, 0.6f,
           b.Ink(1, Dark));
    b.Metal(b.Ink(0, {0.85f, 0.5f, 0.32f}));
    // The ring is a little wider than the wall at this height, 0.58 against 0.56, so it stands out
    // from it.
    b.Loop({0, -0.1f, 0}, 0.58f, 0.05f, Quat::Euler(90, 0, 0));
});

const Ware gourd("gourd", [](Bench& b) {
    b.Turn = Quat::Euler(0, 0, -16);
    b.Plain(b.Ink(0, {0.86f, 0.62f, 0.28f}), 0.8f);
    b.Lathe({{0, -1},
             {0.5f, -0.9f},
             {0.68f, -0.45f},
             {0.46f, 0},
             {0.24f, 0.2f},
             {0.4f, 0.5f},
             {0.3f, 0.82f},
             {0.1f, 0.95f},
             {0.08f, 1.1f},
             {0, 1.12f}});
    b.Plain(b.Ink(1, Scarlet));
    b.Loop({0, 0.2f, 0}, 0.26f, 0.06f, Quat::Euler(90, 0, 0));
    // The cord starts at the ring round the waist, hangs down in front of the belly and thickens
    // to 0.08 at its end like a tassel.
    b.Pipe({{0.1f, 0.18f, 0.26f}, {0.3f, -0.1f, 0.55f}, {0.28f, -0.5f, 0.68f}}, {0.04f, 0.04f, 0.08f});
});

const Ware bucket("bucket", [](Bench& b) {
    b.Plain(b.Ink(0, Wood));
    // Here u runs round the bucket: twelve staves, each with a dark seam over its first 14 parts
    // in a hundred. The count must be whole, or the last stave is cut short where the round
    // closes.
    b.Shape.Paint = [color = b.Ink(0, Wood)](float u, float) {
        return Lit(color, std::fmod(u * 12, 1.0f) < 0.14f ? 0.6f : 1.05f);
    };
    Turned(b, {{0, -0.8f}, {0.55f, -0.8f}, {0.6f, -0.6f}, {0.72f, 0.35f}, {0.72f, 0.35f}, {0.64f, 0.35f}, {0.62f, 0.2f}}, 0.18f,
           0.68f, b.Ink(1, {0.35f, 0.55f, 0.7f}));
    b.Metal(Steel);
    b.Loop({0, -0.5f, 0}, 0.62f, 0.05f, Quat::Euler(90, 0, 0));
    b.Loop({0, 0.1f, 0}, 0.7f, 0.05f, Quat::Euler(90, 0, 0));
    // Both ends of the handle are at the wall, just below the rim at 0.35.
    b.Pipe({{-0.72f, 0.25f, 0}, {-0.6f, 0.85f, 0}, {0, 1.1f, 0}, {0.6f, 0.85f, 0}, {0.72f, 0.25f, 0}}, {0.04f, 0.04f});
});

const Ware pouch("pouch", [](Bench& b) {    // cloth, cord
    const Color cloth = b.Ink(0, {0.7f, 0.4f, 0.24f});
    b.Turn = Quat::Euler(12, 0, 6);
    b.Plain(cloth);
    // Seven folds run round the bag, and the cloth gets lighter upwards: from 0.73 in a fold at
    // the bottom to 1.11 on a ridge at the end of the profile. Seven whole waves meet without a
    // seam.
    b.Shape.Paint = [=](float u, float v) { return Lit(cloth, 0.82f + 0.2f * v + 0.09f * std::cos(u * Icons::Turn * 7)); };
    b.Lathe({{0, -0.9f},
             {0.6f, -0.85f},
             {0.85f, -0.4f},
             {0.7f, 0.1f},
             {0.3f, 0.42f},
             {0.3f, 0.5f},
             {0.56f, 0.85f},
             {0.4f, 0.8f},
             {0.2f, 0.5f}});
    b.Metal(b.Ink(1, Gold));
    // The ring lies over the narrowest part of the profile, radius 0.3 between the heights 0.42
    // and 0.5, and so seems to tie the bag.
    b.Loop({0, 0.46f, 0}, 0.33f, 0.07f, Quat::Euler(90, 0, 0));
    b.Pipe({{0.05f, 0.44f, 0.35f}, {0.2f, 0.15f, 0.72f}, {0.16f, -0.2f, 0.86f}}, {0.04f, 0.04f, 0.09f});
});

const Ware pack("pack", [](Bench& b) {    // for a journey
    const Color hide = b.Ink(0, {0.62f, 0.42f, 0.25f});
    b.Turn = Quat::Euler(10, -22, 0);
    b.Plain(hide, 0.3f);
    b.Ball({0, -0.2f, 0}, {0.78f, 0.72f, 0.5f});
    b.Shape.Box({0, -0.3f, 0}, {1.25f, 0.95f, 0.78f});
    b.Plain(Lit(hide, 0.78f), 0.3f);
    b.Ball({0, 0.12f, 0.1f}, {0.74f, 0.36f, 0.5f});
    b.Plain(b.Ink(1, {0.35f, 0.5f, 0.62f}));
    b.Pipe({{-0.85f, 0.62f, 0}, {0.85f, 0.62f, 0}}, {0.24f, 0.24f});
    b.Plain(Paper);
    // The ends of the roll are flat discs of 0.2 on a roll of 0.24, so a rim of cloth stays to be
    // seen round the paper.
    for (const float x : {-0.86f, 0.86f})
        b.Ball({x, 0.62f, 0}, {0.03f, 0.2f, 0.2f});
    b.Plain(Lit(hide, 0.55f));
    for (const float x : {-0.36f, 0.36f}) {
        // Turned by 90 degrees about the upright axis, the loop goes round the roll, and with 0.25
        // it is just wider than the 0.24 beneath.
        b.Loop({x, 0.62f, 0}, 0.25f, 0.05f, Quat::Euler(0, 90, 0));
        b.Shape.Box({x, -0.1f, 0.5f}, {0.12f, 0.8f, 0.12f});
    }
    b.Metal(Gold);
    for (const float x : {-0.36f, 0.36f})
        b.Ball({x, -0.16f, 0.58f}, 0.09f);
});

const Ware chest("chest", [](Bench& b) {    // wood, metal
    const Color wood = b.Ink(0, Wood), metal = b.Ink(1, Gold);
    b.Turn = Quat::Euler(16, 26, 0);
    // The arc starts and ends at 0.6 from the middle and at the height 0.12, which fits the box
    // below, 1.2 deep with its top at 0.11. A larger out lifts the sheet off the wood, as the
    // metal bands need.
    const auto lid = [](float from, float to, float out) {    // half a barrel between two places
        return [=](float u, float v) {
            const float a = v * Icons::Turn / 2;
            return Vec3{from + (to - from) * u, 0.12f + std::sin(a) * (0.5f + out), std::cos(a) * (0.6f + out)};
        };
    };
    b.Plain(wood, 0.4f);
    b.Shape.Box({0, -0.32f, 0}, {1.9f, 0.86f, 1.2f});
    b.Shape.Paint = [=](float, float v) { return Lit(wood, std::fmod(v * 6, 1.0f) < 0.12f ? 0.6f : 1.12f); };
    b.Shape.Sheet(lid(-0.95f, 0.95f, 0), 1, 24);
    b.Plain(Lit(wood, 0.85f), 0.4f);
    for (const float x : {-0.95f, 0.95f})
        b.Shape.Sheet(
            [&](float u, float v) {
                // Closes the half round end of the lid: u follows the rim and v goes from the flat
                // edge up to it. In the middle the rim is at 0.62, and v = 0.5 gives 0.37.
                const Vec3 rim = lid(x, x, 0)(0, u);
                return Vec3{x, 0.12f + (rim.Y - 0.12f) * v, rim.Z};
            },
            16, 1);
    b.Metal(metal);
    // The bands on the lid and on the box use the same x and width, so they look like one strap.
    for (const float x : {-0.86f, -0.3f, 0.3f, 0.86f}) {
        b.Shape.Sheet(lid(x - 0.08f, x + 0.08f, 0.05f), 1, 20);
        b.Shape.Box({x, -0.32f, 0}, {0.16f, 0.9f, 1.29f});
    }
    // These rails are 1.3 deep and the bands 1.29, so they don't share a plane, where the two
    // would flicker through each other.
    for (const float y : {0.1f, -0.72f})
        b.Shape.Box({0, y, 0}, {2, 0.12f, 1.3f});
    b.Shape.Box({0, 0.06f, 0.68f}, {0.36f, 0.42f, 0.1f});
    b.Plain(Dark, 0);
    // The keyhole is centred on the front of the lock plate, 0.68 + 0.05 = 0.73, so half of it
    // stands out.
    b.Ball({0, 0.08f, 0.73f}, {0.07f, 0.1f, 0.04f});
});

const Ware gift("gift", [](Bench& b) {    // box, ribbon
    b.Turn = Quat::Euler(22, -32, 0);
    b.Plain(b.Ink(0, Scarlet), 0.5f);
    b.Shape.Box({0, -0.3f, 0}, {1.3f, 1, 1.3f});
    b.Plain(Lit(b.Ink(0, Scarlet), 1.15f), 0.5f);
    b.Shape.Box({0, 0.28f, 0}, {1.44f, 0.26f, 1.44f});
    b.Metal(b.Ink(1, Gold));
    // The two ribbons cross, and each is slightly larger than the lid: 1.48 against 1.44 across,
    // and with its top at 0.43 against 0.41. With equal sizes it would vanish in the lid.
    b.Shape.Box({0, -0.1f, 0}, {0.28f, 1.06f, 1.48f});
    b.Shape.Box({0, -0.1f, 0}, {1.48f, 1.06f, 0.28f});
    // The two loops of the bow lean apart, by 24 degrees each way.
    for (const float side : {-1.0f, 1.0f})
        b.Loop({side * 0.32f, 0.62f, 0}, 0.26f, 0.08f, Quat::Euler(0, 30, side * 24), 0.7f);
    b.Ball({0, 0.5f, 0}, 0.15f);
});

const Ware basket("basket", [](Bench& b) {    // of flowers
    b.Plain(Wood);
    // Woven like a chessboard, with 20 fields round and 10 along the profile. The number round
    // must be even, or two equal fields meet where it closes.
    b.Shape.Paint = [](float u, float v) { return Lit({0.72f, 0.5f, 0.28f}, int(u * 20) % 2 == int(v * 10) % 2 ? 1.1f : 0.75f); };
    b.Lathe({{0, -0.9f}, {0.5f, -0.9f}, {0.82f, -0.2f}, {0.7f, -0.2f}});
    b.Plain(Wood);
    b.Loop({0, -0.2f, 0}, 0.8f, 0.08f, Quat::Euler(90, 0, 0));
    b.Pipe({{-0.78f, -0.2f, 0}, {-0.62f, 0.7f, 0}, {0, 1.05f, 0}, {0.62f, 0.7f, 0}, {0.78f, -0.2f, 0}}, {0.06f, 0.06f});
    b.Turn = Above;
    for (int i = 0; i < 7; i++) {
        // Six flowers stand 60 degrees apart on a ring of 0.5; the seventh has out 0 and so lies
        // in the middle, raised to 0.24 to top the heap.
        const float a = float(i) * Icons::Turn / 6, out = i < 6 ? 0.5f : 0;
        const Vec3 at{std::sin(a) * out, i < 6 ? 0.05f : 0.24f, std::cos(a) * out};
        // Light and dark take turns, and as the ring has six, no two neighbours on it are alike.
        b.Plain(Lit(b.Ink(0, Scarlet), i % 2 ? 1.0f : 1.2f), 0.4f);
        b.Ball(at, {0.27f, 0.23f, 0.27f});
        b.Plain(Lit(b.Ink(0, Scarlet), 0.62f));
        b.Loop(at + Vec3{0, 0.12f, 0.14f}, 0.1f, 0.035f, Quat::Euler(50, 0, 0));
    }
    b.Plain(Icons::Leaf);
    // The leaves start among the flowers and hang forward over the rim, ending 0.9 in front and
    // lower than it.
    for (const float x : {-0.7f, -0.25f, 0.3f, 0.72f})
        b.Leaf({x * 0.6f, -0.1f, 0.5f}, {x, -0.3f, 0.9f}, 0.13f);
});

}

}
