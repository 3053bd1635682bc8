#pragma once

#include "Game/Modules/ZelkRadarVip.h"
#include "UI/Hud/ZelkW5HudTaskMarks.h"
#include "UI/Hud/ZelkW5RadarObjs.h"
#include "UI/Map/MapProjection.h"
#include "UI/W5Kit/ZelkW5Follower.h"

#include <deque>

namespace Zelk::UI {

/// What moves or passes on the world map: who is around, the team, the places of quests, an enemy that was asked for. It only
/// draws; marks are hidden and used again.
class ZelkW5MapLive {
public:
    using Seen = ZelkW5RadarObjs::Seen;
    using Mark = ZelkW5RadarObjs::Mark;
    using TaskPoints = std::vector<ZelkW5HudTaskMarks::RadarTaskPoint>;
    using VipList = std::vector<Game::ZelkRadarVipInfo>;

    // Sizes on the legacy picture.
    static constexpr Vec2 DotPx{5, 5}, TaskPx{26, 26}, RelivePx{12, 12};
    static constexpr float TaskMarkPx = 9, FlashPx = 22;
    static constexpr float EnemySeconds = 60;
    static constexpr uint32_t ReliveTip = 18490;

    static std::unique_ptr<ZelkW5MapLive> Create(const Ref<Box>& map, const Ref<ZelkW5Tooltip>& tip);    // null without a map

    Ref<ZelkGameClient> Client;
    void Refresh(int32_t shown, int32_t own, float coverage, Vec2 player);    // scenes; the player's marker on the picture
    void SetEnemy(std::string name, int32_t scene, int32_t x, int32_t z);
    void ClearEnemy() { _enemy.reset(); }
    void OnVipsChanged(int32_t /*scene*/) { _vipsDirty = true; }
    void Dispose();

    /// On small maps they lie a pixel a metre from the upper left corner. None: off the picture.
    static std::optional<Vec2> RelivePoint(Vec2 world, const MapProjection& map);
    /// Where a mark stays on the picture, and how to turn its arrow: away from the player towards there, or the point itself.
    static std::pair<Vec2, float> Clamp(Vec2 point, const MapProjection& map, float markSize, Vec2 player, bool toPoint);
    static Vec2 ClampPoint(Vec2 world, const MapProjection& map) { return map.KeepInside(map.ToMap(world)); }

    // In place of the game, for tests.
    struct Flash {
        int32_t Scene = 0;    // of a quest's
        Vec2 At;
    };
    std::function<void(int32_t scene, bool hidePlayers, bool hideMonsters, bool hideNpcs, std::vector<Seen>& into)> Objects;
    std::function<void(int32_t shown, int32_t own, std::vector<Seen>& into)> Team;
    std::function<const TaskPoints*()> Tasks;
    std::function<const VipList*(int32_t scene)> Vips;
    std::function<std::optional<Flash>()> TeamFlash, TaskFlash;
    std::function<double()> Clock;

    // What is drawn.
    struct TaskMark {
        Ref<Box> rect, arrow;
        Ref<Image> ring, core;
        std::string name;
        bool far = false;
        std::optional<uint32_t> nameId;    // that its name was made of
    };
    struct RingMark {
        Ref<Box> rect;
        Ref<Image> ring;    // unset: it plays an animation instead
        std::string name;
        bool Shown() const { return rect && rect->MyNode().ActiveSelf(); }
    };
    struct HotMark {
        Ref<Box> rect;
        Ref<Image> image;
    };
    struct VipMark {
        Game::ZelkRadarVipInfo vip;
        Ref<Box> rect;
        Ref<Image> image;
        std::string picture, name;
        Vec2 picPx;
    };

    Ref<Box> ObjLayer, VipLayer, TeamLayer, ReliveLayer, TaskLayer, FlashLayer, EnemyLayer;
    size_t ObjShown = 0, VipShown = 0, TeamShown = 0, TeamFar = 0, ReliveShown = 0, TaskShown = 0, TaskFar = 0;
    RingMark TeamFlashMark, TaskFlashMark, EnemyMark;
    std::string ReliveTipText;

    bool TeamFlashShown() const { return TeamFlashMark.Shown(); }
    bool TaskFlashShown() const { return TaskFlashMark.Shown(); }
    bool EnemyShown() const { return EnemyMark.Shown(); }
    size_t Count(ZelkW5RadarObjs::Kind kind) const;
    size_t VipCount() const { return _vipMarks.size(); }

    // Null for one that isn't shown.
    const Mark* ObjAt(size_t i) const { return i < ObjShown ? _objMarks[i].get() : nullptr; }
    const Mark* TeamAt(size_t i) const { return i < TeamShown ? _teamMarks[i].get() : nullptr; }
    const Mark* ObjOf(uint32_t crid) const;
    const Mark* TeamOf(uint32_t crid) const;
    const TaskMark* TaskAt(size_t i) const { return i < TaskShown ? &_taskMarks[i] : nullptr; }
    const HotMark* ReliveAt(size_t i) const { return i < ReliveShown ? &_reliveMarks[i] : nullptr; }
    const VipMark* VipAt(size_t i) const { return i < VipCount() ? &_vipMarks[i] : nullptr; }

private:
    using Marks = std::vector<std::shared_ptr<Mark>>;
    struct Enemy {
        std::string Name;
        int32_t Scene;
        Vec2 At;
        double Until;
    };

    ZelkW5MapLive();
    double Now() const;
    void Put(Box& mark, Vec2 point) const;
    Mark& Show(Marks& pool, const Ref<Box>& layer, size_t index, const Seen& who, ZelkW5RadarObjs::Kind kind);
    void RefreshObjects(bool isOwnScene, bool hideNpcs);
    void RefreshVips(bool isOwnScene, bool hideNpcs);
    void RefreshTeam(int32_t own, Vec2 player);
    void RefreshRelive();
    void RefreshTasks(const TaskPoints* points, Vec2 player);
    void RefreshFlash(RingMark& mark, const char* name, std::optional<Flash> flash);
    void RefreshEnemy();
    void Pulse(const RingMark& mark) const;
    const VipList* VipsOfScene();

    // ZelkW5MapLive.Layout.cpp
    void AddTip(const Ref<Image>& image, std::function<std::string()> text) const;
    std::shared_ptr<Mark> NewMark(const Ref<Box>& layer, size_t index) const;
    void BuildVips(const VipList* list);
    void AddReliveMark();
    void AddTaskMark();
    void BuildRing(RingMark& mark, const char* name, const Ref<Box>& layer, const Color& color) const;
    void BuildEnemy();

    Ref<Box> _mapRect;
    Ref<ZelkW5Tooltip> _tip;
    std::shared_ptr<Sprite> _bossPicture;
    MapProjection _map;       // as of this refresh
    int32_t _shown = -1;      // as of this refresh
    bool _resized = false;    // as of this refresh
    std::vector<Seen> _seen;

    Marks _objMarks, _teamMarks;
    std::deque<TaskMark> _taskMarks;    // their tooltips know where they are
    std::vector<HotMark> _reliveMarks;
    std::vector<VipMark> _vipMarks;
    std::optional<Enemy> _enemy;

    ZelkW5Follower<Game::ZelkRadarVip> _vipModule;
    std::tuple<int32_t, const VipList*, size_t> _vipsBuiltOf;    // scene, list and its length
    bool _vipsDirty = true, _disposed = false;
};

}
