/*
 * Checks three pieces of the HUD as parts of one host: a toolbar button with its window, the team
 * mark on the radar, and the tracker line of a daily task. Each scenario looks up its pieces and
 * stops early if one is missing, then clicks or plays a server message, waits some frames and
 * compares. Messages enter either through Feed, as a command with its parameters, or through
 * Inject, as a finished event. The two that send requests first mark the link as being in the
 * world through undo.
 */
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/SendEvent.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "GameData/Tables/CircleTaskTable.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Services/ZelkW5WarFlagUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Vec2;
using Engine::Routine;
using Engine::Seconds;
namespace FmiCmd = Protocol::Game::FmiCmd;
using Protocol::Game::ArchiveExtensions::Pack;
using UI::ZelkW5Hud;
using UI::ZelkW5HudRadar;

namespace {

// The same string as the Switch of SvGuideTest. The entries below name it as their host, so both
// places have to change together.
constexpr std::string_view Host = "-zelkW5SvGuideTest";

// Null while there are no modules; callers test it before they dereference it.
Systems::ZelkLink* Link() { return Systems::ZelkSystems::Modules() ? &Systems::ZelkSystems::Modules()->Link : nullptr; }

/// Requests go out as if the server had let the character in.
void BeInWorld(Restores& undo, Systems::ZelkLink& link, int32_t scene)
{
    // Both values go through undo, so that the link doesn't stay in a made-up world after the
    // scenario.
    undo.Set(link.InWorld, true);
    undo.Set(link.SceneRaw, uint32_t(scene));
}

// Positions are floats, so a hundredth of a unit is allowed: 412 and 412.005 are the same place,
// 412 and 413 are not.
bool IsAt(Vec2 a, Vec2 b) { return (a - b).Length() < 0.01f; }

}

/// The button of the war inscription: its tip, its pictures, and that it opens and closes the window.
class WarFlagButtonTest final : public Scenario {
    Routine Steps() override
    {
        const auto place = UI::PlayerActionButton::Of("SavasYaziti");
        // A button can only come from a place, so once the button is there, the lines below use
        // place without asking again.
        const auto button = place ? place->Find<Engine::Ui::Button>() : nullptr;
        Check(button && button->Usable() && button->MyNode().Active(),
              "araç çubuğu «Savaş Yazıtı» (JIE_NAN) düğmesi var, kapısız etkin");
        if (!button)
            co_return;
        Engine::Ui::PointerEvent pointer;
        // No real pointer moves here; the tip is told by hand that one has entered, and gets a
        // frame to show itself.
        if (const auto tip = button->MyNode().FindBelow<UI::ZelkW5HudTip>())
            tip->PointerEntered(pointer);
        co_await Frames(1);
        // Were text 10581 missing, an empty tip would equal it and the check would pass, so it
        // must not be empty.
        const std::string wanted = UI::ZelkNoticeOut::T(10581);
        Check(!wanted.empty() && UI::HudTips::TipShown() == wanted, "ipucu 10581 '" + UI::HudTips::TipShown() + "'");
        const auto icon = place->Find<Engine::Ui::Image>()->Sprite();
        // The names are bound by position, so they depend on the order of the members that
        // Pictures returns. A highlighted picture must be absent; pressed and selected aren't
        // checked.
        const auto& [highlighted, pressed, selected, disabled] = button->Pictures();
        Check(icon && icon->Name == "W5Hud_BTN_JIE_NAN_UP" && !highlighted && disabled
                  && disabled->Name == "W5Hud_BTN_JIE_NAN_GRAY",
              Format("yeni W5 resmi: {0} / {1}", icon ? icon->Name : "yok", disabled ? disabled->Name : "yok"));
        co_await Shot("hud_savas_yaziti_ipucu");
        // The pointer never leaves in this test, so the tip has to be taken away by hand.
        UI::HudTips::HideTip();

        const auto window = UI::ZelkW5WarFlagUi::Instance;
        if (!window || !Link())
            co_return Fail("Savaş Yazıtı penceresi yok");
        BeInWorld(undo, *Link(), client->SceneId);
        // Decides what the click should do: with the switch on the window must open, with it off
        // it must stay shut. The second press ends with a closed window in both cases.
        const bool isOn = Game::ZelkSystemSwitcher::On("FlagLevelUp"_key, true);
        button->Press();
        co_await Seconds(0.3);
        Check(window->Open() == isOn, Format("tık → pencere {0} (FlagLevelUp anahtarı {1}: kapalıysa 6513, pencere yok)",
                                             window->Open() ? "açık" : "kapalı", isOn));
        if (window->Open())
            co_await Shot("hud_savas_yaziti_acik");
        button->Press();
        co_await Seconds(0.3);
        Check(!window->Open(), "ikinci tık → pencere kapandı (ShowWindow(!IsShowWindow))");
    }
};
const Scenario::Entry<WarFlagButtonTest> warFlag({.Kind = ScenarioKind::Hosted, .Host = Host, .Order = 1});

