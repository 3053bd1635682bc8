/*
 * Names the pet operations and errors, sets the limits for pet counts and declares the rules and
 * packet functions built on them. The counts live in a string with one byte per PetNumType:
 * Defaults creates it, HousecarlRules::Add changes it and PetNums sends it. Match rows and spirits
 * feed both CompLevel and the match table, so the column order of a row matters to the lookup as
 * well as to the wire format.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Items/ItemWholeInfo.h"

namespace Zelk::Protocol::Game {

/// What can be done with a hired pet.
namespace HousecarlOp {
// Unnumbered entries continue from the one before: ChangeStarLevel is 29 and CimeliaCancelTrain
// 35. New operations belong in the gaps or at the end, or existing numbers shift.
enum : uint16_t {
    Call,
    Equip,
    Relive,
    UseItem,
    AddHpItem,
    AddMpItem,
    BackToMe,
    Capture,
    Look,
    Compose,
    SetName,
    ChangeState,
    SetNameEx,
    Active,
    NoneState,
    RandEffect,
    GetCurId,
    GetHpMp,
    GetExp,
    LookItem,
    BeginSuck,
    GetMatchingInfo,
    ActiveShortcut,
    GetHireInfo,
    SetAssSkill,
    LockPlayer,
    GetHcSkill,
    IsEquipHc,
    DelHousecarlEgg,
    ChangeStarLevel,
    PetLocked = 31,
    PetUnlock,
    SetSkillLevelUp,
    CimeliaTrain,
    CimeliaCancelTrain,
    DestroyPetBag = 41,
    ComposeRollback = 45,
    ForgetAssSkill,
    SceneTask = 1000
};
bool IsDead(uint16_t op);
}
namespace HousecarlError {
enum : uint16_t { None = 0, DisInPlayerDeath = 9, NotControlPet = 138 };
}

/// How many pets a player may have at each task: a byte each.
namespace PetNumType {
// The values are byte positions in the counts string and row numbers in HousecarlRules::Add. Count
// is their number, 6, and must stay last.
enum : int32_t { Tote, Train, Equip, Call, Hatch, BossTrain, Count };
// The braces list six characters, so the zeros are kept as bytes; a string literal would be cut at
// its first zero.
inline std::string Defaults() { return {10, 0, 0, 0, 4, 0}; }
}

/// From which star level on; the helper's star level; how many to compose; composite and master level; experience; two more.
using HousecarlMatchRow = std::array<int32_t, 8>;
using HousecarlSpirits = std::vector<std::pair<int32_t, int32_t>>;    // ids and values

namespace HousecarlRules {

// The limits that Add enforces per type, except the one for Tote, which is a local 20 in that
// function.
constexpr int32_t DefaultActiveNumbMax = 8, MaxNum = 24, TrainMax = 8, EquipMax = 3, CallMax = 1, HatchMax = 6, BossHatchMax = 4;
// Must stay within 255, since MatchTable sends the number of spirits as one byte.
constexpr size_t MaxSpirits = 30;

// Forces the value into 4 to 64: 2 becomes 4 and 100 becomes 64.
constexpr int32_t ClampActiveNumbMax(int32_t v) { return std::clamp(v, 4, 64); }
bool Add(std::string& nums, int32_t type, int32_t add, int32_t level, int32_t equipFirstLv, int32_t equipSecondLv, bool& send);
bool CanControl(int32_t level, int32_t excelId, int32_t advancedLv, int32_t primaryLv);
std::array<int32_t, 6> MatchingInfo(int32_t excelId, int32_t mainStar, const HousecarlSpirits& spirits);
int32_t CompLevel(const std::vector<HousecarlMatchRow>& rows, const HousecarlSpirits& spirits, int32_t excelId, int32_t starLv,
                  int32_t& assStarLv, int32_t& compNum, int32_t& masterLv, int32_t& useExp);

}

namespace HousecarlMessages {

constexpr uint16_t N = NoPara;

struct Operate {
    uint16_t Op = 0, P2 = 0, P3 = 0;
    // A copy of the message's data, so an Operate does not depend on the message it was parsed
    // from.
    std::string Data;
};
HPackMessage AddOperate(HPackChainWriter& w, uint16_t op, uint16_t p2, uint16_t p3, std::string_view data = {});
std::optional<Operate> ParseOperate(const HPackMessage& m);
std::optional<uint32_t> U32At(std::string_view d, int32_t i);
std::string Ints(const std::vector<int32_t>& v);

SPackMessage Return(uint16_t op, bool ok, uint16_t error, std::string data = {});
SPackMessage CurId(int32_t activeNumbMax, int32_t activeErid);
SPackMessage IsEquip(int32_t equipNumb, int32_t callNumb, bool display);
SPackMessage MatchingInfo(const std::array<int32_t, 6>& six);
SPackMessage Look(uint32_t erid, const ItemHireInfo* hire);
SPackMessage PetNums(std::string_view nums);    // throws ArgumentError
SPackMessage PetNum(int32_t type, uint8_t value);
SPackMessage MatchTable(const std::vector<HousecarlMatchRow>& rows, const HousecarlSpirits& spirits);

// Both throw ArchiveUnderflowException.
std::pair<std::vector<HousecarlMatchRow>, HousecarlSpirits> ParseMatchRows(std::string_view d);
std::pair<int32_t, HousecarlSpirits> ParseMatchTable(std::string_view d);    // only counts the rows

}

}
