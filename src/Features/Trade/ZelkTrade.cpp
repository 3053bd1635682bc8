/*
 * Runs the player's side of a face-to-face trade. His actions are checked here, sent to the server
 * and written into the own offer at once, without waiting for an answer. What the partner does
 * arrives through OnEvent, which hands it to OnAction, and OnAnswer takes the replies to our own
 * accept and cancel. Open and Reset are the two ends of a trade, and both start from a cleared
 * state. Changes to an offer meet in OfferChanged, which drops the locks and confirmations of both
 * sides. A lock also sends a question to the server, and a confirmation is held back until the
 * answer is in.
 */
#include "Features/Trade/ZelkTrade.h"

#include "Base/Bytes.h"
#include "Base/Text.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Social/Stranger.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::Economy {

using namespace Protocol::Game;
using namespace FmiCmd;
using ArchiveExtensions::Pack;
using Base::Format;
using Base::Refusal;
using UI::ZelkUiNotify::Kind;

namespace {

constexpr uint32_t NotWithOneself = 6857, PeerChanged = 16074, PeerCancelled = 16075, CountDiffers = 92301, PlaceDiffers = 25605;
constexpr int32_t PanelToAsk = UiPanel::ItemSpecial;    // nobody else asks for it meanwhile
constexpr const char *NotOpen = "ticaret penceresi açık değil", *NobodyAsks = "bekleyen istek yok";

// Matches by Erid, not by cell. It reads offer.Item without a null check, so an entry in the offer
// lists must hold an item.
auto Offers(uint32_t erid)
{
    return [erid](const ZelkTradeOffer& offer) { return offer.Item->Erid == erid; };
}

}

std::string ZelkTradeOffer::ToString() const { return Format("({0},{1}) {2}", X, Y, Item->ToString()); }

std::string ZelkTrade::NameOf(uint32_t crid) const
{
    // Find gives a pointer to an entry that may itself be empty, hence the two tests. An unknown
    // player has an empty name.
    const auto* player = Link.Players.Find(crid);
    return player && *player ? (*player)->PlayerName : "";
}

void ZelkTrade::Send(uint16_t action, uint16_t p2, uint16_t p3, std::string data, std::string note)
{
    Link.Raw(FMI_CTOS_ER_PLAYER_TRADEACTION, action, p2, p3, std::move(data), std::move(note));
}

void ZelkTrade::Warn(uint32_t text, std::string_view rule) const
{
    // Id 0 means there is no text to show, so callers can pass the outcome of ShowInfoId, BusyId
    // or a table straight in.
    if (text)
        Tell(Kind::Warning, "ticaret", text, rule);
}

Refusal ZelkTrade::Request(uint32_t target)
{
    const auto drop = [this](const char* reason) -> Refusal {
        Ev(std::string("ticaret isteği: ") + reason);
        return reason;
    };
    if (!Link.InWorld)
        return drop("oyunda değil");
    if (!_lastRequest.Allows(target))
        return Refusal::Told(drop("2 sn içinde aynı hedef (sessiz)").Why());
    if (target == Link.SelfCrid) {
        Tell(Kind::Floating, "ticaret", NotWithOneself, "T.26");
        return Refusal::Told();
    }
    if (!IsIdle())
        return drop("zaten ticarette");
    // An entry that is found but empty still counts as in view: the request goes out, and just the
    // level check below is left out.
    const auto* const asked = target ? Link.Players.Find(target) : nullptr;
    if (!asked)
        return drop("hedef görüş alanında değil");
    // State stays at End after a request. The trade opens when the server reports the partner's
    // Accept, and a refusal sets RequestedTo back to 0.
    RequestedTo = target;
    Send(TradeAction::Request, 0, 0, Pack(target), Format("ticaret isteği → {0}", target));
    Ev(Format("istek → {0}", target));
    if (*asked && (*asked)->Level < RequestMinLevel)    // his client ignores it without a word
        Tell(Kind::Warning, "ticaret", UI::ZelkUiText::T("W5.TRADE.TOO_YOUNG", RequestMinLevel), "TOO_YOUNG:T");
    return {};
}

