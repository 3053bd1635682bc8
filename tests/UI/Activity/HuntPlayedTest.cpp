/*
 * Plays the automatic hunt through a running client and server: the story quests that lead into
 * it, what interrupts or ends it, and the windows that set it up. Each test builds its own
 * PlayedGame, prepares the world with chat commands or with lambdas run on the server's player,
 * then acts through the client's windows and methods. Time passes in between through Until, Wait,
 * Settle or Frame, so an expectation has to follow the wait that lets its effect arrive. Counters
 * such as Kills and Attacks are compared with a value taken earlier in the same test.
 */
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Activity/AutoKillMessages.h"
#include "SelfTests/Hands.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Player.h"
#include "Server/Items/Bag.h"
#include "Server/Items/GroundItem.h"
#include "Server/Quests/Story.h"
#include "Server/Quests/Tasks.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Activity/ZelkW5AutoCure.h"
#include "UI/Activity/ZelkW5AutoKillUi.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

using namespace QuestGame;

namespace {

using Step = Server::QuestScript::Step;

/// The part of the story that comes next, and what it asks.
std::optional<std::pair<int32_t, Step>> NextOfStory(PlayedGame& game)
{
    std::optional<std::pair<int32_t, Step>> next;
    game.OnServer([&](Server::Player& player) {
        // The scan runs on after a match, so the test of next keeps the first unfinished task in
        // the story's order. With no such task the result stays empty, and the caller's assertion
        // stops the test.
        for (const Server::QuestScript& script : Server::Story::All())
            if (const Server::Task* const task = Server::Tasks::Find(player, script.Id); task && !task->Finished && !next)
                next = {script.Id, script.Steps.at(task->Step)};
    });
    return next;
}

}

// Each round asks the server afresh for the open step and carries out that one step, because
// ending a step may open another or another quest. The level is read only between steps, so the
// last step may carry him past 12.
TEST(Newcomer, FollowsTheStorysLinksFromLevel5To12WithHisHandsOffTheKeys)
{
    PlayedGame game({.Level = 5});
    const Game::ZelkCombat& combat = *game.Client->combat;
    game.Command(".mtaskfin 20020 20021 20022");
    game.Command(".mtask 20030");
    while (combat.Level < 12) {
        const auto next = NextOfStory(game);
        ASSERT_TRUE(next);
        const auto [quest, step] = *next;
        SCOPED_TRACE(Quest(quest)->CurrentStepText());
        // The step number is copied now, so that a later change can be told from it. Death also
        // counts as done, which spares the long wait. EXPECT is used because ASSERT returns
        // without a value, and this lambda has to return a bool.
        const auto isDone = [&, id = quest, at = Quest(quest)->CurrentStep()] {
            EXPECT_FALSE(combat.Dead());
            return combat.Dead() || Quest(id)->Complete || Quest(id)->CurrentStep() != at;
        };
        std::string message;
        if (step.Kept)    // he buys it
            game.Command(Base::Format(".item {0} {1}", step.Id, step.Count));
        // Talk ends in a page that must be awaited and heard out. The next four kinds only need
        // the walk to be started; the hunt or the arrival then moves the step on by itself, within
        // 400 seconds.
        switch (step.Kind) {
        case Step::Talk:
            ASSERT_TRUE(ZelkQuestUi::GoToQuest(Quest(quest).get(), message)) << message;
            AwaitPage(game);
            HearOut(game);
            break;
        case Step::Kill:
        case Step::Bring:
        case Step::Enter:
        case Step::Reach:
            ASSERT_TRUE(ZelkQuestUi::GoToQuest(Quest(quest).get(), message)) << message;
            game.Until("the step's end", isDone, 400);
            game.Wait(30);    // he reads what comes next
            break;
        default:    // things to do in windows
            // Steps of other kinds are advanced on the server directly, and Settle gives the
            // client time to learn of it before the next round reads the quest.
            game.OnServer([id = quest](Server::Player& player) { Server::Tasks::Advance(player, id); });
            game.Settle();
        }
        // A break leaves only the switch, so this is what ends the loop once he has died.
        ASSERT_FALSE(combat.Dead());
    }
}

