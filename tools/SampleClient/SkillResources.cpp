/*
 * Turns the sample skills and the rule tables into the files that the client itself reads. For
 * each profession, the slots from the role table are matched with the sample skills, and each
 * match becomes a JSON skill with its levels, beside a normal attack, the bullets and the icons.
 * States, a list of icons and the experience of each level follow in files of their own. The
 * tables are read back from the client's folder, so they must be on disk first, and the skills
 * must be the list that WriteSkills returned, with names and infos already chosen.
 */
#include "Skills.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Json.h"
#include "GameData/GameDataRoot.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "GameData/Tables/ExpTable.h"
#include "GameData/Tables/RoleSkillTable.h"
#include "Icons/SkillSheet.h"

namespace SampleClient {

using namespace Zelk;
using Base::Format;
using Base::Json;
using Base::TextRow;

namespace {

namespace Sheet = Icons::SkillSheet;

constexpr int32_t NormalAttack = 1000001;

// Builds an object from a braced list, which lets the nested JSON below be written in the shape it
// will have. The elements of an initializer list are const, so the values are copied.
Json Object(std::initializer_list<std::pair<const char*, Json>> members)
{
    Json object = Json::MakeObject();
    for (const auto& [key, value] : members)
        object.Set(key, value);
    return object;
}

/// An icon has the number of its picture.
Json AllIcons()
{
    Json icons;
    for (int32_t n = 0; n < Sheet::Places; n++)
        icons.Add(Object({{"id", n}, {"x", Sheet::Left(n)}, {"y", Sheet::FromBelow(n)}, {"w", Sheet::Cell}, {"h", Sheet::Cell}}));
    return icons;
}

// Makes the client's view of bullets.tsv; BulletLibrary in Skills.cpp reads the same rows and
// columns for the binary library, so a change of a column concerns both.
Json Bullets(const Fragments& data)
{
    // A negative id means no effect and gives an empty Json; another id gives an array with one
    // object. The defaults of -1 below make an empty cell mean the same.
    const auto effects = [](int32_t id) { return id < 0 ? Json() : Json::MakeArray({Object({{"effectId", id}})}); };
    Json bullets;
    const std::vector<Fragment> rows = data.Named("bullets.tsv");
    for (const TextRow& row : RowsOf(rows)) {
        // Only "flies" makes a bullet of type 1 that leaves from the hand; another word gives type
        // 0 and no bone, and is passed on as the blastPoint.
        const bool flies = row.Text(1) == "flies";
        bullets.Add(Object({{"id", row.Int(0, 0)},
                            {"type", int32_t(flies)},
                            {"speed", row.Float(2, 0)},
                            {"duration", 1.5},
                            {"blastPoint", row.Text(1)},
                            {"blastBone", flies ? "Bip01 R Hand" : ""},
                            {"flight", effects(row.Int(3, -1))},
                            {"hit", effects(row.Int(4, -1))}}));
    }
    return bullets;
}

// Joins up to two phrases: the power, unless it is 0, and the duration, unless the skill has no
// state. A harming skill of power 120 with a state reads "120% damage, and lasts ... seconds" in
// English; with power 0 the second phrase stands alone, hence its form without the comma. With
// neither, the text is empty.
std::string EffectText(const SampleSkill& skill, int32_t power, float seconds, const Texts& texts)
{
    const std::string strikes = texts.Choose(skill.Harms()             ? "%{0} hasar | {0}% damage"
                                             : skill.Kind == "passive" ? "%{0} ek hasar | {0}% more damage"
                                                                       : "%{0} iyileştirme | {0}% healing");
    const std::string lasts =
        texts.Choose(power == 0 ? "{0} saniye sürer | lasts {0} seconds" : ", etkisi {0} saniye sürer | , and lasts {0} seconds");
    return (power == 0 ? "" : Format(strikes, power)) + (skill.State < 0 ? "" : Format(lasts, seconds));
}

/// "attack" is the power, which only the test server reads.
Json Skill(const SampleSkill& skill, std::string_view figure, int32_t needLevel, const Texts& texts)
{
    Json levels;
    for (int32_t level = 1; level <= skill.Levels; level++) {
        // A passive skill gains its whole power with each level: 5 becomes 15 at level 3. The
        // others gain a twentieth of the first level's power: 110 becomes 110 * 21 / 20 = 115 at
        // level 2. The product must come before the division, which drops the fraction.
        const int32_t power = skill.Kind == "passive" ? skill.Power * level : skill.Power * (19 + level) / 20;
        // Each level adds a tenth of a second: a state of 3 seconds lasts 3.5 at level 6.
        const float seconds = skill.StateSeconds + (power == 0 ? float(level - 1) / 10 : 0);    // else nothing would grow
        // The step has the id of the unit, as the damage record in AddSkill does, so both sides
        // name one hit alike.
        const Json step = Object({{"id", skill.Unit(level)},
                                  {"bullet", skill.Bullet},
                                  {"state", skill.State},
                                  {"effectTime", seconds},
                                  {"calcType", int32_t(skill.Harms())}});
        // The client counts levels from 0, while SampleSkill counts from 1, so only this member
        // subtracts one; unit, cost and power take the level as it is. The required character
        // level rises by one each time: a needLevel of 10 asks for 12 at the third level.
        levels.Add(Object({{"level", level - 1},
                           {"unit", skill.Unit(level)},
                           {"name", skill.Name},
                           {"info", skill.Info},
                           {"effectInfo", EffectText(skill, power, seconds, texts)},
                           {"icon", skill.Icon},
                           {"iconDisable", Sheet::GreyOf(skill.Icon)},
                           {"cooldown", skill.Cooldown},
                           {"attack", power},
                           {"graph", skill.Graph()},
                           {"time", skill.Time},
                           {"range", skill.Range},
                           {"radius", skill.Radius},
                           {"mp", skill.MpAt(level)},
                           {"createPct", 0.5},
                           {"anim", Format("{0}_JiNeng_00{1}", figure, skill.Motion)},
                           {"studyMoney", skill.MoneyAt(level)},
                           {"studyExp", skill.ExpAt(level)},
                           {"requiredCharLevel", needLevel + level - 1},
                           {"damages", Json::MakeArray({step})}}));
    }
    // A kind that is not named here gets skillType 0, and its caps alone tell how it is aimed.
    return Object({{"id", skill.Id},
                   {"skillType", skill.Kind == "passive"  ? 5
                                 : skill.Kind == "blink"  ? 10
                                 : skill.Kind == "relive" ? 12
                                                          : 0},
                   {"caps", skill.Caps()},
                   {"levels", levels}});
}

/// Its three swings stand as its levels.
Json NormalAttackOf(const TextRow& profession, const Texts& texts)
{
    Json levels;
    // The swings take units 10 to 12. Units of real skills are Id * 100 + level with an id of at
    // least 1, so they begin at 101 and cannot meet these.
    for (int32_t swing = 0; swing < 3; swing++)
        levels.Add(
            Object({{"level", swing},
                    {"unit", 10 + swing},
                    {"name", texts.Choose("Saldırı | Attack")},
                    {"info", texts.Choose("Seçili düşmana, ölünceye ya da sen beceri kullanana dek silahıyla vurur. | "
                                          "Strikes the chosen enemy with the weapon until he is dead or you use a skill.")},
                    {"icon", profession.Int(5, 0)},
                    {"attack", 100},
                    {"time", 0.9},
                    {"range", profession.Float(3, 2)},
                    {"createPct", 0.3},
                    {"damages", Json::MakeArray({Object({{"bullet", profession.Int(4, -1)}, {"calcType", 1}})})}}));
    // Caps looks at the kind alone, so a sample with nothing else set is enough to get the caps of
    // an attack on enemies.
    SampleSkill aimed;
    aimed.Kind = "enemy";
    return Object({{"id", NormalAttack}, {"caps", aimed.Caps()}, {"levels", levels}});
}

// Copies the rows of statelist.bin, with name and tip turned from text ids into words. An absent
// icon becomes -1, because 0 is the number of a real picture.
Json States(const Texts& texts, const Path& tables)
{
    constexpr int32_t typeColumn = 2, iconColumn = 15, tipColumn = 17, nameColumn = 19;
    const auto table = GameData::Tables::ExcelBinTable::Load(tables / "statelist.bin");
    Json states;
    for (int32_t row = 0; row < table.RowCount(); row++)
        states.Add(Object({{"id", table.GetInt(row, 0, 0)},
                           {"type", table.GetInt(row, typeColumn, 0)},
                           {"icon", table.GetInt(row, iconColumn, -1)},
                           {"name", texts.Of(table.GetUInt(row, nameColumn, 0))},
                           {"tip", texts.Of(table.GetUInt(row, tipColumn, 0))}}));
    return Object({{"states", states}, {"icons", AllIcons()}});
}

// Makes one line of beceri.txt. The place is measured from the top here, but from below in
// AllIcons, so the two must not be exchanged. Cells are square, hence {7} for both width and
// height.
std::string IconRow(int32_t skill, int32_t unit, int32_t nameId, std::string_view name, int32_t picture)
{
    return Format("{0}\t{1}\t{2}\t{3}\t{4}\tbeceri_atlas_0\t{5}\t{6}\t{7}\t{7}\n", skill, unit, nameId, name, picture,
                  Sheet::Left(picture), Sheet::FromTop(picture), Sheet::Cell);
}

}

void WriteSkillResources(const Fragments& data, const std::vector<SampleSkill>& skills, const Texts& texts, const Path& client,
                         const Path& folder)
{
    using GameData::Tables::RoleSkillTable;
    const Path tables = client / "erdata" / "Data";
    const auto roles = RoleSkillTable::Load(tables / RoleSkillTable::FileName);
    // Kept in a variable because the rows from RowsOf are good only as long as these fragments.
    const std::vector<Fragment> professions = data.Named("professions.tsv");
    for (const TextRow& row : RowsOf(professions)) {
        // The normal attack comes first in the list of skills but has no slot, so that list is one
        // longer than the slots.
        Json slots, own = Json::MakeArray({NormalAttackOf(row, texts)});
        for (const auto* place : roles.ForRole(row.Int(1, 0))) {
            const auto skill = std::ranges::find(skills, int32_t(place->SkillId), &SampleSkill::Id);
            // A role table that names a skill absent from skills.tsv stops the run here; files of
            // earlier professions are already written by then.
            if (skill == skills.end())
                throw Base::MissingKey(Format("no skill {0}", place->SkillId));
            // The count before adding is the next free number, so slots run 0, 1, 2 in the order
            // in which ForRole gives them.
            const int32_t slot = int32_t(slots.Count());
            slots.Add(Object({{"slot", slot},
                              {"skillId", skill->Id},
                              {"hasSkill", true},
                              {"needLevel", place->NeedLevel},
                              {"maxLevel", place->MaxLevel},
                              {"page", place->Page},
                              {"uiPos", slot}}));
            own.Add(Skill(*skill, row.Text(2), place->NeedLevel, texts));
        }
        const int32_t profession = row.Int(0, 0);
        // Profession 9 alone has a file name outside the pattern; its content is made like that of
        // the others.
        Base::Files::Write(folder / (profession == 9 ? "beceri_k6.json" : Format("beceri_p{0}.json", profession)),
                           Object({{"profession", profession},
                                   {"figure", Format("C_ZhuJue_{0}_001", row.Text(2))},
                                   {"slots", slots},
                                   {"skills", own},
                                   {"bullets", Bullets(data)},
                                   {"icons", AllIcons()}})
                               .Write());
    }
    Base::Files::Write(folder / "durum.json", States(texts, tables).Write());

    // The normal attack is in no table of skills, so its line is written by hand, with its first
    // swing's unit 10 and no name id.
    std::string icons = IconRow(NormalAttack, 10, 0, "Saldırı", 1);
    // One line a skill is enough, with the unit of level 1, since the icon is the same at each
    // level.
    for (const SampleSkill& skill : skills)
        icons += IconRow(skill.Id, skill.Unit(1), skill.NameId(), skill.Name, skill.Icon);
    Base::Files::Write(folder / "beceri.txt", icons);

    const auto root = GameData::GameDataRoot::FromClientRoot(client);
    std::string experience;
    // Level 1 is written as 0 without asking ExpToReach. From level 2 up to MaxLevel the result is
    // dereferenced unchecked, so the table must have a value for each of these levels.
    for (int32_t level = 1; level <= root.Experience().MaxLevel(); level++)
        experience += Format("{0}\t{1}\n", level, level == 1 ? 0 : *root.Experience().ExpToReach(level));
    Base::Files::Write(folder / "deneyim.txt", experience);
}

}
