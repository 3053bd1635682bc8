/*
 * Checks the tables behind quests and circle tasks, together with the parameters and profession
 * lookups that belong to them. Circle tasks come from one file for each kind and are joined into a
 * single table, which also offers each task as an ordinary quest definition. The rules tested are
 * which row wins when an id repeats, how the bounds of a level range are read, and how a settings
 * file falls back to defaults.
 */
#include "GameData/Tables/CircleTaskParams.h"
#include "GameData/Tables/CircleTaskTable.h"
#include "GameData/Tables/MissionProfession.h"
#include "GameData/Tables/MissionTable.h"

#include "TestData/RuleTable.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace GameData::Tables;
using TestData::RuleTable;

namespace {

// Keeps the order of the rows, so the comparisons below also check the order in which tasks are
// returned.
std::vector<int32_t> Ids(const std::vector<const CircleTaskRow*>& rows)
{
    std::vector<int32_t> ids;
    for (const CircleTaskRow* row : rows)
        ids.push_back(row->Id);
    return ids;
}

}

TEST(MissionTable, KeepsTheFirstQuestOfAnId)
{
    // The row with -1, the row without an id and the second row of id 5 are all dropped. Quest 6
    // has no name id and is not visible.
    const MissionTable quests(ExcelBinTable::Parse(RuleTable({{5, 50}, {-1, 51}, {{}, 52}, {5, 53}, {6}}).Bytes()));
    EXPECT_EQ(quests.Count(), 2);
    EXPECT_EQ(quests.Find(5)->NameId, 50);
    EXPECT_EQ(quests.Find(-1), nullptr);
    EXPECT_TRUE(quests.Find(5)->Visible());
    EXPECT_FALSE(quests.Find(6)->Visible());
    // The raw table still has the dropped rows, so its row numbers are not positions among the
    // quests.
    EXPECT_EQ(quests.Raw.RowCount(), 5);
}

TEST(MissionProfession, EachHasItsRewardAndScript)
{
    // A slot of -1 means no reward slot. Script 650052 serves professions without a slot, but also
    // 6, which has slot 11, so one cannot be derived from the other.
    const struct { int32_t profession, slot, script; } cases[] = {
        {0, 5, 650041}, {3, -1, 650052}, {6, 11, 650052}, {12, 2, 650049}, {14, 10, 650051}, {15, -1, 650052}, {-1, -1, 650052},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(MissionProfession::AwardSlot(c.profession), c.slot) << c.profession;
        EXPECT_EQ(MissionProfession::PlayerScriptClass(c.profession), c.script) << c.profession;
    }
}

TEST(CircleTaskTable, AnIdBelongsToTheFirstFileThatHasIt)
{
    // The master file is read first and keeps 15001. Of the employ rows only 16001 is left, since
    // -3 is not a usable id.
    TestData::TableFolder folder("MasterTaskTable.bin", {{15001, 1, 50, 7, 8, 9, 100, 200}});
    folder.Add("EmployTaskTable.bin", {{15001, 1, 99}, {16001, 0, 0}, {-3}});
    const CircleTaskTable tasks = CircleTaskTable::Load(folder.At());    // no file for hotels

    EXPECT_EQ(tasks.Count(), 2);
    EXPECT_EQ(tasks.Rows(CircleKind::Employ).size(), 1u);
    EXPECT_TRUE(tasks.Rows(CircleKind::Hotel).empty());
    EXPECT_EQ(tasks.Find(15001)->LevelMax, 50);

    // Asserted first, because the lines below follow pointers from Def without a check.
    ASSERT_EQ(tasks.Defs().size(), 2u);
    const MissionDef& quest = *tasks.Def(15001);
    EXPECT_EQ((std::array{quest.NameId, quest.StoryId, quest.CueId, quest.Exp, quest.Money, quest.SelectItem, quest.SceneType, quest.TaskType}),
              (std::array{7, 8, 9, 100, 200, 0, 64180, 3}));
    // The scene type depends on the kind of task: 64178 here against 64180 for the master task.
    EXPECT_EQ(tasks.Def(16001)->SceneType, 64178);
}

