/*
 * Plays the server to a team module: messages go in through a test link, and the checks read the
 * packets the module sends as text and the members, asks and teams it keeps. The fixture enters
 * the world and gives the own character an id before a test body starts. Form sends a whole team
 * and Appear puts a character in view. TakeSent hands back the waiting packets and empties the
 * list, so each check sees its own traffic.
 */
#include "Features/Social/ZelkTeam.h"

#include "Base/Clock.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using Social::ZelkTeam;
using TestData::Hex;

namespace {

// The unlike bytes of Mate make the byte order visible in a packet: 0x12345 is sent as 45230100.
constexpr uint32_t OwnId = 9, Mate = 0x12345;

TeamMemberRecord Record(uint32_t gid) { return {.GlobalId = gid, .Name = "P" + std::to_string(gid)}; }

struct TeamTest : testing::Test {
    TeamTest()
    {
        // Team is a member and so already built when the world is entered. SelfInit is written
        // after the entry, to give the own character the id that the team lists name.
        Server.EnterWorld();
        const_cast<Net::SoldierInitData&>(*Server.Link.SelfInit).IdCard = OwnId;
    }
    void Say(const SPackMessage& m) { Server.Say(m); }
    void Form(uint32_t leader, std::initializer_list<uint32_t> gids)
    {
        std::vector<TeamMemberRecord> records;
        for (const uint32_t gid : gids)
            records.push_back(Record(gid));
        Say(TeamMessages::TeamInfo({.TeamId = 5, .LeaderGlobalId = leader}, records));
    }
    void Appear(uint32_t crid, uint32_t gid, uint32_t team)
    {
        const auto init = std::make_shared<Net::SoldierInitData>();
        init->IdCard = gid;
        init->TeamId = team;
        Server.Link.Feed(Net::PlayerObjectEvent{.Crid = crid, .Init = init});
    }

    TestData::ModuleLink Server;
    // Must stay below Server: it is built on that link and has to be destroyed before it.
    ZelkTeam Team{Server.Link};
    std::string Why;
};

}

TEST_F(TeamTest, OnlyTheLeaderCommands)
{
    // Each order runs twice, first as leader and then as a member, for whom nothing may be sent.
    // The two equal invites give one packet, because the repeat is refused. As a member the first
    // invite names 5 instead of 4, so that it can't be refused merely as a repeat from the
    // leader's round.
    const std::pair<std::function<void()>, const char*> cases[] = {
        // what is refused isn't sent
        {[&] { Team.Handover(Mate).Drop(); }, "4712 {1, 9029, 65535}"},
        {[&] { Team.Kick(Mate).Drop(); }, "4221 {0, 65535, 65535} ffffffff45230100"},
        {[&] { Team.Kick(OwnId).Drop(); }, ""},
        {[&] { Team.Disband().Drop(); }, "4221 {1, 65535, 65535} 0100000009000000"},
        {[&] { Team.SetDistribution(1, 0).Drop(); }, "4688 {1, 0, 65535}"},
        {[&] { Team.Invite(3, Team.IsLeader() ? 4 : 5).Drop(), Team.Invite(3, 4).Drop(); },
         "4234 {0, 65535, 65535} 0300000004000000"},
        {[&] { Team.Tick(100), Team.Tick(114); }, "4361 {65535, 65535, 65535}"},
    };
    for (const uint32_t leader : {OwnId, Mate}) {
        Form(leader, {OwnId, Mate});
        for (const auto& each : cases) {
            each.first();
            EXPECT_EQ(Server.TakeSent(), leader == OwnId ? each.second : "") << "case " << &each - cases;
        }
    }
}

TEST_F(TeamTest, AMemberHasLifeOnlyWhileHeIsInView)
{
    Form(OwnId, {OwnId, Mate});
    Appear(70, Mate, 5);
    Server.Link.Feed(Net::PropUpdateEvent{.Crid = 70, .Props = {{.Id = 14, .F = 125}}});
    // 125 of 500 is 0.25. Once he is out of view the current value falls to 0, while the maximum
    // stays at 500.
    EXPECT_FLOAT_EQ(Team.Member(Mate)->HpRatio(), 0.25f);
    Server.Link.Feed(Net::ObjRemovedEvent{.Crid = 70});
    EXPECT_FALSE(Team.Member(Mate)->Visible);
    EXPECT_EQ(Team.Member(Mate)->Hp, 0);
    EXPECT_EQ(Team.Member(Mate)->MaxHp, 500);
}

TEST_F(TeamTest, NewsKeepWhatTheyDontMention)
{
    int joined = 0;
    const auto counting = Team.MemberJoined.Subscribe([&](const auto&) { joined++; });
    Form(OwnId, {OwnId, Mate});
    // A place with a negative X counts as none, so OwnId ends without one. The lists sent
    // afterwards carry no places, and Mate must keep his.
    Say(TeamMessages::MemberPos({{Mate, 10, 20}, {OwnId, -1, 0}}));
    Form(OwnId, {OwnId, Mate, 3});
    // Without records this changes the leader and leaves the members as they are. Three less the
    // one who leaves below gives the two expected.
    Say(TeamMessages::TeamInfo({.TeamId = 5, .LeaderGlobalId = Mate, .Name = "New"}, {}));
    Server.Say(13382, {TeamChange::Left}, Record(3).ToArray());
    Server.Say(13845, {2, 1});
    EXPECT_EQ(joined, 1);
    EXPECT_EQ(Team.Members.size(), 2u);
    EXPECT_TRUE(Team.Member(Mate)->IsLeader && Team.Member(Mate)->HasPos && !Team.Member(OwnId)->HasPos);
    EXPECT_EQ(Team.DistribReturns, 0);
}