/// The place that a player marks for his team: sent by Alt and a click on the radar, and shown for the own scene only.
class TeamMarkTest final : public Scenario {
    Routine Steps() override
    {
        const auto hud = ZelkW5HudRadar::Instance;
        const auto& radar = client->ui->MainHud->RadarView;
        const float diameter = hud ? hud->RadarDiameter() : 0;
        Check(hud && Link() && radar && diameter > 0, Format("radar takım işareti kuruldu (çap {0})", diameter));
        if (!hud || !Link() || !radar)
            co_return;
        BeInWorld(undo, *Link(), client->SceneId);
        // The click is given as an offset from the middle of the radar. A whole diameter to the
        // right is twice the radius, so it lies outside the circle and must neither be taken nor
        // flash.
        Check(!hud->RadarAltClick(diameter, 0, diameter) && !hud->TeamFlashShown(),
              "çember dışı tık → hiçbir şey (IsInAlphaCircle)");

        // Counts the requests in the log. Earlier ones may stand there already, so the check
        // compares with the count from before the click.
        const auto sent = [] {
            return std::ranges::count_if(Link()->Log, [](const std::string& line) { return Base::Contains(line, "→ 4537"); });
        };
        const auto before = sent();
        // The diameter of the radar spans viewMeters, so 0.3 of one is 0.3 of the other. With the
        // centre at (412.6, 87.9) and 100 meters in view, the click means (442.6, 107.9), and the
        // mark is cut to (442, 107). The offset is about 0.36 of the diameter long, below the
        // radius of 0.5, and so inside the circle.
        const Vec2 there = radar->Center() + Vec2{0.3f, 0.2f} * radar->viewMeters;
        const bool taken = hud->RadarAltClick(0.3f * diameter, 0.2f * diameter, diameter);
        co_await Frames(1);
        Check(taken && sent() == before + 1 && hud->TeamFlashShown()
                  && IsAt(hud->TeamFlashAt(), {std::trunc(there.X), std::trunc(there.Y)}),
              Format("Alt + radar tık → 4537 ({0} ileti), radarda yanıp sönme {1},{2}", sent() - before, hud->TeamFlashAt().X,
                     hud->TeamFlashAt().Y));
        co_await Shot("radar_takim_hedefi");

        const auto scene = uint32_t(client->SceneId);
        constexpr uint32_t group = 256;
        const Vec2 mark = radar->Center() + Vec2{-15, 25};
        // The first row takes scene 2, or 3 if the own one is 2, so it is another scene in either
        // case. The second adds 256: from scene 5 it makes 261, which has the same low byte but
        // must still count as different, as the whole number is compared.
        const struct {
            const char* What;
            uint32_t Scene;
            bool Flashes;
        } marks[] = {{"13737 başka sahne → yanıp sönme yok (IsValidPosInCurrentSection)", scene == 2 ? 3u : 2u, false},
                     {"13737 aynı phy ama grp 1 → yanıp sönme yok (ham u32 phy ile karşılaştırılır, orijinal tuhaflık)",
                      scene + group, false},
                     {"13737 bu sahne → radarda 10 sn yanıp sönme", scene, true}};
        for (const auto& each : marks) {
            // Clears the mark of the click or of the row before. Otherwise a row that expects no
            // flash would fail, and the last one could pass on an old mark.
            hud->TestClearFlash();
            co_await Frames(1);
            Feed(FmiCmd::FMI_STOC_ER_TEAM_WHITHER, uint16_t(mark.X), uint16_t(mark.Y), 0, Pack(each.Scene));
            co_await Frames(2);
            Check(hud->TeamFlashShown() == each.Flashes
                      && (!each.Flashes || IsAt(hud->TeamFlashAt(), {float(uint16_t(mark.X)), float(uint16_t(mark.Y))})),
                  each.What);
        }
        hud->TestClearFlash();
    }
};
const Scenario::Entry<TeamMarkTest> teamMark({.Kind = ScenarioKind::Hosted, .Host = Host, .Order = 2});

