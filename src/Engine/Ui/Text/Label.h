#pragma once

#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Text/TextBlock.h"

namespace Zelk::Engine::Ui {

/// A text in a box.
class Label : public Graphic, public TextBlock {
public:
    const TextLayout::Link* LinkAtScreen(const Vec2& screen) const;    // null where none lies
    bool OnlyLinksCatchPointer = false;
    bool Hits(const Vec2& point) const override;

protected:
    void Draw(Quads& quads) override;
    Rect TextArea() const override;
    void TextChanged() override;
};

}