TEST(Hunt, GoesOnAfterTheQuestsLastOne)
{
    PlayedGame game({.Level = 5});
    const ZelkAutoKillUi& hunt = *game.Ui->AutoKill;
    game.Command(".mtaskfin 20020 20021 20022 20030 20031");
    game.Command(".mtask 20032");
    game.OnServer([](Server::Player& player) { player.Immortal = true; });
    std::string message;
    ASSERT_TRUE(ZelkQuestUi::GoToQuest(Quest(20032).get(), message)) << message;
    game.Until("the quest's two highwaymen", [] { return Quest(20032)->CurrentStep() == 1; }, 90);
    // Counted after the quest's own step is over: if it stands at 2 here, the wait below needs 4,
    // which only a hunt that outlives the quest can reach.
    const int32_t kills = hunt.Kills;
    game.Until("more of them", [&] { return hunt.Kills >= kills + 2; }, 60);
    EXPECT_TRUE(hunt.LoopActive);
    // The world is emptied anew each second, since a single clearing would not keep out monsters
    // that appear later in the 70 seconds.
    for (int second = 0; second < 70; second++) {
        game.OnServer([](Server::Player& player) {
            for (Server::Monster* const monster : player.World.All<Server::Monster>())
                player.World.Remove(*monster);
        });
        game.Wait(1);
    }
    EXPECT_TRUE(hunt.LoopActive) << "he waits for the next one, however long it takes";
}

TEST(Hunt, EachEndThatNobodyChoseIsToldWithItsReason)
{
    PlayedGame game;
    std::string told;
    // The notices are joined into one string, and the subscription is held in a local because it
    // writes to told by reference.
    const auto heard = ZelkUiNotify::Posted.Subscribe([&](const auto& notice) { told += notice.Text; });
    const auto say = [&](const Protocol::Game::SPackMessage& message) {
        game.OnServer([&](Server::Player& player) { player.Send(message); });
    };
    // Each row pairs a way to end the hunt with the text it must leave. Death stands last, so no
    // later row has to start a hunt with a dead avatar.
    const std::pair<std::function<void()>, const char*> ends[] = {
        {[&] { game.Ui->AutoKill->Toggle(); }, ""},
        {[&] { game.Command(".otoav bitir"); }, "İncin kalmadı, otomatik av bitti."},
        {[&] { say(Protocol::Game::AutoKillMessages::SceneForbidden(0)); }, "Burada otomatik av yapılamaz."},
        {[&] { game.Command(".goto 1"); }, "Başka bir haritadasın, otomatik av bitti."},
        {[&] { game.Command(".die"); }, "Öldün, otomatik av bitti."},
    };
    for (const auto& [end, text] : ends) {
        // The row before may have changed the map, and the hunt can be started only once the
        // client is back in a loaded world.
        game.Until("the world", [&] { return game.Client->InTheWorld() && game.Client->MapLoaded; });
        game.Ui->AutoKill->Toggle();
        game.Wait(1);
        ASSERT_TRUE(game.Ui->AutoKill->LoopActive) << text;
        // Cleared after the start and just before the end, so that notices of the start don't
        // count.
        told.clear();
        end();
        game.Until("the hunt's end", [&] { return !game.Ui->AutoKill->LoopActive; });
        // Other notices may come first, so a row with a text looks only at the end of what was
        // told. A row with an empty text allows no notice whatever.
        EXPECT_TRUE(text[0] ? told.ends_with(text) : told.empty()) << told << " rather than " << text;
    }
}

