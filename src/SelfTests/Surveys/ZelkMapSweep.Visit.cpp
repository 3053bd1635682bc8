/*
 * Visits one map and fills in a MapResult, either through the server or by loading the scene
 * locally. Online sends the character there with Travel; if notes is still empty afterwards he has
 * arrived, and once the map is loaded Inspect checks ground, walking, NPCs, materials and radar
 * and takes a picture. A note from Travel leads to OfflineFallback instead, which may load the
 * scene through Offline. Both ways share FindLand, Capture and Collect. Command stores the
 * counters of the moment in _order, and later steps measure against them, so the latest command
 * decides what counts as new.
 */
#include "SelfTests/Surveys/ZelkMapSweep.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/SceneContents.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Picture.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Terrain/Terrain.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "Game/Map/ZelkWalkGrid.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Hud/ZelkRadarView.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Base::Vec2;
using Base::Vec3;
using Engine::Ref;
using Engine::Routine;
using Engine::Scene;
using Engine::Seconds;

namespace {

// Also a marker: Inspect compares the mode with it to know that the character has to leave the
// dungeon again.
constexpr std::string_view ByDungeon = "sunucu (.fb)";
constexpr float MostOffGround = 1.5f;

/// 0° lies towards +x, 90° towards +z.
Vec2 Around(Vec2 centre, float radius, float degrees) { return centre + Scenario::Heading(90 - degrees) * radius; }

std::string FirstOf(std::vector<std::string> lines, size_t most)
{
    // The list is a copy, so shortening it leaves the caller's lines alone; the minimum keeps
    // resize from adding empty ones.
    lines.resize(std::min(lines.size(), most));
    return Base::Join(lines, " | ");
}

bool HasRadarPicture(const std::string& map) { return Engine::Assets::Load<Engine::Texture>("ZelkUI/Radar/" + map) != nullptr; }

struct Land {
    Ref<Engine::Terrain> Terrain;
    Ref<Map::ZelkWalkGrid> Grid;
};

Land FindLand(MapResult& r, const Ref<Scene>& scene)
{
    // Without a scene both stay unset, and both issues below are raised. Only the missing terrain
    // makes the map broken.
    const Land land = scene ? Land{Engine::FirstIn<Engine::Terrain>(*scene), Engine::FirstIn<Map::ZelkWalkGrid>(*scene)} : Land{};
    r.terrain = bool(land.Terrain);
    r.walkGrid = bool(land.Grid);
    if (!r.terrain)
        r.Issue("arazi (Terrain) yok", MapResult::Broken);
    if (!r.walkGrid)
        r.Issue("yürünebilirlik ızgarası yok");
    return land;
}

Vec2 WalkableNear(const Map::ZelkWalkGrid& grid, Vec2 centre, float reach)
{
    // Searches rings 8 apart in steps of 20°, from the middle outwards, so the first hit lies on
    // the nearest ring that has one. A reach of 20 tries the radii 0, 8 and 16. If nothing is
    // walkable the middle itself is returned.
    for (float radius = 0; radius < reach; radius += 8)
        for (float angle = 0; angle < 360; angle += 20)
            if (const Vec2 point = Around(centre, radius, angle); grid.IsWalkable({point.X, 0, point.Y}))
                return point;
    return centre;
}

/// On the ground, as near to the middle as one can walk.
Vec3 AimPoint(const Land& land)
{
    if (!land.Terrain)
        return {};
    // The terrain's node stands at its corner, so half the size leads to the middle: a corner at x
    // = 100 and a width of 512 give 356.
    const Vec3 corner = land.Terrain->MyNode().WorldPosition(), half = land.Terrain->Size() * 0.5f;
    const Vec2 centre{corner.X + half.X, corner.Z + half.Z};
    const Vec2 aim = land.Grid ? WalkableNear(*land.Grid, centre, half.X) : centre;
    return {aim.X, corner.Y + land.Terrain->SampleHeight({aim.X, 0, aim.Y}), aim.Y};
}

Ref<Engine::Camera> CameraOver(const Vec3& aim)
{
    const auto node = Engine::Node::Create("_HaritaKamera");
    // Added disabled, so that it draws when Render is called and not with each frame.
    const auto camera = node->AddDisabled<Engine::Camera>();
    camera->FieldOfView = 45;
    camera->Far = 600;
    node->SetWorldPosition(aim + Vec3{0, 11, -13});
    node->LookAt(aim + Vec3{0, 1.5f, 0});
    return camera;
}

/// All maps lie at the same place: any other that is loaded would stand in the picture, and light it.
void RenderAlone(Engine::Camera& camera)
{
    std::vector<Ref<Engine::Node>> hidden;
    for (const Ref<Scene>& scene : Scene::All()) {
        const auto roots = scene->Roots();
        const auto hasTerrain = [](const auto& root) { return bool(root->template FindBelow<Engine::Terrain>()); };
        // Only roots that are active now are remembered. Switching all of them on again afterwards
        // would wake those that had been off before.
        if (scene != Scene::Active() && std::ranges::any_of(roots, hasTerrain))
            std::ranges::copy_if(roots, std::back_inserter(hidden), [](const auto& root) { return root->Active(); });
    }
    for (const auto& root : hidden)
        root->SetActive(false);
    camera.Render();
    for (const auto& root : hidden)
        root->SetActive(true);
}

template <typename T>
void SwitchOffAll(const Scene& scene)
{
    for (const Ref<T>& each : Engine::AllIn<T>(scene))
        each->SetEnabled(false);
}

}

