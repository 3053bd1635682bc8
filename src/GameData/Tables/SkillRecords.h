/*
 * Holds decoded skill data as plain values that refer to each other by id and not by pointer:
 * skills list units, units list attacks, and attacks list damages. The static Read functions build
 * them from bytes and assign the fields by name, so the layout in memory need not match the file.
 * The sizes given as constants describe the file, not sizeof. Each kind of flag word has its own
 * enum, and these must not be mixed.
 */
#pragma once

#include "Formats/IO/ByteReader.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

/// The records of the skill tables. Fields keep the names of their sheet columns.
namespace Zelk::GameData::Tables {

// The limits agree with the sheets: attacks fill columns 9 to 18, which is 10, and damages columns
// 35 to 98, which is 32 pairs. Records of units and attacks carry their own counts, whereas levels
// and sub effects have a fixed number of places. Changing one of those three limits thus changes
// how many bytes Read takes.
struct SkillLimits {
    static constexpr int32_t MaxSkillLevel = 50;
    static constexpr int32_t MaxAttackNum = 10;
    static constexpr int32_t MaxDamageNum = 32;
    static constexpr int32_t MaxDamageSubEffect = 8;
    static constexpr int32_t MaxDamageRandSubEffect = 2;
    static constexpr uint32_t None = 0xFFFFFFFF;    // an empty entry in the lists of ids
};

// Seventeen flags, as many as the sheet has cap columns (4 to 20). HasCaps asks for any of the
// given bits, not for all: with Caps 16, a question for EnemyPlayer | EnemyMonster (16 | 128 =
// 144) is true. A question for None is false whatever the skill has.
struct SkillCaps {
    enum : uint32_t {
        None = 0,
        FriendSummon = 1, EnemySummon = 2, NeutralSummon = 4,
        FriendPlayer = 8, EnemyPlayer = 16, NeutralPlayer = 32,
        FriendMonster = 64, EnemyMonster = 128, NeutralMonster = 256,
        Ground = 512, GroundStand = 1024, Click = 2048, SetPosition = 4096, StopAction = 8192,
        Petrifaction = 16384, Freezing = 32768, Poisoning = 65536,
    };
};

// Two groups of six in the same order, so an After flag is its Before flag shifted left by 6:
// BeforeBreakByWalk is 16 and AfterBreakByWalk is 16 * 64 = 1024.
struct SkillAttackCaps {
    enum : uint32_t {
        None = 0,
        BeforeBreakByClose = 1, BeforeBreakByCast = 2, BeforeBreakByMagic = 4,
        BeforeBreakBySpecial = 8, BeforeBreakByWalk = 16, BeforeBreakByStun = 32,
        AfterBreakByClose = 64, AfterBreakByCast = 128, AfterBreakByMagic = 256,
        AfterBreakBySpecial = 512, AfterBreakByWalk = 1024, AfterBreakByStun = 2048,
    };
};

// The names resemble those of SkillCaps but the bits differ, because the Self flags stand in
// between: EnemyPlayer is 32 here and 16 there. Test a damage's Caps with this enum only.
struct SkillDamageCaps {
    enum : uint32_t {
        None = 0,
        FriendSummon = 1, EnemySummon = 2, NeutralSummon = 4, SelfSummon = 8,
        FriendPlayer = 16, EnemyPlayer = 32, NeutralPlayer = 64, SelfPlayer = 128,
        FriendMonster = 256, EnemyMonster = 512, NeutralMonster = 1024, SelfMonster = 2048,
    };
};

struct SkillDef {
    // Bytes in the file without the 4-byte prefix that Read skips: 19 for the single fields and 50
    // * 8 = 400 for the pairs of unit and cooldown.
    static constexpr int32_t StructSize = 419;

    int32_t Id = 0;
    uint8_t Study = 0;
    uint8_t SkillType = 0;
    uint8_t UseOnHorse = 0;
    uint8_t LeftRight = 0;
    uint8_t NeedCastBar = 0;
    int32_t PkValue = 0;
    uint8_t PetSkillType = 0;
    uint8_t PlayerSkillType = 0;    // the class that the skill belongs to
    uint32_t Caps = 0;              // SkillCaps
    // The index is the level minus 1. Read keeps empty entries as None, so the size is 50 even for
    // a skill with few levels; use LevelCount for the number of levels.
    std::vector<uint32_t> UnitIds;     // one a level; a level may lack its unit
    // Runs parallel to UnitIds: the same index means the same level.
    std::vector<float> CoolDowns;

    int32_t LevelCount() const;    // up to the first level without a unit
    bool HasCaps(uint32_t caps) const { return (Caps & caps) != 0; }

