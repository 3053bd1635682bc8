/*
 * Tests the season's tasks, login calendar and bonus hours without a server: messages are injected
 * straight into the two modules that SeasonStage holds, and the requests they send are counted.
 * The routines form one story and depend on their order, since the boards, the calendar, the
 * claimed rewards and the open window carry over from one to the next. Time belongs to the stage
 * and runs from Dusk over DayEnd into the following day. BoardOf, TodaysBoard, CalendarOf and
 * WithExtras build the contents of the messages, and the expected numbers in the checks follow
 * from them.
 */
#include "Features/Season/TalvorData.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Season/EventLists.h"
#include "SelfTests/Season/SeasonStage.h"
#include "SelfTests/Season/TaskBoards.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5LoginPanel.h"
#include "UI/Season/ZelkW5LoginPopup.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Season/ZelkW5TaskCard.h"
#include "UI/Season/ZelkW5TasksPanel.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Contains;
using Base::Format;
using Engine::Key;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::TalvorDayState;
using Talvor::ZelkTalvorEvents;
using Talvor::ZelkTalvorTasks;
using UI::ZelkW5Pieces::TextOf;
using UI::ZelkW5Ui::Up;
namespace Texts = UI::TalvorTaskTexts;

/// The season's daily tasks and login calendar: off, claimed, refused, at the turn of the day, with bonus hours.
class ZelkW5J65Test final : public Scenario {
    Routine Steps() override;
    Routine Off();
    Routine PushedCalendar();
    Routine SlowBoard();
    Routine Board();
    Routine Claim();
    Routine WhileClosed();
    Routine Refused();
    Routine NewDay();
    Routine Calendar();
    Routine Extras();
    Routine Leave();

    // With the defaults this is a board the server pushes by itself; an answer carries the id of
    // the request, and for a claim also the result and the task.
    void Put(const TalvorBoardInfo& board, uint16_t result = 0, uint16_t req = 0, uint16_t task = 0) const
    {
        _tasks->Inject(TalvorTaskMessages::Board(result, req, task, board));
    }
    Ref<UI::ZelkW5TaskRow> Row(uint16_t task) const { return _panel->Row(task); }

    std::unique_ptr<SeasonStage> _season;
    // Both pointers refer to modules put on the stage in Steps, so they are null before that and
    // are not deleted here.
    ZelkTalvorTasks* _tasks = nullptr;
    ZelkTalvorEvents* _events = nullptr;
    Ref<UI::ZelkW5TalvorUi> _ui;
    Ref<UI::ZelkW5EventsWin> _center;
    Ref<UI::ZelkW5TasksPanel> _panel;
};

