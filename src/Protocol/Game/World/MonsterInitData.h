#pragma once

#include "Protocol/Game/World/FuncNpcInitData.h"

#include <array>

namespace Zelk::Protocol::Game {

/// An object that fights: a monster, a pet, a guard.
class MonsterInitData : public FuncNpcInitData {
public:
    static constexpr uint8_t CurrentMonsterVersion = 8;
    static constexpr size_t BuffSlots = 32;

    enum MonsterFlags : uint16_t {
        FLAG_IS_HAVE_FACTION = 0x0001,
        FLAG_IS_HAVE_FOLLOWOBJ = 0x0002,
        FLAG_IS_PETOBJ = 0x0004,
        FLAG_IS_TASKGUARD = 0x0008,
        FLAG_IS_NEED_FACE_TO_HOST = 0x0010,
        FLAG_IS_HAVE_TASK_LEAVE_TIME = 0x0020,
        FLAG_IS_COUNTRY_8 = 0x0040,
        FLAG_IS_HAVE_ABNORMITY_STATE = 0x0080,
        FLAG_IS_HAVE_CAMP = 0x0100,
        FLAG_IS_HAVE_CUSTOM_SHAPE_ID = 0x0200,
        FLAG_IS_HAVE_TASK_SIGN = 0x0400,
        FLAG_HOUSECARL_ATTRIB_FLAG = 0x0800,
        FLAG_IS_SKILLINNERSTATE_ZERO = 0x1000,
        FLAG_IS_SKILLEXTERIORSTATEFLAGS_ZERO = 0x2000,
    };

    void Fields(ArchiveFields& f) override;
    uint16_t ComputeMonsterFlags() const;
    bool IsPetType() const;

    uint8_t MonsterVersion = CurrentMonsterVersion;
    uint16_t MonsterFlagsRead = 0;
    uint8_t MoveMode = 1;
    float RunSpeed = 5.61f;
    float WalkSpeed = 2.04f;
    float TurnSpeed = 0;
    float MaxHP0 = 500;
    float HP = 500;
    float AttackSpeed = 1;
    float MaxMP0 = 100;
    float MP = 100;
    float WeaponAttackRange = 1.5f;
    uint32_t FactionId = 0xFFFFFFFF;
    uint32_t FollowingObjectCrid = 0xFFFFFFFF;
    int32_t Country = 0;

    uint32_t BufferStateFlagHeader = 0;             // the buff slots in use
    std::array<uint8_t, BuffSlots> IntFlag = {};    // the state in each
    std::array<uint8_t, BuffSlots> IntFlagReleaser = {};

    uint32_t HirerCrid = 0xFFFFFFFF;    // of pets and guards
    float HirerHPMax = 0;
    float HirerMPMax = 0;
    std::string HireName;
    uint32_t PosFlag = 0;
    uint8_t TaskMode = 0;
    std::string HostName;
    uint32_t TaskLeaveTime = 0;

    uint32_t AbnormityState = 0;
    int32_t CampId = -1;
    uint32_t CustomShapeId = 0xFFFFFFFF;
    uint8_t TaskSign = 0;
    uint8_t HousecarlAttribFlag = 0;
    uint32_t TargetCrid = 0xFFFFFFFF;
    uint8_t IsPlayBirthAction = 0;

private:
    void Buffs(ArchiveFields& f, uint32_t flags);
    void Hirer(ArchiveFields& f, uint8_t version, uint32_t flags);
};

}
