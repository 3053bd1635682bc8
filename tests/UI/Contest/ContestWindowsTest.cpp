/*
 * Plays the contests, rankings and reputation shops from the client's windows to the server's
 * state. Most tests start a contest by a command or through the herald, wait for the scene to
 * change, end it, and compare the window, the client's module and sometimes the server's own data.
 * Played supplies the common steps and gives the windows time to open, since a click that comes
 * too early finds nothing. The first group runs for both the legacy and the W5 windows, the others
 * for one of them. Several tests also check that a player ends up in the right scene once a
 * contest is over or was left.
 */
#include "Base/Text.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/ScrollView.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkRelive.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Contest/ZelkRank.h"
#include "Features/Contest/ZelkSiege.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Server/Character/Titles.h"
#include "Server/Combat/Fighting.h"
#include "Server/Contest/Battlefield.h"
#include "Server/Contest/Contests.h"
#include "Server/Contest/Soldiers.h"
#include "Server/Guild/Guilds.h"
#include "Server/Items/Bag.h"
#include "Stage/PlayedGame.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkReputeUi.h"
#include "UI/Contest/ZelkW5ContestUi.h"
#include "UI/Contest/ZelkW5MasterExchangeUi.h"
#include "UI/Contest/ZelkW5OccupyResultUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Contest/ZelkW5SiegeUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/ZelkW5SeasonRankPanel.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Base::Contains;
using Engine::Key;

namespace {

// A played game with the steps these tests repeat. Most of them end with half a second of waiting,
// so that windows have finished opening or closing before the next click.
struct Played : PlayedGame {
    using PlayedGame::PlayedGame;

    void Do(const std::string& command)
    {
        Command(command);
        Wait(0.5f);
    }
    // Settles before it waits: the click may ask the server first, and the window changes only
    // with the answer.
    void Use(std::string_view path, int button = 0)
    {
        Click(path, button);
        Settle();
        Wait(0.5f);
    }
    // Answers the question that is open now, so a modal must be up when this is called.
    void Yes()
    {
        Click(*ZelkW5Modal::Current->ok->Rect());
        Settle();
        Wait(0.5f);
    }
    void Reach(int32_t scene)
    {
        // The scene number alone changes too early. His own avatar must exist and the link must be
        // in the world again before anything can be done there, and three more seconds let the
        // windows follow.
        Until("the scene", [&] { return Client->SceneId == scene && Client->Self && Modules().Link.InWorld; });
        Wait(3);
    }
    /// And chooses from his answers.
    void TalkToTheHerald(std::initializer_list<uint32_t> texts)
    {
        // Filled anew by each page of the dialog. The subscription is made before the herald is
        // spoken to, so the first page cannot be missed.
        std::vector<Net::DialogOption> options;
        const auto listening = Modules().Link.Event.Subscribe([&](const Net::NetEvent& e) {
            if (const auto* page = e.As<Net::DialogPageEvent>())
                options = page->Options;
        });
        std::string why;
        for (const auto& [crid, node] : Client->Npcs)
            if (const auto npc = node->Find<Game::ZelkNpc>(); npc->excelId == Server::Contests::Herald)
                EXPECT_TRUE(Taken(Client->TalkTo(npc), why)) << why;
        for (const uint32_t text : texts) {
            Until("the answer", [&] { return !options.empty(); });
            // The answer is sent as its position on the page. The options are cleared before
            // settling, so the next round waits for a new page and does not choose from the old
            // one.
            Client->SelectDialog(int32_t(std::ranges::find(options, text, &Net::DialogOption::TextId) - options.begin()));
            options.clear();
            Settle();
        }
    }
    // Lets the client receive a packet as if the server had sent it on its own account, without
    // the state that would normally lead to it.
    void Hear(const Protocol::Game::SPackMessage& m)
    {
        OnServer([&](Server::Player& player) { player.Send(m); });
        Settle();
        Wait(0.5f);
    }
    // Strikes down at most this many players in the same scene whom he may attack, one blow each.
    // The check of MayAttack keeps his own side out of it.
    void BeatEnemies(size_t most)
    {
        OnServer([&](Server::Player& player) {
            for (Server::Player* const other : player.World.Players())
                if (most > 0 && other->Scene == player.Scene && Server::Killing::MayAttack(player, *other)) {
                    player.Hit(*other, 1e6f);
                    most--;
                }
        });
        Settle();
    }
    // Counts in the server's bag, so a purchase shown only by the client would not pass.
    int32_t Carried(uint32_t item)
    {
        int32_t count = 0;
        OnServer([&](Server::Player& player) { count = Server::Bag::Count(player.Who, item); });
        return count;
    }
};

struct BothGenerations : testing::TestWithParam<bool> {
    // Stands before the game because the game's options are made from it.
    const bool legacy = GetParam();
    Played game{{.LegacyHud = legacy, .Company = true, .Season = false}};    // a season has a window of its own for results
    ZelkContestUi& contest = *game.Ui->Contest;
};

constexpr uint32_t FirstGoods = 411000;

}

// Names the two runs, so that a failure tells which generation of windows it belongs to.
INSTANTIATE_TEST_SUITE_P(Contests, BothGenerations, testing::Bool(), [](auto run) { return run.param ? "Legacy" : "W5"; });

