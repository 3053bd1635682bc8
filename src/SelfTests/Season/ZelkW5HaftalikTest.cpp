/*
 * Checks the weekly chests without a server: modules on a SeasonStage get injected boards with
 * chosen points and chest states, and the panel, the dots and the task card are compared with
 * them. Claims are clicked in the window and answered by boards that carry the request's id. The
 * steps share one panel and run in a fixed order, as later ones rely on what earlier ones left
 * there, such as the list's old position or the result of a refused claim. The last step puts the
 * modules' clock past the end of the week.
 */
#include "Features/Season/TalvorData.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Season/SeasonStage.h"
#include "SelfTests/Season/TaskBoards.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5LoginPopup.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Season/ZelkW5TaskCard.h"
#include "UI/Season/ZelkW5TasksPanel.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Contains;
using Base::Format;
using Engine::Key;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::ZelkTalvorEvents;
using Talvor::ZelkTalvorTasks;
namespace Texts = UI::TalvorTaskTexts;

/// The week's chests over the board: their points, their claims, and the turn of the week.
class ZelkW5HaftalikTest final : public Scenario {
    Routine Steps() override;
    Routine OldServer();
    Routine Points();
    Routine Claims();
    Routine AllOpen();
    Routine Card();
    Routine NewWeek();

    using ChestStates = std::array<uint8_t, 3>;
    // Uses the grown tasks of BoardOf, so these boards bring a claimable daily and a claimable
    // weekly task along with the chests. With req left at 0 the board comes without answering a
    // request.
    Routine Put(int points, ChestStates chests, uint16_t result = 0, uint16_t req = 0, uint16_t chest = 0)
    {
        return Put(BoardOf(points, chests), result, req, chest);
    }
    Routine Put(TalvorBoardInfo board, uint16_t result = 0, uint16_t req = 0, uint16_t chest = 0)
    {
        // Injected at the call itself, before anything is awaited. The three frames handed back
        // give the window time to follow the board.
        _tasks->Inject(TalvorTaskMessages::Board(result, req, chest, board));
        return Frames(3);
    }
    static TalvorBoardInfo BoardOf(int points, ChestStates chests, bool fresh = false);

    const Ref<UI::ZelkW5WeeklyChestCell>& Chest(size_t index) const { return _panel->Chests[index]; }
    std::string Looks(size_t index) const;    // "1. sandık [Al] ✓"
    std::string AllLook() const { return Looks(0) + " · " + Looks(1) + " · " + Looks(2); }
    float FirstRow() const;    // from the panel's upper edge down

    std::unique_ptr<SeasonStage> _season;
    // Points into the stage, which owns the module, and is valid only as long as _season is.
    ZelkTalvorTasks* _tasks = nullptr;
    Ref<UI::ZelkW5TalvorUi> _ui;
    Ref<UI::ZelkW5EventsWin> _center;
    Ref<UI::ZelkW5TasksPanel> _panel;
};

namespace {

// The week ends 15000 seconds after Now0, or 4 hours and 10 minutes. BoardOf uses the same moment
// as the end of the day.
constexpr int64_t Now0 = 1795366200, WeekEnd = 1795381200;
// Chests take their states from the tasks' values; a locked chest has that of a task in progress.
constexpr uint8_t Locked = TalvorTaskState::InProgress, Ready = TalvorTaskState::Claimable, Collected = TalvorTaskState::Claimed;

const Scenario::Entry<ZelkW5HaftalikTest> w5HaftalikTest({.Switch = "-zelkW5HaftalikTest",
                                                          .Tag = "[W5-HAFTALIK]",
                                                          .Kind = ScenarioKind::Offline,
                                                          .World = {.Place = {454, 763},
                                                                    .Name = "Gülşığın",
                                                                    .Level = 42,
                                                                    .Crid = 2129421570,
                                                                    .GlobalId = 900652,
                                                                    .CameraDistance = 18,
                                                                    .Detail = "çevrimdışı haftalık puan testi"},
                                                          .Form = ReportForm::Lines,
                                                          .Files = "haftalik_",
                                                          .Folder = "haftalik_ekran",
                                                          .CountsGlyphs = true});

// `missing` is the distance to the next chest and has to fit the points: 40 goes with 20, as the
// first chest needs 60.
std::string PointsLine(int points, int missing) { return Texts::T("WK_POINTS", points) + " · " + Texts::T("WK_NEXT", missing); }

}

