/*
 * Plays the travelling parts of the game with a client and a server running together. A test
 * changes things on the server's side by OnServer or a chat command, gives orders through the
 * client's modules, and lets time pass by Wait or Until before it looks at the result. InjectNet
 * goes another way: it hands the client an event that the server knows nothing of. The modules are
 * reached through static instances, so the game has to be built before they are used. ExpectToWalk
 * closes many tests, as proof that the character is free again.
 */
#include "Engine/Core/SceneSearch.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Features/Character/ZelkStance.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkClientObjects.h"
#include "Features/Travel/ZelkFlight.h"
#include "Features/Travel/ZelkFollowPet.h"
#include "Features/Travel/ZelkGatherVisual.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/Travel/ZelkRideVisual.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFollow.h"
#include "Game/Units/ZelkNpc.h"
#include "Server/Items/Bag.h"
#include "Server/Travel/Riding.h"
#include "Stage/PlayedGame.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Game;
using namespace Server::Riding;
using Zelk::World::AutoPathState;

namespace {

struct Travel : testing::Test {
    // Comes first because the references below are bound while the fixture is built: Path through
    // Play, Ride through an Instance that has to exist by then.
    PlayedGame Play;
    ZelkRide& Ride = *ZelkRide::Instance;
    Zelk::World::ZelkAutoPath& Path = *Play.Modules().AutoPath;
    std::string Why;
    // Looked up on each call, so that no test holds on to a character the client has replaced.
    ZelkAvatar& Self() { return *Play.Client->Self; }
    // Judges by what is shown on the figure and not by what the ride module believes, so it works
    // for other players too. A figure without the component counts as on foot.
    static bool Mounted(const ZelkAvatar& avatar)
    {
        const auto visual = avatar.MyNode().Find<ZelkRideVisual>();
        return visual && visual->Mounted();
    }
    // The item is handed over on the server, without an order from the client. An empty name means
    // the player himself.
    void Wear(uint32_t item, int32_t place, const std::string& who = {})
    {
        Play.OnServer([&](Server::Player& player) { Hand(player, item, place); }, who);
        Play.Settle();
    }
    // Waits for the map first, so it can follow a change of scene directly. The goal is 3 back on
    // both axes, about 4.2 away, of which more than 2 must be covered in 1.5 seconds. The height
    // is compared with the ground, which would show a character left hanging in the air.
    void ExpectToWalk()
    {
        Play.Until("in the world", [&] { return Play.Client->InTheWorld() && Play.Client->MapLoaded; });
        const Base::Vec2 from = Self().Pos2();
        ASSERT_TRUE(Taken(Path.GoToPos(-1, from.X - 3, from.Y - 3), Why)) << Why;
        Play.Wait(1.5f);
        EXPECT_GT((Self().Pos2() - from).Length(), 2);
        EXPECT_NEAR(Self().MyNode().WorldPosition().Y, Play.Client->HeightAt(Self().Pos2().X, Self().Pos2().Y), 0.01f);
    }
};

TEST_F(Travel, MountingTakesItsTimeAndAStepBreaksItOff)
{
    EXPECT_FALSE(Taken(Ride.Mount(), Why));
    EXPECT_EQ(Ride.LastRejectTextId, 18479u);
    Wear(BayHorse, WhipPlace);
    Play.Wait(1.5f);
    // The same whip is refused at wear 0 and accepted at 100. The change is made on the server and
    // shown to the client, which needs the wait to learn of it.
    for (const int16_t wear : {0, 100}) {
        Play.OnServer([=](Server::Player& player) {
            Server::Item& whip = *Server::Bag::At(player.Who, 3, WhipPlace, 0);
            whip.Wear = wear;
            Server::Bag::Show(player, whip);
        });
        Play.Wait(1.5f);
        EXPECT_EQ(Taken(Ride.Mount(), Why), wear > 0) << Why;
        EXPECT_EQ(Ride.LastRejectTextId, wear > 0 ? 0 : 18480u);
    }
    Play.Wait(1.75f);
    // Half the bar after 1.75 seconds means that mounting takes about 3.5.
    EXPECT_NEAR(Ride.MountProgress(), 0.5f, 0.02f);
    ExpectToWalk();
    EXPECT_FALSE(Ride.IsMounting || Ride.IsRiding());

    ASSERT_TRUE(Taken(Ride.Toggle(), Why)) << Why;
    // Seen on the figure and in the speed, because the two could change apart: above 9 in the
    // saddle, below 6 on foot.
    Play.Until("in the saddle", [&] { return Mounted(Self()) && Self().runSpeed > 9; });
    Play.Wait(1.2f);
    EXPECT_NEAR(Self().MyNode().Find<ZelkRideVisual>()->PelvisAboveSpine(), 0.2f, 0.2f);
    ASSERT_TRUE(Taken(Ride.Toggle(), Why)) << Why;
    Play.Until("on foot", [&] { return !Mounted(Self()) && Self().runSpeed < 6; });
    // Getting on right after getting off is refused for coming too soon, not for want of a horse.
    EXPECT_FALSE(Taken(Ride.Mount(), Why));
    EXPECT_EQ(Why, "çok sık (bin / in bekleme)");
}

TEST_F(Travel, AJourneyWaitsForAHorseThatIsOnItsWay)
{
    // Sitting isn't enough: the journey must also have gone on after the mounting.
    const auto ridesOn = [&] { return Ride.IsRiding() && Self().Moving(); };
    Wear(BlackHorse, WhipPlace);
    Play.Command(".tp 238 168");
    ASSERT_TRUE(Taken(Path.GoToPos(-1, 238, 90), Why)) << Why;    // too near to whistle by itself
    Play.Wait(1);
    ASSERT_TRUE(Taken(Ride.Toggle(), Why)) << Why;
    Play.Until("rides on", ridesOn, 8);

    Play.OnServer([](Server::Player& player) { SetRiding(player, false); });
    Play.Command(".tp 238 168");
    // From 168 to 62 is 106, far enough for the journey to call the horse itself, unlike the 78
    // above. The second click comes while he is still mounting and must neither lose the horse nor
    // the way.
    for (int32_t click = 0; click < 2; click++) {
        ASSERT_TRUE(Taken(Path.GoToPos(-1, 238, 62), Why)) << Why;
        Play.Wait(1);
    }
    Play.Until("rides after two clicks", ridesOn, 8);
}

TEST_F(Travel, WhoDressesInTheSaddleWearsThatAloneOnFoot)
{
    constexpr int32_t mail = 280003;
    // Counts the meshes that are switched on, which shows whether old and new clothes are worn
    // together.
    const auto partsShown = [&] {
        return std::ranges::count_if(Self().MyNode().All<Engine::SkinnedMeshRenderer>(true),
                                     [](const auto& part) { return part->Enabled(); });
    };
    const auto ride = [&](bool riding) {
        Play.OnServer([=](Server::Player& player) { SetRiding(player, riding); });
        Play.Until("the change", [&] { return Mounted(Self()) == riding; });
        Play.Wait(1);
    };
    Wear(BayHorse, WhipPlace);
    ride(true);
    Play.Command(".item 280003 1");
    Items::ZelkInventory& has = *Items::ZelkInventory::Instance;
    ASSERT_TRUE(Taken(has.EquipByRightClick(has.FirstInBag(mail)), Why)) << Why;
    Play.Wait(1);
    ride(false);
    const auto shown = partsShown();
    // Refresh puts the clothes on anew from what is worn. If getting down had left a part too many
    // or too few, the count would change here.
    Items::ZelkEquipVisual::For(Play.Client->Self)->Refresh();
    EXPECT_EQ(partsShown(), shown);
}

TEST_F(Travel, OthersAreSeenToMountAndToFly)
{
    const uint32_t other = Play.Join("Ece").Link.SelfCrid;
    Wear(BlackHorse, WhipPlace, "Ece");
    Play.OnServer([](Server::Player& player) { SetRiding(player, true); }, "Ece");
    Play.Until("she rides", [&] { return Mounted(*Play.Client->Others.At(other)); });
    Play.OnServer([](Server::Player& player) { SetRiding(player, false); }, "Ece");
    Play.Until("she walks", [&] { return !Mounted(*Play.Client->Others.At(other)); });

    // From here the flight exists on the client alone. Index -1 with state 1 begins it, and the
    // event without a state ends it.
    Play.Client->InjectNet(Net::FlyStateEvent{.Crid = other, .State = 1, .ExcelId = WingedHorse, .Line = 4, .Index = -1});
    Play.Until("she flies", [&] { return Mounted(*Play.Client->Others.At(other)); });
    Play.Client->InjectNet(Net::FlyStateEvent{.Crid = other, .Line = 4, .Index = 7});
    EXPECT_FALSE(ZelkFlight::Instance->IsFlying(other) || Mounted(*Play.Client->Others.At(other)));
    // The end puts her at a fixed place at once, without a step of the game between the event and
    // the check.
    EXPECT_EQ(Play.Client->Others.At(other)->Pos2(), (Base::Vec2{186, 120}));
}

TEST_F(Travel, WhoFollowsARiderStaysOnFootAndIsLetGoByDeath)
{
    const uint32_t leader = Play.Join("Ece").Link.SelfCrid;
    Wear(BlackHorse, WhipPlace);
    Play.OnServer([&](Server::Player& ece) { ece.GoTo(ece.Scene, Self().Pos2().X + 9, Self().Pos2().Y); }, "Ece");
    Play.Until("she is there", [&] {
        const auto* const her = Play.Client->Others.Find(leader);
        return her && ((*her)->Pos2() - Self().Pos2()).Length() < 15;
    });
    ASSERT_TRUE(ZelkFollow::Start(*Play.Client, leader));
    Play.Wait(0.5f);
    // Her mounting is told to the client alone. It must not make the follower call his own horse.
    Play.Client->InjectNet(Net::MountEvent{leader});
    Play.Wait(1);
    EXPECT_FALSE(Ride.IsMounting) << "nobody has told him to";
    Play.Until("beside her", [&] { return (Play.Client->Others.At(leader)->Pos2() - Self().Pos2()).Length() < 4; });
    Play.Wait(1);    // he stands
    ASSERT_TRUE(Taken(Ride.Toggle(), Why)) << Why;
    // Three steps of 8 take her 24 away in 1.5 seconds, less than the 3.5 or so that mounting
    // takes. The follow has to survive that gap and go on from the saddle.
    for (int32_t step = 0; step < 3; step++) {    // she is out of his reach before he sits
        Play.OnServer([](Server::Player& ece) { ece.PutAt(ece.X - 8, ece.Z); }, "Ece");    // `GoTo` would end the follow
        Play.Wait(0.5f);
    }
    Play.Until("rides to her",
               [&] { return Ride.IsRiding() && (Play.Client->Others.At(leader)->Pos2() - Self().Pos2()).Length() < 4; });
    Play.Command(".die");
    Play.Wait(0.2f);
    EXPECT_FALSE(ZelkFollow::Active());
}

TEST_F(Travel, WhereRidingIsForbiddenOneGetsDownAndALostLineEndsTheRide)
{
    Wear(BayHorse, WhipPlace);
    Play.OnServer([](Server::Player& player) { SetRiding(player, true); });
    Play.Command(".goto 80");
    // The count tells a dismount made by the module itself from one that was ordered.
    Play.Until("got down", [&] { return Ride.AutoDismounts == 1 && !Ride.IsRiding(); });

    Play.OnServer([](Server::Player& player) { SetRiding(player, true); });
    Play.Until("riding", [&] { return Ride.IsRiding(); });
    // Checked without waiting, so the client must end the ride on the event itself.
    Play.Client->InjectNet(Net::PhaseEvent{Net::NetPhase::Failed});
    EXPECT_FALSE(Ride.IsRiding());
}

TEST_F(Travel, APetRunsBehindItsOwnerWhoMayHideIt)
{
    const ZelkFollowPet& pets = *ZelkFollowPet::Instance;
    Wear(FoxCub, PetPlace);
    // Waits until the pet has begun to return to its owner and not just for its existence, so that
    // the walk starts with a pet that follows.
    Play.Until("it is there", [&] { return pets.SelfPet() && pets.SelfPet()->returning; });
    EXPECT_TRUE(Taken(Path.GoToPos(-1, 238, 140), Why)) << Why;
    Play.Until("arrived", [&] { return Path.State == AutoPathState::Arrived; });
    Play.Wait(1);
    EXPECT_LT((pets.SelfPet()->npc->Pos2() - Self().Pos2()).Length(), 4.1f);

    EXPECT_TRUE(Taken(ZelkFollowPet::Instance->SetMode(0), Why));
    // A second change straight after the first is refused, so the pet still goes on to be hidden.
    // Its entry stays while it is invisible.
    EXPECT_FALSE(Taken(ZelkFollowPet::Instance->SetMode(1), Why));
    Play.Until("hidden", [&] { return !pets.IsVisible(*pets.SelfPet()); });
}

TEST_F(Travel, TheFoxOfAVipComesWhenItIsShownAndGoesWhenItIsHidden)
{
    Play.Command(".vippet add");
    Play.Wait(1);
    // Owning the fox doesn't bring it out; Show does. Hide takes the entry away altogether, unlike
    // the hidden mode of an ordinary pet.
    EXPECT_FALSE(ZelkFollowPet::Instance->SelfPet());
    EXPECT_TRUE(Taken(Play.Modules().VipPet->Show(), Why)) << Why;
    Play.Until("it is there", [] { return ZelkFollowPet::Instance->SelfPet() && ZelkFollowPet::Instance->SelfPet()->returning; });
    EXPECT_TRUE(Taken(Play.Modules().VipPet->Hide(), Why)) << Why;
    Play.Until("it is gone", [] { return !ZelkFollowPet::Instance->SelfPet(); });
}

TEST_F(Travel, AFlightGoesToTheEndOfItsLine)
{
    const ZelkFlight& flight = *ZelkFlight::Instance;
    Play.Command(".fly 9");
    EXPECT_EQ(flight.LastEndIndex, -1);
    Play.Command(".fly 4");
    Play.Wait(5);
    EXPECT_TRUE(flight.FlyMountShown());
    // While he flies, an order to walk is refused instead of being kept for later.
    EXPECT_FALSE(Taken(Play.Client->RequestMoveTo(Game::Errand::Walk, {236, 0, 110}), Why));
    Play.Until("landed", [&] { return !flight.SelfFlying(); }, 90);
    Play.Settle();
    EXPECT_EQ(flight.LastEndIndex, 7);
    EXPECT_FALSE(Mounted(Self()));
    ExpectToWalk();
}

// Three ways out of a flight are tried in turn: leaving the game, a teleport to another scene, and
// a change of scene by command. After each the next flight or walk must be possible, which would
// fail if a part of the old flight were left.
TEST_F(Travel, AnotherSceneOrLeavingTheGameEndsAFlight)
{
    Play.Command(".fly 4");
    Play.Wait(3);
    Play.Leave();
    EXPECT_FALSE(ZelkFlight::Instance->SelfFlying());
    Play.Enter();
    Play.Command(".fly 4");
    Play.Wait(3);
    Path.ActivityTransport(31, 200, 120);
    Play.Until("on the ground", [] { return !ZelkFlight::Instance->SelfFlying(); });
    Play.Until("there", [&] { return Play.Client->InTheWorld() && Play.Client->MapLoaded; });
    // The teleport's own target counts, not a point on the line he was flying.
    EXPECT_LT((Self().Pos2() - Base::Vec2{200, 120}).Length(), 1);
    Play.Command(".fly 4");
    Play.Wait(3);
    Play.Command(".goto 4");
    ExpectToWalk();
    EXPECT_FALSE(Mounted(Self()));
}

TEST_F(Travel, WhoWalksBeginsTheNextMapAtARun)
{
    // Walking is set before the change of scene. The speed is then read on the server, which has
    // to agree that he runs again.
    ASSERT_TRUE(Taken(Play.Modules().Stance->SetRun(false), Why)) << Why;
    Play.Settle();
    Play.Command(".goto 4");
    ExpectToWalk();
    Play.OnServer([](Server::Player& player) { EXPECT_GT(player.Speed, 5); });
}

TEST_F(Travel, TheWayToAnNpcTwoMapsAwayIsRiddenAndEndsInATalk)
{
    constexpr uint32_t ranger = 30602;
    Wear(BlackHorse, WhipPlace);
    ASSERT_TRUE(Taken(Path.GoToNpc(20'000'000 + ranger, 4, 194, 134), Why)) << Why;
    // Idle and the states from Arrived onward both count as an end, so a failed journey stops the
    // wait early and the next check reports it with the log.
    Play.Until("the end", [&] { return Path.State == AutoPathState::Idle || Path.State >= AutoPathState::Arrived; }, 240);
    ASSERT_EQ(Path.State, AutoPathState::Arrived) << Play.Log();
    EXPECT_EQ(Play.Client->FindNpc(Play.Client->DialogNpcCrid)->excelId, ranger);
    // One mounting for the whole way: he still sits at the end, so the changes of map didn't cost
    // him the horse.
    EXPECT_EQ(Path.AutoMounts, 1);
    EXPECT_TRUE(Mounted(Self()));
}

TEST_F(Travel, WhoIsTakenElsewhereWhileMountingSetsOutFromThere)
{
    Wear(BlackHorse, WhipPlace);
    Play.Command(".goto 1");
    Play.Until("there", [&] { return Play.Client->SceneId == 1 && Play.Client->InTheWorld() && Play.Client->MapLoaded; });
    ASSERT_TRUE(Taken(Path.GoToPos(1, 601, 681), Why)) << Why;
    Play.Wait(1);
    // Makes sure that the teleport falls into the mounting, before the first step of the way.
    // Otherwise the test would prove nothing.
    ASSERT_TRUE(Ride.IsMounting);
    Play.Command(".tp 601 681");
    // The journey counts as Walking while he mounts. As he already stands at the goal, it must end
    // as arrived and not follow a route from the old place.
    Play.Until("the end", [&] { return Path.State != AutoPathState::Walking; });
    EXPECT_EQ(Path.State, AutoPathState::Arrived);
    EXPECT_LT((Self().Pos2() - Base::Vec2{601, 681}).Length(), 1);
}

TEST_F(Travel, AnotherOrderOrAnotherSceneEndsAWalkHalfWay)
{
    // The change of scene comes second, since the walk in the first case has its goal on the map
    // where the player starts.
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { EXPECT_TRUE(Taken(Play.Client->RequestMoveTo(Game::Errand::Walk, {236, 0, 110}), Why)) << Why; },
         "oyuncu başka yere yürüdü"},
        {[&] { Play.Command(".goto 4"); }, "sahne değişti"},
    };
    for (const auto& [disturb, expected] : cases) {
        std::string reason;
        // The reason is collected anew for each case, and the listener ends with the round before
        // its string does.
        const auto listening = Path.Cancelled.Subscribe([&](const std::string& why) { reason = why; });
        ASSERT_TRUE(Taken(Path.GoToPos(1, 601, 681), Why)) << Why;
        Play.Wait(2);
        disturb();
        Play.Wait(3);
        EXPECT_EQ(reason, expected);
    }
    ExpectToWalk();
}

