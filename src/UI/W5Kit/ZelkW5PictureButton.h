#pragma once

#include "Engine/Ui/Button.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI::ZelkW5Pieces {

/// Makes that box a button that is a picture, and others under the pointer, when pressed or when it can't be used:
///
///     PictureButton(TL("Kapat", window, 736, 13, 25, 22), cross, {.Pressed = crossDown}, [this] { Hide(); });
Ref<UI::Button> PictureButton(const Ref<Box>& box, std::shared_ptr<Sprite> picture, const Engine::Ui::Selectable::Sprites& others,
                              std::function<void()> click = {});

}
