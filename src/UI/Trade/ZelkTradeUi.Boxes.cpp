/*
 * Handles the small boxes around a trade: the question whether to accept a request, the inputs for
 * money and points, and the mode in which the next tap picks a partner. Requests wait in a queue,
 * and only the first is shown and answered. Confirming an input hides its box and passes the
 * clamped amount to the trade through Try. BuildBoxes must have run before, because the methods
 * use the boxes and fields directly.
 */
#include "UI/Trade/ZelkTradeUi.h"

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Trade/ZelkTrade.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Kit/ZelkPlayerCursor.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"

namespace Zelk::UI {

using Economy::ZelkTrade;

namespace {

constexpr uint32_t WantsToTrade = 26452, AlreadyTrading = 15365, ChooseSomebody = 15406, NotOneself = 6707, SelfDead = 15972,
                   OtherDead = 15973;

void Warn(uint32_t text, std::string_view rule) { ZelkNotice::Tell(ZelkUiNotify::Kind::Warning, "ticaret", text, rule); }

// Blank text or text that is no number gives 0, and so does a negative number such as -5; larger
// numbers stop at the given most.
int64_t NumberIn(const Ref<InputField>& field, int64_t most)
{
    return std::clamp<int64_t>(Base::ParseLong(field->Text()).value_or(0), 0, most);
}

// The field is activated last, when its box is already active and in front of its siblings.
void ShowBox(const Ref<Box>& box, const Ref<InputField>& first)
{
    box->SetActive(true);
    box->MyNode().SetLastSibling();
    ZelkW5Mobil::GrowPanel(box);
    first->Activate();
}

}

void ZelkTradeUi::OnRequested(uint32_t crid, const std::string& name)
{
    // A second request from the same crid does not queue twice. The last value notes whether the
    // trade knows the request as pending; DropLapsedAsks later drops only those that had this
    // mark.
    if (std::ranges::count(_asks, crid, &Ask::Crid) == 0)
        _asks.push_back({crid, name, Trade() && Trade()->IsPending(crid)});
    ShowAsk();
}

void ZelkTradeUi::TestClearAsks()
{
    _asks.clear();
    ShowAsk();
}

/// A request that was withdrawn, or outlived the stay in the world, names an id that may be somebody else's by now.
void ZelkTradeUi::DropLapsedAsks()
{
    // Without a trade, every marked request counts as lapsed. ShowAsk runs only if something was
    // dropped, since it would otherwise bring the box to the front for nothing.
    if (std::erase_if(_asks, [](const Ask& ask) { return ask.FromServer && !(Trade() && Trade()->IsPending(ask.Crid)); }))
        ShowAsk();
}

// Always shows the front of the queue, so a new request never replaces the question on screen.
// AskOpen may be true only while the queue holds something.
void ZelkTradeUi::ShowAsk()
{
    AskRect->SetActive(AskOpen());
    if (!AskOpen())
        return;
    _askText->SetText(Game::ZelkTexts::Format(ZelkNotice::Text(WantsToTrade, {_asks[0].Name})));
    AskRect->MyNode().SetLastSibling();
    ZelkW5Front::RaiseFeature(&MyNode());
    ZelkW5Mobil::GrowPanel(AskRect);
}

std::string ZelkTradeUi::AskText() const { return _askText->Text(); }

void ZelkTradeUi::AnswerAsk(bool ok)
{
    if (!AskOpen())
        return;
    // Only accepting is held back; a request can still be refused during a trade.
    if (ok && Trade() && !Trade()->IsIdle())    // the next one's question waits until this trade is over
        return Warn(AlreadyTrading, "T.22");
    // Read before the erase, since afterwards the front of the queue is the next player's request.
    const uint32_t requester = AskShownFor();
    _asks.erase(_asks.begin());
    if (ZelkTrade* trade = Trade())
        ok ? trade->AcceptFrom(requester) : trade->RefuseFrom(requester);
    ShowAsk();
}

bool ZelkTradeUi::MoneyBoxOpen() const { return MoneyBoxRect->MyNode().ActiveSelf(); }
bool ZelkTradeUi::PointBoxOpen() const { return PointBoxRect->MyNode().ActiveSelf(); }
// Raises the button's own event, so it takes the same way as a click. Wire must have filled
// Buttons, or at() throws.
void ZelkTradeUi::OpenMoneyBox() { Buttons.at("btnSelfMoney")->Clicked.Raise(); }
void ZelkTradeUi::SetPointBoxField(std::string_view text) { PointBoxField->SetText(text); }

// Starts from the money already offered, so confirming without a change offers the same sum again.
void ZelkTradeUi::OpenMoney()
{
    const auto [gold, silver, copper] = ZelkW5MoneyRow::Texts(Trade() ? Trade()->MyMoney : 0);
    SetMoneyBoxFields(gold, silver, copper);
    ShowBox(MoneyBoxRect, MoneyBoxFields[0]);
}

void ZelkTradeUi::SetMoneyBoxFields(std::string_view gold, std::string_view silver, std::string_view copper)
{
    for (size_t i = 0; const std::string_view text : {gold, silver, copper})
        MoneyBoxFields[i++]->SetText(text);
}

// Fields of 2, 5 and 0 give 20500 copper. The limits allow 99999999 at most.
int64_t ZelkTradeUi::MoneyBoxValue() const
{
    return NumberIn(MoneyBoxFields[0], 9999) * 10000 + NumberIn(MoneyBoxFields[1], 99) * 100 + NumberIn(MoneyBoxFields[2], 99);
}

// The button and Enter in a field both lead here, and a box that is already closed is ignored. The
// fields are read after the box is hidden, when Try runs the function, so hiding must not empty
// them.
void ZelkTradeUi::MoneyOk()
{
    if (!MoneyBoxOpen())
        return;
    EnterFrame = Engine::Time::Frame();
    MoneyBoxRect->SetActive(false);
    Try([this](ZelkTrade& trade) { return trade.SetMoney(MoneyBoxValue()); });
}

// The player's button comes through here and obeys PointsEnabled; OpenPointBox itself does not
// ask.
void ZelkTradeUi::OpenPoint()
{
    if (PointsEnabled)
        OpenPointBox();
}

void ZelkTradeUi::OpenPointBox()
{
    SetPointBoxField("0");
    ShowBox(PointBoxRect, PointBoxField);
}

void ZelkTradeUi::PointOk()
{
    if (!PointBoxOpen())
        return;
    EnterFrame = Engine::Time::Frame();
    PointBoxRect->SetActive(false);
    // The field built for this takes four digits, so typing stays far below this limit.
    Try([this](ZelkTrade& trade) { return trade.SetPoint(NumberIn(PointBoxField, INT32_MAX)); });
}

void ZelkTradeUi::BeginCursor()
{
    if (Trade() && !Trade()->IsIdle())
        return Warn(AlreadyTrading, "T.22");
    // Ends a pick that is still under way before the new mode is set, so that cancelling cannot
    // undo the new one.
    ZelkPlayerCursor::Cancel();
    CursorMode = true;
    Warn(ChooseSomebody, "T.23");
    ZelkPlayerCursor::Prompted(ChooseSomebody);
}

bool ZelkTradeUi::CursorTap(const Ref<Game::ZelkAvatar>& avatar)
{
    // The first tap ends the mode whatever it hits. False leaves the tap to others; true uses it
    // up, even when no avatar was there.
    if (!std::exchange(CursorMode, false))
        return false;
    if (!avatar)
        return true;
    // The first match wins, so a dead player who taps himself is told that he cannot trade with
    // himself, not that he is dead.
    if (const uint32_t refusal = avatar == _client->Self                      ? NotOneself
                                 : _client->combat && _client->combat->Dead() ? SelfDead
                                 : avatar->Dead()                             ? OtherDead
                                                                              : 0)
        Warn(refusal, "T.24");
    else
        Try([&](ZelkTrade& trade) { return trade.Request(avatar->crid); });
    return true;
}

}
