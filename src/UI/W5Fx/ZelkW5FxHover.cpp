/*
 * Drives two overlays: a glow on a button and a pulse on a graphic whose value is low. Each Init
 * creates its overlay once and leaves masked graphics without one. Pointer events and the value
 * function set the goal, and LateUpdate moves the strength towards it and writes it to the
 * overlay. The pulse also makes a bar on its own node hold back its gleam while it shows.
 */
#include "UI/W5Fx/ZelkW5FxHover.h"

#include "Base/Numbers.h"
#include "Engine/Core/Rest.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Selectable.h"
#include "UI/W5Fx/ZelkW5Fx.h"
#include "UI/W5Fx/ZelkW5FxBar.h"
#include "UI/W5Kit/ZelkW5Time.h"

namespace Zelk::UI {

namespace {

constexpr float unseen = 0.001f;

// Steps by at most that much in either direction and lands on the goal without overshooting: from
// 0.2 to 0.22 with a step of 0.05 gives 0.22.
float Towards(float from, float to, float most) { return from + std::clamp(to - from, -most, most); }

}

// ---- hover

void ZelkW5FxHover::Init(const Ref<Selectable>& button, const Ref<Graphic>& shape)
{
    _button = button;
    // A repeated Init replaces the button but keeps the overlay that exists.
    if (_ov || !shape || ZelkW5Fx::Masked(shape->MyNode()))
        return;
    const auto material = ZelkW5Fx::New("W5_Flash");
    if (!material)
        return;
    _ov = ZelkW5UiFx::Overlay(shape, "Parlama", material);
    _ov->SetEnabled(false);
    _ov->MyNode().SetFirstSibling();
}

void ZelkW5FxHover::Press()
{
    if (ZelkW5UiFx::Usable(_button))
        _press = 1;
}

void ZelkW5FxHover::LateUpdate()
{
    constexpr float lookEvery = 0.2f, perSecond = 2.2f, pressFalls = 4;
    // Waits for glow and press to fade out after the pointer has left, or the overlay would stay
    // lit.
    if (!_ov || (!_over && _amount <= 0 && _press <= 0))
        return Engine::Rest();
    if (ZelkW5Time::Now() >= _usableNext) {
        _usableNext = ZelkW5Time::Now() + lookEvery;
        _usable = ZelkW5UiFx::Usable(_button);
    }
    const float seconds = ZelkW5Time::Delta();
    const bool on = ZelkW5UiFx::Enabled();
    _glow = on ? Towards(_glow, _usable && _over ? HoverAmount : 0, perSecond * seconds) : 0;
    _press = on && _usable ? std::max(0.0f, _press - pressFalls * seconds) : 0;
    // A fully lit button just pressed reaches 0.22 + 0.3 = 0.52; the press part is gone after a
    // quarter of a second.
    _amount = Base::Clamp01(_glow + PressAmount * _press);
    _ov->SetEnabled(_amount > unseen);
    _ov->Material()->SetFloat("_Amount", _amount);
}

// ---- pulse

void ZelkW5FxPulse::Init(const Ref<Graphic>& target, std::function<float()> value, float threshold, float intensity,
                         const std::optional<Color>& color)
{
    _value = std::move(value);
    Threshold = threshold;
    if (_ov || ZelkW5Fx::Masked(target->MyNode()))
        return;
    const auto material = ZelkW5Fx::New("W5_Pulse");
    if (!material)
        return;
    material->SetFloat("_Intensity", intensity);
    if (color)
        material->SetColor("_PulseColor", *color);
    ZelkW5UiFx::EnabledChanged.Subscribe<&ZelkW5FxPulse::Off>(this);
    _ov = ZelkW5UiFx::Overlay(target, "Nabiz", material);
    _ov->SetAlpha(0);
}

void ZelkW5FxPulse::Off()
{
    if (!_ov || ZelkW5UiFx::Enabled())
        return;
    _w = 0;
    _ov->SetEnabled(false);
}

bool ZelkW5FxPulse::Pulsing() const { return _ov && _ov->Enabled() && _w > 0.01f; }

void ZelkW5FxPulse::LateUpdate()
{
    constexpr float seconds = 0.3f;
    if (!_ov)
        return;
    const float value = _value ? _value() : 1;
    // With a threshold of 0.25, a value of 0.2 pulses, while 0.25 and 0 do not.
    const bool low = value > 0 && value < Threshold && ZelkW5UiFx::Enabled();
    _w = Towards(_w, low ? 1 : 0, ZelkW5Time::Delta() / seconds);
    _ov->SetEnabled(_w > unseen);
    _ov->SetAlpha(_w);
    if (!_bar)
        _bar = MyNode().Find<ZelkW5FxBar>();
    if (_bar)
        _bar->GlintSuppressed = _ov->Enabled();
    if (const auto image = MyNode().Find<Image>(); image && image->Kind() == Engine::Ui::ImageKind::Filled)
        _ov->SetFillAmount(image->Fill().Amount);
}

}
