/*
 * Times the client's share of a large fight with a clock of its own. Monsters are made by command,
 * and 300 of them are picked and given states. Each pass runs a whole frame untimed, then injects
 * the attacks that are due and updates the fighting components by hand within the timed stretch.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillFx.h"
#include "Features/Skills/ZelkSkillStates.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Stage/PlayedGame.h"

#include <benchmark/benchmark.h>
#include <chrono>

using namespace Zelk;
using namespace Zelk::Skills;

namespace {

/// 300 monsters with five states each, who cast once a second. Timed: their messages, and a frame of the components that fight.
void FightOf300(benchmark::State& state)
{
    constexpr size_t Units = 300, FramesASecond = 40;
    PlayedGame game({.Profession = 5});
    game.Command(".god");
    const Base::Vec2 self = game.Client->Self->Pos2();
    // Six groups of 50 make the 300, each one step further along X.
    for (int group = 0; group < 6; group++)
        game.Command(Base::Format(".mob 12001 50 0 {0:0} {1:0}", self.X + 10 + float(group), self.Y));
    std::vector<uint32_t> units;
    for (const auto& [crid, node] : game.Client->Npcs)
        if (node->Find<Game::ZelkNpc>()->isMonster && units.size() < Units)
            units.push_back(crid);
    // The loops below index units up to Units - 1, so fewer would run past the end.
    if (units.size() < Units)
        return state.SkipWithError("too few monsters");
    // 600 seconds outlast the benchmark by far: its 200 passes are five seconds at 40 frames a
    // second.
    for (const uint32_t crid : units)
        for (const int32_t id : {3, 4, 12, 13, 14})
            game.Client->InjectNet(Net::AbnormityEvent{.Crid = crid, .StateId = id, .Seconds = 600});
    const ZelkSkillSlot& fireball = *ZelkSkills::Instance->Slot(0);

    size_t frame = 0;
    for (auto _ : state) {
        game.Frame();
        const auto begin = std::chrono::steady_clock::now();
        // Frame 0 takes units 0, 40, 80 up to 280, frame 1 takes 1, 41 and so on, so each unit
        // casts once in 40 frames, seven or eight of them in a frame. The target is 150 further
        // on, half the way round, so that units attack each other in pairs.
        for (size_t i = frame++ % FramesASecond; i < Units; i += FramesASecond)
            game.Client->InjectNet(Net::AttackEvent{units[i],
                                                    {.SkillId = uint32_t(fireball.SkillId),
                                                     .SkillUnitId = uint32_t(fireball.Current()->unit),
                                                     .TargetCrid = units[(i + 150) % Units]}});
        game.Client->combat->Update();
        ZelkSkills::Instance->Update();
        ZelkSkillFx::Instance->Update();
        ZelkSkillStates::Instance->LateUpdate();
        // Goes with UseManualTime below: only what is set here is reported, and that leaves
        // game.Frame() out.
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    }
}
BENCHMARK(FightOf300)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(200);

}
