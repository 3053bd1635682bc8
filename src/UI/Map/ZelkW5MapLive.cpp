/*
 * Draws the marks of the world map that change: creatures, VIPs, teammates, relive points, quest
 * places, flashing rings and an enemy asked for. Refresh first stores the projection, the scene
 * and whether the picture changed size; the later steps read these, so they must follow. Objects,
 * teammates, relive points and quests use pools in which the first marks are in use and the rest
 * hidden, with a shown counter as the border. VIP marks are built as a whole when their source
 * changes and otherwise only moved. Data comes from the function hooks where set, else from the
 * running game.
 */
#include "UI/Map/ZelkW5MapLive.h"

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Features/Combat/ZelkRelivePoints.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Kind = ZelkW5RadarObjs::Kind;
using Settings::ZelkSettings::GetBool;

namespace {

constexpr float FarTeammateSize = 14, PulseSeconds = 0.8f;

/// Those from `used` on that were shown before.
void HideRest(const std::vector<std::shared_ptr<ZelkW5RadarObjs::Mark>>& pool, size_t used, size_t before)
{
    // Marks from `before` on are hidden already. With 3 used and 5 before, marks 3 and 4 are
    // hidden; with more used than before, nothing happens. The kind stays, so Show needn't style a
    // mark that comes back as the same kind.
    for (size_t i = used; i < before; i++) {
        pool[i]->rect->SetActive(false);
        pool[i]->crid = 0;
        pool[i]->npc = nullptr;
    }
}

const ZelkW5RadarObjs::Mark* FindMark(const std::vector<std::shared_ptr<ZelkW5RadarObjs::Mark>>& pool, size_t used, uint32_t crid)
{
    // Leftovers from `used` on must not be found; their crid is 0, so a search for 0 could
    // otherwise hit one.
    for (size_t i = 0; i < used; i++)
        if (pool[i]->crid == crid)
            return pool[i].get();
    return nullptr;
}

std::optional<ZelkW5MapLive::Flash> HudTaskFlash()
{
    const auto& marks = ZelkW5HudTaskMarks::Instance;
    return marks && marks->TaskFlashOn() ? std::optional(ZelkW5MapLive::Flash{marks->TaskFlashScene, marks->TaskFlashAt()})
                                         : std::nullopt;
}

std::optional<ZelkW5MapLive::Flash> HudTeamFlash()
{
    const auto& radar = ZelkW5HudRadar::Instance;
    // Scene stays 0 and isn't looked at: Refresh asks for the team's flash only while the player's
    // own scene is shown.
    return radar && radar->TeamFlashOn() ? std::optional(ZelkW5MapLive::Flash{.At = radar->TeamFlashAt()}) : std::nullopt;
}

}

// The first function finds the module, the second subscribes to it and hands the subscription
// back. Both hold `this`, so the object must stay at its address.
ZelkW5MapLive::ZelkW5MapLive()
    : _vipModule([this] { return _disposed ? nullptr : Systems::Running<Game::ZelkRadarVip>(); },
                 [this](Game::ZelkRadarVip& module) {
                     // Changes made before the subscription went unheard, so the marks are built
                     // anew.
                     _vipsDirty = true;
                     return module.VipsChanged.Subscribe([this](int32_t scene) { OnVipsChanged(scene); });
                 })
{}

void ZelkW5MapLive::Dispose()
{
    _vipModule.Leave();
    // From here on the lookup yields null, so a later Refresh can't take up the module again.
    _disposed = true;
}

double ZelkW5MapLive::Now() const { return Clock ? Clock() : Engine::Time::Real(); }

size_t ZelkW5MapLive::Count(Kind kind) const
{
    // Hidden marks keep their last kind, so only the first ObjShown may be counted.
    return size_t(std::count_if(_objMarks.begin(), _objMarks.begin() + ptrdiff_t(ObjShown),
                                [&](const auto& mark) { return mark->kind == kind; }));
}

const ZelkW5MapLive::Mark* ZelkW5MapLive::ObjOf(uint32_t crid) const { return FindMark(_objMarks, ObjShown, crid); }
const ZelkW5MapLive::Mark* ZelkW5MapLive::TeamOf(uint32_t crid) const { return FindMark(_teamMarks, TeamShown, crid); }

// ---- places

