/*
 * Stages the guild and team windows, among them the roster, the offices, the fund, the register
 * and the legacy look. OpenGuild() opens the guild by its key, while FormTeam() gathers a team and
 * leaves a request waiting. Pages then drive the windows directly and move some of them so that
 * they can be seen together.
 */
#include "Engine/Ui/Canvas.h"
#include "Features/ZelkSystemSet.h"
#include "Gallery/GamePage.h"
#include "Server/Core/Player.h"
#include "UI/Social/ZelkW5CorpsNpcUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/Social/ZelkW5TeamInfoUi.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/ZelkGameUi.h"

using namespace Zelk;
using namespace Zelk::UI;
using Gallery::GamePage;
using Gallery::Must;

namespace {

const PlayOptions Modern{.Company = true}, Legacy{.LegacyHud = true, .Company = true};

void OpenGuild(PlayedGame& game)
{
    // The game settles before the key, so that entering is over, and again after it, so that the
    // window has its data.
    game.Settle();
    game.Press(Engine::Key::G);
    game.Settle();
    game.Wait(1);
}

ZelkW5TeamUi& Frames(PlayedGame& game)
{
    // A frame passes before Instance is dereferenced, to give the window the chance to be built.
    game.Frame();
    return *ZelkW5TeamUi::Instance;
}

void FormTeam(PlayedGame& game)    // and somebody asks to join it
{
    Social::ZelkTeam& team = *game.Modules().Team;
    // Bora plays in a session of his own. He is not invited like Ayla and Tarkan; instead he turns
    // to the team of this player further down.
    Social::ZelkTeam& stranger = *game.Join("Bora").Team;
    Must(team.InvitePlayer("Ayla"));
    Must(team.InvitePlayer("Tarkan"));
    game.Settle();
    // Tarkan drops to 60 percent, for example 600 of 1000, so the frames show a bar that is not
    // full.
    game.OnServer([](Server::Player& player) { player.SetHp(player.MaxHp() * 0.6f); }, "Tarkan");
    Must(stranger.Invite(0, team.SelfGid()));
    // The request comes from another session, so its arrival is awaited and not assumed.
    game.Until("the request", [&] { return !team.Incoming.empty(); });
    game.Wait(1);
}

const GamePage roster(
    "game-guild-roster",
    [](PlayedGame& game) {
        OpenGuild(game);
        ZelkW5GuildUi& window = *ZelkW5GuildUi::Instance;
        // The index counts from 0, so this is the second member; at() throws if the guild has
        // fewer than two. The offices page needs at least four.
        window.SelectId(window.G()->Members.at(1).RoleId);
        // The invitation is handed to the window directly, so no second guild has to exist.
        window.OnInvite({.LeaderName = "Batur"});
        game.Wait(1);
    },
    Modern);

const GamePage offices(
    "game-guild-offices",
    [](PlayedGame& game) {
        OpenGuild(game);
        ZelkW5GuildUi& window = *ZelkW5GuildUi::Instance;
        window.SelectId(window.G()->Members.at(3).RoleId);
        window.ToggleAppointMenu();
        // The menu is for the member selected above and opens at the place of a row on the screen,
        // so the row must already be laid out.
        window.MemberMenu(window.Selected, game.See("Liste/Satir4").ToScreen({}, {}));
        game.Wait(1);
    },
    Modern);

const GamePage fund(
    "game-guild-fund",
    [](PlayedGame& game) {
        OpenGuild(game);
        ZelkW5GuildUi::Instance->OpenMoneyLog();
        game.Settle();
        ZelkW5GuildUi::Instance->ClickDonate();
        game.Wait(1);
    },
    Modern);

const GamePage list(
    "game-guild-register",
    [](PlayedGame& game) {
        ZelkW5CorpsNpcUi& window = *ZelkW5CorpsNpcUi::Instance;
        window.OnOpen();
        // The list must have come in before a row can be selected, and OnView() comes after the
        // selection.
        game.Settle();
        window.SelectRow(1);
        window.OnView();
        window.DetailsRect->SetPosition({430, 0});
        game.Wait(1);
    },
    Modern);

const GamePage team(
    "game-guild-team",
    [](PlayedGame& game) {
        ZelkW5TeamUi& frames = Frames(game);
        FormTeam(game);
        frames.OpenDistrib();
        if (!game.Ui->Mobile)    // there it is as high as the screen
            frames.DistribRect()->SetPosition({440, 100});
        game.Click("Uye1", 1);
        frames.ShowAssign();
        game.Modules().Team->RequestTeamInfo(game.Modules().Team->TeamId);
        // The team info is asked for just above; settling lets the answer arrive before its window
        // is moved aside.
        game.Settle();
        ZelkW5TeamInfoUi::Instance->WindowRect()->SetPosition({-330, 120});
        game.Wait(1);
    },
    Modern);

const GamePage legacy(
    "game-guild-legacy",
    [](PlayedGame& game) {
        FormTeam(game);
        OpenGuild(game);
        game.See("LoncaPenceresi").SetPosition({400, 30});
    },
    Legacy);

}
