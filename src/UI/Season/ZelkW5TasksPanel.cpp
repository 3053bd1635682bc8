/*
 * Keeps the tasks tab in step with the task model and passes the player's clicks to it. Refresh
 * may run often: it rebuilds the content only when its signature changes, and handles the
 * countdown apart from that, so a passing second rewrites one label. Claims, chests and retries go
 * to the model and then through Redraw, which clears the signature to force a rebuild. Rebuild
 * first decides between the list and a state text, then fills the band, the rows and the result
 * line. While there is no model, Refresh leaves the panel as it was.
 */
#include "UI/Season/ZelkW5TasksPanel.h"

#include "Features/Season/TalvorData.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5TabBar.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using namespace Talvor;
using namespace Protocol::Game;
using TalvorTaskPeriod::Daily;
using TalvorTaskPeriod::Weekly;
using TalvorTaskTexts::Num;

namespace {

constexpr float RowStep = ZelkW5TaskRow::H + 6;

/// What stands in place of the list; empty when there is one.
std::string StateOf(const ZelkTalvorTasks& m, bool weekly, bool anyTasks)
{
    // The error shows only while no new attempt is loading, so a retry turns it back into LOADING.
    if (!m.Board)
        return TalvorTexts::T(m.BoardFailed && !m.BoardLoading() ? "ERR_TIMEOUT" : "LOADING");
    // The turn of the day replaces the list on both tabs. The week has its own text only when it
    // turns at the same time.
    if (m.DayTurning())
        return TalvorTaskTexts::T(weekly && m.WeekTurning() ? "WEEK_TURNING" : "TURNING");
    return anyTasks ? "" : TalvorTaskTexts::T(weekly ? "EMPTY_WEEK" : "EMPTY_DAY");
}

auto ListOrder(const TalvorTaskInfo& task)
{
    // Claimable tasks come first, then open ones, then the rest. Negating the fill puts the
    // fullest first within a group: 0.8 gives -0.8 and sorts before -0.2. The id settles ties, so
    // equal tasks do not swap places between rebuilds.
    const int group = task.State == TalvorTaskState::Claimable ? 0 : task.State == TalvorTaskState::InProgress ? 1 : 2;
    return std::tuple(group, -TalvorTaskRules::Fill(task), task.Id);
}

}

ZelkTalvorTasks* ZelkW5TasksPanel::Tasks() const { return _u ? _u->Tasks() : nullptr; }
// Before the header is built there is no tab bar, and the period counts as daily.
uint8_t ZelkW5TasksPanel::Period() const { return Sub && Sub->Selected == 1 ? Weekly : Daily; }

void ZelkW5TasksPanel::Select(uint8_t period)
{
    // The tab bar's change event would also call Redraw, so it is kept silent to avoid rebuilding
    // twice.
    Sub->Select(period == Weekly ? 1 : 0, /*notify*/ false);
    Redraw();
}

void ZelkW5TasksPanel::OnClaim(uint16_t task)
{
    if (Tasks())
        Tasks()->ClaimTask(task);
    Redraw();
}

void ZelkW5TasksPanel::OnChest(uint8_t index)
{
    if (Tasks())
        Tasks()->ClaimChest(index);
    Redraw();
}

void ZelkW5TasksPanel::OnRetry()
{
    if (Tasks())
        Tasks()->RequestBoard();
    Redraw();
}

void ZelkW5TasksPanel::Redraw()
{
    _sig.Clear();
    Refresh();
}

