#pragma once

#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "GameData/Items/ItemRanges.h"
#include "Protocol/Game/Items/HousecarlMessages.h"
#include "Protocol/Game/Items/JiLianMessages.h"

#include <set>

namespace Zelk::JiLian {

using Economy::ItemList;
using Economy::ItemPtr;

/// One of the effects that a cimelia got when it woke.
struct ZelkJiLianEffect {
    int32_t Slot = 0, Id = 0;
    float Value = 0;
};

/// An awakening slot as it is now.
struct ZelkJiLianSlot {
    int32_t X = 0;
    ItemPtr Item = {};
    bool Unlocked = false, Awakened = false;
    float Remaining = -1, Duration = -1;    // seconds; -1: no timer runs, or its length is not known
    std::vector<ZelkJiLianEffect> Effects = {};

    float Progress() const;
    std::string ToString() const;
};

/// Cimelia, the soul vessels. One wakes after its time in a slot of the furnace: the client counts that time, and then asks
/// for the roll of its effects. An awakened one is refined by feeding it another.
class ZelkJiLian : public Systems::ZelkModule {
public:
    explicit ZelkJiLian(Systems::ZelkLink& link);

    Economy::ZelkEcoItems& Items;

    static constexpr size_t FirstEffect = 16, EffectCount = 8;    // in an item's record
    static bool IsCimeliaId(int64_t id) { return GameData::Items::ItemRanges::Pet.Has(id); }
    static bool IsCimelia(const ItemPtr& item) { return item && IsCimeliaId(item->ExcelId) && HireOf(item); }
    static bool IsAwakened(const ItemPtr& item) { return HireOf(item) && HireOf(item)->RandAdEffect; }
    static Protocol::Game::ItemHireInfo* HireOf(const ItemPtr& item);    // null when it holds no pet
    static int32_t ExpectedEffectCount(int32_t id) { return GameData::Items::ItemRanges::AdvancedPet.Has(id) ? 5 : 3; }
    static std::vector<ZelkJiLianEffect> EffectsOf(const ItemPtr& item);
    static bool CanControlAt(int32_t level, int32_t id);
    static int32_t LevelOf(const Economy::ZelkEcoItems& store);    // of its player
    int32_t Level() const { return LevelOf(Items); }
    bool CanControl(const ItemPtr& item) const { return item && CanControlAt(Level(), item->ExcelId); }

    // ---- What the player may do. None: the server has not told yet.
    static constexpr int32_t FlagWakeUp = 11, FlagCompose = 13, FlagEquip = 14;
    std::optional<std::array<uint8_t, Protocol::Game::PetNumType::Count>> PetNums;
    std::optional<uint64_t> SpecialFlags;
    Base::Event<> PetNumsChanged, FlagsChanged;

    int32_t HatchSlots() const { return PetNums ? (*PetNums)[Protocol::Game::PetNumType::Hatch] : -1; }
    int32_t EquipSlots() const { return PetNums ? (*PetNums)[Protocol::Game::PetNumType::Equip] : 0; }
    std::optional<bool> WakeFlag() const { return Flag(FlagWakeUp); }
    std::optional<bool> ComposeFlag() const { return Flag(FlagCompose); }
    std::optional<bool> EquipFlag() const { return Flag(FlagEquip); }

    // ---- Awakening: ZelkJiLian.cpp
    static constexpr int32_t Panel = 46, PanelWidth = 8;
    static constexpr float GraceSeconds = 120;    // a player may ask for the roll so much earlier
    static constexpr uint16_t SoulPearlStartRouse = 0, SoulPearlDeadPlayer = 0;
    static constexpr uint32_t DeadRouseText = 15972;

    bool AutoRoll = true;
    std::function<bool()> Dead;    // the timers stand still meanwhile; who sets it takes it back
    int32_t Returns = 0, AwakenCount = 0;
    std::optional<Protocol::Game::JiLianMessages::Reply> LastReturn;

    Base::Event<> SlotsChanged;
    Base::Event<const ItemPtr&> Awakened;
    Base::Event<int32_t, int32_t, int32_t, std::optional<uint32_t>> Returned;    // operation, success, error, item
    Base::Event<const ItemPtr&, int32_t> PlaceRejected;                          // with its slot, or -1
    Base::Event<const std::string&> RollText;

