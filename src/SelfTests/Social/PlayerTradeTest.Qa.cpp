/*
 * Plays the strict trade scenario: a refused request while a shop is open, then three trades. The
 * first clips money, tests locks and confirmations and swaps the goods; the second is ended by
 * Escape; the third hands everything back, so that the snapshots taken at the start must match
 * again at the end. The steps depend on their order: ClipMoney stores _freeA, _freeB and _gold,
 * which the later checks and the return trade use, and each lock step starts from the flags the
 * one before it left.
 */
#include "SelfTests/Social/PlayerTradeTest.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Trade/ZelkTrade.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/Trade/ZelkW5TradeWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;

namespace {
constexpr int32_t Done = 2;    // the result of a trade
}

/// Three trades: one with all its rules, one that the Escape key ends, and one that gives everything back.
Routine PlayerTradeTest::TradeQa()
{
    co_await AddMoney(20000);
    // Taken after AddMoney, so the money given for the test doesn't count as a change.
    const std::string a = SnapA(), b = SnapB();
    co_await RefuseInShop();
    co_await OpenTrade("ticaret 1", "u4_canli_r4_istek");
    if (!Window().Open())
        co_return;
    // A offers through the window as a player would, while B's side is driven directly on its
    // trade object.
    Offer(_goods);
    Try(B().AddItem(_gift));
    co_await WaitFor([this] { return Window().MyShown == 1 && Window().PeerShown == 1; }, 10, "iki teklif görünüyor");
    co_await ClipMoney();
    co_await CheckLocked();
    co_await UnlockAfterConfirm();
    co_await ConfirmAlone();
    co_await CloseByEscape();
    co_await TradeBack();

    // Shows the old and new snapshot only if they differ.
    const auto unchanged = [this](std::string_view who, const std::string& before, const std::string& now) {
        Check(now == before,
              Format("{0} net değişim yok ({1})", who, now == before ? "aynı" : "önce " + before + " / sonra " + now));
    };
    unchanged("A", a, SnapA());
    unchanged("B", b, SnapB());
}

Routine PlayerTradeTest::RefuseInShop()
{
    const auto& ui = Ui();
    const Items::ZelkShopRow* const row = Items::ZelkItemDb::ShopRow(0);
    Check(row && ui.Shop, "dükkân satırı");
    // Without a shop row or a shop window this step ends, but the three trades still run.
    if (!row || !ui.Shop)
        co_return;
    inventory->OpenRemoteShop(row->Group);
    co_await WaitFor([&] { return ui.Shop->Open(); }, 6, "dükkân açıldı");
    ui.Items->OpenBag();
    std::string why;
    // Here A asks B, the reverse of OpenTrade, because the refusal has to come back to A, who has
    // the shop open.
    if (!Taken(A().Request(PB->SelfCrid), why))
        Fail("A istek: " + why);
    co_await WaitFor([this] { return B().PendingRequestFrom != 0; }, 10, "B'de A'nın isteği");
    Try(B().Refuse());
    co_await WaitFor([this] { return A().RequestedTo == 0; }, 10, "A: ret geldi");
    co_await Seconds(0.5);
    // A refused request must not disturb A's screen: shop and bag stay open and no trade window
    // appears.
    Check(ui.Shop->Open() && inventory->Shop && ui.Items->BagOpen() && !Window().Open(),
          Format("istek reddedildi → dükkân {0}, çanta {1} açık kaldı (QA1 #1)", ui.Shop->Open(), ui.Items->BagOpen()));
    // Shop and windows are closed again so that the first trade starts from a plain screen.
    inventory->CloseShop();
    co_await WaitFor([this] { return !inventory->Shop; }, 6, "dükkân kapandı");
    ui.Items->CloseAll();
    co_await NextFrame();
}

