/*
 * Plays the day's activities, dungeons, carts, the exam and the ghost pot with a client and a
 * server in one process, and checks what both of them hold. A typical test enters the world
 * through PlayedGame, prepares the server by chat commands or OnServer, clicks or calls a module,
 * waits with Until and then compares. Further characters come in by Join and act through their
 * modules rather than by clicks. Where the hour of the wall clock matters, some tests make a
 * ServerWall before the game. The first three tests start no game and check plain calculations.
 */
#include "Server/Combat/Monster.h"
#include "Server/Core/GameServer.h"
#include "Server/Core/Player.h"
#include "Server/Items/Bag.h"
#include "Stage/PlayedGame.h"

#include "UI/Activity/ZelkW5DungeonsModel.h"

#include "Base/DateTime.h"
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Activity/ZelkKeJu.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkCountdowns.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Units/ZelkNpc.h"
#include "GameData/Tables/ActivityTable.h"
#include "Protocol/Game/Activity/DungeonMessages.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Hands.h"
#include "Server/Activity/Festival.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkAssistantUi.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Activity/ZelkEscortUi.h"
#include "UI/Activity/ZelkKeJuUi.h"
#include "UI/Activity/ZelkW5ActivityServerTimes.h"
#include "UI/Activity/ZelkW5ActivityTipUi.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Activity/ZelkW5AssistantUi.h"
#include "UI/Activity/ZelkW5DangerPanelUi.h"
#include "UI/Activity/ZelkW5DungeonUi.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Base::DateTime;
using Protocol::Game::SPackMessage;

namespace {

// Lets the server send the message over the player's own connection, so it reaches the client on
// the usual way. Settle comes before the return, so the caller can check the effect at once.
void Hear(PlayedGame& game, const SPackMessage& message)
{
    game.OnServer([&](Server::Player& player) { player.Send(message); });
    game.Settle();
}

// The question often follows an answer of the server, so it is waited for first. Current is read
// after IsOpen has said that there is a modal to click.
void AnswerYes(PlayedGame& game)
{
    game.Until("a question", [] { return ZelkW5Modal::IsOpen(); });
    game.Wait(0.4f);
    game.Click(*ZelkW5Modal::Current->ok->Rect());
}

// One call clears one wave: it strikes the living monsters within 20 of the player, each with a
// million of damage in that player's name. What the server brings in afterwards needs another
// call, which is why the dungeon tests call this twice.
void SlayAllNear(PlayedGame& game, const std::string& who = {})
{
    const auto slay = [](Server::Player& player) {
        for (Server::Monster* const monster : player.World.All<Server::Monster>())
            if (!monster->Dead && monster->DistanceTo(player) < 20)
                player.Hit(*monster, 1e6f);
    };
    game.OnServer(slay, who);
    game.Settle();
}

// Talks to the festival's master as a player would and picks the option with the given text. The
// master must be among the NPCs the client knows; if he is not, no talk begins and the wait below
// has nothing to find.
void AskTheMaster(PlayedGame& game, Server::Festival::Asks what)
{
    std::optional<int32_t> option;
    // Subscribed before the talk begins, so that the page cannot be missed. The name keeps the
    // subscription alive until the function ends.
    const auto listening = game.Modules().Link.Event.Subscribe([&](const Net::NetEvent& e) {
        // SelectDialog wants the place in the page and not the text's id: the third option gives
        // 2.
        if (const auto* page = e.As<Net::DialogPageEvent>())
            option = int32_t(std::ranges::find(page->Options, what, &Net::DialogOption::TextId) - page->Options.begin());
    });
    std::string why;
    for (const auto& [crid, node] : game.Client->Npcs)
        if (const auto npc = game.Client->FindNpc(crid); uint32_t(npc->excelId) == Server::Festival::Master)
            EXPECT_TRUE(Taken(game.Client->TalkTo(npc), why)) << why;
    game.Until("the talk", [&] { return option.has_value(); });
    game.Client->SelectDialog(*option);
    game.Settle();
}

// Asks the server and not the client's display. The two kinds of money are added, so a test need
// not care from which of them a fee is taken or to which a prize is paid.
int64_t MoneyOf(PlayedGame& game, const std::string& who = {})
{
    int64_t money = 0;
    game.OnServer([&](Server::Player& player) { money = player.Who.Money + player.Who.FreeMoney; }, who);
    return money;
}

// Each TEST_P of this fixture runs twice, once with the W5 windows and once with the legacy ones.
// The game is a member, so every run gets a new one.
struct ActivityInBoth : testing::TestWithParam<bool> {
    PlayedGame game{{.LegacyHud = GetParam()}};
};

/// Sets the server's wall clock, whatever the machine's says.
struct ServerWall {
    ServerWall()
    {
        // The lambda reads Now through this object, so a test that changes Now moves the clock at
        // once. For the same reason the object has to outlive the game: tests declare it first,
        // and it is destroyed last.
        Game::ZelkServerClock::LocalNow = [this] { return Now; };
    }
    ~ServerWall()
    {
        // The clock is shared by all tests of the program, so it is given back to the machine's
        // time; otherwise the next test would call a lambda whose object is gone.
        Game::ZelkServerClock::ResetForTests();
        Game::ZelkServerClock::LocalNow = &DateTime::Now;
    }
    // Needs a game made with Enters = false: the server must have the hour before the character
    // comes in, or he would enter at the machine's time.
    void Enter(PlayedGame& game)    // where the server says the same
    {
        game.Server().Do([this](Server::GameServer& server) { server.World.LocalTime = [this] { return Now; }; });
        game.Enter();
    }
    // One minute before six in the evening, so that a single added minute brings the hour at which
    // the raid's reminder is due.
    DateTime Now{2026, 11, 16, 17, 59};    // a Monday
};

}

INSTANTIATE_TEST_SUITE_P(Generations, ActivityInBoth, testing::Bool(), [](auto run) { return run.param ? "Legacy" : "W5"; });

// Times are numbers of the form hour * 100 + minute, so 30 is half past midnight. The start
// belongs to the run and the end does not: at 19:00 it is active, at 21:00 it has ended.
TEST(ActivityRows, ARunAcrossMidnightIsActiveOnBothSides)
{
    using enum ZelkW5ActivityUi::State;
    const struct {
        int32_t Start, End, Day, Hour, Minute;
        ZelkW5ActivityUi::State State;
    } cases[] = {{1900, 2100, 1, 18, 59, Waiting}, {1900, 2100, 1, 19, 0, Active}, {1900, 2100, 1, 21, 0, Ended},
                 {2330, 30, 1, 0, 10, Waiting},    {2330, 30, 1, 12, 0, Waiting},  {2330, 30, 1, 23, 45, Active},
                 {2330, 30, 2, 0, 29, Active}};
    // Bit 0 is Sunday, so Thursday is bit 4, and 1 January 2026 is a Thursday. At 0:10 on that day
    // the run from 23:30 to 0:30 still waits, because Wednesday has none; at 0:29 on Friday it is
    // active, as Thursday's run goes on.
    constexpr int32_t thursday = 1 << 4;
    for (const auto& each : cases)
        EXPECT_EQ(ZelkW5ActivityUi::StateOf({.DayMask = thursday, .StartTime = each.Start, .EndTime = each.End},
                                            DateTime(2026, 1, each.Day, each.Hour, each.Minute)),
                  each.State)
            << each.Start << " at " << each.Hour;
}