// ---- with the server

Routine ZelkMapSweep::Online(MapResult* r)
{
    // Taken before the journey, so that errors on the way there count for this map too.
    const LogWatch::Seen before = _log.SoFar();
    co_await Travel(r);
    if (!r->notes.empty()) {
        if (!InWorld())
            r->notes += "; bağlantı koptu";
        co_await OfflineFallback(r);
        co_return;
    }

    co_await Until([this] { return client->MapLoaded; }, 60);
    // Measured from the latest command, so it covers the journey as well and, after a successful
    // .goto, the 1.5 seconds that Travel waits.
    r->loadSec = float(Engine::Time::Real() - _order.Time);
    if (client->MapLoaded)
        co_await Inspect(r);
    else
        r->Issue("harita 60 sn içinde yüklenmedi", MapResult::Broken);
    Collect(*r, before);
}

void ZelkMapSweep::Command(const std::string& text)
{
    // Stored before the text is sent; an answer that came in between would otherwise be missed.
    _order = {enterRooms, _npcEvents, _chatLines, Engine::Time::Real()};
    Chat(text);
}

/// Leaves a note when the server doesn't take the character there.
Routine ZelkMapSweep::Travel(MapResult* r)
{
    // These conditions read _order anew at each call, so after the second Command below they
    // measure against that one.
    const auto hasMoved = [this] { return enterRooms > _order.EnterRooms; };
    const auto isThere = [&] { return hasMoved() && client->SceneId == r->scene; };
    const auto isRefused = [this] {
        return std::ranges::any_of(ChatSince(_order.ChatLines),
                                   [](const auto& line) { return Base::Contains(line, "bulunamadı"); });
    };
    Command(Format(".goto {0}", r->scene));
    co_await Until([&] { return (isThere() && InWorld()) || isRefused(); }, 20);
    if (hasMoved()) {
        co_await Seconds(1.5);    // a rule of the game may send it on
        co_await Until([this] { return InWorld(); }, 20);
    }
    if (isThere())
        co_return;
    // Moved, but to another scene: the server has decided, so .fb isn't tried.
    if (hasMoved() && client->SceneId >= 0) {
        r->notes = Format("sunucu sahne {0}'e yönlendirdi (oyun kuralı) → çevrimdışı denetim", client->SceneId);
        co_return;
    }

    constexpr size_t longestReply = 70;
    // Has to be read before the next Command, which moves the starting point for chat lines.
    const std::string reply = FirstOf(ChatSince(_order.ChatLines), 3);
    Step(Format("  .goto olmadı ({0}) → .fb {1} force", reply, r->scene));
    Command(Format(".fb {0} force", r->scene));
    co_await Until([&] { return isThere() && InWorld(); }, 40);
    if (isThere())
        r->mode = ByDungeon;
    else
        r->notes = Format("sunucu ışınlamadı (.goto '{0}', .fb '{1}') → çevrimdışı denetim", Short(reply, longestReply),
                          Short(FirstOf(ChatSince(_order.ChatLines), 2), longestReply));
}

