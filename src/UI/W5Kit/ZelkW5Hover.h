#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>

namespace Zelk::UI {

/// A control that grows under the pointer, and dips when it is pressed.
class ZelkW5Hover : public Engine::Component,
                    public Engine::Ui::EnterHandler,
                    public Engine::Ui::ExitHandler,
                    public Engine::Ui::DownHandler,
                    public Engine::Ui::UpHandler {
public:
    Ref<Graphic> glow;    // appears meanwhile; may be missing, as the next one
    float hoverScale = 1.04f;
    std::shared_ptr<Engine::Material> fx;

    void Wake() override;
    void Update() override;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
    void PointerDown(PointerEvent& e) override;
    void PointerUp(PointerEvent& e) override;

private:
    float _base = 1;
    float _target = 1, _scale = 1;
    float _glow = 0, _press = 0;
    bool _over = false;
};

/// A gleam over a button, as long as the button can be used.
class ZelkW5Shine : public Engine::Component {
public:
    Ref<Selectable> button;
    Ref<Graphic> band;

    void LateUpdate() override;

private:
    float _next = 0;
    bool _usable = true;
};

}
