/*
 * Builds small animated figures from formulas. Each builder adds surfaces to a Shape, whose Skin
 * says which bone carries what is added next: the standing pieces come first, then Skin is
 * switched once for the piece that moves, if there is one. Wonder wraps such a builder in a
 * skeleton of two bones and records four takes from a single set of angles. The worm has a longer
 * chain of bones and a recorder of its own. Wonders at the end gathers all of them into one list.
 */
#include "Things.h"

#include "Motion.h"
#include "SampleWorld/Paint.h"

#include <cmath>
#include <numbers>

namespace Figures {

using SampleWorld::Smooth;

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;
const Color Stone = Color::Of(136, 128, 118), Flesh = Color::Of(150, 146, 122), Dark = Color::Of(34, 28, 30);

/// Stone that somebody could have carved, or not: a ball with dents.
void Boulder(Shape& s, const Vec3& at, const Vec3& radius, const Color& color = Stone)
{
    // Both waves are shifted by at.X, so boulders at different x get different dents and shades.
    // The brightness lies between about 0.66 near the foot and 1.16 near the top.
    s.Paint = [=](float u, float v) { return Lit(color, 0.74f + 0.34f * v + 0.08f * std::sin(u * Turn * 3 + at.X * 9)); };
    s.Sheet(
        [=](float u, float v) {
            // u runs round the ball, v from its lowest point to its highest. The dent is
            // multiplied by around, which is 0 at both poles, so all columns still meet in one
            // point there. Three whole waves per turn make u 1 fit u 0; a broken number would open
            // a seam.
            const float around = std::sin(v * Turn / 2), dent = 1 + 0.08f * around * std::sin(u * Turn * 3 + at.X * 7 + v * 8);
            return at
                   + Vec3{std::sin(u * Turn) * around * radius.X, -std::cos(v * Turn / 2) * radius.Y,
                          std::cos(u * Turn) * around * radius.Z}
                         * dent;
        },
        11, 7);
}

constexpr int Base = 0, Part = 1;    // the bones of what stands still but for one part

/// `moves`: how far its part turns when it is itself, in degrees.
Figure Wonder(const char* stem, const Vec3& joint, const Vec3& moves, const std::function<void(Shape&)>& build)
{
    Figure wonder;
    wonder.Name = "Masal_" + std::string(stem) + "_001";
    // Base and Part number the bones in the order they are added here, so these two calls cannot
    // change places.
    wonder.Skeleton.Add("Bip01", -1, {0, 0, 0});
    wonder.Skeleton.Add("Bip01 Head", Base, joint);
    Shape& shape = wonder.Add(std::string(stem) + "_001|body");
    // What a builder adds before it touches Skin stands on Base and does not follow the joint.
    shape.Skin = Only(Base);
    build(shape);
    wonder.Finish();
    // Records one take. turn and place receive the share of the clip that has passed, 0 to 1, so
    // their curves fit a clip of whatever length. The inner lambda holds references to the
    // arguments of this call and may run only while the call lasts.
    const auto add = [&](const char* clip, float length, bool loops, const std::function<Vec3(float)>& turn,
                         const std::function<Vec3(float)>& place = {}) {
        wonder.Takes.push_back(Record(wonder.Skeleton, stem + std::string(clip), length, loops, [&](float time, float) {
            Stand stand(wonder.Skeleton);
            // place may be left out, and calling an empty std::function throws. The base bone
            // rests at the origin, so the offset can be stored as it is, while Worm must add the
            // rest position of its root.
            if (place)
                stand.Places[Base] = place(time / length);
            stand.Set(wonder.Skeleton, Part, Quat::Euler(turn(time / length)));
            return stand;
        }));
    };
    // Half a wave: 0 at the start, 1 in the middle, 0 at the end. Takes built on it leave from the
    // rest pose and return to it.
    const auto once = [](float share) { return std::sin(share * Turn / 2); };
    // Each axis goes through whole waves, so the last pose equals the first and the loop does not
    // jump. Y is one radian ahead and Z twice as fast, which keeps the part from swinging to and
    // fro on one line.
    add("_HuXi_001", 4, true, [&](float share) {
        return Vec3{moves.X * std::sin(share * Turn), moves.Y * std::sin(share * Turn + 1), moves.Z * std::sin(share * 2 * Turn)};
    });
    // Three times the usual angles at the middle of the clip: moves of {5, 14, 0} reach 15 and 42
    // degrees, while the whole figure leaps 0.3 forwards and 0.12 up.
    add(
        "_GongJi_001", 0.9f, false, [&](float share) { return moves * (3 * once(share)); },
        [&](float share) { return Vec3{0, 0.12f * once(share), 0.3f * once(share)}; });
    // The part turns the other way here, and the base is pushed back by up to 0.1 while it shakes
    // once to each side.
    add(
        "_ShouJi_001", 0.4f, false, [&](float share) { return moves * (-2 * once(share)); },
        [&](float share) { return Vec3{0.06f * std::sin(share * 2 * Turn), 0, -0.1f * once(share)}; });
    // This one does not return: the angle grows to three times moves and stays there, and the
    // figure ends 2.6 below where it stood. The factor 1 - share lets the trembling die out by the
    // end.
    add(
        "_SiWang_001", 1.8f, false, [&](float share) { return moves * (3 * share); },
        [](float share) { return Vec3{0.05f * std::sin(share * 9 * Turn) * (1 - share), -2.6f * Smooth(0.1f, 1, share), 0}; });
    return wonder;
}

/// Rocks around a hole in the ground that leads down.
void Tunnel(Shape& s)
{
    // Only the first element spells out std::pair. The type of the whole list is deduced from it,
    // so it must keep its name even if the rows are reordered.
    for (const auto& [at, radius] : {std::pair{Vec3{-1.35f, 0.7f, 0}, Vec3{0.75f, 1.3f, 0.9f}},
                                     {{1.4f, 0.6f, -0.1f}, {0.8f, 1.15f, 0.95f}},
                                     {{0.05f, 2.0f, -0.15f}, {1.35f, 0.7f, 0.95f}},
                                     {{0, 0.9f, -1.35f}, {1.7f, 1.5f, 0.9f}},
                                     {{-2.0f, 0.2f, 0.55f}, {0.5f, 0.4f, 0.45f}},
                                     {{1.9f, 0.15f, 0.75f}, {0.42f, 0.34f, 0.4f}}})
        Boulder(s, at, radius);
    s.Paint = [](float, float v) { return Lit(Dark, 0.5f + 0.5f * v); };
    s.Sheet([](float u, float v) { return Vec3{1.0f - 2 * u, 1.75f * v, -0.35f}; }, 2, 2);
    s.Ink(Color::Of(86, 66, 52), Color::Of(120, 92, 68));    // props, as miners set them
    for (const float side : {-1.0f, 1.0f})
        s.Box({side * 0.68f, 0.75f, 0.3f}, {0.13f, 1.5f, 0.13f});
    s.Box({0, 1.5f, 0.3f}, {1.7f, 0.14f, 0.16f});
}

void Lids(Shape& s)
{
    for (const float side : {-1.0f, 1.0f})
        Boulder(s, {side * 0.62f, 0.42f, 0}, {0.36f, 0.5f, 0.5f}, Flesh);
    Boulder(s, {0, 0.16f, 0.18f}, {0.75f, 0.26f, 0.5f}, Flesh);
    Boulder(s, {0, 1.2f, -0.1f}, {0.78f, 0.24f, 0.5f}, Flesh);
    Boulder(s, {0, 0.7f, -0.45f}, {0.7f, 0.66f, 0.3f}, Flesh);
    // The joint given in Wonders, {0, 0.7, 0.06}, is the centre of this ball, so the eye rolls in
    // place between lids that stay still. Move one and the other has to follow.
    s.Skin = Only(Part);
    s.Paint = [](float, float v) {    // v 1: where it looks
        return v > 0.93f  ? Dark
               : v > 0.8f ? Mixed(Color::Of(92, 150, 70), Color::Of(40, 80, 40), Smooth(0.9f, 0.8f, v))
                          : Color::Of(246, 238, 222);
    };
    s.Sheet(
        [](float u, float v) {
            const float around = std::sin(v * Turn / 2) * 0.46f;
            return Vec3{std::cos(u * Turn) * around, 0.7f + std::sin(u * Turn) * around, 0.06f - std::cos(v * Turn / 2) * 0.46f};
        },
        14, 14);
}

void Nose(Shape& s)
{
    Boulder(s, {0, 0.7f, -0.55f}, {1.1f, 1.0f, 0.34f}, Flesh);    // some of his face
    for (const float side : {-1.0f, 1.0f})
        Boulder(s, {side * 0.8f, 0.4f, -0.3f}, {0.44f, 0.4f, 0.32f}, Lit(Flesh, 1.05f));
    // The nostrils further down are added under this Skin too, so they stay in the nose when it
    // twitches.
    s.Skin = Only(Part);
    s.Paint = [](float u, float v) { return Lit(Flesh, 0.8f + 0.22f * v + 0.06f * std::cos(u * Turn)); };
    s.Sheet(Tube({{{0, 0.14f, 0.1f}, 0.3f, 0.3f, 0.2f},
                  {{0, 0.24f, 0.14f}, 0.48f, 0.46f, 0.3f},
                  {{0, 0.46f, 0.08f}, 0.44f, 0.5f, 0.2f},
                  {{0, 0.9f, -0.18f}, 0.24f, 0.36f, 0.2f},
                  {{0, 1.3f, -0.36f}, 0.2f, 0.2f, 0.2f},
                  {{0, 1.6f, -0.56f}, 0.12f, 0.04f, 0.2f}}),
            14, 12);
    s.Ink(Dark);
    for (const float side : {-1.0f, 1.0f})
        s.Ball({side * 0.2f, 0.2f, 0.36f}, {0.13f, 0.08f, 0.2f}, 8, 5);
}

void Ear(Shape& s)
{
    Boulder(s, {0, 0.12f, -0.1f}, {0.6f, 0.24f, 0.5f}, Flesh);
    s.Skin = Only(Part);
    // An open arc. The angle runs from -0.08 to 0.74 of a turn: it starts low on the side of
    // negative x, passes over the top and ends near {0.08, 0.2}, where the lobe covers the end. A
    // smaller size gives the inner fold, around the same middle.
    const auto fold = [&](float size, float thick, const Color& color) {
        s.Ink(Lit(color, 0.82f), color);
        std::vector<Vec3> line;
        for (int i = 0; i <= 10; i++) {
            const float a = (float(i) / 10 * 0.82f - 0.08f) * Turn;
            line.push_back({-std::cos(a) * 0.5f * size + 0.05f, 0.92f + std::sin(a) * 0.72f * size, 0.1f * size});
        }
        s.Lock(line, thick, thick, {0, 0, 1}, 16, 0.8f);
    };
    s.Ink(Lit(Flesh, 0.7f), Lit(Flesh, 0.86f));
    s.Ball({0.02f, 0.9f, 0}, {0.44f, 0.66f, 0.1f}, 12, 7);
    fold(1, 0.14f, Flesh);
    fold(0.56f, 0.1f, Lit(Flesh, 0.94f));
    s.Ink(Dark);
    s.Ball({0.06f, 0.78f, 0.08f}, {0.11f, 0.15f, 0.06f}, 8, 5);
    Boulder(s, {0.04f, 0.24f, 0.06f}, {0.2f, 0.22f, 0.14f}, Flesh);    // its lobe
}

void Mouth(Shape& s)
{
    const Color lips = Color::Of(178, 96, 86), teeth = Color::Of(238, 228, 196);
    // up is 1 for the upper row and -1 for the lower. It bows the lip away from the opening and
    // sets the teeth towards it: with y 0.26 and -1 they sit at 0.39, with 0.92 and 1 at 0.79. The
    // square of i pulls the outer teeth back along the curve of the lip, from z 0.36 to 0.09.
    const auto row = [&](float y, float up) {    // lips with teeth in them
        s.Ink(Lit(lips, 0.8f), lips);
        s.Lock(std::vector<Vec3>{{-0.95f, y, 0},
                                 {-0.5f, y + 0.12f * up, 0.34f},
                                 {0, y + 0.08f * up, 0.46f},
                                 {0.5f, y + 0.12f * up, 0.34f},
                                 {0.95f, y, 0}},
               0.17f, 0.17f, {0, 1, 0}, 14, 0.75f);
        s.Ink(teeth, Lit(teeth, 0.85f));
        for (int i = -3; i <= 3; i++)
            s.Box({float(i) * 0.2f, y - 0.13f * up, 0.36f - 0.03f * float(i * i)}, {0.15f, 0.2f, 0.1f},
                  Quat::Euler(0, float(i) * 9, 0));
    };
    Boulder(s, {0, 0.5f, -0.42f}, {1.0f, 0.75f, 0.4f}, Flesh);
    Boulder(s, {0, 0.14f, -0.04f}, {0.9f, 0.2f, 0.44f}, Flesh);
    s.Ink(Dark);
    s.Ball({0, 0.56f, 0}, {0.74f, 0.42f, 0.2f}, 12, 7);
    row(0.26f, -1);
    // The lower row is already on Base. From here on all belongs to the upper jaw, which tips
    // about a joint behind the lips.
    s.Skin = Only(Part);
    row(0.92f, 1);
    Boulder(s, {0, 1.12f, -0.14f}, {0.92f, 0.24f, 0.42f}, Flesh);
}

void Gong(Shape& s)
{
    const Color wood = Color::Of(126, 50, 40), brass = Color::Of(220, 172, 80);
    s.Ink(Lit(wood, 0.8f), wood);
    for (const float side : {-1.0f, 1.0f}) {
        s.Box({side * 0.7f, 0.85f, 0}, {0.1f, 1.7f, 0.1f});
        s.Box({side * 0.7f, 0.05f, 0}, {0.14f, 0.1f, 0.7f});
    }
    s.Box({0, 1.68f, 0}, {1.8f, 0.11f, 0.12f});
    s.Paint = [=](float, float v) { return v < 0.12f || v > 0.88f ? brass : Lit(wood, 0.9f + 0.3f * v); };    // the drum
    s.Sheet(Tube({{{1.15f, 0, 0.3f}, 0.24f, 0.24f}, {{1.15f, 0.3f, 0.3f}, 0.31f, 0.31f}, {{1.15f, 0.6f, 0.3f}, 0.25f, 0.25f}}),
            12, 8);
    s.Ink(Color::Of(236, 222, 190));
    s.Disc({1.15f, 0.6f, 0.3f}, {0, 1, 0}, 0.25f, 12);
    // The joint lies at 1.66, just under the middle of the beam, so discs and cords swing from
    // there while frame and drum stand still.
    s.Skin = Only(Part);
    s.Paint = [=](float, float v) { return Lit(brass, v > 0.75f ? 1.25f : 0.75f + 0.35f * v); };
    // Two discs, back to back and 0.06 apart, so that the gong has a face on either side.
    s.Disc({0, 0.95f, 0.03f}, {0, 0, 1}, 0.5f, 18, 0.07f);
    s.Disc({0, 0.95f, -0.03f}, {0, 0, -1}, 0.5f, 18, 0.02f);
    s.Ink(Color::Of(60, 44, 40));
    for (const float side : {-1.0f, 1.0f})
        s.Box({side * 0.26f, 1.5f, 0}, {0.02f, 0.3f, 0.02f});
}

/// It creeps in waves.
Figure Worm()
{
    constexpr int Joints = 6;
    Figure worm;
    worm.Name = "Canavar_Solucan_001";
    // Each bone is the child of the one before it. They lie 0.3 apart, from z -0.75 at the tail to
    // 0.75 at the head.
    for (int i = 0; i < Joints; i++)    // from the tail to the head
        worm.Skeleton.Add(i ? "Bip01 Spine" + std::to_string(i) : "Bip01", i - 1, {0, 0.2f, -0.75f + 0.3f * float(i)});
    Shape& body = worm.Add("Solucan_001|body");
    std::vector<int> bones;
    for (int i = 0; i < Joints; i++)
        bones.push_back(i);
    body.Skin = Near(worm.Skeleton, bones, 0.2f);
    const Color skin = Color::Of(206, 142, 128), ring = Color::Of(142, 74, 82);
    // sin(v * 60) makes about nine and a half rings, and the width below uses the same wave.
    // Change both together, or the colours slip off the swellings. The cosine tells the back, u 0,
    // from the belly, u 0.5.
    body.Paint = [=](float u, float v) {
        return Mixed(ring, Mixed(skin, Color::Of(240, 206, 180), Smooth(0.3f, 0.9f, -std::cos(u * Turn))),
                     0.5f + 0.5f * std::sin(v * 60));
    };
    body.Sheet(
        [](float u, float v) {
            // The power of 0.4 keeps the body thick for most of its length and rounds the ends off
            // quickly. Squeezing v into 0.03 to 0.97 keeps the sine away from its zeros; at half a
            // turn rounding can make it slightly negative, and std::pow would then give NaN.
            const float wide =
                0.21f * std::pow(std::sin(Smooth(v * 0.94f + 0.03f) * Turn / 2), 0.4f) * (1 + 0.05f * std::sin(v * 60));
            return Vec3{std::sin(u * Turn) * wide, 0.2f + std::cos(u * Turn) * wide * 0.95f, 0.95f - 1.75f * v};
        },
        12, 24);
    // The sheet began at the head, v 0, but the bones are counted from the tail, so the head is
    // the last one. Mouth and teeth hang on it alone and keep their shape when the body bends.
    body.Skin = Only(Joints - 1);
    body.Ink(Dark);
    body.Ball({0, 0.2f, 0.93f}, {0.1f, 0.1f, 0.05f}, 8, 5);
    body.Ink(Color::Of(240, 230, 206));
    for (int i = 0; i < 6; i++) {
        const Quat turn = Quat::Euler(0, 0, 60 * float(i));
        body.Lock(
            std::vector<Vec3>{Vec3{0, 0.2f, 0.9f} + turn * Vec3{0, 0.1f, 0}, Vec3{0, 0.2f, 1.0f} + turn * Vec3{0, 0.05f, 0}},
            0.025f, 0.025f, {1, 0, 0.1f}, 2);
    }
    worm.Finish();
    const auto add = [&](const char* clip, float length, bool loops, float wave, const std::function<float(float)>& rear,
                         const std::function<Vec3(float)>& place = {}) {
        worm.Takes.push_back(Record(worm.Skeleton, "Solucan" + std::string(clip), length, loops, [&](float time, float) {
            Stand stand(worm.Skeleton);
            const float share = time / length;
            // The root does not rest at the origin, so its place is added to the offset. Without
            // it the worm would jump to the origin.
            stand.Places[0] = worm.Skeleton.Bones[0].At + (place ? place(share) : Vec3{});
            // Must run from the tail up: each bone builds on the turn just stored for the one
            // before it, so bends add up towards the head. The phase falls behind with i, which
            // makes the wave travel. Only bones 3 to 5 rear, so a rear of 14 turns the head by 42
            // degrees, waves aside.
            for (int i = 1; i < Joints; i++) {
                const float back = i > 2 ? -rear(share) : 0;
                const Quat turn = Quat::Euler(wave * std::sin(share * Turn - float(i) * 1.3f) + back,
                                              wave * std::cos(share * Turn - float(i)), 0);
                stand.Set(worm.Skeleton, i, stand.Turns[size_t(i) - 1] * turn);
            }
            return stand;
        }));
    };
    const auto still = [](float) { return 0.0f; };
    add("_HuXi_001", 3, true, 5, still);
    add("_Zou_001", 1.6f, true, 13, still);
    add("_Pao_001", 0.9f, true, 17, still);
    add("_ZhanDouHuXi", 1.6f, true, 6, [](float) { return 14.0f; });
    // The strike is over by half time. At share 0.25 the sine is 1 and each rearing bone bends by
    // 31 degrees; from 0.5 on std::min holds the sine at its end and 5 remain.
    add("_GongJi_001", 0.9f, false, 3, [](float share) { return 26 * std::sin(std::min(share * 2, 1.0f) * Turn / 2) + 5; });
    add("_ShouJi_001", 0.4f, false, 3, [](float share) { return -20 * std::sin(share * Turn / 2); });
    add(
        "_SiWang_001", 1.4f, false, 2, [](float share) { return 20 * std::sin(share * Turn / 2); },
        [](float share) { return Vec3{0, -0.12f * Smooth(0.4f, 1, share), 0}; });
    return worm;
}

}

std::vector<Figure> Wonders()
{
    std::vector<Figure> all;
    // No angles, and Tunnel puts nothing on Part, so only the takes that shift the base bone move
    // it.
    all.push_back(Wonder("Tunel", {0, 1, 0}, {}, &Tunnel));
    all.push_back(Wonder("DevGozu", {0, 0.7f, 0.06f}, {5, 14, 0}, &Lids));
    all.push_back(Wonder("DevBurnu", {0, 0.1f, -0.1f}, {3, 0, 3}, &Nose));
    all.push_back(Wonder("DevKulagi", {0, 0.2f, -0.05f}, {4, 6, 3}, &Ear));
    all.push_back(Wonder("DevAgzi", {0, 0.7f, -0.4f}, {-6, 0, 0}, &Mouth));
    all.push_back(Wonder("Gong", {0, 1.66f, 0}, {4, 0, 0}, &Gong));
    all.push_back(Worm());
    return all;
}

}
