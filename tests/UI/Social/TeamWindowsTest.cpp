/*
 * Plays teams from both sides: the test's player mostly uses the frames on screen, while joined
 * players act through their Team modules. Each step is checked where it should arrive, in the
 * frames, in the other player's module, on the server or in the marks and names drawn in the
 * world. Invitations, handovers and changed rules travel through the server, so the checks wait
 * for them. Companions such as Ayla are members whom nobody plays, and several tests turn on how
 * they differ from joined players.
 */
#include "Base/Text.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Social/ZelkSocialWorld.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Player.h"
#include "Stage/PlayedGame.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Social/ZelkTeamUi.h"
#include "UI/Social/ZelkW5TeamInfoUi.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Base::Contains;
using Social::ZelkTeam;

namespace {

// Runs a frame before it returns the window, so that the window exists and its counts are up to
// date. Called inside Until, it does so on every poll.
ZelkW5TeamUi& Frames(PlayedGame& game)
{
    game.Frame();
    return *ZelkW5TeamUi::Instance;
}

}

// One team from the first invitation to the leader's departure. The frames move up when somebody
// goes, so the same path can mean another member later on.
TEST(TeamFrames, ALeaderGathersSharesAndHandsOver)
{
    PlayedGame game({.Company = true});
    ZelkW5TeamUi& frames = Frames(game);
    ZelkTeam &team = *game.Modules().Team, &bora = *game.Join("Bora").Team;
    const auto use = [&](std::string_view path, int button = 0) {
        game.Wait(0.5f);
        game.Click(path, button);
        game.Settle();
    };
    std::string why;
    ASSERT_TRUE(Taken(team.InvitePlayer("Ayla"), why));
    game.Until("the company", [&] { return frames.FramesShown == 2; });
    // Ayla is already in Alp's team, so Bora's request turns into a question to Alp, its leader.
    EXPECT_TRUE(Taken(bora.InvitePlayer("Ayla"), why)) << why;
    game.Until("asked", [&] { return frames.AskOpen(); });
    use("TakimIstegi/Onayla");
    // Halving an odd maximum rounds down, so the frame's share is compared with 0.5 within a
    // hundredth.
    game.OnServer([](Server::Player& player) { player.SetHp(player.MaxHp() / 2); }, "Bora");
    game.Until("hurt", [&] { return std::abs(frames.FrameHp(2) - 0.5f) < 0.01f; });
    const auto world = Engine::FindAny<Social::ZelkSocialWorld>();
    EXPECT_EQ(world->MarkedCrids().size(), 3u);
    game.Command(".money 30000000");    // it makes him a merchant
    const auto titles = Engine::FindAny<Titles::ZelkTitleVisual>();
    game.Until("his title", [&] { return titles->IsDrawn(game.Client->Self->crid); });
    game.Wait(1);
    const auto tag = game.Client->Self->MyNode().FindDeep("TakimGosterge")->Find<Engine::Ui::WorldLabel>();
    Engine::Vec3 title, name;
    ASSERT_TRUE(titles->TryGetPositions(game.Client->Self->crid, title, name));
    // Both heights are taken in the tag's own space. The title has to start at or above the upper
    // edge of the tag's ink, with 0.01 left for rounding.
    EXPECT_GE(tag->MyNode().ToLocal(title).Y, tag->Ink().Y + tag->Ink().Height - 0.01f)
        << "the title stands above the team's tag";

    use("Uye0", 1);
    use("Menu/Satir1");
    use("Secenek1");
    use("TakimDagilim/Onayla");
    // Read from Bora's module, which shows that the new rule reached the team and not only the
    // leader's window.
    game.Until("shared by roll", [&] { return bora.ItemMode == 1; });

    use("Uye1", 1);
    use("Menu/Satir4");
    ASSERT_TRUE(frames.ConfirmOpen());
    // Ayla is removed while the question about handing over to her is open, so the question has
    // lost its object and must close.
    EXPECT_TRUE(Taken(team.Kick(team.MemberByName("Ayla")->Gid), why)) << why;
    game.Settle();
    EXPECT_FALSE(ZelkW5Modal::IsOpen()) << "nobody is left to hand over to";

    // The same path as before, but with Ayla gone the second frame is Bora's.
    use("Uye1", 1);
    use("Menu/Satir4");
    ZelkW5Modal::Current->Finish(true);
    game.Until("led by Bora", [&] { return frames.FrameLeader(1); });
    EXPECT_EQ(world->MarkerText(bora.Link.SelfCrid), "<color=#FFD24A>[Lider]</color>");
    use("Uye0", 1);
    use("Menu/Satir2");
    EXPECT_EQ(frames.FramesShown, 0);
    EXPECT_TRUE(world->MarkedCrids().empty());
}

