/*
 * Plays a whole trade at a player's stall with two characters on a running server: A rents a
 * place, prices three swords and opens, and B browses and buys. Play runs the stages in order and
 * stops early when there is no place or the stall doesn't reach the mode that the next stage
 * needs. The place found at the start and the stall window are shared by the stages, and what is
 * left on the stall passes from one to the next, so their order can't be changed freely. Purchases
 * are judged by comparing the money, points, swords and sale log of both sides before and after.
 * Two switches choose how the run ends; without them it finishes with a purchase in the points
 * shop.
 */
#include "Base/EnumName.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/PointerEvent.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/NpcTalk.h"
#include "SelfTests/Social/StallWindowsTest.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Economy::ZelkStallGood;
using Economy::ZelkStallMode;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using UI::ZelkCursorItem;
using UI::ZelkMsgBallUi;
using Offered = UI::ZelkW5StallSeller::Entry;

namespace {

/// A sells swords at his own stall, for money and for points, and B buys them. What is left is taken back before the stall
/// closes; or it waits in the store, since the bag is full by then ("-zelkTezgahDepo"); or B buys that too ("-zelkTezgahHepsi").
class ZelkW5CanliTezgahTest final : public StallWindowsTest {
    Routine Play() override;
    Routine Prepare();
    Routine MoneyTips();
    Routine Rent();
    Routine Price();
    Routine OpenStall();
    Routine Browse(size_t goods, std::string step, Condition isRight);
    Routine SellForMoney();
    Routine SellForPoints();
    Routine ReadLog();
    Routine ChangePrice();
    Routine SellOut();
    Routine TakeBack();
    Routine Close();
    Routine Store();
    Routine Mall();

    // Prices are in the smallest coin: 100 make a silver, 10000 a gold. So 10203 is 1 gold, 2
    // silver and 3 copper, and 50 silver are 5000. Price and ChangePrice type the same amounts as
    // separate digits, so both must be changed together.
    static constexpr int32_t Sword = PeerGift, Silver50 = 5000, Silver70 = 7000, FirstPrice = 10203, PointPrice = 5;
    // Set at the start of Play, which ends at once without it; the other stages use it unchecked.
    Engine::Ref<UI::ZelkW5StallUi> ui;
    Routine Press(const char* button)
    {
        co_await Hands::Click(ui->ButtonOf(button));
        co_await Frames(1);
    }
    Routine TypePrice(std::string_view gold, std::string_view silver, std::string_view copper, std::string_view points = {});
    Routine ShowOwn();
    Routine Edit();
    const ZelkStallGood* OnSale(int32_t money, int32_t points = 0) const;    // to B; null: it isn't
    Routine Buy(int32_t money, int32_t points, std::string what);
    std::string Mode() const { return Base::EnumName(A().Mode); }
    int32_t SwordsOfB() const { return B().Items.CountInBag(Sword); }
    int64_t PointsOf(Systems::ZelkSystemSet& player) const { return player.Shop->TongBao; }
    std::string Goods() const;    // as B sees them
};

const Scenario::Entry<ZelkW5CanliTezgahTest> w5CanliTezgahTest({.Switch = "-zelkW5CanliTezgah",
                                                                .Tag = "[W5-CANLI-TEZGAH]",
                                                                .Report = "log.txt",
                                                                .Form = ReportForm::Lines,
                                                                .Pictures = "{0:00}_{1}.png",
                                                                .Folder = "c_canli_tezgah",
                                                                .Table = "tablo.tsv",
                                                                .Width = 1920,
                                                                .Height = 1080,
                                                                .LogInSeconds = 120,
                                                                .MostSeconds = 600});

// One good as cell, money and points: "0: 10203/0" is cell 0 for 10203 in money and no points.
std::string Tell(const std::vector<Offered>& goods)
{
    std::vector<std::string> texts;
    for (const Offered& good : goods)
        texts.push_back(Format("{0}: {1}/{2}", good.Cell, good.Money, good.Point));
    return Base::Join(texts, ", ");
}

}