TEST_P(BothGenerations, TheArenaFromSigningUpToItsResult)
{
    Contest::ZelkArena& arena = *game.Modules().Arena;
    arena.VipOf = [] { return 1; };
    // Pins the time of day so that the arena is open whenever the test runs. The override is
    // static and is taken back as soon as the window has been asked for.
    Contest::ZelkArena::ClockOverride = [] { return Base::DateTime(2026, 12, 26, 14, 0); };
    game.Ui->RadarBattle();
    Contest::ZelkArena::ClockOverride = {};
    game.Wait(0.5f);
    game.Use(legacy ? "EjderKaplanBekleme" : "NUIHappyFightingWaitDlg");
    // The legacy window has a confirmation of its own, while W5 asks through the common modal.
    legacy ? game.Use("EjderKaplanOnay/Tamam") : game.Yes();
    EXPECT_TRUE(Contains(contest.WaitText(), "1")) << contest.WaitText();

    game.Reach(112);
    EXPECT_EQ(contest.WaitText(), "");
    EXPECT_TRUE(Contains(contest.TipText(), std::to_string(arena.DragonScore))) << contest.TipText();
    // He stands in camp 1, the dragon's, which is why the result below reads "Alp Ejder".
    EXPECT_EQ(arena.Camps.SelfCamp(), 1);
    game.Do(".arena bitir");
    EXPECT_TRUE(Contains(game.Read("EjderKaplanSonuc"), "Alp Ejder"));
    game.Use("EjderKaplanSonuc/X");
    EXPECT_FALSE(arena.ResultOpen);
    game.Reach(31);
}

TEST_P(BothGenerations, TheBattlefieldHasAReportAndItsHonourBuys)
{
    game.Do(".savas basvur mavi");
    // Signing up is not yet being there; the button for the report must not show before he has
    // entered.
    EXPECT_FALSE(contest.RankButtonVisible());
    game.Do(".savas gir");
    game.Reach(57);
    EXPECT_EQ(game.Modules().Battlefield->SelfCamp(), 2);
    game.Use(legacy ? "SavasSiralamaDugmesi" : "NUISHOWZHANGCHANGUI");
    const std::string top = contest.ReportRow(0);
    EXPECT_TRUE(top.starts_with("1. ") && !Contains(top, "Alp")) << "he has done nothing yet: " << top;

    const auto fromTheBlueCamp = [&] { return (game.Client->Self->Pos2() - Vec2{444, 448}).Length(); };
    // Moves him more than 200 away from his camp first; otherwise being near it after his death
    // would prove nothing.
    game.Do(".tp 255 255");
    ASSERT_GT(fromTheBlueCamp(), 200);
    game.Do(".die");
    // He asks to rise where he fell, but the battlefield sends him to his own camp all the same.
    game.Client->combat->RequestRelive(Game::ZelkRelive::AtSpot);
    game.Until("life", [&] { return !game.Client->combat->Dead() && game.Modules().Link.InWorld; });
    game.Until("his own camp", [&] { return fromTheBlueCamp() < 10; });
    game.Do(".savas kapat 2");
    game.Reach(31);
    EXPECT_FALSE(contest.ReportVisible() || contest.RankButtonVisible());

    game.Do(".arena takas");
    const int32_t before = game.Carried(FirstGoods);
    // The click only raises a question: the count must be unchanged until it is confirmed, and
    // then grow by exactly one.
    game.Use(legacy ? "SavasPuaniTakas/Takas" : "NUI_BSCORE_CHG_ITEM/pic_item_0");
    EXPECT_EQ(game.Carried(FirstGoods), before);
    legacy ? game.Use("TakasOnayi/Tamam") : game.Yes();
    EXPECT_EQ(game.Carried(FirstGoods), before + 1);
    EXPECT_TRUE(Contains(contest.ExchangeHead(), " 900")) << contest.ExchangeHead();
    game.Use(legacy ? "SavasPuaniTakas/>" : "NUI_BSCORE_CHG_ITEM/bn_page_down");
    // The second page starts with number 31, so a page holds 30 goods. The fifth row here is
    // empty, which shows that a short last page keeps nothing from the page before.
    EXPECT_TRUE(contest.ExchangeRow(0).starts_with("31. "));
    EXPECT_EQ(contest.ExchangeRow(4), "");
}

TEST_P(BothGenerations, ASiegeWinsACityOnThePowerMap)
{
    game.Do(".kusatma lonca Bozkir");
    game.Do(".kusatma basla 86");
    EXPECT_TRUE(Contains(contest.CountdownText(), "30")) << contest.CountdownText();
    if (legacy) {
        // Asks what a click in the middle of the countdown would hit. The text may be drawn there
        // but must not catch the click.
        const auto hit = Engine::Ui::EventSystem::Current()->TopHit(game.Ui->ScreenCenter(contest.Countdown));
        EXPECT_FALSE(hit && hit.Node->IsBelow(contest.Countdown->MyNode())) << "the radar's buttons lie there";
    }
    game.Do(".kusatma evre2 86");
    EXPECT_EQ(contest.BannerText(), legacy ? "ZAFER" : "1. AŞAMA KAZANILDI") << "the second stage is still to come";
    // Lets the banner of the first stage pass, so that the one read below belongs to the end of
    // the siege.
    game.Wait(5);
    game.Do(".kusatma bitir 86 sal");
    game.Settle();
    EXPECT_EQ(contest.CountdownText(), "");
    EXPECT_EQ(contest.BannerText(), legacy ? "ZAFER" : "KUŞATMA KAZANILDI");
    EXPECT_EQ(contest.ResultWinner(), 1);
    EXPECT_TRUE(Contains(game.Read(legacy ? "KusatmaSonuc" : "BattleResultDlg"), "Acıkamış"));
    game.Wait(5);
    EXPECT_EQ(contest.BannerText(), "");
    game.Use(legacy ? "KusatmaSonuc/X" : "BattleResultDlg/CLOSE");
    EXPECT_FALSE(contest.ResultOpen());

    // His guild won the city a moment ago, so in this second siege it appears as the defender. Row
    // 3 is city 86, as the cities are counted from 83.
    game.Do(".kusatma basla 86");
    contest.OpenPowerMap();
    game.Settle();
    game.Wait(0.5f);
    EXPECT_TRUE(contest.PowerRow(3).ends_with("Bozkir  [savunma]")) << contest.PowerRow(3);
    EXPECT_TRUE(contest.PowerRow(1).ends_with("[çatışma]")) << contest.PowerRow(1);
    legacy ? contest.CityClicked(86) : game.Click("W5GucHaritasi/NAMEBK3");
    game.Settle();
    game.Wait(0.5f);
    EXPECT_TRUE(Contains(contest.PowerInfoText(), "Bozkir"));
    EXPECT_TRUE(contest.ReturnActive());
}