// The rows 125 and 126 form a group through their common name text; 130 has another and stays as
// it is. The season's four calendar entries become three runs, because two of them differ in the
// day alone.
TEST(ActivityRows, ASeasonsCalendarReplacesAGroup)
{
    namespace Times = ZelkW5ActivityServerTimes;
    const Times::ActivityTable table({{.Id = 125, .NameTextId = 1, .StartTime = 900},
                                      {.Id = 126, .NameTextId = 1, .DayMask = 3, .StartTime = 600, .EndTime = 700},
                                      {.Id = 130, .NameTextId = 2}});
    const auto season = std::make_shared<Protocol::Game::TalvorEventsInfo>();
    season->Activities = {{.Id = 7, .Kind = 1}};
    // Weekdays count from 1 for Monday to 7 for Sunday, and minutes from midnight. Days 1 and 7 at
    // minute 360 become 600-700 with mask 2 + 1 = 3; day 2 at minute 600 becomes 1000-1100 with
    // mask 4.
    for (const auto& [day, minute] : {std::pair(1, 360), std::pair(7, 360), std::pair(2, 600), std::pair(2, 1380)})
        season->Calendar.push_back({.Weekday = uint8_t(day), .Minute = uint16_t(minute), .Activity = 7, .Length = 60});
    const auto rows = Times::Rows(&table, season);
    std::string shown;
    for (const auto& row : rows)
        shown += Base::Format("{0}:{1}-{2}/{3} ", row.Id, row.StartTime, row.EndTime, row.DayMask);
    // A run that would end at 24:00 is shown until 2359. The group has two rows but three runs, so
    // the third gets an id of its own, 125 * 100 + 2 = 12502, from which SourceOf finds the way
    // back to 125.
    EXPECT_EQ(shown, "125:1000-1100/4 126:600-700/3 12502:2300-2359/4 130:-1--1/-1 ");
    EXPECT_EQ(Times::SourceOf(12502), 125);
    // The description's own number and times are replaced by those of the whole group in order of
    // their start, so both rows tell the same three runs.
    for (const int run : {0, 1})    // the second is as the table has it
        EXPECT_EQ(Times::Desc(&table, rows[run], "2 sefer: [9:00-9:30], [6:00 - 6:30].", &rows),
                  "3 sefer: [6:00-7:00], [10:00-11:00], [23:00-23:59].");
}

// Build orders the cards by level, so the states below are those of scenes 2, 3, 4, 5, 6 and 1.
// Scene 1 comes last and is locked, since it asks for level 33 and the player has 30.
TEST(DungeonCards, WhatIsLeftCountsASharedLimitOnce)
{
    namespace Model = ZelkW5DungeonsModel;
    const auto row = [](int32_t scene, int32_t level) {
        return Model::FubenSceneRow{.TableIndex = scene, .SceneId = scene, .MinLevel = level, .ShareGroup = 1};
    };
    // Scene 4 has used 2 of 2 entries and is done; scene 5 allows 0 and is closed; scene 6 has
    // 255, which stands for no limit, and is open although 3 are used.
    const auto items = Model::Build({.Rows = {row(1, 33), row(2, 1), row(3, 2), row(4, 3), row(5, 4), row(6, 5)},
                                     .Data = {{1, {1, 0, 9, 255}},
                                              {2, {2, 0, 2, 4}},
                                              {3, {3, 0, 3, 4}},
                                              {4, {4, 2, 2, 255}},
                                              {5, {5, 1, 0, 255}},
                                              {6, {6, 3, 255, 255}}},
                                     .Level = 30});
    using enum DgState;
    std::vector<DgState> states;
    std::ranges::transform(items, std::back_inserter(states), &DgItem::State);
    EXPECT_EQ(states, (std::vector{Open, Open, Done, Closed, Open, Locked}));
    // Scenes 2 and 3 would have 2 + 3 = 5 entries left, but share a limit of 4. The locked scene 1
    // with its 9 adds nothing.
    EXPECT_EQ(Model::TotalLeft(items), 4);
    // The card without a limit has no number to give: alone it makes -1, and above it did not
    // disturb the sum.
    EXPECT_EQ(Model::TotalLeft({items[4]}), -1);
    // The label before the colon, the tags, the repeated blanks and the blanks before punctuation
    // all go.
    EXPECT_EQ(Model::CleanDesc("Zindan: <b>Güçlü</b>   canavarlar , ejderler ."), "Güçlü canavarlar, ejderler.");
    // The capitals follow Turkish rules: iksir becomes İksir, with the dot.
    EXPECT_EQ(Model::Rewards("Onları keserek iksir, zırh ve tecrübe kazanabilirsiniz."),
              (std::vector<std::string>{"İksir", "Zırh", "Tecrübe"}));
}

// Goes through one evening from the list to the journey. The season is switched off, as its
// calendar would take the place of rows from the table that are expected here.
TEST(ActivityPlayed, TheDayIsListedRemindedOfAndLeadsThere)
{
    ServerWall wall;
    PlayedGame game({.Enters = false, .Season = false});
    wall.Enter(game);
    const auto window = ZelkW5ActivityUi::Instance;
    const auto tips = ZelkW5ActivityTipUi::Instance;
    const auto listed = [&] {
        std::vector<int32_t> ids;
        for (const auto& view : window->Rows)
            ids.push_back(view.row.Id());
        return ids;
    };
    game.Press(Engine::Key::Slash);
    game.Wait(0.5f);
    // The order is part of what is checked, and it depends on the hour: the wall stands at 17:59
    // on a Monday.
    EXPECT_EQ(listed(), (std::vector{101, 102, 103, 112, 105, 106, 125, 148, 107, 142, 126, 104, 108}));
    game.Click("W5Etkinlik/tab3");
    // The third tab leaves eight of the thirteen and keeps their order.
    EXPECT_EQ(listed(), (std::vector{102, 112, 106, 125, 148, 142, 126, 108}));
    game.Click("Satir_102/npc");
    ASSERT_TRUE(game.Modules().AutoPath->Target);
    EXPECT_EQ(game.Modules().AutoPath->Target->X, 232);
    game.Press(Engine::Key::Escape);

    // Nothing is shown a minute before six. Only with this check does the next one prove that the
    // change of the minute brought the icon.
    EXPECT_TRUE(tips->Icons.empty());
    wall.Now = wall.Now.AddMinutes(1);
    game.Wait(0.5f);
    game.Click("Ipucu_3/Resim");
    game.Wait(0.5f);
    EXPECT_EQ(tips->PopAwardIcons(), 4);
    game.Click("bn_Activity");
    AnswerYes(game);
    game.Until("the town", [&] { return game.Client->SceneId == 1; });
}