// A companion may keep a team alive, but the lead goes to a played character. The second character
// is added to show that a waiting team belongs to one character only.
TEST(TeamFrames, ACompanionNeverLeads)
{
    PlayedGame game({.Company = true});
    game.Server().AddCharacter("Alp", "Umay", Protocol::Game::Profession(2), 12);
    std::string why;
    ASSERT_TRUE(Taken(game.Modules().Team->InvitePlayer("Ayla"), why));
    game.Until("together", [&] { return game.Modules().Team->InTeam(); });
    game.Leave();
    game.Enter();
    game.Until("his place has waited", [&] { return game.Modules().Team->InTeam(); });
    EXPECT_TRUE(game.Modules().Team->IsLeader());

    game.Leave();
    game.Enter(1);    // another character, whom nobody waits for
    ASSERT_TRUE(Taken(game.Modules().Team->InvitePlayer("Ayla"), why)) << why;
    game.Until("a team of his own", [&] { return game.Modules().Team->InTeam(); });
    EXPECT_TRUE(game.Modules().Team->IsLeader());

    auto& bora = game.Join("Bora");
    game.Command(".fbteam Bora");
    // The request is taken, yet Alp still leads after the answers are in: Ayla can't be given the
    // team.
    ASSERT_TRUE(Taken(game.Modules().Team->Handover(game.Modules().Team->MemberByName("Ayla")->Gid), why)) << why;
    game.Settle();
    EXPECT_TRUE(game.Modules().Team->IsLeader());
    // With Alp away the lead passes to Bora, though Ayla is in the team too. Once Bora goes as
    // well, only she keeps it until somebody returns.
    game.Leave();
    game.Until("led by Bora", [&] { return bora.Team->IsLeader(); });
    bora.Link.Send(Net::CmdLeaveGame{});
    game.Until("Ayla alone", [&] { return !bora.Team->InTeam(); });
    game.Enter(1);
    game.Until("back with her", [&] { return game.Modules().Team->InTeam(); });
    EXPECT_TRUE(game.Modules().Team->IsLeader()) << "who comes back first leads";
}

// The first part switches both rules, loot by roll and shared experience; the rest kills one wolf
// and checks what each player got.
TEST(TeamFrames, LootGoesToTheBestRollAndExperienceToBoth)
{
    PlayedGame game;
    Systems::ZelkSystemSet& bora = game.Join("Bora");
    game.Command(".fbteam Bora");
    game.Until("the team", [&] { return Frames(game).FramesShown == 2 && bora.Team->InTeam(); });
    const auto use = [&](std::string_view path, int button = 0) {
        game.Wait(0.5f);
        game.Click(path, button);
        game.Settle();
    };
    use("Uye0", 1);
    use("Menu/Satir1");
    use("Secenek1");
    use("Secenek3");
    use("TakimDagilim/Onayla");
    game.Until("agreed", [&] { return bora.Team->ItemMode == 1 && bora.Team->ExpMode == 1; });

    std::vector<ZelkTeam::RollScore> rolled;
    const auto hears = bora.Team->RollPicked.Subscribe([&](int32_t, const auto& scores) { rolled = scores; });
    // Takes the value before as a minus and the value after as a plus, so what remains is the
    // gain, whatever the characters started with.
    std::map<std::string, int64_t> gained;
    std::map<uint32_t, int32_t> picked;    // pieces, whatever they are
    const auto both = [&](const auto& action) {
        for (const char* const name : {"Alp", "Bora"})
            game.OnServer(action, name);
    };
    both([&](Server::Player& player) { gained[player.Who.Name] -= player.Who.Exp; });
    game.OnServer([](Server::Player& player) {
        Server::Monster& wolf =
            player.World.Add<Server::Monster>(player.Scene, player.X + 1, player.Z, *player.World.Rows.FindKind(12001));
        // Fells the wolf in one blow of its full health, credited to Alp, so Bora's gain can only
        // come from sharing.
        wolf.Fall(player.Crid, wolf.MaxHp(), player);
    });
    both([&](Server::Player& player) { gained[player.Who.Name] += player.Who.Exp; });
    EXPECT_GT(gained["Alp"], 0);
    EXPECT_EQ(gained["Alp"], gained["Bora"]);

    auto& ground = *Items::ZelkGroundItems::Instance;
    game.Until("the loot", [&] { return !ground.Items.empty(); });
    const auto count = [&picked](int32_t sign) {
        // The inner function runs after count has returned, so it copies sign. It may refer to
        // picked, which lives as long as the test.
        return [&picked, sign](Server::Player& player) {
            for (const Server::Item& item : player.Who.Items)
                picked[player.Crid] += sign * item.Count;
        };
    };
    both(count(-1));
    std::string why;
    ASSERT_TRUE(Taken(ground.PickUp(ground.Items.begin()->second), why)) << why;
    game.Until("the dice", [&] { return rolled.size() == 2; });
    // The dice are announced separately from the item; settling lets the piece reach its owner
    // before the second count.
    game.Settle();
    const uint32_t best = std::ranges::max(rolled, {}, &ZelkTeam::RollScore::Score).Crid;
    both(count(1));
    for (const auto& [crid, pieces] : picked)
        EXPECT_EQ(pieces, crid == best);
    EXPECT_TRUE(Contains(game.Ui->Chat->LogText(), "Zar sonuçları")) << game.Ui->Chat->LogText();
}