TEST_P(BothGenerations, TheVipPetAnswersThroughTheLegacyWindow)
{
    game.Do(".vippet add");
    EXPECT_TRUE(contest.PetButtonShown());
    legacy ? game.Use("Yarismalar/VipEvcilDugmesi") : contest.TogglePet();
    ASSERT_TRUE(contest.PetOpen());
    EXPECT_NE(contest.PetRow(0), "");
    // The remaining steps press buttons of the legacy window, so the W5 run ends here.
    if (!legacy)
        return;
    game.Use("Yarismalar/VipEvcil/Göster");
    EXPECT_TRUE(contest.PetHead().ends_with("görünür")) << contest.PetHead();
    game.Use("Yarismalar/VipEvcil/Sal");
    // Releasing the pet asks first; it is still there until the message is answered.
    EXPECT_FALSE(contest.PetHead().starts_with("VIP evcil yok"));
    ASSERT_TRUE(UI::ZelkMsgBallUi::AnswerPending(true));
    game.Wait(0.5f);
    EXPECT_EQ(contest.PetHead() + contest.PetRow(0), "VIP evcil yok");
}

TEST(ContestWindows, TheHeraldLeadsToEachContest)
{
    using namespace Server::Contests;
    Played game;
    game.TalkToTheHerald({Asks::Occupation});
    game.Reach(115);
    // Ended by command, since only the way from the herald to each contest and back matters here.
    game.Do(".isgal bitir 0 saldiran");
    EXPECT_TRUE(ZelkW5OccupyResultUi::Instance->Open());
    game.Reach(31);
    game.TalkToTheHerald({Asks::Siege});
    game.Reach(86);
    game.Do(".kusatma bitir 86 sal");
    EXPECT_TRUE(game.Ui->Contest->ResultOpen());
    game.Reach(31);
    // Two answers on two pages: first to join, then the side.
    game.TalkToTheHerald({Contest::ZelkBattlefield::TxtJoin, Contest::ZelkBattlefield::TxtRed});
    game.Reach(57);
    game.Until("the card of the battle", [&] { return bool(game.Find("SavasAlani")); });
}

TEST(ContestWindows, TheArenaCountsWhatIsFoughtAmongSoldiersAndEndsWithTheTenthKill)
{
    Played game({.Company = true, .Season = false});
    const Contest::ZelkArena& arena = *game.Modules().Arena;
    game.Do(".arena basla");
    game.Reach(112);
    game.BeatEnemies(1);
    // His first kill counts for the dragon, his own side, and for nobody else.
    EXPECT_EQ(std::tuple(arena.DragonKills, arena.TigerKills), std::tuple(1, 0));
    // The enemies are five. Waiting five seconds after each blow spreads them out, so that the
    // first is back by the time the fifth has fallen and there is someone left for each further
    // kill.
    for (int32_t kill = 2; kill <= 10; kill++) {
        game.BeatEnemies(1);
        game.Wait(5);    // the fallen come back after twenty seconds
    }
    game.Until("the end", [&] { return arena.Ends > 0; }, 60);
    const auto& rows = arena.Result->Rows;
    // Five fighters on either side make ten rows, soldiers included, and Alp leads with all the
    // kills.
    EXPECT_EQ(std::tuple(rows.size(), rows.at(0).Name), std::tuple(10u, "Alp"));
    EXPECT_EQ(std::max(arena.Result->DragonKills, arena.Result->TigerKills), 10u);
    game.Reach(31);
    // The soldiers were called for this one match and must be gone from the scene with it.
    game.OnServer([](Server::Player& player) { EXPECT_EQ(Server::Soldiers::In(player.World, 112).size(), 0u); });
}

TEST(ContestWindows, NobodyIsOutnumberedInTheArena)
{
    using Camps = std::pair<int64_t, int64_t>;    // the dragon's fighters, the tiger's
    // A list and not a vector, as it grows while earlier characters are already in the world and
    // must not be moved.
    std::list<Server::Character> characters;
    std::vector<Server::Player*> others;
    Played game({.Company = true, .Season = false});
    const auto camps = [&] {
        Camps camps;
        game.OnServer([&](Server::Player& player) {
            const auto in = [&](int32_t camp) {
                return std::ranges::count(player.World.Players(), camp,
                                          [](auto* each) { return Server::Contests::CampOf(*each); });
            };
            camps = {in(Protocol::Game::ArenaCamp::Dragon), in(Protocol::Game::ArenaCamp::Tiger)};
        });
        return camps;
    };
    // Players in the arena and the fighters expected in each camp. One alone gets soldiers to make
    // five against five, two fight each other, three are evened out by one soldier, and forty need
    // none.
    for (const auto& [players, inEach] : {std::pair(1, 5), {2, 1}, {3, 2}, {40, 20}}) {
        game.OnServer([&, players = players](Server::Player& player) {
            // Only tops up those who are still there from the round before; with Alp that makes
            // the wanted number of players.
            while (std::ssize(others) < players - 1) {
                characters.push_back(std::move(*player.World.NewCharacter("Er", Protocol::Game::Profession(9))));
                // These players have no client, so what the server sends them goes into an empty
                // function.
                others.push_back(&player.World.Enter(characters.back(), [](const auto&) {}));
            }
            Server::Contests::SignUpForArena(player);
            std::ranges::for_each(others, [](auto* each) { Server::Contests::SignUpForArena(*each); });
        });
        game.Do(".arena basla");
        EXPECT_EQ(camps(), Camps(inEach, inEach)) << players;
        // When one of three leaves, the soldier who evened out the camps has to go too, which
        // leaves one against one.
        if (players == 3) {
            game.OnServer([&](Server::Player& player) { player.World.Leave(*others.back()); });
            others.pop_back();
            game.Wait(0.5f);
            EXPECT_EQ(camps(), Camps(1, 1)) << "one has left";
        }
        game.Do(".arena bitir");
    }
}

