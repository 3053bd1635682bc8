/*
 * Plays everything another player can bring before this one, from invitations to chat, once from a
 * blocked player and once from an unblocked one. The fixture feeds server messages into a whole
 * set of systems, counts the events by which they would tell the player, and reads back what they
 * send. The blocked one must cause no event and at most a refusal. Further tests hold back
 * whispers until the black list is known, and keep players from passing for the server.
 */
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkMail.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystemSet.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t Me = 9, Friendly = 5, Blocked = 66, HisObject = 1000;    // who is in view has 1000 more as an object

/// A player, and all that others can bring before him.
struct Strangers : testing::Test {
    // The systems and their subscriptions are members and so exist before this body runs; they
    // hear the entering, the players in view and the black list as in a real session.
    Strangers()
    {
        Server.EnterWorld();
        auto& self = const_cast<Net::SoldierInitData&>(*Server.Link.SelfInit);
        self.IdCard = Me;
        self.Level = 25;    // nobody trades with a beginner
        // A trade request names an object and the black list a global id; IdCard on the object is
        // what joins the two.
        for (const uint32_t gid : {Friendly, Blocked}) {
            const auto init = std::make_shared<Net::SoldierInitData>();
            init->IdCard = gid;
            Server.Link.Feed(Net::PlayerObjectEvent{.Crid = HisObject + gid, .Init = init});
        }
        // The entry needs the name as well as the id, because a dungeon invitation brings a name
        // and no global id.
        Say(FriendMessages::List(FriendListType::Black, {{.GlobalId = Blocked, .Name = Name(Blocked)}}));
        // Drops what was sent during the setup, so that a test reads its own messages alone.
        Server.TakeSent();
    }
    static std::string Name(uint32_t gid) { return "P" + std::to_string(gid); }
    void Say(const SPackMessage& m) { Server.Say(m); }
    void Speak(ChatChannel channel, uint32_t gid)
    {
        Say(ChatStoC{.Channel = channel, .Text = "!", .SpeakerGlobalId = gid, .SpeakerName = Name(gid)}.ToSPack(
            ChatShowPos::Chat));
    }
    // The arguments of the event don't matter, so one counter serves events of different
    // signatures.
    template <typename... Args>
    Base::Subscription Count(Base::Event<Args...>& event)
    {
        return event.Subscribe([this](Args...) { Noticed++; });
    }

    TestData::ModuleLink Server;
    Systems::ZelkSystemSet Player{Server.Link};
    int32_t Noticed = 0;
    // Stays the last member: its initialiser uses Player and members are built in order of
    // declaration. On destruction the subscriptions then go before the systems whose events they
    // hang on.
    const std::vector<Base::Subscription> Heard = [this] {
        std::vector<Base::Subscription> all;
        all.push_back(Count(Player.Chat->Received));
        all.push_back(Count(Player.Team->AskReceived));
        all.push_back(Count(Player.Trade->Requested));
        all.push_back(Count(Player.Friends->RequestReceived));
        all.push_back(Count(Player.Guild->InviteReceived));
        all.push_back(Count(Player.Guild->LeaderCallReceived));
        all.push_back(Count(Player.Dungeon->AskReceived));
        all.push_back(Count(Player.Repute->IntoAsked));
        all.push_back(Count(Player.Mail->NewMail));
        return all;
    }();
};

}

