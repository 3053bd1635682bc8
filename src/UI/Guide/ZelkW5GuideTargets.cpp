/*
 * Resolves text keys to windows and controls, and shows the player where they are. Run first tries
 * to open the window that a key stands for; if there is none or it doesn't open, it looks up the
 * control and puts a balloon and the highlight on it. A window key names the button that leads to
 * the window, so there is still something to point at when opening fails. The outcome is left in
 * LastId, LastRect and LastResult. The openers report whether their window could be reached, and
 * that decides which way Run goes.
 */
#include "UI/Guide/ZelkW5GuideTargets.h"

#include "Base/Find.h"
#include "Base/Guard.h"
#include "Base/Log.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Guide/ZelkW5GuideHighlight.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI::ZelkW5GuideTargets {

namespace {

constexpr int32_t BalloonTag = 69;
constexpr float HighlightSeconds = 6;

bool OpenGuildTasks()
{
    const Ref<ZelkW5GuildUi> guild = ZelkW5GuildUi::Instance;
    if (!guild)
        return false;
    guild->OpenTasks();
    // Asks what is really on show, as the call itself doesn't tell whether the tab came up.
    return guild->Shown() && guild->TasksTab();
}

bool OpenVoiceRoom()
{
    const Ref<ZelkW5GuildUi> guild = ZelkW5GuildUi::Instance;
    if (!guild)
        return false;
    // Toggle would close a window that is already open.
    if (!guild->Shown())
        guild->Toggle();
    guild->ShowVoice();
    return guild->Shown() && guild->VoiceTab();
}

// Needs a host that has the character window, and a collection tab in it. A closed window is
// opened by a click on its menu entry, so without that entry this fails.
bool OpenCollection()
{
    ZelkW5CharWin* const window = ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Find<ZelkW5CharWin>() : nullptr;
    if (!window || !window->CollectionTabShown())
        return false;
    if (!window->Win->IsShown() && !ClickMenu("Menu_BN_FUNC_0"))    // a press would close an open one
        return false;
    window->ShowCollection();
    return true;
}

bool OpenSeason(int tab)
{
    const Ref<ZelkW5TalvorSeasonUi> host = ZelkW5TalvorSeasonUi::Instance;
    // This tab is only available while the model has a PlatStage, and afterwards it must really be
    // the one on show. For the other tabs an open window is enough.
    const bool pass = tab == ZelkW5SeasonWin::TabPlat;
    if (!host || !host->Visible || !host->Win || (pass && !(host->Model() && host->Model()->PlatStage())))
        return false;
    host->Open(tab);
    return host->Win->IsShown() && (!pass || host->Win->Tab() == tab);
}

bool OpenKeySettings()
{
    const Ref<ZelkW5SettingsUi> settings = ZelkW5SettingsUi::Instance;
    if (!settings || !settings->Ui->Settings)
        return false;
    // Open only tells the state; the toggle changes it, and so may only run while the settings are
    // closed. The tab is chosen once they are open.
    if (!settings->Open())
        settings->Ui->Settings->Toggle();
    if (settings->Open())
        settings->ShowTab(ZelkW5SettingsUi::TabKeys);
    return settings->Open();
}

struct Window {
    std::string_view Key;
    // Itself a key, which Rect resolves in a second pass. It has to name a control and not a
    // window that leads back here.
    std::string_view Button;    // that opens it
    bool (*Open)() = nullptr;
};

// Several keys share a button and differ in the tab that they open.
constexpr Window Windows[] = {
    {"pencere.etkinlik", "radar.Etkinlik", [] { return Center(ZelkW5TalvorUi::TodayTab); }},
    {"pencere.etkinlik_takvim", "radar.Etkinlik", [] { return Center(ZelkW5TalvorUi::WeekTab); }},
    {"pencere.gorev", "radar.Etkinlik", [] { return Center(ZelkW5TalvorUi::TasksTab); }},
    {"pencere.giris_takvimi", "radar.Etkinlik", [] { return Center(ZelkW5TalvorUi::LoginTab); }},
    {"pencere.veldran_gorev", "menu.BN_FUNC_8", OpenGuildTasks},
    {"pencere.sesli_oda", "menu.BN_FUNC_8", OpenVoiceRoom},
    {"pencere.koleksiyon", "menu.BN_FUNC_0", OpenCollection},
    {"pencere.sezon", "radar.Sezon", [] { return OpenSeason(ZelkW5SeasonWin::TabCard); }},
    {"pencere.sezon_siralama", "radar.Sezon", [] { return OpenSeason(ZelkW5SeasonWin::TabRank); }},
    {"pencere.sezon_plat", "radar.Sezon", [] { return OpenSeason(ZelkW5SeasonWin::TabPlat); }},
    {"pencere.kaleler", "radar.Harita", ZelkW5MapWin::OpenPower},
    {"pencere.ayarlar_tuslar", "menu.BN_FUNC_12", OpenKeySettings},
};

// Pointers to methods, so the box is asked of the HUD that exists at the time of the lookup.
constexpr std::pair<std::string_view, Ref<Box> (HudPlaces::*)() const> Hud[] = {{"hud.oyuncu", &HudPlaces::PlayerRect},
                                                                                {"hud.radar", &HudPlaces::RadarRect},
                                                                                {"hud.beceri", &HudPlaces::BarRect},
                                                                                {"hud.menu", &HudPlaces::MenuRect}};

const Window* WindowOf(std::string_view key) { return Base::FindBy(Windows, &Window::Key, key); }

}

