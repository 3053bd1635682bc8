/*
 * Keeps the depot window in step with the depot and turns its tabs and buttons into requests. The
 * open tab and the closing of the window belong to Ui->Depot, so this code asks there and calls
 * CloseWindow instead of hiding itself. Show opens, draws and places the window, after which
 * Update redraws it whenever _refresh is due. Requests to the depot go through Call, which notes
 * their name and count. Purchases are first put to the player, and the answer looks the window up
 * anew because it may come much later.
 */
#include "UI/Trade/ZelkW5DepotUi.h"

#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5GuideUser.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Economy::ZelkDepot;
using Systems::ZelkSystems;
using ZelkUiNotify::Kind;

namespace {

constexpr const char* DepotLog = "depo";
// AskTab is the first of a run of ids to which the tab index is added, so tab 2 asks with 93655.
constexpr uint32_t HasPageItem = 93692, AskTab = 93653, TabTooDear = 93661, AllOpen = 73652, AskRow = 73654, HasPassword = 91903,
                   HasNoPassword = 92536;
constexpr ZelkW5GuideUser FirstOpenGuide{ZelkDepot::FlagFirstOpenDepot};

}

ZelkW5DepotUi::ZelkW5DepotUi()
    : _depot(&ZelkDepotUi::Depot,
             [this](ZelkDepot& depot) { return depot.DepotGuideStarted.Subscribe([this](uint32_t) { OnDepotGuide(); }); })
{}

bool ZelkW5DepotUi::Open() const { return Win && Win->IsShown(); }
int32_t ZelkW5DepotUi::Tab() const { return Ui->Depot->TabIndex; }
bool ZelkW5DepotUi::MenuShown() const { return _menu->MyNode().ActiveSelf(); }
std::string ZelkW5DepotUi::MenuView() const { return _menuSet->Text() + "|" + _menuModify->Text(); }
std::string ZelkW5DepotUi::TitleText() const { return Win->TitleText->Text(); }
std::string ZelkW5DepotUi::TabCaption(int32_t tab) const
{
    // A tab outside the bar gives an empty caption, so callers need no range test of their own.
    return tab >= 0 && tab < _tabs->Count() ? _tabs->Labels()[size_t(tab)] : "";
}
bool ZelkW5DepotUi::TabSelected(int32_t tab) const { return _tabs->Selected == tab; }
Ref<ZelkW5Slot> ZelkW5DepotUi::SlotOf(const ZelkItemCell& cell) const { return _grid->At(cell.x, cell.y); }
std::string ZelkW5DepotUi::TipShown() const { return ZelkW5Tooltip::Of(Scaled)->Shown(); }
Markup ZelkW5DepotUi::Tx(uint32_t id) { return ZelkW5Wording::Text(id, TextStretch); }
bool ZelkW5DepotUi::GuideTipShown() const { return FirstOpenGuide.Shown(); }
std::string ZelkW5DepotUi::MoneyView() const { return _money->Shown() + "|" + _points->Text(); }

Ref<Button> ZelkW5DepotUi::ButtonNamed(std::string_view name) const
{
    // A missing node, or one without a button, gives null.
    const Ref<Node> node = Win->MyNode().FindDeep(name);
    return node ? node->Find<Button>() : nullptr;
}

std::vector<Ref<Box>> ZelkW5DepotUi::HitPanels() const { return ZelkW5Pieces::ShownOf({WindowRect, _menu, Catcher}); }

bool ZelkW5DepotUi::PressEsc()
{
    if (!Open())
        return false;
    Ui->Depot->CloseWindow();
    return true;
}

ZelkDepot* ZelkW5DepotUi::Call(std::string name)
{
    // Name and count are recorded even if there is no depot, in which case the result is null.
    // LockPinOk relies on that to log a call that goes elsewhere.
    LastCall = std::move(name);
    ModuleCalls++;
    return _depot.Now();
}

void ZelkW5DepotUi::Show(bool on)
{
    _menu->SetActive(false);
    if (!on) {
        // The entry survives the closing of the window, as it also takes the pin of the player's
        // lock, which needs no open depot.
        if (Dialog != Dlg::Entry)
            HideAllBoxes();
        ZelkW5Tooltip::Of(Scaled)->Hide();
        FirstOpenGuide.Hide();
        return Win->Follow(false);
    }
    OpenedAt = Systems::ZelkLink::Now();
    Win->TitleText->SetText(ZelkW5Ui::Capitals("W5.WIN.DEPO"));
    // Redraw may change the height, so the bag is set beside the window after it. The tip comes
    // last because it points at the first cell, which must have its place by then.
    Win->Open();
    ZelkWindowKinds::Opened(Ui, ZelkWindowKinds::Kind::Left, &Win->MyNode());
    Redraw();
    ZelkW5BagWin::Beside(Win);
    FirstOpenTip();
}

