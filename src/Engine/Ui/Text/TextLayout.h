#pragma once

#include "Engine/Ui/Text/TextStyle.h"

#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine::Ui {

/// A text set into lines. Points count from the upper left corner of its room, y up: what lies in the room has a negative y.
struct TextLayout {
    static constexpr float Endless = 1e9f;

    struct Character {
        char32_t Code = 0;
        uint32_t At = 0;               // byte in the source
        int Line = 0;
        bool Visible = false;          // drawn: no space, not cut off
        Rect Box;                      // from pen to pen, descender to ascender
    };
    struct Line {
        int First = 0, End = 0;        // characters
        float Left = 0, Right = 0;     // without white space at its end
        float Baseline = 0, Ascender = 0, Descender = 0;    // heights, not lengths
    };
    struct Link {
        std::string Id;
        int First = 0, End = 0;        // characters
    };
    struct Quad {                      // a glyph, a line through or under one, a sprite
        Rect Area, Uv;
        Color Tint;                    // of a tag
        bool OwnColor = false;         // the tag's colour in place of that of the text
        float Slant = 0;               // the upper edge is so much further right
        float Bold = 0;                // thickened by this share of the field
        enum Picture : uint8_t { Glyph, Plain, Sprite } Of = Glyph;
        int Sprite_ = -1, LastSprite = -1;
        float SpritesASecond = 0;      // an animated one
    };

    std::vector<Character> Characters;
    std::vector<Line> Lines;
    std::vector<Link> Links;
    std::vector<Quad> Quads;
    float Size = 0;                    // of the font, as auto-size chose it
    Vec2 Wanted;                       // the room that the lines take, without margins
    Rect Ink;                          // around what is drawn
    bool CutOff = false;               // something did not fit
    bool Animated = false;

    static TextLayout Of(std::string_view source, bool rich, const TextStyle& style, const Vec2& room);
    /// Its size alone, at the style's size, without margins. Endless width: in as many lines as it has itself.
    static Vec2 Measure(std::string_view source, bool rich, const TextStyle& style, float width = Endless);
};

}