TalvorBoardInfo ZelkW5HaftalikTest::BoardOf(int points, ChestStates chests, bool fresh)
{
    // By the order of Progress, this is Login at 1 and claimable, and WeekLogin, the seventh, at 1
    // of 5. Entries left out are zero, which means no progress and still running.
    constexpr TaskBoards::Progress begun{{{1, 1}, {}, {}, {}, {}, {}, {1, 0}}};
    // Kill, with 60 of 60, is the claimable daily task and WeekKill, with 800 of 800, the
    // claimable weekly one. Points and AllOpen count both in the dots, so a state changed here
    // shifts their numbers.
    constexpr TaskBoards::Progress grown{
        {{1, 2}, {60, 1}, {5, 2}, {4, 0}, {0, 0}, {120, 2}, {5, 2}, {800, 1}, {12, 0}, {1, 0}, {1, 2}}};
    TalvorBoardInfo board;
    board.ServerNowUnix = Now0;
    board.DayKey = 20261122;
    board.WeekKey = 202647;
    board.DayEndUnix = board.WeekEndUnix = WeekEnd;
    board.Tasks = TaskBoards::Tasks(fresh ? begun : grown);
    // Points and chest states are taken as given and not worked out from the tasks. Callers must
    // keep them in line: 160 points go with two chests past their thresholds.
    board.WeeklyPoints = uint16_t(points);
    board.Chests = {{60, chests[0]}, {150, chests[1]}, {300, chests[2]}};
    return board;
}

std::string ZelkW5HaftalikTest::Looks(size_t index) const
{
    const auto& chest = Chest(index);
    // A chest shows either its button or its state text, never both in this line. A button that
    // can't be pressed gets the word "pasif".
    const std::string offer = chest->ClaimShown() ? chest->ButtonText() + (chest->ClaimOn() ? "" : " pasif") : chest->StateText();
    return Format("{0} [{1}]{2}{3}", chest->NameText(), offer, chest->TickShown() ? " ✓" : "", chest->Open() ? " açık" : "");
}

float ZelkW5HaftalikTest::FirstRow() const
{
    const auto rows = _panel->Rows();
    // Converts from the screen to the panel's own units: a panel 600 high that takes 900 on the
    // screen gives 2/3, so a gap of 105 there becomes 70. That keeps the limits in the checks
    // independent of the window's scale.
    const float height = _panel->Rect->Height() / Judges::ScreenRect(_panel->Rect).Height;
    // Top grows upwards, hence the panel's minus the row's. at(0) throws if the list is empty.
    return (Judges::ScreenRect(_panel->Rect).Top() - Judges::ScreenRect(rows.at(0)->Rect).Top()) * height;
}

Routine ZelkW5HaftalikTest::Steps()
{
    co_await Await([] { return bool(UI::ZelkW5TalvorUi::Instance); }, 8);
    co_await Seconds(1);
    _ui = UI::ZelkW5TalvorUi::Instance;
    // Each link is tested in turn, so a window that didn't come up leaves _panel null, and the
    // scenario ends after one failed check with nothing dereferenced.
    _center = _ui ? _ui->Center : nullptr;
    _panel = _center ? _center->TasksPanel : nullptr;
    Check(_panel && _ui->TaskCard, "J65 arayüzü kuruldu (Görevler sekmesi, kart)");
    if (!_panel)
        co_return;
    _season = std::make_unique<SeasonStage>(*this, SeasonStage::Player{.GlobalId = 900652, .Name = "Gülşığın"});
    auto& events = _season->Put<ZelkTalvorEvents>();
    _tasks = &_season->Put<ZelkTalvorTasks>();
    TalvorLoginInfo calendar;
    calendar.ServerNowUnix = Now0;
    calendar.Cycle = 1;
    calendar.Length = 30;
    calendar.Today = 6;
    // 432000 seconds are five days, which fits Today = 6, and the 63 below has its six lowest bits
    // set. With this calendar and an empty list of events, the dots in Points count tasks and
    // chests only.
    calendar.CycleStartUnix = Now0 - 432000;
    calendar.DayEndUnix = WeekEnd;
    calendar.Claimed = 63;
    // The request goes first, because the injected answer has to carry its id. The events and the
    // board are handled in the same way.
    _tasks->RequestCalendar();
    _tasks->Inject(TalvorTaskMessages::Calendar(0, _tasks->LastRequestId(), 0, calendar));
    events.RequestList();
    events.Inject(TalvorMessages::Events(events.LastRequestId(), {.ServerNowUnix = Now0}));
    co_await OldServer();
    co_await Points();
    co_await Claims();
    co_await AllOpen();
    co_await Card();
    co_await NewWeek();
    co_await Hands::Press(Key::Escape);
    co_await Seconds(0.5);
    Check(!_center->IsShown(), "ESC Etkinlikler merkezini kapatır");
}

