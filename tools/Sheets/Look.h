#pragma once

#include "Brush.h"

#include <string>

namespace Sheets {

// The one style of all pictures: dark lacquer and gold.
constexpr Color Black{0.03f, 0.02f, 0.015f, 1}, Deep{0.075f, 0.05f, 0.035f, 1}, Lacquer{0.17f, 0.105f, 0.065f, 1},
    Brown{0.32f, 0.2f, 0.11f, 1}, GoldLow{0.48f, 0.35f, 0.15f, 1}, Gold{0.79f, 0.64f, 0.29f, 1}, GoldHigh{0.97f, 0.85f, 0.52f, 1},
    Cinnabar{0.62f, 0.17f, 0.11f, 1}, Ink{0.92f, 0.87f, 0.77f, 1}, Jade{0.32f, 0.62f, 0.4f, 1}, Water{0.24f, 0.45f, 0.78f, 1};
Color ColorNamed(std::string_view name);    // red, green, blue, violet, white, gray; else gold

/// A way to draw a picture, registered by one line: `const Look star("star", [](Brush& brush, std::string_view detail) { ... });`
/// The table of pictures names it, with a detail behind: "button light".
struct Look {
    using Drawing = void (*)(Brush& brush, std::string_view detail);
    Look(std::string_view name, Drawing draw);

    static void Draw(std::string_view look, Brush& brush);    // throws MissingKey
};

Paint GoldDown(float from, float to);                                                        // bright above, dark below
void Frame(Brush& brush, const Rect& area, float radius, const Paint& ground);               // a gold rim around a ground
void Raise(Brush& brush, const Letters& letters, const Vec2& corner, const Color& color);    // from any ground, lit from above
void Sign(Brush& brush, const Rect& area, std::string_view character, const Color& color = Gold);
void Word(Brush& brush, const Rect& area, std::string_view text, const Color& color = Gold);
std::string_view FirstWord(std::string_view& text);    // and takes it away

}
