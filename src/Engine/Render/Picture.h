#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {

/// One displayed value: eight bits each, alpha not multiplied in.
struct Pixel {
    uint8_t R = 0, G = 0, B = 0, A = 0;
    bool operator==(const Pixel&) const = default;
    static Pixel Of(const Color& color);    // rounded, what lies outside 0 .. 1 is clamped
    Color ToColor() const { return Color::Of(R, G, B, A); }
};

/// Pixels in memory. Row 0 is the bottom one.
struct Picture {
    static constexpr int LargestSide = 16384;

    int Width = 0, Height = 0;
    std::vector<Pixel> Pixels;

    Picture() = default;
    Picture(int width, int height, Pixel fill = {});    // throws ArgumentOutOfRange
    bool Empty() const { return Pixels.empty(); }
    Pixel& At(int x, int y);    // throws ArgumentOutOfRange
    const Pixel& At(int x, int y) const { return const_cast<Picture*>(this)->At(x, y); }
    Picture Part(int x, int y, int width, int height) const;    // throws ArgumentOutOfRange

    /// A PNG or JPEG file. Throws DataFormatError with `name`; its size is checked before anything is allocated.
    static Picture Decode(std::string_view file, std::string_view name);
    static std::pair<int, int> SizeOf(std::string_view file, std::string_view name);    // from its first bytes; throws alike
    std::string Png(bool withAlpha = true) const;
    std::string Jpeg(int quality = 75) const;    // 1 .. 100
};

}