TEST(ContestWindows, ASoldierStrikesFromInFrontOfHisEnemy)
{
    Played game({.Company = true});
    game.Do(".arena basla");
    game.Reach(112);
    uint32_t soldier = 0;
    game.OnServer([&](Server::Player& player) {
        // He is put 18 away from the middle and one enemy soldier 2.7 beside him, so that the
        // blows he takes come from a fighter whose distance is known.
        const Server::SceneStart middle = player.World.Rows.StartOf(112).value();
        player.PutAt(middle.X, middle.Z + 18);    // the others fight in the middle
        for (Server::Player* const each : Server::Soldiers::In(player.World, 112))
            if (Server::Killing::MayAttack(player, *each))
                soldier = each->Crid;
        player.World.Find<Server::Player>(soldier)->PutAt(player.X + 2.7f, player.Z);
    });
    game.Wait(20);
    game.OnServer([&](Server::Player& player) {
        EXPECT_LT(player.Hp, player.MaxHp());
        // The soldier has come close enough to hurt him, but must have stopped short of standing
        // inside him.
        EXPECT_GT(player.World.Find<Server::Player>(soldier)->DistanceTo(player), 1.5f);
    });
}

TEST(ContestWindows, TheHeraldsFightsAreWonByWhoKillsMore)
{
    namespace Asks = Server::Contests::Asks;
    constexpr size_t all = 100;
    Played game({.Company = true});
    // Longer frames, so that minutes of fighting take fewer of them.
    game.FrameSeconds = 0.1f;
    game.Do(".kusatma lonca Bozkir");
    // Beats whoever can be beaten, asks whether the fight is over, and goes on for up to 240
    // seconds, as the fallen may come back.
    const auto fightUntil = [&](const char* what, const std::function<bool()>& ends) {
        game.Until(
            what,
            [&] {
                game.BeatEnemies(all);
                return ends();
            },
            240);
    };
    game.TalkToTheHerald({Asks::Siege});
    game.Reach(86);
    fightUntil("the siege's end", [&] { return game.Ui->Contest->ResultOpen(); });
    // Read right after the window has opened. Index 1 is the side of the winner here, the one that
    // holds Alp's name and kills.
    const auto siege = game.Modules().Siege->ShownResult.value();
    EXPECT_EQ(siege.VictoryCorps, game.Modules().Guild->CorpsId);
    EXPECT_EQ(siege.MvpName[1], "Alp");
    EXPECT_GE(siege.Kill[1], 5u);
    game.Reach(31);

    const ZelkW5OccupyResultUi& conquest = *ZelkW5OccupyResultUi::Instance;
    game.TalkToTheHerald({Asks::Occupation});
    game.Reach(115);
    fightUntil("the conquest's end", [&] { return conquest.Open(); });
    EXPECT_EQ(conquest.LastKind, Protocol::Game::OccupyOp::AttackSuccess);
    EXPECT_TRUE(conquest.Row(0).starts_with("1|Alp|")) << conquest.Row(0);
    game.Reach(31);

    for (const int32_t scene : {86, 1}) {    // into his own city, which has no gate, and out again
        std::string why;
        EXPECT_TRUE(Taken(game.Modules().Siege->ReturnCity(86), why)) << why;
        game.Reach(scene);
    }
}

TEST(ContestWindows, WhoIsOfNeitherGuildHasNoPartInAConquest)
{
    constexpr int32_t village = 31, field = 115;
    Played game;
    // Bora belongs to no guild, while Alp's is the one that starts the conquest.
    const Systems::ZelkSystemSet& bora = game.Join("Bora");
    game.Do(".isgal lonca Bozkir");
    game.TalkToTheHerald({Server::Contests::Asks::Occupation});
    game.Reach(field);
    // Chooses the herald's answer for Bora directly on the server, without the dialog, so that the
    // refusal has to come from the server and not from a missing button.
    game.OnServer(
        [](Server::Player& player) {
            Server::Npc& herald = *player.World.Nearest<Server::Npc>(
                player, [](const Server::Npc& each) { return each.What.ExcelId == Server::Contests::Herald; });
            for (const auto& [_, area] : Server::Area::All())
                for (const auto& choice : area.Choices)
                    if (choice.TextId == Server::Contests::Asks::Occupation)
                        choice.Chosen(player, herald);
        },
        "Bora");
    // Time enough for a change of scene, had he been let in by mistake; still being in the village
    // then means something.
    game.Wait(5);
    EXPECT_EQ(bora.Link.Scene, village);
}

