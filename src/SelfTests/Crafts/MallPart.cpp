#include "Features/Trade/ZelkGameShop.h"
#include "Protocol/Game/Items/GameShopMessages.h"
#include "SelfTests/Crafts/CraftPart.h"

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

constexpr uint16_t Buys = 4502, Asks = 4503, Panel = 4215, Converts = 4702, MallPanel = 140;

/// A mall on a connection of its own: the test is its server, and sees what it sends.
class MallWorld : public Base::Subscriber {
public:
    explicit MallWorld(const char* name) : Link(name, [this](const Net::NetCommand& command) { Sent.push_back(command); })
    {
        Link.Verbose = false;
        Mall.Bought.Subscribe<&MallWorld::OnBought>(this);
    }
    void Enter()
    {
        Net::SoldierInitData self;
        self.PlayerName = "MagazaBirim";
        self.IdCard = 100;
        Link.Feed(Net::SelfObjectEvent{.Crid = 1, .Init = std::make_shared<Net::SoldierInitData>(self)});
    }
    void Say(const Protocol::Game::SPackMessage& message) { Link.Feed(Net::RawGameEvent{message}); }
    std::vector<const Net::CmdRaw*> Requests() const
    {
        std::vector<const Net::CmdRaw*> requests;
        for (const Net::NetCommand& command : Sent)
            if (const auto* const raw = command.As<Net::CmdRaw>())
                requests.push_back(raw);
        return requests;
    }

    std::vector<Net::NetCommand> Sent;
    Systems::ZelkLink Link;
    ZelkGameShop Mall{Link};
    std::optional<ShopBuyResult> Got;

private:
    void OnBought(const ShopBuyResult& result) { Got = result; }
};

/// The mall: its table, what it refuses by itself, one purchase at a time, a server without a mall; then a purchase.
class ShopTest final : public CraftPart {
    Routine Play() override;
    bool Table();
    void Refusals();
    void Purchase();
    void Answers();
    void OpenAndClose();
    void SilentServer();
    Routine ShopTestLive();
    Routine Buy(ZelkShopGoods goods);

    MallRow _row;    // sold for points
};

const SocialPart::Entry<ShopTest> entry("magaza");

Routine ShopTest::Play()
{
    Step("mağaza birim denetimleri (ağsız, ayrık bağlantı)");
    if (Table()) {
        Refusals();
        Purchase();
        Answers();
        OpenAndClose();
        SilentServer();
    }
    co_await ShopTestLive();
}

// ---- without the server

bool ShopTest::Table()
{
    const MallTable* const table = ZelkGameShop::Table();
    Check(table != nullptr,
          "mağaza tablosu yüklendi (" + (table ? Format("{0} satır", table->Rows.size()) : ZelkGameShop::TableError()) + ")");
    if (!table)
        return false;
    const auto row = std::ranges::find_if(table->Rows, [](const MallRow& each) {
        return each.ItemId > 0 && each.Point > 0 && each.Allows(MallCoin::TongBao) && !each.Allows(MallCoin::FreeMoney);
    });
    Check(row != table->Rows.end(), "puanla satılan bir satır var");
    if (row == table->Rows.end())
        return false;
    _row = *row;

    std::vector<size_t> counts;
    bool pricesFit = true;
    for (int32_t tab = 0; tab < ZelkGameShop::TabCount; tab++) {
        const std::vector<ZelkShopGoods> goods = ZelkGameShop::Tab(tab);
        counts.push_back(goods.size());
        for (const ZelkShopGoods& each : goods)
            pricesFit &= each.Coin == ZelkGameShop::CoinOfTab(tab) && each.Price > 0
                         && each.Price == (each.Coin == MallCoin::BindTongBao ? each.Row.Score : each.Row.Point);
    }
    Step("vitrin sayıları (fiyatı > 0 olanlar): " + List(counts, ","));
    Check(pricesFit, "sekme → ödeme türü/fiyat sütunu (10 serbest para, 11 bağlı = INTEGAL_NUM, diğer 通宝 = RMB_NUM)");
    json.Set("rows", int32_t(table->Rows.size()));
    return true;
}

