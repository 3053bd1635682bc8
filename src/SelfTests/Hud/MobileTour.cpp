// The phone's HUD shows itself: its menu, the main windows and the chat, with a picture of each.

#include "UI/Hud/ZelkMobileHud.h"

#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Start/ZelkMobileMode.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkJoystick.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkTouchModule.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Social/ZelkW5PlayerLockUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

using Base::Log::Info;
using Engine::RealSeconds;
using Engine::Routine;

// The name is taken by value, since it is needed only after the pause, when a caller's text might
// be gone.
Routine Shoot(std::string name, double afterSeconds)
{
    co_await RealSeconds(afterSeconds);
    co_await ZelkMobileHud::Capture(name);
}

// Asks only the windows that are shown to close, so hidden ones are left alone. Closing is a
// request, so callers pause before the next picture.
void CloseWindows()
{
    for (const Ref<ZelkW5Window>& window : Engine::FindAll<ZelkW5Window>())
        if (window && window->IsShown())
            window->RequestClose();
}

// Only reports and closes nothing. The lock, modal, system menu and prize boxes are asked one by
// one, apart from the search for windows.
void LogWhatIsOpen()
{
    std::vector<std::string> open;
    for (const Ref<ZelkW5Window>& window : Engine::FindAll<ZelkW5Window>())
        if (window->IsShown())
            open.push_back(window->MyNode().Name);
    if (ZelkW5PlayerLockUi::Instance && ZelkW5PlayerLockUi::Instance->Open())
        open.push_back("PK/kilit");
    if (Engine::FindAny<ZelkW5Modal>())
        open.push_back("modal");
    if (ZelkW5SystemMenuUi::Instance && ZelkW5SystemMenuUi::Instance->Open())
        open.push_back("Hoşgeldiniz");
    const Ref<ZelkW5OnlinePrizeUi> prize = ZelkW5OnlinePrizeUi::Instance;
    if (prize && prize->ItemOpen())
        open.push_back("ödül kutusu");
    Info("[M2-TUR] U5 girişte açık kutu: {0} {1}; ödül rozeti {2}", open.size(), open.empty() ? "(yok)" : Base::Join(open, ", "),
         prize && prize->BarOpen());
}

Routine VisitItemMenu()
{
    Ref<ZelkItemCell> first;
    // Picks the filled bag cell that comes first in reading order: the row decides, then the
    // column. A cell at column 3 of row 0 wins over one at column 0 of row 1, in whatever order
    // the search returns them.
    for (const Ref<ZelkItemCell>& cell : Engine::FindAll<ZelkItemCell>())
        if (cell->panel == Items::ZelkPanels::Bag && cell->Item()
            && (!first || std::tie(cell->y, cell->x) < std::tie(first->y, first->x)))
            first = cell;
    if (!first) {
        Info("[M2-TUR] çantada eşya yok (menü karesi yok)");
        co_return;
    }
    ZelkMobileItemMenu::Open(first);
    co_await RealSeconds(1.5);
    Info("[M2-TUR] eşya menüsü: «{0}» / «{1}»", ZelkMobileItemMenu::ActionText(), ZelkMobileItemMenu::DropText());
    co_await ZelkMobileHud::Capture("canta_menu");
    ZelkMobileItemMenu::Close();
}

// Presses a HUD button as a finger would, pictures what opens and leaves the screen clear for the
// next one. The names are copies, because they are used after several pauses.
Routine VisitWindow(Ref<ZelkGameUi> ui, std::string buttonName, std::string name)
{
    // A missing HUD, node or button ends just this visit with a log line, and the tour goes on to
    // the next window.
    const Ref<Node> control = ZelkW5Hud::Instance ? ZelkW5Hud::Instance->Root()->MyNode().FindDeep(buttonName) : nullptr;
    const Ref<Button> button = control ? control->Find<Button>() : nullptr;
    if (!button) {
        Info("[M2-TUR] düğme yok {0}", buttonName);
        co_return;
    }
    button->Clicked.Raise();
    co_await Shoot(name, 4);
    // The item menu needs the cells of the open bag, so it is visited before the second press.
    if (name == "canta")
        co_await VisitItemMenu();
    // The second press is meant to close what the first one opened. The lines after it catch what
    // is still open.
    button->Clicked.Raise();
    co_await RealSeconds(1);
    CloseWindows();
    // Both calls are toggles, so without the question before them they would open a panel that is
    // already closed.
    if (ui->Items && ui->Items->EquipOpen())
        ui->Items->ToggleEquip();
    if (ui->Items && ui->Items->BagOpen())
        ui->Items->ToggleBag();
    co_await RealSeconds(1.5);
}

