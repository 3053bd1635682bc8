#pragma once

#include "Engine/Core/Routine.h"
#include "Presentation/Fx/ZelkFxEffect.h"

#include <memory>
#include <optional>
#include <set>

namespace Zelk::Fx {

class ZelkFxCatalog;

/// Shows the effects of the catalog in the world. It owns them and uses them again: who keeps one keeps its generation too.
///
///     if (const auto fx = ZelkFx::SpawnAt(id, hand, unit, /*follow*/ true, {}))
///         _running = {fx, fx->Generation};
///
/// Every spawn gives none when the effect is unknown, still on its way, or one too many.
namespace ZelkFx {

constexpr const char* CatalogPath = "Zelk/FxCatalog";
constexpr float IlkYuklemeSiniri = 1.5f;    // seconds that Bekle waits

const std::shared_ptr<ZelkFxCatalog>& Catalog();            // null when it is missing
void SetCatalog(std::shared_ptr<ZelkFxCatalog> catalog);    // null: the packaged one again
Ref<Node> Root();                                           // all effects stand below it

bool Has(int32_t id);
bool Hazir(int32_t id);      // there is nothing to wait for. Asking starts the load
bool Loading(int32_t id);    // as !Hazir, but false once the load has failed
Engine::Routine Bekle(int32_t id);

/// Persistent effects don't count against MaxActive. `linkFull`: it belongs to a unit, and is heard from further away.
Ref<ZelkFxEffect> Spawn(int32_t id, const Vec3& pos, const Engine::Quat& rot, bool linkFull = false, bool persistent = false);
/// Turned as `facing` is about the upright axis, and `offset` with it.
Ref<ZelkFxEffect> SpawnAt(int32_t id, const Ref<Node>& anchor, const Ref<Node>& facing, bool follow, const Vec3& offset,
                          bool persistent = false);
Ref<ZelkFxEffect> SpawnPersistent(int32_t id, const Ref<Node>& anchor, const Ref<Node>& facing, const Vec3& offset);
void Recycle(ZelkFxEffect& fx);    // it has finished
void Clear();                      // destroys every effect

Ref<Node> FindBone(const Ref<Node>& root, std::string_view name);    // the root itself for its own name, or none
Ref<Node> SkeletonOf(const Ref<Node>& unit);                         // the node of its animator, else itself
Ref<Node> BoneOf(const Ref<Node>& unit, std::string_view name);      // in its skeleton, else itself

int32_t MaxActive();
inline std::optional<int32_t> MaxActiveOverride;    // for tests
int32_t ActiveCount();
int32_t AliveParticles();
inline int32_t Spawned = 0, Dropped = 0, Missing = 0, Reused = 0, Persistent = 0, NotReady = 0;
inline std::set<int32_t> MissingIds;
inline int32_t Bekledi = 0, BeklemeAsimi = 0;    // waits for a template, and those in vain
inline float EnUzunBekleme = 0;

}

}
