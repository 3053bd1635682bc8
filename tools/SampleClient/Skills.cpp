#include "Skills.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "GameData/Tables/SkillTables.h"
#include "TestData/SkillFiles.h"

namespace SampleClient {

using namespace Zelk;
using namespace GameData::Tables;

namespace {

constexpr int32_t NameBase = 50'000'000;    // text ids
constexpr int32_t IdsOfASkill = 100;        // units, attacks and damages are numbered by skill and level
constexpr uint32_t None = SkillLimits::None;

struct Tables {
    std::vector<SkillDef> Skills;
    std::vector<SkillUnitDef> Units;
    std::vector<SkillAttackDef> Attacks;
    std::vector<SkillDamageDef> Damages;
};

struct Targets {
    uint32_t Skill = 0, Damage = 0;
};

Targets TargetsOf(std::string_view kind)
{
    using On = SkillCaps;
    using Hits = SkillDamageCaps;
    if (kind == "enemy")
        return {On::EnemyPlayer | On::EnemyMonster | On::EnemySummon | On::Click,
                Hits::EnemyPlayer | Hits::EnemyMonster | Hits::EnemySummon};
    if (kind == "friend")
        return {On::FriendPlayer | On::Click, Hits::FriendPlayer | Hits::SelfPlayer};
    return {On::None, Hits::SelfPlayer};
}

void AddSkill(Tables& tables, const Base::TextRow& row)
{
    const int32_t id = row.Int(0, 0), levels = row.Int(4, 1);
    const Targets targets = TargetsOf(row.Text(3));
    SkillDef skill = {.Id = id, .Study = 1, .PlayerSkillType = uint8_t(row.Int(2, 0)), .Caps = targets.Skill};
    for (int32_t level = 1; level <= levels; level++) {
        const int32_t unit = id * IdsOfASkill + level;
        skill.UnitIds.push_back(uint32_t(unit));
        skill.CoolDowns.push_back(row.Float(8, 1));
        tables.Units.push_back({.Id = unit,
                                .NameId = NameBase + id,
                                .IconNormal = row.Int(12, -1),
                                .IconPush = row.Int(12, -1),
                                .IconDisable = row.Int(12, -1),
                                .NextUnitId = level < levels ? unit + 1 : -1,
                                .AttackIds = std::vector(SkillLimits::MaxAttackNum, uint32_t(unit)),
                                .MagicBookId = None,
                                .StudyCost = uint32_t(100 * level),
                                .StudyExp = uint32_t(50 * level * level),
                                .FightAbility = uint32_t(10 * level)});
        tables.Attacks.push_back({.Id = uint32_t(unit),
                                  .GraphId = row.Int(10, -1),
                                  .TimeLength = row.Float(9, 1),
                                  .Range = row.Float(5, 2),
                                  .AttackRange = row.Float(5, 2),
                                  .CostMp = row.Float(6, 0) + float(level - 1) * row.Float(7, 0),
                                  .Damages = {{uint32_t(unit), 0.5f}}});
        tables.Damages.push_back({.Id = uint32_t(unit),
                                  .BulletId = None,
                                  .DamageIdAttack = None,
                                  .DamageIdDead = None,
                                  .DamageIdFly = None,
                                  .State = row.Int(11, -1),
                                  .StateLevel = level,
                                  .Caps = targets.Damage});
    }
    tables.Skills.push_back(std::move(skill));
}

}

void WriteSkills(const Fragments& data, Texts& texts, const Path& client)
{
    Tables tables;
    for (const Fragment& fragment : data.Named("skills.tsv"))
        for (size_t row = 0; row < fragment.Rows.Count(); row++) {
            const Base::TextRow& cells = fragment.Rows[row];
            if (cells.Int(0, 0) <= 0 || cells.Int(4, 0) < 1 || cells.Int(4, 0) > SkillLimits::MaxSkillLevel)
                Complain(fragment.File, row, "a skill needs an id and 1 to 50 levels");
            texts.Add(fragment, row, NameBase + cells.Int(0, 0), cells.Text(1));
            AddSkill(tables, cells);
        }
    const Path folder = client / "erdata" / "Data";
    Base::Files::Write(folder / SkillTables::SkillFile, TestData::RecordTable(tables.Skills));
    Base::Files::Write(folder / SkillTables::UnitFile, TestData::RecordTable(tables.Units));
    Base::Files::Write(folder / SkillTables::AttackFile, TestData::RecordTable(tables.Attacks));
    Base::Files::Write(folder / SkillTables::DamageFile, TestData::RecordTable(tables.Damages));
}

}