TEST_F(Travel, OnlyWhoWantsToGoesThroughAGate)
{
    constexpr int32_t plain = 4;
    Play.Command(".goto 4 197 93");
    const auto isThere = [&] { return Play.Client->SceneId == plain && Play.Client->InTheWorld() && Play.Client->MapLoaded; };
    Play.Until("the map", isThere);
    // The goals lie in a patch of 17 by 27, and the legs between them cross it in several
    // directions. They are walked first by plain orders and then as journeys, because either could
    // be caught by the gate in passing.
    const Base::Vec2 places[] = {{181, 68}, {198, 86}, {181, 86}, {190, 95}, {190, 76}, {197, 93}, {183, 79}};
    for (const bool isJourney : {false, true})
        for (const Base::Vec2 place : places) {
            ASSERT_TRUE(Taken(isJourney ? Path.GoToPos(-1, place.X, place.Y)
                                        : Play.Client->RequestMoveTo(Game::Errand::Walk, {place.X, 0, place.Y}),
                              Why))
                << Why;
            // Leaving the map also ends the wait, so being carried through the gate is reported at
            // once with the goal that caused it.
            Play.Until("the end of the way", [&] { return !isThere() || (Self().Pos2() - place).Length() < 1; });
            ASSERT_TRUE(isThere()) << place.X << ", " << place.Y << (isJourney ? " by a journey" : "");
        }
}

