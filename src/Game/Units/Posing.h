#pragma once

#include "Engine/Render/Camera.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/SkinnedMeshRenderer.h"

/// For figures that pose for a picture, on a stage outside of the world.
namespace Zelk::Game::Posing {

using Engine::Ref;

std::vector<Ref<Engine::SkinnedMeshRenderer>> SeenParts(const Engine::Node& model);
std::optional<Engine::Bounds> SeenBounds(const Engine::Node& model);    // without parts that are too large to be true

void Dismiss(Ref<Engine::Node>& model);    // from the picture at once, though it lasts until the end of the frame; none is fine

Ref<Engine::Camera> AddCamera(Engine::Node& node);    // looks back at a figure; it draws when it is told to, and no weather

// Both are off until a StageLight takes them.
Ref<Engine::Light> AddLamp(Engine::Node& node);
Ref<Engine::Light> AddKeyLight(Engine::Node& node);    // from above, in front

/// The light of the stage, in place of the map's, for as long as this lives.
class StageLight {
public:
    StageLight(const Engine::Scene& stage, Ref<Engine::Light> lamp, Ref<Engine::Light> key);
    StageLight(const StageLight&) = delete;
    ~StageLight();

private:
    const Engine::Environment _before = Engine::Environment::Active();
    const Engine::Vec4 _mist;
    const Ref<Engine::Light> _own[2];
    std::vector<std::pair<Engine::Light*, uint32_t>> _others;    // and the layers that they light
};

}
