/*
 * Composes the season-task card of the tracker, which has three lines and a dot, and decides where
 * a click on it leads. Tick is called every frame but rewrites the labels only when the model, its
 * change counter, the pending count or the login flag differs from what was last drawn. LinesOf
 * builds the texts from the model, with Status choosing the second line. A click reads the model
 * afresh through the host, so it follows what waits at that moment and not what was drawn.
 */
#include "UI/Season/ZelkW5TaskCard.h"

#include "Features/Season/ZelkTalvorTasks.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Season/ZelkW5TasksPanel.h"

namespace Zelk::UI {

using namespace Protocol::Game;
using Talvor::ZelkTalvorTasks;
using ZelkW5Ui::Th;

namespace {

bool IsOpen(const TalvorTaskInfo& task) { return task.State == TalvorTaskState::InProgress; }
// A claimable task counts as done, just like a claimed one: of 5 tasks with 2 in progress, this
// gives 3.
size_t Done(const std::vector<TalvorTaskInfo>& tasks) { return tasks.size() - size_t(std::ranges::count_if(tasks, IsOpen)); }
std::string Next(const TalvorTaskInfo& task)
{
    return TalvorTaskTexts::T("CARD_NEXT", TalvorTaskTexts::Name(task), TalvorTaskTexts::Progress(task));
}

std::string Status(const std::vector<TalvorTaskInfo>& daily, int32_t tasks, int32_t chests)
{
    // Claimable tasks outrank chests, and the next open task is named only when neither waits. So
    // 2 tasks and 1 chest give CARD_CLAIM_CHEST, while 0 and 1 give CARD_CHEST. A day without
    // tasks gives an empty text, which LinesOf leaves out.
    if (tasks > 0)
        return TalvorTaskTexts::T(chests > 0 ? "CARD_CLAIM_CHEST" : "CARD_CLAIM", tasks, chests);
    if (chests > 0)
        return TalvorTaskTexts::T("CARD_CHEST", chests);
    const auto open = std::ranges::find_if(daily, IsOpen);
    return open != daily.end() ? Next(*open) : daily.empty() ? "" : TalvorTaskTexts::T("CARD_ALLDONE");
}

std::vector<std::string> LinesOf(const ZelkTalvorTasks& m)
{
    std::vector<std::string> lines;
    const std::vector<TalvorTaskInfo> daily = m.Tasks(TalvorTaskPeriod::Daily), weekly = m.Tasks(TalvorTaskPeriod::Weekly);
    // At most two lines come from here and one more from below, which matches the three labels
    // Tick fills.
    if (m.Board) {
        lines.push_back(daily.empty() ? Base::Format("{0} · {1} {2}/{3}", TalvorTaskTexts::T("EMPTY_DAY"),
                                                     TalvorTaskTexts::T("SUB_WEEKLY"), Done(weekly), weekly.size())
                                      : TalvorTaskTexts::T("CARD_LINE", Done(daily), daily.size(), Done(weekly), weekly.size()));
        if (std::string status = Status(daily, m.Claimable(0), m.ChestsClaimable()); !status.empty())
            lines.push_back(std::move(status));
    }
    // A task already begun is named only when the status line is taken by task claims; otherwise
    // Status names an open task itself. A waiting login reward takes the line first.
    const auto begun = std::ranges::find_if(daily, [](const TalvorTaskInfo& task) { return IsOpen(task) && task.Progress > 0; });
    if (m.LoginClaimable())
        lines.push_back(TalvorTaskTexts::T("CARD_LOGIN"));
    else if (m.Claimable(0) > 0 && begun != daily.end())
        lines.push_back(Next(*begun));
    return lines;
}

void OpenWhatWaits(const Ref<ZelkW5TalvorUi>& host)
{
    const ZelkTalvorTasks* const m = host->Tasks();
    // Chests matter only when no task can be claimed, and the login tab only when neither waits.
    // Without a model both flags are false and the tasks tab opens.
    const bool noTasks = m && m->Claimable(0) == 0, chests = noTasks && m->ChestsClaimable() > 0;
    host->OpenCenter(noTasks && !chests && m->LoginClaimable() ? ZelkW5TalvorUi::LoginTab : ZelkW5TalvorUi::TasksTab);
    // Chests are shown on the weekly side, so the panel is switched there once the centre has been
    // opened. The centre or its panel may be unset.
    if (chests && host->Center && host->Center->TasksPanel)
        host->Center->TasksPanel->Select(TalvorTaskPeriod::Weekly);
}

}

Ref<ZelkW5TaskCard> ZelkW5TaskCard::Build(const Ref<HudPlaces>& hud, const Ref<ZelkW5TalvorUi>& host)
{
    const auto click = [host] {
        if (host)
            OpenWhatWaits(host);
    };
    return Create<ZelkW5TaskCard>(hud, {.name = "GunlukGorev",
                                        .heading = TalvorTaskTexts::T("CARD"),
                                        .icon = TalvorTexts::Art("gorev_gunluk"),
                                        .lines = {{Th().txt}, {Th().txt2}, {Th().goldHi}},
                                        .click = click});
}

void ZelkW5TaskCard::Tick(const ZelkTalvorTasks* m)
{
    // A disabled model is treated like none, so the lines are emptied and the dot gets 0.
    if (m && !m->Enabled())
        m = nullptr;
    const int32_t pending = m ? m->Pending() : 0;
    const bool login = m && m->LoginClaimable();
    if (!_drawn.Changed({m, m ? m->Changes : 0, pending, login}))
        return;
    const std::vector<std::string> lines = m ? LinesOf(*m) : std::vector<std::string>();
    for (size_t i = 0; i < 3; i++)
        LineLabel(i).SetText(i < lines.size() ? lines[i] : "");
    // The login reward has a line of its own and is discounted here: pending 1 with login set
    // keeps this line in txt2, pending 2 turns it goldHi.
    LineLabel(1).SetColor(pending > int32_t(login) ? Th().goldHi : Th().txt2);
    LineLabel(2).SetColor(login ? Th().goldHi : Th().txt);
    SetLines(int32_t(lines.size()));
    SetDot(pending);
}

}
