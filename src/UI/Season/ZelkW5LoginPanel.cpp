/*
 * Refresh compares a few values of the tasks object with those drawn last and refills the days and
 * today's band only when one has changed. The countdown to the next day has a comparison of its
 * own. Claims and retries are sent out first and then refresh the panel; without a tasks object a
 * refresh leaves everything as it was.
 */
#include "UI/Season/ZelkW5LoginPanel.h"

#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "UI/Season/TalvorLoginOffer.h"
#include "UI/Season/TalvorPlatLogin.h"
#include "UI/Season/TalvorPlatTexts.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5TalvorUi.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using namespace Talvor;

// For 45 days, today 31 and 30 cells there are 74 / 30 = 2 pages, and today's has index 1, first
// day 31 and 15 days. A today below 1 gives the first page, one past the end the last.
ZelkW5LoginPanel::Page ZelkW5LoginPanel::LoginPage(int32_t length, int32_t today, int32_t cells)
{
    cells = std::max(1, cells);
    length = std::max(1, length);
    const int32_t pages = (length + cells - 1) / cells, index = std::min(pages - 1, (std::max(1, today) - 1) / cells);
    return {index, pages, cells * index + 1, std::min(cells, length - cells * index)};
}

ZelkTalvorTasks* ZelkW5LoginPanel::Tasks() const { return _u ? _u->Tasks() : nullptr; }
// Without a calendar the day is 0, for which Claim sends nothing.
void ZelkW5LoginPanel::OnClaimToday() { Claim(Tasks() && Tasks()->Cal ? Tasks()->Cal->Today : 0); }

void ZelkW5LoginPanel::Claim(int32_t day)
{
    if (day > 0)
        TalvorPlatLogin::Claim(Tasks(), uint8_t(day));
    // Forgetting what was drawn makes the following Refresh redraw even if the tasks report no
    // change.
    _sig.Clear();
    Refresh();
}

void ZelkW5LoginPanel::OnRetry()
{
    if (Tasks())
        Tasks()->RequestCalendar();
    Refresh();
}

void ZelkW5LoginPanel::Refresh()
{
    const ZelkTalvorTasks* const m = Tasks();
    if (!m)
        return;
    const bool trial = ZelkTalvorSeason::Get() && ZelkTalvorSeason::Get()->PlatTrial();
    // The object's address is compared as well, so another tasks object is drawn even when its
    // change count happens to be equal.
    _sig.Redraw({m, m->Changes, m->CalTurning(), trial}, [&] {
        FillDays(*m);
        FillToday(*m, trial);
    });
    // Without a calendar this is -1, which leaves the line empty.
    const int64_t left = m->Cal ? TalvorTaskRules::Until(m->Cal->DayEndUnix, m->ServerNow()) : -1;
    if (_nextSig.Changed({left}))
        _next->SetText(left < 0 ? "" : TalvorTaskTexts::T("CAL_NEXT_DAY", TalvorTaskTexts::Left(left)));
}

void ZelkW5LoginPanel::FillDays(const ZelkTalvorTasks& m)
{
    const TalvorLoginInfo* const cal = m.Cal ? &*m.Cal : nullptr;
    const std::string state = !cal             ? TalvorTexts::T(m.CalFailed ? "ERR_TIMEOUT" : "LOADING")
                              : m.CalTurning() ? TalvorTaskTexts::T("CAL_TURNING")
                                               : "";
    _state->SetActive(!state.empty());
    _stateText->SetText(state);
    // Retry is offered only after a failure, and goes away while a new request is loading.
    _retry->Rect()->SetActive(!cal && m.CalFailed && !m.CalLoading());
    _grid->SetActive(cal);

    // Zero days without a calendar, so the loop below switches all cells off.
    const Page page = cal ? LoginPage(cal->Length, cal->Today, CellCount) : Page{.Days = 0};
    const std::string ofPages = page.Pages > 1 ? " · " + TalvorTaskTexts::T("CAL_PAGE", page.Index + 1, page.Pages) : "";
    _sub->SetText(cal ? TalvorTaskTexts::T("CAL_SUB", cal->Cycle, cal->Today, cal->Length) + ofPages : "");
    for (int32_t i = 0; const Ref<ZelkW5DayCell>& cell : Cells) {
        cell->Rect->SetActive(i < page.Days);
        // Cells are reused for each page: on one that begins with day 31, the cell at index 4
        // shows day 35.
        if (i < page.Days)
            cell->Fill(page.First + i, cal, m.LoginClaiming());
        i++;
    }
}

void ZelkW5LoginPanel::FillToday(const ZelkTalvorTasks& m, bool trial)
{
    const TalvorLoginOffer offer = TalvorLoginOffer::Of(m);
    _caption->SetText(offer.Caption);
    ZelkW5RewardCell::Fill(_rewards, offer.Reward);
    // During a claim the button stays in view but cannot be pressed again.
    SetButton(_claim, {.shown = offer.Claimable, .usable = offer.Claimable && !m.LoginClaiming(), .text = offer.ButtonText});
    TalvorPlatLogin::Fit(_claim, offer.Pass);

    // Used only once the offer is done: in a trial whose plat reward for today is still open, the
    // line says so instead of a plain "done".
    const bool withheld =
        trial && m.Cal && TalvorTaskRules::DayState(m.Cal, m.Cal->Today, /*plat*/ true) == TalvorDayState::Today;
    WriteOrHide(_done,
                !offer.Done ? ""
                : withheld  ? TalvorPlatTexts::T("CAL_TRIAL_NO")
                            : TalvorTaskTexts::T("CAL_DONE"),
                Th().jade);
    // Only a refusal is put into words; success, or no answer yet, leaves the line empty.
    const bool refused = m.LoginResult && m.LoginResult->Result != Protocol::Game::TalvorLoginResult::Ok;
    Write(_result, refused ? TalvorTaskTexts::CalResult(m.LoginResult->Result) : "",
          m.LoginResult && !refused ? Th().jade : Th().cinnabar);
}

Ref<ZelkW5DayCell> ZelkW5LoginPanel::Cell(int32_t day) const
{
    // Hidden cells keep the day they were last filled with, so only those that are on may match.
    const auto cell =
        std::ranges::find_if(Cells, [&](const Ref<ZelkW5DayCell>& each) { return IsOn(each->Rect) && each->Day == day; });
    return cell == Cells.end() ? nullptr : *cell;
}

}