Routine PlayerTradeTest::ClipMoney()
{
    constexpr int64_t tooMuch = 1000000;
    constexpr int32_t price = 12345;
    // The free money of both before the trade; ConfirmAlone works out the expected amounts from
    // it.
    _freeA = inventory->FreeMoney;
    _freeB = SB->Trade->Items.FreeMoney;
    // Asks for a million more than A has free. With 20000 free, 1020000 is asked for and 20000
    // must be offered. The sum is made in 64 bits and capped below INT32_MAX.
    Try(A().SetMoney(std::min<int64_t>(_freeA + tooMuch, INT32_MAX - 1)));
    co_await WaitFor([this] { return B().PeerMoney == _freeA; }, 6, "B karşı parayı görüyor");
    Check(A().MyMoney == _freeA && B().PeerMoney == _freeA,
          Format("fazla para kırpıldı (T.41): istenen {0} → {1} (serbest {2}), B görüyor {3}", _freeA + tooMuch, A().MyMoney,
                 _freeA, B().PeerMoney));
    // Going back to 0 shows that an offer can also be lowered, and that B is told of it.
    Try(A().SetMoney(0));
    co_await WaitFor([this] { return B().PeerMoney == 0; }, 6, "para geri 0");
    Check(A().MyMoney == 0 && B().PeerMoney == 0, "para teklifi 0'a döndü");
    // At most 12345, or all that A has free if that is less. The check wants more than 0, because
    // an offer of 0 would look the same as the one just withdrawn.
    _gold = int32_t(std::min<int64_t>(_freeA, price));
    Try(A().SetMoney(_gold));
    co_await WaitFor([this] { return B().PeerMoney == _gold; }, 6, "B A'nın altın teklifini görüyor");
    Check(_gold > 0 && A().MyMoney == _gold && B().PeerMoney == _gold,
          Format("altın teklifi {0} bakır, B görüyor {1}", _gold, B().PeerMoney));
    co_await Seconds(0.5);
    co_await Shot("u4_canli_r1_ticaret");
}

Routine PlayerTradeTest::CheckLocked()
{
    std::string why;
    Window().ToggleLock();
    Try(B().Lock());
    co_await WaitFor([this] { return A().MyLocked && A().PeerLocked && B().MyLocked && B().PeerLocked; }, 10,
                     "iki taraf kilitli");
    co_await Frames(2);
    // One more than the present offer, so that a change that got through would show up in the
    // amounts on either side.
    const bool isChanged = Taken(A().SetMoney(_gold + 1), why);
    // Gives a wrongly sent change time to reach B before B's view is checked.
    co_await Seconds(1);
    Check(!isChanged && A().MyMoney == _gold && B().PeerMoney == _gold && A().MyLocked && B().PeerLocked,
          Format("kilitliyken para değişmedi («{0}»), B {1}, kilitler duruyor", why, B().PeerMoney));

    const auto windows = UI::ZelkW5Windows::Instance;
    // This check is made only if the newer window exists; otherwise it is passed over.
    if (const auto* const newer = windows ? windows->Find<UI::ZelkW5TradeWin>() : nullptr) {
        const auto money = newer->Buttons.find("btnSelfMoney");
        Check(money != newer->Buttons.end() && !money->second->button->Interactable(),
              "kilitliyken ALTIN GİR devre dışı görünüyor");
    }
    // The flags were awaited above; this looks at what the window draws from them.
    const bool own = Window().ShowsPressed("btnSelfLock"), peers = Window().ShowsPressed("BTNBARGAINERLOCK"),
               confirms = Window().ConfirmButtonsShown();
    Check(own && peers && confirms,
          Format("kilit basılı görünüyor: kendi {0}, karşı {1}; onay düğmeleri {2}", own, peers, confirms));
}

Routine PlayerTradeTest::UnlockAfterConfirm()
{
    // Only B confirms, so the trade stays open and A can still unlock.
    Try(B().Confirm());
    co_await WaitFor([this] { return A().PeerConfirmed; }, 10, "A: karşı onayladı");
    co_await Frames(2);
    Check(Window().ShowsPressed("btnBargainerOk"), "karşının ONAY'ı basılı görünüyor (QA2 N2)");
    co_await Shot("ui_ticaret_qa_karsi_onay");
    co_await Shot("u4_canli_r2_kilit");
    // The same toggle that locked now unlocks. It must clear all four flags on both sides, B's
    // confirmation included.
    Window().ToggleLock();
    co_await WaitFor([this] { return !B().PeerLocked; }, 10, "B: A'nın kilidi açıldı");
    co_await Seconds(0.5);
    const auto flags = [](const Economy::ZelkTrade& trade) {
        return Format("{0}/{1}/{2}/{3}", trade.MyLocked, trade.PeerLocked, trade.MyConfirmed, trade.PeerConfirmed);
    };
    const auto isClear = [](const Economy::ZelkTrade& trade) {
        return !trade.MyLocked && !trade.PeerLocked && !trade.MyConfirmed && !trade.PeerConfirmed;
    };
    Check(isClear(A()) && isClear(B()) && !Window().ConfirmButtonsShown(),
          Format("onaydan sonra kilit açma → iki taraf sıfır (A {0}, B {1}); onay düğmeleri gizli", flags(A()), flags(B())));
}

