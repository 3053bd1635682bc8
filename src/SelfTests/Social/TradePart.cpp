/*
 * Runs three trades between A and B: one refused, one cancelled and one completed. Play gives each
 * of them 5000 and A a sword, and notes the sword's identity and both counts before the first
 * request. The first two trades must leave goods and money as they were, because CheckGoods
 * compares with these starting values. In the third, Offer lays down the sword and 300, and Agree
 * locks and then confirms on both sides.
 */
#include "Features/Items/ZelkInventory.h"
#include "SelfTests/Social/EconomyPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Economy::ZelkTrade;
using Economy::ZelkTradeOffer;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// B refuses a trade, breaks off a second one, and buys A's sword in the third.
class EcoTrade final : public EconomyPart {
    Routine Play() override;
    Routine Refused();
    Routine Ask(std::string what);
    Routine BrokenOff();
    Routine Offer();
    Routine Agree();
    void CheckGoods();

    ZelkTrade& A() const { return *SA->Trade; }
    ZelkTrade& B() const { return *SB->Trade; }
    uint32_t CridA() const { return SA->Link.SelfCrid; }
    uint32_t CridB() const { return SB->Link.SelfCrid; }
    // A null player stands for A himself, as in the calls of ItemsOf.
    int32_t Swords(const OtherPlayer* player) const { return ItemsOf(player).CountInBag(EcoSword); }

    Items::ItemPtr _sword;
    // Identifies this one sword after it has changed hands; the kind alone would not tell it from
    // another of the same sort.
    uint32_t _erid = 0;
    int32_t _swordsA = 0, _swordsB = 0;    // before
};

const SocialPart::Entry<EcoTrade> ecoTrade("ticaret");

Routine EcoTrade::Play()
{
    co_await SocialPlace();    // for the levels
    co_await Together(31, {238, 140});
    // Requests name the other player by crid, so the test waits until each is in the other's list.
    co_await WaitFor([this] { return SA->Link.Players.Has(CridB()) && SB->Link.Players.Has(CridA()); }, 15,
                     "A ve B birbirini görüyor");
    // The cast gives both entries the same type, without which the list of a null pointer and PB
    // would not compile.
    for (OtherPlayer* const player : {(OtherPlayer*)nullptr, PB}) {
        co_await EcoClearIfFull(player);
        co_await EcoMoney(player, 5000);
    }
    co_await EcoGive(nullptr, EcoSword);
    _sword = given;
    if (!_sword)
        co_return;
    _erid = _sword->Erid;
    // Counted after the sword was given, so A's number includes it: with 1 here, the trade must
    // leave 0.
    _swordsA = Swords(nullptr);
    _swordsB = Swords(PB);

    co_await Refused();
    co_await BrokenOff();
    co_await Ask("B'de üçüncü istek");
    Try(B().Accept());
    co_await WaitFor([this] { return A().IsOpen() && B().IsOpen(); }, 6, "takas penceresi açık");
    co_await Offer();
    co_await Agree();
    CheckGoods();
    json.Set("erid", _erid).Set("freeA", ItemsOf(nullptr).FreeMoney).Set("freeB", ItemsOf(PB).FreeMoney);
    json.Set("events", int32_t(A().Events.size()));
}

Routine EcoTrade::Refused()
{
    // No window opens in a refused trade, so the refusal is seen by the Closed event. The
    // subscription comes before the request so that it cannot be missed.
    int32_t closed = 0;
    const Base::Subscription heard = A().Closed.Subscribe([&](const std::string&) { closed++; });
    std::string why;
    const bool isAsked = Taken(A().Request(CridB()), why);
    Check(isAsked, "A istek → B (" + why + ")");
    co_await WaitFor([this] { return B().PendingRequestFrom == CridA(); }, 6, "B'de 13175 {0} istek");
    const bool isRefused = Taken(B().Refuse(), why);
    Check(isRefused, "B reddetti (4235 {3})");
    co_await WaitFor([&] { return closed > 0; }, 6, "A'da 13175 {3} ret");
}

/// The same player is not asked again at once.
Routine EcoTrade::Ask(std::string what)
{
    co_await Seconds(2.5);
    Try(A().Request(CridB()));
    co_await WaitFor([this] { return B().PendingRequestFrom == CridA(); }, 6, what);
}

