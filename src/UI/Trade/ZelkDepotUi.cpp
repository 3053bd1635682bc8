/*
 * Shows one tab of the depot as a grid of cells, and lets the player move items and money, sort a
 * tab and buy rows. The cells are built once; Rebind points them at the panel of the chosen tab,
 * and Redraw reads their contents from the depot module at each Update while the window is open.
 * The module's Opened and Closed events show and hide the window. Requests go straight to the
 * module, and what it returns is passed to ZelkNotice where the player should hear of it.
 */
#include "UI/Trade/ZelkDepotUi.h"

#include "Base/Numbers.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkDepot.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudLook.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Economy::ZelkDepot;
namespace DepotLimits = Protocol::Game::DepotLimits;

namespace {

// Includes the space between cells, which are 2 smaller than this.
constexpr float CellPitch = 45;
constexpr int32_t Tabs = int32_t(DepotLimits::Panels.size());

// The claim exists from the start of the program but Instance only after Build, so both callbacks
// have to test it.
const ZelkItemClaim depotClaim(
    ZelkItemClaim::Depot, [](ZelkItemCell& cell) { return ZelkDepotUi::Instance && ZelkDepotUi::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) { return ZelkDepotUi::Instance && ZelkDepotUi::Instance->Takes(cell); });

// The layout counts its pages from 1: tab 0 is the button "PAGE_1".
std::string TabButton(int32_t tab) { return Base::Format("PAGE_{0}", tab + 1); }

}

ZelkDepotUi::ZelkDepotUi()
    : _depot(&Depot, [this](ZelkDepot& depot) {
          return AllOf(depot.Opened.Subscribe([this](int32_t tabs) { OnOpened(tabs); }),
                       depot.Closed.Subscribe([this] { ShowWin(false); }));
      })
{}

// Null while no depot module runs. It is looked up at each use, so no pointer to a stopped module
// is kept.
ZelkDepot* ZelkDepotUi::Depot() { return Systems::Running<ZelkDepot>(); }

const UiPart legacyDepotPart =
    OnCanvas<ZelkDepotUi>(140, [](ZelkGameUi& ui) { ui.Depot = ZelkDepotUi::Build(ui.canvas, ui.client, ui.Items); });

Ref<ZelkDepotUi> ZelkDepotUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag)
{
    // Without the layout there is no window and Instance stays empty, so callers must be ready for
    // either.
    if (!ZelkLayouts::Exists("DepotDlg"))
        return {};
    Instance = Hold<ZelkDepotUi>("DepoPenceresi", canvas, client);
    Instance->_bag = bag;
    // Has to come before BuildGrid and BuildWin, which take their parts from Layout.
    Instance->UseLayout("DepotDlg", {1, 0.5f}, {-460, 40});
    Instance->BuildGrid();
    Instance->BuildWin();
    return Instance;
}

void ZelkDepotUi::BuildWin()
{
    using ZelkLayouts::OnClick;
    OnClick(Layout, "btnclose", [this] { CloseWindow(); });
    OnClick(Layout, "btnSaveMoney", [this] { AskAmount(true); });
    OnClick(Layout, "btnGetMoney", [this] { AskAmount(false); });
    OnClick(Layout, "BN_TRIM", [this] { SortCurrentTab(); });
    OnClick(Layout, "BTN_AddLine", [this] { AskForRow(); });
    // The password window is built by another UI part, so it is looked up at the click and not
    // now.
    OnClick(Layout, "BN_SmallLock", [this] {
        if (client->ui->DepotPassword)
            client->ui->DepotPassword->ShowForLock();
    });
    // The tab is captured by value, so that each button keeps its own number.
    for (int32_t tab = 0; tab < Tabs; tab++)
        OnClick(Layout, TabButton(tab), [this, tab] { SetTab(tab); });
    _money = {ZelkBagUi::Money(Layout, "gold_num"), ZelkBagUi::Money(Layout, "silver_num"),
              ZelkBagUi::Money(Layout, "copper_num")};

    // Hangs below the window: its upper edge is tied to the window's lower edge, 4 units down.
    _amountBox = ZelkW5Ui::R("Miktar", Win, {0.5f, 0}, {0, -4}, {300, 44}, {0.5f, 1});
    ZelkUiKit::Panel(_amountBox, ZelkUiKit::PanelColor, /*frame*/ true);
    _amount = ZelkW5Input::Create(ZelkW5Ui::TL("Kutu", _amountBox, 8, 8, 180, 28), "", /*numeric*/ true)->field;
    _amount->Submit.Add([this](const std::string&) { SubmitAmount(); });
    ZelkUiKit::PlacedButton(_amountBox, "Tamam", {{1, 0.5f}, {-8, 0}, {96, 28}, 14}, [this] { SubmitAmount(); });
    _amountBox->SetActive(false);
    // Comes after the amount box has been built, so that its texts lie under Win too when the font
    // is set.
    ZelkPanelWindowKit::UseGameFont(&Win->MyNode());
}

