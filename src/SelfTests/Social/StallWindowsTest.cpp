/*
 * Tests the two stall windows with the own player A at the mouse: in one scenario he buys from B
 * with a click, in the other he sells to B through the seller's window. B has no window here and
 * acts directly through his stall. Both scenarios first find a free place and keep it in _place,
 * then move seller and buyer there, and each step waits until the other side has seen the one
 * before. Stalls left over from an earlier run are ended before a place is chosen.
 */
#include "SelfTests/Social/StallWindowsTest.h"

#include "Engine/Ui/EventSystem.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkTrade.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/Trade/ZelkStallSellUi.h"
#include "UI/Trade/ZelkStallUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Economy::ZelkStall;
using Economy::ZelkStallMode;
using Economy::ZelkStallPlace;
using Engine::Routine;
using Engine::Seconds;

// Takes the first place that nobody owns and that has a position, or gives null. The pointer leads
// into the stall's own map, so a caller who needs it for longer has to copy the place.
const ZelkStallPlace* StallWindowsTest::FreePlace(const ZelkStall& stall)
{
    for (const auto& [_, place] : stall.Places)
        if (!place.HasOwner() && place.HasPosition())
            return &place;
    return nullptr;
}

Base::Vec2 StallWindowsTest::SellerPoint(const ZelkStallPlace& place)
{
    constexpr float nearEnough = 6;
    const Vec2 stand{place.PersonX, place.PersonZ};
    // For a place at (100, 50) whose stand reads (0, 0), the distance is about 112, and the seller
    // goes to (98, 46). A stand that is no number fails the comparison too and ends up there.
    return (stand - place.Pos()).Length() < nearEnough ? stand : place.Pos() - Vec2{2, 4};    // there may be none
}

// Each result goes both into the table and into the checks, so a failed row also makes the test
// fail.
void StallWindowsTest::Result(const std::string& step, bool ok, const std::string& detail)
{
    Row({step, ok ? "GEÇTİ" : "KALDI", detail});
    Check(ok, step + ": " + detail);
}

Routine StallWindowsTest::FindPlace()
{
    co_await Goto(1);
    co_await PB->Goto(1);
    co_await WaitFor([this] { return !A().Places.empty() && !B().Places.empty(); }, 8, "tezgâh yerleri");
    for (ZelkStall* const stall : {&A(), &B()}) {    // an earlier run may have ended before its own end
        const auto isOwn = [=](const auto& place) { return place.second.Owner == int32_t(stall->Link.SelfCrid); };
        // Either sign is enough to close: the stall's own mode, or a place that still names this
        // player as its owner. Only a player with neither is passed over. Both are looked at
        // because A and B each sell in one of the scenarios.
        if (stall->Mode == ZelkStallMode::None && std::ranges::none_of(stall->Places, isOwn))
            continue;
        stall->Link.Raw(Protocol::Game::FmiCmd::FMI_CTOS_ER_ENDSTALL, 0, Protocol::Game::NoPara, Protocol::Game::NoPara, {},
                        "eski tezgâhı kapat");
        // Leaves time for the answer before the list of places is read below.
        co_await Seconds(1.5);
    }
    if (const ZelkStallPlace* const place = FreePlace(B()))
        _place = *place;
    Check(_place.has_value(), Format("boş tezgâh yeri {0} (sahne {1}, {2} yer)", _place ? _place->ToString() : "",
                                     client->SceneId, B().Places.size()));
}

