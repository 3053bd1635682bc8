#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Combat/ZelkCombat.h"
#include "Systems/ZelkSystems.h"

// What stands in the game from the beginning to the end. Maps come and go beside it.
namespace Zelk::App {

using namespace Engine;

namespace {

Ref<Camera> AddCamera(Scene& scene)
{
    const Ref<Camera> camera = scene.AddRoot("Kamera")->Add<Camera>();
    camera->MainCamera = true;
    camera->Far = 600;
    camera->MyNode().Add<Game::ZelkFollowCamera>();
    return camera;
}

void Build(Scene& scene)
{
    const Ref<Camera> camera = AddCamera(scene);
    const Ref<Node> game = scene.AddRoot("Oyun");

    const Ref<Game::ZelkGameClient> client = game->Add<Game::ZelkGameClient>();
    client->cam = camera;
    client->camRig = camera->MyNode().Find<Game::ZelkFollowCamera>();
    client->combat = game->Add<Game::ZelkCombat>();

    game->Add<Systems::ZelkSystems>()->client = client;
}

const bool isRegistered = (Scene::Register("Game", &Build), true);

}

}