// The steps lead to 0:00, 5:59, 6:00 and 6:01 on Sunday. The icon is due at six, and the last step
// shows that the following minute does not add a second one.
TEST(ActivityPlayed, RemindersGoOnAfterMidnightAndTheWeeksTurn)
{
    ServerWall wall;
    wall.Now = DateTime(2026, 11, 14, 23, 59);    // a Saturday
    PlayedGame game({.Enters = false, .Season = false});
    wall.Enter(game);
    const auto tips = ZelkW5ActivityTipUi::Instance;
    game.Wait(0.2f);
    EXPECT_EQ(tips->PendingCount(), 0u);
    for (const auto& [minutes, icons] : {std::pair(1, 0u), {359, 0u}, {1, 1u}, {1, 1u}}) {
        wall.Now = wall.Now.AddMinutes(minutes);
        game.Wait(0.2f);
        ASSERT_EQ(tips->Icons.size(), icons) << wall.Now.Hour() << ":" << wall.Now.Minute();
    }
    EXPECT_EQ(tips->Icons[0].activity, 104);
}

// The tip is given to the character in slot 0. He finds it again after leaving and entering, while
// the one in slot 1, who enters next, must not see it.
TEST(ActivityPlayed, AReminderWaitsForItsOwnCharacter)
{
    PlayedGame game;
    game.Server().AddCharacter("Alp", "Umay", Protocol::Game::Profession(2), 12);
    const auto tips = ZelkW5ActivityTipUi::Instance;
    tips->AddTip(3, 106);
    for (const auto& [slot, icons] : {std::pair(0, 1u), {1, 0u}}) {
        game.Leave();
        game.Enter(slot);
        EXPECT_EQ(tips->Icons.size(), icons) << slot;
    }
}

TEST(ActivityPlayed, TheLegacyListFollowsTheServerAndLeadsThere)
{
    PlayedGame game({.Level = 25, .LegacyHud = true});
    ZelkActivityUi& window = *game.Ui->Activity;
    // Selects the row by its id and presses the button to join. The window may have been closed by
    // an earlier journey, so it is opened if need be.
    const auto join = [&](int32_t id) {
        if (!window.Open())
            game.Press(Engine::Key::Slash);
        game.Settle();
        game.Wait(0.2f);
        // The row's number is the number of line breaks before its id in the list's text: two of
        // them mean Satir2.
        const std::string above = window.RowsText.substr(0, window.RowsText.find(Base::Format("{0}|", id)));
        game.Click(Base::Format("EtkinlikPenceresi/Satir{0}", std::ranges::count(above, '\n')));
        game.Wait(0.2f);
        EXPECT_EQ(window.SelectedId, id);
        game.Click("EtkinlikPenceresi/Katıl");
    };
    game.Command(".money 10000");
    game.Command(".etkinlik saat 18:10");
    // Read after the command that gives money, so the last line sees the fare alone.
    const int64_t money = MoneyOf(game);

    // An activity that has not begun leads nowhere: the window stays open and no journey is noted.
    join(107);    // begins at ten
    EXPECT_TRUE(window.Open() && window.LastJoin.empty()) << window.LastJoin;
    // This one leads on foot to an NPC in the same scene, at no cost; 106 below goes to another
    // scene and takes 2500.
    join(101);
    EXPECT_EQ(window.LastJoin, "npc");
    game.Wait(4);
    game.OnServer([](Server::Player& player) { EXPECT_LT(player.DistanceTo(232, 102), 4); });
    join(106);
    EXPECT_EQ(window.LastJoin, "4769");
    game.Until("the town", [&] { return game.Client->SceneId == 1; });
    EXPECT_EQ(MoneyOf(game), money - 2500);
}

// Each hour gets its own wall and game, since the server is told the hour before the character
// enters. Morning and evening have different rows running, so a list that went by the machine's
// time would be wrong for at least one of them.
TEST(ActivityPlayed, TheLegacyListGoesByTheServersHour)
{
    for (const auto& [hour, running] : {std::pair(8, "104|Sabah Avı|Sürüyor"), {20, "106|Akşam Baskını|Sürüyor"}}) {
        ServerWall wall;
        wall.Now = DateTime(2026, 11, 15, hour, 30);
        PlayedGame game({.LegacyHud = true, .Enters = false, .Season = false});
        wall.Enter(game);
        game.Press(Engine::Key::Slash);
        game.Wait(0.5f);
        EXPECT_TRUE(Base::Contains(game.Ui->Activity->RowsText, running)) << game.Ui->Activity->RowsText;
    }
}

TEST(ActivityPlayed, TheLegacyAssistantGivesEachGiftOnce)
{
    PlayedGame game({.Level = 25, .LegacyHud = true});
    ZelkAssistantUi& window = *game.Ui->Assistant;
    // Presses a button of the window and waits for the answer. The message box is put away
    // afterwards, so that it cannot lie over the next button.
    const auto use = [&](const std::string& button) {
        game.Click("YardimciPenceresi/" + button);
        game.Settle();
        game.Wait(0.2f);
        ZelkMsgBallUi::HideBox();
    };
    game.Click("BN_ZhuShou");
    game.Settle();
    game.Wait(0.2f);
    const int64_t money = MoneyOf(game);
    use("Günlük maaşı al");
    const int64_t paid = MoneyOf(game);
    EXPECT_GT(paid, money);
    // The second press is let through by the window but must pay nothing: the money stays at what
    // the first one left.
    use("Günlük maaşı al");
    EXPECT_EQ(MoneyOf(game), paid);
    use("Günlük hediyeyi al");
    EXPECT_FALSE(Base::Contains(window.StateText(), "alınabilir")) << window.StateText();

    use("Çevrimiçi ödülü başlat");
    // The prize becomes ready only after some time online, hence the longer limit.
    game.Until("the prize", [&] { return Base::Contains(window.StateText(), "hazır"); }, 120);
    // Emptied first, so that a text found below can only come from taking the prize.
    window.LastResult.clear();
    use("Ödülü al");
    EXPECT_NE(window.LastResult, "");
}

// The local clock says Sunday, 22:30, and the server's message says Monday, 1:30. The client has
// to go by the message, or activity 108, which runs on Mondays, could not be selected.
TEST(ActivityPlayed, TheDayIsTheServersInAnotherTimeZone)
{
    ServerWall wall;
    wall.Now = DateTime(2026, 11, 15, 22, 30);    // Sunday here, and three hours later Monday there
    PlayedGame game;
    // The year counts from 1900 and the month from 0, so 126, 10, 16 is 16 November 2026.
    Hear(game, {Protocol::Game::FmiCmd::FMI_STOC_SYNCHRONIZATION, 1, 0, 0,
                Protocol::Game::ArchiveExtensions::Pack(126, 10, 16, 1, 30, 0)});
    game.Ui->Activity->Select(108);    // of Mondays
    game.Wait(0.2f);
    EXPECT_EQ(ZelkW5ActivityUi::Instance->SelectedId, 108);
    EXPECT_TRUE(Base::Contains(ZelkW5ActivityUi::Instance->ClockText(), "1:30")) << ZelkW5ActivityUi::Instance->ClockText();
}

