#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// A stick on the screen: its knob follows the finger that took it, and tells a direction no longer than 1.
class ZelkJoystick : public Engine::Component,
                     public Engine::Ui::DownHandler,
                     public Engine::Ui::DragHandler,
                     public Engine::Ui::UpHandler {
public:
    static Ref<ZelkJoystick> Build(const Ref<Box>& parent, float x, float y, float size);    // its middle, from the lower left
    static const std::shared_ptr<Sprite>& Circle(bool ring);                                 // for pictures that are missing

    Ref<Box> knob;
    float radius = 70;               // how far the knob goes
    std::optional<Vec2> scripted;    // stands in for the finger

    Vec2 Value() const { return scripted.value_or(_touch); }
    bool Held() const { return scripted || _finger; }

    void PointerDown(PointerEvent& e) override;
    void Dragged(PointerEvent& e) override;
    void PointerUp(PointerEvent& e) override;
    void LateUpdate() override;
    void Disable() override { LetGo(); }    // no finger is ever lifted from a hidden stick

private:
    void LetGo();

    std::optional<int> _finger;
    Vec2 _touch;
};

}
