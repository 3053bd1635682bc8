/*
 * Feeds server messages to the title and achievement modules over a test link and looks at their
 * state and at what they send back. Both modules read static tables, so each fixture sets them
 * before the first message and clears them when it goes. Incoming lists are checked whole, cut
 * short and with unknown ids, since a module has to keep sensible state after each of these.
 */
#include "Features/Character/ZelkAchievements.h"
#include "Features/Character/ZelkTitles.h"
#include "GameData/Tables/TitleTable.h"
#include "Protocol/Game/World/SoldierInitData.h"
#include "Protocol/Game/World/TitleMessages.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using Achievements::AchievementState;
using Achievements::ZelkAchievements;
using TestData::Hex;
using Titles::ZelkTitles;

namespace {

// All three rows share name 70, so a name alone cannot tell which title is meant. Server stands
// before Module because the module is built on its link and must be destroyed first.
struct Title : testing::Test {
    TestData::ModuleLink Server;
    ZelkTitles Module{Server.Link};

    Title()
    {
        std::vector<Titles::TitleRow> rows(3);
        for (int32_t i = 0; i < 3; i++) {
            rows[i].Id = rows[i].Type = i + 1;    // honour, world, temporary
            rows[i].NameId = 70;
        }
        ZelkTitles::SetTable(std::make_shared<GameData::Tables::TitleTable>(rows));
        Server.EnterWorld();
        // Four records for three titles: the last repeats id 1 under another name and adds no
        // entry.
        Server.Say(13544, {1}, TitleMessages::List(1, -1, {{1, 70, 0, -1}, {2, 70, 0, 5}, {3, 70, 0, 5}, {1, 99, 0, 5}}).Data);
    }
    ~Title() override { ZelkTitles::SetTable(nullptr); }
};

// Row 1 has a condition and stays locked, row 3 has a target of 9, and rows 3 and 4 bring 5 and 15
// points. The second table gives the lowest points of each rating with its text id.
struct Achievement : testing::Test {
    TestData::ModuleLink Server;
    ZelkAchievements Module{Server.Link};

    Achievement()
    {
        ZelkAchievements::SetTables({{{.Id = 1, .Type = 1, .Condition = 4, .Order = 0},
                                      {.Id = 2, .Type = 1, .Order = 1},
                                      {.Id = 3, .Type = 1, .Target = {9, -1, -1, -1, -1}, .Point = 5, .Order = 2},
                                      {.Id = 4, .Type = 1, .Point = 15, .Order = 3}}},
                                    {{0, 11}, {100, 12}, {300, 13}});
    }
    ~Achievement() override { ZelkAchievements::SetTables({}, {}); }

    void Say(uint16_t cmd, uint16_t points, std::vector<AchievementState> records)
    {
        Server.Say(cmd, {points}, ZelkAchievements::Build(records));
    }
};

}

TEST(TitleMessages, AreLaidOutAsTheServerHasThem)
{
    // A zero byte, a 16-bit count, then four 32-bit numbers a record, low byte first: 2C 01 is
    // 300.
    const std::string list = Hex("00 0100 | 14000000 2C010000 2D010000 FFFFFFFF");
    EXPECT_EQ(TitleMessages::List(20, -1, {{20, 300, 301, -1}}).Data, list);
    EXPECT_EQ(TitleMessages::ParseList(list).at(0).ToString(), "20 (ad 300, -1 dk)");
    // The list has 3 + 16 = 19 bytes, so 18 cut the last number and must throw.
    EXPECT_ANY_THROW(TitleMessages::ParseList(list.substr(0, 18)));
    EXPECT_EQ(TitleMessages::PraiseDisplay(1, 20, 23, -1), Hex("01000000 14000000 17000000 FF*4 00*28"));
    EXPECT_EQ(TitleMessages::Deleted(2, 23, 301).Data, Hex("17000000 2D010000"));
}

TEST_F(Title, ASharedNameMeansTheTitleOfTheSlot)
{
    EXPECT_EQ(Module.List().size(), 3u);
    // 0x46 is the shared name 70. The slot in the parameters decides that title 2 is meant and not
    // title 1.
    Server.Say(13543, {0, 1, 0}, Hex("46000000"));
    EXPECT_EQ(Module.Jh(), 2);
    Server.Say(13543, {4, 2, 0}, Hex("02000000"));
    EXPECT_EQ(Module.Jh(), -1);
    EXPECT_EQ(Module.Main(), 1);
    EXPECT_FALSE(Module.Has(2));
}