Routine ZelkW5CanliTezgahTest::Play()
{
    co_await Await([] { return bool(UI::ZelkW5StallUi::Instance); }, 10);
    ui = UI::ZelkW5StallUi::Instance;
    Result("hazırlık: W5 tezgâh penceresi", bool(ui),
           Format("A '{0}' sv {1}, sahne {2}", client->Self->displayName, A().Items.Level, client->SceneId));
    if (!ui)
        co_return;
    co_await FindPlace();
    if (!_place)
        co_return;
    co_await Prepare();
    co_await MoneyTips();
    co_await Rent();
    // Prices can be given only while the stall is being prepared, so a failed rent ends the run
    // here rather than failing each later stage.
    if (A().Mode != ZelkStallMode::Preparing)
        co_return;
    co_await Price();
    co_await OpenStall();
    if (A().Mode != ZelkStallMode::Open)
        co_return;
    co_await Browse(3, "4 B göz at (13015 + 13179)", [this] { return OnSale(FirstPrice) && OnSale(0, PointPrice); });
    // Give one of these at a time. SellOut expects a single sword to be left, but
    // "-zelkTezgahDepo" skips the points sale and so leaves two.
    const bool sellsAll = Engine::Application::HasArgument("-zelkTezgahHepsi");
    const bool stores = Engine::Application::HasArgument("-zelkTezgahDepo");
    co_await SellForMoney();
    if (!stores)    // which is to get two things
        co_await SellForPoints();
    co_await ReadLog();
    co_await ChangePrice();
    // The stall is gone once its last good is sold, so there is nothing to take back or to close.
    if (sellsAll) {
        co_await SellOut();
        co_return;
    }
    // With the store switch the two swords must stay on the stall until it closes, since only what
    // is still there can end up in the store.
    if (!stores)
        co_await TakeBack();
    co_await Close();
    co_await (stores ? Store() : Mall());
}

Routine ZelkW5CanliTezgahTest::Prepare()
{
    co_await Tp(SellerPoint(*_place));
    co_await PB->Tp(BuyerPoint(*_place));
    co_await EnsureItem(Economy::ZelkStall::LicenseExcelId);
    // The count is kept here and not read from the bag again, as the swords arrive only after the
    // server has answered. With 1 held, two commands go out.
    for (int32_t held = inventory->CountInBag(Sword); held < 3; held++)
        Chat(Format(".item {0}", Sword));
    // Enough for the dearest run: B pays 10203 and 7000 in money, and 5 points.
    PB->Command(".freemoney 100000");
    PB->Command(".tongbao 50");
    Chat(".tongbao 1");
    const auto isReady = [this] { return inventory->CountInBag(Sword) >= 3 && B().Items.FreeMoney == 100000; };
    co_await Await(isReady, 10);
    Result("hazırlık: GM", isReady(),
           Format("{0}; {1}; mağaza A {2}, B {3}", SnapA(), SnapB(), Base::EnumName(SA->Shop->Server),
                  Base::EnumName(SB->Shop->Server)));
}

