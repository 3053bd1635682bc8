#pragma once

#include "Engine/Core/Math.h"

#include <optional>
#include <string_view>

namespace Zelk::Engine::Ui {

/// One tag of a text: "<color=#C9A24A>", "</b>", "<sprite index=20 anim=\"20,23,10\">".
struct Tag {
    enum class Kind : uint8_t {
        Bold,
        Italic,
        Underline,
        Strike,
        NoBreak,
        NoParse,
        LineBreak,
        Color,
        Mark,
        Size,
        Font,
        Spacing,
        Position,
        Indent,
        LineIndent,
        Link,
        Sprite
    };
    Kind What = Kind::Bold;
    bool Closes = false;
    std::string_view Value;    // without quotes
    size_t Length = 0;         // in the text

    /// None when what begins here is no tag of ours, or has a value that makes no sense: it is shown as it stands.
    static std::optional<Tag> At(std::string_view text);
    std::string_view Attribute(std::string_view name) const;    // of a sprite; empty when absent

    static std::optional<Engine::Color> ReadColor(std::string_view text);    // #RGB, #RGBA, #RRGGBB, #RRGGBBAA or a name
    static std::optional<float> ReadLength(std::string_view text, float em, float whole);    // 20, 1.1em or 44%
};

}
