/*
 * Tests the automatic walk, gathering and the opening of an NPC's panel one at a time, with server
 * messages and events fed through a test link. In the walk tests the fixture itself is the
 * executor: the module calls Begin with a target, gets a one-point route, and the test reports the
 * end of the way by ReachedEnd. What the module announces is collected in one string, which shows
 * the order of the events too. Deadlines are tried by giving Tick a time just before or after
 * them.
 */
#include "Features/Travel/ZelkAutoPath.h"

#include "Base/Clock.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/Travel/ZelkNpcPanelOpener.h"
#include "Protocol/Game/World/FuncNpcInitData.h"
#include "TestData/ByteWriter.h"
#include "TestData/CleanWorld.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::World;
using TestData::Hex;

namespace {

constexpr uint32_t Self = TestData::ModuleLink::SelfCrid;

// CleanWorld stands first among the bases, so it is set up before the link and the module and torn
// down after them.
struct AutoPath : TestData::CleanWorld, testing::Test, IAutoPathExecutor {
    TestData::ModuleLink Server;
    ZelkAutoPath Path{Server.Link};
    std::string Why, Heard;
    static constexpr int32_t NoScene = 9999;

    AutoPath()
    {
        Server.EnterWorld();
        Path.Executor = this;
        Path.Keep(Path.Cancelled.Subscribe([this](const std::string& reason) { Heard += reason + ";"; }));
        Path.Keep(Path.TransportDone.Subscribe([this](Base::Vec2) { Heard += "done;"; }));
        Path.Keep(Path.TransportFailed.Subscribe([this](uint32_t, const std::string& text) { Heard += "failed " + text + ";"; }));
    }
    // An empty refusal means that the walk has begun. The text returned for NoScene makes the
    // order itself fail, after the old walk has been ended.
    Base::Refusal Begin(const AutoPathTarget& target) override
    {
        if (target.Scene == NoScene)
            return "yol yok";
        Path.SetRoute({{1, 1}}, nullptr);
        return {};
    }
    void Stop() override {}
    // A position for the own character, as the server sends it to put him elsewhere. Whether it
    // ends a teleport depends on what came before it.
    void Correct() { Server.Link.Feed(Net::ObjPosEvent{.Crid = Self, .X = 5, .Z = 6}); }
};

TEST_F(AutoPath, AsksWhoIsMeantAndWaitsFiveSecondsForTheAnswer)
{
    EXPECT_TRUE(Taken(Path.GoToNpc(0x1234, 31, 5, 5), Why)) << Why;
    Path.ReachedEnd();
    // 34120000 is 0x1234 with the low byte first, the same number that the error below prints as
    // 4660.
    EXPECT_EQ(Server.Sent.back().As<Net::CmdRaw>()->Data, Hex("01000000 34120000"));
    Path.Tick(Server.Link.Now() + 5.1f);
    EXPECT_EQ(Path.LastError, "13404 gelmedi (5 sn): sahnede ad 4660 olan NPC yok");

    EXPECT_TRUE(Taken(Path.GoToNpc(0x1234, 31, 5, 5), Why)) << Why;
    Path.ReachedEnd();
    // The two numbers are the low and high half of the found NPC's id: 1 * 65536 + 2 = 65538.
    Server.Say(13404, {2, 1});
    EXPECT_EQ(Path.State, AutoPathState::Talking);
    EXPECT_EQ(Path.FoundNpcCrid, 65538u);
}

TEST_F(AutoPath, ANewTargetEndsTheOldWalkEvenIfNoWayLeadsThere)
{
    EXPECT_TRUE(Taken(Path.GoToPos(4, 5, 5), Why)) << Why;
    EXPECT_FALSE(Taken(Path.GoToPos(NoScene, 5, 5), Why));
    // The old walk is reported once as cancelled, though the new one never began.
    EXPECT_EQ(Heard, "yeni hedef;");
    EXPECT_EQ(Path.State, AutoPathState::Failed);
}

TEST_F(AutoPath, ALineThatIsLostBetweenTwoScenesEndsTheWalk)
{
    EXPECT_TRUE(Taken(Path.GoToPos(4, 5, 5), Why)) << Why;
    Path.SetChangingScene();
    // Entering a room is expected during a change of scene and must not cancel the walk. The one
    // reason heard comes from the lost line.
    Server.Link.Feed(Net::EnterRoomEvent{});
    Server.Reach(Net::NetPhase::Failed);
    EXPECT_EQ(Heard, "oyundan çıkıldı;");
}

TEST_F(AutoPath, OnlyAnAnnouncedTeleportEndsByACorrectionAndNoneWaitsForEver)
{
    EXPECT_FALSE(Taken(Path.MainTaskTransport(21001, 1, 0, 0), Why));
    EXPECT_TRUE(Taken(Path.MainTaskTransport(21000, 1, 1, 2), Why));
    // The place is sent as two floats: 0000803F is 1 and 00000040 is 2.
    EXPECT_EQ(Server.Sent.back().As<Net::CmdRaw>()->Data, Hex("0000803F 00000040"));
    Server.Command(31, Self);
    Correct();
    EXPECT_EQ(std::exchange(Heard, ""), "done;");

    // No command 31 comes for this one, so the correction is taken as an ordinary one and the
    // teleport goes on waiting until the timeout. That failure has an empty text, hence the bare
    // "failed ;".
    Path.ActivityTransport(4, 1, 2);
    Correct();
    EXPECT_EQ(Heard, "");
    Path.Tick(Server.Link.Now() + ZelkAutoPath::TransportTimeout + 1);
    Path.HelperTransport(4765);
    Server.Say(13372, {0}, Hex("821E0000"));
    EXPECT_EQ(Heard, "failed ;failed ölüyken ışınlanılamaz;");
}

TEST_F(AutoPath, ATeleportIsPaidOnceHoweverOftenHePresses)
{
    // A packet is printed with one opening brace, so counting braces counts packets. TakeSent
    // empties the list, and each count starts from zero.
    const auto count = [this] { return std::ranges::count(Server.TakeSent(), '{'); };
    Path.ActivityTransport(4, 1, 2);
    Path.ActivityTransport(4, 1, 2);
    Server.Command(31, Self);    // announced, but still to come
    Path.HelperTransport(4765);
    EXPECT_EQ(count(), 1);
    // The correction completes the announced teleport, and from here a new one may be ordered.
    // Without it the order is refused until time has run out.
    Correct();
    Path.HelperTransport(4765);
    Path.HelperTransport(4765);
    EXPECT_EQ(count(), 1);
    Base::Clock::Skip(6);
    Path.HelperTransport(4765);
    EXPECT_EQ(count(), 1) << "no answer comes any more";
}

struct Gather : TestData::CleanWorld, testing::Test {
    TestData::ModuleLink Server;
    ZelkGather Module{Server.Link};

