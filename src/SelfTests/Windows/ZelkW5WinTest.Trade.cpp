/*
 * Plays the trade window's side of a trade with no second player present. Requests, offers, locks
 * and points are put in through Test calls on the window and the trade, and the outcome is read
 * back from cells, labels, buttons and notice keys. TradeRequests, TradeBoxes and LocalTrade run
 * in that order from Steps, and TradeRequests expects the window closed at its start. LocalTrade
 * opens a trade, calls RefusalsDuringTrade while it is still open, and then closes it together
 * with the bag.
 */
#include "SelfTests/Windows/ZelkW5WinTest.h"

#include "Base/Text.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Windows/NoticeKeys.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/Trade/ZelkW5TradeWin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using UI::ZelkTradeUi;
using UI::ZelkNoticeOut::T;

namespace {

constexpr uint32_t Unused = UINT32_MAX - 255;    // ids that nobody has, upwards
// The highest of these is Unused + 16 = 4294967056, still 239 below UINT32_MAX, so the sums don't
// wrap round to small ids.
constexpr uint32_t FirstAsker = Unused, SecondAsker = Unused + 1, Partner = Unused + 15, PartnersItem = Unused + 16;

// Accepts the text as the table has it or as Up turns it, because a window may write its captions
// in capitals. Finding it anywhere among the box's texts is enough.
bool Says(const UI::Ref<UI::Box>& box, uint32_t text)
{
    const std::string shown = Eyes::Read(box->MyNode());
    return Base::Contains(shown, T(text)) || Base::Contains(shown, UI::ZelkW5Ui::Up(T(text)));
}

// A name that isn't in Buttons gives false, so a missing button fails the check in the same way as
// a hidden or usable one.
bool IsShownAndDead(const ZelkTradeUi& window, std::string_view name)
{
    const auto found = window.Buttons.find(name);
    return found != window.Buttons.end() && found->second->MyNode().Active() && !found->second->Usable();
}

}

Routine ZelkW5WinTest::TradeRequests()
{
    ZelkTradeUi& window = *Ui().Trade;
    Check(!window.Open() && window.Cells.size() == 20,
          Format("ticaret penceresi kurulu (kapalı), {0} hücre (5×2 + 5×2)", window.Cells.size()));
    // A button counts when either the window's own map or the frame's lookup knows it.
    for (const char* name : {"btnClose", "btnSelfMoney", "btnSelfLock", "btnSelfOk"})
        Check(window.Buttons.contains(name) || window.Win->Button(name), std::string("ticaret düğmesi ") + name);
    // The third request repeats the first, so the queue must hold 2 and not 3, and the question on
    // show must still be that of the first asker.
    window.TestRequest(FirstAsker, "Tuna");
    window.TestRequest(SecondAsker, "Sude");
    window.TestRequest(FirstAsker, "Tuna");
    co_await Frames(1);
    // The expected question is the table's text with the name filled in, taken through Shown so
    // that it is compared in the form in which AskText gives it.
    const std::string wanted = Game::ZelkTexts::Format(T(26452), {"Tuna"}).Shown();
    Check(
        window.AskOpen() && window.AskQueued() == 2 && window.AskShownFor() == FirstAsker && window.AskText() == wanted,
        Format("istek sorusu: '{0}', kuyruk {1} (aynı kişinin ikincisi yok; T.20 / T.29)", window.AskText(), window.AskQueued()));
    const std::string texts = Eyes::Read(window.AskRect->MyNode());
    // The captions have to come from the text table: 1333 must be there, and the two literal words
    // must not.
    Check(Says(window.AskRect, 1333) && !Base::Contains(texts, "Kabul") && !Base::Contains(texts, "Reddet"),
          "soru düğmeleri 1333 / 1334, uydurma «Kabul» / «Reddet» yok: " + Line(texts));
    co_await Shot("_ticaret_istek");
    // An asker left in the queue would keep the question box open into the next section.
    window.TestClearAsks();
    co_await Frames(1);
    Check(!window.AskOpen(), "kuyruk boşalınca soru kutusu gizli");
}

