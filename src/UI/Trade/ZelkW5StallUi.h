#pragma once

#include "Features/Trade/ZelkStall.h"
#include "UI/Trade/AmountFields.h"
#include "UI/Trade/GoodsCell.h"
#include "UI/Trade/ZelkW5StallSeller.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

namespace Zelk::UI {

class ZelkItemCell;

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

        void Set(const Items::ItemPtr& shown);
        void DragBegan(PointerEvent& e) override;
        void Dragged(PointerEvent& e) override;
        void Dropped(PointerEvent& e) override;
        void DragEnded(PointerEvent& e) override;
    };

    /// The names of sold items in the log show their tooltips.
    class LogLinks : public Engine::Component, public Engine::Ui::ClickHandler {
    public:
        void PointerClicked(PointerEvent& e) override;
    };

    struct M {
        static constexpr float K = 1.25f, Text = 15;
        static constexpr Vec2 Sell{267 * K, 326 * K}, Price{271 * K, 142 * K}, Buy{267 * K, 230 * K}, Bak{248 * K, 302 * K};
        static inline const Color Stall = Color::Of(154, 196, 172), Label = Color::Of(208, 229, 214),
                                  Caption = Color::Of(255, 255, 204);
    };

    ZelkW5StallUi();
    static bool Ready(const ZelkGameUi& ui);
    void Build() override;
    void Update() override;

    ZelkW5StallSeller Seller;
    std::vector<Ref<Cell>> SellCells, BuyCells, BakCells;
    Ref<Box> SellRect, BuyRect, BakRect, PriceRect;
    Ref<Label> LogComponent;
    Ref<Button> BuyCloseButton, BakTakeButton;
    ZelkW5StallSeller::OpenResult LastOpen = ZelkW5StallSeller::OpenResult::Refused;
    bool LastBuy = false, LinkTipShown = false;
    int32_t LoginTips = 0, TakeClicks = 0, BakTakes = 0;

    std::vector<Ref<Box>> HitPanels() const;
    void OtherLeftOpened(const Ref<Node>& opened);    // closes its own windows but for this one

    // ---- The own stall
    bool SellShown() const;
    double SellOpenedAt() const;
    bool Preparing() const;
    bool StallOpen() const;
    std::string StallName() const { return _name->Text(); }
    void SetStallName(std::string_view name);
    bool NameEditable() const { return _name->Interactable(); }
    bool StartShown() const;
    bool EditShown() const;
    Ref<Button> ButtonOf(std::string_view name) const;    // "aç", "düzenle" or "kapat"
    std::string BriefText() const;
    std::string LogText() const;
    void ShowSell(bool withBag);
    void HideSell(bool withBag);
    void PressX();
    void LinkClicked(int32_t sale);

    // ---- Another player's stall, and the store
    bool BuyShown() const;
    bool BuyShownForUse() const { return BuyShown(); }
    bool BakShown() const;
    bool AnyEscWindow() const { return BuyShown() || BakShown(); }
    double BuyOpenedAt() const;
    double BakOpenedAt() const;
    std::string BuyName() const;
    const Economy::ZelkStallGood* GoodOf(const Cell& cell) const;
    void PressBuyX();
    void PressBakX();
    void RedrawBak();

    // ---- What is done with the cells: ZelkW5StallUi.Goods.cpp
    bool CanArrange() const { return SellShown() && Preparing() && !Seller.Locked && !PriceShown(); }
    bool CanAdd() const { return CanArrange() && Seller.FirstFree() >= 0; }
    bool Takes(const ZelkItemCell& cell) const;
    bool HandleUse(const ZelkItemCell& cell);
    void CellClick(Cell& cell, bool right);
    void Read(Cell& cell);
    void CellDrop(Cell& cell);
    void CellBeginDrag(Cell& cell, Vec2 screen);
    void CellEndDrag();
    void ShowTip(Cell& cell);
    void HideTip(const Cell* cell = nullptr);    // only if it is that cell's
    bool TipShownFor(GridKind grid, int32_t index) const { return _tipFor && _tipFor->grid == grid && _tipFor->index == index; }

    // ---- The price box: ZelkW5StallUi.Prices.cpp
    double PriceOpenedAt = -1;

    bool PriceShown() const;
    bool PriceChooseMode() const { return _chooseFor.has_value(); }
    int32_t UnitMoney() const { return int32_t(_amount.Money()); }
    int32_t UnitPoint() const { return int32_t(_amount.Number(AmountFields::Points)); }
    int32_t PriceCount();
    std::string PriceView() const;
    const std::string& FieldText(size_t field) const { return _amount.at(field)->Text(); }
    void TypePrice(size_t field, std::string_view text) { _amount.at(field)->SetText(text); }
    void ClickMode(bool points);
    void ClickPriceOk();
    void ClickPriceCancel();

