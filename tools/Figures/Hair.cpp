/*
 * Builds hair and beards out of locks, balls and sheets, all written into the one Shape the object
 * refers to. Each method first sets that shape's Skin and Paint and then adds geometry, so what
 * was set last applies to whatever follows. Hair close to the head follows the Head bone alone,
 * while Tail and Mane share their weights between Head, HairRoot and HairEnd so that they can
 * swing. Places on the head go through the person's OnHead and InHead, and Ink gives the colour
 * along a strand.
 */
#include "Hair.h"

#include <cmath>
#include <numbers>

namespace Figures {

using SampleWorld::Smooth;

namespace {
constexpr float Turn = 2 * std::numbers::pi_v<float>;
}

Color Hair::Ink(float v) const
{
    // The shine is a bell curve around v = 0.62: there it is 1 and the light tint is mixed in at
    // 0.8, while at v = 0.8 it has dropped to about 0.2 and the tint to 0.16.
    const Color& hair = _person.Face.Hair;
    const float shine = std::exp(-(v - 0.62f) * (v - 0.62f) / 0.02f);
    return Mixed(Lit(hair, 0.78f + 0.3f * v), Lit(Mixed(hair, Color::Of(210, 180, 170), 0.3f), 1.1f), 0.8f * shine);
}

void Hair::Scalp(float volume, float front)
{
    _into.Skin = Only(Head);
    _into.Paint = [this](float, float v) { return Ink(v * 0.95f); };
    _into.Sheet(
        [&](float u, float v) {
            // The hairline: high in front, before the ears down, at the nape lowest.
            const float around = std::abs(u - std::round(u)) * 360;
            // With front = 40 the line stays at 40 degrees up to 38 from the middle of the face,
            // is 4 at the temples, -8 from 88 to 96 and -50 from 130 on.
            const float low =
                front + (4 - front) * Smooth(38, 62, around) - 12 * Smooth(74, 88, around) - 42 * Smooth(96, 130, around);
            // At v = 1 every column ends at 90 degrees, which closes the sheet at the crown. At v
            // = 0 the volume has no effect, so the edge lies 0.05 from the head.
            const float up = low + (90 - low) * v;
            return _person.OnHead(u * 360, up, 0.05f + volume * Smooth(-20, 50, up) * Smooth(0, 0.2f, v));
        },
        18, 6);
}

// Lays one strand through places given as degrees around, degrees up and distance. There must be
// at least one place. A positive hang adds two points below the last one, in head sizes.
void Hair::Lock(std::vector<Vec3> places, float width, float thick, float hang)
{
    std::vector<Vec3> line;
    for (const Vec3& place : places)
        line.push_back(_person.OnHead(place.X, place.Y, place.Z));
    const float size = _person.HeadSize();
    if (hang > 0) {
        const Vec3 end = line.back();
        line.push_back(end + Vec3{0, -hang * 0.55f, 0} * size);
        // The tip is also drawn 8 % of the way back towards the middle of the head, so that it
        // doesn't stand off.
        line.push_back(end + Vec3{0, -hang, 0} * size + (end - _person.InHead({})) * -0.08f);
    }
    // The middle point is taken after the hanging points were added, so a long hang also changes
    // which way the lock faces.
    const Vec3 out = line[line.size() / 2] - _person.InHead({0, 0.1f, 0});
    _into.Skin = Only(Head);
    _into.Paint = [this](float, float v) { return Ink(0.2f + v * 0.75f); };
    _into.Lock(line, width * size, thick * size, Vec3{out.X, out.Y * 0.5f, out.Z}.Normalized(), 6);
}

// Mirrors by negating the angle around the head. The places are a copy, so the caller's stay as
// they were; a lock at angle 0 would be laid twice on the same spot.
void Hair::Both(std::vector<Vec3> places, float width, float thick, float hang)
{
    Lock(places, width, thick, hang);
    for (Vec3& place : places)
        place.X *= -1;
    Lock(places, width, thick, hang);
}

void Hair::Fringe(float part)
{
    // The parting moves the roots fully and the points below less and less. With part = 0.5, at is
    // 12: the first locks start at 16 and 8 degrees, but end at 55 and -55 wherever the parting
    // is.
    const float at = part * 24;
    for (const float side : {-1.0f, 1.0f}) {
        Lock({{at + side * 4, 68, 0.16f},
              {at * 0.7f + side * 22, 48, 0.2f},
              {at * 0.4f + side * 40, 25, 0.18f},
              {side * 55, 3, 0.12f}},
             0.34f);
        Lock({{at + side * 26, 66, 0.14f}, {side * 48, 46, 0.18f}, {side * 66, 20, 0.16f}, {side * 75, -2, 0.1f}}, 0.3f, 0.1f,
             0.55f);
    }
    Lock({{at + 2, 68, 0.17f}, {at - 9, 48, 0.21f}, {at - 15, 31, 0.17f}, {at - 10, 15, 0.1f}}, 0.2f, 0.08f);
}

// Spreads the locks evenly from -width to width: five with width 60 stand at -60, -30, 0, 30 and
// 60. The count must be 2 or more, because the spread divides by count - 1. The sine makes the
// tips end up to 5 degrees above or below low.
void Hair::Bangs(int count, float low, float width)
{
    for (int i = 0; i < count; i++) {
        const float at = (float(i) / float(count - 1) * 2 - 1) * width, end = low + 5 * std::sin(float(i) * 2.3f);
        Lock({{at * 0.5f, 72, 0.16f}, {at * 0.85f, 50, 0.21f}, {at, 28, 0.18f}, {at * 1.04f, end, 0.1f}}, 0.24f, 0.09f);
    }
}

void Hair::Bun(const Vec3& at, float size)
{
    _into.Skin = Only(Head);
    _into.Paint = [this](float, float v) { return Ink(v); };
    _into.Ball(_person.InHead(at), Vec3{1, 1, 1} * (size * _person.HeadSize()), 9, 6);
}

void Hair::TopKnot(const Color& band, float size)
{
    const float unit = _person.HeadSize();
    // The knot's underside lies at 1.22 + 0.08 * size, for size 0.4 at about 1.25, which is inside
    // the band's 1.16 to 1.44. Bun must come first, as the band relies on the Skin it sets.
    Bun({0, 1.42f + size * 0.42f, -0.34f}, 0.2f + 0.34f * size);
    _into.Ink(Lit(band, 0.8f), band);
    const auto ring = [&](float y, float z, float wide) { return Ring{_person.InHead({0, y, z}), unit * wide, unit * wide}; };
    _into.Sheet(Tube({ring(1.16f, -0.3f, 0.32f), ring(1.3f, -0.32f, 0.25f), ring(1.44f, -0.33f, 0.31f)}), 10, 2);
}

// The three weights add up to 1 at any height. Heights are copied into the result, which therefore
// doesn't depend on this object. The higher bound comes first in Smooth, so the weights move from
// Head to HairRoot to HairEnd on the way down.
Skin Hair::Hanging() const
{
    const float top = _person.Figure.Skeleton.Bones[HairRoot].At.Y, middle = _person.Figure.Skeleton.Bones[HairEnd].At.Y;
    return [=](const Vec3& at) {
        const float low = Smooth(top, middle, at.Y), end = Smooth(middle + 0.08f, middle - 0.12f, at.Y);
        return BoneWeights{{Head, HairRoot, HairEnd, 0}, {1 - low, low * (1 - end), low * end, 0}};
    };
}

// Length and width are taken as they are, not multiplied by the head's size as in Lock. The tip
// lies 0.2 + length below the HairRoot bone.
void Hair::Tail(float length, float width)
{
    _into.Skin = Hanging();
    _into.Paint = [this](float, float v) { return Ink(v); };
    const Vec3 root = _person.Figure.Skeleton.Bones[HairRoot].At;
    const std::vector<Vec3> line{root + Vec3{0, 0.02f, 0.05f}, root + Vec3{0, -0.07f, -0.025f}, root + Vec3{0, -0.2f, -0.045f},
                                 root + Vec3{0, -0.2f - length * 0.5f, -0.035f}, root + Vec3{0, -0.2f - length, -0.01f}};
    _into.Lock(line, width, width * 0.42f, {0, 0, -1}, 9);
}

void Hair::Mane(float length, float width)
{
    _into.Skin = Hanging();
    _into.Paint = [this](float u, float v) { return Lit(Ink(v), 0.94f + 0.1f * std::cos(u * Turn * 4)); };
    const Vec3 top = _person.OnHead(180, 20, 0.1f), nape = _person.OnHead(180, -30, 0.16f);
    _into.Sheet(
        [&, length, width](float u, float v) {    // a curved sheet around the back of the head and the shoulders
            // v runs upwards, so down is 0 at the top and 1 at the hem; side goes from -1 to 1
            // across.
            const float down = 1 - v, side = u * 2 - 1;
            const float y = top.Y + (nape.Y - length - top.Y) * down, below = Smooth(0.1f, 0.55f, down);
            // Near the hem the edges draw in to 45 % of the width while the middle stays, which
            // gives the hair a pointed end.
            const float half =
                (0.96f + 0.16f * below) * _person.HeadSize() * width * (1 - 0.55f * Smooth(0.55f, 1, down) * std::abs(side));
            const float depth = top.Z + (nape.Z - 0.03f - top.Z) * below;
            const float wave = 0.006f * std::cos(side * 9) * below;
            // The edges come forward around the head: at the top they keep 38 % of the depth,
            // further down about 60 %, so the sheet lies flatter over the shoulders.
            return Vec3{-side * half, y + 0.05f * Smooth(0.7f, 1, down) * side * side * length,
                        depth * (1 - 0.62f * side * side * (1 - 0.35f * below)) + wave};
        },
        8, 9);
}

void Hair::Beard(float length)
{
    const float size = _person.HeadSize();
    _into.Skin = Only(Head);
    _into.Paint = [this](float, float v) { return Ink(v * 0.8f); };
    for (const float side : {0.0f, -1.0f, 1.0f}) {
        const Vec3 chin = _person.InHead({side * 0.22f, -1.0f + 0.06f * std::abs(side), 0.62f});
        // The side locks are shorter than the middle one: a length of 0.2 gives 0.2 in the middle
        // and 0.14 at the sides.
        const float far = length * (side == 0 ? 1.0f : 0.7f);
        _into.Lock(std::vector<Vec3>{chin, chin + Vec3{side * 0.01f, -far * 0.4f, 0.02f}, chin + Vec3{0, -far, 0.0f}},
                   size * 0.27f, size * 0.16f, {0, 0, 1}, 5);
        if (side != 0)    // moustache
            _into.Lock(std::vector<Vec3>{_person.InHead({side * 0.05f, -0.62f, 1.0f}),
                                         _person.InHead({side * 0.26f, -0.72f, 0.96f}),
                                         _person.InHead({side * 0.34f, -1.05f, 0.9f})},
                       size * 0.08f, size * 0.05f, {0, 0, 1}, 4);
    }
}

}
