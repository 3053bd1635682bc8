/*
 * Small behaviours that are attached to controls and windows: hover and press motion, a guard
 * against Enter, a counter dot, pointer relays, dragging, a shine and a tick. Pointer events set
 * goals or call stored functions, while what needs time or a place in the frame happens in Update
 * and LateUpdate.
 */
#include "UI/W5Kit/ZelkW5Behaviours.h"

#include "Base/Numbers.h"
#include "Engine/Core/Input.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"

#include <cmath>

namespace Zelk::UI {

namespace {

void Call(const std::function<void()>& action)
{
    if (action)
        action();
}

}

// ---- ZelkW5Hover

void ZelkW5Hover::Wake() { _base = MyNode().Scale().X; }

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
    // Scale and target jump together, so even a brief tap shows the dip. The flash in _press then
    // fades in Update within a quarter of a second.
    constexpr float dipped = 0.97f;
    _press = 1;
    _target = _scale = dipped;
}

void ZelkW5Hover::PointerUp(PointerEvent&) { _target = _over ? hoverScale : 1; }

void ZelkW5Hover::Update()
{
    constexpr float growing = 22, brightening = 14, releasing = 4, brightest = 0.85f;
    const float delta = ZelkW5Time::Delta();
    const auto approach = [&](float& value, float target, float speed) {
        // The exponential makes the motion independent of the frame rate: at speed 22 and 60
        // frames a second, each frame covers about 31 percent of what is left.
        value += (target - value) * Base::Clamp01(1 - std::exp(-speed * delta));
        if (std::fabs(target - value) < 0.0005f)
            value = target;    // so that a resting control changes nothing
    };
    approach(_scale, _target, growing);
    approach(_glow, _over ? brightest : 0, brightening);
    _press = std::max(0.0f, _press - releasing * delta);
    const Vec3 scale{_scale * _base, _scale * _base, _base};
    if (!(MyNode().Scale() == scale))
        MyNode().SetScale(scale);
    // With an effect material the glow picture is held to a quarter, at most about 0.21, since the
    // material shows the highlight as well.
    if (glow)
        glow->SetAlpha(fx ? _glow * 0.25f : _glow);
    // Hovering alone reaches about 0.47; a fresh press on top would make 1.27 and is clamped to 1.
    // It is written only when it differs.
    if (const float amount = Base::Clamp01(0.55f * _glow + 0.8f * _press); fx && fx->Float("_Amount") != amount)
        fx->SetFloat("_Amount", amount);
}

// ---- ZelkW5NoEnterOk

std::function<bool()> ZelkW5NoEnterOk::EnterProbe = [] {
    return Engine::Input::KeyDown(Engine::Key::Return) || Engine::Input::KeyDown(Engine::Key::PadEnter);
};

Ref<ZelkW5NoEnterOk> ZelkW5NoEnterOk::On(const Ref<ZelkW5Modal>& m)
{
    if (!m)
        return {};
    const Ref<ZelkW5NoEnterOk> guard = m->MyNode().Get<ZelkW5NoEnterOk>();
    guard->_m = m;
    return guard;
}

void ZelkW5NoEnterOk::Update()
{
    // Acts only for the current modal, and only if its OK is enabled, so LateUpdate never enables
    // a button that was already off.
    if (_held || !_m || !(ZelkW5Modal::Current == _m) || !_m->OkEnabled() || !EnterProbe())
        return;
    _m->SetOkEnabled(false);
    _held = true;
}

void ZelkW5NoEnterOk::LateUpdate()
{
    // OK is thus off only from this Update to the LateUpdate of the same frame. The flag is
    // cleared even if the modal has gone.
    if (std::exchange(_held, false) && _m)
        _m->SetOkEnabled(true);
}

// ---- ZelkW5HoverTip

void ZelkW5HoverTip::On(const Ref<Box>& r, std::function<std::string()> text) { ZelkW5TipOn::Add(r, {}, std::move(text)); }

// ---- ZelkW5NotifyDot

Ref<ZelkW5NotifyDot> ZelkW5NotifyDot::Add(const Ref<Box>& on, float size, Vec2 offset)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    // Grown before anything is laid out, so ring and digits follow: 16 becomes 24, with text of
    // 16.8.
    if (ZelkW5Mobil::On())
        size *= 1.5f;
    const Ref<Box> box = ZelkW5Ui::R("Nokta", on, {1, 1}, offset, {size, size});
    ZelkW5Ui::Img(ZelkW5Ui::Stretch("Kenar", box, -1, -1, -1, -1), ZelkW5Ui::Ring(84), look.goldHi, 1);
    ZelkW5Ui::Img(ZelkW5Ui::Stretch("Ic", box), ZelkW5Ui::Circle(), look.cinnabar);
    const Ref<ZelkW5NotifyDot> dot = box->Add<ZelkW5NotifyDot>();
    dot->_t = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Sayi", box, 0, 0, 0, 1), "", size * 0.7f, Color(), Align::Center, true);
    if (ZelkW5Mobil::On())
        dot->_t->SetAutoSize(size * 0.7f, size * 0.95f);
    // Hidden until Set gets a number above zero.
    box->SetActive(false);
    return dot;
}

