#pragma once

#include "Engine/Ui/Text/Markup.h"
#include "Engine/Ui/Text/TextLayout.h"

namespace Zelk::Engine::Ui {

/// What labels in the UI and in the world share: a text, how it looks, and what can be asked about it. Setters ignore equal
/// values; the text is set anew when somebody asks, at the latest when it is drawn.
class TextBlock {
public:
    // Plain text is shown letter by letter.
    void SetText(std::string_view plain);
    void SetText(const Markup& markup);
    const std::string& Text() const { return _source; }    // as it was given
    std::string ShownText() const;                         // without tags
    bool Rich() const { return _rich; }

    const TextStyle& Style() const { return _style; }
    void SetStyle(const TextStyle& style);
    const TextEffects& Effects() const { return _effects; }
    void SetEffects(const TextEffects& effects);

    void SetFont(std::shared_ptr<Font> font) { Change(&TextStyle::Font, std::move(font)); }
    void SetFontSize(float size) { Change(&TextStyle::Size, size); }
    void SetBold(bool bold) { Change(&TextStyle::Bold, bold); }
    void SetItalic(bool italic) { Change(&TextStyle::Italic, italic); }
    void SetUnderline(bool underline) { Change(&TextStyle::Underline, underline); }
    void SetAlign(Align align) { Change(&TextStyle::Align, align); }
    void SetWrap(bool wrap) { Change(&TextStyle::Wrap, wrap); }
    void SetOverflow(Overflow overflow) { Change(&TextStyle::Overflow, overflow); }
    void SetCharacterSpacing(float hundredths) { Change(&TextStyle::CharacterSpacing, hundredths); }
    void SetLineSpacing(float hundredths) { Change(&TextStyle::LineSpacing, hundredths); }
    void SetParagraphSpacing(float hundredths) { Change(&TextStyle::ParagraphSpacing, hundredths); }
    void SetMargins(const Insets& margins) { Change(&TextStyle::Margins, margins); }
    void SetAutoSize(float min, float max);
    void StopAutoSize() { Change(&TextStyle::AutoSize, false); }
    void SetSprites(std::shared_ptr<SpriteSheet> sheet) { Change(&TextStyle::Sprites, std::move(sheet)); }

    void SetOutline(float width, const Engine::Color& color)
    {
        Change(&TextEffects::OutlineWidth, width);
        Change(&TextEffects::OutlineColor, color);
    }
    void SetDilate(float dilate) { Change(&TextEffects::Dilate, dilate); }
    void SetUnderlay(std::optional<TextShade> underlay) { Change(&TextEffects::Underlay, underlay); }
    void SetGradient(std::optional<TextGradient> colors) { Change(&TextEffects::Gradient, colors); }

    // Measures, margins included.
    Vec2 PreferredSize(const Vec2& within = {TextLayout::Endless,
                                             TextLayout::Endless}) const;    // wraps at the width, whatever Wrap says
    float PreferredWidth() const { return PreferredSize().X; }               // in one line a paragraph
    float PreferredHeight(float width) const { return PreferredSize({width, TextLayout::Endless}).Y; }
    float PreferredHeight() const;                                          // in its own room
    float LargestFontSize(float min, float max, const Vec2& room) const;    // that fits, in steps of a half; at least min

    // As it is set now.
    const TextLayout& Layout() const;    // in units of the font size
    Rect Ink() const;                    // around what is drawn, in the coordinates of the node
    bool CutOff() const { return Layout().CutOff; }
    float FontSizeInUse() const { return Layout().Size; }
    const TextLayout::Link* LinkAt(const Vec2& point) const;    // null where none lies; in the coordinates of the node
    int CharacterAt(const Vec2& point) const;                   // the nearest place for a caret
    Rect BoxOf(int character) const;                            // in the coordinates of the node; throws ArgumentOutOfRange
    Rect BoxOfLine(int line) const;                             // in the coordinates of the node; from ascender to descender

protected:
    ~TextBlock() = default;
    virtual Rect TextArea() const = 0;          // its room, in the coordinates of the node
    virtual float Unit() const { return 1; }    // of the node: as long as one of the font size
    virtual void TextChanged() = 0;             // draw again
    void RoomChanged();                         // set it anew

    std::string _source;
    bool _rich = false;
    TextStyle _style;
    TextEffects _effects;

private:
    template <typename T>
    void Change(T TextStyle::* field, const T& value)
    {
        if (_style.*field == value)
            return;
        _style.*field = value;
        RoomChanged();
    }
    template <typename T>
    void Change(T TextEffects::* field, const T& value)
    {
        if (_effects.*field == value)
            return;
        _effects.*field = value;
        TextChanged();
    }

    Rect Place(const Rect& layoutArea) const;

    mutable TextLayout _layout;
    mutable std::optional<Rect> _ink;    // of it, once somebody has asked
    mutable Vec2 _room;                  // that it was set for
    mutable bool _laidOut = false;
};

}
