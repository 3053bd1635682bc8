/*
 * Declares the rules that turn plain facts about a unit into the answer whether a skill may be
 * aimed at it. Unit carries the facts and Result the answer, along with the text for a refusal.
 * PlayerPara holds what is needed to place another player; PlayerRelation makes a Rel of it, which
 * the caller puts into Unit::rel before it asks Resolve.
 */
#pragma once

#include "Features/Skills/ZelkSkillDef.h"

#include <optional>

/// At whom a skill may be aimed: rules over plain facts, which ZelkSkills gathers.
namespace Zelk::Skills::ZelkSkillTarget {

enum class Rel { Allied, Neutral, Opposed, Self };
enum class Kind { None, Monster, Summon, Player, Other };
enum class Outcome { NoTarget, Target, Self, Reject };
enum class Click { Select, Attack, Nothing };

constexpr int32_t ReliveSkill = 1001309, SkillTypeRelive = 12, PvpReliveScene = 147, CampScene = 147;
constexpr uint32_t AbnormityInvincible = 4;
constexpr uint32_t TextCannotUseToAim = 26774, TextCannotUseToNormal = 25719, TextNeedTarget = 15324, TextTargetProtect = 16087,
                   TextPvpRelive = 94777;
constexpr uint32_t CapEnemy = ZelkSkillDef::CapEnemyMonster;    // the other bits are those of ZelkSkillDef

struct Unit {
    Kind kind = Kind::None;
    uint32_t crid = 0;
    bool dead = false;
    Rel rel = Rel::Allied;
    bool protect = false;    // as a novice
    bool isSelf = false;
    bool lawmanOrGuard = false;
    bool noHit = false;
};

// A default Result means NoTarget without any text; ZelkSkills::Use relies on this for skills that
// need no aim.
struct Result {
    Outcome outcome = Outcome::NoTarget;
    uint32_t textId = 0;    // what the player is told; 0: nothing
    std::string why = {};

    std::string ToString() const;
};

struct PlayerPara {
    uint16_t selfMode = 1, targetMode = 1;
    bool selfSafe = false, targetSafe = false;
    int32_t selfLevel = 0, targetLevel = 0;
    float minLevel = 0;
    bool sameTeam = false, sameHome = false, sameArmy = false;    // team, faction, family
    bool targetFlying = false, targetInvincible = false;
    // Empty where the scene has no rule of its own about the two players.
    std::optional<Rel> sceneRule = {};
};

Result Resolve(const ZelkSkillDef* def, int32_t skillId, const Unit& unit, int32_t scene, bool selfFlying);
bool CanAttack(const ZelkSkillDef& def, const Unit& unit, bool selfFlying, bool& related);    // related: the relation decided
bool CanUseSkillToOther(uint32_t caps, Rel rel, Kind kind);
Rel PlayerRelation(const PlayerPara& para, bool& protect);
uint32_t FailText(std::optional<Rel> rel);

inline Click UnitClick(bool wasSelected, bool attackable)
{
    // A first click selects, whatever the unit is. With wasSelected true, an attackable unit gives
    // Attack and any other gives Nothing.
    return !wasSelected ? Click::Select : attackable ? Click::Attack : Click::Nothing;
}
inline constexpr auto PlayerClick = UnitClick, MonsterClick = UnitClick;
int32_t DoubleClickSlot(int32_t profession);
inline bool DoubleClickUsesSkill(bool monster, bool dead, bool evil) { return monster && !dead && evil; }

}
