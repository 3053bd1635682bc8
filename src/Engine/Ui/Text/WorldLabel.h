#pragma once

#include "Engine/Render/Renderer.h"
#include "Engine/Ui/Text/TextBlock.h"

namespace Zelk::Engine::Ui {

/// A text in the world, in its node's x and y, seen from -z. At font size 10 an em is one unit.
class WorldLabel : public Renderer, public TextBlock {
public:
    WorldLabel();    // with a material of all world texts

    const Engine::Color& Color() const { return _color; }
    void SetColor(const Engine::Color& color);
    const Vec2& Room() const { return _room; }    // around the pivot
    void SetRoom(const Vec2& room);
    const Vec2& Pivot() const { return _pivot; }
    void SetPivot(const Vec2& pivot);

    Kind RendererKind() const override { return Kind::Text; }
    Bounds LocalBounds() const override;    // right at once after a change
    void Draw(DrawList& list) const override;

protected:
    Rect TextArea() const override;
    void TextChanged() override;

private:
    Engine::Color _color;
    Vec2 _room{20, 5}, _pivot{0.5f, 0.5f};
};

}
