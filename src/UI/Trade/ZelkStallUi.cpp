/*
 * Shows the goods of another player's stall and buys the one that is clicked. The stall's event
 * for the opened dialog shows the window, Refresh copies the browsed goods into the cells, and a
 * click hands the cell's good back to the stall. Each sale moves goods to other cells, so clicks
 * are ignored for a moment after it. Price and Say are static and also serve the window of the own
 * stall.
 */
#include "UI/Trade/ZelkStallUi.h"

#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Economy::ZelkStall;
namespace StallLimits = Protocol::Game::StallLimits;

// The window follows the stall's browsing: it is shown when the dialog opens, unless the W5 window
// exists, and hidden when it closes. The bag opens only if this window really did.
ZelkStallUi::ZelkStallUi()
    : _stall(&ZelkStallClick::Stall, [this](ZelkStall& stall) {
          std::vector<Base::Subscription> heard;
          heard.push_back(stall.BuyDialogOpened.Subscribe([this](int32_t) {
              ShowWin(!ZelkW5StallUi::Instance);
              if (Open() && _bag)
                  _bag->OpenBag();
          }));
          heard.push_back(stall.BuyDialogClosed.Subscribe([this](int32_t) { ShowWin(false); }));
          heard.push_back(stall.GoodSold.Subscribe([this](uint32_t) {
              _tip->Hide();    // other goods move to where the pointer is, at other prices
              _soldAt = Engine::Time::Unscaled();
              MarkDirty();
          }));
          return heard;
      })
{}

const UiPart legacyStallPart =
    OnCanvas<ZelkStallUi>(210, [](ZelkGameUi& ui) { ui.Stall = ZelkStallUi::Build(ui.canvas, ui.client, ui.Items); });

Ref<ZelkStallUi> ZelkStallUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag)
{
    // Without the layout there is no window at all, and ui.Stall stays empty.
    if (!ZelkLayouts::Exists("StallPlayerBuyDlg"))
        return {};
    const auto ui = Hold<ZelkStallUi>("TezgahAlis", canvas, client);
    ui->_bag = bag;
    ui->UseLayout("StallPlayerBuyDlg", {1, 0.5f}, {-460, 60});
    ui->RefreshEvery(0.5f);
    ui->Title = ZelkLayouts::SetText(ui->Layout, "labelName", "", 13);
    ui->Title->SetColor(Color::Of(255, 216, 74));
    ui->_tip = ZelkW5Tooltip::Create(Box::Of(ui->MyNode()));
    // The cell at index i shows the browsed good at index i, counted row by row; Refresh relies on
    // this order.
    for (size_t i = 0; i < StallLimits::MaxItems; i++) {
        const size_t x = i % StallLimits::PanelWidth, y = i / StallLimits::PanelWidth;
        const auto cell = ui->Cells.emplace_back(
            Box::Create(Base::Format("M{0}_{1}", x, y), ui->Layout->Get("gridItems"))->Add<ZelkStallCell>());
        cell->Place({float(x), float(y)}, Cell, 0.55f);
        cell->MyNode().Add<Engine::Ui::FirstPressOnly>();    // a double click on the merchant buys nothing
        cell->clicked = [ui, cell](bool) {
            constexpr double toSeeThem = 0.5;
            // Either button buys, but not until half a second after the last sale: with a sale at
            // 10.0, a click at 10.4 is ignored and one at 10.6 buys. As _soldAt starts at -1, it
            // holds back no click before the first sale.
            if (cell->good && Engine::Time::Unscaled() - ui->_soldAt > toSeeThem)
                ui->Buy(*cell->good);
        };
        // ShowTip uses _tip without a test of its own, so it is tested here together with the
        // window and the cell.
        cell->hovered = [ui, cell](bool over) {
            if (ui && cell && ui->_tip)
                ui->ShowTip(*cell, over);
        };
    }
    // Both buttons go through CloseWindow, so the stall hears that browsing is over; hiding the
    // window alone would not tell it.
    for (const char* close : {"btnClose", "btnCornerClose"})
        ZelkLayouts::OnClick(ui->Layout, close, [ui] { ui->CloseWindow(); });
    return ui;
}

