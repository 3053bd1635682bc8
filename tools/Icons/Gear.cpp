// What people wear and hold.

#include "Bench.h"

#include <cmath>

namespace Icons {

namespace {

/// Both halves of a blade that bends to the left by `bend`. It is broader than a real one, to be told apart when it is small.
void Blade(Bench& b, const Color& metal, float length, float wide, float bend)
{
    // Each half runs from the ridge, u 0, to its cutting edge, u 1, so both meet along the middle,
    // where the blade is thickest.
    b.Metal(metal);
    for (const float side : {-1.0f, 1.0f})
        b.Shape.Sheet(
            [=](float u, float v) {
                // The last fifth narrows to the tip: at v 0.9 point is 0.5. A bent blade also
                // broadens on its way, from 0.75 to 1.25 of wide, before that taper.
                const float point = std::min((1 - v) * 5, 1.0f), half = wide * (bend > 0 ? 0.75f + 0.5f * v : 1) * point;
                // The bend first leans slightly to the right and then swings left, ending at -0.7
                // * bend; the saber's 0.45 puts its tip at x -0.315. The blade starts at y -0.32,
                // so Hilt's guard at -0.38 has to stay there to meet it.
                return Vec3{side * half * u - bend * v * v + bend * 0.3f * v, -0.32f + length * v, 0.11f * (1 - u) * point};
            },
            2, 24);
}

void Hilt(Bench& b, const Color& grip, const Color& trim)
{
    b.Metal(Gold);
    b.Shape.Box({0, -0.38f, 0}, {0.72f, 0.13f, 0.2f});
    b.Plain(grip, 0.5f);
    b.Pipe({{0, -0.42f, 0}, {0, -0.98f, 0}}, {0.095f, 0.085f});
    b.Glazed(trim);
    b.Ball({0, -0.38f, 0.1f}, 0.12f);
    // The pommel also closes the open lower end of the grip.
    b.Ball({0, -1.05f, 0}, 0.14f);
}

// The map keeps only a view of the name, so it has to be a literal, and the lambda may capture
// nothing because it is stored as a plain function pointer. Colours are taken by position, and a
// missing one falls back to the default beside it. Turn is read only after the lambda has
// returned, so the sword can be built upright.
const Ware sword("sword", [](Bench& b) {    // metal, grip, jewels
    b.Turn = Quat::Euler(0, 0, -45);
    Blade(b, b.Ink(0, Steel), 1.9f, 0.2f, 0);
    Hilt(b, b.Ink(1, Leather), b.Ink(2, Scarlet));
});

const Ware saber("saber", [](Bench& b) {
    b.Turn = Quat::Euler(0, 0, -52);
    Blade(b, b.Ink(0, Steel), 1.85f, 0.2f, 0.45f);
    Hilt(b, b.Ink(1, Leather), b.Ink(2, Scarlet));
});

const Ware staff("staff", [](Bench& b) {    // shaft, metal, jewel
    b.Turn = Quat::Euler(0, 0, -42);
    b.Plain(b.Ink(0, Wood), 0.7f);
    b.Pipe({{0, -1.6f, 0}, {0, 0.6f, 0}}, {0.085f, 0.1f});
    b.Metal(b.Ink(1, Steel));
    for (const float y : {-1.5f, 0.42f})
        b.Lathe({{0.1f, y - 0.1f}, {0.17f, y}, {0.1f, y + 0.1f}});
    std::vector<Vec3> crescent;
    for (int i = 0; i <= 12; i++) {
        // From -2.45 to 2.45 radians, which leaves the gap at the top. The middle point lies at y
        // 0.58, where the shaft ends, and the two tips at about {±0.27, 1.32}.
        const float a = (float(i) / 12 - 0.5f) * 4.9f;
        crescent.push_back({std::sin(a) * 0.42f, 1 - std::cos(a) * 0.42f, 0});
    }
    // Five radii over thirteen points: thin at the tips, thickest in the middle. The extra rows
    // keep the curve round.
    b.Pipe(crescent, {0.02f, 0.1f, 0.12f, 0.1f, 0.02f}, 36);
    b.Gem(b.Ink(2, {0.4f, 0.8f, 0.5f}));
    // Moves the origin into the middle of the crescent, so the jewel's own heights can lie around
    // 0. The place stays in force for whatever is added after it.
    b.Put({0, 1.02f, 0.02f});
    b.Facets({{0, -0.3f}, {0.25f, -0.08f}, {0.25f, 0.08f}, {0, 0.3f}}, 6);
});

const Ware fan("fan", [](Bench& b) {    // cloth, edge, ribs
    b.Turn = Quat::Euler(0, 0, -20);
    // folds and spread must stay constexpr: the sheet's lambda captures nothing and can read them
    // only as constants.
    constexpr int folds = 16;
    constexpr float spread = 2.5f;
    const Color cloth = b.Ink(0, Paper), edge = b.Ink(1, Scarlet), ribs = b.Ink(2, Wood);
    b.Plain(cloth, 0.3f);
    // Set after Plain, which brings an ink of its own. From the pivot outwards come bare ribs,
    // cloth from 0.36 and the edge from 0.9.
    b.Shape.Paint = [=](float u, float v) {
        return v > 0.9f ? edge : v < 0.36f ? ribs : Lit(cloth, int(u * folds + 0.5f) % 2 ? 1.08f : 0.84f);
    };
    b.Shape.Sheet(
        [](float u, float v) {
            // The 16 columns have their borders at whole values of u * folds. Adding 0.5 before
            // cutting off makes the count immune to small rounding errors, and odd borders come
            // forwards while even ones go back. The paint uses the same test, so light and dark
            // stay on the folds. The depth grows with v, leaving the pivot nearly flat.
            const float a = (u - 0.5f) * spread, far = 0.05f + 1.45f * v, fold = int(u * folds + 0.5f) % 2 ? 0.05f : -0.05f;
            return Vec3{std::sin(a) * far, std::cos(a) * far, fold * v};
        },
        folds, 24);
    b.Plain(ribs, 0.6f);
    for (const float side : {-1.0f, 1.0f}) {
        // The direction of the cloth's outermost border, half of spread to either side, so the two
        // thick ribs cover the sheet's open sides and stick out a little at both ends.
        const Vec3 out{side * std::sin(spread / 2), std::cos(spread / 2), 0};
        b.Pipe({out * -0.12f, out * 1.52f}, {0.05f, 0.075f});
    }
    b.Metal(Gold);
    b.Ball({0, 0, 0.06f}, 0.1f);
});

const Ware glove("glove", [](Bench& b) {    // hide, metal
    b.Turn = Quat::Euler(0, -18, -12);
    const Color hide = b.Ink(0, Leather);
    b.Plain(hide, 0.4f);
    b.Ball({0, 0.1f, 0}, {0.58f, 0.46f, 0.42f});
    // Two radii at the same height give the opening of the cuff a thick rim.
    b.Lathe({{0.34f, -0.95f}, {0.46f, -0.95f}, {0.4f, -0.5f}, {0.44f, -0.1f}});
    for (int i = 0; i < 4; i++) {
        const float x = -0.42f + 0.28f * float(i);
        // Has to be set again for each finger, because the knuckle at the end of the loop switches
        // to metal.
        b.Plain(Lit(hide, 1.15f), 0.4f);
        // The finger rises from the back of the hand, bends at the second point, where the knuckle
        // sits, and curls down in front.
        b.Pipe({{x, 0.42f, -0.1f}, {x, 0.5f, 0.3f}, {x, 0.2f, 0.52f}, {x, -0.02f, 0.42f}}, {0.13f, 0.15f, 0.14f, 0.1f});
        b.Metal(b.Ink(1, Steel));
        b.Ball({x, 0.5f, 0.3f}, {0.13f, 0.13f, 0.12f});
    }
    b.Plain(Lit(hide, 1.15f), 0.4f);
    b.Pipe({{0.56f, -0.15f, 0.2f}, {0.45f, 0.02f, 0.55f}, {0.05f, 0.02f, 0.6f}}, {0.16f, 0.15f, 0.11f});
    b.Metal(b.Ink(1, Steel));
    for (const float y : {-0.88f, -0.58f})
        b.Loop({0, y, 0}, 0.45f, 0.06f, Quat::Euler(90, 0, 0));
});

const Ware shield("shield", [](Bench& b) {    // face, metal
    b.Turn = Quat::Euler(-6, 20, 0);
    const Color face = b.Ink(0, Wood);
    // The material is guessed from the colour. Wood has red 0.58 against blue 0.22 * 1.4 = 0.31
    // and stays plain; Steel has 0.74 against 1.15 and becomes metal. A new face colour can
    // therefore change the surface as well.
    b.Of(face.R > face.B * 1.4f ? Stuff::Plain : Stuff::Metal, face, 0.3f);
    const Matrix seen = b.Shape.Place;
    // Lays the lathe's axis towards the viewer. It is multiplied onto the old place, which holds
    // the mirror, and undone before the rim is added, since Loop already faces the viewer.
    b.Shape.Place = seen * Matrix::Of({}, Quat::Euler(90, 0, 0), {1, 1, 1});
    // Eight light bands round the face. The profile runs from the rim, v 0, to the centre, v 1, so
    // the bands are half as strong in the middle.
    b.Shape.Paint = [=](float u, float v) { return Lit(face, 0.9f + 0.16f * std::cos(u * Icons::Turn * 8) * (1 - v * 0.5f)); };
    b.Lathe({{0.94f, 0}, {0.7f, 0.16f}, {0.35f, 0.27f}, {0, 0.3f}});
    b.Shape.Place = seen;
    b.Metal(b.Ink(1, Steel));
    b.Loop({0, 0, 0}, 0.95f, 0.09f);
    b.Ball({0, 0, 0.26f}, {0.25f, 0.25f, 0.2f});
    // The studs sit at radius 0.68 and z 0.16, where the profile above has its point {0.7, 0.16}.
    // If the dome changes, they have to move with it.
    for (int i = 0; i < 8; i++)
        b.Ball({std::cos(float(i) * Icons::Turn / 8) * 0.68f, std::sin(float(i) * Icons::Turn / 8) * 0.68f, 0.16f}, 0.06f);
});

void Torso(Bench& b, const Color& cloth, float hem)
{
    b.Plain(cloth);
    // The rings go from the hem upwards, so hem has to stay below the waist at -0.3. The callers
    // pass -0.95 for the long shirt and -0.7 for the vest.
    b.Shape.Sheet(Figures::Tube({{{0, hem, 0}, 0.66f, 0.4f, 0.2f},
                                 {{0, -0.3f, 0}, 0.5f, 0.34f, 0.2f},
                                 {{0, 0.25f, 0}, 0.6f, 0.36f, 0.2f},
                                 {{0, 0.66f, 0}, 0.5f, 0.3f, 0.2f},
                                 {{0, 0.82f, 0}, 0.22f, 0.2f}}),
                  28, 20);
}

void Collar(Bench& b, const Color& edge)
{
    b.Plain(edge);
    for (const float side : {-1.0f, 1.0f})
        b.Pipe({{side * 0.22f, 0.86f, 0.05f},
                {side * 0.13f, 0.6f, 0.33f},
                {-side * 0.08f, 0.12f, 0.39f},
                {-side * 0.2f, -0.2f, 0.36f}},
               {0.06f, 0.06f});
}

const Ware shirt("shirt", [](Bench& b) {    // cloth, edges
    const Color cloth = b.Ink(0, Bone), edge = b.Ink(1, Leather);
    Torso(b, cloth, -0.95f);
    for (const float side : {-1.0f, 1.0f}) {
        b.Plain(Lit(cloth, 0.95f));
        b.Pipe({{side * 0.36f, 0.6f, 0}, {side * 0.74f, 0.3f, 0}, {side * 1.02f, -0.2f, 0.05f}}, {0.2f, 0.22f, 0.26f});
        b.Plain(edge);
        // The same point as the end of the sleeve, tilted by 30 degrees to its own side to follow
        // the slant of the arm.
        b.Loop({side * 1.02f, -0.2f, 0.05f}, 0.25f, 0.05f, Quat::Euler(90, 0, side * 30));
    }
    Collar(b, edge);
    b.Plain(edge, 0.4f);
    // The oval of 0.68 is the waist's depth over its width, 0.34 / 0.5. It acts before the turn
    // that lays the loop flat, so it shortens the belt from front to back and not in height.
    b.Loop({0, -0.3f, 0}, 0.53f, 0.09f, Quat::Euler(90, 0, 0), 0.68f);
});

const Ware vest("vest", [](Bench& b) {    // hide, laces
    const Color hide = b.Ink(0, Leather), lace = b.Ink(1, Paper);
    Torso(b, hide, -0.7f);
    b.Plain(Lit(hide, 0.66f));
    for (const float side : {-1.0f, 1.0f})
        b.Loop({side * 0.56f, 0.42f, 0}, 0.25f, 0.06f, Quat::Euler(0, 65, 0));
    b.Shape.Box({0, 0.1f, 0.37f}, {0.1f, 1.3f, 0.04f});
    b.Plain(lace);
    for (const float y : {0.5f, 0.2f, -0.1f, -0.4f})
        for (const float side : {-1.0f, 1.0f})
            b.Pipe({{side * 0.15f, y, 0.38f}, {-side * 0.15f, y - 0.2f, 0.38f}}, {0.03f, 0.03f});
    // A third colour, if there is one, goes to the studs.
    b.Metal(b.Ink(2, Steel));
    for (const float x : {-0.4f, 0.4f})
        for (const float y : {0.35f, -0.05f, -0.45f})
            b.Ball({x, y, 0.3f}, 0.06f);
});

const Ware hood("hood", [](Bench& b) {    // cloth, hem
    const Color cloth = b.Ink(0, {0.5f, 0.42f, 0.36f});
    b.Turn = Quat::Euler(0, -24, 0);
    b.Plain(cloth);
    b.Lathe({{0.85f, -0.95f}, {0.8f, -0.7f}, {0.5f, -0.35f}, {0.66f, 0.15f}, {0.6f, 0.6f}, {0.3f, 0.92f}, {0, 1.05f}});
    b.Plain(Dark, 0);
    // A dark, dull ball fills the opening and reads as the shadow inside the hood. The hem below
    // has nearly the same outline, 0.45 wide and 0.45 * 1.3 = 0.585 high, and hides its border;
    // resize them together.
    b.Ball({0, 0.16f, 0.3f}, {0.44f, 0.58f, 0.4f});
    // The default is taken from the cloth, so a hood given a single colour still gets a hem that
    // suits it.
    b.Plain(b.Ink(1, Lit(cloth, 1.35f)));
    b.Loop({0, 0.16f, 0.5f}, 0.45f, 0.09f, {}, 1.3f);
});

const Ware helm("helm", [](Bench& b) {    // metal, trim, plume
    b.Turn = Quat::Euler(4, -28, 0);
    const Color metal = b.Ink(0, Steel), trim = b.Ink(1, Gold);
    b.Metal(metal);
    b.Lathe({{0.68f, -0.1f}, {0.7f, 0.1f}, {0.58f, 0.5f}, {0.26f, 0.76f}, {0, 0.84f}});
    for (int i = 0; i < 3; i++)    // plates that guard the neck
        b.Shape.Sheet(
            [i](float u, float v) {
                // The angle covers 0.17 to 0.83 of a turn and leaves the front open for the face.
                // Each plate is 0.26 high but sits only 0.22 below the one above, so they overlap
                // by 0.04. The lower edge flares out by 0.09.
                const float a = (0.17f + 0.66f * u) * Icons::Turn, out = 0.7f + 0.07f * float(i) + 0.09f * (1 - v);
                return Vec3{std::sin(a) * out, -0.12f - 0.22f * float(i) - 0.26f * (1 - v), std::cos(a) * out};
            },
            24, 2);
    b.Metal(trim);
    b.Loop({0, -0.06f, 0}, 0.7f, 0.08f, Quat::Euler(90, 0, 0));
    b.Pipe({{0, -0.02f, 0.76f}, {0, 0.5f, 0.62f}, {0, 0.86f, 0.1f}}, {0.07f, 0.06f, 0.04f});
    b.Lathe({{0.12f, 0.78f}, {0.1f, 0.9f}, {0.05f, 1}, {0, 1.02f}});
    b.Plain(b.Ink(2, Scarlet));
    b.Pipe({{0, 0.95f, 0}, {0, 1.3f, -0.2f}, {0, 1.2f, -0.7f}, {0, 0.7f, -1}}, {0.05f, 0.16f, 0.17f, 0.02f});
});

const Ware beads("beads", [](Bench& b) {    // beads, the larger ones between
    for (int i = 0; i < 22; i++) {
        const float a = float(i) / 22 * Icons::Turn;
        // Bead 0 and every fourth after it are larger and take the second colour. The angle starts
        // at the bottom, so a large one hangs in the middle.
        b.Glazed(b.Ink(i % 4 == 0 ? 1 : 0, i % 4 == 0 ? Scarlet : Wood));
        b.Ball({std::sin(a) * 0.8f, -std::cos(a) * 0.92f, 0}, i % 4 == 0 ? 0.16f : 0.12f);
    }
});

const Ware pendant("pendant", [](Bench& b) {    // chain, jewel
    b.Metal(b.Ink(0, Gold));
    for (int i = 0; i < 26; i++) {
        // The half step leaves the lowest point free, with one bead on either side of it, for the
        // jewel to hang there.
        const float a = (float(i) + 0.5f) / 26 * Icons::Turn, x = std::sin(a) * 0.72f, y = -std::cos(a);
        // Below the middle the chain is drawn in, down to 0.65 of its width at y -1, which turns
        // the circle into a drop.
        b.Ball({x * (y < 0 ? 1 - y * y * 0.35f : 1), y * 0.78f + 0.3f, 0}, 0.07f);
    }
    b.Loop({0, -0.72f, 0.05f}, 0.3f, 0.08f, {}, 1.2f);
    b.Gem(b.Ink(1, Scarlet));
    // Multiplied onto the present place to keep the mirror. After the quarter turn the jewel's own
    // z runs along the height of the picture, so 1.2 there matches the oval of its setting.
    b.Shape.Place = b.Shape.Place * Matrix::Of({0, -0.72f, 0.05f}, Quat::Euler(90, 0, 0), {1, 1, 1.2f});
    b.Facets({{0.3f, 0}, {0.2f, 0.16f}, {0, 0.18f}}, 8);
});

const Ware ring("ring", [](Bench& b) {    // metal, jewel
    b.Turn = Quat::Euler(30, -30, 0);
    b.Metal(b.Ink(0, Gold));
    b.Loop({0, -0.1f, 0}, 0.72f, 0.15f);
    // With fewer than two colours it stays a plain band. The jewel has no default, and this check
    // is also what allows Colors[1] to be read directly below.
    if (b.Colors.size() < 2)
        return;
    b.Lathe({{0.16f, 0.6f}, {0.32f, 0.86f}, {0.3f, 0.92f}});
    b.Gem(b.Colors[1]);
    b.Facets({{0.2f, 0.8f}, {0.4f, 1}, {0.24f, 1.18f}, {0, 1.2f}}, 8);
});

const Ware boots("boots", [](Bench& b) {    // hide, cuff
    const Color hide = b.Ink(0, Leather), cuff = b.Ink(1, Paper);
    b.Turn = Quat::Euler(12, 0, 0);
    for (const float x : {-0.42f, 0.34f}) {
        const float z = x < 0 ? -0.35f : 0.25f;
        // The coordinates that follow are those of one boot. Put starts afresh each time, so the
        // second boot does not inherit the first one's place. The boot at negative x stands
        // further back and slightly higher, so that both can be seen.
        b.Put({x, x < 0 ? 0.06f : 0, z}, Quat::Euler(0, 58, 0));
        b.Plain(hide, 0.5f);
        b.Pipe({{0, -0.7f, -0.05f}, {0, -0.2f, -0.04f}, {0, 0.72f, 0}}, {0.24f, 0.23f, 0.32f});
        b.Ball({0, -0.74f, 0.2f}, {0.24f, 0.22f, 0.52f});
        b.Plain(Lit(hide, 0.5f));
        b.Shape.Box({0, -0.95f, 0.18f}, {0.42f, 0.09f, 0.92f});
        b.Plain(cuff);
        b.Loop({0, 0.7f, 0}, 0.3f, 0.11f, Quat::Euler(90, 0, 0));
        b.Metal(b.Ink(2, Gold));
        b.Loop({0, -0.42f, -0.02f}, 0.24f, 0.05f, Quat::Euler(80, 0, 0));
    }
});

const Ware cuff("cuff", [](Bench& b) {    // hide, metal
    b.Turn = Quat::Euler(24, 0, -24);
    const Color hide = b.Ink(0, Leather), metal = b.Ink(1, Steel);
    // Guessed from the colour, as for the shield but with another limit: Steel has blue 0.82
    // against 0.8 * 0.74 = 0.59 and becomes metal, Leather has 0.2 against 0.4 and stays plain.
    b.Of(hide.B > hide.R * 0.8f ? Stuff::Metal : Stuff::Plain, hide, 0.4f);
    // Climbs the outside, crosses the upper rim at 0.75 and comes back down inside to 0.1, so that
    // the tilted cuff shows an inner wall.
    b.Lathe({{0.46f, -0.8f}, {0.5f, -0.8f}, {0.56f, 0}, {0.72f, 0.75f}, {0.64f, 0.75f}, {0.5f, 0.1f}});
    b.Metal(metal);
    b.Loop({0, -0.76f, 0}, 0.5f, 0.07f, Quat::Euler(90, 0, 0));
    b.Loop({0, 0.74f, 0}, 0.7f, 0.08f, Quat::Euler(90, 0, 0));
    for (const float y : {-0.4f, 0.0f, 0.4f})
        b.Ball({0, y, 0.58f + 0.08f * y}, {0.13f, 0.13f, 0.08f});
});

const Ware bangle("bangle", [](Bench& b) {
    b.Turn = Quat::Euler(52, 0, -14);
    b.Metal(b.Ink(0, {0.8f, 0.55f, 0.3f}));
    b.Loop({}, 0.74f, 0.17f);
    // The studs are a lighter shade of the band's own colour. The default stands here a second
    // time and has to be changed in both places.
    b.Metal(Lit(b.Ink(0, {0.8f, 0.55f, 0.3f}), 1.25f));
    for (int i = 0; i < 12; i++)
        b.Ball({std::cos(float(i) * Icons::Turn / 12) * 0.78f, std::sin(float(i) * Icons::Turn / 12) * 0.78f, 0.15f}, 0.08f);
});

const Ware sash("sash", [](Bench& b) {    // cloth, threads
    const Color cloth = b.Ink(0, Scarlet), thread = b.Ink(1, Gold);
    b.Turn = Quat::Euler(28, 0, 0);
    b.Plain(cloth);
    // 24 stripes along v, with thread on the first 0.4 of each. The paint stays in force for the
    // two hanging ends, where v runs down their length; the Plain before the knot ends it.
    b.Shape.Paint = [=](float, float v) { return std::fmod(v * 24, 1.0f) < 0.4f ? thread : cloth; };
    b.Shape.Sheet(
        [](float u, float v) {
            // v goes round the waist and u round the band's cross-section, so the stripes lie
            // across the band.
            const float a = v * Icons::Turn;
            return Vec3{std::cos(a) * (0.86f + 0.06f * std::cos(u * Icons::Turn)), 0.25f + std::sin(u * Icons::Turn) * 0.2f,
                        std::sin(a) * (0.6f + 0.06f * std::cos(u * Icons::Turn))};
        },
        12, 60);
    b.Pipe({{0.1f, 0.2f, 0.7f}, {0.2f, -0.4f, 0.75f}, {0.34f, -1.1f, 0.7f}}, {0.11f, 0.12f, 0.15f}, 30);
    b.Pipe({{-0.1f, 0.2f, 0.7f}, {-0.16f, -0.3f, 0.75f}, {-0.24f, -0.85f, 0.7f}}, {0.11f, 0.12f, 0.15f}, 30);
    b.Plain(cloth);
    b.Ball({0, 0.24f, 0.7f}, {0.22f, 0.2f, 0.15f});
});

const Ware pauldron("pauldron", [](Bench& b) {    // plates, rims
    b.Turn = Quat::Euler(16, 20, -14);
    // From the lowest and widest plate up to the smallest. Each lower one reaches 0.16 further out
    // and is a shade darker, which sets the layers apart.
    for (int i = 2; i >= 0; i--) {
        const float y = -0.42f * float(i), out = 0.62f + 0.16f * float(i);
        b.Plain(Lit(b.Ink(0, Leather), 1.1f - 0.1f * float(i)), 0.6f);
        b.Shape.Sheet(
            [=](float u, float v) {
                // up stops at 0.9 of a quarter turn in the cosine, so the plate does not close at
                // the top. On the uppermost one the remaining gap is about 0.1 wide, and the last
                // ball covers it.
                const float a = (u - 0.5f) * 3.3f, up = v * Icons::Turn / 4;
                return Vec3{std::sin(a) * out * std::cos(up * 0.9f), y + std::sin(up) * 0.62f,
                            std::cos(a) * out * std::cos(up * 0.9f)};
            },
            24, 10);
        b.Metal(b.Ink(1, Gold));
        b.Shape.Sheet(
            [=](float u, float v) {
                // v follows the lower edge of the plate here and u goes round the rim. The 3.3 has
                // to equal the plate's, or the rim ends too early or too late.
                const float a = (v - 0.5f) * 3.3f, around = u * Icons::Turn;
                return Vec3{std::sin(a) * (out + 0.05f * std::cos(around)), y + 0.05f * std::sin(around),
                            std::cos(a) * (out + 0.05f * std::cos(around))};
            },
            8, 30);
    }
    b.Ball({0, 0.62f, 0.1f}, 0.12f);
});

const Ware whip("whip", [](Bench& b) {    // lash, grip
    b.Plain(b.Ink(0, Leather), 0.5f);
    std::vector<Vec3> lash;
    for (int i = 0; i < 30; i++) {
        // Half a radian per point makes about 2.3 coils. Each comes closer to the middle and
        // nearer to the viewer than the last, so the lash does not run through itself.
        const float a = float(i) * 0.5f, out = 0.8f - 0.012f * float(i);
        lash.push_back({std::cos(a) * out, std::sin(a) * out, 0.02f * float(i)});
    }
    // The default of 24 rows would leave only about ten for each coil and make it look angular.
    b.Pipe(lash, {0.09f, 0.07f, 0.03f}, 110);
    b.Plain(b.Ink(1, Scarlet), 0.4f);
    // The grip begins beside the first point of the lash, {0.8, 0, 0}, and covers its thick open
    // end.
    b.Pipe({{0.8f, -0.05f, 0}, {0.55f, -0.75f, 0.3f}, {0.2f, -1.15f, 0.3f}}, {0.1f, 0.13f, 0.12f});
    b.Metal(Gold);
    b.Ball({0.16f, -1.2f, 0.3f}, 0.16f);
});

}

}
