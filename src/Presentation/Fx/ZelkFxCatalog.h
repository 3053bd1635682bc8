#pragma once

#include "Engine/Core/Math.h"
#include "Game/Icerik/ZelkIcerik.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

namespace Zelk::Engine {
class Template;
}

namespace Zelk::Fx {

/// How an effect is bound to who shows it.
enum class ZelkFxLink : int32_t {
    None,
    Full,                   // follows, and is stopped when the action ends
    OnlyCreate,             // stays where it began
    FullKeepAfterAction,    // follows, and runs to its own end
};
constexpr bool Follows(ZelkFxLink link) { return link == ZelkFxLink::Full || link == ZelkFxLink::FullKeepAfterAction; }

/// The effects of the game by their ids, and who shows them. Packaged as Zelk/FxCatalog, which tools/Effects makes.
class ZelkFxCatalog {
public:
    struct Entry {
        int32_t id = 0;
        std::string name;
        std::shared_ptr<Engine::Template> eskiTemplate;    // loaded with the catalog; else on demand:
        Icerik::ZelkIcerikRef templateRef;
        mutable std::shared_ptr<Engine::Template> fetched;    // by the reference, once it has come
        // For reports.
        float duration = 0;
        int32_t nodes = 0, particleSystems = 0, meshes = 0, maxParticles = 0;
        float radius = 0;

        bool HasTemplate() const { return eskiTemplate || Icerik::ZelkIcerik::IsSet(templateRef); }
        std::shared_ptr<Engine::Template> Template() const;    // null until it has come; asking starts the load

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("id", &Entry::id);
            visit("name", &Entry::name);
            visit("eskiTemplate", &Entry::eskiTemplate);
            visit("templateRef", &Entry::templateRef);
            visit("duration", &Entry::duration);
            visit("nodes", &Entry::nodes);
            visit("particleSystems", &Entry::particleSystems);
            visit("meshes", &Entry::meshes);
            visit("maxParticles", &Entry::maxParticles);
            visit("radius", &Entry::radius);
        }
    };
    struct AttackFx {
        std::string figure;
        int32_t attackId = 0;
        float attackDuration = 0;    // seconds
        int32_t effectId = 0;
        float time = 0;    // after the attack's start
        std::string bone;
        bool rootRelative = false;    // at the figure's feet instead of the bone
        ZelkFxLink link = ZelkFxLink::None;
        Engine::Vec3 offset;    // as the attacker faces

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("figure", &AttackFx::figure);
            visit("attackId", &AttackFx::attackId);
            visit("attackDuration", &AttackFx::attackDuration);
            visit("effectId", &AttackFx::effectId);
            visit("time", &AttackFx::time);
            visit("bone", &AttackFx::bone);
            visit("rootRelative", &AttackFx::rootRelative);
            visit("link", &AttackFx::link);
            visit("offset", &AttackFx::offset);
        }
    };
    struct UnitAttack {
        int32_t unit = 0, attackId = 0;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("unit", &UnitAttack::unit);
            visit("attackId", &UnitAttack::attackId);
        }
    };
    struct SkillFx {    // for tools
        int32_t rank = 0, skillId = 0, unlockLevel = 0;
        std::vector<int32_t> effectIds;
        std::vector<std::string> effectNames;
        std::string basis;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("rank", &SkillFx::rank);
            visit("skillId", &SkillFx::skillId);
            visit("unlockLevel", &SkillFx::unlockLevel);
            visit("effectIds", &SkillFx::effectIds);
            visit("effectNames", &SkillFx::effectNames);
            visit("basis", &SkillFx::basis);
        }
    };
    struct MapFx {
        std::string map;
        int32_t effectId = 0, count = 0;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("map", &MapFx::map);
            visit("effectId", &MapFx::effectId);
            visit("count", &MapFx::count);
        }
    };

    std::vector<Entry> entries;
    std::vector<AttackFx> attacks;
    std::vector<UnitAttack> units;
    std::vector<SkillFx> skills;
    std::vector<MapFx> mapEffects;
    std::string playerFigure = "C_ZhuJue_NanZhanShi_001";    // for classes without a figure
    int32_t playerHitFx = 12324, monsterHitFx = 55118;       // by who hits
    int32_t levelUpFx = 40348;
    float levelUpSeconds = 3;
    std::string playerHitBone = "Bip01", monsterHitBone = "Bip01";

    const Entry* Get(int32_t id) const;    // null: none
    std::vector<AttackFx> AttackEffects(std::string_view figure, int32_t attackId) const;
    int32_t AttackIdForUnit(uint32_t unit) const;    // -1: none

    using Figures = std::set<std::string>;
    /// Sorts the effects of attacks: those that only these classes' figures show, with the figures, and those that none of
    /// them shows. General effects and those of maps are in neither.
    void Siniflandir(const Figures& sinifFigurleri, const std::set<int32_t>& genel, std::map<int32_t, Figures>& sinifYalniz,
                     std::set<int32_t>& npcYalniz) const;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("entries", &ZelkFxCatalog::entries);
        visit("attacks", &ZelkFxCatalog::attacks);
        visit("units", &ZelkFxCatalog::units);
        visit("skills", &ZelkFxCatalog::skills);
        visit("mapEffects", &ZelkFxCatalog::mapEffects);
        visit("playerFigure", &ZelkFxCatalog::playerFigure);
        visit("playerHitFx", &ZelkFxCatalog::playerHitFx);
        visit("monsterHitFx", &ZelkFxCatalog::monsterHitFx);
        visit("levelUpFx", &ZelkFxCatalog::levelUpFx);
        visit("levelUpSeconds", &ZelkFxCatalog::levelUpSeconds);
        visit("playerHitBone", &ZelkFxCatalog::playerHitBone);
        visit("monsterHitBone", &ZelkFxCatalog::monsterHitBone);
    }

private:
    mutable std::unordered_map<int32_t, size_t> _byId;    // places in `entries`
    mutable size_t _indexed = 0;                          // how many there were then
};

}
