/*
 * Sets up a small scene of floor, light and camera at a distant origin, renders it on request and
 * measures how much pictures differ. The constructor builds the scene and hands its removal to the
 * scenario; AwaitFighter must have run before Act and Freeze have anyone to work on. Grab supplies
 * the pictures that Strip joins and that Changed and ShareOf compare.
 */
#include "SelfTests/Graphics/EffectStage.h"

#include "Engine/Animation/Animator.h"
#include "Engine/Animation/Controller.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/Shader.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "SelfTests/Pixels.h"

#include <cmath>

namespace Zelk::SelfTests {

using Engine::Node;
using Engine::Picture;
using Engine::Quat;
using Engine::Ref;

namespace {
// Smaller differences do not count as a change in Changed and ShareOf.
constexpr double Noticeable = 8;    // of a channel
}

EffectStage::EffectStage(Scenario& play, int width, int height) : _play(play), _root(Node::Create("EfektSahnesi"))
{
    constexpr float side = 30;
    _root->SetPosition(Origin);
    const auto ground = std::make_shared<Engine::Material>(Engine::Shader::Find("ZELK/Unlit"));
    ground->SetColor("_BaseColor", {0.24f, 0.27f, 0.22f, 1});
    const auto floor = Engine::MeshRenderer::Create("Zemin", Engine::Mesh::Square(), ground, _root);
    floor->MyNode().SetRotation(Quat::Euler(90, 0, 0));
    floor->MyNode().SetScale({side, side, 1});
    const Ref<Engine::Light> sun = _root->AddChild("Gunes")->Add<Engine::Light>();
    sun->MyNode().SetRotation(Quat::Euler(50, -30, 0));

    _camera = _root->AddChild("Kamera")->Add<Engine::Camera>();
    _camera->Target = std::make_shared<Engine::RenderTexture>(width, height, 24, 4);
    _camera->ClearMode = Engine::Camera::Clear::Color;
    _camera->Background = {0.1f, 0.11f, 0.13f, 1};
    _camera->Secluded = true;
    _camera->FieldOfView = 35;
    _camera->SetEnabled(false);    // it draws when it is asked to
    // Effects get this camera until the scenario's undo puts the former provider back.
    play.undo.Set(Fx::ZelkFxEffect::CameraProvider, [camera = _camera] { return camera; });
    play.undo.Later([root = _root] {
        // The root may already be gone when the undo runs.
        if (root)
            root->Destroy();
    });
}

// Fighter stays unset if the class has no model or no template is there after the wait, so callers
// must check it.
Engine::Routine EffectStage::AwaitFighter()
{
    constexpr int32_t fighter = 9;
    const auto* const look = Game::ZelkClassCatalog::Get(fighter);
    if (!look || !look->HasModel())
        co_return;
    look->LoadModel([](const auto&) {});
    co_await Scenario::Await([look] { return look->ModelReady(); }, 20);
    if (const auto model = look->Template()) {
        Fighter = model->Clone(_root);
        Fighter->Name = "Savasci";
        Game::Animate(*Fighter, look->Controller());
    }
}

// An unknown state or a missing fighter leaves everything as it is.
void EffectStage::Act(const std::string& state)
{
    const auto animator = Fighter ? Fighter->FindBelow<Engine::Animator>() : nullptr;
    if (const int hash = Engine::NameHash(state); animator && animator->HasState(hash))
        animator->Play(hash);
}

// Nothing here raises the speed again, so a state played afterwards stands still too.
void EffectStage::Freeze()
{
    if (const auto animator = Fighter ? Fighter->FindBelow<Engine::Animator>() : nullptr)
        animator->Speed = 0;
}

// Only the direction of `from` matters: {0, 0, -2} at distance 5 puts the camera 5 units from the
// focus along negative Z.
void EffectStage::LookAt(const Vec3& focus, const Vec3& from, float distance)
{
    _camera->MyNode().SetWorldPosition(focus + from.Normalized() * distance);
    _camera->MyNode().LookAt(focus);
}

Picture EffectStage::Grab() const
{
    _camera->Render();
    return _camera->Target->Read();
}

// Needs at least one panel, and all of them as large as the first. Two panels of width 100 with
// gap 4 give a strip 204 wide, the second starting at 104. A time of 0.5 in a whole of 2 draws a
// bar of 25 pixels.
Picture EffectStage::Strip(const std::vector<Picture>& panels, int gap, Engine::Pixel between, const std::vector<float>& times,
                           float whole)
{
    constexpr int barHeight = 5;
    constexpr Engine::Pixel bar{242, 153, 38, 255};
    const int width = panels[0].Width, height = panels[0].Height;
    Picture strip(int(panels.size()) * (width + gap) - gap, height, between);
    for (size_t i = 0; i < panels.size(); i++) {
        const int left = int(i) * (width + gap);
        // The index check comes first, so an empty list never divides by the default whole of 0.
        const int told = i < times.size() ? int(std::lround(std::clamp(times[i] / whole, 0.0f, 1.0f) * float(width))) : 0;
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
                strip.At(left + x, y) = y < barHeight && x < told ? bar : panels[i].At(x, y);
    }
    return strip;
}

// Hides the effect's renderers, grabs the same view again and compares. The scene must not have
// moved on since `picture` was grabbed, or other changes would count as the effect's.
float EffectStage::ShareOf(const Node& effect, const Picture& picture) const
{
    const auto renderers = effect.All<Engine::Renderer>();
    for (const auto& renderer : renderers)
        Engine::RenderScene::Get().ForceOff(*renderer, true);
    const Picture without = Grab();
    for (const auto& renderer : renderers)
        Engine::RenderScene::Get().ForceOff(*renderer, false);
    return float(Pixels::Compare(without, picture, Noticeable).Changed);
}

// Fewer than two panels give 0.
float EffectStage::Changed(const std::vector<Picture>& panels)
{
    double most = 0;
    for (size_t i = 1; i < panels.size(); i++)
        most = std::max(most, Pixels::Compare(panels[0], panels[i], Noticeable).Changed);
    return float(most);
}

}
