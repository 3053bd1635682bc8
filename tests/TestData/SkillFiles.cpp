/*
 * Writes skill definitions in the binary form of the skill tables, so that tests can feed the
 * readers with rows of their own. Each Record overload writes one row field by field, and
 * RecordTable puts a header with the number of rows before the joined rows. The bytes carry no
 * names of fields, so the order and the width of the writes are the format itself: a swapped pair
 * changes what is read from there on.
 */
#include "TestData/SkillFiles.h"

#include "TestData/ByteWriter.h"

namespace TestData {

using namespace Zelk::GameData::Tables;

namespace {

constexpr uint32_t Prefix = 0xABCD0123;    // means nothing to the readers

// Serves levels that the list does not reach: with two cooldowns, index 2 gives otherwise.
template <typename T>
T At(const std::vector<T>& list, size_t index, T otherwise)
{
    return index < list.size() ? list[index] : otherwise;
}

// Writes column by column, not effect by effect: first the ids, then the levels, the targets and,
// if asked for, the odds. Two effects in three places give the ids a, b, None before the first
// level. The list is filled up to places because the record holds no count for it; what goes
// beyond places is cut off.
void WriteEffects(ByteWriter& out, const std::vector<SkillSubEffectRef>& effects, int32_t places, bool withOdds)
{
    std::vector<SkillSubEffectRef> all = effects;
    all.resize(size_t(places), {.Id = SkillLimits::None});
    for (const SkillSubEffectRef& effect : all)
        out.U32(effect.Id);
    for (const SkillSubEffectRef& effect : all)
        out.I32(effect.Level);
    for (const SkillSubEffectRef& effect : all)
        out.I32(effect.Target);
    for (const SkillSubEffectRef& effect : all)
        if (withOdds)
            out.F32(effect.Odds);
}

}

std::string Record(const SkillDef& s)
{
    ByteWriter out;
    out.U32(Prefix).I32(s.Id).U8(s.Study).U8(s.SkillType).U8(s.UseOnHorse).U8(s.LeftRight).U8(s.NeedCastBar);
    out.I32(s.PkValue).U8(s.PetSkillType).U8(s.PlayerSkillType).U32(s.Caps);
    // The record has room for MaxSkillLevel pairs, however many levels the skill has. Id and
    // cooldown alternate here, unlike the columns of WriteEffects.
    for (size_t level = 0; level < size_t(SkillLimits::MaxSkillLevel); level++)
        out.U32(At(s.UnitIds, level, SkillLimits::None)).F32(At(s.CoolDowns, level, 0.0f));
    return out.Bytes;
}

std::string Record(const SkillUnitDef& u)
{
    ByteWriter out;
    out.U32(Prefix).I32(u.Id).I32(u.NameId).I32(u.InfoId).I32(u.EffectInfoId).I32(u.ToolTips);
    // The number of attacks ends this row of fields, since the list behind it has no fixed length.
    out.I32(u.IconNormal).I32(u.IconPush).I32(u.IconDisable).I32(u.NextUnitId).U32(uint32_t(u.AttackIds.size()));
    for (const uint32_t attack : u.AttackIds)
        out.U32(attack);
    out.I32(u.IconType).U32(u.MagicBookId).U32(u.StudyCost).U8(u.PetSkillRate).I32(u.IsSplitAttack);
    out.U32(u.StudyPoint).U32(u.StudyExp).U32(u.FightAbility);
    return out.Bytes;
}

std::string Record(const SkillAttackDef& a)
{
    ByteWriter out;
    out.U32(Prefix).U32(a.Id).I32(a.GraphId).F32(a.TimeLength).U8(a.RelatingWeapon).F32(a.Range).F32(a.Radius).U8(a.DesType);
    out.F32(a.DesRadius).F32(a.AttackRange).U8(a.RelatingWeaponData).I32(a.RelatingEquip);
    out.U8(a.LeftHandItemNum).F32(a.LeftHandItemWear).U8(a.RightHandItemNum).F32(a.RightHandItemWear).I32(a.WearNeedHit);
    out.F32(a.CostHp).F32(a.CostMp).F32(a.CostStamina).F32(a.CostHpPercent).I32(a.CostHpIsByMax);
    out.U8(a.MoveSpeedLevel).F32(a.CreateTimePercent).U32(a.Caps).U32(uint32_t(a.Damages.size()));
    for (const SkillDamageRef& damage : a.Damages)
        out.U32(damage.Id).F32(damage.Time);
    out.F32(a.CreateEndTimePercent);
    return out.Bytes;
}

std::string Record(const SkillDamageDef& d)
{
    ByteWriter out;
    out.U32(Prefix).U32(d.Id).U32(d.BulletId).U8(d.AttackType).I32(d.PkValue);
    out.U32(d.DamageIdAttack).U32(d.DamageIdDead).U32(d.DamageIdFly).F32(d.DamageFlyRange);
    out.I32(d.State).I32(d.StateLevel).I32(d.StateDependItemType).U8(d.DamageType).F32(d.EffectTime).F32(d.HorsePercent);
    // Both lists take up their full number of places even when empty; the random effects alone
    // carry odds.
    WriteEffects(out, d.SubEffects, SkillLimits::MaxDamageSubEffect, false);
    WriteEffects(out, d.RandSubEffects, SkillLimits::MaxDamageRandSubEffect, true);
    out.U32(d.Caps);
    return out.Bytes;
}

// hasLoop chooses between two layouts, one of them without the loop field. Nothing in the bytes
// tells which it is, so the reader has to know.
std::string Record(const SkillAppendAttackDef& a, bool hasLoop)
{
    ByteWriter out;
    out.U32(Prefix).U32(a.Id).U32(a.GraphId).F32(a.AttackTime).U32(a.SkillUnitId).I32(a.AttackerState).I32(a.WeaponState);
    if (hasLoop)
        out.I32(a.IsLoopPlay);
    out.I32(a.CanBreak);
    return out.Bytes;
}

std::string RecordTable(const std::vector<std::string>& records)
{
    constexpr uint32_t version = 0;    // the form without an id column and, here, without index tables
    ByteWriter out;
    out.U32(version).U32(0).U32(uint32_t(records.size()));
    for (const std::string& record : records)
        out.Raw(record);
    return out.Bytes;
}

}
