// The player's frame and the two bars of shortcuts.
#include "UI/Hud/ZelkW5Hud.h"
#include "Engine/Ui/Outline.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkBuffStrip.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI {

using namespace HudParts;
using Glow = ZelkW5HudGlow;
using ZelkW5UiFx::BarKind;

namespace {

// Builds the player's frame, the main bar of shortcuts with its experience strip, and the second
// bar. The main bar's slots take over cells of the legacy quick bar, while the second bar's slots
// have icons of their own and listen on their own nodes. Glow::Eski chooses between drawn
// ornaments and glow layers. BuildActionBar has to run before BuildBar2, which pins its folding
// arrow to _barPlate and makes none without it.
constexpr float LowHealth = 0.25f;

void AddOldCorners(const Ref<Box>& plate)
{
    for (const auto& [corner, out] : {std::pair{TopLeft, Vec2{-2, 2}}, std::pair{TopRight, Vec2{2, 2}}}) {
        Img(Pinned("KoseY", plate, corner, out, {14, 2}), Th().gold);
        Img(Pinned("KoseD", plate, corner, out, {2, 14}), Th().gold);
    }
}

void AddOldDiamond(const Ref<Box>& plate)
{
    const Ref<Box> diamond = Square("Elmas", plate, 11, {0, -1}, TopCenter);
    diamond->Turn(45);
    Img(diamond, Th().lacquer);
    diamond->Add<Engine::Ui::Outline>()->SetColor(Th().gold);
}

void AddOldClouds(const Ref<Box>& bar)
{
    Icon(ZelkW5Ui::R("BulutSol", bar, BottomLeft, {10, -4}, {64, 32}, BottomRight), ZelkW5Ui::Curl(), Th().gold);
    // The same curl serves both sides; a horizontal scale of -1 mirrors this one.
    Icon(Pinned("BulutSag", bar, BottomRight, {-10, -4}, {64, 32}), ZelkW5Ui::Curl(), Th().gold)->MyNode().SetScale({-1, 1, 1});
}

// One gap fewer than slots, and a pad at both ends. Ten slots of 44 with a gap of 4 and a pad of 8
// would need 480 - 4 + 16 = 492; the last slot then starts at 8 + 9 * 48 = 440 and ends at 484,
// which leaves the right pad of 8.
float RowWidth(float slot, float gap, float pad) { return ZelkW5Hud::SlotCount * (slot + gap) - gap + 2 * pad; }

}

void ZelkW5Hud::BuildPlayer()
{
    const ZelkW5Theme& look = Th();
    _frame = TL("Oyuncu", _scaled, look.playerPos.X, look.playerPos.Y, look.playerSize.X, look.playerSize.Y);
    _hits.push_back(_frame);
    // Begins 58 in, so the portrait's ring, 108 wide and added afterwards, overlaps its left end.
    const Ref<Box> plate = TL("Plaka", _frame, 58, 8, look.playerSize.X - 58, 96);
    ZelkW5Ui::Panel(plate);
    ZelkUiKit::Ornament(plate, "rim");
    BuildPortrait();

    const Ref<Box> badge = Square("Seviye", _frame, 34, {94, -94}, TopLeft);
    Img(badge, Kit().levelBackground)->PointerTarget = true;
    _level = Caption(Stretch("Yazi", badge, 0, 0, 0, 1), "", {.size = 15, .color = look.goldHi, .align = Align::Midline});
    _level->SetAutoSize(9, 15);
    Tip(badge, [this] { return ZelkUiText::T("W5.TIP.LEVEL") + ":" + LevelText(); });

    const Ref<Box> mode = Square("PkKipi", _frame, 28, {12, -96}, TopLeft);
    Img(mode, Kit().roleBackground);
    // Without the legacy node the round ground stays empty, and the rest of the frame is built all
    // the same.
    if (const Ref<Node> legacy = _hud->PlayerState ? BoxOf(_hud->PlayerState)->MyNode().FindChild("PkKipi") : nullptr)
        ZelkW5Ui::Adopt(Borrow(Box::Of(*legacy)), mode, 3, 3, 3, 3);
    BuildVitals();
}

