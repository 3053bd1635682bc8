/*
 * Mirrors the arena and battlefield modules in the legacy windows. The redraw methods read a
 * module, set what is visible and fill in text only where a window is shown; the click methods
 * pass the player's choice to the module, and several tell the answer as a notice. An exchange
 * takes two steps: ExchangeClicked remembers an offer and ExchangeOk sends it. Where W5C() gives a
 * window, exchange clicks and several of the reading methods go to that one instead.
 */
#include "UI/Contest/ZelkContestUi.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Contest/ZelkW5ContestUi.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace Contest;
using namespace Protocol::Game;
using namespace ZelkW5Pieces;
using Base::Format;
using ZelkPanelWindowKit::Fmt;

// ---- the arena

void ZelkContestUi::RedrawArena()
{
    const ZelkArena* arena = _arena.Now();
    if (!arena)
        return;
    const bool legacy = ContestLegacy();
    ZelkW5ContestUi::ShowWaitLines(Wait, _waitLines, legacy ? arena : nullptr);
    ZelkW5ContestUi::ShowTipLines(Tip, _tipLines, legacy ? arena : nullptr);
    Confirm->SetActive(legacy && arena->ConfirmOpen);
    // Raised again at each redraw while it is open, so it comes back above whatever was opened
    // since.
    if (IsShown(Confirm)) {
        _cText->SetText(Fmt(arena->ConfirmText()));
        Raise(Confirm);
    }

    // The optional hook can hold the result back for a while. Since the window is active only with
    // a Result, the check below also guards the dereference that follows.
    ArenaResult->SetActive(arena->ResultOpen && arena->Result && !(ArenaResultHeld && ArenaResultHeld()));
    if (!IsShown(ArenaResult))
        return;
    ZelkW5Mobil::GrowPanel(ArenaResult);
    const auto& result = *arena->Result;
    _arHead->SetText(ZelkUiText::T("EJDER-KAPLAN SONUCU\nEjder {0} puan / {1} öldürme — Kaplan {2} puan / {3} öldürme",
                                   result.DragonScore, result.DragonKills, result.TigerScore, result.TigerKills));
    // Each line is written at every redraw, so a short result leaves no names from a longer one. A
    // place past the end gets a default row and goes through the same test of GlobalId as the
    // others.
    for (size_t i = 0; i < _arRow.size(); i++) {
        const ArenaResultRow row = i < result.Rows.size() ? result.Rows[i] : ArenaResultRow();
        const char* camp = row.Camp == ArenaCamp::Dragon ? "Ejder" : row.Camp == ArenaCamp::Tiger ? "Kaplan" : "-";
        _arRow[i]->SetText(row.GlobalId ? Columns(ArenaColumns, {row.Name, ZelkUiText::T(camp), row.Kills, row.Deaths, row.Score})
                                        : Markup());
    }
}

void ZelkContestUi::WaitClicked()
{
    if (_arena.Now())
        ZelkNotice::Tell("arena", _arena.Now()->WaitBoxClick());
}

void ZelkContestUi::AnswerArena(bool yes)
{
    if (ZelkArena* arena = _arena.Now())
        yes ? arena->ConfirmOk() : arena->ConfirmCancel();
}

void ZelkContestUi::CloseArenaResult()
{
    if (ZelkArena* arena = _arena.Now())
        arena->CloseResult();
    // Hidden at once without waiting for a redraw, and also when the arena is gone.
    ArenaResult->SetActive(false);
}

std::string ZelkContestUi::WaitText() const { return W5C() ? W5C()->WaitText() : ZelkW5ContestUi::LinesText(Wait, _waitLines); }

std::string ZelkContestUi::TipText() const { return W5C() ? W5C()->TipText() : ZelkW5ContestUi::LinesText(Tip, _tipLines); }

std::string ZelkContestUi::ArenaHead() const { return TextOf(_arHead); }

// An index outside the rows throws, as at() checks it.
std::string ZelkContestUi::ArenaRow(int32_t i) const { return TextOf(_arRow.at(size_t(i))); }

// ---- the battlefield's report

bool ZelkContestUi::RankButtonWanted() const
{
    const auto* field = Systems::Running<ZelkBattlefield>();
    // A SceneHook that is set takes precedence over the client's own scene.
    return ContestLegacy() && ZelkW5ContestUi::OffersReport(field, SceneHook ? SceneHook() : _client->SceneId);
}

void ZelkContestUi::ShowReport(bool show)
{
    if (ZelkBattlefield* field = _battlefield.Now())
        field->ShowReport(show);
}

