/*
 * Sets the builders of the contest messages against the command, parameters and bytes expected of
 * them, then gives the parsers blocks that are cut, too long or carry false counts. Each row of
 * the big table fills its fields with different small numbers, so that two swapped fields show in
 * the bytes. Numbers go low byte first. Names come in two forms, one with its length in front and
 * one in a fixed field.
 */
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Protocol/Game/Contest/OccupyMessages.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Protocol/Game/Contest/ReputeMessages.h"
#include "Protocol/Game/Contest/SiegeMessages.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using TestData::Hex;

TEST(ContestMessages, AreTheBytesOfTheWire)
{
    // Both sides are compared through ToArray, so the command and parameters count as much as the
    // data. What names the row when a comparison fails.
    const struct {
        const char* What;
        SPackMessage Built, Expected;
    } cases[] = {
        {"level",
         RankMessages::Level(7, {{.Index = 1, .Level = 2, .Pro = 3, .RoleId = 4, .Exp = 5, .LevelTime = 6, .Name = "A"}}),
         {13863, 0, NoPara, NoPara, Hex("00 07 00*3 01 00 | 01 02 03 04 00*3 05 00*7 06 00*7 01 41 00")}},
        {"money",
         RankMessages::Money(7, {{.Index = 1, .Pro = 2, .RoleId = 3, .Money = 4}}),
         {13863, 1, NoPara, NoPara, Hex("00 07 00*3 01 00 | 01 02 03 00*3 04 00*3 00")}},
        {"profession",
         RankMessages::Prof(2, 5, {{.Index = 1, .Level = 2, .RoleId = 3}}),
         {13863, 11, 1, NoPara, Hex("00 05 00*3 01 00 | 01 03 00*3 02 00")}},
        {"nobody of a profession", RankMessages::Prof(2, 5, {}), {13863, 11, 2, NoPara}},
        {"guilds",
         RankMessages::CorpsPower(
             1, {{.Index = 1, .Level = 2, .CorpsId = 3, .Score = -1, .CreateTime = 5, .Name = "A", .Leader = "B"}}),
         {13863, 15, NoPara, NoPara, Hex("00 01 00*3 01 00 | 01 03 00*3 02 FF*4 05 00*7 01 41 00 01 42 00")}},
        {"arena list",
         RankMessages::DragonTiger(
             {{.Index = 1, .League = 2, .Pro = 3, .Level = 4, .RoleId = 5, .Win = 6, .Lose = 7, .Score = 8, .Time = 9}}),
         {13916, 0, NoPara, NoPara, Hex("00 01 00 | 01 02 03 04 05 00*3 06 00*3 07 00*3 08 00*3 09 00*7 00")}},
        {"renown",
         RankMessages::Reputation(1, {{.Rank = 1, .Level = 2, .Profession = 3, .Gid = 4, .Value = 5}}),
         {13863, 30, NoPara, NoPara, Hex("00 01 00*3 01 00 | 01 02 00*3 03 04 00*3 05 00*3 00")}},
        {"no renown", ReputeMessages::ReputationRankEmpty(), {13863, 30, NoPara, NoPara, Hex("00 FF*4 00 00")}},
        {"report",
         ZcRankMessages::RealTime(
             {.Version = 1,
              .BattleBeginTime = 2,
              .Side = 3,
              .QueryRoleId = 4,
              .RedScore = 5,
              .BlueScore = 6,
              .PersonalScore = 7,
              .Defeat = 8,
              .KillNpc = 9,
              .Hits = 10,
              .BattleScore = 11,
              .Rows = {{.Index = 1, .Side = 2, .Defeat = 3, .BeDefeat = 4, .Hits = 5, .KillNpc = 6, .Score = 7}}}),
         {13863, 3, NoPara, NoPara,
          Hex("00 01 00*3 02 00*7 03 FF*4 04 00*3 05 00*3 06 00*3 07 00*3 08 00*3 09 00*3 0A 00*3 0B 00*3 01 00"
              "| 01 FF 02 FF*4 03 00*3 04 00*3 05 00*3 06 00*3 07 00*3 00*8 00")}},
        {"arena's end",
         ArenaMessages::End({.DragonScore = 1,
                             .TigerScore = 2,
                             .DragonKills = 3,
                             .TigerKills = 4,
                             .Rows = {{.GlobalId = 5, .Camp = 1, .Score = 6, .Kills = 7, .Deaths = 8, .Name = "A"}}}),
         {13263, NoPara, NoPara, NoPara,
          Hex("01 00*3 02 00*3 03 00*3 04 00*3 01 00*3 | 05 00*3 01 00*3 06 00*3 07 00*3 08 00*3 01 41 00")}},
        {"too many applicants", ArenaMessages::EnterCount(70000), {13266, 65534, NoPara, NoPara}},
        {"spent", ArenaMessages::BattleScoreChanged(90, 10, true), {13875, 16, 1, NoPara, Hex("5A 00*3 0A 00*3")}},
        {"refused exchange", ArenaMessages::ExchangeResult(2, 3, 1, 1), {13882, 2, 3, NoPara}},
        {"exchanged", ReputeMessages::MasterExchangeResult(5, 80, 20), {13245, 0, 5, NoPara, Hex("50 00*3 14 00*3")}},
        {"empty title", ReputeMessages::UserTitleSet(""), {13543, 2, NoPara, 1, Hex("00 00")}},
        {"attacked cities",
         SiegeMessages::OccupyInfo({{83, 7}, {84}}),
         {13249, 5, 2, NoPara, Hex("02 00*3 53 00*3 07 00*3 54 00*3 FF*4")}},
        {"leader",
         SiegeMessages::LeaderInfo(
             {.KingId = 1, .KingProfession = 2, .KingName = "A", .CorpsName = "B", .CorpsLevel = 3, .MemberNum = 4}),
         {13249, 0, 1, NoPara, Hex("01 00*3 02 00*3 41 00*39 42 00*39 03 00*3 04 00*3 FF*4 00*4")}},
        {"building",
         BuildingStateMessages::Update(83, 1, 9, 2, 3, true),
         {12121, 0, 83, 1, Hex("09 00*3 01 02 00*3 03 00*3 01")}},
        {"scores",
         OccupyMessages::ScoreList({{"", "G", 1, 2, 3, 260}}),
         {13891, 5, NoPara, NoPara, Hex("00 01 00 | 01 02 03 04 01 00 01 47 00")}},
        {"own score", OccupyMessages::PersonScore(300, 2, 7), {13891, 6, 44, 2, Hex("07 00")}},
    };
    for (const auto& each : cases)
        EXPECT_EQ(each.Built.ToArray(), each.Expected.ToArray()) << each.What;
}