/// What B confirmed before the unlocking counts no more.
Routine PlayerTradeTest::ConfirmAlone()
{
    // Both lock again, since the step before left no locks.
    Window().ToggleLock();
    Try(B().Lock());
    co_await WaitFor([this] { return A().MyLocked && A().PeerLocked; }, 10, "yeniden iki taraf kilitli");
    Window().ToggleConfirm();
    // A trade that must not complete can't be polled for, so this leaves it enough time to go
    // wrong.
    co_await Seconds(2.5);
    Check(Window().Open() && B().IsOpen() && A().LastResult != Done,
          Format("yalnız A onayladı → ticaret tamamlanmadı (B'nin eski onayı sayılmadı), sonuç {0}", A().LastResult));
    // A fresh confirmation from B is what completes the trade now.
    Try(B().Confirm());
    co_await WaitFor([this] { return !Window().Open(); }, 15, "ticaret 1 tamamlandı");

    const auto& itemsB = SB->Trade->Items;
    co_await WaitFor([&] { return inventory->Find(_giftErid) && itemsB.Find(_goodsErid); }, 10, "eşyalar yer değiştirdi");
    // Each item must be gone from its old bag as well as present in the new one.
    Check(A().LastResult == Done && !inventory->Find(_goodsErid) && !itemsB.Find(_giftErid),
          Format("takas: A'nın {0} (ERID {1}) B'de, B'ninki (ERID {2}) A'da; A'da {3} {4} (sonuç {5})",
                 Swords() ? "kılıcı" : "iksiri", _goodsErid, _giftErid, PeerGift, inventory->CountInBag(PeerGift),
                 A().LastResult));
    // With 20000 and 15000 free and 12345 in gold, A must end with 7655 and B with 27345. The
    // money has its own wait because it may arrive apart from the items.
    const auto isPaid = [&] { return inventory->FreeMoney == _freeA - _gold && itemsB.FreeMoney == _freeB + _gold; };
    co_await WaitFor(isPaid, 8, "altın el değiştirdi");
    Check(isPaid(), Format("altın: A serbest {0} → {1}, B serbest {2} → {3} ({4} bakır)", _freeA, inventory->FreeMoney, _freeB,
                           itemsB.FreeMoney, _gold));
    co_await Seconds(1);
}

Routine PlayerTradeTest::CloseByEscape()
{
    co_await OpenTrade("ticaret 2 (ESC)");
    if (!Window().Open())
        co_return;
    // Only the difference from this count matters, so earlier cancels don't disturb the checks.
    const int32_t cancels = A().CancelsSent;
    Window().OpenMoneyBox();
    co_await NextFrame();
    Check(Window().MoneyBoxOpen(), "para kutusu açık");
    co_await Shot("u4_canli_r3_para");
    // The first Escape belongs to the money box: it closes that alone and sends no cancel.
    Window().EscPressed();
    co_await NextFrame();
    Check(!Window().MoneyBoxOpen() && Window().Open() && A().CancelsSent == cancels,
          "ESC 1: yalnız para kutusu kapandı, ticaret açık");
    // Two presses in the same frame and a third one a frame later must still send a single cancel,
    // hence cancels + 1 below.
    Window().EscPressed();
    Window().EscPressed();
    co_await NextFrame();
    Window().EscPressed();
    co_await WaitFor([this] { return !Window().Open() && !B().IsOpen(); }, 10, "ESC → iki tarafta ticaret kapandı");
    Check(A().CancelsSent == cancels + 1, Format("ESC 2-4: tek iptal (4235 {{8}}) gitti ({0})", A().CancelsSent - cancels));
    co_await Seconds(1);
}

Routine PlayerTradeTest::TradeBack()
{
    co_await OpenTrade("ticaret 3 (geri)");
    // After the first trade the gift is with A and the goods are with B, so each is looked up on
    // the other side from where it began.
    const ItemPtr gift = inventory->Find(_giftErid), goods = SB->Trade->Items.Find(_goodsErid);
    if (!Window().Open() || !gift || !goods)
        co_return Fail("geri takas yapılamadı");
    Offer(gift);
    Try(B().AddItem(goods));
    // B pays back the same amount, which evens out the money as well as the items.
    Try(B().SetMoney(_gold));
    co_await WaitFor([this] { return A().PeerMoney == _gold; }, 6, "geri: A B'nin altınını görüyor");
    co_await WaitFor([this] { return Window().MyShown == 1 && Window().PeerShown == 1; }, 10, "geri teklifler");
    co_await Agree("geri");
    co_await Seconds(1.5);
    Check(inventory->Find(_goodsErid) && SB->Trade->Items.Find(_giftErid),
          Format("geri takas: {0} sahiplerine döndü (A {1}, B {2})", Swords() ? "kılıçlar" : "eşyalar", _goodsErid, _giftErid));
}

}
