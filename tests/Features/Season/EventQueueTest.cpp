/*
 * Checks the client side of the event queue: probing the server, joining, the ready check,
 * cooldowns, announcements and the turn of the day. The fixture owns the module's clock; Pass
 * moves it and ticks, Inject plays the server, and SwitchOn answers with a list that sets the
 * server time to Noon. Requests count their ids upwards, while id 0 marks a message that the
 * server sends unasked. The tests at the end cover the joining rules, the time helpers and the
 * defaults of the JSON tables.
 */
#include "Features/Season/TalvorData.h"
#include "Features/Season/TalvorRules.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Talvor;
using namespace Zelk::Protocol::Game;
using namespace TalvorMessages;
using Kind = TalvorNoticeKind;

namespace {

constexpr int64_t Noon = 1'800'000'000;

struct EventQueue : testing::Test {
    TestData::ModuleLink Server;
    ZelkTalvorEvents Module{Server.Link};
    float Now = 100;
    std::vector<Kind> Notices;
    // Declared last, so it stops listening before Notices and Module are destroyed.
    Base::Subscription Listening =
        Module.Notice.Subscribe([this](const TalvorNotice& notice) { Notices.push_back(notice.Kind); });

    EventQueue()
    {
        Module.Clock = [this] { return Now; };
        Server.EnterWorld();
    }
    void Pass(float seconds)
    {
        Now += seconds;
        Module.Tick(Now);
    }
    void SwitchOn(TalvorQueueInfo queue = {}) { Module.Inject(Events(0, {.ServerNowUnix = Noon, .Queue = queue})); }
    int64_t Asked(uint16_t op) const { return std::ranges::count(Module.Sent, op, &ZelkTalvorEvents::SentRequest::Op); }
};

TEST_F(EventQueue, ASilentServerIsAskedOnceAStay)
{
    // The first request waits about a second and a half after entering, and an answer is awaited
    // for eight seconds: 7.9 seconds after asking the module is still probing, at 8.1 it gives up.
    Pass(1.4f);
    EXPECT_EQ(Server.TakeSent(), "");
    Pass(0.2f);
    EXPECT_EQ(Server.TakeSent(), "19910 {1, 1, 0}");
    Pass(7.9f);
    EXPECT_EQ(Module.Avail, TalvorAvail::Probing);
    Pass(0.2f);
    EXPECT_EQ(Module.Avail, TalvorAvail::Disabled);
    Server.EnterWorld(1);
    Pass(100);
    EXPECT_EQ(Server.TakeSent(), "");

    Server.LeaveWorld();
    Server.EnterWorld();
    Pass(2);
    Pass(9);
    EXPECT_EQ(Server.TakeSent(), "19910 {1, 2, 0}");
    // Carries id 2, whose wait has already run out. The module switches on nevertheless and then
    // asks for queue, counts and match.
    Module.Inject(Events(2, {.ServerNowUnix = Noon}));
    EXPECT_TRUE(Module.Enabled()) << "a late answer counts";
    EXPECT_EQ(Server.TakeSent(), "19910 {5, 3, 0}\n19910 {6, 4, 0}\n19910 {7, 5, 0}");
}

TEST_F(EventQueue, EachLoginAsksAnew)
{
    SwitchOn();
    Pass(2);
    Server.TakeSent();
    Server.EnterWorld(1);
    Pass(2);
    EXPECT_EQ(Server.TakeSent(), "") << "another map is no login";
    Server.LeaveWorld();
    Server.EnterWorld();
    Pass(2);
    EXPECT_TRUE(Module.Loading()) << "nothing is left of the last login's queue, counts and match";
}

TEST_F(EventQueue, WhatHasEndedIsAskedForOnceMore)
{
    const TalvorEventsInfo list{.ServerNowUnix = Noon,
                                .Activities = {{.Id = 1, .EndUnix = Noon + 60}, {.Id = 2, .EndUnix = Noon + 90}}};
    Pass(2);
    Module.Inject(Events(Module.LastRequestId(), list));
    const int64_t before = Asked(TalvorEventsOp::List);
    Pass(59);
    EXPECT_EQ(Asked(TalvorEventsOp::List), before);
    // The steps reach 79, 99 and 119 seconds. The first passes the end of activity 1, the second
    // that of activity 2; the third passes none, so the count stays at 2 although the server still
    // lists both.
    for (const int64_t times : {1, 2, 2}) {
        Pass(20);
        EXPECT_EQ(Asked(TalvorEventsOp::List), before + times);
        TalvorEventsInfo old = list;
        // The old list has to carry the current time, otherwise it would set the module's clock
        // back to Noon.
        old.ServerNowUnix = Module.ServerNow();
        Module.Inject(Events(Module.LastRequestId(), old));
    }
}

TEST_F(EventQueue, ARefusalOrNonsenseSwitchesItOff)
{
    for (const SPackMessage& reply : {EventsUnavailable(0), SPackMessage{14910, 2}, SPackMessage{14910, 0, 0, 0, "short"}}) {
        Module.RequestList();
        Module.Inject(reply);
        EXPECT_EQ(Module.Avail, TalvorAvail::Disabled) << reply.ToString();
    }
    EXPECT_FALSE(Module.Join(1));
}

TEST_F(EventQueue, RequestIdsSkipTheIdOfPushes)
{
    // Ids have 16 bits. After 65535 comes 1, because an answer with id 0 could not be told from a
    // push.
    for (int i = 0; i < 65535; i++)
        Module.NextId();
    EXPECT_EQ(Module.NextId(), 1);
}

TEST_F(EventQueue, FromJoiningToTheBattle)
{
    SwitchOn();
    Server.TakeSent();
    EXPECT_TRUE(Module.Join(0x102));
    EXPECT_FALSE(Module.Join(1));
    // SwitchOn used up ids 1 to 3. The activity 0x102 goes out low byte first, as 02 01.
    EXPECT_EQ(Server.TakeSent(), "19910 {2, 4, 0} 0201");
    // The same state sent twice must give one Joined notice only.
    for (int twice = 0; twice < 2; twice++)
        Module.Inject(QueueState(0, 4, {0x102, TalvorQueueState::Queued}));
    Module.Inject(Ready(0x102, 30, false, Noon + 20));
    Pass(5);
    // The deadline Noon + 20 decides, not the 30 seconds: five seconds on, 15 are left.
    EXPECT_FLOAT_EQ(Module.ReadyLeft(), 15);
    EXPECT_TRUE(Module.Answer(true));
    EXPECT_FALSE(Module.Answer(false));
    Module.Inject(QueueState(0, 0, {0x102, TalvorQueueState::Entered}));
    EXPECT_FALSE(Module.Leave());
    EXPECT_EQ(Notices, (std::vector{Kind::Joined, Kind::Entered}));
    EXPECT_EQ(Module.ReadyActivity, 0);

    // The push of the next check gets lost; the list tells of it.
    SwitchOn({1, TalvorQueueState::ReadyCheck, 0, Noon + 25});
    EXPECT_EQ(Module.ReadyActivity, 1);
    // One second past the deadline with no answer given. That counts as a decline, which is
    // forgotten after half an hour.
    Pass(26);
    Module.Inject(Ready(1, 0, true, 0));
    EXPECT_EQ(Module.RecentDeclines(), 1);
    Pass(1801);
    EXPECT_EQ(Module.RecentDeclines(), 0);
}

TEST_F(EventQueue, OnlyTheOwnJoinIsRememberedAsRefused)
{
    SwitchOn();
    // A push belongs to no join of the player's own, so it leaves no Refusal behind.
    Module.Inject(QueueState(TalvorQueueResult::Dropped, 0, {}));
    EXPECT_FALSE(Module.Refusal);
    Module.Join(2);
    Module.Inject(QueueState(TalvorQueueResult::Cooldown, Module.LastRequestId(), {.Extra = 300}));
    EXPECT_EQ(Module.Refusal.value().Activity, 2);
    Pass(100);
    EXPECT_EQ(Module.CooldownLeft(), 200);

    Module.Join(2);
    // This join gets no answer. After nine seconds it is no longer pending, and the list is asked
    // for to find out how things stand.
    Pass(9);
    EXPECT_EQ(Module.PendingJoin, 0);
    EXPECT_EQ(Module.Sent.back().Op, TalvorEventsOp::List);
}

TEST_F(EventQueue, ACooldownAndADeclineBeforeTheFirstListOutlastIt)
{
    Module.Inject(Ready(1, 30, false, 0));
    Module.Answer(false);
    Module.Inject(QueueState(TalvorQueueResult::Declined, 0, {.Extra = 300}));
    Pass(4);
    SwitchOn();
    // The 300 seconds began before the server time was known. Four have passed since, and the
    // first list must not reset the rest.
    EXPECT_EQ(Module.CooldownLeft(), 296);
    EXPECT_EQ(Module.RecentDeclines(), 1);
}

TEST_F(EventQueue, AnAnnouncementIsTakenOnceIn90SecondsAndOutlastsTheSeason)
{
    SwitchOn();
    // The announcements come at 0, 60 and 91 seconds. The second is dropped as a repeat and does
    // not restart the 90 seconds, so the third is taken although only 31 seconds lie between them.
    for (const float later : {0.0f, 60.0f, 31.0f}) {
        Pass(later);
        Module.Inject(Announce(TalvorAnnounceKind::Soon, 1, 5));
    }
    Module.Inject(EventsUnavailable(0));
    EXPECT_EQ(Module.Unread(), 2);
    for (int i = 0; i < 49; i++)
        Module.AddNews({.Kind = Kind::Public});
    // 49 and the two announcements make 51, one more than is kept. The newest stands in front, so
    // the one from Noon falls off the back.
    EXPECT_EQ(Module.News.size(), 50u);
    EXPECT_EQ(Module.News.back().Time, Noon + 91);
}

TEST_F(EventQueue, TheDayTurnsAndAServerThatLagsIsAskedOnceMore)
{
    SwitchOn();
    const auto answerWithTheSameDay = [&] {
        // Runs over a copy, since Inject may add requests to Sent during the loop.
        for (const auto& request : std::vector(Module.Sent))
            if (request.Op == TalvorEventsOp::Counts)
                Module.Inject(ActivityCounts(0, request.Id, Noon + 10, {{5, 1, 3}, {7, 1, 3}, {5, 2, 3}}));
    };
    answerWithTheSameDay();
    Module.Inject(Dungeons(0, 0, Noon + 10, {{80, 2, 3}}));
    // Activity 5 is listed twice; the later row counts.
    EXPECT_EQ(Module.TryCount(5).value().Today, 2);
    Pass(10);
    EXPECT_TRUE(Module.Counts.empty());
    EXPECT_EQ(Module.TryDungeon(80).value().Today, 0);
    EXPECT_EQ(Module.TryDungeon(80).value().Limit, 3);
    // One request comes from switching on and one from the turn of the day at Noon + 10. The
    // server keeps answering with the old day, so a third follows a minute later, and after that
    // no more.
    for (const auto& [later, asked] : {std::pair(59.0f, 2), std::pair(1.0f, 3), std::pair(500.0f, 3)}) {
        answerWithTheSameDay();
        Pass(later);
        EXPECT_EQ(Asked(TalvorEventsOp::Counts), asked) << later;
    }
    EXPECT_TRUE(Module.DungeonsOn());
    Module.Inject(Dungeons(1, 0, 0, {}));
    EXPECT_FALSE(Module.DungeonsOn() || Module.RequestDungeons());
}

TEST(EventRules, WhatKeepsAPlayerOut)
{
    using enum TalvorRules::Block;
    const struct {
        uint8_t State;
        int32_t Level;
        TalvorQueueInfo Queue;
        int64_t Cooldown, Money;
        // The rows also fix which reason wins. Level comes before cooldown, cooldown and another
        // queue come before a closed event, and a closed event before missing money. Level 0 and
        // money -1 count as unknown and keep nobody out. Being in the queue of the same activity
        // is no obstacle either.
        TalvorRules::Block Expected;
    } cases[] = {{2, 0, {}, 0, -1, None},         {2, 9, {}, 5, 0, Locked},          {2, 51, {}, 0, 100, LevelHigh},
                 {0, 10, {}, 5, 100, Cooldown},   {0, 10, {2, 1}, 0, 0, OtherQueue}, {1, 10, {2, 3}, 0, 100, None},
                 {1, 10, {1, 1}, 0, 99, NoMoney}, {0, 10, {}, 0, 0, Closed},         {3, 10, {}, 0, 0, Later}};
    for (const auto& c : cases) {
        const TalvorActivityInfo a{
            .Id = 1, .MinLevel = 10, .MaxLevel = 50, .State = c.State, .TicketItem = 5, .TicketPrice = 100};
        EXPECT_EQ(TalvorRules::JoinBlock(&a, c.Level, &c.Queue, c.Cooldown, TalvorRules::TicketPlan(&a, 0, c.Money), false),
                  c.Expected)
            << &c - cases;
    }
}

TEST(EventRules, Times)
{
    for (const auto& [seconds, text] : {std::pair(-5, "00:00"), {3599, "59:59"}, {3600, "1:00:00"}, {97200, "27:00:00"}})
        EXPECT_EQ(TalvorRules::Clock(seconds), text);
    const Base::DateTime monday(2026, 3, 2, 20);
    // 1200 minutes are 20:00, exactly now. A slot that is just starting counts as past, so the
    // next one is a week away; a minute earlier it is still today's.
    EXPECT_EQ(TalvorRules::NextSlot({1, 1200}, monday), monday.AddDays(7));
    EXPECT_EQ(TalvorRules::NextSlot({1, 1200}, monday.AddMinutes(-1)), monday);
    EXPECT_FALSE(TalvorRules::NextSlot({7, 0}, monday));
    // 21 hours after the epoch is already midnight of the next day, so the wall clock runs three
    // hours ahead of UTC.
    EXPECT_EQ(ZelkTalvorEvents::Wall(21 * 3600), Base::DateTime(1970, 1, 2));
}

TEST(SeasonTables, WhatATableLeavesOutHasItsDefault)
{
    const auto tasks = Engine::ReadText<TalvorTasksFile>(
        R"({"daily": [{"id": 1}, {"id": 3, "points": 0, "new": [1]}], "weekly": [{"id": 1}, {"id": 2}]})", "tasks");
    // The id decides before the period: 1 is in both lists and takes the daily 10 even for period
    // 2, while 2 is only weekly and gives 30 for period 1. The period matters only for an unknown
    // id such as 9. A written 0 is kept and not replaced by the default.
    for (const auto& [id, period, points] : {std::tuple(1, 2, 10), {2, 1, 30}, {3, 1, 0}, {9, 1, 10}, {9, 2, 30}})
        EXPECT_EQ(TalvorData::Points(uint16_t(id), period, tasks), points) << id;
    EXPECT_TRUE(TalvorData::Load<TalvorTasksFile>("missing").daily.empty());
    EXPECT_EQ(TalvorData::Extra(1)->percent, 200);

    struct Mistaken {    // the file has a list there
        int32_t version = -1, events = 0;
        static void Fields(std::function<void(const char*, int32_t Mistaken::*)> visit)
        {
            visit("version", &Mistaken::version);
            visit("events", &Mistaken::events);
        }
    };
    // The one field of the wrong type costs the whole table, so even version keeps its default of
    // -1.
    EXPECT_EQ(TalvorData::Load<Mistaken>("events").version, -1);
}

}
