/*
 * Turns clicks, drags and hovers on the stall's cells into buying, laying out, moving and taking
 * back wares. Bag items come in through HandleUse or from the cursor through CellDrop; both end in
 * Enter, which asks for the price once the seller list has taken the item. A drag sets _drag and
 * clears _dropped, and CellEndDrag takes the ware out of the stall unless _dropped was set
 * meanwhile, so the drop has to be told before the end of the drag.
 */
#include "UI/Trade/ZelkW5StallUi.h"

#include "Base/Find.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Items/ZelkBagSplit.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"

namespace Zelk::UI {

using Economy::ZelkStallGood;

// The claim lives as long as the program, so both callbacks first ask whether there is a window.
static const ZelkItemClaim stallClaim(
    ZelkItemClaim::W5Stall,
    [](ZelkItemCell& cell) { return ZelkW5StallUi::Instance && ZelkW5StallUi::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) { return ZelkW5StallUi::Instance && ZelkW5StallUi::Instance->Takes(cell); });

void ZelkW5StallUi::Cell::Set(const ItemPtr& shown)
{
    if (!shown || !item || shown->Erid != item->Erid)
        Instance->HideTip(this);    // it tells of what has gone
    Show(shown);
    ShowQuality(item ? item->NameColor() : Color{});
}

void ZelkW5StallUi::Cell::DragBegan(PointerEvent& e) { Instance->CellBeginDrag(*this, e.Position); }
void ZelkW5StallUi::Cell::Dragged(PointerEvent& e) { Instance->MoveGhost(e.Position); }
void ZelkW5StallUi::Cell::Dropped(PointerEvent&)
{
    Instance->CellDrop(*this);
    Instance->_fromCursor.reset();    // it was only dragged: without a price it stays in the bag
}
void ZelkW5StallUi::Cell::DragEnded(PointerEvent& e)
{
    // Else the ware would leave the stall. A press that rolls a little within the cell is a click, and drops nothing.
    Instance->_dropped |= Engine::Ui::IsCancelled(e) || Rect()->ContainsScreen(e.Position, Rect()->CanvasCamera());
    Instance->CellEndDrag();
}

bool ZelkW5StallUi::Takes(const ZelkItemCell& cell) const
{
    // The buyer's window claims the use of whatever cell; the seller's one, while goods are being
    // prepared and nothing is locked, claims only bag sources.
    return BuyShown() || (SellShown() && (!Preparing() || Seller.Locked || Items::ZelkPanels::IsBagSource(cell.panel)));
}

bool ZelkW5StallUi::HandleUse(const ZelkItemCell& cell)
{
    // With no cell free FirstFree gives -1, which Place refuses, so no price is asked.
    if (Takes(cell) && CanAdd())
        Enter(cell.Item(), Seller.FirstFree());
    // A claimed use counts as handled even when nothing could be entered.
    return Takes(cell);
}

void ZelkW5StallUi::Enter(const ItemPtr& item, int32_t cell)
{
    if (Seller.Place(item, cell))
        AskPrice(cell);
}

const ZelkStallGood* ZelkW5StallUi::GoodOf(const Cell& cell) const
{
    // Null for all but a filled cell of the buyer's grid, so callers also use it to ask whether
    // there is something to buy.
    return cell.grid == GridKind::Buy && cell.item ? Base::FindBy(_goods, &ZelkStallGood::Item, cell.item) : nullptr;
}

/// What a finger learns that rests on a cell, and what it may do then.
void ZelkW5StallUi::Read(Cell& cell)
{
    // The two exclude each other, as one needs a Buy cell and the other a Sell cell.
    const bool mayBuy = GoodOf(cell), mayTakeBack = cell.grid == GridKind::Sell && CanArrange();
    if (cell.item)
        ZelkMobileItemMenu::Offer(
            cell.Rect(), mayBuy || mayTakeBack ? ZelkUiText::T(mayBuy ? "Satın al" : "W5.ITEMMENU.TAKE_BACK") : "",
            [this, at = Ref<Cell>(&cell), mayBuy] { mayBuy ? CellClick(*at, /*right*/ false) : TakeBack(at->index); });
}

void ZelkW5StallUi::CellClick(Cell& cell, bool right)
{
    // With an item on the cursor a left click puts it down, and a right click does nothing.
    if (ZelkCursorItem::Carrying())
        return right ? void() : CellDrop(cell);
    if (right && Engine::Input::FingerPoints())
        return Read(cell);
    // An open price box blocks a second offer, so the good it shows is not exchanged under it.
    if (const ZelkStallGood* good = GoodOf(cell); good && !PriceShown() && _stall.Now() && _stall.Now()->CanBuy(*good)) {
        OfferGood(*good);
    } else if (cell.grid == GridKind::Sell && right && CanArrange()) {
        TakeBack(cell.index);
    } else if (cell.grid == GridKind::Bak && BakTakeEnabled && !right && cell.item) {
        ZelkBagSplit::Cancel();
        // Tell's result is read as failure, so only a pick-up without one is counted.
        BakTakes += !ZelkNotice::Tell("tezgah", ZelkCursorItem::TakeUp(cell.item));
        RedrawBak();
    }
}

void ZelkW5StallUi::CellDrop(Cell& cell)
{
    constexpr uint32_t nothingGoesIn = 6504;
    const ItemPtr held = ZelkCursorItem::Held();
    if (held && cell.grid == GridKind::Bak)
        return ZelkNotice::Tell(ZelkUiNotify::Kind::Warning, "tezgah", nothingGoesIn, "TZ.92");
    if (cell.grid != GridKind::Sell)
        return;
    // Set before the checks: a drop on a taken cell must leave the dragged ware in its place, not
    // take it out of the stall.
    _dropped = true;
    if (!CanArrange() || Seller.At(cell.index))
        return;
    if (_drag) {
        // Noted before Move clears Priced. If the price is then cancelled and the ware cannot go
        // to the bag, it returns to this cell; -1 means it had no price to return with.
        const auto* const good = Seller.At(_drag->index);
        _movedFrom = good && good->Priced ? _drag->index : -1;
        Seller.Move(Seller.At(_drag->index), cell.index);
        AskPrice(cell.index);
    } else if (held && ZelkCursorItem::IsBagPanel(ZelkCursorItem::OldPos.Panel)
               && !ZelkNotice::Tell("tezgah", ZelkCursorItem::PutBackOrFree())) {
        Enter(held, cell.index);
        // An open price box shows that Enter took the item. It is remembered so that a cancelled
        // price can put it back on the cursor.
        _fromCursor = PriceShown() ? held : nullptr;
    }
}

void ZelkW5StallUi::TakeBack(int32_t cell)
{
    const auto* entry = Seller.At(cell);
    if (!entry)
        return;
    if (entry->Item->Panel == Protocol::Game::StallLimits::Panel) {    // from an earlier opening: the server has it there
        const auto& inventory = Items::ZelkInventory::Instance;
        const auto free = inventory ? inventory->FreeBagCell() : std::nullopt;
        // Without an inventory there is no free cell either, but that is no full bag, so it ends
        // below without this notice.
        if (inventory && !free)
            ZelkNotice::Tell(ZelkUiNotify::Kind::Warning, "tezgah", Items::ZelkWorkPanel::BagFullText, "TZ.56");
        // Whatever stops the move, the ware stays in the list.
        if (!free || !_stall.Now() || _stall.Now()->Items.Move(entry->Item, free->Panel, free->X, free->Y))
            return ZelkCursorItem::ErrorSound();
    }
    // entry is dead after this, so the rest goes by the cell number.
    Seller.Remove(entry);
    HideTip(SellCells[size_t(cell)].Get());
    RedrawSell();
}

void ZelkW5StallUi::CellBeginDrag(Cell& cell, Vec2 screen)
{
    // Where no drag begins _drag stays empty, and MoveGhost and CellEndDrag then move no ware.
    if (cell.grid != GridKind::Sell || !CanArrange() || !Seller.At(cell.index))
        return;
    HideTip();
    _drag = &cell;
    _dropped = false;
    _ghost->SetSprite(cell.icon->Sprite());
    _ghost->MyNode().SetActive(true);
    _ghost->MyNode().SetLastSibling();
    cell.icon->SetColor({1, 1, 1, 0.35f});
    // Comes after _drag is set, since MoveGhost ignores a ghost without a drag.
    MoveGhost(screen);
}

void ZelkW5StallUi::MoveGhost(Vec2 screen)
{
    if (const auto at = Scaled->FromScreen(screen, Scaled->CanvasCamera()); at && _drag)
        _ghost->Box().SetPosition(*at);
}

void ZelkW5StallUi::CellEndDrag()
{
    _ghost->MyNode().SetActive(false);
    // Emptied before TakeBack, so that a second end of the same drag finds nothing to take out.
    const Ref<Cell> cell = std::exchange(_drag, {});
    if (!cell)
        return;
    cell->icon->SetColor({});
    if (!_dropped)
        TakeBack(cell->index);
}

void ZelkW5StallUi::ShowTip(Cell& cell)
{
    if (!cell.item || _drag)
        return;
    _tipFor = &cell;
    auto context = ZelkW5ItemTip::Owned(cell.item, ZelkW5ItemTip::Viewer());
    context.Price = cell.grid == GridKind::Bak ? ZelkW5ItemTip::PriceKind::None : ZelkW5ItemTip::PriceKind::Stall;
    context.StallOwn = cell.grid == GridKind::Sell;
    // A buyer sees the price of the good itself, the seller the one last remembered for the item.
    if (const ZelkStallGood* good = GoodOf(cell))
        std::tie(context.PriceValue, context.PricePoints) = std::pair(good->UnitPrice, good->UnitPoint);
    else if (context.StallOwn)
        std::tie(context.PriceValue, context.PricePoints) = Seller.PriceOf(cell.item->Erid);
    ZelkW5ItemTip::Show(Scaled, cell.Rect(), cell.item->ExcelId, context);
}

void ZelkW5StallUi::HideTip(const Cell* cell)
{
    // With a cell given, only that cell's tip closes. If the pointer is already over the next cell
    // and its tip is up, the late leaving of the old one does not hide it.
    if ((!cell || cell == _tipFor.Get()) && std::exchange(_tipFor, {}))
        ZelkW5ItemTip::Hide();
}

}
