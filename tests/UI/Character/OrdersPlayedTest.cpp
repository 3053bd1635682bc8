/*
 * Drives a game client and its server through orders given one on top of another, and checks which
 * of them the character carries out. The Hero fixture keeps a table of deeds, each with a way to
 * begin it and a condition that tells when it is done. A test normally calls Prepare for a fresh
 * scene, begins a deed, disturbs it with a second order, a blow or a server message, then polls
 * the condition. Monsters, loot and riding are changed on the server, while success is mostly read
 * from what the client knows.
 */
#include "Engine/Core/SceneSearch.h"
#include "Features/Character/ZelkStance.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/Travel/ZelkGatherVisual.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFollow.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Server/Combat/Monster.h"
#include "Server/Items/Bag.h"
#include "Server/Items/GroundItem.h"
#include "Server/Travel/Riding.h"
#include "Stage/PlayedGame.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Ref;
using Game::Errand;
using Game::ZelkNpc;
using Skills::ZelkSkills;

namespace {

// Herb is the node that is looked up on the map, HerbItem what lands in the bag when it is
// gathered; the two ids are not interchangeable.
constexpr uint32_t Innkeeper = 30001, Wolf = 12001, Herb = 60002, Potion = 480001, HerbItem = 412000;
constexpr Base::Vec2 Home{238, 78};    // between the village and its herbs

/// A character that is busy with one thing and told to do another. Each deed begins as a click or a key begins it.
struct Hero : testing::Test {
    // Must stay the first member: the references below are bound from it, and members are
    // initialised in the order of their declaration.
    PlayedGame Play{{.Level = 20}};
    Game::ZelkGameClient& Client = *Play.Client;
    Game::ZelkCombat& Combat = *Client.combat;
    ZelkSkills& Skill = *ZelkSkills::Instance;
    // Handed to Taken with an order and printed when the expectation fails, so a refused order
    // shows its reason in the test's output.
    std::string Why;

    // Begin gives the order once. Done is polled, often many times, so it must only look and
    // change nothing.
    struct Deed {
        std::string_view Name;
        std::function<void()> Begin;
        std::function<bool()> Done;
    };
    // Prepare replaces these with new monsters each time. The deeds read them through this when
    // they are called, so they hit the current ones.
    Ref<ZelkNpc> Near, Other, Far;    // monsters that never die by themselves
    Base::Vec2 Goal;
    uint32_t Thing = 0;
    uint32_t Leader = 0;
    int32_t Before = 0;    // herbs in the bag

    Hero()
    {
        Play.Command(".god 1");
        Play.Command(".skills");
        Leader = Play.Join("Ece").Link.SelfCrid;
    }

    // Adds a wolf on the server and returns the client's view of it. The crid crosses over in a
    // local variable, and the wait is needed because the client learns of the monster only later.
    // The Immortal flag is also the mark by which Prepare finds it again for removal.
    Ref<ZelkNpc> Spawn(Base::Vec2 place)
    {
        uint32_t crid = 0;
        Play.OnServer([&](Server::Player& player) {
            auto& monster = player.World.Add<Server::Monster>(player.Scene, place.X, place.Y, *player.World.Rows.FindKind(Wolf));
            monster.Immortal = true;
            crid = monster.Crid;
        });
        Play.Until("the monster", [&] { return bool(Client.FindNpc(crid)); });
        return Client.FindNpc(crid);
    }

