#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/PointerEvent.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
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
    Routine Browse(size_t goods);
    Routine SellForMoney();
    Routine SellForPoints();
    Routine ReadLog();
    Routine ChangePrice();
    Routine SellOut();
    Routine TakeBack();
    Routine Close();
    Routine Store();
    Routine Mall();

    static constexpr int32_t Sword = PeerGift, Silver50 = 5000, Silver70 = 7000, FirstPrice = 10203, PointPrice = 5;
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
    int32_t SwordsOfB() const { return B().Items.CountInBag(Sword); }
    int64_t PointsOf(Systems::ZelkSystemSet& player) const { return player.Shop->TongBao; }
    std::string Goods() const;    // as B sees them
};

const Scenario::Entry<ZelkW5CanliTezgahTest> entry({.Switch = "-zelkW5CanliTezgah",
                                                    .Tag = "[W5-CANLI-TEZGAH]",
                                                    .Form = ReportForm::Lines,
                                                    .Files = "canli_tezgah_",
                                                    .Width = 1920,
                                                    .Height = 1080,
                                                    .LogInSeconds = 120,
                                                    .MostSeconds = 600});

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
    Check(bool(ui), "hazırlık: W5 tezgâh penceresi");
    if (!ui)
        co_return;
    co_await FindPlace();
    if (!_place)
        co_return;
    co_await Prepare();
    co_await MoneyTips();
    co_await Rent();
    if (A().Mode != ZelkStallMode::Preparing)
        co_return;
    co_await Price();
    co_await OpenStall();
    if (A().Mode != ZelkStallMode::Open)
        co_return;
    co_await Browse(3);
    const bool sellsAll = Engine::Application::HasArgument("-zelkTezgahHepsi");
    const bool stores = Engine::Application::HasArgument("-zelkTezgahDepo");
    co_await SellForMoney();
    if (!stores)    // which is to get two things
        co_await SellForPoints();
    co_await ReadLog();
    co_await ChangePrice();
    if (sellsAll) {
        co_await SellOut();
        co_return;
    }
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
    for (int32_t held = inventory->CountInBag(Sword); held < 3; held++)
        Chat(Format(".item {0}", Sword));
    PB->Command(".freemoney 100000");
    PB->Command(".tongbao 50");
    Chat(".tongbao 1");
    co_await WaitFor([this] { return inventory->CountInBag(Sword) >= 3 && B().Items.FreeMoney == 100000; }, 10, "hazırlık: GM");
    Step(Format("{0}; {1}; puan A {2}, B {3}", SnapA(), SnapB(), PointsOf(*SA), PointsOf(*SB)));
}

/// Each amount in the bag tells itself in words.
Routine ZelkW5CanliTezgahTest::MoneyTips()
{
    Ui().Items->ToggleBag();
    const auto* const bag = UI::ZelkW5Windows::Instance->Find<UI::ZelkW5BagWin>();
    co_await WaitFor([&] { return bag->FreeRow->Value >= 0; }, 3, "çantada para");
    for (const auto& row : {bag->FreeRow, bag->BoundRow}) {
        const auto tip = row->MyNode().Find<UI::ZelkW5TipOn>();
        const std::string text = tip && tip->text ? tip->text() : tip && tip->richText ? tip->richText().Shown() : "";
        const bool whole = std::ranges::all_of(UI::ZelkW5MoneyRow::Split(row->Value),
                                               [&](int64_t coins) { return Base::Contains(text, std::to_string(coins)); });
        Check(!text.empty() && whole && !Base::Contains(text, "&00"), Format("para ipucu: {0} → «{1}»", row->Value, text));
    }
    Ui().Items->HideBag();
}

Routine ZelkW5CanliTezgahTest::Rent()
{
    const auto& click = Ui().StallClick;
    const bool taken = click->TryStall(_place->X, _place->Z);
    co_await WaitFor([] { return ZelkMsgBallUi::ModalOpen(); }, 5, "kiralama sorusu");
    co_await Shot("kiralama_onay");
    co_await Hands::Click(ZelkMsgBallUi::BoxButton(/*ok*/ true));
    co_await WaitFor([this] { return A().Mode == ZelkStallMode::Preparing && ui->SellShown(); }, 10,
                     "1 kirala (dünya tıklaması + onay kutusu)");
    Check(taken, "tezgâh yerine tık → '" + click->LastResult + "'");
    co_await Seconds(0.5f);
    co_await Shot("satici_hazirlik");
}