Refusal ZelkTrade::Accept()
{
    if (!PendingRequestFrom)
        return NobodyAsks;
    // The id is passed by value, so Forget may overwrite PendingRequestFrom while AcceptFrom goes
    // on using it.
    AcceptFrom(PendingRequestFrom);
    return {};
}

Refusal ZelkTrade::Refuse()
{
    if (!PendingRequestFrom)
        return NobodyAsks;
    RefuseFrom(PendingRequestFrom);
    return {};
}

void ZelkTrade::Forget(uint32_t requester)
{
    std::erase(PendingRequests, requester);
    // If the current request goes, the oldest one left takes its place: with {5, 7, 9} and 9
    // current, forgetting 9 makes 5 current. Forgetting 5 instead leaves 9 current.
    if (PendingRequestFrom == requester)
        PendingRequestFrom = PendingRequests.empty() ? 0 : PendingRequests.front();
}

void ZelkTrade::AcceptFrom(uint32_t requester)
{
    // The request is dropped before the server has answered. The window opens later, in OnAnswer,
    // and if the accept fails the request doesn't come back.
    Forget(requester);
    Link.Raw(FMI_CTOS_GS_PLAYER_TRADEACTION, TradeAction::Accept, 0, 0, Pack(requester),
             Format("ticaret kabul ← {0}", requester));
    Ev(Format("kabul ← {0}", requester));
}

void ZelkTrade::RefuseFrom(uint32_t requester)
{
    Forget(requester);
    Send(TradeAction::Refuse, 0, 0, Pack(requester), Format("ticaret ret ← {0}", requester));
    Ev(Format("ret ← {0}", requester));
}

void ZelkTrade::SetAcceptTrade(bool on)
{
    // Kept here as well as sent, because OnRequest refuses by itself while this is set.
    RejectRequests = !on;
    Link.Raw(FMI_CTOS_ER_SET_TRADE_STATUS, on, None, None, {}, Format("ticaret isteği bayrağı {0}", int(on)));
}

// The empty text stands for no refusal, so callers go on when the result tests false.
Refusal ZelkTrade::MayChange() const { return !IsOpen() ? NotOpen : MyLocked ? "kilitliyken değiştirilemez" : ""; }

void ZelkTrade::OfferChanged()
{
    // The flags fall before the event, so a listener sees the offer unlocked already. A
    // confirmation still held back is stopped by this too, since Answered looks at MyConfirmed.
    MyLocked = PeerLocked = MyConfirmed = PeerConfirmed = false;
    Changed.Raise();
}

Refusal ZelkTrade::AddItem(const ItemPtr& item, int32_t x, int32_t y)
{
    using Items::ItemDealFlags;
    if (Refusal no = MayChange())
        return no;
    if (!item || item->Panel != Items::ZelkPanels::Bag)
        return "eşya çantada değil";
    if (std::ranges::any_of(MyOffer, Offers(item->Erid)))
        return "zaten teklifte";
    if (item->DealType & ItemDealFlags::NoTrade)
        return "takas edilemez (DealType bit 3, NO_P2P_TRADE)";
    if (item->Def() && item->Def()->DealFlags & ItemDealFlags::NoTrade)
        return "takas edilemez eşya";
    // Setting x ends the loop, so the first free cell wins, row by row from the top left. If the
    // grid were 4 wide, cell 5 would be row 1, column 1. With an x of 0 or more the loop doesn't
    // run and the caller's cell is used.
    for (int32_t cell = 0; x < 0 && cell < TradeLimits::MaxItems; cell++) {
        const auto [row, column] = std::div(cell, TradeLimits::GridWidth);
        if (std::ranges::none_of(MyOffer, [&](const ZelkTradeOffer& offer) { return offer.X == column && offer.Y == row; }))
            std::tie(x, y) = std::pair(column, row);
    }
    if (x < 0)
        return "ızgara dolu";
    // The target cell travels in the two parameters, the item's present place in the bag in the
    // data.
    Send(TradeAction::AddItem, uint16_t(x), uint16_t(y), Pack(item->Erid, item->Panel, item->X, item->Y),
         Format("teklife koy {0} → ({1},{2})", item->ToString(), x, y));
    MyOffer.push_back({x, y, item});
    OfferChanged();
    return {};
}

