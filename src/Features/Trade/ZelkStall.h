/*
 * Holds the state of stall trading and the calls that act on it. One module keeps three things
 * side by side: the places of the scene, the player's own stall, and the stall he browses with its
 * goods. Callers send requests through the methods, read the public fields and learn of changes
 * through the events. The walk is a separate object without a link to the module; its owner starts
 * it and feeds it the player's position.
 */
#pragma once

#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Protocol/Game/Items/StallMessages.h"

namespace Zelk::Economy {

using Protocol::Game::StallSellInfo;

struct ZelkStallPlace {
    // NaN equals nothing, not even itself, so a comparison with == can't find it; HasPosition
    // tests it with isnan.
    static constexpr float Unknown = std::numeric_limits<float>::quiet_NaN();

    // LoadPlaces fills the struct by position, from Index to HoxId, so the order of these fields
    // must stay.
    int32_t Index = 0;
    float X = Unknown, Z = Unknown, Dir = 0;
    float PersonX = Unknown, PersonZ = Unknown;    // where the seller stands
    uint32_t HoxId = 0;                            // the stall's model
    // A negative number means free; 0 counts as an owner.
    int32_t Owner = -1;
    std::string Name = {};
    int32_t Buyers = 0;

    bool HasOwner() const { return Owner >= 0; }
    // Testing X is enough because LoadPlaces sets X and Z together.
    bool HasPosition() const { return !std::isnan(X); }
    Base::Vec2 Pos() const { return {X, Z}; }
    std::string ToString() const;
};

/// On sale at another player's stall.
struct ZelkStallGood {
    ItemPtr Item;
    int32_t UnitPrice = 0, UnitPoint = 0;

    // Multiplied in 64 bits, since 2000000000 times 3 is 6000000000 and doesn't fit into int32_t.
    // A missing item or a count of 0 counts as one piece.
    int64_t Total() const { return int64_t(UnitPrice) * std::max(1, Item ? Item->Count : 1); }
    std::string ToString() const;
};

// A rental leads from None to Preparing and the opening message to Open. Reprepare leads back to
// Preparing, and the end of the stall or leaving the world to None.
enum class ZelkStallMode { None, Preparing, Open };

/// The stall places of the scene, the player's own stall, and the one that he looks at.
class ZelkStall : public Systems::ZelkModule {
public:
    static constexpr float ClickRange = 15;
    static constexpr int32_t LicenseExcelId = 659900;
    static constexpr std::array<uint32_t, 1> SuperStallHoxIds = {30047};

    struct Offer {
        ItemPtr Item;
        int32_t Money = 0, Point = 0;    // for a piece
        int32_t Cell = -1;               // -1: any
    };
    using HalfSize = std::function<std::optional<Base::Vec2>(int32_t index)>;

    explicit ZelkStall(Systems::ZelkLink& link) : ZelkModule(link), Items(ZelkEcoItems::For(link)) {}

    ZelkEcoItems& Items;
    // SceneStallCount is -1 until the server tells it. It is kept apart from the size of Places,
    // which comes from the map and grows with Place.
    int32_t StallLevelLimit = 0, TradeLevelLimit = 0, SceneStallCount = -1;
    std::map<int32_t, ZelkStallPlace> Places;
    // Buyers changes without it, so a display of the buyers can't rely on this counter.
    int32_t SeqVersion = 0;    // counts changes of owners and names
    ZelkStallMode Mode = ZelkStallMode::None;
    // Stall indexes start at 0, so -1 means none.
    int32_t MyIndex = -1, BrowsingIndex = -1, LastShowInfo = -1;
    std::string MyName;
    // Survives leaving the world and is cleared when another character is used.
    std::vector<StallSellInfo> SellLog;
    bool BuyDialogOpen = false, Verbose = false;
    std::vector<ZelkStallGood> Browsing;

    // Raised after the fields they concern have been updated, so a subscriber reads the new state.
    Base::Event<const ZelkStallPlace&> PlaceChanged;
    Base::Event<int32_t> Rented, Opened, Ended, BuyDialogOpened, BuyDialogClosed, OwnWindowRequested;
    Base::Event<const StallSellInfo&> ItemSold;
    Base::Event<uint32_t> GoodSold;
    // Carries the code of the server's message, or -1 when a rental failed.
    Base::Event<int32_t, const std::string&> Notice;
    Base::Event<> PanelHidden, BakWindowRequested;