TEST_F(Strangers, ABlockedOneIsSilentInEveryWay)
{
    // A refusal is compared by its beginning, and an empty one means that nothing may be sent. The
    // blocked id 66 shows in it as 42000000, his object 1066 as 2a040000.
    const struct {
        const char* Way;
        std::function<void(uint32_t gid)> Cause;
        const char* Refusal;    // which nobody but him hears of
    } ways[] = {
        {"team", [&](uint32_t gid) { Say(TeamMessages::Ask(1, false, {.GlobalId = gid, .Name = Name(gid)})); },
         "4239 {1, 0, 65535} ffffffff42000000"},
        {"trade", [&](uint32_t gid) { Say(TradeMessages::Request(HisObject + gid)); }, "4235 {3, 0, 0} 2a040000"},
        {"friendship", [&](uint32_t gid) { Say(FriendMessages::Request({.GlobalId = gid}, FriendListType::Friend)); },
         "4256 {2, 0, 0} 42000000"},
        {"guild", [&](uint32_t gid) { Say(CorpsMessages::Invite({.LeaderRoleId = int32_t(gid)})); }, "4799 {0, 0, 0} 42000000"},
        {"a guild's call",
         [&](uint32_t gid) { Say(LeaderCallMessages::Apply(31, gid, HisObject + gid, 0, 0, Player.Guild->CorpsId)); }, ""},
        {"dungeon", [&](uint32_t gid) { Say(DungeonMessages::Ask({.AskId = 1, .Name = Name(gid)})); },
         "4757 {65535, 65535, 65535} 00"},
        {"arena",
         [&](uint32_t gid) {
             // The message is the same for both players, so the one behind it is chosen by making
             // him team leader.
             Player.Team->LeaderGid = gid;
             Server.Say(13915, {1, 5});
         },
         "4814 {0, 65535, 65535}"},
        {"mail", [&](uint32_t gid) { Say(MailMessages::NewMail(gid)); }, ""},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.Way);
        way.Cause(Blocked);
        EXPECT_EQ(Noticed, 0);
        const std::string sent = Server.TakeSent();
        EXPECT_TRUE(*way.Refusal ? sent.starts_with(way.Refusal) : sent.empty()) << sent;
        // The same cause from an unblocked player must be noticed once; without this the silence
        // above could come from a message that never works.
        way.Cause(Friendly);
        // Reads and resets the counter in one step, so the next way starts from zero.
        EXPECT_EQ(std::exchange(Noticed, 0), 1);
        Server.TakeSent();
    }
    using enum ChatChannel;
    for (const ChatChannel channel : {Near, Team, World, Country, Private, Offline, Scene, Corps, GateShout, ZoneShout, Enounce,
                                      Room, Kindred, Super, SpanZone}) {
        SCOPED_TRACE(int(channel));
        Speak(channel, Blocked);
        EXPECT_EQ(Noticed, 0);
        Speak(channel, Friendly);
        Player.Chat->Tick(Server.Link.Now() + 60);    // whispers of the time away wait for the black list, in vain here
        EXPECT_EQ(std::exchange(Noticed, 0), 1);
    }
}

TEST_F(Strangers, AHuntTakesInWhoeverAsksButNobodyBlocked)
{
    // Requests to join are now answered without asking, so the black list has to be consulted
    // before this hook. The second parameter is the answer: 0 for 66, 1 for 5.
    Player.Team->AutoAcceptWhileHunting = [] { return true; };
    for (const uint32_t gid : {Blocked, Friendly})
        Say(TeamMessages::Ask(1, false, {.GlobalId = gid}));
    EXPECT_EQ(Server.TakeSent(), "4239 {1, 0, 65535} ffffffff42000000\n4239 {1, 1, 65535} ffffffff05000000");
}

TEST_F(Strangers, WhatWasSaidMeanwhileWaitsForTheBlackList)
{
    // Entering anew makes the black list from the constructor stale, so even the friendly whisper
    // is held at first.
    Server.LeaveWorld();
    Server.EnterWorld();
    for (const uint32_t gid : {Blocked, Friendly})
        Speak(ChatChannel::Offline, gid);
    EXPECT_EQ(Noticed, 0);
    // Sends each type of list, empty ones too, and ticks without letting time pass: the whispers
    // are released by the complete lists, not by a timeout.
    const auto tellLists = [this] {
        for (uint8_t type = 0; type < FriendListType::Count; type++)
            Say(FriendMessages::List(type, type == FriendListType::Black ? std::vector<FriendInfo>{{.GlobalId = Blocked}}
                                                                         : std::vector<FriendInfo>()));
        Player.Chat->Tick(Server.Link.Now());
    };
    tellLists();
    EXPECT_EQ(Noticed, 1);
    EXPECT_EQ(Player.Chat->All.back()->SpeakerGlobalId, Friendly);

    Server.LeaveWorld();
    Server.EnterWorld();
    // The blocked one speaks last this time, so the check on the last line at the end can't pass
    // by mere order.
    for (const uint32_t gid : {Friendly, Blocked})
        Speak(ChatChannel::Offline, gid);
    // The whispers are held across leaving. A late tick outside the world must neither show nor
    // lose them, and they come out after the next set of lists.
    Server.LeaveWorld();
    Player.Chat->Tick(Server.Link.Now() + 60);
    EXPECT_EQ(Noticed, 1) << "nobody knows whom he has blocked";
    Server.EnterWorld();
    tellLists();
    EXPECT_EQ(Noticed, 2) << "the server won't say it again";
    EXPECT_EQ(Player.Chat->All.back()->SpeakerGlobalId, Friendly);
}

TEST_F(Strangers, OnlyTheServerSpeaksAsTheServer)
{
    // Name, text and channel are the same in both rounds and only the id differs; 0 is the server.
    // The player goes first, since the server's line sets MutedNow and would hide a wrong result.
    for (const uint32_t gid : {Friendly, 0u}) {
        Say(ChatStoC{.Channel = ChatChannel::World, .Text = "Susturuldunuz", .SpeakerGlobalId = gid, .SpeakerName = "Sunucu"}
                .ToSPack(ChatShowPos::Chat));
        EXPECT_EQ(Player.Chat->All.back()->IsOfServer(), gid == 0);
        EXPECT_EQ(Player.Chat->MutedNow, gid == 0);
    }
}