// Goes by the form of the key: anything after a known prefix passes, whether or not there is such
// a button, and no HUD is needed.
bool Known(std::string_view key)
{
    return WindowOf(key) || std::ranges::any_of(Hud, [&](const auto& part) { return part.first == key; })
           || key.starts_with("radar.") || key.starts_with("menu.") || key.starts_with("menuek.");
}

// An empty parent or a missing child gives an empty result, so callers can pass on what they got
// unchecked.
Ref<Box> Find(const Ref<Box>& parent, std::string_view name)
{
    const Ref<Node> child = parent ? parent->MyNode().FindChild(name) : nullptr;
    return child ? Box::Of(*child) : nullptr;
}

Ref<Box> Rect(std::string_view key)
{
    const Ref<HudPlaces> hud = HudPlaces::Instance;
    if (!hud)
        return {};
    if (const Window* window = WindowOf(key)) {
        const Ref<Box> button = Rect(window->Button);
        // The map window can do without its button: the whole radar then stands in for it.
        return !button && window->Open == ZelkW5MapWin::OpenPower ? hud->RadarRect() : button;
    }
    for (const auto& [name, part] : Hud)
        if (name == key)
            return (*hud.*part)();

    // "radar.Sezon" gives "Sezon". Without a dot, npos + 1 wraps to 0 and the name is the whole
    // key.
    const std::string name(key.substr(key.find('.') + 1));
    if (key.starts_with("radar.")) {
        const Ref<Box> button = ZelkW5HudRadar::Instance ? ZelkW5HudRadar::Instance->RadarButtonRect(name) : nullptr;
        const Ref<Box> inMenu = Find(hud->MenuExtraRect(), "Ek_" + name);    // of a phone
        // The menu entry wins only if the radar button is missing or switched off. Without an
        // entry the button is returned even when inactive, and Run checks for that.
        return inMenu && !(button && button->MyNode().ActiveSelf()) ? inMenu : button;
    }
    if (key.starts_with("menu."))
        return Find(hud->MenuRect(), "Menu_" + name);
    if (key.starts_with("menuek."))
        return Find(hud->MenuExtraRect(), "Ek_" + name);
    return {};
}

bool Center(int32_t tab)
{
    const Ref<ZelkW5TalvorUi> host = ZelkW5TalvorUi::Instance;
    if (!host || !host->Visible)
        return false;
    host->OpenCenter(tab);
    return true;
}

// Takes the full node name, "Menu_" included, unlike the keys of Rect. It raises the button's own
// event, so whatever listens to a press runs here too.
bool ClickMenu(std::string_view name)
{
    const Ref<Box> entry = HudPlaces::Instance ? Find(HudPlaces::Instance->MenuRect(), name) : nullptr;
    const Ref<Button> button = entry ? entry->MyNode().FindBelow<Button>() : nullptr;
    if (button)
        button->Clicked.Raise();
    return bool(button);
}

// False for a key that stands for no window, which sends Run on to the control.
bool OpenWindow(std::string_view key)
{
    const Window* window = WindowOf(key);
    return window && window->Open && window->Open();
}

ZelkW5GuideBalloon::Dir DirFor(const Ref<Box>& rect)
{
    using Dir = ZelkW5GuideBalloon::Dir;
    const Vec2 middle = rect->ToScreen(rect->Area().Center(), rect->CanvasCamera());
    // Screen y grows upwards here. On a screen of 1920 by 1080, a control at (1600, 900) gets
    // LeftOf, and one at (1600, 200) gets RightDown.
    const bool upper = middle.Y > float(Engine::Screen::Height()) / 2;
    if (middle.X > float(Engine::Screen::Width()) / 2)
        return upper ? Dir::LeftOf : Dir::RightDown;
    return upper ? Dir::LeftUp : Dir::LeftDown;
}

std::string Run(const std::string& key, const std::string& title)
{
    const auto ended = [&](const char* result, std::string_view how) {
        Base::Log::Info("[W5-REHBER] Göster {0}: {1}", key, how);
        return LastResult = result;
    };
    LastId = key;
    // Cleared first, so that it stays empty unless a control gets highlighted and never shows the
    // one from an earlier run.
    LastRect = {};
    bool opened = false;
    // An opener that throws leaves opened at false, so the control is pointed at instead.
    Base::Guard::Run("[W5-REHBER] Göster", [&] { opened = OpenWindow(key); });
    if (opened)
        return ended("pencere", "pencere açıldı");

    const Ref<Box> target = Rect(key);
    // A control that exists but is inactive counts as missing, as there would be nothing to see
    // under the balloon.
    if (!target || !target->MyNode().Active())
        return ended("yok", "hedef yok");

    LastRect = target;
    ZelkW5GuideBalloon::Step balloon;
    // The wording differs for a button that leads to a window and for the control itself.
    balloon.text = ZelkUiText::T(WindowOf(key) ? "W5.REHBER.SHOW_HERE_WIN" : "W5.REHBER.SHOW_HERE", title);
    balloon.dir = DirFor(target);
    balloon.data = BalloonTag;
    balloon.pulse = true;
    ZelkW5GuideBalloon::ShowOther(target, balloon);
    ZelkW5GuideHighlight::Run(target, HighlightSeconds);
    return ended("vurgu", target->MyNode().Name + " vurgulandı");
}

// One tip serves all keys.
std::string Tip(std::string_view) { return ZelkUiText::T("W5.REHBER.SHOW_TIP"); }

}