TEST(Hunt, GoesOnWithAFullBagAndSaysSoOnce)
{
    PlayedGame game;
    std::string told;
    // Only the hunt's own notices are gathered. A repeated one would be appended and break the
    // exact comparison below, which is how "once" is checked.
    const auto heard =
        ZelkUiNotify::Posted.Subscribe([&](const auto& notice) { told += notice.Source == "oto av" ? notice.Text : ""; });
    game.Command(".autoitem doldur 310001");
    game.Ui->AutoKill->Toggle();
    game.Wait(3);
    EXPECT_EQ(told, "Çantan dolu. Av sürüyor ama yeni eşya toplanmıyor.");
    EXPECT_TRUE(game.Ui->AutoKill->LoopActive);
}

// Each order is given in the middle of a fight. The hunt must let it finish, stay quiet for a
// further 2.5 seconds, and then be fighting again within 10.
TEST(Hunt, WaitsForWhatThePlayerOrdersAndThreeSecondsMore)
{
    PlayedGame game({.Level = 20});
    Game::ZelkGameClient& client = *game.Client;
    const ZelkAutoKillUi& hunt = *game.Ui->AutoKill;
    std::set<uint32_t> prey;
    game.OnServer([&](Server::Player& player) {
        player.Immortal = true;
        // Three monsters stand in a row, so two remain to choose from while one is the target.
        // With the player at X 10 they stand at 7, 10 and 13.
        for (const float aside : {-3.0f, 0.0f, 3.0f}) {
            auto& monster = player.World.Add<Server::Monster>(player.Scene, player.X + aside, player.Z - 3,
                                                              *player.World.Rows.FindKind(12001));
            // None of them may die, or the later orders would run out of prey.
            monster.Immortal = true;
            prey.insert(monster.Crid);
        }
    });
    game.Command(".skills");
    game.Ui->AutoKill->Toggle();
    const Vec2 home = client.Self->Pos2(), goal = client.Paths->SnapWalkable(home - Vec2{9, 9});
    // Gives the first one that passes the test and skips those the client can't find. It throws
    // rather than return null, because the orders use the result unchecked.
    const auto npc = [&](auto test) {
        for (const auto& [crid, node] : client.Npcs)
            if (const auto found = client.FindNpc(crid); found && test(*found))
                return found;
        throw std::runtime_error("nobody");
    };
    // Reads the current target without a null check, so it may be called only during a fight. The
    // loop below waits for one before each order.
    const auto isOther = [&](const Game::ZelkNpc& each) {
        return prey.contains(each.crid) && each.crid != client.combat->Target()->crid;
    };
    // Set when an attack or skill is ordered and read again by that order's IsDone, so it has to
    // outlive both lambdas.
    Engine::Ref<Game::ZelkNpc> other;
    const struct {
        const char* Order;
        std::function<Base::Refusal()> Do;
        std::function<bool()> IsDone;
    } orders[] = {
        {"walk", [&] { return client.RequestMoveTo(Game::Errand::Walk, {goal.X, 0, goal.Y}); },
         [&] { return !client.Self->Moving() && (client.Self->Pos2() - goal).Length() < 1; }},
        {"talk", [&] { return client.TalkTo(npc([](const auto& each) { return each.excelId == Innkeeper; })); },
         [&] { return client.DialogNpcCrid != 0; }},
        {"attack", [&] { return client.combat->Attack(other = npc(isOther)); }, [&] { return other->damageTaken > 0; }},
        {"skill", [&] { return Skills::ZelkSkills::Instance->Use(0, other = npc(isOther)); },
         [&] { return other->damageTaken > 0 && !Skills::ZelkSkills::Instance->Casting(); }},
    };
    for (const auto& each : orders) {
        SCOPED_TRACE(each.Order);
        game.Until("a fight", [&] { return client.combat->Engaged() && client.combat->DamageDealt.size() > 0; });
        game.Wait(1);
        std::string why;
        ASSERT_TRUE(Taken(each.Do(), why)) << why;
        // Taken once the order has been accepted, so an attack by the hunt during the order or the
        // pause after it shows as a difference.
        const int32_t attacks = hunt.Attacks;
        game.Until("what was ordered", each.IsDone, 15);
        if (client.DialogNpcCrid)
            client.CloseDialog();
        // Order is a char pointer, and the string_view makes this compare the text. The monster
        // can't die, so the ordered fight has to be called off before the pause can begin.
        if (each.Order == std::string_view("attack"))
            client.combat->CancelEngage();
        // Half a second short of the three, so the hunt must still be idle here.
        game.Wait(2.5f);
        EXPECT_EQ(hunt.Attacks, attacks);
        EXPECT_FALSE(client.combat->Engaged());
        game.Until("the hunt again", [&] { return client.combat->Engaged(); }, 10);
    }
    EXPECT_TRUE(hunt.LoopActive);
}

