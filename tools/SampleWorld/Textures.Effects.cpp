/*
 * Paints the pictures for light and particle effects and writes each as a PNG into the given
 * folder. Most painters hand a formula to Shine or Four, which ask it for every pixel with x and y
 * from 0 to 1; Seal, Beam and Petal fill a Paint of their own. PaintEffects runs all painters
 * first and writes afterwards. They share no state: where chance is needed, a painter starts its
 * own Chance from a fixed seed.
 */
#include "Textures.h"
#include "Paint.h"

#include "Base/Files.h"

#include <cmath>
#include <numbers>

namespace SampleWorld {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

// Distance from the middle, where 1 is the middle of a side: (0.5, 0.5) gives 0, (1, 0.5) gives 1
// and a corner about 1.41.
float Away(float x, float y) { return Vec2{x * 2 - 1, y * 2 - 1}.Length(); }
// The clamp lets formulas add up to more than 1, as Burst does where its streaks meet; the surplus
// ends as full alpha.
Color Light(float strength) { return {1, 1, 1, std::clamp(strength, 0.0f, 1.0f)}; }

/// White with an alpha of its own, so that effects can tint it.
Paint Shine(int side, const std::function<float(float x, float y)>& strength)
{
    Paint paint(side, side);
    // The second factor fades out between 0.9 and 1, so the corners stay clear whatever the
    // formula returns there, and no glow ends in a straight cut.
    paint.Each([&](float x, float y, const Color&) { return Light(strength(x, y) * Smooth(1, 0.9f, Away(x, y))); });
    return paint;
}

Paint Glow()
{
    return Shine(64, [](float x, float y) { return std::pow(std::max(1 - Away(x, y), 0.0f), 2.2f); });
}

Paint Spark()
{
    return Shine(64, [](float x, float y) {
        const float u = std::abs(x * 2 - 1), v = std::abs(y * 2 - 1), away = Away(x, y);
        // Each fraction is 1 on its axis, 0.5 at 0.02 beside it and about 0.02 at the far edge,
        // which leaves two thin lines. The added 0.02 also keeps the divisor above zero.
        const float rays = std::pow(std::max(1 - away, 0.0f), 1.5f) * (0.02f / (u + 0.02f) + 0.02f / (v + 0.02f));
        return rays + 1.2f * std::pow(std::max(1 - away * 2.2f, 0.0f), 2.0f);
    });
}

Paint Ring()
{
    return Shine(256, [](float x, float y) {
        const float away = Away(x, y), edge = std::abs(away - 0.84f);
        return Smooth(0.06f, 0, edge) + (away < 0.84f ? 0.42f * std::pow(away / 0.84f, 5.0f) : 0);
    });
}

/// Streaks that burst from the middle.
Paint Burst()
{
    Chance chance(7);
    float lengths[26], widths[26];
    for (int i = 0; i < 26; i++)
        lengths[i] = chance(0.35f, 0.98f), widths[i] = chance(0.02f, 0.07f);
    return Shine(256, [&](float x, float y) {
        const float angle = std::atan2(y - 0.5f, x - 0.5f) / Turn + 0.5f, away = Away(x, y);
        float light = std::pow(std::max(1 - away * 1.7f, 0.0f), 2.0f) * 1.4f;
        for (int i = 0; i < 26; i++) {
            float off = std::abs(angle - (float(i) + 0.5f) / 26);
            // Angles run from 0 to 1 and meet at the ends, so the shorter way round counts: 0.99
            // and 0.02 are 0.03 apart, not 0.97. Turn * away makes an arc length of it, so a
            // streak's width does not grow with the distance.
            off = std::min(off, 1 - off) * Turn * away;
            light += Smooth(widths[i] * (1 - away / lengths[i]), 0, off) * Smooth(lengths[i], lengths[i] * 0.2f, away);
        }
        return light;
    });
}

/// A seal: rings, a star, and signs between them.
Paint Seal()
{
    Paint paint(256, 256, {1, 1, 1, 0});
    const auto circle = [&](float radius, float width) {
        paint.Each([&](float x, float y, const Color& before) {
            const float line = Smooth(width, width * 0.35f, std::abs(Away(x, y) - radius));
            // Keeps the stronger alpha, because every circle passes over the whole picture and
            // would otherwise wipe out the ones before it.
            return Light(std::max(before.A, line));
        });
    };
    circle(0.92f, 0.022f), circle(0.72f, 0.016f), circle(0.68f, 0.01f), circle(0.3f, 0.016f);
    const auto at = [](float angle, float radius) {
        // Halves the radius, since 1 in the measure of Away is 0.5 of the picture. That way
        // strokes and circles use the same numbers.
        return Vec2{0.5f + std::cos(angle) * radius / 2, 0.5f + std::sin(angle) * radius / 2};
    };
    for (int i = 0; i < 8; i++) {    // two squares
        const float angle = float(i) * Turn / 8;
        // Joins each eighth of the turn with the one two further on, so even i close one square
        // and odd i the other.
        paint.Stroke(at(angle, 0.67f), at(angle + Turn / 4, 0.67f), 0.008f, {1, 1, 1, 0.9f});
    }
    Chance chance(3);
    for (int i = 0; i < 12; i++) {
        const float angle = (float(i) + 0.5f) * Turn / 12;
        for (int stroke = 0; stroke < 4; stroke++) {
            const float a = angle + chance(-0.08f, 0.08f), b = angle + chance(-0.1f, 0.1f);
            paint.Stroke(at(a, chance(0.76f, 0.88f)), at(b, chance(0.76f, 0.88f)), 0.009f, {1, 1, 1, 1});
        }
    }
    for (int i = 0; i < 8; i++)
        paint.Spot(at(float(i) * Turn / 8, 0.67f), {0.018f, 0.018f}, 0, {1, 1, 1, 1});
    return paint;
}

/// Broken ground: slabs, and cracks between them that close towards the rim.
Paint Cracks()
{
    Chance chance(11);
    Vec2 slabs[70];
    for (Vec2& slab : slabs) {
        // The root spreads the slabs evenly over a disc; without it they would crowd in the
        // middle. The radius 0.6 goes past the picture's edge at 0.5, so slabs there have
        // neighbours too.
        const float way = chance(0, Turn), far = std::sqrt(chance()) * 0.6f;
        slab = Vec2{0.5f, 0.5f} + Vec2{std::cos(way), std::sin(way)} * far;
    }
    return Shine(256, [&](float x, float y) {
        float nearest = 2, second = 2;
        for (const Vec2& slab : slabs) {
            const float far = (Vec2{x, y} - slab).Length();
            // Must run before nearest changes, as the old nearest may become second: with 0.5 and
            // 0.7 so far, a far of 0.3 gives second 0.5 and then nearest 0.3. The two are equal
            // where slabs meet, so a small difference marks a crack.
            second = std::min(second, std::max(far, nearest));
            nearest = std::min(nearest, far);
        }
        const float away = Away(x, y) + (Noise(x * 9, y * 9, 64, 4) - 0.5f) * 0.5f, wide = 0.025f * Smooth(0.95f, 0.1f, away);
        return Smooth(wide, wide * 0.5f, second - nearest) * Smooth(0.95f, 0.6f, away);
    });
}

Paint Beam()
{
    Paint paint(128, 128);
    paint.Each([](float x, float y, const Color&) {
        const float side = std::abs(x * 2 - 1);
        // The noise gets a fixed second coordinate, so its streaks run the whole length of the
        // beam.
        return Light(std::pow(std::max(1 - side, 0.0f), 1.8f) * Smooth(1, 0.25f, y) * Smooth(0, 0.04f, y)
                     * (0.75f + 0.25f * Noise(x * 16, 3, 16, 5)));
    });
    return paint;
}

Paint Crescent()
{
    return Shine(256, [](float x, float y) {
        // A second disc, moved by 0.22 and 0.1 from the middle, is cut out of the first; what
        // remains is thickest on the opposite side.
        const float away = Away(x, y), inner = Vec2{x * 2 - 1.22f, y * 2 - 1.1f}.Length();
        const float edge = Smooth(0.94f, 0.86f, away) * Smooth(0.66f, 0.9f, inner);
        return edge * (0.35f + 0.65f * Smooth(0.6f, 0.9f, away));
    });
}

Paint Cross()
{
    return Shine(64, [](float x, float y) {
        const float u = std::abs(x * 2 - 1), v = std::abs(y * 2 - 1);
        const float bar =
            std::max(Smooth(0.2f, 0.12f, u) * Smooth(0.62f, 0.54f, v), Smooth(0.2f, 0.12f, v) * Smooth(0.62f, 0.54f, u));
        return bar + 0.4f * std::pow(std::max(1 - Away(x, y), 0.0f), 2.0f);
    });
}

/// Four pictures of one kind, in two rows.
Paint Four(int side, const std::function<Color(float x, float y, int number)>& color)
{
    Paint paint(side, side);
    paint.Each([&](float x, float y, const Color&) {
        // Numbers 0 and 1 lie in the half with high y, 2 and 3 in the half with low y.
        const int column = x > 0.5f, row = y < 0.5f;
        const float u = std::fmod(x * 2, 1.0f), v = std::fmod(y * 2, 1.0f);
        Color pixel = color(u, v, column + row * 2);
        // Each picture fades out before the border of its quarter, so that neighbours do not bleed
        // into each other.
        pixel.A *= Smooth(1, 0.86f, Away(u, v));
        return pixel;
    });
    return paint;
}

Color Smoke(float x, float y, int number)
{
    const uint32_t seed = uint32_t(number) * 17 + 3;
    const float bend = Clouds(x * 4, y * 4, 64, 3, seed) - 0.5f, away = Away(x + bend * 0.3f, y + bend * 0.25f);
    const float thick = Smooth(0.86f, 0.1f, away) * (0.55f + 0.75f * Clouds(x * 5, y * 5, 64, 4, seed + 5));
    const float lit = 0.74f + 0.26f * Smooth(0.2f, 0.85f, y + (Clouds(x * 7, y * 7, 64, 3, seed + 9) - 0.5f) * 0.5f);
    return {lit, lit, lit, std::clamp(thick, 0.0f, 1.0f)};
}

Color Flame(float x, float y, int number)
{
    const uint32_t seed = uint32_t(number) * 23 + 5;
    // The sway grows with y, so the foot of the flame stands still while its tip licks to the
    // sides.
    const float lick = (Clouds(x * 3, y * 3, 64, 3, seed) - 0.5f) * 0.5f * y, side = std::abs((x + lick) * 2 - 1);
    // The sine is 0 at both ends and 1 at y of about 0.37, which makes a belly low in the flame
    // and a point on top.
    const float wide = std::sin(std::pow(std::clamp(y, 0.0f, 1.0f), 0.7f) * Turn / 2) * 0.62f * (1.15f - y * 0.55f);
    const float body = Smooth(wide, wide * 0.25f, side) * (0.7f + 0.6f * Clouds(x * 6, y * 4, 64, 3, seed + 3));
    const Color hot = Lerp(Color::Of(255, 96, 24), Color::Of(255, 226, 130), std::clamp(body * 1.25f - y * 0.5f, 0.0f, 1.0f));
    return {hot.R, hot.G, hot.B, std::clamp(body, 0.0f, 1.0f)};
}

Paint Petal()
{
    Paint paint(64, 64, {1, 0.78f, 0.82f, 0});
    paint.Spot({0.5f, 0.5f}, {0.4f, 0.24f}, 0.4f, [](float u, float v) {
        // A wedge cut into the tip: it starts at u = 0.8 and is 0.24 wide to either side at u = 1.
        const bool notch = u > 0.8f && std::abs(v) < (u - 0.8f) * 1.2f;
        const Color color = Lerp(Color::Of(240, 148, 170), Color::Of(255, 226, 230), 0.5f + u * 0.5f);
        return Color{color.R, color.G, color.B, notch ? 0.0f : 1.0f};
    });
    return paint;
}

}

void PaintEffects(const Folder& out)
{
    // Painting happens while this array is built, so all twelve pictures are in memory before the
    // first file is written.
    const std::pair<const char*, Paint> pictures[] = {
        {"isik", Glow()},    {"kivilcim", Spark()}, {"halka", Ring()}, {"vurus", Burst()},           {"muhur", Seal()},
        {"isin", Beam()},    {"kesik", Crescent()}, {"arti", Cross()}, {"duman", Four(256, &Smoke)}, {"alev", Four(256, &Flame)},
        {"yaprak", Petal()}, {"catlak", Cracks()},
    };
    for (const auto& [name, paint] : pictures)
        Zelk::Base::Files::Write(out / (std::string(name) + ".png"), paint.Picture().Png());
}

}
