/*
 * Builds the player's frame out of new pieces and a few taken over from the legacy HUD.
 * BuildPlayer must create the frame and the plate first, because the portrait and the vitals hang
 * on that frame and are placed by its corner. Labels start empty and the portrait disabled;
 * Refresh fills them later.
 */
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkBuffStrip.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI {

using namespace HudParts;
using HudTips::Tip;
using ZelkW5UiFx::BarKind;

namespace {

// Handed to both pulses, the ring's and the health bar's, so that they answer to the same share of
// health.
constexpr float LowHealth = 0.25f;

}

Ref<Box> ZelkW5HudPlayer::BuildPlayer()
{
    const ZelkW5Theme& look = Th();
    _frame = TL("Oyuncu", _scaled, look.playerPos.X, look.playerPos.Y, look.playerSize.X, look.playerSize.Y);
    _hits.push_back(_frame);
    const Ref<Box> plate = TL("Plaka", _frame, 58, 8, look.playerSize.X - 58, 96);
    ZelkW5Ui::Panel(plate);
    ZelkUiKit::Ornament(plate, "rim");
    BuildPortrait();

    const Ref<Box> badge = Square("Seviye", _frame, 34, {94, -94}, TopLeft);
    Img(badge, Kit().levelBackground)->PointerTarget = true;
    _level = Caption(Stretch("Yazi", badge, 0, 0, 0, 1), "", {.size = 15, .color = look.goldHi, .align = Align::Midline});
    _level->SetAutoSize(9, 15);
    // The text is put together when asked for, so the tip follows later levels.
    Tip(badge, [this] { return ZelkUiText::T("W5.TIP.LEVEL") + ":" + LevelText(); });

    const Ref<Box> mode = Square("PkKipi", _frame, 28, {12, -96}, TopLeft);
    Img(mode, Kit().roleBackground);
    if (const Ref<Node> legacy = _hud->PlayerState ? BoxOf(_hud->PlayerState)->MyNode().FindChild("PkKipi") : nullptr)
        ZelkW5Ui::Adopt(Borrow(Box::Of(*legacy)), mode, 3, 3, 3, 3);
    BuildVitals();
    return _frame;
}

void ZelkW5HudPlayer::BuildPortrait()
{
    const Ref<Box> ring = TL("Portre", _frame, 0, 0, 108, 108);
    const float inset = PortraitGround(ring);
    // The picture is 6 larger than its mask on each side, so the mask cuts its edges away.
    _portrait = Icon(Inset("Resim", RoundMask("Maske", ring, inset), -6), nullptr);
    _portrait->SetEnabled(false);
    PortraitRim(ring);
    // Starts fully transparent. The portrait is built before the bars, so the reader below answers
    // 1, full health, while HpBar is still empty.
    const Ref<Image> pulse = Hoop(Inset("NabizHalka", ring, 0), 91, {1, 1, 1, 0});
    ZelkW5UiFx::Pulse(pulse, [this] { return HpBar ? HpBar->Value : 1; }, LowHealth, 0.7f);
}

void ZelkW5HudPlayer::BuildVitals()
{
    const ZelkW5Theme& look = Th();
    // The rows inside its height of 92: name 0 to 22, health 26 to 44, mana 48 to 61, buffs 66 to
    // 92. A taller row has to push those below it.
    const Ref<Box> info = TL("Bilgi", _frame, 118, 10, 300, 92);
    _name = Caption(info, "Ad", {0, 0, 300, 22}, "", {.size = look.sizeName, .color = look.nameCol, .minSize = 12});
    HpBar = ZelkW5Bar::Create(TL("Can", info, 0, 26, 262, 18), Kit().barFillGray, look.hp, 13)->Fx(BarKind::Hp);
    MpBar = ZelkW5Bar::Create(TL("Mana", info, 0, 48, 248, 13), Kit().barFillGray, look.mp, 11.5f)->Fx(BarKind::Mp);
    // Reads HpBar without a check, so it has to come after the bar's creation.
    ZelkW5UiFx::Pulse(HpBar->fill, [this] { return HpBar->Value; }, LowHealth, 0.1f);

    const Ref<Box> buffs = TL("Buff", info, 0, 66, 300, 26);
    if (const Ref<Box> strip = Borrow(BoxOf(_hud->Buffs))) {
        strip->MyNode().SetParent(&buffs->MyNode());
        strip->SetScale(1);
        strip->SetActive(true);    // the legacy HUD had hidden it until the world is entered
        ZelkW5Ui::PlaceTL(strip, 0, 0);
    }
}

}