    /// The same place, things and people before each pair.
    void Prepare()
    {
        // The client's own activities end first, so that no dialog, hunt, errand or target from
        // the last pair acts on the new scene.
        if (Client.DialogNpcCrid)
            Client.CloseDialog();
        if (Play.Ui->AutoKill->LoopActive)
            Play.Ui->AutoKill->Toggle();
        Client.Begin(Errand::None);
        Client.StandStill();
        Combat.SelectTarget(nullptr);
        // Only immortal monsters go, which spares the scene's own; items on the ground all go, so
        // the potion added below is the one to find.
        Play.OnServer([&](Server::Player& player) {
            for (Server::Monster* const monster : player.World.All<Server::Monster>())
                if (monster->Immortal)
                    player.World.Remove(*monster);
            for (Server::GroundItem* const item : player.World.All<Server::GroundItem>())
                player.World.Remove(*item);
            if (Game::ZelkRide::Instance->IsRiding())
                Server::Riding::SetRiding(player, false);
            player.SetHp(player.MaxHp());
            player.GoTo(player.Scene, Home.X, Home.Y);
        });
        Play.OnServer([](Server::Player& ece) { ece.GoTo(ece.Scene, Home.X - 8, Home.Y); }, "Ece");
        Play.Wait(2.5f);    // casts and mounting have an end by then
        // Both "skill" and "far skill" use skill 0, so a cooldown left by the last pair would have
        // the next cast refused.
        Play.Until("its skill is ready", [&] { return Skill.CooldownRemaining(0) <= 0; });
        // Home is 238, 78, so Near stands at 240, 80 and Other at 236, 80, both about 2.8 away.
        // Far, at 238, 91, is 13 away, so he has to walk to it.
        Near = Spawn(Home + Base::Vec2{2, 2});
        Other = Spawn(Home + Base::Vec2{-2, 2});
        Far = Spawn(Home + Base::Vec2{0, 13});
        // Starts from 229, 69 and is moved to walkable ground, because IsAt wants him within 1 of
        // it at the end.
        Goal = Client.Paths->SnapWalkable(Home - Base::Vec2{9, 9});
        Play.OnServer([&](Server::Player& player) {
            Server::Item lost;
            lost.ExcelId = Potion;
            Thing = player.World.Add<Server::GroundItem>(player.Scene, Home.X + 7, Home.Y - 2, lost).Crid;
        });
        const auto& ground = *Items::ZelkGroundItems::Instance;
        Play.Until("the potion", [&] { return ground.Items.contains(Thing); });
        // An earlier pair may have gathered the herb, hence the generous limit for one to be
        // there.
        Play.Until("a herb", [&] { return Box() != 0; }, 60);
        // Counted last, so that only herbs gathered from here on make the "herb" deed done.
        Before = Gathered();
    }

    // Gives null when the client knows no innkeeper. The "talk" condition dereferences the result,
    // so one has to be within the client's sight wherever he talks.
    Ref<ZelkNpc> Villager() const
    {
        for (const auto& [crid, node] : Client.Npcs)
            if (const auto npc = Client.FindNpc(crid); npc && npc->excelId == Innkeeper)
                return npc;
        return nullptr;
    }
    // Searches around Home and not around the character, so his own walking doesn't change which
    // herb is meant. 0 means there is none.
    uint32_t Box() const
    {
        const auto* const box = Play.Modules().Gather->Nearest(Home, Herb, 30);
        return box ? box->Crid : 0;
    }
    // Asks the server's bag, so a herb counts only once the server has really given it.
    int32_t Gathered()
    {
        int32_t count = 0;
        Play.OnServer([&](Server::Player& player) { count = Server::Bag::Count(player.Who, HerbItem); });
        return count;
    }
    // Standing still is part of it: passing over the place on the way elsewhere is no arrival.
    bool IsAt(Base::Vec2 place) const { return !Client.Self->Moving() && (Client.Self->Pos2() - place).Length() < 1; }

