#pragma once

#include "Base/Event.h"
#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Features/Items/ZelkFaBaoGuide.h"
#include "Features/Items/ZelkItemTable.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Net/NetCommand.h"

#include <deque>
#include <set>

namespace Zelk::Game {
class ZelkGameClient;
}
namespace Zelk::Net {
class NetEvent;
struct ItemCountEvent;
struct ItemPosEvent;
struct ItemRemoveEvent;
struct ItemUpdateEvent;
struct MoneyEvent;
struct TradeEvent;
}

namespace Zelk::Items {

class ZelkGroundItem;

/// All that the player has: the items of every panel, the money, the cooldowns and the shop that is open. It follows the
/// server, and every request about items goes through it. Null means that there is no item.
///
/// The modules' store (Economy::ZelkEcoItems) of the player's own connection reads the same Table.
class ZelkInventory : public Engine::Component {
public:
    static inline Engine::Ref<ZelkInventory> Instance;    // the last one made
    Engine::Ref<Game::ZelkGameClient> client;             // unset: the scene's

    // ---- What the player has: ZelkInventory.cpp
    static constexpr std::array<int32_t, 4> FlagPanels = {1, 23, 24, 25};    // the bags, whose cells are opened one by one

    ZelkItemTable Table;
    int64_t Money = -1, FreeMoney = -1, DepotMoney = -1;    // Money is the bound one; -1: not told yet
    int32_t OpenBagCount = 0;
    bool PanelFlagsKnown = false;
    bool EquipPanelLocked = false;
    std::optional<std::string> DepotKeyMapBytes;
    std::string LastNotice;
    int32_t Records = 0, BadRecords = 0, PanelMessages = 0, MovesSent = 0, UsesSent = 0, UsesConfirmed = 0, Picks = 0;
    int32_t Buys = 0, Sells = 0, BuysOk = 0, SellsOk = 0, TradeErrors = 0, EquipBroadcasts = 0, CellUpdates = 0, SortsSent = 0;

    Base::Event<int32_t, int32_t> CellsChanged;    // panel, open cells
    Base::Event<int32_t> PanelChanged;
    Base::Event<const ItemPtr&> ItemAdded, ItemRemoved, ItemChanged;
    Base::Event<int32_t, const ItemPtr&> EquipmentChanged;           // position, and what is worn there now
    Base::Event<int64_t, int64_t, int64_t, int64_t> MoneyChanged;    // bound, free, and what each has changed by
    Base::Event<const ZelkPickInfo&> ItemPicked;
    Base::Event<const std::string&> Notice;
    Base::Event<> onChanged;    // after most changes

    ItemList All() const { return Table.All(); }
    ItemList InPanel(int32_t panel) const { return Table.InPanel(panel); }
    ItemList Bag() const { return InPanel(ZelkPanels::Bag); }
    ItemPtr Find(uint32_t erid) const { return Table.Find(erid); }
    ItemPtr At(int32_t panel, int32_t x, int32_t y) const { return Table.At({panel, x, y}); }
    ItemPtr Equipped(int32_t dressPos) const { return At(ZelkPanels::Equipment, dressPos, 0); }
    ItemPtr FirstInBag(int32_t excelId) const;    // not in the extra bags
    int32_t CountInBag(int32_t excelId) const { return Table.Count(ZelkPanels::Bag, excelId); }
    ItemList Search(int32_t panel, const ItemTest& test = {}) const;    // in reading order
    ItemList SearchBags(const ItemTest& test) const;                    // the bag, then the extra bags

