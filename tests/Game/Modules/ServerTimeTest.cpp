/*
 * Tests the server's clock, the time of day in the game world and the countdowns on the screen,
 * with time in the test's own hands. The fixtures replace the clocks with the member Now, which a
 * test moves on by hand before it asks again or calls Tick. The server's words go through Tell,
 * Begin or Server.Say, and are heard only by modules already built on the same link. The clock
 * hooks are static, so the fixture puts them back when it ends.
 */
#include "Base/Text.h"
#include "Game/Modules/ZelkCountdowns.h"
#include "Game/Modules/ZelkGameTime.h"
#include "Game/Modules/ZelkServerClock.h"
#include "TestData/ByteWriter.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Game;
using Base::DateTime;
using TestData::ByteWriter;

namespace {

constexpr uint16_t ServerTime = 13230, WorldTime = 12126, Start = 13232, Stop = 13238;

struct TimeTest : testing::Test {
    TimeTest()
    {
        ZelkServerClock::ResetForTests();
        // The function holds this, so it must not outlive the fixture; the destructor replaces it
        // for that reason.
        ZelkServerClock::Tick = ZelkGameTime::Tick = [this] { return Now; };
        ZelkServerClock::LocalNow = [] { return DateTime(2025, 1, 15, 9, 30, 45); };
    }
    ~TimeTest() override
    {
        ZelkServerClock::ResetForTests();
        ZelkServerClock::Tick = ZelkGameTime::Tick = &Systems::ZelkLink::Now;
        ZelkServerClock::LocalNow = &DateTime::Now;
    }
    // The first parameter, 0, says that Unix seconds follow; with 1 it would be a date in fields.
    // The tolerance is in minutes.
    void Tell(int64_t unix, uint16_t tolerance = 0xFFFF)
    {
        Server.Say(ServerTime, {0, 0, tolerance}, ByteWriter().I64(unix).Bytes);
    }

    float Now = 100;
    TestData::ModuleLink Server;
};

struct CountdownTest : TimeTest {
    CountdownTest()
    {
        Countdowns.Clock = [this] { return Now; };
        Countdowns.ServerNow = [this] { return ServerNow; };
        // Any text but the time format is a plain #, which is why the expected lines below begin
        // with it.
        Countdowns.Text = [](uint32_t id) { return id == ZelkCountdowns::TimeFormat ? "&001:&002:&003" : "#"; };
        Countdowns.SceneNameOf = [](int32_t id) { return "scene " + std::to_string(id); };
        Countdowns.QuestNameOf = [this](int32_t id) {
            return KnowsQuests ? std::optional("quest " + std::to_string(id)) : std::nullopt;
        };
        Counter = Countdowns.Changed.Subscribe([this] { Changes++; });
    }
    // Type 0 is a quest and type 1 a scene. The stamp is the server's time at which the countdown
    // began.
    void Begin(uint16_t type, uint32_t id, int32_t seconds, int64_t stamp = 0)
    {
        Server.Say(Start, {type}, ByteWriter().I64(stamp).I32(seconds).U32(id).Bytes);
    }

    ZelkCountdowns Countdowns{Server.Link};
    int64_t ServerNow = 0;
    bool KnowsQuests = true;
    int Changes = 0;
    // Declared last and so destroyed first, while the countdowns and the counter it writes to
    // still exist.
    Base::Subscription Counter;
};

}

