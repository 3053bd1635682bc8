#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <string_view>

/// What the pages of the window kit stand on.
namespace Gallery::W5 {

using namespace Zelk::UI;

void AwaitSkin();
Ref<Box> Stage();    // a scaled root before the picture that the login screens fall back to
Ref<ZelkW5Window> Window(const Ref<Box>& root, std::string_view title, Vec2 at, Vec2 size);

}
