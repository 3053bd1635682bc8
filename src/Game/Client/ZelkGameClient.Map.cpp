/*
 * Brings the player from the server's room message to a map that can be walked on. OnEnterRoom
 * moves the character and, for a new scene, runs LoadMapThenAck, which waits for its turn, finds
 * the map, swaps the scenes, queues CmdSceneLoaded and finishes the picture behind the loading
 * screen. One MapLoad is handed through these steps. A newer load, ClearWorld or another
 * connection makes it stale, which is checked again after the long waits; Ended tells the caller
 * that a step has closed the matter.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Terrain/Terrain.h"
#include "Features/Travel/ZelkGates.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/DamagedMap.h"
#include "Game/Icerik/Unused.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Map/ZelkSceneMaps.h"
#include "Game/Map/ZelkWalkGrid.h"
#include "Game/Map/ZelkWalkLayer.h"
#include "Game/Map/ZelkWalkSurface.h"
#include "Game/Start/ZelkPreload.h"
#include "Game/Units/ZelkAvatar.h"
#include "Net/ZelkNetClient.h"
#include "Presentation/Grafik/ZelkMobilKalite.h"

#include <numbers>

// From the server's word that the player enters a scene to the map under the player's feet.
namespace Zelk::Game {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Net::NetPhase;
namespace Background = Engine::Background;
namespace ZelkIcerik = Icerik::ZelkIcerik;

namespace {

/// The models and tables that every map needs are loaded once, behind the first loading screen and after it.
Engine::Ref<Engine::RunningRoutine> catalogs;
// True from the moment ShowMap stops waiting for the catalogs until LoadCatalogs is through; maps
// entered meanwhile don't wait for them.
bool isInBackground = false;

Routine LoadCatalogs()
{
    co_await ZelkPreload::Wait();
    if (std::exchange(isInBackground, false))
        Base::Log::Info("[ZELK] ön yükleme: kataloglar (arka plan) bitti");
}

/// Scenes may share a map and still have gates of their own.
void SetGates(ZelkPathFinder& paths, int32_t scene)
{
    std::vector<ZelkPathFinder::Path> gates;
    for (const World::ZelkGate& gate : World::ZelkGates::ForScene(scene))
        gates.push_back(gate.JumpCorners());
    paths.SetGates(gates, int32_t(World::ZelkGate::BlockSize));
}

}

/// One load of a map. Whatever it has taken it gives back, however it ends.
struct ZelkGameClient::MapLoad {
    // Taking the next number makes all earlier loads stale.
    explicit MapLoad(ZelkGameClient& client) : Client(&client), Gen(++client._mapGen), Net(client._net) {}
    MapLoad(const MapLoad&) = delete;
    // Runs when the last routine that holds the load lets go of it, so each early co_return is
    // covered too.
    ~MapLoad()
    {
        if (Hidden)
            KademeHepsi(*Hidden);
        RestorePriority();
        // Only its own lock: TakeMapLock may have opened that one and given a new one to a later
        // load.
        if (Client && Client->_mapLock && Client->_mapLock->Gen == Gen)
            Client->_mapLock.reset();
    }

    bool Stale() const { return !Client || Client->_mapGen != Gen || Client->_net != Net; }

    void Hurry()
    {
        Priority = Background::CurrentPriority();
        Background::SetPriority(Background::Priority::High);
    }
    void RestorePriority()
    {
        if (Priority)
            Background::SetPriority(*Priority);
        // Emptied, so that the destructor's call does nothing after LoadMap has already restored
        // the priority.
        Priority.reset();
    }

    const Ref<ZelkGameClient> Client;
    const int32_t Gen;
    // Held and not just noted: while it lives, no new connection can have the same address and
    // pass for it in Stale.
    const std::shared_ptr<Net::ZelkNetClient> Net;
    int32_t SceneId = 0;
    std::string Map;
    Ref<Engine::Scene> Scene;    // once it is there
    std::shared_ptr<Kademe> Hidden;
    std::optional<Background::Priority> Priority;    // before this load raised it
    bool Ended = false;                              // nothing more to do
};

void ZelkGameClient::OnEnterRoom(const Net::EnterRoomEvent& event)
{
    constexpr float farJump = 50;
    constexpr uint16_t quiet = 1;    // a way to come in
    const auto& info = event.Info;
    LastEnterRoom = info;
    const Point there{info.PlayerX, info.PlayerZ};
    if (Self) {
        // From (0, 0) to (30, 40) is exactly 50 and not yet far. Only a longer way with a FromMode
        // other than 1 counts as a loading within the scene.
        const bool isFar = (Self->Pos2() - there).Length() > farJump && event.FromMode != quiet;
        if (event.SameScene && isFar) {
            SameSceneLoadings++;
            if (camRig)
                camRig->ResetPitch();
        }
        for (const auto& [crid, other] : Others)
            if (other)
                other->MyNode().Destroy();
        for (const auto& [crid, npc] : Npcs)
            if (npc)
                npc->Destroy();
        // After the two loops, which still need the entries to reach the nodes.
        ForgetOthers();
        // Within a scene the character keeps its direction, turned from degrees to radians: 90
        // becomes about 1.57. In a new scene the server's direction holds.
        Self->Place(there.X, there.Y, event.SameScene ? Self->DirDeg() * std::numbers::pi_v<float> / 180 : info.PlayerDir);
    }
    // The map stays, so nothing is loaded and no CmdSceneLoaded is queued.
    if (event.SameScene) {
        SameSceneJumps++;
        return;
    }
    SelfReady = false;
    if (camRig)
        camRig->ResetPitch();
    SceneId = info.Scene.Phy();
    Run(LoadMapThenAck(SceneId));
}

// In the InWorld phase the entry still lasts until MapLoaded is set, which ShowMap does at its
// end.
bool ZelkGameClient::MapEntering() const
{
    return Phase == NetPhase::EnteringGame || Phase == NetPhase::LoadingScene || (Phase == NetPhase::InWorld && !MapLoaded);
}

const Base::Switch keepsUnused("-zelkNoUnloadUnused", "what the last map has used stays in memory");

bool ZelkGameClient::UnloadUnusedOnMapChange() { return !keepsUnused.IsGiven(); }

Routine ZelkGameClient::LoadMapThenAck(int32_t sceneId)
{
    // The routines below take the pointer by value, which keeps the load alive across their waits.
    const auto load = std::make_shared<MapLoad>(*this);
    load->SceneId = sceneId;
    MapLoaded = false;
    co_await TakeMapLock(load);
    if (!load->Ended)
        FindMap(load);
    // The name alone doesn't tell that the map is there: LoadMap sets MapName before it has a
    // scene. Two scenes with the same map skip both steps.
    if (!load->Ended && !(_mapScene && MapName == load->Map)) {
        Engine::Time::RestartForShaders();
        co_await UnloadMap(load);
        if (!load->Ended)
            co_await LoadMap(load);
    }
    if (load->Ended)
        co_return;
    // The last check before the server is told: an overtaken load must not answer in place of the
    // newer one.
    if (load->Stale()) {
        AddLog(Format("harita yüklemesi {0} eskidi: 18102 gönderilmedi", load->Gen));
        co_return;
    }
    // Done for a map that was kept as well, since the gates go by the scene.
    if (Paths)
        SetGates(*Paths, load->SceneId);
    Queue(Net::CmdSceneLoaded{});
    AddLog(Format("18102: harita sahnesi hazır (ağ iş parçacığına verildi: ağ {0} ms)", _net ? _net->ClockMs() : -1));
    co_await ShowMap(load);
}

/// One load at a time. One that hangs, or belongs to an older connection, does not hold up the others for long.
Routine ZelkGameClient::TakeMapLock(std::shared_ptr<MapLoad> load)
{
    // Stays negative until the lock is seen to belong to another connection; the grace time runs
    // from then, not from when the lock was taken.
    double foreignSince = -1;
    // Looks once in every frame. As a rule the owner's destructor frees the lock and ends the
    // loop; the two limits are for an owner that doesn't.
    for (; _mapLock; co_await NextFrame()) {
        const double now = Engine::Time::Real();
        if (foreignSince < 0 && _mapLock->Net != _net)
            foreignSince = now;
        if (now - _mapLock->Since > MapBusyMax)
            AddLog(Format("harita yükleme kilidi {0:0} sn'yi aştı (önceki iş ölü) → açıldı", MapBusyMax), true);
        else if (foreignSince >= 0 && now - foreignSince >= StaleOwnerGrace)
            AddLog(Format("harita yükleme kilidi: sahibi ({0}) eski bağlantının işi → açıldı", _mapLock->Gen), true);
        else
            continue;
        // This doesn't stop the owner. Its number is no longer the newest, so it finds itself
        // stale, and its destructor leaves the next lock alone.
        _mapLock.reset();
        break;
    }
    // Of several loads that have waited, only the newest takes the lock.
    if (load->Gen != _mapGen) {
        AddLog(Format("harita yüklemesi {0} eskidi (yeni ENTERROOM)", load->Gen));
        load->Ended = true;
        co_return;
    }
    _mapLock = MapLock{Engine::Time::Real(), load->Gen, load->Net};
}

void ZelkGameClient::FindMap(const std::shared_ptr<MapLoad>& load)
{
    ZelkPreload::SinifIsit(SelfProfession());
    const auto [map, source, warning] = ZelkSceneMaps::MapFor(load->SceneId, clientRoot);
    // A warning can come along with a usable map, and the load then goes on.
    if (!warning.empty())
        AddLog("sahne eşlemesi: " + (LastWarning = warning), true);
    if (!map) {
        AddLog(Format("sahne {0} için harita bilinmiyor", load->SceneId), true);
        Queue(Net::CmdSceneLoaded{});    // the player can still be somewhere
        // Set here because this load ends before ShowMap, which otherwise does it.
        MapLoaded = true;
        load->Ended = true;
        return;
    }
    load->Map = *map;
    for (const auto& [scene, name] : ZelkSceneMaps::Table())    // scenes are packaged under these names, case and all
        if (Base::EqualsIgnoreCase(name, *map)) {
            // The table's spelling replaces that of MapFor; without a match the latter stays.
            load->Map = name;
            break;
        }
    MapSource = source;
}

Routine ZelkGameClient::UnloadMap(std::shared_ptr<MapLoad> load)
{
    if (_mapScene) {
        AddLog(Format("harita değişiyor: {0} boşaltılıyor → {1}", MapName, load->Map));
        _unloadSince = Engine::Time::Real();
        // _mapScene is emptied before the scene goes, so that nobody finds one that is being
        // unloaded.
        std::exchange(_mapScene, nullptr)->Unload();
    }
    // May still be set by an earlier load that went stale during the frame below. This load then
    // finishes the job, though _mapScene is already null. If it is empty, there was nothing to
    // unload.
    if (!_unloadSince)
        co_return;
    co_await NextFrame();
    if (load->Stale()) {
        AddLog(Format("harita yüklemesi {0} eskidi (boşaltma sürerken)", load->Gen));
        load->Ended = true;
        co_return;
    }
    SentMoves.clear();
    AddLog(Format("harita boşaltıldı: {0:0} ms", (Engine::Time::Real() - *std::exchange(_unloadSince, {})) * 1000));
    if (UnloadUnusedOnMapChange()) {
        UnloadUnusedCount++;
        Icerik::Unused::LetGo();
    }
}

Routine ZelkGameClient::LoadMap(std::shared_ptr<MapLoad> load)
{
    MapName = load->Map;
    AddLog(Format("harita yükleniyor: sahne {0} → {1} ({2})", load->SceneId, load->Map, MapSource));
    co_await WaitForContent(load);
    // A map that can be fetched goes before a packaged one of the same name.
    const bool isFetched = ZelkIcerik::HasScene(load->Map);
    if (!isFetched && !Engine::Scene::Exists(load->Map)) {
        AddLog(Format("harita sahnesi yok: {0}/{1}.scene", mapScenesFolder, load->Map), true);
    } else {
        LoadProgress = 0;
        load->Hurry();
        co_await (isFetched ? FetchScene(load) : LoadScene(load));
        load->RestorePriority();
    }
    // Must come before the test for a missing scene: an overtaken load that has failed would
    // otherwise close the connection the newer one is using.
    if (load->Stale()) {
        // _mapScene doesn't hold this scene yet, so it has to be unloaded here.
        if (load->Scene)
            load->Scene->Unload();
        AddLog(Format("harita yüklemesi {0} eskidi (sahne yüklenirken)", load->Gen));
        load->Ended = true;
        co_return;
    }
    if (!load->Scene) {
        load->Ended = true;
        MapLoadFailed(load->Map);
        co_return;
    }
    LoadProgress = 1;
    _mapScene = load->Scene;
    Engine::Scene::SetActive(_mapScene);
    BindMap();
    if (KademeAcik())
        load->Hidden = std::make_shared<Kademe>(KademeGizle(_mapScene));
    co_await NextFrame();    // the scene and the ways through it take a while each
    // Done even if the load has become stale during that frame: the scene stays, and the next load
    // for the same map skips LoadMap and relies on these paths.
    BindPaths();
}

/// Until it is known which maps can be fetched; not for ever: there may be a packaged one.
Routine ZelkGameClient::WaitForContent(std::shared_ptr<MapLoad> load)
{
    // Shared, since the callback may still come after the waiting has been given up.
    const auto isReady = std::make_shared<bool>(false);
    ZelkIcerik::WhenReady([isReady] { *isReady = true; });
    const double since = Engine::Time::Real();
    while (!*isReady && !load->Stale() && Engine::Time::Real() - since < CatalogReadyMax)
        co_await NextFrame();
}

Routine ZelkGameClient::LoadScene(std::shared_ptr<MapLoad> load)
{
    const auto scene = Engine::PackagedScenes::LoadLater(load->Map);
    // Goes on to the end for a stale load too; LoadMap then unloads the result. An error leaves
    // Scene null, which LoadMap takes for a failed map.
    for (; !scene->Done(); co_await NextFrame())
        LoadProgress = scene->Progress;
    if (scene->Ok())
        load->Scene = scene->Result();
    else
        AddLog("harita sahnesi okunamadı: " + Base::Message(scene->Error()), true);
}

Routine ZelkGameClient::FetchScene(std::shared_ptr<MapLoad> load)
{
    constexpr double longerEachTime = 2;    // seconds
    const double since = Engine::Time::Real();
    const auto isStale = [load] { return load->Stale(); };
    // A late report from an overtaken load must not disturb the progress of the newer one.
    const auto showProgress = [load](float progress) {
        if (!load->Stale())
            load->Client->LoadProgress = progress;
    };
    for (int32_t attempt = 1; attempt <= MapLoadTries; attempt++) {
        const auto fetched = std::make_shared<ZelkIcerik::SceneHandle>();
        co_await ZelkIcerik::LoadScene(
            load->Map, showProgress, [fetched](ZelkIcerik::SceneHandle scene) { *fetched = scene; }, isStale);
        const ZelkIcerik::SceneHandle scene = *fetched;
        // A scene that arrives for a stale load is kept all the same, so that LoadMap can unload
        // it.
        if (scene && scene->Ok()) {
            load->Scene = scene->Result();
            AddLog(Format("harita paketten yüklendi: {0} ({1:0} ms)", load->Map, (Engine::Time::Real() - since) * 1000));
            co_return;
        }
        if (load->Stale())
            co_return;
        AddLog(Format("harita paketi yüklenemedi ({0}/{1}): {2} ({3})", attempt, MapLoadTries, load->Map,
                      scene ? Base::Message(scene->Error()) : "tutamak yok"),
               true);
        // The pause is 2 seconds after the first failure and 4 after the second. After the last
        // one there is none, and Scene stays null.
        if (attempt < MapLoadTries)
            co_await Engine::RealSeconds(attempt * longerEachTime);
        if (load->Stale())
            co_return;
    }
}

/// Finds what the game needs of a map's scene. Its own cameras and ears are switched off: the player has some.
void ZelkGameClient::BindMap()
{
    // Nothing of the last map may remain, since the new one may lack a terrain or a grid. Until
    // BindPaths has run there are no paths.
    _terrain = nullptr;
    Walk = nullptr;
    Paths = nullptr;
    WalkSurface = ZelkWalkSurface::Load(MapName);
    for (const Ref<Engine::Node>& root : _mapScene->Roots()) {
        // The first terrain and the first grid win, in the order of the roots.
        if (!_terrain)
            _terrain = root->FindBelow<Engine::Terrain>(true);
        if (!Walk)
            Walk = root->FindBelow<Map::ZelkWalkGrid>(true);
        for (const auto& camera : root->All<Engine::Camera>(true))
            camera->SetEnabled(false);
        for (const auto& listener : root->All<Engine::AudioListener>(true))
            listener->SetEnabled(false);
    }
    AddLog(Format("harita bağlandı: arazi {0}, yürünebilirlik {1}, yapı yüzeyi {2}", _terrain ? "var" : "YOK",
                  Walk ? Format("{0}²", Walk->width) : "YOK", WalkSurface ? Format("{0} hücre", WalkSurface->Count()) : "yok"));
}

// Without a grid Paths stays null, and InWalkPocket says no everywhere.
void ZelkGameClient::BindPaths()
{
    if (Walk)
        Paths = std::make_shared<ZelkPathFinder>(
            Walk->width, [&](int32_t x, int32_t z) { return Walk->CellAt(x, z) & Map::ZelkWalkGrid::Walk; },
            ZelkWalkLayer::Load(MapName).get());
}

/// What happens behind the loading screen once the server knows.
Routine ZelkGameClient::ShowMap(std::shared_ptr<MapLoad> load)
{
    // The time taken by the two steps below also counts towards CatalogWaitMax.
    const double since = Engine::Time::Real();
    if (load->Hidden)
        co_await KademeAc(load->Hidden, [load] { return load->Stale(); });
    if (!load->Stale())
        co_await Grafik::ZelkMobilKalite::CizimIsit(Engine::Camera::Main(), _mapScene);

    if (ZelkPreload::Enabled() && !ZelkPreload::Done() && !isInBackground) {
        // Whichever load gets here first starts the loading; a load that overtakes it waits for
        // the same routine.
        if (!catalogs) {
            AddLog("ön yükleme: kataloglar bekleniyor");
            catalogs = Engine::World::Run(LoadCatalogs());
        }
        // An empty catalogs is taken for the end of the loading.
        while (catalogs && !load->Stale() && Engine::Time::Real() - since < CatalogWaitMax)
            co_await NextFrame();
        if (catalogs && !load->Stale()) {    // else the load that has overtaken this one waits
            isInBackground = true;
            Background::SetPriority(Background::Priority::BelowNormal);
            AddLog(Format("ön yükleme: kataloglar {0:0} sn'de bitmedi, arkada (BelowNormal) sürüyor", CatalogWaitMax));
        }
    }
    if (load->Stale()) {
        AddLog(Format("harita yüklemesi {0} eskidi", load->Gen));
        co_return;
    }
    // In the InWorld phase MapEntering turns false here.
    MapLoaded = true;
    OncelikGuvenli("harita girişi");
    AddLog(Format("harita girişi hazır: 18102 → yükleme ekranı kapanışı {0:0} ms", (Engine::Time::Real() - since) * 1000));
    ZelkPreload::UzakIsit();
    // MapLabelLoaded is set only when the content has come in full, so a map whose content was
    // broken off gets another try.
    if (MapLabelLoaded != load->Map)
        Run(LoadMapContent(load->Gen, load->Map));
    if (Engine::Application::IsMobile())
        Run(ZelkIcerik::ArkaPlanIndir([self = Ref<ZelkGameClient>(this)] { return self && self->MapEntering(); }));
}

/// What the map shows only later.
Routine ZelkGameClient::LoadMapContent(int32_t gen, std::string map)
{
    const double since = Engine::Time::Real();
    co_await ZelkIcerik::PreloadLabel(ZelkIcerik::MapLabel(map), {},
                                      [self = Ref<ZelkGameClient>(this), gen] { return !self || self->_mapGen != gen; });
    // A newer load or ClearWorld has raised the number meanwhile; MapLabelLoaded must then stay as
    // it is.
    if (gen != _mapGen) {
        AddLog(Format("harita içeriği ({0}) eskidi", map));
        co_return;
    }
    MapLabelLoaded = map;
    AddLog(Format("harita içeriği hazır (arka plan): {0} ({1:0} ms; {2})", map, (Engine::Time::Real() - since) * 1000,
                  ZelkIcerik::Summary()));
}

// Catches a High that a load has left behind. Other priorities are not touched, such as the
// BelowNormal that ShowMap sets for the catalogs.
void ZelkGameClient::OncelikGuvenli(std::string_view where)
{
    if (Background::CurrentPriority() != Background::Priority::High)
        return;
    Background::SetPriority(Background::Priority::BelowNormal);
    AddLog(Format("arka plan yükleme önceliği High kalmıştı ({0}) → BelowNormal", where), true);
}

void ZelkGameClient::MapLoadFailed(const std::string& map)
{
    AddLog(Format("harita yüklenemedi: {0} — bağlantı kapatılıyor (18102 gönderilmedi)", map), true);
    // Taken out of _net before Dispose, so that whatever this sets off finds no connection any
    // more.
    if (_net)
        std::exchange(_net, nullptr)->Dispose();
    ClearWorld();
    // With the name and the scene gone, LoadMapThenAck can't take this map for one that is already
    // there.
    MapName.clear();
    _mapScene = nullptr;
    // The failure is reported through the same path as an event from the connection. Code is 0 if
    // the map is one that can be fetched, and DamagedMapCode otherwise.
    OnNet(Net::PhaseEvent{.Phase = NetPhase::Failed,
                          .Detail = Format("Harita yüklenemedi ({0}); bağlantını kontrol edip yeniden dene. [{1:HH:mm:ss}]", map,
                                           Base::DateTime::Now()),
                          .Fail = Net::NetFail::Other,
                          .Code = ZelkIcerik::HasScene(map) ? 0 : DamagedMapCode});
}

}