    Gather() { Server.EnterWorld(); }
    // Describes box 9, the number that Start and the tests use. Model and version can be replaced
    // to make a message that should be ignored.
    static std::string Box(const char* model = "92010000", const char* version = "01")
    {
        return Hex("09000000 61EA0000") + Hex(model) + Hex("00 00 0000 0000 1F000000") + Hex(version)
               + Hex("00 00000000 0000803F");
    }
    void Start(float seconds) { Server.Command(25, Self, TestData::ByteWriter().U8(1).U8(0).F32(seconds).U32(9).Bytes); }
};

TEST_F(Gather, BoxesAreKnownByTheirSizeAndChangedByTheFirstPropertyOfABlock)
{
    // One byte too many, one too few, another model and another version: none of them may add a
    // box.
    for (const std::string& other : {Box() + '\0', Box().substr(1), Box("FFFFFFFF"), Box("92010000", "02")})
        Server.Say(12102, {}, other);
    EXPECT_TRUE(Module.Boxes.Empty());

    Server.Say(12107, {}, Box());
    // C8 is 200, which would turn negative in a signed byte. The box is then shown a second time
    // and must keep the number.
    Server.Command(27, 9, Hex("C8"));
    Server.Say(12102, {}, Box());
    EXPECT_EQ(Module.Boxes.At(9u).GatherNumber, 200);

    const std::string head = Hex("1600 0100 92010000 09000000 1F000000");
    // Two blocks for the same box, each of 16 bytes of head and 6 of property. The first sets
    // property 0x15 to 1, and that is enough for Collect to refuse.
    Server.Say(12109, {2}, head + Hex("1500 01000000") + head + Hex("1400 00000000"));
    std::string why;
    EXPECT_FALSE(Taken(Module.Collect(9), why));
    EXPECT_EQ(why, "kutu açılıyor");
}

TEST_F(Gather, TheBarLastsAsTheServerSaysWithinBounds)
{
    // Short times are raised to 0.5 and long ones cut to 100000. A negative number still gives a
    // time: -3.7 lasts 3 seconds and -0.5 lasts 1. NAN and -INFINITY fall back to 0.5.
    for (const auto [told, lasts] :
         {std::pair{3.5f, 3.5f}, {0.005f, 0.5f}, {-3.7f, 3}, {250000, 100000}, {NAN, 0.5f}, {-INFINITY, 0.5f}, {-0.5f, 1}}) {
        Start(told);
        EXPECT_EQ(Module.Current->ProgressSeconds, lasts) << told;
    }
    // The last case above left a bar of 1 second. It isn't complete at 1.9 seconds but is at 2.1,
    // so completion comes later than the full bar.
    Module.Tick(Module.Current->StartedAt + 1.9f);
    EXPECT_FALSE(Module.Last->Completed);
    Module.Tick(Module.Current->StartedAt + 2.1f);
    EXPECT_TRUE(Module.Last->Completed && !Module.Current);
}

TEST_F(Gather, WhatHappensToTheOwnCharacterInterruptsIt)
{
    // An empty reason means that the gathering goes on: the blow hit someone else, the event was a
    // revival, or the box itself vanished.
    const std::pair<Net::NetEvent, const char*> cases[] = {
        {Net::DamageEvent{.TargetCrid = Self}, "darbe"},
        {Net::DamageEvent{.TargetCrid = 5}, ""},
        {Net::DeathEvent{.Crid = Self}, "ölüm"},
        {Net::DeathEvent{.Crid = Self, .Relive = true}, ""},
        {Net::UseErItemEvent{.Crid = Self}, "saldırı"},
        {Net::ObjRemovedEvent{.Crid = 9}, ""},
        {Net::PhaseEvent{Net::NetPhase::Failed}, "oyundan çıkıldı"},
        {Net::EnterRoomEvent{}, "sahne"},
    };
    for (const auto& [event, reason] : cases) {
        // Begins afresh for each case, and Last then speaks of the new gathering, so the reason of
        // the case before can't be read by mistake.
        Start(3);
        Server.Link.Feed(event);
        EXPECT_EQ(Module.Last->InterruptReason, reason) << event.ToString();
    }
}

TEST(NpcPanelOpener, ChoosesTheRowOnlyOnTheAwaitedPageInTime)
{
    // The NPC is 7 and the page must come within 5 seconds: 4.9 chooses, 5.1 is too late, and a
    // page of 8 is ignored even after 1.
    for (const auto [page, after, chooses] : {std::tuple{7, 4.9f, true}, {7, 5.1f, false}, {8, 1, false}}) {
        TestData::ModuleLink server;
        server.EnterWorld();
        ZelkNpcPanelOpener opener(server.Link, "taş");
        float now = 0;
        // Reads the local by reference, so setting now moves the module's time.
        opener.Clock = [&] { return now; };
        const auto init = std::make_shared<Protocol::Game::FuncNpcInitData>();
        init->PosX = server.Link.SelfPos().X + 8;
        init->PosZ = server.Link.SelfPos().Y;
        opener.Feed(Net::NpcObjectEvent{.Payload = {.Crid = 7, .ExcelId = 30343}, .Init = init});

        std::string why;
        ASSERT_TRUE(Taken(opener.Open(opener.Nearest(30343), 2), why)) << why;
        server.TakeSent();
        now = after;
        opener.Feed(Net::DialogPageEvent{.NpcCrid = page});
        opener.Feed(Net::DialogEndEvent{});
        EXPECT_EQ(server.Sent.size(), chooses ? 2u : 0u) << page << " after " << after;
    }
}

}
