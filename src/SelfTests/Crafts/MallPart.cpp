/*
 * Exercises the mall module twice: first on isolated connections where the scenario speaks for the
 * server and inspects what the module sends, then with the server and one purchase for free money.
 * The offline steps depend on their order, because each hands its state to the next: the table
 * step picks the row to buy, the refusals enter the world and set the balances, the purchase step
 * leaves an order unanswered, and the answers step settles it. A second isolated connection plays
 * a server that does not announce its mall.
 */
#include "Features/Trade/ZelkGameShop.h"
#include "Protocol/Game/Items/GameShopMessages.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Crafts/LoneModule.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using GameData::Items::MallCoin;
using GameData::Items::MallRow;
using GameData::Items::MallTable;
using Protocol::Game::BuyGoodsInfo;
using Shop::ShopBuyResult;
using Shop::ShopServerState;
using Shop::ZelkGameShop;
using Shop::ZelkShopGoods;
namespace GameShopMessages = Protocol::Game::GameShopMessages;

namespace {

// These are compared with the Cmd of the kept requests. MallPanel is not a command: it is the
// first parameter of Panel, whose second is 1 to open and 0 to close.
constexpr uint16_t Buys = 4502, Asks = 4503, Panel = 4215, Converts = 4702, MallPanel = 140;
constexpr int32_t SampleItem = 412545, SamplePrice = 150;
constexpr size_t AllRows = 120;
// The numbers are little-endian after the first byte: 96 00 00 00 is 150, 81 4B 06 00 is 412545
// and 1A 00 00 00 is 26, which are the Money, GoodsId and GoodsIndex that Purchase() encodes to
// compare.
constexpr std::string_view SampleOrder = "00 96 00 00 00 81 4B 06 00 1A 00 00 00";    // one of them, of row 26

/// The mall: its table, what it refuses by itself, one purchase at a time, a server without a mall; then a purchase.
class ShopTest final : public CraftPart {
    using LoneMall = LoneModule<ZelkGameShop>;

    Routine Play() override;
    void ShopTestUnit();
    bool Table();
    void Tabs();
    void Refusals(LoneMall& world);
    void Purchase(LoneMall& world);
    void Answers(LoneMall& world);
    void OpenAndClose(LoneMall& world);
    void SilentServer();
    Routine ShopTestLive();
    Routine Buy(ZelkShopGoods goods);
    bool RefusesToBuy(LoneMall& world, int32_t row, int32_t count, MallCoin coin, const std::string& what);