/// Each amount that has a tooltip tells itself in words, in whatever window it stands.
Routine ZelkW5CanliTezgahTest::MoneyTips()
{
    // Gold, silver and copper all differ, 12, 34 and 56, so a tooltip that mixes them up can't
    // pass.
    constexpr int64_t differentCoins = 123456;
    constexpr uint32_t inWords = 92418;
    constexpr bool withHidden = true;
    Chat(Format(".freemoney {0}", differentCoins));
    Ui().Items->ToggleBag();
    const auto* const bag = UI::ZelkW5Windows::Instance->Find<UI::ZelkW5BagWin>();
    // The tooltips are read only after the new amount has reached the bag. A row below zero has no
    // amount yet, and the loop skips such rows.
    co_await WaitFor([&] { return bag->FreeRow->Value == differentCoins && bag->BoundRow->Value >= 0; }, 6, "çantada para");
    std::vector<std::string> tips, wrong;
    for (const auto& row : Engine::FindAll<UI::ZelkW5MoneyRow>(withHidden)) {
        const auto tip = row->MyNode().Find<UI::ZelkW5TipOn>();
        if (!tip || row->Value < 0)
            continue;
        std::string wanted = Game::ZelkTexts::Get(inWords);
        // For 123456 the places become 12, 34 and 56. Gold is not cut at 100, so 1234567 gives
        // 123, 45 and 67.
        for (const auto& [place, coins] :
             {std::pair("&001", row->Value / 10000), {"&002", row->Value / 100 % 100}, {"&003", row->Value % 100}})
            wanted = Base::Replace(wanted, place, std::to_string(coins));
        // The wanted text is brought to the form a player sees, as a rich tooltip is below, so
        // that markup makes no difference to the comparison.
        wanted = Game::ZelkTexts::Format(wanted).Shown();
        const std::string text = tip->text ? tip->text() : tip->richText ? tip->richText().Shown() : "";
        (text == wanted ? tips : wrong).push_back(Format("{0} → «{1}»", row->Value, Short(text)));
    }
    // At least two right ones are asked for, so a search that finds no rows doesn't count as a
    // success.
    Result("0 para ipucu rakamlı (F11 T-1, 92418)", tips.size() >= 2 && wrong.empty(),
           Base::Join(tips, " | ") + Judges::Named("yanlış", wrong));
    Ui().Items->HideBag();
}

Routine ZelkW5CanliTezgahTest::Rent()
{
    const auto& click = Ui().StallClick;
    const bool taken = click->TryStall(_place->X, _place->Z);
    // Copied at once, since ShowOwn clicks the stall again later and the last result belongs to
    // the latest click.
    const std::string answer = click->LastResult;
    Step("dünya tıklaması → '" + answer + "'");
    co_await WaitFor([] { return ZelkMsgBallUi::ModalOpen(); }, 5, "kiralama sorusu");
    co_await Shot("kiralama_onay");
    co_await Hands::Click(ZelkMsgBallUi::BoxButton(/*ok*/ true));
    // Both ends must agree: the stall is in its new mode and the seller's window has come up.
    // Price needs the two of them.
    const auto isRented = [this] { return A().Mode == ZelkStallMode::Preparing && ui->SellShown(); };
    co_await Await(isRented, 10);
    Result("1 kirala (dünya tıklaması + onay kutusu)", taken && isRented(),
           Format("yer #{0}, {1}, kip {2}, pencere {3}", _place->Index, answer, Mode(), ui->SellShown()));
    co_await Seconds(0.5f);
    co_await Shot("satici_hazirlik");
}

// Fills in a price box that the caller has already opened, by a right click or a drag, and
// confirms it. The texts are views and are not copied into the routine, so they must live until it
// has been awaited to its end.
Routine ZelkW5CanliTezgahTest::TypePrice(std::string_view gold, std::string_view silver, std::string_view copper,
                                         std::string_view points)
{
    if (!ui->PriceShown())
        co_return Fail("kılıç: fiyat kutusu açılmadı");
    if (!points.empty())    // each opens for money
        ui->ClickMode(true);
    // The number goes up for blank texts too, so that each text meets its own field: with only
    // points given, "5" goes into field 3. A "0" is not blank and does get typed.
    for (size_t field = 0; const std::string_view text : {gold, silver, copper, points}) {
        if (!text.empty())
            ui->TypePrice(field, text);
        field++;
    }
    co_await Frames(1);
    co_await Shot(points.empty() ? "fiyat_altin" : "fiyat_puan");
    ui->ClickPriceOk();
    co_await Frames(1);
}