namespace {

// DayEnd and Sunday are 86400 seconds apart. The day after Today thus ends together with the week,
// and one value can serve as the end of both.
constexpr int64_t Dusk = EventLists::Evening, DayEnd = 1795294800, Sunday = 1795381200;    // the week ends with the next day
constexpr uint32_t Today = 20261121, Tomorrow = 20261122, WeekNumber = 202647;
constexpr uint16_t DoubleExp = 1, MoreExp = 3;    // bonus hours

const Scenario::Entry<ZelkW5J65Test> w5J65Test({.Switch = "-zelkW5J65Test",
                                                .Tag = "[W5-J65]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = "Çağrı",
                                                          .Level = 42,
                                                          .Crid = 0x7EEC6501,
                                                          .GlobalId = 900651,
                                                          .CameraDistance = 18,
                                                          .Detail = "çevrimdışı J65 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j65_",
                                                .Folder = "j65_ekran",
                                                .CountsGlyphs = true});

// The pairs are progress and state, where 0 is in progress, 1 claimable and 2 claimed. The first
// six are the daily tasks and the other five the weekly ones: {45, 0} is the kill task at 45 of
// 60, {5, 2} the ring task already claimed. One daily and one weekly task are claimable, which is
// where the dot counts in Board come from.
TalvorBoardInfo BoardOf(int64_t now, uint32_t day, int64_t dayEnd)
{
    TalvorBoardInfo board;
    board.ServerNowUnix = now;
    board.DayKey = day;
    board.WeekKey = WeekNumber;
    board.DayEndUnix = dayEnd;
    board.WeekEndUnix = Sunday;
    board.Tasks =
        TaskBoards::Tasks({{{1, 1}, {45, 0}, {5, 2}, {2, 0}, {0, 0}, {38, 0}, {3, 0}, {800, 1}, {12, 0}, {1, 0}, {1, 2}}});
    return board;
}
// The flags repeat what has happened earlier in the story. A board replaces the whole list, so one
// sent after the login task was claimed must say so, or the task would become claimable again.
TalvorBoardInfo TodaysBoard(bool loginClaimed = false, bool killsDone = false)
{
    TalvorBoardInfo board = BoardOf(Dusk, Today, DayEnd);
    if (loginClaimed)
        TaskBoards::Task(board.Tasks, TaskBoards::Login).State = TalvorTaskState::Claimed;
    if (killsDone) {
        TalvorTaskInfo& kills = TaskBoards::Task(board.Tasks, TaskBoards::Kill);
        kills.Progress = kills.Target;
        kills.State = TalvorTaskState::Claimable;
    }
    return board;
}

// The claimed days become bits, day 1 being the lowest: {1, 2, 4} gives binary 1011, which is 11.
// Days start at 1, as a 0 would shift by a negative count. The end of the day follows from now:
// before DayEnd it is DayEnd itself, from then on the end of the next day.
TalvorLoginInfo CalendarOf(int64_t now, uint8_t today, std::initializer_list<int> claimed, bool plat = false)
{
    constexpr int64_t fourDays = 345600;
    TalvorLoginInfo calendar;
    calendar.ServerNowUnix = now;
    calendar.Cycle = 1;
    calendar.Length = 30;
    calendar.Today = today;
    calendar.CycleStartUnix = now - fourDays;
    calendar.DayEndUnix = now < DayEnd ? DayEnd : Sunday;
    for (const int day : claimed)
        calendar.Claimed |= 1u << (day - 1);
    calendar.Plat = plat;
    calendar.PlatClaimed = plat;
    return calendar;
}

// One bonus is running, started two minutes before the list's own time and without a given end.
// The other lies days ahead and lasts 7200 seconds, so it has to show as upcoming.
TalvorEventsInfo WithExtras(TalvorEventsInfo info)
{
    info.Extras = {
        {.Id = DoubleExp,
         .Kind = TalvorExtraKind::KillExp,
         .Percent = 200,
         .StartUnix = info.ServerNowUnix - 120,
         .Active = true},
        {.Id = MoreExp, .Kind = TalvorExtraKind::KillExp, .Percent = 150, .StartUnix = 1795798800, .EndUnix = 1795806000}};
    return info;
}

// Gives the fixed wording at the start of a text, for checks that compare only how a shown line
// begins. Amounts and times that follow then need not be known. It suits only texts whose argument
// comes last.
std::string TrimmedLead(std::string_view key) { return std::string(Base::Trim(Texts::T(key, ""))); }

}

Routine ZelkW5J65Test::Steps()
{
    co_await Await([] { return bool(UI::ZelkW5TalvorUi::Instance); }, 8);
    co_await Seconds(1);
    _ui = UI::ZelkW5TalvorUi::Instance;
    _center = _ui ? _ui->Center : nullptr;
    _panel = _center ? _center->TasksPanel : nullptr;
    Check(_panel && _center->LoginPanel && _ui->TaskCard && _ui->LoginPopup,
          "J65 arayüzü kuruldu (Görevler, Giriş Takvimi, kart, kutu)");
    // The routines use these parts without testing them again, so there is no point in going on
    // without the panel.
    if (!_panel)
        co_return;
    // The same id and name as in the World of the entry above; the two have to be changed
    // together.
    _season = std::make_unique<SeasonStage>(*this, SeasonStage::Player{.GlobalId = 900651, .Name = "Çağrı"});
    _events = &_season->Put<ZelkTalvorEvents>();
    _tasks = &_season->Put<ZelkTalvorTasks>();
    co_await Off();
    co_await PushedCalendar();
    co_await SlowBoard();
    co_await Board();
    co_await Claim();
    co_await WhileClosed();
    co_await Refused();
    co_await NewDay();
    co_await Calendar();
    co_await Extras();
    co_await Leave();
}

