/*
 * Plays the daily and weekly tasks, the login calendar, the guild's goals and the Last Stand
 * battle in a running game, from what the server counts to the cards, panels and markers that show
 * it. A test first waits for the tasks or enters the battle, then brings about progress with
 * commands or helpers, and claims rewards by clicking. Tasks(), Goals() and Battle() hold what the
 * client was told, Host() and Center() what is on the screen; checks often compare the two. Much
 * of it depends on earlier steps of the same test, such as a first refusal or a tier left
 * unclaimed.
 */
#include "Base/Text.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Season/ZelkLastStandWall.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Units/ZelkAvatar.h"
#include "Server/Combat/Monster.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/Company.h"
#include "Stage/AtTheTasks.h"
#include "UI/Hud/ZelkW5HudCast.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/ZelkW5BattleCard.h"
#include "UI/Season/ZelkW5LoginPopup.h"
#include "UI/Season/ZelkW5ReadyBox.h"
#include "UI/Season/ZelkW5TaskCard.h"
#include "UI/Season/ZelkW5ZoneGraphic.h"
#include "UI/Social/ZelkW5CorpsCard.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using namespace AtTheTasks;
using Base::Contains;
using Base::Format;
using Engine::Key;
using Talvor::FlagState;

namespace {

struct PlayedTasks : PlayedGame {
    using PlayedGame::PlayedGame;

    // Used after clicks and commands alike: it settles first and then lets a little more than a
    // second pass, so the windows have had time to follow.
    void Rest()
    {
        Settle();
        Wait(1.1f);
    }
    void Use(const Box& box)
    {
        Click(box);
        Rest();
    }
    void Use(const Ref<ZelkW5Button>& button) { Use(*button->Rect()); }
};

// Searches everything shown since the start, not just the latest line. A message that came earlier
// in the same test is therefore found too.
bool WasSaid(std::string_view words) { return Contains(Base::Join(Host().Shown, "\n"), words); }

}

