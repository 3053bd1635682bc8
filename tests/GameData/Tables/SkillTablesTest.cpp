/*
 * Checks how the binary skill records are laid out and how the loaded tables link skills, units,
 * attacks and damages. The record tests read one record from generated bytes and compare its
 * fields with loads at fixed offsets. The SkillFiles tests write small tables to a temporary
 * folder, load them together and ask for levels and parents, including ids that lead nowhere. The
 * last two tests cover the lookups by effect and by role on tables built in memory.
 */
#include "GameData/Tables/SkillTables.h"

#include "Base/Bytes.h"
#include "GameData/Tables/RoleSkillTable.h"
#include "GameData/Tables/SkillRelateEffectTable.h"
#include "TestData/ByteWriter.h"
#include "TestData/ErrorOf.h"
#include "TestData/RuleTable.h"
#include "TestData/SkillFiles.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace GameData::Tables;
using Formats::IO::ByteReader;

namespace {

// Marks an unused slot in a list of ids.
constexpr uint32_t None = SkillLimits::None;

/// Bytes of which every four are another number. A field read at a wrong offset or with a wrong width shows.
class Counting {
public:
    // A record with a list needs a real count at countAt, because the filling would be taken for a
    // huge one. The same parameters also serve to set a single field to zero.
    Counting(size_t size, std::optional<size_t> countAt = {}, uint32_t count = 0)
    {
        // The values run from 1 to 251 and are never 0, so a flag read from the filling is true.
        // After 251 bytes the pattern starts again.
        for (size_t i = 0; i < size; i++)
            Bytes += char(1 + i % 251);
        if (countAt)
            Base::Store(std::span(Bytes), *countAt, count);
    }
    // The loads take absolute offsets and don't go through ByteReader, so they are an independent
    // measure for the records.
    int32_t Int(size_t at) const { return Base::Load<int32_t>(Bytes, at); }
    uint32_t UInt(size_t at) const { return Base::Load<uint32_t>(Bytes, at); }
    float Float(size_t at) const { return Base::Load<float>(Bytes, at); }
    uint8_t Byte(size_t at) const { return Base::Load<uint8_t>(Bytes, at); }

    // Hands the whole buffer to the reader of a record and expects it to use up the last byte.
    // This checks the size of the record, even where a field isn't compared.
    template <typename Read>
    auto ReadWhole(Read read) const
    {
        ByteReader reader(Bytes);
        auto record = read(reader);
        EXPECT_EQ(reader.Remaining(), 0);
        return record;
    }

    std::string Bytes;
};

class SkillFiles : public testing::Test {
protected:
    // Writes the four files that must exist, even for empty lists, since loading throws when one
    // is missing. The files of the extra phases are left to the tests.
    SkillTables Load(const std::vector<SkillDef>& skills, const std::vector<SkillUnitDef>& units,
                     const std::vector<SkillAttackDef>& attacks = {}, const std::vector<SkillDamageDef>& damages = {})
    {
        Write(SkillTables::SkillFile, TestData::RecordTable(skills));
        Write(SkillTables::UnitFile, TestData::RecordTable(units));
        Write(SkillTables::AttackFile, TestData::RecordTable(attacks));
        Write(SkillTables::DamageFile, TestData::RecordTable(damages));
        return SkillTables::Load(Folder.At());
    }
    void Write(const std::string& file, const std::string& bytes) { Base::Files::Write(Folder.At() / file, bytes); }

    Base::Files::TemporaryFolder Folder;
};

}

// The fixed part is 23 bytes long, and its first 4 belong to no field checked here. Then 50 pairs
// of unit id and cooldown follow, 8 bytes each: pair 49 starts at 23 + 49 * 8 = 415, and the
// record ends at 423.
TEST(SkillRecords, Skill)
{
    const Counting b(423);
    const SkillDef s = b.ReadWhole(SkillDef::Read);
    // A std::array has one element type, so the fields are compared in groups of the same width,
    // with casts where the types differ.
    EXPECT_EQ((std::array{s.Study, s.SkillType, s.UseOnHorse, s.LeftRight, s.NeedCastBar, s.PetSkillType, s.PlayerSkillType}),
              (std::array{b.Byte(8), b.Byte(9), b.Byte(10), b.Byte(11), b.Byte(12), b.Byte(17), b.Byte(18)}));
    EXPECT_EQ((std::array{s.Id, s.PkValue, int32_t(s.Caps)}), (std::array{b.Int(4), b.Int(13), b.Int(19)}));
    EXPECT_EQ(s.UnitIds.size(), 50u);
    EXPECT_EQ(s.UnitIds[49], b.UInt(415));
    EXPECT_EQ(s.CoolDowns[49], b.Float(419));
}

