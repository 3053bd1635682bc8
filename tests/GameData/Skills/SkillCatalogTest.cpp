/*
 * Checks how the skill catalog joins its tables: a role's row leads to a skill, the skill's level
 * to a unit, the unit to attacks, and an attack to damage steps with their states and bullets. The
 * fixture writes a small set of linked tables to a folder before each test, and each test loads
 * its own catalog from there. Some links lead nowhere on purpose, because a lookup has to answer
 * with null or an empty value instead of failing.
 */
#include "GameData/Skills/SkillCatalog.h"

#include "Base/Files.h"
#include "GameData/Skills/FigureAttackTimes.h"
#include "TestData/RuleTable.h"
#include "TestData/SkillFiles.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace GameData::Skills;
using namespace GameData::Tables;
using TestData::RuleTable;

namespace {

constexpr uint32_t None = SkillLimits::None;
constexpr int32_t Empty = -1;

/// Skill 1 has levels at the units 10 and 12, with a gap between.
class Catalog : public testing::Test {
protected:
    Catalog()
    {
        // The middle level has a cooldown of 5 but no unit, which shows that a cooldown is not
        // reported for a gap.
        Write(SkillTables::SkillFile, TestData::RecordTable(std::vector<SkillDef>{{.Id = 1, .UnitIds = {10, None, 12}, .CoolDowns = {4, 5, 6}}}));
        Write(SkillTables::UnitFile, TestData::RecordTable(std::vector<SkillUnitDef>{
                                         {.Id = 10, .AttackIds = {20, None}, .MagicBookId = 7, .StudyCost = 999, .StudyPoint = 3, .StudyExp = 40},
                                         {.Id = 12, .StudyCost = 1000}}));
        // The empty place between the two damages must be skipped, and damage 9 has no record of
        // its own.
        Write(SkillTables::AttackFile, TestData::RecordTable(std::vector<SkillAttackDef>{
                                           {.Id = 20, .CostMp = 15, .Damages = {{5, 0.25f}, {None, 0}, {9, 0.5f}}}}));
        Write(SkillTables::DamageFile, TestData::RecordTable(std::vector<SkillDamageDef>{{.Id = 5, .BulletId = None, .State = 12}}));
        // The columns used are skill, role and needed level. The last row names role 2 again after
        // a row of role 3, and so it does not become a fourth slot.
        Tables.Add("RoleSkill.bin", {{1, 2, 10}, {Empty, 2, 0}, {77, 2, 0}, {1, 3}, {1, 2}});
    }
    void Write(const std::string& file, const std::string& bytes) { Base::Files::Write(Tables.At() / file, bytes); }

    TestData::TableFolder Tables;
};

}

TEST_F(Catalog, ARoleHasTheSlotsOfItsFirstRows)
{
    const SkillCatalog skills = SkillCatalog::Load(Tables.At());
    const auto& slots = skills.RoleSkills(2);
    // Both calls must hand out the same vector, not a fresh copy.
    EXPECT_EQ(&slots, &skills.RoleSkills(2));
    ASSERT_EQ(slots.size(), 3u);
    std::string seen;
    // Slot 1 has no skill id and is not listed. Slot 2 names skill 77, which is listed although no
    // such skill exists.
    for (const RoleSkillSlot& slot : slots)
        seen += Base::Format("{0}{1}{2} ", slot.Slot, slot.IsListedByClient() ? "listed" : "", slot.HasSkill() ? "+" : "-");
    EXPECT_EQ(seen, "0listed+ 1- 2listed- ");
    EXPECT_EQ(slots[0].ToString(), "yuva 0: 1 sv≥10 azami 0");
    EXPECT_EQ(skills.RoleSkills(3).size(), 1u);
    EXPECT_TRUE(skills.RoleSkills(4).empty());

    const RoleSkillRow onPage2 = {.Page = 2};
    EXPECT_EQ((RoleSkillSlot{17, &onPage2}).UiPosition(), 33);
}