TEST(TasksPlayed, TasksEarnRewardsAndOpenTheWeeksChest)
{
    PlayedTasks game;
    AwaitTasks(game);
    // Kept to compare the gain later, whatever the player starts with.
    const int64_t money = Items::ZelkInventory::Instance->TotalMoney();
    Finish(game, 101);
    Finish(game, 103);
    game.Rest();
    EXPECT_TRUE(WasSaid("Görev tamamlandı: 3 kez savaş alanında kazan."));
    EXPECT_EQ(Host().TaskCard->Line2(), "2 ödül alınabilir");
    // The dot adds up several sources. Without the unread news of the events, two finished tasks
    // and today's login are left, which makes 3.
    EXPECT_EQ(Host().RadarDot->Count - AtTheEvents::Module().Unread(), 3) << "and today's login";
    EXPECT_TRUE(game.Find("TalvorNabiz"));

    game.Use(game.See("GunlukGorev"));
    ZelkW5TasksPanel& panel = *Center().TasksPanel;
    game.Use(game.See("AltSekmeler/Sekme1"));
    EXPECT_EQ(panel.Chests[0]->StateText(), "60 puan kaldı");
    // A claimed task leaves the top of the list, so the next one to claim is again in row 0. The
    // order is checked each time before the click.
    for (const uint16_t task : {101, 103}) {
        ASSERT_EQ(panel.Rows()[0]->Id, task) << "what can be claimed stands first";
        game.Use(panel.Rows()[0]->button);
    }
    EXPECT_EQ(panel.ResultText(), "3 kez savaş alanında kazan: Ödül alındı.");
    EXPECT_EQ(panel.SummaryText(), "2/6 tamamlandı · 2 alındı");
    // 60 points are reached and 90 are missing, so the next chest stands at 150.
    EXPECT_EQ(panel.WeeklyPointsText(), "60 puan · sıradaki sandığa 90 puan");
    // The two tasks bring 20'000 copper together. The chest's money is not in it yet, since the
    // chest is opened further down.
    EXPECT_EQ(Items::ZelkInventory::Instance->TotalMoney() - money, 20'000);
    EXPECT_TRUE(WasSaid("Haftalık sandık açıldı (60 puan)"));

    // Moves the panel away from the weekly tab and closes the centre, so that the card has to find
    // the way back to the chest by itself.
    panel.Select(1);
    game.Press(Key::L);
    game.Rest();
    game.Use(game.See("GunlukGorev"));
    ASSERT_TRUE(Center().IsShown() && panel.BandShown()) << "with only a chest left, the card leads to it";
    // Paths count the chests from 1 and the array from 0, so Sandik1 is Chests[0].
    game.Use(game.See("Sandik1/Al"));
    EXPECT_TRUE(panel.Chests[0]->Open() && panel.Chests[0]->TickShown());
    EXPECT_EQ(panel.ResultText(), "1. sandık (60 puan): Sandığın ödülü alındı.");
    EXPECT_TRUE(WasSaid("Ödül alındı: 1 Altın · Can İksiri ×5"));
}

TEST(TasksPlayed, TheCalendarAndTheBoardTurnAtMidnight)
{
    PlayedTasks game;
    // A Sunday, one minute before midnight: the same moment ends the day and the week, so the
    // calendar and the weekly tasks can both be seen to turn.
    AwaitTasks(game, Base::Weekday::Sunday, 23, 59);
    const int32_t today = Tasks().Cal->Today;
    game.Use(game.See("GunlukGorev"));
    ZelkW5LoginPanel& panel = *Center().LoginPanel;
    // Clicking the cell of today claims its reward, without the button.
    game.Use(*panel.Cell(today)->Rect);
    EXPECT_EQ(panel.Cell(today)->Tag(), "Alındı");
    EXPECT_EQ(panel.DoneText(), "Bugünün ödülü alındı");
    EXPECT_FALSE(panel.ClaimShown());
    // Gives the weekly task some progress, or the 0 after midnight would prove nothing.
    Finish(game, 103);

    // The limit of 70 lies above the 60 seconds that are left at most. The panel first says that
    // the new day is being prepared, and the claim opens when the new calendar has come.
    game.Until("midnight", [&] { return panel.StateText() == "Yeni gün hazırlanıyor…"; }, 70);
    game.Until("the new day", [&] { return panel.ClaimOn(); });
    // Wraps after 30: day 7 is followed by 8, and 30 by 1.
    EXPECT_EQ(Tasks().Cal->Today, today % 30 + 1);
    EXPECT_EQ(Tasks().Task(103)->Progress, 0u) << "and a new week";

    Center().Hide();
    // The new day's reward is taken from the popup this time, which has to work on its own while
    // the centre is hidden.
    Host().LoginPopup->Open();
    game.Rest();
    game.Use(game.See("W5GirisTakvimi/Al"));
    EXPECT_EQ(Host().LoginPopup->ResultText(), "Bugünün ödülü alındı");
    game.Use(game.See("W5GirisTakvimi/Ac"));
    EXPECT_TRUE(Center().IsShown() && !Host().LoginPopup->IsShown());
}

TEST(TasksPlayed, ThePassRerollsATaskAndHasALoginRewardOfItsOwn)
{
    PlayedTasks game;
    AwaitTasks(game);
    game.Wait(2);
    game.Command(".plat ver Alp");
    Host().OpenCenter(ZelkW5TalvorUi::TasksTab);
    game.Rest();
    // The last row, as finished and claimable tasks stand at the front. Its id is copied because
    // the row itself may show another task after the reroll.
    const Ref<ZelkW5TaskRow> row = Center().TasksPanel->Rows().back();
    const uint16_t task = row->Id;
    game.Use(row->reroll);
    // Rerolling asks first. The answer succeeds only while a question is open, so this also proves
    // that it was asked.
    ASSERT_TRUE(ZelkMsgBallUi::AnswerPending(true));
    game.Rest();
    EXPECT_FALSE(Tasks().Task(task));
    // The old task is gone and the number of rows is the same: it was replaced, not just removed.
    EXPECT_EQ(Center().TasksPanel->Rows().size(), 8u);
    EXPECT_FALSE(game.Find("PlatYenile")) << "it was the only one of the day";

    Host().OpenCenter(ZelkW5TalvorUi::LoginTab);
    game.Rest();
    const Ref<ZelkW5DayCell> today = Center().LoginPanel->Cell(Tasks().Cal->Today);
    // The same button is used twice: the first click takes the reward that everybody has, the
    // second the one of the pass. In between the cell shows the pass reward without its tick.
    game.Use(game.See("BugunTaban/Al"));
    EXPECT_TRUE(today->PlatShown() && !today->PlatTickShown());
    game.Use(game.See("BugunTaban/Al"));
    EXPECT_TRUE(today->PlatTickShown() && !Center().LoginPanel->ClaimShown());
}

TEST(TasksPlayed, TheGuildWorksTowardsItsGoal)
{
    PlayedTasks game({.Company = true});
    AwaitTasks(game);
    game.Command(".loncagorev sifirla");
    ZelkW5GuildUi::Instance->OpenTasks();
    ZelkW5CorpsTasksPanel& panel = GoalsPanel();
    // One single frame, so that the panel is seen before the server's answer. Waiting for a reply
    // must not look like a failure that needs a retry.
    game.Frame();
    EXPECT_FALSE(panel.RetryShown()) << "nothing has failed yet";
    game.Rest();
    ASSERT_EQ(panel.Rows().size(), 8u);
    // Row() looks a goal up by its slot, while Rows() is in the order shown. After two were
    // accepted, slot 1 stands first.
    game.Use(panel.Row(1)->button);
    game.Use(panel.Row(2)->button);
    EXPECT_EQ(panel.Rows()[0]->Slot, 1);
    // Two goals have been taken, which is the day's limit, so the one in slot 0 can no longer be
    // accepted.
    EXPECT_EQ(panel.Row(0)->state->Text(), "Günlük sınır");

    // Closes the guild window, so that the card on the screen has to bring it back and lead to the
    // goal that can be handed in.
    ZelkW5GuildUi::Instance->Toggle();
    game.Command(".loncagorev yuva 2");
    game.Rest();
    EXPECT_TRUE(Host().CorpsCard->Line1().starts_with("Teslim et: ")) << Host().CorpsCard->Line1();
    game.Use(game.See("VeldranGorev"));
    game.Use(panel.Row(2)->button);
    EXPECT_EQ(panel.ResultText(), "Görev teslim edildi.");
    EXPECT_EQ(panel.Rows().back()->Slot, 2);
    // The points are read from the client's state, so the list is checked against it and not
    // against a fixed number.
    EXPECT_EQ(panel.TopRows(), std::vector{Format("1. Alp {0}", Goals().Info->Points)});

    game.Command(".loncagorev ilerlet 900");
    game.Rest();
    EXPECT_TRUE(WasSaid("Veldranın 1. kademeye ulaştı!") && WasSaid("2. kademe ödülün hazır."));
    // Two tiers have been reached and just the first is claimed. The second is left on purpose for
    // the end of the week below.
    game.Use(game.See("Kademe1/Al"));
    game.Use(game.See("Yan/Yenile"));
    EXPECT_EQ(panel.Tiers[0]->StateText(), "Alındı");
    EXPECT_EQ(panel.RefreshNote(), "Bugün yenilendi");
    // The line with the result is meant to vanish by itself; ten seconds are enough for that.
    game.Wait(10);
    EXPECT_EQ(panel.ResultText(), "");

    game.Command(".loncagorev hafta_bitir");
    game.Rest();
    EXPECT_TRUE(Tasks().Rewards.front().Source.ends_with(":2")) << "the tier that was left comes by itself";
    EXPECT_EQ(panel.BarValue(), 0);
}

TEST(TasksPlayed, TheReadyBoxCountsDownAndWarns)
{
    PlayedTasks game;
    AwaitTasks(game);
    game.Command(".takvim ac alan");
    game.Command(".money 100000");
    // Brings the ready check up twice, because the warning depends on whether the player has
    // refused before.
    const auto queue = [&] {
        AtTheEvents::Module().Join(1);
        game.Until("the ready check", [] { return Host().ReadyBox->Shown(); });
        game.Wait(0.3f);
    };
    queue();
    const ZelkW5ReadyBox& box = *Host().ReadyBox;
    EXPECT_TRUE(box.Ticket().starts_with("Giriş ücreti: ")) << box.Ticket();
    EXPECT_EQ(box.Warn(), "İlk reddin cezası yoktur.");
    const int32_t seconds = std::stoi(box.Seconds());
    game.Wait(3);
    // The display has whole seconds and the wait does not end exactly on one, so a difference of 1
    // is allowed.
    EXPECT_NEAR(std::stoi(box.Seconds()), seconds - 3, 1);
    game.Use(game.See("Reddet"));
    EXPECT_FALSE(box.Shown());
    queue();
    EXPECT_TRUE(box.Warn().starts_with("Yine reddedersen"));
}

TEST(TasksPlayed, ASilentServerShowsNothingOfIt)
{
    PlayedTasks game({.Company = true, .Season = false});
    // Time enough for the client to repeat its requests if it did so without end; the sum below
    // keeps them at 4 in all.
    game.Wait(15);
    game.Command(".savas basvur kirmizi");
    game.Command(".savas gir");
    // The battle itself can be entered without the season. The client has to give up asking about
    // it, instead of showing an empty card.
    game.Until("the battle is given up", [] { return Battle().Avail == Talvor::TalvorAvail::Disabled; });
    game.Press(Key::L);
    game.Rest();
    EXPECT_EQ(Tasks().Sent.size() + Goals().Sent.size() + Battle().LastRequestId(), 4u);
    for (const char* name : {"GunlukGorev", "VeldranGorev", "SavasAlani", "TalvorNabiz", "SonCatismaIsaret"})
        EXPECT_FALSE(game.Find(name)) << name;
    EXPECT_FALSE(Center().IsShown());
}

// Follows one battle from before its start to its result: the flag is taken in the middle and
// brought to the camp, then the player steps out of the zone and in again, and waits for the end.
TEST(LastStandPlayed, TheFlagIsCarriedHomeWhileTheZoneCloses)
{
    PlayedTasks game;
    AwaitTasks(game);
    EnterBattle(game);
    ZelkW5LastStandUi& hud = BattleHud();
    JumpTo(game, 255, 255);
    EXPECT_EQ(hud.Card->Height(), 72);
    // No wall as long as the battle has not begun.
    EXPECT_FALSE(hud.Wall);

    game.Until("the beginning", [&] { return hud.BannerShown(); });
    game.Rest();
    EXPECT_EQ(hud.Said, std::vector<std::string>{"Son Çatışma başladı! Alanın içinde kal."});
    EXPECT_EQ(hud.Card->Line2(), "Bayrak merkezde");
    // The radius at the start, compared once the flag has been picked up to see that the wall
    // really moves.
    const float radius = hud.Wall->ShownRadius;
    EXPECT_TRUE(hud.Wall->HasMaterial());

    std::string why;
    // Takes whatever can be gathered within 5 of the centre, which is where the flag stands. If
    // the server refuses, the reason is printed.
    ASSERT_TRUE(Taken(game.Modules().Gather->Collect(game.Modules().Gather->Nearest({255, 255}, 0, 5)->Crid), why)) << why;
    game.Until("the bar", [] { return ZelkW5HudCast::Instance->CastText() == "Bayrak alınıyor…"; });
    game.Until("the flag", [&] { return hud.Card->Line2() == "Bayrak sende! Kampına taşı"; });
    game.Frame();
    EXPECT_TRUE(hud.HeadFlag && hud.HeadFlag->Active() && hud.HeadCarrier == game.Client->Self->crid);
    // For the carrier the marker points to his camp and no longer to the flag, since that is where
    // he has to go.
    EXPECT_TRUE(game.Find("SonCatismaIsaret/Kamp") && !game.Find("SonCatismaIsaret/Bayrak"));
    EXPECT_LT(hud.Wall->ShownRadius, radius - 5);

    const uint32_t score = Battle().State->ScoreRed;
    // Standing in the camp is enough to deliver; nothing has to be clicked.
    JumpTo(game, 70, 67);
    EXPECT_EQ(Battle().State->Flag, FlagState::Delivered);
    // At least 500 more, not exactly, as the score may grow by other means in the meantime.
    EXPECT_GE(Battle().State->ScoreRed, score + 500);
    EXPECT_TRUE(hud.Card->Line2().starts_with("Kızıl Ordu teslim etti")) << hud.Card->Line2();
    EXPECT_FALSE(hud.HeadFlag && hud.HeadFlag->Active());

    game.Until("the last shrinking", [] { return Battle().State->Phase == 3; }, 150);
    // The zone has become too small for the camp to lie within it, but no warning shows there. The
    // next jump leaves the camp and stays outside the zone, and the warning comes.
    EXPECT_FALSE(hud.OutsideShown()) << "the camp protects";
    JumpTo(game, 100, 100);
    EXPECT_TRUE(hud.OutsideShown() && hud.WarnBody().starts_with("Saniyede −%8 can")) << hud.WarnBody();
    EXPECT_GE(hud.DamagePops, 1);
    // A single loss of 8 percent leaves 0.92, so the bar is below 0.95 after the first one.
    EXPECT_LT(ZelkW5HudPlayer::Instance->HpFill(), 0.95f);

    // Back inside the zone, to see the warning go and the map draw the zone and the places of
    // delivery.
    JumpTo(game, 250, 250);
    game.Press(Key::M);
    game.Rest();
    EXPECT_TRUE(game.Find("SonCatisma/Teslim_2") && game.Find("SonCatisma/Alan") && !hud.OutsideShown());
    game.Press(Key::M);
    // The end has two signs that may not come together: the display is hidden and the match has
    // been reported.
    game.Until("the end", [&] { return !hud.Visible() && AtTheEvents::Module().LastMatch; }, 130);
    EXPECT_EQ(hud.Said.back(), "Son alan! Kamp güvenli bölgeleri kapandı.");
    EXPECT_EQ(AtTheEvents::Module().LastMatch->Flags, 1);
    EXPECT_FALSE(hud.Wall && hud.Wall->Active());
}

// Lets the server's company play against the player: its soldiers have to fetch the flag and
// strike by themselves, he has to be able to strike back, and all have to be brought home
// afterwards.
TEST(LastStandPlayed, TheCompanyFightsForTheFlagAndGoesHome)
{
    PlayedTasks game({.Level = 50, .Company = true});    // he lives through their first blows
    EnterBattle(game);
    // Switched on while he waits for the soldiers, off to let a blow hurt him, and on again for
    // his own attack.
    game.Command(".god 1");
    JumpTo(game, 262, 262);
    game.Until("a soldier has the flag", [] { return Battle().State->Flag == FlagState::Carried; }, 200);
    EXPECT_NE(Battle().State->CarrierName, "");
    game.Command(".god 0");
    game.Until("a blow", [] { return ZelkW5HudPlayer::Instance->HpFill() < 1; }, 60);
    game.OnServer([](Server::Player& tarkan) { EXPECT_EQ(Server::Contests::CampOf(tarkan), 2); }, "Tarkan");

    game.Command(".god 1");
    std::string why = "no enemy in view";
    // Chooses anew at every call, because an enemy who was near may have left or fallen. With none
    // in view nothing is sent and the text in why stays as it is.
    const auto attack = [&] {    // whoever of the others stands nearest: they come, go and fall
        Ref<Game::ZelkAvatar> enemy;
        const auto distance = [&](const auto& other) { return (other->Pos2() - game.Client->Self->Pos2()).Length(); };
        for (const auto& [crid, other] : game.Client->Others)
            if (game.Modules().Battlefield->Camps.Of(crid) == 2 && !other->Dead()
                && (!enemy || distance(other) < distance(enemy)))
                enemy = other;
        if (enemy)
            EXPECT_TRUE(Taken(game.Client->combat->AttackPlayer(enemy), why)) << why;
    };
    int32_t blows = 0;
    // Counts damage that the server reports with the player as its source, so an attack that was
    // sent but never landed does not count. The subscription is held in a variable for as long as
    // blows are counted.
    const auto counting = game.Modules().Link.Event.Subscribe([&](const Net::NetEvent& e) {
        const auto* const damage = e.As<Net::DamageEvent>();
        blows += damage && damage->Info.AttackerCrid == game.Client->Self->crid;
    });
    // Tries every 3 seconds, at most 40 times within 120 seconds, and stops with the first blow
    // that lands.
    for (int32_t second = 0; blows == 0 && second < 120; second += 3) {
        attack();
        game.Wait(3);
    }
    EXPECT_GT(blows, 0) << why << game.Log();

    game.Command(".daralma bitir");
    game.Rest();
    // Looks from the server's side, through one of the soldiers: he is back in scene 31 and three
    // players are in the world.
    game.OnServer(
        [](Server::Player& tarkan) {
            EXPECT_EQ(tarkan.Scene, 31);
            EXPECT_EQ(tarkan.World.Players().size(), 3u);
        },
        "Tarkan");
}

// One player of the team kills the monster and the other one's task is looked at, so the progress
// can only come from sharing.
TEST(TasksPlayed, AMonsterCountsForAllOfTheTeamWhoAreNear)
{
    PlayedTasks game;
    AwaitTasks(game);
    game.Join("Bora");
    game.Command(".fbteam Bora");
    game.OnServer(
        [](Server::Player& bora) {
            constexpr uint32_t wolf = 12001;
            // The monster is put at Bora's own place and gets far more damage than it can bear, so
            // one hit makes the kill certain.
            bora.Hit(bora.World.Add<Server::Monster>(bora.Scene, bora.X, bora.Z, *bora.World.Rows.FindKind(wolf), false), 1e6f);
        },
        "Bora");
    game.Rest();
    EXPECT_EQ(Tasks().Task(102)->Progress, 1u);
}
