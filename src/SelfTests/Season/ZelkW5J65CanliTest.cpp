/*
 * Plays the season's task board and login calendar against a live server: chat commands change the
 * server's state, and the steps wait for the client to show the result before they check it and
 * take pictures. Board runs first because it resets the tasks and fetches the panel that Claim
 * later clicks on; DailyTask and WeeklyTask then bring one task each to its target and claim its
 * reward. NewDay comes last, since it moves the server's clock to just before the end of the day.
 * The extra event and the moved clock would outlast the test, so both are reversed through undo.
 */
#include "Features/Season/TalvorData.h"
#include "Features/Season/TalvorTaskRules.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5LoginPanel.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Season/ZelkW5TaskCard.h"
#include "UI/Season/ZelkW5TasksPanel.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::ZelkTalvorEvents;
using Talvor::ZelkTalvorTasks;
using UI::ZelkW5Pieces::TextOf;

/// The task board and the login calendar on a server, and an extra event that begins and ends.
class ZelkW5J65CanliTest final : public Scenario {
    Routine Steps() override;
    void Conclude() override { SeasonStage::AddEvents(*this, ZelkTalvorTasks::Get()); }
    Routine Board();
    Routine DailyTask();
    Routine WeeklyTask();
    Routine Calendar();
    Routine ExtraEvent();
    Routine NewDay();

    // Dereferences without a test, so it may be called only once Get() is known to give a module;
    // Steps makes sure of that before the other routines run.
    static ZelkTalvorTasks& Module() { return *ZelkTalvorTasks::Get(); }
    // A task that is not on the board counts as being in no state, which keeps waits on this from
    // dereferencing null.
    static bool IsIn(uint16_t task, uint8_t state) { return Module().Task(task) && Module().Task(task)->State == state; }
    static TalvorTaskInfo Quickest(uint8_t period);    // of those that are begun
    int32_t Sent(uint16_t op) const { return SeasonStage::Sent(Module(), op); }
    Routine Complete(TalvorTaskInfo task);
    Routine Claim(uint16_t task);    // by three clicks

    Ref<UI::ZelkW5TalvorUi> _ui;
    Ref<UI::ZelkW5TasksPanel> _panel;
};