/// A right click on a good puts it on the stall, and asks its price.
Routine ZelkW5CanliTezgahTest::Price()
{
    std::vector<ItemPtr> swords = inventory->InPanel(Items::ZelkPanels::Bag);
    // Leaves only the swords, so that the loop below can take the first three. It needs at least
    // three, which Prepare has asked for.
    std::erase_if(swords, [](const ItemPtr& item) { return item->ExcelId != Sword; });
    // Each row is gold, silver, copper, points: the first makes 10203, the second 5 points, the
    // third 5000.
    const std::array<std::string_view, 4> prices[] = {{"1", "2", "3", ""}, {"", "", "", "5"}, {"0", "50", "0", ""}};
    for (size_t i = 0; i < std::size(prices); i++) {
        const auto cell = Ui().Items->FindCell(swords[i]->Panel, swords[i]->X, swords[i]->Y);
        co_await Hands::Click(cell, Hands::RightButton);
        co_await Frames(1);
        co_await TypePrice(prices[i][0], prices[i][1], prices[i][2], prices[i][3]);
    }
    const std::vector<Offered>& list = ui->Seller.List;
    // The goods must lie in cells 0, 1 and 2 in the order of the clicks. Each cell is tested for
    // being filled before its price is read.
    Result("2 fiyatla koy (altın/gümüş/bakır + puan)",
           list.size() == 3 && ui->Seller.At(0) && ui->Seller.At(0)->Money == FirstPrice && ui->Seller.At(1)
               && ui->Seller.At(1)->Point == PointPrice && ui->Seller.At(2) && ui->Seller.At(2)->Money == Silver50,
           Tell(list));
}

Routine ZelkW5CanliTezgahTest::OpenStall()
{
    // The name has to be in place before the button is pressed, as the check below wants A's stall
    // to carry it.
    ui->SetStallName("Kılıçlar");
    co_await Press("aç");
    co_await Await([this] { return A().Mode == ZelkStallMode::Open; }, 10);
    // Gives the goods and the name time to follow the change of mode before they are checked.
    co_await Seconds(1);
    Result("3 AÇ → 13126", A().Mode == ZelkStallMode::Open && A().MyGoods().size() == 3 && A().MyName == "Kılıçlar",
           Format("son AÇ {0}, kip {1}, panel 39: {2} eşya, ad '{3}'", Base::EnumName(ui->LastOpen), Mode(), A().MyGoods().size(),
                  A().MyName));
    co_await Shot("acik");
}

std::string ZelkW5CanliTezgahTest::Goods() const
{
    std::vector<std::string> goods;
    for (const ZelkStallGood& good : B().Browsing)
        goods.push_back(good.ToString());
    return Base::Join(goods, ", ");
}

// B looks into A's stall, and the result is right when the dialog shows the expected number of
// goods and the caller's own condition holds too. That condition is asked last, once the list is
// known to be there. ChangePrice uses this again after the stall reopens.
Routine ZelkW5CanliTezgahTest::Browse(size_t goods, std::string step, Condition isRight)
{
    // B's client must have learned that the place is taken before it can ask to look at it.
    co_await WaitFor([this] { return B().Place(_place->Index).HasOwner(); }, 10, "B tezgâhı görüyor");
    std::string why;
    if (!Taken(B().Browse(_place->Index), why))
        co_return Result("4 B göz at", false, why);
    const auto isShown = [&] { return B().BuyDialogOpen && B().Browsing.size() == goods; };
    co_await Await(isShown, 10);
    co_await Seconds(0.5f);
    Result(step, isShown() && isRight(), Format("kip {0}, B listesi {1}", Mode(), Goods()));
}

// Finds a good by its price, as the swords are otherwise alike. Both parts must match, so a good
// for 5 points is found only with money 0. The result points into B's list and is good only until
// that list changes.
const ZelkStallGood* ZelkW5CanliTezgahTest::OnSale(int32_t money, int32_t points) const
{
    const auto found = std::ranges::find_if(
        B().Browsing, [=](const ZelkStallGood& good) { return good.UnitPrice == money && good.UnitPoint == points; });
    return found == B().Browsing.end() ? nullptr : &*found;
}

