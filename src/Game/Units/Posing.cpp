/*
 * Measures and lights figures for a picture taken beside the running game. The Add functions make
 * a camera and lights that stay off, and StageLight turns the lights on for as long as it lives.
 * Its constructor changes state that the whole renderer shares, and its destructor puts that back,
 * so it should enclose just the drawing.
 */
#include "Game/Units/Posing.h"

#include "Engine/Render/RenderScene.h"
#include "Engine/Render/Shader.h"

namespace Zelk::Game::Posing {

using Engine::Light;

std::vector<Ref<Engine::SkinnedMeshRenderer>> SeenParts(const Engine::Node& model)
{
    auto parts = model.All<Engine::SkinnedMeshRenderer>();
    std::erase_if(parts, [](const auto& part) { return !part->Enabled(); });
    return parts;
}

std::optional<Engine::Bounds> SeenBounds(const Engine::Node& model)
{
    // Compared with the diagonal of the bounds: a part of 4 by 4 by 4 measures about 6.9 and is
    // left out. If no part remains, the result is unset.
    constexpr float largestPart = 6;    // more is a fault of the model
    std::optional<Engine::Bounds> seen;
    for (const auto& part : SeenParts(model))
        if (const Engine::Bounds bounds = part->WorldBounds(); bounds.Size().Length() <= largestPart) {
            if (seen)
                seen->Include(bounds);
            else
                seen = bounds;
        }
    return seen;
}

void Dismiss(Ref<Engine::Node>& model)
{
    // The caller's reference is emptied first, so it no longer leads to the model while that is
    // being dismissed.
    if (const Ref<Engine::Node> gone = std::exchange(model, {}))
        gone->Dismiss();
}

Ref<Engine::Camera> AddCamera(Engine::Node& node)
{
    using Engine::Camera;
    const Ref<Camera> camera = node.AddDisabled<Camera>();
    node.SetWorldRotation(Engine::Quat::Euler(0, 180, 0));
    camera->Kind = Camera::Kind::Preview;
    camera->Orthographic = true;
    camera->ClearMode = Camera::Clear::Color;
    camera->Near = 0.1f;
    camera->Far = 30;
    camera->Shadows = camera->PostProcessing = false;
    return camera;
}

Ref<Light> AddLamp(Engine::Node& node)
{
    const Ref<Light> lamp = node.AddDisabled<Light>();
    lamp->Kind = Light::Kind::Point;
    lamp->Range = 12;
    lamp->Intensity = 2.2f;
    lamp->Color = {1, 0.96f, 0.9f};
    return lamp;
}

Ref<Light> AddKeyLight(Engine::Node& node)
{
    const Ref<Light> key = node.AddDisabled<Light>();
    node.SetWorldRotation(Engine::Quat::Euler(35, 200, 0));
    key->Intensity = 1.6f;
    key->Color = {1, 0.97f, 0.92f};
    return key;
}

// Nothing maps the tones of these pictures: lamps of full strength would turn faces white.
// A power of two, so that each lamp gets back exactly what it had.
constexpr float Exposure = 0.5f;

// The map's mist lies in dales, and stages stand far below them.
const Engine::Property MistColor("_ZelkSisRenk");

StageLight::StageLight(const Engine::Scene& stage, Ref<Light> lamp, Ref<Light> key)
    : _mist{Engine::Shader::Globals().Vector(MistColor)}, _own{std::move(lamp), std::move(key)}
{
    // An empty mask keeps a light of another scene from lighting anything, without switching it
    // off. The old mask is kept beside a bare pointer, so these lights have to outlive this
    // object.
    for (Light* light : Engine::RenderScene::Get().Lights)
        if (&light->MyNode().Scene() != &stage)
            _others.emplace_back(light, std::exchange(light->LayerMask, 0));
    // The member initializers have already copied the old environment and mist, so both can be
    // overwritten from here on.
    Engine::Environment& air = Engine::Environment::Active();
    air.AmbientMode = Engine::Environment::Ambient::Flat;
    air.AmbientSky = {0.45f, 0.43f, 0.42f};
    air.AmbientIntensity = 1;
    air.FogMode = Engine::Environment::Fog::Off;
    Engine::Shader::Globals().SetVector(MistColor, {});
    for (const Ref<Light>& light : _own) {
        light->Intensity *= Exposure;
        light->SetEnabled(true);
    }
}

StageLight::~StageLight()
{
    Engine::Environment::Active() = _before;
    Engine::Shader::Globals().SetVector(MistColor, _mist);
    for (const auto& [light, layers] : _others)
        light->LayerMask = layers;
    for (const Ref<Light>& light : _own) {
        // Undoes the constructor's factor: 2.2 became 1.1 and is 2.2 again. Without it the lamps
        // would get darker with each picture.
        light->Intensity /= Exposure;
        light->SetEnabled(false);
    }
}

}
