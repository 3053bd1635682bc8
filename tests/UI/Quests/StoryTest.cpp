/*
 * Plays the story's quests against a running server, partly as a player does, on foot and by
 * talks, and partly by setting the server's state directly. Report walks to a quest's goal and
 * hears the talk out; BeginStep and Bring put a player at a later step, so a test needn't play all
 * that comes before. OnServer runs a function on the server for the named player, or for the
 * game's own player if no name is given. Since client and server run apart, checks on the client
 * follow a Settle, a Wait or an Until.
 */
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Travel/ZelkRide.h"
#include "SelfTests/Hands.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Player.h"
#include "Server/Items/Bag.h"
#include "Server/Quests/Tasks.h"
#include "Server/Travel/Riding.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5FirstGuides.h"
#include "UI/Quests/ZelkW5MovieScreenUi.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

using namespace QuestGame;
namespace Hands = SelfTests::Hands;

namespace {

// Starts the walk and returns at once; the caller waits for the arrival. GoToQuest has to accept
// the quest's present goal, and its message tells why if it doesn't.
void Walk(int32_t quest)
{
    std::string message;
    ASSERT_TRUE(Quest(quest)) << quest;
    ASSERT_TRUE(ZelkQuestUi::GoToQuest(Quest(quest).get(), message)) << message;
}

/// On foot, by the quest's own goal.
void Report(PlayedGame& game, int32_t quest)
{
    Walk(quest);
    AwaitPage(game);
    HearOut(game);
    EXPECT_TRUE(Quest(quest)->Complete) << Quest(quest)->ToString();
}

// Strikes the nearest living monster of the kind with exactly the Hp it has left. The blow is the
// player's own, so it counts for his quest. A monster that is Immortal has to be made mortal
// first.
void Kill(PlayedGame& game, uint32_t kind)
{
    game.OnServer([kind](Server::Player& player) {
        auto* const monster = player.World.Nearest<Server::Monster>(
            player, [kind](const auto& each) { return each.What.ExcelId == kind && !each.Dead; });
        ASSERT_TRUE(monster);
        player.Hit(*monster, monster->Hp);
    });
    game.Settle();
    game.Wait(0.1f);
}

// ---- Rooms of the story

constexpr int32_t ThiefQuest = 20079, GiantQuest = 20089, DreamQuest = 20125;
constexpr uint8_t Town = 1, Bed = 48, Cave = 49;

void GoTo(PlayedGame& game, const std::string& name, uint8_t scene)
{
    game.OnServer([&](Server::Player& player) { player.Arrive(*player.World.Rows.StartOf(scene)); }, name);
    // The scene's number alone isn't enough: the player must also have begun to look around there.
    // Both are asked of the server by name, so this works for a second player as well as for the
    // one whose client is watched.
    game.Until(name + " in the scene", [&] {
        bool isThere = false;
        game.OnServer([&](Server::Player& player) { isThere = player.Scene == scene && player.LooksAround; }, name);
        return isThere;
    });
    game.Wait(1);
}

void BeginStep(Server::Player& player, int32_t quest, size_t step)
{
    Server::Tasks::Give(player, quest);
    if (step == 0)
        return;
    // Steps back by one and advances, so that the step is entered in the regular way and brings
    // what belongs to its beginning, such as things given to the player. For step 3, Step is set
    // to 2 and Advance makes it 3. A fresh quest stands at step 0 already.
    Server::Tasks::Find(player, quest)->Step = step - 1;
    Server::Tasks::Advance(player, quest);
}

/// At the step that begins in the room.
void Bring(PlayedGame& game, const std::string& name, int32_t quest, uint8_t room)
{
    // The step is begun before the journey, so the player arrives in the room with the quest
    // already asking for it.
    game.OnServer([=](Server::Player& player) { BeginStep(player, quest, 1); }, name);
    GoTo(game, name, room);
}

/// Where one stands as a step begins.
uint8_t SceneOf(int32_t quest, size_t step)
{
    constexpr uint8_t village = 31, prison = 5;
    constexpr int32_t letter = 20033, sentence = 3772;
    static const std::set<int32_t> atHome{20020, 20021, 20022, 20030, 20031, 20032, 3001, 3002, 3003, 15001, 15002, 15003};
    // The two rooms come first, since their quests otherwise begin in the town. The letter changes
    // place between its steps: (20033, 0) gives the village, 31, and (20033, 1) the town, 1.
    if (quest == ThiefQuest && step == 2)
        return Cave;
    if (quest == GiantQuest && step == 2)
        return Bed;
    return quest == sentence ? prison : atHome.contains(quest) || (quest == letter && step == 0) ? village : Town;
}

size_t StepOf(PlayedGame& game, const std::string& name, int32_t quest)
{
    size_t step = 0;
    // The player must have the quest, because what Find returns is used unchecked.
    game.OnServer([&](Server::Player& player) { step = Server::Tasks::Find(player, quest)->Step; }, name);
    return step;
}

/// How many of a kind live there.
template <typename T>
int64_t CountOf(PlayedGame& game, uint8_t scene, uint32_t kind)
{
    int64_t count = 0;
    game.OnServer([&](Server::Player& player) {
        count = std::ranges::count_if(player.World.All<T>(), [=](const T* each) {
            // Npcs and monsters are counted by the same code. The cast finds out whether a thing
            // can fight; a dead fighter is left out, and what is no fighter always counts.
            const auto* const fighter = dynamic_cast<const Server::Fighter*>(each);
            return each->Scene == scene && each->What.ExcelId == kind && !(fighter && fighter->Dead);
        });
    });
    return count;
}

/// On the tracker's first quest.
void TapLink(PlayedGame& game, size_t link = 0)
{
    const Label& text = *Tracker(game).Text;
    ASSERT_GT(text.Layout().Links.size(), link) << text.ShownText();
    // Aims at the link's first letter instead of the middle of the whole link, so the tap hits it
    // even where the link runs over two lines. The links are counted through the tracker's whole
    // text.
    const Engine::Vec2 letter = text.BoxOf(text.Layout().Links[link].First).Center();
    game.Play(Hands::Tap(text.Box().ToScreen(letter, text.Box().CanvasCamera())));
}

}