    // Read from the inventory panel on each call, so there is no second list to keep in step.
    ItemList MyGoods() const { return Items.InPanel(Protocol::Game::StallLimits::Panel); }
    ItemList BakItems() const { return Items.InPanel(Protocol::Game::StallLimits::BakPanel); }
    Base::Vec2 SelfPos() const { return Link.SelfPos(); }
    ZelkStallPlace& Place(int32_t index);    // made when there is none
    const ZelkStallPlace* Pick(Base::Vec2 ground, Base::Vec2 self, const HalfSize& halfSize = {}) const;
    const ZelkStallPlace* Nearest(Base::Vec2 point, bool freeOnly = false) const;
    Base::Refusal InRange(int32_t index) const;
    bool InClickRange(int32_t index) const;
    uint32_t RentCheck(int32_t index);    // the text of the question to ask; 0: refused
    bool CanPlace(const ItemPtr& item) const;
    bool CanBuy(const ZelkStallGood& good) const;
    static bool IsSuper(uint32_t hoxId) { return std::ranges::count(SuperStallHoxIds, hoxId) > 0; }
    static bool P2PTradable(const ItemPtr& item);

    static std::string SaleLogText(const StallSellInfo& sale, const std::function<std::string(const std::string&)>& link = {});
    static std::string ShowInfoText(int32_t code);
    // 0 means that the code has no text, and OnPrepare then shows nothing.
    static uint32_t PrepareTextId(int32_t code) { return code == 0 ? 2348 : code == 1 ? 2357 : code == 2 ? 2358 : 0; }
    static uint32_t BuyDialogCloseTextId(int32_t reason) { return reason == 1 ? 2363 : reason == 2 ? 2364 : 0; }
    static uint32_t EndTextId(int32_t kind) { return kind == 0 ? 26783 : kind == 1 ? 26784 : kind == 3 ? 0 : 33008; }
    static std::string PrepareText(int32_t code);
    static std::string BuyDialogCloseText(int32_t reason);

    Base::Refusal Rent(int32_t index);    // without a question
    bool RentConfirmed(int32_t index);
    bool ClickOwnStall(int32_t index);
    Base::Refusal Open(const std::string& name, std::vector<Offer> goods);
    Base::Refusal Reprepare();
    Base::Refusal Close();
    void TakeFromBak();
    void BakPanelState(bool open);
    Base::Refusal Browse(int32_t index);
    Base::Refusal Buy(const ZelkStallGood& good);
    void BuyUnchecked(const ZelkStallGood& good);
    Base::Refusal CloseBrowse();

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;
    void OnOtherCharacter() override { SellLog.clear(); }

private:
    using Message = Protocol::Game::SPackMessage;

    static Base::ToldNo Warn(uint32_t text, std::string_view rule);    // on any connection
    bool Click(int32_t index, const char* note);
    Base::Refusal Stock(std::vector<Offer>& goods);
    void SendBuy(const ZelkStallGood& good, bool byPoints, std::string note);
    void EndBrowsing();
    void LoadPlaces(int32_t scene);
    void OnMessage(const Message& m);
    void OnBuyDialog(const Message& m);
    void OnPrepare(const Message& m);
    void OnEnd(uint16_t kind);
    void OnInfo(const Message& m);
    void OnName(const Message& m);
    void OnGoods(const Message& m);
};

/// A walk to a stall place, and what to do there.
class ZelkStallWalk {
public:
    enum class Act { None, Own, Browse, Rent };
    enum class Step { Idle, Walk, Retry, Arrived, Dropped };
    // 36 is the square of a reach of 6 units and is compared with a squared distance.
    static constexpr float ReachSq = 36, Offset = 2;

    int32_t Index = -1;
    Act What = Act::None;
    Base::Vec2 Stall;
    // Done keeps it, so the reason can be read after the walk has ended; Begin clears it.
    std::string LastDrop;

    bool Active() const { return Index >= 0; }
    static Base::Vec2 WalkPoint(Base::Vec2 self, Base::Vec2 stall);
    static bool InReach(Base::Vec2 self, Base::Vec2 stall);
    void Begin(int32_t index, Act what, Base::Vec2 stall);
    void Drop(const std::string& reason);
    void Done();
    Step Tick(Base::Vec2 self, bool moving, bool sentElsewhere, bool blocked);

private:
    // Set at the first standstill out of reach and reset by Begin, which limits a walk to one
    // Retry.
    bool _retried = false;
};

}