    int32_t OpenCells(int32_t panel) const;
    int32_t OpenRows(int32_t panel) const { return OpenCells(panel) / ZelkPanels::Width(panel); }
    bool IsCellOpen(int32_t panel, int32_t x, int32_t y) const;
    bool IsCellLocked(int32_t panel, int32_t x, int32_t y) const { return !IsCellOpen(panel, x, y); }
    std::optional<ZelkCell> FreeBagCell(int32_t panel = ZelkPanels::Bag) const;
    std::optional<ZelkCell> FreeCellInBags() const;
    int32_t FreeBagCells() const;
    int32_t CanPutItemNum(int32_t excelId) const;    // how many more the bags can take
    bool IsPanelLoaded(int32_t panel) const { return _loadedPanels.contains(panel); }
    bool BagLoaded() const { return IsPanelLoaded(ZelkPanels::Bag); }
    int64_t TotalMoney() const { return std::max<int64_t>(Money, 0) + std::max<int64_t>(FreeMoney, 0); }
    bool HasMoney(int64_t price) const { return TotalMoney() >= price; }    // bound and free together
    std::string Summary() const;

    static constexpr const char* NotReady = "oyunda değil";
    bool Ready() const;
    void Send(const Net::NetCommand& command);
    void RequestPanel(int32_t panel);
    bool CellCheck(int32_t panel, int32_t x, int32_t y) const;    // whether things may lie there
    void Changed(int32_t panel);
    void Say(const std::string& text);
    void SetMoney(int64_t bound, int64_t free, int64_t boundDelta, int64_t freeDelta);
    void ResetAll();
    void Place(const ItemPtr& it, int32_t panel, int32_t x, int32_t y);    // without an event
    void OnNet(const Net::NetEvent& event);                                // ZelkInventory.Messages.cpp
    int32_t SelfLevel() const;
    bool SelfDead() const;

    // ---- Moves and equipment: ZelkInventory.Moves.cpp
    static constexpr int32_t SoulBadgeSlot = 19;
    static constexpr float VerifyAfter = 1;    // seconds without a move, after which the server is asked how things lie

    Base::Refusal Move(int32_t srcPanel, int32_t sx, int32_t sy, int32_t dstPanel, int32_t dx, int32_t dy);
    Base::Refusal Move(const ItemPtr& item, int32_t dstPanel, int32_t dx, int32_t dy);
    Base::Refusal Equip(const ItemPtr& item);
    Base::Refusal Equip(int32_t bagX, int32_t bagY) { return Equip(At(ZelkPanels::Bag, bagX, bagY)); }
    Base::Refusal EquipByRightClick(const ItemPtr& item);
    Base::Refusal Unequip(int32_t dressPos);
    Base::Refusal CanWearAt(const ItemPtr& item, int32_t pos) const;
    std::optional<std::string> WearRefusal(const ItemPtr& item, int32_t pos) const;
    int32_t RingSlot() const;
    static bool IsSoulBadge(const ZelkItemDef* d);
    static bool SoulBadgeOn();
    Base::Refusal RefuseEquipLocked(int32_t srcPanel, int32_t dstPanel) const;
    static Base::Refusal WarnEquipLocked();
    Base::Refusal Split(const ItemPtr& item, int32_t count, int32_t dstX = -1, int32_t dstY = -1);    // -1: a free cell
    Base::Refusal Merge(const ItemPtr& src, const ItemPtr& dst);
    Base::Refusal Drop(const ItemPtr& item);
    Base::Refusal SortPanel(int32_t panel);
    void AwaitSorted(int32_t panel);    // the server has been asked to sort it
    /// Until its panel has come back from that, the server has something else in its cell: nothing is sent that names it.
    bool IsBeingSorted(const ItemPtr& item) const;
    Base::Refusal PickUp(const Engine::Ref<ZelkGroundItem>& g);
    static bool PlayerTradeOpen();
    static bool IsOffered(const ZelkItem& item);    // in the trade that is open
    static bool SelfRiding();

    // ---- The shop of an NPC: ZelkInventory.Shop.cpp
    static constexpr float CloseAckTimeout = 2, TradeSpacing = 0.25f;

