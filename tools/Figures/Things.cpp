/*
 * Models the things that lie about in the world, each as a figure with a single bone. Things names
 * them and hands Thing a function that fills one Shape; Thing binds that shape to the bone first
 * and finishes the figure afterwards. The builders work in metres with the ground at y 0, and set
 * ink or paint before the sheets it is meant for, since a Shape keeps its settings until they are
 * changed.
 */
#include "Things.h"

#include "SampleWorld/Paint.h"
#include "Weapons.h"

#include <cmath>
#include <numbers>

namespace Figures {

using SampleWorld::Smooth;

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;
const Color Wood = Color::Of(142, 96, 62), Iron = Color::Of(96, 98, 108), Gold = Color::Of(226, 180, 90);

/// A thing hangs on one bone.
Figure Thing(std::string name, const char* piece, const std::function<void(Shape&)>& build)
{
    // The skin has to be set before `build` runs, because it holds only for what is added later.
    // Finish comes last, when the shape is complete.
    Figure thing;
    thing.Name = std::move(name);
    thing.Skeleton.Add("Bip01", -1, {0, 0, 0});
    Shape& shape = thing.Add(std::string(piece) + "_001|thing");
    shape.Skin = Only(0);
    build(shape);
    thing.Finish();
    return thing;
}

void Purse(Shape& s)
{
    const Color cloth = Color::Of(176, 96, 60);
    // Six soft folds around: light swings by 0.06 either way, on top of a rise from 0.8 at the
    // bottom to 1.05 at the top.
    s.Paint = [=](float u, float v) { return Lit(cloth, 0.8f + 0.25f * v + 0.06f * std::cos(u * Turn * 6)); };
    s.Sheet(Tube({{{0, 0, 0}, 0.1f, 0.1f},
                  {{0, 0.05f, 0}, 0.15f, 0.14f},
                  {{0, 0.13f, 0}, 0.13f, 0.12f},
                  {{0, 0.19f, 0}, 0.05f, 0.05f},
                  {{0, 0.21f, 0}, 0.045f, 0.045f},
                  {{0, 0.26f, 0}, 0.09f, 0.085f}}),
            12, 9);
    s.Ink(Gold, Lit(Gold, 1.2f));
    // A cord around the neck of the purse. Its radius of 0.058 to 0.066 keeps it outside the
    // cloth, which is about 0.05 wide there.
    s.Sheet(Tube({{{0, 0.185f, 0}, 0.058f, 0.058f}, {{0, 0.2f, 0}, 0.066f, 0.066f}, {{0, 0.215f, 0}, 0.058f, 0.058f}}), 10, 2);
    for (const Vec3& at : {Vec3{0.16f, 0.012f, 0.08f}, Vec3{0.1f, 0.012f, 0.16f}, Vec3{-0.14f, 0.012f, 0.12f}}) {
        // A sheet is seen from its outside only, so a coin needs two discs with opposite normals.
        // Just the upper one is domed.
        s.Disc(at, {0.1f, 1, 0.1f}, 0.036f, 8, 0.006f);
        s.Disc(at, {-0.1f, -1, -0.1f}, 0.036f, 8);
    }
}

void Standard(Shape& s)    // the flag of the battlefield
{
    constexpr Color Silk{0.95f, 0.72f, 0.2f}, Hem{0.66f, 0.13f, 0.09f};
    s.Ink(Lit(Iron, 0.9f), Lit(Iron, 1.3f));
    s.Box({0, 0.12f, 0}, {0.5f, 0.24f, 0.5f});
    s.Ink(Lit(Wood, 0.75f), Wood);
    s.Box({0, 1.6f, 0}, {0.07f, 3.2f, 0.07f});
    s.Ink(Silk);
    s.Ball({0, 3.3f, 0}, {0.08f, 0.18f, 0.08f}, 6, 4);
    s.Paint = [&](float u, float v) {
        // A hem along the upper and lower tenth and a disc in the middle. The factor 1.4 makes up
        // for the cloth being longer than it is high: the disc reaches about 0.22 up and 0.19
        // sideways.
        return v < 0.1f || v > 0.9f || std::hypot((u - 0.5f) * 1.4f, v - 0.5f) < 0.2f ? Hem : Silk;
    };
    const Surface cloth = [](float u, float v) {
        // Cuts the swallowtail: nothing at the upper and lower edge, 0.35 at half height, so the
        // cloth is 1.7 long at its edges and 1.35 in the middle.
        const float notch = 0.35f * (1 - std::abs(2 * v - 1));
        // Sag and wave both grow with u, which leaves the cloth straight where it meets the pole.
        return Vec3{u * (1.7f - notch), 2 + 1.1f * v - 0.15f * u * u, 0.14f * u * std::sin(u * 1.5f * Turn)};
    };
    s.Sheet(cloth, 14, 12);
    // The back of the flag is the same cloth with u reversed, which turns its outside the other
    // way. The paint is symmetric in u, so hem and disc fall on the same places on both sides.
    s.Sheet([&](float u, float v) { return cloth(1 - u, v); }, 14, 12);
}

void Coffer(Shape& s)
{
    s.Ink(Lit(Wood, 0.75f), Wood);
    s.Box({0, 0.19f, 0}, {0.78f, 0.38f, 0.5f});
    s.Paint = [](float u, float) { return Lit(Wood, 0.85f + 0.25f * std::sin(u * Turn / 2)); };
    const Surface lid = [](float u, float v) {
        // Half an ellipse from the front edge (v 0, z 0.26) over the top (y 0.55) to the back
        // edge. Here x falls as u grows, so the lid itself is added with 1 - u to face outwards.
        return Vec3{0.4f - 0.8f * u, 0.38f + 0.17f * std::sin(v * Turn / 2), 0.26f * std::cos(v * Turn / 2)};
    };
    s.Sheet([&](float u, float v) { return lid(1 - u, v); }, 1, 8);
    for (const float side : {0.0f, 1.0f})
        s.Sheet(
            [&](float u, float v) {
                // Closes the two ends below the arch. The left one runs the other way around, or
                // it would be seen from inside. Eight columns match the eight rows of the lid, so
                // their edges meet.
                const Vec3 at = lid(side, side > 0 ? 1 - u : u);
                return Vec3{at.X, 0.38f + (at.Y - 0.38f) * v, at.Z};
            },
            8, 1);
    s.Ink(Lit(Iron, 0.9f), Lit(Iron, 1.3f));
    for (const float x : {-0.3f, 0.0f, 0.3f}) {
        s.Box({x, 0.2f, 0}, {0.05f, 0.4f, 0.525f});
        s.Sheet(
            [=](float u, float v) {
                const Vec3 at = lid(0, v);
                // The iron lies a little above the wood, by 0.012 at the top and 3 percent in
                // depth; at the same height the two surfaces would fight for the same pixels.
                return Vec3{x - 0.025f + 0.05f * u, at.Y + 0.012f * std::sin(v * Turn / 2), at.Z * 1.03f};
            },
            1, 8);
    }
    s.Ink(Gold, Lit(Gold, 1.2f));
    s.Box({0, 0.36f, 0.275f}, {0.12f, 0.13f, 0.03f});
}

void Herbs(Shape& s)
{
    SampleWorld::Chance chance(5);
    for (int i = 0; i < 26; i++) {
        // Steps of the golden angle, about 137.5 degrees, keep leaves from lining up. From the
        // first to the last they reach further out (0.05 to 0.35) and stand lower (0.42 to 0.195).
        const float angle = float(i) * 2.39996f, out = 0.05f + 0.012f * float(i), high = 0.42f - 0.009f * float(i);
        const Vec3 way{std::cos(angle), 0, std::sin(angle)}, root = way * out * 0.25f;
        const Color leaf = Mixed(Color::Of(78, 132, 64), Color::Of(150, 190, 92), chance());
        s.Ink(leaf, Lit(leaf, 0.6f));
        s.Lock(std::vector<Vec3>{root, root + way * out * 0.6f + Vec3{0, high * 0.75f, 0},
                                 root + way * (out + 0.1f) + Vec3{0, high * 0.7f, 0},
                                 root + way * (out + 0.19f) + Vec3{0, high * 0.42f, 0}},
               0.045f, 0.008f, way, 5);
    }
    for (int i = 0; i < 5; i++) {
        // A fifth of a turn between stems, as between the petals below. Odd stems are 0.05 taller.
        const float angle = float(i) * 1.2566f + 0.4f;
        const Vec3 top{std::cos(angle) * 0.13f, 0.5f + 0.05f * float(i % 2), std::sin(angle) * 0.13f};
        s.Ink(Color::Of(90, 140, 70));
        s.Ribbon(std::vector<Vec3>{{0, 0, 0}, top * 0.6f + Vec3{0, 0.1f, 0}, top}, 0.012f, {1, 0, 0.3f}, 4);
        for (int leaf = 0; leaf < 5; leaf++) {
            const float a = float(leaf) * 1.2566f;
            s.Ink(Color::Of(196, 110, 210), Color::Of(244, 200, 250));
            s.Ball(top + Vec3{std::cos(a) * 0.036f, 0.01f, std::sin(a) * 0.036f}, {0.028f, 0.014f, 0.028f}, 5, 3);
        }
        s.Ink(Color::Of(250, 214, 110));
        s.Ball(top + Vec3{0, 0.016f, 0}, {0.018f, 0.014f, 0.018f}, 5, 3);
    }
}

void Stall(Shape& s)
{
    s.Ink(Lit(Wood, 0.75f), Wood);
    s.Box({0, 0.42f, 0}, {1.7f, 0.07f, 0.8f});
    // Posts at the back are 1.94 high and carry the awning; those in front end at 0.42, under the
    // board.
    for (const float x : {-0.8f, 0.8f})
        for (const float z : {-0.34f, 0.34f})
            s.Box({x, z < 0 ? 0.97f : 0.21f, z}, {0.07f, z < 0 ? 1.94f : 0.42f, 0.07f});
    s.Paint = [](float u, float v) {
        return v < 0.14f ? Gold : Lit(int(u * 8) % 2 ? Color::Of(236, 226, 206) : Color::Of(186, 52, 46), 0.85f + 0.2f * v);
    };
    s.Sheet(
        [](float u, float v) {
            // Slopes from 1.72 in front to 2.02 at the back. Eight waves on 16 columns put a
            // column on each crest and each trough, which gives the front edge its points; with 8
            // columns they would all hit the same phase and the edge would be straight.
            return Vec3{(u - 0.5f) * 2.0f, 1.72f + 0.3f * v - 0.05f * std::cos(u * Turn * 8) * (1 - v), 0.62f - 1.05f * v};
        },
        16, 4);
    s.Paint = [](float, float v) { return v < 0.1f ? Gold : Lit(Color::Of(186, 52, 46), 0.7f + 0.3f * v); };
    s.Sheet([](float u,
               float v) { return Vec3{(u - 0.5f) * 1.72f, 0.08f + 0.37f * v, 0.42f + 0.02f * std::cos(u * Turn * 5) * (1 - v)}; },
            20, 4);
    const Color wares[] = {Color::Of(214, 90, 60), Color::Of(236, 190, 80), Color::Of(110, 160, 90)};
    for (int i = 0; i < 12; i++) {
        s.Ink(Lit(wares[i % 3], 0.8f), Lit(wares[i % 3], 1.15f));
        // Two rows of six: i / 2 counts the places along the board, i % 2 picks the row. The balls
        // reach down to 0.425 and so sit 0.03 deep in the board, whose top is at 0.455.
        s.Ball({-0.62f + 0.24f * float(i / 2), 0.5f, i % 2 ? 0.18f : -0.06f}, {0.085f, 0.075f, 0.085f}, 7, 5);
    }
}

}

std::vector<Figure> Things()
{
    std::vector<Figure> all;
    all.push_back(Thing("Yerde_Kese_001", "Kese", &Purse));
    all.push_back(Thing("Yerde_Kilic_001", "Kilic", [](Shape& s) {    // it sticks in the ground
        // Must be set before Sword adds its parts. The blade runs along z, so after a stretch of
        // 1.1 and a tilt of 55 degrees its tip at 0.86 comes down about 0.775 from 0.72, some 5 cm
        // below the ground.
        s.Place = Matrix::Of({0, 0.72f, -0.35f}, Quat::Euler(55, 0, 0), {2, 2, 1.1f});
        Sword(s, Color::Of(206, 214, 222), Wood, Gold);
    }));
    all.push_back(Thing("Kutu_Sandik_001", "Sandik", &Coffer));
    all.push_back(Thing("Kutu_SifaliOt_001", "SifaliOt", &Herbs));
    all.push_back(Thing("Kutu_Sancak_001", "Sancak", &Standard));
    all.push_back(Thing("Tezgah_001", "Tezgah", &Stall));
    return all;
}

}
