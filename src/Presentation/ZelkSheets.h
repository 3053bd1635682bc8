#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <memory>
#include <string_view>

namespace Zelk::Engine {
struct Sprite;
}

/// Pictures of the legacy sheets "ZelkUI/Tex/ui_N", each cut once. Null when the sheet or the picture is missing.
namespace Zelk::UI::ZelkSheets {

std::shared_ptr<Engine::Sprite> Named(int32_t sheet, std::string_view name);
std::shared_ptr<Engine::Sprite> Cut(int32_t sheet, const Engine::Rect& fromTopLeft);
std::shared_ptr<Engine::Sprite> CutFromBottom(int32_t sheet, const Engine::Rect& area);

}
