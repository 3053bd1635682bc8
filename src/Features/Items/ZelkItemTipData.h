#pragma once

#include "Base/Text.h"
#include "Engine/Core/Math.h"

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::GameData::Items {
struct RideDef;
}
namespace Zelk::GameData::Tables {
struct SkillLevels;
}

namespace Zelk::Items {

/// What the legacy client's rule tables say of a kind of item.
struct ZelkItemTipRow {
    static constexpr size_t EffectSlots = 8;

    int32_t Id = 0;
    int32_t NameId = -1, InfoId = -1;    // texts
    int32_t NeedLevel = 0, NeedPro = 0, NeedRace = -1, NeedSex = -1;
    int32_t SuitId = -1;
    int32_t WearMax = 0;
    int32_t DealType = 0;
    int32_t CanSmelt = 0, CanSplice = 0;
    int32_t WearTimeLost = 0;
    int32_t FoldNum = 1;
    int32_t TipDisplayType = -1;    // chooses the tooltip's layout
    int32_t Amulet = 0;
    int32_t NotRepair = 0;
    int32_t DropWhenDead = 0;
    int32_t TooltipsType = -1;
    int32_t Star = -1;
    int32_t EffectDesc = -1;    // a text
    int32_t BesetPoint = 0;     // sockets
    int32_t AttackParam = -1;
    std::array<int32_t, EffectSlots> SubEffectId = {}, SubEffectLv = {}, EffectGroup = {};
    std::string Table;    // the file that it came from
};

/// The tables behind the tooltips of items. Each is read on first use, or ahead of time on another thread. Pointers into them
/// last until Reset; null means that there is none. For the main thread, but for Load, Extras and Skills.
class ZelkItemTipData {
public:
    static constexpr std::array<const char*, 6> Tables = {"Equip_0.bin", "item_0.bin", "Medic_0.bin",
                                                          "Stuff_0.bin", "Gem_0.bin",  "Ghost_0.bin"};
    using Colors = std::map<std::string, Engine::Color, Base::LessIgnoreCase>;
    using Pack = std::vector<std::pair<int32_t, int32_t>>;    // kinds and counts
    using SuitRow = std::array<int32_t, 34>;

    static inline std::string DirOverride;
    static std::string TablesDir();
    static std::string Dir() { return TablesDir(); }
    static std::string Source();    // what was read

    static void PreloadAsync();
    static void Load(const std::string& dir);
    static void Extras(const std::string& dir);
    static std::shared_ptr<const GameData::Tables::SkillLevels>
    Skills(const std::string& dir);    // throws when one can't be read
    static void Reset();

    static const ZelkItemTipRow* Get(int32_t id);
    static std::vector<const ZelkItemTipRow*> All();
    static void InjectForTest(const ZelkItemTipRow& row);    // throws InvalidState without tables

    static std::optional<std::array<int32_t, 3>> GemCompound(int32_t id);
    static const Pack* LgcPack(int32_t id);
    static const GameData::Items::RideDef* Ride(int32_t id);
    static std::optional<std::pair<int32_t, int32_t>> SkillRelate(int32_t effectId);    // text of the skill's name, and its level
    static int32_t GemLevel(int32_t id);                                                // -1: unknown
    static const SuitRow* Suit(int32_t suitId);

    static const Colors Shipped;
    static Engine::Color Color(std::string_view key);
};

}
