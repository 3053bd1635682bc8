/*
 * Plays the game client against a server in the same process, from entering the world to coming
 * back on a new connection. A test enters, gives the client a request, a key or a tap, and runs
 * frames with Until or Frame until the outcome shows. Each frame moves the shared clock on by 25
 * milliseconds, so counts of frames stand for game time. Until throws when its condition takes too
 * long in real time.
 */
#include "Base/Clock.h"
#include "Base/Format.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Start/ZelkLoopTimer.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/Visitor.h"
#include "Stage/GameRun.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace Zelk;
using namespace Zelk::Game;
using Base::Vec2;
using Engine::Vec3;

namespace {

constexpr uint32_t Guard = 30002;

class LiveGame : public testing::Test, public GameRun {
protected:
    // Runs frames until the client lists an NPC with this excelId. The node of each NPC in the
    // list must carry a ZelkNpc, as it is read without a check.
    Engine::Ref<ZelkNpc> See(uint32_t excelId)
    {
        Engine::Ref<ZelkNpc> seen;
        Until("an NPC in view", [&] {
            for (const auto& [crid, node] : Client->Npcs)
                if (const auto npc = node->Find<ZelkNpc>(); npc->excelId == excelId)
                    seen = npc;
            return bool(seen);
        });
        return seen;
    }
    // Measured on the ground, without height. Self must exist, so Enter comes first.
    float DistanceTo(Vec2 place) const { return (Client->Self->Pos2() - place).Length(); }
};

}

TEST_F(LiveGame, TheOwnCharacterWalksAroundHousesOnTheGround)
{
    Enter();
    EXPECT_EQ(Client->MapName, "Pinarbasi");
    // A place on the ground is a Vec2 whose Y is the world's Z, hence X, 0, Y in the request.
    const Vec2 behindTheHouse{238, 76};
    std::string why;
    ASSERT_TRUE(Taken(Client->RequestMoveTo(Game::Errand::Walk, {behindTheHouse.X, 0, behindTheHouse.Y}), why)) << why;
    EXPECT_GT(Client->Self->PendingWaypoints(), 0u) << "there is no straight way";
    // The condition is tried before every frame, so the whole way is checked and not just its end.
    // It would hold at once if the character hadn't set off; the waypoints above rule that out.
    Until("there", [&] {
        const Vec2 here = Client->Self->Pos2();
        EXPECT_TRUE(Client->IsWalkable(here.X, here.Y)) << here.X << ", " << here.Y;
        EXPECT_NEAR(Client->Self->MyNode().WorldPosition().Y, Client->HeightAt(here.X, here.Y), 0.01f);
        return !Client->Self->Moving();
    });
    EXPECT_LT(DistanceTo(behindTheHouse), 0.01f);
    // A refused request returns at once and gives its reason in why; no frames are needed.
    EXPECT_FALSE(Taken(Client->RequestMoveTo(Game::Errand::Walk, {behindTheHouse.X, 0, behindTheHouse.Y}), why));
    EXPECT_EQ(why, "zaten orada");
    EXPECT_FALSE(Taken(Client->RequestMoveTo(Game::Errand::Walk, {238, 0, 88}), why));
    EXPECT_EQ(why, "hedef yürünemez (238.0, 88.0)");
    EXPECT_EQ(Client->ServerSetPosCount, 0) << "the server took every step";
}

TEST_F(LiveGame, KeysWalkTheOwnCharacter)
{
    Enter();
    const Vec2 start = Client->Self->Pos2();
    Engine::Input::PutKey(Engine::Key::S, true);    // behind it the square is free
    // 60 frames are one and a half seconds with the key held.
    for (int i = 0; i < 60; i++)
        Frame();
    EXPECT_GT(DistanceTo(start), 4);
    Engine::Input::PutKey(Engine::Key::S, false);
    for (int i = 0; i < 20; i++)
        Frame();
    EXPECT_FALSE(Client->Self->Moving());
    EXPECT_EQ(Client->ServerSetPosCount, 0) << "the server took every step";
}

TEST_F(LiveGame, AFarNpcIsWalkedToBeforeItTalks)
{
    Enter();
    const auto guard = See(Guard);
    // Within range the talk would begin at once, and there would be no walk to see.
    ASSERT_GT((guard->Pos2() - Client->Self->Pos2()).Length(), ZelkGameClient::TalkRange);
    std::string why;
    ASSERT_TRUE(Taken(Client->TalkTo(guard), why)) << why;
    // The server isn't told of the talk before the character has arrived.
    EXPECT_EQ(Client->TouchesSent, 0);
    Until("a page of the guard", [&] { return Client->DialogNpcCrid == guard->crid; });
    EXPECT_LE(DistanceTo(guard->Pos2()), ZelkGameClient::TalkRange);
    EXPECT_FALSE(Client->PendingTalk);

    Client->CloseDialog();
    ASSERT_TRUE(Taken(Client->TalkTo(guard), why)) << why;
    // One touch after the walk and one right now, with no frame in between.
    EXPECT_EQ(Client->TouchesSent, 2) << "near enough now";
}

