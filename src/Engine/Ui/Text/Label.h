/*
 * Joins a graphic with a text block: the block keeps text, style and layout, while the graphic
 * lends it the box as its room and redraws when the text changes.
 */
#pragma once

#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Text/TextBlock.h"

namespace Zelk::Engine::Ui {

/// A text in a box.
class Label : public Graphic, public TextBlock {
public:
    const TextLayout::Link* LinkAtScreen(const Vec2& screen) const;    // null where none lies
    bool OnlyLinksCatchPointer = false;                                // the pointer passes through the rest
    bool Hits(const Vec2& point) const override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Graphic::Fields(visit);
        // These members are declared in TextBlock; the casts turn them into members of Label, so
        // the visitor sees one type of owner.
        visit("text", static_cast<std::string Label::*>(&Label::_source));
        visit("rich", static_cast<bool Label::*>(&Label::_rich));
        visit("style", static_cast<TextStyle Label::*>(&Label::_style));
        visit("effects", static_cast<TextEffects Label::*>(&Label::_effects));
    }

protected:
    void Draw(Quads& quads) override;
    Rect TextArea() const override { return Box().Area(); }
    void TextChanged() override { Redraw(); }
};

}
