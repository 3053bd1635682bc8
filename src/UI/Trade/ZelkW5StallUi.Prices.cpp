#include "UI/Trade/ZelkW5StallUi.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Items/ZelkBagSplit.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkNotice.h"
#include "UI/Kit/ZelkNoticeOut.h"
#include "UI/Kit/ZelkUiNotify.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5MoneyInput.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Economy::ZelkStallGood;
using ZelkUiNotify::Kind;

namespace {

constexpr uint32_t NoPrice = 6950, NothingGoesIn = 6504, TotalInPoints = 91852, TotalInMoney = 91853;
constexpr int32_t OneGold = 10000;

const ZelkItemClaim claim(
    ZelkItemClaim::W5Stall,
    [](ZelkItemCell& cell) { return ZelkW5StallUi::Instance && ZelkW5StallUi::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) { return ZelkW5StallUi::Instance && ZelkW5StallUi::Instance->Takes(cell); });

}

bool ZelkW5StallUi::PriceShown() const { return _modal && _modal->MyNode().ActiveSelf(); }
int32_t ZelkW5StallUi::UnitMoney() const { return _chooseFor ? _chooseFor->UnitPrice : int32_t(_money->Value()); }
int32_t ZelkW5StallUi::UnitPoint() const { return _chooseFor ? _chooseFor->UnitPoint : int32_t(_points->Number()); }

bool ZelkW5StallUi::Takes(const ZelkItemCell& cell) const
{
    return BuyShown() || (SellShown() && (!Preparing() || Seller.Locked || Items::ZelkPanels::IsBagSource(cell.panel)));
}

bool ZelkW5StallUi::HandleUse(const ZelkItemCell& cell)
{
    if (Takes(cell) && CanArrange())
        Enter(cell.Item(), Seller.FirstFree());
    return Takes(cell);
}

void ZelkW5StallUi::Enter(const ItemPtr& item, int32_t cell)
{
    if (!Seller.Place(item, cell))
        return;
    _priceFor = cell;
    ShowPrice(OneGold, 0);
}

const ZelkStallGood* ZelkW5StallUi::GoodOf(const Cell& cell) const
{
    const auto good = std::ranges::find(_goods, cell.item, &ZelkStallGood::Item);
    return cell.grid == GridKind::Buy && good != _goods.end() ? &*good : nullptr;
}

void ZelkW5StallUi::OnClick(Cell& cell, bool right)
{
    if (ZelkCursorItem::Carrying())
        return right ? void() : OnDrop(cell);
    if (const ZelkStallGood* good = GoodOf(cell); good && !PriceShown() && _stall.Now()->CanBuy(*good)) {
        _chooseFor = *good;
        ShowPrice(good->UnitPrice, good->UnitPoint);
    } else if (cell.grid == GridKind::Sell && right && CanArrange()) {
        TakeBack(cell.index);
    } else if (std::string why; cell.grid == GridKind::Bak && BakTakeEnabled && !right && cell.item) {
        ZelkBagSplit::Cancel();
        BakTakes += ZelkCursorItem::TakeUp(cell.item, why);
        Redraw();
    }
}

void ZelkW5StallUi::OnDrop(Cell& cell)
{
    const ItemPtr held = ZelkCursorItem::Held();
    const Ref<Cell> from = cell.grid == GridKind::Sell ? std::exchange(_drag, {}) : nullptr;
    if (held && cell.grid == GridKind::Bak)
        return ZelkNotice::Tell(Kind::Warning, "tezgah", NothingGoesIn, "TZ.92");
    if (cell.grid != GridKind::Sell || !CanArrange() || Seller.At(cell.index))
        return;
    if (from) {
        Seller.Move(Seller.At(from->index), _priceFor = cell.index);
        ShowPrice(OneGold, 0);
    } else if (std::string why;
               held && ZelkCursorItem::IsBagPanel(ZelkCursorItem::OldPos.Panel) && ZelkCursorItem::PutBackOrFree(why)) {
        Enter(held, cell.index);
        _fromCursor = PriceShown() ? held : nullptr;
    }
}

void ZelkW5StallUi::TakeBack(int32_t cell)
{
    const auto* entry = Seller.At(cell);
    if (entry && entry->Item->Panel == Protocol::Game::StallLimits::Panel) {
        const auto free = Items::ZelkInventory::Instance->FreeBagCell();
        if (std::string why; !free || !_stall.Now()->Items.Move(entry->Item, free->Panel, free->X, free->Y, why))
            return ZelkCursorItem::ErrorSound();
    }
    Seller.Remove(entry);
    ZelkW5ItemTip::Hide();
    Redraw();
}

