/*
 * Plays guild life through the windows, by clicks, keys and typed text, and checks the outcome in
 * the window's text, in the client's guild module or in the server's own records. PlayedGuild adds
 * the recurring steps to PlayedGame: talking to the scribe, being invited, being approved. Joined
 * players act through their modules, not through windows. Requests are answered later, so a step
 * that depends on an answer waits with Until or Settle before it checks. Tests with LegacyHud work
 * on the older window, the others on the W5 windows through their Instance.
 */
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Server/Core/GameServer.h"
#include "Server/Guild/Guilds.h"
#include "Stage/PlayedGame.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkW5CorpsNpcUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Base::Contains;
using Engine::Key;
using Social::ZelkGuild;

namespace {

// Inherits the constructors, so a test sets level, company, phone or HUD by the same named options
// as with PlayedGame. The helpers build on each other: Pick and Confirm end in Use, and
// OpenRegister starts with TalkToScribe.
struct PlayedGuild : PlayedGame {
    using PlayedGame::PlayedGame;

    ZelkGuild& Guild() { return *Modules().Guild; }
    void Use(std::string_view path, int button = 0)    // after the pause in which a new box takes no clicks
    {
        Wait(0.5f);
        Click(path, button);
        Settle();
    }
    // Clicks the first row whose text contains the name. A missing row is passed over, not taken
    // for the end of the list. With no match the loop stops at i = 31 and clicks Liste/Satir31, so
    // it can't run forever.
    void Pick(std::string_view name, int button = 0)
    {
        Wait(0.5f);
        for (int i = 0;; i++)
            if (const std::string row = "Liste/Satir" + std::to_string(i); i > 30 || (Find(row) && Contains(Read(row), name)))
                return Use(row, button);
    }
    void TalkToScribe()
    {
        // Each node among the client's NPCs has to carry a ZelkNpc, as the pointer is used
        // unchecked. The loop doesn't stop at the first scribe it finds.
        for (const auto& [crid, node] : Client->Npcs)
            if (const auto npc = node->Find<Game::ZelkNpc>(); npc->excelId == Server::Guilds::Scribe)
                EXPECT_TRUE(Taken(Client->TalkTo(npc), Why)) << Why;
        // TalkTo only sends the wish to talk. The dialog counts as open once the client has the
        // NPC's id, and an option selected earlier would have no dialog to go to.
        Until("the talk", [&] { return Client->DialogNpcCrid != 0; });
    }
    void OpenRegister()
    {
        TalkToScribe();
        Client->SelectDialog(0);
        // An open window isn't enough: callers click rows straight away, so the list must have at
        // least one.
        Until("the list", [] { return ZelkW5CorpsNpcUi::Instance->Open() && ZelkW5CorpsNpcUi::Instance->RowCount() > 0; });
    }
    void BeTakenIn(ZelkGuild& guild)    // who accepts an invitation has applied: the guild still has to approve
    {
        // The comma operator makes each poll ask for the applications again before it looks at the
        // list, so one that reaches the server late is still found.
        Until("the application", [&] { return guild.QueryApplies(), !guild.Applies.empty(); });
        EXPECT_TRUE(Taken(guild.Approve(Guild().SelfGid()), Why)) << Why;
        Until("joined", [&] { return Guild().InGuild(); });
    }
    void Confirm() { Use("Dugme_W5.GUILD.OK"); }
    // Founds the leader's guild directly in the server's world, without item, level or window,
    // then invites the test's player. The returned module belongs to the joined leader, and
    // BeTakenIn can use it to approve.
    ZelkGuild& BeInvitedBy(const char* name)    // who leads a guild of his own
    {
        ZelkGuild& leader = *Join(name).Guild;
        OnServer(
            [=](Server::Player& player) {
                Server::Guilds::ShowFaction(player.World, Server::Guilds::Found(player.World, player.Who, name).Info.LeaderId);
            },
            name);
        Until("a guild", [&] { return leader.InGuild(); });
        // Compares with the earlier count instead of with empty, because a test may collect
        // several invitations: for the second one the wait runs from 1 to 2.
        const size_t before = Guild().Invites.size();
        EXPECT_TRUE(Taken(leader.Invite(Guild().SelfGid()), Why)) << Why;
        Until("the invitation", [&] { return Guild().Invites.size() > before; });
        return leader;
    }