    std::shared_ptr<ZelkShop> Shop;    // the open one
    int32_t CloseAckTimeouts = 0;
    int32_t LastTradeResult = INT32_MIN;
    Base::Event<const std::shared_ptr<ZelkShop>&> ShopOpened;
    Base::Event<> ShopClosed;
    Base::Event<int32_t, const std::string&> TradeResult;

    void OpenShop(const Net::TradeEvent& te);
    void OpenRemoteShop(int32_t group);
    void CloseShop();    // it stays open until the server agrees
    void CloseShopLocal();
    bool ShopClosePending() const { return _closeAskedAt >= 0; }
    void SendTrade(const Net::NetCommand& c);
    void PumpTrades();
    Base::Refusal ShopBuy(const ZelkShopRow* row, int32_t count);
    Base::Refusal ShopSell(const ItemPtr& item);
    Base::Refusal ShopSellFromMouse(const ItemPtr& item);
    Base::Refusal ShopBuyBack(const ItemPtr& sold);
    static bool SellablePanel(const ItemPtr& item) { return item && ZelkPanels::IsBagSource(item->Panel); }
    static bool NoNpcSell(const ItemPtr& item);
    static uint32_t TradeTextId(int32_t code);    // 0: none
    static std::string TradeText(int32_t code);
    const ItemList& BuyBackList() const { return _buyBack; }    // the oldest first
    void TestAddBuyBack(const ItemPtr& copy);
    void TestRemoveBuyBack(uint32_t erid);

    // ---- Use: ZelkInventory.Use.cpp
    static constexpr int32_t JuniorPrisonScene = 5;
    static std::function<bool()> TradeWindowOpen;
    static inline std::function<bool()> SelfFlying = [] { return false; };

    int32_t TalismanReturns = 0;
    Base::Event<const ItemPtr&, float> ItemUsed;    // a copy, and the seconds of its cooldown
    Base::Event<const ItemPtr&, int32_t> TalismanReturned;

    Base::Refusal Use(const ItemPtr& item) { return Use(item, false); }
    Base::Refusal Use(const ItemPtr& item, bool quickBar, bool warnCooldown = true);
    Base::Refusal UsePotion(int32_t excelId = 0, bool warnCooldown = true);    // 0: any
    float CooldownRemaining(int32_t excelId) const;                            // seconds
    float CooldownFraction(int32_t excelId) const;
    void Used(const ZelkItem& item);    // the server has confirmed it
    void ToggleTalisman(const ItemPtr& item);

    static bool UseCheck(const ZelkItemDef* def, int32_t excelId, bool quickBar, bool tradeOpen, bool flying, int32_t level,
                         bool dead, int32_t scene, uint32_t& textId, UI::ZelkUiNotify::Kind& kind);
    static std::string UseRule(uint32_t textId);
    static bool IsBackCityTicket(int32_t excelId);
    static bool IsAmulet(int32_t excelId);
    static int32_t SuitOfPotion(int32_t excelId);
    static bool IsFood(int32_t excelId) { return SuitOfPotion(excelId) == 3; }
    static bool IsAlcohol(int32_t excelId) { return SuitOfPotion(excelId) == 4; }
    static uint32_t TalismanReturnTextId(int32_t code);

    // ---- What the server points at in the bag: ZelkInventory.Guides.cpp
    static constexpr uint32_t BagExtendGuideTextId = 66475, SkillBookGuideTextId = 66474;
    static constexpr uint32_t FaBaoWakeUpGuideTextId = 1202, FaBaoUpdateGuideTextId = 1210;
    static constexpr int32_t FaBaoWakeUp = 1, FaBaoUpdate = 2, FaBaoAddress = 3;
    static constexpr float FaBaoUpdateSeconds = 4;