// Asks for another scene by chat and waits until the client has arrived there or the connection is
// lost.
Routine VisitMap(Ref<ZelkGameClient> client, int32_t scene)
{
    constexpr float patience = 300;
    constexpr uint16_t nearChannel = 1;
    const double asked = Engine::Time::Real();
    Info("[M2-TUR] .goto {0} (uzak harita denemesi)", scene);
    client->SendChat(Base::Format(".goto {0}", scene), nearChannel);
    // The first look comes after a second, so the request has time to take effect. Arrival needs
    // both the scene number and a loaded map, as the number alone could match while the map is
    // still loading.
    do
        co_await RealSeconds(1);
    while (Engine::Time::Real() - asked < patience && !(client->SceneId == scene && client->MapLoaded)
           && !ZelkMobileHud::TurKesildi);
    const float took = float(Engine::Time::Real() - asked);
    // Tested before the picture, which would show nothing of the scene asked for. Running out of
    // the 300 seconds isn't treated this way: the state reached is logged and pictured.
    if (ZelkMobileHud::TurKesildi) {
        Info("[M2-TUR] .goto {0}: bağlantı koptu ({1:0} sn) — tur durdu", scene, took);
        co_return;
    }
    Info("[M2-TUR] .goto {0}: sahne {1}, harita {2}, yüklendi {3}, {4:0} sn", scene, client->SceneId, client->MapName,
         client->MapLoaded, took);
    co_await Shoot(Base::Format("goto_{0}", scene), 5);
}

// The value itself isn't needed; its initialiser hooks the tour to the moment when the HUD is
// shown. The argument is asked there, so a normal start runs no tour.
const bool joinsHud = [] {
    ZelkMobileHud::Shown = [](ZelkMobileHud& hud) {
        if (ZelkMobileHud::TourWanted())
            hud.Run(hud.Tour());
    };
    return true;
}();

}

bool ZelkMobileHud::TourWanted() { return Engine::Application::HasArgument("-zelkM2Tur"); }

// The order matters: first the boxes that are open after entering are logged and pictured as they
// are, then they are closed, and only then do the menu, the windows, the chat, the settings and
// the distant maps follow.
Routine ZelkMobileHud::Tour()
{
    static constexpr std::pair<const char*, const char*> windows[] = {{"BN_FUNC_0", "karakter"}, {"BN_FUNC_5", "gorev"},
                                                                      {"BN_FUNC_2", "canta"},    {"BN_FUNC_3", "beceri"},
                                                                      {"BN_FUNC_12", "sistem"},  {"BN_FUNC_9", "arkadas"}};
    co_await RealSeconds(30);
    const Engine::Rect safe = ZelkW5Mobil::SafeFrac();
    Info("[M2-TUR] başladı: çarpan {0:F2}, güvenli alan {1}, ekran {2}x{3} dpi {4:0}", Game::ZelkMobileMode::UiMul(),
         Base::Format("({0:F2}, {1:F2}, {2:F2}, {3:F2})", safe.X, safe.Y, safe.Width, safe.Height), Engine::Screen::Width(),
         Engine::Screen::Height(), Engine::Screen::Dpi());
    LogWhatIsOpen();
    co_await Capture("giris_ilk");
    co_await SelfTests::ZelkW5PkOnayTest::Kapat(5, [](const std::string& line) { Info("[M2-TUR] {0}", line); });
    CloseWindows();
    co_await Shoot("hud", 2);

    const Ref<ZelkW5Hud> hud = ZelkW5Hud::Instance;
    if (hud) {
        hud->ToggleMobileMenu();
        co_await Shoot("menu", 2);
        hud->ToggleMobileMenu();
        co_await RealSeconds(1);
    }
    for (const auto& window : windows)
        co_await VisitWindow(_client->ui, window.first, window.second);
    if (hud) {
        // The first call opens the chat with the box of the stick, and the second one, with an
        // empty box, puts it away.
        hud->ToggleMobileChat(HudParts::BoxOf(Stick));
        co_await Shoot("sohbet", 2);
        hud->ToggleMobileChat({});
    }
    // A loss during the windows or the chat is noticed here, before the settings are opened or a
    // map is asked for.
    if (TurKesildi) {
        Info("[M2-TUR] bağlantı koptu: tur durdu");
        co_return;
    }
    if (const Ref<ZelkSettingsUi> settings = _client->ui->Settings; settings && Engine::Application::IsMobile()) {
        settings->Toggle();
        co_await Shoot("ayarlar_icerik", 2);
        settings->Toggle();
        co_await RealSeconds(1);
    }

    const std::string scenes = Engine::Application::Argument("-zelkM3Goto", "");
    // Pieces that aren't numbers are passed over: "12,x,31" visits 12 and 31, and without the
    // argument no map is visited.
    for (const std::string_view piece : Base::Split(scenes, ',')) {
        const auto scene = Base::ParseInt(piece);
        // Reached when the connection broke after the test above, for example while the settings
        // were open. The scene is then named in the log but not asked for.
        if (scene && TurKesildi)
            Info("[M2-TUR] bağlantı koptu: tur durdu (.goto {0} gönderilmedi; yeniden giriş otomatiği sürer)", *scene);
        else if (scene)
            co_await VisitMap(_client, *scene);
        // Also catches a break during the visit itself, so the remaining scenes are dropped and
        // the closing line isn't written.
        if (scene && TurKesildi)
            co_return;
    }
    Info("[M2-TUR] BİTTİ (uzun basma {0}, dolgu {1})", ZelkTouchModule::LongPresses, ZelkW5Mobil::PadsMade);
}

}
