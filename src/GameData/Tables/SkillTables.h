#pragma once

#include "Base/Lazy.h"
#include "GameData/Tables/ExcelRecordTable.h"
#include "GameData/Tables/SkillColumns.h"
#include "GameData/Tables/SkillRecords.h"

#include <filesystem>
#include <optional>
#include <unordered_map>

namespace Zelk::GameData::Tables {

/// The rules of all skills. A skill has a unit for each level, a unit an attack for each weapon state, and an attack
/// deals damages.
class SkillTables {
public:
    static constexpr const char* SkillFile = "newskill_001.bin";
    static constexpr const char* UnitFile = "newskillunit_001.bin";
    static constexpr const char* AttackFile = "newskillattack_001.bin";
    static constexpr const char* DamageFile = "newskilldamage_001.bin";
    static constexpr const char* IntoneFile = "newskillIntone_001.bin";          // may be missing
    static constexpr const char* EndAttackFile = "newskillEndAttact_001.bin";    // may be missing

    using SkillTable = ExcelRecordTable<SkillDef>;
    using UnitTable = ExcelRecordTable<SkillUnitDef>;
    using AttackTable = ExcelRecordTable<SkillAttackDef>;
    using DamageTable = ExcelRecordTable<SkillDamageDef>;
    using AppendAttackTable = ExcelRecordTable<SkillAppendAttackDef>;

    static SkillTables Load(const std::filesystem::path& tablesDir);
    SkillTables(SkillTable skills, UnitTable units, AttackTable attacks, DamageTable damages,
                std::optional<AppendAttackTable> intones = {}, std::optional<AppendAttackTable> endAttacks = {});

    static SkillTable LoadSkills(const std::filesystem::path& path);
    static UnitTable LoadUnits(const std::filesystem::path& path);
    static AttackTable LoadAttacks(const std::filesystem::path& path);
    static DamageTable LoadDamages(const std::filesystem::path& path);
    static AppendAttackTable LoadIntones(const std::filesystem::path& path);
    static AppendAttackTable LoadEndAttacks(const std::filesystem::path& path);

    SkillTable Skills;
    UnitTable Units;
    AttackTable Attacks;
    DamageTable Damages;
    std::optional<AppendAttackTable> Intones;
    std::optional<AppendAttackTable> EndAttacks;

    const SkillDef* FindSkill(int32_t id) const { return Skills.Find(id); }
    const SkillUnitDef* FindUnit(uint32_t id) const { return Units.Find(id); }
    const SkillAttackDef* FindAttack(uint32_t id) const { return Attacks.Find(id); }
    const SkillDamageDef* FindDamage(uint32_t id) const { return Damages.Find(id); }
    const SkillUnitDef* FindLevel(int32_t skillId, int32_t level) const;    // from level 1 on

    // Where several parents list a child, the last one in its file counts.
    std::optional<int32_t> ParentSkillOf(uint32_t unitId) const;
    std::optional<int32_t> ParentUnitOf(uint32_t attackId) const;
    std::optional<uint32_t> ParentAttackOf(uint32_t damageId) const;

    /// Reads any of the six files, known by its name. None for another name.
    struct Parsed {
        int32_t Rows = 0;
        int64_t Bytes = 0;
    };
    static std::optional<Parsed> TryParseByFileName(const std::filesystem::path& path);

private:
    template <typename Parent>
    using Parents = Base::Lazy<std::unordered_map<uint32_t, Parent>>;    // by child

    Parents<int32_t> _skillOfUnit;
    Parents<int32_t> _unitOfAttack;
    Parents<uint32_t> _attackOfDamage;
};

/// The two of them that say what the levels of a skill are.
struct SkillLevels {
    SkillTables::SkillTable Skills;
    SkillTables::UnitTable Units;
};

}
