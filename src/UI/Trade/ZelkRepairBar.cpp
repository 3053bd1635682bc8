/*
 * Puts four buttons below the shop window and handles clicks on items while a mode is on. Two
 * click claims lead here: a left click sells or repairs the item, a right click ends the mode. The
 * modes are static, so the claims can read them without a bar. Update compares them with the open
 * shop and ends those the shop does not support.
 */
#include "UI/Trade/ZelkRepairBar.h"

#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Items::ZelkInventory;
using Repair::ZelkRepair;
using Repair::ZelkRepairKind;
using ZelkUiNotify::Kind;

namespace {

constexpr const char* RepairBarLog = "onarim";

// Returns whether the click was used up. A sale needs the mode, an item that can be sold and the
// shop window; if one is missing, RepairCell decides, and it refuses unless OneMode is on.
bool OnLeftClick(ZelkItemCell& cell)
{
    const ItemPtr item = cell.Item();
    if (!ZelkRepairBar::SellMode || !ZelkInventory::SellablePanel(item) || !ZelkShopUi::Instance)
        return ZelkRepairBar::Instance && ZelkRepairBar::Instance->RepairCell(item, cell.panel);
    ZelkShopUi::Instance->Sell(item);
    return true;
}

const ZelkItemClaim leftClicks(ZelkItemClaim::RepairBar, OnLeftClick);
// The right click is used up only if it ended a mode, and otherwise stays free for its usual
// action.
const ZelkItemClaim rightClicks(ZelkItemClaim::CancelRepairMode, [](ZelkItemCell&) {
    return ZelkRepairBar::Instance && ZelkRepairBar::Instance->CancelCurState();
});

}

ZelkRepairBar::ZelkRepairBar()
    : _repair(&Repair, [this](ZelkRepair& repair) {
          return repair.RepairDone.Subscribe([this](const auto& result) {
              LastResult = result.Text + (result.Cost() > 0 ? Base::Format(" ({0} bakır)", result.Cost()) : "");
          });
      })
{}

ZelkRepair* ZelkRepairBar::Repair() { return Systems::Running<ZelkRepair>(); }

const UiPart repairBarPart = OnCanvas<ZelkRepairBar>(530, [](ZelkGameUi& ui) { ZelkRepairBar::Attach(ui.Shop, ui.client); });

Ref<ZelkRepairBar> ZelkRepairBar::Attach(const Ref<ZelkShopUi>& shop, const Ref<ZelkGameClient>& client)
{
    // Without a shop window there is no bar, and Instance stays as it was.
    if (!shop || !shop->Win)
        return {};
    const Ref<ZelkRepairBar> bar = Instance = shop->MyNode().Add<ZelkRepairBar>();
    bar->_client = client;
    bar->_shop = shop;
    // Anchored to the window's lower edge with its own top edge: as wide as the window, 30 high
    // and 4 below it.
    bar->Bar = ZelkUiKit::Rect("Onarim", &shop->Win->Rect(), {0, 0}, {1, 0}, {0.5f, 1}, {0, -4}, {0, 30});
    ZelkUiKit::Panel(bar->Bar, ZelkUiKit::PanelColor, /*frame*/ true);
    // The two numbers are shares of the bar's width. On a bar 400 wide, 0.3 to 0.52 spans 88, of
    // which the button takes 80.
    const auto add = [&](Place place, const char* name, std::string_view caption, float from, float to,
                         std::function<void()> action) {
        bar->Buttons[place] = ZelkUiKit::Button(name, bar->Bar, caption, 12, ZelkUiKit::OptionColor, &bar->Labels[place]);
        bar->Labels[place]->SetAlign(Align::Center);
        bar->Labels[place]->SetAutoSize(9, 12);
        bar->Labels[place]->Box().Stretch(4, 0, 4, 0);
        bar->Buttons[place]->Clicked.Add(std::move(action));
        Box::Of(bar->Buttons[place]->MyNode())->SetPlace({{from, 0}, {to, 1}, {0.5f, 0.5f}, {}, {-8, -6}});
    };
    using ZelkUiText::T;
    add(All, "TumunuOnar", T("W5.WIN.SHOP_REPAIR_ALL"), 0, 0.3f, [bar] { bar->Do(ZelkRepairKind::All); });
    add(Body, "KusanilanlariOnar", T("W5.WIN.SHOP_REPAIR_BODY"), 0.3f, 0.52f, [bar] { bar->Do(ZelkRepairKind::Body); });
    add(One, "TekOnar", T("W5.WIN.SHOP_REPAIR_ONE"), 0.52f, 0.72f, [bar] { bar->ToggleOne(); });
    add(Sell, "EsyalariSat", ZelkW5Ui::Capitals("W5.WIN.SHOP_SELLMODE"), 0.72f, 1, [bar] { bar->ToggleSell(); });
    // Kept because ShowLegacy recolours the button and needs the first colour to undo that.
    bar->_plain = bar->Buttons[Sell]->Target()->Color();
    bar->Bar->SetActive(false);
    return bar;
}