// Walks down the assistant's rows: pay, schedule, dungeon, master. Below the level the radar
// button opens a piece of information instead of the window, so the level is raised on the server
// before the second press.
TEST(ActivityPlayed, TheAssistantWaitsForTheLevelAndLeadsOn)
{
    PlayedGame game;
    const auto window = ZelkW5AssistantUi::Instance;
    window->RadarClick();
    EXPECT_TRUE(window->InfoOpen() && !window->Open());
    game.Press(Engine::Key::Escape);
    game.OnServer([](Server::Player& player) { player.SetLevel(25); });
    // The message gives 2 for scene 38, and the row has to show it as 2/4.
    Hear(game, Protocol::Game::DungeonMessages::FbInfoList({{0, 38, 2}}));
    window->RadarClick();
    game.Wait(0.2f);
    EXPECT_EQ(window->RowNum(window->Dungeon), "2/4");
    game.Until("the day's pay", [&] { return window->RowCanPress(window->Pay); }, 3);
    game.Click(*window->RowButton(window->Pay)->Rect());
    game.Until("it is taken", [&] { return window->RowPic(window->Pay) == "YiLingQu"; }, 3);
    ZelkMsgBallUi::HideBox();
    // The schedule is in order of beginning, so its last place holds the activity that begins
    // last.
    window->PressSchedule(int32_t(window->Schedule().size()) - 1);
    EXPECT_EQ(ZelkW5ActivityUi::Instance->SelectedId, 142);    // begins last
    game.Press(Engine::Key::Escape);
    game.Wait(0.5f);
    game.Click(*window->RowButton(window->Dungeon)->Rect());
    AnswerYes(game);
    game.Until("the town", [&] { return game.Client->SceneId == 1 && game.Client->InTheWorld(); });
    window->RadarClick();
    game.Wait(0.5f);
    game.Click(*window->RowButton(window->Master)->Rect());
    AnswerYes(game);
    game.Until("the master's village", [&] { return game.Client->SceneId == 31; });
    // The scene alone does not prove the journey; he must also stand within 4 of the master's
    // place.
    game.OnServer([](Server::Player& player) { EXPECT_LT(player.DistanceTo(249, 132), 4); });
}

// The whole way through one dungeon: card, question, entry, two waves, exit and prize. The legacy
// round also wears the pass, so the two rounds check both windows and both prizes.
TEST(ActivityPlayed, ADungeonFromItsCardToTheWayOut)
{
    for (const bool legacy : {false, true}) {
        SCOPED_TRACE(legacy);
        const bool withPass = legacy;    // a season would put its own cards in place of the W5 ones
        PlayedGame game({.LegacyHud = legacy, .Season = withPass});
        if (withPass)
            game.Command(".plat ver");
        game.Command(".money 1000");    // the fee
        // Read before the fee of 1000 is taken, so the difference at the end is the prize less the
        // fee: 5000 - 1000 = 4000, and 500 more with the pass.
        const int64_t money = MoneyOf(game);
        game.Command(".fb");
        game.Wait(0.5f);
        if (legacy) {
            game.Click("ZindanPenceresi/Satir0");
            game.Click("ZindanPenceresi/Gir");
            ASSERT_TRUE(ZelkMsgBallUi::AnswerPending(true));
        } else {
            game.Click("Kart_1/BN_ENTER");
            AnswerYes(game);
        }
        game.Until("the dungeon", [&] { return game.Client->SceneId == 38 && game.Client->InTheWorld(); });
        EXPECT_FALSE(game.Ui->Dungeon->Open());
        // One of the day's two entries is used up by now.
        EXPECT_EQ(game.Modules().Dungeon->RemainingToday(38, 0), 1);
        SlayAllNear(game);
        if (!legacy) {
            // The W5 windows announce the second wave with a sign. It has to have come and gone
            // before the chief is slain.
            game.Until("the danger", [] { return ZelkW5DangerPanelUi::Instance->EffectPlaying(); }, 3);
            game.Until("its sign's end", [] { return !ZelkW5DangerPanelUi::Instance->Shown(); }, 6);
        }
        SlayAllNear(game);
        game.Until("the way out", [&] { return game.Client->SceneId == 31; });
        EXPECT_EQ(MoneyOf(game) - money, withPass ? 4500 : 4000);
    }
}

// The wall goes from 17:59 to 23:59, where one entry is left, and then to 0:59, where both are
// back. So it is midnight that counts, and not the hours since the entry.
TEST(ActivityPlayed, ADungeonsEntriesAreNewEachDay)
{
    ServerWall wall;
    PlayedGame game({.Enters = false, .Season = false});
    wall.Enter(game);
    game.Command(".money 1000");
    auto& dungeons = *game.Modules().Dungeon;
    std::string why;
    ASSERT_TRUE(Taken(dungeons.PanelEnter(1, 38), why)) << why;
    game.Until("the dungeon", [&] { return game.Client->SceneId == 38 && game.Client->InTheWorld(); });
    game.Command(".fbleave");
    game.Until("the way out", [&] { return game.Client->SceneId == 31 && game.Client->InTheWorld(); });
    for (const auto& [hours, left] : {std::pair(6, 1), {1, 2}}) {    // it is a minute to six in the evening
        wall.Now = wall.Now.AddMinutes(hours * 60);
        game.Command(".fb");
        game.Settle();
        EXPECT_EQ(dungeons.RemainingToday(38, 0), left);
    }
}

// Looks at the server's monsters and not at the client's: two bandits of one level first, and
// after their death a single chief of a higher one.
TEST(ActivityPlayed, ADungeonsBanditsAreOfAboutItsLevel)
{
    const struct {
        int32_t Row, Scene, Bandits, Chief;    // and their levels
    } cases[] = {{2, 30, 25, 28}, {9, 78, 50, 54}};
    PlayedGame game({.Level = 55});
    const auto levelsNear = [&] {
        std::vector<int32_t> levels;
        game.OnServer([&](Server::Player& player) {
            for (const Server::Monster* const monster : player.World.All<Server::Monster>())
                if (!monster->Dead && monster->DistanceTo(player) < 20)
                    levels.push_back(monster->What.Level);
        });
        return levels;
    };
    game.Command(".money 10000");
    for (const auto& c : cases) {
        std::string why;
        ASSERT_TRUE(Taken(game.Modules().Dungeon->PanelEnter(c.Row, c.Scene), why)) << why;
        game.Until("the dungeon", [&] { return game.Client->SceneId == c.Scene && game.Client->InTheWorld(); });
        // Round brackets matter here: they make two elements of this level, while braces would
        // make a list of the number 2 and the level.
        EXPECT_EQ(levelsNear(), std::vector(2, c.Bandits));
        SlayAllNear(game);
        EXPECT_EQ(levelsNear(), std::vector(1, c.Chief));
        // The team's way back has to be complete, with the player in the world again, before the
        // next dungeon can be asked for.
        game.Command(".fbleave");
        game.Until("the way out", [&] { return game.Client->SceneId == 31 && game.Client->InTheWorld(); });
    }
}

