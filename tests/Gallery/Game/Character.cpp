/*
 * Opens the character window, titles, achievements and name heads in a running game, each in a
 * state set up by chat commands. The commands come first and the windows after them, so that the
 * windows open on the finished state. OpenWithTitles and OpenAchievements hold the steps that
 * several pages share.
 */
#include "Gallery/GamePage.h"
#include "UI/Character/ZelkTitleUi.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/ZelkGameUi.h"

using namespace Zelk::UI;
using Gallery::GamePage;

namespace {

void OpenWithTitles(PlayedGame& game)
{
    // One command for each title, so the list has both owned titles and, for ids not named here,
    // others left ungranted.
    for (const char* const id : {"21", "23", "3", "5", "1", "6"})
        game.Command(std::string(".unvan ver ") + id);
    game.Press(Zelk::Engine::Key::C);
    game.Wait(1);
}

const GamePage sheet("game-character-sheet",
                     [](PlayedGame& game) {
                         game.Press(Zelk::Engine::Key::C);
                         game.Wait(1);
                     },
                     {.Arguments = {"-zelkAttribAllot"}});

const GamePage titles("game-character-titles", [](PlayedGame& game) {
    OpenWithTitles(game);
    // Current is asked for after OpenWithTitles, whose key press brings the window up.
    ZelkW5CharWin::Current()->Tabs->Select(ZelkW5CharWin::TabTitle);
    game.Settle();
    game.Wait(1);
});

// Here the titles have a window of their own, toggled on top of the one the key opens, where the
// page above selects a tab.
const GamePage legacy("game-character-legacy",
                      [](PlayedGame& game) {
                          OpenWithTitles(game);
                          game.Ui->Titles->Toggle();
                          game.Settle();
                          game.Wait(1);
                      },
                      {.LegacyHud = true, .Arguments = {"-zelkAttribAllot"}});

// Opens no window: level, experience and title are changed and the picture is taken of the figures
// themselves, with company around.
const GamePage heads("game-character-heads",
                     [](PlayedGame& game) {
                         game.Command(".lv 18");
                         game.Command(".exp 5000000");
                         game.Command(".unvan ver 23");
                         game.Wait(2);
                     },
                     {.Company = true});

void OpenAchievements(PlayedGame& game, int page)
{
    // The level is set and given a second before the window opens, so the achievements can take it
    // in.
    game.Command(".lv 3");
    game.Wait(1);
    ZelkW5AchievementUi::Instance->OpenWindow();
    ZelkW5AchievementUi::Instance->ShowPage(page);
    game.Wait(1);
}

const GamePage overview("game-character-achievements", [](PlayedGame& game) { OpenAchievements(game, 0); });
// Same steps as the page above, with page 5 in place of 0.
const GamePage growth("game-character-growth", [](PlayedGame& game) { OpenAchievements(game, 5); });

}
