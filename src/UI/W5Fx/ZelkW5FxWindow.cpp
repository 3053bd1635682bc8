/*
 * Opens and closes a window by animating its group's alpha and its node's scale, with a gleam or a
 * dissolve on top. Open and Close read the present alpha and scale, stop what runs and pass them
 * to Begin, so a reversal goes on from where the window stands. Update feeds time to Advance,
 * which calls Apply and, once progress is 1, Finish. Stop is shared by all ways out and puts back
 * the scale, the pointer blocking and the extras.
 */
#include "UI/W5Fx/ZelkW5FxWindow.h"

#include "Base/Numbers.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Fx/ZelkW5Fx.h"
#include "UI/W5Kit/ZelkW5Motion.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

#include <cmath>

namespace Zelk::UI {

using Base::Clamp01;
using Base::Lerp;
using ZelkW5Motion::OutCubic;

ZelkW5FxWindow::ZelkW5FxWindow() = default;
ZelkW5FxWindow::~ZelkW5FxWindow() = default;

// ---- opening and closing

void ZelkW5FxWindow::Open(bool dissolve)
{
    constexpr float whole = 0.999f;
    Node& node = MyNode();
    const bool wasActive = node.Active();
    // Activating the node can run Enable, which would begin an opening of its own when
    // autoOnEnable is set; the flag holds it back.
    _inOpen = true;
    node.SetActive(true);
    _inOpen = false;
    _cg = node.Get<Group>();
    // Both values must be read before Stop, which sets _k back to 1. A hidden window starts at
    // alpha 0 and the small scale, a moving one where it is, and a resting one at 1 and 1, which
    // ends the call below without animation.
    const float alpha = !wasActive ? 0 : Busy() ? _cg->Alpha() : 1;
    const float scale = !wasActive ? ZelkW5UiFx::OpenFromScale : _k;
    Stop();
    _cg->SetInteractable(true);
    if (!ZelkW5UiFx::WindowAnim() || !Active() || (alpha >= whole && scale >= whole)) {
        _cg->SetAlpha(1);
        return;
    }
    Begin(Phase::Open, dissolve ? DissolveSeconds : ZelkW5UiFx::OpenSeconds, alpha, scale, dissolve, {});
    _cg->SetAlpha(alpha);
}

void ZelkW5FxWindow::Close(std::function<void()> done)
{
    Node& node = MyNode();
    if (node.ActiveSelf()) {
        _cg = node.Get<Group>();
        const float alpha = Busy() ? _cg->Alpha() : 1, scale = _k;
        Stop();
        if (ZelkW5UiFx::WindowAnim() && Active()) {
            // A closing window lets the pointer through to what lies behind it; Stop turns
            // blocking on again.
            _cg->SetBlocksPointer(false);
            Begin(Phase::Close, ZelkW5UiFx::CloseSeconds, alpha, scale, false, std::move(done));
            return;
        }
        node.SetActive(false);
        _cg->SetAlpha(1);
    }
    // Reached when the window was already inactive or closes without animation: the callback then
    // runs before Close returns.
    if (done)
        done();
}

void ZelkW5FxWindow::Begin(Phase phase, float seconds, float alpha, float scale, bool dissolve, std::function<void()> done)
{
    _phase = phase;
    _t = 0;
    _dur = seconds;
    _a0 = alpha;
    _k0 = _k = scale;
    _done = std::move(done);
    _forms = dissolve;
    _wantGlint = phase == Phase::Open && !dissolve && !noGlint;
    // Stop takes this back, so each Begin needs the phase to have been None before it.
    Running++;
    const auto material = dissolve ? ZelkW5UiFx::Mat("W5_PanelDissolve") : nullptr;
    if (!material)
        return;
    material->SetFloat("_EdgeWidth", 0.05f);
    material->SetColor("_EdgeColor", {0.62f, 0.47f, 0.22f, 1});
    std::vector<Ref<Graphic>> graphics;
    for (const Ref<Graphic>& graphic : MyNode().All<Graphic>(true))
        if (dynamic_cast<Label*>(graphic.Get()) || ZelkW5Dissolve::Takes(*graphic))
            graphics.push_back(graphic);
    _dissolve = std::make_unique<ZelkW5Dissolve>(material, graphics);
}

void ZelkW5FxWindow::Rehome(const Vec2& home)
{
    if (!Busy())
        Box::Of(MyNode())->SetPosition(home);
}

void ZelkW5FxWindow::Rescale(float scale)
{
    Node& node = MyNode();
    node.SetScale(Vec3{scale, scale, 1});
    // The node now has a scale SetScale did not set, so it becomes the new base and is multiplied
    // by _k: 2 with _k at 0.9 gives 1.8.
    if (Busy())
        SetScale(_k);
}

// ---- moving

float ZelkW5FxWindow::Progress() const { return !Busy() || _dur <= 0 ? 1 : Clamp01(_t / _dur); }

void ZelkW5FxWindow::Update()
{
    if (Busy())
        Advance(ZelkW5Time::Delta());
}

void ZelkW5FxWindow::Advance(float dt)
{
    if (!Busy())
        return;
    _t += std::max(dt, 0.0f);
    const float k = Progress();
    Apply(k);
    if (k >= 1)
        Finish();
}

void ZelkW5FxWindow::Apply(float k)
{
    // Alpha falls evenly from where it began, so a window caught half open at 0.5 is at 0.25
    // halfway through.
    if (Closing()) {
        _cg->SetAlpha(_a0 * (1 - k));
        SetScale(Lerp(_k0, ZelkW5UiFx::CloseToScale, OutCubic(k)));
        return;
    }
    // Runs from 0 to 1 with a slow start and end: about 0.15 at a quarter of the time and 0.5 at
    // half. It serves as the alpha of a forming window even when there is no dissolve material.
    const float formed = (1 - std::cos(float(M_PI) * k)) / 2;
    _cg->SetAlpha(Lerp(_a0, 1, _forms ? formed : OutCubic(std::min(k / AlphaUntil, 1.0f))));
    SetScale(Lerp(_k0, 1, OutCubic(k)));
    if (_dissolve)
        _dissolve->Show(formed, ZelkW5Motion::Smooth((k - ZelkW5Fx::ContentFrom) / (1 - ZelkW5Fx::ContentFrom)));
    if (_wantGlint)
        ShowGlint(Clamp01((k - GlintFrom) / (1 - GlintFrom)));
}

void ZelkW5FxWindow::SetScale(float factor)
{
    Node& node = MyNode();
    // A scale other than the last one set comes from elsewhere and becomes the base. Otherwise the
    // old base is kept, since multiplying the already scaled value would shrink the window further
    // each frame.
    if (!_scaled || node.Scale() != _lastSet)
        _base = node.Scale();
    _lastSet = {_base.X * factor, _base.Y * factor, _base.Z};
    node.SetScale(_lastSet);
    _scaled = true;
    _k = factor;
}

void ZelkW5FxWindow::ShowGlint(float g)
{
    if (!_glint) {
        const auto material = ZelkW5Fx::Shared("W5_WindowOpen");
        if (!material)
            return;
        const Ref<Box> box = ZelkW5Ui::Stretch(GlintName, Box::Of(MyNode()), 4, 4, 4, 4);
        box->IgnoresLayout = true;
        _glint = box->Add<Engine::Ui::RawImage>();
        _glint->SetMaterial(material);
        _glint->PointerTarget = false;
    }
    if (!_glintOn) {
        _glintOn = true;
        _glint->MyNode().SetActive(true);
        _glint->MyNode().SetLastSibling();
    }
    // As g goes from 0 to 1 the texture offset goes from 0.45 to -1.45, and the sine makes the
    // gleam fade in and out, strongest at g = 0.5.
    _glint->SetUv({0.45f - 1.9f * g, 0, 1, 1});
    _glint->SetColor(Color().WithAlpha(std::sin(float(M_PI) * g)));
}

Vec2 ZelkW5FxWindow::GlintState() const { return _glintOn ? Vec2{-_glint->Uv().X, _glint->Color().A} : Vec2{std::nanf(""), 0}; }

// ---- the end

void ZelkW5FxWindow::Finish()
{
    const bool closed = Closing();
    // Phase and callback are taken before Stop clears them. The callback comes last, when the
    // window is at rest, so it may open or close the window again.
    const std::function<void()> done = std::move(_done);
    Stop();
    if (closed)
        MyNode().SetActive(false);
    _cg->SetAlpha(1);
    if (closed && done)
        done();
}

void ZelkW5FxWindow::Stop(bool deactivating)
{
    if (Busy())
        Running = std::max(Running - 1, 0);
    _phase = Phase::None;
    // An opening or closing that is interrupted loses its callback here.
    _done = {};
    _wantGlint = false;
    _dissolve.reset();
    // While the window itself is being deactivated the gleam is just made transparent and its
    // node's active state is left alone.
    if (_glint && deactivating)
        _glint->SetAlpha(0);
    else if (_glint)
        _glint->MyNode().SetActive(false);
    _glintOn = false;
    // Restores the base if the scale is still the effect's own; a scale set by others stays.
    if (_scaled && MyNode().Scale() == _lastSet)
        MyNode().SetScale(_base);
    _scaled = false;
    _k = 1;
    if (_cg)
        _cg->SetBlocksPointer(true);
}

// ---- what happens around it

void ZelkW5FxWindow::Enable()
{
    ZelkW5UiFx::HookWindowAnim();
    ZelkW5UiFx::EnabledChanged.Subscribe<&ZelkW5FxWindow::SettingsChanged>(this);
    ZelkW5UiFx::WindowAnimChanged.Subscribe<&ZelkW5FxWindow::SettingsChanged>(this);
    if (!autoOnEnable || _inOpen || Busy() || !ZelkW5UiFx::WindowAnim())
        return;
    _cg = MyNode().Get<Group>();
    _cg->SetBlocksPointer(true);
    _cg->SetInteractable(true);
    Begin(Phase::Open, ZelkW5UiFx::OpenSeconds, 0, ZelkW5UiFx::OpenFromScale, false, {});
    _cg->SetAlpha(0);
}

void ZelkW5FxWindow::Disable()
{
    ZelkW5UiFx::EnabledChanged.Unsubscribe<&ZelkW5FxWindow::SettingsChanged>(this);
    ZelkW5UiFx::WindowAnimChanged.Unsubscribe<&ZelkW5FxWindow::SettingsChanged>(this);
    if (!Busy())
        return;
    Stop(true);
    if (_cg)
        _cg->SetAlpha(1);
}

// A window caught moving when animation is switched off jumps to its end, and a closing one is
// still deactivated and calls back.
void ZelkW5FxWindow::SettingsChanged()
{
    if (!Busy() || ZelkW5UiFx::WindowAnim())
        return;
    Apply(1);
    Finish();
}

}