/// A row is paid with what the player has bought, and can't be given back.
void ZelkDepotUi::AskForRow()
{
    constexpr uint32_t atItsLargest = 73652, expandFor = 73654;
    // While the answer to an earlier request is awaited, another press does nothing.
    if (Depot() && Depot()->AwaitsLine())
        return;
    if (Depot() && Depot()->Slots >= DepotLimits::MaxSlots)
        return ZelkNotice::Tell(ZelkNotice::Kind::Modal, "depo", atItsLargest, "DP.51");
    // Tests again, because the player may answer the question after the window has closed or the
    // depot has stopped.
    const auto add = [this] {
        if (Open() && Depot())
            Depot()->AddLineConfirmed();
    };
    // A negative price means that there is nothing to ask, and the request goes out at once.
    // Without a depot the price is -1 as well, and add then finds nothing to do. A price of 0 is
    // still asked about.
    if (const int32_t price = Depot() ? ZelkDepot::LineGold(Depot()->Slots) : -1; price >= 0)
        ZelkNotice::Ask("depo", expandFor, "DP.52", {price}, add);
    else
        add();
}

void ZelkDepotUi::BuildGrid()
{
    const Ref<Box> grid = Layout->Get("DEPOT_GRID");
    // The content is as high as all the rows together, so the mask cuts off what reaches beyond
    // the grid.
    grid->Add<Engine::Ui::RectMask>();
    const Ref<Box> content = ZelkW5Ui::TopStrip("Icerik", grid, 0, 0, 0, CellPitch * DepotLimits::Height);
    const Ref<Engine::Ui::ScrollView> scroll = grid->Add<Engine::Ui::ScrollView>();
    scroll->SetContent(content);
    scroll->Step = CellPitch;
    for (int32_t y = 0; y < DepotLimits::Height; y++)
        for (int32_t x = 0; x < DepotLimits::Width; x++) {
            // Cell (2, 3) lands at 2 * 45 + 1 = 91 and -3 * 45 - 1 = -136, with a size of 43. Its
            // panel is a first value, which Rebind replaces when a tab is set.
            const auto cell =
                ZelkItemCell::Build(content, Base::Format("D{0}_{1}", x, y), float(x) * CellPitch + 1, -float(y) * CellPitch - 1,
                                    CellPitch - 2, DepotLimits::Panels[0], x, y, _bag, /*slotBg*/ true);
            // The dark image covers the cell, and Redraw switches it on where the depot can't use
            // the cell.
            _cells.emplace_back(cell, ZelkW5Ui::Img(ZelkW5Ui::Stretch("Kilit", cell->Rect()), Color{0, 0, 0, 0.55f}));
        }
}

void ZelkDepotUi::SetTab(int32_t tab)
{
    // A number out of range keeps the present tab, but the cells are bound again all the same.
    if (tab >= 0 && tab < Tabs)
        TabIndex = tab;
    Rebind();
}

void ZelkDepotUi::Rebind()
{
    for (const auto& [cell, lock] : _cells)
        cell->panel = ZelkDepot::PanelOfTab(TabIndex);
}

void ZelkDepotUi::OnOpened(int32_t tabs)
{
    // Keeps the tab of the last visit if it is still open: with 2 tabs, index 1 stays and index 2
    // falls back to 0. The max lets the first tab pass even when the depot reports none.
    SetTab(TabIndex < std::max(1, tabs) ? TabIndex : 0);
    ShowWin(true);
    if (_bag)
        _bag->OpenBag();
}

// Hides the amount box both ways, so that a question left unanswered doesn't come back with the
// window.
void ZelkDepotUi::ShowWin(bool on)
{
    _amountBox->SetActive(false);
    ZelkLegacyWindow::ShowWin(on);
}

