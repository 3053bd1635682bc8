/*
 * Pins the byte layout of the task and corps messages by comparing what the builders produce with
 * hex written out by hand, then feeds the same bytes, whole and cut short, to the parsers. The
 * byte strings are shared by both tests, so a change of layout has to be made once here and in the
 * matching structure below. Replies are built as SPackMessage, while requests go through an
 * HPackChainWriter.
 */
#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Season/TalvorCorpsMessages.h"
#include "Protocol/Game/Season/TalvorTaskMessages.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using TestData::Hex;

namespace {

// "00*7" repeats a byte, and spaces and bars merely group. Numbers are little-endian, so "01 00*7"
// is a 64-bit 1 and "2C 01 00 00" is 300. A list is preceded by its count in one byte, and the
// text at the end by its length in two.
const std::string BoardBytes = Hex("01 00*7 02 00*3 03 00*7 04 00*3 05 00*7 | 01 | 06 00 02 07 08 00 09 00*3 0A 00*3 01 01"),
                  WeeklyBytes = Hex("0B 00 01 | 3C 00 02"),
                  CalendarBytes = Hex("01 00*7 02 00 1E 03 04 00*7 05 00*7 06 00*3 07 00*3 01"),
                  GoalBytes = Hex(
                      "01 00*7 02 00*3 03 00*3 04 00*7 05 00*3 06 00*7 | 07 00*3 08 09 00*3 0A 0B 00 0C 0D 01"
                      "| 01 01 2C 01 00 00 | 01 02 03 00 04 05 00 06 00*3 07 00*3 08 00*3 02 | 01 09 00*3 0A 00*3 02 00 C3 87");

// Reduces a message to its command, three parameters and data, so that requests and replies, which
// are different types, can be compared with the same expected values.
auto Parts(const auto& m) { return std::tuple(m.Cmd, m.Para1, m.Para2, m.Para3, m.Data); }

}

TEST(TaskMessages, AreTheBytesOfTheWire)
{
    // The numbers mostly differ from field to field, so two swapped fields change the bytes. The
    // order here is that of the structure; on the wire DayEndUnix comes before WeekKey, and the
    // weekly points and chests come last.
    const TalvorBoardInfo board{.WeeklyPoints = 11,
                                .Chests = {{60, 2}},
                                .ServerNowUnix = 1,
                                .DayKey = 2,
                                .WeekKey = 4,
                                .DayEndUnix = 3,
                                .WeekEndUnix = 5,
                                .Tasks = {{6, 2, 7, 8, 9, 10, 1, true}}};
    const TalvorLoginInfo calendar{{}, 1, 2, 30, 3, 4, 5, 6, 7, true};
    const TalvorCorpsInfo goal{.ServerNowUnix = 1,
                               .CorpsId = 2,
                               .WeekKey = 3,
                               .DayKey = 5,
                               .WeekEndUnix = 4,
                               .DayEndUnix = 6,
                               .Points = 7,
                               .Reached = 8,
                               .MyContribution = 9,
                               .MyClaimed = 10,
                               .MinContribution = 11,
                               .MyTakenToday = 12,
                               .PerMember = 13,
                               .CanRefresh = true,
                               .Tiers = {{1, 300}},
                               .Board = {{2, 3, 4, 5, 6, 7, 8, 2}},
                               .Top = {{9, 10, "Ç"}}};
    // Result, request number and subject travel in the three parameters. An unavailable reply is
    // result 1 with no data at all.
    const std::pair<SPackMessage, SPackMessage> said[] = {
        {TalvorTaskMessages::Board(3, 9, 6, board), {14930, 3, 9, 6, BoardBytes + WeeklyBytes}},
        {TalvorTaskMessages::BoardUnavailable(9), {14930, 1, 9, 0}},
        {TalvorTaskMessages::Progress(6, 1, 2, 3), {14931, 6, 1, 0, Hex("02 00*3 03 00*3")}},
        {TalvorTaskMessages::Calendar(0, 9, 3, calendar), {14932, 0, 9, 3, CalendarBytes}},
        {TalvorTaskMessages::CalendarUnavailable(9), {14932, 1, 9, 0}},
        {TalvorCorpsMessages::Info(4, 9, 2, goal), {14940, 4, 9, 2, GoalBytes}},
        {TalvorCorpsMessages::Progress(3, 1, 0, 300), {14941, 3, 1, 0, Hex("2C 01 00 00")}}};
    for (const auto& [built, expected] : said)
        EXPECT_EQ(Parts(built), Parts(expected));

    HPackChainWriter chain;
    // The first parameter is the operation and the second the request number. Task 258 is 0x0102,
    // whose two unequal bytes prove the order "02 01".
    const std::pair<HPackMessage, SPackMessage> asked[] = {
        {TalvorTaskMessages::AddBoard(chain, 9), {19912, 1, 9, 0}},
        {TalvorTaskMessages::AddClaim(chain, 9, 258), {19912, 2, 9, 0, Hex("02 01")}},
        {TalvorTaskMessages::AddReroll(chain, 9, 5), {19912, 3, 9, 0, Hex("05 00")}},
        {TalvorTaskMessages::AddCalendar(chain, 9), {19912, 4, 9, 0}},
        {TalvorTaskMessages::AddLoginClaim(chain, 9, 3, true), {19912, 5, 9, 0, Hex("03 01")}},
        {TalvorTaskMessages::AddChest(chain, 9, 2), {19912, 6, 9, 0, Hex("02")}},
        {TalvorCorpsMessages::AddInfo(chain, 9), {19913, 1, 9, 0}},
        {TalvorCorpsMessages::Add(chain, 3, 9, 7), {19913, 3, 9, 0, Hex("07")}},
        {TalvorCorpsMessages::AddRefresh(chain, 9), {19913, 5, 9, 0}}};
    for (const auto& [built, expected] : asked)
        EXPECT_EQ(Parts(built), Parts(expected));
    EXPECT_EQ(TalvorTaskMessages::LoginArg(asked[4].first), (TalvorTaskMessages::LoginRequest{3, true}));
    EXPECT_EQ(TalvorTaskMessages::TaskArg(asked[1].first), 258);
    EXPECT_FALSE(TalvorTaskMessages::ChestArg(asked[1].first));
}