std::optional<Vec2> ZelkW5MapLive::RelivePoint(Vec2 world, const MapProjection& map)
{
    // From a coverage of 511 up the usual projection holds. Below it a metre is one legacy pixel:
    // with coverage 256 and scale 1, world (10, 250) gives (10, -6) plus the height, so 10 from
    // the left edge and 6 under the upper one.
    constexpr float small = 511;
    const Vec2 point =
        map.Coverage >= small ? map.ToMap(world) : Vec2{world.X, world.Y - map.Coverage} * map.MarkScale() + Vec2{0, map.Size.Y};
    return map.Overlaps(point, RelivePx) ? std::optional(point) : std::nullopt;
}

std::pair<Vec2, float> ZelkW5MapLive::Clamp(Vec2 point, const MapProjection& map, float markSize, Vec2 player, bool toPoint)
{
    const Vec2 inside = map.KeepInside(point, markSize);
    // With `toPoint` the arrow aims at the real place, without it at the spot where the mark was
    // kept. The angles differ once clamping moves the point off the line from the player.
    return {inside, MapProjection::ArrowAngle(player, toPoint ? point : inside)};
}

/// Marks are anchored in the middle of their layers.
void ZelkW5MapLive::Put(Box& mark, Vec2 point) const
{
    // Map points count from a corner, positions from the middle: on a 512 by 512 picture (512,
    // 256) becomes (256, 0). A mark that hasn't moved is left alone.
    if (const Vec2 place = point - _map.Size / 2; place != mark.Position())
        mark.SetPosition(place);
    if (!mark.MyNode().ActiveSelf())
        mark.SetActive(true);
}

// ---- a frame

void ZelkW5MapLive::Refresh(int32_t shown, int32_t own, float coverage, Vec2 player)
{
    if (!_mapRect)
        return;
    // Compares with the size of the refresh before, so it must come before _map is replaced.
    _resized = _map.Size != _mapRect->Size();
    _map = {coverage, _mapRect->Size()};
    _shown = shown;
    const bool isOwnScene = _map.Valid() && shown == own, hideNpcs = GetBool("ui_HideNPCRadarMark");
    // Show styles a mark only when its kind changes, so without this the others would keep the old
    // scale. Hidden marks are included, as they may be used again.
    if (_resized)
        for (const Marks* pool : {&_objMarks, &_teamMarks})
            for (const auto& mark : *pool)
                ZelkW5RadarObjs::StyleMark(*mark, mark->kind, _map.MarkScale(), _bossPicture);

    RefreshObjects(isOwnScene, hideNpcs);
    RefreshVips(isOwnScene, hideNpcs);
    RefreshTeam(own, player);
    RefreshRelive();

    const TaskPoints* tasks = nullptr;
    if (isOwnScene && GetBool("ui_ShowMapTaskNPC"))
        tasks = Tasks ? Tasks() : ZelkW5HudTaskMarks::Instance ? &ZelkW5HudTaskMarks::Instance->RadarTasks() : nullptr;
    // Null is passed on too: it hides the quest marks of the refresh before.
    RefreshTasks(tasks, player);
    // A quest's flash needs a list of quest places that isn't empty, and must belong to the shown
    // scene.
    const auto taskFlash = !tasks || tasks->empty() ? std::nullopt : TaskFlash ? TaskFlash() : HudTaskFlash();
    RefreshFlash(TaskFlashMark, "GorevFlasi", taskFlash && taskFlash->Scene == shown ? taskFlash : std::nullopt);
    RefreshFlash(TeamFlashMark, "TakimHedefi", !isOwnScene ? std::nullopt : TeamFlash ? TeamFlash() : HudTeamFlash());
    RefreshEnemy();
}

ZelkW5MapLive::Mark& ZelkW5MapLive::Show(Marks& pool, const Ref<Box>& layer, size_t index, const Seen& who, Kind kind)
{
    // Callers count up from 0, so the index is at most one past the end and one new mark is
    // enough.
    if (index == pool.size())
        pool.push_back(NewMark(layer, index));
    Mark& mark = *pool[index];
    if (mark.kind != kind)
        ZelkW5RadarObjs::StyleMark(mark, kind, _map.MarkScale(), _bossPicture);
    mark.crid = who.crid;
    mark.npc = who.npc;
    if (mark.name != who.name)
        mark.name = who.name;
    return mark;
}