TEST(ContestMessages, ASiegeResultHasItsFieldsAtTheirOffsets)
{
    // The block is 600 bytes long. Its names are groups of four fields of 40 bytes each, so the K
    // after 40 zeros is the second king and the M after 120 the fourth name of its group.
    const std::string block = Hex("53 00*3 07 00*3 05 00*3 07 00*3 FF*8 | 00*4 09 00*11 00*32 FF*16 00*16 00*8"
                                  "| 00*40 4B 00*119 | 47 00*159 | 00 0C 00 00 | 00*120 4D 00*39 | 00*4");
    const auto result = SiegeResultInfo::Parse(block);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->Corps, (SiegeResultInfo::Numbers{5, 7, UINT32_MAX, UINT32_MAX}));
    EXPECT_EQ(
        std::tie(result->Point[1], result->KingName[1], result->CorpsName[0], result->KingProfession[1], result->MvpName[3]),
        std::tuple(9u, "K", "G", 12, "M"));
    // Writing the parsed result again must give the same bytes, which also covers the fields not
    // looked at above.
    EXPECT_EQ(result->ToBytes(), block);
    // The length must fit exactly; one byte more or one less gives no result.
    EXPECT_FALSE(SiegeResultInfo::Parse(block + "x"));
    EXPECT_FALSE(SiegeResultInfo::Parse(block.substr(1)));
}

TEST(ContestMessages, LongNamesAreCut)
{
    // The length in front is a single byte, so 255 characters are the most it can tell.
    EXPECT_EQ(RankMessages::ParseLevel(RankMessages::LevelBody(1, {{.Name = std::string(300, 'x')}})).Rows.at(0).Name.size(),
              255u);
    // 40 bytes hold 20 characters, and the last of them is the zero.
    EXPECT_EQ(SiegeWire::ReadName(SiegeWire::NameBuffer(std::string(25, 'x'))).size(), 19u);
}

TEST(ContestMessages, ACountThatThePayloadCannotHoldIsRefused)
{
    // A count of 0x7FFFFFFF has to fail on the missing bytes. In the next line FF*4 is -1 and
    // counts as no rows.
    EXPECT_THROW(ArenaMessages::ParseEnd(Hex("00*16 FF FF FF 7F")), ArchiveUnderflowException);
    EXPECT_TRUE(ArenaMessages::ParseEnd(Hex("00*16 FF*4")).Rows.empty());
    EXPECT_THROW(RankMessages::ParseLevel(Hex("00*5 FF FF")), ArchiveUnderflowException);
    EXPECT_THROW(OccupyMessages::ParseScoreList(Hex("00 01 00 01")), ArchiveUnderflowException);
    // No data at all is not an error here: the version stays at -1.
    EXPECT_EQ(RankMessages::ParseProf("").Version, -1);
}

TEST(ContestMessages, ShorterBuildingBlocksLeaveTheirDefaults)
{
    using BuildingStateMessages::Building;
    // Eight bytes are too few. Nine give the first two numbers, thirteen the third, and the last
    // byte is the flag. That flag counts only if the fifth byte is 1, as the fourth case shows
    // with a 0 there.
    const std::pair<const char*, std::optional<Building>> cases[] = {{"09 00*3 01 02 00*2", std::nullopt},
                                                                     {"09 00*3 01 02 00*3", Building{9, 2}},
                                                                     {"09 00*3 01 02 00*3 03 00*3", Building{9, 2, 3}},
                                                                     {"09 00*3 00 02 00*3 03 00*3 01", Building{9, 2, 3}},
                                                                     {"09 00*3 01 02 00*3 03 00*3 01", Building{9, 2, 3, true}}};
    for (const auto& [bytes, expected] : cases)
        EXPECT_EQ(BuildingStateMessages::Parse(Hex(bytes)), expected) << bytes;
}