void ZelkDepotUi::CloseWindow()
{
    // Normally the window waits for the depot's Closed event. It hides by itself only if there is
    // no depot or Close returns something other than its empty result.
    if (!Depot() || Depot()->Close())    // closed already
        ShowWin(false);
}

void ZelkDepotUi::TakeOffSkin()
{
    ZelkLegacyWindow::TakeOffSkin();
    // The callback belongs to the skin that is being taken off, and BagHidden would otherwise go
    // on calling it.
    SkinBagHidden = {};
}

void ZelkDepotUi::BagHidden()
{
    // A skin's callback replaces what follows. Without one, hiding the bag calls off a question
    // for a new password, while the other two modes stay open.
    if (SkinBagHidden)
        return SkinBagHidden();
    if (const auto password = client->ui->DepotPassword;
        password && password->Open() && password->Current == ZelkDepotPasswordUi::Mode::Set)
        password->Cancel();
}

std::string ZelkDepotUi::MoneyText() const { return _money[0]->Text() + "/" + _money[1]->Text() + "/" + _money[2]->Text(); }

void ZelkDepotUi::AskAmount(bool deposit)
{
    // Remembered for SubmitAmount, since both money buttons share one box.
    _amountDeposit = deposit;
    _amountBox->SetActive(true);
    _amount->SetText("");
    _amount->Activate();
}

void ZelkDepotUi::SubmitAmount()
{
    // Text that is no number becomes 0, which MoveMoney turns down. The box closes whether or not
    // the money moves.
    MoveMoney(_amountDeposit, Base::ParseInt(_amount->Text()).value_or(0));
    _amountBox->SetActive(false);
}

bool ZelkDepotUi::MoveMoney(bool deposit, int32_t amount)
{
    // Tell returns true for a refusal, hence the negation: the result is true when the depot has
    // taken the request.
    return amount > 0 && Depot()
           && !ZelkNotice::Tell("depo", deposit ? Depot()->DepositMoney(amount) : Depot()->WithdrawMoney(amount));
}

bool ZelkDepotUi::Takes(const ZelkItemCell& cell) const { return Open() && Depot() && cell.Item(); }

bool ZelkDepotUi::HandleUse(const ZelkItemCell& cell)
{
    if (!Takes(cell))
        return false;
    // Fetched before the request, because the cell may have changed by the time DepotItemUsed is
    // raised.
    const ItemPtr item = cell.Item();
    // The cell's panel gives the direction: an item in a depot cell is withdrawn, one from
    // elsewhere goes into the tab on show.
    if (ZelkDepot::IsDepotCellPanel(cell.panel)) {
        ZelkNotice::Tell("depo", Depot()->Withdraw(item));
        DepotItemUsed.Raise(item);
    } else {
        ZelkNotice::Tell("depo", Depot()->Deposit(item, TabIndex));
    }
    // The use counts as handled even if the depot refused, as the player has already been told.
    return true;
}

void ZelkDepotUi::SortCurrentTab()
{
    if (Depot())
        Depot()->Sort(TabIndex);
}

void ZelkDepotUi::Redraw()
{
    const ZelkDepot* depot = Depot();
    if (!depot)
        return;
    ShownItems = 0;
    for (const auto& [cell, lock] : _cells) {
        cell->Refresh();
        ShownItems += bool(cell->Item());
        // Judged by the panel that Rebind has set, so the same cell may be locked in one tab and
        // free in another.
        lock->SetEnabled(!depot->IsUsableCell(cell->panel, cell->x, cell->y));
    }
    // The first tab can be pressed even when OpenTabs is 0, which agrees with OnOpened.
    for (int32_t tab = 0; tab < Tabs; tab++)
        Layout->Button(TabButton(tab))->SetInteractable(tab < std::max(1, depot->OpenTabs));
    // Split must give its parts in the order of _money, which is gold, silver, copper, and no more
    // than these three.
    for (size_t i = 0; const int64_t coins : ZelkBagUi::Split(depot->DepotMoney))
        _money[i++]->SetText(std::to_string(coins));
}

void ZelkDepotUi::Update()
{
    // Runs while the window is hidden too, since it is the Opened event of the followed depot that
    // shows it.
    _depot.Now();
    ZelkLegacyWindow::Update();
    if (Win->MyNode().ActiveSelf())
        Redraw();
}

}