void ZelkW5MapLive::RefreshObjects(bool isOwnScene, bool hideNpcs)
{
    const bool hidePlayers = GetBool("ui_HidePlayerRadarMark"), hideMonsters = GetBool("ui_HideMonsterRadarMark");
    _seen.clear();
    if (isOwnScene && Objects)
        Objects(_shown, hidePlayers, hideMonsters, hideNpcs, _seen);
    else if (isOwnScene && ZelkW5RadarObjs::Instance)
        ZelkW5RadarObjs::Instance->Collect(_shown, hidePlayers, hideMonsters, hideNpcs, _seen);

    // Counting starts over, but HideRest needs the old number to know which marks were left
    // showing.
    const size_t before = std::exchange(ObjShown, 0);
    for (const Seen& who : _seen)
        if (const Vec2 point = _map.ToMap(who.pos); who.kind != Kind::None && _map.Overlaps(point, DotPx))
            Put(*Show(_objMarks, ObjLayer, ObjShown++, who, who.kind).rect, point);
    HideRest(_objMarks, ObjShown, before);
}

void ZelkW5MapLive::RefreshTeam(int32_t own, Vec2 player)
{
    _seen.clear();
    if (_map.Valid() && Team)
        Team(_shown, own, _seen);
    else if (_map.Valid() && ZelkW5RadarObjs::Instance)
        ZelkW5RadarObjs::Instance->CollectTeam(_shown, own, _seen);

    const size_t before = std::exchange(TeamShown, 0);
    TeamFar = 0;
    for (const Seen& who : _seen) {
        Vec2 point = _map.ToMap(who.pos);
        // Unlike an object off the picture, a teammate there isn't dropped but drawn as the far
        // kind at the edge.
        const bool isFar = !_map.Overlaps(point, DotPx);
        const Mark& mark = Show(_teamMarks, TeamLayer, TeamShown++, who, isFar ? Kind::TeammateFar : Kind::Teammate);
        if (isFar) {
            const auto [edge, angle] = Clamp(point, _map, FarTeammateSize, player, /*toPoint*/ false);
            point = edge;
            mark.arrow->Turn(angle);
            TeamFar++;
        }
        Put(*mark.rect, point);
    }
    HideRest(_teamMarks, TeamShown, before);
}

const ZelkW5MapLive::VipList* ZelkW5MapLive::VipsOfScene()
{
    if (Vips)
        return Vips(_shown);
    const Game::ZelkRadarVip* module = _vipModule.Now();
    return module && module->Vips.contains(_shown) ? &module->Vips.at(_shown) : nullptr;
}

void ZelkW5MapLive::RefreshVips(bool isOwnScene, bool hideNpcs)
{
    const VipList* list = _map.Valid() ? VipsOfScene() : nullptr;
    // A new scene, list or length is noticed here. A change of the same length within the same
    // list shows only through _vipsDirty.
    const std::tuple source(_shown, list, list ? list->size() : 0);
    const bool isOther = std::exchange(_vipsBuiltOf, source) != source;
    // The exchange stands first so that the flag is cleared even when another reason calls for
    // building. Further back it could be skipped, and the next refresh would build again for
    // nothing.
    if (std::exchange(_vipsDirty, false) || isOther || _resized)
        BuildVips(list);

    VipShown = 0;
    for (const VipMark& mark : _vipMarks) {
        // In the player's own scene an NPC that the client finds gives its present position;
        // otherwise the place in the list serves.
        const Ref<Game::ZelkNpc> inView = isOwnScene && Client ? Client->FindNpc(uint32_t(mark.vip.Erid)) : nullptr;
        const Vec2 point = _map.ToMap(inView ? inView->Pos2() : Vec2{mark.vip.X, mark.vip.Z});
        if (hideNpcs || !_map.Overlaps(point, mark.picPx)) {
            mark.rect->SetActive(false);
            continue;
        }
        Put(*mark.rect, point);
        VipShown++;
    }
}

void ZelkW5MapLive::RefreshRelive()
{
    ReliveShown = 0;
    if (_map.Valid())
        for (const Vec2& place : Zelk::World::ZelkRelivePoints::ForScene(_shown))
            if (const auto point = RelivePoint(place, _map)) {
                if (ReliveShown == _reliveMarks.size())
                    AddReliveMark();
                Box& rect = *_reliveMarks[ReliveShown++].rect;
                // Set each time, since a mark used again may date from another picture size.
                rect.SetSize(RelivePx * _map.MarkScale());
                Put(rect, *point);
            }
    for (size_t i = ReliveShown; i < _reliveMarks.size(); i++)
        _reliveMarks[i].rect->SetActive(false);
}

