/*
 * Plays the season's events centre and battlefield queue against a running server, using real
 * clicks and chat commands. Steps waits until the events module reports the availability this run
 * expects, then takes one of two ways: Closed checks that the old activity window stands in, while
 * Center, Queue and GetReady follow one join from the timetable to the battle scene. The phases
 * share _ui, set once in Steps, and each leaves the screen as the next needs it: Center leaves its
 * window open for Queue, and Queue ends by asking for the match that GetReady waits for.
 */
#include "Engine/Core/Application.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5QueueCard.h"
#include "UI/Season/ZelkW5ReadyBox.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::ZelkTalvorEvents;

/// The events centre on a server, and the queue for the battlefield up to its scene. Without a season the old window stands in.
class ZelkW5J62CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Closed();
    Routine Center();
    Routine Queue();
    Routine GetReady();

    static ZelkTalvorEvents& Module() { return *ZelkTalvorEvents::Get(); }
    Routine PressRadar();

    Ref<UI::ZelkW5TalvorUi> _ui;
};

namespace {

constexpr uint16_t Battlefield = 1;    // a kind of activity
constexpr int32_t BattleScene = 57;

const Scenario::Entry<ZelkW5J62CanliTest> w5J62CanliTest({.Switch = "-zelkW5J62Canli",
                                                          .Tag = "[W5-J62-CANLI]",
                                                          .Report = "j62canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j62canli_",
                                                          .Pictures = "j62canli_{0:00}_{1}.png",
                                                          .Folder = "j62_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 480});

}

Routine ZelkW5J62CanliTest::Steps()
{
    using Talvor::TalvorAvail;
    const bool off = Engine::Application::HasArgument(WithoutSeason);
    // Looks up the interface and the module afresh at each poll, since either may still be
    // missing. The answer must be the one this run expects; the opposite one runs into the 15
    // second limit.
    const auto answered = [=] {
        return UI::ZelkW5TalvorUi::Instance && ZelkTalvorEvents::Get()
               && Module().Avail == (off ? TalvorAvail::Disabled : TalvorAvail::Enabled);
    };
    co_await WaitFor(answered, 15, off ? "14910 → kapalı" : "14910 → açık");
    _ui = UI::ZelkW5TalvorUi::Instance;
    // The wait can end without its condition, so it is asked again here. The phases below use _ui
    // and Module() without testing them.
    if (!answered())
        co_return;
    Check(bool(_ui), "J62 arayüzü + modül var");
    if (off)
        co_return co_await Closed();
    co_await Center();
    co_await Queue();
    // The match may already have turned a queued player into a called one, so either state leads
    // on. With neither, GetReady would wait 40 seconds for a box that has no reason to open.
    if (Module().InQueue() || Module().ReadyActivity)
        co_await GetReady();
}

// Shared by Closed and Center, because the same radar button has to open different windows. The
// second afterwards gives the window time to appear before the caller checks it.
Routine ZelkW5J62CanliTest::PressRadar()
{
    co_await Hands::Click(UI::ZelkW5HudRadar::Instance->RadarButtonRect("Etkinlik"));
    co_await Seconds(1);
}

Routine ZelkW5J62CanliTest::Closed()
{
    co_await Seconds(1);
    // The radar dot is optional, and a null one counts as not shown.
    Check(!_ui->Visible && !_ui->Card->Shown() && (!_ui->RadarDot || !_ui->RadarDot->Shown()),
          "bayrak kapalı → Kuyruk kartı / radar noktası yok");
    co_await Shot("kapali_hud");
    co_await PressRadar();
    Check(!_ui->Center->IsShown() && client->ui->Activity->Open(),
          "radar «Etkinlik» → orijinal etkinlik penceresi (eski davranış)");
    co_await Shot("kapali_orijinal_takvim");
}

Routine ZelkW5J62CanliTest::Center()
{
    const auto& info = Module().Info;
    if (!info)
        co_return Fail("14910: liste yok");
    Check(!info->Activities.empty(), Format("14910: {0} etkinlik, {1} takvim yuvası, sunucu saati {2:yyyy-MM-dd HH:mm:ss}",
                                            info->Activities.size(), info->Calendar.size(), Module().WallNow()));
    SeasonStage::TellActivities(*this);
    co_await PressRadar();
    Check(_ui->Center->IsShown(), "radar «Etkinlik» → Etkinlikler merkezi");
    co_await Shot("acik_merkez");
    _ui->Center->ShowTab(_ui->WeekTab);
    co_await Seconds(0.5);
    Check(_ui->Center->GridCells > 0, Format("takvim: {0} hücre, {1} oturum, «{2}»", _ui->Center->GridCells,
                                             _ui->Center->GridMarked(), _ui->Center->BattleNext()));
    co_await Shot("acik_takvim");
    // Back to today's tab, because Queue takes its first picture with this window still open.
    _ui->Center->ShowTab(_ui->TodayTab);
}

Routine ZelkW5J62CanliTest::Queue()
{
    const auto& activities = Module().Info->Activities;
    // Searched by kind; the id needed for joining is whatever the server gave the entry found.
    const auto battle = std::ranges::find(activities, Battlefield, &TalvorActivityInfo::Kind);
    if (battle == activities.end())
        co_return Fail("savaş alanı etkinliği yok");
    // Copied before the first co_await: the iterator points into the module's list, which a new
    // answer could replace during the waits.
    const uint16_t id = battle->Id;
    // At least level 40, more if the activity asks for it: a minimum of 30 gives 40, one of 45
    // gives 45.
    co_await EnsureLevel(std::max<int32_t>(40, battle->MinLevel));
    Chat(".kuyruk temizle");
    undo.Later([this] { Chat(".kuyruk temizle"); });
    Chat(".takvim ac alan");
    co_await Seconds(2);
    Check(Module().Join(id), "19910 katıl");
    // Zero says that the request is no longer outstanding, not that it was accepted. That is why
    // InQueue is checked separately, with the refusal code in its text.
    co_await WaitFor([] { return Module().PendingJoin == 0; }, 10, "14911");
    co_await Shot("acik_katil");
    Check(Module().InQueue(),
          Format("kuyruğa girildi (durum {0}, ret {1})", Module().Queue.State, Module().Refusal ? Module().Refusal->Code : 0));
    _ui->Center->Win->Close();
    co_await Seconds(1);
    // The ready check may come while the window closes, so a called player passes here without the
    // card.
    Check(_ui->Card->Shown() || Module().ReadyActivity,
          "Kuyruk kartı «" + _ui->Card->Line1() + "» / «" + _ui->Card->Line2() + "»");
    co_await Shot("acik_kart");
    Chat(Format(".kuyruk eslestir {0}", id));
}

Routine ZelkW5J62CanliTest::GetReady()
{
    co_await WaitFor([this] { return Module().ReadyActivity && _ui->ReadyBox->Shown(); }, 40,
                     "14912 hazır kontrolü → kutu açıldı");
    co_await Shot("acik_hazir");
    _ui->ReadyBox->ClickOk();
    // Both are needed: the scene id names the place, InWorld tells that the player has arrived in
    // it.
    co_await WaitFor([this] { return client->SceneId == BattleScene && InWorld(); }, 30, "kabul → girdi (sahne 57)");
    co_await Shot("acik_girdi");
}

}
