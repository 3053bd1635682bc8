#pragma once

#include "Base/Refusal.h"
#include "Features/Items/ZelkItem.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::XingHun {
class ZelkXingHun;
}

namespace Zelk::UI {

/// The legacy window of star souls: the chart, the augury and the score shop. Beside the second generation's windows it is only
/// the shop.
class ZelkStarChartUi : public ZelkLegacyWindow {
public:
    using Module = Zelk::XingHun::ZelkXingHun;
    using Op = std::function<Base::Refusal(Module& module)>;
    enum : int32_t { ChartTab, AuguryTab, ShopTab };
    static constexpr int32_t FromLevel = 49;

    static Ref<ZelkStarChartUi> Build(const Ref<Canvas>& canvas,
                                      const Ref<ZelkGameClient>& client);    // ZelkStarChartUi.Layout.cpp
    static Module* XingHun();                                                // null while there is none
    static std::string BuyConfirmText(int32_t itemId, int32_t price);
    ZelkStarChartUi();

    int32_t Tab = ChartTab, Page = 1;
    int32_t ShopRows = 0;
    std::string LastResult, LastBuyAsk;

    void Toggle() override;    // the second generation's chart, where there is one
    void ToggleLegacy();
    void ShowTab(int32_t tab);
    void ShowPage(int32_t page);
    void RightClick(size_t cell);
    Base::Refusal PutOnCurrentPage(const Items::ItemPtr& item) const;
    void AskBuy(int32_t id, int32_t itemId, int32_t price);
    void Run(const Op& op);
    void FuseAll(int32_t eaterPanel, int32_t foodPanel, const Op& op);
    void Redraw();
    void Update() override;

    std::string InfoText() const;
    int32_t CellPanel(size_t cell) const;
    Items::ItemPtr ItemAt(size_t cell) const;
    Ref<Box> CellRect(size_t cell) const;
    int32_t CellIndex(int32_t panel, int32_t x, int32_t y) const;    // -1: there is none
    static std::optional<Items::ZelkCell> FreeCell(int32_t panel, int32_t width, int32_t height);

protected:
    void Refresh() override { Redraw(); }

private:
    static constexpr int32_t CurrentPage = -1;    // in place of a panel
    static constexpr Color CellColor{0.08f, 0.07f, 0.06f, 0.8f};

    struct Cell {
        Items::ZelkCell At;
        Ref<Image> Ground, Icon;
        Ref<Label> Level;
    };

    void BuildWindow();
    void BuildChart(const Ref<Box>& region);
    void BuildAugury(const Ref<Box>& region);
    void BuildShop(const Ref<Box>& region);
    void BuildShopRows();
    void AddCells(const Ref<Box>& region, int32_t panel, int32_t width, int32_t height, Vec2 at);
    void DrawCell(size_t cell) const;
    Markup Info(const Module& module) const;

    ZelkW5Follower<Module> _module;
    std::array<Ref<Box>, 3> _regions;
    std::vector<Ref<Button>> _tabs, _pageTabs;
    std::vector<Cell> _cells;
    Ref<Box> _shopList;
    Ref<Label> _info;
};

}