    // Built once with the fixture, though Prepare changes monsters, goal and potion later. That
    // works because the lambdas capture this and read the members only when called.
    const std::vector<Deed> Deeds{
        {"walk", [&] { EXPECT_TRUE(Taken(Client.RequestMoveTo(Errand::Walk, {Goal.X, 0, Goal.Y}), Why)) << Why; },
         [&] { return IsAt(Goal); }},
        {"attack",
         [&] {
             // The target is chosen first and the click then says it was selected already, since a
             // click on an unselected monster only selects it and is not taken as an attack.
             Combat.SelectTarget(Other);
             EXPECT_TRUE(Taken(Skill.ClickMonster(Other, /*wasSelected*/ true), Why)) << Why;
         },
         [&] { return Other->damageTaken > 1; }},
        {"skill", [&] { EXPECT_TRUE(Taken(Skill.Use(0, Near), Why)) << Why; }, [&] { return Near->damageTaken > 0; }},
        {"far skill", [&] { EXPECT_TRUE(Taken(Skill.Use(0, Far), Why)) << Why; }, [&] { return Far->damageTaken > 0; }},
        {"talk", [&] { EXPECT_TRUE(Taken(Client.TalkTo(Villager()), Why)) << Why; },
         [&] { return Client.DialogNpcCrid == Villager()->crid && !Client.Self->Moving(); }},
        {"loot",
         [&] {
             EXPECT_TRUE(Taken(Items::ZelkGroundItems::Instance->PickUp(Items::ZelkGroundItems::Instance->Items.at(Thing)), Why))
                 << Why;
         },
         [&] { return !Items::ZelkGroundItems::Instance->Items.contains(Thing); }},
        {"journey", [&] { EXPECT_TRUE(Taken(Play.Modules().AutoPath->GoToPos(-1, Goal.X, Goal.Y), Why)) << Why; },
         [&] { return Play.Modules().AutoPath->State == Zelk::World::AutoPathState::Arrived && IsAt(Goal); }},
        {"herb", [&] { Client.npcTapHandler(*Client.FindNpc(Box())); }, [&] { return Gathered() > Before; }},
        {"follow", [&] { Game::ZelkFollow::Start(Client, Leader); },
         [&] { return (Client.Self->Pos2() - Client.Others.At(Leader)->Pos2()).Length() < 4; }},
        {"hunt",
         [&] {
             // The toggle alone is not enough: Prepare switches the hunt off only if LoopActive is
             // set, so the deed waits until it is.
             Play.Ui->AutoKill->Toggle();
             Play.Until("the hunt", [&] { return Play.Ui->AutoKill->LoopActive; });
         },
         [&] { return Near->damageTaken + Other->damageTaken + Far->damageTaken > 0; }},
        {"sit", [&] { EXPECT_TRUE(Taken(Play.Modules().Stance->Sit(), Why)) << Why; },
         [&] { return Play.Modules().Stance->SelfSitting(); }},
    };
    // The name must be in Deeds, as the end of the list is dereferenced otherwise. It returns a
    // reference into the list, so two deeds can be compared by address.
    const Deed& Named(std::string_view name) const
    {
        return *std::ranges::find_if(Deeds, [&](const Deed& deed) { return deed.Name == name; });
    }
};

// The parameter is the name of the deed he is busy with.
struct Orders : Hero, testing::WithParamInterface<const char*> {};

}