TEST_F(TeamTest, PlacesAreForgottenOnceNobodyTellsNewerOnes)
{
    // The clock moves by Skip alone, so the ages are exact: a place is still known 15 and 29
    // seconds after its message, and forgotten at 29 + 2 = 31. Each message starts the count anew,
    // or the second check would already stand at 44.
    const Base::Clock::Stopped clock;
    const auto isKnownAfter = [&](double seconds) {
        Base::Clock::Skip(seconds);
        Team.Tick(Server.Link.Now());
        return Team.Member(Mate)->HasPos;
    };
    for (const uint32_t leader : {OwnId, Mate}) {
        Form(leader, {OwnId, Mate});
        for (const double slowAnswer : {15, 29}) {
            Say(TeamMessages::MemberPos({{Mate, 10, 20}}));
            EXPECT_TRUE(isKnownAfter(slowAnswer)) << leader;
        }
        EXPECT_FALSE(isKnownAfter(2)) << leader;
    }
}

TEST_F(TeamTest, AsksWaitOnceEachAndOutliveTheTeam)
{
    Form(OwnId, {OwnId, Mate});
    // The second ask of kind 1 from the same character is dropped, which leaves two. A refused
    // answer keeps its ask in the list, and so does the end of the team.
    for (const uint16_t kind : {1, 1, 0})
        Say(TeamMessages::Ask(kind, false, Record(3)));
    ASSERT_EQ(Team.Incoming.size(), 2u);
    EXPECT_FALSE(Taken(Team.Answer(Team.Incoming[0], true), Why)) << "an invitation, while in a team";
    Say(TeamMessages::Dismiss());
    ASSERT_EQ(Team.Incoming.size(), 2u);
    // An accepted answer removes its ask, so index 0 is the invitation first and the ask of kind 0
    // next. The && keeps that order.
    EXPECT_TRUE(Taken(Team.Answer(Team.Incoming[0], true), Why) && Taken(Team.Answer(Team.Incoming[0], false), Why));

    Team.RejectInvites = true;
    // The module declines this one by itself: the third packet below holds kind 1, answer 0 and
    // character 4, and the ask isn't listed.
    Say(TeamMessages::Ask(1, false, Record(4)));
    EXPECT_TRUE(Team.Incoming.empty());
    EXPECT_EQ(Server.TakeSent(), "4239 {1, 1, 65535} ffffffff03000000\n4239 {0, 0, 65535} ffffffff03000000\n"
                                 "4239 {1, 0, 65535} ffffffff04000000");
}

TEST_F(TeamTest, WhoeverCantBeTakenInIsToldUnlessHeIsAMemberByNowOrHasInvited)
{
    Form(OwnId, {OwnId, Mate});
    for (const uint32_t asker : {3u, Mate})
        Say(TeamMessages::Ask(0, false, Record(asker)));
    Say(TeamMessages::Ask(1, false, Record(4)));
    ASSERT_EQ(Team.Incoming.size(), 3u);
    // The loop ends because Decline removes the ask. It is given a copy, since a reference into
    // the list would not survive that removal.
    while (!Team.Incoming.empty())
        Team.Decline(ZelkTeamAsk(Team.Incoming[0]));
    EXPECT_EQ(Server.TakeSent(), "4239 {0, 0, 65535} ffffffff03000000");
}

TEST_F(TeamTest, EachTeamNearbyIsListedOnce)
{
    Form(OwnId, {OwnId, Mate});
    // Team 5 is his own and is left out; 71 and 72 share one entry under the first seen.
    // 0xFFFFFFFF means no team, which drops 73, while 74 gets team 8 by the update below. Its name
    // stops at the first zero, so A, 0, B reads as A.
    for (const auto& [crid, team] : {std::pair(70u, 5u), {71, 6}, {72, 6}, {73, 0xFFFFFFFF}, {74, 0xFFFFFFFF}})
        Appear(crid, crid, team);
    Server.Link.Feed(Net::PropUpdateEvent{.Crid = 74, .Props = {{.Id = 179, .I = 8}, {.Id = 113, .Raw = Hex("4100 0000 4200")}}});
    const auto teams = Team.NearTeams();
    ASSERT_EQ(teams.size(), 2u);
    EXPECT_EQ(teams[0].Crid, 71u);
    EXPECT_EQ(teams[1].Name, "A");
}

TEST_F(TeamTest, ARollNamesOnlyMembersAndStopsAtItsEnd)
{
    Form(OwnId, {OwnId});
    int32_t item = 0;
    std::vector<ZelkTeam::RollScore> scores;
    EXPECT_FALSE(ZelkTeam::ReadRoll(Hex("00 07000000"), item, scores));
    // The five bytes above lack a count and are refused. Here the count says 3, but the third
    // entry breaks off after two bytes, so two are read. Entry 1 with 0x32 becomes "P9: 50", and
    // entry 2 has no member to name.
    ASSERT_TRUE(ZelkTeam::ReadRoll(Hex("00 07000000 03 | 01000000 32000000 | 02000000 63000000 | 0100"), item, scores));
    EXPECT_EQ(scores.size(), 2u);
    EXPECT_TRUE(Team.RollText(scores).ends_with("P9: 50 ."));
}