void ZelkW5TasksPanel::Refresh()
{
    const ZelkTalvorTasks* const m = Tasks();
    if (!m)
        return;
    const uint8_t period = Period();
    // CanReroll also reads the season model and the pass's UI, which are outside this model's
    // change counter, so it needs its own place in the signature.
    _sig.Redraw({m, m->Changes, period, m->DayTurning(), m->WeekTurning(), ZelkW5TaskRow::CanReroll()}, [&] { Rebuild(*m); });

    // -1 stands for no countdown and clears the label. The period is part of the comparison
    // because both tabs can have the same time left but need different texts.
    const int64_t left = !m->Board || m->DayTurning() ? -1 : period == Weekly ? m->WeekLeft() : m->DayLeft();
    if (_resetSig.Changed({left, period}))
        _reset->SetText(
            left < 0 ? "" : TalvorTaskTexts::T(period == Weekly ? "RESET_WEEK" : "RESET_DAY", TalvorTaskTexts::Left(left)));
}

void ZelkW5TasksPanel::Rebuild(const ZelkTalvorTasks& m)
{
    // Both dots are set whichever tab is open, so the hidden tab can still call for attention.
    DailyDot->Set(m.Claimable(Daily));
    WeeklyDot->Set(m.Claimable(Weekly) + m.ChestsClaimable());

    const bool weekly = Period() == Weekly;
    std::vector<TalvorTaskInfo> tasks = m.Tasks(Period());
    const std::string state = StateOf(m, weekly, !tasks.empty());
    const bool listed = state.empty();
    // BandShown reads the state set here, so this must come before the band and the result are
    // filled.
    MakeRoomForBand(weekly && m.HasWeekly() && !m.DayTurning());
    if (BandShown())
        FillBand(m);
    _state->SetActive(!listed);
    _stateText->SetText(state);
    _retry->Rect()->SetActive(!m.Board && m.BoardFailed && !m.BoardLoading());

    const auto inState = [&](uint8_t wanted) { return size_t(std::ranges::count(tasks, wanted, &TalvorTaskInfo::State)); };
    // Claimed tasks are among the done ones: 6 tasks with 2 in progress and 3 claimed give 4 done
    // and 3 claimed.
    const size_t done = tasks.size() - inState(TalvorTaskState::InProgress);
    _summary->SetText(listed ? TalvorTaskTexts::T("SUMMARY", done, tasks.size(), inState(TalvorTaskState::Claimed)) : "");
    _rule->SetText(m.Board ? TalvorTaskTexts::T(weekly ? "RULE_WEEK" : "RULE_DAY") : "");
    // The list is moved away here, so the counts above must be taken first.
    FillRows(m, listed ? std::move(tasks) : std::vector<TalvorTaskInfo>());
    FillResult(m, listed);
}

void ZelkW5TasksPanel::FillRows(const ZelkTalvorTasks& m, std::vector<TalvorTaskInfo> tasks)
{
    std::ranges::sort(tasks, {}, ListOrder);
    MakeRows(tasks.size());
    // The loop covers the rows and not the tasks, so rows left over from a longer list are hidden.
    for (size_t i = 0; i < _rows.size(); i++) {
        _rows[i]->Rect->SetActive(i < tasks.size());
        if (i >= tasks.size())
            continue;
        _rows[i]->Rect->SetPosition({0, -(2 + RowStep * float(i))});
        _rows[i]->Fill(tasks[i], m.IsClaiming(tasks[i].Id), m.HasWeekly());
    }
    // Rows are 66 apart: with three, the last starts at 134 and ends at 194, inside a content
    // height of 202.
    _content->SetHeight(4 + RowStep * float(tasks.size()));
}