namespace {

constexpr uint8_t Claimable = TalvorTaskState::Claimable, Claimed = TalvorTaskState::Claimed;

// MostSeconds leaves ample room: the waits in the routines can take 180 seconds at the longest (20
// for the start, seven of 10, and 90 for the new day), and the fixed pauses add about 13.
const Scenario::Entry<ZelkW5J65CanliTest> w5J65CanliTest({.Switch = "-zelkW5J65Canli",
                                                          .Tag = "[W5-J65-CANLI]",
                                                          .Report = "j65canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j65canli_",
                                                          .Pictures = "j65canli_{0:00}_{1}.png",
                                                          .Folder = "j65_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 900});

}

Routine ZelkW5J65CanliTest::Steps()
{
    // The order of the tests matters: Get() comes first because Module() dereferences it, and
    // Instance is tested before Visible is read.
    const auto known = [] {
        return ZelkTalvorTasks::Get() && Module().Enabled() && Module().Board && Module().Cal && UI::ZelkW5TalvorUi::Instance
               && UI::ZelkW5TalvorUi::Instance->Visible;
    };
    co_await WaitFor(known, 20, "görev panosu ve takvim (14930, 14932)");
    _ui = UI::ZelkW5TalvorUi::Instance;
    // The wait ends after 20 seconds at the latest, so the condition is tested again before
    // anything uses _ui or the module.
    if (!known())
        co_return;
    co_await Board();
    co_await DailyTask();
    co_await WeeklyTask();
    co_await Calendar();
    co_await ExtraEvent();
    co_await NewDay();
    _ui->Center->Win->Close();
    co_await Seconds(0.6);
    co_await Shot("hud_kart");
}

// Takes the unfinished task with the smallest Target, whatever its progress: of targets 60, 5 and
// 20 it returns the one with 5. At least one task of the period must be in progress, because the
// minimum of an empty range is undefined. The result is a copy, so it outlives the local list.
TalvorTaskInfo ZelkW5J65CanliTest::Quickest(uint8_t period)
{
    std::vector<TalvorTaskInfo> tasks = Module().Tasks(period);
    std::erase_if(tasks, [](const TalvorTaskInfo& task) { return task.State != TalvorTaskState::InProgress; });
    return std::ranges::min(tasks, {}, &TalvorTaskInfo::Target);
}

Routine ZelkW5J65CanliTest::Board()
{
    Chat(".gorevpano sifirla");
    co_await Seconds(2);
    const size_t daily = Module().Tasks(TalvorTaskPeriod::Daily).size(), weekly = Module().Tasks(TalvorTaskPeriod::Weekly).size();
    // cmp_equal compares by value even if one side is signed and the other is not.
    Check(std::cmp_equal(daily, Talvor::TalvorData::Tasks().dailyCount) && weekly > 0,
          Format("günlük {0}, haftalık {1} görev", daily, weekly));
    _ui->OpenCenter(_ui->TasksTab);
    co_await Seconds(1);
    _panel = _ui->Center->TasksPanel;
    Check(_panel->Rows().size() == daily, Format("Görevler sekmesi {0} satır", _panel->Rows().size()));
    co_await Shot("gorevler_gunluk");
    _ui->Center->Win->Close();
    co_await Seconds(0.5);
}

// Not a coroutine itself: the command goes out at the call, and the caller awaits the returned
// wait. The lambda therefore holds its own copy of the id, as the task parameter may be gone by
// the time the wait runs.
Routine ZelkW5J65CanliTest::Complete(TalvorTaskInfo task)
{
    Chat(Format(".gorevpano ilerlet {0} {1}", task.Id, task.Target));
    return WaitFor([id = task.Id] { return IsIn(id, Claimable); }, 10, Format("14931 → görev {0} alınabilir", task.Id));
}

Routine ZelkW5J65CanliTest::Claim(uint16_t task)
{
    // Both counts are taken before the first click, so that whatever the clicks cause shows up as
    // a difference.
    const int32_t before = Sent(TalvorTasksOp::Claim);
    const size_t rewards = Module().Rewards.size();
    for (const int32_t frames : {0, 1, 0}) {    // two in one frame, and one in the next
        _panel->Row(task)->ClickButton();
        co_await Frames(frames);
    }
    Check(Sent(TalvorTasksOp::Claim) == before + 1, "«Al» üç tık → tek 19912 {2}");
    // The answer to the claim and the reward are separate messages, so the wait needs both: the
    // claim no longer pending and one more entry in Rewards.
    co_await WaitFor([=] { return !Module().IsClaiming(task) && Module().Rewards.size() > rewards; }, 10, "14930 + 14970");
    const auto& result = Module().TaskResult;
    Check(result && result->Result == TalvorTaskResult::Ok && IsIn(task, Claimed), Format("görev {0} alındı", task));
    Step("14970 ödül: " + Module().Rewards.front().Source);
    // Asking again for a claimed task must be turned down by the client itself: ClaimTask returns
    // false and the number of sent claims stays at one above the start.
    Check(!Module().ClaimTask(task) && Sent(TalvorTasksOp::Claim) == before + 1, "alınmış görev için yeniden istek gitmez");
    co_await Seconds(0.6);
}

Routine ZelkW5J65CanliTest::DailyTask()
{
    const TalvorTaskInfo task = Quickest(TalvorTaskPeriod::Daily);
    Step(Format("ilerletilecek günlük görev: {0}", task.Id));
    int32_t told = 0;
    // Subscribed before the task is advanced, or the notice could pass unheard while Complete
    // waits. Only this task is counted, and the count must end at exactly 1, so a notice given
    // twice fails as well.
    const auto watch = Module().TaskReady.Subscribe([&](const TalvorTaskInfo& ready) { told += ready.Id == task.Id; });
    co_await Complete(task);
    co_await Seconds(1.2);
    const auto card = _ui->TaskCard;
    Check(told == 1, Format("14931 → alınabilir, «Görev tamamlandı» bildirimi ({0})", told));
    Check(card->Shown() && !card->Line2().empty(), "kart: «" + card->Line1() + "» / «" + card->Line2() + "»");
    co_await ShotWithNotices("bildirim_kart");
    _ui->OpenCenter(_ui->TasksTab);
    co_await Seconds(0.8);
    co_await Shot("alinabilir");
    co_await Claim(task.Id);
    co_await Shot("alindi");
}

Routine ZelkW5J65CanliTest::WeeklyTask()
{
    const TalvorTaskInfo task = Quickest(TalvorTaskPeriod::Weekly);
    co_await Complete(task);
    // Claim clicks the task's row in the panel, so the weekly list has to be selected first; the
    // daily one is put back at the end.
    _panel->Select(TalvorTaskPeriod::Weekly);
    co_await Seconds(0.6);
    co_await Shot("haftalik_alinabilir");
    co_await Claim(task.Id);
    co_await Shot("haftalik_alindi");
    _panel->Select(TalvorTaskPeriod::Daily);
}

Routine ZelkW5J65CanliTest::Calendar()
{
    _ui->Center->ShowTab(_ui->LoginTab);
    co_await Seconds(0.8);
    co_await Shot("takvim");
    // Needs an account that has not yet taken today's login reward.
    Check(Module().LoginClaimable(), Format("takvim: bugün {0}, giriş ödülü alınabilir", Module().Cal->Today));
    const int32_t before = Sent(TalvorTasksOp::LoginClaim);
    const size_t rewards = Module().Rewards.size();
    for (const int32_t frames : {0, 1, 0}) {
        _ui->Center->LoginPanel->ClickClaim();
        co_await Frames(frames);
    }
    Check(Sent(TalvorTasksOp::LoginClaim) == before + 1, "«Ödülü al» üç tık → tek 19912 {5}");
    co_await WaitFor([=] { return !Module().LoginClaiming() && Module().Rewards.size() > rewards; }, 10, "14932 + 14970");
    // Bound only after the answer has come, and not used across a later wait.
    const TalvorLoginInfo& calendar = *Module().Cal;
    Check(Talvor::TalvorTaskRules::DayState(calendar, calendar.Today, false) == Talvor::TalvorDayState::Claimed, "bugün alındı");
    Check(!Module().ClaimLogin(calendar.Today, false), "alınmış gün için istek gitmez");
    co_await Seconds(0.6);
    co_await Shot("takvim_alindi");
}

Routine ZelkW5J65CanliTest::ExtraEvent()
{
    constexpr uint16_t event = 1;
    const auto isOn = [] {
        const TalvorExtraInfo* const extra = ZelkTalvorEvents::Get()->Extra(event);
        return extra && extra->Active;
    };
    // Registered before the event is opened, so that it gets closed even if a later step does not
    // get that far. The isOn test avoids a second close command after a normal run. Values are
    // captured by copy, because the routine's locals no longer exist when this runs.
    undo.Later([=, this] {
        if (isOn())
            Chat(Format(".ekstra kapat {0}", event));
    });
    Chat(Format(".ekstra ac {0} 5", event));
    co_await WaitFor(isOn, 10, "14913 {3} + 14910 ekstra bloğu");
    _ui->Center->ShowTab(_ui->TodayTab);
    co_await Seconds(1.2);
    const auto card = _ui->Center->ExtraCardOf(event);
    Check(bool(card), "ekstra kartı: «" + (card ? TextOf(card->name) : "") + "»");
    Check(SeasonStage::HasStart(_ui->Shown, "Ekstra etkinlik başladı"), "bant + sohbet: «Ekstra etkinlik başladı …»");
    co_await ShotWithNotices("ekstra");
    Chat(Format(".ekstra kapat {0}", event));
    co_await WaitFor([=] { return !isOn(); }, 10, "14913 {4}");
    co_await Seconds(1);
    Check(SeasonStage::HasStart(_ui->Shown, "Ekstra etkinlik bitti"),
          Format(".ekstra kapat {0} → «Ekstra etkinlik bitti»", event));
    _ui->Center->ShowTab(_ui->NewsTab);
    co_await Seconds(0.6);
    co_await Shot("duyurular");
}

/// The client hears how late it is, and sees the day end by itself.
Routine ZelkW5J65CanliTest::NewDay()
{
    constexpr int64_t shortly = 5;
    const uint32_t day = Module().Board->DayKey;
    // Leaves five seconds of the day: with 3600 seconds left the clock goes forward by 3595. The
    // same number with its sign turned takes it back in undo.
    const int64_t ahead = Module().DayLeft() - shortly;
    Chat(Format(".talvor ileri {0}", ahead));
    undo.Later([=, this] { Chat(Format(".talvor ileri {0}", -ahead)); });
    // Both are asked for again so that the client learns the new server time; without that it
    // would still count down to the old end of the day.
    Module().RequestBoard();
    Module().RequestCalendar();
    _ui->Center->ShowTab(_ui->TasksTab);
    // The old key was stored before the clock moved, so a different one proves that the next day's
    // board has arrived. Nothing here asks for that board.
    co_await WaitFor([=] { return Module().Board && Module().Board->DayKey != day; }, 90, "oyundayken gün dönümü: pano itildi");
    co_await Seconds(1);
    Check(std::ranges::all_of(Module().Tasks(TalvorTaskPeriod::Daily), [](const auto& task) { return task.State != Claimed; })
              && Module().LoginClaimable(),
          Format("gün {0} → {1}: görevler yeni, giriş ödülü yeniden alınabilir", day, Module().Board->DayKey));
    co_await Shot("gun_donumu");
}

}
