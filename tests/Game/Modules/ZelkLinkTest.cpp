/*
 * Feeds events into a module link and compares who hears them, and in which order, with what is
 * expected. The modules are writers that add a line to one shared diary for an event or
 * notification, so the diary shows who was called and when. Tests drive the link through the
 * fixture's Server or through Feed and empty the diary with Take between steps, since lines left
 * in it would show up in the next comparison. The later tests read the link's own state and log
 * instead.
 */
#include "Game/Modules/ZelkModule.h"

#include "Base/Text.h"
#include "Game/Modules/InGame.h"

#include "Protocol/Game/Core/Nucl.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Systems;
using Net::NetPhase;

namespace {

using Diary = std::vector<std::string>;

class Writer : public ZelkModule {
public:
    Writer(ZelkLink& link, std::string name, Diary& diary, std::initializer_list<Frequent> hears = {})
        : ZelkModule(link, hears), Name(std::move(name)), Lines(diary)
    {}

    std::string Name;
    Diary& Lines;
    bool Fails = false;

protected:
    void Write(const char* what) const
    {
        // The line is written before the throw, so a failing module still shows in the diary that
        // it was called.
        Lines.push_back(Name + what);
        if (Fails)
            throw Base::InvalidState("no ink");
    }
    void OnEvent(const Net::NetEvent& e) override { Write((" " + std::string(e.TypeName())).c_str()); }
    void OnEnteredWorld() override { Write(" in"); }
    void OnLeftWorld() override { Write(" out"); }
    void OnOtherCharacter() override { Write(" other"); }
};

struct LinkTest : testing::Test {
    TestData::ModuleLink Server;
    Diary Lines;
    // The writers keep references to the link and to Lines, so both must be declared above them:
    // members are built in this order and destroyed in reverse.
    Writer First{Server.Link, "1", Lines}, Second{Server.Link, "2", Lines}, Third{Server.Link, "3", Lines};

    Diary Take() { return std::exchange(Lines, {}); }
    size_t Warnings(std::string_view part) const
    {
        const auto& log = Server.Link.Log;
        return size_t(std::count_if(log.begin(), log.end(), [&](const auto& line) { return Base::Contains(line, part); }));
    }
};

}

TEST_F(LinkTest, ModulesAreInTheWorldBeforeTheyHearWhy)
{
    Server.EnterWorld();
    // Entering is told to all three between the two events: the room event reaches them while they
    // are still outside, their own object once they are in. Leaving goes the other way round, with
    // the notice ahead of the phase event.
    EXPECT_EQ(Take(), (Diary{"1 EnterRoomEvent", "2 EnterRoomEvent", "3 EnterRoomEvent", "1 in", "2 in", "3 in",
                             "1 SelfObjectEvent", "2 SelfObjectEvent", "3 SelfObjectEvent"}));
    Server.Reach(NetPhase::InWorld);
    EXPECT_EQ(Take(), (Diary{"1 PhaseEvent", "2 PhaseEvent", "3 PhaseEvent"}));
    Server.LeaveWorld();
    EXPECT_EQ(Take(), (Diary{"1 out", "2 out", "3 out", "1 PhaseEvent", "2 PhaseEvent", "3 PhaseEvent"}));
    Server.LeaveWorld();
    EXPECT_EQ(Take().size(), 3u) << "nobody leaves twice";
}

TEST_F(LinkTest, ALineThatBreaksBetweenTwoScenesEndsTheStay)
{
    ZelkLink& link = Server.Link;
    Server.EnterWorld(31);
    Net::EnterRoomEvent next;
    next.Info.Scene = Protocol::Game::SceneId::Create(4, 0);
    link.Feed(next);
    Server.Reach(NetPhase::LoadingScene);
    // The new room has ended InWorld but not the stay as such, so the modules are still owed their
    // "out". It comes with Failed.
    EXPECT_TRUE(InGame(link) && !link.InWorld);
    Take();
    Server.Reach(NetPhase::Failed);
    EXPECT_EQ(Take().front(), "1 out");
    EXPECT_FALSE(InGame(link));
}

/// What was not read yet is kept for the same character, over a lost line and a new login.
TEST_F(LinkTest, OnlyAnotherCharacterIsToldAsSuch)
{
    const auto isOther = [this](const char* who) {
        Server.Admit(who);
        return Take().front() == "1 other";
    };
    EXPECT_FALSE(isOther("Ayla")) << "there was none before";
    Server.Reach(NetPhase::Failed);
    EXPECT_EQ(Take().front(), "1 out") << "though there was no scene yet";
    // A login with an error code does not change who is remembered: Ayla, admitted next, is still
    // the same character, and Umay counts as another one once she is admitted.
    Server.Link.Feed(Net::EnterGameEvent{.ErrorCode = 1015, .Character = "Umay"});
    Take();
    EXPECT_FALSE(isOther("Ayla"));
    EXPECT_TRUE(isOther("Umay"));
    EXPECT_TRUE(isOther("Ayla"));
}