void ShopTest::Refusals()
{
    MallWorld world("magaza-birim");
    const auto refuses = [&](const char* what, int32_t row, int32_t count, MallCoin coin) {
        std::string why;
        const bool sent = world.Mall.Buy(row, count, coin, why);
        Check(!sent, Format("{0} reddedildi ({1})", what, why));
    };
    refuses("oyunda değilken alış yerelde", _row.RowIndex, 1, MallCoin::TongBao);
    Check(world.Mall.Server == ShopServerState::Unknown, "başlangıçta ServerEnabled = Unknown");
    world.Enter();
    Check(world.Link.InWorld, "ayrık bağlantı oyunda");
    world.Say(GameShopMessages::InitData(1000, 250, 0, 0, ""));
    Check(world.Mall.Server == ShopServerState::Enabled && world.Mall.TongBao == 1000 && world.Mall.BindTongBao == 250
              && world.Mall.Rate == 0 && world.Mall.ChargeUrl.empty(),
          Format("13862 {{3}} örneği → Enabled, 通宝 {0}, bağlı {1}, oran {2}, adres boş", world.Mall.TongBao,
                 world.Mall.BindTongBao, world.Mall.Rate));
    refuses("adet 0", _row.RowIndex, 0, MallCoin::TongBao);
    refuses("adet 101", _row.RowIndex, ZelkGameShop::MaxCount + 1, MallCoin::TongBao);
    refuses("geçersiz satır", 9999, 1, MallCoin::TongBao);
    refuses("通宝 satırı serbest parayla (StrictCoin)", _row.RowIndex, 1, MallCoin::FreeMoney);
    Check(world.Requests().empty(), Format("retlerde hiçbir şey gönderilmedi ({0})", world.Requests().size()));
}

/// The server judges the balance, so a purchase that is too dear is sent all the same.
void ShopTest::Purchase()
{
    MallWorld world("magaza-birim");
    world.Enter();
    world.Say(GameShopMessages::InitData(0, 0, 0, 0, ""));
    const auto buy = [&](std::string& why) { return world.Mall.Buy(_row.RowIndex, 2, MallCoin::TongBao, why, 3); };
    Sends(Format("satır {0} ×2, bakiye 0", _row.RowIndex), buy);
    const auto requests = world.Requests();
    const Net::CmdRaw* const sent = requests.size() == 1 ? requests[0] : nullptr;
    const std::string example("\0\x96\0\0\0\x81\x4B\x06\0\x1A\0\0\0", 13);
    Check(BuyGoodsInfo{.Money = 150, .GoodsId = 412545, .GoodsIndex = 26}.ToArray() == example,
          "BuyGoodsInfo kodlaması §4.3 örnek baytlarıyla aynı");
    const auto read = BuyGoodsInfo::TryParse(example);
    Check(read && read->Money == 150 && read->GoodsId == 412545 && read->GoodsIndex == 26,
          "BuyGoodsInfo.TryParse geri okudu (BİRİM fiyat 150, toplam değil)");
    const BuyGoodsInfo wanted{.Money = _row.Point, .GoodsId = _row.ItemId, .GoodsIndex = _row.RowIndex};
    Check(sent && sent->Cmd == Buys && sent->P1 == 3 && sent->P2 == 2 && sent->P3 == 0 && sent->Data == wanted.ToArray()
              && sent->Data.size() == 13,
          sent ? Format("4502 {{{0}, {1}, {2}}} + BİRİM fiyat, eşya, satır {3}", sent->P1, sent->P2, sent->P3, _row.RowIndex)
               : "4502 gönderilmedi");
    std::string why;
    const bool again = buy(why);
    Check(!again, Format("cevap beklenirken ikinci alış reddedildi ({0})", why));
    world.Say(GameShopMessages::Result(10));
    Check(!world.Mall.BuyPending() && world.Mall.LastFail == 10,
          "13862 {10} örneği → BuyFailed 10 (" + ZelkGameShop::FailText(10) + ")");
    Sends("ret sonrası yeniden", buy);
}

void ShopTest::Answers()
{
    MallWorld world("magaza-birim");
    world.Enter();
    world.Say(GameShopMessages::InitData(1000, 250, 0, 0, ""));
    world.Say(GameShopMessages::BuyPart(0, 412545, 300, 2));
    Check(world.Got && world.Got->Coin == MallCoin::TongBao && world.Got->ItemId == 412545 && world.Got->Total == 300
              && world.Got->Count == 2,
          "13862 {14} örneği → Bought (" + (world.Got ? world.Got->ToString() : "") + ")");
    world.Say(GameShopMessages::GoldChanged(700, -300));
    Check(world.Mall.TongBao == 700, Format("13862 {{5}} örneği → 通宝 700 ({0})", world.Mall.TongBao));
    world.Say(GameShopMessages::BindGoldChanged(0, -250));
    Check(world.Mall.BindTongBao == 0, "BindGoldChanged(0, −250) → bağlı 通宝 0");
    world.Say(GameShopMessages::BuyPart(1, 413600, 250, 1));
    Check(world.Got && world.Got->Coin == MallCoin::BindTongBao && world.Got->ItemId == 413600,
          "BuyPart(1, 413600, 250, 1) → bağlı 通宝 alışı (" + (world.Got ? world.Got->ToString() : "") + ")");
    world.Say(GameShopMessages::Result(17));
    Check(world.Mall.LastFail == 17, "Result(17) → serbest para yetmiyor");
    auto cut = GameShopMessages::GoldChanged(5, 1);
    cut.Data.resize(4);
    world.Say(cut);
    Check(world.Mall.TongBao == 700, "8 B olmayan {5} atıldı (orijinal istemci gibi)");
}

