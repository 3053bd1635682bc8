/*
 * Runs the modules for personal tasks and for the corps goal against a server played by the test,
 * and checks the pure rules for days, weeks and event names beside them. A test edits the
 * fixture's board, calendar or info, sends it with a Say method, moves time with Pass and reads
 * the requested operations with TakeOps. Answers carry the number of the request they belong to,
 * and 0 marks a push that nobody asked for. Since server time is derived from the same clock as
 * the module's, the ends of day and week are reached by passing seconds.
 */
#include "Features/Season/TalvorCollectionRules.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Net/NetEvent.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Talvor;
using namespace Zelk::Protocol::Game;
using Base::DateTime;

namespace {

// Server time is Midday plus now, so the day ends when now reaches 100 and the week when it
// reaches 1000.
constexpr int64_t Midday = 1'800'000'000, DayEnd = Midday + 100, WeekEnd = Midday + 1000;

template <typename Module>
struct Following : testing::Test, TestData::ModuleLink {
    Following()
    {
        module.Clock = [this] { return now; };
    }

    // One call is one Tick, however long the jump. Pass(0) therefore gives the module another turn
    // without moving time.
    void Pass(float seconds)
    {
        now += seconds;
        module.Tick(now);
    }
    std::string TakeOps()    // "1 4"
    {
        std::string ops;
        // Emptying Sent here makes each call report just the operations since the previous one.
        for (const auto& request : std::exchange(module.Sent, {}))
            ops += (ops.empty() ? "" : " ") + std::to_string(request.Op);
        return ops;
    }

    float now = 0;
    Module module{Link};
};

struct Tasks : Following<ZelkTalvorTasks> {
    // The server time is refreshed on sending, so the module's idea of it stays in step with now.
    // Mind the order of arguments: the request comes first here, the result first in the message.
    void SayBoard(uint16_t request = 0, uint16_t task = 0, uint16_t result = 0)
    {
        board.ServerNowUnix = Midday + int64_t(now);
        module.Inject(TalvorTaskMessages::Board(result, request, task, board));
    }
    void SayCalendar(uint16_t request = 0, uint16_t day = 0)
    {
        calendar.ServerNowUnix = Midday + int64_t(now);
        module.Inject(TalvorTaskMessages::Calendar(0, request, day, calendar));
    }
    // Relies on the board having been asked for right before the calendar, which the "1 4" of the
    // callers confirms: the calendar holds the last number and the board the one before.
    void AnswerBoth()
    {
        SayBoard(module.LastRequestId() - 1);
        SayCalendar(module.LastRequestId());
    }
    // Leaves both parts loaded and no operation pending in Sent. A failed ASSERT leaves this
    // helper, not the test that called it.
    void SwitchOn()
    {
        EnterWorld();
        Pass(2);
        ASSERT_EQ(TakeOps(), "1 4");
        AnswerBoth();
    }

    // State 1 means ready to claim: that is tasks 1 and 3 and the chest at 60 points. With today's
    // login this makes the four that Pending counts. Task 3 is the weekly one.
    TalvorBoardInfo board{.Chests = {{60, 1}, {150, 0}},
                          .DayKey = 1,
                          .WeekKey = 1,
                          .DayEndUnix = DayEnd,
                          .WeekEndUnix = WeekEnd,
                          .Tasks = {{1, 1, 2, 0, 10, 10, 1}, {2, 1, 4, 0, 3, 1, 0}, {3, 2, 2, 0, 5, 5, 1}}};
    TalvorLoginInfo calendar{.Cycle = 1, .Length = 7, .Today = 3, .DayEndUnix = DayEnd};
};

struct Goals : Following<ZelkTalvorCorps> {
    static constexpr uint32_t Me = 77;

    Goals()
    {
        // Reads guild at the time of the call, so a test changes the membership by assigning to
        // the field.
        module.GuildState = [this] { return guild; };
        EnterWorld();
        auto self = std::make_shared<Net::SoldierInitData>();
        // The own id has to be known before the first answer, because it decides which slots of
        // the board are one's own.
        self->IdCard = Me;
        Link.SelfInit = self;
        Pass(2.5f);
        EXPECT_EQ(TakeOps(), "1");
        Answer();
    }
    void SayInfo(uint16_t request = 0, uint16_t result = 0)
    {
        info.ServerNowUnix = Midday + int64_t(now);
        module.Inject(TalvorCorpsMessages::Info(result, request, 0, info));
    }
    void Answer() { SayInfo(module.LastRequestId()); }

