/*
 * Spawns catalog effects and keeps finished ones for reuse. Spawn takes an idle effect of the same
 * id or clones the template, enters it in Active or Kept and plays it; Recycle moves it from there
 * to the Pool, called by the effect's Finished event or by TakeBackStopped. A running effect
 * stands in just one of the two lists, and that membership is what lets Recycle act once per run.
 * Templates load on demand, so a caller that can wait uses Hazir and Bekle before spawning.
 */
#include "Presentation/Fx/ZelkFx.h"

#include "Base/Log.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/LowMemory.h"
#include "Engine/Core/Time.h"
#include "Game/Start/ZelkLoopTimer.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "Presentation/Fx/ZelkFxCatalog.h"
#include "Presentation/Fx/ZelkFxFollow.h"
#include "Presentation/Fx/ZelkFxMobil.h"

#include <unordered_map>

namespace Zelk::Fx::ZelkFx {

using Engine::Quat;

namespace {

// A seventh effect of the same id coming back is destroyed instead of kept.
constexpr size_t MostIdle = 6;    // of one effect

using Effects = std::vector<Ref<ZelkFxEffect>>;
std::shared_ptr<ZelkFxCatalog> _catalog;
std::unordered_map<int32_t, Effects> Pool;
Effects Active, Kept;
Ref<Node> _root;

const ZelkFxCatalog::Entry* PlayableEntry(int32_t id)
{
    // Catalog() must run first: it loads _catalog, which is then read directly.
    const ZelkFxCatalog::Entry* entry = Catalog() ? _catalog->Get(id) : nullptr;
    return entry && entry->HasTemplate() ? entry : nullptr;
}

/// An effect that was hidden or stopped at once tells nobody, and would hold its place for good.
void TakeBackStopped(Effects& running)
{
    // Empty references go first because the loop dereferences what is left. It runs from the back
    // since Recycle erases from this same list, which moves only places already visited.
    std::erase_if(running, [](const Ref<ZelkFxEffect>& fx) { return !fx; });
    for (size_t i = running.size(); i-- > 0;)
        if (!running[i]->Playing())
            Recycle(*running[i]);
}

void Destroy(Effects& effects)
{
    // The list is emptied before the first node goes, so a Recycle during the dismissals finds
    // nothing to put into the pool.
    for (const Ref<ZelkFxEffect>& fx : std::exchange(effects, {}))
        if (fx)
            fx->MyNode().Dismiss();
}

// Frees idle effects and fetched templates, while running effects go on. It reads _catalog itself,
// since Catalog() could load one just when memory is short. The next Template() call fetches
// again.
const Base::Subscription lowMemory = Engine::Application::MemoryRunsLow.Subscribe([] {
    for (auto& [id, idle] : Pool)
        Destroy(idle);
    if (_catalog)
        for (const ZelkFxCatalog::Entry& entry : _catalog->entries)
            entry.fetched = nullptr;
});

Ref<ZelkFxEffect> TakeIdle(int32_t id)
{
    // Pooled effects may have been destroyed elsewhere; their empty references are dropped until a
    // live one turns up or the list is empty.
    for (Effects& idle = Pool[id]; !idle.empty();) {
        const Ref<ZelkFxEffect> fx = idle.back();
        idle.pop_back();
        if (fx) {
            Reused++;
            return fx;
        }
    }
    return {};
}

// Spawn has checked that the template's root has a ZelkFxEffect, so the find isn't tested here.
// playOnEnable is off because Spawn activates the node and then calls Play itself.
Ref<ZelkFxEffect> Clone(int32_t id, const Engine::Template& pattern)
{
    const Ref<Node> node = pattern.Clone(Root());
    node->Name = pattern.Root().Name;
    const Ref<ZelkFxEffect> fx = node->Find<ZelkFxEffect>();
    fx->effectId = id;    // several ids may share a template
    fx->playOnEnable = false;
    ZelkFxMobil::Uygula(node);
    fx->Keep(fx->Finished.Subscribe(&Recycle));
    return fx;
}

}

const std::shared_ptr<ZelkFxCatalog>& Catalog()
{
    if (!_catalog)
        _catalog = Game::ZelkLoopTimer::Load<ZelkFxCatalog>(CatalogPath);
    return _catalog;
}

void SetCatalog(std::shared_ptr<ZelkFxCatalog> catalog) { _catalog = std::move(catalog); }

Ref<Node> Root()
{
    if (!_root) {
        _root = Node::Create("ZelkFx");
        _root->SurviveSceneLoads();    // the next map finds the pool warm
    }
    return _root;
}

// ---- templates

bool Has(int32_t id) { return PlayableEntry(id); }

bool Hazir(int32_t id)
{
    const ZelkFxCatalog::Entry* entry = PlayableEntry(id);
    return !entry || entry->Template();
}

// The entry can be dereferenced: Hazir is true for an id without a playable entry, so the second
// half is reached only with one.
bool Loading(int32_t id) { return !Hazir(id) && !Icerik::ZelkIcerik::Ready<Engine::Template>(PlayableEntry(id)->templateRef); }

Engine::Routine Bekle(int32_t id)
{
    if (Hazir(id))
        co_return;
    const double start = Engine::Time::Real();
    // Asks again each frame for at most 1.5 s. A failed load also waits out that limit, as Hazir
    // stays false; the caller then goes on, and its Spawn gives none and counts NotReady.
    while (!Hazir(id) && Engine::Time::Real() - start < IlkYuklemeSiniri)
        co_await Engine::NextFrame();
    const float waited = float(Engine::Time::Real() - start);
    const bool inVain = !Hazir(id);
    Bekledi++;
    BeklemeAsimi += inVain;
    EnUzunBekleme = std::max(EnUzunBekleme, waited);
    Base::Log::Info("[ZELK-FX] efekt {0} ilk kullanımda yüklendi: {1:0} ms{2}", id, waited * 1000,
                    inVain ? " (sınır aşıldı, atlandı)" : "");
}

// ---- spawning

Ref<ZelkFxEffect> Spawn(int32_t id, const Vec3& pos, const Quat& rot, bool linkFull, bool persistent)
{
    const ZelkFxCatalog::Entry* entry = PlayableEntry(id);
    const auto pattern = entry ? entry->Template() : nullptr;
    if (entry && !pattern) {
        NotReady++;
        return {};
    }
    const Ref<ZelkFxEffect> original = pattern ? pattern->Root().Find<ZelkFxEffect>() : nullptr;
    if (!original) {
        Missing++;
        MissingIds.insert(id);
        return {};
    }
    Effects& running = persistent ? Kept : Active;
    // Effects that stopped silently are taken back before counting, or they would use up the
    // limit: with 16 allowed and 16 listed, one of them stopped, the new one still fits.
    TakeBackStopped(running);
    if (!persistent && int32_t(Active.size()) >= MaxActive()) {
        Dropped++;
        return {};
    }

    Ref<ZelkFxEffect> fx = TakeIdle(id);
    if (!fx)
        fx = Clone(id, *pattern);
    Node& node = fx->MyNode();
    node.SetParent(Root());
    node.SetWorldPosition(pos);
    node.SetWorldRotation(rot);
    node.SetScale(1);
    // A reused effect still carries what its last user set, so stop times, autoRestart, scale and
    // follow target are put back before it plays.
    fx->forceStopAt = fx->killAt = -1;
    fx->autoRestart = original->autoRestart;
    if (const Ref<ZelkFxFollow> follow = node.Find<ZelkFxFollow>())
        follow->target = nullptr;

    // Listed before Play, because Recycle ignores an effect that is in neither list, and one
    // finishing at once would not get back to the pool.
    running.push_back(fx);
    node.SetActive(true);
    fx->Play();
    Persistent += persistent;
    Spawned++;
    if (const auto& audio = Audio::ZelkAudio::Instance)
        audio->OnEffect(id, fx, linkFull);
    return fx;
}

Ref<ZelkFxEffect> SpawnAt(int32_t id, const Ref<Node>& anchor, const Ref<Node>& facing, bool follow, const Vec3& offset,
                          bool persistent)
{
    if (!anchor)
        return {};
    const Quat turn = facing ? YawOf(*facing) : Quat();
    const Ref<ZelkFxEffect> fx = Spawn(id, anchor->WorldPosition() + turn * offset, turn, follow, persistent);
    if (fx && follow) {
        const Ref<ZelkFxFollow> follower = fx->MyNode().Get<ZelkFxFollow>();
        follower->target = anchor;
        follower->facing = facing;
        follower->offset = offset;
    }
    return fx;
}

Ref<ZelkFxEffect> SpawnPersistent(int32_t id, const Ref<Node>& anchor, const Ref<Node>& facing, const Vec3& offset)
{
    return SpawnAt(id, anchor, facing, /*follow*/ true, offset, /*persistent*/ true);
}

void Recycle(ZelkFxEffect& fx)
{
    const Ref<ZelkFxEffect> finished = &fx;
    // Leaving a list is the guard: a second call for the same run finds nothing and returns, so an
    // effect can't enter the pool twice and be handed to two users.
    if (std::erase(Active, finished) == 0 && std::erase(Kept, finished) == 0)
        return;
    fx.MyNode().SetActive(false);
    if (Effects& idle = Pool[fx.effectId]; idle.size() < MostIdle)
        idle.push_back(finished);
    else
        fx.MyNode().Destroy();
}

void Clear()
{
    Destroy(Active);
    Destroy(Kept);
    for (auto& [id, idle] : Pool)
        Destroy(idle);
    Pool.clear();
}

// ---- bones

Ref<Node> FindBone(const Ref<Node>& root, std::string_view name)
{
    return !root || name.empty() || root->Name == name ? root : root->FindDeep(name);
}

Ref<Node> SkeletonOf(const Ref<Node>& unit)
{
    const Ref<Engine::Animator> animator = unit ? unit->FindBelow<Engine::Animator>() : nullptr;
    return animator ? &animator->MyNode() : unit;
}

Ref<Node> BoneOf(const Ref<Node>& unit, std::string_view name)
{
    const Ref<Node> bone = FindBone(SkeletonOf(unit), name);
    return bone ? bone : unit;
}

// ---- counts

int32_t MaxActive()
{
    static const int32_t most = Engine::Application::IsMobile() ? 16 : 32;
    return MaxActiveOverride.value_or(most);
}

// Not a plain read: stopped effects go back to the pool first.
int32_t ActiveCount()
{
    TakeBackStopped(Active);
    return int32_t(Active.size());
}

// Persistent effects in Kept are not part of the sum.
int32_t AliveParticles()
{
    int32_t sum = 0;
    for (const Ref<ZelkFxEffect>& fx : Active)
        sum += fx ? fx->AliveParticles() : 0;
    return sum;
}

}
