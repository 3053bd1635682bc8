/*
 * Decodes skill records from a stream of bytes and turns several of them into short texts. Each
 * Read takes its fields strictly in file order, since nothing in the data marks where a field
 * begins. A field read too wide, too narrow or out of turn therefore spoils what comes behind it
 * in the record. Lists come in three shapes: a fixed number of pairs, a count followed by its
 * entries, and arrays that are split field by field.
 */
#include "GameData/Tables/SkillRecords.h"

#include "Base/Format.h"
#include "Base/Text.h"

#include <algorithm>

namespace Zelk::GameData::Tables {

using Formats::IO::ByteReader;

namespace {

constexpr int64_t PrefixSize = 4;    // every record begins with a number that serves nobody here

}

// The record's order isn't the sheet's: LeftRight and NeedCastBar stand before the units here, but
// behind them in SkillColumns. Follow the record when changing this.
SkillDef SkillDef::Read(ByteReader& r)
{
    r.Skip(PrefixSize);
    SkillDef skill;
    skill.Id = r.I32();
    skill.Study = r.U8();
    skill.SkillType = r.U8();
    skill.UseOnHorse = r.U8();
    skill.LeftRight = r.U8();
    skill.NeedCastBar = r.U8();
    skill.PkValue = r.I32();
    skill.PetSkillType = r.U8();
    skill.PlayerSkillType = r.U8();
    skill.Caps = r.U32();
    skill.UnitIds.reserve(SkillLimits::MaxSkillLevel);
    skill.CoolDowns.reserve(SkillLimits::MaxSkillLevel);
    // All 50 pairs are in the record, however few levels the skill has, so the loop must not stop
    // at an empty unit. The pairs take 50 * 8 = 400 bytes, and index 0 is level 1.
    for (int32_t level = 0; level < SkillLimits::MaxSkillLevel; level++) {
        skill.UnitIds.push_back(r.U32());
        skill.CoolDowns.push_back(r.F32());
    }
    return skill;
}

// An index used as a count: with units 10, 11, None, 13 the search stops at index 2, so the result
// is 2, although FindLevel can still reach level 4. With no empty entry the search ends at end(),
// which gives the full size, and an empty list gives 0.
int32_t SkillDef::LevelCount() const { return int32_t(std::ranges::find(UnitIds, SkillLimits::None) - UnitIds.begin()); }

std::string SkillDef::ToString() const
{
    return Base::Format("Beceri {0} tür {1} sınıf {2} seviye {3} bayrak {4}", Id, SkillType, PlayerSkillType, LevelCount(), Caps);
}

SkillUnitDef SkillUnitDef::Read(ByteReader& r)
{
    r.Skip(PrefixSize);
    SkillUnitDef unit;
    unit.Id = r.I32();
    unit.NameId = r.I32();
    unit.InfoId = r.I32();
    unit.EffectInfoId = r.I32();
    unit.ToolTips = r.I32();
    unit.IconNormal = r.I32();
    unit.IconPush = r.I32();
    unit.IconDisable = r.I32();
    unit.NextUnitId = r.I32();
    // The inner U32() reads the count, and it runs before the array is read because it is the
    // argument. The fields behind the list have no fixed offset, as they move by 4 bytes for each
    // attack.
    unit.AttackIds = r.U32Array(r.U32());
    unit.IconType = r.I32();
    unit.MagicBookId = r.U32();
    unit.StudyCost = r.U32();
    unit.PetSkillRate = r.U8();
    // This flag takes four bytes in the file, unlike the one-byte PetSkillRate before it, and any
    // value but 0 counts as true.
    unit.IsSplitAttack = r.I32() != 0;
    unit.StudyPoint = r.U32();
    unit.StudyExp = r.U32();
    unit.FightAbility = r.U32();
    return unit;
}

std::string SkillUnitDef::ToString() const
{
    std::vector<std::string> attacks;
    for (const uint32_t id : AttackIds)
        attacks.push_back(Base::ToText(id));
    return Base::Format("Alt beceri {0} ad {1} hamle [{2}]", Id, NameId, Base::Join(attacks, ","));
}

std::string SkillDamageRef::ToString() const { return Base::Format("{0}@{1}", Id, Time); }

SkillAttackDef SkillAttackDef::Read(ByteReader& r)
{
    r.Skip(PrefixSize);
    SkillAttackDef attack;
    attack.Id = r.U32();
    attack.GraphId = r.I32();
    attack.TimeLength = r.F32();
    attack.RelatingWeapon = r.U8();
    attack.Range = r.F32();
    attack.Radius = r.F32();
    attack.DesType = r.U8();
    attack.DesRadius = r.F32();
    attack.AttackRange = r.F32();
    attack.RelatingWeaponData = r.U8();
    attack.RelatingEquip = r.I32();
    attack.LeftHandItemNum = r.U8();
    attack.LeftHandItemWear = r.F32();
    attack.RightHandItemNum = r.U8();
    attack.RightHandItemWear = r.F32();
    attack.WearNeedHit = r.I32();
    attack.CostHp = r.F32();
    attack.CostMp = r.F32();
    attack.CostStamina = r.F32();
    attack.CostHpPercent = r.F32();
    attack.CostHpIsByMax = r.I32();
    attack.MoveSpeedLevel = r.U8();
    attack.CreateTimePercent = r.F32();
    attack.Caps = r.U32();
    const uint32_t damages = r.U32();
    // 8 is the size of one entry, a 4-byte id and a 4-byte time. The check has to come before
    // reserve, which would otherwise ask for memory by an unchecked number from the file.
    r.CheckCount(damages, 8);
    attack.Damages.reserve(damages);
    for (uint32_t i = 0; i < damages; i++) {
        // The id gets its own statement because it comes first in the file; two reads as arguments
        // of an ordinary call would have no fixed order.
        const uint32_t id = r.U32();
        attack.Damages.push_back({id, r.F32()});
    }
    attack.CreateEndTimePercent = r.F32();
    return attack;
}

std::string SkillAttackDef::ToString() const
{
    return Base::Format("Hamle {0} görsel {1} süre {2} menzil {3} MP {4}", Id, GraphId, TimeLength, Range, CostMp);
}

std::string SkillSubEffectRef::ToString() const { return Base::Format("{0}:{1}/{2}", Id, Level, Target); }

SkillDamageDef SkillDamageDef::Read(ByteReader& r)
{
    r.Skip(PrefixSize);
    SkillDamageDef damage;
    damage.Id = r.U32();
    damage.BulletId = r.U32();
    damage.AttackType = r.U8();
    damage.PkValue = r.I32();
    damage.DamageIdAttack = r.U32();
    damage.DamageIdDead = r.U32();
    damage.DamageIdFly = r.U32();
    damage.DamageFlyRange = r.F32();
    damage.State = r.I32();
    damage.StateLevel = r.I32();
    damage.StateDependItemType = r.I32();
    damage.DamageType = r.U8();
    damage.EffectTime = r.F32();
    damage.HorsePercent = r.F32();

    // Field by field: first all ids, then all levels, then all targets, then the odds.
    damage.SubEffects.resize(SkillLimits::MaxDamageSubEffect, {.Odds = 1});
    // Both lists get their full length first, because the loops below fill existing entries. The
    // certain effects start with Odds 1, as the file stores no odds for them.
    damage.RandSubEffects.resize(SkillLimits::MaxDamageRandSubEffect);
    // The whole first list comes before the second. Its 8 ids take 32 bytes, so the first effect's
    // level lies 32 bytes behind its id and its target 64 bytes behind. That makes 96 bytes, and
    // then 24 for the two random effects.
    for (auto* effects : {&damage.SubEffects, &damage.RandSubEffects}) {
        for (SkillSubEffectRef& effect : *effects)
            effect.Id = r.U32();
        for (SkillSubEffectRef& effect : *effects)
            effect.Level = r.I32();
        for (SkillSubEffectRef& effect : *effects)
            effect.Target = r.I32();
    }
    // Only the random effects have odds in the file, and these come after the targets of that
    // list, so they can't be read in the shared loop above.
    for (SkillSubEffectRef& effect : damage.RandSubEffects)
        effect.Odds = r.F32();
    damage.Caps = r.U32();
    return damage;
}

std::string SkillDamageDef::ToString() const
{
    return Base::Format("Hasar {0} mermi {1} tür {2} durum {3}", Id, BulletId, DamageType, State);
}

// Serves both kinds of phase, whose records differ by one field in the middle. The wrong hasLoop
// would shift CanBreak by four bytes, so callers use ReadIntone and ReadEndAttack, which fix it.
SkillAppendAttackDef SkillAppendAttackDef::Read(ByteReader& r, bool hasLoop)
{
    r.Skip(PrefixSize);
    SkillAppendAttackDef attack;
    attack.Id = r.U32();
    attack.GraphId = r.U32();
    attack.AttackTime = r.F32();
    attack.SkillUnitId = r.U32();
    attack.AttackerState = r.I32();
    attack.WeaponState = r.I32();
    // Without the field nothing is consumed, and IsLoopPlay keeps its default of true.
    if (hasLoop)
        attack.IsLoopPlay = r.I32() != 0;
    attack.CanBreak = r.I32() != 0;
    return attack;
}

}