TEST(ContestWindows, WhoGoesElsewhereHasLeftHisContest)
{
    Played game;
    game.Do(".savas basvur kirmizi");
    game.Do(".savas gir");
    game.Reach(57);
    game.Do(".goto 2");
    game.Reach(2);
    // Asks the server, as the client would look the same whether or not the battlefield still
    // counted him in.
    game.OnServer([](Server::Player& player) { EXPECT_FALSE(Server::Battlefield::IsInside(player)); });
    game.Do(".arena basla");
    game.Reach(112);
    game.Do(".goto 2");
    game.Reach(2);
    EXPECT_FALSE(game.Modules().Arena->InMatch);
    game.Do(".isgal gir");
    game.Reach(115);
    game.Do(".isgal sifirla");
    // He came to the conquest from scene 2 by way of two contests, so that is where its end must
    // take him.
    game.Reach(2);    // not where the battle began
}

TEST(ContestWindows, TheArenaTakesNobodyOutOfADungeonOrABattle)
{
    Played game;
    game.FrameSeconds = 0.1f;
    Contest::ZelkArena& arena = *game.Modules().Arena;
    // Tells whether the sign-up was accepted, not whether it was sent: the state is read only
    // after the server's answer.
    const auto signUp = [&] {
        arena.ConfirmOk();
        game.Settle();
        return arena.EnterState == Contest::ZelkArena::SignedUp;
    };
    // Entering another event has to withdraw his sign-up, a new one is refused while he is inside,
    // and when the time of the arena's start has passed he must still be there.
    const auto staysIn = [&](int32_t scene) {
        constexpr float untilItWouldBegin = 20;
        game.Reach(scene);
        EXPECT_EQ(arena.EnterState, Contest::ZelkArena::NotSignedUp) << scene;
        EXPECT_FALSE(signUp()) << scene;
        game.SeeText("Zaten bir etkinliktesin.");
        game.Wait(untilItWouldBegin);
        EXPECT_EQ(game.Client->SceneId, scene);
    };
    std::string why;
    game.Do(".money 1000");
    ASSERT_TRUE(signUp());
    ASSERT_TRUE(Taken(game.Modules().Dungeon->PanelEnter(1, 38), why)) << why;
    staysIn(38);

    game.Do(".goto 2");
    game.Reach(2);
    ASSERT_TRUE(signUp());
    game.Do(".savas basvur kirmizi");
    // Say does not wait as Do would, so that the next command is there before the change of scene
    // is finished.
    game.Modules().Link.Say(".savas gir", 1);
    game.Do(".arena basla");    // while the battlefield is still being loaded
    staysIn(57);

    // Back to an open scene, since he can only sign up again outside the other event.
    game.Do(".goto 2");
    game.Reach(2);
    ASSERT_TRUE(signUp());
    game.Do(".isgal gir");
    staysIn(115);
}

TEST(ContestWindows, WhoseOnlyOpponentLeavesTheArenaHasHisResult)
{
    Played game;
    const Systems::ZelkSystemSet& bora = game.Join("Bora");
    bora.Link.Say(".arena kayit", 1);
    game.Settle();
    game.Do(".arena basla");
    game.Reach(112);
    game.Until("his opponent", [&] { return bora.Link.Scene == 112 && bora.Link.InWorld; });
    // Makes sure that the end seen below comes from Bora's leaving and was not there before.
    EXPECT_EQ(game.Modules().Arena->Ends, 0);
    bora.Link.Say(".goto 2", 1);
    game.Until("his result", [&] { return game.Modules().Arena->Ends > 0; });
}

TEST(ContestWindows, MatesWhomTheArenaDividesFightEachOther)
{
    Played game;
    const Systems::ZelkSystemSet& bora = game.Join("Bora");
    game.Do(".fbteam Bora");
    game.Do(".arena basla");
    game.Reach(112);
    // Puts Bora into the tiger's camp on the server. The two came as a team and must now count as
    // enemies.
    game.OnServer([](Server::Player& player) { Server::Contests::Visit(player, 112, Protocol::Game::ArenaCamp::Tiger); }, "Bora");
    Ref<Game::ZelkAvatar> mate;
    // The avatar is looked up again on each try, as Bora enters Alp's view only some time after
    // changing camps.
    game.Until("his mate", [&] { return bool(mate = Game::UnitInView::OtherPlayer(*game.Client, bora.Link.SelfCrid)); });
    game.Wait(1);
    std::string why;
    ASSERT_TRUE(Taken(game.Client->combat->AttackPlayer(mate), why)) << why;
    game.Until("a blow", [&] {
        bool isHurt = false;
        // Measured on Bora's side of the server, because an attack that was accepted need not have
        // struck yet.
        game.OnServer([&](Server::Player& player) { isHurt = player.Hp < player.MaxHp(); }, "Bora");
        return isHurt;
    });
}

TEST(ContestWindows, AContestLeadsOutOfADungeon)
{
    Played game;
    std::string why;
    game.Do(".money 1000");
    ASSERT_TRUE(Taken(game.Modules().Dungeon->PanelEnter(1, 38), why)) << why;
    game.Reach(38);
    game.Do(".isgal gir");
    game.Reach(115);
    game.Do(".isgal sifirla");
    // The end leads to the village he came from before the dungeon, not back into scene 38.
    game.Reach(31);
}

TEST(ContestWindows, ASiegeEndsThoughItsBesiegerHasLeft)
{
    Played game;
    // Fetches the cities anew on each call; without that the client would go on showing what it
    // last heard.
    const auto besieged = [&] {
        std::string why;
        EXPECT_TRUE(Taken(game.Modules().Siege->RequestOccupyInfo(), why)) << why;
        game.Settle();
        return game.Modules().Siege->City(86).InBattle;
    };
    game.TalkToTheHerald({Server::Contests::Asks::Siege});
    game.Reach(86);
    ASSERT_TRUE(besieged());
    game.Leave();
    game.Enter();
    // Leaving must not end the siege. It runs on without him and has to finish by itself, which
    // the 120 seconds below allow for.
    ASSERT_TRUE(besieged());
    game.Until("its end", [&] { return !besieged(); }, 120);
}

