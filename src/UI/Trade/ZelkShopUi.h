/*
 * Declares the shop window, its cells and the price functions that the trade code shares. The
 * window keeps two lists of cells, GoodsCells for the page on show and BuyBackCells for sold
 * items, and BuyBackPage says which grid is visible. Price and BuyCheckValue both run through
 * BuyValue, so a change there reaches the shown price and the money check alike. Pages are
 * addressed by position: Page indexes _pages, which holds the shop's own page numbers.
 */
#pragma once

#include "Base/Event.h"
#include "UI/Trade/GoodsCell.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Items {
class ZelkInventory;
}

namespace Zelk::UI {

// Serves both grids: buyBack tells which one it belongs to, and each Set writes only its own
// field, row or sold.
class ZelkShopCell : public GoodsCell {
public:
    void Set(const Items::ZelkShopRow* goods);
    // Stores the item and shows it in one step; a null item empties sold.
    void Set(const Items::ItemPtr& soldItem) { Show(sold = soldItem); }
    void AddWords(const Vec2& room);    // name and price beside it, where no pointer can rest on a good
    bool Filled() const { return row || sold; }

    std::optional<Items::ZelkShopRow> row;
    Items::ItemPtr sold;
    bool buyBack = false;
    // Null on cells without words; Set tests name before it uses either.
    Ref<Label> name, price;
};

/// The legacy window of an NPC's shop. The shop, the money and the requests are the inventory's.
class ZelkShopUi : public Engine::Component {
public:
    using Row = Items::ZelkShopRow;
    // Rows is a lower bound: ShowPage adds rows when a page holds more goods.
    static constexpr int32_t Cols = 6, Rows = 6, BuyBackMax = 36, BuyBackCols = 6;
    // ConfirmMoney is the highest definition price at which a quick buy goes out without a
    // question.
    static constexpr float Cell = 45, ConfirmMoney = 100;
    static constexpr int32_t ColsWithWords = 2;    // on phones
    static constexpr float WidthWithWords = 370;
    static bool HasWords();
    static constexpr bool PageTabsShown = false;
    static constexpr uint32_t TradeLimitText = 26806;
    static inline const Color CapOn = Color::Of(245, 212, 122), CapOff = Color::Of(168, 156, 134);
    static inline Ref<ZelkShopUi> Instance;    // the one that opened last
    // Stays -1 until AskCount first runs.
    static inline int32_t LastCountMax = -1;
    static inline std::pair<int32_t, int32_t> LastMultiBuy{-1, 0};    // row and count

    ZelkShopUi();
    static Ref<ZelkShopUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);

    Ref<ZelkUiWindow> Win;
    Ref<Box> TipRect;
    Ref<Engine::Ui::ScrollView> GoodsScroll;
    std::vector<Ref<ZelkShopCell>> GoodsCells, BuyBackCells;
    int32_t Page = 0, ShownGoods = 0, ShownBuyBack = 0, QuickBuys = 0;
    bool BuyBackPage = false;
    std::string LastResult;
    Base::Event<bool> PageKindChanged;
    // May be unset or return null; HitPanels then falls back to the window's own box.
    std::function<Ref<Box>()> SkinRect;

    bool Open() const;
    int32_t PageCount() const { return int32_t(_pages.size()); }
    std::string PageTitle() const;
    // Points into the cell's own copy, which the next ShowPage overwrites, so use it at once and
    // don't store it.
    const Row* RowAt(size_t i) const { return i < GoodsCells.size() && GoodsCells[i]->row ? &*GoodsCells[i]->row : nullptr; }
    Items::ItemPtr BuyBackAt(size_t i) const { return i < BuyBackCells.size() ? BuyBackCells[i]->sold : nullptr; }
    std::vector<Ref<Box>> HitPanels() const;
    void ShowBuyBack(bool on);
    void ShowPage(int32_t k);
    void ShowTip(ZelkShopCell& cell);
    void HideTip(ZelkShopCell& cell);
    bool W5Tip(ZelkShopCell& cell);
    void Update() override;

    // ---- Buying and selling, and what it costs: ZelkShopUi.Trade.cpp
    void Buy(const Row* row, bool quick = false);
    void QuickBuy(const Row* row) { Buy(row, true); }
    void AskCount(const Row& row);
    void ConfirmCount(const Row& row, int32_t n);
    void SendCount(const Row& row, int32_t n);
    void Sell(const Items::ItemPtr& item);
    void SellHeld(const Items::ItemPtr& item);
    void BuyBack(const Items::ItemPtr& item);

    static float PkSellRate();
    static float VipBuyFactor();
    static int64_t BuyValue(int64_t unit, int32_t count, float pkRate, float vip);
    static int64_t Price(const Row& row) { return BuyValue(row.UnitPrice, 1, PkSellRate(), VipBuyFactor()); }
    // Passes a PK rate of 1, so the result is below the shown price where that rate is above 1.
    static int64_t BuyCheckValue(int64_t unit, int32_t count, float vip) { return BuyValue(unit, count, 1, vip); }
    static int64_t SellValue(const Items::ItemPtr& item);
    // No PK rate or VIP factor is applied here.
    static int64_t BuyBackValue(const Items::ZelkItem& item)
    {
        return Items::ZelkItemDb::BuyBackPrice(item.Def(), item.Count, item.Star);
    }
    static int64_t MaxMoneyInTrade();
    static bool OverTradeLimit(int64_t money, std::string_view rule);    // if so, the player is told
    static std::optional<uint32_t> SellRefusal(const Items::ItemPtr& item);
    static bool SoulJarHasSouls(const Items::ItemPtr& item);
    static std::string BuyConfirmText(std::string_view name, int32_t count, int64_t price);
    static std::string BuyConfirmTextCount(std::string_view name, int32_t count, int64_t total);
    static std::string BuyBackConfirmText(std::string_view name, int32_t count, int64_t price);
    static std::string SellConfirmText(std::string_view name, int64_t price);

private:
    void BuildWin();
    Ref<ZelkShopCell> AddCell(const Ref<Box>& grid, size_t index, bool buyBack);
    void OnOpened(const Items::ZelkShop& shop);
    void OnClosed();
    void OnClick(ZelkShopCell& cell, bool right);
    void FillBuyBack();
    void SendBuy(const Row& row, int32_t count) const;
    void AskToSell(const Items::ItemPtr& item, bool held);

    Ref<ZelkGameClient> _client;
    Ref<ZelkBagUi> _bag;
    ZelkW5Follower<Items::ZelkInventory> _inv;
    // Distinct page numbers in rising order, rebuilt each time a shop opens.
    std::vector<int32_t> _pages;
    Ref<Label> _buyCap, _bbCap, _tipText;
    Ref<Box> _content;
    // The cell whose tip is showing; HideTip compares against it.
    Ref<ZelkShopCell> _tipFor;
    int64_t _question = 0;    // whether to buy or to sell; see ZelkMsgBallUi::Ask
};

}