TEST(Hunt, LeavesWhomThePlayerHasChosen)
{
    PlayedGame game;
    game.OnServer([](Server::Player& player) {
        player.Immortal = true;
        player.World.Add<Server::Monster>(player.Scene, player.X, player.Z - 3, *player.World.Rows.FindKind(12001)).Immortal =
            true;
    });
    const uint32_t ece = game.Join("Ece").Link.SelfCrid;
    game.Ui->AutoKill->Toggle();
    // The other player can be selected only after the client has come to know her, and the fight
    // must be running so that the hunt has a chance to take the selection away.
    game.Until("a fight", [&] { return game.Client->combat->Engaged() && game.Client->Others.Find(ece); });
    ZelkW5PlayerMenuUi::Instance->Select(ece);
    game.Wait(1);
    EXPECT_EQ(ZelkW5PlayerMenuUi::Instance->SelectedCrid, ece);
}

TEST(Hunt, LeadsNobodyBackFromWhereHeWantedToGo)
{
    PlayedGame game;
    World::ZelkAutoPath& path = *game.Modules().AutoPath;
    game.OnServer([](Server::Player& player) { player.Immortal = true; });
    game.Command(".tp 238 66");    // no monster is near
    std::string why;
    ASSERT_TRUE(Taken(path.GoToPos(31, 120, 110), why)) << why;
    game.Wait(1);
    game.Ui->AutoKill->Toggle();
    game.Wait(0.1f);
    // Starting the hunt has dropped the journey begun above, though the hunt itself goes on.
    EXPECT_EQ(path.State, World::AutoPathState::Idle);
    EXPECT_TRUE(game.Ui->AutoKill->LoopActive);

    // The reverse order: a journey begun during the hunt ends the hunt, and he arrives within 9 of
    // the goal instead of being drawn back.
    path.ActivityTransport(31, 120, 110);
    game.Wait(8);
    EXPECT_FALSE(game.Ui->AutoKill->LoopActive);
    EXPECT_LT((game.Client->Self->Pos2() - Vec2{120, 110}).Length(), 9);
}