Routine ZelkMapSweep::Inspect(MapResult* r)
{
    // A different map is an issue but doesn't end the visit; the checks below go on with the map
    // that was loaded.
    if (!Base::EqualsIgnoreCase(client->MapName, r->map))
        r->Issue("yüklenen harita " + client->MapName + " ≠ " + r->map);
    co_await Until([this] { return InWorld(); }, 20);
    co_await Seconds(2.5);

    const Ref<Scene> scene = Scene::Named(client->MapName);
    // Comes first because the later checks rely on terrain, walkGrid and spawnWalkable, which it
    // sets.
    Ground(*r, scene);
    if (r->walkGrid && client->Self)
        co_await FindFooting(r);
    co_await WalkTest(r);
    CountNpcs(*r);
    r->Materials({scene}, client->WorldRoot());
    r->radar = RadarShown();
    if (!r->radar)
        r->Issue("radar (küçük harita) dokusu yok");
    // No camera is given, so the picture is that of the window, interface included.
    co_await Capture(r, Format("{0}.png", r->scene), {});

    if (r->mode == ByDungeon) {
        Chat(".fbleave");
        // Waits until he stands in another scene, so that the visit doesn't end with the dungeon
        // still around him.
        co_await Until([&] { return client->SceneId != r->scene && InWorld(); }, 20);
    }
}

float ZelkMapSweep::HeightAboveGround() const
{
    // Positive above the ground and negative below it. Self has to exist.
    return client->Self->MyNode().WorldPosition().Y - client->HeightAt(Here().X, Here().Y);
}

void ZelkMapSweep::Ground(MapResult& r, const Ref<Scene>& scene) const
{
    constexpr float fallenThrough = -5;
    FindLand(r, scene);
    if (!client->Self)
        return;
    r.spawnWalkable = client->IsWalkable(Here().X, Here().Y);
    r.groundDy = HeightAboveGround();
    r.onGround = std::abs(r.groundDy) < MostOffGround;
    // A difference of -3 is an ordinary issue, while -6 lies below fallenThrough and makes the map
    // broken.
    if (!r.onGround)
        r.Issue(Format("karakter zeminde değil (fark {0:0.0} m)", r.groundDy), r.groundDy < fallenThrough);
}

/// A game master arrives wherever the server likes, which is no fault of the map.
Routine ZelkMapSweep::FindFooting(MapResult* r)
{
    const Vec2 arrival = Here();
    if (r->spawnWalkable) {
        // Walkable but shut in. This is only noted, and he stays there for the walk test.
        if (client->InWalkPocket(arrival.X, arrival.Y))
            r->notes =
                Format("GM ışınlama noktası ({0:0},{1:0}) kapalı bir cepte → yol bulucu cepten çıkış", arrival.X, arrival.Y);
        co_return;
    }
    r->notes = Format("GM ışınlama noktası ({0:0},{1:0}) yürünemez", arrival.X, arrival.Y);
    const std::optional<Vec2> free = FreePointAround(arrival);
    if (!free)
        co_return r->Issue("haritada yürünebilir hücre bulunamadı");

    // A rise in setPos is taken as the sign that the teleport was carried out, so the count is
    // read before the command goes out.
    const int32_t before = setPos;
    Chat(Format(".tp {0:0.0} {1:0.0}", free->X, free->Y));
    co_await Until([&] { return setPos > before; }, 8);
    co_await Seconds(1.5);
    r->notes += Format(" → .tp ({0:0},{1:0})", free->X, free->Y);
    // Asked again from where he stands now, since the wait may have ended without a teleport.
    r->spawnWalkable = client->Self && client->IsWalkable(Here().X, Here().Y);
}

std::optional<Vec2> ZelkMapSweep::FreePointAround(Vec2 place) const
{
    constexpr float room = 3;
    // The point and four arms of 3 have to be walkable, so he isn't put into a gap one cell wide.
    constexpr Vec2 cross[] = {{0, 0}, {room, 0}, {-room, 0}, {0, room}, {0, -room}};
    // Rings from 4 to 396 in steps of 10°, the nearest first. The place itself is left out.
    for (float radius = 4; radius < 400; radius += 4)
        for (float angle = 0; angle < 360; angle += 10) {
            const Vec2 point = Around(place, radius, angle);
            if (std::ranges::all_of(cross, [&](Vec2 arm) { return client->IsWalkable(point.X + arm.X, point.Y + arm.Y); })
                && !client->InWalkPocket(point.X, point.Y))
                return point;
        }
    return std::nullopt;
}

