/*
 * Checks, without a running game, how event and match data become ordered rows and finished texts.
 * Inputs are built by hand around a fixed clock, mostly one Friday, handed to the model functions,
 * and the resulting strings, keys and counts are compared. Two ways of counting days meet here:
 * the server calendar and the day masks start with Sunday as 0, while the week of an item starts
 * with Monday as 0. Calendars and weeks give times as minutes since midnight, the activity table
 * as hhmm numbers.
 */
#include "UI/Season/ZelkW5EventsTexts.h"
#include "UI/Season/ZelkW5MatchModel.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using namespace Zelk::Protocol::Game;
using Base::DateTime;
using GameData::Tables::ActivityTable;
using Strings = std::vector<std::string>;
namespace Model = ZelkW5EventsModel;
namespace Texts = ZelkW5EventsTexts;
namespace Match = ZelkW5MatchModel;

namespace {

DateTime Friday(int hour, int minute = 0) { return DateTime(2026, 3, 6, hour, minute); }
// Wall times are three hours ahead of UTC, so Friday 20:00 becomes 17:00 UTC.
int64_t Unix(DateTime wall) { return wall.UnixSeconds() - 3 * 3600; }

Model::Input At(DateTime now, std::vector<TalvorActivityInfo> activities = {})
{
    // The calendar holds Sunday 10:00 and Friday 20:00, 20 minutes each. Sunday is listed first as
    // day 0 but has to end up last, as day 6 of the item's week.
    return {.Info = std::make_shared<TalvorEventsInfo>(
                TalvorEventsInfo{.Activities = activities, .Calendar = {{0, 600, 1, 20}, {5, 1200, 1, 20}}}),
            .ServerNow = Unix(now),
            .Level = 40};
}

std::string Said(const EvItem& item) { return item.PillText + " / " + item.Btn; }

TEST(EventsModel, ABattleOffersWhatThePlayerCanDo)
{
    const struct {
        uint8_t State;
        // A plain function pointer, so the lambdas in the table cannot capture anything.
        void (*Change)(Model::Input&);
        const char* Expected;
    } cases[] = {{1, [](Model::Input&) {}, "Kuyruk 10:00 / Katıl"},
                 {2, [](Model::Input&) {}, "Açık 30:00 / Katıl"},
                 {3, [](Model::Input& in) { in.Queue = {2, 1}; }, "10 dk sonra / Kuyruk 19:45'te açılır"},
                 {1, [](Model::Input& in) { in.Queue = {2, 1}; }, "Kuyruk 10:00 / Başka kuyruktasın"},
                 {0, [](Model::Input&) {}, "20:00 / Kuyruk kapalı"},
                 {1, [](Model::Input& in) { in.Level = 29; }, "Kilitli / Sv 30 gerekli"},
                 {1, [](Model::Input& in) { in.Money = 499; }, "Kuyruk 10:00 / Altın yetmiyor"},
                 {1, [](Model::Input& in) { in.CooldownLeft = 61; }, "Kuyruk 10:00 / Bekle 01:01"},
                 {1, [](Model::Input& in) { in.PendingJoin = 1; }, "Kuyruk 10:00 / Bekle…"},
                 {1, [](Model::Input& in) { in.InQueue = (in.Queue = {1, 1}).Waits(); }, "Kuyruktasın 10:00 / Ayrıl"}};
    for (const auto& c : cases) {
        // The battle needs level 30, costs 500 and runs from 20:00 to 20:20. Seen from 19:50 that
        // leaves 10:00 until the start in state 1 and 30:00 until the end in state 2. Level 29 and
        // money 499 each lie one below their limit.
        const TalvorActivityInfo a{1, 1, 30, 0, c.State, Unix(Friday(20)), Unix(Friday(20, 20)), 5, 500};
        Model::Input input = At(Friday(19, 50));
        c.Change(input);
        const EvItem item = Model::FromTalvor(a, input, Friday(19, 50));
        EXPECT_EQ(Said(item), c.Expected);
        EXPECT_EQ(item.Week.back().Day, 6) << "Sunday ends the week";
    }
}

TEST(EventsModel, WhatRunsComesFirstThenWhatIsSoonest)
{
    const ActivityTable table({{.Id = 101, .NameTextId = 1, .DayMask = 127, .StartTime = 2300, .EndTime = 2359},
                               {.Id = 102, .NameTextId = 2, .DayMask = 127},
                               {.Id = 103, .NameTextId = 3, .DayMask = 1},
                               {.Id = 125, .NameTextId = 4, .DayMask = 127},
                               {.Id = 142, .NameTextId = 5, .DayMask = 127, .StartTime = 1900, .EndTime = 2000}});
    Model::Input input = At(Friday(18), {{1, 1, 1, 0, 3, Unix(Friday(20))}, {2, 2, 50, 0, 2}, {3, 3, 1, 0, 2}});
    input.Table = &table;
    Strings keys;
    for (const EvItem& item : Model::Build(input))
        keys.push_back(item.Key);
    // At 18:00 r3 is running, o142 follows at 19:00 and r1 at 20:00. r2 is running too, but it
    // needs level 50 and the player has 40, so it falls behind them. 103 is missing because its
    // mask 1 means Sunday; 125 is not listed either, although its mask covers the whole week.
    EXPECT_EQ(keys, (Strings{"r3", "o142", "r1", "kusatma", "veldran", "r2", "o102", "o101"}));
}

TEST(EventsModel, AnActivityRunsOnPastMidnight)
{
    // Mask 32 is bit 5, Friday, and an end of 100 (01:00) below the start of 2200 means the next
    // day. Friday 0:30 therefore still waits for 22:00, while Saturday 0:30 belongs to Friday's
    // run with 30 minutes left. At 01:00 sharp it is over.
    const ActivityTable fridays({{.Id = 107, .NameTextId = 1, .DayMask = 32, .StartTime = 2200, .EndTime = 100}});
    const auto said = [&](DateTime now) {
        Model::Input input = At(now);
        input.Table = &fridays;
        const auto items = Model::Originals(input, now);
        return items.empty() ? "" : items.front().PillText;
    };
    EXPECT_EQ(said(Friday(0, 30)), "22:00");
    EXPECT_EQ(said(Friday(23)), "Açık 2:00:00");
    EXPECT_EQ(said(Friday(0, 30).AddDays(1)), "Açık 30:00");
    EXPECT_EQ(said(Friday(1).AddDays(1)), "");
}

TEST(EventsModel, TheSiegeAndTheBattlefieldThroughAnEvening)
{
    // The pill mixes two kinds of time: "21:00" at 20:00 is the hour at which preparation starts,
    // while "20:00" at 21:10 is a countdown of twenty minutes to 21:30. The siege ends at 22:40
    // exactly, and the pill moves on to Saturday.
    for (const auto& [now, pill] : {std::pair(Friday(20), "Hazırlık 21:00"),
                                    {Friday(21, 10), "Hazırlık 20:00"},
                                    {Friday(22, 39), "Savaş sürüyor"},
                                    {Friday(22, 40), "Cmt 21:00"}})
        EXPECT_EQ(Model::Siege(now).PillText, pill);
    // Three sessions on Friday at 10:00, 12:00 and 20:00; back() picks the last. Its queue opens
    // 15 minutes ahead, so 19:44 is still too early, and at 20:05 there are 15 minutes left until
    // 20:20.
    const EvItem battle{.Week = {{4, 600, 20}, {4, 720, 20}, {4, 1200, 20}}};
    for (const auto& [now, last] : {std::pair(Friday(19, 44), "Kuyruk 19:45'te açılır"),
                                    {Friday(19, 45), "Kuyruk açık · 15:00"},
                                    {Friday(20, 5), "Sürüyor · 15:00"},
                                    {Friday(21), "Bitti"}})
        EXPECT_EQ(Texts::Sessions(battle, now).back().Time + " " + Texts::Sessions(battle, now).back().Status,
                  std::string("20:00 ") + last);
}

TEST(EventsModel, TheNextSessionIsOneOfThisWeekOrStillRuns)
{
    const EvItem items[] = {{.Week = {{0, 1200, 20}, {6, 1410, 60}}}};    // Monday 20:00, Sunday 23:30 to 0:30
    const auto next = [&](DateTime now) {
        const Model::Session session = Model::Next(items, now);
        return Base::ToText(Model::RunOf(now, *session.Slot), "dd HH:mm") + (Model::InWeek(session, now) ? "" : " elsewhere");
    };
    EXPECT_EQ(next({2026, 11, 15, 23, 0}), "15 23:30");
    // Sunday's run lasts until 0:30 on Monday, so it is still the answer at 0:10 although it began
    // in the week before. At 0:30 it has ended, and Monday 20:00 takes over.
    EXPECT_EQ(next({2026, 11, 16, 0, 10}), "15 23:30 elsewhere");    // still running
    EXPECT_EQ(next({2026, 11, 16, 0, 30}), "16 20:00");
    const EvItem mondays[] = {{.Week = {{0, 1200, 20}}}};
    // On Sunday evening the next Monday session lies in the following week, so there is no result.
    EXPECT_FALSE(Model::Next(mondays, {2026, 11, 15, 23, 0}));
}

TEST(EventsModel, BlocksThatOverlapShareTheirColumn)
{
    using Lanes = std::vector<Model::Lane>;
    // Results keep the order of the input as lane and number of lanes. 0-60 and 60-120 merely
    // touch and share lane 0; 30-90 overlaps both and takes lane 1, so all three get half the
    // width. 120-130 starts when that group is over and stands alone.
    EXPECT_EQ(Model::Lanes({{60, 120}, {0, 60}, {30, 90}, {120, 130}}), (Lanes{{0, 2}, {0, 2}, {1, 2}, {0, 1}}));
}

TEST(EventsModel, Words)
{
    // The Turkish ending follows the sound of the last number spoken, hence 'de, 'da, 'ta and 'te.
    // Minutes below 0 wrap to the day before: -15 is 23:45.
    for (const auto& [minute, text] :
         {std::pair(1200, "20:00'de"), {1230, "20:30'da"}, {1300, "21:40'ta"}, {0, "00:00'da"}, {-15, "23:45'te"}})
        EXPECT_EQ(Model::At(minute), text);
    // 65 is 64 + 1, bit 6 for Saturday and bit 0 for Sunday; Sunday is still named last.
    EXPECT_EQ(Model::DaysText(65), "Cmt · Paz");
    EXPECT_EQ(Texts::Clean(" <b>[Bir]</b>.İki\r\n üç "), "Bir. İki üç");
    // The limit counts characters, not bytes, and includes the ellipsis: eight characters plus "…"
    // make nine. A cut that lands on a full stop, as in the next case, gets no ellipsis.
    EXPECT_EQ(Texts::Cut("çç. çççç ççç", 9), "çç. çççç…");
    EXPECT_EQ(Texts::Cut("çççç ç. ççççç", 9), "çççç ç.");

    EvItem item;
    for (int32_t day = 0; day < 5; day++)
        item.Week.push_back({day, 1200, 120});
    EXPECT_EQ(Texts::WeekHours(item), "Hafta içi 20–22");
    // Given out of order to show that times are sorted within a day. 10:30 is not a full hour and
    // shows its start alone, and an end at 20:10 is rounded up to 21.
    item.Week = {{0, 1200, 60}, {0, 630, 60}, {4, 1200, 10}};
    EXPECT_EQ(Texts::WeekHours(item), "Pzt 10:30, 20–21 · Cum 20–21");
}

TEST(MatchModel, ThePlayerStandsBelowTheTopTen)
{
    ZcRealTimeInfo report;
    report.Rows.resize(25);
    // Rank 14 leaves a gap after the tenth place and gives 12 rows, rank 11 follows directly and
    // gives 11. Rank 0 adds no own row.
    for (const auto& [rank, rows] : {std::pair(14, 12u), {11, 11u}, {0, 10u}}) {
        const MatchView view = Match::Build({.S = {.Kind = 1, .Rank = uint16_t(rank)}, .Report = &report, .SelfName = "Alp"});
        EXPECT_EQ(view.Rows.size(), rows);
        EXPECT_EQ(view.Rows.back().Me, rank > 0);
    }
    EXPECT_TRUE(Match::Build({.S = {.Kind = 1, .Rank = 3}}).Rows.empty()) << "it waits for the report";

    // The entry with GlobalId 0 is dropped despite the highest score. The other two are level on
    // 5, and 7 is placed before 9, so the player is in the second row.
    const ArenaResult arena{.Rows = {{.GlobalId = 9, .Score = 5}, {.GlobalId = 0, .Score = 99}, {.GlobalId = 7, .Score = 5}}};
    const MatchView view = Match::Build({.S = {.Kind = 2}, .Arena = &arena, .SelfGid = 9});
    ASSERT_EQ(view.Rows.size(), 2u);
    EXPECT_TRUE(view.Rows[1].Me);
}

TEST(MatchModel, ScoresRewardsAndTimes)
{
    const MatchView view = Match::Build({.S = {.Kind = 1,
                                               .Result = 1,
                                               .Camp = 2,
                                               .BeginUnix = 1000,
                                               .EndUnix = 1500,
                                               .ReturnUnix = 1560,
                                               .MyCampScore = 300,
                                               .OtherCampScore = 500,
                                               .Flags = 2,
                                               .Rewards = {{4, 7}, {1, INT64_MIN}, {2, 0}, {5, 9}}},
                                         .ArrivedAt = 10,
                                         .FlagCorps = 3});
    // The left side belongs to camp 1. The player is in camp 2, so the other camp's 500 stands
    // there.
    EXPECT_EQ(view.LeftScore, 500);
    ASSERT_EQ(view.Rewards.size(), 2u);
    // The smallest int64 has no positive counterpart, so its digits must not come from simply
    // negating it.
    EXPECT_EQ(view.Rewards[0].Bold, "−9223372036854775808 savaş puanı");
    // The 6 flags match Flags 2 times FlagCorps 3.
    EXPECT_EQ(view.Rewards[1].Sub, "galibiyet · +6 bayrak");
    // Counts from ArrivedAt and not from the server time 9999, which is long past: 60 seconds
    // between end and return, less the 30.9 since arrival, shows as 30.
    EXPECT_EQ(Match::ReturnLeftOf(view, 9999, 40.9f), 30);
    EXPECT_EQ(Match::ReregText(Match::ReregLeftOf(view, 9999, 49)), "Yeniden kayıt (2 dk)");

    // The scores are the last three of the seven values, and spaces around them are accepted.
    EXPECT_EQ(Match::ParseCampScores(Base::ConfigText("[ER_BATTLE_INFO]\nbattle_Game_Score_Arr = (1,2,3,4, 900,700,400)")),
              (Match::CampScores{900, 700, 400}));
    // A score of 0 or a wrong section discards the whole entry, and the defaults 1000, 600 and 500
    // apply.
    for (const char* cfg :
         {"[ER_BATTLE_INFO]\nbattle_Game_Score_Arr=(1,2,3,4,900,0,400)", "[X]\nbattle_Game_Score_Arr=(1,2,3,4,9,7,4)"})
        EXPECT_EQ(Match::ParseCampScores(Base::ConfigText(cfg)), (Match::CampScores{1000, 600, 500})) << cfg;
}

}