TEST(Story, TheFirstTalkIsFollowedByABalloonAtTheNextGoal)
{
    PlayedGame game({.Level = 1});
    game.Until("the guides", [] { return bool(ZelkW5FirstGuides::Instance); });
    const ZelkW5FirstGuides& guides = *ZelkW5FirstGuides::Instance;
    EXPECT_FALSE(guides.PathShown());
    Report(game, 20020);
    EXPECT_TRUE(guides.PathShown());
    ASSERT_TRUE(guides.LinkAnchor);
    // The balloon stands at the tracker's link. Following the link is what it asks for, so it has
    // to vanish after the click.
    game.Click(*guides.LinkAnchor);
    game.Wait(0.2f);
    EXPECT_FALSE(guides.PathShown());
}

TEST(Story, LeadsABeginnerFromTheVillageToTheTown)
{
    PlayedGame game({.Level = 1});
    const auto bag = Items::ZelkInventory::Instance;
    const auto reachStep = [&](int32_t quest, int32_t step) {
        game.Until("the next step", [&] { return Quest(quest)->CurrentStep() == step; }, 120);
    };
    // No command hands out a quest in this test. Finishing one brings the next, so the order of
    // the reports is the order of the story.
    Report(game, 20020);
    EXPECT_EQ(bag->CountInBag(412000), 5);
    Report(game, 20021);
    Kill(game, 12047);
    EXPECT_EQ(Quest(20022)->Value, 1);
    Report(game, 20022);

    game.Command(".item 440001 2");
    game.Wait(1);
    EXPECT_EQ(Quest(20030)->CurrentStepText(), "[Bozkır Kurdu] dişi topla: 2/3 (192, 120)");
    // Two teeth were there and two more make four. The quest takes three of them, which leaves the
    // one counted below.
    game.Command(".item 440001 2");
    reachStep(20030, 1);
    Report(game, 20030);
    EXPECT_EQ(bag->CountInBag(440001), 1);

    std::string why;
    // The steps of 20031 are passed by really doing them: wearing a thing, learning a skill, then
    // receiving goods. Each must be reached before the next is tried.
    ASSERT_TRUE(Taken(bag->Equip(bag->FirstInBag(280001)), why)) << why;
    reachStep(20031, 1);
    ASSERT_TRUE(Taken(Skills::ZelkSkills::Instance->Learn(0), why)) << why;
    reachStep(20031, 2);
    game.Command(".item 411000 2");
    reachStep(20031, 3);
    Report(game, 20031);

    Kill(game, 12003);
    Kill(game, 12003);
    EXPECT_FALSE(ZelkW5MovieScreenUi::Instance->Shown) << "the others still strike";
    Report(game, 20032);
    EXPECT_TRUE(ZelkW5MovieScreenUi::Instance->Shown);
    game.Until("the bars are gone", [] { return !ZelkW5MovieScreenUi::Instance->Shown; });
    // Walk instead of Report, because the letter goes on in the town after this step and Report
    // would expect the quest to be complete.
    Walk(20033);
    reachStep(20033, 1);
}

