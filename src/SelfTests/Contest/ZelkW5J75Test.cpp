/*
 * Plays a made-up season on a fixed Sunday at 17:10 and checks what the windows make of it.
 * Calendar builds the sessions, Steps passes them to the season, and the checks read the activity
 * calendar, its details panel and the weekly timetable in turn. The season is then switched off,
 * and the battlefield's rows must equal the table's again. Expected hours are written out as text,
 * so the sessions, the fixed time and those texts have to change together. The helpers dereference
 * the window and the table, which Steps tests first.
 */
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkActivity.h"
#include "Game/Client/ZelkGameClient.h"
#include "GameData/Tables/ActivityTable.h"
#include "SelfTests/Contest/CalendarFacts.h"
#include "SelfTests/Contest/MadeUpSeason.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkW5ActivityServerTimes.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Activity::ZelkActivity;
using Base::Contains;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using GameData::Tables::ActivityRow;
using UI::ZelkW5ActivityUi;
namespace ServerTimes = UI::ZelkW5ActivityServerTimes;
using CalendarFacts::Arena;
using CalendarFacts::Battlefield;

/// The calendar of activities shows the hours that the season's server tells, and those of the table without a season.
class ZelkW5J75Test final : public Scenario {
    using RowView = ZelkW5ActivityUi::RowView;

    Routine Steps() override;
    Routine Toggle();
    void CheckHours();
    Routine CheckDetails();
    Routine CheckWeek();
    Routine CheckWithout();

    // The pointers lead into the window's own Rows, so they hold only while that list is left as
    // it is. The checks fetch them anew after the window is toggled.
    std::vector<const RowView*> RowsOf(int32_t group) const;
    std::string Hours(int32_t group) const;
    std::string Playing(const RowView& row) const;    // how its details tell when it takes place
    static const ActivityRow& Head(int32_t group) { return *ZelkActivity::Table()->Find(group); }
    static ZelkW5ActivityUi& Window() { return *ZelkW5ActivityUi::Instance; }
};

namespace {

// The day of the month: 22 November 2026 is a Sunday. Moving it to another weekday changes the
// arena's hours and the timetable column to look at.
constexpr int32_t Sunday = 22;

// Level 42 is above the MinLevel of both made-up activities, 30 and 40, and equals the level given
// to MadeUpSeason.
const Scenario::Entry<ZelkW5J75Test>
    w5J75Test({.Switch = "-zelkW5J75Test",
               .Tag = "[W5-J75]",
               .Kind = ScenarioKind::Offline,
               .World = {.Place = {454, 763}, .Level = 42, .Crid = 0x7EEC7501, .Detail = "çevrimdışı J75 testi"},
               .Form = ReportForm::Lines,
               .Files = "j75_",
               .Folder = "j75_tezgah",
               .CountsGlyphs = true});

Protocol::Game::TalvorEventsInfo Calendar()
{
    // Starts are in minutes since midnight: evening is 1200 and noon, despite its name, is 840,
    // which is 14:00.
    constexpr uint16_t battle = 1, arena = 2, evening = 20 * 60, noon = 14 * 60;
    Protocol::Game::TalvorEventsInfo info{
        .ServerNowUnix = MadeUpSeason::At(Sunday, 17, 10),
        .Activities = {{.Id = battle, .Kind = 1, .MinLevel = 30, .State = 2, .TicketItem = 590411, .TicketPrice = 2500},
                       {.Id = arena, .Kind = 2, .MinLevel = 40}}};
    // Weekdays run from 0 for Sunday to 6 for Saturday. The battlefield has three sessions of 20
    // minutes a day; the arena has one hour, at 14:00 on the weekend and at 20:00 otherwise. The
    // Sunday of the test therefore expects "14: 00-15: 00".
    for (uint8_t day = 0; day < 7; day++) {
        // The product of hour and 60 is an int, and the braces allow no narrowing, hence the cast.
        for (const uint16_t hour : {17, 20, 22})
            info.Calendar.push_back({day, uint16_t(hour * 60), battle, 20});
        info.Calendar.push_back({day, day == 0 || day == 6 ? noon : evening, arena, 60});
    }
    return info;
}

}

std::vector<const ZelkW5J75Test::RowView*> ZelkW5J75Test::RowsOf(int32_t group) const
{
    std::vector<const RowView*> rows;
    // Taken by reference, because the address of the element itself is kept.
    for (const RowView& row : Window().Rows)
        if (row.row.R.NameTextId == Head(group).NameTextId)
            rows.push_back(&row);
    // Ordered by start, so that Hours reads in order of time and CheckHours can take states[0] as
    // the 17:00 session.
    std::ranges::sort(rows, {}, [](const RowView* row) { return row->row.Start(); });
    return rows;
}

std::string ZelkW5J75Test::Hours(int32_t group) const
{
    std::vector<std::string> hours;
    for (const RowView* const row : RowsOf(group))
        hours.push_back(row->time->Text());
    return Base::Join(hours, " | ");
}