// Leaves out coins with an amount of 0, except that the last coin stays when nothing else was
// written, so a price of 0 reads "0 bakır" and not as empty text.
std::string ZelkStallUi::Price(int64_t copper, const std::array<const char*, 3>& coins)
{
    std::vector<std::string> parts;
    const auto amounts = ZelkBagUi::Split(copper);
    for (size_t i = 0; i < amounts.size(); i++)
        if (amounts[i] > 0 || (i + 1 == amounts.size() && parts.empty()))
            parts.push_back(ZelkUiText::T(coins[i], amounts[i]));
    return Base::Join(parts, " ");
}

// Without a chat box, or with empty text, the message is dropped.
void ZelkStallUi::Say(const std::string& text)
{
    if (!text.empty() && ZelkChatBox::Current)
        ZelkChatBox::Current->AddSystem(text);
}

// Does not touch the cells. They change when the stall reports the sale and Refresh reads its
// goods again.
void ZelkStallUi::Buy(const Economy::ZelkStallGood& good)
{
    if (_stall.Now())
        ZelkNotice::Tell("tezgah", _stall.Now()->Buy(good));
}

void ZelkStallUi::CloseWindow()
{
    if (_stall.Now())
        _stall.Now()->CloseBrowse().Drop();    // refused when it has ended by itself
    // Hides the window at once, without waiting for the stall's own event, and also when there is
    // no stall any more.
    ShowWin(false);
}

void ZelkStallUi::ShowTip(const ZelkStallCell& cell, bool on)
{
    // Refresh sets a cell's good and shows that good's item in one step, so a cell with an item
    // has a good to read below.
    if (!on || !cell.item)
        return _tip->Hide();
    const auto& good = *cell.good;
    Markup text = ZelkUiKit::Own(Markup("<b><color=#{0}>{1}</color></b>\nBirim: <color=#F6C800>{2}</color>"))
                      .With(Markup::Hex(good.Item->NameColor()), ZelkUiKit::ItemName(good.Item), Price(good.UnitPrice));
    if (good.UnitPoint > 0)    // or it would seem to cost nothing
        text += ZelkUiKit::Own(Markup(" + <color=#F6C800>{0} Puan</color>")).With(good.UnitPoint);
    // For a single piece the total would only repeat the unit price.
    if (good.Item->Count > 1)
        text += ZelkUiKit::Own(Markup("\nToplam ({0}): <color=#F6C800>{1}</color>")).With(good.Item->Count, Price(good.Total()));
    _tip->Show(cell.Rect(), text + ZelkUiKit::Own(Markup("\n<size=85%><color=#aaa>Tık: satın al</color></size>")));
}

// Also closes the window when it finds the stall gone or its dialog shut, so a window shown
// without an open dialog does not stay.
void ZelkStallUi::Refresh()
{
    const ZelkStall* stall = _stall.Now();
    if (!stall || !stall->BuyDialogOpen)
        return ShowWin(false);
    Shown = int32_t(stall->Browsing.size());
    for (size_t i = 0; i < Cells.size(); i++) {
        // Cells past the end lose their good as well as their picture; the click tests the good,
        // so an empty cell buys nothing.
        Cells[i]->good = i < stall->Browsing.size() ? std::optional(stall->Browsing[i]) : std::nullopt;
        Cells[i]->Show(Cells[i]->good ? Cells[i]->good->Item : nullptr);
    }
    // at() would throw for a place that is not listed; the title then keeps its last text.
    if (stall->Places.contains(stall->BrowsingIndex))
        Title->SetText(stall->Places.at(stall->BrowsingIndex).Name);
}

void ZelkStallUi::Update()
{
    // Asked for even while the window is hidden, because the event that opens it is heard through
    // the follower.
    _stall.Now();
    ZelkLegacyWindow::Update();
}

}