Routine ZelkW5CanliTezgahTest::TypePrice(std::string_view gold, std::string_view silver, std::string_view copper,
                                         std::string_view points)
{
    if (!ui->PriceShown())
        co_return Fail("fiyat kutusu açılmadı");
    ui->ClickMode(!points.empty());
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
    std::erase_if(swords, [](const ItemPtr& item) { return item->ExcelId != Sword; });
    const std::array<std::string_view, 4> prices[] = {{"1", "2", "3", ""}, {"", "", "", "5"}, {"0", "50", "0", ""}};
    for (size_t i = 0; i < std::size(prices); i++) {
        const auto cell = Ui().Items->FindCell(swords[i]->Panel, swords[i]->X, swords[i]->Y);
        co_await Hands::Click(cell, Hands::RightButton);
        co_await Frames(1);
        co_await TypePrice(prices[i][0], prices[i][1], prices[i][2], prices[i][3]);
    }
    const std::vector<Offered>& list = ui->Seller.List;
    Check(list.size() == 3 && ui->Seller.At(0) && ui->Seller.At(0)->Money == FirstPrice && ui->Seller.At(1)
              && ui->Seller.At(1)->Point == PointPrice && ui->Seller.At(2) && ui->Seller.At(2)->Money == Silver50,
          "2 fiyatla koy (altın / gümüş / bakır + puan): " + Tell(list));
}

Routine ZelkW5CanliTezgahTest::OpenStall()
{
    ui->SetStallName("Kılıçlar");
    co_await Press("aç");
    co_await WaitFor([this] { return A().Mode == ZelkStallMode::Open; }, 10, "3 AÇ → 13126");
    co_await Seconds(1);
    Check(A().MyGoods().size() == 3 && A().MyName == "Kılıçlar",
          Format("tezgâhta {0} eşya, ad '{1}'", A().MyGoods().size(), A().MyName));
    co_await Shot("acik");
}

std::string ZelkW5CanliTezgahTest::Goods() const
{
    std::vector<std::string> goods;
    for (const ZelkStallGood& good : B().Browsing)
        goods.push_back(good.ToString());
    return Base::Join(goods, ", ");
}

Routine ZelkW5CanliTezgahTest::Browse(size_t goods)
{
    co_await WaitFor([this] { return B().Place(_place->Index).HasOwner(); }, 10, "B tezgâhı görüyor");
    std::string why;
    const bool asked = B().Browse(_place->Index, why);
    Check(asked, "B göz at " + why);
    co_await WaitFor([&] { return B().BuyDialogOpen && B().Browsing.size() == goods; }, 10,
                     Format("B {0} mal görüyor (13015 + 13179)", goods));
    co_await Seconds(0.5f);
}

const ZelkStallGood* ZelkW5CanliTezgahTest::OnSale(int32_t money, int32_t points) const
{
    const auto found = std::ranges::find_if(
        B().Browsing, [=](const ZelkStallGood& good) { return good.UnitPrice == money && good.UnitPoint == points; });
    return found == B().Browsing.end() ? nullptr : &*found;
}

Routine ZelkW5CanliTezgahTest::Buy(int32_t money, int32_t points, std::string what)
{
    const ZelkStallGood* const good = OnSale(money, points);
    const int64_t freeA = inventory->FreeMoney, freeB = B().Items.FreeMoney, pointsA = PointsOf(*SA), pointsB = PointsOf(*SB);
    const size_t sales = A().SellLog.size();
    const int32_t swords = SwordsOfB();
    if (!good)
        co_return Fail(what + ": mal satışta değil");
    std::string why;
    const ZelkStallGood wanted = *good;
    const bool sent = B().Buy(wanted, why);
    co_await WaitFor([&] { return A().SellLog.size() > sales && SwordsOfB() > swords; }, 10, what);
    co_await Seconds(0.5f);
    Check(sent && A().SellLog.size() == sales + 1 && SwordsOfB() == swords + 1,
          Format("{0}: bir satış kaydı, B'de bir kılıç daha {1}", what, why));
    Check(inventory->FreeMoney - freeA == money && freeB - B().Items.FreeMoney == money && PointsOf(*SA) - pointsA == points
              && pointsB - PointsOf(*SB) == points,
          Format("para A {0} → {1}, B {2} → {3}; puan A {4} → {5}, B {6} → {7}", freeA, inventory->FreeMoney, freeB,
                 B().Items.FreeMoney, pointsA, PointsOf(*SA), pointsB, PointsOf(*SB)));
}