private:
    struct PriceRow {
        Ref<Button> Check;
        Ref<Image> Mark;
        Ref<Label> Caption;
    };

    Ref<Box> AddWindow(Ref<ZelkW5Window>& window, const char* name, Vec2 size, void (ZelkW5StallUi::*close)());
    std::vector<Ref<Cell>> AddCells(const Ref<Box>& grid, GridKind kind, float side);
    void BuildSell();
    void BuildPrice();
    void BuildBuy();
    void BuildBak();
    void Dress();

    std::vector<Base::Subscription> Listen(Economy::ZelkStall& stall);
    void ShowWindow(const Ref<ZelkW5Window>& window, bool withBag);
    void HideWindow(const Ref<ZelkW5Window>& window, bool withBag);
    void HideBuy(bool withBag);
    void ShowBak();
    void Reset();
    void StartStall();
    void EditStall();
    void EndStall();
    void TakeAll();
    void RedrawSell();
    void RedrawLog();
    void RedrawBuy();
    void HideLinkTip();
    void RemindOfStore();
    void FollowWorld();
    void WatchInput();

    void Enter(const Items::ItemPtr& item, int32_t cell);
    void TakeBack(int32_t cell);
    void MoveGhost(Vec2 screen);

    void AskPrice(int32_t cell);
    void OfferGood(const Economy::ZelkStallGood& good);
    void ShowPrice(bool points, uint32_t pointsHint);
    void ShowMode(bool points, uint32_t pointsHint);
    void OnTyped();
    void ShowTotal();
    void HidePrice();
    static Label& HintOf(const InputField& field);    // what it shows while it is empty

    ZelkW5Follower<Economy::ZelkStall> _stall;
    ZelkW5Refresh _refresh{0.5f};
    Ref<ZelkW5Window> _sell, _buy, _bak;
    Ref<InputField> _name;
    Ref<Label> _brief, _buyName;
    Ref<Box> _logContent, _tipAnchor;
    Ref<Button> _btnStart, _btnEdit, _btnEnd;
    std::vector<Economy::ZelkStallGood> _goods;    // they stay until the server closes the dialog
    size_t _logFrom = 0;
    bool _hasUnseenSales = false;    // the stall ended with the line
    int64_t _linkTipFrame = -1;
    int32_t _scene = -1;
    bool _prepLine = false, _wasInWorld = false, _wasInGame = false, _loginTipDone = false;

    Ref<Cell> _drag, _tipFor;
    Ref<Image> _ghost;
    Items::ItemPtr _fromCursor;
    bool _dropped = false;    // the drag has ended on a cell

    Ref<Box> _modal;
    Ref<Label> _priceCaption, _priceTotal;
    std::array<PriceRow, 2> _priceRows;    // money, points
    AmountFields _amount;
    Ref<Image> _pointIcon;
    bool _pointMode = false;
    int32_t _priceFor = -1;     // a cell of the own stall
    int32_t _movedFrom = -1;    // where its good lay before, with a price
    std::optional<Economy::ZelkStallGood> _chooseFor;
};

}