std::string ZelkW5J75Test::Playing(const RowView& row) const
{
    constexpr size_t line = 5;
    // Reading the text has a side effect: the row becomes selected and its details panel opens.
    // CheckDetails relies on the panel being open afterwards.
    Window().Select(row.row);
    Window().ShowInfo(row.row);
    return Window().InfoText(line);
}

Routine ZelkW5J75Test::Steps()
{
    // From here on Window, Head and CheckWeek use these pointers without testing them.
    if (!ZelkW5ActivityUi::Instance || !UI::ZelkW5TalvorUi::Instance || !ZelkActivity::Table())
        co_return Fail("Etkinlik Takvimi («/») ve Etkinlikler pencereleri kuruldu");
    MadeUpSeason season(*this, 42);
    season.Events.Clock = [] { return 10.0f; };    // the server's time stands still
    // At 17:10 the session of 17:00-17:20 is running while those of 20:00 and 22:00 are still to
    // come, which gives CheckHours both states to compare.
    undo.Set(ZelkW5ActivityUi::NowOverride, Base::DateTime(2026, 11, Sunday, 17, 10));
    Step(Format("ActivityInfo tablosu: {0} satır", ZelkActivity::Table()->Count()));
    season.Tell(Calendar());
    co_await Frames(2);
    Check(season.Events.Enabled() && ServerTimes::Info() == season.Events.Info,
          "14910 geldi → Talvor açık, «/» penceresi sunucu takvimini görüyor");
    co_await Toggle();
    CheckHours();
    // Leaves the details panel open on purpose of the next check: the Toggle that follows must
    // close the panel together with the window.
    co_await CheckDetails();
    co_await Toggle();
    Check(!Window().Open() && !Window().InfoOpen(), "«/» tekrar → kapanır (Detaylar da)");
    co_await CheckWeek();
    // The fixed time stays in force, so the calendar is opened for the same Sunday, this time
    // without the server's hours.
    season.SwitchOff();
    co_await Frames(2);
    co_await CheckWithout();
    undo.Undo();    // the season ends here
}

Routine ZelkW5J75Test::Toggle()
{
    client->ui->Activity->Toggle();
    co_await Seconds(0.6);
}

void ZelkW5J75Test::CheckHours()
{
    Check(Window().Open() && Window().Tab == 0, Format("«/» → Etkinlik Takvimi açık ({0} satır)", Window().Rows.size()));
    Check(Hours(Battlefield) == "17: 00-17: 20 | 20: 00-20: 20 | 22: 00-22: 20",
          "savaş alanı satırları sunucu saatleriyle: " + Hours(Battlefield));
    Check(Hours(Arena) == "14: 00-15: 00", "Kaplan vs Ejderha (Pazar): " + Hours(Arena));
    const auto battles = RowsOf(Battlefield);
    std::vector<std::string> states;
    for (const RowView* const row : battles)
        states.push_back(row->state->ShownText());
    // StartTime is written as hour times 100, so 200 is 02:00 and 1900 is 19:00. The told sessions
    // at 17, 20 and 22 meet none of these.
    constexpr std::array old{200, 700, 1000, 1300, 1600, 1900};
    Check(std::ranges::none_of(battles, [&](const RowView* row) { return std::ranges::count(old, row->row.R.StartTime) > 0; }),
          "tablonun eski saatleri (02 / 07 / 10 / 13 / 16 / 19) yok");
    // The cells are compared with the head row's texts, because the server sends hours but the
    // name and the NPC still come from the table. With no rows the test passes by itself, so the
    // message avoids front() then; the hours check above has already failed.
    Check(std::ranges::all_of(battles,
                              [](const RowView* row) {
                                  const auto shows = [](const auto& cell, int32_t text) {
                                      return cell->ShownText() == UI::ZelkW5Wording::Text(uint32_t(text)).Shown();
                                  };
                                  return shows(row->name, Head(Battlefield).NameTextId)
                                         && shows(row->npc, Head(Battlefield).NpcTextId);
                              }),
          battles.empty()
              ? "ad / NPC tablodan"
              : Format("ad / NPC tablodan: «{0}» «{1}»", battles.front()->name->ShownText(), battles.front()->npc->ShownText()));
    const std::string running = UI::ZelkW5Wording::Text(92006).Shown(), waiting = UI::ZelkW5Wording::Text(92005).Shown();
    // The size is tested before the index, so a missing row fails the check without reading past
    // the end.
    Check(states.size() == 3 && states[0] == running,
          "17:00 oturumu 17:10'da «" + (states.empty() ? "" : states[0]) + "» (Aktif)");
    Check(states.size() == 3 && states[1] == waiting && states[2] == waiting, "20:00 / 22:00 «Sırada»");

    // Rows outside the two fed groups must be untouched. Their ids, their hour cells and their
    // whole contents are compared separately, so the report tells which of these differs.
    std::vector<ActivityRow> others;
    std::vector<int32_t> ids;
    std::vector<std::string> late;
    const auto isOfSeason = [](const ActivityRow& row) {
        return row.NameTextId == Head(Battlefield).NameTextId || row.NameTextId == Head(Arena).NameTextId;
    };
    for (const RowView& row : Window().Rows)
        if (!isOfSeason(row.row.R)) {
            others.push_back(row.row.R);
            // The cell's text is held against the hours worked out from the row's own data, and
            // mismatches are gathered by id for the message.
            if (const std::string shown = row.time->ShownText(); shown != CalendarFacts::Hours(row.row.R))
                late.push_back(Format("{0} «{1}»", row.row.Id(), shown));
        }
    // Window order is not by id, so the copies are sorted before their ids are compared with the
    // expected list.
    std::ranges::sort(others, {}, &ActivityRow::Id);
    std::ranges::transform(others, std::back_inserter(ids), &ActivityRow::Id);
    Check(ids == CalendarFacts::OthersOn(Base::DateTime(2026, 11, Sunday)),
          Format("diğer satırlar tablodaki gibi ({0}: {1})", others.size(), List(ids, ",")));
    Check(late.empty()
              && std::ranges::all_of(others, [](const ActivityRow& row) { return *ZelkActivity::Table()->Find(row.Id) == row; }),
          "diğer satırların saat hücreleri değişmedi" + Judges::Named(late));
}