    ZelkTalvorCorps::Membership guild{true, 5, 3};
    // Sits on the edges of the rules: 350 points reach the tier at 300 but not 800, the
    // contribution of 30 is just enough, and one of two tasks for today is taken. Slot 0 is free,
    // slot 1 is one's own and slot 2 belongs to player 9.
    TalvorCorpsInfo info{.CorpsId = 5,
                         .WeekKey = 1,
                         .DayKey = 1,
                         .WeekEndUnix = WeekEnd,
                         .DayEndUnix = DayEnd,
                         .Points = 350,
                         .Reached = 1,
                         .MyContribution = 30,
                         .MinContribution = 30,
                         .MyTakenToday = 1,
                         .PerMember = 2,
                         .Tiers = {{1, 300}, {2, 800}},
                         .Board = {{.Slot = 0, .Target = 5},
                                   {.Slot = 1, .Target = 5, .TakenBy = Me, .State = 1},
                                   {.Slot = 2, .Target = 5, .TakenBy = 9, .State = 1}}};
};

}

TEST(TaskRules, CountDaysAndWeeks)
{
    using enum TalvorDayState;
    const TalvorLoginInfo calendar{.Length = 7, .Today = 3, .Claimed = 0b10};
    // Bit day - 1 of Claimed stands for a day, so 0b10 is day 2. Day 1 is past and unclaimed, and
    // 0 and 8 lie outside the length of 7 and read as Future.
    for (int32_t day = 0; const TalvorDayState state : {Future, Missed, Claimed, Today, Future, Future, Future, Future, Future})
        EXPECT_EQ(TalvorTaskRules::DayState(&calendar, day++, false), state) << day;
    EXPECT_EQ(TalvorTaskRules::DayState(&calendar, 3, true), Locked);

    // Negative time is shown as zero. 90061 seconds are one day, one hour, one minute and one
    // second, and from a full day on the seconds are left out.
    const std::pair<int64_t, const char*> left[] = {
        {-5, "00:00:00"}, {3599, "00:59:59"}, {86399, "23:59:59"}, {90061, "1 gün 01:01"}};
    for (const auto& [seconds, text] : left)
        EXPECT_EQ(TalvorTaskRules::Left(seconds, "gün"), text);
    // Weeks follow ISO 8601: Sunday 3 January 2021 still belongs to week 53 of 2020, so the year
    // in the key is that of the week and not of the date.
    EXPECT_EQ(TalvorTaskRules::WeekKey({2021, 1, 3}), 202053u);
    EXPECT_EQ(TalvorTaskRules::WeekKey({2021, 1, 4}), 202101u);
    EXPECT_EQ(TalvorTaskRules::DayKey({2026, 3, 5}), 20260305u);
    EXPECT_EQ(TalvorTaskRules::NextWeek({2021, 1, 3, 23, 0}), DateTime(2021, 1, 4));
}

TEST(TaskRules, KnowTheDeedsOfTheTables)
{
    using namespace TalvorEventCode;
    for (const auto& [name, code] : {std::pair("Login", Login),
                                     {"Gather", Gather},
                                     {"BgJoin", BgJoin},
                                     {"BgWin", BgWin},
                                     {"BgFlagCapture", BgFlagCapture},
                                     {"ArenaJoin", ArenaJoin},
                                     {"CorpsTaskDone", CorpsTaskDone}})
        EXPECT_EQ(TalvorCollectionRules::EventCode(name), code) << name;
    EXPECT_EQ(TalvorCollectionRules::EventCode("Loginn"), 0);
}

TEST_F(Tasks, ASilentServerIsAskedOnce)
{
    EnterWorld();
    Pass(2);
    Pass(9);
    EXPECT_EQ(module.Avail, TalvorAvail::Disabled);
    EnterWorld(4);
    Pass(20);
    EXPECT_EQ(TakeOps(), "1 4");
}

TEST_F(Tasks, ABoardThatEndsEarlyDoesNotLeaveItProbing)
{
    module.RequestBoard();
    // 40 bytes end inside the first task, so parsing fails. That failure has to settle the probe
    // just as silence does.
    module.Inject({14930, 0, module.LastRequestId(), 0, board.ToArray().substr(0, 40)});
    EXPECT_EQ(module.Avail, TalvorAvail::Disabled);
}

