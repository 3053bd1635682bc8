#pragma once

#include "Base/Event.h"
#include "Engine/Core/Math.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace Zelk::Engine {
class Texture;
}

namespace Zelk::Engine::Ui {
struct DistanceField;
}

/// The distance fields of all glyphs of all fonts, on one texture that grows. Shaders see it as "_Glyphs" and address it in
/// pixels, which stay what they are as it grows. Kept in memory, so that text is measured and tested without a device.
/// When it has no more room, it begins anew with the letters that are shown: chats bring those of every script in time.
namespace Zelk::Engine::Ui::GlyphAtlas {

constexpr int EmPixels = 64;    // the size at which glyphs are drawn into it
constexpr int Spread = 8;       // pixels from a glyph's edge to the end of its field

const std::shared_ptr<Texture>& Picture();
std::optional<Rect> Add(const DistanceField& field);    // its place in pixels; none when the atlas is full
inline uint32_t Edition = 1;                            // grows when it begins anew,
inline Base::Event<> Emptied;                           // and what was added before is gone

}
