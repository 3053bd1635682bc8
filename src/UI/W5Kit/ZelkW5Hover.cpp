/*
 * Pointer events set goals, and Update eases scale and glow towards them while the press flash
 * fades. The shine works apart from this, by polling its button.
 */
#include "UI/W5Kit/ZelkW5Hover.h"

#include "Base/Numbers.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Selectable.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI {

namespace {

constexpr float PressedScale = 0.97f;

/// The share of the way that is made in this frame.
float Share(float speed) { return std::clamp(1 - std::exp(-speed * ZelkW5Time::Delta()), 0.f, 1.f); }

}

void ZelkW5Hover::Wake() { _base = MyNode().Scale().X; }

void ZelkW5Hover::Update()
{
    constexpr float brightest = 0.85f, underEffect = 0.25f;
    // The step is a share of what is left, so the pace hardly depends on frame rate: 0.02 s at
    // speed 22 covers about 36% of the rest.
    _scale += (_target - _scale) * Share(22);
    MyNode().SetScale(Vec3{_scale * _base, _scale * _base, _base});
    _glow += ((_over ? brightest : 0) - _glow) * Share(14);
    if (glow)
        glow->SetAlpha(fx ? _glow * underEffect : _glow);
    _press = std::max(0.f, _press - 4 * ZelkW5Time::Delta());
    static const Engine::Property amount("_Amount");
    if (fx)
        fx->SetFloat(amount, std::clamp(0.55f * _glow + 0.8f * _press, 0.f, 1.f));
}

void ZelkW5Hover::PointerEntered(PointerEvent&)
{
    _over = true;
    _target = hoverScale;
}

void ZelkW5Hover::PointerLeft(PointerEvent&)
{
    _over = false;
    _target = 1;
}

void ZelkW5Hover::PointerDown(PointerEvent&)
{
    _press = 1;
    // Setting the current scale as well makes the dip immediate, while the release is eased.
    _target = _scale = PressedScale;
}

void ZelkW5Hover::PointerUp(PointerEvent&) { _target = _over ? hoverScale : 1; }

void ZelkW5Shine::LateUpdate()
{
    constexpr float every = 0.2f;
    if (!button || !band)
        return;
    // Between two looks, 0.2 apart, the last answer stands.
    if (ZelkW5Time::Now() >= _next) {
        _next = ZelkW5Time::Now() + every;
        _usable = ZelkW5UiFx::Usable(button);
    }
    band->SetEnabled(ZelkW5UiFx::Enabled() && _usable);
}

}
