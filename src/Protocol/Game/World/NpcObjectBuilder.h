#pragma once

#include "Protocol/Game/Core/CreateObjPayload.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/World/ItemBoxInitData.h"
#include "Protocol/Game/World/MonsterInitData.h"

#include <functional>
#include <memory>

namespace Zelk::Protocol::Game {

enum class NpcKind : int32_t { FuncNpc = 0, Monster = 1, ItemBox = 2 };

/// The owner's side of a monster that is a pet.
struct FollowPetInfo {
    static constexpr uint32_t SinglePosFlag = 0x10001;

    uint32_t HirerCrid = 0xFFFFFFFF;
    float HirerHpMax = 0;
    float HirerMpMax = 0;
    std::string HireName = {};
    uint32_t PosFlag = SinglePosFlag;
    uint8_t TaskMode = 10;
    std::string HostName = {};
    uint32_t FactionId = 0xFFFFFFFF;
    int32_t CampId = -1;
    std::function<uint32_t()> LeaveTime = {};    // asked when it is applied

    void ApplyTo(MonsterInitData& data) const;
};

/// A plain description of an NPC, a monster or a box.
struct NpcSpawn {
    uint32_t Crid = 0;
    uint32_t ExcelId = 0;
    uint32_t ActorId = 0;
    NpcKind Kind = NpcKind::FuncNpc;
    SceneId Scene = {};
    float X = 0;
    float Z = 0;
    float Dir = 0;
    int32_t GameSide = 0;
    float Scaling = 1;
    int32_t RadarIcon = 0;
    ErActorType ObjType = ErActorType::Monster;
    uint8_t MoveMode = 0;
    float RunSpeed = 0;
    float WalkSpeed = 0;
    float TurnSpeed = 0;
    float Hp = 100;
    float Mp = 0;
    std::shared_ptr<FollowPetInfo> Pet = {};    // copies share it
    uint32_t NameTextId = 0;
    int8_t BoxState = 0;
};

/// Turns it into what the server sends.
namespace NpcObjectBuilder {

constexpr float MinAliveHp = 1.01f;

std::unique_ptr<FuncNpcInitData> BuildInitData(const NpcSpawn& spawn);    // a MonsterInitData for a monster
ItemBoxInitData BuildItemBoxInitData(const NpcSpawn& spawn);
CreateObjPayload BuildPayload(const NpcSpawn& spawn);
SPackMessage BuildCreateObj(const NpcSpawn& spawn);
SPackMessage BuildActiveObj(const NpcSpawn& spawn);

}

}