    uint32_t BagExtendGuideItem = 0, SkillBookGuideItem = 0;
    int32_t BagExtendGuideStep = 0, SkillBookGuideStep = 0;    // 1: waits for the bag; 2: its item was given out
    ZelkFaBaoGuide FaBao;
    std::pair<int32_t, uint32_t> FaBaoGuide;    // kind and value of the last message
    int32_t FaBaoGuideStep = 0, FaBaoGuides = 0;
    Base::Event<bool> BagOpenRequested;    // true: the quest bag
    Base::Event<uint32_t> BagExtendGuideStarted, SkillBookGuideStarted;
    Base::Event<int32_t, uint32_t> FaBaoGuideStarted;

    void StartBagExtendGuide(uint32_t item);
    void StartSkillBookGuide(uint32_t item);
    void StartFaBaoGuide(int32_t kind, uint32_t value);
    ItemPtr TakeBagExtendGuideTarget();
    ItemPtr TakeSkillBookGuideTarget();
    ItemPtr TakeFaBaoGuideTarget();
    ItemPtr TakeFaBaoGuideTarget(int32_t kind, double now);
    ItemPtr TakeFaBaoBagTarget(double now, int32_t& kind);
    void EndBagGuides();
    ItemPtr FindGuideItem(uint32_t excelId) const;
    static std::string SuperBoxText(int32_t code, std::string_view payload, uint32_t& textId);

    void Wake() override;
    void Enable() override;
    void Start() override;
    void Update() override;
    void Disable() override;
    void Destroyed() override;

private:
    using Message = Protocol::Game::SPackMessage;
    using Moves = std::vector<Protocol::Game::ItemMove>;

    void Log(const std::string& line) const;
    void LendTable();
    std::vector<int32_t> BagsInUse() const;
    int32_t FreeCellsIn(int32_t panel) const;
    Base::Vec2 SelfPos() const;

    void OnMessage(const Message& m);
    void OnContents(const Net::ItemUpdateEvent& event);
    void OnPositions(const Net::ItemPosEvent& event);
    void ExpectMore(const ZelkItem& item);
    void OnRemovals(const Net::ItemRemoveEvent& event);
    void OnCounts(const Net::ItemCountEvent& event);
    void OnOpenCells(const Message& m);
    void OnMoney(const Net::MoneyEvent& event);
    void OnPicked(const Protocol::Game::PickItemInfo& info);
    void OnLeftGame();
    void OnTradeResult(int32_t code);
    void OnTalisman(const Message& m);
    void OnGuideMessage(const Message& m);

    int32_t PositionFor(const ZelkItem& item) const;
    void Apply(const Moves& moves);
    void VerifyMoves();
    Base::Refusal ShopTakes(const ItemPtr& item) const;
    Base::Refusal Sell(const ItemPtr& item, int32_t panel);
    void Trade(const Net::CmdNpcTrade& command);
    void WatchShopClose();
    Base::Refusal UseNow(const ItemPtr& item, bool quickBar, bool warnCooldown);

    std::map<int32_t, double> _cooldownEnd;    // by cooldown key
    std::map<int32_t, float> _cooldownLen;     // by cooldown key
    ItemList _buyBack;
    std::set<int32_t> _loadedPanels, _reasked;
    std::array<uint8_t, FlagPanels.size()> _panelFlags = {};    // open cells
    double _closeAskedAt = -1, _lastSort = -10, _lastTradeSent = -10;
    std::deque<int32_t> _pendingTrades;    // modes of those that wait for their result
    std::deque<Net::NetCommand> _tradeQueue;

    /// A move is shown at once, and the server says nothing to one that it accepts, and not always to one that it refuses.
    struct Unconfirmed {
        std::deque<Moves> Sent;      // since the server was last asked
        std::set<int32_t> Panels;    // that they touch
        double MovedAt = 0, AskedAt = -10;
        std::set<int32_t> Asked;         // the panels that were asked for last
        std::set<uint32_t> Overtaken;    // items that moved again while that answer may have been on its way
    } _unconfirmed;

    struct Sorting {
        int32_t EarlierAnswers = 0;    // contents of the panel that were asked for before
        double Until = 0;
    };
    std::map<int32_t, Sorting> _sorting;    // by panel
};

}
