#pragma once

#include "Base/OrderedMap.h"
#include "Engine/Core/Math.h"
#include "GameData/Items/ItemDef.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {
struct Sprite;
class Texture;
}

namespace Zelk::Items {

using GameData::Items::ItemDealFlags;
using GameData::Items::ItemTableType;

/// A kind of item.
struct ZelkItemDef {
    int32_t Id = 0;
    std::string Name, Desc;
    ItemTableType TableType = ItemTableType::Group;
    int32_t DressPos = -1;    // -1: it isn't worn
    int32_t Level = 0;
    int32_t NeedLevel = 0;         // negative: only for those below it
    int32_t NeedProfession = 0;    // a bit for each; 0: any
    int32_t NeedSex = -1;
    int32_t UseCooldown = -1;    // seconds; -1: it can't be used
    int32_t SuitId = -1;
    int32_t WearMax = 0;
    int32_t ShapeId = -1;
    int32_t PlaceType = 0;
    int32_t DealFlags = 0;    // ItemDealFlags
    int32_t MaxStack = 1;
    float Price = 0;
    int32_t ContainNum = 1;
    float EffectTime = 0;
    int32_t IsMatching = -1;
    int32_t PreciousValue = 0;
    int32_t InstantImbibeRate = 0;
    bool CanInDepot = true;
    int32_t SkillId = -1;

    bool IsEquipment() const { return DressPos >= 0; }
    bool IsPotion() const { return TableType == ItemTableType::Medic; }
    bool IsMoney() const { return TableType == ItemTableType::Money; }
    bool Stackable() const { return MaxStack > 1; }
    bool CanSellToNpc() const { return !(DealFlags & ItemDealFlags::NoNpcSell); }
    bool CanDrop() const { return !(DealFlags & ItemDealFlags::NoDrop); }
    int32_t CooldownKey() const { return SuitId < 1 ? Id : -SuitId; }    // kinds of one suit wait together
    const GameData::Items::ItemDef& Shared() const;                      // as the rules of prices read it
    std::string ToString() const;

private:
    mutable std::optional<GameData::Items::ItemDef> _shared;
};

/// How a kind of item looks.
struct ZelkItemShape {
    int32_t Id = 0;
    int32_t IconId = -1, IconExId = -1;    // in the bag; when worn
    std::optional<std::string> GroundMesh;
    int32_t DropFxId = -1;
    std::map<int32_t, std::string> Parts;    // of the figure, by profession
};

/// A line of a shop's price list.
struct ZelkShopRow {
    int32_t Row = 0, Group = 0, Page = 0;
    int32_t ItemId = 0;
    float PricePara = 0;
    int32_t BuyCooldown = -1;
    int32_t UnitPrice = 0;

    const ZelkItemDef* Def() const;
};

/// What the packaged tables know of items and of those who wear them. They are read on first use; pointers into them last
/// until Reload. Null means that there is none. Main thread only.
class ZelkItemDb {
public:
    static constexpr const char* Res = "Zelk/";
    static constexpr int32_t IconSize = 40;

    static void Load();
    static void Reload();
    static bool Loaded();    // never loads

    static int32_t Count();
    static int32_t ShapeCount();
    static int32_t IconCount();
    static std::vector<const ZelkItemDef*> All();
    static const ZelkItemDef* Get(int32_t id);
    static const ZelkItemDef* Get(uint32_t id) { return id > INT32_MAX ? nullptr : Get(int32_t(id)); }
    static std::string Name(int32_t id);    // "#123" for an unknown one

    static const ZelkItemShape* Shape(int32_t shapeId);
    static const std::string* PartFor(int32_t shapeId, int32_t profession);
    static const std::vector<std::string>* FigureDefaults(std::string_view figure);    // parts of a bare figure, by position
    static Engine::Color StarColor(int32_t star);

    static std::shared_ptr<Engine::Sprite> Icon(int32_t excelId, bool equipView = false, bool inHand = false);
    static std::shared_ptr<Engine::Sprite> IconById(int32_t iconId);
    static std::shared_ptr<Engine::Texture> Sheet(int32_t i);

    static const std::vector<ZelkShopRow>& ShopGroup(int32_t group);
    static const ZelkShopRow* ShopRow(int32_t row);
    static int32_t SellPrice(const ZelkItemDef* d, int32_t count, int32_t star);
    static int32_t BuyBackPrice(const ZelkItemDef* d, int32_t count, int32_t star);
};

}