// Runs once for each of the two HUDs, with a fresh game each time, since they start the hunt and
// count potions in different places.
TEST(Hunt, KillsDrinksPicksUpAndStops)
{
    constexpr uint32_t sword = 150002;
    for (const bool legacy : {false, true}) {
        SCOPED_TRACE(legacy);
        PlayedGame game({.LegacyHud = legacy});
        ZelkAutoKillUi& hunt = *game.Ui->AutoKill;
        const auto bag = Items::ZelkInventory::Instance;
        game.Command(".hayalet ver");
        game.Command(".item 412000 5");
        // One monster to kill, one sword to pick up and health cut to 40 percent, so that the hunt
        // has a reason for each of its deeds. The level 9 marks the sword, to be recognised later
        // in the bag.
        game.OnServer([](Server::Player& player) {
            player.World.Add<Server::Monster>(player.Scene, player.X + 2, player.Z - 3, *player.World.Rows.FindKind(12001));
            Server::Item improved = Server::Bag::New(player.World.Rows, sword);
            improved.Erid = player.World.NewErid();
            improved.LevelupItemLevel = 9;
            player.World.Add<Server::GroundItem>(player.Scene, player.X + 2, player.Z - 3, improved);
            player.SetHp(player.MaxHp() * 0.4f);
        });
        if (legacy) {
            game.Click("OtoAvSeridi/OtoAvAyar");
            for (const int32_t bit : {0, 1, 4, 5})
                hunt.SetFlag(bit, true);
            game.Click("OtoAvAyarPenceresi/Kaydet");
            game.Click("OtoAvDugmesi");
        } else {
            ZelkW5AutoKillUi::Instance->Toggle();
            game.Wait(0.5f);
            game.Click("W5OtoAv/Baslat");
        }
        // Both are awaited together, because the sword may be picked up before or after the kill.
        game.Until("a kill and a drop", [&] { return hunt.Kills >= 1 && bag->Picks >= 1; }, 180);
        ASSERT_TRUE(bag->FirstInBag(sword));
        EXPECT_EQ(bag->FirstInBag(sword)->Raw->LevelupItemLevel, 9) << "it is the same one";
        EXPECT_GE(legacy ? hunt.Potions : ZelkW5AutoCure::Instance->HpUses, 1);
        EXPECT_GE(Ghost::ZelkGhostPot::Souls(game.Modules().GhostPot->Jar()), 1);
        game.Command(".otoav bitir");
        EXPECT_EQ(hunt.LastReason, "inci bitti");
        game.Frame();
        EXPECT_EQ(legacy ? "Başlat" : ZelkW5AutoKillUi::Instance->StartLabel(), "Başlat");
    }
}

TEST(Hunt, ASecondClickClosesAListOfItsWindow)
{
    PlayedGame game;
    const auto window = ZelkW5AutoKillUi::Instance;
    window->Toggle();
    game.Wait(0.5f);
    EXPECT_EQ(window->Flags(), 0x17A7Fu);
    game.Click("W5OtoAv/Liste1");
    game.Click("W5OtoAv/Liste1");
    // The first click opens the list and the second closes it, leaving one panel that takes hits.
    // A list still open would add its own.
    EXPECT_EQ(window->HitPanels().size(), 1u);
    game.Click("W5OtoAv/Liste1");
    game.Click("Acilir/Secenek2");
    game.Click("W5OtoAv/Etiket1");
    // The difference from 0x17A7F is 0x0A, so bits 1 and 3 have fallen and the rest stand.
    EXPECT_EQ(window->Flags(), 0x17A75u);    // without equipment it is no longer all
    // The first call has changes to store; the second finds none and says so.
    EXPECT_TRUE(window->Save());
    EXPECT_FALSE(window->Save());
    // Leaving and entering again shows that the choice was kept beyond the session: option 2 of
    // list 1 is read back as StarLv[1].
    game.Leave();
    game.Enter();
    game.Settle();
    EXPECT_EQ(game.Modules().AutoKill->EditableSettings().StarLv[1], 2);
}

TEST(Hunt, APlaceOfItsWindowTakesASkillThatIsDroppedThereAndNoClick)
{
    PlayedGame game({.Level = 20, .Screen = Vec2{1600, 720}});
    game.Command(".skills");
    const auto window = ZelkW5AutoKillUi::Instance;
    window->Toggle();
    game.Wait(0.5f);
    game.Click("W5OtoAv/Beceri0");
    game.Wait(0.5f);
    EXPECT_FALSE(game.Ui->Skills->Open());

    // The window is pulled 550 to the left by its strip, so that the skill window opened next
    // leaves the place free to drop on.
    const Vec2 strip = game.Ui->ScreenCenter(&game.See("W5OtoAv/Ipucu"));
    game.Play(SelfTests::Hands::Drag(strip, strip - Vec2{550, 0}));
    game.Press(Engine::Key::K);
    game.Wait(0.5f);
    game.Play(SelfTests::Hands::Drag("W5Beceri/Satir1/Simge", "W5OtoAv/Beceri0"));
    EXPECT_EQ(window->SkillAt(0), 1);
}

}
