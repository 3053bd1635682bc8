/*
 * Photographs chosen moments of a running fight and keeps a report of the counters beside the
 * pictures. Boot creates the component and hands it the client and the combat effects; Start
 * subscribes to their spawns. OnSpawn numbers the spawns of a kind and starts Shot for those
 * listed in Moments. Shot waits, draws the game camera into a texture of its own, notes the state
 * and rewrites the report, while Update keeps the peaks.
 */
#include "SelfTests/Graphics/ZelkFxK3Shots.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/RenderTexture.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Fx/ZelkCameraShake.h"
#include "Presentation/Fx/ZelkCombatFx.h"
#include "Presentation/Fx/ZelkFx.h"

namespace Zelk::Fx {

using Base::Json;
using Engine::Ref;
namespace Application = Engine::Application;

namespace {

// Nth counts from 0 within its kind, so cast 1 is the second cast. Wait is the delay between spawn
// and picture, in seconds.
struct Wanted {
    const char* Kind;
    int32_t Nth;
    const char* File;
    float Wait;
};
constexpr Wanted Moments[] = {{"cast", 0, "tovu_fx_savas_dokum.png", 0.3f},
                              {"cast", 1, "tovu_fx_savas_dokum_2.png", 0.3f},
                              {"hit", 0, "tovu_fx_savas_vurus.png", 0.12f},
                              {"monsterHit", 0, "tovu_fx_savas_canavar_vurus.png", 0.12f},
                              {"levelUp", 0, "tovu_fx_seviye.png", 0.8f}};

const Engine::StartHook fxK3ShotsHook("ZelkFxK3Shots", Engine::Wave::AfterFirstScene, &ZelkFxK3Shots::Boot);

}

void ZelkFxK3Shots::Boot()
{
    if (!Application::HasArgument("-zelkFxTest"))
        return;
    const auto shots = Engine::Node::Create("ZelkFxK3Shots")->Add<ZelkFxK3Shots>();
    // Start subscribes through combatFx, so it has to be set before Start runs.
    shots->client = Engine::FindAny<Game::ZelkGameClient>();
    shots->combatFx = Engine::FindAny<ZelkCombatFx>();
}

void ZelkFxK3Shots::Start()
{
    // Without -zelkShots the folder is ekran beside the program's own: a program in /a/b writes to
    // /a/ekran.
    _folder = Application::Argument("-zelkShots", (Application::ProgramFolder().parent_path() / "ekran").string());
    if (combatFx)
        combatFx->Spawned.Subscribe<&ZelkFxK3Shots::OnSpawn>(this);
}

void ZelkFxK3Shots::Update()
{
    _mostParticles = std::max(_mostParticles, ZelkFx::AliveParticles());
    _mostEffects = std::max(_mostEffects, ZelkFx::ActiveCount());
}

void ZelkFxK3Shots::Destroyed()
{
    // Write reads combatFx throughout, so without one there is no closing report.
    if (combatFx)
        Write();
}

void ZelkFxK3Shots::OnSpawn(const std::string& kind, ZelkFxEffect& fx)
{
    // A kind seen for the first time starts at 0 and the count is raised after reading, so a row
    // of Moments can match once at most.
    const int32_t nth = _seen[kind]++;
    for (const Wanted& moment : Moments)
        if (moment.Kind == kind && moment.Nth == nth)
            Run(Shot(moment.File, moment.Wait, kind, &fx));
}

// The texts come by value because the routine runs on after OnSpawn has returned. The effect is a
// Ref, asked again after the wait, since it may be gone by then.
Engine::Routine ZelkFxK3Shots::Shot(std::string file, float wait, std::string kind, Ref<ZelkFxEffect> fx)
{
    co_await Engine::Seconds(wait);
    const auto& camera = client->cam;
    if (Engine::Graphics::CanDraw()) {
        if (!_picture)
            _picture = std::make_shared<Engine::RenderTexture>(1600, 1000, 24, 4);
        // Nothing is awaited between the change of target and its return, so no other shot can use
        // the shared picture meanwhile, and the camera goes on drawing where it did.
        const auto before = std::exchange(camera->Target, _picture);
        camera->Render();
        camera->Target = before;
        Base::Files::Write(std::filesystem::path(_folder) / file, _picture->Read().Png(false));
    }
    // Added also when nothing could be drawn, so an entry does not prove that its picture exists.
    _shots.Add(Json::MakeObject()
                   .Set("file", file)
                   .Set("kind", kind)
                   .Set("effect", fx ? fx->effectId : 0)
                   .Set("name", fx ? fx->effectName : "")
                   .Set("fxPlaying", fx && fx->Playing())
                   .Set("aliveParticles", ZelkFx::AliveParticles())
                   .Set("activeFx", ZelkFx::ActiveCount())
                   .Set("drawCalls", Engine::Graphics::Counted().DrawCalls));
    Base::Log::Info("[ZELK-FX] K3 efekt ekranı {0}: {1} (parçacık {2}, etkin efekt {3})", kind, file, ZelkFx::AliveParticles(),
                    ZelkFx::ActiveCount());
    // Rewritten after a shot, so the report on disk is up to date even if Destroyed never comes.
    Write();
}

void ZelkFxK3Shots::Write() const
{
    const Json counters = Json::MakeObject()
                              .Set("cast", combatFx->CastSpawned)
                              .Set("hit", combatFx->HitSpawned)
                              .Set("monsterHit", combatFx->MonsterHitSpawned)
                              .Set("monsterCast", combatFx->MonsterCastSpawned)
                              .Set("levelUp", combatFx->LevelUpSpawned)
                              .Set("skipped", combatFx->Skipped)
                              .Set("spawned", ZelkFx::Spawned)
                              .Set("reused", ZelkFx::Reused)
                              .Set("dropped", ZelkFx::Dropped)
                              .Set("missing", ZelkFx::Missing)
                              .Set("maxAliveParticles", _mostParticles)
                              .Set("maxActiveFx", _mostEffects)
                              .Set("shakes", ZelkCameraShake::Fired);
    Json events = Json::MakeArray();
    for (const std::string& line : combatFx->Events)
        events.Add(line);
    const Json report = Json::MakeObject().Set("counters", counters).Set("shots", _shots).Set("events", std::move(events));
    Base::Guard::Run("ZelkFxK3Shots",
                     [&] { Base::Files::Write(std::filesystem::path(_folder) / "tovu_fx_k3_sonuc.json", report.Write(true)); });
}

}
