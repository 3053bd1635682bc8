/*
 * Holds the plan of the sweep: how the test is registered, which windows it tries and in what
 * order. Steps writes the table header, brings the player into a known state with Prepare, and
 * then runs either one part chosen by a switch or the full round of keys, HUD, direct calls,
 * commands and menu. The sweeps here differ in where they get their actions, and each hands them
 * to Open, which does the waiting, judging and reporting.
 */
#include "SelfTests/Preview/ZelkW5TaramaCanliTest.h"

#include "Base/Regex.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Activity/ZelkW5AutoKillUi.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Character/ZelkW5LevelUpTipUi.h"
#include "UI/Character/ZelkW5StarChartUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Forge/ZelkW5AuguryUi.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Map/ZelkW5FindPathUi.h"
#include "UI/Map/ZelkW5VillageUi.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Services/ZelkW5WarFlagUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Settings/ZelkW5ViewModeUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/W5Kit/ZelkW5Button.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
namespace Application = Engine::Application;

namespace {

// Registers the test under its command line switch and names the folder and table for its results.
const Scenario::Entry<ZelkW5TaramaCanliTest> w5TaramaCanliTest({.Switch = "-zelkW5Tarama",
                                                                .Tag = "[W5-TARAMA]",
                                                                .Folder = "tarama",
                                                                .Table = "tarama.tsv",
                                                                .Width = 1920,
                                                                .Height = 1080,
                                                                .MostSeconds = 2300,
                                                                .IsSurvey = true});

// Names as PressKey takes them, pressed in this order.
constexpr const char* KeyNames[] = {
    "ITEM1",        "ATTRIBUTE1",     "EQUIP1",           "SKILL1",     "MISSION1",  "CORPS1",       "MAKE_FRIEND_MENU1",
    "TEAM_MENU1",   "GAMESHOP_MENU1", "RADAR_NAME_POS1",  "ZunTianLu1", "Activity1", "Pharmacy1",    "Kindred1",
    "INTERCHANGE1", "HELP1",          "OPEN_QUERY_LIST1", "MSGBALL1",   "COUNTRY1",  "SHOW_SWITCH1", "QUICKBAR_EX1",
    "SYSTEM1"};

// Window, method and arguments are template parameters, so each use yields a plain function that
// fits the pointer in the table below. A missing instance throws, which Open turns into a row.
template <typename Window, auto Method, auto... Arguments>
void OpenWindow()
{
    if (!Window::Instance)
        throw Base::InvalidState("Instance yok");
    (Window::Instance.Get()->*Method)(Arguments...);
}

/// Those that neither a server nor an NPC has to open.
const struct {
    const char* Name;
    void (*Open)();
} Direct[] = {
    {"ZelkW5AchievementUi", &OpenWindow<UI::ZelkW5AchievementUi, &UI::ZelkW5AchievementUi::Toggle>},
    {"ZelkW5AuguryUi", &OpenWindow<UI::ZelkW5AuguryUi, &UI::ZelkW5AuguryUi::Toggle>},
    {"ZelkW5AutoKillUi", &OpenWindow<UI::ZelkW5AutoKillUi, &UI::ZelkW5AutoKillUi::Toggle>},
    {"ZelkW5FindPathUi", &OpenWindow<UI::ZelkW5FindPathUi, &UI::ZelkW5FindPathUi::Toggle>},
    {"ZelkW5GuideUi", &OpenWindow<UI::ZelkW5GuideUi, &UI::ZelkW5GuideUi::Toggle>},
    {"ZelkW5GuildUi", &OpenWindow<UI::ZelkW5GuildUi, &UI::ZelkW5GuildUi::Toggle>},
    {"ZelkW5StarChartUi", &OpenWindow<UI::ZelkW5StarChartUi, &UI::ZelkW5StarChartUi::Toggle>},
    {"ZelkW5VipPetUi", &OpenWindow<UI::ZelkW5VipPetUi, &UI::ZelkW5VipPetUi::Toggle>},
    {"ZelkW5WarFlagUi", &OpenWindow<UI::ZelkW5WarFlagUi, &UI::ZelkW5WarFlagUi::Toggle>},
    {"ZelkW5ZtlUi", &OpenWindow<UI::ZelkW5ZtlUi, &UI::ZelkW5ZtlUi::Toggle>},
    {"ZelkW5ViewModeUi", &OpenWindow<UI::ZelkW5ViewModeUi, &UI::ZelkW5ViewModeUi::Toggle>},
    {"ZelkW5TalvorSeasonUi", &OpenWindow<UI::ZelkW5TalvorSeasonUi, &UI::ZelkW5TalvorSeasonUi::Toggle>},
    {"ZelkW5VillageUi", &OpenWindow<UI::ZelkW5VillageUi, &UI::ZelkW5VillageUi::Show>},
    {"ZelkW5LevelUpTipUi", &OpenWindow<UI::ZelkW5LevelUpTipUi, &UI::ZelkW5LevelUpTipUi::Show>},
};

}

// The switches are read in order and the first match ends the run after its part, so two of them
// together do not add up.
Routine ZelkW5TaramaCanliTest::Steps()
{
    Row({"kaynak", "açılan", "pencere", "boyut", "bulgular", "ESC", "ekran"});
    co_await Prepare();
    if (Application::HasArgument("-zelkTaramaSagTik"))
        co_return co_await SweepPlayerMenu();
    if (Application::HasArgument("-zelkTaramaF2"))
        co_return co_await CheckCimelia();
    if (Application::HasArgument("-zelkTaramaF4b"))
        co_return co_await SmokeRun();
    const std::string only = Application::Argument("-zelkTaramaNpcAd");
    // A name filter starts the NPC sweep even without the NPC switch, and the PK mode window is
    // opened once before it.
    if (!only.empty())
        co_await OpenPkMode();
    if (Application::HasArgument("-zelkTaramaNpc") || !only.empty())
        co_return co_await SweepNpcs(IntArg("-zelkTaramaNpc", 40), only);
    co_await SweepKeys();
    co_await SweepHud();
    co_await SweepDirect();
    co_await SweepCommands();
    co_await SweepMenu();
}