TEST_F(LiveGame, TapsOnTheGroundWalkAndTapsOnAnNpcTalk)
{
    const auto hands = std::make_shared<ZelkScriptedInput>();
    Client->input = hands;
    Enter();
    const auto tap = [&](Vec3 place) {
        const Vec3 point = Client->cam->WorldToScreen(place);
        // A point behind the camera has no useful place on the screen; the assertion leaves the
        // lambda before a tap is made.
        ASSERT_GT(point.Z, 0);
        hands->Tap({point.X, point.Y});
    };
    const auto guard = See(Guard);
    hands->pendingYaw = std::numbers::pi_v<float>;    // it stands behind the camera
    // The tap is worked out from the camera as it stands, so a turn still under way would send it
    // elsewhere.
    for (int i = 0; i < 40; i++)                      // until the camera rests
        Frame();
    // Three tenths of the way to the guard, so that the tap meets the ground and not him.
    const Vec2 here = Client->Self->Pos2(), there = here + (guard->Pos2() - here) * 0.3f;
    tap({there.X, Client->HeightAt(there.X, there.Y), there.Y});
    // Wait for the start first: a character that hasn't set off yet isn't moving either.
    Until("a walk", [&] { return Client->Self->Moving(); });
    Until("its end", [&] { return !Client->Self->Moving(); });
    EXPECT_LT(DistanceTo(there), 0.5f);

    // One metre above his feet, to hit the body rather than the ground.
    tap(guard->MyNode().WorldPosition() + Vec3{0, 1, 0});
    Until("a page of the guard", [&] { return Client->DialogNpcCrid == guard->crid; });
}

TEST_F(LiveGame, AnotherPlayerIsSeenMoving)
{
    Enter();
    Server.AddAccount("umay", "secret");
    // The second player is a bare connection without a game client. It has to go through the
    // phases in order: choose, create, await the result, enter.
    Visitor umay(Visitor::To(Server, "umay", "secret"));
    umay.Reach(Net::NetPhase::CharSelect);
    umay.Send(Net::CmdCreateChar{.Name = "Umay", .Slot = 0, .Scene = Net::CmdCreateChar::TestVillage});
    umay.Next<Net::CreateCharResultEvent>();
    umay.Send(Net::CmdEnterGame{0});
    umay.Reach(Net::NetPhase::InWorld);
    Until("Umay", [&] { return Client->Others.Count() == 1; });
    const Engine::Ref<ZelkAvatar> other = Client->Others.begin()->second;
    EXPECT_EQ(other->displayName, "Umay");

    const Vec2 before = other->Pos2(), there = before + Vec2{0, 4};
    umay.Send(Net::CmdMove{.X = there.X, .Z = there.Y});
    Until("Umay's walk", [&] { return other->Moving(); });
    Until("its end", [&] { return !other->Moving(); });
    EXPECT_LT((other->Pos2() - there).Length(), 0.1f);

    umay.Client.Dispose();
    Until("Umay's end", [&] { return Client->Others.Empty(); });
    // The reference doesn't keep the avatar alive; it turns empty once the avatar is gone.
    EXPECT_FALSE(other);
}

TEST_F(LiveGame, AFloodOfEventsSpreadsOverFramesInItsOrder)
{
    Enter();
    ZelkLoopTimer::Installed = true;
    std::string heard, said;
    int most = 0, inThisFrame = 0;
    // Every chat line costs a millisecond of skipped time, so 200 of them use up what a frame may
    // spend on events.
    const auto slow = Client->NetEventSeen.Subscribe([&](const Net::NetEvent& e) {
        if (const auto* chat = e.As<Net::ChatEvent>()) {
            heard += chat->Chat.Text + " ";
            inThisFrame++;
            Base::Clock::Skip(0.001);
        }
    });
    for (int i = 0; i < 200; i++) {
        Client->SendChat(Base::ToText(i), 1);
        said += Base::ToText(i) + " ";
    }
    Until("the last word", [&] {
        // Runs once between frames, so the count it takes and sets to 0 is that of a single frame.
        most = std::max(most, std::exchange(inThisFrame, 0));
        return heard.size() >= said.size();
    });
    ZelkLoopTimer::Installed = false;
    EXPECT_EQ(heard, said);
    // Once the time is used up, a frame still handles its minimum of events but no more.
    EXPECT_LE(most, ZelkGameClient::DrainMinEvents);
    EXPECT_GT(Client->DrainBudgetHits, 0);
}

TEST_F(LiveGame, MapsChangeAndThePlayerComesBack)
{
    Enter();
    Client->SendChat(".tp 238 66", 1);
    Until("near the gate", [&] { return DistanceTo({238, 66}) < 1; });
    std::string why;
    ASSERT_TRUE(Taken(Client->RequestMoveTo(Game::Errand::Walk, {238, 0, 58}), why)) << why;
    // The name alone isn't enough: the map must be loaded and the character in it before the
    // checks below.
    Until("the plain", [&] { return Client->MapName == "Dinginova" && Client->MapLoaded && Client->InTheWorld(); });
    EXPECT_EQ(Client->SceneId, 1);
    EXPECT_FALSE(Engine::Scene::Named("Pinarbasi"));
    EXPECT_TRUE(Client->Self);

    // Enter has set slot 0 to be entered by itself, which would skip the character screen awaited
    // here.
    Client->autoEnterSlot = -1;
    Client->LeaveGame();
    Until("the character screen", [&] { return Client->Phase == Net::NetPhase::CharSelect && !Client->Characters.empty(); });
    EXPECT_FALSE(Client->Self);
    Client->EnterGame(0);
    Until("back", [&] { return Client->MapLoaded && Client->InTheWorld(); });
    // The character comes back where it left, not on the map it began with.
    EXPECT_EQ(Client->MapName, "Dinginova");

    Client->Disconnect();
    EXPECT_EQ(Client->Phase, Net::NetPhase::Closed);
    // Sets the automatic slot again and connects anew.
    Enter();
    EXPECT_TRUE(Client->InTheWorld()) << "on a new connection";
}