/// Its boards have no chests: the list looks as it did before there were any.
Routine ZelkW5HaftalikTest::OldServer()
{
    TalvorBoardInfo board = BoardOf(0, {});
    // An empty list is what stands for a board without chests. BoardOf(0, {}) alone would give
    // three locked ones, and the band would show.
    board.Chests.clear();
    _tasks->RequestBoard();
    co_await Put(board, 0, _tasks->LastRequestId());
    co_await Seconds(0.6);
    _ui->OpenCenter(UI::ZelkW5TalvorUi::TasksTab);
    co_await Seconds(0.7);
    Check(_center->IsShown() && _center->Tab == _center->TabTasks, "Etkinlikler › Görevler açıldı");
    _panel->Select(TalvorTaskPeriod::Weekly);
    co_await Frames(2);
    const auto rows = _panel->Rows();
    Check(!_tasks->HasWeekly() && !_panel->BandShown() && rows.size() == 5
              && std::ranges::all_of(rows, [](const auto& row) { return row->PointsText().empty(); }),
          Format("bloksuz pano (eski sunucu): Haftalık eskisi gibi — bant yok, satır puanı yok ({0} görev)", rows.size()));
    constexpr float belowTabs = 70;
    // The upper limit for a list without the band above it. Points measures the same distance
    // again and expects it to grow.
    Check(FirstRow() < belowTabs, Format("liste eski yerinde: ilk satır {0:0} (alt sekmelerin hemen altında)", FirstRow()));
    co_await Shot("00_eski_sunucu");
}

