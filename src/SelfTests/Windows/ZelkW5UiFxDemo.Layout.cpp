/*
 * Builds the stage on which the interface effects are played: a canvas of its own with bars, a
 * skill slot, two buttons and a window at fixed places. Build makes the canvas and its root, then
 * hands the root to one builder for each group. The builders leave in members what the played
 * steps drive later. The pulses and the cooldown watch get functions that read _health and
 * _cooldown, so changing those members is enough to reach them.
 */
#include "SelfTests/Windows/ZelkW5UiFxDemo.h"

#include "Engine/Render/Camera.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Login/LoginKit.h"
#include "UI/W5Fx/ZelkW5FxBar.h"
#include "UI/W5Fx/ZelkW5FxHover.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::SelfTests {

using Engine::Color;
using UI::Align;
using UI::ZelkW5HudKit;
namespace W5 = UI::ZelkW5Ui;
namespace UiFx = UI::ZelkW5UiFx;

namespace {

constexpr Color Gold{0.91f, 0.69f, 0.29f, 1}, CaptionColor{0.85f, 0.8f, 0.7f, 1};
constexpr float CaptionSize = 16;

void Write(const UI::Ref<UI::Box>& parent, const char* text, float x, float y, float size = CaptionSize,
           const Color& color = CaptionColor)
{
    // The box is three times the letter size high, 48 for the usual 16, which leaves room for text
    // that wraps at 600 or has a line break.
    const auto label = W5::Text(W5::TL("Yazi", parent, x, y, 600, size * 3), text, size, color, Align::TopLeft);
    label->SetWrap(true);
}

/// A number in the middle of a bar, readable over any ground.
UI::Ref<UI::Label> Number(const UI::Ref<UI::Image>& bar, float size, float above = 0)
{
    // The label hangs on the parent of the fill, so it spans the whole bar however little is
    // filled. The opposite insets move the box without changing its height; the thin experience
    // bar uses 16 to lift its number off the line.
    return UiFx::ReadableNumber(
        W5::Text(W5::Stretch("Sayi", bar->Box().Parent(), 0, -above, 0, above), "", size, {}, Align::Center));
}

}

void ZelkW5UiFxDemo::Build()
{
    constexpr float beforeWindows = 0.35f;
    constexpr int overAll = 500;
    const Ref<UI::Canvas> canvas = UI::Canvas::Create("UiFxDemoCanvas");
    // Drawn by the client's camera, because the recorder takes its pictures from what that camera
    // sees.
    canvas->SetCamera(client->cam, beforeWindows);
    canvas->SetSortingOrder(overAll);
    // The same W and H are asked for as the size of the scenario, so the positions below can be
    // read as pixels of the pictures.
    canvas->SetReferenceSize({W, H});
    undo.Later([canvas] { canvas->MyNode().Destroy(); });
    const Ref<Box> root = W5::Stretch("Zemin", &canvas->Box());
    W5::Img(root, {0.1f, 0.085f, 0.07f, 1});
    Write(root, "W5 arayüz efektleri (ZelkW5UiFx)", 40, 24, 22, Gold);
    BuildBars(root);
    BuildSlot(root);
    BuildButtons(root);
    BuildWindow(root);
}