// The count at 40 is followed by two attack ids, at 44 and 48. Each id moves the later fields by 4
// bytes, so IconType stands at 52 here and would stand at 44 with an empty list.
TEST(SkillRecords, Unit)
{
    const Counting b(73 + 4 * 2, 40, 2);
    const SkillUnitDef u = b.ReadWhole(SkillUnitDef::Read);
    EXPECT_EQ((std::array{u.Id, u.NameId, u.InfoId, u.EffectInfoId, u.ToolTips, u.IconNormal, u.IconPush, u.IconDisable, u.NextUnitId}),
              (std::array{b.Int(4), b.Int(8), b.Int(12), b.Int(16), b.Int(20), b.Int(24), b.Int(28), b.Int(32), b.Int(36)}));
    EXPECT_EQ(u.AttackIds, (std::vector{b.UInt(44), b.UInt(48)}));
    EXPECT_EQ((std::array{uint32_t(u.IconType), u.MagicBookId, u.StudyCost, u.StudyPoint, u.StudyExp, u.FightAbility}),
              (std::array{b.UInt(52), b.UInt(56), b.UInt(60), b.UInt(69), b.UInt(73), b.UInt(77)}));
    EXPECT_EQ(u.PetSkillRate, b.Byte(64));
    EXPECT_TRUE(u.IsSplitAttack);
}

// The count at 82 is followed by pairs of damage id and real, 8 bytes each, at 86 and 94.
// CreateEndTimePercent comes behind the list, so its offset depends on the count: 86 + 8 * 2 =
// 102.
TEST(SkillRecords, Attack)
{
    const Counting b(90 + 8 * 2, 82, 2);
    const SkillAttackDef a = b.ReadWhole(SkillAttackDef::Read);
    EXPECT_EQ((std::array{int32_t(a.Id), a.GraphId, a.RelatingEquip, a.WearNeedHit, a.CostHpIsByMax, int32_t(a.Caps)}),
              (std::array{b.Int(4), b.Int(8), b.Int(35), b.Int(49), b.Int(69), b.Int(78)}));
    EXPECT_EQ((std::array{a.RelatingWeapon, a.DesType, a.RelatingWeaponData, a.LeftHandItemNum, a.RightHandItemNum, a.MoveSpeedLevel}),
              (std::array{b.Byte(16), b.Byte(25), b.Byte(34), b.Byte(39), b.Byte(44), b.Byte(73)}));
    EXPECT_EQ((std::array{a.TimeLength, a.Range, a.Radius, a.DesRadius, a.AttackRange, a.LeftHandItemWear, a.RightHandItemWear}),
              (std::array{b.Float(12), b.Float(17), b.Float(21), b.Float(26), b.Float(30), b.Float(40), b.Float(45)}));
    EXPECT_EQ((std::array{a.CostHp, a.CostMp, a.CostStamina, a.CostHpPercent, a.CreateTimePercent, a.CreateEndTimePercent}),
              (std::array{b.Float(53), b.Float(57), b.Float(61), b.Float(65), b.Float(74), b.Float(102)}));
    EXPECT_EQ(a.Damages, (std::vector<SkillDamageRef>{{b.UInt(86), b.Float(90)}, {b.UInt(94), b.Float(98)}}));
}