    // Handed to Taken with each request and streamed into the failure message. The expectation
    // evaluates its condition first, so the text printed is that of the request just made.
    std::string Why;
};

}

// The menu is opened from the fund button and the window is then closed by its key. A menu left
// over would swallow the Escape, and the system menu would stay shut.
TEST(GuildWindow, LeavesNoMenuBehindThatTakesEscape)
{
    PlayedGuild game({.Company = true});
    game.Press(Key::G);
    game.Settle();
    game.Use("Bilgi/Fon");
    // An ASSERT, because without the menu on screen the rest would pass and prove nothing.
    ASSERT_TRUE(ZelkW5GuildUi::Instance->AppointMenuShown());
    game.Press(Key::G);
    game.Wait(0.5f);
    game.Press(Key::Escape);
    EXPECT_TRUE(game.Ui->SystemMenu->Open());
}

// One long session in which order matters: the steps change the same guild, and the player gives
// up his leadership and leaves only at the very end.
TEST(GuildWindow, TheLeaderRunsHisGuild)
{
    PlayedGuild game({.Company = true});
    ZelkW5GuildUi& window = *ZelkW5GuildUi::Instance;
    game.Settle();
    game.Press(Key::G);
    game.Settle();
    game.Wait(1);
    EXPECT_TRUE(Contains(window.RowsText, "Alp|0|0\nAyla|1|0\n#")) << window.RowsText;
    EXPECT_TRUE(Contains(window.InfoText(), " 7/40 ")) << window.InfoText();
    EXPECT_TRUE(Contains(Engine::FindAny<Titles::ZelkTitleVisual>()->DrawnCorps(game.Client->Self->crid), "Bozkir-"));

    game.Pick("Işıl");
    EXPECT_TRUE(window.ActionsFit());
    game.Use("Islemler/Atama");
    game.Use("Atama_15_2");
    game.Confirm();
    EXPECT_TRUE(Contains(window.RowsText, "Işıl|9|2")) << window.RowsText;
    game.Use("Islemler/Kov");
    game.Confirm();
    EXPECT_FALSE(Contains(window.RowsText, "Işıl"));

    // The apostrophe makes the text a refused one. The dialog must stay open with the text still
    // in it, so that the player can mend it rather than type it anew.
    game.Use("DuyuruDuzenle");
    game.Type("it's");
    game.Wait(0.5f);
    game.Press(Key::Return);
    EXPECT_EQ(window.DialogInputText(), "it's") << "a refused text can be corrected";
    // Replaces what stands in the field: the notice read below is just this text. Its tag must
    // come back as plain characters.
    window.TypeIntoDialog("<b>Selam");
    game.Wait(0.5f);
    game.Press(Key::Return);
    game.Settle();
    // The Return that sends the notice must not also open the chat's input line.
    EXPECT_FALSE(window.DialogShown() || game.Ui->Chat->Typing());
    EXPECT_EQ(game.Read("Bilgi/Duyuru"), "<b>Selam");

    // The fund is compared with its earlier value, so the test doesn't depend on what the
    // company's guild starts with.
    const uint32_t fund = game.Guild().Info->Money;
    // Fixes the money to give at 123'456. The typed 999 is more than that allows, and the fund
    // grows by 12, the whole ten-thousands in the sum.
    window.FreeMoneyOverride = [] { return 123'456; };
    game.Use("Bilgi/Fon");
    game.Use("Menu_Bagis");
    game.Type("999");
    game.Confirm();
    EXPECT_EQ(game.Guild().Info->Money, fund + 12);
    game.Guild().TypedOp(30, 1, ZelkW5GuildTexts::DonateData(0, 0, 5), "");
    game.Use("Bilgi/Fon");
    game.Use("Menu_BagisKaydi");
    const std::string log = window.MoneyLogText();
    EXPECT_EQ(Base::SplitLines(log).size(), 7u) << log;
    // One Escape closes the log alone; the guild window under it has to stay.
    game.Press(Key::Escape);
    EXPECT_TRUE(window.Shown() && !window.MoneyLogShown());

    game.Pick("Ayla", 1);
    EXPECT_TRUE(window.MemberMenuShown()) << "the press that opens it doesn't close it";
    // Points at a menu entry and asks the event system what lies topmost there. The hit must be
    // inside the menu, or the window would catch the click meant for the entry.
    game.Point(game.See("UyeMenusu/UyeMenu_7148"));
    const auto pointedAt = Engine::Ui::EventSystem::Current()->TopHit(Engine::Input::Mouse()).Node;
    EXPECT_TRUE(pointedAt && pointedAt->IsBelow(game.See("UyeMenusu").MyNode())) << "and the window doesn't cover it";
    game.Pick("Alp");
    game.Pick("Ayla");
    game.Use("Islemler/Devret");
    game.Confirm();
    EXPECT_TRUE(Contains(window.RowsText, "Alp|0|0")) << "nobody plays her, and the guild would be stuck";
    game.Join("Bora");
    // Bora is admitted and appointed in the server's records, without an application. Changed has
    // to follow, as the window can only list him once the clients hear of it.
    game.OnServer(
        [&](Server::Player& bora) {
            Server::Guild& guild = Server::Guilds::All(bora.World).at(game.Guild().CorpsId);
            Server::Guilds::Appoint(Server::Guilds::Admit(guild, bora.Who), Protocol::Game::CorpsRank::Minister,
                                    Protocol::Game::CorpsHallType::Command);
            Server::Guilds::Changed(bora.World, guild);
        },
        "Bora");
    game.Settle();
    // Unlike Ayla, Bora is a joined player, so the reason that kept the guild from her doesn't
    // hold for him.
    game.Pick("Bora");
    game.Use("Islemler/Devret");
    game.Confirm();
    game.Use("Lonca/Ayril");
    game.Confirm();
    EXPECT_FALSE(game.Guild().InGuild() || window.Shown());
}

// Both halves change the guild while a question is open: first the list behind the question is
// emptied, then the guild itself ends.
TEST(GuildWindow, AnAnswerActsOnWhomItAskedAbout)
{
    PlayedGuild game({.Company = true});
    game.Settle();
    game.Press(Key::G);
    game.Use("SekmeBasvuru");
    game.Pick("Defne");
    game.Use("Islemler/Kabul");
    // Empties only the client's copy and makes the window redraw without Defne's row. The server
    // still holds her application, so the answer can succeed if the dialog remembered whom it
    // asked about instead of looking at the selection.
    game.Guild().Applies.clear();
    game.Guild().Changed.Raise();
    game.Confirm();
    EXPECT_EQ(game.Guild().Members.back().Name, "Defne");

    game.Use("DuyuruDuzenle");
    // Arrives while the notice is being edited, so there are two questions to clear away when the
    // guild ends, not just the visible one.
    ZelkW5GuildUi::Instance->OnAllyRequest(102);
    EXPECT_TRUE(Taken(game.Guild().Disband(), game.Why)) << game.Why;
    game.Settle();
    EXPECT_FALSE(ZelkW5GuildUi::Instance->DialogShown()) << "a guild that ends takes its questions with it";
}

// Two invitations wait at once. Refusing Bora's brings up Ceren's, and the acceptance has to reach
// Ceren.
TEST(GuildWindow, RequestsWaitForEachOtherAndGoToTheirOwnSender)
{
    PlayedGuild game;
    ZelkW5GuildUi& window = *ZelkW5GuildUi::Instance;
    std::vector<ZelkGuild*> leaders;
    for (const char* name : {"Bora", "Ceren"})
        leaders.push_back(&game.BeInvitedBy(name));
    // Escape doesn't count as an answer: Bora's request is still shown afterwards.
    game.Press(Key::Escape);
    EXPECT_TRUE(Contains(window.DialogText(), "Bora"));
    window.DialogNo();
    // Ceren's question has only just appeared, so a click on it is turned down. DialogOk on the
    // next line answers without that pause.
    EXPECT_FALSE(window.ClickDialogOk()) << "a double click must not answer the next one";
    window.DialogOk();
    game.BeTakenIn(*leaders[1]);
    EXPECT_EQ(game.Guild().CorpsId, leaders[1]->CorpsId);

    game.OnServer([](Server::Player& player) {
        player.Send(Protocol::Game::LeaderCallMessages::Apply(31, 1, 2, 0, 0, Server::Guilds::Of(player)->Info.CorpsId));
    });
    game.Until("the call", [&] { return window.LeaderCallShown().has_value(); });
    // Ages the call by hand instead of waiting. One frame later it must be gone from the dialog
    // and from the module's list alike.
    window.AgeLeaderCall(99);
    game.Frame();
    EXPECT_TRUE(!window.DialogShown() && game.Guild().LeaderCalls.empty());
}

// Three stages with one character: he ends the company's guild with a question open, applies to
// another guild, then founds his own.
TEST(GuildRegister, OneAppliesFoundsAndIsRidOfQuestionsWithTheGuild)
{
    PlayedGuild game({.Level = 25, .Company = true});
    ZelkW5CorpsNpcUi& window = *ZelkW5CorpsNpcUi::Instance;
    // Answers the open question through the modal itself, not by a click. The text may be empty,
    // as with the application below.
    const auto answer = [&](const char* text) {
        game.Wait(0.5f);
        game.Type(text);
        ZelkW5Modal::Current->Finish(true);
        game.Settle();
    };
    game.Settle();
    game.OpenRegister();
    game.Use("BTN_FaBuXuanYan");
    ASSERT_TRUE(ZelkW5Modal::IsOpen());
    EXPECT_TRUE(Taken(game.Guild().Disband(), game.Why)) << game.Why;
    game.Settle();
    // The question belongs to the guild that has just ended, so it must close along with the
    // register.
    EXPECT_FALSE(window.Open() || ZelkW5Modal::IsOpen());

    window.LevelHook = [] { return 25; };
    game.OpenRegister();
    game.Settle();
    game.Use("LISTBOX/Satir1");
    // The number is read before the page changes. The new page arrives while the question is open,
    // and the application must still go to the guild chosen when the button was pressed.
    const uint32_t chosen = uint32_t(std::stoi(game.Read("LISTBOX/Satir1/K2")));
    game.Use("BTN_CORPS_ADD");
    window.OnList(Rank::RankList::CorpsActivity);    // a new page clears the selection
    answer("");
    game.OnServer([&](Server::Player& player) { EXPECT_EQ(Server::Guilds::All(player.World).at(chosen).Applies.size(), 1u); });
    window.LevelHook = {};

    game.Command(".item 590208");
    game.Use("BTN_CORPS_CREATE");
    answer("Yeni1");
    EXPECT_TRUE(game.Guild().IsLeader());
    EXPECT_EQ(game.Guild().Name(), "Yeni1");
    EXPECT_EQ(window.RowCount(), 5u);
}

// Runs once per layout, each with a game of its own, since the layout is set when the game is
// built.
TEST(GuildRegister, HasRoomForTheNumbersOfManyPages)
{
    for (const bool phone : {false, true}) {
        PlayedGuild game({.Phone = phone});
        game.OnServer([](Server::Player& player) {
            for (uint32_t i = 0; i < 300; i++) {
                Server::Character leader;
                // Gives each of the 300 guilds a leader with a different id, from 1'000'000 to
                // 1'000'299.
                leader.GlobalId = 1'000'000 + i;
                Server::Guilds::Found(player.World, leader, Base::Format("Lonca{0}", i));
            }
        });
        game.OpenRegister();
        game.Use("ED_PAGE");
        game.Type("20");
        game.Use("BN_GOTO_PAGE");
        game.Wait(1.5f);
        // The total comes first, then the current page: 20 is what was typed. Both have two
        // digits, which is the width the labels are tested for.
        EXPECT_EQ(ZelkW5CorpsNpcUi::Instance->PageView(), "22|20");
        for (const char* const number : {"LB_TOTAL_PAGE_2", "LB_CUR_PAGE_2"})
            EXPECT_FALSE(game.See(number).MyNode().Find<Label>()->CutOff()) << number << (phone ? " on a phone" : "");
    }
}

// The invitation comes while the register is open. BeInvitedBy returns once it is in the list, and
// it must still be there to be refused by the click.
TEST(GuildRegister, LeavesAnInvitationToTheClick)
{
    PlayedGuild game({.Company = true});
    EXPECT_TRUE(Taken(game.Guild().Disband(), game.Why)) << game.Why;
    game.Settle();
    game.OpenRegister();
    game.BeInvitedBy("Bora");
    game.Use("Istek/Cancel_Bn");
    EXPECT_TRUE(game.Guild().Invites.empty());
}

// The legacy window from founding to dissolution, with Bora coming in by invitation and Ceren by
// her own application.
TEST(LegacyGuildWindow, FoundsInvitesApprovesAndDissolves)
{
    PlayedGuild game({.Level = 25, .LegacyHud = true});
    Systems::ZelkSystemSet& bora = game.Join("Bora");
    ZelkGuild &guest = *bora.Guild, &applicant = *game.Join("Ceren").Guild;
    game.Command(".item 590208");
    game.Press(Key::G);
    game.Use("AdKutusu");
    game.Type("gezgin");
    game.Use("Lonca kur");
    EXPECT_EQ(game.Ui->Guild->RowsText, "Alp|Lider\n");

    // The blanks around the name must not keep the invitation from reaching Bora.
    game.Ui->Guild->InviteName(" Bora ");
    game.Until("invited", [&] { return !guest.Invites.empty(); });
    EXPECT_TRUE(Taken(guest.AnswerInvite(guest.Invites[0], true), game.Why)) << game.Why;
    EXPECT_TRUE(Taken(applicant.Apply(game.Guild().CorpsId), game.Why)) << game.Why;
    // Two applications: Bora's accepted invitation counts as one, and Ceren's is the other.
    game.Until("applied", [&] { return game.Guild().Applies.size() == 2; });
    EXPECT_TRUE(Contains(bora.Chat->History(ChatChannel::System).back()->Text, "onaylayınca")) << "he isn't a member yet";
    game.Use("Başvurular");
    for (const char* const name : {"Bora", "Ceren"}) {
        game.Pick(name);
        game.Use("Onayla");
    }
    game.Use("Üyeler");
    EXPECT_EQ(game.Ui->Guild->RowsText, "Alp|Lider\nBora|Üye\nCeren|Üye\n");
    game.Use("Dağıt");
    game.Settle();
    // The button only asks. The guild lives on until the pending question is answered with yes.
    EXPECT_TRUE(game.Guild().InGuild());
    EXPECT_TRUE(ZelkMsgBallUi::AnswerPending(true));
    game.Until("dissolved", [&] { return !game.Guild().InGuild() && !applicant.InGuild(); });
}

// Dissolving takes several answers, and none of them may lie where the one before was, or clicking
// on blindly would end the guild.
TEST(GuildScribe, EndsNoGuildByClicksAtOnePlace)
{
    PlayedGuild game({.Level = 25});
    game.Command(".lonca kur Deneme");
    game.TalkToScribe();
    game.Wait(0.5f);
    const char* const wish = "Veldranımı dağıtmak istiyorum.";
    game.Point(game.SeeText(wish));
    // Keeps the spot as coordinates, so the clicks don't follow the text when it moves. The pauses
    // of 0.2 and 0.6 seconds try both hasty and patient clicking.
    const Engine::Vec2 there = Engine::Input::Mouse();
    for (const float pause : {0.2f, 0.6f}) {
        for (int click = 0; click < 6; click++) {
            game.Click(there);
            game.Settle();
            game.Wait(pause);
        }
        EXPECT_TRUE(game.Guild().InGuild()) << "the answer lies where the wish was";
        game.TalkToScribe();
        game.Wait(0.6f);
    }
    // The counterpart: here the text is looked up anew before each click, and three deliberate
    // answers do end the guild.
    for (int answer = 0; answer < 3; answer++) {
        game.Click(game.SeeText(wish));
        game.Settle();
        game.Wait(0.6f);
    }
    EXPECT_FALSE(game.Guild().InGuild());
}

TEST(GuildWindow, TheLeaderAlliesGivesPointsAndUpgrades)
{
    PlayedGuild game({.Company = true});
    ZelkW5GuildUi& window = *ZelkW5GuildUi::Instance;
    ZelkGuild& other = *game.Join("Bora").Guild;
    other.Link.Say(".lonca kur Komsu", 1);
    game.Until("his guild", [&] { return other.InGuild(); });
    // The price of the alliance: the fund is set to 100 and must be 0 once the request has been
    // accepted.
    game.OnServer([](Server::Player& bora) { Server::Guilds::Of(bora)->Info.Money = 100; }, "Bora");
    other.AllyOp(23, game.Guild().CorpsId, {}, "");
    game.Until("his request", [&] { return window.IncomingShown(); });
    EXPECT_TRUE(Contains(window.DialogText(), "Komsu"));
    game.Use("Istek/Ok_Bn");
    game.Press(Key::G);
    game.Until("allied", [&] { return Contains(window.InfoText(), "Komsu"); });
    game.OnServer([](Server::Player& bora) { EXPECT_EQ(Server::Guilds::Of(bora)->Info.Money, 0u); }, "Bora");

    window.OpenAllyInput(false);
    // An unknown number leaves the dialog open with an emptied field. The real number leads to a
    // further question, which Confirm answers.
    window.DialogOk("999");
    EXPECT_EQ(window.DialogInputText(), "") << "no ally has that number";
    window.DialogOk(std::to_string(other.CorpsId));
    game.Confirm();
    EXPECT_FALSE(Contains(window.InfoText(), "Komsu"));

    game.Pick("Çağrı");
    game.Use("Islemler/Katki");
    game.Use("Menu_KatkiAzalt");
    window.DialogOk("8");
    game.Settle();
    EXPECT_EQ(window.SelectedMember()->Activity, 400u);

    // Fills the fund on the server so that the upgrade can be paid for. The question has to name
    // the new size, 50, before anything is confirmed.
    game.OnServer([](Server::Player& player) { Server::Guilds::Of(player)->Info.Money = 5000; });
    window.ClickUpgrade();
    EXPECT_TRUE(Contains(window.DialogText(), "50")) << "the next level's size: " << window.DialogText();
    game.Confirm();
    EXPECT_EQ(game.Guild().Info->Level, 3);
}

// Bora's invitation is shown first and Ceren's waits. Leaving the game discards hers, so after the
// return the next box is Deniz's.
TEST(LegacyGuildWindow, EachLeaderIsAnsweredInHisTurn)
{
    PlayedGuild game({.LegacyHud = true});
    const auto invite = [&](const std::string& leader) {
        ZelkGuild& host = *game.Join(leader).Guild;
        host.Link.Say(".lonca kur " + leader, 1);
        game.Until("his guild", [&] { return host.InGuild(); });
        EXPECT_TRUE(Taken(host.Invite(game.Guild().SelfGid()), game.Why)) << game.Why;
        game.Settle();
    };
    invite("Bora");
    invite("Ceren");
    EXPECT_TRUE(Contains(game.Read("LoncaDaveti"), "Bora"));
    game.Use("LoncaDaveti/Reddet");
    EXPECT_TRUE(Contains(game.Read("LoncaDaveti"), "Ceren"));
    game.Leave();
    EXPECT_FALSE(game.Ui->Guild->AskOpen());
    game.Enter();
    invite("Deniz");
    EXPECT_TRUE(Contains(game.Read("LoncaDaveti"), "Deniz"));
}

TEST(LegacyGuildWindow, AnInvitationIsRefusedThenAcceptedAndTheGuildLeft)
{
    PlayedGuild game({.LegacyHud = true});
    ZelkGuild& host = *game.Join("Bora").Guild;
    host.Link.Say(".lonca kur Komsu", 1);
    game.Until("his guild", [&] { return host.InGuild(); });
    for (const bool accept : {false, true}) {
        // Repeats the invitation itself until it is taken, since one sent right after a refusal
        // may be turned down at first.
        game.Until("asked", [&] { return Taken(host.Invite(game.Guild().SelfGid()), game.Why); });
        game.Until("the box", [&] { return game.Ui->Guild->AskOpen(); });
        game.Use(accept ? "LoncaDaveti/Kabul" : "LoncaDaveti/Reddet");
    }
    game.BeTakenIn(host);
    game.Press(Key::G);
    game.Wait(0.1f);
    EXPECT_FALSE(game.Find("Dağıt") || game.Find("Davet et")) << "not for a plain member";
    game.Use("Ayrıl");
    // Leaving asks first as well: he is still a member while the question is pending.
    EXPECT_TRUE(game.Guild().InGuild() && ZelkMsgBallUi::AnswerPending(true));
    game.Until("gone", [&] { return !game.Guild().InGuild(); });
}