TEST(Story, TheThiefIsCaughtByWhoComesBackAndByHisFriend)
{
    constexpr uint32_t thief = 14058, trainer = 16002;
    constexpr size_t theHunt = 2, theWayHome = 3;
    PlayedGame game({.Level = 15});
    game.Join("Bora");
    Bring(game, "Alp", ThiefQuest, Cave);
    // Alp leaves the cave and comes back, and then Bora arrives with the same quest. Neither may
    // bring a second thief, so the count below is one.
    game.Leave();
    game.Enter();
    Bring(game, "Bora", ThiefQuest, Cave);
    ASSERT_EQ(CountOf<Server::Monster>(game, Cave, thief), 1);
    game.OnServer([](Server::Player& player) {
        for (Server::Monster* const each : player.World.All<Server::Monster>())
            if (each->What.ExcelId == thief)
                player.Hit(*each, each->MaxHp() * 0.6f);
    });
    game.Until("the trainer's blow", [&] { return CountOf<Server::Monster>(game, Cave, thief) == 0; }, 5);
    EXPECT_EQ(StepOf(game, "Alp", ThiefQuest), theHunt);
    // Advance ends Bora's step without his talk to the trainer. Alp still stands at the hunt, so
    // the trainer must stay; once Alp is through as well, he goes.
    game.OnServer([](Server::Player& bora) { Server::Tasks::Advance(bora, ThiefQuest); }, "Bora");
    EXPECT_EQ(CountOf<Server::Npc>(game, Cave, trainer), 1) << "his friend has still to talk to him";
    game.OnServer([](Server::Player& alp) { Server::Tasks::Advance(alp, ThiefQuest); });
    EXPECT_EQ(StepOf(game, "Alp", ThiefQuest), theWayHome);
    EXPECT_EQ(CountOf<Server::Npc>(game, Cave, trainer), 0);
    game.Until("the town", [&] { return game.Client->SceneId == Town; });
}