Routine ZelkW5J65Test::Off()
{
    // Each answer must follow its own request at once: LastRequestId gives only the latest id, so
    // after RequestCalendar the board's id could no longer be read this way.
    _events->RequestList();
    _events->Inject(TalvorMessages::EventsUnavailable(_events->LastRequestId()));
    _tasks->RequestBoard();
    _tasks->Inject(TalvorTaskMessages::BoardUnavailable(_tasks->LastRequestId()));
    _tasks->RequestCalendar();
    _tasks->Inject(TalvorTaskMessages::CalendarUnavailable(_tasks->LastRequestId()));
    co_await Frames(2);
    Check(!_tasks->Enabled() && !_events->Enabled() && !_ui->Visible, "14930 {1} + 14932 {1} + 14910 {1} → J65 / J62 görünmez");
    Check(!_ui->TaskCard->Shown() && !_ui->LoginPopup->IsShown() && !(_ui->RadarDot && _ui->RadarDot->Shown()),
          "Günlük Görevler kartı / Giriş Takvimi kutusu / radar noktası yok");
    co_await _season->OpensLegacyActivities();
}

/// The reward of today only draws attention to itself; its window opens when the player asks for it.
Routine ZelkW5J65Test::PushedCalendar()
{
    // Request id 0 makes this a push. Today is day 5 and only 1, 2 and 4 are claimed, so today's
    // reward is open and day 3 was missed.
    _tasks->Inject(TalvorTaskMessages::Calendar(0, 0, 0, CalendarOf(Dusk, 5, {1, 2, 4})));
    co_await Seconds(0.9);
    const auto popup = _ui->LoginPopup;
    Check(_tasks->Enabled() && _ui->Visible && _ui->CalendarHinted == 1 && _ui->RadarPulse && _ui->RadarPulse->Active()
              && !popup->IsShown(),
          "14932 itildi (bugün alınmadı) → radar «Etkinlik» çağırıyor");
    popup->Open();
    co_await Seconds(0.6);
    const auto days = std::ranges::count_if(popup->Strip, [](const auto& cell) { return cell->MyNode().Active(); });
    Check(days == 7 && popup->ClaimOn() && SeasonStage::Plain(popup->Caption()) == Up(Texts::T("CAL_TODAY_REWARD", 5)),
          "kutu: 7 gün şeridi, «" + popup->Caption() + "», «Ödülü al» etkin");
    // One board request was made in Off; the second has to come from the module itself, once the
    // pushed calendar shows that the season is on.
    Check(SeasonStage::Sent(*_tasks, TalvorTasksOp::Board) == 2, "itme yoklamadan önce → pano da istendi");
    co_await Shot("01_giris_kutusu");
    co_await Hands::Press(Key::Escape);
    co_await Seconds(0.6);
    Check(!popup->IsShown(), "ESC kutuyu kapatır");
}

Routine ZelkW5J65Test::SlowBoard()
{
    // The board that the module asked for in the previous routine is left without an answer on
    // purpose, so the tab opens in its loading state.
    _events->RequestList();
    _events->Inject(TalvorMessages::Events(_events->LastRequestId(), EventLists::Battles(Dusk)));
    _ui->OpenCenter(UI::ZelkW5TalvorUi::TasksTab);
    co_await Seconds(0.7);
    Check(_center->IsShown() && _center->Tab == _center->TabTasks && _center->TabShown(_center->TabTasks)
              && _center->TabShown(_center->TabLogin),
          "merkez «Görevler» sekmesinde açıldı; Görevler + Giriş Takvimi sekmeleri görünür");
    Check(_panel->StateText() == UI::TalvorTexts::T("LOADING"), "yükleniyor: «" + _panel->StateText() + "»");
    co_await Shot("02_yukleniyor");
    // Moves the stage's clock one second past the time allowed for an answer instead of really
    // waiting. Tick then gives the module its chance to notice, which sets BoardFailed and brings
    // up the retry button.
    _season->Wait(ZelkTalvorTasks::AnswerSeconds + 1);
    _tasks->Tick(0);
    co_await Frames(2);
    Check(_tasks->BoardFailed && _panel->StateText() == UI::TalvorTexts::T("ERR_TIMEOUT") && _panel->RetryShown(),
          "cevap yok → «" + _panel->StateText() + "» + «" + UI::TalvorTexts::T("RETRY") + "»");
    co_await Shot("03_hata");
}