Routine ZelkW5CanliTezgahTest::SellForMoney() { return Buy(FirstPrice, 0, "5 B para ile alır (4266 {0})"); }
Routine ZelkW5CanliTezgahTest::SellForPoints() { return Buy(0, PointPrice, "6 B puan ile alır (4266 {1})"); }

Routine ZelkW5CanliTezgahTest::ShowOwn()
{
    if (!ui->SellShown())
        Ui().StallClick->TryStall(_place->X, _place->Z);
    co_await WaitFor([this] { return ui->SellShown(); }, 5, "kendi tezgâhına tık → penceresi");
    co_await Seconds(0.5f);
}

Routine ZelkW5CanliTezgahTest::ReadLog()
{
    std::string why;
    co_await ShowOwn();
    const std::string log = Engine::Ui::Markup::Trusted(ui->LogText()).Shown(), sword = Items::ZelkItemDb::Name(Sword);
    Check(Base::Contains(log, sword), "satıcı günlüğü: " + OneLine(log));
    co_await Shot("satis_gunlugu");
    B().CloseBrowse(why);
    co_await Seconds(1);
}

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
    const size_t goods = ui->Seller.List.size();
    const auto cheap = std::ranges::find(ui->Seller.List, Silver50, &Offered::Money);
    if (cheap == ui->Seller.List.end())
        co_return Fail("50 gümüşlük mal yok: " + Tell(ui->Seller.List));
    const int32_t from = cheap->Cell, to = ui->Seller.FirstFree();
    co_await Hands::Drag(ui->SellCells[size_t(from)], ui->SellCells[size_t(to)]);
    co_await Frames(1);
    co_await TypePrice("0", "70", "0");
    Check(ui->Seller.At(to) && ui->Seller.At(to)->Money == Silver70, "7 hücre taşındı, yeni fiyat: " + Tell(ui->Seller.List));
    co_await Shot("duzenle");
    co_await Press("aç");
    co_await WaitFor([this] { return A().Mode == ZelkStallMode::Open; }, 10, "8 yeniden AÇ");
    co_await Seconds(1);
    co_await Browse(goods);
    Check(OnSale(Silver70), "B yeni fiyatı görüyor");
}

Routine ZelkW5CanliTezgahTest::SellOut()
{
    co_await Buy(Silver70, 0, "8b B sonuncuyu da alır");
    co_await WaitFor([this] { return A().Mode == ZelkStallMode::None; }, 10, "boşalan tezgâhı sunucu kapatır (13176 {1})");
    co_await Seconds(0.5f);
    Check(A().MyGoods().empty() && ui->Seller.List.empty() && !ui->SellShown(), "tezgâh ve penceresi boş, kapalı");
    co_await Shot("hepsi_satildi");
}

Routine ZelkW5CanliTezgahTest::TakeBack()
{
    std::string why;
    B().CloseBrowse(why);
    co_await Edit();
    const ItemPtr left = ui->Seller.List.empty() ? nullptr : ui->Seller.List[0].Item;
    if (!left)
        co_return Fail("tezgâhta mal kalmadı");
    co_await Hands::Click(ui->SellCells[size_t(ui->Seller.List[0].Cell)], Hands::RightButton);
    co_await Seconds(1);
    const ItemPtr now = inventory->Find(left->Erid);
    Check(ui->Seller.List.empty() && now && now->Panel == Items::ZelkPanels::Bag, "9 ızgarada sağ tık → eşya çantada");
    co_await Shot("geri_al");
}

