/*
 * Draws the trade between two players in the legacy window and turns its buttons and item clicks
 * into requests to the running trade. Clicks go through Add, Remove and the toggles to Try, which
 * sends the request and reports a refusal. Nothing is drawn on the spot: Try and the trade's
 * Changed event set _dirty, and the next Update with an open window and a trade copies the whole
 * state into cells, labels and buttons. The window is shown and hidden by the trade's Opened and
 * Closed events, so a cancel or a confirm leaves it up until the trade answers.
 */
#include "UI/Trade/ZelkTradeUi.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkTrade.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Units/ZelkAvatar.h"
#include "GameData/Items/ItemRanges.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"

namespace Zelk::UI {

using Economy::ZelkTrade;

namespace {

constexpr uint32_t IsLocked = 24559, Untradable = 16078, OfferedPetInUse = 25607, OfferInUseText = 25608, OfferActiveText = 25609;
constexpr const char* OfferRule = "I.TICARET.TEKLIF.TAKAS_EDILEMEZ";

// Built at static initialisation, before any window exists, so both callbacks look up Instance on
// each call and answer false while there is none.
const ZelkItemClaim tradeClaim(
    ZelkItemClaim::Trade, [](ZelkItemCell& cell) { return ZelkTradeUi::Instance && ZelkTradeUi::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) { return ZelkTradeUi::Instance && ZelkTradeUi::Instance->Takes(cell); });

void Warn(uint32_t text, std::string_view fallback, std::string_view rule)
{
    ZelkMsgBallUi::Original(text, fallback, ZelkUiNotify::Kind::Warning, "ticaret", rule);
}

void ShowMoney(const std::array<Ref<Label>, 3>& labels, int64_t money)
{
    const auto [gold, silver, copper] = ZelkBagUi::Split(money);
    ZelkBagUi::SetMoney(labels[0], labels[1], labels[2], gold, silver, copper);
}

}

// The follower gets a way to find the trade and a way to listen to it, with AllOf joining the four
// subscriptions into one value. Changed only sets a flag, so ten changes between two frames cost
// one redraw.
ZelkTradeUi::ZelkTradeUi()
    : _trade(&Trade, [this](ZelkTrade& trade) {
          return AllOf(trade.Requested.Subscribe([this](uint32_t crid, const std::string& name) { OnRequested(crid, name); }),
                       trade.Opened.Subscribe([this](uint32_t crid) { OnOpened(crid); }),
                       trade.Changed.Subscribe([this] { _dirty = true; }),
                       trade.Closed.Subscribe([this](const std::string& reason) { OnClosed(reason); }));
      })
{}

ZelkTrade* ZelkTradeUi::Trade() { return Systems::Running<ZelkTrade>(); }
bool ZelkTradeUi::Open() const { return Win && Win->MyNode().ActiveSelf(); }
// Needs the filled button map, as at() throws for a missing name. Redraw shows both confirm
// buttons under one condition, so asking for the player's own is enough.
bool ZelkTradeUi::ConfirmButtonsShown() const { return Buttons.at("btnSelfOk")->MyNode().ActiveSelf(); }

std::vector<Ref<Box>> ZelkTradeUi::HitPanels() const
{
    // A skin's box replaces the window's own, but only if SkinRect is set and returns one.
    // Otherwise the window's box counts.
    const Ref<Box> skin = SkinRect ? SkinRect() : nullptr;
    std::vector<Ref<Box>> panels = {skin ? skin : &Win->Rect(), AskRect, MoneyBoxRect, PointBoxRect};
    std::erase_if(panels, [](const Ref<Box>& panel) { return !panel->MyNode().ActiveSelf(); });
    return panels;
}

// Without a running trade the request is dropped silently. _dirty is set whatever the outcome, so
// a refused request also leads to a redraw from the trade's real state.
void ZelkTradeUi::Try(const std::function<Base::Refusal(ZelkTrade&)>& request)
{
    if (Trade())
        ZelkNotice::Tell("ticaret", request(*Trade()));
    _dirty = true;
}

// With no trade this picks Lock, which is harmless because Try then sends nothing.
void ZelkTradeUi::ToggleLock() { Try(Trade() && Trade()->MyLocked ? &ZelkTrade::Unlock : &ZelkTrade::Lock); }
void ZelkTradeUi::ToggleConfirm() { Try(Trade() && Trade()->MyConfirmed ? &ZelkTrade::CancelConfirm : &ZelkTrade::Confirm); }

void ZelkTradeUi::Add(const ItemPtr& item, int32_t hx, int32_t hy)
{
    if (!Trade() || !item)
        return;
    // The three lowest bits block an offer, and bit 2 decides the wording. A value of 2 or 6 gives
    // the pet text for an item in the pet range and the in-use text for others; 1, 4 or 5 gives
    // the active text; 8 passes.
    const int32_t active = item->Raw ? item->Raw->FunItemActiveFlag : 0;
    // The first reason that applies is the one told: the player's lock, then the no-trade flag,
    // then an active item. The flag counts if either the item itself or its definition carries it,
    // and an item without a definition is judged by its own flags.
    if (Trade()->MyLocked)
        Warn(IsLocked, "Kilitleme durumunda, ticaret sütununu değiştiremezsiniz", OfferRule);
    else if ((item->DealType | (item->Def() ? item->Def()->DealFlags : 0)) & Items::ItemDealFlags::NoTrade)
        Warn(Untradable, "Bu öğe diğer oyuncular ile takas edilemez.", OfferRule);
    else if (active & (1 | 2 | 4))
        Warn(!(active & 2)                                         ? OfferActiveText
             : GameData::Items::ItemRanges::Pet.Has(item->ExcelId) ? OfferedPetInUse
                                                                   : OfferInUseText,
             "", OfferRule);
    else
        Try([&](ZelkTrade& trade) { return trade.AddItem(item, hx, hy); });
}

void ZelkTradeUi::Remove(const ItemPtr& item)
{
    // A locked offer is refused here with a warning and no request goes out. A null item is
    // ignored.
    if (item && Trade() && Trade()->MyLocked)
        Warn(IsLocked, "", "T.44");
    else if (item)
        Try([&](ZelkTrade& trade) { return trade.RemoveItem(item); });
}

bool ZelkTradeUi::Takes(const ZelkItemCell& cell) const { return Open() && cell.panel == Items::ZelkPanels::Bag && cell.Item(); }

bool ZelkTradeUi::HandleUse(const ZelkItemCell& cell)
{
    // A used item has no target cell, so -1, -1 is passed as its position. The click counts as
    // taken even if Add only warned, which keeps a refused item from being reported as unclaimed.
    if (Takes(cell))
        Add(cell.Item(), -1, -1);
    return Takes(cell);
}

void ZelkTradeUi::OnOpened(uint32_t crid)
{
    Win->MyNode().SetActive(true);
    ZelkWindowKinds::Opened(_client->ui, ZelkWindowKinds::Kind::Left, &Win->MyNode());
    Win->MyNode().SetLastSibling();
    // The opened trade settles what this player asked, so those requests leave the queue. Requests
    // from other players stay, and ShowAsk brings the box in line with what is left.
    std::erase_if(_asks, [crid](const Ask& ask) { return ask.Crid == crid; });
    ShowAsk();
    if (_bag)
        _bag->OpenBag();
    _dirty = true;
}

void ZelkTradeUi::OnClosed(const std::string& reason)
{
    if (reason == ZelkTrade::RefusedReason || !Open())    // a refusal answers a request, not the trade that may be open by now
        return;
    // The amount boxes go with the window, as an amount typed there belongs to the trade that has
    // ended. Waiting requests in _asks are left alone.
    Win->MyNode().SetActive(false);
    MoneyBoxRect->SetActive(false);
    PointBoxRect->SetActive(false);
    if (_bag)
        _bag->HideBag();
}

void ZelkTradeUi::EscPressed()
{
    // Each press undoes one level: an open amount box first, the trade only after that. Cancel
    // hides nothing itself; the window goes when the trade reports Closed.
    if (BoxOpen())
        (MoneyBoxOpen() ? MoneyBoxRect : PointBoxRect)->SetActive(false);
    else if (Open())
        Try(&ZelkTrade::Cancel);
}

void ZelkTradeUi::ShowPressed(const char* name, bool on)
{
    Button& button = *Buttons.at(name);
    const Ref<Image> face = button.MyNode().Find<Image>();
    if (SkinOwned.contains(name) || !face)
        return;
    auto pictures = button.Pictures();
    // A button without a pressed picture is darkened to 0.65 instead, and gets the default colour
    // back when released.
    if (!pictures.Pressed)
        return face->SetColor(on ? Color{0.65f, 0.65f, 0.65f} : Color{});
    // try_emplace stores the sprite on the first call only. Later calls may find the pressed
    // picture on the face, and storing that would leave no way back to the normal look.
    const auto normal = _normal.try_emplace(name, face->Sprite()).first->second;
    // The Disabled picture is changed along with the face, and handed to the button if it is not
    // interactable, so that a disabled button also shows its pressed state.
    face->SetSprite(pictures.Disabled = on ? pictures.Pressed : normal);
    if (!button.Interactable())
        button.SetPictures(pictures);
}

bool ZelkTradeUi::ShowsPressed(std::string_view name) const
{
    // A skin's answer wins, be it true or false. Only nullopt leads on to the comparison of
    // sprites.
    if (const auto skins = SkinPressed ? SkinPressed(name) : std::nullopt)
        return *skins;
    const auto found = Buttons.find(name);
    const Ref<Image> face = found != Buttons.end() ? found->second->MyNode().Find<Image>() : nullptr;
    // The test for a sprite comes first because a face without one would equal a missing pressed
    // picture and count as pressed.
    return face && face->Sprite() && face->Sprite() == found->second->Pictures().Pressed;
}

void ZelkTradeUi::Redraw(const ZelkTrade& trade)
{
    // Offers are matched to cells by side and position. A cell without an offer is given nullptr,
    // which clears an item that was taken back.
    for (const auto& cell : Cells) {
        const auto& offers = cell->mine ? trade.MyOffer : trade.PeerOffer;
        const auto offer = std::ranges::find_if(offers, [&](const auto& each) { return each.X == cell->x && each.Y == cell->y; });
        cell->Show(offer == offers.end() ? nullptr : offer->Item);
    }
    MyShown = int32_t(trade.MyOffer.size());
    PeerShown = int32_t(trade.PeerOffer.size());
    MyNameLabel->SetText(_client->Self ? _client->Self->displayName : "");
    PeerNameLabel->SetText(TestPeerName.value_or(trade.PeerName()));
    ShowMoney(MyMoneyLabels, trade.MyMoney);
    ShowMoney(PeerMoneyLabels, trade.PeerMoney);
    MyPointLabel->SetText(std::to_string(trade.MyPoint));
    PeerPointLabel->SetText(std::to_string(trade.PeerPoint));
    // Confirming is offered only once both sides are locked; if just one is, the buttons and their
    // pictures stay hidden.
    for (const char* whenLocked : {"btnSelfOk", "btnBargainerOk", "myself_jiaoyipic", "himself_jiaoyipic"})
        Win->Show(whenLocked, trade.MyLocked && trade.PeerLocked);
    ShowPressed("btnSelfLock", trade.MyLocked);
    ShowPressed("BTNBARGAINERLOCK", trade.PeerLocked);
    ShowPressed("btnSelfOk", trade.MyConfirmed);
    ShowPressed("btnBargainerOk", trade.PeerConfirmed);
}

void ZelkTradeUi::Update()
{
    constexpr int rightButton = 1;
    const ZelkTrade* trade = _trade.Now();
    if (CursorMode && Engine::Input::MouseDown(rightButton))
        EndCursor();
    DropLapsedAsks();
    // Esc is tracked only with an open window, a trade and no typing, and this is updated before
    // Take asks for the key in the same frame.
    ZelkW5Esc::Track(this, Open() && trade && !Settings::ZelkKeyBindings::AnyTyping());
    if (Open() && ZelkW5Esc::Take(this))
        EscPressed();
    // exchange stands last, so the flag is cleared only when a redraw follows. A change that
    // arrives while the window is closed keeps its mark until it opens.
    if (Open() && trade && std::exchange(_dirty, false))
        Redraw(*trade);
    // The rest comes at the end because the cursor mode and the lapsed requests above are handled
    // with a closed window, too.
    if (!Open())
        Engine::Rest();
}

}