TEST(ContestWindows, ASiegeOfOthersStaysOffTheScreen)
{
    Played game;
    const ZelkContestUi& contest = *game.Ui->Contest;
    const Systems::ZelkSystemSet& besieger = game.Join("Bora");
    besieger.Link.Say(".kusatma basla 86", 1);
    // Waits until Bora has his countdown, so that an empty one on Alp's screen is not simply too
    // early. The result below is treated the same way.
    game.Until("his countdown", [&] { return besieger.Siege->CountdownOn; });
    game.Wait(0.5f);
    EXPECT_EQ(contest.CountdownText(), "");
    besieger.Link.Say(".kusatma bitir 86 sal", 1);
    game.Until("his result", [&] { return besieger.Siege->ResultsWithData > 0; });
    game.Wait(0.5f);
    EXPECT_EQ(contest.BannerText(), "");
    EXPECT_FALSE(contest.ResultOpen());
}

TEST(ContestWindows, EachPlateLiesInTheLandOfItsCity)
{
    Played game;
    // The map of the lands has to be loaded before a point can be turned into a city.
    ASSERT_TRUE(ZelkW5SiegeUi::Instance->LoadBmp());
    // The nine plates belong to cities 83 to 91 in order; a plate moved over a border would name
    // its neighbour.
    for (int32_t i = 0; i < 9; i++)
        EXPECT_EQ(ZelkW5SiegeUi::Instance->CityAt(ZelkW5SiegeUi::PlateAt[size_t(i)]), 83 + i);
}

TEST(ContestWindows, AQuestionThatTheArenaTookBackNeverComesUp)
{
    Played game;
    Contest::ZelkArena& arena = *game.Modules().Arena;
    // Another question is already up, so the arena's has to wait behind it. It is withdrawn while
    // waiting, and answering the first must not bring it up.
    ZelkW5Modal::Show(ZelkW5ContestUi::Instance->Scaled, {.message = Markup("first")});
    arena.ConfirmOpen = true;
    game.Wait(0.2f);
    arena.ConfirmCancel();
    game.Wait(0.2f);
    game.Yes();
    EXPECT_FALSE(ZelkW5Modal::IsOpen());

    // With no other question in the way it does come up, which shows that the silence above was
    // due to the withdrawal. Escape has to clear the arena's flag as well as the modal.
    arena.ConfirmOpen = true;
    game.Wait(0.2f);
    EXPECT_TRUE(ZelkW5ContestUi::Instance->ConfirmShown());
    game.Press(Key::Escape);
    game.Wait(0.2f);
    EXPECT_FALSE(arena.ConfirmOpen || ZelkW5Modal::IsOpen());
}

TEST(ContestWindows, TheBattleLastsAsLongAsItsDaySays)
{
    Played game;
    // The week value has one bit for each day, beginning with Sunday: 64 is Saturday and 1 is
    // Sunday. The length given for B stands under another section and must not be used, and spaces
    // and the remark behind the 30 must not disturb.
    const auto params = ZelkW5ContestUi::BattleParams::Parse(
        Base::ConfigText("[X]\nbattle_B_long_time=1\n[ER_BATTLE_INFO]\nbattle_A_week_open_"
                         "time=64\nbattle_A_long_time = 30 ; min\nbattle_B_week_open_time=1"));
    // The 26th is a Saturday and gets the 30 minutes given for A. The 27th falls to B, which has
    // no length in its section and gets 90 minutes by default. On the 28th there is no battle.
    for (const auto [day, seconds] : {std::pair(26, 1800), {27, 5400}, {28, 0}})
        EXPECT_EQ(params.LengthSeconds({2026, 12, day}), seconds) << day;
    // Of 1200 seconds 420 have passed, which leaves 780, or 13 minutes. One second later it is 12,
    // as minutes are rounded down. With 59 seconds left, and at the very start, a dash is shown.
    for (const auto& [since, shown] : {std::pair(420, "13"), {421, "12"}, {1141, "-"}, {0, "-"}})
        EXPECT_TRUE(Contains(ZelkW5ContestUi::LeftTimeText(1000, 1000 + since, 1200).Shown(), shown)) << since;
}

TEST(RankWindows, EveryListIsFilled)
{
    using Page = ZelkW5RankUi::Page;
    Played game({.Level = 55, .Company = true});
    game.Ui->Rank->Toggle();
    game.Settle();
    game.Wait(0.5f);
    ZelkW5RankUi& ranks = *ZelkW5RankUi::Instance;
    ASSERT_EQ(ranks.RowCount(), 50);
    // His own text begins with his place. Places count from one and rows from zero, hence the row
    // before it.
    const int32_t own = std::stoi(ranks.MyText());
    EXPECT_EQ(ranks.RowView(own - 1), Base::Format("{0}|Alp|55|Muhafız|Namlı Yiğit", own));

    // Rows outside the visible part have no rectangle. Position 0 is the bottom of the list, and
    // scrolling there must build the last row with its own number.
    EXPECT_FALSE(ranks.RowRect(49));
    ranks.ListScroll()->SetVerticalPosition(0);
    game.Wait(0.1f);
    ASSERT_TRUE(ranks.RowRect(49));
    EXPECT_EQ(ranks.RowRect(49)->MyNode().FindBelow<Label>()->Text(), "50");

    // Clicks in order and the rows they lead to. The state is carried from one entry to the next:
    // the second tab is empty until a branch and then a leaf have been chosen.
    const std::pair<std::vector<const char*>, int32_t> ways[] = {{{"Sayfa0/Kok1"}, 50},
                                                                 {{"Sekme1"}, 0},
                                                                 {{"Sayfa1/Kok0", "Sayfa1/Yaprak0"}, 22},
                                                                 {{"Sekme2", "Sayfa2/Kok1"}, 20},
                                                                 {{"Sekme3"}, 20}};
    for (const auto& [clicks, rows] : ways) {
        for (const char* click : clicks)
            game.Use(std::string("W5Siralama/") + click);
        EXPECT_EQ(ranks.RowCount(), rows) << clicks.back();
    }
    for (int32_t row = 0; row < ranks.RowCount(); row++)
        EXPECT_FALSE(Contains(ranks.RowView(row), "|Alp|")) << "he has no fame: " << ranks.RowView(row);
    game.Use("W5Siralama/Sekme1");    // still at the leaf of his class
    const int32_t inClass = std::stoi(ranks.MyText());
    EXPECT_TRUE(ranks.RowView(inClass - 1).starts_with(Base::Format("{0}|Alp|", inClass))) << inClass;
    ranks.ClickTab(Page::Veldran);
    game.Use("W5Siralama/Sayfa2/Kok0");
    EXPECT_GT(ranks.RowCount(), 1);

    game.Use("W5Siralama/bn_GuiZe");
    // The first Escape closes only the box with the rules; the window itself goes with the second.
    game.Press(Key::Escape);
    EXPECT_TRUE(ranks.Open() && !ranks.BoxShown());
    game.Press(Key::Escape);
    EXPECT_FALSE(game.Ui->Rank->Open());
}