Routine ZelkW5HaftalikTest::Points()
{
    // Measured while the board without chests is still showing, so the difference below is the
    // height of the band and its gap. OldServer has to run before this step.
    const float before = FirstRow();
    co_await Put(BoardOf(0, {}, /*fresh*/ true));
    Check(_tasks->HasWeekly() && _panel->BandShown(), "0.2.16 bloğu → Haftalık bandı görünür");
    const float lower = FirstRow() - before;    // by the band and the gap below it
    Check(lower >= 158 && lower < 180, Format("liste bandın altına indi: ilk satır {0:0}", FirstRow()));
    Check(_panel->WeeklyPointsText() == PointsLine(0, 60) && _panel->WeeklyBarValue() <= 0.001f,
          Format("puan 0: «{0}», çubuk {1:0.00}", _panel->WeeklyPointsText(), _panel->WeeklyBarValue()));
    const std::vector<std::string> marks{Texts::T("WK_MARK", 60), Texts::T("WK_MARK", 150), Texts::T("WK_MARK", 300)};
    Check(_panel->MarkLabels() == marks, "eşik işaretleri: " + Base::Join(_panel->MarkLabels(), " | "));
    const float first = _panel->MarkX(0), second = _panel->MarkX(1), third = _panel->MarkX(2);
    // Distances are taken from the first mark, so the bar's left edge and width cancel out: (150 -
    // 60) / (300 - 60) = 0.375.
    Check(first < second && second < third && std::abs((second - first) / (third - first) - 0.375f) < 0.02f,
          "işaretler eşik oranında (60 / 150 / 300)");
    const auto& chests = _panel->Chests;
    Check(
        std::ranges::none_of(chests, [](const auto& chest) { return chest->ClaimShown() || chest->TickShown() || chest->Open(); })
            && Chest(0)->StateText() == Texts::T("CH_LOCKED", 60) && Chest(2)->StateText() == Texts::T("CH_LOCKED", 300),
        "sandıklar kilitli: " + AllLook());
    // Compared with the cells made from the client's own table and not with fixed numbers, so the
    // rewards may change without breaking the check.
    bool showAll = true;
    for (int32_t i = 0; i < 3; i++)
        showAll &=
            size_t(Chest(size_t(i))->RewardCount()) == UI::ZelkW5RewardCell::Of(&Talvor::TalvorData::Chest(i)->reward).size();
    Check(showAll && Chest(0)->RewardCount() >= 2, "her sandıkta tasks.json ödülü (para + eşya)");
    const auto login = _panel->Row(TaskBoards::WeekLogin), kills = _panel->Row(TaskBoards::WeekKill);
    Check(login && kills && login->PointsText() == Texts::T("PTS", 30) && kills->PointsText() == Texts::T("PTS", 30),
          "haftalık satır puanı «" + Texts::T("PTS", 30) + "»");
    co_await Shot("01_puan0");

    co_await Put(40, {});
    // The bar runs to the last threshold and not to the next one: 40 of 300 is 0.133, while the
    // text counts the 20 that are missing to 60.
    Check(_panel->WeeklyPointsText() == PointsLine(40, 20) && std::abs(_panel->WeeklyBarValue() - 40 / 300.0f) < 0.01f
              && _tasks->ChestsClaimable() == 0,
          Format("40 puan: «{0}», çubuk {1:0.000}, alınabilir 0", _panel->WeeklyPointsText(), _panel->WeeklyBarValue()));
    Check(Chest(0)->StateText() == Texts::T("CH_LOCKED", 20), "1. sandık: " + Looks(0));
    co_await Shot("02_esik_alti");

    co_await Put(160, {Ready, Ready, Locked});
    // Two chests are past their thresholds, and the third lacks 300 - 160 = 140.
    Check(Chest(0)->ClaimOn() && Chest(1)->ClaimOn() && SeasonStage::Reads(Chest(0)->ButtonText(), Texts::T("CLAIM"))
              && !Chest(2)->ClaimShown() && Chest(2)->StateText() == Texts::T("CH_LOCKED", 140),
          "160 puan: " + AllLook());
    // The weekly dot counts one task and two chests, 3 in all. The tab adds the claimable daily
    // task and reaches 4, and the radar shows the same number.
    Check(_tasks->ChestsClaimable() == 2 && _panel->WeeklyDot->Count == 3 && _center->TasksDot->Count == 4 && _ui->RadarDot
              && _ui->RadarDot->Count == 4,
          Format("noktalar: haftalık {0} (1 görev + 2 sandık), sekme {1}, radar", _panel->WeeklyDot->Count,
                 _center->TasksDot->Count));
    co_await Shot("03_alinabilir");
}