/// A master's daily task stands in the tracker with the count of the day.
class MasterTrackerTest final : public Scenario {
    Routine Steps() override
    {
        using GameData::Tables::CircleKind;
        const auto* const table = Quests::ZelkDailyTask::Table();
        auto* const daily = Systems::ZelkSystems::Instance->DailyTask();
        const auto& tracker = client->ui->MainHud->QuestTrace;
        // Becomes the first master task that has a name. The tracker is searched for that name,
        // and an empty one would be found in any text.
        const GameData::Tables::CircleTaskRow* row = nullptr;
        if (table)
            for (const auto& each : table->Rows(CircleKind::Master))
                if (!row && !Quests::ZelkDailyTask::TaskName(each.Id).empty())
                    row = &each;
        Check(row && daily && tracker, Format("usta görevi tablosu seçilen {0}, DailyTask {1}, izleyici {2}", row ? row->Id : -1,
                                              daily != nullptr, bool(tracker)));
        if (!row || !daily || !tracker)
            co_return;
        const std::string name = Quests::ZelkDailyTask::TaskName(row->Id);
        // Ticks the tracker by hand so that its text is up to date, then wants both the name and
        // the count in green, such as "(3/10)".
        const auto shows = [&](const char* count) {
            tracker->Tick();
            return Base::Contains(tracker->Shown(), name)
                   && Base::Contains(tracker->Shown(), Format("<color=#00ff00>({0})</color>", count));
        };
        Inject(Net::TaskListEvent{
            .Type = 1,
            .Tasks = {{.Id = row->Id, .NameId = row->NameId, .CueId = row->CueId, .StoryId = row->StoryId, .CueTrace = true}}});
        co_await Seconds(0.3);
        Check(shows("0/10"), "13201 gelmeden: ad + yeşil (0/10): '" + Short(tracker->Shown(), 160) + "'");

        // The message carries what is left of 100, not what is done: 97 left means 100 − 97 = 3,
        // shown as 3/10.
        constexpr int32_t remaining = 97, place = 3;
        Feed(FmiCmd::FMI_STOC_MASTERTASK_INFO, 0, Protocol::Game::NoPara, Protocol::Game::NoPara, Pack(remaining, place));
        co_await Seconds(0.3);
        Check(daily->Master().Remain == remaining && shows("3/10"),
              "13201 kalan 97 → (100 − 97 = 3/10) yeşil: '" + Short(tracker->Shown(), 160) + "'");
        co_await Shot("hud_usta_gorev_izleyici");
        // Takes the made task out again, so that it doesn't stay in the tracker for whatever runs
        // next.
        Inject(Net::TaskListEvent{.Tasks = {{.IsDel = true, .Id = row->Id}}});
        co_await Frames(1);
    }
};
const Scenario::Entry<MasterTrackerTest> masterTracker({.Kind = ScenarioKind::Hosted, .Host = Host, .Order = 3});

}