TEST(RankWindows, APlaceEarnsItsTitleOnce)
{
    Played game({.Level = 55});
    Rank::ZelkRank::LocalNow = [] { return Base::DateTime(2026, 12, 26, 14, 0); };    // no prizes at night
    // Returns how many of the three titles he has afterwards, so a second claim that added another
    // would give 2.
    const auto claim = [&](uint16_t list) {
        std::string why;
        EXPECT_TRUE(Taken(game.Modules().Rank->ClaimPrize(list), why)) << why;
        game.Settle();
        int32_t titles = 0;
        game.OnServer([&](Server::Player& player) {
            for (const int32_t title : {901, 902, 903})
                titles += Server::Titles::Has(player, title);
        });
        return titles;
    };
    constexpr uint16_t wealth = 1, level = 2;    // only the second has titles
    EXPECT_EQ(claim(wealth), 0);
    EXPECT_EQ(claim(level), 1);
    game.OnServer([](Server::Player& player) { EXPECT_TRUE(Server::Titles::Has(player, 903)) << "of places 11 to 50"; });
    EXPECT_EQ(claim(level), 1);
    // Static, so it has to be reset for the tests that follow.
    Rank::ZelkRank::LocalNow = {};
}

TEST(RankWindows, RenownIsBoughtAndFoughtFor)
{
    Played game({.Season = false});
    game.Command(".goto 1");
    game.Reach(1);
    game.Command(".freemoney 1000");
    ZelkW5RankUi& ranks = *ZelkW5RankUi::Instance;
    ranks.OpenCampBox(1);
    // The same button first offers the purchase and, once that is confirmed, leads into the fight.
    game.Use("CBn_Pojun");
    EXPECT_EQ(ranks.BuyBoxes, 1);
    game.Yes();
    ranks.OpenCampBox(1);
    game.Use("CBn_Pojun");
    game.Reach(147);
    EXPECT_EQ(game.Modules().Battlefield->SelfCamp(), 6);

    game.Hear({13915, 1, 5});
    EXPECT_TRUE(ranks.AskModalShown());
    // Left unanswered, the question answers itself with no and takes its window down.
    game.Wait(20);
    EXPECT_EQ(ranks.Calls.back(), "AnswerAsk(1, hayır)");
    EXPECT_FALSE(ZelkW5Modal::IsOpen());
}

TEST(RankWindows, TheLegacyOneTurnsPages)
{
    Played game({.Level = 55, .LegacyHud = true});
    ZelkRankUi& ranks = *game.Ui->Rank;
    ranks.Toggle();
    game.Settle();
    game.Use("SiralamaPenceresi/>");
    // The second page begins with 11, so the legacy window shows ten places at a time.
    EXPECT_TRUE(ranks.RowsText.starts_with("11:")) << ranks.RowsText;
    game.Use("SiralamaPenceresi/Meslek");
    // More clicks than there are pages: the number must stop at the last one.
    for (int i = 0; i < 4; i++)
        game.Use("SiralamaPenceresi/>");
    EXPECT_EQ(ranks.PageNo, 3);
    EXPECT_EQ(ranks.MyText(), "Muhafız seviyesi — sıram: 5.");
}