TEST(Story, FriendsFightOneGiantAndBeatHimTogether)
{
    static constexpr uint32_t guard = 14063, eye = 34028, nose = 34029, ear = 34030, mouth = 34031, gong = 12064, salt = 600001,
                              sword = 150002;
    constexpr size_t theBell = 1, theFight = 2;
    PlayedGame game({.Level = 15});
    game.Join("Bora");
    Bring(game, "Bora", GiantQuest, Bed);
    Bring(game, "Alp", GiantQuest, Bed);
    const auto ring = [&] {
        TalkTo(game, 30915, 96, 93);
        Answer(game);
    };
    ring();
    ASSERT_EQ(CountOf<Server::Monster>(game, Bed, guard), 1);
    // The bell brings the guard, and the guard's death brings the first part of the giant, the
    // eye.
    Kill(game, guard);
    ASSERT_EQ(CountOf<Server::Monster>(game, Bed, eye), 1);

    game.OnServer([](Server::Player& player) { Server::Bag::Take(player, salt, 3); });
    ring();    // with the quest at the fight, and then as somebody who joins it
    EXPECT_EQ(Items::ZelkInventory::Instance->CountInBag(salt), 3);
    // Takes the salt away and fills the bag until Give returns 0. The two rings that follow find
    // no room, and the salt they owe has to wait.
    game.OnServer([](Server::Player& player) {
        Server::Bag::Take(player, salt, 3);
        while (Server::Bag::Give(player, sword, 1) > 0) {}
    });
    ring();
    ring();
    // Taking the swords out makes room. Three pieces must arrive, not six, although the bell was
    // rung twice in the meantime.
    game.OnServer([](Server::Player& player) { Server::Bag::Take(player, sword, Server::Bag::OpenCells); });
    game.Wait(3);
    EXPECT_EQ(Items::ZelkInventory::Instance->CountInBag(salt), 3) << "what waits for room isn't given again";
    // Step is set directly, without Advance, so the room knows nothing of it and the fight goes
    // on. Ringing must then take Alp into that fight, without calling a second guard or a second
    // eye.
    game.OnServer([](Server::Player& player) { Server::Tasks::Find(player, GiantQuest)->Step = theBell; });
    ring();
    EXPECT_EQ(StepOf(game, "Alp", GiantQuest), theFight);
    EXPECT_EQ(CountOf<Server::Monster>(game, Bed, eye), 1);
    EXPECT_EQ(CountOf<Server::Monster>(game, Bed, guard), 0);
    Walk(GiantQuest);

    for (const uint32_t part : {eye, nose}) {
        game.OnServer([part](Server::Player& player) {
            // Clears Immortal on the named part alone; the others keep what they have. Without
            // this the blow in Kill wouldn't end the part.
            for (Server::Monster* const each : player.World.All<Server::Monster>())
                each->Immortal = each->Immortal && each->What.ExcelId != part;
        });
        Kill(game, part);
    }
    EXPECT_EQ(CountOf<Server::Monster>(game, Bed, ear), 1);
    EXPECT_EQ(CountOf<Server::Monster>(game, Bed, gong), 1);

    game.OnServer(
        [](Server::Player& bora) {
            // Bora's part in the fight is cut short: a mouth is put at his feet and struck with
            // far more than its Hp. Its death ends the fight for both friends, whoever struck it,
            // so both stand at step 3.
            bora.Hit(bora.World.Add<Server::Monster>(Bed, bora.X, bora.Z, bora.World.Rows.Kinds.at(mouth), false), 1e6f);
        },
        "Bora");
    for (const char* const name : {"Alp", "Bora"})
        EXPECT_EQ(StepOf(game, name, GiantQuest), 3u) << name;
    game.Until("the town", [&] { return game.Client->SceneId == Town; });
}

TEST(Story, WhoRevivesInTheTownIsShownTheWayBackToTheFight)
{
    constexpr size_t theWayIn = 1, theFight = 2;
    PlayedGame game({.Level = 15});
    GoTo(game, "Alp", Town);
    for (const auto& [quest, room] : {std::pair(ThiefQuest, Cave), {GiantQuest, Bed}}) {
        SCOPED_TRACE(quest);
        // The first arrival puts him in the room before the fight begins; the second is his
        // revival there and must leave the step alone. Arriving in the town instead sets the quest
        // back from step 2 to step 1, the way in.
        GoTo(game, "Alp", room);
        game.OnServer([quest](Server::Player& player) { BeginStep(player, quest, theFight); });
        GoTo(game, "Alp", room);
        EXPECT_EQ(StepOf(game, "Alp", quest), theFight) << "who revives there fights on";
        GoTo(game, "Alp", Town);
        EXPECT_EQ(StepOf(game, "Alp", quest), theWayIn);
    }
}

TEST(Story, WhoGivesUpTheGiantIsLedOutOfHisBed)
{
    PlayedGame game({.Level = 15});
    Bring(game, "Alp", GiantQuest, Bed);
    std::string why;
    ASSERT_TRUE(Taken(Quests::ZelkQuests::Instance->Abandon(GiantQuest), why)) << why;
    game.Until("the town", [&] { return game.Client->SceneId == Town; });
}

