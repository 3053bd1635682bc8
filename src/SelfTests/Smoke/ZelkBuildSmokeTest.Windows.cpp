/*
 * Opens the game's windows one by one and checks that each appears, or stays shut with the right
 * notice where a Gate says so. WindowRound builds the table of rows, and TryWindow plays one row
 * by comparing the open panels before and after its toggle. The power map, the radar button and
 * several further checks follow once the table is done. Each step puts back what it opened, since
 * a leftover panel would blur the comparison of the next.
 */
#include "SelfTests/Smoke/ZelkBuildSmokeTest.h"

#include "Features/Contest/ZelkArena.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Start/ZelkFeatures.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkAssistantUi.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Character/ZelkTitleUi.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkW5SiegeUi.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkKindredUi.h"
#include "UI/Trade/ZelkMallUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Systems::ZelkSystems;

namespace {

/// Why a window has to stay shut, and how the player is told.
struct Gate {
    // A function rather than a value, so the state is read when the row is tried and not when the
    // table is built.
    bool (*IsShut)() = nullptr;
    const char* Notice = nullptr;    // the key of its text; null: he is not
    const char* Line = nullptr;      // {0}: whether it was shown
    // The notice comes in a box that itself counts as an open panel; TryWindow leaves it out of
    // the comparison and hides it afterwards.
    bool IsModal = false;
};

// Missing modules count as being without a guild, so the window is then expected to stay shut.
const Gate GuildGate{[] {
                         const auto modules = ZelkSystems::Modules();
                         return !modules || !modules->Guild || !modules->Guild->InGuild();
                     },
                     "9645:I.LONCA.PENCERE",
                     "loncasız → pencere açılmadı, 9645 «Bir veldrana üye değilsin!» {0} (orijinal I.LONCA.PENCERE)", true};
// With no Notice, TryWindow takes the player as told and only asks that nothing opened.
const Gate MallGate{[] {
                        const auto modules = ZelkSystems::Modules();
                        return !modules || !modules->Shop || modules->Shop->Server != Shop::ShopServerState::Enabled;
                    },
                    nullptr, "sunucuda mağaza kapalı → pencere açılmadı, metin yok (orijinal ES.42)"};
// Here missing modules do not shut the window, unlike in the two gates above: only a flag equal to
// false does.
const Gate ForgeGate{[] {
                         const auto modules = ZelkSystems::Modules();
                         return modules && modules->Ztl && modules->Ztl->WindowFlag() == false;
                     },
                     "81112:Z.20", "özel bayrak 3 yok → pencere açılmadı, 81112 uyarısı {0} (orijinal Z.20)"};

// Owner is deduced apart from Window, so a method inherited from a base class fits as well. The
// reference is captured by value, and an empty one makes the action do nothing; TryWindow then
// reports that no window opened.
template <typename Window, typename Owner = Window>
std::function<void()> Toggle(Engine::Ref<Window> window, void (Owner::*toggle)())
{
    return [=] {
        if (window)
            (*window.*toggle)();
    };
}

template <typename Window>
std::function<void()> Toggle(Engine::Ref<Window> window)
{
    return Toggle(window, &Window::Toggle);
}

// The time limit keeps an older notice with the same key from passing for the answer to this
// toggle.
bool WasTold(std::string_view key, Base::DateTime since)
{
    return std::ranges::any_of(UI::ZelkUiNotify::Recent(),
                               [&](const UI::ZelkUiNotify::Entry& entry) { return entry.TextKey == key && entry.Utc >= since; });
}

}

struct ZelkBuildSmokeTest::WindowRow {
    std::string Label;
    std::function<void()> Toggle;
    // Null: no picture is taken.
    const char* Picture = nullptr;
    const SelfTests::Gate* Gate = nullptr;
    Condition HasCome = {};    // of one that asks the server first
};