/// The last order counts, and nothing that was begun before leads the character back.
TEST_P(Orders, TheLastOneCounts)
{
    const Deed& busy = Named(GetParam());
    // "hunt" and "sit" are missing here: they serve only as the thing that is interrupted.
    for (const std::string_view name : {"walk", "attack", "skill", "far skill", "talk", "loot", "herb", "journey", "follow"}) {
        SCOPED_TRACE(Base::Format("{0}, then {1}", busy.Name, name));
        const Deed& order = Named(name);
        const std::string_view fights[] = {"attack", "skill", "far skill", "hunt"};
        // A fight leaves out "herb" as the second order. Busy with "skill", 6 of the 9 orders
        // remain, without itself, "herb" and "far skill"; busy with "hunt", 8 remain.
        const bool isFight = std::ranges::count(fights, busy.Name) > 0;
        if (&busy == &order || (isFight && name == "herb"))    // nobody gathers under blows
            continue;
        if (busy.Name == "skill" && name == "far skill")    // or casts two at once
            continue;
        Prepare();
        busy.Begin();
        // Gives the first deed time to get under way, so that there is something to interrupt.
        Play.Wait(0.4f);
        order.Begin();
        // Read after the order has begun, so the count covers only what is begun from then on
        // without being asked.
        const int32_t errands = Client.Errands;
        try {
            Play.Until("the end", order.Done, 15);
        } catch (const std::exception&) {
            // Until throws when the time is up. Catching it here lets the remaining orders still
            // be tried for this deed.
            ADD_FAILURE() << "he never did it: " << Why;
            continue;
        }
        // An order may take up to two further errands; from 7 it may reach 9. Two deeds that keep
        // taking over from each other would climb past that.
        EXPECT_LE(Client.Errands, errands + 2) << "torn between the two";
        // Asked again a second later, because an old deed could still pull him off after he has
        // arrived.
        Play.Wait(1);
        EXPECT_TRUE(order.Done()) << "something leads him away";
    }
}

TEST_P(Orders, NothingButRestIsOverByABlow)
{
    const Deed& busy = Named(GetParam());
    Prepare();
    busy.Begin();
    Play.Wait(0.4f);
    // Waits for the gathering itself, so the blow meets him at work and not on the way to the
    // herb.
    if (busy.Name == "herb")
        Play.Until("at work", [&] { return bool(Play.Modules().Gather->Current); });
    Play.OnServer([&](Server::Player& player) { player.World.Find<Server::Fighter>(Near->crid)->Hit(player, 1); });
    if (busy.Name != "sit" && busy.Name != "herb")
        return Play.Until("the end", busy.Done, 15);
    // Sitting shows at once whether it has ended. The herb's condition is false from the start, so
    // it takes a long wait to tell an interrupted gathering from one still running.
    Play.Wait(busy.Name == "sit" ? 0.5f : 8);
    EXPECT_FALSE(busy.Done()) << "he goes on as if nothing had happened";
}

// Each value must match a name in Deeds exactly, spaces included.
INSTANTIATE_TEST_SUITE_P(Fight, Orders,
                         testing::Values("walk", "attack", "skill", "far skill", "talk", "loot", "herb", "journey", "follow",
                                         "hunt", "sit"),
                         [](const auto& deed) {
                             // Test names can't contain spaces, so "far skill" becomes "farskill";
                             // the parameter itself stays as it is.
                             std::string name = deed.param;
                             std::erase(name, ' ');
                             return name;
                         });

TEST_F(Hero, IsOnlyHeldUpByASkillForHimself)
{
    constexpr int32_t blessing = 4;
    for (const char* const busy : {"talk", "loot", "journey"}) {
        SCOPED_TRACE(busy);
        // Prepare waits only for skill 0, so the cooldown of this one from the last round has to
        // be waited for here.
        Play.Until("the skill is ready", [&] { return Skill.CooldownRemaining(blessing) <= 0; });
        Prepare();
        Named(busy).Begin();
        Play.Wait(0.4f);
        ASSERT_TRUE(Taken(Skill.Use(blessing), Why)) << Why;
        Play.Wait(0.2f);
        // The cast must halt him first; otherwise the next wait would be met at once and prove
        // nothing about going on.
        EXPECT_FALSE(Client.Self->Moving());
        Play.Until("he goes on", [&] { return Client.Self->Moving(); }, 3);
        const Base::Vec2 here = Client.Self->Pos2();
        // The event names his own crid and present position, so the idle state is all it brings.
        // He must not take it as an order to stop.
        Client.InjectNet(
            Net::ObjPosEvent{.Crid = Client.Self->crid, .X = here.X, .Z = here.Y, .Nucl = Protocol::Game::Nucl::NUCL_IDLE});
        Play.Until("the end", Named(busy).Done, 15);
    }
}

