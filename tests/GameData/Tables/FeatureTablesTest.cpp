/*
 * Checks small tables and settings files that each serve one feature. Most tests write a few rows
 * or lines, load them through the class and look at the result; some hand rows straight to a
 * constructor. What differs from class to class, and is pinned down here, is which of several rows
 * with one id counts, which values mean an empty place, and what a lookup gives when nothing fits.
 * Text settings are read leniently, with fallbacks for values that cannot be used.
 */
#include "GameData/Tables/AnswerTable.h"
#include "GameData/Tables/ExchangeTable.h"
#include "GameData/Tables/KeJuConfig.h"
#include "GameData/Tables/PrestigeLevelTable.h"
#include "GameData/Tables/PromotionGiftTable.h"
#include "GameData/Tables/QuestionTable.h"
#include "GameData/Tables/RankPrizeTable.h"
#include "GameData/Tables/ReputeMedalTable.h"
#include "GameData/Tables/TitleTable.h"
#include "GameData/Tables/VipPetTables.h"
#include "GameData/Tables/XingHunConfig.h"
#include "GameData/Tables/XingHunUpdateTable.h"
#include "GameData/Tables/XingPanDataTable.h"

#include "TestData/RuleTable.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace GameData::Tables;
using TestData::RuleTable;
using TestData::TableFolder;

TEST(PromotionGiftTable, GivesItemsUpToTheFirstEmptyPlace)
{
    const TableFolder folder("PromotionGiftData.bin",
                             {{1, {}, {}, {}, {}, {}, 5, 0, 7, -1}, {1, {}, {}, {}, {}, {}, 6}, {2, {}, {}, {}, {}, {}, -1, 9, 9, 9}, {0}, {-1}});
    const PromotionGiftTable gifts = PromotionGiftTable::Load(folder.At());
    // Four of the five rows are counted, yet neither 0 nor -1 can be found, so Count is not the
    // number of ids that Find knows.
    EXPECT_EQ(gifts.Count(), 4);
    // The list ends at the 0 after item 5, so the 7 behind it is not given. For id 2 the first
    // place is already -1.
    EXPECT_EQ(gifts.Find(1)->GivenItems(), (std::vector{5}));
    EXPECT_TRUE(gifts.Find(2)->GivenItems().empty());
    EXPECT_EQ(gifts.Find(0), nullptr);
    EXPECT_EQ(gifts.Find(-1), nullptr);
}

TEST(QuestionTable, CountsTheOptionsWhereverTheyStand)
{
    const QuestionTable questions({{.Id = 1, .Options = {-1, 5, -1, 6, -1, 0}}, {.Id = 1}});
    // Only -1 is an empty place here: 5, 6 and 0 are counted, and a gap does not end the count.
    EXPECT_EQ(questions.Find(1)->OptionCount(), 3);
    EXPECT_EQ(questions.Count(), 2);
}

TEST(AnswerTable, TheFirstAnswerCounts)
{
    const TableFolder folder("Answer_table.bin", {{1, 4}, {1, 2}, {3, 1}});
    const AnswerTable answers = AnswerTable::Load(folder.At());
    // Count is the number of different ids, not of rows: the second row of id 1 is dropped.
    EXPECT_EQ(answers.Count(), 2);
    EXPECT_EQ(answers.Raw(1), 4);
    EXPECT_EQ(answers.Raw(2), -1);
}