Routine ZelkW5J65Test::Board()
{
    // A fresh request after the timeout, so that the board arrives as a proper answer and replaces
    // the error.
    _tasks->RequestBoard();
    Put(TodaysBoard(), 0, _tasks->LastRequestId());
    co_await Frames(4);
    const auto login = Row(TaskBoards::Login), kills = Row(TaskBoards::Kill), ring = Row(TaskBoards::Ring),
               battle = Row(TaskBoards::Battle);
    Check(_panel->Rows().size() == 6 && login && kills && ring && battle,
          Format("6 günlük görev satırı ({0})", _panel->Rows().size()));
    // The checks below dereference these rows, and a failed Check does not stop the routine.
    if (!login || !kills || !ring || !battle)
        throw Base::InvalidState("görev satırları yok");
    Check(SeasonStage::Reads(login->ButtonText(), Texts::T("CLAIM")) && login->ButtonOn() && _panel->Rows()[0] == login,
          "alınabilir görev en üstte, «Al» etkin");
    Check(SeasonStage::Reads(TextOf(kills->title), "60 canavar avla") && TextOf(kills->prog) == "45/60"
              && TextOf(kills->state) == Texts::T("ST_PROGRESS") && !kills->button->MyNode().ActiveSelf(),
          "süren: «" + TextOf(kills->title) + "» " + TextOf(kills->prog) + ", «" + TextOf(kills->state) + "»");
    Check(TextOf(ring->state) == Texts::T("CLAIMED") && ring->tick->MyNode().Active()
              && SeasonStage::Reads(TextOf(ring->title), "5 halka görevi bitir"),
          "alınmış: ✓ «Alındı»");
    Check(SeasonStage::Reads(battle->ButtonText(), Texts::T("GO")), "savaş alanı görevi: «Git»");
    const auto cells = std::ranges::count_if(kills->cells, [](const auto& cell) { return cell->MyNode().Active(); });
    // The item and its count are read from the task's data, so the check follows a change there.
    // It still expects exactly one item after money and experience, which puts it in the third
    // cell.
    const Talvor::TalvorItemDef gift = Talvor::TalvorData::Task(TaskBoards::Kill)->reward.items.at(0);
    Check(cells == 3 && kills->cells[2]->What == UI::ZelkW5RewardCell::Kind::Item && kills->cells[2]->ItemId == gift.id
              && kills->cells[2]->Count == gift.count,
          Format("ödül hücreleri: para, deneyim, {0} ×{1}", gift.id, gift.count));
    // Matches any time from 04:10 to 04:19, because the countdown moves on while the test runs.
    Check(_panel->ResetText().starts_with(TrimmedLead("RESET_DAY")) && Contains(_panel->ResetText(), "04:1"),
          "sıfırlanmaya: «" + _panel->ResetText() + "»");
    // The tab adds the claimable daily and weekly task, 1 + 1 = 2. The radar dot also counts the
    // open login reward, hence 3.
    Check(_center->TasksDot->Count == 2 && _panel->DailyDot->Count == 1 && _panel->WeeklyDot->Count == 1
              && _center->LoginDot->Count == 1,
          "noktalar: sekme 2, günlük 1, haftalık 1, giriş 1");
    Check(_ui->RadarDot && _ui->RadarDot->Count == 3, "radar «Etkinlik» noktası: alınacak ödül 3");
    co_await Shot("04_gunluk");
}

