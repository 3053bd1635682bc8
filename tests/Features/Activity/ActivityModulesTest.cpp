/*
 * Drives the activity modules as a server would: each is built on the fixture's link, the world is
 * entered, and messages or events are fed in. The tests then look at the module's state, at
 * whether a request was taken or refused, and at what was sent back. Time comes in as arguments or
 * through Tick, so nothing waits for a real clock. TakeSent hands over what was sent since the
 * last call, which is why some tests call it just to clear the way.
 */
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

#include "Base/DateTime.h"
#include "Features/Activity/ZelkActivity.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Activity/ZelkEscort.h"
#include "Features/Activity/ZelkKeJu.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/Activity/ActivityMessages.h"
#include "Protocol/Game/Activity/AutoKillMessages.h"
#include "Protocol/Game/Activity/DungeonMessages.h"
#include "Protocol/Game/Activity/KeJuMessages.h"
#include "Protocol/Game/World/MonsterInitData.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using Base::DateTime;
using TestData::Hex;

namespace {

// Modules are given Server.Link and must be made before the messages they are to hear. Why is
// handed to Taken along with each request.
struct Modules : testing::Test {
    TestData::ModuleLink Server;
    std::string Why;

    void Say(const SPackMessage& m) { Server.Say(m); }
};

}

TEST_F(Modules, ActivitiesFollowMidnightAndTheWeek)
{
    using enum Activity::ActivityStatus;
    Activity::ZelkActivityEntry night;
    night.BeginHour = 22;
    night.EndHour = 2;
    night.DayMask = 0b1000001;    // Saturday and Sunday
    // The 14th is a Saturday. A night belongs to the day it begins on: Monday 0:00 is still
    // Running as part of Sunday's, and Monday 2:00 is NotToday. Saturday 0:10 is NotStarted,
    // because Friday is not in the mask and Saturday's own night is yet to come.
    const std::pair<DateTime, Activity::ActivityStatus> cases[] = {
        {{2026, 11, 13, 23, 59}, NotToday},  {{2026, 11, 14, 12, 0}, NotStarted}, {{2026, 11, 14, 22, 0}, Running},
        {{2026, 11, 15, 1, 59}, Running},    {{2026, 11, 15, 2, 0}, NotStarted},  {{2026, 11, 16, 0, 0}, Running},
        {{2026, 11, 14, 0, 10}, NotStarted}, {{2026, 11, 16, 2, 0}, NotToday},
    };
    for (const auto& [time, status] : cases)
        EXPECT_EQ(Activity::ZelkActivity::StatusOf(night, false, time), status) << Base::ToText(time, "dd HH:mm");
}

TEST_F(Modules, TheServersListHoldsOverTheClock)
{
    Activity::ZelkActivity calendar(Server.Link);
    Server.EnterWorld();
    // 0x000A000B means 10:00 to 11:00. 9001 has no day in its mask and is asked about at 3:00, yet
    // it runs because the server marks it open. 9002 has all seven days but is not marked.
    Say(ActivityMessages::List(false, {ActivityListEntry::FromWire(9001, 0, 0, 0x000A000B, 0, true),
                                       ActivityListEntry::FromWire(9002, 0, 0, 0x000A000B, 127, false)}));
    // Announces five entries and brings none.
    Server.Say(13823, {}, Hex("00 00 0500"));    // damaged: the list stays
    EXPECT_EQ(calendar.Get(9001, DateTime(2026, 1, 1, 3))->Status, Activity::ActivityStatus::Running);
    EXPECT_EQ(calendar.Get(9002, DateTime(2026, 1, 1, 11))->Status, Activity::ActivityStatus::Ended);
    EXPECT_FALSE(Taken(calendar.Join(9002), Why));
    EXPECT_FALSE(calendar.Get(9003));
    // A refused Join must not reach the server.
    EXPECT_EQ(Server.TakeSent(), "");
}

TEST_F(Modules, DungeonCountsEndWithTheLogin)
{
    Dungeon::ZelkDungeon dungeons(Server.Link);
    Server.EnterWorld();
    Say(DungeonMessages::FbInfoList({{0, 38, 2}}));
    // Entering another scene keeps the counts; only leaving the world empties them.
    Server.EnterWorld(38);
    EXPECT_EQ(dungeons.CountOf(38), 2);
    Server.LeaveWorld();
    EXPECT_EQ(dungeons.CountOf(38), 0);
}

TEST_F(Modules, ATeamsQuestionIsAnsweredOnceAndInTime)
{
    Dungeon::ZelkDungeon dungeons(Server.Link);
    Server.EnterWorld();
    Say(DungeonMessages::Ask({{}, 3, 1, 38, "A"}));
    // Kept so that the same question can be answered a second time after PendingAsk has moved on.
    const Dungeon::AskPtr ask = dungeons.PendingAsk;
    EXPECT_TRUE(Taken(dungeons.Answer(false), Why));
    EXPECT_FALSE(Taken(dungeons.Answer(true, ask), Why));
    Say(DungeonMessages::Ask({{}, 3, 2, 38, "A"}));
    // Just past the deadline, so the second question can no longer be answered. The single message
    // sent is the refusal of the first.
    dungeons.Tick(dungeons.PendingAsk->Deadline + 0.1f);
    EXPECT_FALSE(Taken(dungeons.Answer(true), Why));
    EXPECT_EQ(Server.Sent.size(), 1u);
}

