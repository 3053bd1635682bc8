/*
 * Paints pictures in floating point colours, to be turned into pixels or into a map of normals at
 * the end. Places are given as shares of the picture, 0 to 1, and converted to pixels inside.
 * Spot, Stroke and Box blend through Over, which reaches its pixel through At; as At wraps round,
 * what crosses one edge comes back in at the opposite one and the picture can be tiled. Noise and
 * Clouds repeat after their period for the same reason.
 */
#include "Paint.h"

#include "Base/Random.h"

#include <algorithm>
#include <cmath>

namespace SampleWorld {

using Zelk::Engine::Pixel;
using Zelk::Engine::Vec3;

float Smooth(float t)
{
    t = std::clamp(t, 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}

// Also falls when from is the larger: from 1 to 0, a value of 0.25 gives about 0.84. The two must
// differ, or this divides by zero.
float Smooth(float from, float to, float value) { return Smooth((value - from) / (to - from)); }

namespace {

int Wrapped(int value, int size)
{
    // The remainder of a negative number is negative or zero in C++: -1 in a size of 8 leaves -1,
    // which becomes 7.
    const int rest = value % size;
    return rest < 0 ? rest + size : rest;
}

}

float Noise(float x, float y, int period, uint32_t seed)
{
    const float cx = std::floor(x), cy = std::floor(y), tx = Smooth(x - cx), ty = Smooth(y - cy);
    // The last column blends into the first: with a period of 4, x = 3.5 lies between columns 3
    // and 0.
    const int left = Wrapped(int(cx), period), right = left + 1 == period ? 0 : left + 1;
    const int near = Wrapped(int(cy), period), far = near + 1 == period ? 0 : near + 1;
    const auto between = [&](int y) {
        const float from = Zelk::Base::Scatter(left, y, seed + 1);
        return from + (Zelk::Base::Scatter(right, y, seed + 1) - from) * tx;
    };
    const float low = between(near), high = between(far);
    return low + (high - low) * ty;
}

float Clouds(float x, float y, int period, int octaves, uint32_t seed)
{
    float sum = 0, share = 0.5f, all = 0;
    for (int i = 0; i < octaves; i++) {
        sum += Noise(x, y, period, seed + uint32_t(i)) * share;
        all += share;
        // The period doubles along with the coordinates, so every octave still closes at the same
        // seam.
        x *= 2, y *= 2, period *= 2, share /= 2;
    }
    // Divides by the weights used, 0.875 for three octaves, so their number does not change the
    // range. At least one is needed.
    return sum / all;
}

Color Shade(const Color& color, float light) { return {color.R * light, color.G * light, color.B * light, color.A}; }

Paint::Paint(int width, int height, const Color& ground)
    : Width(width), Height(height), Pixels(size_t(width) * size_t(height), ground)
{}

Color& Paint::At(int x, int y) { return Pixels[size_t(Wrapped(x, Width)) + size_t(Wrapped(y, Height)) * size_t(Width)]; }

void Paint::Each(const std::function<Color(float, float, const Color&)>& change)
{
    for (int y = 0; y < Height; y++)
        for (int x = 0; x < Width; x++) {
            Color& pixel = Pixels[size_t(x) + size_t(y) * size_t(Width)];
            // Hands over the pixel's centre: in a width of 4 the first is at 0.125. Pixels change
            // in place, one row after the other.
            pixel = change((float(x) + 0.5f) / float(Width), (float(y) + 0.5f) / float(Height), pixel);
        }
}

void Paint::Over(int x, int y, const Color& color, float share)
{
    share *= color.A;
    // Also keeps the division below from meeting zero where nothing is laid on an empty pixel.
    if (share <= 0)
        return;
    Color& below = At(x, y);
    // What shows of the old colour. On an empty pixel it is zero, so the new colour arrives
    // unmixed and only its alpha is reduced.
    const float left = below.A * (1 - share), all = share + left;
    below = {(color.R * share + below.R * left) / all, (color.G * share + below.G * left) / all,
             (color.B * share + below.B * left) / all, all};
}

void Paint::Spot(Vec2 place, Vec2 radius, float angle, const std::function<Color(float, float)>& color)
{
    const float cx = place.X * float(Width), cy = place.Y * float(Height);
    // Both radii are shares of the width, so equal ones give a circle even if the picture is not
    // square. Tiny spots keep 0.4 pixels.
    const float rx = std::max(radius.X * float(Width), 0.4f), ry = std::max(radius.Y * float(Width), 0.4f);
    const float reach = std::max(rx, ry) + 1, sine = std::sin(angle), cosine = std::cos(angle), thin = std::min(rx, ry);
    for (int y = int(std::floor(cy - reach)); y <= int(cy + reach); y++)
        for (int x = int(std::floor(cx - reach)); x <= int(cx + reach); x++) {
            const float dx = float(x) + 0.5f - cx, dy = float(y) + 0.5f - cy;
            // Turned into the spot's own axes, where away is 1 on its rim. The colour function
            // gets u and v, which go slightly beyond 1 in the soft edge.
            const float u = (dx * cosine + dy * sine) / rx, v = (dy * cosine - dx * sine) / ry, away = std::sqrt(u * u + v * v);
            if (const float share = std::clamp((1 - away) * thin + 0.5f, 0.0f, 1.0f); share > 0)
                Over(x, y, color(u, v), share);
        }
}

void Paint::Spot(Vec2 place, Vec2 radius, float angle, const Color& color)
{
    Spot(place, radius, angle, [&](float, float) { return color; });
}

void Paint::Stroke(Vec2 from, Vec2 to, float width, const Color& color, float endWidth)
{
    const float wide = float(Width), high = float(Height);
    const Vec2 a{from.X * wide, from.Y * high}, way{(to.X - from.X) * wide, (to.Y - from.Y) * high};
    // length is the square of the length, as the projection below needs it. Its lower bound lets a
    // stroke without length become a round dot.
    const float length = std::max(way.X * way.X + way.Y * way.Y, 0.0001f), first = width * wide / 2,
                last = (endWidth < 0 ? width : endWidth) * wide / 2, reach = std::max(first, last) + 1;
    for (int y = int(std::floor(std::min(a.Y, a.Y + way.Y) - reach)); y <= int(std::max(a.Y, a.Y + way.Y) + reach); y++)
        for (int x = int(std::floor(std::min(a.X, a.X + way.X) - reach)); x <= int(std::max(a.X, a.X + way.X) + reach); x++) {
            const Vec2 at{float(x) + 0.5f - a.X, float(y) + 0.5f - a.Y};
            // The nearest point of the line, held between its ends, which makes them round.
            const float along = std::clamp((at.X * way.X + at.Y * way.Y) / length, 0.0f, 1.0f);
            const float away = (at - way * along).Length(), half = first + (last - first) * along;
            // An edge one pixel wide: with a half width of 5, full cover up to 4.5 from the line
            // and none from 5.5.
            Over(x, y, color, std::clamp(half - away + 0.5f, 0.0f, 1.0f));
        }
}

void Paint::Box(float left, float bottom, float right, float top, const Color& color)
{
    // The upper bounds are left out, so boxes that share an edge neither overlap nor leave a gap.
    for (int y = int(std::lround(bottom * float(Height))); y < int(std::lround(top * float(Height))); y++)
        for (int x = int(std::lround(left * float(Width))); x < int(std::lround(right * float(Width))); x++)
            Over(x, y, color, 1);
}

void Paint::Lay(const Paint& other, float left, float bottom, float right, float top)
{
    const int x0 = int(std::lround(left * float(Width))), y0 = int(std::lround(bottom * float(Height)));
    const int x1 = int(std::lround(right * float(Width))), y1 = int(std::lround(top * float(Height)));
    // Takes the nearest pixel and replaces what was there, alpha included. An empty target never
    // enters the loops, so the divisions are not reached.
    for (int y = y0; y < y1; y++)
        for (int x = x0; x < x1; x++)
            At(x, y) = other.Pixels[size_t((x - x0) * other.Width / (x1 - x0))
                                    + size_t((y - y0) * other.Height / (y1 - y0)) * size_t(other.Width)];
}

void Paint::Grow(int pixels)
{
    for (int step = 0; step < pixels; step++) {
        // Each step reads from a copy; otherwise colour just filled in would run on across the row
        // within the same step.
        const std::vector<Color> before = Pixels;
        const auto old = [&](int x, int y) {
            return before[size_t(std::clamp(x, 0, Width - 1)) + size_t(std::clamp(y, 0, Height - 1)) * size_t(Width)];
        };
        for (int y = 0; y < Height; y++)
            for (int x = 0; x < Width; x++) {
                Color& pixel = Pixels[size_t(x) + size_t(y) * size_t(Width)];
                if (pixel.A > 0 || pixel.R + pixel.G + pixel.B > 0)
                    continue;
                Vec3 sum;
                float count = 0;
                for (const auto& [dx, dy] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}})
                    if (const Color near = old(x + dx, y + dy); near.R + near.G + near.B > 0)
                        sum += {near.R, near.G, near.B}, count++;
                // The mean of the coloured neighbours, with alpha left at zero: the pixel stays
                // invisible, but blending at a cut-out's edge finds a fitting colour.
                if (count > 0)
                    pixel = {sum.X / count, sum.Y / count, sum.Z / count, 0};
            }
    }
}

Zelk::Engine::Picture Paint::Picture() const
{
    Zelk::Engine::Picture picture(Width, Height);
    std::transform(Pixels.begin(), Pixels.end(), picture.Pixels.begin(), &Pixel::Of);
    return picture;
}

Zelk::Engine::Picture Paint::Normals(float strength) const
{
    Zelk::Engine::Picture picture(Width, Height);
    // Red serves as the height. At is not const, but it is only read here, and its wrapping keeps
    // the seams smooth.
    const auto height = [&](int x, int y) { return const_cast<Paint*>(this)->At(x, y).R; };
    for (int y = 0; y < Height; y++)
        for (int x = 0; x < Width; x++) {
            const Vec3 normal =
                Vec3{(height(x - 1, y) - height(x + 1, y)) * strength, (height(x, y - 1) - height(x, y + 1)) * strength, 1}
                    .Normalized();
            // Packs -1 to 1 into 0 to 1, so flat ground becomes 0.5, 0.5, 1.
            picture.At(x, y) = Pixel::Of({normal.X / 2 + 0.5f, normal.Y / 2 + 0.5f, normal.Z / 2 + 0.5f, 1});
        }
    return picture;
}

}
