#pragma once

#include "Engine/Core/Component.h"
#include "Features/Items/ZelkItem.h"
#include "GameData/Items/ItemRanges.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::JiLian {
class ZelkJiLian;
}

namespace Zelk::UI {

/// The three slots of the character window in which awakened cimelia are worn. `row` names the action in the keys of notices.
class ZelkW5HebiUi : public Engine::Component {
public:
    using ItemPtr = Items::ItemPtr;
    static constexpr int32_t SlotCount = 3, Panel = 29, OpEquip = 1;
    static constexpr uint32_t BindConfirmText = 1214, BagNoFlagText = 25358, PutNoFlagText = 11140, GodText = 91530,
                              EquipLockText = 86262, LevelText = 25561, NotAwakeText = 11465, SlotLockedText = 11462,
                              PetNoHireText = 10582, NoHireText = 24961, OtherOwnerText = 91854;
    static constexpr std::array<const char*, SlotCount> SlotNames = {"PIC_Pet1", "Pic_Pet2", "PIC_Pet3"};

    static inline Ref<ZelkW5HebiUi> Instance;
    static inline std::function<void()> OpenCharacter;    // after the server has let one be worn
    static inline int32_t EquipReturns = 0;

    // For tests.
    static inline bool FixEmptySlot = true;    // PickSlot may choose an empty one
    static inline JiLian::ZelkJiLian* JiLianOverride = nullptr;
    static inline std::function<bool()> EquipLockedOverride;
    static inline std::optional<uint32_t> SelfGidOverride;
    static void ResetForTest();

    // ---- The rules: ZelkW5HebiUi.Rules.cpp
    static JiLian::ZelkJiLian* Model();    // null while there is none
    static bool IsPet(const ItemPtr& item) { return item && GameData::Items::ItemRanges::Pet.Has(item->ExcelId); }
    // Of the top grade.
    static bool IsGod(int32_t id) { return GameData::Items::ItemRanges::AdvancedPet.Has(id) && id % 200 >= 90; }
    static int32_t WuXing(int32_t id) { return id % 1000 / 200; }
    static int32_t OpenSlots();
    static ItemPtr ItemAt(int32_t x);
    static bool CanPut(const ItemPtr& item, int32_t x, std::string_view row);    // tells the player why not
    static int32_t PickSlot(const ItemPtr& item);
    static void ClickSlot(int32_t x, bool right);
    static bool PutMouse(int32_t x);
    static bool BagClick(const ItemPtr& item);
    static void Equip(const ItemPtr& item);
    static void EquipConfirmed(uint32_t erid, int32_t pos);

    // ---- The panel
    ZelkW5HebiUi();
    static Ref<ZelkW5HebiUi> Build(const Ref<Box>& parent, const Ref<Box>& tipRoot,
                                   const std::array<Engine::Rect, SlotCount>& rects, const std::shared_ptr<Sprite>& lockSprite,
                                   const std::vector<std::shared_ptr<Sprite>>& backs);
    static void OnReturned(int32_t op, int32_t success, int32_t error, std::optional<uint32_t> erid);
    void Tick(bool open);
    void Refresh();

    int32_t PanelRequests = 0;
    bool SlotLocked(size_t i) const { return SlotState(i) == "kilitli"; }
    bool SlotHasIcon(size_t i) const;
    bool LockShown(size_t i) const;
    bool BackShown(size_t i) const;
    std::string SlotState(size_t i) const;
    Ref<Box> SlotRect(size_t i) const;

    void Destroyed() override;

private:
    struct SlotView {
        Ref<ZelkW5Slot> slot;
        Ref<Image> lockIcon, back;
    };
    void Hover(int32_t x, bool on);

    std::array<SlotView, SlotCount> _slots;
    Ref<Box> _tipRoot;
    int32_t _tipSlot = -1;
    bool _asked = false;    // for the panel, since the player came into the world
    ZelkW5Follower<JiLian::ZelkJiLian> _bound;
};

}
