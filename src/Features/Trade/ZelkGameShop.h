#pragma once

#include "Base/Format.h"
#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "GameData/Items/MallTable.h"

namespace Zelk::Shop {

using GameData::Items::MallCoin;
using GameData::Items::MallRow;
using GameData::Items::MallTable;

/// A row of the mall's table as one tab offers it.
struct ZelkShopGoods {
    MallRow Row;
    MallCoin Coin = MallCoin::TongBao;
    int32_t Price = 0, Tab = 0;

    int32_t RowIndex() const { return Row.RowIndex; }
    int32_t ItemId() const { return Row.ItemId; }
    std::string Name() const { return Items::ZelkItemDb::Name(Row.ItemId); }
    std::string ToString() const;
};

struct ShopBuyResult {
    MallCoin Coin = MallCoin::TongBao;
    int32_t ItemId = 0, Total = 0, Count = 0;

    std::string ToString() const;
};

enum class ShopServerState { Unknown, Enabled, Disabled };

/// The item mall: its goods, the player's points, and one purchase at a time. Not every server has a mall; one that keeps
/// silent counts as having none.
class ZelkGameShop : public Systems::ZelkModule {
public:
    static constexpr int32_t TabCount = 12, SuitProfessions = 5, MaxCount = 100;
    static constexpr std::array<uint32_t, SuitProfessions> SuitListTextIds = {25322, 25321, 25326, 25320, 43781};

    explicit ZelkGameShop(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link)) {}

    // ---- The goods, the same for every connection
    static inline std::string TablesDir;    // empty: the client's
    static const MallTable* Table();        // null: see TableError
    static std::string TableError();
    static void SetTable(std::shared_ptr<const MallTable> table);    // null: the file's again
    static std::vector<ZelkShopGoods> Tab(int32_t tab);
    static std::vector<ZelkShopGoods> SuitTab(int32_t suitProfession);
    static int32_t SuitProfessionOf(int32_t itemId);
    static int32_t SuitProfessionOfNeedPro(int32_t needPro);
    static int32_t OwnSuitProfession(int32_t playerProfession);
    static int32_t DefaultTabOf(const MallRow& row);
    static MallCoin DefaultCoinOf(const MallRow& row) { return CoinOfTab(DefaultTabOf(row)); }
    static MallCoin CoinOfTab(int32_t tab);
    static std::string TabName(int32_t tab);
    static std::string CoinName(MallCoin coin);

    // ---- The player
    Economy::ZelkEcoItems& Items;
    ShopServerState Server = ShopServerState::Unknown;
    int64_t TongBao = -1, BindTongBao = -1;    // -1: not told yet
    int32_t Rate = 0, BindRate = 0, OpenCount = 0, InitCount = 0, LastFail = -1;
    std::string ChargeUrl;    // never opened
    std::optional<ShopBuyResult> LastBuy;
    int64_t LastFreeMoneySpend = 0;
    float InitWaitSeconds = 12, OpenWaitSeconds = 6, BuyWaitSeconds = 6;

    Base::Event<ShopServerState> ServerStateChanged;
    Base::Event<> BalanceChanged, Opened, Closed;
    Base::Event<const ShopBuyResult&> Bought;
    Base::Event<int32_t, const std::string&> BuyFailed;    // -1: no answer

    static int64_t OwnPoints();    // TongBao of the player's own connection
    bool IsOpen() const { return _open; }
    bool BuyPending() const { return _buySentAt.has_value(); }
    int64_t FreeMoney() const { return Items.FreeMoney; }
    int64_t Balance(MallCoin coin) const;
    int32_t Affordable(const ZelkShopGoods& goods, int32_t count) const;
    Base::Refusal Usable() const;

    Base::Refusal Open();
    Base::Refusal Close();
    Base::Refusal Buy(const ZelkShopGoods* goods, int32_t count);                           // at the price that the goods name
    Base::Refusal Buy(int32_t rowIndex, int32_t count, MallCoin coin, int32_t tab = -1);    // may succeed with a remark

    static uint32_t ResultTextId(int32_t op, int32_t para2, int32_t para3, int32_t delta);
    static std::string ResultText(int32_t op);
    static std::string FailText(int32_t op) { return op < 0 ? "" : ResultText(op); }
    static UI::ZelkUiNotify::Kind ResultKind(int32_t op);
    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override { _enteredAt = Link.Now(); }
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;

    void SetState(ShopServerState state);
    void OnReserve(const Message& m);
    void OnInit(const Message& m);
    void OnBalance(const Message& m);
    void OnBought(const Message& m);
    void Show(const Message& m, int32_t delta, std::initializer_list<Base::FormatValue> values) const;

    bool _open = false;
    std::optional<double> _enteredAt, _openSentAt, _buySentAt;
};

}
