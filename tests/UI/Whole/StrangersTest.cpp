/*
 * Lets a second player, Bora, act on the first, Alp, over one server and checks what gets through:
 * chat in the server's name, asks from a blocked player, calls into an arena and repeated asks.
 * The fixture holds the features of both sides. Bora acts through his own features or with raw
 * messages, and the checks read Alp's features and his UI. An effect has to travel over the server
 * first, so the tests settle or wait between an act and its check.
 */
#include "Base/Text.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Social/ChatCtoS.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/Player.h"
#include "Server/Guild/Guilds.h"
#include "Stage/PlayedGame.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Protocol::Game;
using Base::Contains;

namespace {

/// Two players on one server. The second does to the first what he can, also with messages that no client sends.
struct Strangers : testing::Test {
    // Goes straight to the link, past his feature classes and what they would hold back.
    void Send(uint16_t cmd, uint16_t p1, uint16_t p2, uint16_t p3, std::string data = {}) const
    {
        bora.Link.Raw(cmd, p1, p2, p3, std::move(data));
    }
    void Say(const ChatCtoS& line) { Send(FmiCmd::FMI_CTOS_ER_CHAT, 0xFFFF, 0xFFFF, 0xFFFF, line.ToArray()); }
    void InviteToGuild() const
    {
        // The id has 32 bits and a parameter 16, so it travels in two halves: 0x00012345 goes out
        // as 0x2345 and 0x0001.
        const uint32_t gid = own.Chat->SelfGid();
        Send(FmiCmd::FMI_CTOS_ER_APPLY_CORPS_ADD, FeatureWire::Low(gid), FeatureWire::High(gid), 0xFFFF);
    }
    void FoundHisGuild()
    {
        // Returns only once his own client knows of the guild, so that the caller can invite into
        // it at once.
        bora.Link.Say(".lonca kur Komsu", 1);
        game.Until("his guild", [&] { return bora.Guild->InGuild(); });
    }

    PlayedGame game{{.Level = 25}};
    // Both references come out of game, which therefore has to be declared before them.
    Systems::ZelkSystemSet &bora = game.Join("Bora", 2, 25), &own = game.Modules();
    // Handed to Taken so that a failed check can print the reason.
    std::string why;
};

}

TEST_F(Strangers, NoneSpeaksAsTheServer)
{
    // The name is set on the server's own player, so his chat goes out as "Sunucu", which is
    // Turkish for "server".
    game.OnServer([](Server::Player& player) { player.Who.Name = "Sunucu"; }, "Bora");    // another one may allow the name
    // Private is the second of the four. That it is still the last line in the box shows that
    // System and Gm, sent after it, have left none.
    for (const ChatChannel channel : {ChatChannel::World, ChatChannel::Private, ChatChannel::System, ChatChannel::Gm})
        Say({.Channel = channel, .ListenerName = "Alp", .Text = "Susturuldunuz. Yaz: .itiraf"});
    game.Settle();
    // The text claims that the reader was muted; the client must not act on it.
    EXPECT_FALSE(own.Chat->MutedNow);
    EXPECT_TRUE(own.Chat->History(ChatChannel::System).empty() && own.Chat->History(ChatChannel::Gm).empty());
    const UI::ZelkChatBox& box = *game.Ui->Chat;
    EXPECT_EQ(box.LineAt(box.LineCount() - 1).Shown(), "[Özel] Sunucu → sen: Susturuldunuz. Yaz: .itiraf");

    // The sender fills in both names himself. What arrives has to be "Hat 1" and no zone, whatever
    // he wrote.
    Say({.Channel = ChatChannel::SpanZone, .Text = "selam", .GateName = "]: Hesabın kapanacak", .ZoneName = "Yönetim"});
    game.Settle();
    EXPECT_EQ(own.Chat->All.back()->Raw.GateName, "Hat 1");
    EXPECT_EQ(own.Chat->All.back()->Raw.ZoneName, "");
}

TEST_F(Strangers, ABlockedOneIsNeitherHeardNorAnswered)
{
    FoundHisGuild();
    const auto bother = [&] {
        game.Wait(2.1f);    // his client asks the same player no sooner
        for (const ChatChannel channel : {ChatChannel::Near, ChatChannel::World, ChatChannel::Scene, ChatChannel::Private})
            Say({.Channel = channel, .ListenerName = "Alp", .Text = "hey"});
        // His asks have to be taken in both rounds; otherwise "0 asks" could simply mean that he
        // sent none.
        EXPECT_TRUE(Taken(bora.Team->InvitePlayer("Alp"), why)) << why;
        EXPECT_TRUE(Taken(bora.Trade->Request(own.Link.SelfCrid), why)) << why;
        EXPECT_TRUE(Taken(bora.Friends->AddByName("Alp", FriendListType::Friend), why)) << why;
        InviteToGuild();
        game.Settle();
        // The lines are a running total and the asks are those still pending. Before the block
        // that makes four channels and one ask each for team, trade, friends and guild; after it,
        // 4 lines again means that no new one came.
        return Base::Format("{0} lines, {1} asks", std::ranges::count(own.Chat->All, "hey", &Chat::ZelkChatLine::Text),
                            own.Team->Incoming.size() + own.Trade->PendingRequests.size() + own.Friends->Requests.size()
                                + own.Guild->Invites.size());
    };
    EXPECT_EQ(bother(), "4 lines, 4 asks");
    // The four asks are refused first, or they would still be pending and counted in the second
    // round.
    EXPECT_TRUE(Taken(own.Team->Answer(own.Team->Incoming.at(0), false), why)) << why;
    EXPECT_TRUE(Taken(own.Trade->Refuse(), why)) << why;
    EXPECT_TRUE(Taken(own.Friends->Answer(own.Friends->Requests.at(0), false, false, FriendListType::Friend), why)) << why;
    EXPECT_TRUE(Taken(own.Guild->AnswerInvite(own.Guild->Invites.at(0), false), why)) << why;

    ASSERT_TRUE(Taken(own.Friends->AddById(bora.Chat->SelfGid(), FriendListType::Black), why)) << why;
    game.Settle();
    EXPECT_EQ(bother(), "4 lines, 0 asks");

    game.Leave();
    // Sent while Alp is out of the world, when a whisper might be kept for him. The six seconds
    // after his return leave time for a late delivery to show.
    Say({.Channel = ChatChannel::Private, .ListenerName = "Alp", .Text = "hey"});
    game.Wait(0.5f);
    game.Enter();
    game.Wait(6);
    EXPECT_TRUE(own.Chat->History(ChatChannel::Offline).empty());
}