bool ZelkMapSweep::RequestLeg(int32_t leg, std::string& lastWhy)
{
    constexpr float turnOfLegs = 150;
    for (const float distance : {5.f, 3.f, 8.f})
        for (float angle = 0; angle < 360; angle += 30) {
            // The second leg begins its search turned by 150°, so it doesn't simply repeat the
            // first direction. Leg 1 tries 150°, 180° and so on, round to 120°.
            const Vec2 point = Around(Here(), distance, turnOfLegs * float(leg) + angle);
            if (!client->IsWalkable(point.X, point.Y))
                continue;
            std::string why;
            if (Taken(client->RequestMoveTo(Game::Errand::Walk, {point.X, client->HeightAt(point.X, point.Y), point.Y}), why))
                return true;
            // Kept from the last refusal. If no point was walkable, the caller's own text stays.
            lastWhy = why;
        }
    return false;
}

Routine ZelkMapSweep::WalkTest(MapResult* r)
{
    constexpr double start = 0.3, longestLeg = 6;
    constexpr float leastWalked = 2;
    // Read after FindFooting, so a correction that belongs to its teleport isn't blamed on
    // walking.
    const int32_t before = setPos;
    std::string lastWhy = "yürünebilir komşu hücre yok";
    for (int32_t leg = 0; leg < 2 && client->Self; leg++) {
        const Vec2 origin = Here();
        if (!RequestLeg(leg, lastWhy))
            continue;
        // Gives the movement time to begin; asked at once, Moving() might still be false and the
        // leg would end with no distance.
        co_await Seconds(start);
        co_await Await([this] { return !client->Self || !client->Self->Moving(); }, longestLeg - start);
        if (client->Self) {
            r->walks++;
            // The straight line between start and end, not the length of the path: a detour of 7
            // to a point 5 away adds 5.
            r->walked += (Here() - origin).Length();
        }
    }
    // Lets late corrections from the server arrive before they are counted.
    co_await Seconds(0.4);

    r->setPos = setPos - before;
    if (client->Self && r->terrain && std::abs(HeightAboveGround()) > MostOffGround)
        r->Issue(Format("yürüdükten sonra zeminden {0:0.0} m", HeightAboveGround()));
    // With no leg at all the distance is 0 as well, so this case is tested first and isn't
    // reported as being stuck.
    if (r->walks == 0)
        r->Issue("yürüme komutu verilemedi (" + lastWhy + ")");
    else if (r->walked < leastWalked)
        r->Issue(Format("yürüme {0:0.0} m (takıldı)", r->walked));
    if (r->setPos > 0)
        r->Issue(Format("sunucu {0} kez konum düzeltti (SETPOS)", r->setPos));
}

void ZelkMapSweep::CountNpcs(MapResult& r) const
{
    constexpr size_t mostModels = 8;
    std::vector<uint32_t> missing;
    r.npcEvents = _npcEvents - _order.NpcEvents;
    for (const Npc& npc : Npcs()) {
        r.npcs++;
        r.monsters += npc->isMonster;
        r.capsules += !npc->hasModel;
        // Each model is listed once and at most eight of them, while capsules counts every such
        // NPC: twenty with model 7 and one with model 9 give 21 capsules and two listed models.
        if (!npc->hasModel && missing.size() < mostModels && std::ranges::find(missing, npc->artModelId) == missing.end())
            missing.push_back(npc->artModelId);
    }
    r.missingModels = List(missing, ",");
    if (r.capsules > 0)
        r.Issue(Format("{0} NPC modelsiz (kapsül; ArtModelID {1})", r.capsules, r.missingModels));
}

bool ZelkMapSweep::RadarShown() const
{
    const auto radar = Engine::FindAny<UI::ZelkRadarView>();
    if (!radar)
        return HasRadarPicture(client->MapName);
    // Refreshed first, so that the answer is about the present map and not the one shown before.
    radar->Refresh();
    return radar->HasMap();
}

// ---- without it