TEST_F(LinkTest, AFailingModuleIsNamedAndStopsNoOther)
{
    Second.Fails = true;
    Server.Say(13999);
    EXPECT_EQ(Take().size(), 3u);
    EXPECT_EQ(Warnings("modül hatası (Writer): InvalidState: no ink"), 1u);
    // Events are guarded module by module, a notification as one round: Second throws at its own
    // "in", the round ends before Third, and the link logs this once without naming the module.
    Server.EnterWorld();
    const Diary lines = Take();
    EXPECT_EQ(std::count(lines.begin(), lines.end(), "3 in"), 0) << "those behind it miss the notification";
    EXPECT_EQ(std::count(lines.begin(), lines.end(), "3 SelfObjectEvent"), 1) << "but no event";
    EXPECT_EQ(Warnings("olay hatası: no ink"), 1u);
}

TEST_F(LinkTest, WhatEverybodyDoesIsToldToThoseModulesAloneThatAskForIt)
{
    // First, Second and Third asked for no frequent kind, so they stay silent until the last step.
    // There the six lines are their three, tracker, healer and the window, which subscribed to
    // Event itself and comes after the modules.
    const Writer tracker(Server.Link, "tracker", Lines, {Frequent::Step});
    const Writer healer(Server.Link, "healer", Lines, {Frequent::Message, Frequent::Blow});
    const Base::Subscription window =
        Server.Link.Event.Subscribe([this](const Net::NetEvent& e) { Lines.push_back("window " + std::string(e.TypeName())); });

    Server.Link.Feed(Net::ObjMoveEvent{.Crid = 7});
    EXPECT_EQ(Take(), (Diary{"tracker ObjMoveEvent", "window ObjMoveEvent"}));
    Server.Command(Protocol::Game::Nucl::NUCL_MOVE, 7);
    Server.Link.Feed(Net::DamageEvent{.TargetCrid = 7});
    EXPECT_EQ(Take(), (Diary{"healer RawGameEvent", "window RawGameEvent", "healer DamageEvent", "window DamageEvent"}));
    Server.Link.Feed(Net::PropUpdateEvent{.Crid = 7});
    EXPECT_EQ(Take(), Diary{"window PropUpdateEvent"});
    Server.Say(13999);
    EXPECT_EQ(Take().size(), 6u) << "of all else everybody hears";
}

TEST_F(LinkTest, FollowsTheWorld)
{
    ZelkLink& link = Server.Link;
    Server.EnterWorld(31);
    EXPECT_EQ(link.Scene, 31);
    EXPECT_EQ(link.SelfName(), "Ayla");
    auto other = std::make_shared<Net::SoldierInitData>();
    other->PlayerName = "Umay";
    link.Feed(Net::PlayerObjectEvent{.Crid = 7, .Init = other});
    EXPECT_EQ(link.FindPlayer("Umay"), 7u);
    // Names are matched by case, and 0 stands for nobody found.
    EXPECT_EQ(link.FindPlayer("umay"), 0u);

    link.Feed(Net::ObjMoveEvent{.Crid = Server.SelfCrid, .Move = {.PosX = 3, .PosZ = 4, .DestX = 30, .DestZ = 40}});
    EXPECT_EQ(link.SelfPos(), (Base::Vec2{3, 4})) << "where it is, not where it goes";
    link.Feed(Net::ObjPosEvent{.Crid = 7, .X = 9, .Z = 9});
    EXPECT_EQ(link.SelfPos(), (Base::Vec2{3, 4}));

    // A new room empties the player list and puts the link outside until the own object arrives. A
    // requery of that object does not count as arriving.
    link.Feed(Net::EnterRoomEvent{});
    EXPECT_FALSE(link.InWorld);
    EXPECT_TRUE(link.Players.Empty());
    link.Feed(Net::SelfObjectEvent{.Crid = 1, .Init = other, .Requery = true});
    EXPECT_FALSE(link.InWorld) << "the character comes once more";
    link.Feed(Net::SelfObjectEvent{.Crid = 1, .Init = other});
    EXPECT_TRUE(link.InWorld);
}

TEST_F(LinkTest, LogsAreKeptShort)
{
    for (int i = 0; i < 900; i++)
        Server.Link.Note(std::to_string(i));
    // Notes 0 to 99 are dropped from the front, which leaves 100 to 899.
    EXPECT_EQ(Server.Link.Log.size(), 800u);
    EXPECT_TRUE(Server.Link.Log.front().ends_with("[test] 100"));
}