TEST(KeJuConfig, ReadsItsKeys)
{
    // The text holds a remark after a value, a key repeated in capitals, two commented lines, a
    // line without a key and a value without a number. None of them may disturb the other
    // settings.
    const KeJuConfig config = KeJuConfig::Parse("[exam]\r\n"
                                                "nAnswerTime = 5000 ; was 10000\r\n"
                                                "NANSWERTIME = 6000\r\n"
                                                ";nDailyQuestionNum = 1\r\n"
                                                "//nDailyQuestionNum = 2\r\n"
                                                "= 3\r\n"
                                                "nMaxTimesOfAnswerQuestions = many\r\n"
                                                "nKeJuBeginTime = 20\r\n"
                                                "nKeJuEndTime = 8:30:00\r\n");
    EXPECT_EQ(config.AnswerTime, 5000);
    // Both lines with this key are commented out, so the default of 20 stays.
    EXPECT_EQ(config.DailyQuestionNum, 20);
    EXPECT_EQ(config.MaxTimes, 20);
    // Parts of a time that are not given become -1, so they differ from a written 0.
    EXPECT_EQ(config.BeginTime, (std::array{20, -1, -1}));
    EXPECT_EQ(config.EndTime, (std::array{8, 30, 0}));
}

TEST(KeJuConfig, FindsIntegersInAText)
{
    // Each text must give three numbers, and 9 fills the places left over. A minus counts as a
    // sign only right before a digit: "a-b 7" gives 7, and "3-4-" gives 3 and -4.
    const std::pair<const char*, std::vector<int32_t>> cases[] = {
        {"8:30:00", {8, 30, 0}}, {"-5", {-5, 9, 9}}, {"a-b 7", {7, 9, 9}}, {"3-4-", {3, -4, 9}}, {"", {9, 9, 9}},
        {"4294967297", {1, 9, 9}},    // wraps at 32 bits
    };
    for (const auto& [text, numbers] : cases)
        EXPECT_EQ(KeJuConfig::IntsOf(text, 3, 9), numbers) << text;
}

TEST(PrestigeLevelTable, TheHighestLevelReachedCounts)
{
    // A level begins exactly at its minimum: 211 is still level 0 and 212 is level 1. Values past
    // the last minimum stay at level 7.
    const std::pair<int32_t, int32_t> cases[] = {{-5, 0}, {211, 0}, {212, 1}, {122034, 7}, {10'000'000, 7}};
    for (const auto& [value, level] : cases)
        EXPECT_EQ(PrestigeLevelTable::Default.LevelOf(value), level) << value;
    EXPECT_EQ(PrestigeLevelTable::Default.MinValue(3), 2917);
    EXPECT_EQ(PrestigeLevelTable::Default.MinValue(8), 0);

    // Levels 0 and 8 and the row without a level must be ignored. If level 8 with its minimum of 1
    // were taken, the value 20 would reach it.
    const TableFolder folder("Prestige_Level.bin", {{1, 10}, {2, 50}, {2, 20}, {0, 99}, {8, 1}, {{}, 1}});
    const PrestigeLevelTable two = PrestigeLevelTable::Load(folder.At());
    EXPECT_EQ(two.LevelOf(20), 2) << "the later row of a level counts";
    EXPECT_EQ(two.LevelOf(INT32_MAX - 1), 2) << "levels without a row are out of reach";
    EXPECT_EQ(two.MinValue(0), 0);
}

TEST(ExchangeTable, LooksUpByLineAndById)
{
    const TableFolder folder(ExchangeTable::ReputeFile, {{5, 50, 500}, {5, 51, 501}, {-1, 52}});
    const ExchangeTable offers = ExchangeTable::Load(folder.At(), ExchangeTable::ReputeFile);
    EXPECT_EQ(*offers.FindId(5), (ExchangeRow{5, 50, 500}));
    // The id is compared in 64 bits. Cut to 32 bits it would become 5 and wrongly match.
    EXPECT_EQ(offers.FindId((int64_t(1) << 32) + 5), nullptr);
    // Lines count from 0 and include repeated ids, so the second row of id 5 can be reached only
    // this way.
    EXPECT_EQ(offers.AtLine(1)->ItemId, 51);
    EXPECT_EQ(offers.AtLine(3), nullptr);
    EXPECT_EQ(offers.AtLine(-1), nullptr);
}