Routine ZelkW5WinTest::TradeBoxes()
{
    ZelkTradeUi& window = *Ui().Trade;
    window.OpenMoneyBox();
    co_await Frames(1);
    // Reads the fields afresh at each call. The first two start out empty, the third with 0.
    const auto field = [&](size_t i) { return window.MoneyBoxFields[i]->Text(); };
    Check(window.MoneyBoxOpen() && field(0).empty() && field(1).empty() && field(2) == "0" && Says(window.MoneyBoxRect, 2327),
          "para kutusu: başlık 2327, alanlar '" + field(0) + "' / '" + field(1) + "' / '" + field(2) + "' (T.14 / T.40)");
    Check(window.BoxOpen(), "kutu açıkken sohbet tuşu kapalı (QA TUR1 P2-4: BoxOpen)");
    // The value is in copper: 1 gold is 10000 and 1 silver is 100, so 1 / 2 / 3 gives 10000 + 200
    // + 3 = 10203. In the second row 250 silver is cut to 99, giving 9900, and the empty fields
    // count as zero.
    const struct {
        const char *Gold, *Silver, *Copper;
        int64_t Value;
        const char* Text;
    } sums[] = {{"1", "2", "3", 10203, "para kutusu değeri {0} bakır (1 altın 2 gümüş 3 bakır)"},
                {"", "250", "", 9900, "gümüş alanı 0-99'a kırpılır: {0}"}};
    for (const auto& sum : sums) {
        window.SetMoneyBoxFields(sum.Gold, sum.Silver, sum.Copper);
        Check(window.MoneyBoxValue() == sum.Value, Format(sum.Text, window.MoneyBoxValue()));
    }
    co_await Shot("_ticaret_para");
    window.EscPressed();
    co_await Frames(1);
    Check(!window.MoneyBoxOpen(), "ESC: para kutusu kapandı");
}

/// A trade without a partner: what both sides offer, lock and add is set by hand.
Routine ZelkW5WinTest::LocalTrade()
{
    constexpr int32_t potion = 412000;
    ZelkTradeUi& window = *Ui().Trade;
    Economy::ZelkTrade& trade = *ZelkTradeUi::Trade();
    Chat(Format(".item {0} 5", potion));    // a stack
    // Chat only sends the command, so the bag is watched until the items arrive. The stack is
    // needed again in RefusalsDuringTrade, which has to find something to split.
    co_await WaitFor([&] { return Inventory().CountInBag(potion) >= 5; }, 5, "istif çantada");
    const auto bag = Inventory().Bag();
    // The first item with a definition is offered; it need not be the potion.
    const auto offered = std::ranges::find_if(bag, [](const ItemPtr& item) { return item->Def() != nullptr; });
    if (offered == bag.end() || trade.IsOpen())
        co_return Fail("ticaret: çantada eşya yok ya da ticaret zaten açık");
    {
        // The cursor is tried before TestOpen, because during a trade BeginCursor must refuse with
        // 15365 and leave CursorMode off. A tap on oneself counts as taken, yet it only gives 6707
        // and ends the cursor.
        const NoticeKeys since;
        window.BeginCursor();
        const bool isOn = window.CursorMode, isTaken = window.CursorTap(client->Self);
        Check(isOn && isTaken && since.Has("15406:T.23") && since.Has("6707:T.24") && !window.CursorMode,
              "ticaret imleci: 15406, kendine tık 6707, imleç kapandı (15406:T.23, 6707:T.24)");
    }
    trade.TestOpen(Partner);
    co_await Seconds(0.6f);
    const NoticeKeys since;
    window.BeginCursor();
    Check(since.Has("15365:T.22") && !window.CursorMode, "ticaret açıkken Alt+X: 15365, imleç yok (T.22)");
    Check(window.Open() && Ui().Items->BagOpen(), "ticaret açılınca pencere ve çanta açık (yerel durum)");

    // The partner offers a copy with an id of its own, so the two sides don't hold the same object
    // and the search through the cells below can tell them apart.
    const ItemPtr partners = (*offered)->Clone();
    partners->Erid = PartnersItem;
    // True stands for one's own side. The locks are set to own yes, partner no, and the points to
    // own 5, partner 7; the curtain, button and label checks below rely on these values.
    trade.TestOffer(true, *offered, 0, 0);
    trade.TestOffer(false, partners, 1, 0);
    trade.TestSetLocks(true, false);
    trade.TestSetPoints(5, 7);
    co_await Frames(2);
    // Only the second generation has this skin. The checks after this block that go through window
    // hold for both.
    if (const auto* const skin = Win<UI::ZelkW5TradeWin>(); !IsLegacy() && skin) {
        Check(skin->CloseIsTextless && skin->MyCurtain()->Color() == UI::ZelkW5TradeWin::CurtainColor,
              "W5 ticaret kaplaması: yazısız X, iki ızgarada yeşil perde 0x2600ff91 (T.4 / T.12)");
        Check(skin->MyCurtain()->Active() && !skin->PeerCurtain()->Active(),
              "kendi kilidi: yalnız kendi ızgarasında yeşil perde (T.12)");
        // The window must end where the open bag begins and be centred vertically within 3 pixels:
        // at a height of 1080 its centre lies between 537 and 543.
        const auto place = Judges::ScreenRect(skin->Rect());
        const auto bagPlace = Judges::ScreenRect(Win<UI::ZelkW5BagWin>()->HitRect());
        Check(place.Right() <= bagPlace.X && std::abs(place.Center().Y - float(height) / 2) <= 3
                  && Judges::IsOnScreen(skin->Rect()),
              "ticaret: açık çantanın solunda " + Judges::Text(place) + " (U4 kit v2)");
        Check(window.ShowsPressed("btnSelfLock") && !window.ShowsPressed("BTNBARGAINERLOCK"),
              "kilit düğmesi kit «basılı» görünümde (yalnız kendi; P2-6)");
        const Judges::Texts texts = Judges::TextsIn(*skin->Rect());
        Check(texts.Faults.empty(), "ticaret: yazılar pencerede, kesik yok" + Judges::Named(texts.Faults));
        co_await Shot("_ticaret");
    }
    Check(window.MyPointLabel->ShownText() == "5" && window.PeerPointLabel->ShownText() == "7"
              && IsShownAndDead(window, "BN_OTHERTONGBAO") && IsShownAndDead(window, "bn_mytongbao"),
          Format("puan yarısı: kendi '{0}', karşı '{1}', iki puan düğmesi görünür ve pasif (QA TUR1 P1)",
                 window.MyPointLabel->ShownText(), window.PeerPointLabel->ShownText()));
    Check(IsShownAndDead(window, "BTNBARGAINERMONEY"), "karşı para düğmesi görünür ve pasif (T.6)");
    if (const auto* const bagWindow = Win<UI::ZelkW5BagWin>(); !IsLegacy() && bagWindow) {
        // An offered item keeps its place in the bag, so its own panel and coordinates still lead
        // to the cell. Grey is recognised by a red part below 0.6.
        const Ref<UI::ZelkItemCell> own = Ui().Items->FindCell((*offered)->Panel, (*offered)->X, (*offered)->Y);
        Check(own && own->icon->Color().R < 0.6f, "teklifteki eşya çantada gri (T.54)");
    }

    const auto cell = std::ranges::find_if(window.Cells, [&](const auto& one) { return !one->mine && one->item == partners; });
    if (cell == window.Cells.end()) {
        Fail("karşı hücrede teklif görünmüyor");
    } else {
        // The hover is made by calling the cell's handlers directly, not by moving a pointer.
        // PointerLeft is the counterpart that ends it after the picture.
        Engine::Ui::PointerEvent pointer;
        (*cell)->PointerEntered(pointer);
        co_await Frames(1);
        Check(Base::Contains(TipText(), partners->Name()), "karşı hücre ipucu: tam eşya ipucu '" + First(TipText()) + "' (T.4)");
        co_await Shot("_ticaret_acik");
        (*cell)->PointerLeft(pointer);
    }
    window.OpenPointBox();
    co_await Frames(1);
    Check(window.PointBoxOpen() && window.PointBoxField->Text() == "0" && Says(window.PointBoxRect, 25603),
          "puan kutusu: başlık 25603, ilk değer '" + window.PointBoxField->Text() + "' (T.15 / T.40)");
    co_await Shot("_ticaret_puan");
    // One Escape may close only the topmost box. The trade has to survive it, since the refusals
    // that follow need it open.
    window.EscPressed();
    co_await Frames(1);
    Check(!window.PointBoxOpen() && window.Open(), "ESC: önce puan kutusu kapandı, ticaret açık");
    // Must come before TestClose: each refusal depends on the trade being open, and the first also
    // on this item being on offer.
    co_await RefusalsDuringTrade(*offered);
    trade.TestClose();
    co_await Frames(2);
    Check(!window.Open(), "yerel ticaret durumu kapandı");
    Ui().Items->CloseAll();
}