TEST(Story, WhatAQuestPaysWaitsForRoomInTheBag)
{
    constexpr int32_t theBucketsWell = 20237;
    constexpr uint32_t bucket = 610314, starDust = 423153, scroll = 424810;
    PlayedGame game({.Level = 15});
    const auto bag = Items::ZelkInventory::Instance;
    // The step is begun before the bag is filled, because the bucket it brings needs a cell of its
    // own.
    game.OnServer([](Server::Player& player) { BeginStep(player, theBucketsWell, 1); });
    game.Command(".autoitem doldur 150001");
    game.Command(".goto 1 288 709");
    game.Until("the well", [&] { return game.Client->SceneId == Town && game.Client->InTheWorld(); });
    game.Wait(3);
    std::string why;
    ASSERT_TRUE(Taken(bag->Use(bag->FirstInBag(bucket)), why)) << why;
    game.Settle();
    EXPECT_TRUE(Quest(theBucketsWell)->Complete);
    // Using the bucket frees one cell. The three pieces of star dust take it, and the five scrolls
    // find none.
    EXPECT_EQ(std::tuple(bag->CountInBag(starDust), bag->CountInBag(scroll)), std::tuple(3, 0)) << "in the bucket's place";
    // What is still owed must outlast leaving the game. After the return one deleted sword makes
    // the room that the scrolls were waiting for.
    game.Leave();
    game.Enter();
    game.Command(".delitem 150001 1");
    game.Wait(3);
    EXPECT_EQ(std::tuple(bag->CountInBag(starDust), bag->CountInBag(scroll)), std::tuple(3, 5));
}

TEST(Story, AThingIsThereAsLongAsTheStepThatNeedsIt)
{
    constexpr int32_t darkWell = 20122, candle = 610306, sword = 150001;
    constexpr size_t theCandle = 1, theChest = 3;
    PlayedGame game({.Level = 15});
    // Counts after a pause, since the server hands over a missing thing a little later and not at
    // the moment a cell becomes free.
    const auto candles = [&] {
        game.Wait(1);
        return Items::ZelkInventory::Instance->CountInBag(candle);
    };
    GoTo(game, "Alp", Town);
    game.Command(Base::Format(".autoitem doldur {0}", sword));
    game.OnServer([](Server::Player& player) { BeginStep(player, darkWell, theCandle); });
    EXPECT_EQ(candles(), 0);
    game.Command(Base::Format(".delitem {0} 1", sword));
    EXPECT_EQ(candles(), 1);
    // The deleted candle comes back while the step needs it. The five cells freed after that must
    // not bring more: one is enough.
    game.Command(Base::Format(".delitem {0}", candle));
    EXPECT_EQ(candles(), 1);
    game.Command(Base::Format(".delitem {0} 5", sword));
    EXPECT_EQ(candles(), 1);

    game.OnServer([](Server::Player& player) { BeginStep(player, DreamQuest, theChest); });
    // The chest isn't in the bag but on the player's back, and he must still carry it after coming
    // back into the game.
    game.Leave();
    game.Enter();
    game.Wait(1);
    EXPECT_TRUE(Game::ZelkRide::Instance->IsCarrying());
}

TEST(Story, NobodyRidesWithAChestOnHisBack)
{
    constexpr size_t theChest = 3;
    PlayedGame game({.Level = 15});
    GoTo(game, "Alp", Town);
    const auto& ride = Game::ZelkRide::Instance;
    game.OnServer([](Server::Player& player) {
        Server::Riding::Hand(player, Server::Riding::WingedHorse, Server::Riding::WhipPlace);
        // He is put on the horse before the chest is given, so the step has a rider to bring down.
        // His speed must then be that of a walker, and mounting must be refused while he carries
        // it.
        Server::Riding::SetRiding(player, true);
        BeginStep(player, DreamQuest, theChest);
    });
    game.Wait(1);
    ASSERT_TRUE(ride->IsCarrying());
    const float onFoot = ride->SelfRunSpeed;
    EXPECT_LT(onFoot, 8);
    EXPECT_FALSE(ride->Mount());
    game.Wait(6);
    EXPECT_TRUE(ride->IsCarrying());
    EXPECT_FALSE(ride->IsMounting);

    std::string why;
    ASSERT_TRUE(Taken(Quests::ZelkQuests::Instance->Abandon(DreamQuest), why)) << why;
    game.Wait(1);
    EXPECT_FALSE(ride->IsCarrying()) << "it goes with the quest";
}