void ZelkW5TaramaCanliTest::OnNet(const Net::NetEvent& event)
{
    // Logs chat with speaker 0 as the server's words, next to the step that caused it. A text of
    // 299 UTF-16 units is still logged, one of 300 is not.
    constexpr size_t longest = 299;
    if (const auto* const said = event.As<Net::ChatEvent>();
        said && said->Chat.SpeakerCrid == 0 && Base::Utf16Length(said->Chat.Text) <= longest)
        Step("  sunucu: «" + said->Chat.Text + "»");
}

// Gives the later sweeps a common start: scene 1, level 40 and a cleared screen. The HUD is
// pictured after the clearing, so that no window covers it.
Routine ZelkW5TaramaCanliTest::Prepare()
{
    constexpr int32_t level = 40;
    const auto log = [this](const std::string& line) { Step(line); };
    Step(Format("oyunda: '{0}' sahne {1}", client->Self->displayName, client->SceneId));
    co_await ZelkW5PkOnayTest::Kapat(1, log);
    co_await Goto(1);
    co_await EnsureLevel(level);
    co_await Seconds(2);
    co_await CloseAll();
    co_await Picture("hud");
    Report("HUD", "-", {}, {}, {}, _picture);
}

Routine ZelkW5TaramaCanliTest::OpenPkMode()
{
    const auto hud = UI::HudPlaces::Instance;
    // Each lookup passes a null on, so a missing HUD, place or button ends in the same failure.
    const auto place = hud ? hud->MyNode().FindDeep("PkKipi") : nullptr;
    const auto button = place ? place->FindBelow<Engine::Ui::Button>() : nullptr;
    if (!button)
        co_return Fail("PkKipi yok");
    co_await Open({"hud", "PkKipi", [button] { button->Press(); }});
}

Routine ZelkW5TaramaCanliTest::SweepKeys()
{
    for (const char* const key : KeyNames)
        co_await Open({"kısayol", key, [key] { PressKey(key); }});
}

Routine ZelkW5TaramaCanliTest::SweepHud()
{
    // Leaves out buttons that act on the game or leave it instead of opening a window. The match
    // is against the path with three ancestors, so a button with a harmless name is skipped too
    // when it sits under, say, a "Quick" bar.
    static const Base::Regex skipped(
        "(Slot|Yuva|Kisayol|Quick|Sohbet|Chat|Oto|Auto|Binek|Ride|Jump|Zoom|Yakin|Uzak|Hedef|Target|Kamera|Camera|"
        "Exit|Quit|Logout|Cikis)",
        Base::Regex::IgnoreCase);
    const auto hud = UI::HudPlaces::Instance;
    if (!hud)
        co_return Fail("W5 HUD yok");
    // The buttons are listed once, but each is tested when its turn comes, because an earlier
    // press may have removed or disabled it.
    for (const auto& button : hud->MyNode().All<Engine::Ui::Button>())
        if (button && button->Active() && button->Usable() && !skipped.Matches(PathOf(button->MyNode(), 3)))
            co_await Open({"hud", PathOf(button->MyNode(), 2), [button] { button->Press(); }});
}

// Depends on Open closing everything beforehand: a Toggle on a window that is still open would
// close it.
Routine ZelkW5TaramaCanliTest::SweepDirect()
{
    for (const auto& window : Direct)
        co_await Open({"doğrudan", window.Name, window.Open});
}

Routine ZelkW5TaramaCanliTest::SweepCommands()
{
    const std::pair<const char*, const char*> commands[] = {
        {".shop 1 1", "dükkân"}, {".shop 514 0", "demirci"}, {".depo", "depo"}, {".mail Konu Metin", "mektup"}};
    // Sent as chat lines, and given 2.5 for the window to appear.
    for (const auto& [command, what] : commands)
        co_await Open({"gm", Format("{0} ({1})", command, what), [this, command] { Chat(command); }, 2.5});
}

/// The ways out of the game ask first; nobody answers, and nothing would come of a yes.
Routine ZelkW5TaramaCanliTest::SweepMenu()
{
    // The hook must be in place before the first button is pressed, since some of these buttons
    // lead out of the game.
    undo.Set(UI::ZelkW5SystemMenuUi::PathHook, [](const std::string&) { return true; });
    for (const char* const name : {"Bn_XueZe", "BN_TuiChu", "BN_QieXian", "BN_SheZhi", "BN_ZhiZuo"}) {
        // The previous button may have closed or covered the menu, so it is cleared and shown
        // again for each name.
        co_await CloseAll();
        const auto menu = UI::ZelkW5SystemMenuUi::Instance;
        if (!menu)
            co_return Fail("sistem menüsü yok");
        // Shown outside Open, and the last flag below keeps it there. The menu is thus in the
        // snapshot, and the row describes what the button opens, not the menu.
        menu->Show(true);
        co_await Seconds(0.5);
        // A menu that did not open and a button it does not have both end as "menüde yok", and the
        // loop goes on with the next name.
        const auto button = menu->Open() ? menu->ButtonNamed(name) : nullptr;
        if (!button)
            Report("esc-menü", name, {}, {"menüde yok"});
        else
            co_await Open({"esc-menü", name, [button] { button->button->Press(); }, 1.2, false, true});
    }
}

}