void ZelkW5StallUi::Cell::DragBegan(PointerEvent&)
{
    if (grid != GridKind::Sell || !item || !Instance->CanArrange())
        return;
    Instance->_drag = this;
    Instance->_ghost->SetSprite(icon->Sprite());
    Instance->_ghost->MyNode().SetActive(true);
    Instance->_ghost->MyNode().SetLastSibling();
    icon->SetColor({1, 1, 1, 0.35f});
}

void ZelkW5StallUi::Cell::Dragged(PointerEvent& e)
{
    if (const auto at = Instance->Scaled->FromScreen(e.Position, Instance->Scaled->CanvasCamera()))
        Box::Of(Instance->_ghost->MyNode())->SetPosition(*at);
}

void ZelkW5StallUi::Cell::Dropped(PointerEvent&) { Instance->OnDrop(*this); }

void ZelkW5StallUi::Cell::DragEnded(PointerEvent&)
{
    Instance->_ghost->MyNode().SetActive(false);
    icon->SetColor({});
    if (std::exchange(Instance->_drag, {}))    // no cell has taken it
        Instance->TakeBack(index);
}

void ZelkW5StallUi::ShowTip(const Cell& cell, bool on)
{
    if (!on || !cell.item || _drag)
        return ZelkW5ItemTip::Hide();
    const ZelkStallGood* good = GoodOf(cell);
    auto context = ZelkW5ItemTip::Owned(cell.item, ZelkW5ItemTip::Viewer());
    context.Price = cell.grid == GridKind::Bak ? ZelkW5ItemTip::PriceKind::None : ZelkW5ItemTip::PriceKind::Stall;
    std::tie(context.PriceValue, context.PricePoints) =
        good ? std::pair(good->UnitPrice, good->UnitPoint) : Seller.PriceOf(cell.item->Erid);
    context.StallOwn = cell.grid == GridKind::Sell;
    ZelkW5ItemTip::Show(Scaled, cell.Rect(), cell.item->ExcelId, context);
}

void ZelkW5StallUi::ShowPrice(int32_t money, int32_t points)
{
    ZelkW5ItemTip::Hide();
    _money->Set(money);
    _points->SetText(std::to_string(points));
    ShowMode(points > 0);
    _modal->SetActive(true);
    _modal->MyNode().SetLastSibling();
    Redraw();
}

void ZelkW5StallUi::ClickMode(bool points)
{
    if (_chooseFor || points == _pointMode)
        return;
    _money->Set(0);
    _points->SetText("0");
    ShowMode(points);
}

void ZelkW5StallUi::ShowMode(bool points)
{
    _pointMode = points;
    for (const bool row : {false, true})
        _checks[row]->SetColor(row == points ? ZelkW5Ui::Th().goldHi : ZelkW5Ui::Th().line);
    for (const Ref<ZelkW5Input>& coins : {_money->gold, _money->silver, _money->copper})
        coins->field->SetInteractable(!_chooseFor && !points);
    _points->field->SetInteractable(!_chooseFor && points);
    ShowTotal();
}

void ZelkW5StallUi::ShowTotal()
{
    const ItemPtr item = _chooseFor ? _chooseFor->Item : Seller.At(_priceFor) ? Seller.At(_priceFor)->Item : nullptr;
    const int64_t total = int64_t(item ? std::max(1, item->Count) : 1) * (_pointMode ? UnitPoint() : UnitMoney());
    const std::string amount = _pointMode ? std::to_string(total) : total > 0 ? ZelkNoticeOut::MoneyJyt(total) : "";
    _total->SetText(Game::ZelkTexts::Format(ZelkNotice::Text(_pointMode ? TotalInPoints : TotalInMoney, {amount})));
}

void ZelkW5StallUi::ClickPriceOk()
{
    if (!PriceShown())
        return;
    if (std::string why; _chooseFor)
        LastBuy = _stall.Now() && _stall.Now()->Buy(*_chooseFor, why);
    else if ((_pointMode ? UnitPoint() : UnitMoney()) < 1)
        return ZelkNotice::Tell(Kind::Modal, "tezgah", NoPrice, "TZ.59");
    else
        Seller.SetPrice(Seller.At(_priceFor), _pointMode ? 0 : UnitMoney(), _pointMode ? UnitPoint() : 0);
    HidePrice();
}

void ZelkW5StallUi::ClickPriceCancel()
{
    TakeBack(_priceFor);
    if (std::string why; _fromCursor)
        ZelkCursorItem::TakeUp(_fromCursor, why);
    HidePrice();
}

void ZelkW5StallUi::HidePrice()
{
    _modal->SetActive(false);
    _priceFor = -1;
    _chooseFor.reset();
    _fromCursor.reset();
}

}