TEST_F(Travel, WhoTapsElsewhereOnTheWayGoesThereAndWhoStopsStandsForTheServerToo)
{
    // Taken before he sets out, so the place is behind him when he is sent there.
    const Base::Vec2 elsewhere = Self().Pos2() - Base::Vec2{3, 3};
    ASSERT_TRUE(Taken(Path.GoToPos(1, 601, 681), Why)) << Why;
    Play.Wait(0.5f);
    ASSERT_TRUE(Taken(Play.Client->RequestMoveTo(Game::Errand::Walk, {elsewhere.X, 0, elsewhere.Y}), Why)) << Why;
    Play.Wait(3);
    // Being there after 3 seconds also shows that the old journey didn't pull him on again.
    EXPECT_LT((Self().Pos2() - elsewhere).Length(), 0.5f);

    ASSERT_TRUE(Taken(Path.GoToPos(1, 601, 681), Why)) << Why;
    Play.Wait(1);
    Path.Cancel("test");
    Play.Wait(1);
    // The client standing still isn't enough: the server's position must be within 0.5 of his, so
    // the stop has to have reached it.
    Play.OnServer([&](Server::Player& player) { EXPECT_LT(player.DistanceTo(Self().Pos2().X, Self().Pos2().Y), 0.5f); });
}