void ZelkW5TasksPanel::FillBand(const ZelkTalvorTasks& m)
{
    const std::vector<TalvorWeeklyChestInfo>& chests = m.Board->Chests;
    const int32_t points = m.WeeklyPoints();
    // Needs a board with at least one chest, as an empty range has no maximum. The floor of 1
    // keeps the divisions below from dividing by zero.
    const float most = std::max<float>(1, std::ranges::max(chests, {}, &TalvorWeeklyChestInfo::Points).Points);
    // The first chest above the current points is taken as the next, so the chests must be in
    // rising order. With chests at 100, 200 and 300 and 150 points, the next is 200 with 50 to go,
    // and the bar stands at 0.5.
    const auto next = std::ranges::find_if(chests, [&](const TalvorWeeklyChestInfo& chest) { return chest.Points > points; });
    const bool all = next == chests.end();
    _wPoints->SetText(TalvorTaskTexts::T("WK_POINTS", Num(points)) + " · "
                      + (all ? TalvorTaskTexts::T("WK_ALL") : TalvorTaskTexts::T("WK_NEXT", Num(next->Points - points))));
    SetBar(_wBar, float(points) / most, all ? Th().jade : Th().gold);

    for (uint8_t i = 0; i < Chests.size(); i++) {
        const TalvorWeeklyChestInfo* const chest = m.Chest(i);
        _wMarks[i].Show(chest);
        Chests[i]->Rect->SetActive(chest);
        if (!chest)
            continue;
        _wMarks[i].Set(BarX, _barW, chest->Points / most, TalvorTaskTexts::T("WK_MARK", Num(chest->Points)),
                       points >= chest->Points);
        Chests[i]->Fill(*chest, points, m.IsChestClaiming(i), m.ChestClaiming(), m.WeekTurning());
    }
}

void ZelkW5TasksPanel::FillResult(const ZelkTalvorTasks& m, bool listed)
{
    const auto show = [this](const std::string& text, uint16_t code) {
        Write(_result, text, code == TalvorTaskResult::Ok ? Th().jade : Th().cinnabar);
    };
    // A chest's result outranks a task's while the band is shown; on the daily tab the band is
    // hidden and the task's result gets its turn.
    if (BandShown() && m.ChestResult) {
        const auto [index, code] = *m.ChestResult;
        const TalvorWeeklyChestDef* const def = TalvorData::Chest(index);
        // The points come from the board if it has the chest, otherwise from the data table, and
        // as a last resort are 0.
        const int32_t points = m.Chest(index) ? m.Chest(index)->Points : def ? def->points : 0;
        return show(TalvorTaskTexts::T("CH_NAME", index + 1, Num(points)) + ": " + TalvorTaskTexts::ChestResult(code, points),
                    code);
    }
    if (!m.TaskResult || !listed)
        return _result->SetText("");
    const auto [id, code] = *m.TaskResult;
    // A result for a task of the other tab is kept blank. If the task has left the board there is
    // no name to show, so only a failure is reported.
    if (const TalvorTaskInfo* const task = m.Task(id))
        show(task->Period == Period() ? TalvorTaskTexts::Name(*task) + ": " + TalvorTaskTexts::Result(code) : "", code);
    else
        show(code == TalvorTaskResult::Ok ? "" : TalvorTaskTexts::Result(code), code);
}

std::vector<Ref<ZelkW5TaskRow>> ZelkW5TasksPanel::Rows() const
{
    std::vector<Ref<ZelkW5TaskRow>> shown = _rows;
    std::erase_if(shown, [](const Ref<ZelkW5TaskRow>& row) { return !IsOn(row->Rect); });
    return shown;
}

Ref<ZelkW5TaskRow> ZelkW5TasksPanel::Row(uint16_t task) const
{
    const auto row =
        std::ranges::find_if(_rows, [&](const Ref<ZelkW5TaskRow>& each) { return IsOn(each->Rect) && each->Id == task; });
    return row == _rows.end() ? nullptr : *row;
}

float ZelkW5TasksPanel::MarkX(int32_t index) const
{
    return index >= 0 && std::cmp_less(index, _wMarks.size()) ? _wMarks[size_t(index)].Line->Box().Position().X : -1;
}

std::vector<std::string> ZelkW5TasksPanel::MarkLabels() const
{
    std::vector<std::string> labels;
    for (const BarMark& mark : _wMarks)
        if (mark.Text->MyNode().ActiveSelf())
            labels.push_back(mark.Text->Text());
    return labels;
}

}
