#pragma once

#include "Base/Refusal.h"
#include "Features/Forge/ZelkCraftModule.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "GameData/Items/ItemRanges.h"
#include "Protocol/Game/Items/XingHunMessages.h"

namespace Zelk::XingHun {

using Economy::ItemList;
using Economy::ItemPtr;
struct ZelkXingHunParams;

/// Star souls: won by augury in one of five skies, kept in a store, merged into each other and set on the pages of the star
/// chart.
class ZelkXingHun : public Ztl::ZelkCraftModule {
public:
    explicit ZelkXingHun(Systems::ZelkLink& link);

    struct Grid {
        int32_t Width, Height;
        constexpr int32_t Cells() const { return Width * Height; }
    };
    struct Sale {
        int32_t X, Y, Money;
    };

    static constexpr int32_t Page1 = 88, Page7 = 94, Main = 95, Single = 96, Augury = 97, AuguryOne = 98, ShopPanel = 99;
    static constexpr int32_t Pages = 7, Skies = 5, MaxPageSouls = 5;
    static constexpr int32_t FirstId = GameData::Items::ItemRanges::StarSoul.First,
                             LastId = GameData::Items::ItemRanges::StarSoul.Last;
    static constexpr Grid PageSize{3, 3}, MainSize{4, 6}, AugurySize{8, 2};
    static constexpr uint32_t WhiteSoulText = 92186, PageLevelText = 92509, SameTypeText = 91855, NoMoneyText = 90638,
                              GridFullText = 90639;

    static const ZelkXingHunParams& Params();
    static bool IsSoul(int32_t id) { return id >= FirstId && id <= LastId; }
    static int32_t TypeOf(int32_t id) { return IsSoul(id) ? (id - FirstId) / 4000 + 1 : 0; }
    static int32_t ColorOf(const ItemPtr& item) { return item && item->Raw ? item->Raw->MatchingLevel : 0; }
    static bool IsWhite(const ItemPtr& item) { return ColorOf(item) < 2; }
    static int64_t ExpOf(const ItemPtr& item) { return item && item->Raw ? item->Raw->XingHunExp : 0; }
    static int32_t LevelOf(int32_t id);
    static std::optional<int64_t> Valuation(int32_t id);    // none without a row
    static std::string SoulName(int32_t id);                // a game text

    static bool IsPage(int32_t panel) { return panel >= Page1 && panel <= Page7; }
    static int32_t PanelOf(int32_t page) { return Page1 - 1 + page; }
    static int32_t SlotOf(int32_t x, int32_t y) { return y + PageSize.Height * x; }
    static bool SlotOpen(int32_t page, int32_t x, int32_t y);
    // The server checks the last page against the places of the one before.
    static bool ServerSlotOpen(int32_t page, int32_t x, int32_t y) { return SlotOpen(page == Pages ? page - 1 : page, x, y); }
    static int32_t PageOpenLevel(int32_t page);
    static double CostFactor(int32_t steps);            // of the price, after it has risen so often
    static int64_t Cost(int32_t sky, int32_t count);    // after so many auguries of the day

    // What the server's results tell the player; 0 and empty for an unknown one.
    static uint32_t UpdateTextId(int32_t code);
    static std::string UpdateText(int32_t code);
    static uint32_t ShopTextId(int32_t code);
    static std::string ShopText(int32_t code, int64_t spent = -1);

    int32_t AuguryLevel = -1, Score = -1, AuguryNum = -1;    // -1: not told yet. The first sky and this one may be cast.
    int32_t LastUpdateCode = -1, LastShopCode = -1;
    uint32_t LastShopCost = 0;
    int32_t AuguryReturns = 0, NumUpdates = 0, UpdateResults = 0, ShopResults = 0;
    std::vector<Sale> Sales;
    std::vector<std::string> RollTexts;

    Base::Event<> StateChanged;
    Base::Event<int32_t> PanelsChanged, UpdateResult, ShopResult;
    Base::Event<int32_t, int32_t, int32_t> Sold;    // x, y, money
    Base::Event<const std::string&> Roll;

    ItemList InPage(int32_t page) const { return Items.InPanel(PanelOf(page)); }
    ItemList SoulsOf(int32_t page) const;      // in reading order
    int32_t PageSetRow(int32_t page) const;    // of the star chart's table; -1 without a set
    float BattleBonus() const;
    int64_t CurrentCost(int32_t sky) const { return Cost(sky, std::max(0, AuguryNum)); }
    std::optional<Economy::ZelkCell> FreeCell(int32_t panel, Grid size) const
    {
        return Items.FreeCell(panel, size.Width, size.Height);
    }
    std::optional<Economy::ZelkCell> FreePageSlot(int32_t page) const;

    Base::Refusal RefuseLocked(int32_t source, int32_t target) const;
    Base::Refusal PutOnPage(const ItemPtr& item, int32_t page, int32_t x, int32_t y, bool checkWhite = true);
    Base::Refusal MoveTo(const ItemPtr& item, int32_t panel, int32_t x, int32_t y);

    Base::Refusal AuguryOnce(int32_t sky, bool force = false);
    Base::Refusal DlgDo(uint16_t op, uint16_t p2, std::optional<Protocol::Game::XingHunPos> at);
    Base::Refusal SellAll(int32_t highestColour);
    Base::Refusal AuguryAll();
    Base::Refusal ComposeAugury();
    Base::Refusal PickAll();
    Base::Refusal PickOne(const ItemPtr& item);
    Base::Refusal SellOne(const ItemPtr& item);

    Base::Refusal ComposeAllIntoSingle();
    Base::Refusal ComposeOnto(const ItemPtr& soul, int32_t x, int32_t y);    // the soul of the store at that place

    bool ShopClosed();
    bool OpenShop() { return ShopClosed(); }
    Base::Refusal Buy(uint32_t id);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override { AuguryNum = AuguryLevel = Score = -1; }

private:
    using Message = Protocol::Game::SPackMessage;

    Base::Refusal Ready() const;
    Base::Refusal DoAt(uint16_t op, const ItemPtr& item);
    void Say(uint32_t textId, std::string_view rule);
    void OnSheet(const Message& m);
    void OnAugury(const Message& m);
    void OnUpdate(const Message& m);
    void OnShop(const Message& m);
};

}