TEST(CircleTaskTable, SuitsTheLevel)
{
    const auto task = [](CircleKind kind, int32_t id, int32_t min, int32_t max) {
        return std::pair(kind, CircleTaskRow{.Id = id, .LevelMin = min, .LevelMax = max});
    };
    // Bounds are inclusive. For Employ a 0 leaves that side open, so 20 to 0 suits level 20, but
    // -1 does not: tasks 12 and 15 never suit. For Master the bounds are taken as written, so task
    // 3 with 0 to 0 does not suit level 10.
    const CircleTaskTable tasks({
        task(CircleKind::Master, 1, 10, 20), task(CircleKind::Master, 2, 30, -1), task(CircleKind::Master, 3, 0, 0),
        task(CircleKind::Employ, 11, 0, 0), task(CircleKind::Employ, 12, -1, 50), task(CircleKind::Employ, 13, 20, 0),
        task(CircleKind::Employ, 14, 0, 15), task(CircleKind::Employ, 15, 10, -1),
    });
    EXPECT_EQ(Ids(tasks.Suitable(CircleKind::Master, 10)), (std::vector{1}));
    EXPECT_EQ(Ids(tasks.Suitable(CircleKind::Master, 30)), (std::vector<int32_t>{}));
    EXPECT_EQ(Ids(tasks.Suitable(CircleKind::Employ, 15)), (std::vector{11, 14}));
    EXPECT_EQ(Ids(tasks.Suitable(CircleKind::Employ, 20)), (std::vector{11, 13}));
}

TEST(CircleTaskTable, TheIdTellsTheKind)
{
    // Employ covers two thousands, 16000 to 17999, and ids outside 15000 to 18999 have no kind.
    const std::pair<int32_t, std::optional<CircleKind>> cases[] = {
        {14999, {}}, {15000, CircleKind::Master}, {16000, CircleKind::Employ}, {17999, CircleKind::Employ},
        {18999, CircleKind::Hotel}, {19000, {}},
    };
    for (const auto& [id, kind] : cases)
        EXPECT_EQ(CircleTaskTable::KindOf(id), kind) << id;
}

TEST(CircleTaskParams, ReadsOnlyTheGlobalSection)
{
    Base::Files::TemporaryFolder folder;
    const auto file = folder.At() / "FormulaParameter.cfg";
    EXPECT_EQ(CircleTaskParams::Load(file).StartLevel, (std::array{20, 25, 20})) << "a missing file gives the defaults";

    // The same key stands before any section, in another section and after the right one; none of
    // these may change the default of 100. Names of keys are matched without regard to case.
    Base::Files::Write(file, "EveryDayMasterNum = 1\r\n"
                             "[other]\r\nEveryDayMasterNum = 2\r\n"
                             "[glb] ; general\r\n"
                             "  masterstartlv = 30.9\r\n"
                             "EmployStartLV = none\r\n"
                             ";HotelStartLV = 99\r\n"
                             "EveryCountExtra = 1.5, 2\r\n"
                             "Pre10MoneyMultiple = 7\r\n"    // not the key
                             "Pro10ExpMultiple = 5\r\n"
                             "Pro10ExpMultiple = 6\r\n"
                             "WeekClearTaskID = 5, -1, 7\r\n"
                             "[tail]\r\nEveryDayMasterNum = 3\r\n");
    const CircleTaskParams params = CircleTaskParams::Load(file);
    // 30.9 is cut to 30, a value without a number keeps 25, and the commented line keeps 20.
    EXPECT_EQ(params.StartLevel, (std::array{30, 25, 20}));
    EXPECT_EQ(params.EveryDayNum, (std::array{100, 100, 10}));
    EXPECT_EQ(params.CountExtra[0], (CircleTaskParams::Factors{1.5f, 2}));
    EXPECT_EQ(params.CountExtra[1], CircleTaskParams::DefaultCountExtra);
    // The key in the file begins with Pro, the field with Pre. Of the two lines with this key the
    // first counts.
    EXPECT_EQ(params.Pre10ExpMultiple, 5);
    EXPECT_EQ(params.Pre10MoneyMultiple, 100);
    // The list ends at -1, so 7 is not taken.
    EXPECT_EQ(params.WeekClearTaskIds, (std::vector{5}));
}

TEST(CircleTaskParams, FindsTheNumbersOfAText)
{
    // A semicolon ends the text, and a minus right after a number separates, so "5-3" gives 5 and
    // 3. A run with two points, such as "1.2.3", gives no number at all.
    const std::pair<const char*, std::vector<double>> cases[] = {
        {"5, 6;7", {5, 6}}, {"5-3", {5, 3}}, {"-5 x", {-5}}, {"-", {}}, {"1.2.3", {}}, {"a1b.5", {1, 0.5}}, {"", {}},
    };
    for (const auto& [text, numbers] : cases)
        EXPECT_EQ(CircleTaskParams::Numbers(text), numbers) << text;
}