TEST_F(Tasks, NothingIsClaimedTwice)
{
    SwitchOn();
    EXPECT_EQ(module.Pending(), 4);
    // Task 2 and the second chest aren't ready, there is no third chest, and day 2 has passed.
    EXPECT_FALSE(module.ClaimTask(2) || module.ClaimChest(1) || module.ClaimChest(2) || module.ClaimLogin(2, false)
                 || module.ClaimLogin(3, true));
    EXPECT_FALSE(module.Reroll(3)) << "a weekly one";
    // The second round must send nothing: a claim that waits for its answer blocks the same claim,
    // and Pending no longer counts it.
    for (int i = 0; i < 2; i++) {
        module.ClaimTask(1);
        module.ClaimTask(3);
        module.ClaimChest(0);
        module.ClaimLogin(3, false);
    }
    EXPECT_EQ(TakeOps(), "2 2 6 5");
    EXPECT_EQ(module.Pending(), 0);

    using Outcome = ZelkTalvorTasks::Outcome;
    calendar.Claimed = 0b100;
    SayCalendar(0, 3);
    EXPECT_EQ(module.LoginResult, (Outcome{3, 0})) << "a push about the day answers its claim";
    // All remaining claims time out together, but TaskResult holds one outcome. Task 3 is
    // therefore reported a tick later, or it would overwrite task 1.
    Pass(9);
    EXPECT_EQ(module.TaskResult, (Outcome{1, 0xFFFF}));
    EXPECT_EQ(module.ChestResult, (Outcome{0, 0xFFFF}));
    Pass(0);
    EXPECT_EQ(module.TaskResult, (Outcome{3, 0xFFFF}));

    board.Tasks[0].State = board.Chests[0].State = TalvorTaskState::Claimed;
    // Request 3 is the claim of task 1, after the board and the calendar took 1 and 2.
    SayBoard(3, 1);
    EXPECT_EQ(module.TaskResult, (Outcome{3, 0xFFFF})) << "the late answer only brings its board";
    EXPECT_FALSE(module.ChestResult) << "that chest has changed";
    EXPECT_FALSE(module.ClaimTask(1));
}

TEST_F(Tasks, TellWhatHasBecomeReadyOnce)
{
    SwitchOn();
    std::string told;
    const auto tasks =
        module.TaskReady.Subscribe([&](const TalvorTaskInfo& task) { told += Base::Format("task {0};", task.Id); });
    const auto chests = module.ChestReady.Subscribe(
        [&](const TalvorWeeklyChestInfo& chest) { told += Base::Format("chest {0};", chest.Points); });
    // Progress and board both report task 2 as ready, twice over; just the change from not ready
    // to ready may be told.
    for (int i = 0; i < 2; i++) {
        module.Inject(TalvorTaskMessages::Progress(2, 1, 3, 0));
        board.Tasks[1].State = board.Chests[1].State = 1;
        SayBoard();
    }
    EXPECT_EQ(told, "task 2;chest 150;");
    module.Inject(TalvorTaskMessages::Progress(99, 1, 3, 3));
    EXPECT_EQ(TakeOps(), "1") << "a task that it doesn't know";
}

TEST_F(Tasks, AskAgainWhenTheServerIsLateWithTheNewDay)
{
    SwitchOn();
    // Time is now 101, one second past the end of the day. Claims are refused until a board or
    // calendar of the new day arrives.
    Pass(99);
    EXPECT_TRUE(module.DayTurning() && module.CalTurning());
    EXPECT_FALSE(module.ClaimLogin(3, false));
    Pass(4);
    EXPECT_EQ(TakeOps(), "1 4");
    AnswerBoth();    // with the old day
    Pass(0);
    SayCalendar(module.LastRequestId());
    // Drops whatever was sent so far, so the next check sees just the retry that follows the stale
    // answers.
    TakeOps();
    Pass(55);
    EXPECT_EQ(TakeOps(), "1 4");

    board.DayKey = 2;
    calendar.Today = 4;
    board.DayEndUnix = calendar.DayEndUnix = DayEnd + 86400;
    AnswerBoth();
    Pass(100);
    EXPECT_EQ(TakeOps(), "");
    EXPECT_TRUE(module.LoginClaimable());
    // Now it is past 1000. The chest still says ready, but the end of the week alone has to forbid
    // the claim.
    Pass(800);
    EXPECT_FALSE(module.ClaimChest(0)) << "the week is over";
}

