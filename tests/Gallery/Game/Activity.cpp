/*
 * Plays the game up to a given activity window and leaves it standing for the picture. Each page
 * is a constant holding a name, the steps to play and, where needed, options such as the level or
 * the old HUD. Calendar and Dungeons go through game.Ui, so the same steps serve both the newer
 * and the legacy pages, while the W5 instances are used directly on pages without LegacyHud. Where
 * several windows share a picture, the steps move them apart.
 */
#include "Gallery/GamePage.h"

#include "Engine/Ui/Toggle.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Server/Core/Player.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkAssistantUi.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Activity/ZelkKeJuUi.h"
#include "UI/Activity/ZelkW5ActivityTipUi.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Activity/ZelkW5AssistantUi.h"
#include "UI/Activity/ZelkW5AutoKillUi.h"
#include "UI/ZelkGameUi.h"

namespace {

using namespace Zelk::UI;
using Gallery::GamePage;

void Calendar(PlayedGame& game)
{
    // Toggle opens the window if it was closed, so these steps count on the calendar not being
    // open yet.
    game.Ui->Activity->Toggle();
    game.Settle();
    game.Ui->Activity->Select(106);
    game.Wait(0.5f);
}

void Dungeons(PlayedGame& game)
{
    game.Command(".fb");
    game.Ui->Dungeon->SelectScene(38);
    game.Wait(0.5f);
}

const GamePage calendar("game-activity-calendar", Calendar);

const GamePage reminder("game-activity-reminder", [](PlayedGame& game) {
    const auto window = ZelkW5ActivityUi::Instance;
    // Takes the second of today's entries, so the day needs at least two.
    window->ShowInfo(window->Today(0, window->Now()).at(1));
    // The info goes 300 to the right and the popup below 300 to the left, so that neither covers
    // the other.
    window->InfoRect->SetPosition({300, 0});
    game.Command(".etkinlik ipucu 1");
    game.Command(".etkinlik ipucu 2");
    ZelkW5ActivityTipUi::Instance->ShowPopup(*ZelkW5ActivityTipUi::TipOf(3), 106);
    ZelkW5ActivityTipUi::Instance->PopRect->SetPosition({-300, 0});
    game.Wait(0.5f);
});

// The season is switched off here, so this picture shows the dungeons without it; the next page
// covers them with it.
const GamePage dungeons("game-activity-dungeons", Dungeons, {.Season = false});

const GamePage season("game-activity-season-dungeons",
                      [](PlayedGame& game) {
                          // The season's dungeons may not be on at once, so the window is opened
                          // after they are.
                          game.Until("the season", [] { return Zelk::Talvor::ZelkTalvorEvents::Get()->DungeonsOn(); });
                          Dungeons(game);
                      },
                      {.Level = 32});

const GamePage assistant("game-activity-assistant",
                         [](PlayedGame& game) {
                             const auto window = ZelkW5AssistantUi::Instance;
                             window->RadarClick();
                             // Moved left to make room for the offline window, which goes to 380
                             // on the right.
                             window->WindowRect()->SetPosition({-200, 0});
                             window->PressRow(window->Offline);
                             game.See("OfflineExpDlg").SetPosition({380, 0});
                             game.Wait(0.5f);
                         },
                         {.Level = 25});

const GamePage hunt("game-activity-hunt", [](PlayedGame& game) {
    ZelkW5AutoKillUi::Instance->Toggle();
    game.Wait(1.2f);
    ZelkW5AutoKillUi::Instance->TestOpenList(1);
});

const GamePage cart("game-activity-cart", [](PlayedGame& game) {
    game.Command(".eskort yarat");
    // Slows every other fighter within a distance of 5, not just the cart. The player is left out,
    // being at distance 0 from itself.
    game.OnServer([](Server::Player& player) {    // it would be out of sight before the picture is taken
        for (Server::Fighter* const each : player.World.All<Server::Fighter>())
            if (each != &player && each->DistanceTo(player) < 5)
                each->Speed = 0.3f;
    });
    game.Wait(1);
});

const GamePage exam("game-activity-exam", [](PlayedGame& game) {
    game.Command(".keju davet");
    game.Click("Davet/Tamam");
    game.Settle();
    ZelkKeJuUi::Instance->HelpClicked(2);
    game.Wait(1);
});

// Calendar and Dungeons leave their windows open, so four of them share this picture and three are
// moved out of each other's way.
const GamePage legacy("game-activity-legacy",
                      [](PlayedGame& game) {
                          Calendar(game);
                          Dungeons(game);
                          game.Ui->Activity->Win->SetPosition({-340, 40});
                          game.Ui->Dungeon->Win->SetPosition({250, 120});
                          game.Ui->AutoKill->ToggleSettings();
                          game.Ui->Assistant->Toggle();
                          game.Ui->Assistant->Win->SetPosition({-420, -200});
                      },
                      {.LegacyHud = true});

}