void ShopTest::OpenAndClose()
{
    MallWorld world("magaza-birim");
    world.Enter();
    world.Say(GameShopMessages::InitData(0, 0, 0, 0, ""));
    Sends("Open", [&](std::string& why) { return world.Mall.Open(why); });
    auto sent = world.Requests();
    Check(sent.size() == 2 && sent[0]->Cmd == Asks && sent[1]->Cmd == Panel && sent[1]->P1 == MallPanel && sent[1]->P2 == 1,
          "Open → 4503 + 4215 {140, 1} (orijinal OpenWindow sırası)");
    world.Say(GameShopMessages::OpenPanel());
    Check(world.Mall.IsOpen() && world.Mall.OpenCount == 1, "13523 {140} örneği → pencere açık");
    Sends("Close", [&](std::string& why) { return world.Mall.Close(why); });
    sent = world.Requests();
    Check(sent.size() == 3 && sent[2]->Cmd == Panel && sent[2]->P1 == MallPanel && sent[2]->P2 == 0
              && std::ranges::none_of(sent, [](const Net::CmdRaw* each) { return each->Cmd == Converts; }),
          "Close → 4215 {140, 0}; 4702 (ödeme/dönüştürme) hiç gönderilmedi");
}

void ShopTest::SilentServer()
{
    MallWorld world("magaza-birim2");
    world.Enter();
    const float now = Systems::ZelkLink::Now();
    world.Mall.Tick(now + 1);
    Check(world.Mall.Server == ShopServerState::Unknown, "girişten hemen sonra Unknown");
    world.Mall.Tick(now + world.Mall.InitWaitSeconds + 1);
    Check(world.Mall.Server == ShopServerState::Disabled, "INIT_DATA gelmeyince Disabled");
    std::string why;
    const bool bought = world.Mall.Buy(_row.RowIndex, 1, MallCoin::TongBao, why);
    Check(!bought && Base::Contains(why, "kapalı"), "kapalıyken alış yerelde reddedildi (" + why + ")");
    world.Say(GameShopMessages::InitData(0, 0, 0, 0, ""));
    Check(world.Mall.Server == ShopServerState::Enabled, "sonradan INIT_DATA gelince Enabled");
}

// ---- with it

Routine ShopTest::ShopTestLive()
{
    ZelkGameShop& mall = *SA->Shop;
    co_await EcoClearIfFull(nullptr);
    co_await WaitFor([&] { return mall.Server != ShopServerState::Unknown; }, mall.InitWaitSeconds + 5,
                     "A mağaza durumu belirlendi");
    Step(Format("A mağaza durumu: {0}; 通宝 {1}, bağlı {2}, serbest para {3}",
                mall.Server == ShopServerState::Enabled ? "Enabled" : "Disabled", mall.TongBao, mall.BindTongBao,
                mall.FreeMoney()));
    std::string why;
    if (!mall.Open(why))
        co_return Fail("A mağaza açılamadı: " + why);
    co_await WaitFor([&] { return mall.IsOpen(); }, mall.OpenWaitSeconds + 1, "13523 {140}");
    Check(mall.Server == ShopServerState::Enabled, "A: 13523 {140} → mağaza açık");
    Check(mall.TongBao >= 0, Format("A: girişte 通宝 bakiyesi geldi ({0} / bağlı {1})", mall.TongBao, mall.BindTongBao));
    const std::vector<ZelkShopGoods> goods = ZelkGameShop::Tab(GameData::Items::MallTabs::Money);
    if (goods.empty())
        Skip("serbest parayla alış", "o sekmede mal yok");
    else
        co_await Buy(goods[0]);
    const bool closed = mall.Close(why);
    Check(closed, Format("A: mağaza kapatıldı ({0})", why));
    co_await WaitFor([&] { return !mall.IsOpen(); }, 3, "pencere kapandı");
}

Routine ShopTest::Buy(ZelkShopGoods goods)
{
    ZelkGameShop& mall = *SA->Shop;
    co_await EcoMoney(nullptr, goods.Price + 1000);
    const int32_t before = Mine().CountInBag(goods.ItemId());
    std::optional<ShopBuyResult> got;
    const Base::Subscription heard = mall.Bought.Subscribe([&](const ShopBuyResult& result) { got = result; });
    Sends("A: serbest para bölgesinden " + goods.ToString(), [&](std::string& why) { return mall.Buy(&goods, 1, why); });
    co_await WaitFor([&] { return got.has_value(); }, mall.BuyWaitSeconds + 2, "alış sonucu");
    co_await WaitFor([&] { return mall.FreeMoney() == 1000 && Mine().CountInBag(goods.ItemId()) > before; }, 5,
                     Format("serbest para {0} → 1000, eşya çantada", goods.Price + 1000));
    Check(got && got->ItemId == goods.ItemId() && got->Count == 1, "A: BUY_PART " + (got ? got->ToString() : "yok"));
}

}

}
