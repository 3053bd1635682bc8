/*
 * Keeps one effect for each gate of the present scene and plays it while the camera sees the gate.
 * LateUpdate compares scene, map and load state with those of the last build and calls Rebuild
 * when one differs. The template may still be loading then, so AddEffects is tried again in later
 * frames. Show starts or stops each effect after that.
 */
#include "Features/Travel/ZelkGateFx.h"

#include "Base/Log.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxCatalog.h"
#include "Presentation/Fx/ZelkFxEffect.h"

namespace Zelk::World {

using namespace Engine;

namespace {

const StartHook gateFxHook("ZelkGateFx", Wave::AfterFirstScene, &ZelkGateFx::Boot);

constexpr float SearchEvery = 0.5f;
constexpr Vec3 HalfSize{2, 4, 2};

Vec3 EffectPlace(const ZelkGate& gate, const Game::ZelkGameClient& client)
{
    // Gate positions are flat, so their Y is the world's z. The height comes from the ground at
    // the gate's corner, not at the effect's own point.
    return {gate.EffectPoint().X, client.HeightAt(gate.Corner().X, gate.Corner().Y), gate.EffectPoint().Y};
}

}

void ZelkGateFx::Boot()
{
    // Wake sets Instance, so a second call adds nothing.
    if (!Instance)
        Node::Create("ZelkGecitler")->Add<ZelkGateFx>()->MyNode().SurviveSceneLoads();
}

int32_t ZelkGateFx::Scene() const { return SceneHook ? SceneHook() : _client ? _client->SceneId : -1; }

void ZelkGateFx::Disable()
{
    // With the flag cleared, Show plays each seen effect anew after the component is enabled
    // again.
    for (Port& port : Ports)
        port.Visible = false;
    VisibleCount = 0;
}

void ZelkGateFx::LateUpdate()
{
    // Searching the scene is limited to twice a second, in unscaled time, so a paused game doesn't
    // hold it up.
    if (!_client && Time::Unscaled() >= _nextSearch) {
        _nextSearch = Time::Unscaled() + SearchEvery;
        _client = FindAny<Game::ZelkGameClient>();
    }
    if (!_client)
        return;
    if (Scene() != _scene || _client->MapLoaded != _mapLoaded || _client->MapName != _map)
        Rebuild();
    else if (_effectOnItsWay && AddEffects())
        LastWhy = ZelkGates::LastError;
    if (!_client->cam)
        return;

    VisibleCount = 0;
    for (Port& port : Ports)
        if (port.Effect)
            Show(port);
}

void ZelkGateFx::Show(Port& port)
{
    Node& node = port.Effect->MyNode();
    const Vec3 place = EffectPlace(port.Gate, *_client);
    if (!_client->cam->Sees({{port.Gate.Corner().X, place.Y, port.Gate.Corner().Y}, HalfSize})) {
        // The exchange lets the effect be stopped once, on leaving the view, and not in each frame
        // out of sight.
        if (std::exchange(port.Visible, false)) {
            port.Effect->StopImmediate();
            node.SetActive(false);
        }
        return;
    }
    VisibleCount++;
    if (Distance(node.WorldPosition(), place) > 0.01f)
        node.SetWorldPosition(place);
    // An effect that has ended while in view falls through and is played again.
    if (port.Visible && port.Effect->Playing())
        return;
    port.Visible = true;
    node.SetActive(true);
    port.Effect->Play();
}

void ZelkGateFx::Rebuild()
{
    MyNode().ClearChildren();
    Ports.clear();
    VisibleCount = 0;
    Builds++;
    // Remembered before the early return, so an unloaded map doesn't cause a rebuild each frame.
    // When it has loaded, the changed flag brings another one.
    _scene = Scene();
    _map = _client->MapName;
    _mapLoaded = _client->MapLoaded;
    _effectOnItsWay = false;
    if (!_mapLoaded || _scene < 0)
        return;

    for (const ZelkGate& gate : ZelkGates::ForScene(_scene))
        Ports.push_back({gate});
    const int32_t id = ZelkGates::OutPortEffectId();
    // A template still loading also counts as missing here; LateUpdate replaces this reason once
    // the effects are made.
    LastWhy = AddEffects() ? ZelkGates::LastError : Base::Format("efekt {0} katalogda yok", id);
    Base::Log::Info("[GECIT] sahne {0}: {1} geçit, efekt {2}{3}", _scene, Ports.size(), id,
                    LastWhy.empty() ? "" : " — " + LastWhy);
}

bool ZelkGateFx::AddEffects()
{
    const auto catalog = Fx::ZelkFx::Catalog();
    const auto* entry = catalog ? catalog->Get(ZelkGates::OutPortEffectId()) : nullptr;
    const auto pattern = entry ? Icerik::ZelkIcerik::Get<Template>(entry->templateRef) : nullptr;
    // Worth another try only while the catalog has an entry whose template isn't ready. Without an
    // entry, or with a ready one that gives nothing, the next Rebuild is the next attempt.
    _effectOnItsWay = entry && !pattern && !Icerik::ZelkIcerik::Ready<Template>(entry->templateRef);
    if (!pattern)
        return false;
    for (Port& port : Ports) {
        const Ref<Node> node = pattern->Clone(&MyNode());
        node->Name = Base::Format("Gecit_{0}_{1}", port.Gate.Pin, port.Gate.RemoteScene);
        node->SetActive(false);
        node->SetWorldPosition(EffectPlace(port.Gate, *_client));
        node->SetWorldRotation({});
        // A clone without this component leaves the port's Effect unset, and LateUpdate passes
        // over it.
        if ((port.Effect = node->Find<Fx::ZelkFxEffect>())) {
            port.Effect->effectId = entry->id;
            port.Effect->autoRestart = true;
        }
    }
    return true;
}

}