Routine ZelkBuildSmokeTest::WindowRound()
{
    const UI::ZelkGameUi& ui = Ui();
    std::vector<WindowRow> rows = {
        {"Çanta (B)", Toggle(ui.Items, &UI::ZelkBagUi::ToggleBag), "build_pencere_canta.png"},
        {"Karakter/ekipman (C)", Toggle(ui.Items, &UI::ZelkBagUi::ToggleEquip), "build_pencere_karakter.png"},
        {"Beceri (K)", Toggle(ui.Skills)},
        {"Görev (Q)", Toggle(ui.Quests), "build_pencere_gorev.png"},
        {.Label = "Lonca (G)", .Toggle = Toggle(ui.Guild), .Gate = &GuildGate},
        {"Arkadaş/takım (F)", Toggle(ui.Friends)},
        {"Dünya haritası (M)", Toggle(ui.WorldMap), "build_pencere_harita.png"},
        {"Ayarlar (F10)", Toggle(ui.Settings)},
        {"Sistem menüsü (Esc)", Toggle(ui.SystemMenu)},
        {.Label = "Mağaza",
         .Toggle = Toggle(ui.Mall),
         .Gate = &MallGate,
         .HasCome = [mall = ui.Mall] { return !mall || mall->Open(); }},
        {"Sıralama (O)", Toggle(ui.Rank)},
        {"Etkinlik (H)", Toggle(ui.Activity)},
        {"Zindan listesi (N)", Toggle(ui.Dungeon)},
        {.Label = "Arıtma/ZTL (Y)", .Toggle = Toggle(ui.Ztl), .Gate = &ForgeGate},
        {"Yıldız ruhu (U)", Toggle(ui.StarChart)},
        {"Unvan (T)", Toggle(ui.Titles)},
        {"Yardımcı", Toggle(ui.Assistant)},
        {"Otomatik av ayarları", Toggle(ui.AutoKill, &UI::ZelkAutoKillUi::ToggleSettings)},
    };
    if (Game::ZelkFeatures::Kindred())
        rows.push_back({"Aile (J)", Toggle(ui.Kindred)});

    // The coroutines hand their results back through pointers into this frame, which stays alive
    // while they are awaited. The ESC round counts as one more window: 18 good rows and a failed
    // ESC round give 18/19.
    int32_t ok = 0;
    for (const WindowRow& row : rows)
        co_await TryWindow(row, &ok);
    bool escOk = false;
    co_await EscMenuRound(&escOk);
    if (Ui().WorldMap && Ui().Contest)
        co_await TryPowerMap();
    co_await TryRadarBattle();
    Step(Format("pencere turu: {0}/{1} açıldı (ESC menüsü aç/kapat {2} dahil)", ok + escOk, rows.size() + 1, escOk ? "✔" : "✘"));

    CheckDebugText();
    if (client->camRig)
        co_await CheckViewModes();
    co_await CheckCjkFont();
    co_await CheckShops();
    CheckProduction();
    co_await CheckPlayerMenu();
}

Routine ZelkBuildSmokeTest::TryWindow(WindowRow row, int32_t* ok)
{
    // Read once, before the toggle, so that the whole row is judged by the same state.
    const bool isShut = row.Gate && row.Gate->IsShut();
    const Base::DateTime since = Base::DateTime::UtcNow();
    // Panels that were open already are taken out of the later list, so only what this toggle
    // brought up is left.
    const auto before = Ui().OpenPanels();
    row.Toggle();
    co_await Frames(2);
    // A gated window is not waited for, as its answer would never come and the full 4 s would
    // pass.
    if (row.HasCome && !isShut)
        co_await Await(row.HasCome, 4);
    auto opened = Ui().OpenPanels();
    std::erase_if(opened, [&](const auto& panel) { return std::ranges::count(before, panel) > 0; });

    if (isShut) {
        if (row.Gate->IsModal)    // the box that tells why
            std::erase(opened, Ui().MsgBalls->Box());
        const bool told = !row.Gate->Notice || WasTold(row.Gate->Notice, since);
        *ok += opened.empty() && told;
        // A gated row succeeds by opening nothing; it then counts in ok like an opened window.
        Check(opened.empty() && told, row.Label + ": " + Format(row.Gate->Line, told ? "gösterildi" : "YOK"));
    } else if (opened.empty()) {
        Fail("pencere açılmadı: " + row.Label);
    } else {
        ++*ok;
        Step("✔ pencere açıldı: " + row.Label + " (" + opened.front()->MyNode().Name + ")");
        if (row.Picture)
            co_await Shot(row.Picture);
    }
    // Toggles back whatever came up. A gated window that stayed shut is left alone, because a
    // second toggle would only ask for it again.
    if (!isShut || !opened.empty())
        row.Toggle();
    if (isShut && row.Gate->IsModal)
        UI::ZelkMsgBallUi::HideBox();
    co_await NextFrame();
}

Routine ZelkBuildSmokeTest::TryPowerMap()
{
    const auto map = Ui().WorldMap;
    const auto contest = Ui().Contest;
    map->Toggle();
    co_await NextFrame();
    map->OpenPowerMap();
    co_await Engine::RealSeconds(1);
    Check(contest->PowerMapOpen(), "büyük harita → Güç Haritası sekmesi açıldı (kuşatma güç haritası, 4781 isteği)");
    if (contest->PowerMapOpen()) {
        co_await Shot("build_guc_haritasi.png");
        // The panel is hidden by hand only while the W5 siege window is not active.
        if (!UI::ZelkW5SiegeUi::Active())
            contest->PowerMap->MyNode().SetActive(false);
    }
    // Opening the power map may have shut the big map already, and a toggle would then open it
    // again.
    if (map->Open())
        map->Toggle();
    co_await NextFrame();
}

Routine ZelkBuildSmokeTest::TryRadarBattle()
{
    Ui().RadarBattle();
    co_await NextFrame();
    // The button leaves its outcome as text in LastRadarBattle, so an empty text means that the
    // press had no effect.
    Check(!Ui().LastRadarBattle.empty(), "radar savaş düğmesi: " + Ui().LastRadarBattle);
    if (ZelkSystems::Modules() && ZelkSystems::Modules()->Arena)
        Try(ZelkSystems::Modules()->Arena->RadarClick());    // takes the press back
    co_await NextFrame();
}

}
