/*
 * Joins the skill tables into one set of lookups: skill and level lead to a unit, unit and weapon
 * state to an attack, and the attack to its damages, from which bullets and states are found. A
 * step that finds nothing hands on null, which the next one accepts, so calls can be chained
 * without checks. Slots and damage steps point into the tables, which must therefore stay
 * unchanged while these are in use.
 */
#include "GameData/Skills/SkillCatalog.h"

#include "Base/Numbers.h"
#include "GameData/Skills/FigureAttackTimes.h"
#include "GameData/Tables/LoadIfThere.h"

namespace Zelk::GameData::Skills {

using namespace GameData::Tables;

namespace {

/// The entry of a list of ids, unless there is none.
std::optional<uint32_t> IdAt(const std::vector<uint32_t>& ids, int32_t index)
{
    // The sign is tested before the cast to size_t, so level -1 gives nothing instead of a huge
    // index. An entry of None counts as absent, too.
    const bool isThere = index >= 0 && index < int32_t(ids.size()) && ids[size_t(index)] != SkillLimits::None;
    return isThere ? std::optional(ids[size_t(index)]) : std::nullopt;
}

}

std::string RoleSkillSlot::ToString() const
{
    return Base::Format("yuva {0}: {1} sv≥{2} azami {3}", Slot, int32_t(SkillId()), NeedLevel(), MaxLevel());
}

std::string SkillDamageStep::ToString() const { return Base::Format("{0}@{1}", Id, DelayRatio); }
std::string SkillLearnCost::ToString() const { return Base::Format("para {0}, deneyim {1}", Money, Exp); }

SkillCatalog SkillCatalog::Load(const std::filesystem::path& tablesDir, const std::optional<std::filesystem::path>& bulletIdxPath)
{
    return SkillCatalog{SkillTables::Load(tablesDir),
                        GameData::Tables::RoleSkillTable::Load(tablesDir / GameData::Tables::RoleSkillTable::FileName),
                        LoadIfThere(SubEffectTable::Load, tablesDir / SubEffectTable::FileName),
                        LoadIfThere(StateListTable::Load, tablesDir / StateListTable::FileName),
                        bulletIdxPath ? LoadIfThere(BulletTable::Load, *bulletIdxPath) : std::nullopt};
}

SkillCatalog::SkillCatalog(SkillTables tables, GameData::Tables::RoleSkillTable roleSkills,
                           std::optional<SubEffectTable> subEffects, std::optional<StateListTable> states,
                           std::optional<BulletTable> bullets)
    : Tables(std::move(tables)),
      RoleSkillTable(std::move(roleSkills)),
      SubEffects(std::move(subEffects)),
      States(std::move(states)),
      Bullets(std::move(bullets))
{}

const std::vector<RoleSkillSlot>& SkillCatalog::RoleSkills(int32_t role) const
{
    // The lock covers both the search and the insertion, so a role's list is built once. The
    // returned reference outlives the lock because an unordered_map doesn't move its elements when
    // it grows, and nothing here removes or changes one. A role without rows gets an empty list,
    // which is kept as well.
    const std::lock_guard lock(_roles->Lock);
    const auto known = _roles->Slots.find(role);
    return known != _roles->Slots.end() ? known->second : _roles->Slots.emplace(role, MakeSlots(role)).first->second;
}

std::vector<RoleSkillSlot> SkillCatalog::MakeSlots(int32_t role) const
{
    const auto isOther = [&](const RoleSkillRow& row) { return row.Role != role; };
    const std::vector<RoleSkillRow>& rows = RoleSkillTable.Rows;
    // With rows of roles 1, 1, 2, 1, role 1 gets two slots: the search for the end stops at the
    // first other role.
    const auto first = std::ranges::find(rows, role, &RoleSkillRow::Role);
    const auto end = std::find_if(first, rows.end(), isOther);

    std::vector<RoleSkillSlot> slots;
    for (auto row = first; row != end; ++row) {
        // An empty row still takes a slot number, so the slots behind it keep their places.
        const bool isEmpty = row->SkillId == SkillLimits::None;
        slots.push_back({int32_t(slots.size()), &*row, isEmpty ? nullptr : Skill(int32_t(row->SkillId))});
    }
    return slots;
}

int32_t SkillCatalog::LevelCount(int32_t skillId) const
{
    const SkillDef* skill = Skill(skillId);
    return skill ? skill->LevelCount() : 0;
}

const SkillUnitDef* SkillCatalog::Unit(int32_t skillId, int32_t level) const
{
    const SkillDef* skill = Skill(skillId);
    const auto unit = skill ? IdAt(skill->UnitIds, level) : std::nullopt;
    return unit ? Tables.FindUnit(*unit) : nullptr;
}

const SkillAttackDef* SkillCatalog::Attack(const SkillUnitDef* unit, int32_t weaponState) const
{
    const auto attack = unit ? IdAt(unit->AttackIds, weaponState) : std::nullopt;
    return attack ? Tables.FindAttack(*attack) : nullptr;
}

const SkillAttackDef* SkillCatalog::Attack(uint32_t unitId, int32_t weaponState) const
{
    return Attack(Tables.FindUnit(unitId), weaponState);
}

std::vector<SkillDamageStep> SkillCatalog::Damages(const SkillAttackDef* attack) const
{
    std::vector<SkillDamageStep> steps;
    // Empty places are left out, but an unknown id stays as a step with a null Def.
    if (attack)
        for (const SkillDamageRef& damage : attack->Damages)
            if (damage.Id != SkillLimits::None)
                steps.push_back({damage.Id, damage.Time, Tables.FindDamage(damage.Id)});
    return steps;
}

std::optional<float> SkillCatalog::CoolDown(int32_t skillId, int32_t level) const
{
    const SkillDef* skill = Skill(skillId);
    return skill && IdAt(skill->UnitIds, level) ? std::optional(skill->CoolDowns.at(size_t(level))) : std::nullopt;
}

std::optional<float> SkillCatalog::MpCost(int32_t skillId, int32_t level, int32_t weaponState) const
{
    // The cost belongs to the attack, so it can differ by weapon state, while the cool-down comes
    // from the skill and its level.
    const SkillAttackDef* attack = Attack(Unit(skillId, level), weaponState);
    return attack ? std::optional(attack->CostMp) : std::nullopt;
}

std::optional<SkillLearnCost> SkillCatalog::LearnCost(int32_t skillId, int32_t newLevel, float costScale) const
{
    const SkillUnitDef* unit = Unit(skillId, newLevel);
    if (!unit)
        return {};
    const float money = float(unit->StudyCost) * costScale;
    // The clamp works in 64 bits before the narrowing cast: a negative product becomes 0, and one
    // above UINT32_MAX stops there. Only money is scaled, so a StudyCost of 1000 at scale 0.5
    // costs 500 with experience and points unchanged.
    return SkillLearnCost{uint32_t(std::clamp<int64_t>(Base::ToLong(money), 0, UINT32_MAX)), unit->StudyExp, unit->StudyPoint,
                          unit->MagicBookId};
}

int32_t SkillCatalog::RequiredCharLevel(const RoleSkillSlot& slot, int32_t currentLevel, int32_t everySkillUpdateNeedLevel)
{
    // With NeedLevel 10 and 2 more for each level, a currentLevel of 2 asks for 10 + 3 * 2 = 16.
    return slot.NeedLevel() + (currentLevel + 1) * everySkillUpdateNeedLevel;    // nothing more for the first level
}

float SkillCatalog::AttackTime(const SkillAttackDef& attack, const FigureAttackTimes* figure)
{
    // The table's own time wins unless it is negative. Only then is the figure asked, and if it
    // doesn't know the attack either, the negative time comes back, so callers must expect one.
    if (!figure || attack.GraphId < 0 || !(attack.TimeLength < 0))
        return attack.TimeLength;
    return figure->Get(uint32_t(attack.GraphId)).value_or(attack.TimeLength);
}

const BulletDef* SkillCatalog::Bullet(const SkillDamageDef* damage) const
{
    return damage && Bullets && damage->BulletId != SkillLimits::None ? Bullets->Find(damage->BulletId) : nullptr;
}

const StateRow* SkillCatalog::State(const SkillDamageDef* damage) const
{
    // A negative State means there is none, whereas BulletId uses None for that.
    return damage && States && damage->State >= 0 ? States->Find(damage->State) : nullptr;
}

const SubEffectRow* SkillCatalog::SubEffect(const SkillSubEffectRef& r) const
{
    return !r.IsEmpty() && SubEffects ? SubEffects->Find(r.Id) : nullptr;
}

}