/// On a slow line the server's word that the last blow is over comes when he is on his way already.
TEST_F(Hero, LeavesAFightForAJourney)
{
    Prepare();
    Named("attack").Begin();
    Play.Until("a blow", Named("attack").Done);
    Named("journey").Begin();
    Play.Wait(1);
    const Base::Vec2 here = Client.Self->Pos2();
    Client.InjectNet(
        Net::ObjPosEvent{.Crid = Client.Self->crid, .X = here.X, .Z = here.Y, .Nucl = Protocol::Game::Nucl::NUCL_IDLE});
    Play.Until("the end", Named("journey").Done, 15);
}

TEST_F(Hero, StaysWithWhomHeFollows)
{
    Prepare();
    Named("hunt").Begin();
    // Follows the hunt without a pause, and the 8 seconds after it give the hunt's loop time to
    // try to take him back.
    Named("follow").Begin();
    Play.Wait(8);
    EXPECT_TRUE(Game::ZelkFollow::Active());
}

/// What can't be done costs neither the fight nor the way.
TEST_F(Hero, GoesOnAfterOrdersThatAreRefused)
{
    // Each entry returns the refusal itself, which is true when the order was refused, the
    // opposite of what Taken reports.
    const std::pair<const char*, std::function<Base::Refusal()>> refused[] = {
        {"a walk into nothing", [&] { return Client.RequestMoveTo(Errand::Walk, {-50, 0, -50}); }},
        {"the mount without a whip", [&] { return Game::ZelkRide::Instance->Toggle(); }},
        {"a skill that he hasn't learnt", [&] { return Skill.Use(60); }},
        {"a talk with a monster", [&] { return Client.TalkTo(Near); }},
    };
    for (const char* const busy : {"attack", "journey", "follow"}) {
        Prepare();
        Named(busy).Begin();
        Play.Wait(0.3f);
        // Kept before the refused orders and compared after each one, so the message names the
        // order that disturbed him.
        const Errand errand = Client.Doing;
        for (const auto& [name, order] : refused) {
            SCOPED_TRACE(Base::Format("{0}, then {1}", busy, name));
            EXPECT_TRUE(order());
            Play.Wait(0.1f);
            EXPECT_EQ(Client.Doing, errand);
        }
        Play.Until("the end", Named(busy).Done, 15);
    }
}

TEST_F(Hero, FightsOnFootOrRides)
{
    Play.OnServer(
        [](Server::Player& player) { Server::Riding::Hand(player, Server::Riding::BlackHorse, Server::Riding::WhipPlace); });
    Prepare();
    Named("attack").Begin();
    Play.Wait(0.3f);
    Game::ZelkRide& ride = *Game::ZelkRide::Instance;
    ASSERT_TRUE(Taken(ride.Toggle(), Why)) << Why;
    Play.Until("in the saddle", [&] { return ride.IsRiding(); });
    // Mounting has to end the attack, or he would still be engaged while in the saddle.
    EXPECT_FALSE(Combat.Engaged());
    Play.Wait(2);
    Named("attack").Begin();
    // Both are asked for, as the damage alone may stem from the first attack, before he mounted.
    Play.Until("a blow on foot", [&] { return Other->damageTaken > 1 && !ride.IsRiding(); }, 5);
}

TEST_F(Hero, MountsForALongWayEvenAfterABlow)
{
    Play.OnServer(
        [](Server::Player& player) { Server::Riding::Hand(player, Server::Riding::BlackHorse, Server::Riding::WhipPlace); });
    Prepare();
    // The crid is enough for the server to find the wolf after the teleport: it stands at 240, 80
    // and strikes him at 238, 168.
    const uint32_t wolf = Near->crid;    // soon out of sight
    Play.Command(".tp 238 168");
    Play.OnServer([&](Server::Player& player) { player.World.Find<Server::Fighter>(wolf)->Hit(player, 1); });
    Play.Settle();
    // From 168 down to 62 is a way of 106, long enough for a mount to be expected.
    ASSERT_TRUE(Taken(Play.Modules().AutoPath->GoToPos(-1, 238, 62), Why)) << Why;
    Play.Wait(0.5f);
    EXPECT_TRUE(Game::ZelkRide::Instance->IsMounting);
}