TEST(ReputeMedalTable, KnowsMedalsByTheirIds)
{
    // Both ends of the range, 660400 and 660500, belong to it.
    const std::pair<int32_t, bool> cases[] = {{660399, false}, {660400, true}, {660500, true}, {660501, false}};
    for (const auto& [id, isMedal] : cases)
        EXPECT_EQ(ReputeMedalTable::IsMedal(id), isMedal) << id;
    EXPECT_EQ(ReputeMedalTable({{.ItemId = 660400, .Type = 1}, {.ItemId = 660400, .Type = 2}}).Find(660400)->Type, 1);
}

TEST(TitleTable, SkipsEffectsThatAreNotThere)
{
    // The effects are pairs from the eighth column on. Pairs that start with -1 are left out
    // wherever they stand, and the second row of id 7 is dropped.
    const TableFolder folder("Prist_Effect.bin", {{7, {}, {}, {}, {}, {}, {}, -1, 0, 3, 10, 5, 20, -1, 0, -1, 0}, {7, 1}});
    const TitleTable titles = TitleTable::Load(folder.At());
    EXPECT_EQ(titles.All().size(), 1u);
    EXPECT_EQ(titles.Find(7)->Effects, (std::vector<std::pair<int32_t, int32_t>>{{3, 10}, {5, 20}}));
}

