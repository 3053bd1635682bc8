/*
 * Measures two things in the running game: how soon a walk breaks off an idle pose, and whether
 * the flying mount stays under the player and goes away on landing. Both sample the scene frame by
 * frame and judge the worst value at the end. Between the two the round may jump to another scene,
 * and it returns to an open spot afterwards if more steps follow.
 */
#include "SelfTests/Smoke/ZelkBuildSmokeTest.h"

#include "Base/Clock.h"
#include "Engine/Animation/Animator.h"
#include "Features/Character/ZelkWeaponStance.h"
#include "Features/Travel/ZelkFlight.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/Travel/ZelkRideVisual.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::RealSeconds;
using Engine::Routine;
using Game::ZelkRideVisual;

namespace {

// Larger than the limit of 3 and than the 240 frames watched, so a walk that ends without showing
// the walk state makes worst 999 and fails.
constexpr int32_t Never = 999;    // in place of a frame

bool ShowsWalk(const Engine::Animator& animator)
{
    // The next state counts too: while a blend runs, the walk is there before it has become the
    // current state.
    return animator.Current().Hash == ZelkRideVisual::KosHash || animator.Next().Hash == ZelkRideVisual::KosHash;
}

Engine::Ref<Engine::Node> MountOf(const Game::ZelkAvatar& avatar)
{
    const auto visual = avatar.MyNode().Find<ZelkRideVisual>();
    return visual && visual->Mounted() ? visual->horse : nullptr;
}

}

Routine ZelkBuildSmokeTest::G1Round()
{
    Vec2 open = Here();
    co_await WalkOutOfPoses();
    if (const int32_t scene = IntArg("-zelkG1Sahne", UsualField); client->SceneId != scene) {
        co_await Jump(scene, 90, Format("G1 sahne {0}", scene));
        co_await RealSeconds(2);
        // The first spot belongs to the scene that was left.
        open = Here();
    }
    co_await Fly();
    if (GoesOnAfterG1())
        co_await Tp(open);    // beside a house or a tree the camera can't be moved away
}

Routine ZelkBuildSmokeTest::WalkOutOfPoses()
{
    constexpr int32_t mostFrames = 240, latestFrame = 3;
    const auto ws = Character::ZelkWeaponStance::Instance;
    int32_t measured = 0, worst = 0;
    for (int32_t trial = 1; trial <= IntArg("-zelkG1Yuru", 3) && ws && InWorld(); trial++) {
        const int32_t poses = ws->IdleVariantPlays;
        // The counter going up marks a new variant; without one in 60 s the trial is left out of
        // the measurement and does not fail it.
        co_await WaitFor([&] { return ws->IdleVariantPlays > poses; }, 60, Format("G1 bekleme varyantı {0}", trial), Soft);
        if (ws->IdleVariantPlays == poses)
            continue;
        co_await RealSeconds(0.35);
        const auto self = client->Self;
        if (!WalkSomewhere(6, 0) || !self->animator) {
            Warn("G1 yürüme hedefi yok");
            continue;
        }
        int32_t seen = Never;
        for (int32_t frame = 1; frame <= mostFrames && seen == Never && self->Moving(); frame++) {
            co_await NextFrame();
            if (ShowsWalk(*self->animator))
                seen = frame;
        }
        measured++;
        worst = std::max(worst, seen);
        Step(Format("G1 yürüme {0}: varyant {1} oynarken yürüyüş → Kos {2}, kesme sayacı {3}", trial, ws->LastIdleVariant,
                    seen == Never ? "YOK (yürüyüş bitti)" : Format("{0}. karede", seen), ws->MoveBreaks));
        if (trial == 1)
            co_await Shot("g1_yuru_baslangic.png");
        co_await Engine::Until([self] { return !self || !self->Moving(); });
    }
    if (measured == 0)
        co_return Warn("G1 yürüme: bekleme varyantı görülmedi");
    Check(worst <= latestFrame,
          Format("G1 yürüme: bekleme varyantı sırasında başlayan yürüyüşte yürüme eylemi en geç {0}. karede ({1} ölçüm)", worst,
                 measured));
}

Routine ZelkBuildSmokeTest::Fly()
{
    constexpr uint32_t takingOff = 1;
    constexpr double longest = 150, shotAfter = 3;
    constexpr float mostAside = 0.5f;
    const auto flight = Game::ZelkFlight::Instance;
    const auto ride = Game::ZelkRide::Instance;
    if (!flight || !ride || !InWorld())
        co_return Fail("G1 uçuş: ZelkFlight/ZelkRide yok");

    const auto self = client->Self;
    const int32_t waits = ride->MountWaits;
    const auto item = uint32_t(IntArg("-zelkG1Item", 450006)), line = uint32_t(IntArg("-zelkG1Hat", 3));
    // Hands the client the take-off event directly, with no request sent from here, so the flight
    // must start at once: SelfFlying is read with no wait.
    flight->InjectForTest(Net::FlyStateEvent{.Crid = self->crid, .State = takingOff, .ExcelId = item, .Line = line, .Index = -1});
    Step(Format("G1 uçuş: kalkış hat {0} bineği {1}; uçuyor {2}, model bekleniyor {3} (bekleme sayacı {4})", line, item,
                flight->SelfFlying(), ride->MountPending(self), ride->MountWaits - waits));
    if (!flight->SelfFlying())
        co_return Fail("G1 uçuş: kalkmadı (harita hattı yok?)");

    int32_t frames = 0, drawn = 0;
    float aside = 0;
    const Base::Clock::Stopwatch watch;
    for (bool hasShot = false; flight->SelfFlying() && watch.Elapsed() < longest; co_await NextFrame()) {
        frames++;
        const auto mount = MountOf(*self);
        if (!mount)
            continue;
        drawn++;
        const Engine::Vec3 way = mount->WorldPosition() - self->MyNode().WorldPosition();
        // Height is left out, as the mount may lie below the player: an offset of (0.3, -1.2, 0)
        // counts as 0.3 m and passes, (0.6, 0, 0.8) as 1 m and fails.
        aside = std::max(aside, Vec2{way.X, way.Z}.Length());
        if (watch.Elapsed() > shotAfter && !std::exchange(hasShot, true))
            co_await Shot("g1_ucus.png");
    }
    Step(Format("G1 uçuş: {0:0.0} sn, binek çizili kare {1}/{2}, binek kökünün oyuncudan yatay uzaklığı en çok {3:0.00} m",
                watch.Elapsed(), drawn, frames, aside));
    Check(!flight->SelfFlying(), "G1 uçuş: hattın sonunda iniş");
    // The drawn count guards against an empty result: with no mount seen in the whole flight,
    // aside would stay 0 and pass.
    Check(drawn > 0 && aside < mostAside,
          Format("G1 uçuş: kılıç oyuncunun altında (çizili {0} kare, uzaklık {1:0.00} m)", drawn, aside));

    co_await RealSeconds(3);
    const bool isShown = bool(MountOf(*self)), isAwaited = ride->MountPending(self);
    // A mount may still be drawn after landing if the player is riding in the ordinary way; what
    // must not remain is one still awaited, or one drawn without riding.
    Check(!isAwaited && (!isShown || ride->IsRiding()),
          Format("G1 iniş: binek kalktı (çizili {0}, bekleyen {1}, kamçıyla biniyor {2}, Y ofseti {3:0.00})", isShown, isAwaited,
                 ride->IsRiding(), self->YOffset()));
    co_await Shot("g1_inis.png");
}

}