Routine ZelkW5HaftalikTest::Claims()
{
    const auto lastId = [this] { return SeasonStage::LastId(*_tasks, TalvorTasksOp::Chest); };
    // Requests are counted from here, so the result doesn't depend on what was sent before.
    const int32_t before = SeasonStage::Sent(*_tasks, TalvorTasksOp::Chest);
    // Two clicks in one frame, one after a redraw and one on the other chest: a pending claim has
    // to hold back the rest, whichever chest they are for.
    Chest(0)->Click();
    Chest(0)->Click();
    co_await Frames(1);
    Chest(0)->Click();
    Chest(1)->Click();
    co_await Frames(2);
    const int32_t sent = SeasonStage::Sent(*_tasks, TalvorTasksOp::Chest) - before;
    // One byte with the value 0. A "\0" literal would compare as an empty string, so the text is
    // built from a count and a character.
    Check(sent == 1 && _tasks->Sent.back().Data == std::string(1, '\0'), Format("dört tık → tek 19912 {{6}} (u8 0) ({0})", sent));
    Check(SeasonStage::Reads(Chest(0)->ButtonText(), Texts::T("CLAIMING")) && !Chest(0)->ClaimOn() && Chest(1)->ClaimShown()
              && !Chest(1)->ClaimOn(),
          "«Alınıyor…»; 2. sandığın «Al»ı da bekliyor: " + Looks(0) + " · " + Looks(1));
    co_await Shot("04_aliniyor");

    const uint32_t item = Talvor::TalvorData::Chest(0)->reward.items.at(0).id;
    // The source is made of the player's id, the board's week key and the chest's index. Boxed is
    // set so that the notice of a full bag has to appear next to that of the reward.
    _tasks->Inject(TalvorMessages::Reward("gw:900652:202647:0", 30000, 0, 0, {{.Id = item, .Count = 3, .Boxed = true}}));
    // Carries the id of the claim, which ends it. The chest's index stays at its default of 0, the
    // one that was clicked first.
    co_await Put(160, {Collected, Ready, Locked}, 0, lastId());
    Check(Chest(0)->TickShown() && Chest(0)->Open() && Chest(0)->StateText() == Texts::T("CLAIMED"),
          "1. sandık alındı: " + Looks(0));
    Check(_panel->ResultText() == Texts::T("CH_NAME", 1, 60) + ": " + Texts::T("CH_RES_OK"),
          "sonuç: «" + _panel->ResultText() + "»");
    // Cut at the colon, so that only the fixed start of the notice is compared and not the items
    // named after it.
    const std::string boxed = Texts::T("N_BOXED", "");
    Check(SeasonStage::HasStart(_ui->Shown, std::string(Base::Trim(Texts::T("N_REWARD", ""))))
              && SeasonStage::HasStart(_ui->Shown, boxed.substr(0, boxed.find(':'))),
          "sohbet: «Ödül alındı: …» + «Çantan dolu: … hesap ödül kutusuna gönderildi.»");
    Check(_tasks->ChestsClaimable() == 1 && Chest(1)->ClaimOn(), "2. sandık yeniden alınabilir");
    co_await ShotWithNotices("05_alindi");

    co_await Hands::Click("Sandik2/Al");
    // The refusal brings the same chest states back, so the button must be active again and not
    // stay in its waiting look. The answer names the chest by index 1, which the text shows as 2.
    co_await Put(160, {Collected, Ready, Locked}, TalvorTaskResult::Busy, lastId(), 1);
    Check(_panel->ResultText() == Texts::T("CH_NAME", 2, 150) + ": " + Texts::T("CH_RES_8") && Chest(1)->ClaimOn(),
          "sonuç 8: «" + _panel->ResultText() + "», «Al» yeniden etkin");
    co_await Hands::Click("Sandik2/Al");
    // This refusal comes with fewer points and a locked chest, and the panel has to follow the
    // board: 150 - 140 = 10 are missing and the button goes. The result line stays, for AllOpen to
    // see it cleared.
    co_await Put(140, {Collected, Locked, Locked}, TalvorTaskResult::NotDone, lastId(), 1);
    Check(_panel->ResultText() == Texts::T("CH_NAME", 2, 150) + ": " + Texts::T("CH_RES_3", 150) && !Chest(1)->ClaimShown()
              && Chest(1)->StateText() == Texts::T("CH_LOCKED", 10),
          "sonuç 3: «" + _panel->ResultText() + "», " + Looks(1));
    co_await Shot("06_ret");
}

Routine ZelkW5HaftalikTest::AllOpen()
{
    const std::string tip = Chest(2)->Tip();
    const uint32_t item = Talvor::TalvorData::Chest(2)->reward.items.at(0).id;
    Check(Contains(tip, "300") && Contains(tip, UI::ZelkUiKit::ItemName(int32_t(item)).Shown()),
          "sandık ipucu: «" + Short(tip, 200) + "»");
    co_await Hands::Point(Chest(2)->Rect);
    co_await Shot("07_ipucu");

    // 330 lies past the last threshold, so the bar has to be full and WK_ALL takes the place of
    // the missing points.
    co_await Put(330, {Collected, Collected, Collected});
    Check(_panel->WeeklyPointsText() == Texts::T("WK_POINTS", 330) + " · " + Texts::T("WK_ALL")
              && _panel->WeeklyBarValue() >= 0.999f
              && std::ranges::all_of(_panel->Chests,
                                     [](const auto& each) { return each->TickShown() && each->Open() && !each->ClaimShown(); }),
          "hepsi alındı: «" + _panel->WeeklyPointsText() + "», " + AllLook());
    // The one that is left is WeekKill, still claimable among the grown tasks.
    Check(_tasks->ChestsClaimable() == 0 && _panel->WeeklyDot->Count == 1, "sandık noktası söndü (haftalık nokta = 1 görev)");
    // The second chest is claimed on this board, which makes the refusal from Claims out of date.
    Check(_panel->ResultText().empty(),
          "2. sandık sonra alındı → eski «puan yetmiyor» satırı silindi («" + _panel->ResultText() + "»)");
    co_await Shot("08_hepsi_alindi");

    _panel->Select(TalvorTaskPeriod::Daily);
    co_await Frames(2);
    const auto rows = _panel->Rows();
    Check(!_panel->BandShown() && rows.size() == 6
              && std::ranges::all_of(rows, [](const auto& row) { return row->PointsText() == Texts::T("PTS", 10); }),
          "Günlük: bant yok, her satırda «" + Texts::T("PTS", 10) + "»");
    co_await Shot("09_gunluk");
}

