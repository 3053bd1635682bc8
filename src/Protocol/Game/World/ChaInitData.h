#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Game/Core/SceneId.h"

namespace Zelk::Protocol::Game {

/// What an object is.
enum class ErActorType : uint8_t {
    FunctionalNpc = 0,
    Player = 1,
    Monster = 2,
    SummonedSys = 3,
    Summoned = 4,
    Hero = 5,
    Horse = 6,
    SumSysNoHit = 7,
    Hireling = 8,
    TaskGuard = 9,
    Lawman = 10,
    ResentfulSpirit = 11,
    CrazyMonster = 12,
    BattleSoldier = 13,
    BattleChariot = 14,
    BattleNeutralA = 15,
    BattleNeutralB = 16,
    BattleTowerA = 17,
    BattleTowerB = 18,
    BattleStaticUnit = 19,
    CorpsFlag = 20,
    NoMovePet = 21,
};

/// What the server tells of an object that comes into view, in layers: each kind of object adds its own behind those it
/// builds on. Always written in the current version; every older one is read.
class ChaInitData : public ArchiveRecord<ChaInitData> {
public:
    static constexpr uint8_t CurrentChaVersion = 0;

    virtual ~ChaInitData() = default;
    virtual void Fields(ArchiveFields& f);

    uint8_t ChaVersion = 0;    // as received
    SceneId Scene = SceneId::Invalid;
    float PosX = 0;
    float PosZ = 0;
    float Dir = 0;    // radians
};

}
