/*
 * Prepares the player trade test, picks its scenario from the command line and holds the steps
 * that the scenarios share. Play chooses an item for each side and then runs FixPotions, TradeQa
 * or Basic. OpenTrade, Offer and Agree take a trade from the request to its end: A acts through
 * the trade window and the bag cells, while B is driven directly through its trade object. What
 * was swapped is then traced by Erid.
 */
#include "SelfTests/Social/PlayerTradeTest.h"

#include "Engine/Core/Application.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkTrade.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
namespace Application = Engine::Application;

namespace {
const Scenario::Entry<PlayerTradeTest> playerTradeTest(ZelkTradeAutoTest::SpecOf("-zelkTradeTest"));
}

Economy::ZelkTrade& PlayerTradeTest::A() const { return *SA->Trade; }
Economy::ZelkTrade& PlayerTradeTest::B() const { return *SB->Trade; }
UI::ZelkTradeUi& PlayerTradeTest::Window() const { return *Ui().Trade; }

Routine PlayerTradeTest::Play()
{
    // The sword mode creates nothing and relies on what already lies in both bags.
    if (!Swords()) {
        co_await EnsureItem(Potion);
        co_await GiveB(PeerGift);
    }
    // FixPotions picks its own stacks, so it branches off before _goods and _gift are chosen.
    if (const std::string spec = Application::Argument("-zelkTradeFixPot"); !spec.empty())
        co_return co_await FixPotions(spec);
    // In sword mode both sides offer the same kind of item, so the kind can't tell the two apart;
    // the Erids stored below can.
    _goods = inventory->FirstInBag(Swords() ? PeerGift : Potion);
    const std::vector<ItemPtr> gifts = StacksOf(SB->Trade->Items.Bag(), PeerGift);
    if (!_goods || gifts.empty())
        co_return Fail(Format("{0} yok{1}",
                              _goods ? Format("B'de {0}", PeerGift) : Format("A'da {0}", Swords() ? PeerGift : Potion),
                              Swords() ? " (kılıç kipi hiçbir şey oluşturmaz)" : ""));
    _gift = gifts.front();
    _goodsErid = _goods->Erid;
    _giftErid = _gift->Erid;
    co_await (Application::HasArgument("-zelkTradeQa") ? TradeQa() : Basic());
}

// The texts are taken by value because callers pass temporaries and the coroutine uses them after
// it has been suspended. It may return without an open trade, so callers check Window().Open()
// afterwards.
Routine PlayerTradeTest::OpenTrade(std::string what, std::string shot)
{
    co_await Seconds(2.5);    // the same player is not asked again at once
    std::string why;
    // B asks, so that the question box appears on A's side, where the window is tested.
    if (!Taken(B().Request(SA->Link.SelfCrid), why))
        co_return Fail(what + ": B istek: " + why);
    co_await WaitFor([this] { return Window().AskOpen(); }, 10, what + ": A'da ticaret sorusu");
    Check(Base::Contains(Window().AskText(), NameB()), "A: '" + Window().AskText() + "' soru kutusu");
    if (!shot.empty())
        co_await Shot(shot);
    Window().AnswerAsk(true);
    co_await WaitFor([this] { return Window().Open() && B().IsOpen(); }, 10, what + ": ticaret penceresi açık (iki taraf)");
}

void PlayerTradeTest::Offer(const ItemPtr& item)
{
    // Uses the item's bag cell, so the bag must have a cell at the item's place. It doesn't wait;
    // callers poll MyShown for the result.
    if (const auto cell = Ui().Items->FindCell(item->Panel, item->X, item->Y))
        cell->UseOrEquip();
    else
        Fail("çantada hücresi yok: " + item->ToString());
}

Routine PlayerTradeTest::Agree(std::string what)
{
    // Waits until B has as many items on view as A has offered. Locking sooner would be undone
    // when the offer arrives.
    co_await WaitFor([this] { return B().PeerOffer.size() == A().MyOffer.size(); }, 6,
                     what + ": B teklifi görüyor");    // it unlocks him
    Window().ToggleLock();
    Try(B().Lock());
    // Confirming starts only after both locks are known.
    co_await WaitFor([this] { return A().MyLocked && A().PeerLocked && B().PeerLocked; }, 10, what + ": iki taraf kilitli");
    Window().ToggleConfirm();
    Try(B().Confirm());
    co_await WaitFor([this] { return !Window().Open(); }, 15, what + ": tamamlandı");
}

// Works on its own copy of the bag and keeps the order, so front() is the first such stack; the
// result is empty if there is none.
std::vector<PlayerTradeTest::ItemPtr> PlayerTradeTest::StacksOf(std::vector<ItemPtr> bag, int32_t excelId)
{
    std::erase_if(bag, [=](const ItemPtr& item) { return item->ExcelId != excelId; });
    return bag;
}

Routine PlayerTradeTest::Basic()
{
    // Value of LastResult for a completed trade.
    constexpr int32_t done = 2;
    co_await OpenTrade("takas");
    if (!Window().Open())
        co_return;
    Offer(_goods);
    std::string why;
    if (!Taken(B().AddItem(_gift), why))
        Fail("B teklif: " + why);
    co_await WaitFor([this] { return Window().MyShown == 1 && Window().PeerShown == 1; }, 10, "iki teklif görünüyor");
    Check(Window().MyShown == 1 && Window().PeerShown == 1,
          Format("teklifler: A {0}, B {1}", Window().MyShown, Window().PeerShown));
    co_await Shot("ui_ticaret");
    co_await Agree("takas");
    // The closed window alone doesn't prove the swap, so the items are awaited in their new bags.
    co_await WaitFor([this] { return inventory->Find(_giftErid) && SB->Trade->Items.Find(_goodsErid); }, 10,
                     "A, B'nin eşyasını aldı");
    Check(inventory->Find(_giftErid) && !inventory->Find(_goodsErid) && A().LastResult == done,
          Format("takas: A'nın iksiri (ERID {0}) B'de, B'nin kılıcı (ERID {1}) A'da (sonuç {2})", _goodsErid, _giftErid,
                 A().LastResult));
}

}