Refusal ZelkTrade::RemoveItem(const ItemPtr& item)
{
    // A null item gives end(), and so the same refusal as an item that isn't offered.
    const auto offer = item ? std::ranges::find_if(MyOffer, Offers(item->Erid)) : MyOffer.end();
    if (offer == MyOffer.end() || !IsOpen())
        return "teklifte değil";
    if (Refusal no = MayChange())
        return no;
    // Must come before the erase, which invalidates the iterator. The cell sent is the one in the
    // offer, not the item's place in the bag.
    Send(TradeAction::RemoveItem, uint16_t(offer->X), uint16_t(offer->Y), Pack(item->Erid),
         Format("tekliften al {0}", item->ToString()));
    MyOffer.erase(offer);
    OfferChanged();
    return {};
}

Refusal ZelkTrade::SetMoney(int64_t amount)
{
    if (Refusal no = MayChange())
        return no;
    // A negative FreeMoney sets no limit of its own, and INT32_MAX remains because the amount is
    // sent as 32 bits.
    const int64_t most = Items.FreeMoney < 0 ? INT32_MAX : std::min<int64_t>(Items.FreeMoney, INT32_MAX);
    // Too much is cut down, not refused: with 500 free, asking for 800 warns and offers 500. With
    // 0 free the other text is shown and the amount becomes 0.
    if (amount > most) {
        const char* const why = most > 0 ? "W5.TRADE.ONLY_SO_MUCH" : "W5.TRADE.BOUND_MONEY";
        Tell(Kind::Warning, "ticaret", UI::ZelkUiText::T(why, Base::Trim(UI::ZelkNoticeOut::MoneyJyt(most))), why);
    }
    amount = std::clamp<int64_t>(amount, 0, most);
    // Comes after the clamp, so a repeated excess sends nothing and leaves the locks alone.
    if (amount == MyMoney)
        return Refusal::Told("para değişmedi (sessiz)");
    MyMoney = int32_t(amount);
    Send(TradeAction::SetMoney, None, None, Pack(MyMoney), Format("para {0}", MyMoney));
    OfferChanged();
    return {};
}

Refusal ZelkTrade::SetPoint(int64_t amount)
{
    if (!IsOpen())
        return NotOpen;
    amount = std::clamp<int64_t>(amount, 0, MaxPointInTrade);
    // Unlike money, points beyond the balance fall to 0, not to the balance: with 300 owned, 500
    // becomes 0. The cap of 1000 is applied first, so 5000 with 1200 owned becomes 1000 and
    // stands.
    if (const int64_t balance = PointBalance ? PointBalance() : -1; balance >= 0 && balance < amount)
        amount = 0;
    if (amount == MyPoint)
        return Refusal::Told("puan değişmedi (sessiz)");
    MyPoint = int32_t(amount);
    Send(TradeAction::SetPoint, None, None, Pack(MyPoint), Format("puan {0}", MyPoint));
    OfferChanged();
    return {};
}

void ZelkTrade::Act(uint16_t action) { Send(action, None, None, {}, Format("ticaret eylem {0}", action)); }