// One purchase by B, judged from both sides. B must have the stall open in the buying dialog, for
// the good is looked up in what B sees there.
Routine ZelkW5CanliTezgahTest::Buy(int32_t money, int32_t points, std::string what)
{
    const ZelkStallGood* const good = OnSale(money, points);
    // All of these are read before the purchase, since the checks below work with differences and
    // not with fixed totals.
    const int64_t freeA = inventory->FreeMoney, freeB = B().Items.FreeMoney, pointsA = PointsOf(*SA), pointsB = PointsOf(*SB);
    const size_t sales = A().SellLog.size();
    const int32_t swords = SwordsOfB();
    if (!good)
        co_return Fail(what + ": mal satışta değil");
    std::string why;
    // A copy, because the purchase can change the list that the pointer leads into.
    const ZelkStallGood wanted = *good;
    const bool sent = Taken(B().Buy(wanted), why);
    // Waits for both ends of the sale: the entry in A's log and the sword in B's bag need not
    // arrive together.
    co_await Await([&] { return A().SellLog.size() > sales && SwordsOfB() > swords; }, 10);
    co_await Seconds(0.5f);
    Step(Format("{0} alımı sonrası — {1} | {2} | B ShowInfo {3}", points == 0 ? "para" : "puan", SnapA(), SnapB(),
                B().LastShowInfo));
    // The seller must get exactly what the buyer pays. For the first sword A gains 10203 and B
    // goes from 100000 to 89797, while the points of both stay put. In the sale for points it is
    // the money that mustn't move.
    const bool isPaid = inventory->FreeMoney - freeA == money && freeB - B().Items.FreeMoney == money
                        && PointsOf(*SA) - pointsA == points && pointsB - PointsOf(*SB) == points;
    Result(
        what, sent && A().SellLog.size() == sales + 1 && SwordsOfB() == swords + 1 && isPaid,
        Format("satış kaydı {0}, B kılıç {1} → {2}, B serbest {3} → {4} (beklenen −{5}), A serbest {6} → {7}, B puan {8} → {9} "
               "(beklenen −{10}), A puan {11} → {12}{13}",
               A().SellLog.size() - sales, swords, SwordsOfB(), freeB, B().Items.FreeMoney, money, freeA, inventory->FreeMoney,
               pointsB, PointsOf(*SB), points, pointsA, PointsOf(*SA), why));
}

// Not a coroutine itself, it just hands on Buy's routine. That works since Buy takes its text by
// value and so keeps its own copy after this has returned.
Routine ZelkW5CanliTezgahTest::SellForMoney() { return Buy(FirstPrice, 0, "5 B para ile alır (4266 {0})"); }
Routine ZelkW5CanliTezgahTest::SellForPoints() { return Buy(0, PointPrice, "6 B puan ile alır (4266 {1})"); }

// Brings up A's own stall window unless it is already there. Clicking the place goes the same way
// as when renting, but now the stall is A's.
Routine ZelkW5CanliTezgahTest::ShowOwn()
{
    if (!ui->SellShown())
        Ui().StallClick->TryStall(_place->X, _place->Z);
    co_await WaitFor([this] { return ui->SellShown(); }, 5, "kendi tezgâhına tık → penceresi");
    co_await Seconds(0.5f);
}

Routine ZelkW5CanliTezgahTest::ReadLog()
{
    co_await ShowOwn();
    // Compared as shown text, since markup inside the log could otherwise split the sword's name.
    const std::string log = Engine::Ui::Markup::Trusted(ui->LogText()).Shown(), sword = Items::ZelkItemDb::Name(Sword);
    Check(Base::Contains(log, sword), "satıcı günlüğü: " + OneLine(log));
    co_await Shot("satis_gunlugu");
    Try(B().CloseBrowse());
    co_await Seconds(1);
}

