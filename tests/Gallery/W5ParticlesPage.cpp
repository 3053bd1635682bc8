/*
 * Shows particle effects of the interface in two windows: sparks around a slot, a button and a
 * round picture in one, a celebration over a caption in the other. Each effect is created on the
 * rect that it decorates, so that widget has to be made first.
 */
#include "Gallery/Page.h"
#include "Gallery/W5Stage.h"

#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

using namespace Zelk;
using namespace Zelk::UI;

namespace {

/// Sparks around what the player should look at, and a celebration.
void Particles()
{
    const Ref<Box> root = Gallery::W5::Stage();
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const Ref<Box> body = Gallery::W5::Window(root, "Bak buraya", {-380, 60}, {620, 420})->Body;
    const auto slot = ZelkW5Slot::Create(body, "Yuva", 60, 60, 72, std::nullopt, true);
    slot->Apply(look.hud ? look.hud->iconFlame : nullptr, true, 0, 0, false, false, false, false);
    const auto button = ZelkW5Button::Create(body, "Dugme", "Görevi teslim et", ZelkW5Button::Kind::Primary, {}, 240, 44);
    ZelkW5Ui::PlaceTL(button->Rect(), 220, 74);
    const Ref<Box> round = ZelkW5Ui::TL("Yuvarlak", body, 50, 210, 100, 100);
    ZelkW5Ui::Img(round, look.hud ? look.hud->roundButton : nullptr);
    if (look.hud)
        ZelkW5Ui::Img(ZelkW5Ui::Stretch("Simge", round, 24, 24, 24, 24), look.hud->iconStar);

    const auto square = ZelkW5UiHox::Create(80304, slot->Rect(), {}, 10, 8, 1, 1, false, true);
    // Gets the same rect that the effect was created on; the button's effect is treated likewise.
    ZelkW5GuideBalloon::FitFx(square, slot->Rect(), 3);
    const auto along = ZelkW5UiHox::Create(80308, button->Rect(), {}, 10, 8, 1, 1, false, true);
    ZelkW5GuideBalloon::FitFx(along, button->Rect(), 3);
    constexpr float across = 0.6f;    // units of the circle
    // 1024 * 0.6 / 104 is about 5.91. Half of that is added to 50, the middle of the circle's 100,
    // so x becomes about 52.95; y, with three quarters of it, about 52.22.
    const float side = 1024 * across / 104;
    ZelkW5UiHox::Create(12153, round, {50 + side / 2, 50 + 0.75f * side / 2}, side, 0.75f * side, 1, 1, false, true);

    const auto won = Gallery::W5::Window(root, "Demirci", {380, 60}, {520, 420});
    ZelkW5Ui::Text(ZelkW5Ui::Stretch("Yazi", won->Body, 0, 200), "Kılıcın güçlendi!", 24, look.goldHi, Align::Midline);
    // 260 is half of the window's width of 520; the 3 and the 2 are small shifts on top.
    ZelkW5UiHox::Create(80977, won->Rect(), {260 + 3, 170 + 2}, 6, 4);
}

const Gallery::Page particles("w5-particles", &Particles, 22);

}
