/*
 * Measures what a camera has drawn. SeenBy() fetches the picture and AreaOf() the rectangle an
 * object takes up in it; Count(), Mean() and Compare() then judge the pixels of such a rectangle.
 * These three walk it through Each(), which cuts it to the picture, so an area outside gives zero
 * or a default result.
 */
#include "SelfTests/Pixels.h"

#include "Base/Errors.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Renderer.h"

#include <cmath>

namespace Zelk::SelfTests::Pixels {

namespace {

// Edges are clamped, then cut to whole numbers, and the far edge is left out: X 2.7 to 5.9 visits
// columns 2, 3 and 4.
void Each(const Picture& picture, const Rect& area, const auto& visit)
{
    const auto clamped = [](float edge, int size) { return int(std::clamp(edge, 0.0f, float(size))); };
    for (int y = clamped(area.Y, picture.Height); y < clamped(area.Top(), picture.Height); y++)
        for (int x = clamped(area.X, picture.Width); x < clamped(area.Right(), picture.Width); x++)
            visit(x, y);
}

}

Picture SeenBy(const Engine::Camera& camera)
{
    return (camera.Target ? camera.Target : Engine::Graphics::WindowPicture())->Read();
}

Rect AreaOf(const Engine::Camera& camera, const Engine::Node& object)
{
    const auto renderers = object.All<Engine::Renderer>();
    if (renderers.empty())
        return {};
    // Starts from a real box, since a default one could draw the origin into the bounds.
    Engine::Bounds box = renderers[0]->WorldBounds();
    for (const auto& renderer : renderers)
        box.Include(renderer->WorldBounds());
    const float width = camera.PixelRect().Width, height = camera.PixelRect().Height;
    // Starts inside out, so that an object with no corner in front of the camera ends as an empty
    // area.
    float left = width, bottom = height, right = 0, top = 0;
    // Three bits give the signs of a corner: 5 is 101 in binary, so +X, -Y, +Z.
    for (int corner = 0; corner < 8; corner++) {
        const Engine::Vec3 side{corner & 1 ? 1.0f : -1.0f, corner & 2 ? 1.0f : -1.0f, corner & 4 ? 1.0f : -1.0f};
        const Engine::Vec3 at = camera.WorldToScreen(
            box.Center + Engine::Vec3{side.X * box.Extents.X, side.Y * box.Extents.Y, side.Z * box.Extents.Z});
        // At or behind the camera a screen position has no use; the area then spans just the
        // corners in front.
        if (at.Z <= 0)
            continue;
        // Clamping makes objects beside the picture collapse: at width 1920, corners beyond it
        // give left = right = 1920, which is empty.
        left = std::min(left, std::max(at.X, 0.0f));
        bottom = std::min(bottom, std::max(at.Y, 0.0f));
        right = std::max(right, std::min(at.X, width));
        top = std::max(top, std::min(at.Y, height));
    }
    return left < right && bottom < top ? Rect{left, bottom, right - left, top - bottom} : Rect();
}

int Distance(Pixel a, Pixel b) { return std::abs(a.R - b.R) + std::abs(a.G - b.G) + std::abs(a.B - b.B); }

int Count(const Picture& picture, const Rect& area, Pixel colour, int tolerance)
{
    int count = 0;
    Each(picture, area, [&](int x, int y) { count += Distance(picture.At(x, y), colour) < tolerance; });
    return count;
}

Pixel Mean(const Picture& picture, const Rect& area)
{
    int64_t red = 0, green = 0, blue = 0, count = 0;
    Each(picture, area, [&](int x, int y) {
        const Pixel& pixel = picture.At(x, y);
        red += pixel.R;
        green += pixel.G;
        blue += pixel.B;
        count++;
    });
    // Called only when count isn't 0; the division drops the fraction.
    const auto mean = [&](int64_t sum) { return uint8_t(sum / count); };
    return count == 0 ? Pixel() : Pixel{mean(red), mean(green), mean(blue), 255};
}

Difference Compare(const Picture& a, const Picture& b, const Rect& area, double tolerance)
{
    if (a.Width != b.Width || a.Height != b.Height)
        throw Base::ArgumentError("pictures of two sizes");
    constexpr double channels = 3;
    int64_t sum = 0, changed = 0, count = 0;
    Each(a, area, [&](int x, int y) {
        const int distance = Distance(a.At(x, y), b.At(x, y));
        sum += distance;
        // Distance() adds up three channels, so the tolerance is tripled: at 20, a sum of 60 is
        // still unchanged and 61 is changed.
        changed += distance > tolerance * channels;
        count++;
    });
    // Two pixels with distances 30 and 90 give a mean of 120 / 3 / 2 = 20 and, at tolerance 20, a
    // changed share of 0.5.
    return count == 0 ? Difference() : Difference{double(sum) / channels / double(count), double(changed) / double(count)};
}

Difference Compare(const Picture& a, const Picture& b, double tolerance)
{
    return Compare(a, b, {0, 0, float(a.Width), float(a.Height)}, tolerance);
}

}