TEST_F(Modules, ACartUnderTheIdOfADeadOneLives)
{
    Escort::ZelkEscort escorts(Server.Link);
    Server.EnterWorld();
    const auto guard = std::make_shared<MonsterInitData>();
    guard->ObjType = ErActorType::TaskGuard;
    // MyCarts is about carts hired by the player, so the guard carries the player's own id.
    guard->HirerCrid = Server.SelfCrid;
    Net::NpcObjectEvent created{.Init = guard};
    created.Payload.Crid = 77;
    Server.Link.Feed(created);
    Server.Link.Feed(Net::DeathEvent{.Crid = 77});
    EXPECT_TRUE(escorts.MyCarts().empty());
    // The same id comes back after its death. A module that went on treating 77 as dead would
    // leave the list empty.
    Server.Link.Feed(created);
    EXPECT_EQ(escorts.MyCarts().size(), 1u);
}

TEST_F(Modules, TheExamRemembersWhatWasAnsweredAndHelped)
{
    using KeJu::ZelkKeJu;
    ZelkKeJu exam(Server.Link);
    Server.EnterWorld();
    Say(KeJuMessages::GameRule(KeJuFlag::XiangShi, {}));
    // The 2 counts from zero, so the log below calls it question 3.
    Say(KeJuMessages::CurrentQid(900, 2, 0));
    Say(KeJuMessages::DoubleItemReturn(0));
    // Doubling was the help already used on this question, so cutting wrong choices is refused.
    EXPECT_EQ(exam.CanUseCutErr(), ZelkKeJu::TooManyHelps);
    // 7 is not among the choices. The refusal must leave the question open, for the next answer is
    // taken; after that a further one is refused, and just one message goes out.
    EXPECT_FALSE(Taken(exam.Answer(7), Why));
    ASSERT_TRUE(Taken(exam.Answer(2), Why));
    EXPECT_FALSE(Taken(exam.Answer(3), Why));
    EXPECT_EQ(Server.TakeSent(), "4576 {1001, 2, 65535} 02000000");
    Say(KeJuMessages::CheckAnswer(NoPara, 10));
    // The 10 points told by the server are logged as 20 because of the doubling.
    EXPECT_EQ(exam.AnswerLog.at(0).ToString(), "soru 3 (#900) seçenek 2 → doğru 20 ×2");

    // Ticks at 9, 11 and 12 seconds together send one message for question 900, so a later tick
    // must not repeat it.
    for (const float late : {9.0f, 11.0f, 12.0f})
        exam.Tick(exam.QuestionStartedAt + late);
    EXPECT_EQ(Server.TakeSent(), "4717 {1005, 900, 65535}");
}

TEST_F(Modules, TheServerHasTheLastWordOnAHunt)
{
    const auto reply = [](uint16_t type, uint16_t allowed) { return AutoKillMessages::VipReturn(type, allowed, 60, 5, 0, 0); };
    // Each case lists the server's replies and the reason the hunt should stop with; an empty one
    // means it goes on. In the last, the start that comes after the forbidden scene must not bring
    // the hunt back.
    const std::pair<std::vector<SPackMessage>, const char*> cases[] = {
        {{reply(AutoKillReturn::Started, 1)}, ""},
        {{reply(AutoKillReturn::Started, 0)}, "sunucu izni kalktı (para2 = 0)"},
        {{reply(AutoKillReturn::NewPearl, 1), reply(AutoKillReturn::PearlOut, 0)}, "inci bitti"},
        {{AutoKillMessages::SceneForbidden(1), reply(AutoKillReturn::Started, 1)}, "sahne kaydı yok"},
    };
    for (const auto& [replies, reason] : cases) {
        AutoKill::ZelkAutoKill hunt(Server.Link);
        // Reasons are appended, so stopping twice would show as a longer text.
        std::string stopped;
        const auto heard = hunt.Stopped.Subscribe([&](const std::string& why) { stopped += why; });
        Server.EnterWorld(250);    // no table knows it, so the server decides
        ASSERT_TRUE(Taken(hunt.Start(), Why) && hunt.Pending);
        // Drops what Start sent, so the check below sees only the answer to the replies.
        Server.TakeSent();
        for (const SPackMessage& each : replies)
            Say(each);
        EXPECT_EQ(stopped, reason);
        EXPECT_EQ(hunt.Running, stopped.empty()) << reason;
        EXPECT_EQ(Server.TakeSent(), stopped.empty() ? "" : "4682 {4, 65535, 65535}") << reason;
    }
}

TEST_F(Modules, AHuntGoesAsFarAsWasChosenWhileItsTimeLasts)
{
    using AutoKill::ZelkAutoKill;
    ZelkAutoKill hunt(Server.Link);
    // Seconds left, chosen setting, attack range, return distance. The near setting gives 15 and
    // 20 while time is left, but 30 and 35 once it is 0.
    const std::tuple<int64_t, int32_t, float, float> cases[] = {{0, ZelkAutoKill::PisFightNear, 30, 35},
                                                                {60, ZelkAutoKill::PisFightNear, 15, 20},
                                                                {60, ZelkAutoKill::PisFightMiddle, 30, 40},
                                                                {60, ZelkAutoKill::PisAutoTeam, 50, 60}};
    for (const auto& [seconds, chosen, attacks, returns] : cases) {
        hunt.AdvanceSeconds = seconds;
        // Fresh settings for each case, with only the chosen bit set.
        hunt.Settings.emplace().PickFlags = 1u << chosen;
        EXPECT_EQ(std::pair(hunt.AttackRange(), hunt.ReturnDistance()), std::pair(attacks, returns)) << chosen;
    }
}
