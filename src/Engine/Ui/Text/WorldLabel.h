#pragma once

#include "Engine/Render/Renderer.h"
#include "Engine/Ui/Quads.h"
#include "Engine/Ui/Text/TextBlock.h"

namespace Zelk::Engine {
class Mesh;
}

namespace Zelk::Engine::Ui {

/// A text in the world, in its node's x and y, seen from -z. At font size 10 an em is one unit.
class WorldLabel : public Renderer, public TextBlock {
public:
    WorldLabel();
    static const std::shared_ptr<Engine::Material>& DefaultMaterial();    // "_ZTest" 8: in front of everything

    const Engine::Color& Color() const { return _color; }
    void SetColor(const Engine::Color& color);
    const Vec2& Room() const { return _room; }    // around the pivot, in units
    void SetRoom(const Vec2& room);
    const Vec2& Pivot() const { return _pivot; }
    void SetPivot(const Vec2& pivot);

    bool OnWholePixels = false;    // small letters that move stay sharp: they would shimmer between two pixels

    float Opacity = 1;    // besides that of its colours. To fade it so costs little

    int VertexCount() const;    // of what it draws
    Kind RendererKind() const override { return Kind::Text; }
    Bounds LocalBounds() const override;    // right at once after a change
    void Draw(DrawList& list) const override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Renderer::Fields(visit);
        visit("text", static_cast<std::string WorldLabel::*>(&WorldLabel::_source));
        visit("rich", static_cast<bool WorldLabel::*>(&WorldLabel::_rich));
        visit("style", static_cast<TextStyle WorldLabel::*>(&WorldLabel::_style));
        visit("effects", static_cast<TextEffects WorldLabel::*>(&WorldLabel::_effects));
        visit("color", &WorldLabel::_color);
        visit("room", &WorldLabel::_room);
        visit("pivot", &WorldLabel::_pivot);
        visit("onWholePixels", &WorldLabel::OnWholePixels);
    }

protected:
    Rect TextArea() const override { return {-_room.X * _pivot.X, -_room.Y * _pivot.Y, _room.X, _room.Y}; }
    float Unit() const override { return 0.1f; }
    void TextChanged() override { _drawn = 0; }

private:
    const Quads& Drawn() const;

    Engine::Color _color;
    Vec2 _room{20, 5}, _pivot{0.5f, 0.5f};
    mutable Quads _quads;
    mutable uint32_t _drawn = 0;                      // with the letters of this edition of the atlas
    mutable int _unchanged = 0;                       // drawings since the quads were made
    mutable std::shared_ptr<Engine::Mesh> _steady;    // the same on the device, for a text that stays
    mutable PropertyBlock _faded;                     // lies over its material while it fades
};

}
