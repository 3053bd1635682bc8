#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

/// What the legacy windows of friends, family and guild are made of.
namespace Zelk::UI::RosterPanel {

constexpr Color Faint{0.6f, 0.6f, 0.6f, 1};

Ref<Label> Line(const Ref<Box>& box, std::string_view text, float size, const Color& color, Align align);    // never wraps
Ref<InputField> Field(const Ref<Box>& box, std::string_view hint, int limit, Align align);
void MarkTab(const Ref<Button>& tab, bool chosen);
std::string ClassName(uint8_t profession);    // empty for an unknown one

}