// Common path of lock, unlock, confirm and its withdrawal. The caller says whether the step is
// allowed now, and a closed trade is reported ahead of the caller's own reason.
Refusal ZelkTrade::Simple(uint16_t action, bool allowed, const char* otherwise)
{
    if (!IsOpen() || !allowed)
        return IsOpen() ? otherwise : NotOpen;
    // A confirmation rests while an answer is owed. Any other action ends the rest, and rested
    // remembers that there was one.
    const bool rested = std::exchange(_confirmRests, action == TradeAction::Confirm && _unanswered > 0);
    // Withdrawing a confirmation that was still resting sends nothing, as the server never heard
    // of it. An unlock is sent in either case.
    if (!_confirmRests && !(rested && action == TradeAction::CancelConfirm))
        Act(action);
    // The question has to follow the lock on the line, or its answer would prove nothing about
    // what came before the lock.
    if (action == TradeAction::Lock)
        AskAfterLock();
    MyLocked = action != TradeAction::Unlock;
    MyConfirmed = action == TradeAction::Confirm;
    // An unlock counts as a change of the offer and takes the partner's lock back too. The other
    // three actions leave his flags as they are.
    if (MyLocked)
        Changed.Raise();
    else
        OfferChanged();
    return {};
}

/// Neither a lock nor a confirmation says which offer it means, and the partner may have changed his while ours was on its way.
/// Answers come in order: with this one the player has seen all that came before his lock, and has lost it by any change. What
/// comes after it undoes the lock at the server, too. So his confirmation waits for it.
void ZelkTrade::AskAfterLock()
{
    // A count, not a flag: after lock, unlock and lock again two answers are owed, and the first
    // one must not release a confirmation meant for the second lock.
    _unanswered++;
    _askedAt = Link.Now();
    Items.RequestPanel(PanelToAsk);
}

void ZelkTrade::Answered(int32_t left)
{
    _unanswered = left;
    // The rest ends with the last answer, but the confirmation goes out only if no change has
    // cleared MyConfirmed meanwhile.
    if (left == 0 && std::exchange(_confirmRests, false) && MyConfirmed)
        Act(TradeAction::Confirm);
}

Refusal ZelkTrade::Lock() { return Simple(TradeAction::Lock, !MyLocked, "zaten kilitli"); }
Refusal ZelkTrade::Unlock() { return Simple(TradeAction::Unlock, MyLocked, "kilitli değil"); }
Refusal ZelkTrade::Confirm()
{
    return Simple(TradeAction::Confirm, MyLocked && PeerLocked && !MyConfirmed, "önce iki taraf kilitlemeli");
}
Refusal ZelkTrade::CancelConfirm() { return Simple(TradeAction::CancelConfirm, MyConfirmed, "onay yok"); }

Refusal ZelkTrade::Cancel()
{
    if (IsIdle())
        return "ticaret yok";
    // The trade stays open until the server answers or Tick gives up. Further calls meanwhile
    // succeed without sending anything.
    if (!std::exchange(CancelSent, true)) {
        CancelsSent++;
        _cancelAt = Clock();
        _cancelResent = false;
        Send(TradeAction::Cancel, None, None, {}, "ticaret iptal");
    }
    return {};
}

void ZelkTrade::Tick()
{
    if (!CancelSent || IsIdle() || Clock() - _cancelAt < CancelWait)
        return;
    // Starts the wait anew for the second try. With a wait of 3, a cancel at 10 is repeated at
    // about 13 and the trade is closed here at about 16.
    _cancelAt = Clock();
    if (!std::exchange(_cancelResent, true))
        return Send(TradeAction::Cancel, None, None, {}, "ticaret iptal (yanıt yok, ikinci kez)");
    Ev("iptal yanıtı gelmedi: yerelde kapatıldı", true);
    Reset("iptal yanıtı gelmedi (yerel kapanış)");
}

// State, the waiting requests and _unanswered are left alone. An answer still under way from this
// trade would otherwise be counted for a lock in the next one.
void ZelkTrade::Clear()
{
    MyOffer.clear();
    PeerOffer.clear();
    PeerCheck.clear();
    MyMoney = PeerMoney = MyPoint = PeerPoint = 0;
    MyLocked = PeerLocked = MyConfirmed = PeerConfirmed = CancelSent = false;
    PeerCrid = RequestedTo = 0;
}

