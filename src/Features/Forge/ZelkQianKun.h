#pragma once

#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"

#include <set>

namespace Zelk::JiLian {

/// The pet bag: it copies the effects of one awakened cimelia, and hatches a batch of sleeping ones with them. The client counts
/// their time. A bag is used up when its window closes on it and the server has nothing left in it. Requests give false
/// outside the world.
class ZelkQianKun : public Systems::ZelkModule {
public:
    using ItemPtr = Economy::ItemPtr;

    explicit ZelkQianKun(Systems::ZelkLink& link);

    static constexpr int32_t HatchPanel = 55, CopyPanel = 56;
    enum : uint16_t {
        OpSuperHatchBegin = 38,
        OpPetCopyInfo,
        OpInitPetCopy,
        OpDestroyPetBag,
        OpChangeState,
        OpCopyInfo,
        OpMsgEnd
    };
    enum : uint8_t { StateNoOpen, StateOpen, StateSetedCopy, StateHatchStart, StateHatchEnd };
    enum : uint8_t { TypeInvalid, TypeJunior, TypeSenior, TypeSenior20, TypeSenior30 };
    enum : int32_t { ShapeNone, ShapePrimary, ShapeAdvanced };
    static constexpr uint8_t FunPetBag = 4;    // of an item's active flags
    static constexpr size_t CopyEffects = 5, InfoSize = 77;
    static constexpr int32_t FirstBagId = 660200;
    static constexpr uint32_t NoCopy = UINT32_MAX;

    struct Effect {
        uint16_t Index = 0;
        int32_t Id = -1, PropType = -1;
        float Value = 0;
    };
    using Row = std::pair<int32_t, float>;    // effect and value

    static bool IsBagOp(int32_t op) { return op >= OpSuperHatchBegin && op < OpMsgEnd; }
    static bool IsPetBagItem(int32_t excelId) { return excelId >= FirstBagId && excelId < FirstBagId + 100; }
    static bool IsPet(const ItemPtr& item);
    static bool IsActiveBag(const ItemPtr& item) { return item && Active(*item); }
    static int32_t HatchPosNumOf(int32_t type);
    static int32_t ShapeOfType(int32_t type);
    static int32_t ShapeOfItem(int32_t id);
    static int32_t WuXingOf(int64_t id);    // its element; 255 for what is no cimelia
    static uint32_t ActiveReturnTextId(int32_t first, int32_t second);
    static bool TrainEnough(const std::optional<Protocol::Game::ItemHireInfo>& pet)
    {
        return pet && pet->RandAdEffect && (pet->TotalExp < 1 || pet->Exp >= pet->TotalExp);
    }
    static std::string InfoBytes(uint8_t state, uint8_t type, uint32_t copyId, const std::vector<Effect>& effects);

    Economy::ZelkEcoItems& Items;
    uint8_t State = StateNoOpen, BagType = TypeInvalid;
    uint32_t CopyExcelId = NoCopy;
    std::array<uint16_t, CopyEffects> EffectIndex;
    std::array<int32_t, CopyEffects> EffectId, PropType;
    std::array<float, CopyEffects> EffectValue;
    std::array<Row, CopyEffects> CopyRows;    // as they are shown; -1: an empty one
    bool RandSent = false;                    // one roll wakes the whole batch
    int32_t Infos = 0, Version = 0;
    std::function<bool()> Dead;    // who sets it takes it back

    Base::Event<> Changed, OpenRequested, Destroyed, SlotsChanged;

    int32_t HatchPosNum() const { return HatchPosNumOf(BagType); }
    int32_t BagShape() const { return ShapeOfType(BagType); }
    int32_t BagWuXing() const { return WuXingOf(CopyExcelId); }
    int32_t Level() const;
    bool CanControl(const ItemPtr& item) const;
    ItemPtr CopyItem() const { return Items.At(CopyPanel, 0, 0); }
    ItemPtr HatchItem(int32_t x) const { return Items.At(HatchPanel, x, 0); }
    bool AnyHatchItem() const { return !Items.InPanel(HatchPanel).empty(); }
    bool HasActiveBag() const { return Items.HasAnywhere(Active); }
    int32_t FreeHatchSlot() const;    // -1: none
    bool IsDead() const { return Dead ? Dead() : _ownDeath; }

    // The clocks of the batch. They stand still while the player is dead.
    double ClockNow() const { return Link.Now() - _paused; }
    int32_t ClockCount() const { return int32_t(_clocks.size()); }
    bool Counting(uint32_t erid, float& remaining, float& duration) const;    // both -1 when its length is not known
    bool ClockEnded(uint32_t erid) const { return _ended.contains(erid); }
    bool ClockPaused(uint32_t erid) const { return IsDead() && _clocks.contains(erid) && !ClockEnded(erid); }
    bool BeginHatch(const ItemPtr& item);
    int32_t BeginHatchAll();    // how many have started
    void Tick(double now) override;

    bool SendHatchBegin();
    bool SendCopyInfo() { return SendOp(OpCopyInfo, "乾坤袋 kopyala"); }
    bool SendDestroy() { return SendOp(OpDestroyPetBag, "乾坤袋 yok et"); }
    bool Activate(uint32_t erid);
    Base::Refusal ToBag(const ItemPtr& item);
    void Touch();

    // Closing asks for both panels, and waits for the answers.
    void RequestPanels();
    int32_t PanelBacklog(int32_t panel) const;    // requests without an answer
    bool BeginClose();
    void CancelClose() { _closePending = false; }
    bool ClosePending() const { return _closePending; }

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override { _ownDeath = false; }
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;
    struct Clock {
        double Start = 0;
        float Duration = -1;
    };
    struct Asking {
        int32_t Asked = 0, Got = 0, Target = 0;
        std::optional<bool> Empty;    // as the answer to the close has it
    };

    static bool Active(const Items::ZelkItem& item);
    bool Spent() const { return State == StateHatchStart || State == StateHatchEnd; }
    bool SendOp(uint16_t op, std::string note);
    void ClearInfo();
    void BuildRows();
    void EndClock(uint32_t erid);
    void OnPanel(int32_t panel);
    void OnContents(const Message& m);
    void OnActivated(const Message& m);
    void OnReturn(const Message& m);
    void OnInfo(std::string_view data);

    std::map<uint32_t, Clock> _clocks;    // by item
    std::set<uint32_t> _ended;
    std::array<Asking, 2> _panels;    // from HatchPanel on
    bool _restore = false, _ownDeath = false, _closePending = false;
    double _paused = 0, _lastTick = -1;
};

/// The places of a list of effect types, grouped by type: the largest group first, equal ones as they come.
std::vector<size_t> LargestGroupsFirst(const std::vector<int32_t>& types);

}