// The dungeon's countdown must go when he wakes in the city, and a new visit must be possible. The
// 2000 pay the fee of 1000 twice.
TEST(ActivityPlayed, WhoRevivesInTheCityHasNoTimeLeftInHisDungeon)
{
    PlayedGame game;
    game.Command(".money 2000");
    std::string why;
    ASSERT_TRUE(Taken(game.Modules().Dungeon->PanelEnter(1, 38), why)) << why;
    const auto& running = game.Modules().Countdowns->Items;
    game.Until("the dungeon", [&] { return game.Client->SceneId == 38 && game.Client->InTheWorld(); });
    EXPECT_EQ(running.size(), 1u);
    game.Command(".die");
    game.Until("the way to the city", [] { return ZelkW5ReliveUi::Instance->Unlocked(); }, 15);
    // The city's button is locked for a while after death, which is what the wait above is for.
    game.Click(*Engine::Ui::Box::Of(ZelkW5ReliveUi::Instance->ButtonOf("city")->MyNode()));
    game.Until("the city", [&] { return game.Client->SceneId == 1 && game.Client->InTheWorld(); });
    game.Until("no time left", [&] { return running.empty(); }, 3);
    ASSERT_TRUE(Taken(game.Modules().Dungeon->PanelEnter(1, 38), why)) << why;
    game.Until("the dungeon again", [&] { return game.Client->SceneId == 38 && game.Client->InTheWorld(); });
    game.OnServer([](Server::Player& player) {
        // Monsters of other scenes live in the same world, so only those of his own scene are
        // counted: the two of the first wave.
        EXPECT_EQ(std::ranges::count(player.World.All<Server::Monster>(), player.Scene, &Server::Monster::Scene), 2);
    });
}