// Sub-effects are stored as one array per field, not entry by entry. For the eight normal ones the
// arrays start at 54, 86 and 118, so entry 1 reads 58, 90 and 122. Their last value is always 1
// and isn't in the file. The two random ones have a fourth array, at 174, which supplies it.
TEST(SkillRecords, Damage)
{
    const Counting b(186);
    const SkillDamageDef d = b.ReadWhole(SkillDamageDef::Read);
    EXPECT_EQ((std::array{d.Id, d.BulletId, uint32_t(d.PkValue), d.DamageIdAttack, d.DamageIdDead, d.DamageIdFly, d.Caps}),
              (std::array{b.UInt(4), b.UInt(8), b.UInt(13), b.UInt(17), b.UInt(21), b.UInt(25), b.UInt(182)}));
    EXPECT_EQ((std::array{d.State, d.StateLevel, d.StateDependItemType}), (std::array{b.Int(33), b.Int(37), b.Int(41)}));
    EXPECT_EQ((std::array{d.AttackType, d.DamageType}), (std::array{b.Byte(12), b.Byte(45)}));
    EXPECT_EQ((std::array{d.DamageFlyRange, d.EffectTime, d.HorsePercent}), (std::array{b.Float(29), b.Float(46), b.Float(50)}));
    ASSERT_EQ(d.SubEffects.size(), 8u);
    EXPECT_EQ(d.SubEffects[1], (SkillSubEffectRef{b.UInt(58), b.Int(90), b.Int(122), 1}));
    ASSERT_EQ(d.RandSubEffects.size(), 2u);
    EXPECT_EQ(d.RandSubEffects[1], (SkillSubEffectRef{b.UInt(154), b.Int(162), b.Int(170), b.Float(178)}));
}

TEST(SkillRecords, IntoneAndEndAttack)
{
    const Counting b(36);
    const SkillAppendAttackDef intone = b.ReadWhole(SkillAppendAttackDef::ReadIntone);
    EXPECT_EQ((std::array{int32_t(intone.Id), int32_t(intone.GraphId), int32_t(intone.SkillUnitId), intone.AttackerState, intone.WeaponState}),
              (std::array{b.Int(4), b.Int(8), b.Int(16), b.Int(20), b.Int(24)}));
    EXPECT_EQ(intone.AttackTime, b.Float(12));

    // The field at 28 has two meanings: in an intone it says whether the animation loops, in an
    // end attack whether it can be broken off. An end attack has no loop field and is 4 bytes
    // shorter.
    const Counting noLoop(36, 28, 0), noBreak(32, 28, 0);
    EXPECT_FALSE(noLoop.ReadWhole(SkillAppendAttackDef::ReadIntone).IsLoopPlay);
    EXPECT_TRUE(noLoop.ReadWhole(SkillAppendAttackDef::ReadIntone).CanBreak);
    EXPECT_TRUE(noBreak.ReadWhole(SkillAppendAttackDef::ReadEndAttack).IsLoopPlay) << "end attacks always loop";
    EXPECT_FALSE(noBreak.ReadWhole(SkillAppendAttackDef::ReadEndAttack).CanBreak);
}

TEST(SkillRecords, AListThatCantFollowIsRefused)
{
    // 0x40000000 elements of 4 bytes are exactly 2^32 bytes, a product that would wrap to 0 in 32
    // bits. Behind the count, 100 - 44 = 56 bytes remain.
    const Counting b(100, 40, 0x40000000);
    EXPECT_EQ(TestData::ErrorOf([&] { b.ReadWhole(SkillUnitDef::Read); }),
              "DataFormatError: Konum 44: 1073741824 öğe × 4 bayt kalan 56 baytı aşıyor.");
}

// Level n is slot n - 1 of UnitIds. LevelCount stops at the first gap and gives 1, yet level 3 is
// still found. Level 4 names unit 99, which isn't in the unit table, so it gives nothing, as do
// levels outside the list and unknown skills.
TEST_F(SkillFiles, ALevelIsFoundBehindAGap)
{
    const SkillTables tables = Load({{.Id = 1, .UnitIds = {10, None, 12, 99}}, {.Id = 2}}, {{.Id = 10}, {.Id = 12}});
    EXPECT_EQ(tables.FindSkill(1)->LevelCount(), 1);
    EXPECT_EQ(tables.FindSkill(2)->LevelCount(), 0);

    const struct { int32_t skill, level, unit; } cases[] = {
        {1, 1, 10}, {1, 2, 0}, {1, 3, 12}, {1, 4, 0}, {1, 0, 0}, {1, -1, 0}, {1, 50, 0}, {1, 51, 0}, {2, 1, 0}, {3, 1, 0},
    };
    for (const auto& c : cases) {
        const SkillUnitDef* unit = tables.FindLevel(c.skill, c.level);
        EXPECT_EQ(unit ? unit->Id : 0, c.unit) << "skill " << c.skill << " level " << c.level;
    }
    EXPECT_EQ(tables.ParentSkillOf(12), 1);
}

