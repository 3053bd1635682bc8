#pragma once

#include "GameData/Skills/BulletTable.h"
#include "GameData/Tables/RoleSkillTable.h"
#include "GameData/Tables/SkillTables.h"
#include "GameData/Tables/StateListTable.h"
#include "GameData/Tables/SubEffectTable.h"

#include <memory>
#include <mutex>

namespace Zelk::GameData::Skills {

class FigureAttackTimes;

/// A place in a class's skill window.
struct RoleSkillSlot {
    static constexpr int32_t SlotsOfAPage = 16;

    int32_t Slot = 0;
    const Tables::RoleSkillRow* Row = nullptr;    // always there
    const Tables::SkillDef* Skill = nullptr;      // null for an empty place and for an unknown skill

    uint32_t SkillId() const { return Row->SkillId; }
    bool IsListedByClient() const { return SkillId() != Tables::SkillLimits::None; }
    bool HasSkill() const { return Skill != nullptr; }
    int32_t NeedLevel() const { return Row->NeedLevel; }
    int32_t MaxLevel() const { return Row->MaxLevel; }
    int32_t UiPosition() const { return Slot % SlotsOfAPage + Row->Page * SlotsOfAPage; }
    std::string ToString() const;
};

/// A damage of an attack, and when it comes.
struct SkillDamageStep {
    uint32_t Id = 0;
    float DelayRatio = 0;
    const Tables::SkillDamageDef* Def = nullptr;    // null when the damage is unknown

    std::string ToString() const;
};

/// What learning a level costs.
struct SkillLearnCost {
    uint32_t Money = 0;
    uint32_t Exp = 0;
    uint32_t Point = 0;
    uint32_t BookId = 0;

    bool operator==(const SkillLearnCost&) const = default;
    std::string ToString() const;
};

/// Everything the rules say about a character's skills, from one place. Levels count from 0 here; -1 is "not learned".
/// What is unknown gives null, nothing or 0. Safe from any thread.
class SkillCatalog {
public:
    static constexpr int32_t SlotCount = 78;
    static constexpr int32_t NaturalSlotCount = 64;    // the first ones; behind them:
    static constexpr int32_t CloseSkillSlot = 64;
    static constexpr int32_t CastSkillSlot = 65;
    static constexpr int32_t OnHorseRunSlot = 66;
    static constexpr int32_t DefaultEverySkillUpdateNeedLevel = 2;

    /// Sub-effects, states and bullets may be missing.
    static SkillCatalog Load(const std::filesystem::path& tablesDir,
                             const std::optional<std::filesystem::path>& bulletIdxPath = {});
    SkillCatalog(GameData::Tables::SkillTables tables, GameData::Tables::RoleSkillTable roleSkills,
                 std::optional<GameData::Tables::SubEffectTable> subEffects = {},
                 std::optional<GameData::Tables::StateListTable> states = {}, std::optional<BulletTable> bullets = {});
    SkillCatalog(SkillCatalog&&) = default;    // slots and steps point into the tables: there are no copies

    GameData::Tables::SkillTables Tables;
    GameData::Tables::RoleSkillTable RoleSkillTable;
    std::optional<GameData::Tables::SubEffectTable> SubEffects;
    std::optional<GameData::Tables::StateListTable> States;
    std::optional<BulletTable> Bullets;

    const std::vector<RoleSkillSlot>& RoleSkills(int32_t role) const;    // of its first run of rows; always the same list

    const GameData::Tables::SkillDef* Skill(int32_t skillId) const { return Tables.FindSkill(skillId); }
    int32_t LevelCount(int32_t skillId) const;
    const GameData::Tables::SkillUnitDef* Unit(int32_t skillId, int32_t level) const;
    const GameData::Tables::SkillAttackDef* Attack(const GameData::Tables::SkillUnitDef* unit, int32_t weaponState) const;
    const GameData::Tables::SkillAttackDef* Attack(uint32_t unitId, int32_t weaponState) const;
    std::vector<SkillDamageStep> Damages(const GameData::Tables::SkillAttackDef* attack) const;
    std::vector<SkillDamageStep> Damages(uint32_t attackId) const { return Damages(Tables.FindAttack(attackId)); }

    std::optional<float> CoolDown(int32_t skillId, int32_t level) const;
    std::optional<float> MpCost(int32_t skillId, int32_t level, int32_t weaponState) const;
    std::optional<SkillLearnCost> LearnCost(int32_t skillId, int32_t newLevel, float costScale) const;
    static int32_t RequiredCharLevel(const RoleSkillSlot& slot, int32_t currentLevel, int32_t everySkillUpdateNeedLevel);
    static float AttackTime(const GameData::Tables::SkillAttackDef& attack, const FigureAttackTimes* figure);

    const BulletDef* Bullet(const GameData::Tables::SkillDamageDef* damage) const;
    const GameData::Tables::StateRow* State(const GameData::Tables::SkillDamageDef* damage) const;
    const GameData::Tables::SubEffectRow* SubEffect(const GameData::Tables::SkillSubEffectRef& r) const;

private:
    struct Roles {
        std::mutex Lock;
        std::unordered_map<int32_t, std::vector<RoleSkillSlot>> Slots;
    };

    std::vector<RoleSkillSlot> MakeSlots(int32_t role) const;

    std::unique_ptr<Roles> _roles = std::make_unique<Roles>();
};

}