void ZelkTrade::Open(uint32_t peer)
{
    Clear();
    // Making the peer the current request first forces Forget to choose a new one: with {5, 7, 9}
    // and 9 current, opening with 5 leaves {7, 9} and 7 current. This has to follow Clear, which
    // sets PeerCrid to 0.
    Forget(PendingRequestFrom = PeerCrid = peer);
    State = TradeState::Exchange;
    LastResult = -1;
    Ev(Format("pencere açıldı, karşı {0} '{1}'", peer, PeerName()));
    Opened.Raise(peer);
}

void ZelkTrade::Reset(const std::string& reason)
{
    Clear();
    // Closed is raised just when a trade really ends, so a late answer to a cancel that Tick has
    // already given up on stays silent.
    if (std::exchange(State, TradeState::End) == TradeState::End)
        return;
    Ev("kapandı: " + reason);
    Closed.Raise(reason);
}

void ZelkTrade::TestOffer(bool mine, const ItemPtr& item, int32_t x, int32_t y)
{
    (mine ? MyOffer : PeerOffer).push_back({x, y, item});
    Changed.Raise();
}

std::string ZelkTrade::ResultText(int32_t code)
{
    // The cast turns a negative code into a huge number, so one comparison covers both ends. The
    // tables below are guarded in the same way.
    return size_t(code) < ResultIds.size() ? UI::ZelkNoticeOut::T(ResultIds[size_t(code)]) : "";
}
std::string ZelkTrade::ShowInfoText(int32_t code) { return UI::ZelkNoticeOut::T(ShowInfoId(code)); }
std::string ZelkTrade::BusyText(int32_t state) { return UI::ZelkNoticeOut::T(BusyId(state)); }

uint32_t ZelkTrade::ShowInfoId(int32_t code)
{
    constexpr uint32_t texts[] = {0, 26732, 26733, 15317, 26734, 26735, 26736, 0, 0, 35288, 35289, 35290, 53388, 9521, 18532};
    // Code 3 gives 15317. Codes 7 and 20 give 0, the one by its entry and the other by lying past
    // the end, and Warn then shows nothing.
    return size_t(code) < std::size(texts) ? texts[code] : 0;
}

uint32_t ZelkTrade::BusyId(int32_t state)
{
    constexpr uint32_t other = 16074, texts[] = {0, 16068, 16069, 16070, other, other, other, 16071, other, 16072};
    // States outside the table, negative ones too, get the general text: -1 gives 16074, 9 gives
    // 16072. State 0 has no text.
    return size_t(state) < std::size(texts) ? texts[state] : other;
}

uint32_t ZelkTrade::CheckTextId(const std::vector<TradeCheckInfo>& check, const std::vector<ZelkTradeOffer>& offer)
{
    const auto isShown = [&](const TradeCheckInfo& real) {
        return std::ranges::any_of(offer, [&](const ZelkTradeOffer& shown) {
            return shown.Item->Erid == real.Erid && shown.X == real.DestX && shown.Y == real.DestY;
        });
    };
    // The count is compared first because all_of looks one way only: if the server lists 2 items
    // and 3 are shown, both may match and the third would go unnoticed. Two empty lists agree.
    return check.size() != offer.size() ? CountDiffers : std::ranges::all_of(check, isShown) ? 0 : PlaceDiffers;
}

