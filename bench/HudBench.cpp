#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Game/Client/ZelkGameClient.h"
#include "Stage/PlayedGame.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5RadarGates.h"
#include "UI/Hud/ZelkW5RadarObjs.h"
#include "UI/Hud/ZelkW5RadarVips.h"
#include "UI/ZelkGameUi.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using namespace Zelk::UI;

namespace {

/// The HUD's share of a frame at 60 a second: its late updates, and bringing the canvas up to date.
void HudFrame(PlayedGame& game)
{
    Engine::Time::Advance(1 / 60.0f);
    game.Ui->MainHud->LateUpdate();
    game.Ui->MainHud->RadarView->LateUpdate();
    ZelkW5Hud::Instance->LateUpdate();
    ZelkW5RadarObjs::Instance->LateUpdate();
    ZelkW5RadarGates::Instance->LateUpdate();
    ZelkW5RadarVips::Instance->LateUpdate();
    game.Ui->Combat->LateUpdate();
    Canvas::UpdateAll();
}

void HudStandingStill(benchmark::State& state)
{
    PlayedGame game;
    game.Wait(1);
    for (auto _ : state)
        HudFrame(game);
}
BENCHMARK(HudStandingStill)->Unit(benchmark::kMicrosecond)->Iterations(3000);

/// All hundred move in every frame, each with a mark and a bar; twenty lines of chat come a second.
void HudInAFight(benchmark::State& state)
{
    PlayedGame game;
    for (const char* command : {".god", ".mob 12001 50", ".mob 12001 50"})
        game.Command(command);
    game.Wait(1);
    int frame = 0;
    for (auto _ : state) {
        state.PauseTiming();
        for (const auto& [crid, node] : game.Client->Npcs)
            node->SetPosition(node->Position() + Vec3{frame % 2 ? 0.1f : -0.1f, 0, 0});
        if (++frame % 3 == 0)
            game.Ui->Chat->Add(Markup("[Dünya] Alp: kurtlar köyün kapısında, {0}").With(frame),
                               Protocol::Game::ChatChannel::World);
        state.ResumeTiming();
        HudFrame(game);
    }
}
BENCHMARK(HudInAFight)->Unit(benchmark::kMicrosecond)->Iterations(1500);

}
