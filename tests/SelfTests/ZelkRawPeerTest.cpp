/*
 * Drives the raw game client without an engine: two of them against a server in this process, then
 * single ones that have no connection. The first test is a chain in which each step needs the one
 * before: account, connection, character, world, and only then commands. The helper Pump gives
 * both peers their frames while it waits for a condition. The other tests call an idle peer, or
 * hand it events directly and look at what it has noted.
 */
#include "SelfTests/Gameplay/ZelkRawPeer.h"

#include "Base/Clock.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Server/Core/GameServer.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Zelk;
using Game::ZelkRawPeer;
using Net::NetPhase;

namespace {

/// Frames of its owner, until it is so.
template <typename Test>
void Pump(const std::vector<ZelkRawPeer*>& peers, const char* what, Test test)
{
    // An ASSERT leaves only this function: after 20 seconds the test is marked as failed, but its
    // caller goes on with the next line.
    const Base::Clock::Stopwatch watch;
    while (!test()) {
        ASSERT_LT(watch.Elapsed(), 20) << what;
        for (ZelkRawPeer* peer : peers)
            peer->Pump();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

Net::PropUpdateEvent Props(uint32_t crid, std::vector<Net::PropValue> values)
{
    return {.Crid = crid, .Props = std::move(values)};
}

}

TEST(ZelkRawPeer, TwoPlayersMeetCommandTheServerAndComeBack)
{
    Server::GameServer server;
    Net::ZelkNetConfig base;
    base.lsPort = server.Port();
    base.passwordMd5 = Net::ZelkNetConfig::Md5Hex("secret");
    ZelkRawPeer ayla("ayla", base), umay("umay", base);
    const std::vector<ZelkRawPeer*> both = {&ayla, &umay};
    for (ZelkRawPeer* peer : both) {
        server.AddAccount(peer->user, "secret");
        peer->Connect();
        Pump(both, "the character screen", [&] { return peer->Phase == NetPhase::CharSelect; });
        peer->Create(peer->user, 0, 9);
        Pump(both, "the new character", [&] { return !peer->Chars.empty(); });
        peer->Enter(0);
        Pump(both, "the world", [&] { return peer->InWorld(); });
    }
    Pump(both, "each other", [&] { return ayla.FindPlayer("umay") && umay.FindPlayer("ayla"); });
    EXPECT_EQ(ayla.FindPlayer("umay"), umay.SelfCrid);
    EXPECT_EQ(ayla.Scene, 31);
    Pump(both, "its skills", [&] { return ayla.NormalErid() > 0; });

    ayla.Chat(".lv 4");
    // The number in the command isn't the level that is reached: after 4 the test waits for 5.
    Pump(both, "the level", [&] { return ayla.Level == 5; });
    ayla.Chat(".item 150001 2");
    Pump(both, "the item", [&] { return !ayla.Items.empty(); });
    EXPECT_EQ(ayla.Items.front().Id, 150001);

    umay.Leave();
    // No frame lies between: on her own side she is out of the world at once, while the character
    // screen has to be waited for.
    EXPECT_FALSE(umay.InWorld());
    Pump(both, "her leaving", [&] { return !ayla.FindPlayer("umay") && umay.Phase == NetPhase::CharSelect; });
    umay.Connect();
    Pump(both, "a new connection", [&] { return umay.Phase == NetPhase::CharSelect; });
    umay.Dispose();
    EXPECT_EQ(umay.Phase, NetPhase::Closed);
}

TEST(ZelkRawPeer, WithoutAConnectionItOnlyTakesNotes)
{
    ZelkRawPeer peer("ayla", {});
    EXPECT_EQ(peer.Phase, NetPhase::Idle);
    EXPECT_EQ(peer.NormalErid(), -1);
    peer.Pump();
    // 600 chats and one leave make 601 calls, yet the log holds 600 with the leave at its end: the
    // oldest note has made way.
    for (int i = 0; i < 600; i++)
        peer.Chat("selam");
    peer.Leave();
    ASSERT_EQ(peer.Log.size(), 600u);
    EXPECT_TRUE(peer.Log.back().ends_with("[ayla] menüye dön")) << peer.Log.back();
}

TEST(ZelkRawPeer, FollowsCrimesAndThings)
{
    ZelkRawPeer peer("ayla", {});
    // Property 3 makes no entry, so the CRID stays unknown until 106 comes. That one alone gives
    // the mode and the blue name, while the value stays 0.
    peer.On(Props(7, {{.Id = 3, .I = 9}}));
    EXPECT_FALSE(peer.Pk.Find(7u));
    peer.On(Props(7, {{.Id = 106, .I = 1}}));
    const auto& pk = peer.Pk.At(7u);
    EXPECT_TRUE(pk.Mode == 1 && pk.Value == 0 && pk.Blue && pk.Updates == 1);

    const auto item = [](uint32_t id, uint8_t x) {
        Protocol::Game::ItemWholeInfo info;
        info.ExcelId = id;
        info.Panel = 0;
        info.X = x;
        info.Y = 0;
        return info;
    };
    // A place is panel, x, y, and a move holds the old one and then the new. 13 takes (0,1,0) from
    // 12, 11 goes from (0,0,0) to (2,3,4), and the removal at (0,1,0) takes 13, so only 11 is
    // left.
    peer.On(Net::ItemUpdateEvent{.Items = {item(11, 0), item(12, 1)}});
    peer.On(Net::ItemUpdateEvent{.Items = {item(13, 1)}});                            // takes the place of 12
    peer.On(Net::ItemPosEvent{.Moves = {{0, 5, 0, 0, 6, 0}, {0, 0, 0, 2, 3, 4}}});    // the first is unknown
    peer.On(Net::ItemRemoveEvent{.Entries = {{0, 1, 0}}});
    ASSERT_EQ(peer.Items.size(), 1u);
    EXPECT_TRUE(peer.Items[0].IsAt(2, 3, 4) && peer.Items[0].Id == 11);

    // All are 0 but the last of 66, so the 5 can only have come from index 65.
    std::vector<int32_t> skills(66, 0);
    skills[65] = 5;
    peer.On(Net::SkillListEvent{.Erid = skills});
    EXPECT_EQ(peer.NormalErid(), 5);
}