Routine ZelkW5J65Test::Claim()
{
    // Counted as a difference, so earlier claims cannot disturb the result. Two clicks fall in the
    // same frame and the third is a mouse click on the button a frame later; only the first may
    // send anything.
    const int32_t before = SeasonStage::Sent(*_tasks, TalvorTasksOp::Claim);
    Row(TaskBoards::Login)->ClickButton();
    Row(TaskBoards::Login)->ClickButton();
    co_await Frames(1);
    co_await Hands::Click(Row(TaskBoards::Login)->button->Rect());
    co_await Frames(2);
    const int32_t sent = SeasonStage::Sent(*_tasks, TalvorTasksOp::Claim) - before;
    // Doubled braces print as plain ones, so the text shows {2}, while {0} is replaced by the
    // count.
    Check(sent == 1, Format("üç tık → tek 19912 {{2}} ({0})", sent));
    const auto login = Row(TaskBoards::Login);
    Check(SeasonStage::Reads(login->ButtonText(), Texts::T("CLAIMING")) && !login->ButtonOn(), "«Alınıyor…» pasif");
    co_await Shot("05_aliniyor");

    // The board is sent under the id of the claim, with the login task now claimed, and the reward
    // follows as a message of its own. Its source is made of the prefix, the day key and the task.
    Put(TodaysBoard(true), 0, _tasks->LastRequestId(), TaskBoards::Login);
    _tasks->Inject(TalvorMessages::Reward(Format("gorev:{0}:{1}", Today, TaskBoards::Login), 5000, 2000, 0, {}));
    co_await Frames(3);
    Check(TextOf(Row(TaskBoards::Login)->state) == Texts::T("CLAIMED") && _panel->ResultText().ends_with(Texts::T("RES_OK")),
          "alındı: sonuç «" + _panel->ResultText() + "»");
    Check(SeasonStage::HasStart(_ui->Shown, TrimmedLead("N_REWARD")), "sohbet: «Ödül alındı: …»");
    Check(_center->TasksDot->Count == 1, "nokta 1'e indi");
    co_await Shot("06_alindi");

    _panel->Select(TalvorTaskPeriod::Weekly);
    co_await Frames(2);
    const auto kills = Row(TaskBoards::WeekKill), logins = Row(TaskBoards::WeekLogin);
    // From Dusk to the end of the week it is a day and some hours, so the text has to name 1 day.
    Check(_panel->Rows().size() == 5 && kills && kills->ButtonOn() && Contains(_panel->ResetText(), "1 " + Texts::T("DAY_WORD")),
          "haftalık 5 görev, «" + _panel->ResetText() + "»");
    Check(logins && SeasonStage::Reads(TextOf(logins->title), "5 gün oyuna gir") && TextOf(logins->prog) == "3/5",
          "haftalık giriş 3/5");
    co_await Shot("07_haftalik");
    _panel->Select(TalvorTaskPeriod::Daily);
    _center->Win->Close();
    co_await Seconds(0.5);
}

Routine ZelkW5J65Test::WhileClosed()
{
    // With the old pulse ended, the radar check below can only pass because of the message
    // injected next.
    _ui->PulseUntil = 0;    // of earlier news
    co_await Frames(2);
    // Brings the kill task from 45 to its full 60 while the window is closed, so the news has to
    // reach the player through the band, the chat, the radar and the card.
    _tasks->Inject(TalvorTaskMessages::Progress(TaskBoards::Kill, TalvorTaskState::Claimable, 60, 60));
    co_await Seconds(1.6);
    const std::string ready = Texts::T("N_READY", "60 canavar avla");
    const auto band = UI::ZelkW5PublicBand::Instance;
    Check(SeasonStage::Has(_ui->Shown, ready) && band && band->Activity.Shown(), "«" + ready + "» → ② bant + sohbet");
    Check(_ui->RadarPulse && _ui->RadarPulse->MyNode().Active(), "radar «Etkinlik» nabız");
    const auto card = _ui->TaskCard;
    // Done means claimable or claimed. Daily that is login, kills and ring, 3 of 6; weekly the
    // kill task and the last one, 2 of 5. Of these, the daily and the weekly kill task can still
    // be claimed, hence 2 on the second line.
    Check(card->Shown() && card->Line1() == Texts::T("CARD_LINE", 3, 6, 2, 5) && card->Line2() == Texts::T("CARD_CLAIM", 2)
              && card->Line3() == Texts::T("CARD_LOGIN"),
          "kart: «" + card->Line1() + "» / «" + card->Line2() + "» / «" + card->Line3() + "»");
    Check(card->Rect()->MyNode().Parent() == &UI::HudPlaces::Instance->TrackerRect()->MyNode(),
          "kart sağ sütunda («Etkinlik» başlığının altında)");
    co_await ShotWithNotices("08_bildirim");
    co_await Hands::Click(card->Rect());
    co_await Seconds(0.6);
    Check(_center->IsShown() && _center->Tab == _center->TabTasks, "kart tıkı → Görevler sekmesi");
}

