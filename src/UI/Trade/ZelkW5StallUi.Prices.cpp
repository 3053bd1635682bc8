/*
 * Runs the price box in its two uses: AskPrice lets the seller type a price for a ware, and
 * OfferGood shows a buyer the price of a good, which cannot be changed. _priceFor holds the cell
 * in the first case and _chooseFor the good in the second; each of the two sets its own and clears
 * the other. Both pass through ShowPrice and ShowMode, and HidePrice forgets everything that
 * belonged to that showing.
 */
#include "UI/Trade/ZelkW5StallUi.h"

#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using enum AmountFields::Field;

namespace {

constexpr uint32_t NoPrice = 6950, TotalInPoints = 91852, TotalInMoney = 91853, PriceCaption = 35325, InMoney = 35326,
                   InPoints = 34827, PointsNotChosen = 35327, NotForPoints = 35328, NoHint = 0;

}

// The cast is not checked, so the placeholder of these fields has to be a Label.
Label& ZelkW5StallUi::HintOf(const InputField& field) { return static_cast<Label&>(*field.Placeholder()); }

bool ZelkW5StallUi::PriceShown() const { return _modal && _modal->MyNode().ActiveSelf(); }

int32_t ZelkW5StallUi::PriceCount()
{
    const Items::ItemPtr item = _chooseFor ? _chooseFor->Item : Seller.At(_priceFor) ? Seller.At(_priceFor)->Item : nullptr;
    // No item, or a count of 0, is taken as one piece, so the total then equals the unit price.
    return item ? std::max(1, item->Count) : 1;
}

std::string ZelkW5StallUi::PriceView() const
{
    return Base::Format("{0}|{1}|{2}:{3}|{4}:{5}|{6}|{7}|{8}", _priceCaption->Text(), _priceTotal->Text(),
                        _priceRows[false].Caption->Text(), _amount.Coins(), _priceRows[true].Caption->Text(),
                        FieldText(Points).empty() ? HintOf(*_amount[Points]).Text() : FieldText(Points),
                        _pointMode ? "puan" : "para", _priceRows[true].Check->Interactable() ? "puan-etkin" : "puan-pasif",
                        _amount[Gold]->Interactable() ? "yazilir" : "salt-okunur");
}

void ZelkW5StallUi::AskPrice(int32_t cell)
{
    _priceFor = cell;
    _chooseFor.reset();
    // One gold is filled in, so OK can be pressed without typing. The points stay empty because a
    // hint shows only in an empty field.
    _amount.Write({"1", "0", "0", ""});
    ShowPrice(/*points*/ false, PointsNotChosen);
    RedrawSell();
}

void ZelkW5StallUi::OfferGood(const Economy::ZelkStallGood& good)
{
    _priceFor = -1;
    _chooseFor = good;
    const auto [gold, silver, copper] = ZelkW5MoneyRow::Split(good.UnitPrice);
    const bool forPoints = good.UnitPoint > 0;
    // Leading zeros are left out: 0 gold, 5 silver, 0 copper becomes an empty field, 5 and 0,
    // while 3 gold, 0 silver keeps its 0.
    _amount.Write({gold > 0 ? std::to_string(gold) : "", gold + silver > 0 ? std::to_string(silver) : "", std::to_string(copper),
                   forPoints ? std::to_string(good.UnitPoint) : ""});
    ShowPrice(forPoints, forPoints ? NoHint : NotForPoints);
}

void ZelkW5StallUi::ShowPrice(bool points, uint32_t pointsHint)
{
    _priceCaption->SetText(ZelkW5Wording::Text(PriceCaption));
    _priceRows[false].Caption->SetText(ZelkW5Wording::Text(InMoney));
    _priceRows[true].Caption->SetText(ZelkW5Wording::Text(InPoints));
    HideTip();
    _modal->SetActive(true);
    _modal->MyNode().SetLastSibling();
    PriceOpenedAt = Engine::Time::Unscaled();
    // Comes after the box is active, since ShowMode puts the cursor into one of its fields.
    ShowMode(points, pointsHint);
}

