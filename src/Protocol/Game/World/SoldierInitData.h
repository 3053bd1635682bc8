#pragma once

#include "Protocol/Game/World/EquipmentInfo.h"
#include "Protocol/Game/World/MonsterInitData.h"

#include <optional>

namespace Zelk::Protocol::Game {

/// What a character is busy with.
enum class BattleUnitLogic : int8_t {
    Idle = 0,
    Move = 1,
    MovePerform = 2,
    UseErItem = 3,
    BeHit = 4,
    DisableOp = 5,
    PickItem = 6,
    Stall = 7,
    TouchOffEvent = 8,
    RunEvent = 9,
    Death = 10,
    DoAction = 11,
    Mining = 12,
    PathFly = 13,
    FreeFly = 14,
    Jump = 15,
    CelestialBeing = 16,
    Relive = 17,
    SkillIntone = 18,
    Scaling = 19,
    WindupWeapon = 20,
    Collection = 21,
    Mount = 22,
    Transport = 23,
    BirthAction = 24,
};

/// The female forms come first.
enum class Profession : int8_t {
    NvXiaKe = 0,
    NvWuJiang = 1,
    NvGongShou = 2,
    NvPaoTouShi = 3,
    NvShuShi = 4,
    NvMouShi = 5,
    NvYuLiu1 = 6,
    NvYuLiu2 = 7,
    NanXiaKe = 8,
    NanWuJiang = 9,
    NanGongShou = 10,
    NanPaoTouShi = 11,
    NanShuShi = 12,
    NanMouShi = 13,
    NanYuLiu1 = 14,
    NanYuLiu2 = 15,
};

enum class UseWeaponState : int8_t {
    Invalid = -1,
    None = 0,
    Short = 1,
    ShortWithShield = 2,
    Long = 3,
    SuperShort = 4,
    LightDouble = 5,
    HeavyDouble = 6,
    Bow = 7,
    Crossbow = 8,
    Sling = 9,
};

/// A player's character, the own one or another.
class SoldierInitData : public MonsterInitData {
public:
    static constexpr uint8_t CurrentSoldierVersion = 14;
    static constexpr size_t EquipmentSlots = 22, RideShapeSlots = 9;
    static constexpr size_t MaxPlayerName = 19, MaxTeamName = 31, MaxPraiseName = 19;

    enum SoldierFlags : uint32_t {
        SOLDIER_IS_HAVE_TEAM_NAME = 0x1,
        SOLDIER_IS_TEAM_LEADER = 0x2,
        SOLDIER_IS_APPLY_PLAYER = 0x4,
        SOLDIER_IS_BLUE_NAME = 0x8,
        SOLDIER_IS_MINING = 0x10,
        SOLDIER_IS_PK_OPEN = 0x20,
        SOLDIER_IS_PK_CORPS = 0x40,
        SOLDIER_IS_HAVE_PRAISE = 0x80,
        SOLDIER_IS_PK_OTHER = 0x100,
        SOLDIER_IS_CUSTOM_PRAISE = 0x200,
        SOLDIER_IS_EQUIPRIDESHAPEID = 0x400,
        SOLDIER_IS_HAVE_MONICKER = 0x800,
        SOLDIER_IS_DOACTION = 0x1000,
        SOLDIER_IS_HAVE_RIDEEXCELID = 0x2000,
        SOLDIER_IS_NATION_8 = 0x4000,
        SOLDIER_IS_FACTIONMEMBERLEVEL_ZERO = 0x8000,
        SOLDIER_IS_NATIONMEMBERLEVEL_ZERO = 0x10000,
        SOLDIER_IS_INVALID_KINDRED_ID = 0x20000,
        SOLDIER_IS_INVALID_KINDRED_ICON_ID = 0x40000,
        SOLDIER_IS_INFLYING = 0x80000,    // set when it does not fly
        SOLDIER_IS_HAVE_HONOR_ITEM = 0x100000,
        SOLDIER_IS_DRESS_MODE = 0x200000,
        SOLDIER_IS_WING_MODE = 0x400000,
        SOLDIER_IS_FOLLOWPET_MODE = 0x800000,
    };