Routine ZelkW5J65Test::Refused()
{
    // Relies on the Tasks tab that the click on the card opened at the end of WhileClosed.
    co_await Hands::Click(Row(TaskBoards::Kill)->button->Rect());
    co_await Frames(1);
    // A refusal brings a board too. It keeps the kill task at 60 of 60 and claimable, so the
    // button must become usable again instead of staying in its claiming state.
    Put(TodaysBoard(true, true), TalvorTaskResult::Busy, _tasks->LastRequestId(), TaskBoards::Kill);
    co_await Frames(3);
    Check(_panel->ResultText().ends_with(Texts::T("RES_8")) && Row(TaskBoards::Kill)->ButtonOn(),
          "sonuç 8 (meşgul): «" + _panel->ResultText() + "», «Al» yeniden etkin");
    co_await Shot("09_ret");
    _tasks->Inject(
        TalvorMessages::Reward(Format("gorev:{0}:{1}", WeekNumber, TaskBoards::WeekKill), 80000, 50000, 0,
                               {{.Id = Talvor::TalvorData::Chest(0)->reward.items.at(0).id, .Count = 2, .Boxed = true}}));
    co_await Frames(1);
    // Only the part up to the colon is compared, as the item follows it. Without a colon find
    // returns npos and substr keeps the whole text.
    const std::string boxed = Texts::T("N_BOXED", "");
    Check(SeasonStage::HasStart(_ui->Shown, boxed.substr(0, boxed.find(':'))),
          "sohbet: «Çantan dolu: … hesap ödül kutusuna gönderildi.»");
    co_await ShotWithNotices("10_cantadolu");

    TalvorBoardInfo none = TodaysBoard();
    // Only the daily tasks go; the weekly ones stay on the board, so the message must come from
    // the empty daily list and not from an empty board.
    std::erase_if(none.Tasks, [](const TalvorTaskInfo& task) { return task.Period == TalvorTaskPeriod::Daily; });
    Put(none);
    co_await Frames(2);
    Check(_panel->StateText() == Texts::T("EMPTY_DAY"), "boş: «" + _panel->StateText() + "»");
    co_await Shot("11_bos");
}

Routine ZelkW5J65Test::NewDay()
{
    // Brings back the daily tasks that Refused took away, then lets the day run out with no new
    // board. The panel must now say that the day is turning instead of offering rewards of a day
    // that is over.
    Put(TodaysBoard());
    _season->WaitUntil(*_tasks, DayEnd + 2);
    co_await Frames(2);
    Check(_panel->StateText() == Texts::T("TURNING"), "gün sonu geçti: «" + _panel->StateText() + "»");
    co_await Shot("12_gun_donumu");

    constexpr std::pair<uint16_t, uint8_t> others[] = {{7, TalvorEventCode::ArenaJoin},
                                                       {8, TalvorEventCode::DungeonClear},
                                                       {9, TalvorEventCode::BgFlagCapture},
                                                       {10, TalvorEventCode::HellArenaJoin}};
    TalvorBoardInfo board = BoardOf(DayEnd + 3, Tomorrow, Sunday);
    // The new day keeps two of the old daily tasks and gets four others, again six in all. The
    // kill task is not among them, so its unclaimed reward is gone and Row must find nothing.
    std::erase_if(board.Tasks, [](const TalvorTaskInfo& task) {
        return task.Period == TalvorTaskPeriod::Daily && task.Id != TaskBoards::Login && task.Id != TaskBoards::Online;
    });
    TaskBoards::Task(board.Tasks, TaskBoards::Online).Progress = 0;
    for (const auto& [id, event] : others)
        board.Tasks.push_back({.Id = id, .Period = TalvorTaskPeriod::Daily, .Event = event, .Arg = 0xFFFF, .Target = 1});
    Put(board);
    co_await Frames(2);
    // The new board is dated three seconds into the day, which leaves 23:59:57.
    Check(_panel->StateText().empty() && _panel->Rows().size() == 6 && !Row(TaskBoards::Kill)
              && Contains(_panel->ResetText(), "23:59"),
          "yeni günün panosu (dünün avı yandı), «" + _panel->ResetText() + "»");
    co_await Shot("12b_yeni_gun");

    const auto calendar = _center->LoginPanel;
    _center->ShowTab(_center->TabLogin);
    co_await Frames(2);
    // The calendar still in use is the one from PushedCalendar, whose day ended at DayEnd. Until a
    // new one arrives, no claim may go out, not even for day 5, which was never taken.
    Check(_tasks->CalTurning() && calendar->StateText() == Texts::T("CAL_TURNING") && !calendar->ClaimShown()
              && !_tasks->ClaimLogin(5, false),
          "gün döndü, yeni takvim gelmeden: «" + calendar->StateText() + "», «Ödülü al» yok, istek gitmez");
    const int32_t asked = SeasonStage::Sent(*_tasks, TalvorTasksOp::Calendar);
    // Off has already sent one calendar request, so only a number above 1 shows that another was
    // made since.
    Check(asked > 1, Format("yeni günün panosuyla takvim de istendi ({0} takvim isteği toplam)", asked));
    co_await Shot("13a_takvim_yenileniyor");
}

