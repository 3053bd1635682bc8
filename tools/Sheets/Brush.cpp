/*
 * Builds pictures from two kinds of function: a shape gives the signed distance of a point from an
 * edge, and a paint gives the colour there. The shape makers return closures that hold their own
 * copies, so shapes can be nested freely. The brush samples both at pixel centres, turns distance
 * into coverage, and passes colour and share to Blend, which alone writes to the sheet. Later
 * calls are blended over earlier ones, so the order of the calls is the order of the layers.
 */
#include "Brush.h"

#include <algorithm>
#include <cmath>

namespace Sheets {

// ---- shapes

Shape Box(const Rect& area, float radius)
{
    // The core is smaller than the area by the radius, which is added back at the end to round the
    // corners. For {0, 0, 10, 10} and radius 2, half is {3, 3}; the point {10, 5} gives x 2, y -3,
    // so 2 + 0 - 2 = 0, on the edge.
    const Vec2 middle = area.Center(), half = area.Size() * 0.5f - Vec2{radius, radius};
    return [=](const Vec2& p) {
        const float x = std::fabs(p.X - middle.X) - half.X, y = std::fabs(p.Y - middle.Y) - half.Y;
        return Vec2{std::max(x, 0.0f), std::max(y, 0.0f)}.Length() + std::min(std::max(x, y), 0.0f) - radius;
    };
}

Shape Disc(const Vec2& middle, float radius)
{
    return [=](const Vec2& p) { return (p - middle).Length() - radius; };
}

Shape Oval(const Vec2& middle, const Vec2& radii)
{
    return [=](const Vec2& p) {
        const Vec2 d = p - middle, unit{d.X / radii.X, d.Y / radii.Y};
        const float length = unit.Length(), slope = Vec2{unit.X / radii.X, unit.Y / radii.Y}.Length();
        // An estimate, exact on the axes: radii {10, 5} and d {12, 0} give length 1.2 and slope
        // 0.12, so 1.2 * 0.2 / 0.12 = 2. In the very middle slope is 0, hence the separate answer.
        return slope > 0 ? length * (length - 1) / slope : -std::min(radii.X, radii.Y);
    };
}

Shape Line(const Vec2& from, const Vec2& to, float width)
{
    return [=](const Vec2& p) {
        const Vec2 way = to - from, d = p - from;
        // The clamp keeps the nearest point between the two ends, which makes the ends round. The
        // ends must differ, or this is 0 / 0.
        const float along = std::clamp((d.X * way.X + d.Y * way.Y) / (way.X * way.X + way.Y * way.Y), 0.0f, 1.0f);
        return (d - way * along).Length() - width / 2;
    };
}

Shape Polygon(std::vector<Vec2> corners)
{
    return [corners = std::move(corners)](const Vec2& p) {
        float nearest = INFINITY;
        bool inside = false;
        // j trails i and starts at the last corner, so the outline closes itself. Without corners
        // the result stays INFINITY and nothing is painted.
        for (size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
            const Vec2 &a = corners[i], &b = corners[j];
            nearest = std::min(nearest, Line(a, b, 0)(p));
            // Each edge crossed to the right of p flips the side. As only one of the two
            // comparisons may hold, a shared corner isn't counted twice and level edges never
            // reach the division.
            if ((a.Y > p.Y) != (b.Y > p.Y) && p.X < (b.X - a.X) * (p.Y - a.Y) / (b.Y - a.Y) + a.X)
                inside = !inside;
        }
        return inside ? -nearest : nearest;
    };
}

Shape Star(const Vec2& middle, float radius)
{
    std::vector<Vec2> corners;
    for (int i = 0; i < 10; i++) {
        const float angle = float(i) * float(M_PI) / 5, r = i % 2 ? radius * 0.42f : radius;
        corners.push_back(middle + Vec2{std::sin(angle) * r, -std::cos(angle) * r});
    }
    return Polygon(std::move(corners));
}

Shape Grown(Shape shape, float by)
{
    return [=](const Vec2& p) { return shape(p) - by; };
}

Shape Rim(Shape shape, float width)
{
    // The band lies wholly inside the old edge: with width 4, distances 0 and -4 give 0, and -2
    // gives -2.
    return [=](const Vec2& p) { return std::fabs(shape(p) + width / 2) - width / 2; };
}

Shape Both(Shape a, Shape b)
{
    return [=](const Vec2& p) { return std::min(a(p), b(p)); };
}

Shape Common(Shape a, Shape b)
{
    return [=](const Vec2& p) { return std::max(a(p), b(p)); };
}

// ---- colours

Color Mix(const Color& a, const Color& b, float share) { return Lerp(a, b, std::clamp(share, 0.0f, 1.0f)); }

Color Shade(const Color& color, float light) { return {color.R * light, color.G * light, color.B * light, color.A}; }

Paint Down(float from, Color top, float to, Color bottom)
{
    return [=](const Vec2& p) { return Mix(top, bottom, (p.Y - from) / (to - from)); };
}

Paint Across(float from, Color left, float to, Color right)
{
    return [=](const Vec2& p) { return Mix(left, right, (p.X - from) / (to - from)); };
}

float Smooth(float from, float to, float value)
{
    const float t = std::clamp((value - from) / (to - from), 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}

float Noise(const Vec2& at, uint32_t seed, int octaves)
{
    const auto dot = [](int x, int y, uint32_t s) {
        uint32_t h = uint32_t(x) * 0x9E3779B1u ^ uint32_t(y) * 0x85EBCA77u ^ s * 0xC2B2AE3Du;
        h = (h ^ h >> 15) * 0x2C1B3C6Du;
        // The 24 bits that are left fit a float exactly, so the result stays below 1.
        return float((h ^ h >> 13) >> 8) / float(1 << 24);
    };
    float sum = 0, weight = 0.5f, all = 0;
    Vec2 p = at;
    for (int i = 0; i < octaves; i++, weight /= 2, p = p * 2) {
        // Rounding down, not towards zero, keeps the fractions within 0 .. 1 for negative places
        // too.
        const int x = int(std::floor(p.X)), y = int(std::floor(p.Y));
        const float u = Smooth(0, 1, p.X - float(x)), v = Smooth(0, 1, p.Y - float(y));
        const uint32_t s = seed + uint32_t(i) * 101;
        const float low = std::lerp(dot(x, y, s), dot(x + 1, y, s), u),
                    high = std::lerp(dot(x, y + 1, s), dot(x + 1, y + 1, s), u);
        sum += std::lerp(low, high, v) * weight;
        all += weight;
    }
    // Four octaves weigh 0.9375 together; dividing by that restores the full range. At least one
    // octave is needed, or this is 0 / 0.
    return sum / all;
}

// ---- the brush

void Brush::Blend(int x, int y, const Color& color, float share)
{
    const float alpha = color.A * share;
    if (alpha <= 0)
        return;
    // Rows of the sheet count upwards and those of the brush downwards, hence the flip. x and y
    // aren't checked here: the callers keep them within Width and Height.
    Zelk::Engine::Pixel& pixel = _sheet.At(int(_area.X) + x, _sheet.Height - 1 - int(_area.Y) - y);
    const Color below = pixel.ToColor();
    const float kept = below.A * (1 - alpha), all = alpha + kept;
    // Colours aren't multiplied by their alpha, so each is weighted by its own part of the result.
    // The early return above keeps `all` from being 0.
    const auto mix = [&](float above, float under) { return (above * alpha + under * kept) / all; };
    pixel = Zelk::Engine::Pixel::Of({mix(color.R, below.R), mix(color.G, below.G), mix(color.B, below.B), all});
}

void Brush::Fill(const Shape& shape, const Paint& paint) { FillWithin(All(), shape, paint); }

void Brush::FillWithin(const Rect& bounds, const Shape& shape, const Paint& paint)
{
    // Ends are cut to whole pixels: Y 2.5 with Height 8.2 covers rows 2 to 9. Bounds therefore
    // need some room around the shape.
    for (int y = std::max(0, int(bounds.Y)); y < int(std::min(Height, bounds.Y + bounds.Height)); y++)
        for (int x = std::max(0, int(bounds.X)); x < int(std::min(Width, bounds.X + bounds.Width)); x++) {
            const Vec2 p{float(x) + 0.5f, float(y) + 0.5f};
            // The edge is softened over one pixel: distance 0.5 gives no cover, 0 gives half and
            // -0.5 gives all.
            if (const float share = std::clamp(0.5f - shape(p), 0.0f, 1.0f); share > 0)
                Blend(x, y, paint(p), share);
        }
}

void Brush::Fill(const Shape& shape, const Color& color)
{
    Fill(shape, [=](const Vec2&) { return color; });
}

void Brush::Glow(const Shape& shape, float reach, const Color& color)
{
    // Distances inside are negative, so the inside gets the full colour as well. Paint the shape
    // itself after its glow.
    Each([&](const Vec2& p) { return color.WithAlpha(color.A * (1 - Smooth(0, reach, shape(p)))); });
}

void Brush::Each(const Paint& paint)
{
    for (int y = 0; y < int(Height); y++)
        for (int x = 0; x < int(Width); x++)
            Blend(x, y, paint({float(x) + 0.5f, float(y) + 0.5f}), 1);
}

void Brush::Stamp(const Letters& letters, const Vec2& corner, const Paint& paint)
{
    const int left = int(std::round(corner.X)), top = int(std::round(corner.Y));
    for (int y = 0; y < letters.Height; y++)
        for (int x = 0; x < letters.Width; x++) {
            const int atX = left + x, atY = top + y;
            const uint8_t cover = letters.Cover[size_t(y) * size_t(letters.Width) + size_t(x)];
            // Clipped pixel by pixel, so letters may hang over the edge of the area.
            if (cover && atX >= 0 && atY >= 0 && atX < int(Width) && atY < int(Height))
                Blend(atX, atY, paint({float(atX) + 0.5f, float(atY) + 0.5f}), float(cover) / 255);
        }
}

}