void ZelkW5Hud::BuildPortrait()
{
    const Ref<Box> ring = TL("Portre", _frame, 0, 0, 108, 108);
    const float inset = PortraitGround(ring);
    _portrait = Icon(Inset("Resim", RoundMask("Maske", ring, inset), -6), nullptr);
    // There is no picture yet, so the image is off; setting a sprite later isn't enough, it has to
    // be enabled as well.
    _portrait->SetEnabled(false);
    PortraitRim(ring);
    const Ref<Image> pulse = Hoop(Inset("NabizHalka", ring, 0), 91, {1, 1, 1, 0});
    // BuildPortrait runs before BuildVitals, so HpBar may not exist yet. A value of 1 stands for
    // full health until then, well above LowHealth.
    ZelkW5UiFx::Pulse(pulse, [this] { return HpBar ? HpBar->Value : 1; }, LowHealth, 0.7f);
}

void ZelkW5Hud::BuildVitals()
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> info = TL("Bilgi", _frame, 118, 10, 300, 92);
    _name = Caption(info, "Ad", {0, 0, 300, 22}, "", {.size = look.sizeName, .color = look.nameCol, .minSize = 12});
    HpBar = ZelkW5Bar::Create(TL("Can", info, 0, 26, 262, 18), Kit().barFillGray, look.hp, 13)->Fx(BarKind::Hp);
    MpBar = ZelkW5Bar::Create(TL("Mana", info, 0, 48, 248, 13), Kit().barFillGray, look.mp, 11.5f)->Fx(BarKind::Mp);
    ZelkW5UiFx::Pulse(HpBar->fill, [this] { return HpBar->Value; }, LowHealth, 0.1f);

    const Ref<Box> buffs = TL("Buff", info, 0, 66, 300, 26);
    if (const Ref<Box> strip = Borrow(BoxOf(_hud->Buffs))) {
        // The move to the new parent comes first, since scale and place are counted within the
        // parent.
        strip->MyNode().SetParent(&buffs->MyNode());
        strip->SetScale(1);
        strip->SetActive(true);    // the legacy HUD had hidden it until the world is entered
        ZelkW5Ui::PlaceTL(strip, 0, 0);
    }
}

void ZelkW5Hud::BuildActionBar()
{
    const ZelkW5Theme& look = Th();
    const bool old = Glow::Eski();
    _bar = Pinned("BeceriCubugu", _scaled, BottomCenter, {0, look.baseline},
                  {RowWidth(look.slotSize, look.slotGap, look.slotPad), look.slotPlateH});
    _barPlate = Stretch("Plaka", _bar);
    ZelkW5Ui::Panel(_barPlate);
    _hits.push_back(_barPlate);
    // In the old look _barGlow and _barLight are not set here, so code that uses them must allow
    // for null.
    if (old)
        AddOldCorners(_barPlate);
    else
        _barGlow = BoxOf(Glow::Add(_barPlate, "Parilti", Glow::Kind::BarBase));
    BuildExperience(_barPlate);
    if (old)
        AddOldDiamond(_barPlate);
    else
        _barLight = BoxOf(Glow::Add(_barPlate, "Isik", Glow::Kind::BarLine));

    // The picture comes with the legacy cell that AdoptSlot brings in.
    constexpr bool ownIcon = false;
    for (int32_t i = 0; i < SlotCount; i++) {
        const float x = look.slotPad + (look.slotSize + look.slotGap) * float(i);
        _slots[size_t(i)] = ZelkW5Slot::Create(_barPlate, Base::Format("Yuva{0}", i), x, 16, look.slotSize,
                                               ZelkW5SecondBar::FirstBarLabel(i), ownIcon);
        // Needs the slot to be in _slots already, because AdoptSlot finds it there by its index.
        AdoptSlot(i);
    }
    if (old)
        AddOldClouds(_bar);
}

