/*
 * Plays the season's events from the key press to the server's answer and back: a test builds its
 * own game, changes the world with chat commands, clicks boxes found by their path and compares
 * the words that the windows show. Server state reaches the client through messages, so a command
 * or request has to be followed by a wait before its effect is read. Module(), Center() and
 * Results() give the state of the game that is running at the moment, which is why they are asked
 * again instead of being kept from one game to the next.
 */
#include "Base/Files.h"
#include "Base/Text.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Saving.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkRelive.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Eyes.h"
#include "Server/Contest/Contests.h"
#include "Stage/AtTheEvents.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Activity/ZelkW5DungeonsWin.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Guide/ZelkGuideContent.h"
#include "UI/Guide/ZelkW5GuideTargets.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Guide/ZelkW5GuideWin.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Season/ZelkW5HellEntryWin.h"
#include "UI/Season/ZelkW5J71dUi.h"
#include "UI/Season/ZelkW5MatchResultWin.h"
#include "UI/Season/ZelkW5QueueCard.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using namespace AtTheEvents;
using Base::Contains;
using Engine::Key;

namespace {

struct PlayedEvents : PlayedGame {
    using PlayedGame::PlayedGame;

    void Use(std::string_view path) { Use(See(path)); }
    // Settles and then lets 0.4 s pass, so the line after a Use may check what the click led to
    // without waiting on its own.
    void Use(const Box& box)
    {
        Click(box);
        Settle();
        Wait(0.4f);
    }
    // The season is awaited before the key is pressed; without it L opens nothing, as the first
    // test shows.
    void OpenCenter()
    {
        AwaitSeason(*this);
        Press(Key::L);
        Settle();
        Wait(0.5f);
    }
    // The key has to belong to a card that is there, since the result of the lookup is used
    // unchecked.
    void UseCard(std::string_view key) { Use(*Box::Of(Center().CardByKey(key)->button->MyNode())); }
    // Waits for the scene's number and for the avatar being in the world, as a matching number
    // alone does not say that the avatar can act yet. One more second follows before the caller
    // goes on.
    void Reach(int32_t scene)
    {
        Until("the scene", [&] { return Client->SceneId == scene && Client->InTheWorld(); });
        Wait(1);
    }
};

ZelkW5J71dUi& Results() { return *ZelkW5J71dUi::Instance; }

// Counts lines, not occurrences: a line that holds the words twice still counts once. That makes
// it fit to prove that a reminder was given a single time.
int64_t TimesSaid(std::string_view part)
{
    return std::ranges::count_if(ZelkW5TalvorUi::Instance->Shown, [&](const std::string& text) { return Contains(text, part); });
}

TEST(EventsPlayed, ASilentServerShowsNothingOfTheSeason)
{
    PlayedEvents game({.Season = false});
    game.Wait(15);
    game.Command(".goto 1");
    game.Reach(1);
    game.Wait(5);
    game.Press(Key::L);
    game.Wait(0.5f);
    EXPECT_FALSE(game.Find("W5Etkinlikler"));
    // More than 20 seconds and a change of scene have gone by, and still a single request went
    // out: the client asks once and does not keep asking a server that stays silent.
    EXPECT_EQ(Module().Sent.size(), 1u);
    EXPECT_FALSE(ZelkW5J71dUi::TryOpenHell(1));
    EXPECT_FALSE(ZelkGuideContent::On(GuideFeature::Events));
}

// One long run, where each part needs the one before it: buy a ticket and leave the queue, come
// back with a ticket in the bag, fight, read the result, then log in again.
TEST(EventsPlayed, FromTheQueueThroughTheBattleToItsResult)
{
    PlayedEvents game;
    game.Command(".money 1000");
    game.OpenCenter();
    game.UseCard("r1");
    ASSERT_TRUE(ZelkW5Modal::IsOpen()) << "the ticket has to be bought";
    // The question about the ticket comes first; the player is not in the queue until it has been
    // answered with yes.
    EXPECT_FALSE(Module().InQueue());
    ZelkW5Modal::Current->Finish(true);
    game.Settle();
    game.Wait(0.4f);
    // The same main button that joined now offers to leave, which shows that the purchase and the
    // joining both went through.
    EXPECT_EQ(Center().DetPrimary(), "AYRIL");
    game.Press(Key::Escape);
    game.Wait(2);
    EXPECT_TRUE(Contains(game.Read("Kuyruk"), "kişi kuyrukta")) << game.Read("Kuyruk");
    game.Use("Kuyruk/Cik");
    EXPECT_FALSE(game.Find("Kuyruk"));

    // With the ticket already in the bag no window has to be confirmed, so the card leads straight
    // on to the ready check.
    game.Command(".item 590411 1");
    game.OpenCenter();
    game.UseCard("r1");
    game.Until("the ready check", [] { return Module().ReadyActivity != 0; });
    game.Wait(0.5f);
    game.Use("Hazirim");
    game.Reach(57);
    // The ticket given above is used up by the entry.
    EXPECT_EQ(ZelkW5TalvorUi::Tickets(590411), 0);
    EXPECT_FALSE(Center().IsShown()) << "it covers the fight";

    ZelkW5J71dUi::Bf()->QueryReport(/*force*/ true);
    game.Until("the table of the fight", [] { return bool(ZelkW5J71dUi::Bf()->Report); });
    // Remembers how many reports had come during the fight. The wait for the final table needs a
    // higher number, otherwise the table from the middle of the battle would satisfy it at once.
    const int32_t during = ZelkW5J71dUi::Bf()->Reports;
    game.Command(".savas kapat 1");
    game.Reach(31);
    // The window can be open before the player's own row is in it, so both are awaited.
    game.Until("the table", [] { return Results().ResultOpen() && Results().Result->MeRow() >= 0; });
    game.Until("the final table", [&] { return ZelkW5J71dUi::Bf()->Reports > during; });
    EXPECT_EQ(game.Read("W5SavasSonucu_Modern/Kelime"), "ZAFER");
    EXPECT_EQ(Results().Result->RowTexts().size(), 1u) << "nobody else was there";
    EXPECT_EQ(Results().Result->RewardTexts().at(0), "+1000 savaş puanı / kazanan kamp");
    game.Use("Sol/Kapat");
    EXPECT_FALSE(Results().ResultOpen());

    // Who comes back is told of the match again, and has seen it.
    const int32_t told = Module().MatchVersion;
    Module().RequestLastMatch();
    game.Until("the last match", [&] { return Module().MatchVersion > told; });
    // Gives the window time to open if the repeated message were wrongly taken for a new match;
    // checked at once, the next line would prove nothing.
    game.Wait(0.2f);
    EXPECT_FALSE(Results().ResultOpen());

    // A game that is killed has it on the disk, and after the next login the report is still there.
    Engine::Saving::Finish();
    const auto preferences = Engine::Application::PersistentFolder() / "preferences.json";
    EXPECT_TRUE(Contains(Base::Files::ReadText(preferences), ZelkW5J71dUi::SeenKey()));
    game.Leave();
    game.Enter();
    // The new login starts without a report. So the one that is found further down must have come
    // from the server and is no leftover of the game before.
    ASSERT_FALSE(ZelkW5J71dUi::Bf()->Report);
    ZelkW5J71dUi::Bf()->QueryReport(/*force*/ true);
    game.Settle();
    EXPECT_TRUE(ZelkW5J71dUi::Bf()->Report);
}

// Loses the connection in the middle of a battle and goes in again with neither ticket nor money.
// The second entry can succeed only if the server does not charge for it.
TEST(EventsPlayed, ALostLineCostsNoSecondTicket)
{
    PlayedEvents game;
    AwaitSeason(game);
    const Systems::ZelkSystemSet& other = game.Join("Bora");
    // Another player goes in first, for the blue side, so the battle has somebody in it before the
    // player joins and while he is away.
    other.Link.Say(".savas basvur mavi", 1);
    other.Link.Say(".savas gir", 1);
    game.Until("somebody in the battle", [&] { return other.Link.Scene == 57; });
    // Used for both entries. The waits inside it are the real check of the second one: if the
    // server refused the player, scene 57 would not be reached.
    const auto enter = [&] {
        Module().Join(1);
        game.Until("the ready check", [] { return Module().ReadyActivity != 0; });
        Module().Answer(true);
        game.Reach(57);
    };
    game.Command(".item 590411 1");
    enter();
    EXPECT_EQ(game.Modules().Battlefield->SelfCamp(), 1) << "against the one who is there";
    game.Leave();
    game.Enter();
    AwaitSeason(game);
    // Takes away both kinds of money, so that no new ticket could be bought. The list is requested
    // afterwards to bring the client up to date before it joins.
    game.Command(".money -1000000");
    game.Command(".freemoney 0");
    Module().RequestList();
    game.Settle();
    enter();
}

// Lets the shrinking zone do the killing instead of a player, then revives on the spot and looks
// at where the server puts him.
TEST(EventsPlayed, TheZoneKillsAndWhoFallsLateRevivesWithinIt)
{
    constexpr Vec2 centre{255.5f, 256};
    PlayedEvents game;
    AwaitSeason(game);
    game.Command(".savas basvur kirmizi");
    game.Command(".savas gir");
    game.Reach(57);
    game.Command(".daralma basla");
    game.Command(".daralma hiz 100");
    game.Wait(8);    // to the last zone
    // With one point of health left the next damage of the zone is enough, which keeps the wait
    // for death short.
    game.Command(".pk hp 1");
    game.Until("death", [&] { return game.Client->combat->Dead(); }, 10);
    game.Client->combat->RequestRelive(Game::ZelkRelive::AtSpot);
    // Being alive again is not enough: the position is read from the avatar, and that needs him to
    // be in the world.
    game.Until("life", [&] { return !game.Client->combat->Dead() && game.Client->InTheWorld(); });
    // The place is 30 from the centre, half of the last zone's radius of 60, so he does not fall
    // again at once. The 3 allow for small differences in position.
    EXPECT_NEAR((game.Client->Self->Pos2() - centre).Length(), 30, 3) << "its radius is 60";
    game.Modules().Battlefield->QueryReport(/*force*/ true);
    game.Settle();
    // A death by the zone counts as a defeat in the table, though no player dealt the blow.
    EXPECT_EQ(game.Modules().Battlefield->Report->Rows.at(0).BeDefeat, 1u);
}

TEST(EventsPlayed, TheSystemMenuHasTheClockOfTheEvents)
{
    // A clock told by the minute can be off by up to 60 seconds; the other 10 are slack for the
    // way and the waiting.
    constexpr double aMinuteAndABit = 70;    // the server tells it by the minute
    PlayedEvents game;
    AwaitSeason(game);
    // The difference is taken without its sign, so a clock that runs ahead fails as well as one
    // that lags behind.
    EXPECT_LT(std::abs(Module().WallNow().SecondsSince(Game::ZelkServerClock::CorrectedNow())), aMinuteAndABit);
}

TEST(EventsPlayed, WhoDeclinesTwiceHasToWait)
{
    PlayedEvents game;
    game.Command(".money -1000000");
    game.Command(".freemoney 500");    // pays the entry, too
    AwaitSeason(game);
    // Two rounds, because the penalty checked below comes with the second refusal. The command
    // forces a match, so that no other players are needed.
    for (int round = 0; round < 2; round++) {
        Module().Join(1);
        game.Settle();
        game.Command(".kuyruk eslestir 1");
        game.Wait(0.5f);
        // While the ready check is open the card must not offer to leave the queue; accepting and
        // declining are the two answers.
        EXPECT_FALSE(ZelkW5TalvorUi::Instance->Card->LeaveShown());
        game.Use("Reddet");
    }
    // The remaining time runs on, so the text is compared just up to its first digit.
    EXPECT_TRUE(Contains(game.Read("Kuyruk"), "Kuyruk cezası 0"));
    game.Use("Kuyruk/Tik");
    // The penalty has to reach the centre as well: the card's button is switched off, not merely
    // the text of the queue changed.
    EXPECT_EQ(Center().CardOf(1)->button->kind, EvBtn::Off);
}

// The arena has a result window of its own. Here the season's window has to appear in its place,
// and the old one must not come up behind it or later.
TEST(EventsPlayed, TheArenasResultTakesThePlaceOfItsOwn)
{
    PlayedEvents game({.Company = true});
    // Monday at 20:05 is set before the centre is opened, so that the card can be used at that
    // hour.
    TurnClockTo(game, Weekday::Monday, 20, 5);
    game.OpenCenter();
    game.UseCard("r2");
    game.Reach(112);
    game.Command(".ekstra ac 2");
    game.Command(".arena bitir");
    game.Wait(0.5f);
    EXPECT_TRUE(Results().Result->RewardTexts().at(0).starts_with("+450 ")) << Results().Result->RewardTexts().at(0);
    EXPECT_EQ(Results().Result->RowTexts().size(), 10u);
    EXPECT_FALSE(game.Ui->Contest->ArenaResult->MyNode().Active());
    game.Use("SolDugme");
    // Registering again right after the fight is answered with the time still to wait. Comparing
    // stops after the minutes, as the seconds move while the game runs.
    EXPECT_TRUE(Results().Calls.back().starts_with("yeniden kayıt: bekleme 9:"));
    game.Press(Key::Escape);
    // Four seconds are waited after closing, so that an arena window that opens with a delay would
    // still be caught.
    game.Wait(4);
    EXPECT_FALSE(Results().ResultOpen() || game.Ui->Contest->ArenaResult->MyNode().Active());
}

// Goes through the two choices of the entry window, alone or with a team and which camp, and then
// uses the same card to get out again.
TEST(EventsPlayed, TheHellArenaAsksHowAndForWhom)
{
    PlayedEvents game({.Level = 30});
    game.Command(".itibar reputation 500");
    game.Command(".goto 1");    // it is entered from the town
    game.Reach(1);
    game.OpenCenter();
    game.UseCard("r3");
    ASSERT_TRUE(Results().HellOpen());
    EXPECT_EQ(Results().Hell->FameText(), "500");
    // The second way in is for teams. The player has none, so the attempt ends in a message and
    // the window stays open for the other choice.
    game.Use("Tur1/Dugme");
    game.Use("Kamp/Gir");
    EXPECT_TRUE(Contains(game.Read("Tur1/Kim"), "Önce bir takıma katıl."));
    game.Use("Tur0/Dugme");
    game.Use("Kamp/Mavi");
    // The button names the chosen camp, so the choice can be read before it is confirmed.
    EXPECT_EQ(game.Read("Kamp/Gir"), "GİR · TİAN HUANG");
    game.Use("Kamp/Gir");
    game.Reach(147);
    // The blue camp has the number 6 in this scene, unlike the battlefield of scene 57, where the
    // camps are 1 and 2.
    EXPECT_EQ(game.Modules().Battlefield->SelfCamp(), 6);
    EXPECT_FALSE(Center().IsShown()) << "it covers the fight";

    game.OpenCenter();
    EXPECT_EQ(SelfTests::Eyes::Read(Center().CardByKey("r3")->button->MyNode()), "ARENADAN ÇIK");
    // Level 30 less 18 leaves 12. The way out must not depend on the conditions of the way in, or
    // a player could be stuck inside.
    game.Command(".lv -18");    // who is too young to come in by this window may be inside, too
    game.UseCard("r3");
    game.Reach(1);
}

// Starts on a Friday at 20:22, shortly before two events, and follows them through the week's
// grid, the list of reminders, the details and the map, until the clock is moved on past the
// reminders.
TEST(EventsPlayed, TheWeekLeadsToItsEventsAndRemindsOnce)
{
    PlayedEvents game;
    TurnClockTo(game, Weekday::Friday, 20, 22);
    game.OpenCenter();
    game.Use("BuHafta/Bag");
    EXPECT_EQ(Center().GridMarked(), 21 + 7 + 3 + 7);
    // From 20:22 to 21:00 it is 38 minutes; a few seconds have passed since the clock was set, so
    // the countdown stands at 37 minutes and some seconds.
    EXPECT_TRUE(Center().BattleNext().starts_with("KAPLAN VS EJDERHA · 37:")) << Center().BattleNext();
    game.Use("Yan/Bildirimler");
    game.Use("BildirimListesi/Sat_r1");
    EXPECT_TRUE(Contains(game.Read("Sat_r1"), "Açık"));
    game.Use("Yan/Bildirimler");
    game.Use("Renk_kusatma");
    EXPECT_EQ(Center().DetTitle(), "KUŞATMA");
    Center().Select("r1");
    // The wording is kept from before the presses, to show that pressing changes nothing: a
    // reminder set for all runs is not taken back by the button for a single one.
    const std::string reminded = game.Read("Ayrinti/Hatirlat");
    for (int press = 0; press < 2; press++) {
        game.Use("Ayrinti/Hatirlat");
        EXPECT_EQ(game.Read("Ayrinti/Hatirlat"), reminded) << "only the list ends the reminders of every run";
    }
    Center().Select("kusatma");
    game.Use("Ayrinti/Hatirlat");
    game.Use("Ayrinti/AnaDugme");
    EXPECT_TRUE(ZelkW5Windows::Instance->Find<ZelkW5MapWin>()->PowerOpen);

    Center().Hide();
    // Nothing has been announced so far, so the counts at the end belong to the steps of the loop.
    EXPECT_EQ(TimesSaid("başlıyor!"), 0);
    // The first step goes from 20:22 to about 20:26, ahead of the battle at 20:30; the third to
    // shortly before 20:55, ahead of the siege at 21:00. After either one, 30 more seconds give
    // the same reminder a chance to be repeated, which the counts of 1 rule out. All four make
    // 2000 seconds, so the clock is still short of 21:00.
    for (const int seconds : {240, 30, 1700, 30}) {
        game.Command(Base::Format(".talvor ileri {0}", seconds));
        Module().RequestList();
        game.Settle();
        game.Wait(1.5f);
    }
    EXPECT_EQ(TimesSaid("Kraliyet Savaş Alanı 20:30'da başlıyor!"), 1);
    EXPECT_EQ(TimesSaid("Kuşatma 21:00'de başlıyor!"), 1);
}

TEST(EventsPlayed, WhatTheCentreOpensLiesOnTopOfIt)
{
    // The windows are given as functions and not as values: they belong to the game that is built
    // inside the loop and can be fetched only after the click.
    const struct {
        const char *Event, *Button;
        Ref<Box> (*Opened)();
    } cases[] = {{"veldran", "Ayrinti/AnaDugme", [] { return ZelkW5GuildUi::Instance->Window_->Rect(); }},
                 {"o101", "Ayrinti/AnaDugme", [] { return ZelkW5ActivityUi::Instance->WindowRect; }},
                 {"r1", "Ayrinti/Rehber", [] { return Ref<Box>(Box::Of(ZelkW5GuideUi::Instance->Win->MyNode())); }}};
    for (const auto& c : cases) {
        // A fresh game for each case, so that a window left open by the case before cannot be the
        // one on top.
        PlayedEvents game;
        game.OnServer([](Server::Player& player) { Server::Contests::FoundGuild(player, "Bozkır"); });
        game.OpenCenter();
        Center().Select(c.Event);
        game.Use(c.Button);
        const Ref<Box> window = c.Opened();
        // Asks the event system what a click in the middle of the new window would hit. Being
        // active is not enough, because a window that lies behind the centre is active too.
        const Ref<Node> top =
            Engine::Ui::EventSystem::Current()->TopHit(window->ToScreen(window->Area().Center(), window->CanvasCamera())).Node;
        EXPECT_TRUE(window->MyNode().Active()) << c.Event;
        // Whatever is hit must not have the centre's window above it in the tree.
        EXPECT_TRUE(top && !top->FindAbove<ZelkW5EventsWin>()) << c.Event;
    }
}

TEST(EventsPlayed, NewsAreCountedUntilRead)
{
    PlayedEvents game;
    game.OpenCenter();
    game.Command(".takvim ac arena 5");
    game.Command(".ekstra ac 1 30");
    game.Wait(0.2f);
    EXPECT_EQ(Center().NewsDot->Count, 2);
    EXPECT_TRUE(Contains(Center().ExtraCardOf(1)->chip->ShownText(), "SÜRÜYOR"));
    // Opening the tab of the news marks them as read. The closing that follows arrives while the
    // tab is open, so it makes a third row but no new count.
    game.Use("Sekme4");
    game.Command(".ekstra kapat 1");
    game.Wait(0.2f);
    EXPECT_EQ(Center().NewsRows, 3);
    EXPECT_TRUE(Contains(game.Read("Duyuru2"), "Kaplan vs Ejderha 5 dakika sonra başlıyor!"));
    EXPECT_EQ(Center().NewsDot->Count, 0);
}

TEST(EventsPlayed, ActivitiesDungeonsAndTheGuideFollowTheSeason)
{
    PlayedEvents game;
    AwaitSeason(game);
    std::vector<int32_t> battles;
    // Picks the battles by their id: 125, 126 and the range 12500 to 12599, which the division by
    // 100 maps to 125.
    for (const auto& row : ZelkW5ActivityUi::Today(0, ZelkW5ActivityUi::Now()))
        if (row.Id() == 125 || row.Id() == 126 || row.Id() / 100 == 125)
            battles.push_back(row.Start());
    // Sorted first, so that the order of the day's list does not matter. The hours are whole
    // numbers: 1229 is 12:29 and 2030 is 20:30.
    std::ranges::sort(battles);
    EXPECT_EQ(battles, (std::vector{1229, 1230, 1700, 2030})) << "first the hour that a new world adds";

    // A dash stands where the guide has nothing to show, so every name it uses has to give a real
    // value once the season is there.
    for (const char* name : ZelkGuideContent::DataNames)
        EXPECT_NE(ZelkGuideContent::Data(name), "—") << name;
    game.Wait(4);
    for (const char* key : {"pencere.etkinlik_takvim", "pencere.koleksiyon", "pencere.sezon_plat"})
        EXPECT_TRUE(ZelkW5GuideTargets::OpenWindow(key)) << key;
    EXPECT_EQ(Center().Tab, ZelkW5EventsWin::TabBattle);
    // Three windows were opened one over the other, and they are closed with one Escape each
    // before the dungeons are tried.
    for (int open = 0; open < 3; open++) {
        game.Wait(0.5f);
        game.Press(Key::Escape);
    }

    game.Command(".money 1000");
    game.Command(".fb");
    game.Wait(0.6f);
    const auto dungeons = Engine::FindAny<ZelkW5DungeonsWin>();
    ASSERT_TRUE(dungeons);
    // Read before the entry, since the check below is about the difference of one and not about a
    // fixed number.
    const int32_t before = ZelkW5DungeonsWin::TotalLeftNow(&Module(), 12);
    game.Use(*PlayedGame::Box::Of(dungeons->SoloButton->MyNode()));
    ZelkW5Modal::Current->Finish(true);
    game.Reach(38);
    // The count is the client's copy of what the server said last; it has to be asked for again
    // before it can show the run that was just begun.
    Module().RequestDungeons();
    game.Settle();
    EXPECT_EQ(ZelkW5DungeonsWin::TotalLeftNow(&Module(), 12), before - 1);

    const int32_t limit = Module().TryDungeon(38).value().Limit;
    game.Command(".plat ver Alp");
    Module().RequestDungeons();
    game.Settle();
    // The pass raises the limit by the same constant that the window uses, so a change of that
    // number does not break the comparison.
    EXPECT_EQ(Module().TryDungeon(38).value().Limit, limit + ZelkW5DungeonsWin::PlatExtra());
}

}
