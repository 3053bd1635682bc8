#pragma once

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Insets.h"

namespace Zelk::Engine {
class Material;
}

namespace Zelk::Engine::Ui {

class Quads;

/// Something that a canvas draws in its box. A new kind overrides Draw, and calls Redraw when its picture has changed.
class Graphic : public Component {
public:
    Ui::Box& Box() const { return *Ui::Box::Of(MyNode()); }
    Ref<Ui::Canvas> Canvas() const { return Box().Canvas(); }

    // Three factors, so that owner, control state and effects never overwrite each other. All may brighten above 1.
    const Engine::Color& Color() const { return _color; }
    void SetColor(const Engine::Color& color) { Recolor(_color, color); }
    void SetAlpha(float alpha) { SetColor(_color.WithAlpha(alpha)); }
    const Engine::Color& Tint() const { return _tint; }    // of the control that it belongs to
    void SetTint(const Engine::Color& tint) { Recolor(_tint, tint); }
    float RenderAlpha() const { return _renderAlpha; }    // of effects
    void SetRenderAlpha(float alpha) { Recolor(_renderAlpha, alpha); }

    const std::shared_ptr<Engine::Material>& Material() const { return _material; }    // null: the canvas' own
    void SetMaterial(const std::shared_ptr<Engine::Material>& material) { Change(_material, material); }
    bool HasDefaultMaterial() const { return !_material; }

    // The pointer. What is wholly transparent is hit too.
    bool PointerTarget = true;
    const Insets& HitInsets() const { return _hitInsets; }    // negative ones reach outside of the box
    void SetHitInsets(const Insets& insets) { Change(_hitInsets, insets); }
    virtual bool Hits(const Vec2&) const { return true; }    // within the insets, in the box's coordinates

    void Redraw();    // calls Draw again before the next picture

    void Attached() override;
    void Enable() override;
    void Disable() override;
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("color", &Graphic::_color);
        visit("material", &Graphic::_material);
        visit("pointerTarget", &Graphic::PointerTarget);
        visit("hitInsets", &Graphic::_hitInsets);
    }

protected:
    virtual void Draw(Quads& quads) = 0;    // in the box's coordinates; the three colours come on top

    template <typename T>
    void Change(T& field, const T& value)    // for setters: an equal value changes nothing
    {
        if (field == value)
            return;
        field = value;
        Redraw();
    }

private:
    friend class Ui::Box;
    friend class Painting;
    friend struct Piece;

    template <typename T>
    void Recolor(T& factor, const T& value)
    {
        if (factor == value)
            return;
        factor = value;
        if (!_changed)
            NoteColor();
    }
    void NoteColor();

    Engine::Color _color, _tint;
    float _renderAlpha = 1;
    Insets _hitInsets;
    std::shared_ptr<Engine::Material> _material;

    Graphic* _next = nullptr;    // of the same box
    Piece* _piece = nullptr;     // that draws it
    uint32_t _entry = 0;         // there
    bool _changed = true;        // since it was drawn
    bool _onlyColor = false;     // has changed
};

}
