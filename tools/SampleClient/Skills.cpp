/*
 * Reads skills.tsv into SampleSkill values and expands each into the records of four linked rule
 * tables: skill, unit, attack and damage. The records gather in one Tables value and are written
 * once the rows are done, followed by a library of bullets and one of figures. On the way, names
 * go into Texts, which must happen before a name is read back in the edition's language. The
 * finished list is returned for WriteSkillResources, which relies on the same numbering of units
 * and graphs.
 */
#include "Skills.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "GameData/Skills/BulletTable.h"
#include "GameData/Skills/FigureAttackTimes.h"
#include "GameData/Tables/SkillTables.h"
#include "TestData/FigureFile.h"
#include "TestData/IdxFile.h"
#include "TestData/SkillFiles.h"

#include <set>

namespace SampleClient {

using namespace Zelk;
using namespace GameData::Tables;

namespace {

constexpr uint32_t None = SkillLimits::None;

// Gathers the records of the four files. Each skill brings one SkillDef, and each of its levels
// one record in each of the other three.
struct Tables {
    std::vector<SkillDef> Skills;
    std::vector<SkillUnitDef> Units;
    std::vector<SkillAttackDef> Attacks;
    std::vector<SkillDamageDef> Damages;
};

// Reads the cells by position, so the order of columns in skills.tsv is fixed here. Name stays
// empty and Info still holds both languages; WriteSkills fills in the final texts. Absent bullets
// and states become -1, while time and motion default to 1.
SampleSkill SkillOf(const Base::TextRow& row)
{
    return {.Id = row.Int(0, 0),
            .Name = {},
            .Kind = std::string(row.Text(2)),
            .Levels = row.Int(3, 0),
            .Range = row.Float(4, 0),
            .Radius = row.Float(5, 0),
            .Mp = row.Float(6, 0),
            .MpALevel = row.Float(7, 0),
            .Cooldown = row.Float(8, 0),
            .Time = row.Float(9, 1),
            .Power = row.Int(10, 0),
            .State = row.Int(11, -1),
            .StateSeconds = row.Float(12, 0),
            .Bullet = row.Int(13, -1),
            .Icon = row.Int(14, 0),
            .Motion = row.Int(15, 1),
            .Info = std::string(row.Text(16))};
}

// Unit, attack and damage of a level share one number: skill 12 at level 3 has 1203 in all three
// tables. This stays unique as long as a skill has fewer than 100 levels.
void AddSkill(Tables& tables, const SampleSkill& sample)
{
    using Hits = SkillDamageCaps;
    SkillDef skill = {.Id = sample.Id, .Study = 1, .Caps = sample.Caps()};
    for (int32_t level = 1; level <= sample.Levels; level++) {
        const int32_t unit = sample.Unit(level);
        skill.UnitIds.push_back(uint32_t(unit));
        skill.CoolDowns.push_back(sample.Cooldown);
        // NextUnitId chains the levels and ends with -1 at the last one. Each attack slot holds
        // the same id, so the choice of slot makes no difference.
        tables.Units.push_back({.Id = unit,
                                .NameId = sample.NameId(),
                                .IconNormal = sample.Icon,
                                .IconPush = sample.Icon,
                                .IconDisable = sample.Icon,
                                .NextUnitId = level < sample.Levels ? unit + 1 : -1,
                                .AttackIds = std::vector(SkillLimits::MaxAttackNum, uint32_t(unit)),
                                .MagicBookId = None,
                                .StudyCost = uint32_t(sample.MoneyAt(level)),
                                .StudyExp = uint32_t(sample.ExpAt(level)),
                                .FightAbility = uint32_t(10 * level)});
        // The damage of the same number is tied to this attack with 0.5, the value that the
        // client's JSON gives as createPct; change both together.
        tables.Attacks.push_back({.Id = uint32_t(unit),
                                  .GraphId = sample.Graph(),
                                  .TimeLength = sample.Time,
                                  .Range = sample.Range,
                                  .AttackRange = sample.Range,
                                  .CostMp = sample.MpAt(level),
                                  .Damages = {{uint32_t(unit), 0.5f}}});
        // A skill without a bullet has -1, which the cast turns into the largest uint32_t. What
        // harms may hit enemies only; the rest works on friends and on oneself.
        tables.Damages.push_back({.Id = uint32_t(unit),
                                  .BulletId = uint32_t(sample.Bullet),
                                  .DamageIdAttack = None,
                                  .DamageIdDead = None,
                                  .DamageIdFly = None,
                                  .State = sample.State,
                                  .StateLevel = level,
                                  .Caps = sample.Harms() ? uint32_t(Hits::EnemyPlayer | Hits::EnemyMonster | Hits::EnemySummon)
                                                         : uint32_t(Hits::FriendPlayer | Hits::SelfPlayer)});
    }
    tables.Skills.push_back(std::move(skill));
}

// Writes one binary entry for each row of bullets.tsv. The fields have no names in the file, so
// the order and width of these writes are the format itself.
std::string BulletLibrary(const Fragments& data)
{
    constexpr uint32_t version = 2, effectVersion = 1001;
    TestData::IdxFile library{};
    const std::vector<Fragment> bullets = data.Named("bullets.tsv");
    for (const Base::TextRow& row : RowsOf(bullets)) {
        TestData::ByteWriter entry;
        entry.U32s({version, row.Text(1) == "flies", 0, 0, 0}).F32s({0, 0, 0}).U32(1).F32s({0, 0, 0}).U32s({0, 0});
        entry.F32(row.Float(2, 0)).U32(0).F32s({0.5f, 0, 1.5f}).U32s({1, 0, 0, 0});
        // Six effects are written for each bullet. An absent one is a single 0; a present one is a
        // 1, then its version, id, two zeros and a float.
        for (const int32_t effect :
             {row.Int(3, -1), row.Int(4, -1), -1, -1, -1, -1})    // on its way, its hit, and four more kinds
            effect < 0 ? entry.U32(0) : entry.U32s({1, effectVersion, uint32_t(effect), 0, 0}).F32(0);
        library.Entries.push_back({row.UInt(0, 0), Base::Format("Mermi_{0}.DAT", row.Text(0)), entry.Bytes});
    }
    return library.Bytes();
}

// Writes one entry for each distinct figure, though several professions may share one.
std::string FigureLibrary(const Fragments& data)
{
    TestData::IdxFile library{};
    // Holds views of the figure names, so the professions below must stay in place during the
    // loop. Its size after an insert also numbers the entries 1, 2, 3, without gaps for skipped
    // rows.
    std::set<std::string_view> written;
    const std::vector<Fragment> professions = data.Named("professions.tsv");
    for (const Base::TextRow& row : RowsOf(professions)) {
        if (!written.insert(row.Text(2)).second)
            continue;
        TestData::ByteWriter figure = TestData::FigureHead(2);
        figure.U32(1).U8(1).Raw(TestData::FigureAttack(0.9f)).U32s({1004, 3});
        // SampleSkill::Graph gives 11000 plus the motion, so motion 2 is graph 11002, which is
        // 1002 here. A skill's motion must therefore be 1 to 3 to find its attack.
        for (const uint32_t motion : {1001u, 1002u, 1003u})    // graphs count from 10000
            figure.U32(motion).Raw(TestData::FigureAttack(1));
        library.Entries.push_back(
            {uint32_t(written.size()), Base::Format("C_ZhuJue_{0}_001.DAT", row.Text(2)), figure.U32(0).Bytes});
    }
    return library.Bytes();
}

}

// Chooses the targets from Kind alone. "ground" adds the ground to the enemies, and "friend" and
// "relive" add neutral players to what "ally" allows. The kinds "around", "self" and "passive",
// and a misspelt one too, fall through to Click.
uint32_t SampleSkill::Caps() const
{
    using On = SkillCaps;
    constexpr uint32_t enemies = On::EnemyPlayer | On::EnemyMonster | On::EnemySummon, ground = 512, neutralPlayer = 32;
    if (Kind == "enemy" || Kind == "ground")
        return Kind == "enemy" ? enemies : enemies | ground;
    if (Kind == "ally")
        return On::FriendPlayer;
    if (Kind == "friend" || Kind == "relive")
        return On::FriendPlayer | neutralPlayer;
    return Kind == "blink" ? ground : uint32_t(On::Click);
}

// Joins the rows of several fragments in their order. Callers keep the fragments in a variable,
// since rows taken from a temporary would outlive their text.
std::vector<Base::TextRow> RowsOf(const std::vector<Fragment>& fragments)
{
    std::vector<Base::TextRow> rows;
    for (const Fragment& fragment : fragments)
        rows.insert(rows.end(), fragment.Rows.begin(), fragment.Rows.end());
    return rows;
}

std::vector<SampleSkill> WriteSkills(const Fragments& data, Texts& texts, const Path& client)
{
    std::vector<SampleSkill> skills;
    Tables tables;
    for (const Fragment& fragment : data.Named("skills.tsv"))
        for (size_t row = 0; row < fragment.Rows.Count(); row++) {
            // The reference holds only until the next emplace_back, so the row is finished within
            // this pass.
            SampleSkill& skill = skills.emplace_back(SkillOf(fragment.Rows[row]));
            // Checked before AddSkill, because the numbers of units and the length of the lists
            // rest on the id and on Levels.
            if (skill.Id <= 0 || skill.Levels < 1 || skill.Levels > SkillLimits::MaxSkillLevel)
                Complain(fragment.File, row, "a skill needs an id and 1 to 50 levels");
            // Adding the name first lets Of find it; the other way round the name would be empty.
            // Both names and infos have their words checked here.
            texts.Add(fragment, row, skill.NameId(), fragment.Rows[row].Text(1));
            skill.Name = texts.Of(uint32_t(skill.NameId()));
            skill.Info = texts.Choose(fragment, row, skill.Info);
            AddSkill(tables, skill);
        }

    const Path folder = client / "erdata" / "Data";
    Base::Files::Write(folder / SkillTables::SkillFile, TestData::RecordTable(tables.Skills));
    Base::Files::Write(folder / SkillTables::UnitFile, TestData::RecordTable(tables.Units));
    Base::Files::Write(folder / SkillTables::AttackFile, TestData::RecordTable(tables.Attacks));
    Base::Files::Write(folder / SkillTables::DamageFile, TestData::RecordTable(tables.Damages));
    Base::Files::Write(client / "profile" / GameData::Skills::BulletTable::FileName, BulletLibrary(data));
    Base::Files::Write(client / "profile" / GameData::Skills::FigureAttackTimes::FileName, FigureLibrary(data));
    return skills;
}

}