    SoldierInitData() { ObjType = ErActorType::Player; }

    uint8_t SoldierVersion = CurrentSoldierVersion;    // as received, with the flags
    uint32_t SoldierFlagsRead = 0;
    std::vector<std::string> ReadClamps;    // names that were too long: what follows them was misread

    Game::BattleUnitLogic BattleUnitLogic = Game::BattleUnitLogic::Idle;
    Game::Profession Profession = Game::Profession::NvXiaKe;
    uint8_t Age = 0;
    uint8_t Level = 1;
    int8_t RideState = 0;
    uint32_t PortraitId = 0;
    float MaxHP = 500;
    float MaxMP = 100;
    uint32_t IdCard = 0;    // the player's global id
    uint8_t FaceId = 0;
    uint8_t HairId = 0;
    Game::UseWeaponState UseWeaponState = Game::UseWeaponState::None;
    int8_t PlayerState = 0;
    float PkValue = 0;

    std::string TeamName;
    bool IsTeamLeader = false;
    bool IsApplyPlayer = false;
    bool IsBlueName = false;
    bool IsMining = false;
    uint16_t PkType = 1;

    int8_t PraiseType = -1;
    std::string PraiseName;
    uint32_t PraiseId = 0xFFFFFFFF;
    uint32_t JhPraiseId = 0xFFFFFFFF;
    uint32_t PkTitleId = 0xFFFFFFFF;

    std::array<std::optional<EquipmentInfo>, EquipmentSlots> Equipment;    // by position
    std::array<uint32_t, RideShapeSlots> EquipRideShapeIds = NoShapes();
    int32_t CurrentDoActionIndex = -1;
    uint32_t DoActionTarget = 0xFFFFFFFF;
    uint32_t RideExcelId = 0xFFFFFFFF;

    uint32_t NationId = 0;
    int32_t FactionMemberLevel = 0;
    int32_t NationMemberLevel = 0;
    std::string PlayerName;
    int32_t PlayerRights = 0;
    uint32_t KindredId = 0xFFFFFFFF;
    int8_t KindredPro = 0;
    uint32_t KindredIconId = 0xFFFFFFFF;
    uint32_t HonorItemExcelId = 0xFFFFFFFF;
    uint8_t HoldWeaponState = 0;

    uint8_t IsFlying = 0;
    uint32_t FlyExcelId = 0xFFFFFFFF;
    uint32_t FlyLine = 0xFFFFFFFF;
    uint8_t FlyDir = 0;
    uint8_t NextPoint = 0;
    uint8_t CurPoint = 0;
    float PosY = 1000;

    uint8_t ComposeProType = 255;
    int32_t ComposeLevel = 0;
    uint8_t DressMode = 0;
    uint8_t WingMode = 0;
    uint8_t FollowPetMode = 0;
    int32_t IsHaveVipCardName = 0;
    uint32_t TeamId = 0xFFFFFFFF;

    bool HasEquip(size_t i) const { return Equipment.at(i) && Equipment[i]->ShapeId != 0xFFFFFFFF; }

    void Fields(ArchiveFields& f) override;

private:
    static constexpr std::array<uint32_t, RideShapeSlots> NoShapes()
    {
        std::array<uint32_t, RideShapeSlots> none;
        none.fill(0xFFFFFFFF);
        return none;
    }
    uint32_t ComputeSoldierFlags() const;
    void CheckLengths() const;
    void Name(ArchiveFields& f, std::string& name, size_t most, const char* what);
    void Praise(ArchiveFields& f, uint8_t version, uint32_t flags);
    void Worn(ArchiveFields& f, uint32_t flags);
    void Kindred(ArchiveFields& f, uint32_t flags);
    void Flight(ArchiveFields& f, uint8_t version, uint32_t flags);
    void Modes(ArchiveFields& f, uint8_t version, uint32_t flags);
};

}