void ZelkTrade::OnEvent(const Net::NetEvent& e)
{
    if (const auto* action = Is(e, FMI_STOC_PLAYER_TRADEACTION)) {
        OnAction(*action);
    } else if (const auto* answer = Is(e, FMI_STOC_PLAYER_TRADEACTION_RESULT)) {
        OnAnswer(*answer);
    } else if (const auto* info = Is(e, FMI_STOC_SHOWINFO)) {
        const uint16_t code = info->Para1;
        Ev(Format("13128 {{{0}}} {1}", code, ShowInfoText(code)));
        Warn(ShowInfoId(code), "I.SHOWINFO");
        Notice.Raise(code, ShowInfoText(code));
        // Outside a trade these codes mean that the request came to nothing. During a trade
        // RequestedTo is left as it is.
        if (IsIdle()
            && (code == TradeShowInfo::TooFar || code == TradeShowInfo::PeerRefusesTrade || code == TradeShowInfo::PeerBusy))
            RequestedTo = 0;
    } else if (const auto* contents = e.As<Net::ItemUpdateEvent>()) {
        if (_unanswered > 0 && contents->Panel == PanelToAsk && contents->Clear)
            Answered(_unanswered - 1);
    } else if (const auto* ping = e.As<Net::PingEvent>()) {
        // The line works, so a server that owes an answer by now doesn't give any during a trade.
        constexpr float patience = 2;
        // Taking off the round trip gives the time the ping set out. Asked at 100 with a trip of
        // 200 ms, a ping reported at 102.1 yields 1.9 and waits on, one at 102.3 yields 2.1 and
        // releases a resting confirmation.
        if (Link.Now() - ping->RttMs / 1000.0 - _askedAt > patience)
            Answered(0);
    }
}

void ZelkTrade::OnAction(const Message& m)
{
    const bool hasValue = m.Data.size() >= 4;
    const auto player = Base::LoadOr<uint32_t>(m.Data, 0, 0);
    switch (m.Para1) {
    case TradeAction::Request: return hasValue ? OnRequest(player) : void();
    case TradeAction::CancelRequest: return Forget(hasValue ? player : PendingRequestFrom);
    case TradeAction::Accept: return hasValue ? Open(player) : void();
    case TradeAction::Refuse:
        Ev("isteğin reddedildi");
        RequestedTo = 0;
        Tell(Kind::Warning, "ticaret", Game::ZelkTexts::ByKey("LABEL_JIEMIAN_1091_407"), "LABEL_JIEMIAN_1091_407:I.TICARET.RET");
        // Raised directly, because no trade was open and Reset would therefore say nothing.
        return Closed.Raise(RefusedReason);
    case TradeAction::Lock:
        // The exchange tells whether he was locked already. A second lock after our confirmation
        // makes us confirm again, but not while that confirmation rests, as Answered will send it.
        if (std::exchange(PeerLocked, true) && MyConfirmed && !_confirmRests)
            Act(TradeAction::Confirm);    // his first lock had crossed a change of ours, so the server knew of none
        Ev("karşı kilitledi");
        return Changed.Raise();
    case TradeAction::Unlock: Ev("karşı kilidi açtı"); return OfferChanged();
    case TradeAction::Confirm: Ev("karşı onayladı"); [[fallthrough]];
    case TradeAction::CancelConfirm: PeerConfirmed = m.Para1 == TradeAction::Confirm; return Changed.Raise();
    case TradeAction::Cancel: Warn(PeerCancelled, "I.TICARET.IPTAL"); return Reset("karşı iptal etti");
    case TradeAction::Result: return OnResult(m.Para2);
    case TradeAction::AddItem: return OnPeerItem(m);
    case TradeAction::RemoveItem:
    case TradeAction::SetMoney:
    case TradeAction::SetPoint: return hasValue ? OnPeerChange(m) : void();
    case TradeAction::CheckItem:
        PeerCheck = TradeMessages::ParseCheckItem(m);
        // Compares the server's list of his items with the one shown to the player, and cancels
        // the trade if an item or its cell differs.
        if (const uint32_t fault = CheckTextId(PeerCheck, PeerOffer)) {
            Warn(fault, "T.49");
            Cancel().Drop();    // a trade is open
        }
        return Changed.Raise();
    }
}

