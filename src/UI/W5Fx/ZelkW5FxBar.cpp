/*
 * Adds light, trails and flashes to a filled image that serves as a bar. Init lays the overlays
 * over the fill, Set moves the value and starts what fits the change, and LateUpdate plays it
 * frame by frame. A loss leaves a trail that drains, a gain lights up the stretch won, and an Xp
 * bar has bursts instead of both. The fill itself jumps to its new value at once; only the
 * overlays take time.
 */
#include "UI/W5Fx/ZelkW5FxBar.h"

#include "Base/Numbers.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RawImage.h"
#include "UI/W5Fx/ZelkW5Fx.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <cmath>

namespace Zelk::UI {

using Base::Clamp01;
using Engine::Material;
using ZelkW5UiFx::BarKind;

namespace {

// In shares of the bar: a step from 0.5 to 0.4997 moves the fill but starts no trail.
constexpr float noticeable = 0.0005f;
constexpr float fadeSeconds = 0.3f;

std::shared_ptr<Material> Flash(const Color& color, float amount)
{
    auto material = ZelkW5Fx::New("W5_Flash");
    if (material) {
        material->SetColor("_FlashColor", color);
        material->SetFloat("_Amount", amount);
    }
    return material;
}

}

void ZelkW5FxBar::Init(const Ref<Image>& fill, BarKind kind)
{
    // Repeated calls with the same fill and kind must not lay a second set of overlays over it.
    if (_fill && _fill == fill && Kind == kind)
        return;
    _fill = fill;
    Kind = kind;
    if (fill->Kind() != Engine::Ui::ImageKind::Filled)
        fill->SetFill({});
    Value = fill->Fill().Amount;
    // Under a mask the bar gets no overlays, and Set treats each change as an instant one.
    Plain = ZelkW5Fx::Masked(fill->MyNode());
    if (!Plain) {
        if (const auto flow = ZelkW5Fx::New("W5_BarFlow")) {
            flow->SetColor("_FlowColor", Lighter(fill->Color()));
            flow->SetFloat("_Intensity", FlowIntensity);
            _flow = ZelkW5UiFx::Overlay(fill, "Akis", flow);
        }
        if (const auto glint = ZelkW5Fx::New("W5_Shimmer")) {
            static int bars = 0;    // they don't gleam in step
            glint->SetFloat("_Speed", 0.09f);
            glint->SetFloat("_Width", 0.3f);
            glint->SetFloat("_Intensity", GlintIntensity);
            // Successive bars start at 0, 0.37, 0.74 and then 0.11, as 1.11 wraps around.
            glint->SetFloat("_Phase", std::fmod(0.37f * float(bars++), 1.0f));
            _glint = ZelkW5UiFx::Overlay(fill, "Parilti", glint);
        }
        if (kind != BarKind::Xp) {
            _ghost = AddSegment("Hayalet", Flash(GhostWhite.WithAlpha(1), 1));
            _heal = AddSegment("Isinma", Flash(HealColor, 0));
        }
    }
    SetGhostColor(GhostWhite);
    // Removed first, so that a second Init doesn't leave Apply subscribed twice.
    ZelkW5UiFx::EnabledChanged.Unsubscribe<&ZelkW5FxBar::Apply>(this);
    ZelkW5UiFx::EnabledChanged.Subscribe<&ZelkW5FxBar::Apply>(this);
    Apply();
}

Color ZelkW5FxBar::Lighter(const Color& color)
{
    constexpr float white = 0.95f, way = 0.45f;
    // All three channels must be above 0.95. Such a fill is too bright for a lighter tone to stand
    // out, so it gets a warm one; any other colour goes 45 % of the way to Color().
    if (color.R > white && color.G > white && color.B > white)
        return {1, 0.97f, 0.88f, 1};
    return Lerp(color, Color(), way);
}

ZelkW5FxBar::Segment ZelkW5FxBar::AddSegment(std::string_view name, std::shared_ptr<Material> material) const
{
    if (!material)
        return {};
    const Segment segment = ZelkW5Ui::Stretch(name, &_fill->Box())->Add<Engine::Ui::RawImage>();
    segment->PointerTarget = false;
    segment->SetMaterial(material);
    // The same texture as the fill, so that Put can cut out the piece that lies under the segment.
    if (_fill->Sprite())
        segment->SetTexture(_fill->Sprite()->Texture);
    segment->SetEnabled(false);
    return segment;
}

void ZelkW5FxBar::Put(const Segment& segment, float a, float b) const
{
    // The two shares may come in either order. The texture is cut like the box: from 0.5 to 0.8 on
    // a sprite whose uv begins at 0.25 and is 0.5 wide, the piece begins at 0.5 and is 0.15 wide.
    const float left = std::min(a, b), width = std::fabs(b - a);
    Box& box = segment->Box();
    box.SetPlace({{left, 0}, {left + width, 1}, {0.5f, 0.5f}, {}, {}});
    const Engine::Rect uv = _fill->Sprite() ? _fill->Sprite()->Uv() : Engine::Rect{0, 0, 1, 1};
    segment->SetUv({uv.X + left * uv.Width, uv.Y, width * uv.Width, uv.Height});
}

void ZelkW5FxBar::Apply()
{
    const bool on = ZelkW5UiFx::Enabled();
    for (const Ref<Image>& light : {_flow, _glint})
        if (light)
            light->SetEnabled(on);
    // Switching on brings back only the steady lights; trails and flashes wait for the next
    // change. Switching off ends those under way.
    if (on)
        return;
    EndGhost();
    _healT = HealAmount = 0;
    if (_heal)
        _heal->SetEnabled(false);
}

void ZelkW5FxBar::SetGhostColor(const Color& color)
{
    GhostColor = color;
    if (!_ghost)
        return;
    // The material takes the colour without its alpha, and the segment's own colour takes the
    // alpha.
    _ghost->Material()->SetColor("_FlashColor", color.WithAlpha(1));
    _ghost->SetColor(Color().WithAlpha(color.A));
}

float ZelkW5FxBar::GhostValue() const { return GhostRect() ? _ghostEnd : Value; }
// The enabled segment is itself the sign that a trail is running; Lose, Gain and LateUpdate all go
// by it.
Ref<Box> ZelkW5FxBar::GhostRect() const { return _ghost && _ghost->Enabled() ? Ref<Box>(&_ghost->Box()) : nullptr; }

// ---- changes

void ZelkW5FxBar::Set(float v, bool instant)
{
    const float old = std::exchange(Value, Clamp01(v));
    if (!_fill)
        return;
    _fill->SetFillAmount(Value);
    // The first value a bar is told is no change to be shown. The exchange stands first in the
    // condition so that _known is set whatever the other terms say.
    if (!std::exchange(_known, true) || instant || Plain || !ZelkW5UiFx::Enabled())
        EndGhost();
    else if (Kind == BarKind::Xp)
        FollowXp(old);
    else if (Value < old - noticeable)
        Lose(old);
    else if (Value > old + noticeable)
        Gain(old);
}

/// A full bar flashes once; one that begins anew tells of a new level.
void ZelkW5FxBar::FollowXp(float from)
{
    constexpr float nearlyFull = 0.9f, rolledOver = 0.2f, full = 0.999f;
    // From 0.95 to 0.1 is a new level; from 0.95 to 0.8 is not, as it has fallen by less than 0.2.
    const bool levelUp = from >= nearlyFull && Value < from - rolledOver;
    const bool filled = !levelUp && Value >= full;
    if (levelUp || (filled && !_xpFullShown))
        ZelkW5UiFx::XpBurst(_fill, levelUp);
    // Stays set while the bar is full, so further calls don't flash again, and is cleared once it
    // is no longer full.
    _xpFullShown = filled;
}

/// Blow upon blow lengthens one trail.
void ZelkW5FxBar::Lose(float from)
{
    if (!_ghost)
        return;
    // If a trail has drained to 0.7 when a blow takes the bar from 0.6 to 0.4, it goes on from
    // 0.7. Setting _ghostT to 0 below starts the hold anew.
    _ghostFrom = _ghostEnd = GhostRect() ? std::max(from, _ghostEnd) : from;
    SetGhostColor(GhostWhite);
    _ghost->SetEnabled(true);
    _ghostT = 0;
    Put(_ghost, Value, _ghostEnd);
}

void ZelkW5FxBar::Gain(float from)
{
    // A gain that reaches the end of the trail covers it. A smaller one leaves it to drain towards
    // the new value.
    if (GhostRect() && Value >= _ghostEnd)
        EndGhost();
    if (!_heal)
        return;
    _healFrom = from;
    _healTo = Value;
    _healT = HealSeconds;
    _heal->SetEnabled(true);
    Put(_heal, from, Value);
}

void ZelkW5FxBar::EndGhost()
{
    _ghostT = -1;
    if (_ghost)
        _ghost->SetEnabled(false);
}

// ---- every frame

void ZelkW5FxBar::LateUpdate()
{
    if (!_fill)
        return;
    // The overlays follow the amount of the fill itself and not Value, so they match what is
    // drawn.
    const float seconds = ZelkW5Time::Delta(), amount = _fill->Fill().Amount;
    const float wanted = GlintSuppressed ? 0 : 1;
    // The flow fades by at most seconds / 0.3 a frame, so it is gone or back in 0.3 seconds; the
    // glint below is switched at once.
    _flowW += std::clamp(wanted - _flowW, -seconds / fadeSeconds, seconds / fadeSeconds);
    if (_flow) {
        _flow->SetFillAmount(amount);
        _flow->SetAlpha(_flowW);
    }
    if (_glint) {
        _glint->SetFillAmount(amount);
        _glint->SetEnabled(!GlintSuppressed && ZelkW5UiFx::Enabled());
    }
    if (GhostRect() && _ghostT >= 0)
        Drain(seconds);
    if (_healT > 0)
        Heal(seconds);
}

void ZelkW5FxBar::Drain(float seconds)
{
    _ghostT += seconds;
    // During the hold t is negative, so p and the share of red are both 0 and the trail stands
    // still in white.
    const float t = _ghostT - GhostHold, p = Clamp01(t / GhostDrain), rest = 2 - 2 * p;
    // Slow at both ends: p of 0.25 gives 0.125, 0.5 gives 0.5 and 0.75 gives 0.875. A trail from
    // 0.8 to a value of 0.4 thus ends at 0.6 halfway through.
    const float way = p < 0.5f ? 2 * p * p : 1 - rest * rest / 2;
    _ghostEnd = _ghostFrom + (Value - _ghostFrom) * way;
    SetGhostColor(Lerp(GhostWhite, GhostRed, Clamp01(t / GhostRedIn)));
    if (p >= 1 || std::fabs(_ghostEnd - Value) < noticeable)
        EndGhost();
    else
        Put(_ghost, Value, _ghostEnd);
}

void ZelkW5FxBar::Heal(float seconds)
{
    _healT = std::max(_healT - seconds, 0.0f);
    // Half a sine wave: nothing at the start, HealPeak in the middle and nothing at the end. The
    // last call, with _healT at 0, also disables the segment.
    HealAmount = _healT > 0 ? HealPeak * std::sin(float(M_PI) * Clamp01(_healT / HealSeconds)) : 0;
    if (!_heal)
        return;
    _heal->Material()->SetFloat("_Amount", HealAmount);
    _heal->SetEnabled(_healT > 0);
    // The light never reaches past the bar. After a gain from 0.3 to 0.6, a fall to 0.5 shortens
    // it to 0.3 to 0.5, and a fall to 0.2 leaves it no width.
    Put(_heal, _healFrom, std::max(_healFrom, std::min(_healTo, Value)));
}

}
