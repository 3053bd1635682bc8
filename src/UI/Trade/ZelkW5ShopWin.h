#pragma once

#include "Base/Event.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

class ZelkShopCell;
class ZelkShopUi;

/// The shop of the second generation. It takes over the legacy window's grids and repair bar, and opens and closes with it.
class ZelkW5ShopWin final : public ZelkW5HostedWin {
public:
    static constexpr float TabY = 62, GridTop = 112, CellScale = 1.2f, Gap = 8, BlockGap = 14, PageRowH = 28;
    static constexpr float Width = 480, GridW = 324, GridH = 324, Inner = Width - 36, BtnH = 36;

    static std::unique_ptr<ZelkW5ShopWin> Build(ZelkW5Windows& host);
    static std::unique_ptr<ZelkW5ShopWin> Create(const Ref<Box>& parent, const Ref<ZelkShopUi>& legacy);
    static float HeightFor(bool pages, int32_t barRows);
    ~ZelkW5ShopWin() override;

    Ref<ZelkShopUi> Legacy;
    Ref<ZelkW5Window> Win;
    Ref<ZelkW5TabBar> Tabs;
    Ref<Box> GoodsGrid, BuyBackGrid, RepairBar;
    std::vector<Ref<ZelkW5Button>> RepairButtons;
    int32_t BarRows = 0;
    bool CloseIsTextless = false;

    Ref<Box> Rect() const;
    Ref<Label> Title() const;
    void Tick() override;
    Ref<Box> HitRect() const override;
    void Layout(bool force);
    void Dress();

private:
    Ref<Box> AdoptGrid(const char* control, float width);
    void AdoptRepairBar();
    static void ShowCell(ZelkShopCell& cell);
    void ShowModes();

    Base::Subscription _tabChosen, _pageChanged;
    std::array<bool, 2> _lit = {};    // the buttons of the two modes
    bool _wasOpen = false;
};

}