Routine ZelkW5J65Test::Calendar()
{
    // The message goes in as soon as this is called; what it returns is the pause of two frames,
    // which the caller has to await before looking at the cells.
    const auto put = [this](const TalvorLoginInfo& info, uint16_t req = 0, uint16_t day = 0) {
        _tasks->Inject(TalvorTaskMessages::Calendar(0, req, day, info));
        return Frames(2);
    };
    const auto panel = _center->LoginPanel;
    // The id is looked up by kind of request, since the module's latest request may be of another
    // kind.
    co_await put(CalendarOf(DayEnd + 3, 6, {1, 2, 4, 5}), SeasonStage::LastId(*_tasks, TalvorTasksOp::Calendar));
    Check(std::ranges::all_of(panel->Cells, [](const auto& cell) { return cell->MyNode().Active(); })
              && panel->Cells.size() == 30,
          "30 gün hücresi");
    // Claimed are 1, 2, 4 and 5, and today is 6. Day 3 is past and unclaimed, so it is missed, and
    // 7 lies ahead. The cells are kept and read again after later calendars, which relies on the
    // panel updating them in place.
    const auto missed = panel->Cell(3), claimed = panel->Cell(5), today = panel->Cell(6), later = panel->Cell(7);
    Check(today->State == TalvorDayState::Today && missed->State == TalvorDayState::Missed
              && claimed->State == TalvorDayState::Claimed && later->State == TalvorDayState::Future,
          "gün 6 bugün, 3 kaçırıldı, 5 alındı, 7 gelecek (" + missed->Tag() + " / " + claimed->Tag() + ")");
    Check(missed->Tag() == Texts::T("CAL_MISSED") && today->Tag() == Texts::T("CAL_TODAY") && !today->PlatShown(),
          "etiketler; PLAT satırı gizli");
    Check(panel->ClaimOn() && SeasonStage::Plain(panel->TodayCaption()) == Up(Texts::T("CAL_TODAY_REWARD", 6))
              && panel->SubText() == Texts::T("CAL_SUB", 1, 6, 30) && Contains(panel->NextText(), "23:59"),
          "«" + panel->TodayCaption() + "», «" + panel->SubText() + "», «" + panel->NextText() + "», «Ödülü al» etkin");
    co_await Shot("13_takvim");

    const int32_t before = SeasonStage::Sent(*_tasks, TalvorTasksOp::LoginClaim);
    // Today's cell claims just as the button does, so both must share the same guard. Of the five
    // clicks only the first sends a request: the next two meet a pending claim, and the last two
    // hit a claimed and a future day.
    panel->ClickClaim();
    today->Click();
    panel->ClickClaim();
    claimed->Click();
    later->Click();
    co_await Frames(1);
    const int32_t sent = SeasonStage::Sent(*_tasks, TalvorTasksOp::LoginClaim) - before;
    Check(sent == 1, Format("takvim: çok tık → tek 19912 {{5}} (gün 6) ({0}); geçmiş / gelecek gün istek göndermez", sent));
    _tasks->Inject(TalvorMessages::Reward("giris:1:6", 8000, 0, 0, {}));
    // Answers the claim with day 6 added to the claimed days. The caption then moves on to day 7
    // and the dot on the login tab goes out.
    co_await put(CalendarOf(DayEnd + 4, 6, {1, 2, 4, 5, 6}), SeasonStage::LastId(*_tasks, TalvorTasksOp::LoginClaim), 6);
    Check(today->State == TalvorDayState::Claimed && panel->DoneText() == Texts::T("CAL_DONE") && !panel->ClaimShown()
              && SeasonStage::Plain(panel->TodayCaption()) == Up(Texts::T("CAL_TOMORROW", 7)),
          "alındı: ✓, «" + panel->DoneText() + "», «" + panel->TodayCaption() + "»");
    Check(_center->LoginDot->Count == 0, "Giriş sekmesi noktası söndü");
    co_await Shot("14_takvim_alindi");

    // The same days with and without PLAT: the extra reward has to appear in past and present
    // cells and go away again with the next calendar, without the window being reopened.
    co_await put(CalendarOf(DayEnd + 5, 6, {1, 2, 4, 5, 6}, /*plat*/ true));
    Check(today->PlatShown() && panel->Cell(1)->PlatShown(), "PLAT açık → her hücrede PLAT ek ödülü");
    co_await Shot("15_takvim_plat");
    co_await put(CalendarOf(DayEnd + 6, 6, {1, 2, 4, 5, 6}));
    Check(!today->PlatShown(), "PLAT bitti → ek ödül gizli");
}