namespace {

/// B sells, and A buys with a click in the window.
class StallTest final : public StallWindowsTest {
    Routine Play() override;
    Routine OpenStall();
};

const Scenario::Entry<StallTest> buying(ZelkTradeAutoTest::SpecOf("-zelkStallTest"));

Routine StallTest::Play()
{
    Check(Ui().Stall && SA->Stall, "tezgâh alış penceresi + ZelkStall");
    if (!NeedsLegacyHud())
        co_return;
    co_await FindPlace();
    if (!_place)
        co_return;
    co_await PB->Tp(SellerPoint(*_place));
    co_await Tp(BuyerPoint(*_place));
    co_await OpenStall();
    co_await AddMoney(2000);

    const auto& click = Ui().StallClick;
    // Clicked half a unit beside the middle, so the place must also be found when the point isn't
    // exact.
    const bool isTaken = click && click->TryStall(_place->X + 0.5f, _place->Z - 0.5f);
    Check(isTaken, "A dünyada tezgâha tıkladı → '" + (click ? click->LastResult : "") + "'");
    const auto& window = Ui().Stall;
    co_await WaitFor([&] { return window->Open() && window->Shown > 0; }, 10, "alış penceresi");
    co_await Seconds(0.6);
    // B lays out a single sword, so exactly one good has to be shown, where the wait was content
    // with any.
    Check(window->Open() && window->Shown == 1, Format("alış penceresi: '{0}', {1} mal", window->Title->Text(), window->Shown));
    co_await Shot("ui_tezgah");

    const int32_t before = inventory->CountInBag(PeerGift);
    // Cells without a good are passed over, and only the first filled one is clicked, so one sword
    // is bought at most.
    for (const auto& cell : window->Cells)
        if (cell->good) {
            Engine::Ui::Click(&cell->MyNode());
            break;
        }
    // Compared with the count before the click, since A may own such swords already.
    co_await WaitFor([&] { return inventory->CountInBag(PeerGift) > before; }, 10, "A kılıcı aldı");
    Check(inventory->CountInBag(PeerGift) > before,
          Format("satın alma: A kılıç {0} → {1}", before, inventory->CountInBag(PeerGift)));
    Try(B().Close());
    co_await Seconds(1);
}

Routine StallTest::OpenStall()
{
    co_await GiveB(ZelkStall::LicenseExcelId);
    co_await GiveB(PeerGift);
    std::string why;
    if (!Taken(B().Rent(_place->Index), why))
        co_return Fail("B kirala: " + why);
    // Opening needs the rented place, so B waits until his own stall names it.
    co_await WaitFor([this] { return B().MyIndex == _place->Index; }, 10, "B kiraladı");
    ItemPtr sword;
    // Any sword will do; with several in the bag, the last one is taken.
    for (const ItemPtr& item : B().Items.Bag())
        if (item->ExcelId == PeerGift)
            sword = item;
    if (!sword || !Taken(B().Open("MacTezgah", {{sword, 1000}}), why))
        co_return Fail("B aç: " + why);
    // A can only click on a stall that his own client knows to be owned, whatever B's says.
    co_await WaitFor([this] { return A().Place(_place->Index).HasOwner(); }, 10, "A tezgâhı görüyor");
    co_await Seconds(1);
}

/// A sells through the window, and B buys.
class StallSellTest final : public StallWindowsTest {
    Routine Play() override;
    Routine Rent();
    Routine FillStall();
    Routine SellToB();
    UI::ZelkStallSellUi& Window() const { return *Ui().StallSell; }
};

const Scenario::Entry<StallSellTest> selling(ZelkTradeAutoTest::SpecOf("-zelkStallSellTest"));

Routine StallSellTest::Play()
{
    Check(Ui().StallSell && SA->Stall, "tezgâh satıcı penceresi + ZelkStall");
    if (!NeedsLegacyHud())
        co_return;
    co_await FindPlace();
    if (!_place)
        co_return;
    co_await Tp(SellerPoint(*_place));
    co_await PB->Tp(BuyerPoint(*_place));
    co_await EnsureItem(ZelkStall::LicenseExcelId);
    Chat(Format(".item {0}", PeerGift));
    Chat(Format(".item {0}", PeerGift));
    // Two swords are needed, as two are laid out later. Those he had before count as well.
    co_await WaitFor([this] { return inventory->CountInBag(PeerGift) >= 2; }, 10, "A kılıç");
    co_await Rent();
    co_await FillStall();
    co_await SellToB();

    // Closed by the window's own button, so both must follow: the stall has ended, and the window
    // is gone.
    Window().Press("kapat");
    co_await WaitFor([this] { return A().Mode == ZelkStallMode::None && !Window().Open(); }, 10,
                     "Kapat → tezgâh kapandı, pencere gitti");
}

/// By a click on the place, which first asks whether he means it.
Routine StallSellTest::Rent()
{
    const auto& click = Ui().StallClick;
    const bool isTaken = click && click->TryStall(_place->X, _place->Z);
    Check(isTaken, "A boş tezgâh yerine tıkladı → '" + (click ? click->LastResult : "") + "'");
    // The click only brings up the question. The answer must wait for it, because there is nothing
    // to agree to before.
    co_await WaitFor([] { return UI::ZelkMsgBallUi::ModalOpen(); }, 5, "kiralama sorusu");
    UI::ZelkMsgBallUi::AnswerPending(true);
    co_await WaitFor([this] { return Window().Open() && A().Mode == ZelkStallMode::Preparing; }, 10,
                     "kiralandı → satıcı penceresi");
}

Routine StallSellTest::FillStall()
{
    constexpr int32_t price = 1200;
    Window().SetName("MacSatis");
    Window().SetPrice(price);
    int32_t laid = 0;
    // Swords are laid out by the bag cell that shows them, up to two. One without a cell is passed
    // over and not counted.
    for (const ItemPtr& item : inventory->InPanel(Items::ZelkPanels::Bag))
        if (item->ExcelId == PeerGift && laid < 2)
            if (const auto cell = Ui().Items->FindCell(item->Panel, item->X, item->Y)) {
                cell->UseOrEquip();
                laid++;
            }
    co_await Redrawn();
    // The window is given time to redraw first, because the goods waiting to be sold and the goods
    // drawn are counted separately, and both must be 2.
    Check(Window().PendingCount() == 2 && Window().ShownGoods == 2,
          Format("sağ tık → mallara eklendi ({0}), birim {1}", Window().PendingCount(), Window().UnitPrice()));
    co_await Shot("ui_tezgah_hazirlik");
    Window().Press("aç");
    co_await WaitFor([this] { return A().Mode == ZelkStallMode::Open; }, 10, "tezgâh açıldı");
    co_await Seconds(0.6);
    Check(Window().ShownGoods == 2 && Base::Contains(Window().StateText(), "Açık"),
          Format("açık: '{0}', {1} mal", Window().StateText(), Window().ShownGoods));
}

Routine StallSellTest::SellToB()
{
    PB->Command(".freemoney 5000");
    // B needs the money, 5000 against a price of 1200, and must also see the stall as owned before
    // he can browse it.
    co_await WaitFor([this] { return B().Items.FreeMoney >= 5000 && B().Place(_place->Index).HasOwner(); }, 10,
                     "B tezgâhı görüyor");
    std::string why;
    if (!Taken(B().Browse(_place->Index), why))
        co_return Fail("B Browse: " + why);
    co_await WaitFor([this] { return B().BuyDialogOpen && !B().Browsing.empty(); }, 10, "B mallar");
    co_await Seconds(0.5);
    // The wait can end without any goods, and front() needs at least one.
    if (B().Browsing.empty())
        co_return;
    // A copy, since buying may change the list it comes from.
    const Economy::ZelkStallGood good = B().Browsing.front();
    if (!Taken(B().Buy(good), why))
        co_return Fail("B Buy: " + why);
    co_await WaitFor([this] { return !A().SellLog.empty(); }, 10, "satış (ItemSold)");
    co_await Seconds(0.5);
    const std::string log = Window().LogText();
    // The first test guards the access to SellLog[0]. The text in the window must then name the
    // buyer from that entry and show one piece sold.
    Check(!A().SellLog.empty() && Base::Contains(log, A().SellLog[0].BuyerName) && Base::Contains(log, "×1"),
          "satış günlüğü: '" + log + "'");
    co_await Shot("ui_tezgah_satis");
    // B stops browsing while the stall is still open; Play has A close it afterwards.
    Try(B().CloseBrowse());
}

}

}
