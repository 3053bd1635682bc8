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
    Ui::Box& Box() const;
    Ref<Ui::Canvas> Canvas() const { return Box().Canvas(); }

    // Three factors, so that owner, control state and effects never overwrite each other. All may brighten above 1.
    const Engine::Color& Color() const { return _color; }
    void SetColor(const Engine::Color& color);
    void SetAlpha(float alpha) { SetColor(_color.WithAlpha(alpha)); }
    const Engine::Color& Tint() const { return _tint; }       // of the control that it belongs to
    void SetTint(const Engine::Color& tint);
    float RenderAlpha() const { return _renderAlpha; }        // of effects
    void SetRenderAlpha(float alpha);

    const std::shared_ptr<Engine::Material>& Material() const { return _material; }    // null: the canvas' own
    void SetMaterial(std::shared_ptr<Engine::Material> material);
    bool HasDefaultMaterial() const { return !_material; }

    // The pointer. What is wholly transparent is hit too.
    bool PointerTarget() const { return _pointerTarget; }
    void SetPointerTarget(bool target);
    const Insets& HitInsets() const { return _hitInsets; }    // negative ones reach outside
    void SetHitInsets(const Insets& insets);
    virtual bool Hits(const Vec2& point) const;               // within the insets, in the box's coordinates; true unless overridden

    void Redraw();                                            // calls Draw again before the next picture

    void Wake() override;
    void Enable() override;
    void Disable() override;

protected:
    friend class Ui::Canvas;
    virtual void Draw(Quads& quads) = 0;                      // in the box's coordinates; the three colours come on top

private:
    Engine::Color _color, _tint;
    float _renderAlpha = 1;
    bool _pointerTarget = true;
    Insets _hitInsets;
    std::shared_ptr<Engine::Material> _material;
};

}
