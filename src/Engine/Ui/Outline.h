#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

namespace Zelk::Engine::Ui {

/// Draws the graphic of its node four more times below it, moved out to the corners. Where that is transparent, so is this.
class Outline : public Component {
public:
    const Engine::Color& Color() const { return _color; }
    void SetColor(const Engine::Color& color);
    const Vec2& Distance() const { return _distance; }
    void SetDistance(const Vec2& distance);

    void Enable() override;
    void Disable() override;

private:
    void Redraw();

    Engine::Color _color{0, 0, 0, 0.5f};
    Vec2 _distance{1, -1};
};

}
