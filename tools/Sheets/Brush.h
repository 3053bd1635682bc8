#pragma once

#include "Engine/Render/Picture.h"

#include <filesystem>
#include <functional>
#include <string_view>
#include <vector>

/// Sharp shapes on pictures. Here x goes to the right and y down, as drawing programs and the legacy tables count.
namespace Sheets {

using Zelk::Engine::Color;
using Zelk::Engine::Picture;
using Zelk::Engine::Rect;
using Zelk::Engine::Vec2;

/// How far a point is from the edge, in pixels; negative inside.
using Shape = std::function<float(const Vec2&)>;
Shape Box(const Rect& area, float radius = 0);
Shape Disc(const Vec2& middle, float radius);
Shape Oval(const Vec2& middle, const Vec2& radii);
Shape Line(const Vec2& from, const Vec2& to, float width);
Shape Polygon(std::vector<Vec2> corners);
Shape Star(const Vec2& middle, float radius);
Shape Grown(Shape shape, float by);
Shape Rim(Shape shape, float width);    // a line along its edge, inside
Shape Both(Shape a, Shape b);
Shape Common(Shape a, Shape b);

using Paint = std::function<Color(const Vec2&)>;
Paint Down(float from, Color top, float to, Color bottom);
Paint Across(float from, Color left, float to, Color right);
Color Mix(const Color& a, const Color& b, float share);
Color Shade(const Color& color, float light);                   // 1: as it is
float Smooth(float from, float to, float value);                // 0 .. 1 with soft ends
float Noise(const Vec2& at, uint32_t seed, int octaves = 4);    // 0 .. 1

/// A text as the share of each pixel that it covers. No wider than its room.
struct Letters {
    int Width = 0, Height = 0;
    int Baseline = 0;    // rows from the top
    float CapHeight = 0;
    std::vector<uint8_t> Cover;

    static Letters Word(std::string_view text, float size, float room);
    static Letters Sign(std::string_view character, float width, float height);    // as large as fits

    static void ReadDrawings(const std::filesystem::path& outlines);    // "outlines.tsv", before the first of them is asked for
    static Letters Drawing(std::string_view name, float width, float height);    // as large as fits
};

/// Draws within one rectangle of a picture.
class Brush {
public:
    Brush(Picture& sheet, const Rect& area) : Width(area.Width), Height(area.Height), _sheet(sheet), _area(area) {}

    const float Width, Height;
    Rect All() const { return {0, 0, Width, Height}; }
    Vec2 Middle() const { return {Width / 2, Height / 2}; }

    void Fill(const Shape& shape, const Paint& paint);
    void Fill(const Shape& shape, const Color& color);
    void FillWithin(const Rect& bounds, const Shape& shape,
                    const Paint& paint);                               // quicker for a small thing on a large picture
    void Glow(const Shape& shape, float reach, const Color& color);    // around it, softer and softer
    void Each(const Paint& paint);                                     // every pixel
    void Stamp(const Letters& letters, const Vec2& corner, const Paint& paint);

private:
    void Blend(int x, int y, const Color& color, float share);

    Picture& _sheet;
    Rect _area;
};

}