void ZelkTrade::OnRequest(uint32_t requester)
{
    // The hook comes first, then the level at entry. A level of 0 counts as unknown and passes the
    // check below.
    const int32_t level = OwnLevel ? OwnLevel() : Link.SelfInit ? Link.SelfInit->Level : 0;
    if (level > 0 && level < RequestMinLevel)
        return Ev(Format("istek yok sayıldı (seviye {0} < {1}): {2}", level, RequestMinLevel, requester));
    // The request was never put into the list, so the refusal is sent without RefuseFrom, and
    // Requested isn't raised.
    if (RejectRequests || Social::Stranger::InView(Link, requester).IsBlocked())
        return Send(TradeAction::Refuse, 0, 0, Pack(requester), Format("ticaret isteği otomatik ret ← {0}", requester));
    if (IsPending(requester))
        return Ev(Format("aynı kişiden ikinci istek yok sayıldı: {0}", requester));
    // The newest request becomes the one that Accept and Refuse answer. Older ones wait in the
    // list.
    PendingRequests.push_back(PendingRequestFrom = requester);
    Ev(Format("istek geldi: {0} '{1}'", requester, NameOf(requester)));
    Requested.Raise(requester, NameOf(requester));
}

void ZelkTrade::OnPeerItem(const Message& m)
{
    const auto records = Items::ReadItemRecords(m.Data, 1);
    if (records.empty())
        return Ev(Format("13175 {{10}} eşya okunamadı ({0} B)", m.Data.size()), true);
    const ItemPtr item = Items::ZelkItem::From(records[0]);
    item->Panel = UiPanel::PlayerTrade;
    // The cell comes from the message's parameters and replaces whatever the record held.
    item->X = m.Para2;
    item->Y = m.Para3;
    // An item he puts in again moves to its new cell. Listed twice, it would make the count in
    // CheckTextId differ and cancel the trade.
    std::erase_if(PeerOffer, Offers(item->Erid));
    PeerOffer.push_back({item->X, item->Y, item});
    Ev("karşı teklif: " + item->ToString());
    OfferChanged();
}

void ZelkTrade::OnPeerChange(const Message& m)
{
    const auto value = Base::Load<int32_t>(m.Data);
    // Must be asked before OfferChanged clears the flag. OnAction has already made sure of the 4
    // bytes read above.
    if (PeerConfirmed)
        Warn(PeerChanged, "T.48");
    if (m.Para1 == TradeAction::RemoveItem) {
        std::erase_if(PeerOffer, Offers(uint32_t(value)));
        Ev(Format("karşı geri aldı ERID {0}", uint32_t(value)));
    } else {
        (m.Para1 == TradeAction::SetMoney ? PeerMoney : PeerPoint) = value;
        Ev(Format(m.Para1 == TradeAction::SetMoney ? "karşı para {0}" : "karşı puan {0}", value));
    }
    OfferChanged();
}

void ZelkTrade::OnResult(uint16_t code)
{
    LastResult = code;
    Ev(Format("sonuç {{9, {0}}} {1}", code, ResultText(code)));
    Warn(code < ResultIds.size() ? ResultIds[code] : 0, "I.TICARET.SONUC");
    Result.Raise(code, ResultText(code));
    // Any other result keeps the trade open with its offers, but both sides have to lock and
    // confirm again.
    if (code != TradeResultCode::Done)
        return OfferChanged();
    // Counted before Reset, so whoever hears Closed finds the new number.
    Completed++;
    Reset("takas tamamlandı");
}

void ZelkTrade::OnAnswer(const Message& m)
{
    if (m.Para1 == TradeAction::Cancel)
        return Reset("iptal ettin");
    if (m.Para1 != TradeAction::Accept)
        return;
    if (m.Para2 == 1 && m.Data.size() >= 4)
        return Open(Base::Load<uint32_t>(m.Data));
    // The parameter is unsigned on the line. The cast gives negative states back, 65535 becoming
    // -1.
    const int32_t state = int16_t(m.Para3);
    Ev(Format("kabul başarısız (istekçi durumu {0})", state), true);
    Warn(BusyId(state), "I.TICARET.KABUL.MESGUL");
    Result.Raise(-1, BusyText(state));
}

void ZelkTrade::OnLeftWorld()
{
    Reset("oyundan çıkıldı");
    PendingRequestFrom = 0;
    PendingRequests.clear();
    RejectRequests = false;
    // Clear keeps this count from one trade to the next, so it has to be zeroed here. Otherwise a
    // first confirmation in the next session could wait for an answer from the last one.
    _unanswered = 0;
}

}
