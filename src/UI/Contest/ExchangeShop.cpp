/*
 * Shows one page of offers in a fixed grid of cells and turns pointer events into tooltips, a menu
 * or a call of Clicked. Create builds the cells once, and Show then swaps the page and the icons
 * in them. What a click means is up to the owner, who sets Clicked before the first press and can
 * come back through Ask for a yes or no. Disabling the grid takes the question, the tip and the
 * frames away.
 */
#include "UI/Contest/ExchangeShop.h"

#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Button.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;

namespace {

// Both the hover tip and TipText get their context here, so they show the same price.
ZelkW5ItemTip::Ctx Priced(ExchangeGrid::Currency currency, const ExchangeOffer& offer)
{
    using ZelkW5ItemTip::PriceKind;
    ZelkW5ItemTip::Ctx context = ZelkW5ItemTip::Viewer();
    context.Price = currency == ExchangeGrid::Currency::Honour ? PriceKind::Honour : PriceKind::MasterExchange;
    context.PriceValue = offer.Price;
    return context;
}

}

Ref<ExchangeGrid> ExchangeGrid::Create(const Ref<Box>& window, const Ref<Box>& scaled, Currency currency, float iconInset,
                                       const std::function<Ref<Box>(const std::string&, Vec2)>& makeCell)
{
    const Ref<ExchangeGrid> grid = window->Add<ExchangeGrid>();
    grid->_scaled = scaled;
    grid->_currency = currency;
    for (int32_t k = 0; k < Cells; k++) {
        Cell& cell = grid->_cells[size_t(k)];
        // Cells run row by row: cell 8 is in column 2 of row 1, which puts it 96 to the right and
        // 48 down.
        cell.Rect = makeCell("pic_item_" + std::to_string(k), Vec2{float(k % Columns), float(k / Columns)} * Pitch);
        cell.Icon = Drawn(ZelkW5Ui::Stretch("Simge", cell.Rect, iconInset, iconInset, iconInset, iconInset), nullptr);
        cell.Icon->SetKeepsAspect(true);
        const Ref<Box> catcher = ZelkW5Ui::Stretch("Vurgu", cell.Rect);
        // The image is fully transparent and serves only to catch the pointer over the whole cell.
        ZelkW5Ui::Img(catcher, Color{0, 0, 0, 0})->PointerTarget = true;
        cell.Frame = ZelkW5Ui::Stretch("Kenar", catcher);
        ZelkW5Ui::Edges(cell.Frame, ZelkW5Ui::Th().goldHi);
        cell.Frame->SetActive(false);
        cell.Rect->Add<ZelkSlotClick>()->OnClick = [grid, k](bool left) { grid->Press(k, left); };
        const Ref<ZelkHoverRelay> hover = cell.Rect->Add<ZelkHoverRelay>();
        hover->enter = [grid, k] { grid->Hover(k, true); };
        // While the item menu stands at this cell the exit is ignored, so the frame and the tip
        // stay up beside it.
        hover->exit = [grid, k] {
            if (!ZelkMobileItemMenu::StandsAt(grid->CellRect(k)))
                grid->Hover(k, false);
        };
    }
    return grid;
}

void ExchangeGrid::Show(std::vector<ExchangeOffer> page)
{
    // A short page leaves the remaining cells without an icon, and offers past the last cell are
    // never drawn.
    _page = std::move(page);
    for (int32_t k = 0; k < Cells; k++)
        SetDrawn(_cells[size_t(k)].Icon, At(k) ? Items::ZelkItemDb::Icon(At(k)->Item, /*equipView*/ true) : nullptr);
}

// The cast turns a negative cell into a huge number, so one comparison rejects both ends. The
// pointer leads into _page and is good only until the next Show.
const ExchangeOffer* ExchangeGrid::At(int32_t cell) const { return size_t(cell) < _page.size() ? &_page[size_t(cell)] : nullptr; }

Ref<Box> ExchangeGrid::CellRect(int32_t cell) const { return size_t(cell) < Cells ? _cells[size_t(cell)].Rect : nullptr; }

std::shared_ptr<Sprite> ExchangeGrid::Icon(int32_t cell) const
{
    return size_t(cell) < Cells ? _cells[size_t(cell)].Icon->Sprite() : nullptr;
}

/// A right click may buy without a question, and a finger that rests only wants to read.
void ExchangeGrid::Press(int32_t cell, bool left)
{
    // The menu's entry reports a left click, so a finger never reaches the right click's shortcut.
    if (left || !Engine::Input::FingerPoints())
        Clicked(cell, !left);
    else if (At(cell))
        ZelkMobileItemMenu::Offer(CellRect(cell), ZelkUiText::T("Satın al"), [this, cell] { Clicked(cell, /*right*/ false); });
}

void ExchangeGrid::Hover(int32_t cell, bool on)
{
    // Leaving a cell and entering an empty one both give null here, and so take the same path. A
    // cell of -1 clears the tip without touching a frame.
    const ExchangeOffer* offer = on ? At(cell) : nullptr;
    if (size_t(cell) < Cells)
        SetShown(_cells[size_t(cell)].Frame, offer);
    // Hide is called only if this grid has a tip up, which TipShown remembers.
    if (offer)
        ZelkW5ItemTip::Show(_scaled, CellRect(cell), offer->Item, Priced(_currency, *offer));
    else if (TipShown >= 0)
        ZelkW5ItemTip::Hide();
    TipShown = offer ? offer->Id : -1;
}

std::string ExchangeGrid::TipText(int32_t cell) const
{
    std::vector<std::string> lines;
    if (const ExchangeOffer* offer = At(cell))
        for (const ZelkW5ItemTip::Line& line : ZelkW5ItemTip::Build(offer->Item, Priced(_currency, *offer)))
            lines.push_back(line.ToString());
    return Base::Join(lines, "\n");
}

void ExchangeGrid::Ask(const Markup& question, std::function<void()> yes)
{
    // The tip goes first, and an earlier question is withdrawn, so the grid has at most one open.
    Hover(-1, false);
    _ticket.Withdraw();
    _ticket = ZelkW5Modal::Show(_scaled, ZelkW5Modal::YesOrNo(question, ZelkW5Modal::OrCancel("W5.ASK.BUY"), std::move(yes)));
}

Ref<ZelkW5Modal> ExchangeGrid::Question() const { return _ticket.Box(); }

void ExchangeGrid::Disable()
{
    _ticket.Withdraw();
    // The first pass hides the tip and resets TipShown; the others only switch off their frames.
    for (int32_t k = 0; k < Cells; k++)
        Hover(k, false);
}

void ExchangeLine::Show(const std::optional<Markup>& text, bool affordable) const
{
    Text->SetText(text.value_or(Markup()));
    // Without an offer the button disappears, while one that can't be afforded stays visible but
    // can't be pressed.
    Button->MyNode().SetActive(text.has_value());
    Button->SetInteractable(affordable);
}

}
