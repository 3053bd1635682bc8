#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <string_view>

/// The legacy client's dialogs ("ZelkUI/Win/…"), and wiring their controls by name. A control that is missing is passed over.
namespace Zelk::UI::ZelkLayouts {

bool Exists(std::string_view dialog);
Ref<ZelkUiWindow> Place(const Ref<Box>& parent, std::string_view dialog, Vec2 anchor, Vec2 offset);    // unset without it

void OnClick(const Ref<ZelkUiWindow>& window, std::string_view control, std::function<void()> action);
Ref<Label> SetText(const Ref<ZelkUiWindow>& window, std::string_view control, std::string_view text, float size = 12);
Ref<InputField> Input(const Ref<ZelkUiWindow>& window, std::string_view control, bool password, int limit);

// A dialog as a library of pictures: the first control of that name at any depth. To look at, not to change.
Ref<Node> Control(std::string_view dialog, std::string_view control);
std::shared_ptr<Sprite> SpriteOf(std::string_view dialog, std::string_view control);

}
