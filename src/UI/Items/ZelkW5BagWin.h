#pragma once

#include "UI/W5Kit/ZelkW5Refresh.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

class ZelkItemCell;
class ZelkW5MoneyRow;

/// The bag of the second generation. It takes the legacy window's cells into its slots, and opens and closes with it.
class ZelkW5BagWin final : public ZelkW5HostedWin {
public:
    static constexpr float W = 480, TabY = 62, GridTop = 112, SlotPx = 50, Gap = 4, MoneyH = 30, MoneyGap = 6, BtnGap = 8,
                           BlockGap = 14, PairGap = 12;
    static constexpr float Width = W, Slot = SlotPx, Pitch = SlotPx + Gap, GridW = 8 * Pitch - Gap, Pad = (W - GridW) / 2;
    static float BtnH();

    static std::unique_ptr<ZelkW5BagWin> Build(ZelkW5Windows& host);
    static std::unique_ptr<ZelkW5BagWin> Create(const Ref<Box>& parent, const Ref<ZelkBagUi>& legacy,
                                                const Ref<ZelkW5Windows>& host);

    Ref<ZelkW5Window> Win;
    Ref<ZelkW5TabBar> Tabs;
    Ref<ZelkW5MoneyRow> FreeRow, BoundRow;
    Ref<Label> PointText;
    Ref<Box> Bottom;
    std::vector<Ref<ZelkW5Button>> Buttons;
    std::vector<Ref<ZelkItemCell>> QuestCells;
    int32_t RowsShown = -1, SlotsAdopted = 0;
    int32_t PendingTab = -1;    // to be selected when it is open next

    void Tick() override;
    Ref<Box> HitRect() const override;
    void Layout(bool force);
    void Dress();
    void PlaceRight();
    void FitButtons();
    static void DressCellSlot(const Ref<ZelkW5Slot>& slot);
    static int32_t OpenRows(int32_t panel);
    static float HeightFor(int32_t rows, bool points);

    Ref<Box> SlotOf(const Ref<ZelkItemCell>& cell) const;
    Ref<ZelkW5Slot> BagSlot(int32_t x, int32_t y) const;
    std::vector<std::string> ButtonLabels() const;
    std::string MoneyShown() const;

    // Other windows stand to the left of the bag.
    float LeftEdge() const;    // not a number while it isn't shown
    static void Beside(const Ref<ZelkW5Window>& window);
    static void Beside(const Ref<Box>& rect);
    static float BesidePos(float width, float parentWidth, float bagLeft);

private:
    struct Place {
        Ref<ZelkW5Slot> Slot;
        Ref<ZelkItemCell> Cell;
        std::optional<Color> BeforeOffer = {};    // of its icon, while that is greyed
    };
    struct Page {
        Ref<ZelkW5SlotGrid> Grid;
        std::vector<Place> Places;
    };

    void BuildPages();
    void BuildBottom();
    void AddButton(const char* control, const char* labelKey, const char* tipKey);
    void ShowTab(int tab);
    void DressButtons();
    static void ShowState(Place& place);
    Page& Shown();

    Ref<ZelkW5Windows> _host;
    Ref<ZelkBagUi> _legacy;
    std::array<Page, 2> _pages;    // the bag, the quest items
    ZelkW5Refresh _questItems{0.25f};
    Ref<Image> _pointPlate;
    Ref<Label> _pointCap;
    Base::Subscription _tabChange, _screenChange;
    bool _wasOpen = false, _splits = false;    // _splits: a click on a stack divides it
};

}