Routine ZelkW5CanliTezgahTest::Close()
{
    if (const int32_t room = inventory->FreeBagCells(); Engine::Application::HasArgument("-zelkTezgahDepo") && room > 0) {
        Chat(Format(".item {0} {1}", Sword, room));
        co_await WaitFor([this] { return inventory->FreeBagCells() == 0; }, 10, "çanta doldu");
    }
    co_await ShowOwn();
    co_await Press("kapat");
    Check(ZelkMsgBallUi::ModalOpen() && A().Mode != ZelkStallMode::None, "KAPAT → önce 16052 sorusu");
    co_await Hands::Click(ZelkMsgBallUi::BoxButton(/*ok*/ true));
    co_await WaitFor([this] { return A().Mode == ZelkStallMode::None && !ui->SellShown(); }, 10, "10 evet → 13176, kapandı");
    co_await Seconds(1);
    co_await Shot("kapandi");
}

/// What found no room in the bag waits in the store, which its keeper opens.
Routine ZelkW5CanliTezgahTest::Store()
{
    const auto stored = [this] { return A().BakItems().size(); };
    Check(stored() == 2, Format("11 çanta dolu → eşyalar tezgâh deposunda ({0})", stored()));
    if (stored() == 0)
        co_return;
    const ItemPtr item = A().BakItems()[0];
    Items::ZelkCell room{};
    const auto makeRoom = [&]() -> Routine {
        const auto gone = inventory->FirstInBag(Sword);
        room = gone->Cell();
        std::string why;
        inventory->Drop(gone, why);
        co_await WaitFor([&] { return !inventory->At(room.Panel, room.X, room.Y); }, 5, "çantada bir hücre boşaldı");
    };
    co_await makeRoom();
    co_await NpcTalk::Choose(*this, {Economy::ZelkDepot::DefaultNpcExcel}, "tezgâh");
    co_await WaitFor([this] { return ui->BakShown(); }, 5, "tezgâh deposu açık");
    ui->RedrawBak();
    if (!Ui().Items->BagOpen())
        Ui().Items->ToggleBag();
    co_await Seconds(0.6f);
    const auto cell = std::ranges::find_if(ui->BakCells, [&](const auto& each) { return each->item == item; });
    if (cell == ui->BakCells.end())
        co_return Fail("depodaki eşya penceresinde görünmüyor");
    co_await Shot("depo");
    co_await Hands::Click(*cell);
    co_await Frames(2);
    const bool took = ZelkCursorItem::Held() && ZelkCursorItem::Held()->Erid == item->Erid;
    co_await Hands::Click(Ui().Items->FindCell(room.Panel, room.X, room.Y));
    co_await WaitFor([&] { return stored() == 1; }, 5, "11a depodan çantaya");
    const ItemPtr now = inventory->Find(item->Erid);
    Check(took && now && now->Panel == Items::ZelkPanels::Bag, "depo eşyasına tık → fare → çanta");

    co_await makeRoom();
    co_await Hands::Click(ui->BakTakeButton);
    co_await WaitFor([&] { return stored() == 0; }, 5, "11 «AL» → 4700, depo boş");
    const ItemPtr back = inventory->At(room.Panel, room.X, room.Y);
    Check(back && back->ExcelId == Sword, "kalan eşya çantadaki boş hücrede");
}

Routine ZelkW5CanliTezgahTest::Mall()
{
    Shop::ZelkGameShop& mall = *SA->Shop;
    std::optional<Shop::ZelkShopGoods> cheapest;
    for (int32_t tab = 0; tab < Shop::ZelkGameShop::TabCount; tab++)
        for (const Shop::ZelkShopGoods& goods : Shop::ZelkGameShop::Tab(tab))
            if (goods.Coin == Shop::MallCoin::TongBao && goods.Price > 0 && (!cheapest || goods.Price < cheapest->Price))
                cheapest = goods;
    Check(mall.Server == Shop::ShopServerState::Enabled && cheapest, "12 market açık, puanlı mal var");
    if (!cheapest)
        co_return;
    Chat(".tongbao 2000");
    co_await Seconds(1);
    const int64_t before = mall.TongBao;
    const int32_t held = inventory->CountInBag(cheapest->ItemId());
    std::string why;
    mall.Open(why);
    co_await Seconds(1);
    const bool sent = mall.Buy(&*cheapest, 1, why);
    co_await WaitFor([&] { return mall.TongBao == before - cheapest->Price && inventory->CountInBag(cheapest->ItemId()) > held; },
                     10, "12 market: puanla alım (4502) " + cheapest->ToString());
    Check(sent, Format("puan {0} → {1} {2}", before, mall.TongBao, why));
    co_await Shot("magaza");
}

}
