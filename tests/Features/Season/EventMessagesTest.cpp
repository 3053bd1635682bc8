/*
 * Pins the byte layout of the event messages, in both directions, by comparing built messages with
 * hand-written hex and parsing such bytes back. The shared byte strings are put together from
 * parts, so that the list can be tested with and without its trailing bonuses. Refused input is
 * checked as well: a wrong message number, result or length gives an empty result, while a list
 * that breaks off in the middle throws.
 */
#include "Protocol/Game/Season/TalvorMessages.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using TestData::Hex;

namespace {

const std::string QueueBytes = Hex("02 00 | 01 | 10 00*7 | 20 00*7 | 2C 01 00 00");
// Ends with QueueBytes, which therefore has to be defined first: strings at namespace scope in one
// source file are initialised in the order they are written.
const std::string ListBytes =
    Hex("E8 03 00*6 | 01 | 07 00 | 02 | 1E 00 | C8 00 | 03 | 11 00*7 | 12 00*7 | 4B 02 09 00 | F4 01 00 00 | 05 00"
        " | 01 | 06 | B0 04 | 07 00 | 14 00")
    + QueueBytes;
// Comes after everything else in the message, so a list without these bytes can still be read and
// just has no extras.
const std::string ExtraBytes = Hex("01 | 09 00 | 02 | 96 00 | 21 00*7 | 22 00*7 | 01");

TEST(EventMessages, TheListWithAndWithoutItsBonuses)
{
    const TalvorEventsInfo info{1000,
                                {{7, 2, 30, 200, 3, 0x11, 0x12, 590411, 500, 5}},
                                {{6, 1200, 7, 20}},
                                {2, 1, 0x10, 0x20, 300},
                                {{9, 2, 150, 0x21, 0x22, true}}};
    EXPECT_EQ(TalvorMessages::Events(4, info).Data, ListBytes + ExtraBytes);
    EXPECT_EQ(TalvorMessages::ParseEvents({14910, 0, 4, 0, ListBytes + ExtraBytes})->Extras.at(0).Percent, 150);
    const auto older = TalvorMessages::ParseEvents({14910, 0, 4, 0, ListBytes});
    EXPECT_TRUE(older->Extras.empty());
    EXPECT_EQ(older->Queue.Extra, 300u);
    // The schedule entry ends at byte 51, so the cut falls inside its last number.
    EXPECT_THROW(TalvorMessages::ParseEvents({14910, 0, 4, 0, ListBytes.substr(0, 50)}), ArchiveUnderflowException);

    // The count is a single byte. The list is cut to 255 entries; a count that wrapped round would
    // say 300 - 256 = 44 and misplace all that follows.
    const auto many = TalvorMessages::Events(1, {.Activities = std::vector<TalvorActivityInfo>(300)});
    EXPECT_EQ(TalvorMessages::ParseEvents(many)->Activities.size(), 255u);
}

TEST(EventMessages, WhatTheServerSaysByteForByte)
{
    const TalvorMatchSummary match{2, 1, 2, 0x31, 0x32, 0x33, 4, 5, 8, 6, 7, 9, 10, 11, 12, 13, {{3, -1}}};
    const TalvorBattleState battle{3, 1, 2, -2, 0.5f, 0x41, 5, 2, 0x0A0B, 1, 1, 2, 0x42, -1, 7};
    // The checks below pick rows 8 and 10 by index, so a new row belongs at the end.
    const std::pair<SPackMessage, SPackMessage> cases[] = {
        {TalvorMessages::EventsUnavailable(7), {14910, 1, 7, 0}},
        {TalvorMessages::QueueState(9, 3, {2, 1, 0x10, 0x20, 300}), {14911, 9, 3, 0, QueueBytes}},
        {TalvorMessages::Ready(2, 30, true, 0x55), {14912, 2, 30, 1, Hex("55 00*7")}},
        {TalvorMessages::Announce(1, 2, 5), {14913, 1, 2, 5}},
        {TalvorMessages::ActivityCounts(0, 3, 0x66, {{102, 4, -2}}),
         {14914, 0, 3, 0, Hex("66 00*7 | 01 | 66 00 | 04 00 | FE FF")}},
        {TalvorMessages::Dungeons(0, 3, 0x66, {{80, 1, 3, 255, 256, 2}}),
         {14915, 0, 3, 0, Hex("66 00*7 | 01 | 50 00 | 01 03 FF | 00 01 00 00 | 02")}},
        {TalvorMessages::Dungeons(1, 3, 0x66, {{}}), {14915, 1, 3, 0}},
        {TalvorMessages::MatchSummary(0, 5, {}), {14916, 1, 5, 0}},
        {TalvorMessages::MatchSummary(0, 5, match),
         {14916, 0, 5, 2,
          Hex("31 00*7 | 32 00*7 | 33 00*7 | 01 02 | 04 00*3 | 05 00*3 | 06 00 07 00 | 08 00*3 | 09 00 0A 00 0B 00 0C 00 0D 00 | "
              "01 | 03 FF*8")}},
        {TalvorMessages::Reward("ç", 1, 2, 3, {{4, 5, true}}),
         {14970, 0, 0, 0, Hex("02 00 C3 A7 | 01 00*7 | 02 00*7 | 03 00 | 01 | 04 00*3 | 05 00 | 01")}},
        {TalvorMessages::BattleState(6, battle),
         {14920, 3, 6, 0,
          Hex("00 00 80 3F | 00 00 00 40 | 00 00 00 C0 | 00 00 00 3F | 41 00*7 | 05 02 | 0B 0A 00 00 | 01 | 00 00 80 3F | 00 00 "
              "00 40"
              " | 42 00*7 | FF*4 | 07 00*3")}},
        {TalvorMessages::Flag(4, -1, 9, 1, 2), {14921, 4, 0, 0, Hex("09 00*3 | 00 00 80 3F | 00 00 00 40")}}};
    for (const auto& [built, expected] : cases)
        EXPECT_EQ(built.ToArray(), expected.ToArray()) << expected.ToString();
    EXPECT_EQ(TalvorMessages::ParseMatchSummary(cases[8].second)->Kind, 2);
    EXPECT_EQ(TalvorMessages::ParseBattleState(cases[10].second)->Phase, 3);
}

TEST(EventMessages, AnotherNumberResultOrLengthIsNothing)
{
    const auto zeros = [](uint16_t cmd, uint16_t result, size_t size) {
        return SPackMessage{cmd, result, 1, 0, std::string(size, '\0')};
    };
    EXPECT_FALSE(TalvorMessages::ParseEvents(zeros(14910, 2, 40)));
    // A queue state is exactly 23 bytes, so one byte less and one byte more are both refused.
    EXPECT_FALSE(TalvorMessages::ParseQueueState(zeros(14911, 0, 22)) || TalvorMessages::ParseQueueState(zeros(14911, 0, 24)));
    // The first is one byte short, as the count is missing. The second would be long enough but
    // has the message number of the activity counts.
    EXPECT_FALSE(TalvorMessages::ParseActivityCounts(zeros(14914, 0, 8)) || TalvorMessages::ParseDungeons(zeros(14914, 0, 9)));
    // Even with no players or entries, these need 53 and 55 bytes.
    EXPECT_FALSE(TalvorMessages::ParseMatchSummary(zeros(14916, 0, 52)) || TalvorMessages::ParseBattleState(zeros(14920, 0, 54)));
    EXPECT_FALSE(TalvorMessages::ParseActivity("abc"));
    // Any byte other than 0 counts as yes, not just 1.
    EXPECT_EQ(TalvorMessages::ParseReady("\2"), true);
}

}