void ZelkW5StallUi::ClickMode(bool points)
{
    // A good's mode is fixed, and choosing the current mode again must not wipe what was typed.
    if (_chooseFor || points == _pointMode)
        return;
    // Starts anew, so no amount typed in one mode is left over in the other.
    _amount.Write({"0", "0", "0", points ? "0" : ""});
    ShowMode(points, points ? NoHint : PointsNotChosen);
}

void ZelkW5StallUi::ShowMode(bool points, uint32_t pointsHint)
{
    _pointMode = points;
    for (const bool row : {false, true}) {
        const auto mark = ZelkW5Skin::S(row == points ? "anahtar_dugme_acik" : "anahtar_dugme_kapali");
        _priceRows[row].Mark->SetSprite(mark);
        // Without the sprite, colour alone tells the chosen row.
        _priceRows[row].Mark->SetColor(mark ? Color{} : row == points ? ZelkW5Ui::Th().goldHi : ZelkW5Ui::Th().line);
        _priceRows[row].Check->SetInteractable(!_chooseFor);
    }
    // Only the chosen mode's fields can be typed in, and none at all when buying.
    for (const size_t field : {Gold, Silver, Copper, Points})
        _amount[field]->SetInteractable(!_chooseFor && points == (field == Points));
    HintOf(*_amount[Points]).SetText(pointsHint == NoHint ? Markup() : ZelkW5Wording::Text(pointsHint));
    if (!_chooseFor)
        _amount[points ? Points : Gold]->Activate();
    ShowTotal();
}

void ZelkW5StallUi::OnTyped()
{
    if (_chooseFor)
        return;
    _amount.Limit(MaxGold, MaxPoint);
    ShowTotal();
}

void ZelkW5StallUi::ShowTotal()
{
    // Widened before multiplying: 1000 pieces at 3000000 make 3000000000, more than an int32_t
    // holds.
    const int64_t total = int64_t(PriceCount()) * (_pointMode ? UnitPoint() : UnitMoney());
    const std::string amount = _pointMode ? std::to_string(total) : total > 0 ? ZelkNoticeOut::MoneyJyt(total) : "";
    _priceTotal->SetText(Game::ZelkTexts::Format(ZelkNotice::Text(_pointMode ? TotalInPoints : TotalInMoney, {amount})));
}

void ZelkW5StallUi::ClickPriceOk()
{
    if (!PriceShown())
        return;
    // Without a price it returns early and the box stays open. Otherwise SetPrice gets 0 for the
    // mode not chosen, so a ware is sold for money or for points.
    if (_chooseFor)
        LastBuy = _stall.Now() && !ZelkNotice::Tell("tezgah", _stall.Now()->Buy(*_chooseFor));
    else if ((_pointMode ? UnitPoint() : UnitMoney()) < 1)
        return ZelkNotice::Tell(ZelkUiNotify::Kind::Modal, "tezgah", NoPrice, "TZ.59");
    else
        Seller.SetPrice(Seller.At(_priceFor), _pointMode ? 0 : UnitMoney(), _pointMode ? UnitPoint() : 0);
    // Closes after a failed purchase too; LastBuy keeps how it went.
    HidePrice();
}

void ZelkW5StallUi::ClickPriceCancel()
{
    // When buying, _priceFor is -1, no entry has that cell, and nothing is taken back.
    TakeBack(_priceFor);
    if (auto* const kept = Seller.At(_priceFor); kept && _movedFrom >= 0) {    // the bag is full
        const auto [money, point] = Seller.PriceOf(kept->Erid);
        Seller.Move(kept, _movedFrom);
        // Has to follow Move, which clears Priced. The old price is still remembered, as the new
        // one was not confirmed.
        Seller.SetPrice(kept, money, point);
        RedrawSell();
    }
    if (_fromCursor)
        ZelkCursorItem::TakeUp(_fromCursor).Drop();    // else it stays in the bag, where it is seen
    HidePrice();
}

void ZelkW5StallUi::HidePrice()
{
    _modal->SetActive(false);
    _priceFor = _movedFrom = -1;
    _chooseFor.reset();
    _fromCursor.reset();
}

}
