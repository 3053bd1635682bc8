/*
 * Puts figures into the world when the countdown module raises a request, lets each play its
 * clips, and takes it out when its time is up. Requests enter through Spawn, which refuses, starts
 * a model load that calls Spawn again, or adds the figure to Objects and starts its animation
 * routine. Update finds the client and the systems, drops expired figures, and empties the list
 * when the scene number changes. That check matters because the component itself outlives scene
 * loads. The routine shares ownership of the figure's record, so the record may outlast its place
 * in the list.
 */
#include "Features/Travel/ZelkClientObjects.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Random.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Features/Travel/ZelkClientObjCatalog.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpcAnimData.h"
#include "Game/Units/ZelkSkinRoot.h"
#include "Presentation/Grafik/ZelkBirim.h"

#include <numbers>

namespace Zelk::Game {

using namespace Engine;
using Base::Format;
using Systems::ZelkSystems;

namespace {

const StartHook clientObjectsHook("ZelkClientObjects", Wave::AfterFirstScene, &ZelkClientObjects::Boot);

constexpr float SearchEvery = 0.25f;
constexpr int32_t Nearby = 5;    // on each axis

// An empty result means that the figure may be made. The missing entry is tested first because the
// later tests read from it.
std::string WhyNot(const ZelkClientObjCatalog::Entry* entry, uint32_t actorId, bool hasClient)
{
    if (!entry)
        return Format("aktör {0} katalogda yok (GetSafeActorAttrib → NULL)", actorId);
    if (entry->actorType != "GHOST_NPC")
        return Format("aktör {0} türü {1}: CRUNIT_TYPE_CLIENT değil", actorId, entry->actorType);
    if (!hasClient)
        return "istemci yok";
    return entry->HasModel() ? "" : Format("aktör {0} ({1}) modeli yok", actorId, entry->figure);
}

// Plays a list such as "a:2+b" piece by piece. If clip a is 4 seconds long, the wanted 2 seconds
// give speed 4 / 2 = 2 and a wait of 2 seconds; b has no time, so it runs at speed 1 for its own
// length. A time that can't be parsed counts as 0 and is treated like a missing one. The animator
// is tested again after each wait, since the figure can be destroyed meanwhile.
Routine PlayOnce(ZelkClientObjects::ObjPtr o, std::string sequence)
{
    constexpr float shortest = 0.01f;
    const Ref<Animator>& animator = o->animator;
    o->playedClips = sequence;
    for (const std::string_view piece : Base::Split(sequence, '+', /*dropEmpty*/ true)) {
        if (!animator)
            co_return;
        const auto clipAndTime = Base::Split(piece, ':');
        const float wanted = clipAndTime.size() > 1 ? Base::ParseFloat(clipAndTime[1]).value_or(0) : 0;
        animator->Play(ZelkNpcAnimData::StateHash(clipAndTime[0]));
        // The length belongs to the current state, so it can be read only after Play has switched
        // to this clip.
        const float length = animator->Current().Length;
        const bool isStretched = wanted > shortest && length > shortest;
        animator->Speed = isStretched ? length / wanted : 1;
        co_await Seconds(std::max(isStretched ? wanted : length, shortest));
    }
    if (!animator)
        co_return;
    // With no clips there is no last pose to hold, so the animator is switched off. Otherwise it
    // jumps almost to the end of the last clip, applies that pose and stops there.
    if (sequence.empty()) {
        animator->SetEnabled(false);
    } else {
        animator->Play(animator->Current().Hash, 0.999);
        animator->Evaluate();
        animator->Speed = 0;
    }
    o->frozen = true;
}

}

Vec3 ZelkClientObjects::Obj::HeadPoint() const { return go ? go->WorldPosition() + Vec3{0, height + 0.5f, 0} : Vec3(); }

void ZelkClientObjects::Boot()
{
    if (!Instance)
        Node::Create("ZelkClientObjects")->Add<ZelkClientObjects>()->MyNode().SurviveSceneLoads();
}

// Falls back from the own character to the camera's target, and to the origin when there is
// neither.
Vec3 ZelkClientObjects::PlayerPosition() const
{
    if (_client && _client->Self)
        return _client->Self->MyNode().WorldPosition();
    return _client && _client->camRig && _client->camRig->target ? _client->camRig->target->WorldPosition() : Vec3();
}

void ZelkClientObjects::Update()
{
    if (!_systems && ZelkSystems::Instance && ZelkSystems::Instance->Countdowns()) {
        _systems = ZelkSystems::Instance;
        _systems->Countdowns()->ClientObjRequested.Subscribe<&ZelkClientObjects::Spawn>(this);
    }
    // The search is spaced out, and on unscaled time, so that a slowed or halted game clock
    // doesn't hold it up.
    if (!_client && Time::Unscaled() >= _nextSearch) {
        _nextSearch = Time::Unscaled() + SearchEvery;
        _client = FindAny<ZelkGameClient>();
    }
    FollowScene();
    // Runs from the back because Remove shortens the list. The size is tested again since
    // listeners of Removed may take out more figures in between.
    for (size_t i = Objects.size(); i-- > 0;)
        if (i < Objects.size() && (!Objects[i]->go || Time::Now() >= Objects[i]->dies))
            Remove(Objects[i]);
}

void ZelkClientObjects::FollowScene()
{
    // The new number is stored before the comparison with the old one, so a change clears the list
    // once.
    if (_client && std::exchange(_scene, _client->SceneId) != _client->SceneId)
        Clear();
}

ZelkClientObjects::ObjPtr ZelkClientObjects::Spawn(const ZelkClientObjSpec& s)
{
    static Base::Random dice;
    if (!_client)
        _client = FindAny<ZelkGameClient>();
    const auto* entry = ZelkClientObjCatalog::Instance() ? ZelkClientObjCatalog::Instance()->Find(s.ActorId) : nullptr;
    if (const std::string why = WhyNot(entry, s.ActorId, bool(_client)); !why.empty()) {
        Base::Log::Info("[ZELK-13221] {0}", LastRefusal = why);
        return nullptr;
    }
    // Must come before the figure is added: if the scene has just changed, the next Update would
    // otherwise clear the new figure along with the old ones. Fetch also relies on the up-to-date
    // scene number.
    FollowScene();
    if (!entry->Template()) {
        Fetch(s, *entry);
        return nullptr;
    }

    Vec3 place{float(s.X), 0, float(s.Z)};
    if (s.NearPlayer())
        place = PlayerPosition() + Vec3{float(dice.Range(-Nearby, Nearby + 1)), 0, float(dice.Range(-Nearby, Nearby + 1))};
    // Read after X and Z are final, as the ground beside the player may be at another height.
    place.Y = _client->HeightAt(place.X, place.Z);

    const ObjPtr o = Last = Objects.emplace_back(std::make_shared<Obj>());
    o->spec = s;
    o->go = entry->Template()->Clone(_client->WorldRoot());
    o->go->Name = Format("IstemciNesnesi_{0}_{1}", s.ActorId, entry->figure);
    Grafik::ZelkBirim::Isaretle(o->go);
    ZelkSkinRoot::FixAll(o->go);
    o->go->SetWorldPosition(place);
    o->go->SetWorldRotation(Quat::Euler(0, s.DirRadians() * 180 / std::numbers::pi_v<float>, 0));
    o->animator = Animate(*o->go, entry->Controller());
    o->born = Time::Now();
    // A figure born at 100 with 8 seconds to live goes in the first Update at 108 or later, even
    // if its clips are still running.
    o->dies = o->born + float(s.LifeSeconds);
    o->height = entry->height;
    o->text = ZelkTexts::Format(ZelkTexts::Get(s.TextId));
    if (o->animator)
        Run(PlayOnce(o, entry->SlotClips(int32_t(s.ActionId))));
    Base::Log::Info("[ZELK-13221] istemci nesnesi: {0} → {1} ({2:0.#}, {3:0.#}, {4:0.#}), metin «{5}»", s.ToString(),
                    entry->figure, place.X, place.Y, place.Z, o->text.Shown());
    // Raised last, so listeners get a figure with its place, text and lifetime filled in.
    Spawned.Raise(o);
    return o;
}

/// It appears once its model is there, unless the player has gone to another scene by then.
void ZelkClientObjects::Fetch(const ZelkClientObjSpec& s, const ZelkClientObjCatalog::Entry& entry)
{
    const Ref<ZelkClientObjects> layer = this;
    // The request is copied into the callback, which may run after the caller's object is gone.
    entry.LoadModel([layer, s, scene = _scene](const auto& model) {
        if (model && layer && layer->_scene == scene)
            layer->Spawn(s);
    });
}

void ZelkClientObjects::Remove(ObjPtr o)
{
    // A figure that is no longer listed is ignored, so Removed is raised once for it. The pointer
    // is taken by value because erasing would otherwise destroy what a caller's reference into
    // Objects points to.
    if (std::erase(Objects, o) == 0)
        return;
    if (o->go)
        o->go->Destroy();
    Removed.Raise(o);
}

void ZelkClientObjects::Clear()
{
    while (!Objects.empty())
        Remove(Objects.back());
}

}
