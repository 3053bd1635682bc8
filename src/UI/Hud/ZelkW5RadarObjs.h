/*
 * Declares a radar layer that sorts players, NPCs and team members into kinds and shows them as
 * keyed marks. EachInView and EachTeammate report whom they find through one callback type, whose
 * parameters match those of Put; Collect and CollectTeam take a list of Seen to fill instead. The
 * rules that decide a kind are static and work on plain values, so they can be tried without a
 * scene. What is found out about a unit or player is cached by number in _known.
 */
#pragma once

#include <memory>
#include <vector>

#include "Base/NumberMap.h"
#include "UI/Hud/ZelkW5RadarLayer.h"

namespace Zelk::Game {
class ZelkAvatar;
class ZelkNpc;
}

namespace Zelk::Social {
struct ZelkTeamMember;
}

namespace Zelk::UI {

/// Everybody around the player as dots on the radar. The world map lists and draws them by the same rules.
class ZelkW5RadarObjs : public ZelkW5RadarLayer {
public:
    enum class Kind : int32_t { None, Stranger, Friend, Enemy, Monster, Boss, Npc, Shop, Mine, Teammate, TeammateFar, Relive };

    static constexpr uint32_t ReliveTip = 18490;
    static constexpr float ClassifySeconds = 0.5f;
    // A crid has 32 bits, so a key that is merely a widened crid can't equal this value.
    static constexpr uint64_t NoKey = UINT64_MAX;
    // ZelkW5RadarVips paints its dots with Red and Yellow too, so a change here recolours them as
    // well.
    static const Color White, Blue, Red, Yellow, LightGreen;

    struct Mark {
        Ref<Box> rect, arrow;
        Ref<Image> edge, core, ring, boss;    // the edge takes the pointer
        Kind kind = Kind::None;
        std::string name;
        uint32_t crid = 0;
        Ref<Game::ZelkNpc> npc;
        uint64_t key = NoKey;    // a mark stays with whom it shows
        Vec2 at;
        bool shown = false;
    };
    struct Seen {
        Kind kind = Kind::None;
        uint32_t crid = 0;
        Ref<Game::ZelkNpc> npc;
        Vec2 pos;
        std::string name;
    };

    static inline Ref<ZelkW5RadarObjs> Instance;
    static inline std::function<int32_t()> SceneHook;    // for tests
    static Ref<ZelkW5RadarObjs> Build(const Ref<ZelkW5HudRadar>& hud);

    // Who gets which mark.
    static Vec2 Offset(Vec2 world, Vec2 centre, float viewMeters, float diameter, bool& inside);
    static Kind UnitKind(bool monster, bool dead, bool pet, bool ghost, bool radarVip, int32_t radarIcon, int32_t bossType,
                         bool hideMonsters, bool hideNpcs);
    static Kind PlayerKind(bool teammate, bool hidden, bool dead, bool isFriend, bool enemy, bool hidePlayers);
    static bool IsMonster(const Ref<Game::ZelkNpc>& npc);
    void Collect(int32_t scene, bool hidePlayers, bool hideMonsters, bool hideNpcs, std::vector<Seen>& into);
    void CollectTeam(int32_t shown, int32_t own, std::vector<Seen>& into) const;    // scenes

    // How it looks.
    static std::shared_ptr<Mark> NewMark(const Ref<Box>& layer, const std::shared_ptr<Sprite>& bossSprite, int32_t index);
    static void StyleMark(Mark& mark, Kind kind, float scale, const std::shared_ptr<Sprite>& bossSprite);

    std::vector<std::shared_ptr<Mark>> Marks;    // those in use come first
    int32_t Shown = 0, PlayerSelects = 0;
    std::shared_ptr<Mark> MarkOf(uint32_t crid) const;
    int32_t Count(Kind kind) const;
    void Click(const Mark& mark);
    void ClickForTest(const Mark& mark) { Click(mark); }

    void LateUpdate() override;

private:
    /// What is costly to find out, and seldom changes.
    struct Known {
        // Lies far more than ClassifySeconds before any time counted from zero.
        double At = -10;
        Ref<Game::ZelkNpc> Npc;
        int32_t Boss = -1;
        bool Vip = false, Member = false, Friend = false, Enemy = false;
    };
    struct Hiding {
        // These have no default values: set all three, or a plain local Hiding holds indeterminate
        // flags.
        bool Players, Monsters, Npcs;
    };
    using Visit = std::function<void(Kind kind, uint64_t key, uint32_t crid, const Ref<Game::ZelkNpc>& npc, Vec2 pos,
                                     std::string_view name)>;

    // The visitor gets the name as a view; whoever keeps it has to copy it, as the strings in Mark
    // and Seen do.
    void EachInView(int32_t scene, Hiding hiding, const Visit& visit);
    void EachTeammate(int32_t shown, int32_t own, const Visit& visit) const;
    const Known& Unit(uint32_t crid, const Node& node, int32_t scene);
    const Known& Player(uint32_t crid, const Game::ZelkAvatar& avatar);
    void Put(Kind kind, uint64_t key, uint32_t crid, const Ref<Game::ZelkNpc>& npc, Vec2 pos, std::string_view name);
    // Marks holds pointers, so the returned reference stays good when the vector grows.
    Mark& Take(uint64_t key);

    Ref<ZelkGameClient> _client;
    std::shared_ptr<Sprite> _bossSprite;
    Base::NumberMap<Known> _known;
    RadarDisc _disc;
    size_t _used = 0;
    std::vector<Vec2> _relivePoints;
    // Empty stands for no scene at all, which keeps it apart from any scene number, -1 included.
    std::optional<int32_t> _reliveScene;
    std::string _reliveText;
};

}