void ZelkContestUi::RedrawReport()
{
    const ZelkBattlefield* field = _battlefield.Now();
    // Without a field the window is hidden, so the code after the check below can use the pointer
    // freely.
    Report->SetActive(field && field->ReportOpen && ContestLegacy());
    if (!IsShown(Report))
        return;
    // The report can be open before its data is there; until then the heading ends in an ellipsis
    // and the rows are left alone.
    if (!field->Report)
        return _rpHead->SetText(ZelkUiText::T("savaş raporu") + "\n…");
    const ZcRealTimeInfo& report = *field->Report;
    // The values fill the placeholders by position, so their order has to follow the sentence:
    // Hits is {5}, BattleScore {6} and the place {7}.
    _rpHead->SetText(
        ZelkUiKit::Own(
            Markup(
                "SAVAŞ RAPORU\nKırmızı {0} — Mavi {1}\nBen: puan {2}, öldürme {3}, NPC {4}, seri {5}, savaş puanı {6}, sıra {7}"))
            .With(report.RedScore, report.BlueScore, report.PersonalScore, report.Defeat, report.KillNpc, report.Hits,
                  report.BattleScore, ZelkW5ContestUi::PlaceText(report.Index)));
    for (size_t i = 0; i < _rpRow.size(); i++) {
        // A line without a row is blanked. The number in front is the position in the list plus
        // one, so the rows are shown in the order in which they came.
        const ZcRealTimeRow* row = i < report.Rows.size() ? &report.Rows[i] : nullptr;
        _rpRow[i]->SetText(
            !row ? Markup()
                 : Columns(ReportColumns, {Format("{0}.", i + 1), row->Name, ZelkUiText::T(ZelkBattlefield::CampName(row->Side)),
                                           row->Defeat, row->KillNpc, row->Score}));
    }
}

std::string ZelkContestUi::ReportHead() const { return W5C() ? W5C()->ReportHead() : TextOf(_rpHead); }

std::string ZelkContestUi::ReportRow(int32_t i) const { return W5C() ? W5C()->ReportRow(i) : TextOf(_rpRow.at(size_t(i))); }

bool ZelkContestUi::ReportVisible() const { return W5C() ? W5C()->ReportOpen() : IsShown(Report); }

bool ZelkContestUi::RankButtonVisible() const { return W5C() ? W5C()->RankButtonShown() : IsShown(RankButton); }

// ---- the exchange

void ZelkContestUi::RedrawExchange()
{
    const ZelkArena* arena = _arena.Now();
    if (!arena)
        return;
    Exchange->SetActive(arena->ExchangeOpen && ContestLegacy());
    // Once the exchange is hidden, a pending choice is dropped with it, so no old confirmation
    // waits when it opens again.
    if (!IsShown(Exchange))
        return CancelExchange();
    // A negative total is shown as a question mark and not as a number.
    _exHead->SetText(ZelkUiText::T("SAVAŞ PUANI TAKASI\nPuan: {0}   Bugün takas edilen: {1}",
                                   arena->TotalScore < 0 ? "?" : std::to_string(arena->TotalScore), arena->TodayItemNumber));
    const auto rows = arena->PageRows();
    // A page can have fewer rows than there are lines; the rest lose both their text and their
    // button.
    for (size_t k = 0; k < _exLines.size(); k++)
        if (k < rows.size())
            _exLines[k].Show(Markup("{0}. {1}  <color=#F5D47A>{2}</color>")
                                 .With(rows[k].Id, ZelkUiKit::ItemName(rows[k].Item), rows[k].Price));
        else
            _exLines[k].Show(std::nullopt);
    _exPage->SetText(Format("{0}/{1}", arena->ExchangePage, ZelkArena::ExchangePages()));
}

void ZelkContestUi::TurnExchange(bool forward)
{
    // Only the module's page changes here; the lines follow when RedrawExchange runs.
    if (ZelkArena* arena = _arena.Now())
        ZelkNotice::Tell("arena", forward ? arena->NextPage() : arena->PrevPage());
}

void ZelkContestUi::ExchangeClicked(int32_t k)
{
    if (W5C())
        return W5C()->ClickCell(k);
    const ZelkArena* arena = _arena.Now();
    // The page is looked up again at the click, and the cast makes a negative k fail the same
    // comparison as one that is too large.
    if (!arena || size_t(k) >= arena->PageRows().size())
        return;
    const ZelkArenaExchangeRow& row = arena->PageRows()[size_t(k)];
    // The offer's id is kept and not its line, so turning the page before the answer can't change
    // what is exchanged.
    _exPending = row.Id;
    _exConfirmText->SetText(Fmt(ZelkArena::ExchangeConfirmText(row)));
    Raise(_exConfirm);
}

void ZelkContestUi::ExchangeOk()
{
    if (W5C())
        return W5C()->ExchangeOk();
    // An id of -1 means that nothing is pending, and then nothing is sent.
    if (_arena.Now() && _exPending >= 0)
        ZelkNotice::Tell("arena", _arena.Now()->Exchange(_exPending));
    // Clears the choice whatever the answer was, so a second OK sends nothing until another line
    // is clicked.
    CancelExchange();
}

// Serves the cancel, the end of ExchangeOk and the hiding of the window alike, and does no harm
// when nothing is pending.
void ZelkContestUi::CancelExchange()
{
    _exPending = -1;
    _exConfirm->SetActive(false);
}

std::string ZelkContestUi::ExchangeHead() const { return W5C() ? W5C()->ExchangeHead() : TextOf(_exHead); }

std::string ZelkContestUi::ExchangeRow(int32_t i) const
{
    // The legacy branch throws for an index beyond the lines; an empty line gives the blank text
    // that Show put there.
    return W5C() ? W5C()->ExchangeRow(i) : TextOf(_exLines.at(size_t(i)).Text);
}

bool ZelkContestUi::ExchangeVisible() const { return W5C() ? W5C()->ExchangeOpen() : IsShown(Exchange); }

}