// Takes an open stall back to preparing, the mode in which goods can be moved, priced anew or
// taken off. The caller has to open or close the stall afterwards.
Routine ZelkW5CanliTezgahTest::Edit()
{
    co_await ShowOwn();
    co_await Press("düzenle");
    co_await WaitFor([this] { return A().Mode == ZelkStallMode::Preparing; }, 10, "DÜZENLE → 13125 {2}");
    co_await Seconds(0.5f);
}

/// A good that is dragged to another cell gets a new price.
Routine ZelkW5CanliTezgahTest::ChangePrice()
{
    co_await Edit();
    // Taken before the change, as moving a good must not alter how many B sees: 1 in the usual
    // run, 2 with "-zelkTezgahDepo".
    const size_t goods = ui->Seller.List.size();
    const auto cheap = std::ranges::find(ui->Seller.List, Silver50, &Offered::Money);
    if (cheap == ui->Seller.List.end())
        co_return Fail("50 gümüşlük mal yok: " + Tell(ui->Seller.List));
    // Both cells are copied out before the drag, which changes the list and may leave the iterator
    // pointing nowhere.
    const int32_t from = cheap->Cell, to = ui->Seller.FirstFree();
    co_await Hands::Drag(ui->SellCells[size_t(from)], ui->SellCells[size_t(to)]);
    co_await Frames(1);
    // 70 silver, so 7000, in place of the 5000 it had; the other cell and the new price together
    // show that the change took.
    co_await TypePrice("0", "70", "0");
    Result("7 DÜZENLE → 13125 {2}, fiyat değiştir (hücre taşı + kutu)",
           A().Mode == ZelkStallMode::Preparing && ui->Seller.At(to) && ui->Seller.At(to)->Money == Silver70,
           Format("kip {0}, liste {1}", Mode(), Tell(ui->Seller.List)));
    co_await Shot("duzenle");
    co_await Press("aç");
    co_await Await([this] { return A().Mode == ZelkStallMode::Open; }, 10);
    co_await Seconds(1);
    co_await Browse(goods, "8 yeniden AÇ, B yeni fiyatı görür",
                    [this] { return A().Mode == ZelkStallMode::Open && OnSale(Silver70); });
}

// Needs one good left on the stall at the new price, and B still looking at it from the last
// Browse. Nobody presses the close button here: the mode must fall to None by itself once the last
// sword is gone.
Routine ZelkW5CanliTezgahTest::SellOut()
{
    co_await Buy(Silver70, 0, "8b B sonuncuyu da alır");
    co_await Await([this] { return A().Mode == ZelkStallMode::None; }, 10);
    co_await Seconds(0.5f);
    Result("8b hepsi satıldı → ızgara boş (F11 B-1; sunucu boşalan tezgâhı 13176 {1} ile kapatır)",
           A().Mode == ZelkStallMode::None && A().MyGoods().empty() && ui->Seller.List.empty() && !ui->SellShown(),
           Format("panel 39 {0}, ızgara {1}, kip {2}", A().MyGoods().size(), ui->Seller.List.size(), Mode()));
    co_await Shot("hepsi_satildi_duzenle");
    Step("9 atlandı (-zelkTezgahHepsi): tezgâhta eşya kalmadı");
}

// Needs a single good on the stall, since one right click has to leave the list empty.
Routine ZelkW5CanliTezgahTest::TakeBack()
{
    Try(B().CloseBrowse());
    co_await Edit();
    // Kept apart from the list, whose entry is gone after the click, so that its Erid can still be
    // looked up in the bag.
    const ItemPtr left = ui->Seller.List.empty() ? nullptr : ui->Seller.List[0].Item;
    if (!left)
        co_return Fail("tezgâhta mal kalmadı");
    co_await Hands::Click(ui->SellCells[size_t(ui->Seller.List[0].Cell)], Hands::RightButton);
    co_await Seconds(1);
    // Looked up by Erid and not by kind, as other swords in the bag would pass for this one.
    const ItemPtr now = inventory->Find(left->Erid);
    Result("9 eşyayı geri al (ızgarada sağ tık)", ui->Seller.List.empty() && now && now->Panel == Items::ZelkPanels::Bag,
           Format("liste {0}; geri alınan kılıç panel {1} ({2},{3}); {4}", ui->Seller.List.size(), now ? now->Panel : -1,
                  now ? now->X : -1, now ? now->Y : -1, SnapA()));
    co_await Shot("geri_al");
}