void ZelkW5Hud::BuildExperience(const Ref<Box>& plate)
{
    _xpStrip = ZelkW5Ui::TopStrip("Deneyim", plate, 6, 6, 2, Th().xpH);
    _xpBar = ZelkW5Bar::Create(_xpStrip, Kit().xpFill, Th().xp)->Fx(BarKind::Xp);
    if (Kit().xpBackground)
        Img(_xpStrip, Kit().xpBackground, {}, 4);
    _xp = Caption(Pinned("Yazi", _xpStrip, TopCenter, {0, 16}, {160, 16}), "",
                  {.size = 12, .color = Th().txt, .align = Align::Midline});
    // The click flips the flag and nothing more; the label is not rewritten at this point.
    MakeClickable(_xpStrip, [this] { ExpPercentShown = !ExpPercentShown; });
    Tip(_xpStrip, [this] { return ExpTip(); });
}

void ZelkW5Hud::AdoptSlot(int32_t index)
{
    // If the quick bar has no such cell, the new slot stays as it was created and SlotsAdopted
    // doesn't count it, so the total can be below SlotCount.
    const Ref<Box> cell = Borrow(Control(_hud->QuickBar, Base::Format("ICON_{0}", index)));
    if (!cell)
        return;
    const auto part = [&](std::string_view name) -> Ref<Box> {
        const Ref<Node> child = cell->MyNode().FindChild(name);
        return child ? Box::Of(*child) : nullptr;
    };
    if (const Ref<Box> shade = Borrow(part("Bekleme")))
        shade->Get<Image>()->SetEnabled(false);
    // Both parts are optional: without "Tus" the slot gets no label, and without "Dokun" it
    // doesn't listen on the cell. They are looked up before Adopt takes the cell over.
    const Ref<Box> key = Borrow(part("Tus")), touch = part("Dokun");
    const Ref<ZelkW5Slot>& slot = _slots[size_t(index)];
    slot->Adopt(cell, cell->Find<Image>(), key ? key->Find<Label>() : nullptr);
    if (touch)
        slot->ListenOn(&touch->MyNode());
    SlotsAdopted++;
}

void ZelkW5Hud::BuildBar2()
{
    const ZelkW5Theme& look = Th();
    // Has no height of its own yet; LayoutDesktop puts it above the main bar.
    _bar2 = Pinned("BeceriCubugu2", _scaled, BottomCenter, {},
                   {RowWidth(look.slot2Size, look.slot2Gap, look.slot2Pad), look.slot2Size + 2 * look.slot2Pad});
    _hits.push_back(_bar2);
    const Ref<Box> plate = FlatPlate(Stretch("Plaka", _bar2));
    if (!Glow::Eski())
        Glow::Add(plate, "Parilti", Glow::Kind::BarEdge);

    // No legacy cell is adopted here, so each slot has to bring its own icon.
    constexpr bool ownIcon = true;
    for (int32_t i = 0; i < SlotCount; i++) {
        const float x = look.slot2Pad + (look.slot2Size + look.slot2Gap) * float(i);
        const Ref<ZelkW5Slot> slot = ZelkW5Slot::Create(plate, Base::Format("Yuva{0}", i), x, look.slot2Pad, look.slot2Size,
                                                        ZelkW5SecondBar::KeyLabel(i), ownIcon);
        // With no borrowed touch area on top, the slot's ground has to catch the pointer itself.
        slot->bg->PointerTarget = true;
        // Tells the component which slot it sits on; it has to match the place in _slots2.
        slot->MyNode().Add<ZelkW5Bar2Slot>()->index = i;
        slot->ListenOn(&slot->MyNode());
        _slots2[size_t(i)] = slot;
    }

    if (_barPlate) {
        const Ref<Box> toggle = Pinned("GenisletmeOku", _barPlate, TopRight, {-2, -2}, {18, 14});
        _bar2Arrow = Pinned("Ok", toggle, Middle, {}, {12, 8});
        Img(_bar2Arrow, Kit().trackerArrow, look.gold);
        // The state is read from the bar at the time of the click, as it is for the tip, so
        // neither can fall out of step with it.
        MakeClickable(toggle, [this] { SetBar2Open(!IsOn(_bar2)); });
        Tip(toggle, [this] { return ZelkUiText::T(IsOn(_bar2) ? "W5.TIP.BAR2_CLOSE" : "W5.TIP.BAR2_OPEN"); });
    }
    // Comes last, so that the bar, its slots and the arrow are all there when the open state is
    // set.
    SetBar2Open(true);
}

}