/// A friend has killed his target: he doesn't run on to where it lay.
TEST_F(Hero, StopsWhenHisTargetDies)
{
    // Far is out of reach for both, so each begins with a run towards it.
    const std::function<Base::Refusal()> ways[] = {[&] { return Combat.Attack(Far); }, [&] { return Skill.Use(0, Far); }};
    for (const auto& begin : ways) {
        Prepare();
        ASSERT_TRUE(Taken(begin(), Why)) << Why;
        Play.Wait(0.5f);
        // Makes sure he is running, or his standing still at the end would say nothing.
        EXPECT_TRUE(Client.Self->Moving());
        Play.OnServer([&](Server::Player& player) {
            auto* const prey = player.World.Find<Server::Fighter>(Far->crid);
            // Far can't die until this is cleared. Near deals the blow, so the death comes from
            // someone other than the character.
            prey->Immortal = false;
            player.World.Find<Server::Fighter>(Near->crid)->Hit(*prey, 1e6f);
        });
        Play.Settle();
        Play.Wait(0.1f);
        EXPECT_FALSE(Client.Self->Moving());
    }
}

/// Each skill ends the attack, so who wants to fight on presses both, one right after the other.
TEST_F(Hero, StrikesOnceTheCastIsOver)
{
    // The attack is pressed at three moments after the skill, from almost at once to 0.6 later.
    for (const float soon : {0.05f, 0.3f, 0.6f}) {
        SCOPED_TRACE(soon);
        Prepare();
        ASSERT_TRUE(Taken(Skill.Use(0, Near), Why)) << Why;
        // Held from before the attack, so that the check at the end looks at this very cast. The
        // skill goes to Near and the attack to Other, which keeps their damage apart.
        const auto cast = Skill.LastCast;
        Play.Wait(soon);
        Named("attack").Begin();
        Play.Until("a blow", [&] { return Other->damageTaken > 0; }, 5);
        EXPECT_TRUE(cast->HitSent && !cast->Damages.empty()) << "mana for nothing";
    }
}

/// A click on another enemy and Escape only change whom he looks at: he strikes on. The attack's key needs a target.
TEST_F(Hero, FightsOnUntilHeIsToldOtherwise)
{
    Prepare();
    EXPECT_TRUE(Taken(Combat.Attack(Near), Why)) << Why;
    Play.Until("the first blow", [&] { return Near->damageTaken > 0; });
    EXPECT_FALSE(Taken(Skill.ClickMonster(Other, /*wasSelected*/ false), Why));
    EXPECT_EQ(Combat.Target(), Other);
    Play.Press(Engine::Key::Escape);
    EXPECT_FALSE(Combat.Target());
    // Taken after the target is cleared, so a higher count proves that he strikes on without one.
    const int32_t blows = Near->damageTaken;
    Play.Until("a blow for the first", [&] { return Near->damageTaken > blows; }, 5);
    EXPECT_EQ(Other->damageTaken, 0);

    // With neither fight nor target left, Escape falls through to the system menu.
    Combat.CancelEngage();
    Play.Press(Engine::Key::Escape);
    EXPECT_TRUE(Play.Ui->SystemMenu->Open()) << "there is nothing else for it to do";
    Play.Press(Engine::Key::Escape);
    // Without a target the key must start nothing: the bar reports the refusal, and he ends
    // neither engaged nor with a target chosen for him.
    Play.Press(Skills::ZelkSkillBar::Keys[0]);
    EXPECT_EQ(Skills::ZelkSkillBar::Instance->LastResult, "hedef yok");
    EXPECT_FALSE(Combat.Engaged() || Combat.Target());
}