void ZelkW5NotifyDot::Set(int32_t n)
{
    // Count keeps the real number while the label stops at one digit: 9 shows as 9, 10 as 9+. Zero
    // or less hides the dot.
    Count = n;
    MyNode().SetActive(n > 0);
    _t->SetText(n >= 10 ? "9+" : n > 0 ? std::to_string(n) : "");
}

bool ZelkW5NotifyDot::Shown() const { return MyNode().ActiveSelf(); }

// ---- relays

void ZelkW5RowPress::PointerDown(PointerEvent& e)
{
    // Every button but the right one counts as a press; a right click without a handler does
    // nothing.
    if (e.Button != Engine::Ui::PointerButton::Right)
        Call(down);
    else if (right)
        right(e.Position);
}

void ZelkW5HoldRelay::PointerDown(PointerEvent&) { Call(Down); }
void ZelkW5HoldRelay::PointerUp(PointerEvent&) { Call(Up); }
// Leaving ends the hold as well, so Up can come without a Down before it, and must allow for that.
void ZelkW5HoldRelay::PointerLeft(PointerEvent&) { Call(Up); }

Ref<ZelkW5WindowDragAny> ZelkW5WindowDragAny::Within(const Ref<Box>& panel, const Ref<Box>& handle)
{
    const Ref<Box>& held = handle ? handle : panel;
    // Pointer events need a graphic to hit, so a bare handle gets a fully transparent one.
    if (!held->Find<Graphic>())
        ZelkW5Ui::Img(held, Color{0, 0, 0, 0});
    held->Find<Graphic>()->PointerTarget = true;
    const Ref<ZelkW5WindowDragAny> drag = held->Add<ZelkW5WindowDragAny>();
    drag->target = panel;
    drag->keepInside = true;
    // A parent that shrinks could leave the window outside, so each resize pulls it back.
    if (const Ref<Box> parent = panel->Parent())
        parent->Resized.Subscribe<&ZelkW5WindowDragAny::StayInside>(drag.Get());
    return drag;
}

void ZelkW5WindowDragAny::Enable()
{
    // Only a window that was dragged is corrected on showing; others keep the place they were
    // given.
    if (Moved)
        ZelkW5WindowDrag::KeepInside(target);
}

void ZelkW5WindowDragAny::Dragged(PointerEvent& e)
{
    if (!ZelkW5WindowDrag::Move(target, e))
        return;
    Moved = true;
    StayInside();
}

void ZelkW5WindowDragAny::StayInside()
{
    if (keepInside)
        ZelkW5WindowDrag::KeepInside(target);
}

// ---- the rest

void ZelkW5Shine::LateUpdate()
{
    constexpr float every = 0.2f;
    if (!button || !band)
        return;
    // Usability is checked five times a second at most, while the effects switch is read each
    // frame. A disabled button may therefore shine for up to 0.2 seconds more.
    if (ZelkW5Time::Now() >= _next) {
        _next = ZelkW5Time::Now() + every;
        _usable = ZelkW5UiFx::Usable(button);
    }
    if (const bool shines = _usable && ZelkW5UiFx::Enabled(); band->Enabled() != shines)
        band->SetEnabled(shines);
}

Ref<Box> ZelkW5Tick::Add(const Ref<Box>& parent, float size, const Color& c)
{
    const Ref<Box> tick = ZelkW5Ui::R("Tik", parent, {0.5f, 0.5f}, {}, {size, size});
    // Small ticks keep strokes of 3 units: size 10 would give 1.6, size 40 gives 6.4.
    const float thick = std::max(3.0f, 0.16f * size);
    const auto stroke = [&](const char* name, Vec2 at, float length, float degrees) {
        const Ref<Box> box = ZelkW5Ui::R(name, tick, {0.5f, 0.5f}, at * size, {length * size, thick});
        box->Turn(degrees);
        ZelkW5Ui::Img(box, c);
    };
    // Positions and lengths are shares of the size: at 40 the short stroke is 16.8 long and
    // centred at -8, -2.4.
    stroke("Kisa", {-0.2f, -0.06f}, 0.42f, -45);
    stroke("Uzun", {0.12f, 0.06f}, 0.78f, 50);
    return tick;
}

}
