/*
 * Declares the module that tracks wear on worn equipment and carries two kinds of request,
 * repairing and identifying. The two run on separate tracks: each has its own result struct, its
 * own pending request, a Last… member and a Done event, so one of each kind can be held at the
 * same time. A result is filled from both ends, with the target and estimate on one side and the
 * answer code and money changes on the other. The type of the open shop, NpcType, decides whether
 * a smith counts as present.
 */
#pragma once

#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Game/Modules/Requests.h"

namespace Zelk::Repair {

using Items::ItemList;
using Items::ItemPtr;

// Unsolicited is the kind a fresh ZelkRepairResult starts with, so a result that nobody has given
// another kind reads as one without a request.
enum class ZelkRepairKind { One, Body, All, Auto, Unsolicited };

/// One request and its answer.
struct ZelkRepairResult {
    struct Change {
        ItemPtr Item;
        int32_t Old = 0, New = 0;
    };
    ZelkRepairKind Kind = ZelkRepairKind::Unsolicited;
    std::optional<int32_t> Code = {};    // none: no answer came
    std::string Text = {};
    uint32_t TargetErid = 0;
    // Estimate starts at -1 so that an estimate of zero stays distinct from none. The deltas are
    // signed changes to the purse, so money spent is negative.
    int64_t Estimate = -1, BoundDelta = 0, FreeDelta = 0;
    int32_t MoneyMessages = 0;
    std::vector<Change> Changed = {};

    // Flips the sign so that spending comes out positive: BoundDelta -300 and FreeDelta -50 cost
    // 350. A net gain gives a negative cost.
    int64_t Cost() const { return -(BoundDelta + FreeDelta); }
    // An empty Code compares unequal to 0, so a request that got no answer is not Ok.
    bool Ok() const { return Code == 0; }
    std::string ToString() const;
};

/// One request to identify an item, and its answer.
struct ZelkIdentifyResult {
    std::optional<int32_t> Code = {};    // none: no answer came
    std::string Text = {};
    uint32_t Erid = 0;
    int32_t ExcelId = 0;
    int64_t Estimate = -1, BoundDelta = 0, FreeDelta = 0;
    ItemPtr Item = {};    // after the answer
    std::vector<Items::ZelkItemEffect> NewEffects = {};

    int64_t Cost() const { return -(BoundDelta + FreeDelta); }
    // Success is code 1 here but code 0 for a repair, so the two codes must not be tested by
    // shared logic. An empty Code is again not Ok.
    bool Ok() const { return Code == 1; }
    std::string ToString() const;
};

/// Warns of worn equipment, and has a smith repair it or identify its hidden effects.
class ZelkRepair : public Systems::ZelkModule {
public:
    static constexpr int32_t CheckupPanel = 19, CheckupTypeEquip = 2;
    static constexpr int32_t WearNormal = 0, WearDestroying = 1, WearDestroyed = 2, WearTipBelow = 600;
    static constexpr uint32_t WearDestroyedText = 30688, WearDestroyingText = 30689, WearTipText11533 = 11533,
                              WearTipTimeText = 18183;
    static constexpr float WearTipGap = 10;

    explicit ZelkRepair(Systems::ZelkLink& link);

    // Must stay declared above _identifying and _pending: members are initialised in the order of
    // their declaration, and both take this value when they are built.
    float ReplyTimeout = 3;
    Economy::ZelkEcoItems& Items;
    int32_t WearUpdates = 0, EquipWearNotices = 0, WearTipsShown = 0;
    int32_t NpcType = -1, ShopGroup = -1;    // of the shop that is open
    std::optional<ZelkRepairResult> LastRepair;

    Base::Event<const ItemPtr&, int32_t, int32_t> DurabilityChanged;    // before and now
    Base::Event<const ItemPtr&> Broken, Restored, LowDurability;
    Base::Event<bool> SmithChanged;
    Base::Event<const ZelkRepairResult&> RepairDone;

