// What is traded, gathered, given and read.

#include "Bench.h"

#include <cmath>

namespace Icons {

namespace {

// Every ware here is a namespace-scope constant built from a name and a drawing function. The
// unnamed namespace keeps the constants out of reach of other files, so what leaves here is what
// the constructor is given: the string and the function. The functions capture nothing and get
// everything through the Bench, and their bodies run when they are called, not when the constants
// are built.
const Ware fang("fang", [](Bench& b) {
    b.Turn = Quat::Euler(0, 0, -8);
    b.Glazed(b.Ink(0, Bone));
    // The weight given to Mixed is v * 3.2, which reaches 1 at v = 0.3125, so the change of colour
    // lies in the first third of v. The paint is set after Glazed and before the Pipe it is meant
    // for.
    b.Shape.Paint = [](float, float v) { return Mixed({0.62f, 0.42f, 0.28f}, Bone, v * 3.2f); };
    b.Pipe({{-0.35f, 0.85f, 0}, {-0.3f, 0.3f, 0}, {-0.05f, -0.35f, 0}, {0.55f, -0.95f, 0}}, {0.32f, 0.36f, 0.24f, 0.01f});
    b.Plain({0.72f, 0.3f, 0.26f}, 0.5f);
    b.Ball({-0.36f, 0.9f, 0}, {0.34f, 0.14f, 0.3f});
});

const Ware coins("coins", [](Bench& b) {
    b.Turn = Quat::Euler(12, 0, 0);
    // Only the first element names its type, and the list takes its element type from it; the
    // other braces are converted to that. It has to stay explicit, and -20.0f has to stay a float,
    // or the pair would hold an int.
    for (const auto& [at, turn] :
         {std::pair{Vec3{-0.4f, 0.25f, -0.3f}, -20.0f}, {{0.45f, 0.15f, -0.1f}, 24}, {{0, -0.35f, 0.25f}, 4}}) {
        // Each coin is modelled about the origin, so Put comes before its shapes. The finish
        // carries over from one shape to the next and the square ends on Plain, so every pass has
        // to call Metal again.
        b.Put(at, Quat::Euler(-14, turn, turn));
        b.Metal(b.Ink(0, Gold));
        b.Disc({}, 0.55f, 0.14f);
        b.Loop({0, 0, 0.06f}, 0.48f, 0.05f);
        b.Plain(Lit(b.Ink(0, Gold), 0.35f), 0);
        b.Shape.Box({0, 0, 0.06f}, {0.24f, 0.24f, 0.06f});
    }
});

const Ware coin("coin", [](Bench& b) {    // with room for a drawing
    b.Turn = Quat::Euler(-8, 14, 0);
    b.Metal(b.Ink(0, Gold));
    b.Disc({}, 0.95f, 0.2f);
    b.Loop({0, 0, 0.08f}, 0.86f, 0.08f);
});

const Ware medal("medal", [](Bench& b) {    // metal, ribbon
    b.Plain(b.Ink(1, Scarlet));
    // Multiplying x by side mirrors the ribbon's tail. It also reverses the order of the corners:
    // counter-clockwise for side = 1, clockwise for -1.
    for (const float side : {-1.0f, 1.0f})
        b.Plate({{side * 0.12f, 0.1f}, {side * 0.42f, 0.1f}, {side * 0.72f, 1.25f}, {side * 0.3f, 1.25f}}, -0.1f, 0.05f);
    b.Metal(b.Ink(0, Gold));
    std::vector<Vec2> points;
    // 24 points with the radius alternating between 0.8 and 0.66 give a rim of 12 teeth. Point 0
    // is (0, 0.8), moved down by 0.35 to (0, 0.45); the disc and the ring below use the same
    // centre, so the three have to move together.
    for (int i = 0; i < 24; i++)
        points.push_back(Vec2{std::sin(float(i) * Icons::Turn / 24), std::cos(float(i) * Icons::Turn / 24)}
                             * (i % 2 ? 0.66f : 0.8f)
                         + Vec2{0, -0.35f});
    b.Plate(points, 0, 0.16f);
    b.Disc({0, -0.35f, 0.1f}, 0.56f, 0.1f);
    b.Loop({0, -0.35f, 0.14f}, 0.54f, 0.05f);
});

const Ware token("token", [](Bench& b) {    // tag to carry: face, metal
    b.Turn = Quat::Euler(0, 0, -8);
    b.Metal(b.Ink(1, Gold));
    b.Plate(Round({0.7f, 0.92f}, 0.25f), 0, 0.14f);
    b.Plain(b.Ink(0, Scarlet), 0.5f);
    // The face is 0.12 smaller than the metal in both directions (0.7 to 0.58, 0.92 to 0.8), which
    // leaves an even border. Resizing one plate means resizing the other.
    b.Plate(Round({0.58f, 0.8f}, 0.18f), 0.06f, 0.1f);
    b.Metal(b.Ink(1, Gold));
    b.Loop({0, 1.02f, 0}, 0.14f, 0.05f);
});

const Ware card("card", [](Bench& b) {    // face, rim
    b.Turn = Quat::Euler(0, 0, -5);
    b.Metal(b.Ink(1, Gold));
    b.Plate(Round({0.76f, 1}, 0.13f), 0, 0.06f);
    b.Plain(b.Ink(0, Scarlet), 0.3f);
    // The brightness falls from 1.3 at v = 0 to 0.55 at v = 1. The colour is copied into the
    // closure, so the paint does not depend on this function's locals still being there when it is
    // called.
    b.Shape.Paint = [face = b.Ink(0, Scarlet)](float, float v) { return Lit(face, 1.3f - 0.75f * v); };
    b.Plate(Round({0.66f, 0.9f}, 0.09f), 0.03f, 0.04f);
});

const Ware letter("letter", [](Bench& b) {    // paper, seal
    b.Turn = Quat::Euler(0, 0, 8);
    const Color paper = b.Ink(0, Paper);
    b.Plain(paper, 0);
    b.Plate(Round({1, 0.7f}, 0.05f), 0, 0.05f);
    b.Plain(Lit(paper, 0.6f), 0);
    // The upper folds run from the top corners and meet at (0, -0.12), under the seal centred on
    // (0, -0.1). The lower folds stop at x = 0.25 either side, about 0.27 from the seal's centre
    // and so just outside its radius of 0.25.
    for (const float side : {-1.0f, 1.0f}) {
        b.Pipe({{side * 0.97f, 0.66f, 0.03f}, {0, -0.12f, 0.05f}}, {0.025f, 0.025f});
        b.Pipe({{side * 0.97f, -0.66f, 0.03f}, {side * 0.25f, 0, 0.03f}}, {0.02f, 0.02f});
    }
    b.Glazed(b.Ink(1, Scarlet));
    b.Ball({0, -0.1f, 0.06f}, {0.25f, 0.25f, 0.1f});
    b.Loop({0, -0.1f, 0.14f}, 0.13f, 0.03f);
});

const Ware deed("deed", [](Bench& b) {    // unrolled: paper, seal
    const Color paper = b.Ink(0, Paper);
    b.Turn = Quat::Euler(0, 0, -6);
    b.Plain(paper, 0);
    b.Plate({{-0.66f, -0.75f}, {0.66f, -0.75f}, {0.66f, 0.75f}, {-0.66f, 0.75f}}, 0, 0.04f);
    b.Plain({0.5f, 0.38f, 0.26f}, 0);
    // Four lines of writing at y = 0.46, 0.26, 0.06 and -0.14. The last is shorter and moved left
    // to keep the margin: the left edges are 0 - 0.95 / 2 = -0.475 and -0.22 - 0.5 / 2 = -0.47.
    for (int i = 0; i < 4; i++)
        b.Shape.Box({i == 3 ? -0.22f : 0, 0.46f - 0.2f * float(i), 0.03f}, {i == 3 ? 0.5f : 0.95f, 0.07f, 0.01f});
    // The rolls have radius 0.13 about y = 0.8 and -0.8, so they cover the sheet's ends at 0.75
    // and -0.75. The paper finish is set inside the loop because the knobs leave the bench on
    // Metal.
    for (const float y : {-0.8f, 0.8f}) {
        b.Plain(Lit(paper, 0.95f), 0.2f);
        b.Pipe({{-0.72f, y, 0}, {0.72f, y, 0}}, {0.13f, 0.13f});
        b.Metal(Gold);
        for (const float x : {-0.82f, 0.82f})
            b.Ball({x, y, 0}, {0.14f, 0.1f, 0.1f});
    }
    b.Glazed(b.Ink(1, Scarlet));
    b.Ball({0.34f, -0.42f, 0.04f}, {0.22f, 0.22f, 0.09f});
});

const Ware scroll("scroll", [](Bench& b) {    // rolled: paper, ribbon
    b.Turn = Quat::Euler(0, -24, -32);        // away from its grade, at the upper right
    b.Plain(b.Ink(0, Paper), 0.1f);
    b.Pipe({{-1, 0, 0}, {1, 0, 0}}, {0.36f, 0.36f});
    b.Plain(Lit(b.Ink(0, Paper), 0.55f), 0);
    for (const float x : {-1, 1})
        b.Ball({x, 0, 0}, {0.02f, 0.35f, 0.35f});
    // The rings of the rolled paper are drawn on the +x end only. They sit at x = 1.02, where the
    // cap, centred on 1 and 0.02 deep, has its surface, and the 90 degree turn points their axis
    // along x.
    for (const float radius : {0.1f, 0.2f, 0.3f})
        b.Loop({1.02f, 0, 0}, radius, 0.025f, Quat::Euler(0, 90, 0));
    b.Plain(b.Ink(1, Scarlet), 0.5f);
    b.Pipe({{-0.14f, 0, 0}, {0.14f, 0, 0}}, {0.4f, 0.4f});
    b.Ball({0, -0.1f, 0.42f}, {0.15f, 0.15f, 0.08f});
});

const Ware ticket("ticket", [](Bench& b) {
    b.Turn = Quat::Euler(0, 0, 14);
    // The outline goes up the left side and then down the right, so the points follow the edge
    // without crossing. Odd points are pulled in by 0.08 for the notches, and the right side is
    // the left one given half a turn: (-0.92, -0.45) matches (0.92, 0.45).
    std::vector<Vec2> edge;
    for (int i = 0; i < 8; i++)
        edge.push_back({-1, -0.6f + 1.2f * float(i) / 8 + (i % 2 ? 0 : 0)}), edge.back().X += i % 2 ? 0.08f : 0;
    for (int i = 0; i < 8; i++)
        edge.push_back({1 - (i % 2 ? 0.08f : 0), 0.6f - 1.2f * float(i) / 8});
    b.Plain(b.Ink(1, Paper), 0);
    b.Plate(edge, 0, 0.05f);
    b.Plain(b.Ink(0, Scarlet), 0.2f);
    b.Plate(Round({0.8f, 0.46f}, 0.08f), 0.03f, 0.04f);
});

const Ware horn("horn", [](Bench& b) {    // horn, bands
    b.Turn = Quat::Euler(10, 24, 0);
    // This local hides the ware of the same name. The paint below captures it by value, and its
    // weight v * 1.6 reaches the full colour at v = 0.625.
    const Color horn = b.Ink(0, Bone);
    b.Glazed(horn);
    b.Shape.Paint = [=](float, float v) { return Mixed(Lit(horn, 0.5f), horn, v * 1.6f); };
    b.Pipe({{-1, -0.15f, 0}, {-0.6f, -0.6f, 0}, {0.05f, -0.55f, 0.05f}, {0.6f, 0.2f, 0.1f}}, {0.07f, 0.13f, 0.24f, 0.42f});
    b.Plain(Dark, 0);
    b.Ball({0.62f, 0.23f, 0.1f}, {0.38f, 0.3f, 0.36f});
    b.Metal(b.Ink(1, Gold));
    // A ring's axis starts along z. The 90 degree turn about x lays it along y, and the -36 about
    // z then tilts it to 54 degrees above x. That is the way the mouth points: the last stretch of
    // the pipe, from (0.05, -0.55) to (0.6, 0.2), rises at about 53.7 degrees. If the pipe is bent
    // otherwise, this angle has to follow.
    b.Loop({0.62f, 0.23f, 0.1f}, 0.42f, 0.08f, Quat::Euler(0, 0, -36) * Quat::Euler(90, 0, 0));
    b.Loop({0.02f, -0.56f, 0.05f}, 0.25f, 0.06f, Quat::Euler(0, 0, 18) * Quat::Euler(0, 90, 0));
    b.Ball({-1, -0.12f, 0}, 0.12f);
});

const Ware bell("bell", [](Bench& b) {    // metal, ribbon
    b.Turn = Quat::Euler(-8, 0, 12);
    b.Metal(b.Ink(0, Gold));
    // Profile points are radius, then height. This one starts inside the lip, goes out to 0.82 and
    // climbs to radius 0, which closes the crown; the underside stays open, with the clapper
    // hanging at y = -0.82.
    b.Lathe({{0.6f, -0.7f}, {0.82f, -0.72f}, {0.62f, -0.4f}, {0.5f, 0.1f}, {0.4f, 0.4f}, {0.16f, 0.55f}, {0, 0.56f}});
    b.Loop({0, -0.5f, 0}, 0.66f, 0.04f, Quat::Euler(90, 0, 0));
    b.Ball({0, -0.82f, 0}, 0.17f);
    b.Loop({0, 0.72f, 0}, 0.18f, 0.06f);
    // The bow is drawn only when a second colour was given, and the check also guards the reads of
    // Colors[1]. Wares whose second part is not optional pass Ink a colour along with slot 1 and
    // draw the part regardless.
    if (b.Colors.size() < 2)
        return;
    b.Plain(b.Colors[1], 0.4f);
    for (const float side : {-1.0f, 1.0f}) {
        b.Loop({side * 0.3f, 0.62f, 0.2f}, 0.2f, 0.07f, Quat::Euler(0, 0, side * 20), 0.7f);
        b.Pipe({{0, 0.56f, 0.24f}, {side * 0.3f, 0.3f, 0.55f}, {side * 0.36f, -0.05f, 0.66f}}, {0.06f, 0.07f, 0.09f});
    }
});

// Draws one bloom about a point: five petals in a ring, a heart in front of them and a dark spiral
// on the heart. Offsets and radii are multiplied by size before the point is added, so the bloom
// scales about its own centre. The bench is left on the spiral's dark finish, so a caller that
// draws more has to set its own.
void Rose(Bench& b, const Vec3& at, float size, const Color& petals)
{
    for (int i = 0; i < 5; i++) {
        const float a = float(i) * Icons::Turn / 5 + 0.3f;
        // The petals brighten from 0.8 to 0.8 + 0.08 * 4 = 1.12, the last one matching the heart.
        b.Plain(Lit(petals, 0.8f + 0.08f * float(i)), 0.3f);
        b.Ball(at + Vec3{std::cos(a) * 0.26f, std::sin(a) * 0.24f, 0} * size, Vec3{0.28f, 0.27f, 0.16f} * size);
    }
    b.Plain(Lit(petals, 1.12f), 0.4f);
    b.Ball(at + Vec3{0, 0, 0.1f} * size, Vec3{0.27f, 0.26f, 0.2f} * size);
    b.Plain(Lit(petals, 0.5f), 0);
    std::vector<Vec3> swirl;
    // 11 steps of 0.85 radians make about one and a half turns, while the distance out grows from
    // 0.03 to 0.228. The depth drops from 0.29 to 0.22 on the way, to keep the line on the curved
    // front of the heart, which peaks at 0.1 + 0.2 = 0.3.
    for (int i = 0; i < 12; i++) {
        const float a = float(i) * 0.85f, out = 0.03f + 0.018f * float(i);
        swirl.push_back(at + Vec3{std::cos(a) * out, std::sin(a) * out, 0.3f - out * 0.35f} * size);
    }
    b.Pipe(swirl, {0.03f * size, 0.035f * size}, 40);
}

const Ware rose("rose", [](Bench& b) {
    b.Turn = Quat::Euler(0, 0, -14);
    b.Plain({0.3f, 0.5f, 0.24f});
    b.Pipe({{0, 0.5f, 0}, {0.05f, -0.3f, 0}, {-0.04f, -1.2f, 0}}, {0.06f, 0.055f});
    b.Plain(Icons::Leaf);
    b.Leaf({0.04f, -0.5f, 0}, {0.62f, -0.15f, 0.1f}, 0.2f);
    b.Leaf({0, -0.75f, 0}, {-0.6f, -0.45f, 0.1f}, 0.2f);
    Rose(b, {0, 0.62f, 0.1f}, 1.1f, b.Ink(0, Scarlet));
});

const Ware roses("roses", [](Bench& b) {
    b.Plain(b.Ink(1, Paper));
    b.Facets({{0.1f, -1.1f}, {0.2f, -0.7f}, {0.78f, 0.15f}}, 18);
    b.Plain(Gold, 0.5f);
    b.Loop({0, -0.66f, 0}, 0.22f, 0.07f, Quat::Euler(90, 0, 0));
    b.Plain(Icons::Leaf);
    // The factor 1 - |x| makes the inner leaves stand higher: their tips reach y = 0.67 at x =
    // 0.4, against 0.58 at 0.85.
    for (const float x : {-0.85f, -0.4f, 0.4f, 0.85f})
        b.Leaf({x * 0.5f, 0.1f, 0.2f}, {x * 1.1f, 0.55f + 0.2f * (1 - std::abs(x)), 0}, 0.17f);
    // The lower blooms have the larger z, up to 0.5 for the middle one, so they stand in front of
    // the upper pair.
    for (const Vec3& at :
         {Vec3{-0.34f, 0.72f, 0}, {0.36f, 0.7f, 0}, {-0.56f, 0.26f, 0.25f}, {0.56f, 0.24f, 0.25f}, {0, 0.3f, 0.5f}})
        Rose(b, at, 0.72f, b.Ink(0, Scarlet));
});

const Ware gem("gem", [](Bench& b) {    // cut
    b.Turn = Quat::Euler(24, 12, -10);
    b.Gem(b.Ink(0, Scarlet));
    // The profile begins and ends at radius 0, which closes the stone at both ends. The two points
    // at radius 0.95 make the narrow upright band around its widest part.
    b.Facets({{0, -0.95f}, {0.5f, -0.4f}, {0.95f, 0.2f}, {0.95f, 0.28f}, {0.6f, 0.6f}, {0, 0.62f}}, 8);
});

const Ware rough("rough", [](Bench& b) {    // uncut, in its stone
    b.Turn = Quat::Euler(14, 0, 0);
    b.Gem(Color{0.5f, 0.46f, 0.43f});
    // The rock comes before the first Put, so it keeps the ware's own frame; each crystal after it
    // gets a frame of its own.
    b.Rock({-0.18f, -0.42f, -0.1f}, {0.85f, 0.48f, 0.6f}, 2);
    b.Gem(b.Ink(0, Scarlet));
    b.Put({0.1f, 0.2f, 0.12f}, Quat::Euler(20, 20, -16));
    b.Facets({{0.34f, -0.6f}, {0.5f, 0.12f}, {0.26f, 0.62f}, {0, 0.74f}}, 6);
    b.Put({-0.52f, -0.05f, 0.3f}, Quat::Euler(20, 0, 28));
    b.Facets({{0.2f, -0.4f}, {0.27f, 0.1f}, {0, 0.45f}}, 6);
});

const Ware crystal("crystal", [](Bench& b) {
    b.Gem(b.Ink(0, {0.6f, 0.85f, 1}));
    // All four crystals stand at y = -0.8. Each lean has the opposite sign to its x, which fans
    // the tips outward, and the upright one, at full size, reaches -0.8 + 1.8 = 1. The first tuple
    // sets the element type, so its numbers have to be floats.
    for (const auto& [x, z, lean, size] : {std::tuple{0.0f, 0.1f, 0.0f, 1.0f},
                                           {-0.42f, 0.25f, 24.0f, 0.66f},
                                           {0.44f, 0.2f, -26.0f, 0.72f},
                                           {0.16f, 0.5f, -8.0f, 0.46f}}) {
        b.Put({x, -0.8f, z}, Quat::Euler(6, 10, lean), Vec3{1, 1, 1} * size);
        b.Facets({{0.26f, 0}, {0.38f, 1.25f}, {0, 1.8f}}, 6, 0.03f);
    }
});

const Ware ore("ore", [](Bench& b) {    // rock, metal in it
    b.Turn = Quat::Euler(14, 20, 0);
    b.Gem(b.Ink(0, {0.5f, 0.44f, 0.42f}));
    b.Rock({0, 0, 0}, {0.95f, 0.75f, 0.7f}, 4);
    b.Metal(b.Ink(1, {0.85f, 0.5f, 0.35f}));
    // The last argument is taken from x so that each nugget gets a different one: 2, -4, 5, -1 and
    // -2, the last cut from -2.5. A new nugget at an x already used would repeat a value, and
    // moving one sideways can change its own.
    for (const Vec3& at :
         {Vec3{0.2f, 0.2f, 0.56f}, {-0.4f, 0.05f, 0.55f}, {0.5f, -0.2f, 0.45f}, {-0.1f, -0.35f, 0.6f}, {-0.25f, 0.45f, 0.36f}})
        b.Rock(at, {0.2f, 0.15f, 0.14f}, int(at.X * 10));
});

const Ware splinter("splinter", [](Bench& b) {
    b.Turn = Quat::Euler(0, 24, -32);
    b.Gem(b.Ink(0, {0.4f, 0.8f, 0.55f}));
    b.Facets({{0, -1}, {0.34f, -0.1f}, {0.2f, 0.55f}, {0, 0.9f}}, 4, 0.07f);
});

const Ware orb("orb", [](Bench& b) {    // with room for a drawing
    const Color light = b.Ink(0, {0.6f, 0.4f, 1});
    b.Glazed(light);
    b.Shape.Paint = [=](float, float v) { return Mixed(Lit(light, 0.45f), Mixed(light, {1, 1, 1}, 0.3f), v); };
    b.Ball({}, 0.9f);
    if (b.Colors.size() > 1) {
        b.Metal(b.Colors[1]);
        b.Loop({}, 0.92f, 0.1f);
    }
});

const Ware eye("eye", [](Bench& b) {    // iris, setting
    b.Turn = Quat::Euler(-6, 12, 0);
    b.Glazed({0.96f, 0.96f, 0.94f});
    b.Ball({}, 0.8f);
    // Each layer has to reach further forward than the one beneath to show at all: the white ends
    // at z = 0.8, the iris at 0.44 + 0.4 = 0.84 and the pupil at 0.66 + 0.2 = 0.86.
    b.Glazed(b.Ink(0, {0.3f, 0.65f, 0.95f}));
    b.Ball({0, 0, 0.44f}, {0.45f, 0.45f, 0.4f});
    b.Glazed(Dark);
    b.Ball({0, 0, 0.66f}, {0.2f, 0.24f, 0.2f});
    b.Metal(b.Ink(1, Gold));
    b.Loop({0, 0, 0.1f}, 0.86f, 0.11f);
    for (int i = 0; i < 8; i++)
        b.Ball({std::cos(float(i) * Icons::Turn / 8) * 1.02f, std::sin(float(i) * Icons::Turn / 8) * 1.02f, 0.1f}, 0.1f);
});

const Ware sealStone("seal", [](Bench& b) {    // stone, with room for a drawing
    b.Turn = Quat::Euler(0, 0, 0);
    b.Gem(b.Ink(0, {0.85f, 0.55f, 0.3f}));
    // The quarter turn is multiplied into the placement already there instead of replacing it. It
    // brings the profile's axis from y round to z, so the flat top faces the front and can carry a
    // drawing.
    b.Shape.Place = b.Shape.Place * Matrix::Of({}, Quat::Euler(90, 0, 0), {1, 1, 1});
    // The last argument is half of one side's share of the circle: 1/16 for 8 sides. The rune's
    // 1/12 for 6 sides and the chisel's 0.125 for 4 follow the same rule, so it has to change
    // along with the number of sides.
    b.Facets({{1, -0.2f}, {1, 0.08f}, {0.76f, 0.3f}, {0, 0.3f}}, 8, 1.0f / 16);
});

const Ware socket("socket", [](Bench& b) {    // a stone with a hole: stone, gem
    b.Turn = Quat::Euler(-20, 18, 0);
    b.Gem(b.Ink(0, {0.55f, 0.55f, 0.6f}));
    // A ring-shaped surface: v goes round the hole and u round the body. The distance from the
    // centre runs from 0.7 - 0.28 = 0.42 to 0.98, so the gem of radius 0.34 fits in the hole with
    // a gap of 0.08.
    b.Shape.Sheet(
        [](float u, float v) {
            const float a = v * Icons::Turn, out = 0.7f + std::cos(u * Icons::Turn) * 0.28f;
            return Vec3{std::cos(a) * out, std::sin(a) * out, std::sin(u * Icons::Turn) * 0.26f};
        },
        6, 10);
    b.Glazed(b.Ink(1, Scarlet));
    b.Ball({0, 0, 0.05f}, {0.34f, 0.34f, 0.24f});
});

const Ware rune("rune", [](Bench& b) {    // a standing stone: stone
    b.Turn = Quat::Euler(8, -20, 0);
    b.Gem(b.Ink(0, {0.45f, 0.5f, 0.6f}));
    b.Facets({{0.62f, -0.95f}, {0.58f, 0.4f}, {0.3f, 0.95f}, {0, 1}}, 6, 1.0f / 12);
    b.Rock({-0.5f, -0.9f, 0.3f}, {0.3f, 0.2f, 0.25f}, 1);
    b.Rock({0.55f, -0.9f, 0.25f}, {0.34f, 0.22f, 0.25f}, 3);
});

const Ware tablet("tablet", [](Bench& b) {    // wood or stone, rim
    b.Turn = Quat::Euler(0, 10, -6);
    b.Metal(b.Ink(1, Gold));
    b.Plate(Round({0.98f, 0.98f}, 0.35f), 0, 0.2f);
    b.Plain(b.Ink(0, Wood), 0.4f);
    b.Plate(Round({0.84f, 0.84f}, 0.26f), 0.08f, 0.12f);
});

const Ware heap("heap", [](Bench& b) {    // grains, the brighter ones
    b.Turn = Quat::Euler(16, 0, 0);
    b.Plain(b.Ink(0, Bone), 0.3f);
    b.Lathe({{0.95f, -0.6f}, {0.62f, -0.3f}, {0.25f, 0.12f}, {0, 0.24f}});
    for (int i = 0; i < 46; i++) {
        // 2.4 radians is close to the golden angle, so successive grains never line up in spokes,
        // and the square root spreads them evenly over the area instead of crowding the middle.
        // Grain 0 lands on top at y = 0.31, the last one near the foot at about -0.52.
        const float a = float(i) * 2.4f, out = std::sqrt(float(i) / 46);
        // Every third grain takes colour slot 1, the others slot 0.
        b.Gem(Lit(b.Ink(size_t(i % 3 == 0), Bone), 0.9f + 0.1f * float(i % 4)));
        b.Rock({std::sin(a) * out * 0.95f, -0.58f + 0.84f * (1 - out) + 0.05f, std::cos(a) * out * 0.95f}, {0.12f, 0.1f, 0.12f},
               i);
    }
});

const Ware stardust("stardust", [](Bench& b) {    // colour of the light
    const Color light = b.Ink(0, {0.6f, 0.8f, 1});
    for (int i = 0; i < 16; i++) {
        // The same spiral as in the heap, reaching 0.2 * sqrt(24), about 0.98. The remainder of i
        // * 7 by 4 shuffles the sizes: 0.41, 0.32, 0.23 and 0.14 for i = 1 to 4, then over again.
        // Star 0 sits in the centre and is the largest.
        const float a = float(i) * 2.4f, out = 0.2f * std::sqrt(float(i) * 1.6f),
                    size = i == 0 ? 0.52f : 0.14f + 0.09f * float(i * 7 % 4);
        std::vector<Vec2> star;
        for (int k = 0; k < 8; k++)
            star.push_back(Vec2{std::sin(a) * out, std::cos(a) * out}
                           + Vec2{std::sin(float(k) * Icons::Turn / 8), std::cos(float(k) * Icons::Turn / 8)}
                                 * (k % 2 ? size * 0.3f : size));
        b.Light(Mixed(light, {1, 1, 1}, i % 3 == 0 ? 0.6f : 0.1f));
        // Each star lies 0.02 behind the one before, from z = 0.4 down to 0.1, so overlapping
        // stars do not share a plane and the central one is in front.
        b.Plate(star, float(20 - i) * 0.02f, 0.02f);
    }
});

const Ware resin("resin", [](Bench& b) {
    b.Turn = Quat::Euler(0, 0, 12);
    b.Glazed(b.Ink(0, {0.95f, 0.6f, 0.15f}));
    b.Lathe({{0, -0.95f}, {0.5f, -0.8f}, {0.68f, -0.4f}, {0.46f, 0.15f}, {0.16f, 0.65f}, {0, 1.05f}});
    b.Ball({0.62f, -0.72f, 0.1f}, {0.26f, 0.25f, 0.25f});
    b.Plain(Dark);
    // The body's radius at this height is about 0.64 and the fleck reaches z = 0.67, so it breaks
    // the surface and shows whatever the finish of the body.
    b.Ball({0.05f, -0.3f, 0.62f}, {0.12f, 0.07f, 0.05f});
});

const Ware candle("candle", [](Bench& b) {
    b.Turn = Quat::Euler(10, 0, 0);
    b.Metal(Gold);
    b.Lathe({{0, -1}, {0.6f, -1}, {0.7f, -0.86f}, {0.3f, -0.84f}});
    b.Loop({0.74f, -0.86f, 0}, 0.16f, 0.05f);
    b.Glazed(b.Ink(0, Bone));
    b.Lathe({{0.28f, -0.9f}, {0.28f, 0.2f}, {0.28f, 0.2f}, {0.22f, 0.2f}, {0, 0.12f}});
    b.Ball({0.24f, -0.1f, 0.14f}, {0.07f, 0.3f, 0.07f});
    b.Light({1, 0.62f, 0.12f});
    b.Lathe({{0, 0.2f}, {0.17f, 0.42f}, {0.13f, 0.68f}, {0, 1.08f}});
    b.Light({1, 0.95f, 0.6f});
    // The pale core is pushed forward to show: it reaches z = 0.13 + 0.08 = 0.21, past the flame's
    // radius of 0.17 at the same height.
    b.Ball({0, 0.42f, 0.13f}, {0.09f, 0.16f, 0.08f});
});

const Ware beetle("beetle", [](Bench& b) {
    b.Turn = Quat::Euler(0, 0, -30);
    const Color shell = b.Ink(0, {0.4f, 0.62f, 0.16f});
    b.Plain(Lit(shell, 0.45f));
    for (const float side : {-1.0f, 1.0f})
        for (const float y : {0.35f, -0.05f, -0.45f})
            b.Pipe({{side * 0.35f, y, 0}, {side * 0.8f, y + 0.2f, 0.12f}, {side * 1, y - 0.12f, 0}}, {0.06f, 0.05f, 0.03f});
    b.Glazed(shell);
    b.Ball({0, -0.15f, 0}, {0.58f, 0.75f, 0.42f});
    b.Glazed(Lit(shell, 0.6f));
    b.Ball({0, 0.55f, 0.05f}, {0.42f, 0.26f, 0.32f});
    b.Ball({0, 0.8f, 0}, {0.25f, 0.2f, 0.22f});
    // The seam runs just proud of the shell: z = 0.43 over its middle, where the shell's surface
    // is at 0.42.
    b.Pipe({{0, 0.4f, 0.36f}, {0, -0.15f, 0.43f}, {0, -0.85f, 0.14f}}, {0.025f, 0.025f});
    for (const float side : {-1.0f, 1.0f})
        b.Pipe({{side * 0.12f, 0.9f, 0}, {side * 0.3f, 1.15f, 0}, {side * 0.5f, 1.2f, 0}}, {0.035f, 0.025f});
    b.Glazed(Gold);
    for (const float side : {-1.0f, 1.0f})
        for (const float y : {0.1f, -0.35f})
            b.Ball({side * 0.26f, y, 0.34f}, {0.1f, 0.12f, 0.05f});
});

const Ware branch("branch", [](Bench& b) {    // bark, leaves
    b.Plain(b.Ink(0, Wood));
    b.Pipe({{-0.85f, -1, 0}, {-0.2f, -0.2f, 0}, {0.25f, 0.5f, 0}, {0.9f, 0.9f, 0}}, {0.08f, 0.07f, 0.05f, 0.02f});
    for (int i = 0; i < 9; i++) {
        const float t = 0.22f + 0.085f * float(i), side = i % 2 ? 1.0f : -1.0f;
        // Leaves start from the straight line between (-0.85, -1) and (0.85, 0.95), which only
        // approximates the bent pipe. These numbers are separate from the pipe's, so a change to
        // the branch has to be made here too.
        const Vec3 at{-0.85f + 1.7f * t, -1 + 1.95f * t, 0.05f};
        b.Plain(Lit(b.Ink(1, Icons::Leaf), 0.9f + 0.1f * float(i % 3)));
        b.Leaf(at, at + Vec3{side * 0.34f + 0.12f, -side * 0.2f - 0.22f, 0.1f}, 0.1f);
    }
});

const Ware rod("rod", [](Bench& b) {    // to fish with
    b.Plain(b.Ink(0, Wood), 0.5f);
    b.Pipe({{-0.95f, -1, 0}, {0, -0.05f, 0}, {0.5f, 0.7f, 0}, {0.55f, 1, 0}}, {0.1f, 0.07f, 0.04f, 0.03f});
    b.Plain(Scarlet, 0.5f);
    b.Pipe({{-0.95f, -1, 0}, {-0.55f, -0.62f, 0}}, {0.13f, 0.12f});
    b.Metal(Gold);
    b.Disc({-0.38f, -0.5f, 0.12f}, 0.18f, 0.14f);
    b.Plain(Bone);
    // The tackle hangs together by its coordinates alone: the line starts at the rod's tip (0.55,
    // 1) and ends inside the float, and the hook starts at the float's lower end, y = -0.6. Moving
    // one piece means moving its neighbours.
    b.Pipe({{0.55f, 1, 0}, {0.72f, 0.3f, 0}, {0.7f, -0.35f, 0}}, {0.025f, 0.025f});
    b.Glazed(Scarlet);
    b.Ball({0.7f, -0.42f, 0}, {0.15f, 0.19f, 0.15f});
    b.Metal(Steel);
    b.Pipe({{0.7f, -0.6f, 0}, {0.7f, -0.95f, 0}, {0.52f, -1.02f, 0}, {0.45f, -0.8f, 0}}, {0.04f, 0.035f, 0.03f, 0.01f});
});

const Ware fish("fish", [](Bench& b) {
    const Color scale = b.Ink(0, {0.75f, 0.84f, 0.92f});
    b.Turn = Quat::Euler(0, 14, 22);
    b.Metal(scale);
    b.Ball({0.12f, 0, 0}, {0.85f, 0.4f, 0.26f});
    b.Plain(Lit(scale, 0.75f), 0.5f);
    // The third point cuts back in to x = -0.98 for the fork of the tail, so this outline is
    // concave.
    b.Plate({{-0.55f, 0}, {-1.15f, 0.48f}, {-0.98f, 0}, {-1.15f, -0.48f}}, 0, 0.06f);
    b.Plate({{-0.25f, 0.3f}, {0.05f, 0.66f}, {0.45f, 0.34f}}, 0, 0.05f);
    b.Plate({{-0.05f, -0.34f}, {-0.1f, -0.62f}, {0.3f, -0.35f}}, 0, 0.05f);
    b.Loop({0.46f, 0, 0.06f}, 0.3f, 0.025f, Quat::Euler(0, 70, 0));
    b.Glazed(Dark);
    b.Ball({0.7f, 0.1f, 0.2f}, 0.08f);
});

const Ware hammer("hammer", [](Bench& b) {    // metal, shaft
    b.Turn = Quat::Euler(12, -24, -38);
    // Colour slots follow the order metal, shaft, not the order of drawing, so the shaft takes
    // slot 1 although it comes first.
    b.Plain(b.Ink(1, Wood), 0.4f);
    b.Pipe({{0, -1.15f, 0}, {0, 0.7f, 0}}, {0.11f, 0.1f});
    b.Metal(b.Ink(0, Steel));
    b.Shape.Box({0, 0.62f, 0}, {1.15f, 0.42f, 0.42f});
    for (const float x : {-0.62f, 0.62f})
        b.Shape.Box({x, 0.62f, 0}, {0.14f, 0.56f, 0.56f});
    b.Metal(Gold);
    b.Loop({0, -1.1f, 0}, 0.12f, 0.05f, Quat::Euler(90, 0, 0));
});

const Ware chisel("chisel", [](Bench& b) {
    b.Turn = Quat::Euler(0, -16, -42);
    b.Plain(b.Ink(1, Wood), 0.6f);
    b.Lathe({{0, 1.15f}, {0.22f, 1.1f}, {0.24f, 0.7f}, {0.16f, 0.4f}, {0.18f, 0.16f}});
    b.Metal(Gold);
    b.Loop({0, 0.15f, 0}, 0.18f, 0.06f, Quat::Euler(90, 0, 0));
    b.Metal(b.Ink(0, Steel));
    b.Facets({{0.12f, 0.14f}, {0.1f, -0.3f}, {0.2f, -0.75f}}, 4, 0.125f);
    b.Plate({{-0.15f, -0.7f}, {0.15f, -0.7f}, {0.2f, -1.1f}, {-0.2f, -1.15f}}, 0, 0.08f);
});

const Ware coil("coil", [](Bench& b) {    // of wire
    b.Turn = Quat::Euler(36, 0, -14);
    b.Metal(b.Ink(0, Steel));
    std::vector<Vec3> wire;
    for (int i = 0; i < 60; i++)
        wire.push_back({std::cos(float(i) * 0.55f) * 0.78f, -0.35f + 0.014f * float(i), std::sin(float(i) * 0.55f) * 0.78f});
    // One point away from the circle leaves the wire's end sticking out.
    wire.push_back({1.15f, 0.62f, 0.2f});
    b.Pipe(wire, {0.06f, 0.06f}, 240);
});

const Ware sprig("sprig", [](Bench& b) {    // leaves, flowers
    const Color leaf = b.Ink(0, Icons::Leaf);
    for (const float lean : {-0.5f, 0.0f, 0.5f}) {
        b.Plain(Lit(leaf, 0.6f));
        const Vec3 foot{lean * 0.1f, -1.05f, 0}, top{lean * 1.3f, 0.85f - 0.3f * std::abs(lean), 0.1f};
        b.Pipe({foot, foot + (top - foot) * 0.5f - Vec3{lean * 0.2f, 0, 0}, top}, {0.05f, 0.04f, 0.03f});
        for (int i = 0; i < 7; i++) {
            // The stem's middle is bent aside by lean * 0.2, so the leaves are shifted the same
            // way. The shift fades from lean * 0.14 at the lowest leaf to 0 at the highest, where
            // the stem reaches its tip.
            const Vec3 at = foot + (top - foot) * (0.38f + 0.1f * float(i)) - Vec3{lean * 0.14f * (1 - float(i) / 6), 0, 0};
            // Leaves shrink to 0.62 when a second colour asks for flowers.
            const float side = i % 2 ? 1.0f : -1.0f, size = b.Colors.size() > 1 ? 0.62f : 1;
            b.Plain(Lit(leaf, 0.85f + 0.1f * float(i % 3)), 0.3f);
            b.Leaf(at, at + Vec3{side * 0.42f, 0.2f, 0.14f} * size, 0.15f * size);
        }
        // Without a second colour the stem gets no flowers. This is a continue and not a return,
        // because the other stems and the red tie below the loop are still to be drawn.
        if (b.Colors.size() < 2)
            continue;
        b.Plain(b.Colors[1], 0.3f);
        for (int i = 0; i < 7; i++)
            b.Ball(top + Vec3{std::sin(float(i) * 2.4f) * 0.14f, 0.03f * float(i) - 0.1f, std::cos(float(i) * 2.4f) * 0.14f},
                   0.09f);
    }
    b.Plain(Scarlet);
    b.Ball({0, -0.86f, 0}, {0.13f, 0.09f, 0.12f});
});

const Ware biscuit("biscuit", [](Bench& b) {
    b.Turn = Quat::Euler(-24, 14, 0);
    b.Plain(b.Ink(0, {0.8f, 0.52f, 0.24f}), 0.3f);
    std::vector<Vec2> rim;
    // The inner cosine repeats every 6 points, so 72 points make 12 scallops, with the radius
    // between 0.84 and 0.96. The number of points has to stay a multiple of 6 for the rim to close
    // evenly.
    for (int i = 0; i < 72; i++)
        rim.push_back(Vec2{std::cos(float(i) * Icons::Turn / 72), std::sin(float(i) * Icons::Turn / 72)}
                      * (0.9f + 0.06f * std::cos(float(i) * Icons::Turn / 6)));
    b.Plate(rim, 0, 0.26f);
    b.Glazed({1, 0.7f, 0.16f});
    b.Ball({0.05f, 0.08f, 0.1f}, {0.66f, 0.58f, 0.14f});
    b.Ball({-0.42f, -0.4f, 0.08f}, {0.2f, 0.32f, 0.12f});
    b.Plain({0.97f, 0.9f, 0.74f}, 0.4f);
    for (int i = 0; i < 6; i++)
        b.Ball({std::cos(float(i) * 1.05f) * 0.38f, 0.08f + std::sin(float(i) * 1.05f) * 0.32f, 0.2f}, {0.11f, 0.07f, 0.06f});
});

const Ware button("button", [](Bench& b) {
    b.Turn = Quat::Euler(-14, 20, 0);
    b.Metal(b.Ink(0, Gold));
    b.Disc({}, 0.85f, 0.2f);
    b.Loop({0, 0, 0.08f}, 0.76f, 0.1f);
    b.Plain(Dark, 0);
    // i % 2 picks left or right and i / 2 picks bottom or top, so 0 to 3 give the four holes.
    for (int i = 0; i < 4; i++)
        b.Ball({i % 2 ? 0.2f : -0.2f, i / 2 ? 0.2f : -0.2f, 0.1f}, {0.1f, 0.1f, 0.03f});
});

const Ware charm("charm", [](Bench& b) {    // wards off the evil eye
    b.Turn = Quat::Euler(-6, 12, 0);
    // All four discs are equally deep, 0.22, so it is the growing z that brings each smaller one
    // out in front: they reach 0.22, 0.34, 0.39 and 0.44. A new ring needs both a radius and a z
    // between its neighbours'.
    for (const auto& [color, radius, z] : {std::tuple{Color{0.08f, 0.25f, 0.72f}, 0.9f, 0.0f},
                                           {Color{0.96f, 0.97f, 1}, 0.62f, 0.12f},
                                           {Color{0.35f, 0.72f, 0.95f}, 0.42f, 0.17f},
                                           {Color{0.05f, 0.06f, 0.12f}, 0.2f, 0.22f}}) {
        b.Glazed(color);
        b.Ball({0, 0, z}, {radius, radius, 0.22f});
    }
    b.Metal(Gold);
    b.Loop({0, 1, 0}, 0.16f, 0.06f);
});

}

}