Routine ZelkW5J75Test::CheckDetails()
{
    constexpr size_t days = 3;
    // front() below needs a row. An empty list has already been reported by CheckHours.
    if (RowsOf(Battlefield).empty())
        co_return;
    co_await Shot("01_slash");
    const std::string playing = Playing(*RowsOf(Battlefield).front());
    co_await Seconds(0.4);
    Check(Window().InfoOpen() && Window().InfoText(days) == "Her gün"
              && Window().InfoTitle() == UI::ZelkW5Wording::Text(Head(Battlefield).NameTextId).Shown(),
          "Detaylar «" + Window().InfoTitle() + "»: Başlama «" + Window().InfoText(days) + "»");
    // The description writes hours without a leading zero, so the old session of 02:00 is looked
    // for as "[2:00-2:30]".
    Check(!Contains(playing, "[2:00-2:30]") && !Contains(playing, "[16:00-16:30]"), "tablonun eski saatleri ayrıntıda yok");
    Check(Contains(playing, "3 sefer") && Contains(playing, "[17:00-17:20], [20:00-20:20], [22:00-22:20]"),
          "Detaylar Oynanış sunucu saatleriyle: «" + Short(playing, 160) + "»");
    co_await Shot("02_bilgi");
}

Routine ZelkW5J75Test::CheckWeek()
{
    // The timetable's columns start at Monday, so Sunday is the last, although the told slots
    // number it 0.
    constexpr int32_t sundayColumn = 6;
    const auto& centre = UI::ZelkW5TalvorUi::Instance->Center;
    co_await Hands::Click("Dugme_Etkinlik");
    co_await Seconds(0.8);
    centre->ShowTab(UI::ZelkW5EventsWin::TabBattle);
    co_await Seconds(0.5);
    std::string shown;
    for (const auto& block : centre->GridBlocks)
        if (block.Day == sundayColumn)
            shown += block.Text + " | ";
    // The column's blocks are joined into one text, so the test does not depend on their order or
    // on the arena's block among them.
    Check(centre->IsShown() && Contains(shown, "17:00") && Contains(shown, "20:00") && Contains(shown, "22:00"),
          "Haftalık Takvim Pazar: " + Short(shown, 200));
    co_await Shot("03_haftalik");
    centre->Hide();
    co_await Frames(1);
}

Routine ZelkW5J75Test::CheckWithout()
{
    Check(!ServerTimes::Info(), "14910 {1} → Talvor kapalı");
    co_await Toggle();
    const auto rows = RowsOf(Battlefield);
    const auto table = ZelkActivity::Table()->InGroup(Battlefield);
    // Equal counts alone would also pass at zero rows, so an empty list is ruled out. Each row
    // shown must then equal the table's row of the same id in full.
    Check(rows.size() == table.size() && !rows.empty()
              && std::ranges::all_of(
                  rows, [](const RowView* row) { return *ZelkActivity::Table()->Find(row->row.Id()) == row->row.R; }),
          Format("kapalı: tablonun {0} oturumu aynen ({1})", table.size(), Hours(Battlefield)));
    // The number of sessions is taken from the table's group and not written out, so the check
    // follows the table if sessions are added there.
    if (!rows.empty())
        Check(Contains(Playing(*rows.front()), Format("{0} sefer", table.size())),
              Format("kapalı: Detaylar orijinal metin aynen ({0} sefer) «{1}»", table.size(), Short(Window().InfoText(5), 160)));
    co_await Shot("04_kapali");
    co_await Toggle();
}

}
