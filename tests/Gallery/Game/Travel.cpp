/*
 * Shows riding, flying, gathering, the maps, the path finder and the village command in the real
 * game. The scenes in the world move the player first, wait for things to arrive or begin, and
 * turn the camera last through Look. The map pages start with OpenMap and then change what the map
 * window shows.
 */
#include "Engine/Core/SceneSearch.h"
#include "Features/Travel/ZelkGatherVisual.h"
#include "Features/ZelkSystemSet.h"
#include "Gallery/GamePage.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Server/Travel/Riding.h"
#include "UI/Map/ZelkW5FindPathUi.h"
#include "UI/Map/ZelkW5MapWin.h"

using namespace Zelk;
using namespace Server::Riding;
using Gallery::GamePage;
using Gallery::Must;

namespace {

// Sets the camera's values directly and snaps, so the view stands at once instead of drifting
// there while the picture is taken.
void Look(PlayedGame& game, float yaw, float pitch, float distance)
{
    Game::ZelkFollowCamera& camera = *game.Client->camRig;
    camera.yaw = yaw;
    camera.pitch = pitch;
    camera.distance = distance;
    camera.SnapNow();
    game.Wait(0.2f);
}

void OpenMap(PlayedGame& game)
{
    game.Press(Engine::Key::M);
    game.Wait(1);
}

const GamePage riders("game-travel-riders", [](PlayedGame& game) {
    game.Join("Ece");
    // Makes a server step for one whip. The whip is captured by value, as the step runs after this
    // function has returned. It is handed over before riding begins.
    const auto mount = [](uint32_t whip) {
        return [whip](Server::Player& player) {
            Hand(player, whip, WhipPlace);
            SetRiding(player, true);
        };
    };
    // Ece has to have joined before a step can run for her; without a name the step runs for the
    // player.
    game.OnServer(mount(BlackHorse), "Ece");
    game.OnServer(mount(BayHorse));
    game.OnServer([](Server::Player& player) { Hand(player, FoxCub, PetPlace); });
    game.Command(".tp 233 107");
    game.Wait(3);
    Look(game, 300, 20, 9);
});

const GamePage flight("game-travel-flight", [](PlayedGame& game) {
    game.Command(".fly 4");
    game.Wait(6.5f);
    Look(game, 200, 25, 9);
});

const GamePage gathering("game-travel-gathering", [](PlayedGame& game) {
    game.Command(".tp 238 66");
    game.Wait(1);
    const auto visual = Engine::FindAny<World::ZelkGatherVisual>();
    // Needs something to gather within the range of 20 around the player, so the jump and the wait
    // come first. A refusal ends the page here instead of waiting for a bar that never fills.
    Must(visual->CollectAt(game.Modules().Gather->Nearest(game.Client->Self->Pos2(), 0, 20)->Crid));
    // Look still waits 0.2 seconds after this, so the bar stands somewhat beyond half in the
    // picture.
    game.Until("half done", [&] { return visual->BarProgress() > 0.5f; });
    Look(game, 100, 22, 8);
});

const GamePage map("game-travel-map", &OpenMap, {.Company = true});
const GamePage legacyMap("game-travel-map-legacy", &OpenMap, {.LegacyHud = true});

const GamePage town("game-travel-map-town", [](PlayedGame& game) {
    OpenMap(game);
    UI::ZelkW5Windows::Instance->Find<UI::ZelkW5MapWin>()->ShowEnemyPos("Kara", 1, 512, 512);
    game.Wait(0.2f);
});

const GamePage world("game-travel-world", [](PlayedGame& game) {
    OpenMap(game);
    UI::ZelkW5Windows::Instance->Find<UI::ZelkW5MapWin>()->ShowWorld(true);
    game.Wait(0.2f);
});

const GamePage finder("game-travel-finder", [](PlayedGame& game) {
    // The window's instance can still be empty at first, and toggling it then would reach through
    // an empty pointer.
    game.Until("built", [] { return bool(UI::ZelkW5FindPathUi::Instance); });
    UI::ZelkW5FindPathUi::Instance->Toggle();
    game.Wait(0.5f);
});

const GamePage village("game-travel-village", [](PlayedGame& game) {
    game.Command(".koy");
    game.Wait(0.5f);
});

}