TEST_F(Travel, ATapOnAHerbOrAChestWalksThereAndGathersUnlessOneMoves)
{
    const auto& gather = *Play.Modules().Gather;
    const auto visual = Engine::FindAny<Zelk::World::ZelkGatherVisual>();
    for (const auto [kind, item] : {std::pair{60002u, 412000u}, {60001u, 411000u}}) {
        SCOPED_TRACE(kind);
        // Counts on the server, so the gain is what the bag really holds and not what the client
        // shows.
        const auto count = [&, item = item] {
            int32_t found = 0;
            Play.OnServer([&](Server::Player& player) { found = Server::Bag::Count(player.Who, item); });
            return found;
        };
        const int32_t before = count();
        Play.Command(kind == 60002 ? ".tp 238 72" : ".tp 238 132");
        Play.Wait(1);
        // The same box serves both attempts, so breaking off the first must leave it in place.
        const uint32_t box = gather.Nearest(Self().Pos2(), kind, 30)->Crid;
        const auto begin = [&] {
            ASSERT_TRUE(Play.Client->npcTapHandler(*Play.Client->FindNpc(box)));
            Play.Until("at work", [&] { return visual->BarProgress() > 0; });
        };
        // Begun and then broken off by walking away. The second attempt is made from where that
        // walk ended and runs to its end.
        begin();
        EXPECT_TRUE(visual->ClipOf(Play.Client->Self));
        ExpectToWalk();
        EXPECT_EQ(gather.Last->InterruptReason, "hareket");
        begin();
        Play.Until("it is gone", [&] { return gather.Last->Completed && !Play.Client->Npcs.Has(box); });
        // One more and not two: the interrupted attempt gave nothing.
        EXPECT_EQ(count(), before + 1);
    }
}

TEST_F(Travel, AFigureForThisPlayerAlonePlaysOnceAndGoesWithTheScene)
{
    ZelkClientObjects& objects = *ZelkClientObjects::Instance;
    EXPECT_FALSE(objects.Spawn({.ActorId = 5}));
    // The negative X makes the place void, so the figure appears near the player in spite of Z =
    // 100. A life of 60 seconds keeps it from running out before the scene changes.
    const auto ghost = objects.Spawn({.ActorId = 1669, .LifeSeconds = 60, .X = -1, .Z = 100});
    ASSERT_TRUE(ghost) << objects.LastRefusal;
    EXPECT_LT(Distance(ghost->go->WorldPosition(), objects.PlayerPosition()), 8);
    // The figure plays through and then freezes. It remains in the list until the change of scene
    // empties that.
    Play.Until("it stands still", [&] { return ghost->frozen; });
    Play.Command(".goto 4");
    Play.Wait(0.1f);
    EXPECT_TRUE(objects.Objects.empty());
}

}