Routine ZelkMapSweep::OfflineFallback(MapResult* r)
{
    r->mode = "çevrimdışı (sunucu girişi yok)";
    // The map is already there, so it isn't loaded a second time; the checks of Offline are then
    // left out.
    if (client->MapLoaded && Base::EqualsIgnoreCase(client->MapName, r->map))
        r->notes += " (harita zaten yüklü)";
    else
        co_await Offline(r, Format("{0}.png", r->scene));
}

Routine ZelkMapSweep::Offline(MapResult* r, std::optional<std::string> file)
{
    const LogWatch::Seen before = _log.SoFar();
    const double start = Engine::Time::Real();
    Ref<Scene> scene;
    // The callback writes to a local of this routine, which stays alive while the load is awaited.
    // If it brings no scene, `scene` remains unset.
    co_await Icerik::ZelkIcerik::LoadMapScene(r->map, [&](Ref<Scene> loaded) { scene = loaded; });
    r->loadSec = float(Engine::Time::Real() - start);
    if (!scene) {
        const bool isKnown = Scene::Exists(r->map) || Icerik::ZelkIcerik::HasScene(r->map);
        r->Issue(isKnown ? "sahne yüklenemedi" : "sahne build'de yok", MapResult::Broken);
        co_return Collect(*r, before);
    }

    const Ref<Scene> active = Scene::Active();
    // Has to happen before Capture: RenderAlone hides the other scenes with terrain and spares the
    // active one.
    Scene::SetActive(scene);
    // The map's own cameras and listeners would otherwise work alongside those of the running
    // game.
    SwitchOffAll<Engine::Camera>(*scene);
    SwitchOffAll<Engine::AudioListener>(*scene);
    const Land land = FindLand(*r, scene);
    r->Materials({scene});
    r->radar = HasRadarPicture(r->map);
    if (!r->radar)
        r->Issue("radar dokusu yok");
    co_await Capture(r, file.value_or(r->map + ".png"), CameraOver(AimPoint(land)));

    // The earlier scene becomes active again before the visited one goes away.
    if (active)
        Scene::SetActive(active);
    scene->Unload();    // and the camera with it
    // The reference turns empty once the scene is gone. Waiting for that lets Collect count errors
    // from unloading too.
    co_await Engine::Until([&] { return !scene; });
    Collect(*r, before);
}

// ---- either way

Routine ZelkMapSweep::Capture(MapResult* r, std::string file, Ref<Engine::Camera> camera)
{
    namespace Graphics = Engine::Graphics;
    if (!Graphics::CanDraw()) {
        r->notes += (r->notes.empty() ? "" : "; ") + std::string("toplu kip: ekran görüntüsü yok");
        co_return;
    }
    co_await DrawnFrame();
    if (camera) {
        camera->Target = Graphics::Temporary({.Width = 960, .Height = 540});
        // Drawn on demand into a target of its own, so the result doesn't depend on the size of
        // the window.
        RenderAlone(*camera);
    }
    const auto picture = camera ? camera->Target : Graphics::WindowPicture();
    // Judged at full size, before the copy below shrinks it and blends neighbouring pixels.
    r->Pixels(picture->Read());

    const auto small = Graphics::Temporary({.Width = 480, .Height = 270, .DepthBits = 0});
    Graphics::Copy(picture, small);
    try {
        Base::Files::Write(ShotPath(file), small->Read().Png(false));
        // Set after the write, so shot stays empty when the file couldn't be saved; that is logged
        // as a step and doesn't become an issue of the map.
        r->shot = ShotPath(file);
    } catch (const Base::IoError& error) {
        Step(std::string("ekran kaydedilemedi: ") + error.what());
    }
}

void ZelkMapSweep::Collect(MapResult& r, const LogWatch::Seen& before) const
{
    constexpr size_t mostLines = 4;
    const LogWatch::Seen now = _log.SoFar();
    // The log counts for the whole run, so the difference belongs to this visit: 3 errors before
    // and 5 now give 2.
    r.errors = now.Errors - before.Errors;
    r.exceptions = now.Exceptions - before.Exceptions;
    // Begins after the lines that were already there and takes at most four, so fewer lines than
    // errors may be shown.
    r.errorLines = Base::Join(ErrorLines(now, before.Lines.size(), mostLines), " ‖ ");
    if (r.exceptions > 0)
        r.Issue(Format("{0} istisna", r.exceptions));
    if (r.errors > 0)
        r.Issue(Format("{0} günlük hatası", r.errors));
}

}
