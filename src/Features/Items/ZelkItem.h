#pragma once

#include "Features/Items/ZelkItemDb.h"
#include "Protocol/Game/Items/ItemWholeInfo.h"

namespace Zelk::Items {

using Protocol::Game::ItemWholeInfo;

/// Durability. The server counts it in hundredths of what the player reads.
namespace ZelkWear {

constexpr int32_t WarnBelow = 600, IconWarnMax = 500;
constexpr int32_t IdentifySlotFirst = 16, IdentifySlotLast = 20, AdSlotLast = 23;    // effect slots of a record

constexpr int32_t Client(int32_t wear) { return wear < 0 ? -1 : int32_t((int64_t(wear) + 99) / 100); }
constexpr int32_t StateOf(int32_t wear) { return wear < 1 ? 2 : wear <= IconWarnMax ? 1 : 0; }    // broken, low, fine

}

/// The numbers and sizes of the panels in which items lie.
namespace ZelkPanels {

constexpr int32_t Mouse = 0, Bag = 1, Special = 2, Equipment = 3, Depot = 5, HousecarlEquip = 29, PetBagHatch = 55;
constexpr int32_t StarPage1 = 88, StarPage2 = 89, StarPage3 = 90, StarPage4 = 91, StarPage5 = 92, StarPage6 = 93, StarPage7 = 94;
constexpr int32_t BagWidth = 8, BagHeight = 10, EquipSlots = 22, PetBagSlots = 30;

constexpr int32_t Width(int32_t panel)
{
    return panel == Equipment ? EquipSlots : panel == PetBagHatch ? PetBagSlots : panel == Mouse ? 1 : BagWidth;
}
constexpr int32_t Height(int32_t panel) { return panel == Equipment || panel == Mouse ? 1 : BagHeight; }

constexpr bool IsCarried(int32_t panel) { return panel == Bag || (panel >= 23 && panel <= 25); }    // the bag and the extra bags
constexpr bool IsBagSource(int32_t panel) { return IsCarried(panel) || panel == Special; }
constexpr bool IsDepot(int32_t panel) { return panel == Depot || panel == 26 || panel == 27 || (panel >= 50 && panel <= 52); }
constexpr bool IsBagLike(int32_t panel) { return IsBagSource(panel) || IsDepot(panel); }
constexpr bool IsEquipLockPanel(int32_t panel)
{
    return panel == Equipment || panel == HousecarlEquip || (panel >= StarPage1 && panel <= StarPage7);
}

}

/// Where something is worn: its column in the equipment panel.
namespace ZelkDressPos {

constexpr int32_t Head = 0, Neck = 1, Body = 2, Wrist = 3, LeftHand = 4, RightHand = 5, LeftRing = 6, RightRing = 7, Foot = 8,
                  Horse = 9, WarSoul = 10, Bangle = 11, Sash = 12, Shoulder = 13, Wings = 14, Taiji = 15, FashionPet = 18;

extern const std::array<const char*, ZelkPanels::EquipSlots> Names;
extern const std::array<uint32_t, 20> TextIds;    // the spare hands have none

std::string Name(int32_t pos);
std::string OriginalName(int32_t pos);    // the game's own text; empty without one

}

/// A place for an item.
struct ZelkCell {
    int32_t Panel = -1, X = 0, Y = 0;

    bool operator==(const ZelkCell&) const = default;
};

/// An effect that an item has beyond those of its kind.
struct ZelkItemEffect {
    int32_t Slot = 0;
    int32_t EffectId = 0;
    float Value = 0, Upper = 0;
    bool Active = false;

    bool Hidden() const { return Slot > ZelkWear::IdentifySlotLast; }
    std::string ToString() const;
};

class ZelkItem;
using ItemPtr = std::shared_ptr<ZelkItem>;
using ItemList = std::vector<ItemPtr>;

/// One thing that somebody has. The server replaces the record whenever it tells of the item again, so who keeps an item
/// for long keeps its Erid.
class ZelkItem {
public:
    uint32_t Erid = 0;      // this very item
    int32_t ExcelId = 0;    // its kind
    int32_t Panel = 0, X = 0, Y = 0;
    int32_t Count = 1;
    int32_t Wear = 0;    // negative: it doesn't wear out
    int32_t Star = 0;
    int32_t Upgrade = 0;
    int32_t DealType = 0;    // ItemDealFlags
    int32_t GemCount = 0;
    std::shared_ptr<ItemWholeInfo> Raw;    // null for an item made in code
    int32_t WearUpdates = 0;

    static ItemPtr From(std::shared_ptr<ItemWholeInfo> w);
    static ItemPtr From(const ItemWholeInfo& w) { return From(std::make_shared<ItemWholeInfo>(w)); }
    ItemPtr Clone() const { return std::make_shared<ZelkItem>(*this); }    // shares Raw

    ZelkCell Cell() const { return {Panel, X, Y}; }
    const ZelkItemDef* Def() const { return ZelkItemDb::Get(ExcelId); }
    std::string Name() const { return ZelkItemDb::Name(ExcelId); }
    Engine::Color NameColor() const { return ZelkItemDb::StarColor(Star); }
    std::shared_ptr<Engine::Sprite> Icon() const { return ZelkItemDb::Icon(ExcelId, IsEquipped(), true); }
    bool IsEquipped() const { return Panel == ZelkPanels::Equipment; }

    int32_t WearMax() const;
    bool HasWear() const { return Wear >= 0 && WearMax() > 0; }
    int32_t ClientWear() const { return ZelkWear::Client(Wear); }
    int32_t ClientWearMax() const { return ZelkWear::Client(WearMax()); }
    std::string WearText() const;
    bool IsBroken() const { return HasWear() && Wear == 0; }
    bool NeedsRepair() const { return HasWear() && ClientWear() != ClientWearMax(); }
    int32_t WearState() const { return HasWear() ? ZelkWear::StateOf(Wear) : -1; }
    float RepairIntensity() const { return Raw ? Raw->RepairIntensity : 0; }
    int32_t ApplyWear(int32_t wear);    // gives the wear before

    bool IsIdentified() const { return Raw && Raw->EffectId[ZelkWear::IdentifySlotFirst] != -1; }
    std::vector<ZelkItemEffect> AdEffects() const;

    std::string ToString() const;
};

/// The records at the front of a payload: as many as can be read, up to `count`.
std::vector<ItemWholeInfo> ReadItemRecords(std::string_view data, size_t count);

struct ZelkPickInfo {
    int32_t ExcelId = 0;
    int32_t Count = 0;
    uint32_t Erid = 0;
    std::string Name;
};

/// The shop of an NPC, while it is open.
struct ZelkShop {
    int32_t Group = 0;
    int32_t Pages = 0;
    int32_t NpcType = 0;
    float PricePara = 1;
    uint32_t TitleTextId = 0;
    std::vector<uint32_t> PageTitleIds;
    std::vector<ZelkShopRow> Rows;

    bool IsSmith() const { return NpcType == 0; }
};

}