Routine ZelkW5CanliTezgahTest::Close()
{
    // Fills each free cell with another sword, so that what comes off the stall finds no room.
    // With 12 cells free, 12 swords are asked for; a bag that is already full needs none.
    if (const int32_t room = inventory->FreeBagCells(); Engine::Application::HasArgument("-zelkTezgahDepo") && room > 0) {
        Chat(Format(".item {0} {1}", Sword, room));
        co_await WaitFor([this] { return inventory->FreeBagCells() == 0; }, 10, "çanta doldu");
    }
    co_await ShowOwn();
    co_await Press("kapat");
    // Read before the answer is clicked: the question must be up while the stall still stands, or
    // it would have closed without asking.
    const bool isAsked = ZelkMsgBallUi::ModalOpen() && A().Mode != ZelkStallMode::None;
    co_await Hands::Click(ZelkMsgBallUi::BoxButton(/*ok*/ true));
    const auto isClosed = [this] { return A().Mode == ZelkStallMode::None && !ui->SellShown(); };
    co_await Await(isClosed, 10);
    co_await Seconds(1);
    Result("10 KAPAT (16052 evet) → 13176", isAsked && isClosed(), Format("kip {0}; {1}", Mode(), SnapA()));
    co_await Shot("kapandi");
}

/// What found no room in the bag waits in the store, which its keeper opens.
Routine ZelkW5CanliTezgahTest::Store()
{
    const auto stored = [this] { return A().BakItems().size(); };
    // Two swords remain in this run: the one for points, which B didn't buy, and the one that now
    // costs 7000.
    Result("11 tezgâh deposu (40)", stored() == 2, Format("çanta dolu → {0} eşya depoda", stored()));
    if (stored() == 0)
        co_return;
    const ItemPtr item = A().BakItems()[0];
    Items::ZelkCell room{};
    // A coroutine lambda reaches its captures through the lambda object, so this one is kept under
    // a name that outlives each call, and each call is awaited at once.
    const auto makeRoom = [&]() -> Routine {
        // The bag was filled with swords, so one can be dropped. Its cell is remembered in room
        // first, because that is where the sword from the store is to go.
        const auto gone = inventory->FirstInBag(Sword);
        room = gone->Cell();
        Try(inventory->Drop(gone));
        co_await WaitFor([&] { return !inventory->At(room.Panel, room.X, room.Y); }, 5, "çantada bir hücre boşaldı");
    };
    co_await makeRoom();
    co_await NpcTalk::Choose(*this, {Economy::ZelkDepot::DefaultNpcExcel}, "tezgâh");
    co_await WaitFor([this] { return ui->BakShown(); }, 5, "tezgâh deposu açık");
    // Brings the cells up to date before they are searched for the item.
    ui->RedrawBak();
    Ui().Items->OpenBag();
    co_await Seconds(0.6f);
    // The very same item object that the stored list holds, not merely another sword.
    const auto cell = std::ranges::find_if(ui->BakCells, [&](const auto& each) { return each->item == item; });
    if (cell == ui->BakCells.end())
        co_return Fail("depodaki eşya penceresinde görünmüyor");
    co_await Shot("depo");
    co_await Hands::Click(*cell);
    co_await Frames(2);
    // The first click must lift this item onto the cursor, and the second puts it down in the
    // freed cell. Checked in between, because the cursor is meant to be empty again afterwards.
    const bool took = ZelkCursorItem::Held() && ZelkCursorItem::Held()->Erid == item->Erid;
    co_await Hands::Click(Ui().Items->FindCell(room.Panel, room.X, room.Y));
    co_await Await([&] { return stored() == 1; }, 5);
    const ItemPtr now = inventory->Find(item->Erid);
    Result("11a tezgâh deposundan tek eşya (tık → fare → çanta)",
           took && stored() == 1 && now && now->Panel == Items::ZelkPanels::Bag,
           Format("tık alındı {0}, depo 2 → {1}, #{2} panel {3}", took, stored(), item->Erid, now ? now->Panel : -1));

    // The first sword now fills the freed cell, so the second needs another one before the button
    // can take it out.
    co_await makeRoom();
    co_await Hands::Click(ui->BakTakeButton);
    co_await Await([&] { return stored() == 0; }, 5);
    // Looks only at the cell just emptied; a sword there must have come from the store, as the
    // rest of the bag is full of them anyway.
    const ItemPtr back = inventory->At(room.Panel, room.X, room.Y);
    Result("11 tezgâh deposu (40) → 4700 AL", stored() == 0 && back && back->ExcelId == Sword,
           Format("depo 1 → {0}, çanta kılıç {1}", stored(), inventory->CountInBag(Sword)));
}

