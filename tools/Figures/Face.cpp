/*
 * Paints a face from the settings in Face and lays it, beside a strip of trim, into the one
 * picture that a person's meshes share. PersonPicture is the way in: it calls Painted, which
 * starts from bare skin and puts layer over layer, with Mouth once and Eye once for each side.
 * Later strokes lie over earlier ones, so the order of the calls decides what stays visible.
 * Places and sizes are shares of the square face, with y growing towards the forehead, so they
 * don't depend on Side.
 */
#include "Face.h"

#include "Sculpt.h"

#include <cmath>

namespace Figures {

using SampleWorld::Chance;
using SampleWorld::Smooth;
using Zelk::Engine::Vec2;

namespace {

constexpr int Side = 256;

/// A line that swells in its middle.
void Swung(Paint& paint, Vec2 from, Vec2 over, Vec2 to, float thin, float thick, const Color& color)
{
    // A quadratic Bezier curve, drawn as 18 straight strokes. The point over only pulls at the
    // line, which doesn't reach it: at t = 0.5 the place is a quarter of from, half of over and a
    // quarter of to.
    constexpr int Steps = 18;
    Vec2 last = from;
    for (int i = 1; i <= Steps; i++) {
        const float t = float(i) / Steps, s = 1 - t;
        const Vec2 at = from * (s * s) + over * (2 * s * t) + to * (t * t);
        // Half a sine wave, so thin counts at both ends and thick at share 0.5. Each stroke starts
        // with the width at which the one before it ended, which keeps steps out of the outline.
        const auto width = [&](float share) { return thin + (thick - thin) * std::sin(share * 3.14159f); };
        paint.Stroke(last, at, width(t - 1.0f / Steps), color, width(t));
        last = at;
    }
}

// Serves both eyes: side is -1 or 1 and mirrors the tilt and the offsets from the middle of the
// face at x = 0.5.
void Eye(Paint& paint, const Face& face, float side)
{
    const float size = face.EyeSize * (face.Woman ? 1.3f : 1.08f), tilt = (face.EyeTilt + (face.Woman ? 0.06f : 0.03f)) * side;
    const Vec2 at{0.5f + side * 0.158f, 0.465f};
    const Vec2 half{0.082f * size, 0.062f * size};
    const Color lash = Mixed(face.Hair, Color::Of(30, 20, 24), 0.6f);
    if (face.Lids)
        paint.Spot({at.X + side * 0.014f, at.Y + half.Y * 0.45f}, {half.X * 1.3f, half.Y * 1.15f}, tilt,
                   face.Lids->WithAlpha(0.5f));
    paint.Spot({at.X, at.Y + 0.006f}, {half.X * 1.1f, half.Y * 1.1f}, tilt, Lit(face.Skin, 0.86f).WithAlpha(0.6f));
    // White, iris, pupil and two lights, cut by the lids.
    const Color white = Color::Of(250, 247, 242);
    // The iris has a radius of 0.93 half heights and its middle lies 0.06 below that of the eye,
    // so it spans -0.99 to 0.87 of the half height and all but touches the lower lid.
    const float iris = half.Y * 0.93f;
    const Vec2 look{at.X - side * 0.006f, at.Y - half.Y * 0.06f};
    // u and v are shares of the eye's half axes. They are turned back into distances in the
    // picture, because the iris has to stay round within an ellipse; away is 0 in its middle and 1
    // at its rim.
    paint.Spot(at, half, tilt, [&](float u, float v) {
        const Vec2 place{at.X + u * half.X - look.X, at.Y + v * half.Y - look.Y};
        const float away = std::sqrt(place.X * place.X + place.Y * place.Y) / iris;
        Color color = Lit(white, 0.78f + 0.22f * Smooth(0.95f, 0.1f, v));    // the upper lid's shadow
        const Color ring = Lit(face.Eyes, 0.42f);
        Color inner = Mixed(Lit(face.Eyes, 0.75f), Lit(face.Eyes, 1.75f), Smooth(0.4f, -0.9f, place.Y / iris));
        inner = Mixed(inner, Lit(face.Eyes, 0.25f), Smooth(0.46f, 0.4f, away));
        color = Mixed(color, Mixed(inner, ring, Smooth(0.78f, 0.94f, away)), Smooth(1.03f, 0.97f, away));
        return color;
    });
    // These offsets aren't multiplied by side, so both eyes catch the light from the same
    // direction.
    paint.Spot({look.X + 0.016f, look.Y + iris * 0.42f}, {iris * 0.25f, iris * 0.3f}, 0, {1, 1, 1, 0.95f});
    paint.Spot({look.X - 0.02f, look.Y - iris * 0.45f}, {iris * 0.16f, iris * 0.13f}, 0, {1, 1, 1, 0.5f});
    // Lids.
    const auto corner = [&](float x, float y) {
        // x counts half widths outwards from the nose on either side, y half heights upwards. The
        // tilt goes in without its sign, since x already tells inner from outer: the outer corner
        // rises and the inner one sinks.
        return Vec2{at.X + side * x * half.X, at.Y + y * half.Y + std::abs(tilt) * x * half.X * 1.2f};
    };
    Swung(paint, corner(-1.06f, -0.25f), corner(0, 1.95f), corner(1.14f, 0.02f), 0.007f, face.Woman ? 0.024f : 0.019f, lash);
    if (face.Woman) {
        paint.Stroke(corner(1.0f, 0.15f), corner(1.42f, 0.55f), 0.014f, lash, 0.002f);
        paint.Stroke(corner(0.85f, 0.4f), corner(1.2f, 0.92f), 0.011f, lash, 0.002f);
    } else
        paint.Stroke(corner(1.0f, 0.1f), corner(1.25f, 0.25f), 0.012f, lash, 0.002f);
    Swung(paint, corner(-0.75f, -0.75f), corner(0.1f, -1.32f), corner(0.98f, -0.35f), 0.002f, 0.007f, lash.WithAlpha(0.65f));
    Swung(paint, corner(-0.85f, 0.75f), corner(0, 2.05f), corner(1.0f, 0.95f), 0.001f, 0.005f,
          Lit(face.Skin, 0.62f).WithAlpha(0.7f));
    // Brow.
    const float rise = 0.04f * face.BrowTilt, thick = face.Brow * (face.Woman ? 0.017f : 0.03f);
    const Color brow = Mixed(face.Hair, face.Skin, 0.12f);
    // A fierce tilt lowers the inner end more than it lifts the outer one. With BrowTilt = 1.3 on
    // a man, rise is 0.052, the inner end drops from 0.602 to 0.5604 and the outer one climbs from
    // 0.606 to 0.632.
    const Vec2 inner{0.5f + side * 0.078f, 0.602f - rise * 0.8f + (face.Woman ? 0.008f : 0)},
        outer{0.5f + side * 0.285f, 0.606f + rise * 0.5f};
    Swung(paint, inner, {0.5f + side * 0.19f, 0.662f + rise * 0.5f}, outer, thick * 0.45f, thick, brow);
}

void Mouth(Paint& paint, const Face& face)
{
    // A smile moves the corners up by curl and pulls the middle down. Smile = 0.3 gives 0.0072,
    // with corners at 0.2432; a negative Smile turns the curve over.
    const float wide = face.Woman ? 0.074f : 0.088f, y = 0.236f, curl = face.Smile * 0.024f;
    const Color line = Mixed(Color::Of(104, 36, 38), face.Lips, 0.12f);
    if (face.Woman) {
        paint.Spot({0.472f, y + 0.011f}, {0.04f, 0.017f}, 0.15f, face.Lips);
        paint.Spot({0.528f, y + 0.011f}, {0.04f, 0.017f}, -0.15f, face.Lips);
    }
    paint.Spot({0.5f, y - 0.018f}, {wide * 0.62f, face.Woman ? 0.023f : 0.017f}, 0,
               face.Lips.WithAlpha(face.Woman ? 0.95f : 0.6f));
    if (face.Woman)
        paint.Spot({0.505f, y - 0.017f}, {0.018f, 0.007f}, 0, {1, 1, 1, 0.4f});
    Swung(paint, {0.5f - wide, y + curl}, {0.5f, y - curl * 1.4f}, {0.5f + wide, y + curl}, 0.006f, 0.016f, line);
    paint.Spot({0.5f, y - 0.062f}, {0.035f, 0.008f}, 0, Lit(face.Skin, 0.84f).WithAlpha(0.5f));
}

Paint Painted(const Face& face)
{
    Paint paint(Side, Side, face.Skin);
    const Color blush = Mixed(face.Skin, Color::Of(226, 104, 92), 0.5f);
    const auto soft = [&](Vec2 at, Vec2 radius, const Color& color, float strength) {
        // The strength fades from the middle to nothing at the edge of the ellipse, so a patch
        // leaves no outline.
        paint.Spot(at, radius, 0,
                   [=](float u, float v) { return color.WithAlpha(strength * Smooth(1 - std::sqrt(u * u + v * v))); });
    };
    for (const float side : {-1.0f, 1.0f})
        soft({0.5f + side * 0.245f, 0.35f}, {0.12f, 0.085f}, blush, face.Woman ? 0.75f : 0.42f);
    soft({0.5f, 0.365f}, {0.05f, 0.05f}, blush, 0.5f);
    soft({0.5f, 0.42f}, {0.028f, 0.11f}, Lit(face.Skin, 1.1f), 0.8f);    // the ridge of the nose
    soft({0.5f, 0.15f}, {0.14f, 0.07f}, Lit(face.Skin, 1.06f), 0.6f);
    for (const float side : {-1.0f, 1.0f}) {
        soft({0.5f + side * 0.05f, 0.45f}, {0.022f, 0.09f}, Lit(face.Skin, 0.78f), 0.35f);
        paint.Spot({0.5f + side * 0.022f, 0.338f}, {0.009f, 0.005f}, side * 0.4f, Mixed(Color::Of(150, 80, 66), face.Skin, 0.5f));
    }
    Swung(paint, {0.468f, 0.352f}, {0.5f, 0.318f}, {0.532f, 0.352f}, 0.001f, 0.005f, Lit(face.Skin, 0.7f).WithAlpha(0.6f));
    // Stubble reaches up to 0.37, beyond the mouth, so it has to come before the lips are painted.
    if (face.Stubble)
        soft({0.5f, 0.17f}, {0.3f, 0.2f}, Mixed(face.Skin, face.Hair, 0.45f), 0.75f);
    if (face.Old)
        for (const float side : {-1.0f, 1.0f}) {
            const Color fold = Lit(face.Skin, 0.74f).WithAlpha(0.8f);
            Swung(paint, {0.5f + side * 0.07f, 0.34f}, {0.5f + side * 0.12f, 0.29f}, {0.5f + side * 0.11f, 0.22f}, 0.002f, 0.009f,
                  fold);
            Swung(paint, {0.5f + side * 0.27f, 0.46f}, {0.5f + side * 0.3f, 0.45f}, {0.5f + side * 0.32f, 0.42f}, 0.002f, 0.006f,
                  fold);
            Swung(paint, {0.5f + side * 0.1f, 0.41f}, {0.5f + side * 0.17f, 0.375f}, {0.5f + side * 0.23f, 0.41f}, 0.002f, 0.006f,
                  fold);
        }
    Mouth(paint, face);
    Eye(paint, face, -1);
    Eye(paint, face, 1);
    if (face.Moustache)
        for (const float side : {-1.0f, 1.0f})
            Swung(paint, {0.5f + side * 0.008f, 0.285f}, {0.5f + side * 0.07f, 0.3f}, {0.5f + side * 0.125f, 0.2f}, 0.006f,
                  0.032f, face.Hair);
    if (face.Beard)
        soft({0.5f, 0.08f}, {0.17f, 0.13f}, face.Hair, 1.4f);
    if (face.Mark) {
        paint.Spot({0.5f, 0.66f}, {0.011f, 0.026f}, 0, *face.Mark);
        for (const float side : {-1.0f, 1.0f})
            paint.Spot({0.5f + side * 0.02f, 0.655f}, {0.007f, 0.018f}, -side * 0.5f, *face.Mark);
    }
    // On one side only, and last, because it runs across the outer part of the finished eye.
    if (face.Scar)
        Swung(paint, {0.72f, 0.56f}, {0.7f, 0.45f}, {0.74f, 0.33f}, 0.003f, 0.011f, *face.Scar);
    return paint;
}

}

Zelk::Engine::Picture PersonPicture(const Face& face, const Paint& trim)
{
    // Twice as wide as high, so that the face keeps its square half. The trim takes the lowest
    // quarter on the right, and TrimLow and TrimHigh stay 0.02 inside its limits; the white above
    // it leaves colours unchanged.
    Paint all(Side * 2, Side, {1, 1, 1, 1});
    all.Lay(Painted(face), 0, 0, 0.5f, 1);
    all.Lay(trim, 0.5f, 0, 1, 0.25f);
    return all.Picture();
}

}
