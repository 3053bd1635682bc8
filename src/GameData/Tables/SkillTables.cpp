/*
 * Loads the skill files into tables keyed by record id and answers questions across them.
 * Downward, FindLevel goes from a skill and a level to the unit. Upward, the records hold no link
 * to their parents, so MapParents turns the parents' lists around, and the three ParentOf methods
 * look children up in the maps it makes. TryParseByFileName uses the same loaders to measure a
 * single file.
 */
#include "GameData/Tables/SkillTables.h"

#include "Base/Text.h"
#include "GameData/Tables/LoadIfThere.h"

namespace Zelk::GameData::Tables {

namespace {

// Gives the tables one key type, though skills and units have signed ids and the other records
// unsigned ones. A signed -1 would become 0xFFFFFFFF, the same value as None.
template <typename Record>
uint32_t IdOf(const Record& record)
{
    return uint32_t(record.Id);
}

// These two overloads let MapParents walk lists of plain ids and lists of damages alike. They must
// stand above it, because for a plain uint32_t a template finds only what is declared before it.
uint32_t ChildId(uint32_t id) { return id; }
uint32_t ChildId(const SkillDamageRef& damage) { return damage.Id; }

/// The parent of each child that is `known`, by the lists of `children` that the parents hold.
template <typename Parent, typename Children, typename Child>
auto MapParents(const ExcelRecordTable<Parent>& parents, Children Parent::*children, const ExcelRecordTable<Child>& known)
{
    // The parent's own id type is kept, which is signed for skills and units and unsigned for
    // attacks; the lazy maps in the class have to match.
    std::unordered_map<uint32_t, decltype(Parent::Id)> parentOf;
    // Assignment by [] overwrites, which is what makes the last parent win: if skills 7 and 9 both
    // list unit 30, in this order, the map ends with 30 -> 9. Empty entries and ids without a
    // record of their own get no parent.
    for (const Parent& parent : parents.Rows())
        for (const auto& child : parent.*children)
            if (const uint32_t id = ChildId(child); id != SkillLimits::None && known.Find(id))
                parentOf[id] = parent.Id;
    return parentOf;
}

// Searches with find, since [] would add an entry. An unknown child gives nullopt, so a parent
// with id 0 can be told from none.
template <typename Parent>
std::optional<Parent> ParentIn(const std::unordered_map<uint32_t, Parent>& parentOf, uint32_t child)
{
    const auto parent = parentOf.find(child);
    return parent == parentOf.end() ? std::nullopt : std::optional(parent->second);
}

}

// Four files are loaded outright, and the last two through LoadIfThere, so that a missing one
// leaves its optional empty. Keep the order: intones and end attacks have the same type, and
// swapping them would still compile.
SkillTables SkillTables::Load(const std::filesystem::path& tablesDir)
{
    return SkillTables{LoadSkills(tablesDir / SkillFile),
                       LoadUnits(tablesDir / UnitFile),
                       LoadAttacks(tablesDir / AttackFile),
                       LoadDamages(tablesDir / DamageFile),
                       LoadIfThere(LoadIntones, tablesDir / IntoneFile),
                       LoadIfThere(LoadEndAttacks, tablesDir / EndAttackFile)};
}

SkillTables::SkillTables(SkillTable skills, UnitTable units, AttackTable attacks, DamageTable damages,
                         std::optional<AppendAttackTable> intones, std::optional<AppendAttackTable> endAttacks)
    : Skills(std::move(skills)),
      Units(std::move(units)),
      Attacks(std::move(attacks)),
      Damages(std::move(damages)),
      Intones(std::move(intones)),
      EndAttacks(std::move(endAttacks))
{}

SkillTables::SkillTable SkillTables::LoadSkills(const std::filesystem::path& path)
{
    return SkillTable::Load(path, SkillDef::Read, IdOf<SkillDef>);
}

SkillTables::UnitTable SkillTables::LoadUnits(const std::filesystem::path& path)
{
    return UnitTable::Load(path, SkillUnitDef::Read, IdOf<SkillUnitDef>);
}

SkillTables::AttackTable SkillTables::LoadAttacks(const std::filesystem::path& path)
{
    return AttackTable::Load(path, SkillAttackDef::Read, IdOf<SkillAttackDef>);
}

SkillTables::DamageTable SkillTables::LoadDamages(const std::filesystem::path& path)
{
    return DamageTable::Load(path, SkillDamageDef::Read, IdOf<SkillDamageDef>);
}

// Gives the same table type as LoadEndAttacks, so only the reader passed here tells the 32-byte
// records from the 28-byte ones.
SkillTables::AppendAttackTable SkillTables::LoadIntones(const std::filesystem::path& path)
{
    return AppendAttackTable::Load(path, SkillAppendAttackDef::ReadIntone, IdOf<SkillAppendAttackDef>);
}

SkillTables::AppendAttackTable SkillTables::LoadEndAttacks(const std::filesystem::path& path)
{
    return AppendAttackTable::Load(path, SkillAppendAttackDef::ReadEndAttack, IdOf<SkillAppendAttackDef>);
}

// Level 3 is read from UnitIds[2]. The range is checked before indexing, so level 0, negative
// levels and those past the list give null, as do an unknown skill and an empty entry. A level
// behind a gap is still found, unlike in LevelCount.
const SkillUnitDef* SkillTables::FindLevel(int32_t skillId, int32_t level) const
{
    const SkillDef* skill = FindSkill(skillId);
    if (!skill || level <= 0 || level > int32_t(skill->UnitIds.size()))
        return nullptr;
    const uint32_t unit = skill->UnitIds[level - 1];
    return unit == SkillLimits::None ? nullptr : FindUnit(unit);
}

// The map is built on the first question and then reused, so fill Skills and Units before asking.
// The builder is passed in with the call, which lets it use the current place of this object.
std::optional<int32_t> SkillTables::ParentSkillOf(uint32_t unitId) const
{
    return ParentIn(_skillOfUnit.Get([this] { return MapParents(Skills, &SkillDef::UnitIds, Units); }), unitId);
}

std::optional<int32_t> SkillTables::ParentUnitOf(uint32_t attackId) const
{
    return ParentIn(_unitOfAttack.Get([this] { return MapParents(Units, &SkillUnitDef::AttackIds, Attacks); }), attackId);
}

std::optional<uint32_t> SkillTables::ParentAttackOf(uint32_t damageId) const
{
    return ParentIn(_attackOfDamage.Get([this] { return MapParents(Attacks, &SkillAttackDef::Damages, Damages); }), damageId);
}

// Only the last part of the path decides, and case doesn't matter. The file is parsed in full to
// get its numbers, and the table is then dropped.
std::optional<SkillTables::Parsed> SkillTables::TryParseByFileName(const std::filesystem::path& path)
{
    const std::string name = path.filename().string();
    const auto is = [&](std::string_view file) { return Base::EqualsIgnoreCase(name, file); };
    const auto measure = [](const auto& table) { return Parsed{table.Count(), table.ByteLength()}; };
    if (is(SkillFile))
        return measure(LoadSkills(path));
    if (is(UnitFile))
        return measure(LoadUnits(path));
    if (is(AttackFile))
        return measure(LoadAttacks(path));
    if (is(DamageFile))
        return measure(LoadDamages(path));
    if (is(IntoneFile))
        return measure(LoadIntones(path));
    if (is(EndAttackFile))
        return measure(LoadEndAttacks(path));
    return {};
}

}
