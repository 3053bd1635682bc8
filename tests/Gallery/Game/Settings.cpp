/*
 * Opens the settings menu, three tabs of the settings window, the view mode window and the legacy
 * settings by key, click or direct call. The three tab pages share ShowTab and differ in the tab
 * they pass.
 */
#include "Gallery/GamePage.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Settings/ZelkW5ViewModeUi.h"
#include "UI/ZelkGameUi.h"

using namespace Zelk::UI;
using Gallery::GamePage;
using Zelk::Engine::Key;

namespace {

// Opens the window before it is changed, picks the custom quality and starts assigning a key to
// ITEM1 whichever tab is shown, so the keys tab is caught while it waits for a key.
void ShowTab(PlayedGame& game, int32_t tab)
{
    game.Ui->Settings->Toggle();
    ZelkW5SettingsUi::Instance->ChooseQuality(ZelkW5SettingsUi::Custom);
    ZelkW5SettingsUi::Instance->ShowTab(tab);
    ZelkW5SettingsUi::Instance->StartAssign("ITEM1");
    game.Wait(1);
}

const GamePage menu("game-settings-menu", [](PlayedGame& game) {
    game.Press(Key::Escape);
    game.Wait(1);
});
const GamePage view("game-settings-view", [](PlayedGame& game) { ShowTab(game, ZelkW5SettingsUi::TabView); });
const GamePage personal("game-settings-personal", [](PlayedGame& game) { ShowTab(game, ZelkW5SettingsUi::TabPersonal); });
const GamePage keys("game-settings-keys", [](PlayedGame& game) { ShowTab(game, ZelkW5SettingsUi::TabKeys); });
const GamePage camera("game-settings-camera", [](PlayedGame& game) {
    ZelkW5ViewModeUi::Instance->Show();
    game.Wait(1);
});
// The clicks follow the legacy windows inwards: the menu has to be open before its settings entry
// can be clicked, and the settings before their tab.
const GamePage legacy("game-settings-legacy",
                      [](PlayedGame& game) {
                          game.Press(Key::Escape);
                          game.Click("MenuPenceresi/Ayarlar");
                          game.Click("AyarPenceresi/Sekme1");
                      },
                      {.LegacyHud = true});

}