    static SkillDef Read(Formats::IO::ByteReader& r);
    std::string ToString() const;
};

/// One level of a skill.
struct SkillUnitDef {
    int32_t Id = 0;
    int32_t NameId = 0;    // text id
    int32_t InfoId = 0;
    int32_t EffectInfoId = 0;
    int32_t ToolTips = 0;
    int32_t IconNormal = 0;
    int32_t IconPush = 0;
    int32_t IconDisable = 0;
    int32_t NextUnitId = 0;
    // As long as the count in the record says, so check an index against the size. An entry can be
    // None. The list makes the record vary: 69 + 4 * n bytes behind the prefix, or 81 with three
    // attacks.
    std::vector<uint32_t> AttackIds;    // by weapon state
    int32_t IconType = 0;
    uint32_t MagicBookId = 0;
    uint32_t StudyCost = 0;    // money
    uint8_t PetSkillRate = 0;
    bool IsSplitAttack = false;
    uint32_t StudyPoint = 0;
    uint32_t StudyExp = 0;
    uint32_t FightAbility = 0;

    static SkillUnitDef Read(Formats::IO::ByteReader& r);
    std::string ToString() const;
};

/// A damage that an attack deals, and when.
struct SkillDamageRef {
    uint32_t Id = 0;
    float Time = 0;

    bool operator==(const SkillDamageRef&) const = default;
    std::string ToString() const;
};

// The record has no fixed size because of its damages. Behind the prefix it takes 86 + 8 * n
// bytes, so 102 with two damages.
struct SkillAttackDef {
    uint32_t Id = 0;
    int32_t GraphId = 0;      // of the figure's attack; negative: none
    float TimeLength = 0;     // negative: as long as the figure's attack
    uint8_t RelatingWeapon = 0;
    float Range = 0;
    float Radius = 0;
    uint8_t DesType = 0;
    float DesRadius = 0;
    float AttackRange = 0;
    uint8_t RelatingWeaponData = 0;
    int32_t RelatingEquip = 0;
    uint8_t LeftHandItemNum = 0;
    float LeftHandItemWear = 0;
    uint8_t RightHandItemNum = 0;
    float RightHandItemWear = 0;
    int32_t WearNeedHit = 0;
    float CostHp = 0;
    float CostMp = 0;
    float CostStamina = 0;
    float CostHpPercent = 0;
    int32_t CostHpIsByMax = 0;
    uint8_t MoveSpeedLevel = 0;
    float CreateTimePercent = 0;
    uint32_t Caps = 0;    // SkillAttackCaps
    std::vector<SkillDamageRef> Damages;
    float CreateEndTimePercent = 0;

    static SkillAttackDef Read(Formats::IO::ByteReader& r);
    std::string ToString() const;
};

// An entry made by default has Id 0 and isn't empty; only None marks an empty one.
struct SkillSubEffectRef {
    uint32_t Id = 0;
    int32_t Level = 0;
    int32_t Target = 0;
    float Odds = 0;

    bool IsEmpty() const { return Id == SkillLimits::None; }
    bool operator==(const SkillSubEffectRef&) const = default;
    std::string ToString() const;
};

struct SkillDamageDef {
    // Again without the prefix: 50 bytes up to HorsePercent, 96 for the certain effects, 24 for
    // the random ones, 8 for their odds and 4 for Caps.
    static constexpr int32_t StructSize = 182;

    uint32_t Id = 0;
    uint32_t BulletId = 0;
    uint8_t AttackType = 0;
    int32_t PkValue = 0;
    uint32_t DamageIdAttack = 0;
    uint32_t DamageIdDead = 0;
    uint32_t DamageIdFly = 0;
    float DamageFlyRange = 0;
    int32_t State = 0;    // negative: none
    int32_t StateLevel = 0;
    int32_t StateDependItemType = 0;
    uint8_t DamageType = 0;
    float EffectTime = 0;
    float HorsePercent = 0;
    // After Read there are 8 entries here and 2 in RandSubEffects, unused ones included, so skip
    // those for which IsEmpty is true.
    std::vector<SkillSubEffectRef> SubEffects;        // certain
    std::vector<SkillSubEffectRef> RandSubEffects;    // by their odds
    uint32_t Caps = 0;    // SkillDamageCaps

    static SkillDamageDef Read(Formats::IO::ByteReader& r);
    std::string ToString() const;
};

/// A phase before (intone) or behind (end attack) the attacks of a skill unit.
struct SkillAppendAttackDef {
    // Both sizes leave out the prefix. They differ by the four bytes of IsLoopPlay, which an end
    // attack lacks.
    static constexpr int32_t IntoneStructSize = 32;
    static constexpr int32_t EndAttackStructSize = 28;

    uint32_t Id = 0;
    uint32_t GraphId = 0;
    float AttackTime = 0;
    uint32_t SkillUnitId = 0;
    int32_t AttackerState = 0;
    int32_t WeaponState = 0;
    bool IsLoopPlay = true;    // end attacks always loop
    bool CanBreak = false;

    static SkillAppendAttackDef Read(Formats::IO::ByteReader& r, bool hasLoop);
    static SkillAppendAttackDef ReadIntone(Formats::IO::ByteReader& r) { return Read(r, true); }
    static SkillAppendAttackDef ReadEndAttack(Formats::IO::ByteReader& r) { return Read(r, false); }
};

}
