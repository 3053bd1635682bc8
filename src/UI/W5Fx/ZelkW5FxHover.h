#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <optional>

namespace Zelk::UI {

class ZelkW5FxBar;

/// A button glows while the pointer is over it, and more when it is pressed.
class ZelkW5FxHover : public Engine::Component,
                      public Engine::Ui::EnterHandler,
                      public Engine::Ui::ExitHandler,
                      public Engine::Ui::DownHandler {
public:
    static constexpr float HoverAmount = 0.22f, PressAmount = 0.3f;

    void Init(const Ref<Selectable>& button, const Ref<Graphic>& shape);
    void SetHover(bool on) { _over = on; }
    void Press();
    float Amount() const { return _amount; }

    void LateUpdate() override;
    void PointerEntered(PointerEvent&) override { SetHover(true); }
    void PointerLeft(PointerEvent&) override { SetHover(false); }
    void PointerDown(PointerEvent&) override { Press(); }

private:
    Ref<Selectable> _button;
    Ref<Image> _ov;
    bool _over = false, _usable = true;
    float _press = 0, _glow = 0, _amount = 0;
    double _usableNext = 0;    // when to look again
};

/// Pulses while a value is low, but not gone.
class ZelkW5FxPulse : public Engine::Component {
public:
    static constexpr float Intensity = 0.1f, RingIntensity = 0.7f;
    static constexpr Color RingRed{0.816f, 0.251f, 0.165f, 1};

    float Threshold = 0.25f;
    void Init(const Ref<Graphic>& target, std::function<float()> value, float threshold, float intensity,
              const std::optional<Color>& color);
    void Off();    // at once, if effects are switched off
    bool Pulsing() const;

    void LateUpdate() override;

private:
    std::function<float()> _value;
    Ref<Image> _ov;
    Ref<ZelkW5FxBar> _bar;
    float _w = 0;
};

}