TEST_F(Catalog, WhatALevelNeedsAndDoes)
{
    const SkillCatalog skills = SkillCatalog::Load(Tables.At());
    const struct { int32_t level, unit; std::optional<float> coolDown; } levels[] = {{-1, 0, {}}, {0, 10, 4}, {1, 0, {}}, {2, 12, 6}, {3, 0, {}}, {50, 0, {}}};
    for (const auto& l : levels) {
        const SkillUnitDef* unit = skills.Unit(1, l.level);
        EXPECT_EQ(unit ? unit->Id : 0, l.unit) << l.level;
        EXPECT_EQ(skills.CoolDown(1, l.level), l.coolDown) << l.level;
    }
    // Counting stops at the first gap, so level 2 is not included although it can be looked up.
    EXPECT_EQ(skills.LevelCount(1), 1);
    EXPECT_EQ(skills.LevelCount(2), 0);

    // Attack place 0 of unit 10 leads to attack 20, which costs 15. Place 1 is empty and place 10
    // lies outside the list; both give no cost.
    EXPECT_EQ(skills.MpCost(1, 0, 0), 15);
    EXPECT_EQ(skills.MpCost(1, 0, 1), std::nullopt);
    EXPECT_EQ(skills.MpCost(1, 0, 10), std::nullopt);
    // 999 × 0.5 is 499.5, and the fraction is cut off, not rounded.
    EXPECT_EQ(skills.LearnCost(1, 0, 0.5f), (SkillLearnCost{499, 40, 3, 7}));
    EXPECT_EQ(skills.LearnCost(1, 2, 1.5f)->Money, 1500u);
    EXPECT_EQ(skills.LearnCost(1, 1, 1), std::nullopt);

    const RoleSkillRow row = {.NeedLevel = 10};
    // The next level needs 10 + (current + 1) × 2: 10 for a skill not yet learned at -1, and 20 at
    // level 4.
    const std::pair<int32_t, int32_t> needed[] = {{-1, 10}, {0, 12}, {4, 20}};
    for (const auto& [current, level] : needed)
        EXPECT_EQ(SkillCatalog::RequiredCharLevel({0, &row}, current, 2), level) << current;
}

TEST_F(Catalog, DamagesComeInSteps)
{
    const SkillCatalog bare = SkillCatalog::Load(Tables.At());
    const auto steps = bare.Damages(20u);
    ASSERT_EQ(steps.size(), 2u);
    EXPECT_EQ(steps[0].ToString() + " " + steps[1].ToString(), "5@0.25 9@0.5");
    // A step whose damage has no record stays in the list with its id and factor, so callers must
    // check Def.
    EXPECT_EQ(steps[1].Def, nullptr);
    EXPECT_EQ(bare.State(steps[0].Def), nullptr) << "no table of states";

    // The catalog loaded above is left as it is; the new table is seen by the next Load.
    Tables.Add("statelist.bin", {{12}});
    const SkillCatalog withStates = SkillCatalog::Load(Tables.At());
    EXPECT_EQ(withStates.State(withStates.Damages(20u)[0].Def)->StateId, 12);
    EXPECT_EQ(withStates.State(nullptr), nullptr);
    EXPECT_EQ(withStates.Bullet(withStates.Damages(20u)[0].Def), nullptr);
    EXPECT_EQ(withStates.SubEffect({.Id = None}), nullptr);
}

// A length of 0 or more is used as it stands, even 0. With -1 the figure is asked for the graph
// id: 7 gives 2.5, while an unknown id or no figure leaves -1.
TEST(SkillCatalog, AnAttackMayLastAsLongAsItsFigures)
{
    const FigureAttackTimes figure(1, "figure", {{7, 2.5f}});
    const struct { float length; int32_t graph; bool withFigure; float time; } cases[] = {
        {1.2f, 7, true, 1.2f}, {-1, 7, true, 2.5f}, {-1, 8, true, -1}, {-1, -7, true, -1}, {-1, 7, false, -1}, {0, 7, true, 0},
    };
    for (const auto& c : cases)
        EXPECT_EQ(SkillCatalog::AttackTime({.GraphId = c.graph, .TimeLength = c.length}, c.withFigure ? &figure : nullptr), c.time)
            << c.length << " " << c.graph;
}
