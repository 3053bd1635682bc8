#pragma once

#include <cstdint>

/// The columns of the sheets from which the skill records were made. The records themselves have no columns.
namespace Zelk::GameData::Tables {

struct SkillColumns {
    enum : int32_t {
        Id, Study, IsPk, SkillType,
        FirstCap, LastCap = 20,
        UseOnHorse,
        FirstUnit,    // pairs of unit and cooldown
        UseLeftRight = 122, UseCastBar, PetSkillType, PlayerSkillType,
        Count
    };
};

struct SkillUnitColumns {
    enum : int32_t {
        Id, NameId, InfoId, EffectInfoId, ToolTips, IconNormal, IconPush, IconDisable, NextUnit,
        FirstAttack,
        IconType = 19, MagicBookId, StudyCost, UiAttackRadius, PetSkillRate, IsSplitAttack, StudyPoint, StudyExp, FightAbility,
        Count
    };
};

struct SkillAttackColumns {
    enum : int32_t {
        Id, GraphId, TimeLength, RelatingWeapon, Range, Radius, DesType, DesRadius, AttackRange, RelatingWeaponData,
        RelatingEquip, LeftHandItemNum, LeftHandItemWear, RightHandItemNum, RightHandItemWear, WearNeedHit,
        CostHp, CostMp, CostStamina, CostHpPercent, CostHpIsByMax, MoveSpeedLevel, CreateTimePercent,
        FirstCap, LastCap = 34,
        FirstDamage,    // pairs of damage and time
        CreateEndTimePercent = 99,
        Count
    };
};

struct SkillDamageColumns {
    enum : int32_t {
        Id, BulletId, AttackType, IsPk, DamageIdAttack, DamageIdDead, DamageIdFly, DamageFlyRange,
        FirstCap, LastCap = 19,
        State, StateLevel, StateDependItemType, DamageType, EffectTime, HorsePercent,
        FirstSubEffect,             // id, level and target of each
        FirstRandSubEffect = 50,    // id, level, target and odds of each
        Count = 58
    };
};

struct SkillIntoneColumns {
    enum : int32_t {
        Id, GraphId, AttackTime, SkillUnitId, AttackerState, WeaponState, IsLoopPlay, CanBreak,
        Count,
        EndAttackCanBreak = 6,    // end attacks lack the loop
        EndAttackCount
    };
};

}