    // Table() fills it with a copy of the chosen row, so it must succeed before Refusals(),
    // Purchase() or SilentServer() runs.
    MallRow _row;    // sold for points
};

const SocialPart::Entry<ShopTest> shopTest("magaza");

Routine ShopTest::Play()
{
    // Only the warnings that this test adds are reported, so the count at the start is subtracted
    // at the end.
    const size_t before = warns.size();
    ShopTestUnit();
    co_await ShopTestLive();
    json.Set("warnings", int64_t(warns.size() - before));
}

// ---- without the server

void ShopTest::ShopTestUnit()
{
    Step("mağaza birim denetimleri (ağsız, ayrık bağlantı)");
    // Without a table or a usable row the remaining offline steps have nothing to buy. They are
    // skipped and "unit" is not set, yet Play() still goes on to the live part.
    if (!Table())
        return;
    Tabs();
    // One connection serves the next four steps, which build on each other's balances and pending
    // order, so they can't be reordered or given a fresh one each.
    LoneMall world("magaza-birim");
    Refusals(world);
    Purchase(world);
    Answers(world);
    OpenAndClose(world);
    SilentServer();
    json.Set("unit", true);
}

// Returns true only when the table is loaded and _row is set. The sample row is preferred; another
// row that is sold for the same coin can stand in for it, so the later steps do not hang on one
// item.
bool ShopTest::Table()
{
    const MallTable* const table = ZelkGameShop::Table();
    Check(table != nullptr,
          "mağaza tablosu yüklendi (" + (table ? Format("{0} satır", table->Rows.size()) : ZelkGameShop::TableError()) + ")");
    if (!table) {
        json.Set("table", false);
        return false;
    }
    const auto isSample = [](const MallRow& each) { return each.ItemId == SampleItem && each.Point == SamplePrice; };
    // The substitute must not accept free money, so that the wrong-coin refusal in Refusals() can
    // still be tried with it.
    const auto isAlike = [](const MallRow& each) {
        return each.ItemId > 0 && each.Point > 0 && each.Allows(MallCoin::TongBao) && !each.Allows(MallCoin::FreeMoney);
    };
    auto row = std::ranges::find_if(table->Rows, isSample);
    // The row may be absent, and the message then shows -1 for both its item and its price.
    const MallRow* const example = table->GetRow(26);
    CheckWhole(table->Rows.size(), AllRows, Format("PropSaleSysData.bin 120 satır (GS-MAGAZA §3): {0}", table->Rows.size()));
    CheckWhole(table->Rows.size(), AllRows,
               Format("412545 (150 通宝) tabloda: satır {0} (belge örneğindeki satır 26 = {1}, {2})", row - table->Rows.begin(),
                      example ? example->ItemId : -1, example ? example->Point : -1),
               row != table->Rows.end());
    // The search result is end() when the sample is missing, so it must be replaced before it is
    // dereferenced below.
    if (row == table->Rows.end())
        row = std::ranges::find_if(table->Rows, isAlike);
    if (row == table->Rows.end()) {
        Fail("通宝 ile satılan satır yok");
        return false;
    }
    _row = *row;
    json.Set("rows", int32_t(table->Rows.size()));
    return true;
}

// Compares two views of each tab: how many rows carry its bit, and how many goods the module
// offers there. It uses the table without a null check, which holds because it runs only after
// Table() has succeeded.
void ShopTest::Tabs()
{
    const std::vector<MallRow>& rows = ZelkGameShop::Table()->Rows;
    std::vector<size_t> marked, shown;
    Base::Json counts = Base::Json::MakeArray();
    bool pricesFit = true;
    for (int32_t tab = 0; tab < ZelkGameShop::TabCount; tab++) {
        marked.push_back(size_t(std::ranges::count_if(rows, [=](const MallRow& row) { return row.InTab(tab); })));
        const std::vector<ZelkShopGoods> goods = ZelkGameShop::Tab(tab);
        shown.push_back(goods.size());
        counts.Add(int32_t(goods.size()));
        // The coin follows from the tab alone: the Money tab takes free money, the last tab bound
        // TongBao, and the others TongBao. Each item must then have its price from the column of
        // that coin, Score for the bound one and Point otherwise.
        const MallCoin coin = tab == GameData::Items::MallTabs::Money ? MallCoin::FreeMoney
                              : tab == ZelkGameShop::TabCount - 1     ? MallCoin::BindTongBao
                                                                      : MallCoin::TongBao;
        for (const ZelkShopGoods& each : goods)
            pricesFit &= each.Coin == coin && each.Price > 0
                         && each.Price == (coin == MallCoin::BindTongBao ? each.Row.Score : each.Row.Point);
    }
    // One entry for each tab, in tab order. The comparison is of whole vectors, so a change of
    // TabCount fails it too. The twelve numbers add up to 120, the same as AllRows.
    const std::vector<size_t> wanted = {5, 3, 17, 9, 9, 4, 40, 14, 2, 5, 1, 11};
    CheckWhole(rows.size(), AllRows, "sekme bit sayıları " + List(marked, ",") + " (beklenen " + List(wanted, ",") + ")",
               marked == wanted);
    Step("vitrin sayıları (fiyatı > 0 olanlar): " + List(shown, ","));
    Check(pricesFit, "sekme → ödeme türü/fiyat sütunu (10 serbest para, 11 bağlı = INTEGAL_NUM, diğer 通宝 = RMB_NUM)");
    json.Set("tabs", std::move(counts));
}

// Passes only if the module both refuses and gives a reason; a refusal with an empty text fails
// the check.
bool ShopTest::RefusesToBuy(LoneMall& world, int32_t row, int32_t count, MallCoin coin, const std::string& what)
{
    std::string why;
    const bool isSent = Taken(world.It.Buy(row, count, coin), why);
    Check(!isSent && !why.empty(), what + " (" + why + ")");
    return !isSent;
}

void ShopTest::Refusals(LoneMall& world)
{
    const ZelkGameShop& mall = world.It;
    std::string why;
    // This must come before Enter(), since the refusal under test is the one for a player who is
    // not in the world, and its exact text is compared.
    const bool isSent = Taken(world.It.Buy(_row.RowIndex, 1, MallCoin::TongBao), why);
    Check(!isSent && why == "oyunda değil", "oyunda değilken alış yerelde reddedildi (" + why + ")");
    Check(mall.Server == ShopServerState::Unknown, "başlangıçta ServerEnabled = Unknown");
    world.Enter(1, "MagazaBirim", 100, Protocol::Game::Profession(9));
    Check(world.Link.InWorld, "ayrık bağlantı oyunda");
    // The first two bytes are the length, 1C = 28, and the next two the message number, 26 36 =
    // 13862. E8030000 is 1000 and FA000000 is 250, the two balances checked below.
    world.Say("1C 00 26 36 03 00 FF FF FF FF 00 E8030000 FA000000 00000000 00000000 00");
    Check(mall.Server == ShopServerState::Enabled && mall.TongBao == 1000 && mall.BindTongBao == 250 && mall.Rate == 0
              && mall.ChargeUrl.empty(),
          Format("13862 {{3}} örneği → Enabled, 通宝 {0}, bağlı {1}, oran {2}, adres boş", mall.TongBao, mall.BindTongBao,
                 mall.Rate));
    // The same content from the message builder must be taken like the raw bytes. InitCount is 2
    // because the raw message was the first.
    world.Say(GameShopMessages::InitData(1000, 250, 0, 0, ""));
    Check(mall.InitCount == 2 && mall.TongBao == 1000, "GameShopMessages.InitData kurucusu aynı sonucu verdi");

    // Emptied here so that the last check sees only what the refused purchases might have sent.
    // Purchase() relies on it as well when it expects exactly one request.
    world.Sent.clear();
    RefusesToBuy(world, _row.RowIndex, 0, MallCoin::TongBao, "adet 0 reddedildi");
    RefusesToBuy(world, _row.RowIndex, ZelkGameShop::MaxCount + 1, MallCoin::TongBao, "adet 101 reddedildi");
    RefusesToBuy(world, 9999, 1, MallCoin::TongBao, "geçersiz satır reddedildi");
    // A row that also takes free money would make this a valid purchase, so the refusal is tried
    // only when the row excludes it.
    if (!_row.Allows(MallCoin::FreeMoney))
        RefusesToBuy(world, _row.RowIndex, 1, MallCoin::FreeMoney, "通宝 satırı serbest parayla reddedildi (StrictCoin)");
    Check(world.Sent.empty(), Format("retlerde hiçbir şey gönderilmedi ({0})", world.Sent.size()));
}

/// The server judges the balance, so a purchase that is too dear is sent all the same.
void ShopTest::Purchase(LoneMall& world)
{
    ZelkGameShop& mall = world.It;
    std::string why;
    const auto& rows = ZelkGameShop::Table()->Rows;
    const auto dear = std::ranges::find_if(
        rows, [](const MallRow& row) { return row.ItemId > 0 && row.Point > 1000 && row.Allows(MallCoin::TongBao); });
    if (dear != rows.end()) {
        const bool isSent = Taken(mall.Buy(dear->RowIndex, 1, MallCoin::TongBao), why);
        Check(isSent && world.Sent.size() == 1,
              Format("1000 通宝 ile {0}'lik satır {1} gönderildi (bakiye denetimi sunucuda)", dear->Point, dear->RowIndex));
        // The order has to be closed before the next Buy(), because the module refuses a second
        // purchase while one is waiting.
        world.Say(GameShopMessages::Result(10));
        Check(!mall.BuyPending() && mall.LastFail == 10, "sunucu 13862 {10} → bekleme kapandı");
    } else
        Skip("bakiyeden pahalı alış", "tabloda 1000 通宝 üstünde satır yok");

    Check(BuyGoodsInfo{.Money = SamplePrice, .GoodsId = SampleItem, .GoodsIndex = 26}.ToArray() == Bytes(SampleOrder),
          "BuyGoodsInfo kodlaması §4.3 örnek baytlarıyla aynı");
    // The last argument travels as P1 and the count as P2. Money holds the price of one piece, so
    // two pieces at 150 still carry 150 and not 300.
    const bool isSent = Taken(mall.Buy(_row.RowIndex, 2, MallCoin::TongBao, 3), why);
    const Net::CmdRaw sent = world.Last();
    const BuyGoodsInfo wanted{.Money = _row.Point, .GoodsId = _row.ItemId, .GoodsIndex = _row.RowIndex};
    Check(isSent && sent.Cmd == Buys && sent.P1 == 3 && sent.P2 == 2 && sent.P3 == 0 && sent.Data == wanted.ToArray(),
          Format("4502 {{{0}, {1}, {2}}} + {3} = belge örneği (satır {4})", sent.P1, sent.P2, sent.P3, Base::ToHex(sent.Data),
                 _row.RowIndex));
    const auto read = BuyGoodsInfo::TryParse(sent.Data);
    Check(read && read->Money == _row.Point && read->GoodsId == _row.ItemId && read->GoodsIndex == _row.RowIndex,
          Format("BuyGoodsInfo.TryParse geri okudu (BİRİM fiyat {0}, toplam değil)", _row.Point));
    // The order above is deliberately left unanswered: it causes this refusal, and Answers() later
    // closes it.
    RefusesToBuy(world, _row.RowIndex, 1, MallCoin::TongBao, "cevap beklenirken ikinci alış reddedildi");
    Step(Format("satır {0} varsayılan sekmesi {1} (maske 0x{2:X})", _row.RowIndex, ZelkGameShop::DefaultTabOf(_row),
                _row.PageMask));
}

void ShopTest::Answers(LoneMall& world)
{
    const ZelkGameShop& mall = world.It;
    // Both results are declared before the subscriptions whose handlers write to them by
    // reference, so they are destroyed after them.
    ShopBuyResult got;
    int32_t failure = 0;
    const Base::Subscription bought = world.It.Bought.Subscribe([&](const ShopBuyResult& result) { got = result; }),
                             failed = world.It.BuyFailed.Subscribe([&](int32_t code, const std::string&) { failure = code; });
    // Settles the order that Purchase() left open. The last three numbers are item 412545, total
    // 300 and count 2, which fits two pieces at 150.
    world.Say("16 00 26 36 0E 00 00 00 FF FF 814B0600 2C010000 02000000");
    Check(got.Coin == MallCoin::TongBao && got.ItemId == SampleItem && got.Total == 300 && got.Count == 2 && !mall.BuyPending(),
          "13862 {14} örneği → Bought (" + got.ToString() + ")");
    // BC020000 is the new balance 700 and D4FEFFFF the change of -300, counted from the 1000 that
    // Refusals() had set.
    world.Say("12 00 26 36 05 00 FF FF FF FF BC020000 D4FEFFFF");
    Check(mall.TongBao == 700, Format("13862 {{5}} örneği → 通宝 700 ({0})", mall.TongBao));
    world.Say("0A 00 26 36 0A 00 FF FF FF FF");
    Check(failure == 10 && mall.LastFail == 10, "13862 {10} örneği → BuyFailed 10 (" + ZelkGameShop::FailText(10) + ")");
    world.Say(GameShopMessages::BindGoldChanged(0, -250));
    Check(mall.BindTongBao == 0, "BindGoldChanged(0, −250) → bağlı 通宝 0");
    world.Say(GameShopMessages::BuyPart(1, 413600, 250, 1));
    Check(got.Coin == MallCoin::BindTongBao && got.ItemId == 413600,
          "BuyPart(1, 413600, 250, 1) → bağlı 通宝 alışı (" + got.ToString() + ")");
    world.Say(GameShopMessages::Result(17));
    Check(failure == 17, "Result(17) → serbest para yetmiyor");
    world.Say(GameShopMessages::GoldChanged(5, 1));
    // A message cut to four bytes must be ignored. Had it been read, the balance would be 0
    // instead of the 5 set just before.
    auto cut = GameShopMessages::GoldChanged(0, 0);
    cut.Data.resize(4);
    world.Say(cut);
    Check(mall.TongBao == 5, "8 B olmayan {5} atıldı (orijinal istemci gibi)");
}

void ShopTest::OpenAndClose(LoneMall& world)
{
    ZelkGameShop& mall = world.It;
    std::string why;
    world.Say("0A 00 D3 34 8C 00 FF FF FF FF");
    Check(mall.IsOpen() && mall.OpenCount == 1, "13523 {140} örneği → pencere açık");
    // Cleared before each request, so that Last() and Requests() show only what Close() or Open()
    // has sent.
    world.Sent.clear();
    const bool closes = Taken(mall.Close(), why);
    const Net::CmdRaw close = world.Last();
    Check(closes && close.Cmd == Panel && close.P1 == MallPanel && close.P2 == 0, "Close → 4215 {140, 0}");
    world.Sent.clear();
    Try(mall.Open());
    const auto sent = world.Requests();
    Check(sent.size() == 2 && sent[0].Cmd == Asks && sent[1].Cmd == Panel && sent[1].P1 == MallPanel && sent[1].P2 == 1,
          "Open → 4503 + 4215 {140, 1} (orijinal OpenWindow sırası)");
    Check(std::ranges::count(sent, Converts, &Net::CmdRaw::Cmd) == 0, "4702 (ödeme/dönüştürme) hiç gönderilmedi");
}

void ShopTest::SilentServer()
{
    // A new connection is needed because the other one has already received its InitData and is
    // Enabled.
    LoneMall world("magaza-birim2");
    ZelkGameShop& mall = world.It;
    world.Enter(2, "MagazaBirim2", 101, Protocol::Game::Profession(9));
    const double now = Systems::ZelkLink::Now();
    // The time is handed to Tick(), so the wait for InitData is played through without really
    // waiting: one second after entry is still undecided, one second past InitWaitSeconds is
    // Disabled.
    mall.Tick(now + 1);
    Check(mall.Server == ShopServerState::Unknown, "girişten hemen sonra Unknown");
    mall.Tick(now + mall.InitWaitSeconds + 1);
    Check(mall.Server == ShopServerState::Disabled, "INIT_DATA gelmeyince Disabled");
    std::string why;
    const bool isSent = Taken(mall.Buy(_row.RowIndex, 1, MallCoin::TongBao), why);
    Check(!isSent && Base::Contains(why, "kapalı"), "kapalıyken alış yerelde reddedildi (" + why + ")");
    // Disabled is not final: a late InitData must still open the mall.
    world.Say(GameShopMessages::InitData(0, 0, 0, 0, ""));
    Check(mall.Server == ShopServerState::Enabled, "sonradan INIT_DATA gelince Enabled");
}

// ---- with it

Routine ShopTest::ShopTestLive()
{
    ZelkGameShop& mall = *SA->Shop;
    co_await EcoClearIfFull(nullptr);
    // The limit is longer than InitWaitSeconds, after which the module settles on Disabled by
    // itself, so a silent server also ends this wait.
    co_await WaitFor([&] { return mall.Server != ShopServerState::Unknown; }, mall.InitWaitSeconds + 5,
                     "A mağaza durumu belirlendi");
    Step(Format("A mağaza durumu: {0}; 通宝 {1}, bağlı {2}, serbest para {3}",
                mall.Server == ShopServerState::Enabled ? "Enabled" : "Disabled", mall.TongBao, mall.BindTongBao,
                mall.FreeMoney()));
    json.Set("server", mall.Server == ShopServerState::Enabled ? "Enabled" : "Disabled");
    std::string why;
    if (!Taken(mall.Open(), why))
        co_return Fail("A mağaza açılamadı: " + why);
    co_await WaitFor([&] { return mall.IsOpen(); }, mall.OpenWaitSeconds + 1, "13523 {140}");
    Check(mall.Server == ShopServerState::Enabled, "A: 13523 {140} → mağaza açık");
    Check(mall.TongBao >= 0, Format("A: girişte 通宝 bakiyesi geldi ({0} / bağlı {1})", mall.TongBao, mall.BindTongBao));
    const std::vector<ZelkShopGoods> goods = ZelkGameShop::Tab(GameData::Items::MallTabs::Money);
    if (goods.empty())
        Skip("serbest parayla alış", "o sekmede mal yok");
    else
        co_await Buy(goods[0]);
    const bool closed = Taken(mall.Close(), why);
    Check(closed, Format("A: mağaza kapatıldı ({0})", why));
    co_await WaitFor([&] { return !mall.IsOpen(); }, 3, "pencere kapandı");
    json.Set("live", "açık");
}

// The goods are taken by value, so the copy lives in the routine's own frame and the pointer given
// to Buy() stays valid across the waits.
Routine ShopTest::Buy(ZelkShopGoods goods)
{
    ZelkGameShop& mall = *SA->Shop;
    // The purse gets the price plus 1000, so exactly 1000 must remain: with a price of 500 it goes
    // from 1500 to 1000. The checks below rest on that figure.
    co_await EcoMoney(nullptr, goods.Price + 1000);
    const int32_t before = Mine().CountInBag(goods.ItemId());
    std::optional<ShopBuyResult> got;
    // Subscribed before the purchase is sent, so that its result can't be missed.
    const Base::Subscription heard = mall.Bought.Subscribe([&](const ShopBuyResult& result) { got = result; });
    Sends("A: serbest para bölgesinden " + goods.ToString(), [&] { return mall.Buy(&goods, 1); });
    co_await WaitFor([&] { return got.has_value(); }, mall.BuyWaitSeconds + 2, "alış sonucu");
    // The purchase result and the new balance are awaited separately, since the first does not
    // prove that the second has been updated.
    co_await WaitFor([&] { return mall.FreeMoney() == 1000; }, 5, "serbest para düştü");
    const int32_t count = Mine().CountInBag(goods.ItemId());
    Check(mall.FreeMoney() == 1000 && count > before,
          Format("A: serbest para {0} → {1}, çantada {2} → {3}", goods.Price + 1000, mall.FreeMoney(), before, count));
    Check(got && got->ItemId == goods.ItemId() && got->Count == 1, "A: BUY_PART " + (got ? got->ToString() : "yok"));
}

}

}