TEST(RankPrizeTable, APlaceCodeMayBeASpan)
{
    // The code 1003 covers places 1 to 3. Place 2 therefore gets title 11, since that row comes
    // before the one with 12.
    const TableFolder folder("HonorSortPrize.bin", {{1, 999, 10}, {1, 1003, 11}, {1, 2, 12}, {1, 2001, 13}, {-1, 5, 14}, {1, 5, -1}, {2, -3, 15}});
    const RankPrizeTable prizes = RankPrizeTable::Load(folder.At());
    // The row with list -1 and the row with title -1 are dropped, but a negative place such as -3
    // is kept.
    EXPECT_EQ(prizes.Rows.size(), 5u);
    const struct { int32_t type, place; std::optional<int32_t> title; } cases[] = {
        {1, 1, 11}, {1, 2, 11}, {1, 3, 11}, {1, 4, {}}, {1, 999, 10}, {1, 5, {}}, {2, -3, 15}, {3, 1, {}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(prizes.TitleFor(c.type, c.place), c.title) << "list " << c.type << " place " << c.place;
}

TEST(VipPetTables, TheLastRowOfAnIdCounts)
{
    // Unlike the tables above where the first row wins, the later row of id 3 replaces the earlier
    // one.
    TableFolder folder(VipPetTables::PetFile, {{3, 10}, {4, 5}, {3, 20}});
    folder.Add(VipPetTables::SetFile, {{1, 7, 8}});
    folder.Add(VipPetTables::InfoFile, {{7, {}, {}, {}, {}, {}, {}, 12.9f, -3.7f}});
    const VipPetTables pets = VipPetTables::Load(folder.At());
    EXPECT_EQ(pets.Pet(3)->MaxLevel, 20);
    EXPECT_EQ(pets.Pet(5), nullptr);
    // Absent cells of a known set become -1, while an unknown set is all zeros.
    EXPECT_EQ(pets.SetOrZero(1).InfoIds, (std::array{7, 8, -1, -1, -1, -1}));
    EXPECT_EQ(pets.SetOrZero(2).InfoIds, (std::array{0, 0, 0, 0, 0, 0}));
    // Positions are cut toward zero, so -3.7 becomes -3 and not -4.
    EXPECT_EQ((std::pair{pets.InfoOrZero(7).PosX, pets.InfoOrZero(7).PosY}), (std::pair{12, -3}));
    EXPECT_EQ(pets.InfoOrZero(8).FunType, 0);
}

TEST(XingHunUpdateTable, FindsTheFirstLineOfAnId)
{
    const XingHunUpdateTable souls({{.Id = 4}, {.Id = 5, .Level = 1}, {.Id = 5, .Level = 2}});
    EXPECT_EQ(souls.Count(), 3);
    // LineOf gives a position that At accepts, and -1 for an unknown id.
    EXPECT_EQ(souls.LineOf(5), 1);
    EXPECT_EQ(souls.Find(5)->Level, 1);
    EXPECT_EQ(souls.At(2)->Level, 2);
    EXPECT_EQ(souls.At(3), nullptr);
    EXPECT_EQ(souls.LineOf(6), -1);
}

TEST(XingPanDataTable, TheHighestLevelBelowCounts)
{
    const XingPanDataTable chart({{1, 2, 1}, {2, 2, 3}, {3, 2, 5}});
    // Levels between two rows use the lower one, so 4 gives row 2. The last row counts at its own
    // level 5 only: level 6 gives -1, not row 3.
    const std::pair<int32_t, int32_t> cases[] = {{0, -1}, {1, 1}, {2, 1}, {3, 2}, {4, 2}, {5, 3}, {6, -1}};
    for (const auto& [level, row] : cases)
        EXPECT_EQ(chart.EffectRowId(2, level), row) << level;
    EXPECT_EQ(chart.EffectRowId(9, 1), -1);
}

TEST(XingHunConfig, AMissingFileIsNotAnEmptyOne)
{
    // Two sets of defaults exist: a missing file keeps the values of the class, while a file
    // without a key gives the fallback of that key, such as 10 instead of 30.
    const XingHunConfig missing = XingHunConfig::Load("/no such file"), empty = XingHunConfig::Parse("");
    EXPECT_EQ((std::array<float, 3>{float(missing.AuguryNumPerDay), missing.AuguryMoneyAddRate, missing.AuguryMoneyAddMaxRate}),
              (std::array<float, 3>{30, 8, 500}));
    EXPECT_EQ((std::array<float, 3>{float(empty.AuguryNumPerDay), empty.AuguryMoneyAddRate, empty.AuguryMoneyAddMaxRate}),
              (std::array<float, 3>{10, 0, 0}));
    EXPECT_EQ(empty.AuguryMoney, missing.AuguryMoney);
}

TEST(XingHunConfig, ReadsItsKeys)
{
    // The numbers in key names count from 1 and the arrays from 0, so xinghuncreatepro_2 fills
    // CreatePro[1] and XingPanPos_7 fills XingPanPos[6].
    const XingHunConfig config = XingHunConfig::Parse("AuguryMoney = (1, 2,x, 4 )\n"
                                                      "xinghuncreatepro_2 = 7,8\n"
                                                      "BlueRandItem = 5\n"
                                                      "XingPanPos_7 = 1,1,1,1,1,1,1,1,1,1\n"
                                                      "MaxRandItem = 12pieces\n"
                                                      "MaxXingHunLevel = high\n"
                                                      "AuguryNumPerDay = 0\n"
                                                      "AuguryPoint = -1.5 ; half\n");
    // The brackets are ignored, the x becomes 0, and the missing fifth number is 0 too.
    EXPECT_EQ(config.AuguryMoney, (std::array{1, 2, 0, 4, 0}));
    EXPECT_EQ(config.CreatePro[1], (std::array{7, 8, 0, 0, 0, 0}));
    EXPECT_EQ(config.CreatePro[0], XingHunConfig().CreatePro[0]);
    EXPECT_EQ(config.RandItems[1][0], 5);
    // Ten numbers are given and nine fit; the tenth is dropped.
    EXPECT_EQ(config.XingPanPos[6], (std::array{1, 1, 1, 1, 1, 1, 1, 1, 1}));
    // Digits at the start are enough, so 12pieces gives 12, while the word in the next setting
    // leaves 30.
    EXPECT_EQ(config.MaxRandItem, 12);
    EXPECT_EQ(config.MaxXingHunLevel, 30);
    // A written 0 is not accepted as a daily number and gives the fallback of 10.
    EXPECT_EQ(config.AuguryNumPerDay, 10);
    EXPECT_EQ(config.AuguryPoint, -1.5f);
}
