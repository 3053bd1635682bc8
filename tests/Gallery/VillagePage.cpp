#include "Gallery/Page.h"

#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Engine/Terrain/Terrain.h"

using namespace Zelk::Engine;

namespace {

void Build()
{
    PackagedScenes::Register();
    Scene::SetActive(Scene::Load("Pinarbasi"));
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MainCamera = true;
    camera->FieldOfView = 50;
    const auto terrain = FindAny<Terrain>();
    const float ground = terrain->SampleHeight({236, 0, 116});
    camera->MyNode().SetPosition({236, ground + 7, 92});
    camera->MyNode().LookAt({236, ground + 2, 118});
}

const Gallery::Page page("village", &Build);

}
