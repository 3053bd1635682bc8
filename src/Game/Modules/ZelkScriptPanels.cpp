/*
 * Answers one message of the server, FMI_STOC_OPEN_PLAYER_PANEL, by raising the event for the
 * panel that its Para1 names. A panel with a window goes through Open first, which logs and
 * remembers it, so a listener already finds it in Opened. A panel without a case here is dropped
 * in silence when TakenElsewhere knows it; otherwise it is kept in Unhandled and told through
 * UnhandledPanel.
 */
#include "Game/Modules/ZelkScriptPanels.h"

#include "Base/Bytes.h"
#include "Features/Forge/ZelkPharmacy.h"
#include "Features/Forge/ZelkZtl.h"

namespace Zelk::Game {

using Base::Format;

bool ZelkScriptPanels::TakenElsewhere(int32_t panel)
{
    // Lottery and SuperBox of the enum stand here as 103 and 148, so they reach the default case
    // of OnEvent and end there quietly.
    constexpr int32_t others[] = {1,  2,   5,   23,  24,  25,  39,  40,  45,  75,  83,  84,  85,  86,
                                  87, 103, 107, 140, 148, 154, 155, 156, 157, 162, 163, 167, 168, 169};
    return std::find(std::begin(others), std::end(others), panel) != std::end(others) || Ztl::ZelkZtl::PageOfPanel(panel);
}

void ZelkScriptPanels::OnEvent(const Net::NetEvent& e)
{
    const auto* m = Is(e, Protocol::Game::FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL);
    if (!m)
        return;
    switch (m->Para1) {
    case HonorActive: Open(m->Para1, "karakter penceresi"); return CharacterRequested.Raise();
    case HousecarlItem: Open(m->Para1, "侍卫 liste penceresi"); return HousecarlListRequested.Raise();
    case HousecarlCompose: Open(m->Para1, "祭炼炉 penceresi"); return JiLianPageRequested.Raise(m->Para1);
    case CimeliaHatch: Open(m->Para1, "祭炼炉 penceresi (唤醒)"); return JiLianPageRequested.Raise(m->Para1);
    case ViewMode: Open(m->Para1, "görüş kipi penceresi"); return ViewModeRequested.Raise();
    case TaskList: {
        constexpr uint32_t none = 0xFFFFFFFF;
        // With fewer than four bytes of data the task is 0xFFFFFFFF, and listeners get that value.
        // A task of 0 is logged as none too, yet is raised as 0.
        const uint32_t task = Base::LoadOr<uint32_t>(m->Data, 0, none);
        Open(m->Para1, task == 0 || task == none ? "görev penceresi" : Format("görev penceresi (görev {0})", task));
        return TaskListRequested.Raise(task);
    }
    case ComposeSelPro:
        if (Craft::ZelkPharmacy::Ported) {
            Open(m->Para1, "üretim mesleği seçimi");
            return ProSelectRequested.Raise();
        }
        DeadPanels++;
        return Ev("13523 {44} üretim mesleği seçimi: sunucuda desteği yok, pencere açılmaz");
    case TeamFbLevel: DeadPanels++; return Ev(Format("13523 {{158}} zindan zorluğu {0}: penceresi yok", m->Para2));
    default:
        if (!TakenElsewhere(m->Para1))
            OnUnhandled(*m);
    }
}

void ZelkScriptPanels::Open(int32_t panel, const std::string& line)
{
    Ev(Format("13523 {{{0}}} {1}", panel, line));
    // Trimmed after the push: the 201st entry drops the oldest, and 200 stay.
    Opened.push_back(panel);
    if (Opened.size() > MostKept)
        Opened.pop_front();
}

void ZelkScriptPanels::OnUnhandled(const Protocol::Game::SPackMessage& m)
{
    Unhandled.push_back({m.Para1, m.Para2, m.Para3});
    if (Unhandled.size() > MostKept)
        Unhandled.pop_front();
    // The log shows both words signed, so 65535 reads as -1; the kept request and the event have
    // them unsigned.
    Ev(Format("13523 {{{0}, {1}, {2}}} KARŞILANMAYAN PANEL (veri {3} B)", m.Para1, int16_t(m.Para2), int16_t(m.Para3),
              m.Data.size()),
       true);
    UnhandledPanel.Raise(m.Para1, m.Para2, m.Para3);
}

}
