/*
 * Builds the online prize display once: a panel with four prize cells, a plain strip, and a round
 * badge. Both strips come from the same routine, but the plain one is then switched off, as the
 * badge stands in its place and borrows only its chest picture. The strips must therefore exist
 * before the cells, which hang on the panel, and before the badge. Clicks wired here lead to Claim
 * and Swap, and both faces start hidden until a timer opens one.
 */
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"

#include "Base/Log.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Items/GiftMessages.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Protocol::Game::GiftMessages::OnlinePrizePanel;
using ZelkW5Ui::Img;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::Th;
namespace Kit = ZelkW5KitYapi;

namespace {

const UiPart onlinePrizePart = OnOwnRoot<ZelkW5OnlinePrizeUi>("W5CevrimiciOdul");

constexpr const char *WithItems = "ui_onlinePrizeDlg_withitem", *Plain = "ui_onlinePrizeDlg";

}

bool ZelkW5OnlinePrizeUi::ArtLoaded() { return ZelkLayouts::Exists(WithItems); }
bool ZelkW5OnlinePrizeUi::Ready(const ZelkGameUi& ui) { return ui.Items && ArtLoaded(); }

void ZelkW5OnlinePrizeUi::Build()
{
    _item = BuildStrip(/*withItems*/ true);
    _bar = BuildStrip(/*withItems*/ false);
    BuildCells();
    BuildBadge();
    KeepDressed();
    Lower();
    // OnClosed hides the panel and the badge but not this strip, so it needs its own line.
    _bar.Rect->SetActive(false);
    OnClosed();
    Base::Log::Info("[W5-CEVRIMICI-ODUL] kuruldu");
}

ZelkW5OnlinePrizeUi::Strip ZelkW5OnlinePrizeUi::BuildStrip(bool withItems)
{
    constexpr float rowY = 20.5f;
    const char* dialog = withItems ? WithItems : Plain;
    Strip strip;
    strip.Rect = &Kit::Window(Scaled, dialog, {PanelW, withItems ? ItemH : BarH}, BottomCenter, BottomCenter)->Rect();
    ZelkW5OnWorld::KeepBelowWindows(strip.Rect);
    strip.Drag = ZelkW5WindowDragAny::Within(strip.Rect);
    strip.Chest = Kit::Drawing(strip.Rect, "pic_baoxiang", Kit::VavozoSprite(dialog, "pic_baoxiang"), 10, 10);
    if (!strip.Chest)
        Base::Log::Warning("[W5-CEVRIMICI-ODUL] sandık resmi yok: {0}", dialog);
    strip.Time = Kit::Label(strip.Rect, withItems ? "lb_getPrizeTime" : "lb_getprizetime", 69, rowY, 181, 28);
    strip.Claim =
        Kit::Button(strip.Rect, "bn_lingqu", ZelkW5Wording::Text(ClaimText).Shown(), true, [this] { Claim(); }, 258, rowY);
    // ShowTime enables the panel's button once the wait is over; the plain strip's button is not
    // touched there and stays disabled.
    strip.Claim->button->SetInteractable(false);

    // The panel's button passes true and folds it into the badge; the strip's passes false and
    // asks for the panel.
    const auto toggle = Kit::Button(
        strip.Rect, withItems ? "bn_up" : "bn_down", "", false, [this, withItems] { Swap(withItems); }, 362, rowY, Kit::SmallBtn,
        Kit::SmallBtn);
    const Ref<Box> arrow = ZelkW5Ui::R("Ok", toggle->Rect(), {0.5f, 0.5f}, {}, {12, 8});
    Img(arrow, Th().hud ? Th().hud->trackerArrow : nullptr, Th().gold);
    // Half a turn for the panel's arrow; the other gets 360 degrees, which leaves the drawing as
    // it is.
    arrow->Turn(withItems ? ArrowUpAngle : 2 * ArrowUpAngle);
    return strip;
}

void ZelkW5OnlinePrizeUi::BuildCells()
{
    for (int32_t i = 0; i < 4; i++) {
        // The frames stand 59 apart, at 91, 150, 209 and 268. Their names count from 1, while the
        // cells' names and places count from 0.
        const Ref<Box> frame = Kit::CellFrame(_item.Rect, Base::Format("PIC_L{0}", i + 1), 91 + 59 * float(i), 69);
        _cells.push_back(ZelkItemCell::Build(frame, Base::Format("Hucre{0}", i), 0, 0, Kit::Slot, OnlinePrizePanel, i, 0,
                                             Ui->Items, /*slotBg*/ false));
        _cells.back()->viewOnly = true;
    }
}

void ZelkW5OnlinePrizeUi::BuildBadge()
{
    _badge = ZelkW5Ui::R("U5OdulRozet", Scaled, BottomCenter, {}, {88, 88}, BottomCenter);
    // The glow's centre lies half a disc below the badge's top, which is the centre of the disc
    // built next: 64 wide, it starts at 12 in a badge of 88, leaving 12 on either side.
    _glow = Img(ZelkW5Ui::R("Parilti", _badge, {0.5f, 1}, {0, -BadgeD / 2}, {BadgeD + 28, BadgeD + 28}), ZelkW5Ui::Circle());
    ZelkW5OnWorld::KeepBelowWindows(_badge);
    const Ref<Box> disc = ZelkW5Ui::TL("Daire", _badge, 12, 0, BadgeD, BadgeD);
    ZelkUiKit::Panel(disc, {0.07f, 0.05f, 0.03f, 0.92f}, /*frame*/ false)->SetSprite(ZelkW5Ui::Circle());
    // The whole disc opens the panel, and through Swap this is also remembered as the player's
    // preference.
    disc->Add<ZelkClickRelay>()->onLeft = [this] { Swap(false); };
    Img(Stretch("Kenar", disc, -2, -2, -2, -2), ZelkW5Ui::Ring(88), Th().gold);
    // If the layout had no chest, a gold circle fills the disc instead.
    Img(Stretch("Sandik", disc, 8, 8, 8, 8), _bar.Chest ? _bar.Chest->Sprite() : ZelkW5Ui::Circle(),
        _bar.Chest ? Color{} : Th().gold)
        ->SetKeepsAspect(true);
    _dot = Img(ZelkW5Ui::TR("Nokta", disc, 2, 2, 16, 16), ZelkW5Ui::Circle(), {0.9f, 0.2f, 0.15f});
    const Ref<Box> time = ZelkW5Ui::BL("Sure", _badge, 2, 0, 84, 22);
    Img(time, Color{0, 0, 0, 0.65f});
    _badgeTime =
        ZelkW5Pieces::Caption(Stretch("Yazi", time, 2, 0, 2, 0), "", {.size = 15, .color = Th().goldHi, .align = Align::Center});
}

}