TEST_F(TimeTest, TheServersClockRunsOnAndIsNotTurnedBackFar)
{
    const ZelkServerClock clock(Server.Link);
    EXPECT_EQ(ZelkServerClock::ServerUnix(), 0);
    Tell(1'700'000'000);
    // The clock gives whole seconds, rounded down: 90.9 seconds later it shows 90 more.
    Now += 90.9f;
    EXPECT_EQ(ZelkServerClock::ServerUnix(), 1'700'000'090);
    // The clock stands 90 past the first time, so this would turn it back 910 + 90 = 1000 seconds,
    // over 16 minutes. A tolerance of 10 refuses that, one of 20 allows it.
    Tell(1'700'000'000 - 910, 10);
    EXPECT_EQ(ZelkServerClock::ServerUnix(), 1'700'000'090) << "sixteen minutes are too many";
    Tell(1'700'000'000 - 910, 20);
    EXPECT_EQ(ZelkServerClock::ServerUnix(), 1'699'999'090);
}

TEST_F(TimeTest, AWrongTimeOfOneServerEndsWithTheNextConnection)
{
    const ZelkServerClock clock(Server.Link);
    Tell(4'000'000'000, 10);
    Tell(1'700'000'000, 10);
    EXPECT_EQ(ZelkServerClock::ServerUnix(), 4'000'000'000);
    // A new connection lifts the tolerance for the next time told, but keeps the old time until
    // then.
    Server.Reach(Net::NetPhase::ConnectingLs);
    EXPECT_EQ(ZelkServerClock::ServerUnix(), 4'000'000'000) << "until that server says otherwise";
    Tell(1'700'000'000, 10);
    EXPECT_EQ(ZelkServerClock::ServerUnix(), 1'700'000'000);
}

TEST_F(TimeTest, TheServersWallClockCorrectsTheDevices)
{
    const ZelkServerClock clock(Server.Link);
    EXPECT_EQ(ZelkServerClock::CorrectedNow(), DateTime(2025, 1, 15, 9, 30, 45));
    // The year counts from 1900 and the month from 0, so this is 15 January 2025, 10:30:00. The
    // device is set right by exactly one hour and keeps its own 45 seconds.
    Server.Say(ServerTime, {1}, ByteWriter().U32s({125, 0, 15, 10, 30, 0}).Bytes);
    EXPECT_EQ(ZelkServerClock::CorrectedNow(), DateTime(2025, 1, 15, 10, 30, 45));
    Server.Say(ServerTime, {1}, ByteWriter().U32s({125, 12, 15, 10, 30, 0}).Bytes);
    Server.Say(ServerTime, {1}, ByteWriter().U32s({0xFFFFFFFF, 0, 0, 24, 60, 0}).Bytes);
    EXPECT_EQ(ZelkServerClock::CorrectedNow(), DateTime(2025, 1, 15, 10, 30, 45)) << "there are no such moments";
    // Times before 1970 are raised to its start, and times too late for a date are cut to
    // MaxSafeUnix.
    EXPECT_EQ(ZelkServerClock::FromUnix(-5).Year(), 1970);
    EXPECT_EQ(ZelkServerClock::FromUnix(300'000'000'000), DateTime::FromUnixSeconds(ZelkServerClock::MaxSafeUnix));
}

TEST_F(TimeTest, TheDayOfTheWorldRunsAtItsOwnSpeed)
{
    ZelkGameTime time(Server.Link);
    EXPECT_EQ(time.TimeOfDay(), 0);
    // The floats are the time of day, the speed and the start of the day, in seconds. Ten real
    // seconds at speed 60 make 36000 + 600 = 36600.
    Server.Say(WorldTime, {0, 1}, ByteWriter().F32s({36000, 60, 21600}).Bytes);
    EXPECT_TRUE(time.HideSun && !time.FineDay);
    EXPECT_EQ(time.DayStartTime, 21600);
    Now += 10;
    EXPECT_EQ(time.TimeOfDay(), 36600);
    Now += 1000;
    EXPECT_EQ(time.TimeOfDay(), 36600 + 60000 - 86400);

    // 90000 wraps round to 90000 - 86400 = 3600. A negative speed becomes 1, while the odd start
    // of day and sun flag are not taken over.
    Server.Say(WorldTime, {1, 7}, ByteWriter().F32s({90000, -2, 40000}).Bytes);
    EXPECT_EQ(time.TimeOfDay(), 3600);
    EXPECT_TRUE(time.Speed == 1 && time.DayStartTime == 21600 && time.HideSun) << "what makes no sense changes nothing";
    Server.Say(WorldTime, {1, 0}, ByteWriter().F32s({std::nanf(""), 1}).Bytes);
    EXPECT_EQ(time.TimeOfDay(), 0);
    Server.Say(WorldTime, {1, 0, 5});
    EXPECT_EQ(time.SunNum, 5);
}

TEST_F(CountdownTest, CountsDownAndEnds)
{
    Begin(1, 57, 3);
    ASSERT_EQ(Countdowns.Items.size(), 1u);
    EXPECT_EQ(Countdowns.Items[0].ToString(), "#scene 57 3 sn");
    Now += 1;
    Countdowns.Tick(Now);
    EXPECT_EQ(Countdowns.Items[0].Seconds, 3) << "more than a second has to pass";
    // After 2.5 seconds two whole ones are taken off, 3 - 2 = 1. Changes ends at 3: the beginning,
    // this step and the end, but not the tick that altered nothing.
    Now += 1.5f;
    Countdowns.Tick(Now);
    EXPECT_EQ(Countdowns.Items[0].Seconds, 1);
    Now += 5;
    Countdowns.Tick(Now);
    EXPECT_TRUE(Countdowns.Items.empty());
    EXPECT_EQ(Changes, 3);
    EXPECT_EQ(Countdowns.TimeText({.Seconds = 3725}), "#1:2:5");
}

TEST_F(CountdownTest, EndsInTimeAtAnyFrameRate)
{
    constexpr int halfAnHour = 1800;
    for (const int frameRate : {15, 30, 60, 144, 240}) {
        Begin(1, 57, halfAnHour);
        int frame = 0;
        // Time comes from the frame's number, so the test adds up no rounding errors. The
        // countdown must carry its fractions over: at 15 frames a second has passed only after 16
        // of them, and starting anew from there would stretch 1800 seconds to 1920.
        while (!Countdowns.Items.empty())
            Countdowns.Tick(Now + double(++frame) / frameRate);
        EXPECT_NEAR(double(frame) / frameRate, halfAnHour, 0.1) << frameRate;
    }
}

TEST_F(CountdownTest, ThereAreFourAtMost)
{
    for (uint32_t id = 1; id <= 5; id++)
        Begin(1, id, 100);
    EXPECT_EQ(Countdowns.Items.size(), 4u);
    // The list is now 4, 3, 2, 1: the fifth found no room and pushed nobody out.
    EXPECT_EQ(Countdowns.Items[0].Id, 4u) << "the newest first";
    Begin(1, 2, 7);
    EXPECT_EQ(Countdowns.Items[2].Seconds, 7) << "one of them begins anew";
    Server.Say(Stop, {0}, ByteWriter().U32(2).Bytes);
    EXPECT_EQ(Countdowns.Items.size(), 4u) << "no quest has this id";
    Server.Say(Stop, {1}, ByteWriter().U32(2).Bytes);
    EXPECT_EQ(Countdowns.Items.size(), 3u);
    ServerNow = 2000;
    // Begun at 1000 for 600 seconds it ended at 1600, and the server's time is 2000.
    Begin(1, 9, 600, 1000);
    EXPECT_EQ(Countdowns.Items.size(), 3u) << "it was over before it came";
}

TEST_F(CountdownTest, OneOfAnUnknownQuestWaitsForIt)
{
    KnowsQuests = false;
    Begin(0, 12, 60);
    Begin(0, 13, 60);
    EXPECT_EQ(Countdowns.PendingCount(), 2u);
    Server.Say(Stop, {0}, ByteWriter().U32(13).Bytes);
    Now += 10.5f;
    Countdowns.Tick(Now);
    // The time spent waiting counts: 10 whole seconds have gone by, so the quest appears with 50
    // of its 60.
    KnowsQuests = true;
    Countdowns.Tick(Now);
    ASSERT_EQ(Countdowns.Items.size(), 1u);
    EXPECT_EQ(Countdowns.Items[0].ToString(), "#quest 12 50 sn");

    KnowsQuests = false;
    Begin(0, 14, 60);
    Now += 31;
    Countdowns.Tick(Now);
    EXPECT_EQ(Countdowns.PendingCount(), 0u) << "not for ever";
    // Quest 12 would run until 160 and it is 141.5 now, so it is leaving the world that removes
    // it.
    Server.EnterWorld();
    Server.LeaveWorld();
    EXPECT_TRUE(Countdowns.Items.empty());
}