TEST_F(Strangers, EnterPressedToChatFollowsNobodyIntoAnArena)
{
    constexpr int32_t town = 1, arena = 147, red = 5;
    game.Command(".goto 1");
    bora.Link.Say(".goto 1", 1);
    game.Until("both in town",
               [&] { return game.Client->SceneId == town && game.Client->InTheWorld() && bora.Link.Scene == town; });
    game.Wait(3);
    bora.Link.Say(".fbteam Alp", 1);
    game.Until("his team", [&] { return own.Team->InTeam() && bora.Team->IsLeader(); });
    // Alp gets money but no renown, Bora gets the renown itself. That is why Alp's yes leads to a
    // second box, which sells him what he lacks, before the arena opens.
    game.Command(".money 1000");
    game.OnServer([](Server::Player& player) { Server::Contests::SetRenown(player, 500); }, "Bora");
    bora.Repute->EnterBattlefield(red);
    game.Until("the question", [] { return UI::ZelkW5RankUi::Instance->AskModalShown(); });
    // Enter must not count as a yes here: the question stays and so does the player. Only the
    // click on its button takes him further.
    game.Press(Engine::Key::Return);
    game.Wait(1);
    ASSERT_TRUE(UI::ZelkW5RankUi::Instance->AskModalShown());
    EXPECT_EQ(game.Client->SceneId, town);
    game.Click(*UI::ZelkW5Modal::Current->ok->Rect());
    // Waits for the second box, since Current would otherwise still be the question that was just
    // answered.
    game.Until("the renown that he needs for it", [] { return UI::ZelkW5RankUi::Instance->BuyBoxes == 1; });
    game.Wait(0.5f);
    game.Click(*UI::ZelkW5Modal::Current->ok->Rect());
    game.Until("the arena", [&] { return game.Client->SceneId == arena; });
}

TEST_F(Strangers, OnlyItsLeaderCallsAGuildIntoTheArena)
{
    constexpr int32_t town = 1, arena = 147, red = 5, itsGuild = 2;
    constexpr uint16_t leave = 4997;
    FoundHisGuild();
    // Makes Alp a member directly on the server, without playing through an invitation.
    game.OnServer([](Server::Player& player) {
        Server::Guild& guild = Server::Guilds::All(player.World).begin()->second;    // the only one
        Server::Guilds::Admit(guild, player.Who);
        Server::Guilds::Changed(player.World, guild);
    });
    // With enough renown on both sides, the box that sells it can't come between the call and the
    // arena.
    for (const char* const name : {"Alp", "Bora"})
        game.OnServer([](Server::Player& player) { Server::Contests::SetRenown(player, 500); }, name);
    game.Command(".goto 1");
    bora.Link.Say(".goto 1", 1);
    // Asks for the scene and for being in the world, so that the next step doesn't fall into the
    // loading of the map.
    const auto reach = [&](int32_t scene) {
        game.Until("scene " + std::to_string(scene), [&] { return game.Client->SceneId == scene && game.Client->InTheWorld(); });
    };
    reach(town);
    game.Until("both in town", [&] { return bora.Link.Scene == town && bora.Link.InWorld; });

    own.Repute->EnterBattlefield(red, itsGuild, 0, 0);
    reach(arena);
    EXPECT_FALSE(bora.Repute->LastAsk) << "Alp leads no guild";
    // Alp has to be back in town before Bora calls, so that the last reach is fulfilled by his
    // answer and not by his being there already.
    own.Link.Raw(leave, 0xFFFF, 0xFFFF, 0xFFFF);
    reach(town);
    bora.Repute->EnterBattlefield(red, itsGuild, 0, 0);
    game.Until("the call", [&] { return own.Repute->LastAsk != nullptr; });
    own.Repute->AnswerAsk(own.Repute->LastAsk, true);
    reach(arena);
}

TEST_F(Strangers, WhoeverRepeatsHimselfIsAnsweredOnce)
{
    FoundHisGuild();
    for (int i = 0; i < 20; i++) {
        // Both go out raw, as his own client would hold back an ask repeated so soon.
        InviteToGuild();
        Send(FmiCmd::FMI_CTOS_ER_PLAYER_TRADEACTION, TradeAction::Request, 0, 0, ArchiveExtensions::Pack(own.Link.SelfCrid));
    }
    game.Settle();
    game.Wait(1);
    const UI::ZelkW5GuildUi& guilds = *UI::ZelkW5GuildUi::Instance;
    ASSERT_TRUE(guilds.DialogShown() && game.Ui->Trade->AskOpen());
    UI::ZelkW5GuildUi::Instance->DialogNo();
    EXPECT_TRUE(Taken(own.Trade->Refuse(), why)) << why;
    // Gives a repeated ask time to open again. After twenty of each kind, a single no has to be
    // enough for each.
    game.Wait(1);
    EXPECT_FALSE(guilds.DialogShown() || game.Ui->Trade->AskOpen());
}