void ZelkW5DepotUi::Redraw()
{
    const ZelkDepot* depot = _depot.Now();
    // The layout is redone only when the number of rows differs. Without a depot the count for -1
    // slots is used.
    if (const int32_t rows = RowsFor(depot ? depot->Slots : -1); rows != Rows)
        Layout(rows);
    for (const Ref<ZelkItemCell>& cell : Cells) {
        // Hidden cells are moved to the tab's panel as well, so they are right when more rows
        // appear, but they are not refreshed until then.
        cell->panel = ZelkDepot::PanelOfTab(Tab());
        cell->MyNode().SetActive(cell->y < Rows);
        if (cell->y >= Rows)
            continue;
        cell->Refresh();
        const ItemPtr item = cell->Item();
        _grid->At(cell->x, cell->y)
            ->ItemState(!item, item ? ZelkW5Slot::QualityOf(item->NameColor()) : std::nullopt, cell->Locked(),
                        /*selected*/ false);
    }
    // Notify is off because this only mirrors a tab that was already chosen.
    _tabs->Select(Tab(), /*notify*/ false);
    if (!depot)
        return;
    _money->Set(depot->DepotMoney);
    // A negative amount means the depot's money isn't known yet, so the copper text that Set has
    // just written is blanked again.
    if (depot->DepotMoney < 0)    // not told yet
        _money->copper->SetText("");
    _points->SetText(std::to_string(depot->DepotPoint));
}

void ZelkW5DepotUi::OnTab(int32_t tab)
{
    // The cast turns a negative tab into a huge number, so one comparison covers both ends of the
    // range. The current tab needs no work.
    if (size_t(tab) >= WarehousePage.size() || tab == Tab())
        return;
    _tabs->Select(Tab(), /*notify*/ false);    // until the depot has changed
    // Tabs count from 0 and at least one is open. With two open, tabs 0 and 1 are switched to,
    // while tab 2 leads to the offer to buy it.
    if (tab >= std::max(1, _depot.Now() ? _depot.Now()->OpenTabs : 1))
        return TryOpenWarehouse(tab);
    Ui->Depot->SetTab(tab);
    Redraw();
}

void ZelkW5DepotUi::TryOpenWarehouse(int32_t tab)
{
    const ZelkDepot* depot = _depot.Now();
    // TabOpenAllowed counts tabs from 1, so index 2 is asked for as 3.
    if (!depot || !depot->TabOpenAllowed(tab + 1))
        return;
    const auto [pageItem, cost] = WarehousePage.at(size_t(tab));
    // Whoever carries the item for this page is told so, and no points are offered for it.
    if (depot->Items.CountInBag(pageItem) > 0)
        return ZelkNotice::Tell(Kind::Warning, DepotLog, HasPageItem, "DP.46");
    // Negative points are unknown and don't stop the purchase here. Having exactly the cost is
    // enough.
    if (depot->PlayerPoints() >= 0 && depot->PlayerPoints() < cost)
        return ZelkNotice::Tell(Kind::Warning, DepotLog, TabTooDear, "DP.47", {cost});
    // The callback captures nothing: by the time of the answer the window may be closed or gone,
    // so it goes by Instance and Open.
    ZelkNotice::Ask(DepotLog, AskTab + uint32_t(tab), "DP.48", {cost}, [] {
        if (Instance && Instance->Open())
            ZelkNotice::Tell(DepotLog, Instance->Call("OpenNextTab")->OpenNextTab());
    });
}

void ZelkW5DepotUi::OnExpand()
{
    const ZelkDepot* depot = _depot.Now();
    if (!depot)
        return;
    // With two tabs open the next one has index 2, so the count itself serves as the index.
    const int32_t price = ZelkDepot::LineGold(depot->Slots), nextTab = std::max(depot->OpenTabs, 1);
    // Tested before the price, since a depot with all its rows can only grow by another tab. If no
    // tab is left either, the player is told that everything is open.
    if (depot->Slots >= Protocol::Game::DepotLimits::MaxSlots)
        return size_t(nextTab) < WarehousePage.size() ? TryOpenWarehouse(nextTab)
                                                      : ZelkNotice::Tell(Kind::Modal, DepotLog, AllOpen, "DP.51");
    // An unknown price can't be put to the player, so it is only logged and nothing is asked.
    if (price < 0)
        return Ui->client->AddLog(
            Base::Format("[W5-DEPO] satır bedeli bilinmiyor (hücre {0}) — GENİŞLET bekliyor", depot->Slots));
    // A row already asked for must arrive first; otherwise a second click would offer the same row
    // again.
    if (depot->AwaitsLine())
        return;
    ZelkNotice::Ask(DepotLog, AskRow, "DP.52", {price}, [] {
        if (Instance && Instance->Open())
            Instance->Call("AddLineConfirmed")->AddLineConfirmed();
    });
}

