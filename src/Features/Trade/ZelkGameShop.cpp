/*
 * Runs the player's side of the server shop: it lists offers from a table, sends checked purchases
 * and follows the server's answers. The table and the lookups on it are static and shared by all
 * connections, while balances, server state and waiting times belong to one. Open and Buy send
 * their messages and note the time; the matching answer in OnEvent clears it, and Tick turns a
 * missing one into a closed shop or a failed purchase. One purchase waits at a time.
 */
#include "Features/Trade/ZelkGameShop.h"

#include "Base/Bytes.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystems.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Notices/ZelkNotice.h"
#include "GameData/Items/MallRules.h"
#include "Protocol/Game/Items/GameShopMessages.h"

namespace Zelk::Shop {

using namespace Protocol::Game;
using namespace FmiCmd;
using Base::Format;
using Base::Refusal;
using GameData::Items::MallTabs;
namespace MallRules = GameData::Items::MallRules;

namespace {

constexpr const char* NoMall = "mağaza sunucuda kapalı (Zelk:GameShop:Enabled)";

// Holds either a table or the reason why there is none.
struct LoadedTable {
    std::shared_ptr<const MallTable> Table;
    std::string Error;
};

std::shared_ptr<const MallTable> givenTable;
// A failed load is returned as a value instead of thrown, so Table can give null while TableError
// tells why.
Game::ZelkClientData::Cached<LoadedTable> loaded([]() -> LoadedTable {
    try {
        const std::filesystem::path given = ZelkGameShop::TablesDir;
        const auto dir = given.empty() ? Formats::IO::InAnyCase(Game::ZelkClientData::Folder(), "erdata/Data") : given;
        return {std::make_shared<MallTable>(MallTable::Load(dir)), {}};
    } catch (const std::exception& error) {
        return {nullptr, std::string("PropSaleSysData.bin okunamadı: ") + error.what()};
    }
});

}

std::string ZelkShopGoods::ToString() const
{
    return Format("satır {0} {1} ({2}) {3} {4}", RowIndex(), Name(), ItemId(), Price, ZelkGameShop::CoinName(Coin));
}
std::string ShopBuyResult::ToString() const
{
    return Format("{0} ×{1}, {2} {3}", Items::ZelkItemDb::Name(ItemId), Count, Total, ZelkGameShop::CoinName(Coin));
}

// A table given by SetTable goes before the loaded one. The pointer is borrowed: SetTable may
// release what it points to, so it should not be kept.
const MallTable* ZelkGameShop::Table() { return (givenTable ? givenTable : loaded->Table).get(); }
std::string ZelkGameShop::TableError() { return givenTable ? "" : loaded->Error; }

// Null goes back to the table from disk, which is read anew because the loaded one is forgotten
// here.
void ZelkGameShop::SetTable(std::shared_ptr<const MallTable> table)
{
    givenTable = std::move(table);
    loaded.Forget();
}

// An offer needs a place on the tab, an item and a price in the coin of that tab, so a row priced
// in another coin alone is left out. A missing table or a tab out of range gives an empty list.
std::vector<ZelkShopGoods> ZelkGameShop::Tab(int32_t tab)
{
    std::vector<ZelkShopGoods> goods;
    const MallCoin coin = CoinOfTab(tab);
    if (const MallTable* table = Table(); table && tab >= 0 && tab < TabCount)
        for (const MallRow& row : table->Rows)
            if (row.InTab(tab) && row.ItemId > 0 && row.PriceFor(coin) > 0)
                goods.push_back({row, coin, row.PriceFor(coin), tab});
    return goods;
}

// Asking for -1 gives the clothes that belong to no single suit profession, including items
// without a definition.
std::vector<ZelkShopGoods> ZelkGameShop::SuitTab(int32_t suitProfession)
{
    auto goods = Tab(MallTabs::Clothing);
    std::erase_if(goods, [=](const ZelkShopGoods& suit) { return SuitProfessionOf(suit.ItemId()) != suitProfession; });
    return goods;
}

int32_t ZelkGameShop::SuitProfessionOf(int32_t itemId)
{
    const auto* def = Items::ZelkItemDb::Get(itemId);
    return def ? SuitProfessionOfNeedPro(def->NeedProfession) : -1;
}

int32_t ZelkGameShop::SuitProfessionOfNeedPro(int32_t needPro)
{
    constexpr int32_t byBit[] = {4, 0, 2, -1, 1, 3, 5, -1, -1};    // the last: no bit at all
    // The upper byte is folded onto the lower, so bits 0 and 8 mean the same suit, and the lowest
    // bit set decides. 0x0100 becomes 0x01, index 0, suit 4; 0x0006 has bit 1 lowest and gives
    // suit 0. If both bytes are empty, the count of zeros is 8, which the ninth entry catches.
    return needPro <= 0 || needPro == 0xFFFF ? -1 : byBit[std::countr_zero(uint8_t(needPro | needPro >> 8))];
}

int32_t ZelkGameShop::OwnSuitProfession(int32_t playerProfession)
{
    constexpr int32_t suits[] = {4, 0, 2, -1, 1, 3, -1, -1, 4, 0, 2, -1, 1};
    // Entries 8 to 12 repeat 0 to 4, so professions 1 and 9 both wear suit 0. The cast turns a
    // negative number into a huge one, which fails the range test as well.
    return size_t(playerProfession) < std::size(suits) ? suits[playerProfession] : -1;
}

// Hot comes last, so a row that is also on a tab of its own is credited to that one; -1 means it
// is on no tab.
int32_t ZelkGameShop::DefaultTabOf(const MallRow& row)
{
    for (int32_t tab = 1; tab < TabCount; tab++)
        if (row.InTab(tab))
            return tab;
    return row.InTab(MallTabs::Hot) ? MallTabs::Hot : -1;
}

MallCoin ZelkGameShop::CoinOfTab(int32_t tab)
{
    // Any number other than those two tabs falls to TongBao, even one out of range.
    return tab == MallTabs::Money ? MallCoin::FreeMoney : tab == MallTabs::Binding ? MallCoin::BindTongBao : MallCoin::TongBao;
}

std::string ZelkGameShop::TabName(int32_t tab)
{
    switch (tab) {
    case MallTabs::Hot: return "çok satanlar";
    case MallTabs::Clothing: return "moda";
    case MallTabs::Package: return "paketler";
    case MallTabs::Money:
    case MallTabs::Binding: return CoinName(CoinOfTab(tab));
    default: return Format("sekme {0}", tab);
    }
}

std::string ZelkGameShop::CoinName(MallCoin coin)
{
    // Indexed by the value of MallCoin, so the order has to follow that enum.
    constexpr const char* names[] = {"Puan", "bağlı Puan", "serbest para"};
    return size_t(coin) < std::size(names) ? names[size_t(coin)] : Format("tür {0}", coin);
}

int64_t ZelkGameShop::OwnPoints()
{
    const auto& systems = Systems::ZelkSystems::Instance;
    // -1 stands for unknown, as when no systems are running yet.
    return systems && systems->Shop() ? systems->Shop()->TongBao : -1;
}

int64_t ZelkGameShop::Balance(MallCoin coin) const
{
    return coin == MallCoin::TongBao       ? TongBao
           : coin == MallCoin::BindTongBao ? BindTongBao
           : coin == MallCoin::FreeMoney   ? FreeMoney()
                                           : -1;
}

int32_t ZelkGameShop::Affordable(const ZelkShopGoods& goods, int32_t count) const
{
    // While the balance is unknown, the wanted count is given back unchanged instead of 0.
    return Balance(goods.Coin) < 0 ? count : MallRules::AffordableCount(goods.Price, count, Balance(goods.Coin));
}

Refusal ZelkGameShop::Usable() const
{
    // An empty text means no objection. A server state of Unknown passes too, as it shows nothing
    // against the shop yet.
    return !Link.InWorld ? "oyunda değil" : Server == ShopServerState::Disabled ? NoMall : "";
}

Refusal ZelkGameShop::Open()
{
    // A state of Disabled does not stop this, so opening can be tried again, and an answer sets
    // the state back to Enabled.
    if (!Link.InWorld || _open)
        return Link.InWorld ? "mağaza zaten açık" : "oyunda değil";
    Link.Raw(FMI_CTOS_ER_GET_REMNANT_MONEY, None, None, None, {}, "mağaza bakiye sorusu (4503)");
    Link.Raw(FMI_CTOS_ER_PANELSTATE, GameShopLimits::Panel, 1, None, {}, "mağaza aç (4215 {140, 1})");
    // Only the clock starts here; _open turns true when the server reports the panel. Calling
    // again before that sends both messages anew and restarts the wait.
    _openSentAt = Link.Now();
    return {};
}

Refusal ZelkGameShop::Close()
{
    if (!_open)
        return "mağaza açık değil";
    Link.Raw(FMI_CTOS_ER_PANELSTATE, GameShopLimits::Panel, 0, None, {}, "mağaza kapat (4215 {140, 0})");
    // Closing does not wait for the server, and the state is reset before Closed is raised.
    _open = false;
    _openSentAt.reset();
    Closed.Raise();
    return {};
}

Refusal ZelkGameShop::Buy(const ZelkShopGoods* goods, int32_t count)
{
    // A missing offer goes on as row -1, so its refusal comes from the same checks as for any
    // other row.
    if (!goods)
        return Buy(-1, count, MallCoin::TongBao);
    // The offer is a copy from the time it was listed, and the table may have been replaced since.
    // If item or price differ, the purchase is refused, so nobody pays for something other than
    // what was shown. A row that is gone is left to the call below.
    const MallRow* row = Table() ? Table()->GetRow(goods->RowIndex()) : nullptr;
    if (row && (row->ItemId != goods->ItemId() || row->PriceFor(goods->Coin) != goods->Price))
        return Format("geçersiz istek (kod {0})", MallRules::CodeInvalid);
    return Buy(goods->RowIndex(), count, goods->Coin, goods->Tab);
}

Refusal ZelkGameShop::Buy(int32_t rowIndex, int32_t count, MallCoin coin, int32_t tab)
{
    if (Refusal no = Usable())
        return no;
    if (!Table())
        return TableError().empty() ? "mağaza tablosu yok" : TableError();
    // The answer clears a single time stamp, so two purchases on the way could not be told apart.
    if (BuyPending())
        return "önceki alışın cevabı bekleniyor";
    const MallRow* row = Table()->GetRow(rowIndex);
    // A row without an item or without any page is not for sale.
    if (!row || row->ItemId <= 0 || row->PageMask <= 0)
        return Format("geçersiz satır {0}", rowIndex);
    if (count < 1 || count > MaxCount)
        return Format("adet 1–{0} olmalı", MaxCount);
    if (!row->Allows(coin))
        return "bu satır " + CoinName(coin) + " ile satılmıyor";
    const int32_t price = row->PriceFor(coin);
    // The check gets the tab as the caller gave it, even when negative; the replacement below is
    // for the message alone.
    if (const auto check = MallRules::Check(*Table(), {tab, count, int32_t(coin), price, row->ItemId, rowIndex}, true);
        !check.Ok())
        return Format("geçersiz istek (kod {0})", check.Code);
    // A negative tab is replaced by the row's default, and a row without one is sent as 0. Without
    // the max, -1 would go out as 65535.
    Link.Raw(FMI_CTOS_ER_BUY_GOODS_FROM_SYS, uint16_t(std::max(0, tab < 0 ? DefaultTabOf(*row) : tab)), uint16_t(count),
             uint16_t(coin), BuyGoodsInfo{{}, 0, price, row->ItemId, rowIndex}.ToArray(),
             Format("mağaza al satır {0} {1} ×{2} × {3} {4}", rowIndex, Items::ZelkItemDb::Name(row->ItemId), count, price,
                    CoinName(coin)));
    _buySentAt = Link.Now();
    // Too small a balance is just logged, as the request is already sent and the server decides
    // how many it gives. The product is taken in 64 bits because price times count may pass
    // 2147483647.
    if (const int64_t balance = Balance(coin); balance >= 0 && balance < int64_t(price) * count)
        Ev(Format("bakiye {0} adede yetmiyor: sunucu {1} adet verir", count, MallRules::AffordableCount(price, count, balance)));
    return {};
}

uint32_t ZelkGameShop::ResultTextId(int32_t op, int32_t para2, int32_t para3, int32_t delta)
{
    using namespace GameShopOp;
    // Indexed by op - Busy, so Busy gives 25331 and the next code 25336. The codes from Busy to
    // LastFailure must not outnumber the entries.
    constexpr uint32_t failures[] = {25331, 25336, 25329, 25335, 25338};
    switch (op) {
    // A change of 0 takes the text for a loss.
    case Gold: return delta > 0 ? 92100 : 92101;
    case BindGold: return delta > 0 ? 92102 : 92103;
    case Converted: return para3 == 1 ? 92104 : para3 == 0 ? 92105 : 0;
    case Exchanged: return para2 == 1 ? 92106 : para2 == 0 ? 92107 : 0;
    // Written in full because Bought alone would find this class's event of that name.
    case GameShopOp::Bought: return para2 == 1 ? 92108 : 92109;
    case Refused: return 92517;
    // 0 means there is no text, and Show then stays silent.
    default: return op >= Busy && op <= LastFailure ? failures[op - Busy] : 0;
    }
}

// Passes a delta of 1, so both balance codes give their gain text.
std::string ZelkGameShop::ResultText(int32_t op) { return UI::ZelkNoticeOut::T(ResultTextId(op, 0, 0, 1)); }

UI::ZelkUiNotify::Kind ZelkGameShop::ResultKind(int32_t op)
{
    return op == GameShopOp::Gold || op == GameShopOp::BindGold ? UI::ZelkUiNotify::Kind::Chat : UI::ZelkUiNotify::Kind::Green;
}

void ZelkGameShop::Show(const Message& m, int32_t delta, std::initializer_list<Base::FormatValue> values) const
{
    if (const uint32_t id = ResultTextId(m.Para1, m.Para2, m.Para3, delta))
        Tell(ResultKind(m.Para1), "magaza", id, "I.PUAN_REZERV.SONUC", values);
}

void ZelkGameShop::SetState(ShopServerState state)
{
    constexpr const char* names[] = {"Unknown", "Enabled", "Disabled"};
    // The new state is stored before the comparison, so a repeated state ends here and subscribers
    // to a real change already read the new one.
    if (std::exchange(Server, state) == state)
        return;
    Ev(Format("sunucu mağazası: {0}", names[size_t(state)]));
    ServerStateChanged.Raise(state);
}

void ZelkGameShop::Tick(double now)
{
    // The exchange empties the stamp and yields the old one, which counts as true, so each wait
    // runs out once. An empty stamp does nothing.
    const auto runsOut = [now](std::optional<double>& since, float seconds) {
        return since && now - *since > seconds && std::exchange(since, {});
    };
    // The stamp is used up even if the state is already known; the state changes only if nothing
    // has been heard.
    if (runsOut(_enteredAt, InitWaitSeconds) && Server == ShopServerState::Unknown) {
        Ev(Format("girişten {0:0} sn sonra 13862 {{3}} gelmedi → mağaza sunucuda kapalı sayılıyor", InitWaitSeconds));
        SetState(ShopServerState::Disabled);
    }
    if (runsOut(_openSentAt, OpenWaitSeconds)) {
        Ev("13523 {140} gelmedi → mağaza sunucuda kapalı", true);
        Tell("magaza", NoMall);    // somebody has clicked, and still waits for the window
        SetState(ShopServerState::Disabled);
    }
    // The stamp is gone before BuyFailed is raised. -1 with an empty text marks silence, as
    // opposed to a refusal with a code.
    if (runsOut(_buySentAt, BuyWaitSeconds)) {
        LastFail = -1;
        Ev("alış cevapsız kaldı (sunucu sessizce reddetti ya da mağaza kapalı)", true);
        BuyFailed.Raise(-1, "");
    }
}

void ZelkGameShop::OnEvent(const Net::NetEvent& e)
{
    constexpr uint32_t mallSpend = 46;
    if (const auto* money = e.As<Net::MoneyEvent>(); money && money->ChangeType == mallSpend) {
        LastFreeMoneySpend = money->FreeDelta;
        // Only the amount spent is noted here; the balance itself is not touched.
        Ev(Format("13012 tür 46 (mağaza): serbest para {0}", LastFreeMoneySpend));
    } else if (const auto* panel = Is(e, FMI_STOC_OPEN_PLAYER_PANEL); panel && panel->Para1 == GameShopLimits::Panel) {
        // The panel message is what really opens the shop, and it proves that the server has one.
        // Opened comes last, when flag, count and state are all set.
        _open = true;
        _openSentAt.reset();
        OpenCount++;
        SetState(ShopServerState::Enabled);
        Ev("13523 {140} mağaza penceresi açıldı");
        Opened.Raise();
    } else if (const auto* list = Is(e, FMI_STOC_GAME_SHOP_PRICE)) {
        Ev(Format("13754 fiyat/paket listesi {{{0}, {1}, {2}}} ({3} B) — port bunu göndermez, yok sayıldı", list->Para1,
                  list->Para2, list->Para3, list->Data.size()),
           true);
    } else if (const auto* reserve = Is(e, FMI_STOC_CHANGE_GOLD_RESERVE)) {
        OnReserve(*reserve);
    }
}

void ZelkGameShop::OnReserve(const Message& m)
{
    using namespace GameShopOp;
    const uint16_t op = m.Para1;
    switch (op) {
    case Init: return OnInit(m);
    case Gold:
    case BindGold: return OnBalance(m);
    // A payload of any other size is dropped without a notice.
    case Converted: return m.Data.size() == 4 ? Show(m, 0, {Base::Load<int32_t>(m.Data)}) : void();
    case Exchanged: return Show(m, 0, {m.Para3});
    // Shown like a failure, but it neither clears the purchase stamp nor raises BuyFailed, so a
    // purchase on the way keeps waiting.
    case Busy: return Show(m, 0, {});
    case GameShopOp::Bought: return OnBought(m);
    }
    // What passes this line is a refusal or a code within the failure range; the rest is logged
    // and changes nothing.
    if (op != Refused && (op < FirstFailure || op > LastFailure))
        return Ev(Format("13862 {{{0}}} ({1} B) — dönüştürme/ödeme mesajı, yok sayıldı", op, m.Data.size()), true);
    LastFail = op;
    // Cleared before BuyFailed is raised, so the failed purchase no longer counts as waiting when
    // subscribers hear of it.
    _buySentAt.reset();
    Ev(Format("13862 {{{0}}} {1}", op, FailText(op)));
    SetState(ShopServerState::Enabled);
    BuyFailed.Raise(op, FailText(op));
    Show(m, 0, {});
}

void ZelkGameShop::OnInit(const Message& m)
{
    const auto init = GameShopMessages::ReadInit(m);
    // An unreadable message leaves balances, rates and state as they were.
    if (!init)
        return Ev(Format("13862 {{3}} bozuk ({0} B)", m.Data.size()), true);
    // The fields are paired by position, so both lists must keep the same order.
    std::tie(TongBao, BindTongBao, Rate, BindRate, ChargeUrl) =
        std::tie(init->Gold, init->BindGold, init->Rate, init->BindRate, init->Address);
    InitCount++;
    Ev(Format("13862 {{3}} Puan {0}, bağlı {1}, oran {2}/{3}{4}", TongBao, BindTongBao, Rate, BindRate,
              ChargeUrl.empty() ? "" : ", adres (kullanılmaz)"));
    SetState(ShopServerState::Enabled);
    BalanceChanged.Raise();
}

void ZelkGameShop::OnBalance(const Message& m)
{
    if (m.Data.size() != 8)
        return Ev(Format("13862 {{{0}}} {1} B (8 beklenir) atıldı", m.Para1, m.Data.size()), true);
    // The new balance comes first and the signed change second. The balance is taken over as told,
    // not added up here, so a missed message does no lasting harm.
    const auto [balance, change] = Base::Load<std::array<int32_t, 2>>(m.Data);
    const bool bound = m.Para1 == GameShopOp::BindGold;
    (bound ? BindTongBao : TongBao) = balance;
    Ev(Format("13862 {{{0}}} {1} {2} ({3}{4})", m.Para1, CoinName(MallCoin(bound)), balance, change >= 0 ? "+" : "", change));
    SetState(ShopServerState::Enabled);
    BalanceChanged.Raise();
    // The text shows the size of the change while its sign picks the text: -30 on Gold gives 92101
    // with 30. Widening first matters because the lowest int32_t has no positive counterpart in 32
    // bits.
    Show(m, change, {std::abs(int64_t(change))});
}

void ZelkGameShop::OnBought(const Message& m)
{
    if (m.Data.size() != 12)
        return Ev(Format("13862 {{14}} {0} B (12 beklenir) atıldı", m.Data.size()), true);
    // The order is item, total, count; the second is the whole sum paid, not the price of one.
    const auto [item, total, count] = Base::Load<std::array<int32_t, 3>>(m.Data);
    const ShopBuyResult result{MallCoin(m.Para2), item, total, count};
    LastBuy = result;
    // -1 wipes an earlier failure code, so LastFail speaks of the latest purchase.
    LastFail = -1;
    _buySentAt.reset();
    Ev(Format("13862 {{14, {0}}} alındı: {1}", m.Para2, result.ToString()));
    SetState(ShopServerState::Enabled);
    Bought.Raise(result);
    Show(m, 0, {total, Items::ZelkItemDb::Name(item), count});
}

void ZelkGameShop::OnLeftWorld()
{
    _open = false;
    // Dropping the stamps keeps Tick from reporting a timeout for the session just left. Server
    // state and balances stay until new messages replace them, and Closed is not raised.
    _enteredAt = _openSentAt = _buySentAt = std::nullopt;
}

}
