#pragma once

#include "Engine/Ui/Text/TextLayout.h"

namespace Zelk::Engine::Ui {

class Quads;

/// Draws a text that is set, with its effects, below and to the right of `corner`. `seconds` turns animated sprites.
void DrawText(Quads& quads, const TextLayout& layout, const TextStyle& style, const TextEffects& effects, const Color& color,
              const Vec2& corner, double seconds);

}