void ZelkW5DepotUi::OnLock()
{
    constexpr uint32_t setText = 35306, changeText = 35088;
    constexpr float smallest = 9;
    // Without a running ZelkVip the lock counts as not allowed, and the menu stays closed.
    if (const auto* vip = Systems::Running<Vip::ZelkVip>(); !vip || !vip->CanLockDepot())
        return ZelkNoticeOut::Show(Kind::Modal, DepotLog, ZelkDepot::LockNeedsPremiumText, "LOCK_PREMIUM:DP.9");
    // The captions are set before each toggle, as BuildMenu leaves them empty. They may shrink to
    // size 9 to fit.
    for (const auto& [label, text] : {std::pair(_menuSet, setText), std::pair(_menuModify, changeText)}) {
        label->SetText(Tx(text));
        label->SetAutoSize(smallest, ZelkW5Ui::Th().sizeSecondary);
    }
    _menu->SetActive(!MenuShown());
}

void ZelkW5DepotUi::OnMenu(bool set)
{
    _menu->SetActive(false);
    const ZelkDepot* depot = _depot.Now();
    // Both wrong choices meet in one test: setting a password where there is one, and changing one
    // where there is none. Only the other two cases open a dialog.
    if (depot && set == depot->HasPassword)
        ZelkNotice::Tell(Kind::Modal, DepotLog, set ? HasPassword : HasNoPassword, set ? "DP.64" : "DP.65");
    else if (depot)
        ShowBox(set ? Dlg::Set : Dlg::Change);
}

void ZelkW5DepotUi::OnSort()
{
    if (_depot.Now())
        Call("Sort")->Sort(Tab());
}

void ZelkW5DepotUi::FirstOpenTip()
{
    if (!_depot.Now())
        return;
    const auto flags = ZelkSystems::Instance->Ztl()->SpecialFlags;
    // The depot decides whether the tip is due, from the flags and the panel of the current tab.
    if (_depot.Now()->TakeFirstOpenTip(flags, ZelkDepot::PanelOfTab(Tab())))
        FirstOpenGuide.Show(Cells[0]->Rect(), ZelkDepot::FirstOpenTipTextId,
                            {.hint = ZelkW5GuideBalloon::Hint::RightClick,
                             .pulse = true,
                             .fx = ZelkW5GuideBalloon::TipFx::Fitted(ZelkW5GuideUser::SquareFx, Cells[0]->Rect(), 0, 11, 8)});
}

void ZelkW5DepotUi::OnDepotGuide()
{
    if (!Open())
        return;
    GuideReshows++;
    _depot.Now()->Link.Raw(Protocol::Game::FmiCmd::FMI_CTOS_ER_PANELSTATE, Items::ZelkPanels::Depot, 1, Protocol::Game::NoPara,
                           {}, "4215 {5, 1} depo rehberi yeniden gösterim");
    FirstOpenTip();
}

void ZelkW5DepotUi::OnDepotItemUsed()
{
    // Only an item used while the tip is up ends the guide. This is asked first, because closing
    // the window below hides the tip.
    if (!GuideTipShown())
        return;
    _depot.Now()->EndDepotGuide();
    Ui->Depot->CloseWindow();
    // A bag guide still at step 1 is started again for its item once the depot window has been
    // told to close.
    if (const auto& inventory = Items::ZelkInventory::Instance; inventory && inventory->BagExtendGuideStep == 1)
        inventory->StartBagExtendGuide(inventory->BagExtendGuideItem);
}

void ZelkW5DepotUi::Update()
{
    // The result isn't used; the call stands before the Open test so that the follower is also
    // asked while the window is closed.
    _depot.Now();
    if (!Open())
        return Engine::Rest();
    // Repeated each frame so that the bag stays beside the window.
    ZelkW5BagWin::Beside(Win);
    // A dead player's window is closed, and the redraw is skipped in that frame. Combat may be
    // missing, which counts as alive.
    if (Ui->client->combat && Ui->client->combat->Dead())
        Ui->Depot->CloseWindow();
    else if (_refresh.Due())
        Redraw();
}

}
