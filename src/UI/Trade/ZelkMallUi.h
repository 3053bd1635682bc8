/*
 * Declares the mall window and the state it is drawn from. The public calls change the tab, page,
 * choice and count and mark the window dirty, and Refresh turns these into what is seen.
 */
#pragma once

#include "Features/Trade/ZelkGameShop.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// The legacy item mall. Its toggle asks the server also for the mall of the second generation.
class ZelkMallUi : public ZelkLegacyWindow {
public:
    static constexpr int32_t PerPage = 15;
    static constexpr float Cell = 92;
    static inline std::function<bool()> SkinShown;    // while it is set, this window stays closed

    ZelkMallUi();
    static Ref<ZelkMallUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static Shop::ZelkGameShop* Mall();
    static std::string TabTitle(int32_t tab);

    // Tab is -1 until a tab is first shown, and pages count from 1.
    int32_t Tab = -1, Page = 1, Count = 1, ShownGoods = 0;
    std::optional<Shop::ZelkShopGoods> Selected;
    // The last purchase, refusal or failure as text.
    std::string LastResult;

    std::string BannerText() const;
    void Toggle() override;
    void ShowTab(int32_t tab);
    void Turn(int32_t step);
    void SelectIndex(int32_t index);
    void SetCount(int32_t count);
    void BuySelected();
    void Redraw() { Refresh(); }
    void Update() override;

protected:
    void Refresh() override;

private:
    struct Shelf {
        Ref<Image> Ground, Icon;
        Ref<Label> Text;
    };

    void BuildWin();
    void BuildTabs();
    void OnShopOpened();
    void OnFailed(int32_t code, const std::string& text);
    void Tell(std::string result);
    Markup SelectionText() const;
    // Rounds up: 16 goods give (16 + 14) / 15 = 2 pages. An empty tab still has one page, so that
    // Turn has a valid range.
    int32_t Pages() const { return std::max(1, (int32_t(_goods.size()) + PerPage - 1) / PerPage); }

    ZelkW5Follower<Shop::ZelkGameShop> _mall;
    std::vector<Shop::ZelkShopGoods> _goods;    // of the tab
    std::vector<Shelf> _shelves;
    // The number is the module's tab number, which differs from the index once an empty tab was
    // skipped.
    std::vector<std::pair<int32_t, Ref<Button>>> _tabs;
    Ref<Box> _tabsRow;
    Ref<Label> _banner, _balance, _selection, _pageText;
    Ref<Button> _buy;
};

}
