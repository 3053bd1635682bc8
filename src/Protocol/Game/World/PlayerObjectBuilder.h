#pragma once

#include "Protocol/Game/Core/CreateObjPayload.h"
#include "Protocol/Game/Core/EnterRoomInfo.h"
#include "Protocol/Game/World/PlayerDataInitData.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::Protocol::Game {

/// How a player comes into a scene.
enum class EnterRoomType : uint16_t { FromLocalRoom = 0, FromOutsideGame = 1, FromRemoteServer = 2 };

/// A plain description of a player's character.
struct PlayerSpawn {
    uint32_t Crid = 0;
    uint32_t GlobalId = 0;
    std::string Name = {};
    Game::Profession Profession = Game::Profession::NanWuJiang;
    int32_t Sex = 0;
    uint8_t Hair = 0;
    uint8_t Face = 0;
    uint8_t Level = 1;
    SceneId Scene = {};
    float X = 0;
    float Z = 0;
    float Dir = 0;
    std::optional<float> DestX = {};    // stands still without
    std::optional<float> DestZ = {};
    std::optional<uint32_t> ExcelId = {};    // by its profession without
    uint32_t ActorIdOverride = 0xFFFFFFFF;
    float RunSpeed = 5.61f;
    float WalkSpeed = 2.04f;
    float MaxHP = 234.5f;
    float HP = 234.5f;
    float MaxMP = 100;
    float MP = 100;
    std::array<std::optional<EquipmentInfo>, SoldierInitData::EquipmentSlots> Equipment = {};
    uint32_t Money = 0;
    uint64_t DepotMoney = 0;
    int64_t Exp = 0;
    int32_t Str = 0, Wisdom = 0, Dex = 0, Con = 0, Luck = 0;
    int32_t Str0 = 0, Wisdom0 = 0, Dex0 = 0, Con0 = 0, AttribPoint = 0;
    float Patk = 0, PatkUp = 0, Pdef = 0, Matk = 0, MatkUp = 0, Mdef = 0;
    int32_t RateHit = 0, RateDog = 0;
    uint32_t CorpsId = 0xFFFFFFFF;
    int32_t CorpsRank = 0;
    uint32_t TeamId = 0xFFFFFFFF;
    std::string TeamName = {};
    uint32_t KindredId = 0xFFFFFFFF;
    int8_t KindredPro = 0;
    uint32_t KindredIconId = 0xFFFFFFFF;
    std::string StateFlag = {};    // a byte for each buff slot
    std::string StateReleaser = {};
    int8_t RideState = 0;
    uint32_t RideExcelId = 0xFFFFFFFF;
    std::optional<uint32_t> FlyLine = {};    // along which it flies
    uint32_t FlyExcelId = 0xFFFFFFFF;
    uint8_t MoveMode = 1;
    uint8_t FollowPetMode = 0;
    uint8_t DressMode = 0;
    uint8_t WingMode = 0;
    uint16_t PkType = 1;
    float PkValue = 0;
    bool BlueName = false;
    int8_t PlayerState = 0;
    int32_t VipCardName = 0;
    int8_t PraiseType = -1;
    uint32_t PraiseId = 0xFFFFFFFF;
    uint32_t JhPraiseId = 0xFFFFFFFF;
    uint32_t Cachet = 0;
    uint32_t MasterVal = 0;
    uint64_t HunQiExp = 0;
    uint32_t HunQiUpLevelNum = 0;
    uint8_t ComposeProType = 255;    // the production profession; 255: none
    int32_t ComposeLevel = 0;
    int32_t AuguryLevel = 0;
    int32_t ShoppingScore = 0;
    int32_t AuguryNum = 0;
    uint32_t PkTitleId = 0xFFFFFFFF;
    int32_t CampId = -1;
    uint16_t WarehouseTabSwitch = 0;
    uint32_t AchievementNum = 0;
    bool IsDead = false;    // to others who come to see him

    static int32_t SexOfProfession(Game::Profession profession);
};

/// Turns it into what the server sends. Throws ArgumentError for a player that the client would refuse.
namespace PlayerObjectBuilder {

SoldierInitData BuildInitData(const PlayerSpawn& p);
CreateObjPayload BuildPayload(const PlayerSpawn& p);
SPackMessage BuildCreateObj(const PlayerSpawn& p, EnterRoomType from);
SPackMessage BuildActiveObj(const PlayerSpawn& p);
EnterRoomInfo BuildEnterRoom(const PlayerSpawn& p);
PlayerDataInitData BuildPlayerData(const PlayerSpawn& p);

uint32_t StateHeader(std::string_view states);    // the slots in use
std::array<uint8_t, MonsterInitData::BuffSlots> Copy32(std::string_view bytes);

}

}