Routine EcoTrade::BrokenOff()
{
    co_await Ask("B'de ikinci istek");
    std::string why;
    Try(B().Accept());
    co_await WaitFor([this] { return A().IsOpen() && B().IsOpen(); }, 6, "pencere iki tarafta açık (13175 {2} / 13314 {2, 1})");
    Check(A().PeerCrid == CridB() && B().PeerCrid == CridA(),
          "karşılar doğru: A↔'" + A().PeerName() + "', B↔'" + B().PeerName() + "'");
    // Money is laid down so that the cancel has something to undo; if it were lost, A would have
    // 4900 at the check below.
    Try(A().SetMoney(100));
    co_await WaitFor([this] { return B().PeerMoney == 100; }, 5, "B karşının parasını gördü (100)");
    const bool isCancelled = Taken(B().Cancel(), why);
    Check(isCancelled, "B iptal etti (4235 {8})");
    co_await WaitFor([this] { return !A().IsOpen() && !B().IsOpen(); }, 6, "iptal: iki pencere kapandı (13175 {8} / 13314 {8})");
    // Leaves time for a late change of money to arrive, which an immediate comparison would
    // overlook.
    co_await Seconds(0.8);
    const int64_t a = ItemsOf(nullptr).FreeMoney, b = ItemsOf(PB).FreeMoney;
    Check(a == 5000 && b == 5000, Format("iptalde para değişmedi (A {0}, B {1})", a, b));
}

Routine EcoTrade::Offer()
{
    std::string why;
    const bool isLaid = Taken(A().AddItem(_sword), why);
    Check(isLaid, Format("A kılıcı koydu ERID {0} {1}", _erid, why));
    const bool isPaid = Taken(B().SetMoney(300), why);
    Check(isPaid, "B 300 koydu " + why);
    // Looks for the sword by its identity, so a different item in the offer does not count.
    const auto seesSword = [this] {
        return std::ranges::any_of(B().PeerOffer, [this](const ZelkTradeOffer& offer) { return offer.Item->Erid == _erid; });
    };
    co_await WaitFor([&] { return seesSword() && A().PeerMoney == 300; }, 6,
                     "teklifler karşıya ulaştı (13175 {10} eşya kaydı + {12})");
    // A has laid down one item, so the first entry is the one to look at. An empty offer gives
    // null and fails the check instead of being read.
    const Items::ItemPtr seen = B().PeerOffer.empty() ? nullptr : B().PeerOffer[0].Item;
    Check(seen && seen->ExcelId == EcoSword && !seen->Name().empty(),
          Format("B'nin gördüğü teklif P13 modeliyle: '{0}' ({1})", seen ? seen->Name() : "", seen ? seen->ExcelId : 0));
    co_await Seconds(0.4);
}

// Goes in lockstep: A locks, B sees it and locks, then A confirms and B follows. Each side acts
// after a wait for the other's last step, so both locks come before the first confirmation.
Routine EcoTrade::Agree()
{
    std::string why;
    Check(Taken(A().Lock(), why), "A kilit (4");
    co_await WaitFor([this] { return B().PeerLocked; }, 5, "B'de karşı kilitledi");
    const bool locks = Taken(B().Lock(), why);
    Check(locks, "B kilit " + why);
    co_await WaitFor([this] { return A().PeerLocked; }, 5, "A'da karşı kilitledi");
    // Noted before the first confirmation, so the wait at the end needs one more completed trade
    // on both sides, such as 0 → 1.
    const int32_t doneA = A().Completed, doneB = B().Completed;
    const bool confirms = Taken(A().Confirm(), why);
    Check(confirms, "A onay " + why);
    co_await WaitFor([this] { return B().PeerConfirmed; }, 5, "B'de karşı onayladı", Soft);
    const bool confirmsToo = Taken(B().Confirm(), why);
    Check(confirmsToo, "B onay " + why);
    co_await WaitFor([&] { return A().Completed > doneA && B().Completed > doneB; }, 8, "13175 {9, 2} takas tamam (iki taraf)");
    // CheckGoods looks just once and does not wait, so the moved goods and money get time to
    // arrive first.
    co_await Seconds(1.5);
}

void EcoTrade::CheckGoods()
{
    const int64_t a = ItemsOf(nullptr).FreeMoney, b = ItemsOf(PB).FreeMoney;
    // Found by the old identity in B's items, which together with the count one higher shows that
    // the very sword moved and not a similar one.
    const Items::ItemPtr atB = ItemsOf(PB).Find(_erid);
    Check(!ItemsOf(nullptr).Find(_erid) && Swords(nullptr) == _swordsA - 1,
          Format("A'nın kılıcı gitti ({0} → {1})", _swordsA, Swords(nullptr)));
    Check(atB && atB->Panel == Items::ZelkPanels::Bag && Swords(PB) == _swordsB + 1,
          Format("kılıç B'nin çantasında, aynı ERID {0}", _erid));
    // The 300 from Offer is the whole difference; the 100 of the cancelled trade must not show on
    // either side.
    Check(a == 5300 && b == 4700, Format("para: A 5000 + 300 = {0}, B 5000 − 300 = {1}", a, b));
    // A's items are also kept in a second model, which must have dropped the sword as well.
    Check(!inventory->Find(_erid), "A'nın ZelkInventory modelinde de kılıç yok (13327)");
}

}

}