TEST(RankWindows, EachLegacyListIsPagedToItsEndAndFindsTheOwnPlace)
{
    Played game({.Level = 55, .LegacyHud = true});
    game.Do(".kusatma lonca Bozkir");
    // Adds twenty guilds with one point of activity more than his own. That fills the guild lists
    // beyond one page and puts his guild behind them in activity, so its place has to be found on
    // a later page.
    game.OnServer([](Server::Player& player) {
        const Server::Guild own = *Server::Guilds::Of(player);
        for (uint32_t id = 9001; id <= 9020; id++) {
            Server::Guild& other = Server::Guilds::All(player.World)[id];
            other.Info = own.Info;
            other.Info.CorpsId = id;
            other.Info.Name = Base::Format("Oba{0}", id);
            other.Info.Activity = own.Info.Activity + 1;
        }
    });
    ZelkRankUi& ranks = *game.Ui->Rank;
    const Rank::ZelkRank& module = *game.Modules().Rank;
    game.Use("bn_bang");
    const struct {
        const char *Tab, *Own;    // nothing: he is not in it
    } lists[] = {{"Seviye", "Alp"},   {"Meslek", "Alp"},         {"Gök Büyücüsü", nullptr}, {"Dövüşçü", nullptr},
                 {"Şifacı", nullptr}, {"Kızıl Büyücü", nullptr}, {"Lonca gücü", "Bozkir"},  {"Lonca etkinliği", "Bozkir"}};
    for (const auto& [tab, own] : lists) {
        SCOPED_TRACE(tab);
        game.Use(std::string("SiralamaPenceresi/") + tab);
        // A single page would leave the turning untested. The rows of all pages are then joined
        // and read as one list.
        const int32_t pages = module.PageCount(ranks.Current, ZelkRankUi::PageSize);
        EXPECT_GT(pages, 1);
        std::string all = ranks.RowsText;
        for (int32_t page = 1; page < pages; page++) {
            game.Use("SiralamaPenceresi/>");
            all += ranks.RowsText;
        }
        std::string place = "listede değil";
        // The numbers must run on from 1 without gap or repetition across the pages. His place is
        // taken from the line with exactly his name, or stays "listede değil" when there is none.
        for (int32_t number = 1; const std::string_view line : Base::SplitLines(all)) {
            ASSERT_TRUE(line.starts_with(Base::Format("{0}:", number))) << all;
            if (own && line == Base::Format("{0}:{1}", number, own))
                place = Base::Format("{0}.", number);
            number++;
        }
        EXPECT_EQ(place != "listede değil", own != nullptr);
        // The place that the window states must agree with the one found by paging through the
        // list.
        EXPECT_TRUE(ranks.MyText().ends_with(": " + place)) << ranks.MyText() << " but " << place;
    }
}

TEST(RankWindows, TheSeasonsTabTurnsPagesAndGoesWithTheSeason)
{
    Played game;
    ZelkW5RankUi& ranks = *ZelkW5RankUi::Instance;
    game.Until("the season", &ZelkW5RankUi::SeasonOn);
    // Forty wins put him into the sixth row, index 5, whose place the panel states as 6.
    game.Do(".sayac ekle BgWin 40");
    game.Ui->Rank->Toggle();
    game.Wait(0.5f);
    game.Use("W5Siralama/Sekme4");
    ASSERT_TRUE(ranks.SeasonShown());
    ZelkW5SeasonRankPanel& panel = *ranks.SeasonPanel;
    EXPECT_TRUE(panel.RowMine(5) && Contains(panel.MyText(), "6")) << panel.MyText();
    game.Wait(2);
    game.Use("W5Siralama/SonrakiSayfa");
    EXPECT_EQ(panel.PageText(), "2/3");
    game.Use("W5Siralama/Sekme0");
    EXPECT_TRUE(!ranks.SeasonShown() && ranks.RowCount() > 0);

    game.Use("W5Siralama/Sekme4");
    game.Do(".talvor kapat");
    // The season was closed on the server; the panel learns of it by asking again. The tab then
    // goes, and the window falls back to a list that has rows.
    panel.Request(0);
    game.Until("the tab's going", [&] { return !ranks.SeasonTabShown(); });
    EXPECT_TRUE(ranks.Open() && !ranks.SeasonShown() && ranks.RowRect(0));
}

TEST(ReputeWindows, ContributionBuysInBothAndReputationTrainsAMedal)
{
    Played game;
    Repute::ZelkRepute& repute = *game.Modules().Repute;
    const int32_t before = game.Carried(FirstGoods);
    game.Do(".itibar odul");
    game.Do(".itibar usta");
    // Buys one in each window at 20 of the master's contribution: 280 are left after this one and
    // 260 after the second, and both goods add to the same bag.
    game.Use("W5Ustalik/pic_item_0");
    game.Yes();
    EXPECT_EQ(ZelkW5MasterExchangeUi::Instance->ValueText(), "280");
    game.Press(Key::Escape);
    // The list for this shop must have been asked for once, not again after the purchase.
    EXPECT_EQ(std::ranges::count_if(repute.Link.Log, [](auto& line) { return Contains(line, "4215 {84, 0}"); }), 1);

    game.Ui->Repute->Toggle();
    game.Wait(0.5f);
    game.Use("ItibarPenceresi/Mal0/Al");
    EXPECT_EQ(game.Carried(FirstGoods), before + 2);
    EXPECT_EQ(game.Ui->Repute->ValuesText(), "Şöhret:  500\nPrestij:  900  Sv 2 (sonraki 2917)\nÜn:  750\nUsta katkısı:  260");

    std::string why;
    // Both requests go out before the settle, so the medal is trained with what the exchange has
    // just brought.
    EXPECT_TRUE(Taken(repute.Exchange(Repute::ReputeShopKind::Repute, 7), why)) << why;
    EXPECT_TRUE(Taken(repute.PractiseMedal(), why)) << why;
    game.Settle();
    EXPECT_EQ(game.Carried(660401), 1);
    EXPECT_EQ(repute.Repute, 150);
}

TEST(OccupationWindow, ShowsTheBestAndTheOwnPlace)
{
    Played game;
    ZelkW5OccupyResultUi& result = *ZelkW5OccupyResultUi::Instance;
    game.Do(".isgal bitir 0 saldiran");
    EXPECT_EQ(result.Row(0), "1|Alp|Muhafız||0|0|0") << "he has done nothing";
    EXPECT_EQ(std::tuple(result.RowsShown, result.Person(1), result.Person(4)), std::tuple(1, "0", "1"));
    // A message without any rows has to empty the list, so that nothing of the earlier result
    // stays, while the window remains open until Escape.
    game.Hear(Protocol::Game::OccupyMessages::Public(12, 0, {}));
    EXPECT_EQ(result.Row(0) + result.Person(1), "");
    game.Press(Key::Escape);
    EXPECT_FALSE(result.Open());
}
