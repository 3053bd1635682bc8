/*
 * Watches a quest run from the side while the steps play. Update looks on only in the world: it
 * logs a heartbeat, hunts for combat effects that outlive their time and measures the frame rate.
 * None of these checks can wait or take a screenshot, so they leave their findings in pending
 * fields. ReportWatched, a coroutine that PlayChain awaits between quest steps, empties those
 * fields and turns them into issues.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "App/FastClock.h"
#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Presentation/Fx/ZelkCombatFx.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Time::Unscaled;
using Clock = std::chrono::steady_clock;    // a frame's real cost, whatever the game's clocks say

void ZelkQuestPathTest::Update()
{
    Scenario::Update();
    if (!InWorld()) {    // loading doesn't count
        // The window starts anew for as long as loading goes on, so the first sample in a new
        // scene spans a full window of play.
        _fpsFrames = 0;
        _fpsWindowStart = Clock::now();
        return;
    }
    Beat();
    CheckOrphanFx();
    CountFrame();
}

/// For those who wonder where a run hangs.
void ZelkQuestPathTest::Beat()
{
    constexpr double every = 30;
    constexpr size_t most = 120;
    // The last beat is set to now and not moved on by 30, so a long stall is followed by one line
    // and not by a burst of late ones.
    if (const double now = Base::Clock::Seconds(); now - _lastBeat > every)
        _lastBeat = now;
    else
        return;
    const auto* const path = Systems::ZelkSystems::Instance->AutoPath();
    const auto& combat = *client->combat;
    Base::Log::Info("[ZELK-YOL-NABIZ] {0:0.0} dk: sahne {1} ({2:F0}, {3:F0}) hareket {4}, otoyol {5} {6}, diyalog {7}, HP "
                    "{8:0}/{9:0}, timeScale {10}, adım: {11}",
                    Elapsed() / 60, client->SceneId, Here().X, Here().Y, client->Self->Moving(), Base::EnumName(path->State),
                    path->LastError, client->ui->Dialog->IsOpen(), combat.Hp, combat.MaxHp, Engine::Time::Scale(),
                    steps.empty() ? "" : Short(steps.back(), most));
}

void ZelkQuestPathTest::CountFrame()
{
    constexpr double window = 5, tooSlow = 20;
    _fpsFrames++;
    const double seconds = std::chrono::duration<double>(Clock::now() - _fpsWindowStart).count();
    if (seconds < window)
        return;
    // Divides by the time that has really passed, as the last frame may overshoot the window: 90
    // frames in 5.2 s give 17.3, which is too slow, while 90 / 5 would give 18.
    const double rate = _fpsFrames / seconds;
    // The first sample replaces whatever the field holds, since a minimum that started from 0
    // would stay there.
    _fpsWorst = _fpsSamples == 0 ? rate : std::min(_fpsWorst, rate);
    _fpsSamples++;
    _fpsSum += rate;
    // The insert comes last on purpose: a scene is marked as told only if it was slow while the
    // fast clock didn't lead, and a second slow window in it stays silent.
    if (rate < tooSlow && !App::FastClock::Leads() && _lowFpsScenes.insert(client->SceneId).second)
        _lowFpsPending = true;
    _fpsFrames = 0;
    _fpsWindowStart = Clock::now();
}

std::string ZelkQuestPathTest::FrameRates() const
{
    return Format("kare hızı ort {0:0.0} en düşük {1:0.0}", _fpsSamples > 0 ? _fpsSum / _fpsSamples : 0, _fpsWorst);
}

/// What a fight leaves in the air, although nothing of it lasts that long.
void ZelkQuestPathTest::CheckOrphanFx()
{
    constexpr float longest = 12;
    // Until a source turns up this is tried again each frame, and effects spawned before the
    // subscription aren't watched.
    if (!_fxSource) {
        const auto sources = Engine::FindAll<Fx::ZelkCombatFx>();
        if (sources.empty())
            return;
        _fxSource = sources.front();
        _fxSpawned = _fxSource->Spawned.Subscribe([this](const std::string& kind, Fx::ZelkFxEffect& fx) {
            if (kind != "levelUp")
                _fxWatch.push_back({Engine::Ref<Fx::ZelkFxEffect>(&fx), fx.Generation, Unscaled(), kind});
        });
    }
    // An effect leaves the list when Alive no longer accepts the generation noted at its spawn, or
    // when it has been stopped here for its age.
    std::erase_if(_fxWatch, [this](const WatchedFx& each) {
        if (!each.Effect || !each.Effect->Alive(each.Generation))
            return true;
        const float age = float(Unscaled() - each.Since);
        if (age <= longest)
            return false;
        // Only the first orphan is kept until ReportWatched takes it; later ones are still stopped
        // and dropped. The text is built before the stop, while the effect still has its name and
        // times.
        if (_orphanPending.empty())
            _orphanPending = Format("{0} efekti '{1}' {2:0} sn sonra hâlâ sahnede (süre {3:0.0}, durdurma {4:0.0})", each.Kind,
                                    each.Effect->MyNode().Name, age, each.Effect->duration, each.Effect->forceStopAt);
        each.Effect->StopImmediate();
        return true;
    });
}

Routine ZelkQuestPathTest::ReportWatched()
{
    constexpr size_t keyLength = 30;
    // The exchange stores the new count while comparing with the old one: with 2 told and 3 seen
    // there is an issue, and the next call with 3 says nothing.
    if (const LogWatch::Seen seen = _log->SoFar(); seen.Exceptions > std::exchange(_exceptionsTold, seen.Exceptions))
        co_await Issue("istisna", Base::Utf16Substring(seen.Exception, 0, 40), "Player.log istisnası: " + seen.Exception);
    // The field is emptied before the issue is awaited, so an orphan that Update finds during the
    // screenshot is kept for the next call.
    if (const std::string orphan = std::exchange(_orphanPending, ""); !orphan.empty())
        co_await Issue("yetim_efekt", orphan.substr(0, keyLength), orphan);
    if (std::exchange(_lowFpsPending, false))
        co_await Issue("kare_hizi", std::to_string(client->SceneId),
                       Format("kare hızı 5 sn ortalaması 20'nin altında (en kötü {0:0.0}) — sahne {1} {2}", _fpsWorst,
                              client->SceneId, client->MapName));
}

}
