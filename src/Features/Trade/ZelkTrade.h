/*
 * Holds the whole state of a trade with another player and declares the steps that change it. The
 * fields are public to be read, while the player's calls and the server's messages write them and
 * then raise an event. Requests are kept apart from the trade itself: several may wait at once,
 * and they outlast a trade that opens or closes. Tick has to be called regularly, or a cancel
 * without an answer would leave the trade open.
 */
#pragma once

#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Game/Modules/PlayerRequests.h"
#include "Protocol/Game/Items/TradeMessages.h"

namespace Zelk::Economy {

using Protocol::Game::TradeCheckInfo;
using Protocol::Game::TradeState;

// One item and its cell in the trade grid, X being the column and Y the row. Item must not be
// null, since ToString and the searches read through it.
struct ZelkTradeOffer {
    int32_t X = 0, Y = 0;
    ItemPtr Item;

    std::string ToString() const;
};

/// A trade with another player, face to face: both offer, both lock, both confirm. Any change of an offer takes all locks and
/// confirmations back. It also shows the server's refusals for stalls, which come in the same message.
class ZelkTrade : public Systems::ZelkModule {
public:
    // The level works in both directions: a request to a younger player is sent with a warning,
    // and one that reaches a player below it is ignored.
    static constexpr int32_t MaxPointInTrade = 1000, RequestMinLevel = 15;
    // In seconds, and waited out twice, once for each cancel sent.
    static constexpr float CancelWait = 3;
    // Comes with Closed when a request was refused, in which case no Opened went before it.
    static constexpr const char* RefusedReason = "reddedildi";
    // The result code is the index, so the order matters. Codes from 11 on have no text.
    static constexpr std::array<uint32_t, 11> ResultIds = {16076, 16077, 2324,  9592,  9590, 11540,
                                                           11538, 25611, 25606, 25602, 25610};
    static inline std::function<int64_t()> PointBalance;    // negative or unset: no limit
    static inline std::function<int32_t()> OwnLevel;        // unset: as the character came into the world
    // Drives just the wait after a cancel. The wait for the answer to a lock goes by Link.Now.
    static inline std::function<double()> Clock = &Systems::ZelkLink::Now;

    explicit ZelkTrade(Systems::ZelkLink& link) : ZelkModule(link), Items(ZelkEcoItems::For(link)) {}

    ZelkEcoItems& Items;
    TradeState State = TradeState::End;
    // In all three 0 means nobody. PendingRequestFrom is the entry of PendingRequests that Accept
    // and Refuse answer.
    uint32_t PeerCrid = 0, PendingRequestFrom = 0, RequestedTo = 0;
    std::vector<uint32_t> PendingRequests;
    std::vector<ZelkTradeOffer> MyOffer, PeerOffer;
    int32_t MyMoney = 0, PeerMoney = 0, MyPoint = 0, PeerPoint = 0;
    bool MyLocked = false, PeerLocked = false, MyConfirmed = false, PeerConfirmed = false;
    // LastResult is -1 until the server gives a result and goes back to it when a trade opens. The
    // two counters run on over all trades.
    int32_t LastResult = -1, Completed = 0, CancelsSent = 0;
    std::vector<TradeCheckInfo> PeerCheck;
    bool RejectRequests = false, CancelSent = false;

    Base::Event<uint32_t, const std::string&> Requested;
    Base::Event<uint32_t> Opened;
    Base::Event<> Changed;
    // Result also carries -1, which the server's table doesn't have, when accepting a request
    // failed.
    Base::Event<int32_t, const std::string&> Result, Notice;
    Base::Event<const std::string&> Closed;

    // Relies on the order of the enum: the states after Request count as open.
    bool IsOpen() const { return State > TradeState::Request; }
    bool IsIdle() const { return State == TradeState::End; }
    bool IsPending(uint32_t requester) const { return std::ranges::count(PendingRequests, requester) > 0; }
    std::string PeerName() const { return NameOf(PeerCrid); }

    Base::Refusal Request(uint32_t target);
    Base::Refusal Accept();
    Base::Refusal Refuse();
    void AcceptFrom(uint32_t requester);
    void RefuseFrom(uint32_t requester);
    void SetAcceptTrade(bool on);

    Base::Refusal AddItem(const ItemPtr& item, int32_t x = -1, int32_t y = -1);    // -1: the first free cell
    Base::Refusal RemoveItem(const ItemPtr& item);
    Base::Refusal SetMoney(int64_t amount);
    Base::Refusal SetPoint(int64_t amount);
    Base::Refusal Lock();
    Base::Refusal Unlock();
    Base::Refusal Confirm();
    Base::Refusal CancelConfirm();
    Base::Refusal Cancel();
    void Tick();    // repeats a cancel that got no answer, and gives up after the second
    void Tick(double) override { Tick(); }

    static std::string ResultText(int32_t code);
    static uint32_t ShowInfoId(int32_t code);
    static std::string ShowInfoText(int32_t code);
    static uint32_t BusyId(int32_t state);
    static std::string BusyText(int32_t state);
    static uint32_t CheckTextId(const std::vector<TradeCheckInfo>& check,
                                const std::vector<ZelkTradeOffer>& offer);    // 0: they agree

    // For tests: nothing is sent.
    void TestOpen(uint32_t peer) { Open(peer); }
    void TestOffer(bool mine, const ItemPtr& item, int32_t x, int32_t y);
    void TestSetLocks(bool mine, bool peer) { SetPair(MyLocked, PeerLocked, mine, peer); }
    void TestSetConfirms(bool mine, bool peer) { SetPair(MyConfirmed, PeerConfirmed, mine, peer); }
    void TestSetPoints(int32_t mine, int32_t peer) { SetPair(MyPoint, PeerPoint, mine, peer); }
    void TestSetMoney(int32_t mine, int32_t peer) { SetPair(MyMoney, PeerMoney, mine, peer); }
    void TestClose() { Reset("test"); }

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;

    template <typename T>
    void SetPair(T& my, T& peers, T mine, T peer)
    {
        my = mine;
        peers = peer;
        Changed.Raise();
    }
    std::string NameOf(uint32_t crid) const;
    void Send(uint16_t action, uint16_t p2, uint16_t p3, std::string data, std::string note);
    Base::Refusal MayChange() const;
    void Act(uint16_t action);
    Base::Refusal Simple(uint16_t action, bool allowed, const char* otherwise);
    void AskAfterLock();
    void Answered(int32_t left);
    void OfferChanged();
    void Forget(uint32_t requester);
    void Clear();
    void Open(uint32_t peer);
    void Reset(const std::string& reason);
    void Warn(uint32_t text, std::string_view rule) const;

    void OnAction(const Message& m);
    void OnRequest(uint32_t requester);
    void OnPeerItem(const Message& m);
    void OnPeerChange(const Message& m);
    void OnResult(uint16_t code);
    void OnAnswer(const Message& m);

    Systems::SameTargetGuard _lastRequest;
    // Time of the latest cancel by Clock, not by Link.Now, so a test can move it.
    double _cancelAt = 0;
    bool _cancelResent = false;
    int32_t _unanswered = 0;    // questions that went out with a lock
    double _askedAt = 0;
    bool _confirmRests = false;    // until they are answered
};

}
