#pragma once

#include "Base/ConfigKey.h"
#include "Engine/Core/Ref.h"
#include "GameData/Items/ItemRanges.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::Items {
class ZelkInventory;
class ZelkItem;
}

/// The rules of coming back to life: which panel the dead see, what it costs, and when its buttons work.
namespace Zelk::Game::ZelkRelive {

enum class Window : int32_t { Normal, Red };
enum class RedKind : int32_t { Prison, Arena, Battle };
enum class HereStep : int32_t { VipAsk, AskPoints, UseItem };
enum class AutoStep : int32_t { None, VipAsk, UseItem };

// What ZelkCombat::RequestRelive takes.
constexpr uint16_t AtSpot = 1, InCity = 2, InPlace = 3;

constexpr int32_t PvpScene = 147, InPlacePoints = 100, FreeVipLevel = 4, ShorterReliveActivity = 10;
constexpr float VipAskGap = 5, VipAutoEvery = 9.5f, ShorterReliveRate = 0.33333334f;
constexpr int32_t ReliveItemFirst = GameData::Items::ItemRanges::Relive.First,
                  ReliveItemEnd = GameData::Items::ItemRanges::Relive.Last + 1;

constexpr uint32_t TxtClock = 52793, TxtNoWater = 68795, TxtSpotConfirm = 68796, TxtWaterTip = 68797, TxtSpotTip = 68798,
                   TxtCityTip = 68799, TxtNoSupport = 1024, TxtNoPoints = 1067;
constexpr uint32_t TxtPrisonTip = 68800, TxtPrisonTitle = 68801, TxtPrisonDesc = 68802;
constexpr uint32_t TxtArenaTitle = 83455, TxtArenaDesc = 90419, TxtArenaTip = 90420;
constexpr uint32_t TxtBattleTitle = 83269, TxtBattleDesc = 92602;

// Which panel.
Window Pick(int32_t pkLevel, int32_t scene, int32_t pkScene, bool battle);
RedKind KindOf(int32_t scene, int32_t pkScene, bool battle);
bool IsBattle(int32_t scene);

// The red one. `reliving`: its lock still runs.
uint32_t RedTitle(RedKind kind);
uint32_t RedDesc(RedKind kind);
uint32_t RedTip(RedKind kind);
const char* RedButtonKey(RedKind kind);
inline bool RedLocked(RedKind kind) { return kind != RedKind::Battle; }
inline bool RedButtonGrey(RedKind kind, bool reliving) { return reliving && kind == RedKind::Prison; }
inline bool RedClickSends(RedKind kind, bool reliving) { return !reliving || kind == RedKind::Arena; }

// The normal one.
inline bool NormalUnlocked(float sinceDeath, float lockSeconds) { return sinceDeath > lockSeconds; }
int32_t DieSeconds(float sinceDeath, int32_t autoSeconds);
HereStep Here(int32_t vipLevel, float sinceVipAsk, bool hasItem);
HereStep AfterVipOk(int32_t vipLevel, bool hasItem);
bool PointsOk(int32_t vipLevel, int64_t bindPoints, int64_t points);

// What the player has.
int32_t VipLevel();
int32_t PkLevel();
int64_t Points();    // -1: unknown
int64_t BindPoints();

struct ReliveItem {
    int32_t ExcelId = 0, Count = 0;
    float Wait = 0;    // seconds before it may be used unasked
    bool operator==(const ReliveItem&) const = default;
};
using Inventory = Engine::Ref<Items::ZelkInventory>;    // may be unset
bool IsReliveItem(int32_t excelId);
std::vector<int32_t> ScanPanels(int32_t openBags);
std::vector<std::shared_ptr<Items::ZelkItem>> Scan(const Inventory& inventory);
std::vector<ReliveItem> Group(const std::vector<ReliveItem>& stacks);    // one entry for each kind of relive item
std::vector<ReliveItem> Find(const Inventory& inventory);
std::shared_ptr<Items::ZelkItem> FindById(const Inventory& inventory, int32_t excelId);
int32_t Total(const std::vector<ReliveItem>& items);
AutoStep Auto(int32_t vipLevel, float sinceBegin, const std::vector<ReliveItem>& items, int32_t& excelId);

// Times and costs, from the client's data.
float PlayerReliveTime();
int32_t AutoReliveTime();
float CfgFloat(const Base::ConfigKey& key, float otherwise);
std::optional<int32_t> SceneMoney(int32_t scene);
int32_t CostFor(int32_t scene, const std::function<std::optional<int32_t>(int32_t)>& row);    // else the last one found
void ResetCostForTests();

// Texts.
std::string MoneyStr(int64_t money, const std::function<std::string(uint32_t)>& text);
std::string Fmt(std::string pattern, int64_t value);    // in place of its first "%d"
inline std::string ClockText(std::string pattern, int32_t seconds) { return Fmt(std::move(pattern), seconds); }

}