Routine ZelkW5J65Test::Extras()
{
    // Joins the labels of the chips that are active, so a hidden chip cannot satisfy a check by
    // its text.
    const auto chips = [](const UI::ZelkW5EventsWin::Card& card) {
        std::vector<std::string> shown;
        for (const auto& chip : card.chips)
            if (chip.rect->MyNode().Active())
                shown.push_back(TextOf(chip.label));
        return Base::Join(shown, " | ");
    };
    // The list comes before the announcement, so that the bonus is already known when its start is
    // announced. The battles are laid out around the module's own clock, which stands in the new
    // day by now.
    _events->RequestList();
    _events->Inject(TalvorMessages::Events(_events->LastRequestId(), WithExtras(EventLists::Battles(_events->ServerNow()))));
    _events->Inject(TalvorMessages::Announce(TalvorAnnounceKind::ExtraStarted, DoubleExp, 0));
    _center->ShowTab(_center->TabToday);
    co_await Seconds(0.4);
    const auto *const now = _center->ExtraCardOf(DoubleExp), *const soon = _center->ExtraCardOf(MoreExp);
    Check(now && soon && _center->CardOf(1), "Bugün: savaş alanı kartı + iki «Ekstra» kartı");
    // Both cards are dereferenced below.
    if (!now || !soon)
        co_return;
    const std::string name = Texts::T("X_NAME_1_200");
    Check(SeasonStage::Reads(TextOf(now->name), name) && Contains(TextOf(now->chip), Up(Texts::T("X_ON")))
              && Contains(chips(*now), Texts::T("X_GM")) && !now->button->MyNode().Active(),
          "ekstra 1: «" + TextOf(now->name) + "», «" + TextOf(now->chip) + "», «" + chips(*now) + "»");
    const std::string starts = TrimmedLead("X_STARTS");
    // Only the first word is compared, because the start time comes after it.
    Check(Contains(TextOf(soon->chip), Up(Texts::T("X_NEXT"))) && Contains(chips(*soon), starts.substr(0, starts.find(' '))),
          "ekstra 3: «" + TextOf(soon->chip) + "», «" + chips(*soon) + "»");
    Check(SeasonStage::Has(_ui->Shown, Texts::T("N_X_ON", name)),
          "14913 {3} → «" + Texts::T("N_X_ON", name) + "» (bant + sohbet)");
    co_await ShotWithNotices("16_ekstra");
    _events->Inject(TalvorMessages::Announce(TalvorAnnounceKind::ExtraEnded, DoubleExp, 0));
    co_await Frames(1);
    _center->ShowTab(_center->TabNews);
    co_await Frames(2);
    // The start and the end each leave a line in the news, so at least two rows are needed.
    Check(_center->NewsRows > 1 && SeasonStage::Has(_ui->Shown, Texts::T("N_X_OFF", name)),
          Format("Duyurular: ekstra başladı / bitti ({0} satır)", _center->NewsRows));
    co_await Shot("17_duyurular");
}

Routine ZelkW5J65Test::Leave()
{
    _center->Win->Close();
    co_await Seconds(0.6);
    const auto card = _ui->TaskCard;
    // Counts from the new day's board: of the six daily tasks only login is done, and the weekly
    // ones are unchanged at 2 of 5. Login and the weekly kill task are the 2 rewards still to
    // claim.
    Check(card->Shown() && card->Line1() == Texts::T("CARD_LINE", 1, 6, 2, 5) && card->Line2() == Texts::T("CARD_CLAIM", 2),
          "kart: «" + card->Line1() + "» / «" + card->Line2() + "» / «" + card->Line3() + "»");
    co_await Shot("18_kart");
    _ui->OpenCenter(UI::ZelkW5TalvorUi::TasksTab);
    co_await Seconds(0.6);
    co_await Hands::Press(Key::Escape);
    co_await Seconds(0.6);
    Check(!_center->IsShown(), "ESC Etkinlikler merkezini kapatır");
}

}