// Unit 10 is listed by skills 1 and 2, and attack 20 by units 10 and 11: the later one wins. Ids
// without a record of their own, such as attack 21 and damage 31, get no parent although something
// lists them.
TEST_F(SkillFiles, TheLastParentInTheFileCounts)
{
    const SkillTables tables = Load({{.Id = 1, .UnitIds = {10}}, {.Id = 2, .UnitIds = {10}}},
                                    {{.Id = 10, .AttackIds = {20, None}}, {.Id = 11, .AttackIds = {20, 21}}},
                                    {{.Id = 20, .Damages = {{30, 0}, {31, 0}}}}, {{.Id = 30}});
    EXPECT_EQ(tables.ParentSkillOf(10), 2);
    EXPECT_EQ(tables.ParentUnitOf(20), 11);
    EXPECT_EQ(tables.ParentUnitOf(21), std::nullopt) << "no such attack";
    EXPECT_EQ(tables.ParentAttackOf(30), 20u);
    EXPECT_EQ(tables.ParentAttackOf(31), std::nullopt);
}

TEST_F(SkillFiles, OnlyTheExtraPhasesMayBeMissing)
{
    // This call also writes the four required files that the later loads of this test depend on.
    EXPECT_FALSE(Load({}, {}).Intones.has_value());
    Write(SkillTables::EndAttackFile, TestData::RecordTable({TestData::Record(SkillAppendAttackDef{.Id = 5}, false)}));
    EXPECT_EQ(SkillTables::Load(Folder.At()).EndAttacks->Find(5)->Id, 5u);

    Base::Files::Delete(Folder.At() / SkillTables::AttackFile);
    EXPECT_THROW(SkillTables::Load(Folder.At()), Base::MissingFile);
}

TEST_F(SkillFiles, AreKnownByTheirNames)
{
    const std::string bytes = TestData::RecordTable(std::vector<SkillUnitDef>{{.Id = 10}, {.Id = 11}});
    Write("NEWSKILLUNIT_001.BIN", bytes);
    const auto parsed = SkillTables::TryParseByFileName(Folder.At() / "NEWSKILLUNIT_001.BIN");
    ASSERT_TRUE(parsed);
    EXPECT_EQ(parsed->Rows, 2);
    EXPECT_EQ(parsed->Bytes, int64_t(bytes.size()));
    // A name that isn't known gives an empty result and no exception.
    EXPECT_FALSE(SkillTables::TryParseByFileName(Folder.At() / "no such file.bin"));
}

// Effect 7 has two rows. The lookup gives the first, with skill 1, but Rows keeps both.
TEST(SkillRelateEffectTable, FindsTheFirstRowOfAnEffect)
{
    const SkillRelateEffectTable effects(ExcelBinTable::Parse(TestData::RuleTable({{7, 1, 1}, {7, 2, 2}}).Bytes()));
    EXPECT_EQ(effects.FindByEffect(7)->SkillId, 1);
    EXPECT_EQ(effects.FindByEffect(8), nullptr);
    EXPECT_EQ(effects.Rows.size(), 2u);
}

// The second column holds the role. Rows 0 and 2 match role 2 and come back in file order, and an
// unknown role gives an empty list.
TEST(RoleSkillTable, GivesAllRowsOfARole)
{
    const RoleSkillTable skills(ExcelBinTable::Parse(TestData::RuleTable({{1, 2}, {2, 3}, {3, 2}}).Bytes()));
    const auto rows = skills.ForRole(2);
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[1]->SkillId, 3u);
    EXPECT_TRUE(skills.ForRole(9).empty());
}