bool ZelkRepairBar::Visible() const { return Bar && Bar->MyNode().ActiveSelf(); }
// Update switches the three repair buttons together, so one of them speaks for all.
bool ZelkRepairBar::RepairShown() const { return Visible() && Buttons[All]->MyNode().ActiveSelf(); }

void ZelkRepairBar::Tell(const Base::Refusal& refusal)
{
    if (ZelkNotice::Tell("onarım", refusal))
        LastResult = refusal.Why();
}

void ZelkRepairBar::Do(ZelkRepairKind kind)
{
    constexpr uint32_t nothingText = 26809, askText = 18554, priceText = 18764;
    if (!Repair())
        return;
    const int64_t cost = Repair()->Estimate(kind);
    // An estimate below 1 means there is nothing to repair, and the player is told so without
    // being asked.
    if (cost < 1) {
        LastResult = "onarılacak yok";
        return ZelkNotice::Tell(Kind::Warning, RepairBarLog, nothingText, "D.71");
    }
    // Runs only after the player agrees, when the module may be gone, so it is looked up again.
    const auto repair = [this, kind] {
        if (Repair())
            Tell(kind == ZelkRepairKind::Body ? Repair()->RepairBody() : Repair()->RepairAll());
    };
    ZelkMsgBallUi::Ask(ZelkNoticeOut::T(askText) + "\n" + ZelkNoticeOut::T(priceText) + ZelkNoticeOut::MoneyJyt(cost), repair,
                       RepairBarLog, "18554:D.70");
}

// Does nothing while an item is on the cursor. Turning a mode on ends the other: with SellMode on,
// ToggleOne leaves OneMode on and SellMode off. Turning one off does not touch the other.
void ZelkRepairBar::Toggle(bool& mode, bool& other)
{
    if (ZelkCursorItem::Carrying())
        return;
    mode = !mode;
    other = other && !mode;
}

bool ZelkRepairBar::CancelCurState()
{
    // While an item is carried the modes stay, and the right click is left for others.
    if (ZelkCursorItem::Carrying() || !(OneMode || SellMode))
        return false;
    OneMode = SellMode = false;
    return true;
}

// False leaves the click to others. Once the mode, the item and the panel fit, the answer is true
// even if nothing is repaired, so the click does not also use the item.
bool ZelkRepairBar::RepairCell(const ItemPtr& item, int32_t panel)
{
    constexpr int32_t cursed = 1;
    if (!OneMode || !item || (panel != Items::ZelkPanels::Equipment && !Items::ZelkPanels::IsCarried(panel)))
        return false;
    if (item->Raw && item->Raw->ItemFlagEx & cursed)
        ZelkNotice::Tell(Kind::Floating, RepairBarLog, CursedText, "D.72");
    else if (!item->NeedsRepair())
        ZelkNotice::Tell(Kind::Warning, RepairBarLog, CannotRepairText, "D.73");
    else if (Repair())
        Tell(Repair()->RepairOne(item));
    return true;
}

void ZelkRepairBar::Update()
{
    // Null when the window is closed, which ends both modes below.
    const auto shop = _shop->Open() && ZelkInventory::Instance ? ZelkInventory::Instance->Shop : nullptr;
    const bool smith = _repair.Now() && shop && shop->IsSmith();
    // Single repair needs a smith, while selling works in any open shop.
    OneMode = OneMode && smith;
    SellMode = SellMode && shop;
    Bar->SetActive(bool(shop));
    for (const Place place : {All, Body, One})
        Buttons[place]->MyNode().SetActive(smith);
    // With a skin in place, the layout and colours of the buttons are not touched here.
    if (shop && !_shop->SkinRect)
        ShowLegacy(smith);
    Engine::Rest();
}

void ZelkRepairBar::ShowLegacy(bool smith)
{
    // Without a smith the sell button moves to the left end, where the repair buttons were, and
    // keeps its share of 0.28.
    Box::Of(Buttons[Sell]->MyNode())->SetAnchors({smith ? 0.72f : 0, 0}, {smith ? 1 : 0.28f, 1});
    for (const auto& [place, on] : {std::pair{One, OneMode}, {Sell, SellMode}}) {
        Buttons[place]->Target()->SetColor(on ? Color{1, 0.78f, 0.3f} : _plain);
        Labels[place]->SetColor(on ? Color{0.13f, 0.09f, 0.04f} : ZelkUiKit::OptionColor);
        Labels[place]->SetUnderline(on);
    }
}

void ZelkRepairBar::Destroyed()
{
    // The static modes would outlive the bar. They are left alone only if another bar has already
    // become Instance.
    if (!Instance || Instance.Get() == this)
        OneMode = SellMode = false;
}

}