// Buys the cheapest thing sold for points in the game shop, so that the points given below go as
// far as possible. A closed shop or one without such goods is reported as a failure, not passed
// over.
Routine ZelkW5CanliTezgahTest::Mall()
{
    Shop::ZelkGameShop& mall = *SA->Shop;
    std::optional<Shop::ZelkShopGoods> cheapest;
    // Goods with a price of 0 are left out, as they couldn't show that points are taken. Of equal
    // prices the first one found stays, since only a lower price replaces it.
    for (int32_t tab = 0; tab < Shop::ZelkGameShop::TabCount; tab++)
        for (const Shop::ZelkShopGoods& goods : Shop::ZelkGameShop::Tab(tab))
            if (goods.Coin == Shop::MallCoin::TongBao && goods.Price > 0 && (!cheapest || goods.Price < cheapest->Price))
                cheapest = goods;
    Step(Format("mağaza durumu: {0}, puan {1}, bağlı {2}", Base::EnumName(mall.Server), mall.TongBao, mall.BindTongBao));
    if (mall.Server != Shop::ShopServerState::Enabled || !cheapest)
        co_return Result("12 market", false,
                         Format("sunucuda mağaza kapalı ({0}) ya da puanlı mal yok", Base::EnumName(mall.Server)));
    // The points are added first and the balance read a second later, so that the gift isn't
    // mistaken for part of the purchase.
    Chat(".tongbao 2000");
    co_await Seconds(1);
    const int64_t before = mall.TongBao;
    const int32_t held = inventory->CountInBag(cheapest->ItemId());
    std::string why;
    Try(mall.Open());
    co_await Seconds(1);
    int32_t answers = 0;
    // Listening starts before the purchase, so no answer is missed. The handler holds a reference
    // to answers, which is declared first and so outlives the subscription.
    const Base::Subscription heard = mall.Bought.Subscribe([&](const Shop::ShopBuyResult&) { answers++; });
    const bool sent = Taken(mall.Buy(&*cheapest, 1), why);
    // One answer, the exact price gone, and more of the item than before: at a price of 30, a
    // balance of 2000 must become 1970. The item count only has to rise, by whatever amount.
    const auto isBought = [&] {
        return answers == 1 && mall.TongBao == before - cheapest->Price && inventory->CountInBag(cheapest->ItemId()) > held;
    };
    co_await Await(isBought, 10);
    co_await Shot("magaza");
    Result("12 market: puanla alım (4502)", sent && isBought(),
           Format("{0}; puan {1} → {2}{3}", cheapest->ToString(), before, mall.TongBao, why));
}

}
