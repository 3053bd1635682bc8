/*
 * Compares today's hours in the activity calendar and the weekly timetable with the sessions the
 * server sent. Steps waits for the season's info, fixes the weekday in _today, then opens the two
 * windows one after the other. Told turns the server's slots into the calendar's own text form,
 * Shown reads the same form from the window's rows, and CheckCalendar demands that both lists
 * agree. _today must be set before Told runs, and CheckCalendar needs the calendar already open.
 * Rows of other activities are held against the table instead.
 */
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkActivity.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkServerClock.h"
#include "GameData/Tables/ActivityTable.h"
#include "SelfTests/Contest/CalendarFacts.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkW5ActivityServerTimes.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Activity::ZelkActivity;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Talvor::ZelkTalvorEvents;
using UI::ZelkW5ActivityUi;

/// The calendar of activities and the week's timetable show the hours of today that the server has told.
class ZelkW5J75CanliTest final : public Scenario {
    Routine Steps() override;
    std::vector<std::string> Told(uint8_t kind) const;    // "17: 00-17: 20", as the calendar writes it
    std::vector<std::string> Shown(int32_t group) const;
    Routine CheckCalendar();
    void CheckDetails();
    Routine Picture(int32_t group, std::string name);    // of its row: the one that runs, else the last
    int32_t _today = 0;                                  // 0: Sunday
};

