#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <memory>
#include <span>

namespace Zelk::Engine {
class Texture;
}

namespace Zelk::Engine::Ui::GlyphAtlas {

/// The distance fields of all glyphs of all fonts, on one texture that grows. 128 of a byte is the edge of a glyph, higher is
/// inside. Kept in memory, so that text is measured and tested without a device.

constexpr int EmPixels = 64;    // that a glyph is drawn with
constexpr int Spread = 8;       // pixels around the edge until the field ends

const std::shared_ptr<Texture>& Picture();
Rect Add(int width, int height, std::span<const uint8_t> bytes);    // its place in pixels; rows from the bottom; an empty one when full

}