TEST_F(Goals, OneActionWaitsAtATimeAndItsLateAnswerCounts)
{
    // Refused in turn: a slot already taken, one that doesn't exist, a task not done yet, a tier
    // at 800 points, and a refresh that the info doesn't allow.
    EXPECT_FALSE(module.Take(1) || module.Take(9) || module.Deliver(1) || module.ClaimTier(2) || module.Refresh());
    EXPECT_TRUE(module.Take(0));
    // This tier could be claimed; the waiting Take is what forbids it.
    EXPECT_FALSE(module.ClaimTier(1));
    Pass(9);
    EXPECT_EQ(module.LastResult(), (ZelkTalvorCorps::Outcome{2, 0, 0xFFFF}));
    info.MyTakenToday = 2;
    SayInfo(module.LastRequestId(), TalvorCorpsResult::DailyLimit);
    EXPECT_EQ(module.LastResult(), (ZelkTalvorCorps::Outcome{2, 0, 5}));
    // Two taken today equals PerMember, so the free slot no longer helps.
    EXPECT_FALSE(module.Take(0));
    EXPECT_EQ(TakeOps(), "2");
}

TEST_F(Goals, PushesTellOfOwnSlotsAndNewTiersOnly)
{
    std::string told;
    const auto slots =
        module.SlotReady.Subscribe([&](const TalvorCorpsSlotInfo& slot) { told += Base::Format("slot {0};", slot.Slot); });
    const auto tiers = module.TierReached.Subscribe([&](uint8_t tier, uint32_t) { told += Base::Format("tier {0};", tier); });
    for (const uint16_t which : {1, 2, 1, 2}) {
        module.Inject(TalvorCorpsMessages::Progress(TalvorCorpsProgressKind::Slot, which, TalvorCorpsSlotState::Done, 5));
        module.Inject(TalvorCorpsMessages::Progress(TalvorCorpsProgressKind::TierReached, which, 0, 800));
    }
    EXPECT_EQ(told, "slot 1;tier 2;");
    // Slot 1 can be delivered, and tiers 1 and 2 can be claimed.
    EXPECT_EQ(module.Pending(), 3);
    EXPECT_EQ(TalvorCorpsRules::Tiers(module.Info.get()), (TalvorCorpsRules::Standing{2, 0}));
    module.Info->MyContribution = 29;
    EXPECT_EQ(TalvorCorpsRules::TierState(module.Info.get(), 1), TalvorTierState::TooLittle);
}

TEST_F(Goals, FollowTheTurnsOfDayAndWeek)
{
    int32_t weeks = 0;
    const auto counting = module.WeekTurned.Subscribe([&] { weeks++; });
    // The answers keep describing the old day, so for some 200 seconds past its end the module has
    // a reason to ask. It must still do so just twice.
    for (int second = 0; second < 300; second++) {
        Pass(1);
        if (module.Loading())
            Answer();
    }
    EXPECT_EQ(TakeOps(), "1 1");
    EXPECT_EQ(module.Pending(), 0);
    EXPECT_FALSE(module.Take(0));

    module.Inject(TalvorMessages::Reward("ct:1:1", 100, 0, 0, {}));
    EXPECT_EQ(TakeOps(), "1");
    info.Points = 0;
    Answer();
    // The same info again must not count a second turn. WeekKey is still 1, so the drop from 350
    // points to 0 is the sign of the new week.
    SayInfo();
    EXPECT_EQ(weeks, 1) << "fewer points after the week's rewards";
}

TEST_F(Goals, GoWithTheGuild)
{
    int32_t lost = 0;
    const auto counting = module.RightsLost.Subscribe([&] { lost++; });
    guild.CorpsId = 6;
    // The change of corps makes it ask at once, and an answer whose CorpsId is still 5 must not be
    // shown.
    Pass(0);
    Answer();    // still about the old one
    EXPECT_FALSE(module.Info);
    EXPECT_EQ(TakeOps(), "1") << "it waits a little";
    Pass(3);
    EXPECT_EQ(TakeOps(), "1");
    guild = {};
    Pass(20);
    EXPECT_EQ(TakeOps(), "");
    EXPECT_FALSE(module.Shows());
    EXPECT_EQ(lost, 1);
}