TEST_F(Title, NewsOfOneSlotLeavesWhatTheOtherShows)
{
    // Leaving empties the module's own list, so the honour title checked below can only come from
    // the player object.
    Server.LeaveWorld();
    Server.EnterWorld();
    const auto init = std::make_shared<Net::SoldierInitData>();
    init->PraiseType = 0;
    init->PraiseId = 1;
    Server.Link.Feed(Net::PlayerObjectEvent{Server.Link.SelfCrid, 0, init});
    ASSERT_EQ(Module.HonorOf(Server.Link.SelfCrid), 1);
    Server.Say(13543, {0, 1, 0}, Hex("46000000"));    // a world title is won
    EXPECT_EQ(Module.HonorOf(Server.Link.SelfCrid), 1);
}

TEST_F(Title, OnlyOwnedTitlesWithASlotAreAskedFor)
{
    // Drops what entering the world may have sent, or the empty string below would prove nothing.
    Server.TakeSent();
    // Title 3 is owned but its kind has no slot, 9 is not owned, and 2 is owned but not shown, so
    // there is nothing to hide.
    for (const Base::Refusal& refusal : {Module.Select(3), Module.Select(9), Module.Hide(2)})
        EXPECT_TRUE(refusal);
    EXPECT_EQ(Server.TakeSent(), "");
    EXPECT_FALSE(Module.Select(2));
    // The request carries the name, 0x46 or 70, and not the title's id 2.
    EXPECT_TRUE(Server.TakeSent().starts_with("4383 {0, 1, 65535} 46"));
    EXPECT_EQ(Module.Jh(), -1) << "not before the server says so";
}

TEST_F(Title, ADamagedListLeavesTheOldOneAndLeavingForgetsIt)
{
    // The count says two records but only four bytes follow.
    Server.Say(13544, {}, Hex("00 0200 01000000"));
    EXPECT_EQ(Module.List().size(), 3u);
    Server.LeaveWorld();
    EXPECT_TRUE(Module.List().empty());
    EXPECT_EQ(Module.Main(), -1);
}

TEST_F(Title, APlayersOwnWordsBringNoTags)
{
    const auto init = std::make_shared<Net::SoldierInitData>();
    init->PraiseType = 2;
    init->PraiseName = "<size=99>Han";
    Server.Link.Feed(Net::PlayerObjectEvent{7, 0, init});
    // Plain must leave the player's own text as it was, tag and all, which shows that it counts as
    // words and not as markup.
    EXPECT_EQ(ZelkTitles::Plain(Module.HeadText(7)), "<size=99>Han");
}

TEST_F(Achievement, RecordsAreReadAsFarAsTheyAreWhole)
{
    // The count promises two records. The first is whole, 36 bytes with its time 0x2710 or 10000;
    // of the second only the id is there, so it is left out.
    const auto records = ZelkAchievements::Parse(Hex("02000000 | 03000000 02000000 07000000 00*16 1027000000000000 | 04000000"));
    ASSERT_EQ(records.size(), 1u);
    EXPECT_TRUE(records[0].Done);
    EXPECT_EQ(records[0].Progress[0], 7);
    EXPECT_EQ(records[0].Time, 10000);
}

/// As the legacy client has it.
TEST_F(Achievement, AnUnknownIdEndsItsList)
{
    // Reading stops at 77, so the record of 2 after it is never taken; with its time of 30 it
    // would otherwise lead the order below.
    Say(13240, 0xFFFF, {{4, true, {}, 10}, {3, true, {}, 20}, {77, true}, {2, true, {}, 30}});
    std::vector<int32_t> order;
    for (const auto* row : Module.OfType(1))
        order.push_back(row->Id);
    EXPECT_EQ(order, (std::vector{3, 4, 2, 1})) << "the newest, the older, the open, the locked";
    // 0xFFFF brings no total, so the points are added up from the table: 5 + 15.
    EXPECT_EQ(Module.Points(), 20);
    Say(13241, 500, {{77, true}});
    EXPECT_EQ(Module.Points(), 20) << "the total of a list that was cut short";
}

TEST_F(Achievement, IsAnnouncedOnce)
{
    int32_t announced = 0;
    const auto listening = Module.Fulfilled.Subscribe([&](int32_t) { announced++; });
    Say(13241, 120, {{3, true}});
    Say(13241, 0xFFFF, {{3, true}});
    EXPECT_EQ(announced, 1);
    // The record came without progress; a finished achievement shows its target instead.
    EXPECT_EQ(Module.State(3)->Progress[0], 9);
    // The second message has 0xFFFF for its points and leaves the 120 as they were.
    EXPECT_EQ(Module.Points(), 120);
    // A rating begins at its own limit, so 100 is already 12. Below zero there is none, and past
    // the last limit the last one holds.
    for (const auto [points, text] : {std::pair(-1, -1), {50, 11}, {100, 12}, {5000, 13}})
        EXPECT_EQ(ZelkAchievements::RatingText(points), text) << points;
}
