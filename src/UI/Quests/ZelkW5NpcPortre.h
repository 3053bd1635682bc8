#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace Zelk::Engine {
class Texture;
}

/// The painted portraits of NPCs, by their table id. The last few are kept.
namespace Zelk::UI::ZelkW5NpcPortre {

constexpr const char *Dir = "Zelk/NpcPortre/", *MapResource = "Zelk/NpcPortre/_esleme";
constexpr size_t CacheSize = 8;

inline bool Disabled = false;

std::optional<uint32_t> TryMap(uint32_t excelId);    // 0: it is shown as a whole figure instead
uint32_t PortraitId(uint32_t excelId);
std::shared_ptr<Engine::Texture> Load(uint32_t excelId);                                   // null: it has none
Engine::Rect Cover(const std::shared_ptr<Engine::Texture>& texture, float frameAspect);    // the middle that fills such a frame
void Reset();
size_t Cached();
size_t MapRows();

}