/// Who trades stands still, and keeps what he offers where it is.
Routine ZelkW5WinTest::RefusalsDuringTrade(ItemPtr offered)
{
    const NoticeKeys since;
    std::string why;
    // Two kinds of refusal are told apart here. Silent ones are recognised by the rule's tag in
    // why, the others by the notice key that they leave behind.
    Check(!Taken(Inventory().Move(offered, offered->Panel, 7, 9), why) && Base::Contains(why, "T.54"),
          "teklifteki eşya çantada taşınmaz (sessiz): " + why);
    // The target is 2 units beside the avatar, so the request asks for a real step and not for the
    // place where it already stands.
    const Engine::Vec3 here = client->Self->MyNode().WorldPosition();
    Check(!Taken(client->RequestMoveTo(Game::Errand::Walk, here + Engine::Vec3{2, 0, 0}), why) && Base::Contains(why, "T.55"),
          "ticaret açıkken yürüme yok (sessiz): " + why);
    Skills::ZelkSkills& skills = *Skills::ZelkSkills::Instance;
    Check(!Taken(skills.Use(0), why) && since.Has("18475:T.55"), "ticaret açıkken beceri: 18475 uyarısı (T.55)");
    const auto bag = Inventory().Bag();
    // Splitting 1 off needs a count of at least 2. The test against end comes first in the
    // condition, so without a stack the check fails before the iterator is dereferenced.
    const auto stack = std::ranges::find_if(bag, [](const ItemPtr& item) { return item->Count > 1; });
    Check(stack != bag.end() && !Taken(Inventory().Split(*stack, 1), why) && since.Has("10885:T.54"),
          "ticaret açıkken bölme: 10885 uyarısı (T.54)");
    co_await Frames(1);
}

}
