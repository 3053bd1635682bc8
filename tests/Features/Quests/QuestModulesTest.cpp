/*
 * Checks the client's quest state against hand-written server messages: circle tasks with their
 * counters, once-only flags, and the rows that decide whether a quest is offered. In the module
 * tests a message goes in through a ModuleLink, the module updates itself and raises events, and
 * the test then reads its state or what it sent back. The cue tests need no link, as they read a
 * table from a folder or call the rule directly. Game::ZelkClientData::Root is shared by the whole
 * process, so the code that sets it here also clears it.
 */
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Quests/ZelkQuestCue.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Client/ZelkClientData.h"
#include "GameData/Tables/CircleTaskTable.h"
#include "Protocol/Game/World/DailyTaskMessages.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"
#include "TestData/RuleTable.h"

#include <gtest/gtest.h>

namespace Zelk::Quests {

using namespace Protocol::Game;
using TestData::Hex;

namespace {

class CircleTasks : public testing::Test {
protected:
    CircleTasks()
    {
        Game::ZelkClientData::Root = "nowhere";    // the usual settings
        Server.EnterWorld();
        // Each event adds a word to Told, so one string comparison checks which events came, for
        // which task and in what order.
        Heard.push_back(Tasks.TaskCompleted.Subscribe([this](CircleKind, int32_t id) { Told += Base::Format("done {0};", id); }));
        Heard.push_back(Tasks.TaskRemoved.Subscribe(
            [this](CircleKind, int32_t id, bool gaveUp) { Told += Base::Format("{0} {1};", gaveUp ? "gave up" : "gone", id); }));
        Heard.push_back(Tasks.RingBroken.Subscribe([this](CircleKind) { Told += "broken;"; }));
    }
    ~CircleTasks() override { Game::ZelkClientData::Root.clear(); }

    void Say(const TaskListEntry& entry, TaskEvent type)
    {
        Server.Link.Feed(Net::RawGameEvent{TaskMessages::Single(entry, type, 0)});
    }

