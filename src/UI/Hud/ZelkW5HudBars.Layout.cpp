/*
 * Builds the two skill bars at the bottom of the HUD. The first one takes over the legacy quick
 * bar's cells, so their icons and actions live on inside new slots, and it carries the experience
 * strip on its plate. The second has slots of its own that listen for themselves, and is opened
 * and closed by an arrow on the first bar's plate. Glow::Eski chooses between the old ornaments
 * and the glows. BuildActionBar has to run before BuildBar2, or the arrow has no plate to sit on.
 */
#include "UI/Hud/ZelkW5HudBars.h"

#include "Engine/Ui/Outline.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI {

using namespace HudParts;
using HudTips::Tip;
using Glow = ZelkW5HudGlow;
using ZelkW5UiFx::BarKind;

namespace {

void AddOldCorners(const Ref<Box>& plate)
{
    // Both strips share the corner and the offset, so 14 by 2 and 2 by 14 meet in an L that stands
    // 2 units outside the plate.
    for (const auto& [corner, out] : {std::pair{TopLeft, Vec2{-2, 2}}, std::pair{TopRight, Vec2{2, 2}}}) {
        Img(Pinned("KoseY", plate, corner, out, {14, 2}), Th().gold);
        Img(Pinned("KoseD", plate, corner, out, {2, 14}), Th().gold);
    }
}

void AddOldDiamond(const Ref<Box>& plate)
{
    const Ref<Box> diamond = Square("Elmas", plate, 11, {0, -1}, TopCenter);
    // Turned by 45 degrees, the square of 11 becomes a diamond about 15.6 wide.
    diamond->Turn(45);
    Img(diamond, Th().lacquer);
    diamond->Add<Engine::Ui::Outline>()->SetColor(Th().gold);
}

void AddOldClouds(const Ref<Box>& bar)
{
    Icon(ZelkW5Ui::R("BulutSol", bar, BottomLeft, {10, -4}, {64, 32}, BottomRight), ZelkW5Ui::Curl(), Th().gold);
    // A scale of -1 mirrors the curl, so one picture serves both ends.
    Icon(Pinned("BulutSag", bar, BottomRight, {-10, -4}, {64, 32}), ZelkW5Ui::Curl(), Th().gold)->MyNode().SetScale({-1, 1, 1});
}

// The gap after the last slot is taken off again. Eight slots of 40 with gaps of 4 and a pad of 10
// would give 8 * 44 - 4 + 20 = 368; the last would end at 358, leaving the same pad on the right.
float RowWidth(float slot, float gap, float pad) { return ZelkW5HudBars::SlotCount * (slot + gap) - gap + 2 * pad; }

}

Ref<Box> ZelkW5HudBars::BuildActionBar()
{
    const ZelkW5Theme& look = Th();
    const bool old = Glow::Eski();
    const Ref<Box> bar = Pinned("BeceriCubugu", _scaled, BottomCenter, {0, look.baseline},
                                {RowWidth(look.slotSize, look.slotGap, look.slotPad), look.slotPlateH});
    // The plate is a child of its own, so the clouds can hang on the bar itself while corners,
    // slots and experience belong to the plate.
    _barPlate = Stretch("Plaka", bar);
    ZelkW5Ui::Panel(_barPlate);
    _hits.push_back(_barPlate);
    if (old)
        AddOldCorners(_barPlate);
    else
        _barGlow = BoxOf(Glow::Add(_barPlate, "Parilti", Glow::Kind::BarBase));
    BuildExperience(_barPlate);
    if (old)
        AddOldDiamond(_barPlate);
    else
        _barLight = BoxOf(Glow::Add(_barPlate, "Isik", Glow::Kind::BarLine));

    // These slots show the icon of the legacy cell that AdoptSlot puts in; the second bar has no
    // such cells and draws its own.
    constexpr bool ownIcon = false;
    for (int32_t i = 0; i < SlotCount; i++) {
        const float x = look.slotPad + (look.slotSize + look.slotGap) * float(i);
        _slots[size_t(i)] = ZelkW5Slot::Create(_barPlate, Base::Format("Yuva{0}", i), x, 16, look.slotSize,
                                               ZelkW5SecondBar::FirstBarLabel(i), ownIcon);
        AdoptSlot(i);
    }
    if (old)
        AddOldClouds(bar);
    return bar;
}