void ZelkW5UiFxDemo::BuildBars(const Ref<Box>& canvas)
{
    constexpr Color ground{0.06f, 0.05f, 0.04f, 1}, bronze{0.549f, 0.416f, 0.235f, 0.85f};
    constexpr int ringInner = 93;    // per cent
    const ZelkW5HudKit& kit = *ZelkW5HudKit::Load();
    const Ref<Box> frame = W5::TL("Cerceve", canvas, 60, 90, 430, 140);
    W5::Img(frame, kit.frameBackground);
    W5::Img(W5::TL("Portre", frame, 12, 12, 116, 116), W5::Circle(), {0.13f, 0.11f, 0.1f, 1});
    _ring = W5::Img(W5::TL("Halka", frame, 8, 8, 124, 124), W5::Ring(ringInner), bronze);

    // Paints the ground on the given place and puts the fill inside it. Number relies on this
    // nesting when it takes the fill's parent as the whole bar.
    const auto bar = [&](const char* name, const Ref<Box>& place, const auto& sprite, const Color& color) {
        W5::Img(place, ground);
        return W5::Filled(W5::Stretch(name, place), sprite, color);
    };
    _hpFill = bar("Can", W5::TL("CanZemin", frame, 140, 40, 270, 26), kit.barFillGray, {0.78f, 0.16f, 0.12f, 1});
    const auto mana = bar("Mana", W5::TL("ManaZemin", frame, 140, 78, 270, 20), kit.barFillGray, {0.24f, 0.52f, 0.91f, 1});
    const auto xp = bar("Tecrube", W5::TL("TecrubeZemin", canvas, 60, 640, 1160, 14), kit.xpFill, {});
    _hp = UiFx::Bar(_hpFill, UiFx::BarKind::Hp);
    _mp = UiFx::Bar(mana, UiFx::BarKind::Mp);
    _xp = UiFx::Bar(xp, UiFx::BarKind::Xp);
    // The bar starts from _health, the value the pulses read, and SetHp keeps the two equal
    // afterwards.
    _hp->Set(_health, true);
    _mp->Set(0.7f, true);
    _xp->Set(0.8f, true);
    UiFx::Pulse(_hpFill, [this] { return _health; });
    UiFx::Pulse(_ring, [this] { return _health; }, 0.25f, UI::ZelkW5FxPulse::RingIntensity, UI::ZelkW5FxPulse::RingRed);
    _hpNumber = Number(_hpFill, 15);
    _mpNumber = Number(mana, 13);
    _xpNumber = Number(xp, 12, 16);
    Write(canvas, "Can / Mana", 60, 236);
    Write(canvas, "Tecrübe çizgisi", 60, 600);
}

void ZelkW5UiFxDemo::BuildSlot(const Ref<Box>& canvas)
{
    const ZelkW5HudKit& kit = *ZelkW5HudKit::Load();
    const Ref<Box> slot = W5::TL("Yuva", canvas, 560, 100, 96, 96);
    W5::Img(slot, kit.slotBackground);
    W5::Img(W5::TL("Ikon", slot, 14, 14, 68, 68), kit.iconFlame);
    // Inset by 8 on each side, the mask is 80 wide and covers the 68 of the icon. It starts at
    // amount 0, so the slot looks ready until the cooldown is played.
    _cooldownMask = W5::Filled(W5::Stretch("Bekleme", slot, 8, 8, 8, 8), W5::White(), {0, 0, 0, 0.6f});
    _cooldownMask->SetFill({.From = UI::Image::Side::Top, .Radial = true, .Clockwise = false, .Amount = 0});
    UiFx::CooldownWatch(slot, [this] { return _cooldown; }, kit.slotCooldownFinish ? kit.slotCooldownFinish : kit.slotOverlay);
    Write(canvas, "Beceri yuvası", 560, 206);
}

/// The second one can't be used: nothing may gleam on it.
void ZelkW5UiFxDemo::BuildButtons(const Ref<Box>& canvas)
{
    // Places count from the top left corner with y upwards, unlike the TL helpers: the lower
    // button begins at -190 and ends 250 down, just above its caption at 260.
    constexpr Engine::Vec2 size{320, 60}, corner{0, 1};
    const Ref<UI::Button> live = UI::LoginKit::Primary(canvas, "OYUNA GİR", corner, {760, -110}, size, [] {}, corner);
    const Ref<UI::Button> dim = UI::LoginKit::Primary(canvas, "OLUŞTUR", corner, {760, -190}, size, [] {}, corner);
    _hover = UiFx::HoverGlow(live);
    // Told once that the pointer is over it and never told otherwise, so a missing gleam can't be
    // put down to a missing hover.
    UiFx::HoverGlow(dim)->SetHover(true);
    dim->MyNode().Get<UI::Group>()->SetAlpha(0.45f);
    Write(canvas, "Düğmeler (altta soluk = devre dışı)", 760, 260);
}

void ZelkW5UiFxDemo::BuildWindow(const Ref<Box>& canvas)
{
    const ZelkW5HudKit& kit = *ZelkW5HudKit::Load();
    _window = W5::TL("Pencere", canvas, 330, 300, 620, 270);
    W5::Img(_window, kit.windowBackground);
    W5::Img(W5::TL("Baslik", _window, 0, 0, 620, 56), kit.windowHeader);
    Write(_window, "PENCERE", 24, 14, 22, Gold);
    Write(_window, "Açılış: solma + kısa kayma (0.2 sn)\nKapanış: solma (0.16 sn)", 24, 80, 18);
    // Hidden until the window segment opens it, so it stays out of the pictures before that.
    _window->SetActive(false);
}

}