// Bora leads and the played character, Alp, is the member. They enter twice, and each has money
// for two fees.
TEST_P(ActivityInBoth, AMemberWhoAgreesEntersWithHisLeader)
{
    const bool legacy = GetParam();
    Systems::ZelkSystemSet& leader = game.Join("Bora");
    for (const char* name : {"Alp", "Bora"})
        game.OnServer([](Server::Player& player) { player.Who.Money = 2'000; }, name);
    std::string why;
    // Stays subscribed for the whole test and says yes to the invitation as soon as it arrives.
    const auto invited = game.Modules().Team->AskReceived.Subscribe(
        [&](const Social::ZelkTeamAsk& ask) { EXPECT_TRUE(Taken(game.Modules().Team->Answer(ask, true), why)) << why; });
    // The leader's client must have seen Alp, or it has no player of that name to invite.
    game.Until("sight", [&] { return leader.Link.FindPlayer("Alp") != 0; });
    ASSERT_TRUE(Taken(leader.Team->InvitePlayer("Alp"), why)) << why;
    game.Until("a team", [&] { return leader.Team->InTeam(); });
    // The leader asks, and nobody goes in before the member has agreed; therefore the leader must
    // still be outside while the question stands. In the second round the member is already in
    // scene 38, and the wait rests on the leader's arrival.
    const auto enterTogether = [&] {
        ASSERT_TRUE(Taken(leader.Dungeon->PanelEnter(1, 38), why)) << why;
        game.Until("the question",
                   [&] { return legacy ? game.Ui->Dungeon->AskOpen() : ZelkW5DungeonUi::Instance->AskModalShown(); });
        EXPECT_NE(leader.Link.Scene, 38);
        legacy ? game.Click("ZindanOnayi/Kabul") : AnswerYes(game);
        game.Until("both inside", [&] {
            return game.Client->SceneId == 38 && game.Client->InTheWorld() && leader.Link.Scene == 38 && leader.Link.InWorld;
        });
    };
    enterTogether();

    // The leader has fallen and tries again. Who agrees inside the old one is taken out of the new one all the same.
    leader.Link.Say(".goto 1", 1);
    game.Until("the leader in the city", [&] { return leader.Link.Scene == 1 && leader.Link.InWorld; });
    enterTogether();
    for (int wave = 0; wave < 2; wave++)
        SlayAllNear(game);
    // Each returns to where he came from. The leader went in from the city, scene 1; the member's
    // place is still the village of his first entry, and not the old dungeon.
    game.Until("the way home", [&] { return game.Client->SceneId == 31 && leader.Link.Scene == 1; });
}

// Bora leads, while Alp and Can are both asked. Can declines first, and Alp agrees to a question
// that the server has already closed.
TEST(ActivityPlayed, WhoAgreesAfterAnotherHasDeclinedIsToldThatItIsOver)
{
    PlayedGame game;
    Systems::ZelkSystemSet &leader = game.Join("Bora"), &other = game.Join("Can");
    for (const char* name : {"Alp", "Bora", "Can"})
        game.OnServer([](Server::Player& player) { player.Who.Money = 2'000; }, name);
    for (const char* line : {".fbteam Alp", ".fbteam Can"})
        leader.Link.Say(line, 1);
    game.Until("a team", [&] { return game.Modules().Team->InTeam() && other.Team->InTeam(); });
    std::string why;
    ASSERT_TRUE(Taken(leader.Dungeon->PanelEnter(1, 38), why)) << why;
    game.Until("both questions", [&] { return ZelkW5DungeonUi::Instance->AskModalShown() && other.Dungeon->PendingAsk; });
    ASSERT_TRUE(Taken(other.Dungeon->Answer(false), why)) << why;
    // The server must have dealt with the refusal before Alp answers, or his yes could come first.
    game.Settle();
    AnswerYes(game);
    game.Settle();
    EXPECT_EQ(ZelkUiNotify::Recent().back().Text, "Bu istek sona erdi.");
}

// Here Alp himself leads and asks, but is gone from the game when Bora agrees. Bora goes in alone,
// and Alp comes back without having been inside.
TEST(ActivityPlayed, ALeaderWhoNeverEnteredHasNoPartInTheVictory)
{
    PlayedGame game;
    Systems::ZelkSystemSet& member = game.Join("Bora");
    for (const char* name : {"Alp", "Bora"})
        game.OnServer([](Server::Player& player) { player.Who.Money = 1'000; }, name);
    game.Command(".fbteam Bora");
    game.Until("a team", [&] { return game.Modules().Team->InTeam(); });
    // Both sums are read before the fee. Bora must end above his, so his prize is more than the
    // fee; Alp must end at exactly his, so he neither paid nor won.
    const int64_t leaders = MoneyOf(game), members = MoneyOf(game, "Bora");
    std::string why;
    ASSERT_TRUE(Taken(game.Modules().Dungeon->PanelEnter(1, 38), why)) << why;
    game.Until("the question", [&] { return member.Dungeon->PendingAsk != nullptr; });
    game.Leave();
    ASSERT_TRUE(Taken(member.Dungeon->Answer(true), why)) << why;
    game.Until("the member inside", [&] { return member.Link.Scene == 38; });
    game.Enter();
    for (int wave = 0; wave < 2; wave++)
        SlayAllNear(game, "Bora");
    EXPECT_GT(MoneyOf(game, "Bora"), members);
    EXPECT_EQ(MoneyOf(game), leaders);
}

// Alp enters with the team, loses his connection, and Bora ends the dungeon without him. The prize
// is kept for him and paid when he enters again.
TEST(ActivityPlayed, WhoHasLostTheLineGetsHisPrizeWhenHeIsBack)
{
    PlayedGame game({.Season = false});
    Systems::ZelkSystemSet& leader = game.Join("Bora");
    for (const char* name : {"Alp", "Bora"})
        game.OnServer([](Server::Player& player) { player.Who.Money = 2'000; }, name);
    leader.Link.Say(".fbteam Alp", 1);
    game.Until("a team", [&] { return leader.Team->InTeam(); });
    std::string why;
    ASSERT_TRUE(Taken(leader.Dungeon->PanelEnter(1, 38), why)) << why;
    AnswerYes(game);
    game.Until("both inside", [&] { return game.Client->SceneId == 38 && game.Client->InTheWorld() && leader.Link.Scene == 38; });
    game.Leave();
    for (int wave = 0; wave < 2; wave++)
        SlayAllNear(game, "Bora");
    // The first round finds the prize at once: 2000 - 1000 + 5000 = 6000. The second enters again
    // and must find the same sum, or the prize would have been paid twice. Client and server are
    // both asked.
    for (const char* when : {"at once", "only once"}) {
        game.Enter();
        EXPECT_EQ(Items::ZelkInventory::Instance->Money, 6'000) << when << ": the fee of 1000 back, and 4000 more";
        EXPECT_EQ(MoneyOf(game), 6'000) << when;
        game.Leave();
    }
}

// The dungeon costs 3000, so each of the two is left with 17000 of 20000. When the team is
// dissolved, both are taken back to the village and the leader's client notes one closed scene.
TEST(ActivityPlayed, ATeamsDungeonTakesEachOnesFeeAndClosesWithTheTeam)
{
    PlayedGame game({.Level = 30});
    Systems::ZelkSystemSet& leader = game.Join("Bora", 2, 30);
    for (const char* name : {"Alp", "Bora"})
        game.OnServer([](Server::Player& player) { player.Who.Money = 20'000; }, name);
    leader.Link.Say(".fbteam Alp", 1);
    game.Until("a team", [&] { return leader.Team->InTeam(); });
    std::string why;
    ASSERT_TRUE(Taken(leader.Dungeon->PanelEnter(3, 10), why));
    game.Until("the question", [] { return ZelkW5DungeonUi::Instance->AskModalShown(); });
    AnswerYes(game);
    game.Until("both inside", [&] { return game.Client->SceneId == 10 && leader.Link.Scene == 10; });
    for (const char* name : {"Alp", "Bora"})
        game.OnServer([](Server::Player& player) { EXPECT_EQ(player.Who.Money, 17'000u); }, name);
    leader.Link.Say(".fbteam off", 1);
    game.Until("both outside", [&] { return game.Client->SceneId == 31 && leader.Link.Scene == 31; });
    EXPECT_EQ(leader.Dungeon->ClosedScenes.size(), 1u);
}

// The talk is to open the same window that other tests reach by a command, in both generations of
// the interface.
TEST_P(ActivityInBoth, TheMasterOfTheFestivalOpensTheDungeons)
{
    AskTheMaster(game, Server::Festival::ForDungeons);
    game.Until("the window", [&] { return game.Ui->Dungeon->Open(); }, 3);
}

// Two questions arrive one after the other, with the numbers 1 and 2. The second takes the place
// of the first, and the answer must go to it alone.
TEST(ActivityPlayed, OnlyTheNewestQuestionOfATeamIsAskedAndNotByEnter)
{
    PlayedGame game;
    const auto& asks = game.Modules().Dungeon->Asks;
    game.Ui->Dungeon->Toggle();
    game.Wait(0.5f);
    game.Ui->Items->ToggleBag();
    Hear(game, Protocol::Game::DungeonMessages::Ask({{}, 1, 1, 80, "Eski"}));
    // The name holds characters that mean something to a formatter and must be shown as they are.
    Hear(game, Protocol::Game::DungeonMessages::Ask({{}, 1, 2, 80, "A%s&001"}));
    game.Wait(0.5f);
    ASSERT_TRUE(ZelkW5DungeonUi::Instance->AskModalShown());
    EXPECT_TRUE(Base::Contains(ZelkW5Modal::Current->text->ShownText(), "A%s&")) << ZelkW5Modal::Current->text->ShownText();
    game.Press(Engine::Key::Return);
    // Enter may serve other things, such as the chat, so it must leave the question open; the
    // click does answer it.
    EXPECT_FALSE(asks.at(1)->Answered);
    AnswerYes(game);
    game.Wait(0.2f);
    EXPECT_EQ(asks.at(1)->Accepted, true);
    EXPECT_FALSE(asks.at(0)->Answered || ZelkW5Modal::IsOpen());
    EXPECT_FALSE(game.Ui->Dungeon->Open());    // whatever lies above it
}

// Follows three carts: one stops because its owner stays behind and goes on to its end when he
// walks there, one is deleted on its way, and one is robbed.
TEST_P(ActivityInBoth, ACartWaitsForItsOwnerAndArrivesOrIsLost)
{
    ZelkEscortUi& box = *game.Ui->Escort;
    game.Command(".eskort yarat");
    game.Until("the box", [&] { return Base::Contains(box.BoxText(), "Lonca kervanı: Alp"); });
    EXPECT_TRUE(Base::Contains(box.LabelOf(game.Modules().Escort->MyCarts().at(0)->Crid), "lonca kervanı"));
    game.Until("waiting", [&] { return box.LastStatus == "sahip uzaklaştı, araba durdu"; });
    std::string why;
    ASSERT_TRUE(Taken(game.Client->RequestMoveTo(Game::Errand::Walk, {238, 0, 82}), why)) << why;
    // The box has to be empty as well, since a cart that has arrived has nothing more to show.
    game.Until("delivery", [&] { return box.LastStatus == "araba vardı" && box.BoxText().empty(); });
    game.Command(".eskort yarat");
    game.Until("the next one's box", [&] { return Base::Contains(box.BoxText(), "Durum: yolda"); });
    // Removes the second cart before the next is made, so that the loss below can only be that of
    // the third.
    game.Command(".eskort sil");
    game.Command(".eskort yarat 90030 0 0 1");
    game.Until("loss", [&] { return box.LastStatus == "araba soyuldu"; });
}

TEST(ActivityPlayed, ATeamsCartStopsWhileItIsStruckAndPaysAllItsGuards)
{
    PlayedGame game;
    const Escort::ZelkEscort& mate = *game.Join("Bora").Escort;
    // Makes a condition for Until: the mate has heard this text exactly once, so a message that is
    // sent twice is noticed too.
    const auto heard = [&](uint32_t text) { return [&mate, text] { return std::ranges::count(mate.Rolls, text) == 1; }; };
    game.Command(".fbteam Bora");
    game.Command(".eskort yarat 90281");
    const int64_t money = MoneyOf(game, "Bora");
    game.Until("the mate's task", [&] { return mate.TeamTasks.contains(3876) && mate.CartOf(90281); });
    // Bora strikes the cart himself, with little damage: the cart must stop, but not be destroyed.
    game.OnServer([&](Server::Player& bora) { bora.Hit(*bora.World.Find<Server::Fighter>(mate.CartOf(90281)->Crid), 5); },
                  "Bora");
    game.Until("the blow", heard(12880));
    game.Until("going on", heard(12881));
    game.Command(".eskort son");
    game.Command(".eskort git");
    game.Until("delivery", heard(12876));
    game.Settle();
    // Read directly after the delivery, because the finished task is taken from the mate's list a
    // little later, as the last line expects.
    EXPECT_EQ(mate.TeamTasks.at(3876), 10);
    EXPECT_EQ(MoneyOf(game, "Bora") - money, 3000);
    game.Until("the task's end", [&] { return !mate.TeamTasks.contains(3876); });
}

// The team is dissolved first and the leader leaves after it. The mate must still be told of the
// end, although he no longer belongs to the cart's team.
TEST(ActivityPlayed, ATeamsCartGoesWithTheLeaderWhoLeavesTheGame)
{
    PlayedGame game;
    const Escort::ZelkEscort& mate = *game.Join("Bora").Escort;
    game.Command(".fbteam Bora");
    game.Command(".eskort yarat 90281");
    game.Until("the mate's task", [&] { return mate.TeamTasks.contains(3876) && mate.CartOf(90281); });
    game.Command(".fbteam off");
    game.Leave();
    game.Until("its end", [&] { return !mate.TeamTasks.contains(3876) && !mate.CartOf(90281); });
}

// The three hours share one starting sum: before the raid a chief pays nothing, at 18:10 the first
// one pays 3000, and at 18:20 another adds nothing to it.
TEST(ActivityPlayed, TheFirstChiefOfAnEveningRaidPays)
{
    PlayedGame game;
    const int64_t money = MoneyOf(game);
    for (const auto& [hour, paid] : {std::pair("17:50", 0), {"18:10", 3000}, {"18:20", 3000}}) {
        game.Command(Base::Format(".etkinlik saat {0}", hour));
        game.OnServer([](Server::Player& player) {
            constexpr uint32_t chief = 12004;
            const Server::Kind& kind = *player.World.Rows.FindKind(chief);
            // The chief is made on the spot where the player stands, so the test does not depend
            // on when the server would bring one.
            player.Hit(player.World.Add<Server::Monster>(player.Scene, player.X, player.Z, kind, /*returns*/ false), 1e6f);
        });
        EXPECT_EQ(MoneyOf(game) - money, paid) << hour;
    }
}

// The request itself goes through each time; the server decides. So the result is read from InExam
// after Settle: not yet at 15:59, yes at 16:00:20, and no longer after twenty answers.
TEST(ActivityPlayed, TheExamAdmitsInItsHourUntilTheDaysAnswersAreGiven)
{
    PlayedGame game;
    KeJu::ZelkKeJu& exam = *game.Modules().KeJu;
    for (const auto& [command, admitted] :
         {std::pair{".keju saat 15:59", false}, {".keju saat 16:00:20", true}, {".keju sayi 20", false}}) {
        std::string why;
        game.Command(command);
        EXPECT_TRUE(Taken(exam.AcceptInvite(), why)) << why;
        game.Settle();
        EXPECT_EQ(exam.InExam, admitted) << command;
        exam.Quit();
    }
}

// Sits the exam three times and ends it in different ways. The questions already asked have to be
// remembered both when he stands up and when he leaves the game.
TEST(ActivityPlayed, WhoLeavesTheExamIsNotAskedTheSameAgain)
{
    PlayedGame game;
    const auto leaveTheGame = [&] {
        game.Leave();
        game.Enter();
    };
    const auto sitDown = [&] {
        std::string why;
        game.Command(".keju davet");
        EXPECT_TRUE(Taken(game.Modules().KeJu->AcceptInvite(), why)) << why;
        game.Settle();
        return game.Modules().KeJu->InExam;
    };
    std::set<int32_t> asked;
    for (const char* end : {"he stands up", "he leaves the game", "his last sitting"}) {
        ASSERT_TRUE(sitDown()) << end;
        game.Until("a question", [&] { return bool(game.Modules().KeJu->Current()); });
        // The set tells whether the number is new: insert gives false for a question he has had
        // before.
        EXPECT_TRUE(asked.insert(game.Modules().KeJu->CurrentQid).second) << end;
        // The set's size is the number of the sitting, so the second one ends by leaving the game
        // and the others by standing up.
        if (asked.size() == 2)
            leaveTheGame();
        else
            game.Modules().KeJu->Quit();
        game.Settle();
    }
    // The day's count must survive leaving the game as well, so he goes out and comes in before
    // the last try.
    game.Command(".keju sayi 20");
    leaveTheGame();
    EXPECT_FALSE(sitDown()) << "he has given the day's answers";
}

// The sum grows to 3000, 6000 and 9000 and stays there on the fourth journey, which is still
// allowed but pays nothing.
TEST(ActivityPlayed, TheMastersCaravanGoesFarAndPaysThreeTimesADay)
{
    PlayedGame game;
    const int64_t money = MoneyOf(game);
    const Escort::ZelkEscort& escort = *game.Modules().Escort;
    for (int32_t journey = 1; journey <= 4; journey++) {
        // The cart's journey ends more than 100 away, so each round first goes back to the master
        // to speak with him.
        game.Command(".tp 233 104");
        game.Wait(1);
        AskTheMaster(game, Server::Festival::ForEscort);
        game.Until("the cart", [&] { return !escort.MyCarts().empty(); });
        game.Command(".eskort son");
        game.Command(".eskort git");
        game.OnServer([](Server::Player& player) { EXPECT_GT(player.DistanceTo(233, 104), 100); });
        game.Until("its end", [&] { return escort.MyCarts().empty(); });
        EXPECT_EQ(MoneyOf(game) - money, 3000 * std::min(journey, 3));
    }
}

// Of three questions the first is answered rightly with double points, the second wrongly, and the
// third is left until its time is over. That makes a score of 20 and two entries in the log.
TEST_P(ActivityInBoth, AnExamFromTheInvitationToTheScore)
{
    const KeJu::ZelkKeJu& exam = *game.Modules().KeJu;
    game.Command(".keju soru 3");
    game.Command(".keju davet");
    game.Click("Davet/Tamam");
    game.Until("the first question", [&] { return bool(exam.Current()); });
    game.Wait(0.1f);
    game.Click("SinavPenceresi/Kullan");    // double points, the first of the helps
    game.Until("the help", [&] { return exam.UsedDoubleThisQuestion; });
    ZelkW5Esc::CloseWindows();    // as who agrees to a dungeon does
    // Windows that are closed together with others must not bring up the question whether to leave
    // the exam; the Escape key alone does so.
    EXPECT_FALSE(ZelkKeJuUi::Instance->QuitConfirmOpen());
    // The first press opens the question and the second puts it away again, with the exam still
    // going on.
    for (const bool asksToLeave : {true, false}) {
        game.Press(Engine::Key::Escape);
        game.Frame();
        EXPECT_EQ(ZelkKeJuUi::Instance->QuitConfirmOpen(), asksToLeave);
    }
    for (const bool right : {true, false}) {
        // The old question stays current for a while after its answer, so the wait also asks for
        // one not yet answered.
        game.Until("a question", [&] { return exam.Current() && !exam.AnsweredCurrent; });
        game.Wait(0.1f);
        EXPECT_FALSE(ZelkKeJuUi::Instance->QuestionShown().starts_with('#'));
        const int32_t option = exam.Answers().Raw(exam.CurrentQid);
        // Options count from 1 and buttons from A, so option 3 is C. For a wrong answer the
        // remainder by 2 is used: 1 gives B, 2 gives A, 3 gives B and 4 gives A, which is another
        // button each time.
        game.Click(Base::Format("SinavPenceresi/{0}", char('A' + (right ? option - 1 : option % 2))));
    }
    game.Until("the last question's time", [&] { return exam.GameOver; });
    EXPECT_EQ(exam.TotalScore, 20);
    EXPECT_EQ(exam.AnswerLog.size(), 2u);
    EXPECT_FALSE(ZelkKeJuUi::Instance->Open());
}

// Runs at the size of a wide phone, with margins of 66 and 30 given on the command line. Both the
// exam's window and the question whether to leave must lie wholly within what these margins leave
// over.
TEST(ActivityOnAPhone, TheExamAndItsLastQuestionKeepClearOfTheNotch)
{
    PlayedGame game({.Phone = true,
                     .Arguments = {"-zelkMobileMul", "1.87", "-zelkGuvenliAlan", "66,0,0,30"},
                     .Screen = Engine::Vec2{1280, 576}});
    game.Command(".keju davet");
    game.Play(SelfTests::Hands::Tap("Davet/Tamam"));
    game.Until("a question", [&] { return game.Modules().KeJu->Current(); });
    game.Wait(1);
    // Tapping the cross asks first, so both panels are there to be measured together.
    game.Play(SelfTests::Hands::Tap("SinavPenceresi/X"));
    game.Wait(1);
    for (const char* panel : {"SinavPenceresi", "CikisOnayi"}) {
        const Engine::Rect at = ZelkW5Mobil::ScreenRect(&game.See(panel), game.Ui->UiCamera()), safe = ZelkW5Mobil::SafeArea();
        EXPECT_TRUE(at.X >= safe.X && at.Y >= safe.Y && at.Right() <= safe.Right() && at.Top() <= safe.Top())
            << panel << at.Top();
    }
    game.Play(SelfTests::Hands::Tap("CikisOnayi/Tamam"));
    game.Settle();
    EXPECT_FALSE(game.Modules().KeJu->InExam);
}

// Fetches the pot from the master, fills it, and hands it in to him by the same option of his
// talk.
TEST_P(ActivityInBoth, TheGhostPotFillsAndIsHandedIn)
{
    using Ghost::ZelkGhostPot;
    const ZelkGhostPot& pot = *game.Modules().GhostPot;
    AskTheMaster(game, Server::Festival::ForGhostPot);
    ASSERT_TRUE(pot.Jar());
    // Starts the pot just short of its end, so that a few monsters are enough.
    game.Command(".hayalet adet 1000");
    game.OnServer([](Server::Player& player) {
        for (const float aside : {1.0f, 2.0f, 3.0f})
            player.World.Add<Server::Monster>(player.Scene, player.X + aside, player.Z - 3, *player.World.Rows.FindKind(12001));
    });
    SlayAllNear(game);
    game.Wait(0.5f);
    // Three monsters fall, but the count goes from 1000 to 1001 alone: the pot is full then and
    // takes no more. FullCount confirms that it was filled once.
    EXPECT_EQ(std::pair(ZelkGhostPot::Souls(pot.Jar()), ZelkGhostPot::Exp(pot.Jar())), std::pair(1001, 14));
    EXPECT_EQ(pot.FullCount, 1);
    EXPECT_FALSE(Base::Contains(game.Ui->Chat->LogText(), "toplam: 1002")) << "a soul is no new pot";
    EXPECT_TRUE(Base::Contains(game.Ui->Chat->LogText(), pot.RollTexts.back())) << pot.RollTexts.back();
    AskTheMaster(game, Server::Festival::ForGhostPot);
    // He has one pot again, and it is empty; the full one is gone.
    ASSERT_EQ(pot.Jars().size(), 1u);
    EXPECT_EQ(ZelkGhostPot::Souls(pot.Jar()), 0);
}

// Two effects of the pass are measured, a fifth more experience and a lower fare. The kill without
// the pass must come first, because the pass stays once it is given.
TEST(ActivityPlayed, ThePassRaisesWhatMonstersGiveAndLowersTheFare)
{
    PlayedGame game({.Level = 40});
    const auto expOfAKill = [&] {
        int64_t gained = 0;
        game.OnServer([&](Server::Player& player) {
            const int64_t before = player.Who.Exp;
            // A new monster of the same kind for each kill, at the player's own place, makes the
            // two gains comparable.
            player.Hit(player.World.Add<Server::Monster>(player.Scene, player.X, player.Z, *player.World.Rows.FindKind(12001)),
                       1e6f);
            gained = player.Who.Exp - before;
        });
        return gained;
    };
    const int64_t plain = expOfAKill();
    game.Command(".plat ver");
    game.Command(".money 10000");
    // In whole numbers, rounded down: 12 for each 10 without the pass.
    EXPECT_EQ(expOfAKill(), plain * 12 / 10);
    const int64_t money = MoneyOf(game);
    game.Modules().AutoPath->ActivityTransport(31, 200, 120);
    game.Settle();
    // The journey costs 1250 with the pass; the one in the legacy list's test, made without it,
    // costs 2500.
    EXPECT_EQ(money - MoneyOf(game), 1250);
}
