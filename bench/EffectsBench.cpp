/*
 * Times combat effects in a played game: one effect's way out of the pool and back, and whole
 * frames in which hits arrive at a given rate. Both wait until Hazir holds for their effect before
 * the loop starts. Hits are handed straight to the effect and sound components, so no server has
 * to produce them.
 */
#include "Engine/Core/World.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Net/NetEvent.h"
#include "Presentation/Audio/ZelkActorSounds.h"
#include "Presentation/Fx/ZelkCombatFx.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Stage/PlayedGame.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using namespace Zelk::Fx;

namespace {

constexpr int32_t Hit = 12324, Silent = 80209;

/// And its way back into the pool.
void StartWarmEffect(benchmark::State& state)
{
    PlayedGame game;
    game.Until("the effect", [] { return ZelkFx::Hazir(Silent); });
    // The effect goes back within the same pass, so this loop never has more than one out.
    for (auto _ : state)
        ZelkFx::Recycle(*ZelkFx::Spawn(Silent, {}, {}));
}

/// A frame of the whole game, with so many hits a second.
void FrameWithHits(benchmark::State& state)
{
    constexpr int framesPerSecond = 40;
    PlayedGame game;
    game.Until("the effect", [] { return ZelkFx::Hazir(Hit); });
    // The first unit in Npcs takes all the hits, so at least one has to be there by now.
    Net::DamageEvent damage{.TargetCrid = game.Client->Npcs.begin()->first};
    damage.Info.AttackerCrid = game.Client->Self->crid;
    const auto effects = game.Client->MyNode().Find<ZelkCombatFx>();
    int64_t due = 0;
    for (auto _ : state) {
        // due carries the remainder over to the next frame: at 100 hits a second the first frame
        // gets two and keeps 20, the second gets three and keeps 0.
        for (due += state.range(0); due >= framesPerSecond; due -= framesPerSecond) {
            effects->OnNet(damage);
            Audio::ZelkActorSounds::Instance->OnNet(damage);
        }
        game.Frame();
    }
    // Read once after the loop; comparing the runs of 2,400 and 24,000 frames shows whether the
    // pool keeps growing.
    state.counters["pool"] = double(ZelkFx::Root()->ChildCount());
}

}

BENCHMARK(StartWarmEffect)->Unit(benchmark::kMicrosecond);                               // below 5
BENCHMARK(FrameWithHits)->Arg(0)->Iterations(2400)->Unit(benchmark::kMicrosecond);       // a minute of peace
BENCHMARK(FrameWithHits)->Arg(100)->Iterations(2400)->Unit(benchmark::kMicrosecond);     // at most 200 more
BENCHMARK(FrameWithHits)->Arg(100)->Iterations(24000)->Unit(benchmark::kMicrosecond);    // ten minutes: no larger a pool