Routine ZelkW5HaftalikTest::Card()
{
    TalvorBoardInfo board = BoardOf(160, {Collected, Ready, Locked});
    // Claimable tasks are marked as claimed, so that the second chest is all that is left.
    // Otherwise the card would count the tasks as well, and the radar would show more than 1.
    for (TalvorTaskInfo& task : board.Tasks)
        if (task.State == TalvorTaskState::Claimable)
            task.State = TalvorTaskState::Claimed;
    co_await Put(board);
    _center->Win->Close();
    co_await Seconds(0.6);
    const auto card = _ui->TaskCard;
    Check(card->Shown() && card->Line2() == Texts::T("CARD_CHEST", 1), "kart: «" + card->Line1() + "» / «" + card->Line2() + "»");
    Check(_ui->RadarDot && _ui->RadarDot->Count == 1, "radar noktası: sandık 1");
    co_await Shot("10_kart");
    co_await Hands::Click(card->Rect());
    co_await Seconds(0.6);
    // AllOpen left the panel on the daily list, so the weekly one showing here proves that the
    // click on the card switched it.
    Check(_center->IsShown() && _center->Tab == _center->TabTasks && _panel->Period() == TalvorTaskPeriod::Weekly
              && _panel->BandShown(),
          "kart tıkı → Görevler › Haftalık (sandık bandı)");
}

Routine ZelkW5HaftalikTest::NewWeek()
{
    // Moves the modules' clock two seconds past the week's end while the old board is still in
    // place. Its second chest was ready, so the refused claim below is due to the turn of the week
    // and not to the chest's state.
    _season->WaitUntil(*_tasks, WeekEnd + 2);
    co_await Frames(2);
    Check(_tasks->WeekTurning() && !_panel->BandShown() && _panel->StateText() == Texts::T("WEEK_TURNING")
              && _tasks->ChestsClaimable() == 0 && !_tasks->ClaimChest(1),
          "pazartesi 00:00 geçti: «" + _panel->StateText() + "», bant yok, istek gitmez");
    co_await Shot("11_hafta_donumu");
    TalvorBoardInfo board = BoardOf(0, {}, /*fresh*/ true);
    // The times and keys of BoardOf belong to the old week and are replaced together. The server's
    // time lies one second after the clock set above, the week's end moves on by 604800 seconds to
    // 1795986000, and the day's end by 86400 to 1795467600.
    board.ServerNowUnix = WeekEnd + 3;
    board.WeekKey = 202648;
    board.WeekEndUnix = 1795986000;
    board.DayKey = 20261123;
    board.DayEndUnix = 1795467600;
    co_await Put(board);
    // The result has to be empty as well, since a line about a chest of the old week would no
    // longer fit.
    Check(!_tasks->WeekTurning() && _panel->BandShown() && _panel->WeeklyPointsText() == PointsLine(0, 60)
              && std::ranges::none_of(_panel->Chests, [](const auto& each) { return each->ClaimShown() || each->TickShown(); })
              && _panel->ResultText().empty(),
          "yeni hafta: «" + _panel->WeeklyPointsText() + "», sandıklar kilitli, eski sonuç silindi");
    co_await Shot("11b_yeni_hafta");
}

}