void ZelkW5HudBars::BuildExperience(const Ref<Box>& plate)
{
    _xpStrip = ZelkW5Ui::TopStrip("Deneyim", plate, 6, 6, 2, Th().xpH);
    _xpBar = ZelkW5Bar::Create(_xpStrip, Kit().xpFill, Th().xp)->Fx(BarKind::Xp);
    if (Kit().xpBackground)
        Img(_xpStrip, Kit().xpBackground, {}, 4);
    // The text is 16 high and raised by 16, so it stands right on top of the strip.
    _xp = Caption(Pinned("Yazi", _xpStrip, TopCenter, {0, 16}, {160, 16}), "",
                  {.size = 12, .color = Th().txt, .align = Align::Midline});
    MakeClickable(_xpStrip, [this] { ExpPercentShown = !ExpPercentShown; });
    Tip(_xpStrip, [this] { return ExpTip(); });
}

// Without the legacy cell the new slot stays as it was made and isn't counted in SlotsAdopted. The
// cell is borrowed before its parts, and Restore undoes that in reverse.
void ZelkW5HudBars::AdoptSlot(int32_t index)
{
    const Ref<Box> cell = Borrow(Control(_hud->QuickBar, Base::Format("ICON_{0}", index)));
    if (!cell)
        return;
    const auto part = [&](std::string_view name) -> Ref<Box> {
        const Ref<Node> child = cell->MyNode().FindChild(name);
        return child ? Box::Of(*child) : nullptr;
    };
    // Borrowed first, so that Restore knows whether the shade's image was enabled before it is
    // switched off here.
    if (const Ref<Box> shade = Borrow(part("Bekleme")))
        shade->Get<Image>()->SetEnabled(false);
    // The touch area is only listened to and stays in the cell unchanged, so it needs no
    // borrowing.
    const Ref<Box> key = Borrow(part("Tus")), touch = part("Dokun");
    const Ref<ZelkW5Slot>& slot = _slots[size_t(index)];
    slot->Adopt(cell, cell->Find<Image>(), key ? key->Find<Label>() : nullptr);
    if (touch)
        slot->ListenOn(&touch->MyNode());
    SlotsAdopted++;
}

Ref<Box> ZelkW5HudBars::BuildBar2()
{
    const ZelkW5Theme& look = Th();
    _bar2 = Pinned("BeceriCubugu2", _scaled, BottomCenter, {},
                   {RowWidth(look.slot2Size, look.slot2Gap, look.slot2Pad), look.slot2Size + 2 * look.slot2Pad});
    _hits.push_back(_bar2);
    const Ref<Box> plate = FlatPlate(Stretch("Plaka", _bar2));
    if (!Glow::Eski())
        Glow::Add(plate, "Parilti", Glow::Kind::BarEdge);

    constexpr bool ownIcon = true;
    for (int32_t i = 0; i < SlotCount; i++) {
        const float x = look.slot2Pad + (look.slot2Size + look.slot2Gap) * float(i);
        const Ref<ZelkW5Slot> slot = ZelkW5Slot::Create(plate, Base::Format("Yuva{0}", i), x, look.slot2Pad, look.slot2Size,
                                                        ZelkW5SecondBar::KeyLabel(i), ownIcon);
        // No legacy control lies in these slots to take the pointer, so the background has to, and
        // the slot listens on its own node.
        slot->bg->PointerTarget = true;
        slot->MyNode().Add<ZelkW5Bar2Slot>()->index = i;
        slot->ListenOn(&slot->MyNode());
        _slots2[size_t(i)] = slot;
    }

    // The first bar may have failed to build; the second then still stands, only without its
    // arrow.
    if (_barPlate) {
        const Ref<Box> toggle = Pinned("GenisletmeOku", _barPlate, TopRight, {-2, -2}, {18, 14});
        _bar2Arrow = Pinned("Ok", toggle, Middle, {}, {12, 8});
        Img(_bar2Arrow, Kit().trackerArrow, look.gold);
        // The bar's own active state is asked at each press, and by the tip too, so no separate
        // flag can drift from it.
        MakeClickable(toggle, [this] { SetBar2Open(!IsOn(_bar2)); });
        Tip(toggle, [this] { return ZelkUiText::T(IsOn(_bar2) ? "W5.TIP.BAR2_CLOSE" : "W5.TIP.BAR2_OPEN"); });
    }
    SetBar2Open(true);
    return _bar2;
}

}
