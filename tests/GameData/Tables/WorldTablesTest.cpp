/*
 * Checks the lookups of the activity, experience, dungeon, NPC and player tables: which row wins
 * when ids repeat, what a missing row or cell gives, and which files may be absent. Rows are given
 * directly where the constructor takes them. Otherwise they come from a RuleTable, parsed from
 * bytes or loaded from a folder.
 */
#include "GameData/Tables/ActivityTable.h"
#include "GameData/Tables/ExpTable.h"
#include "GameData/Tables/FubenSceneTable.h"
#include "GameData/Tables/NpcTable.h"
#include "GameData/Tables/PlayerAttribTable.h"

#include "TestData/RuleTable.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace GameData::Tables;
using TestData::RuleTable;

// Rows without an id are dropped and the rest sorted by id, with equal ids in their given order,
// so Find(9) gives the one with MinLevel 1. A group is named by the smallest id that shares the
// name: 3 for 3, 7 and 9. An unknown id is its own group but has no members.
TEST(ActivityTable, ActivitiesOfOneNameFormAGroup)
{
    const ActivityTable calendar({
        {.Id = 7, .NameTextId = 1}, {.Id = 3, .NameTextId = 1}, {.Id = -1}, {.Id = 9, .NameTextId = 1, .MinLevel = 1},
        {.Id = 5, .NameTextId = 2}, {.Id = 9, .NameTextId = 1, .MinLevel = 2},
    });
    std::string order;
    for (const ActivityRow& row : calendar.Rows)
        order += Base::Format("{0}/{1} ", row.Id, row.MinLevel);
    EXPECT_EQ(order, "3/-1 5/-1 7/-1 9/1 9/2 ");
    EXPECT_EQ(calendar.Find(9)->MinLevel, 1);

    const std::pair<int32_t, int32_t> groups[] = {{3, 3}, {7, 3}, {9, 3}, {5, 5}, {100, 100}};
    for (const auto& [id, group] : groups)
        EXPECT_EQ(calendar.GroupOf(id), group) << id;
    const auto members = calendar.InGroup(3);
    ASSERT_EQ(members.size(), 4u);
    EXPECT_EQ(members[1]->Id, 7);
    EXPECT_TRUE(calendar.InGroup(100).empty());
}

TEST(ActivityTable, TipsAreOptional)
{
    TestData::TableFolder folder("ActivityInfo.bin", {{1, 10}});
    EXPECT_EQ(ActivityTable::Load(folder.At()).TipCount(), 0);
    // Both rows have id 4. The first one counts, so there is one tip, with text 40.
    folder.Add("SpecialTipInfo.bin", {{4, {}, {}, 40}, {4, {}, {}, 41}});
    const ActivityTable calendar = ActivityTable::Load(folder.At());
    EXPECT_EQ(calendar.TipCount(), 1);
    EXPECT_EQ(calendar.Tip(4)->TooltipTextId, 40);
    EXPECT_EQ(calendar.Tip(5), nullptr);
}

// Both times must be -1 for a whole day, and both dates must be set for a dated activity, where 0
// counts as set.
TEST(ActivityRow, TellsWhenItRuns)
{
    EXPECT_TRUE((ActivityRow{.StartTime = -1, .EndTime = -1}).AllDay());
    EXPECT_FALSE((ActivityRow{.StartTime = -1, .EndTime = 1200}).AllDay());
    EXPECT_TRUE((ActivityRow{.OpenStartDate = 0, .OpenEndDate = 0}).Dated());
    EXPECT_FALSE((ActivityRow{.OpenStartDate = 0, .OpenEndDate = -1}).Dated());
}

// The position gives the level: row 0 is level 1. An empty cell reads as 0, while a level outside
// the table gives no value. The first amount, 2^40, needs 64 bits.
TEST(ExpTable, HasARowForEachLevel)
{
    const ExpTable exp(ExcelBinTable::Parse(RuleTable({{int64_t(1) << 40}, {{}}, {int64_t(3)}}).Bytes()));
    EXPECT_EQ(exp.MaxLevel(), 3);
    const std::pair<int32_t, std::optional<int64_t>> cases[] = {{0, {}}, {1, int64_t(1) << 40}, {2, 0}, {3, 3}, {4, {}}};
    for (const auto& [level, amount] : cases)
        EXPECT_EQ(exp.ExpToReach(level), amount) << level;
}

