#pragma once

#include "Engine/Ui/Text/TextStyle.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine::Ui {

/// A text set into lines. Points count from the upper left corner of its room, y up: what lies in the room has a negative y.
struct TextLayout {
    static constexpr float Endless = 1e9f;
    static constexpr size_t MostCharacters = 50'000;    // longer texts are cut off

    struct Run {    // characters that look alike
        std::shared_ptr<Ui::Font> Font;
        float Size = 0;               // units an em
        std::optional<Color> Tint;    // of a tag, in place of the colour of the text; its alpha comes on top
        std::optional<Color> Mark;    // behind the letters
        bool Underline = false, Strike = false;
        float Slant = 0;      // units to the right for each one up
        float Thicken = 0;    // ems
    };
    struct Character {
        const Glyph* Picture = nullptr;    // none for sprites
        char32_t Code = 0;
        uint32_t At = 0;             // byte in the source
        float X = 0, Advance = 0;    // the pen, from the start of the line
        uint16_t Run = 0, Line = 0;
        int16_t Sprite = -1;     // in Sprites
        bool Visible = false;    // drawn: no white space, not cut off
    };
    struct Line {
        int First = 0, End = 0;                             // characters
        float Start = 0;                                    // where its pen starts
        float Width = 0;                                    // without white space at its end
        float Baseline = 0, Ascender = 0, Descender = 0;    // heights in the room
        float Left() const { return Start; }
        float Right() const { return Start + Width; }
    };
    struct Link {
        std::string Id;
        int First = 0, End = 0;    // characters
    };
    struct SpriteUse {
        int First = 0, Last = 0;    // pictures of the sheet
        float ASecond = 0;
    };

    std::vector<Run> Runs;
    std::vector<Character> Characters;
    std::vector<Line> Lines;
    std::vector<Link> Links;
    std::vector<SpriteUse> Sprites;
    std::vector<Character> Ellipses;    // one for each line that is cut
    float Size = 0;                     // of the font, as auto-size chose it
    Vec2 Wanted;                        // the room that the lines take, without margins
    bool CutOff = false;                // something did not fit

    void Set(std::string_view source, bool rich, const TextStyle& style, const Vec2& room);

    Rect BoxOf(const Character& character) const;    // from pen to pen, descender to ascender
    Rect Ink() const;                                // around all that is drawn
};

}