namespace {

// The order counts: CheckDetails and the pictures take the battlefield as Groups[0], and
// CheckCalendar picks its message by kind 1. Both group ids must be in the activity table, since
// the results of Find are dereferenced without a test.
constexpr std::pair<int32_t, uint8_t> Groups[] = {{125, 1}, {148, 2}};    // and the kind of event that feeds them

const Scenario::Entry<ZelkW5J75CanliTest> w5J75CanliTest({.Switch = "-zelkW5J75Canli",
                                                          .Tag = "[W5-J75-CANLI]",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j75canli_",
                                                          .Pictures = "j75canli_{0:00}_{1}_{2}.png",
                                                          .Folder = "j75_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 300});

}

std::vector<std::string> ZelkW5J75CanliTest::Told(uint8_t kind) const
{
    const auto& info = *ZelkTalvorEvents::Get()->Info;
    std::vector<std::string> hours;
    for (const auto& slot : info.Calendar)
        if (slot.Weekday == _today && std::ranges::any_of(info.Activities, [&](const auto& event) {
                return event.Id == slot.Activity && event.Kind == kind;
            })) {
            // Minutes count from midnight: a slot at 1020 with length 20 ends at 1040 and reads
            // "17: 00-17: 20". The end is not wrapped at midnight, so 1410 plus 60 reads "24: 30".
            const int32_t end = slot.Minute + slot.Length;
            hours.push_back(Format("{0:00}: {1:00}-{2:00}: {3:00}", slot.Minute / 60, slot.Minute % 60, end / 60, end % 60));
        }
    // Hours are zero-padded, so sorting the text also sorts by time. Shown sorts as well, which
    // keeps the order of the window's rows out of the comparison.
    std::ranges::sort(hours);
    return hours;
}

std::vector<std::string> ZelkW5J75CanliTest::Shown(int32_t group) const
{
    std::vector<std::string> hours;
    // Sessions of one group share the name text of the group's head row, so the match goes by name
    // and not by row id.
    for (const auto& row : ZelkW5ActivityUi::Instance->Rows)
        if (row.row.R.NameTextId == ZelkActivity::Table()->Find(group)->NameTextId)
            hours.push_back(row.time->Text());
    std::ranges::sort(hours);
    return hours;
}

/// The battlefield's description has the server's hours in place of its own.
void ZelkW5J75CanliTest::CheckDetails()
{
    constexpr size_t howToPlay = 5;
    auto& window = *ZelkW5ActivityUi::Instance;
    // Any battlefield row will do, because the description is expected to list the whole day's
    // sessions, not just those of the row chosen.
    const auto battle = std::ranges::find(window.Rows, ZelkActivity::Table()->Find(Groups[0].first)->NameTextId,
                                          [](const auto& row) { return row.row.R.NameTextId; });
    if (battle == window.Rows.end())
        return Fail("savaş alanı satırı yok");
    std::vector<std::string> hours;
    // The description writes hours without blanks and in brackets: "17: 00-17: 20" becomes
    // "[17:00-17:20]". The joined list must appear as one piece, in order of time.
    for (const std::string& session : Told(Groups[0].second))
        hours.push_back("[" + Base::Replace(session, " ", "") + "]");
    // This leaves the details panel open. The "slash" picture is taken with it showing, and
    // Picture closes it later.
    window.Select(battle->row);
    window.ShowInfo(battle->row);
    const std::string text = window.InfoText(howToPlay);
    Check(Base::Contains(text, Format("{0} sefer", hours.size())) && Base::Contains(text, Base::Join(hours, ", ")),
          "Detaylar Oynanış sunucu saatleriyle: «" + Short(text, 170) + "»");
}

Routine ZelkW5J75CanliTest::Steps()
{
    co_await WaitFor([] { return ZelkTalvorEvents::Get() && ZelkTalvorEvents::Get()->Enabled(); }, 15,
                     "Talvor açık, pencereler + tablo");
    // Told dereferences Info without a test, so the scenario ends here when there is none.
    if (!ZelkTalvorEvents::Get() || !ZelkTalvorEvents::Get()->Info)
        co_return;
    // Read once, before the first call of Told, so that the sessions are picked for the same
    // weekday throughout the run.
    _today = int32_t(Game::ZelkServerClock::CorrectedNow().DayOfWeek());
    Step(Format("sunucu saati {0:ddd yyyy-MM-dd HH:mm:ss} · pencere saati {1:ddd HH:mm:ss}", ZelkTalvorEvents::Get()->WallNow(),
                Game::ZelkServerClock::CorrectedNow()));
    SeasonStage::TellActivities(*this, "ddd");
    // Toggle opens the window here and closes it after the checks. The pauses give it time to
    // settle before it is read or the next window is opened.
    client->ui->Activity->Toggle();
    co_await Seconds(1.2);
    co_await CheckCalendar();
    client->ui->Activity->Toggle();
    co_await Seconds(0.6);

    co_await Hands::Click("Dugme_Etkinlik");
    co_await Seconds(1.5);
    const auto& centre = UI::ZelkW5TalvorUi::Instance->Center;
    centre->ShowTab(UI::ZelkW5EventsWin::TabBattle);
    co_await Seconds(0.8);
    std::string column;
    // The grid counts its columns from Monday while _today counts from Sunday: Sunday 0 becomes 6
    // and Monday 1 becomes 0.
    for (const auto& block : centre->GridBlocks)
        if (block.Day == (_today + 6) % 7)
            column += block.Text + " | ";
    // The first six characters are the start: "17: 00-17: 20" gives "17: 00", then "17:00" without
    // the blank. Ends are not compared here.
    for (const std::string& session : Told(1))
        Check(Base::Contains(column, Base::Replace(session.substr(0, 6), " ", "")),
              "Haftalık Takvim bugün: " + column + " (" + session + ")");
    co_await Shot("haftalik");
    centre->Hide();
}

Routine ZelkW5J75CanliTest::CheckCalendar()
{
    Check(ZelkW5ActivityUi::Instance->Open(),
          Format("«/» → Etkinlik Takvimi ({0} satır)", ZelkW5ActivityUi::Instance->Rows.size()));
    // Two empty lists would be equal, so a day without told sessions must fail explicitly.
    for (const auto& [group, kind] : Groups)
        Check(Shown(group) == Told(kind) && !Told(kind).empty(),
              Format(kind == 1 ? "savaş alanı «/»: «{0}» = 14910 «{1}»" : "Kaplan vs Ejderha «/»: «{0}» = 14910 «{1}»",
                     Base::Join(Shown(group), " | "), Base::Join(Told(kind), " | ")));
    const auto& rows = ZelkW5ActivityUi::Instance->Rows;
    std::vector<std::string> listed;
    for (const auto& row : rows)
        listed.push_back(
            Format("{0} {1} {2} {3}", row.row.Id(), row.name->ShownText(), row.time->ShownText(), row.state->ShownText()));
    Step("satırlar: " + Base::Join(listed, " · "));
    const auto& table = *ZelkActivity::Table();
    // Tells the rows that the server feeds, again by the name text of the group's head, so that
    // the rest can be compared with the table.
    const auto isFed = [&](const auto& row) {
        return std::ranges::any_of(Groups,
                                   [&](const auto& group) { return table.Find(group.first)->NameTextId == row.NameTextId; });
    };
    std::vector<int32_t> others;
    bool asInTable = true;
    for (const auto& row : rows)
        if (!isFed(row.row.R)) {
            others.push_back(row.row.Id());
            // The test for a found row comes first, so a row id unknown to the table fails the
            // check instead of being dereferenced. The comparison covers the whole row, not just
            // its hours.
            asInTable &= table.Find(row.row.Id()) && *table.Find(row.row.Id()) == row.row.R;
        }
    // Comparing vectors depends on order, so the ids are put in ascending order, whatever order
    // the window lists them in.
    std::ranges::sort(others);
    Check(asInTable && others == CalendarFacts::OthersOn(Game::ZelkServerClock::CorrectedNow()),
          Format("diğer {0} satır tablodan aynen", others.size()));
    CheckDetails();
    co_await Shot("slash");
    co_await Picture(Groups[0].first, "slash_simdi");
    co_await Picture(Groups[1].first, "slash_kaplan");
}

Routine ZelkW5J75CanliTest::Picture(int32_t group, std::string name)
{
    auto& window = *ZelkW5ActivityUi::Instance;
    const ZelkW5ActivityUi::RowView* shown = nullptr;
    for (const auto& row : window.Rows)
        if (row.row.R.NameTextId == ZelkActivity::Table()->Find(group)->NameTextId) {
            // Each match replaces the one before, and a running session stops the search. With
            // none running, the last match stays.
            shown = &row;
            if (window.StateOf(row.row.R, ZelkW5ActivityUi::Now()) == ZelkW5ActivityUi::State::Active)
                break;
        }
    if (!shown)
        co_return Fail(Format("{0}: satır yok", name));
    window.Select(shown->row);
    // The pointer lies inside Rows, so the subtraction gives the row's index. Index 6 of 24 gives
    // 0.25 and a scroll position of 0.75; the first row gives 1.
    const float place = float(shown - window.Rows.data()) / float(window.Rows.size());
    shown->rect->MyNode().FindAbove<Engine::Ui::ScrollView>()->SetVerticalPosition(1 - place);
    if (window.InfoOpen())
        co_await Hands::Click(window.InfoCloseButton);
    co_await Seconds(0.5);
    Step(Format("{0}: {1} {2} {3}", name, shown->name->ShownText(), shown->time->ShownText(), shown->state->ShownText()));
    // The name is moved away here, so this must stay after its last use in the report line above.
    co_await Shot(std::move(name));
}

}