// The first row of a scene wins, but the last limit of a group does, so group 3 gets 8. A limit of
// -1 means none, and a row without a scene can't be found by -1.
TEST(FubenSceneTable, IsFoundByIndexAndByScene)
{
    const FubenSceneTable dungeons({{.TableIndex = 1, .SceneId = 500}, {.TableIndex = 2, .SceneId = 500}, {.TableIndex = 3}},
                                   {{3, 5}, {4, -1}, {3, 8}});
    EXPECT_EQ(dungeons.Count(), 3);
    EXPECT_EQ(dungeons.ForScene(500)->TableIndex, 1);
    EXPECT_EQ(dungeons.ForScene(-1), nullptr);
    EXPECT_EQ(dungeons.ByIndex(3)->SceneId, -1);
    EXPECT_EQ(dungeons.ByIndex(4), nullptr);
    EXPECT_EQ(dungeons.ShareLimit(3), 8);
    EXPECT_EQ(dungeons.ShareLimit(4), std::nullopt);
    EXPECT_EQ(dungeons.ShareLimit(9), std::nullopt);
}

TEST(FubenSceneTable, TheLimitsMayBeMissing)
{
    TestData::TableFolder folder("FubenSceneTable.bin", {{1, 500}});
    const auto table = folder.At() / "FubenSceneTable.bin", limits = folder.At() / "FubenAttribute.bin";
    EXPECT_EQ(FubenSceneTable::Load(table, limits).ShareLimit(2), std::nullopt);
    folder.Add("FubenAttribute.bin", {{2, 6}});
    EXPECT_EQ(FubenSceneTable::Load(table, limits).ShareLimit(2), 6);
    // Without the second path no limits are loaded, although the file now lies in the same folder.
    EXPECT_EQ(FubenSceneTable::Load(table).ShareLimit(2), std::nullopt);
}

TEST(NpcTable, IsFoundTheWayTheFileSays)
{
    RuleTable file({{10, "Muhtar"}, {11, "MUHTAR"}, {12}, {13}});
    // Rows lists row numbers for the ids from BaseId on: 100 leads to row 2, and 0xFFFFFFFF leaves
    // 101 without a row.
    file.Indexes = {{.BaseId = 100, .Rows = {2, 0xFFFFFFFF}}};
    const NpcTable npcs(ExcelBinTable::Parse(file.Bytes()));
    EXPECT_EQ(npcs.Find(100)->Id, 12u);
    EXPECT_EQ(npcs.Find(101), nullptr);
    EXPECT_EQ(npcs.Find(10), nullptr) << "the index tables decide, not the id";

    // Case is ignored, and the first of the two matching rows is returned.
    EXPECT_EQ(npcs.FindByKey("mUHTAR")->RowIndex, 0);
    EXPECT_EQ(npcs.FindByKey("-1")->RowIndex, 2) << "rows without a key";
    EXPECT_EQ(npcs.FindByKey("bekçi"), nullptr);
}

TEST(PlayerAttribTable, NeedsAnIdColumn)
{
    RuleTable file({{"savasci", 70, 5}});
    file.IdColumn = 2;
    const PlayerAttribTable players(ExcelBinTable::Parse(file.Bytes()));
    EXPECT_EQ(players.Find(5)->Key, "savasci");
    EXPECT_EQ(players.Find(5)->Id, 5);

    // Without an id column the constructor must throw. FAIL is reached only if it doesn't.
    file.IdColumn = -1;
    try {
        PlayerAttribTable unusable(ExcelBinTable::Parse(file.Bytes()));
        FAIL();
    } catch (const Base::ArgumentError& error) {
        EXPECT_STREQ(error.what(), "Oyuncu tablosunda kimlik sütunu yok.");
    }
}
