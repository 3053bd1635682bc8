#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <optional>
#include <string_view>

/// What the log, the tracker and the talk are all built with.
namespace Zelk::UI::QuestParts {

void CatchPointer(const Ref<Box>& box);    // by a picture that can't be seen, in place of its own

struct BarLook {
    float width, fromRight, fromEnds;
    Color normal, lit;
};
Ref<ScrollBar> MakeBar(std::string_view name, const Ref<Box>& parent, const BarLook& look);    // along its right edge

float HeightOf(const Markup& text, const Label& like, float width);    // that another text would have in this label

// Links whose ids are a letter and a number.
std::optional<int32_t> LinkNumber(const Label& label, int32_t link, char letter);
std::optional<Vec2> LinkPoint(const Label& label, std::string_view id, float share);    // on the screen; 0: its first character

}
