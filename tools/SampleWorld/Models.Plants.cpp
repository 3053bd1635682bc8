/*
 * Grows the trees, bushes, stones and small plants of the sample world from seeds, so that each
 * run gives the same shapes. Trees are made of Trunk, for trunk and boughs, and Crown, which
 * scatters Cards of leaves around a point. Most plants take a Grade, and their random draws are
 * arranged so that the grades of one plant look alike. Plants() builds the grades and links them
 * by name and distance, while the small things get a single shape.
 */
#include "Models.h"
#include "Atlas.h"
#include "Paint.h"

#include <cmath>
#include <numbers>

namespace SampleWorld {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;
const std::string Leaves = "World/Plants/bitki", Stone = "World/Plants/kaya";

const Color Snowy{0.92f, 1.2f, 1.26f, 1};    // takes the pink out of blossoms

/// How much goes into a model. Every grade has the same trunk and boughs.
enum Grade { Coarse, Usual, Fine };

/// A square that is lit as a part of a ball around `heart`.
void Card(Shape& to, const Vec3& middle, const Vec3& right, const Vec3& up, const Vec3& heart, float light)
{
    // The tint is put back afterwards, since Crown sets it once for all its cards. Without that
    // the light of each card would be multiplied onto the next.
    const Color before = to.Tint;
    to.Tint = Shade(before, light);
    to.Quad(middle - right - up, middle - right + up, middle + right + up, middle + right - up);
    to.Tint = before;
    to.Round(4, heart);
}

/// Leaves on a ball that is flattened by `flat`.
void Crown(Shape& to, Grade grade, const Rect& picture, const Color& tint, const Vec3& heart, float radius, float flat, int cards,
           Chance& ofTree)
{
    // One row for each Grade, in the order of the enum. Cards multiplies the wanted number, the
    // rest are shares of the radius: 11 cards become 5 large ones, 33 or 55, and the fine ones
    // reach out to the full radius.
    constexpr struct {
        float Cards, Size, Nearest, Farthest;
    } grades[] = {{0.42f, 0.98f, 0.3f, 0.42f}, {3, 0.5f, 0.4f, 0.85f}, {5, 0.38f, 0.4f, 1}};
    const auto& look = grades[grade];
    // A crown takes a single draw from its tree, however many cards it has. If it drew from
    // `ofTree` directly, the boughs that follow would stand elsewhere in each grade.
    Chance chance(uint32_t(ofTree.Of(1 << 20)));
    to.With(picture, tint);
    const int count = int(std::ceil(float(cards) * look.Cards));
    // `up` falls in even steps from nearly 1 to nearly -0.45, so the underside stays open and the
    // root below never gets a negative number. With 5 cards it is 0.855, 0.565, 0.275, -0.015 and
    // -0.305.
    for (int i = 0; i < count; i++) {
        // Spread evenly, so that few cards leave no gap.
        const float up = 1 - 1.45f * (float(i) + 0.5f) / float(count), turn = float(i) * 2.4f + chance(),
                    side = std::sqrt(1 - up * up);
        const Vec3 way{std::cos(turn) * side, up, std::sin(turn) * side};
        const float out = chance(), size = radius * look.Size * chance(0.88f, 1.12f);
        const Vec3 at = heart + Vec3{way.X, way.Y * flat, way.Z} * (radius * std::lerp(look.Nearest, look.Farthest, out));
        // Cards look outwards with some disorder. The few coarse ones get less of it, as one seen
        // from its edge would leave a hole.
        const Vec3 facing =
            (way + Vec3{chance(-1, 1), chance(-0.4f, 0.6f), chance(-1, 1)} * (grade == Coarse ? 0.5f : 1.3f)).Normalized();
        const Quat lie = Quat::Look(facing) * Quat::Euler(0, 0, chance(-35, 35));
        const float shade = grade == Coarse ? 1 : 0.84f + 0.24f * out;    // little light gets inside
        // The point that the light is reckoned from lies almost a radius below the heart, so that
        // cards are lit more from above, even low in the crown.
        Card(to, at, lie * Vec3{size, 0, 0}, lie * Vec3{0, size, 0}, heart - Vec3{0, radius * 0.95f, 0},
             (0.9f + 0.12f * way.Y) * shade);
    }
}

/// A bent trunk; returns its upper end.
Vec3 Trunk(Shape& to, Grade grade, const Vec3& foot, const Vec3& top, float radius, float bend, int sides = 5)
{
    to.With(Atlas::TreeBark);
    // Both sines are zero at the ends, so the bend moves the middle but the trunk still ends at
    // `top`. Crowns and boughs rely on that.
    const auto at = [&](float t) {
        return Zelk::Engine::Lerp(foot, top, t) + Vec3{std::sin(t * Turn / 2) * bend, 0, std::sin(t * Turn) * bend * 0.4f};
    };
    // Three sides mark a bough, so a main trunk has to ask for more.
    const bool isBough = sides == 3;
    // The crown hides it from afar. The end is still returned as if it had been built.
    if (grade == Coarse && isBough)
        return at(1);
    const int around[] = {3, sides, sides * 2}, along[] = {2, isBough ? 1 : 3, isBough ? 2 : 8};
    to.Sheet(around[grade], along[grade], [&](float u, float v) {
        // The foot swells in three lobes that fade out a quarter of the way up. A trunk of radius
        // 0.27 is 0.34 to 0.47 wide at the foot and 0.12 at the top.
        const float angle = u * Turn, roots = Smooth(0.25f, 0, v) * (0.5f + 0.25f * std::sin(angle * 3));
        const float wide = radius * (1 - 0.55f * v) * (1 + roots);
        return at(v) + Vec3{std::cos(angle) * wide, 0, std::sin(angle) * wide};
    });
    return at(1);
}

Shape Broadleaf(Grade grade, uint32_t seed, const Rect& picture, const Color& tint, float height)
{
    Shape shape;
    Chance chance(seed);
    const Vec3 top = Trunk(shape, grade, {0, -0.3f, 0}, {chance(-0.4f, 0.4f), height * 0.52f, chance(-0.4f, 0.4f)}, 0.27f,
                           chance(-0.4f, 0.4f));
    // For a height of 7 the trunk ends at 3.64 and the heart lies at 4.83. With a radius of 2.52,
    // flattened by 0.72, the crown reaches about 6.6, and its cards stick out a little further.
    Crown(shape, grade, picture, tint, top + Vec3{0, height * 0.17f, 0}, height * 0.36f, 0.72f, 11, chance);
    for (int i = 0; i < 2; i++) {
        const float angle = chance() * Turn + float(i) * 2.6f;
        const Vec3 heart =
            top + Vec3{std::cos(angle) * height * 0.25f, height * chance(-0.02f, 0.1f), std::sin(angle) * height * 0.25f};
        // The bough ends in the heart of its own smaller crown, so both must use the same point.
        Trunk(shape, grade, Zelk::Engine::Lerp({0, 0, 0}, top, 0.68f), heart, 0.1f, 0, 3);
        Crown(shape, grade, picture, Shade(tint, 0.96f), heart, height * 0.23f, 0.75f, 6, chance);
    }
    return shape;
}

/// It has died long ago.
Shape BareTree(Grade grade, uint32_t seed, float height)
{
    Shape shape;
    Chance chance(seed);
    const Vec3 top = Trunk(shape, grade, {0, -0.3f, 0}, {chance(-0.5f, 0.5f), height * 0.6f, chance(-0.5f, 0.5f)}, 0.26f, 0.5f);
    // Boughs leave the trunk from 0.55 to 0.97 of its height, each turned by 2.4 radians from the
    // last, so that none stands right above its neighbour.
    for (int i = 0; i < 7; i++) {
        const float angle = float(i) * 2.4f, t = 0.55f + 0.07f * float(i);
        const Vec3 from = Zelk::Engine::Lerp({0, 0, 0}, top, std::min(t, 1.0f)),
                   end =
                       from
                       + Vec3{std::cos(angle) * height * 0.26f, height * chance(0.14f, 0.34f), std::sin(angle) * height * 0.26f};
        // Built as Usual in every grade: Trunk leaves out coarse boughs, and here no leaves would
        // hide that. Only the twigs below are dropped, and they draw no chance, so the boughs stay
        // the same.
        Trunk(shape, Usual, from, end, 0.12f, chance(-0.3f, 0.3f), 3);
        if (grade != Coarse)
            Trunk(shape, Usual, Zelk::Engine::Lerp(from, end, 0.6f), end + Vec3{std::sin(angle), 0.3f, std::cos(angle)} * 0.9f,
                  0.06f, 0, 3);
    }
    return shape;
}

/// Flat clouds of needles on a bent trunk.
Shape Pine(Grade grade, uint32_t seed, float height, const Rect& picture = Atlas::Needles, const Color& tint = {})
{
    Shape shape;
    Chance chance(seed);
    const float bend = chance(0.5f, 0.9f) * (seed % 2 ? 1.0f : -1.0f);
    const Vec3 top = Trunk(shape, grade, {0, -0.3f, 0}, {bend * 0.6f, height * 0.84f, 0.2f}, 0.26f, -bend);
    // Follows the curve that Trunk makes with -bend, apart from its slight sway along Z. If the
    // curve in Trunk changes, this must too, or the boughs will start beside the trunk.
    const auto trunkAt = [&](float t) {
        return Zelk::Engine::Lerp({0, 0, 0}, top, t) - Vec3{std::sin(t * Turn / 2) * bend, 0, 0};
    };
    constexpr int Clouds = 6;
    for (int i = 0; i < Clouds; i++) {
        const float t = 0.42f + 0.58f * float(i) / (Clouds - 1), angle = float(i) * 2.5f + chance(-0.4f, 0.4f);
        // The last cloud sits on the tip, with no distance and so no bough. At a height of 8 the
        // lowest one is 1.6 away with a radius of 1.4, and the one on the tip has a radius of
        // 1.12.
        const float away = height * (i == Clouds - 1 ? 0 : 0.19f * (1.3f - t * 0.6f)), size = height * (0.2f - 0.06f * t);
        const Vec3 heart = trunkAt(t) + Vec3{std::cos(angle) * away, size * 0.15f, std::sin(angle) * away};
        if (away > 0)
            Trunk(shape, grade, trunkAt(t - 0.08f), heart, 0.08f, 0, 3);
        Crown(shape, grade, picture, Shade(tint, 0.84f + 0.2f * t), heart, size, 0.36f, i == Clouds - 1 ? 6 : 5, chance);
    }
    return shape;
}

/// Twigs arch out of the crown and hang down from there.
Shape WillowTree(Grade grade)
{
    Shape shape;
    Chance chance(41);
    const Vec3 top = Trunk(shape, grade, {0, -0.3f, 0}, {0.5f, 4, 0.2f}, 0.36f, 0.5f, 6);
    Crown(shape, grade, Atlas::Foliage, {1.08f, 1.04f, 0.8f, 1}, top + Vec3{0, 1, 0}, 2.1f, 0.6f, 9, chance);
    // Each curtain takes the same number of draws, so the 9 coarse ones are the first 9 of the
    // other grades.
    const int curtains = grade == Fine ? 36 : grade == Usual ? 15 : 9;
    constexpr float Bend = 0.66f;    // of the picture that hangs straight
    for (int i = 0; i < curtains; i++) {
        const float angle = float(i) * 2.4f, away = chance(1.7f, 2.9f), hang = chance(2, 3);
        const Vec3 out{std::cos(angle), 0, std::sin(angle)}, side{-out.Z * 0.8f, 0, out.X * 0.8f};
        const Vec3 begin = top + out * (away * 0.3f) + Vec3{0, chance(1.5f, 1.9f), 0},
                   bend = top + out * away + Vec3{0, chance(0.3f, 0.7f), 0};
        const Vec3 end = bend + out * 0.15f - Vec3{0, hang, 0};
        const Color tint = Shade({1, 1, 1, 1}, chance(0.84f, 1.06f));
        const Rect& all = Atlas::Willow;
        shape.With({all.X, all.Y, all.Width, all.Height * Bend}, tint);
        // Two quads make one curtain: this one hangs, the next climbs back to the crown and
        // narrows to 0.4. They meet at `bend`, where both show the picture at the same height, so
        // no seam is seen.
        shape.Quad(end - side, bend - side, bend + side, end + side);
        shape.With({all.X, all.Y + all.Height * Bend, all.Width, all.Height * (1 - Bend)}, tint);
        shape.Quad(bend - side, begin - side * 0.4f, begin + side * 0.4f, bend + side);
        shape.Round(8, top - Vec3{0, 1, 0});
    }
    return shape;
}

Shape BambooGrove()
{
    Shape shape;
    Chance chance(43);
    for (int i = 0; i < 7; i++) {
        // The root spreads the stems evenly over the ground: the first stands in the middle, the
        // seventh 0.83 away.
        const float angle = float(i) * 2.4f, away = 0.34f * std::sqrt(float(i)), height = chance(4.6f, 6.8f);
        const Vec3 foot{std::cos(angle) * away, -0.2f, std::sin(angle) * away},
            lean{std::cos(angle) * 0.7f, height, std::sin(angle) * 0.7f};
        shape.With(Atlas::LotusLeaf, {1.15f, 1.12f, 0.7f, 1});
        // Must come after With, which chooses the whole leaf.
        shape.Uv = {0.95f, 0.03f, 0.02f, 0.02f};    // plain green in the middle of the leaf
        shape.Beam(foot, foot + lean, 0.07f, 0.07f);
        for (int leaf = 0; leaf < 4; leaf++) {
            const Vec3 at = foot + lean * (0.5f + 0.16f * float(leaf)),
                       side = Quat::Euler(0, chance(0, 360), chance(-14, 14)) * Vec3{0.72f, 0, 0};
            shape.With(Atlas::BambooLeaves, Shade({1, 1, 1, 1}, 0.78f + 0.08f * float(leaf)));
            const Vec3 up{0, 0.62f, 0};
            shape.Quad(at - side - up, at - side + up, at + side + up, at + side - up);
            shape.Round(4, {0, height * 0.4f, 0});
        }
    }
    return shape;
}

Shape Bush(Grade grade, const Rect& picture, const Color& tint, uint32_t seed)
{
    Shape shape;
    Chance chance(seed);
    Crown(shape, grade, picture, tint, {0, 0.34f, 0}, 0.8f, 0.66f, 8, chance);
    return shape;
}

Shape Boulder(uint32_t seed, const Vec3& size, int columns, int rows)
{
    Shape shape;
    shape.With({0, 0, 1, 1}, {1, 1, 1, 1});
    const auto place = [&](float u, float v) {
        // Runs from about 43 degrees below the middle to just past the top, so the stone is open
        // underneath and has to stand in the ground.
        const float around = u * Turn, up = (v - 0.32f) * Turn / 2 * 0.74f;
        const Vec3 way{std::cos(around) * std::cos(up), std::sin(up), std::sin(around) * std::cos(up)};
        const float bump = 0.66f + 0.6f * Noise(way.X * 1.6f + 5, way.Y * 1.6f + way.Z * 1.9f + 5, 64, seed);
        const float clefts = std::abs(Noise(way.X * 3.5f + way.Y * 2 + 9, way.Z * 3.5f - way.Y * 3 + 9, 64, seed + 1) - 0.5f);
        // Near the top the noise gives way to a fixed 0.94, so that the points of the last ring
        // close the stone smoothly.
        return Vec3{way.X * size.X, way.Y * size.Y, way.Z * size.Z}
               * std::lerp(bump + 0.24f * clefts - 0.05f, 0.94f, Smooth(0.85f, 1, v));
    };
    // The picture goes round twice. It has to be a whole number of times, or a seam would show
    // where u = 1 meets u = 0.
    shape.Sheet(columns, rows, place, [&](float u, float v) { return Vec2{u * 2, v}; });
    return shape;
}

Shape Boulder(Grade grade, uint32_t seed, const Vec3& size)
{
    // The surface depends on u, v and the seed alone, so a grade changes how finely the same stone
    // is sampled, not its form.
    constexpr int columns[] = {5, 8, 24}, rows[] = {3, 5, 14};
    return Boulder(seed, size, columns[grade], rows[grade]);
}

Shape Rocks(Grade grade)
{
    Shape shape;
    shape.Add(Boulder(grade, 3, {1.3f, 1.5f, 1.1f}));
    shape.Add(Boulder(grade, 7, {0.8f, 0.7f, 0.9f}), Placed({1.3f, -0.1f, 0.5f}, 40));
    shape.Add(Boulder(grade, 9, {0.5f, 0.4f, 0.5f}), Placed({-0.9f, -0.05f, 1.1f}, 100));
    return shape;
}

/// To be strewn by the thousand. It stands on its origin, since the game sinks it into the ground.
Shape Pebble(uint32_t seed, const Vec3& size)
{
    Shape shape;
    // Boulder puts its origin inside the stone, with the rim below it; the lift brings that rim up
    // to about the ground.
    shape.Add(Boulder(seed, size, 6, 3), Placed({0, 0.32f, 0}), {1.2f, 1.2f, 1.2f, 1});
    return shape;
}

/// Three rows of it, three long, waist-high and ripe: sheaves that face every way, since cards vanish when seen from their edge.
Shape Grain()
{
    constexpr int rows = 3, sheaves = 5;
    constexpr float side = 3, apart = side / sheaves;
    Shape shape;
    const Rect& all = Atlas::Willow;    // what hangs from a willow stands here
    // The negative height turns the picture upside down.
    shape.With({all.X, all.Y + all.Height * 0.98f, all.Width, -all.Height * 0.4f}, {1.5f, 1.02f, 1, 1});
    for (int i = 0; i < rows * sheaves; i++)
        for (const float turn : {20.0f, 110.0f}) {
            const Quat lie = Quat::Euler(0, turn + 37 * float(i), 0);
            // Sheaves stand at x = -1.2 to 1.2 in steps of 0.6, and rows at z = -1, 0 and 1. That
            // leaves half a step at each edge, so patches laid 3 apart go on without a break.
            const Vec3 foot{apart * (float(i % sheaves) + 0.5f) - side / 2, 0, float(i / sheaves - 1) * side / rows},
                wide = lie * Vec3{0.46f, 0, 0}, top = foot + lie * Vec3{0, 0.9f, 0.14f};
            shape.Quad(foot - wide, top - wide * 1.2f, top + wide * 1.2f, foot + wide);
        }
    // Two cards of four points for each sheaf, 120 in all, so this must change with the loop. The
    // far point below makes the light fall on them almost as on flat ground.
    shape.Round(rows * sheaves * 8, {0, -3, 0});
    return shape;
}

/// Lies on the water.
Shape LotusPatch()
{
    Shape shape;
    Chance chance(47);
    for (int i = 0; i < 11; i++) {
        const float angle = chance() * Turn, away = std::sqrt(chance()) * 2, size = chance(0.3f, 0.55f), turn = chance(0, 360);
        // Each leaf lies 0.006 above the last, since leaves that overlap at one height would
        // flicker.
        const Vec3 at{std::cos(angle) * away, 0.02f + 0.006f * float(i), std::sin(angle) * away};
        const Vec3 x = Quat::Euler(0, turn, 0) * Vec3{size, 0, 0}, z = Quat::Euler(0, turn, 0) * Vec3{0, 0, size};
        shape.With(Atlas::LotusLeaf, Shade({1, 1, 1, 1}, chance(0.85f, 1.08f)));
        shape.Quad(at - x - z, at - x + z, at + x + z, at + x - z);
        // Leaves 0, 3, 6 and 9 carry a flower: one flat card at 0.26 above the leaf and two
        // upright ones that cross.
        if (i % 3)
            continue;
        const Vec3 up{0, 0.26f, 0};
        shape.With(Atlas::Lotus);
        shape.Quad(at + up - x * 0.5f - z * 0.5f, at + up - x * 0.5f + z * 0.5f, at + up + x * 0.5f + z * 0.5f,
                   at + up + x * 0.5f - z * 0.5f);
        for (const Vec3& side : {x, z})
            shape.Quad(at - side * 0.45f + Vec3{0, 0.02f, 0}, at + up * 1.7f - side * 0.45f, at + up * 1.7f + side * 0.45f,
                       at + side * 0.45f + Vec3{0, 0.02f, 0});
    }
    return shape;
}

/// What grows in meadows: one tuft, whose three sides lean outwards so that it is seen from above too.
Shape Tuft()
{
    Shape shape;
    shape.With({0, 0, 1, 1});
    for (const float turn : {0.0f, 120.0f, 240.0f}) {
        const Quat lie = Quat::Euler(0, turn, 0);
        const Vec3 side = lie * Vec3{0.54f, 0, 0}, foot = lie * Vec3{0, -0.03f, 0.06f}, top = lie * Vec3{0, 0.36f, 0.26f};
        shape.Quad(foot - side, top - side, top + side, foot + side);
    }
    return shape;
}

}