    static float HatchMinutes(int32_t id);    // -1: unknown
    static float HatchSeconds(int32_t id);    // -1: unknown
    static std::string CfgSource();
    ItemList InHatch() const { return Items.InPanel(Panel); }
    ZelkJiLianSlot Slot(int32_t x) const;
    std::vector<ZelkJiLianSlot> Slots() const;
    std::optional<int32_t> FreeSlot(int32_t shown = PanelWidth) const;    // among those that a window shows
    bool RollSent(uint32_t erid) const;    // a roll was asked for, and neither answered nor given up yet

    Base::Refusal Open();
    Base::Refusal Place(const ItemPtr& item, int32_t slot = -1, int32_t shown = PanelWidth);    // -1: a free one
    Base::Refusal BeginSuck(int32_t slot);
    Base::Refusal Roll(const ItemPtr& item, bool force = false);
    Base::Refusal TakeOut(const ItemPtr& item);
    void Forget(uint32_t erid);
    void Tick(double now) override;

    // ---- Refining: ZelkJiLian.Refining.cpp
    static constexpr int32_t ComposePanel = 31;
    static constexpr uint16_t ComposeCloseDlg = 26, OpChangeStarLevel = 29, OpNoStarLevelLimit = 30;
    static constexpr uint32_t NoLimitStarTextId = 55032, TypeDesFormatId = 10706;

    static inline std::vector<Protocol::Game::HousecarlMatchRow> MatchRows;
    static inline Protocol::Game::HousecarlSpirits MatchSpirits;
    int32_t HunQiUpLevelNum = 0;    // refinings of today

    Base::Event<const ItemPtr&> ComposeDone;
    Base::Event<const ItemPtr&, bool> StarUp;    // true: past the limit

    /// What the next star of a piece takes.
    struct StarRule {
        int32_t SideStar = 0;    // the highest that the side piece may have
        int32_t Refinings = 0, MasterLevel = 0, ExpUsed = 0;
    };
    static StarRule RuleOf(const ItemPtr& cimelia);
    static int32_t CompLevel(int32_t id, int32_t starLevel, int32_t& sideStarLevel, int32_t& composeCount, int32_t& masterLevel,
                             int32_t& expUsed);
    static void SetMatchTable(std::vector<Protocol::Game::HousecarlMatchRow> rows, Protocol::Game::HousecarlSpirits spirits);
    static int32_t RollbackLimit();

    ItemPtr ComposeMain() const { return Items.At(ComposePanel, 0, 0); }
    ItemPtr ComposeAss() const { return Items.At(ComposePanel, 1, 0); }
    Base::Refusal Compose(const ItemPtr& main, const ItemPtr& side);
    bool ComposeRaw(uint32_t main, uint32_t side);    // unchecked
    void CloseCompose();

    // What the server's answers tell the player. An id of 0 and an empty text say nothing.
    struct Notice {
        std::string Text = {};
        uint32_t TextId = 0;
        std::string_view Rule = {};
    };
    static std::string NoLimitStarText(int32_t id, int32_t star);
    static uint32_t RollbackTextId(int32_t code);
    static std::string RollbackText(int32_t code, int32_t limit = -1);    // negative: the configured one
    static uint32_t ErrorTextId(int32_t error);
    static std::string ErrorText(int32_t error);
    static uint32_t ComposeErrorTextId(int32_t error);
    static std::string ComposeErrorText(int32_t error);
    static Notice ReturnText(int32_t op, int32_t success, int32_t error);
    static void ShowReturnText(int32_t op, int32_t success, int32_t error);    // on any connection

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;
    struct Timer {
        double Start = 0;
        float Duration = -1;
        int32_t Slot = -1;
    };
    struct RollMark {
        double SentAt = 0;
        int32_t Tries = 0;
        bool Refused = false;
    };

    std::optional<bool> Flag(int32_t bit) const;
    void StartUnstarted();
    void Drop(uint32_t erid);
    bool MayRollAgain(uint32_t erid, double now) const;
    void OnPanel(int32_t panel);
    void OnPetNums(const Message& m);
    void OnFlags(const Message& m);
    void OnReturn(const Message& m);
    void OnRolled(const Protocol::Game::JiLianMessages::Reply& reply);

    void SendCompose(uint32_t main, uint32_t side);
    void OnRefiningMessage(const Message& m);
    void OnRefined(const Message& m);
    void OnStar(const Protocol::Game::JiLianMessages::Reply& reply);

    std::map<uint32_t, Timer> _timers;      // by item
    std::map<uint32_t, RollMark> _rolls;    // by item
    std::set<uint32_t> _placing;            // items in a slot, without the server's word for it
    bool _suckOnPanel = false, _inPlace = false;
    double _lastTick = -1;
};

}