void ZelkW5MapLive::RefreshTasks(const TaskPoints* points, Vec2 player)
{
    // Rounded to whole pixels: at scale 1.2 the side is 10.8, so 11.
    const float side = float(Base::RoundToInt(TaskMarkPx * _map.MarkScale()));
    TaskShown = TaskFar = 0;
    for (size_t i = 0; points && i < points->size(); i++) {
        const ZelkW5HudTaskMarks::RadarTaskPoint& task = (*points)[i];
        if (task.Scene != _shown)
            continue;
        if (TaskShown == _taskMarks.size())
            AddTaskMark();
        TaskMark& mark = _taskMarks[TaskShown++];
        // A ready name drops the id, so a later task with an id looks its text up even if the mark
        // had that id before. Otherwise the text is looked up only when the id changes.
        if (task.Name) {
            mark.name = *task.Name;
            mark.nameId.reset();
        } else if (std::exchange(mark.nameId, task.NameId) != task.NameId) {
            mark.name = ZelkW5Wording::Text(task.NameId).Shown();
        }

        const Vec2 point = _map.ToMap({task.X, task.Z});
        const auto [place, angle] = Clamp(point, _map, side, player, /*toPoint*/ true);
        // Tests the point before clamping; the clamped one wouldn't tell that the place is off the
        // picture.
        mark.far = !_map.Overlaps(point, TaskPx);
        mark.rect->SetSize({side, side});
        mark.arrow->SetActive(mark.far);
        mark.core->SetEnabled(!mark.far);
        mark.ring->SetAlpha(mark.far ? 0 : 1);
        if (mark.far)
            mark.arrow->Turn(angle);
        Put(*mark.rect, place);
        TaskFar += mark.far;
    }
    for (size_t i = TaskShown; i < _taskMarks.size(); i++)
        _taskMarks[i].rect->SetActive(false);
}

// ---- rings

void ZelkW5MapLive::Pulse(const RingMark& mark) const
{
    // The phase climbs from 0 towards 1 and starts over after 0.8 seconds. At 2.0 seconds there
    // are 2.5 beats, so phase 0.5: scale 1.025 and alpha 0.75.
    const float beats = float(Now() / PulseSeconds), phase = beats - std::floor(beats);
    mark.rect->SetScale(0.85f + 0.35f * phase);
    mark.ring->SetAlpha(1 - 0.5f * phase);
}

void ZelkW5MapLive::RefreshFlash(RingMark& mark, const char* name, std::optional<Flash> flash)
{
    // The ring is built at its first flash. Until then rect is unset, which is why it is tested
    // again below.
    if (flash && !mark.rect)
        BuildRing(mark, name, FlashLayer, ZelkW5Ui::Th().goldHi);
    if (mark.rect)
        mark.rect->SetActive(flash.has_value());
    if (!flash)
        return;
    Put(*mark.rect, ClampPoint(flash->At, _map));
    Pulse(mark);
}

void ZelkW5MapLive::SetEnemy(std::string name, int32_t scene, int32_t x, int32_t z)
{
    // Another call replaces the enemy and starts the 60 seconds anew.
    _enemy = {std::move(name), scene, {float(x), float(z)}, Now() + EnemySeconds};
}

void ZelkW5MapLive::RefreshEnemy()
{
    // Running out only hides the mark; _enemy stays until it is replaced or cleared. Coming back
    // to its scene in time shows it again. Off the picture it is hidden, not kept at the edge like
    // a flash.
    const bool isShown =
        _enemy && Now() < _enemy->Until && _enemy->Scene == _shown && _map.Overlaps(_map.ToMap(_enemy->At), TaskPx);
    if (isShown && !EnemyMark.rect)
        BuildEnemy();
    if (EnemyMark.rect)
        EnemyMark.rect->SetActive(isShown);
    if (!isShown)
        return;
    EnemyMark.name = _enemy->Name;
    Put(*EnemyMark.rect, _map.ToMap(_enemy->At));
    if (EnemyMark.ring)
        Pulse(EnemyMark);
}

}