// Goes through the steps of every script and checks that the tracker's goal can be walked to from
// the place where the step begins. Steps that send the player home by themselves are left out;
// steps done in the bag or a window are begun, but not walked. What a step needs or gives to carry
// has to be there as well.
TEST(Story, EachStepLeadsOnFromWhereItBegins)
{
    using Step = Server::QuestScript::Step;
    const std::set<int32_t> withoutLink{Step::Wear, Step::Learn, Step::Forge};
    const std::set<std::pair<int32_t, size_t>> waysHome{{ThiefQuest, 3}, {GiantQuest, 3}, {DreamQuest, 2}};    // one is led
    PlayedGame game({.Level = 15});
    for (const Server::QuestScript& script : Server::Story::All())
        for (size_t i = 0; i < script.Steps.size(); i++) {
            const int32_t quest = script.Id;
            const Step& step = script.Steps[i];
            SCOPED_TRACE(Base::Format("quest {0}, step {1}", quest, i));
            if (waysHome.contains({quest, i}))
                continue;
            if (const uint8_t scene = SceneOf(quest, i); game.Client->SceneId != scene)
                GoTo(game, "Alp", scene);
            game.OnServer([&](Server::Player& player) { BeginStep(player, quest, i); });
            game.Wait(0.2f);
            if (!withoutLink.contains(step.Kind))
                Walk(quest);
            if (step.Needs != 0)
                EXPECT_EQ(Items::ZelkInventory::Instance->CountInBag(int32_t(step.Needs)), 1);
            if (step.Kind == Step::Carry)
                EXPECT_EQ(Game::ZelkRide::Instance->CarriedItem(), int32_t(step.Id));
            // Removed before the next round, so that the next BeginStep gives the quest afresh and
            // no earlier step's goal remains.
            game.OnServer([quest](Server::Player& player) { Server::Tasks::Remove(player, quest); });
        }
}

TEST(Story, ItsFirstQuestsArePlayedByFingersAlone)
{
    const struct {
        Engine::Vec2 Screen;
        std::vector<std::string> Notch;
    } phones[] = {{{1600, 720}, {}}, {{1280, 576}, {"-zelkGuvenliAlan", "66,0,0,30"}}};
    for (const auto& [screen, notch] : phones) {
        SCOPED_TRACE(screen.X);
        PlayedGame game({.Level = 1, .Phone = true, .Arguments = notch, .Screen = screen});
        // Does what Report does, but with taps alone: on a link of the tracker and then on the
        // first answer of up to eight pages. It first waits for the quest, which the one before it
        // brings.
        const auto report = [&](int32_t quest, size_t link = 0) {
            game.Until("the tracker's quest", [&] { return bool(Quest(quest)); });
            TapLink(game, link);
            AwaitPage(game);
            for (int page = 0; page < 8 && game.Ui->Dialog->IsOpen(); page++) {
                game.Play(Hands::Tap("Secenek0"));
                game.Settle();
                game.Wait(0.1f);
            }
            game.Wait(0.6f);
            game.Settle();
            EXPECT_TRUE(Quest(quest)->Complete) << Quest(quest)->ToString();
        };
        report(20020);
        report(20021);
        ASSERT_TRUE(HudPlaces::Instance->MobileMenuOpen()) << "the guide has opened it, and the talk has left it open";
        // The open menu covers the next taps' way, so the bag is opened through it and closed
        // again before the tracker is used.
        for (const char* button : {"Menu_BN_FUNC_2", "W5Canta/Kapat"}) {
            game.Play(Hands::Tap(button));
            game.Wait(1);
        }
        TapLink(game);    // to the students
        game.Wait(20);
        // Strikes until the first kill is counted, with at most 60 blows so that a missed target
        // ends the test instead of hanging it.
        for (int blow = 0; blow < 60 && Quest(20022)->Value == 0; blow++) {
            game.Play(Hands::Tap("Saldiri"));
            game.Wait(1);
        }
        EXPECT_EQ(Quest(20022)->Value, 1);
        report(20022);
    }
}

}