std::vector<Model> Plants()
{
    std::vector<Model> all;
    const auto add = [&](std::string name, Shape shape, std::string material = Leaves) {
        all.push_back({std::move(name), std::move(shape), {std::move(material)}});
    };
    // The model of the maps, and the one that higher tiers put in its place. Both get plainer with the distance.
    const auto graded = [&](const std::string& name, float fineUntil, const std::function<Shape(Grade)>& make,
                            const std::string& material = Leaves) {
        // With 26 the fine model gives way to the usual one at 26 and to the coarse one at 67.6.
        // The usual model changes at 67.6 too, so both tiers look the same from there on.
        const float usualUntil = fineUntil * 2.6f;
        add(name + "Uzak", make(Coarse), material);
        all.push_back({name, make(Usual), {material}, {{name + "Uzak", usualUntil}}});
        // The links go by name, so the endings must match the names given above. The fine model
        // also needs a second material, called like the first with "_ince" after it, for leaves as
        // well as stone.
        all.push_back({name + "Ince", make(Fine), {material + "_ince"}, {{name, fineUntil}, {name + "Uzak", usualUntil}}});
    };
    graded("Agac1", 26, [](Grade grade) { return Broadleaf(grade, 3, Atlas::Foliage, {1, 1, 1, 1}, 7); });
    graded("Agac2", 26, [](Grade grade) { return Broadleaf(grade, 8, Atlas::Foliage, {1.12f, 0.98f, 0.72f, 1}, 6); });
    graded("Kiraz1", 26, [](Grade grade) { return Broadleaf(grade, 5, Atlas::Blossom, {1, 1, 1, 1}, 5.6f); });
    graded("Kiraz2", 26, [](Grade grade) { return Broadleaf(grade, 11, Atlas::Blossom, {1, 0.94f, 0.95f, 1}, 4.8f); });
    graded("Cam1", 26, [](Grade grade) { return Pine(grade, 3, 8); });
    graded("Cam2", 26, [](Grade grade) { return Pine(grade, 5, 6.4f); });
    graded("KarCam1", 26, [](Grade grade) { return Pine(grade, 3, 8, Atlas::Blossom, Snowy); });
    graded("KarCam2", 26, [](Grade grade) { return Pine(grade, 5, 6.4f, Atlas::Blossom, Snowy); });
    graded("KarAgac", 26, [](Grade grade) { return Broadleaf(grade, 8, Atlas::Blossom, Snowy, 5); });
    graded("KuruAgac", 26, [](Grade grade) { return BareTree(grade, 17, 6.4f); });
    graded("Sogut", 30, WillowTree);
    graded("Cali", 16, [](Grade grade) { return Bush(grade, Atlas::Foliage, {0.94f, 1, 0.9f, 1}, 5); });
    graded("Acelya", 16, [](Grade grade) { return Bush(grade, Atlas::Blossom, {1, 0.82f, 0.86f, 1}, 7); });
    graded("Kaya1", 22, Rocks, Stone);
    graded("Kaya2", 30, [](Grade grade) { return Boulder(grade, 21, {2.6f, 2.2f, 2}); }, Stone);
    add("Bambu", BambooGrove());
    add("Ekin", Grain());
    add("Nilufer", LotusPatch());
    add("Cakil", Pebble(13, {0.5f, 0.36f, 0.42f}), Stone);
    add("Cakil2", Pebble(15, {0.5f, 0.42f, 0.34f}), Stone);
    add("Cim", Tuft(), "World/Plants/cim");
    return all;
}

}