// Two questions wait, and withdrawing the shown one must bring up the next without an answer from
// the player.
TEST(TeamFrames, AWithdrawnAskMakesRoomAndLiftedBoxesGoWithTheFrames)
{
    PlayedGame game;
    ZelkW5TeamUi& frames = Frames(game);
    ZelkTeam &bora = *game.Join("Bora").Team, &ceren = *game.Join("Ceren").Team, &team = *game.Modules().Team;
    std::string why;
    EXPECT_TRUE(Taken(bora.Invite(0, team.SelfGid()), why)) << why;
    game.Until("asked", [&] { return frames.AskOpen(); });
    EXPECT_TRUE(Taken(ceren.Invite(0, team.SelfGid()), why)) << why;
    game.Until("both", [&] { return team.Incoming.size() == 2; });
    EXPECT_TRUE(Contains(frames.AskText(), "Bora"));
    bora.CancelAsk(0, team.SelfGid());
    game.Until("the next", [&] { return Contains(frames.AskText(), "Ceren"); });

    // Holds the box by a reference that turns false once the box is destroyed. This comes last, as
    // the frames are gone afterwards.
    const Ref<Box> box = frames.AskRect;
    frames.MyNode().Destroy();
    game.Wait(0.1f);
    EXPECT_FALSE(box);
}

// Shows a team of two, then an empty answer. Row 1 and the id used for joining must both be
// cleared, or the window would still offer the old team.
TEST(TeamInfoWindow, NothingIsLeftOfTheTeamShownBefore)
{
    PlayedGame game;
    ZelkW5TeamInfoUi& window = *ZelkW5TeamInfoUi::Instance;
    window.OnInfo({{}, {{{.GlobalId = 7, .Profession = 13, .Level = 5, .Name = "A"}, {.Name = "B"}}}});
    EXPECT_EQ(window.Row(0), "A|5|");
    EXPECT_EQ(window.JoinGid, 7u);
    window.OnInfo({});
    EXPECT_EQ(window.Row(1), "||");
    EXPECT_EQ(window.JoinGid, 0u);
}

// Accepting Bora settles Ceren's waiting invitation too: it must leave the list without ever being
// shown.
TEST(LegacyTeamFrames, AnInvitationIsAcceptedAndTheTeamLeft)
{
    PlayedGame game({.LegacyHud = true});
    ZelkTeamUi& frames = *game.Ui->Team;
    std::string why;
    EXPECT_TRUE(Taken(game.Join("Bora").Team->Invite(0, game.Modules().Team->SelfGid()), why)) << why;
    game.Until("asked", [&] { return frames.AskOpen(); });
    EXPECT_TRUE(Taken(game.Join("Ceren").Team->Invite(0, game.Modules().Team->SelfGid()), why)) << why;
    game.Until("both", [&] { return game.Modules().Team->Incoming.size() == 2; });
    game.Click("TakimDaveti/Kabul");
    // One frame for a team of two, and it is Bora's: the legacy frames leave out the player
    // himself, whom the newer ones count.
    game.Until("a frame", [&] { return frames.Shown == 1; });
    EXPECT_TRUE(frames.FirstName().starts_with("Bora"));
    game.Wait(0.6f);
    game.Click("TakimDaveti/Kabul");    // too late
    EXPECT_FALSE(frames.AskOpen());
    EXPECT_TRUE(game.Modules().Team->Incoming.empty()) << "Ceren could never ask again";
    game.Click("TakimdanAyril");
    game.Until("alone", [&] { return frames.Shown == 0; });
}

// Puts Bora and Ece on the same spot, where their names overlap. As strangers only one name is
// drawn; as team mates both are.
TEST(TeamNames, OfMatesStayThoughTheyLieOnEachOther)
{
    PlayedGame game;
    const uint32_t mates[] = {game.Join("Bora").Link.SelfCrid, game.Join("Ece").Link.SelfCrid};
    const Base::Vec2 place = game.Client->Self->Pos2() + Base::Vec2{4, 0};
    for (const char* const name : {"Bora", "Ece"})
        game.OnServer([&](Server::Player& player) { player.GoTo(player.Scene, place.X, place.Y); }, name);
    // Waits two seconds so that the labels can settle, then counts those drawn. Both players must
    // be known to the client by then.
    const auto seen = [&] {
        game.Wait(2);
        return std::ranges::count_if(mates, [&](uint32_t crid) {
            return game.Client->Others.At(crid)->MyNode().FindBelow<Game::ZelkLabel>()->DrawnNow();
        });
    };
    EXPECT_EQ(seen(), 1);
    game.Command(".fbteam Bora");
    game.Command(".fbteam Ece");
    EXPECT_EQ(seen(), 2);
}
