#pragma once

#include "Features/Trade/ZelkStall.h"
#include "UI/Trade/GoodsCell.h"
#include "UI/Trade/ZelkW5StallSeller.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

namespace Zelk::UI {

class ZelkItemCell;
class ZelkW5MoneyInput;

/// The stall windows of the second generation: the own stall, another player's, the store of unsold goods, and the box in which
/// a price is set or accepted. While it stands, the legacy ones keep closed.
class ZelkW5StallUi final : public ZelkW5Feature<ZelkW5StallUi> {
public:
    enum class GridKind { Sell, Buy, Bak };
    static constexpr int32_t MaxGold = 199999, MaxPoint = 10000000;
    static inline int64_t EnterFrame = -1;    // in which Enter confirmed a price
    static inline bool BakTakeEnabled = true;

    /// A good of the own stall can be dragged to another cell, or out of the stall.
    class Cell : public GoodsCell,
                 public Engine::Ui::BeginDragHandler,
                 public Engine::Ui::DragHandler,
                 public Engine::Ui::DropHandler,
                 public Engine::Ui::EndDragHandler {
    public:
        GridKind grid = GridKind::Sell;
        int32_t index = 0;
        Ref<ZelkW5Slot> slot;

        void DragBegan(PointerEvent& e) override;
        void Dragged(PointerEvent& e) override;
        void Dropped(PointerEvent& e) override;
        void DragEnded(PointerEvent& e) override;
    };

    ZelkW5StallUi();
    static bool Ready(const ZelkGameUi& ui);
    void Build() override;
    void Update() override;

    ZelkW5StallSeller Seller;
    std::vector<Ref<Cell>> SellCells, BuyCells, BakCells;
    ZelkW5StallSeller::OpenResult LastOpen = ZelkW5StallSeller::OpenResult::Refused;
    bool LastBuy = false;
    int32_t LoginTips = 0, TakeClicks = 0, BakTakes = 0;

    bool SellShown() const;
    bool BuyShown() const;
    bool BakShown() const;
    bool Preparing() const;
    bool StallOpen() const;
    std::string StallName() const;
    void SetStallName(std::string_view name);
    std::string BuyName() const;
    std::string LogText() const;
    std::vector<Ref<Box>> HitPanels() const;
    void OtherLeftOpened(const Ref<Node>& opened);    // closes its own windows but for this one
    void PressX();
    void PressBuyX();
    void PressBakX();

    // ---- Goods and prices: ZelkW5StallUi.Prices.cpp
    bool PriceShown() const;
    bool PriceChooseMode() const { return _chooseFor.has_value(); }
    bool CanArrange() const { return SellShown() && Preparing() && !Seller.Locked && !PriceShown(); }
    bool Takes(const ZelkItemCell& cell) const;
    bool HandleUse(const ZelkItemCell& cell);
    int32_t UnitMoney() const;
    int32_t UnitPoint() const;
    void ClickMode(bool points);
    void ClickPriceOk();
    void ClickPriceCancel();

private:
    Ref<ZelkW5Window> AddWindow(const char* name, const char* title, Vec2 size, void (ZelkW5StallUi::*close)());
    void AddGrid(const Ref<ZelkW5Window>& window, const char* name, GridKind kind, int32_t rows, std::vector<Ref<Cell>>& cells);
    void BuildSell();
    void BuildPrice();

    std::vector<Base::Subscription> Listen(Economy::ZelkStall& stall);
    void ShowWindow(const Ref<ZelkW5Window>& window, bool withBag);
    void HideWindow(const Ref<ZelkW5Window>& window, bool withBag);
    void Reset();
    void StartStall();
    void EndStall();
    void Redraw();
    void RedrawLog(const Economy::ZelkStall& stall);
    void ShowSaleTip(Vec2 screen);
    void FollowWorld(const Economy::ZelkStall& stall);
    const Economy::ZelkStallGood* GoodOf(const Cell& cell) const;

    void OnClick(Cell& cell, bool right);
    void OnDrop(Cell& cell);
    void ShowTip(const Cell& cell, bool on);
    void Enter(const Items::ItemPtr& item, int32_t cell);
    void TakeBack(int32_t cell);
    void ShowPrice(int32_t money, int32_t points);
    void ShowMode(bool points);
    void ShowTotal();
    void HidePrice();

    ZelkW5Follower<Economy::ZelkStall> _stall;
    ZelkW5Refresh _refresh{0.5f};
    Ref<ZelkW5Window> _sell, _buy, _bak;
    Ref<InputField> _name;
    Ref<Label> _brief, _log, _buyName;
    Ref<Box> _logContent;
    Ref<ZelkW5Button> _start, _edit;
    std::vector<Economy::ZelkStallGood> _goods;    // they stay until the server closes the dialog
    size_t _logFrom = 0;
    int32_t _scene = -1;
    bool _storeTipDone = false;

    Ref<Box> _modal;
    Ref<Label> _total;
    Ref<ZelkW5MoneyInput> _money;
    Ref<ZelkW5Input> _points;
    std::array<Ref<Image>, 2> _checks;    // money, points
    bool _pointMode = false;
    int32_t _priceFor = -1;    // a cell of the own stall
    std::optional<Economy::ZelkStallGood> _chooseFor;
    Items::ItemPtr _fromCursor;
    Ref<Cell> _drag;
    Ref<Image> _ghost;
};

}