    ItemList Equipped() const { return Items.InPanel(Items::ZelkPanels::Equipment); }
    ItemList EquippedWithWear() const;
    ItemList NeedingRepair(ZelkRepairKind kind) const;
    int32_t BrokenCount() const;
    int32_t WorstEquippedState() const;    // as ZelkItem::WearState
    // Clamps each purse before adding, so that a negative balance cannot eat into the other: -1
    // bound and 500 free give 500, not 499.
    int64_t Money() const { return std::max<int64_t>(Items.BoundMoney, 0) + std::max<int64_t>(Items.FreeMoney, 0); }
    int64_t Estimate(ZelkRepairKind kind) const;
    // Type 0 alone is the smith, while TradeOpen accepts 0 and above. An open smith is therefore
    // an open trade too, and -1 is neither.
    bool SmithOpen() const { return NpcType == 0; }
    bool TradeOpen() const { return NpcType >= 0; }
    bool RepairPending() const { return bool(_pending); }
    static bool IsFoodOrWine(const ItemPtr& item);
    static int32_t Price(const ItemPtr& item);    // -1: unknown
    static int32_t EquipWearState(int32_t wear, int32_t wearMax, bool needsRepair);
    static std::string WearTipText(const ItemPtr& item, int32_t wear);
    // Knows the codes 0, -7 and -1. Any other code gives 0, which stands for no text.
    static uint32_t RepairTextId(int32_t code) { return code == 0 ? 2410 : code == -7 ? 2420 : code == -1 ? 2419 : 0; }
    static std::string RepairText(int32_t code);

    Base::Refusal CanRepair(bool needSmith) const;
    Base::Refusal RepairOne(const ItemPtr& item);
    Base::Refusal RepairOneUnchecked(const ItemPtr& item);
    Base::Refusal RepairBody();
    Base::Refusal RepairAll();
    Base::Refusal RepairAuto();
    Base::Refusal CloseTrade();
    void SetTrade(int32_t npcType, int32_t group);

    // Identifying (ZelkRepair.Identify.cpp). Refusals are told to the player or to the log.
    std::optional<ZelkIdentifyResult> LastIdentify;
    Base::Event<const ZelkIdentifyResult&> IdentifyDone;

    // The checkup panel is read at its cell (0, 0) alone, so one item at a time counts as being in
    // it.
    ItemPtr InCheckup() const { return Items.At(CheckupPanel, 0, 0); }
    bool IdentifyPending() const { return bool(_identifying); }
    static int64_t IdentifyPrice(const ItemPtr& item);    // -1: unknown
    static bool IdentifiableId(int32_t id);
    bool IdentifyAllowed(const ItemPtr& item) const;
    Base::ToldNo IdWarn(uint32_t textId, std::string_view row) const;
    static uint32_t IdentifyTextId(int32_t code);
    static std::string IdentifyText(int32_t code);
    Base::Refusal PutCheckup(const ItemPtr& item);
    Base::Refusal Identify(const ItemPtr& item);
    Base::Refusal IdentifyUnchecked(const ItemPtr& item, int32_t type);
    Base::Refusal TakeOutOfCheckup();
    void FinishIdentify(std::optional<int32_t> code);

    void EquipWearCheck(const ItemPtr& item);
    void EquipWearScan();
    void TickWearTip(double now);
    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    void OnWear(const ItemPtr& item, int32_t old);
    int64_t Begin(ZelkRepairKind kind, int64_t estimate, uint32_t target = 0);    // gives the estimate
    void Finish(ZelkRepairResult result, std::optional<int32_t> code);

    // Pairs the result under way with a list of effects from before, of the same type as
    // Result.NewEffects, so that Report receives both in one argument.
    struct Identifying {
        ZelkIdentifyResult Result;
        std::vector<Items::ZelkItemEffect> Before;
    };
    Base::Refusal MoveToCheckup(const ItemPtr& item, std::string_view whenTaken,
                                std::string_view whenRefused);    // patterns for the log
    Base::Refusal Identify(const ItemPtr& item, int32_t type, bool checks);
    void Report(Identifying request, std::optional<int32_t> code);
    Systems::PendingRequest<Identifying> _identifying{ReplyTimeout};

    struct Tip {
        std::string Text;
        int32_t Shown = 0;
        // Minus infinity makes the time since the last showing infinite, so a new tip is not held
        // back by a minimum gap.
        double ShownAt = -std::numeric_limits<float>::infinity();
    };
    std::optional<Tip> _tip;
    std::map<int32_t, int32_t> _noticed;    // the state, by where it is worn
    Systems::PendingRequest<ZelkRepairResult> _pending{ReplyTimeout};
};

}