TEST(TaskMessages, AreReadOnlyAsFarAsTheyGo)
{
    const auto board = [](const std::string& bytes) { return TalvorTaskMessages::ParseBoard({14930, 0, 0, 0, bytes}); };
    EXPECT_EQ(board(BoardBytes + WeeklyBytes)->ToArray(), BoardBytes + WeeklyBytes);
    // Two bytes cannot hold the weekly part, which needs at least points and a count, so it is
    // dropped whole and written back as three zero bytes.
    EXPECT_EQ(board(BoardBytes + Hex("0B 00"))->ToArray(), BoardBytes + Hex("00*3")) << "a server without the weekly part";
    // The fixed part is 32 bytes and the task count is the 33rd, so without the count there is no
    // board. With 40 bytes the count promises a task of 16 bytes but 7 follow, and that throws.
    EXPECT_FALSE(board(BoardBytes.substr(0, 32)));
    EXPECT_THROW(board(BoardBytes.substr(0, 40)), ArchiveUnderflowException);

    // A calendar has no lists, so exactly 37 bytes are accepted, neither fewer nor more.
    for (const size_t size : {36, 37, 38})
        EXPECT_EQ(TalvorTaskMessages::ParseCalendar({14932, 0, 0, 0, std::string(size, 1)}).has_value(), size == 37) << size;

    const auto goal = [](const std::string& bytes) { return TalvorCorpsMessages::ParseInfo({14940, 0, 0, 0, bytes}); };
    EXPECT_EQ(goal(GoalBytes)->ToArray(), GoalBytes);
    // The fixed part takes 51 bytes and the three list counts one each. So 49 bytes give no value,
    // 53 lack the last count and throw, and 54 zeros are a valid goal with empty lists.
    EXPECT_FALSE(goal(Hex("00*49")));
    EXPECT_THROW(goal(Hex("00*53")), ArchiveUnderflowException);
    EXPECT_TRUE(goal(Hex("00*54"))->Board.empty());
}
