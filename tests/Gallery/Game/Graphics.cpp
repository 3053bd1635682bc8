/*
 * Shows one fixed view at the four graphics tiers, 0 to 3, so that the pages can be compared side
 * by side.
 */
#include "Gallery/GamePage.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Grafik/ZelkGrafik.h"

using namespace Zelk;
using Gallery::GamePage;

namespace {

/// The same view, whatever the tier.
auto View(int32_t tier)
{
    return [tier](PlayedGame& game) {
        Grafik::ZelkGrafik::Apply(tier);
        Game::ZelkFollowCamera& camera = *game.Client->camRig;
        // Yaw, pitch and distance are all set before SnapNow(), so the camera jumps straight there
        // and is not still gliding during the wait.
        camera.yaw = 20;
        camera.pitch = 14;
        camera.distance = 9;
        camera.SnapNow();
        game.Wait(1.5f);
    };
}

const GamePage low("game-graphics-0", View(0)), middle("game-graphics-1", View(1)), high("game-graphics-2", View(2)),
    highest("game-graphics-3", View(3));

}