    TestData::ModuleLink Server;
    ZelkDailyTask Tasks{Server.Link};
    // Declared after Tasks, so the subscriptions are destroyed before the module they listen to.
    std::vector<Base::Subscription> Heard;
    std::string Told, Why;
};

}

TEST_F(CircleTasks, TheMastersCountersOnTheWire)
{
    EXPECT_EQ(DailyTaskMessages::MasterTaskInfo(97, 4).Data, Hex("61 00 00 00 | 04 00 00 00"));
    const SPackMessage rise = DailyTaskMessages::MasterValChanged(true, 5, 261);
    EXPECT_EQ(std::tuple(rise.Cmd, rise.Para1, rise.Para2, rise.Para3, rise.Data),
              std::tuple(13245, 1, 0, 0, Hex("05 00 00 00 | 05 01 00 00")));

    int64_t change = 0;
    Heard.push_back(Tasks.ContributionChanged.Subscribe([&](int64_t by, int64_t) { change = by; }));
    // 0x32 is 50 and 0x03B6 is 950: a fall by 50 to a total of 950. The next message has both
    // parameters 0 and must change neither value, though its data hold other numbers.
    Server.Say(13245, {1, 0xFFFF}, Hex("32 00 00 00 | B6 03 00 00"));
    Server.Say(13245, {0, 0}, Hex("01*8"));
    EXPECT_EQ(std::pair(change, Tasks.Contribution), std::pair(-50L, 950L));

    Server.Say(13201, {0}, Hex("61 00 00 00 | 04 00 00 00"));
    // Neither a first parameter of 1 nor seven bytes instead of eight may touch the counters; the
    // 97 and the ring of 4 have to survive both.
    Server.Say(13201, {1}, Hex("00*8"));
    Server.Say(13201, {0}, Hex("00*7"));
    EXPECT_EQ(Tasks.Master().ToString(), "Master: görev -1 sıra 4 hak 97/100");
    Server.Say(13201, {0}, Hex("61 00 00 00 | 00 00 00 00"));
    EXPECT_EQ(Told, "broken;");
}

TEST_F(CircleTasks, GivingUpBreaksTheRingAndHandingInDoesNot)
{
    Tasks.Level = 30;
    // A ring ends at 10, so the next accepted task starts again at 1 instead of going on to 11.
    Tasks.Employ().Schedule = 10;
    Say({.Id = 16001}, TaskEvent::Accept);
    EXPECT_EQ(Tasks.Employ().Schedule, 1);
    EXPECT_FALSE(Taken(Tasks.CanAccept(CircleKind::Employ), Why));
    Say({.Id = 16001, .Complete = true}, TaskEvent::Complete);
    Say({.IsDel = true, .Id = 16001}, TaskEvent::Update);
    EXPECT_TRUE(Taken(Tasks.CanAccept(CircleKind::Employ), Why)) << Why;

    Say({.Id = 16002}, TaskEvent::Accept);
    EXPECT_TRUE(Taken(Tasks.Abandon(CircleKind::Employ), Why));
    // Abandon only asks. The task stays until the server deletes it, and that deletion is then
    // told as given up and breaks the ring, unlike the deletion of the completed 16001.
    EXPECT_TRUE(Tasks.Employ().HasTask());
    Say({.IsDel = true, .Id = 16002}, TaskEvent::Update);
    EXPECT_EQ(Told, "done 16001;gone 16001;gave up 16002;broken;");
    EXPECT_FALSE(Taken(Tasks.CanAccept(CircleKind::Employ), Why));
    EXPECT_EQ(Why, "bırakma beklemesi sürüyor (60 sn)");
}

TEST_F(CircleTasks, WhatTheFullListCallsFinishedWasNotHandedInJustNow)
{
    Say({.Id = 15001, .Complete = true}, TaskEvent::Update);
    EXPECT_EQ(Told, "");
    EXPECT_EQ(Tasks.Master().CompleteCount, 0);
    EXPECT_FALSE(Tasks.Master().HasTask());
}

TEST_F(CircleTasks, TheRewardGrowsWithTheRingAndTheMastersFirstTenPayMore)
{
    // Ring 10 doubles the row's 1000 and 500, ring 11 pays them plain, and ring 3 of Employ pays
    // 1.2 times as much. With 95 left, the Master's doubled 2000 and 1000 grow again, by 100 and
    // by 20; with 89 left they do not.
    const CircleTaskRow row{.Exp = 500, .Money = 1000};
    for (const auto& [kind, ring, left, money, exp] : {std::tuple{CircleKind::Master, 10, 95, 200000, 20000},
                                                       {CircleKind::Master, 10, 89, 2000, 1000},
                                                       {CircleKind::Master, 11, -1, 1000, 500},
                                                       {CircleKind::Employ, 3, 100, 1200, 600}}) {
        const auto reward = ZelkDailyTask::ExpectedReward(kind, &row, ring, left);
        EXPECT_EQ(std::pair(reward.Money, reward.Exp), std::pair(money, exp)) << ring << " " << left;
    }
    const auto refusal = ZelkDailyTask::TryAcceptError(66055).value();
    EXPECT_EQ(std::pair(refusal.Kind.value(), refusal.Code), std::pair(CircleKind::Employ, -3));
}

TEST(FirstFlags, EachIsTakenOnceAndNoneBeforeTheServerHasTold)
{
    TestData::ModuleLink server;
    ZelkFirstFlags flags(server.Link);
    server.EnterWorld();
    server.Say(13860, {}, Hex("00*7"));
    EXPECT_FALSE(flags.TakeFirst(28));
    // Bit 28 is clear here, so the first TakeFirst succeeds and tells the server. It also marks
    // the flag at once, without waiting for an answer, which is why the second call fails.
    server.Say(13860, {}, Hex("01 00 00 00 00 00 00 80"));
    EXPECT_TRUE(flags.Has(63) && flags.Has(64));
    EXPECT_TRUE(flags.TakeFirst(28));
    EXPECT_FALSE(flags.TakeFirst(28));
    EXPECT_EQ(server.TakeSent(), "4705 {28, 65535, 65535}");
    server.LeaveWorld();
    EXPECT_FALSE(flags.Has(28));
}

TEST(QuestCue, TheLevelOfARowIsTheLowByteOfItsCell)
{
    // 286 is 0x011E, whose low byte 0x1E is 30. In -1 every bit is set, so the low byte is 255,
    // while NeedLevelRaw keeps the whole cell.
    const TestData::TableFolder client("erdata/Data/taskcue_table.bin", {{1, 1, 1, 0, 0, 286}, {2, 1, 1, 0, 0, -1}});
    Game::ZelkClientData::Root = client.At();
    const auto& rows = ZelkQuestCue::Rows();
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(std::pair(int32_t(rows[0].NeedLevel), rows[0].NeedLevelRaw), std::pair(30, 286));
    EXPECT_EQ(std::pair(int32_t(rows[1].NeedLevel), rows[1].NeedLevelRaw), std::pair(255, -1)) << "any level will do";
    Game::ZelkClientData::Root.clear();
}

TEST(QuestCue, ARowIsOpenWhenAllItsConditionsAreMet)
{
    using Cue = ZelkQuestCue;
    const auto stateOf = [](int32_t id) {
        return id == 1 ? Cue::StateOver : id == 2 ? Cue::StateIsGoing : id == 3 ? Cue::StateComplete : Cue::StateInvalid;
    };
    const auto stacks = [](int32_t item) { return item == 7 ? 1 : 0; };
    // Quest 9 has no state of its own, so its conditions decide. The first row just meets them: 2
    // is going, 1 is over, level 50 equals the player's and item 7 is held. Each later row of
    // quest 9 misses one. Quest 3 is already complete, and that state wins although level 99 is
    // not reached.
    const std::pair<Cue::CueRow, int32_t> cases[] = {
        {{.TaskId = 9, .NeedDoing = 2, .NeedComplete = 1, .NeedLevel = 50, .NeedItems = {-1, 7, -1, -1}}, Cue::StateCanAccept},
        {{.TaskId = 4000}, Cue::StateLoopCanAccept},
        {{.TaskId = 9, .NeedLevel = 51}, Cue::StateInvalid},
        {{.TaskId = 9, .NeedDoing = 3}, Cue::StateInvalid},
        {{.TaskId = 9, .NeedComplete = 2}, Cue::StateInvalid},
        {{.TaskId = 9, .NeedItems = {7, -1, -1, 8}}, Cue::StateInvalid},
        {{.TaskId = 3, .NeedLevel = 99}, Cue::StateComplete},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Cue::ShowLevel(each.first, stateOf, 50, stacks), each.second) << &each - cases;
}

}
