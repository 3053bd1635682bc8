#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Ui/Insets.h"
#include "Engine/Ui/Text/Font.h"

#include <memory>
#include <optional>

namespace Zelk::Engine::Ui {

struct SpriteSheet;

/// Where a text stands in its room. The middle is that of its lines; the midline is that of what is seen of its letters.
enum class Align : uint8_t {
    TopLeft,
    Top,
    TopRight,
    Left,
    Center,
    Right,
    BottomLeft,
    Bottom,
    BottomRight,
    MidlineLeft,
    Midline,
    MidlineRight,
};

enum class Overflow : uint8_t { Show, Ellipsis, Cut };    // of what the room can't hold

/// How a text is set.
struct TextStyle {
    std::shared_ptr<Ui::Font> Font = Ui::Font::Default();
    float Size = 18;    // units an em
    bool Bold = false, Italic = false, Underline = false, Strike = false;
    Ui::Align Align = Ui::Align::TopLeft;
    bool Wrap = true;
    Ui::Overflow Overflow = Ui::Overflow::Show;
    float CharacterSpacing = 0;    // these three in hundredths of an em; may be negative
    float LineSpacing = 0;
    float ParagraphSpacing = 0;    // after a line break in the text
    Insets Margins;
    bool AutoSize = false;    // the largest size between these that fits
    float MinSize = 9, MaxSize = 36;
    std::shared_ptr<SpriteSheet> Sprites;
    bool operator==(const TextStyle&) const = default;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("font", &TextStyle::Font);
        visit("size", &TextStyle::Size);
        visit("bold", &TextStyle::Bold);
        visit("italic", &TextStyle::Italic);
        visit("underline", &TextStyle::Underline);
        visit("align", &TextStyle::Align);
        visit("wrap", &TextStyle::Wrap);
        visit("overflow", &TextStyle::Overflow);
        visit("characterSpacing", &TextStyle::CharacterSpacing);
        visit("lineSpacing", &TextStyle::LineSpacing);
        visit("margins", &TextStyle::Margins);
        visit("autoSize", &TextStyle::AutoSize);
        visit("minSize", &TextStyle::MinSize);
        visit("maxSize", &TextStyle::MaxSize);
    }
};

/// Over each letter, times the colour of the text.
struct TextGradient {
    Color TopLeft, TopRight, BottomLeft, BottomRight;
    bool operator==(const TextGradient&) const = default;
};

/// A copy of the letters below them.
struct TextShade {
    Engine::Color Color{0, 0, 0, 0.5f};
    Vec2 Offset;           // -1 .. 1
    float Dilate = 0;      // -1 .. 1: thinner, thicker
    float Softness = 0;    // 0 .. 1
    bool operator==(const TextShade&) const = default;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("color", &TextShade::Color);
        visit("offset", &TextShade::Offset);
        visit("dilate", &TextShade::Dilate);
        visit("softness", &TextShade::Softness);
    }
};

/// What is drawn around and on the letters; it takes no room. A width of 1 is about an eighth of an em.
struct TextEffects {
    float Dilate = 0;          // of the letters themselves
    float OutlineWidth = 0;    // 0 .. 1
    Color OutlineColor{0, 0, 0, 1};
    std::optional<TextShade> Underlay;
    std::optional<TextGradient> Gradient;
    bool operator==(const TextEffects&) const = default;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("dilate", &TextEffects::Dilate);
        visit("outlineWidth", &TextEffects::OutlineWidth);
        visit("outlineColor", &TextEffects::OutlineColor);
        visit("underlay", &TextEffects::Underlay);
    }
};

}
