#pragma once

#include "Engine/Ui/Text/Markup.h"

/// The game's texts as windows show them. Tests of layouts lengthen them by a share of themselves.
namespace Zelk::UI::ZelkW5Wording {

using Engine::Ui::Markup;

std::string Raw(uint32_t id);    // with real line breaks; empty when the game has no text for it
Markup Stretch(const Markup& text, float share);
Markup Text(uint32_t id, float stretch = 0);

}
