/*
 * Plain records for skills, their levels, bullets, icons and states, along with the small rules
 * that derive an answer from them. ZelkSkillDataFile holds what belongs to one profession and
 * ZelkStateTableFile a table of states; both use the same state and icon rows. The initial values
 * matter, since parsing leaves them in place for keys that a file lacks. Pointers handed out by
 * Level, and those that ZelkSkillDb keeps, lead into these vectors, which must not change
 * afterwards.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// What the files of skills and states hold. The members have the names of their keys.
namespace Zelk::Skills {

struct ZelkSkillDamageRow {
    int32_t id = 0;
    float delay = 0;    // share of the action's time
    // A bullet or state of -1 means none.
    int32_t bullet = -1, state = -1, stateLevel = 0;
    float effectTime = 0;
    int32_t calcType = 0;    // 0: the server reports no damage for it
    int32_t attackType = 0;
};

struct ZelkSkillLevel {
    static constexpr int32_t FigureDefaultAttack = 21;

    int32_t level = 0;
    int32_t unit = 0;    // the server's id of the skill at this level
    int32_t nameId = 0;
    std::string name, info, effectInfo;
    int32_t icon = -1, iconDisable = -1;
    float cooldown = 0;
    int32_t next = -1, attack = 0, graph = 0;
    float time = 0, range = 0, radius = 0;
    int32_t desType = 0;
    float attackRange = 0, mp = 0, hp = 0;
    float createPct = 0;    // share of the time after which it hits
    std::string anim;
    bool figureFallback = false;    // the figure lacks the graph
    int32_t studyMoney = 0, studyExp = 0, requiredCharLevel = 0;
    std::vector<ZelkSkillDamageRow> damages;

    // With figureFallback set the result is 21, whatever graph says; otherwise it is graph itself.
    int32_t CastAttack() const { return figureFallback ? FigureDefaultAttack : graph; }
    // A time of 0.05 or less counts as not given and becomes one second: 0.8 stays 0.8, while 0.04
    // and 0 give 1. Whoever divides by it or takes a share of it never meets zero.
    float ActionTime() const { return time > 0.05f ? time : 1; }
};

struct ZelkSkillDef {
    // At whom it may be aimed.
    static constexpr uint32_t CapFriendSummon = 1, CapEnemySummon = 2, CapNeutralSummon = 4;
    // Each is a bit of its own and caps is their sum, so a new one must be a power of two that is
    // still free.
    static constexpr uint32_t CapFriendPlayer = 8, CapEnemyPlayer = 16, CapNeutralPlayer = 32;
    static constexpr uint32_t CapFriendEnemy = 64, CapEnemyMonster = 128, CapNeutralEnemy = 256;
    static constexpr uint32_t CapGround = 512, CapGroundStand = 1024, CapClick = 2048;

    int32_t id = 0;
    int32_t skillType = 0;
    uint32_t caps = 0;
    int32_t useOnHorse = 0;
    std::vector<ZelkSkillLevel> levels;

    bool IsClick() const { return caps & CapClick; }
    // Either ground bit is enough: 512, 1024 and 1536 are all true.
    bool IsGround() const { return caps & (CapGround | CapGroundStand); }
    // Caps of 144, which is 16 + 128, need an enemy. With the click bit added, 2192, they no
    // longer do. CapEnemySummon alone does not count here.
    bool NeedsEnemy() const { return (caps & (CapEnemyPlayer | CapEnemyMonster)) && !IsClick(); }
    int32_t LevelCount() const { return int32_t(levels.size()); }
    // Counts by place in the list from 0 and does not look at the level member. Outside the list
    // it gives null.
    const ZelkSkillLevel* Level(int32_t n) const { return n >= 0 && n < LevelCount() ? &levels[size_t(n)] : nullptr; }
};

struct ZelkSkillSlotRow {
    int32_t slot = 0, skillId = -1;
    bool hasSkill = false;
    // -1 marks a number that the file did not give.
    int32_t needLevel = -1, maxLevel = -1, page = 0, uiPos = 0, preSkill = -1, preLevel = -1;
};

struct ZelkSkillFxRef {
    int32_t effectId = 0;
    float time = 0;
    std::string bone;
    bool root = false;
    std::string link;
};

struct ZelkBulletRow {
    int32_t id = 0, type = 0, flightMode = 0;
    float speed = 0, range = 0;
    int32_t hitType = 0;
    float radius = 0, height = 0, duration = 0;
    int32_t hitNum = 0;
    std::string blastPoint, blastBone;
    std::vector<ZelkSkillFxRef> flight, hit;

    // Both are needed: a speed above 0.01 and type 1 or 2. Type 1 with speed 0 does not fly, nor
    // does type 3 with speed 20.
    bool Flies() const { return speed > 0.01f && (type == 1 || type == 2); }
};

struct ZelkSkillIconRow {
    int32_t id = 0, sheet = 0;
    int32_t x = 0, y = 0, w = 0, h = 0;    // from the lower left corner
};

struct ZelkStateFx {
    std::string role, file;
    int32_t place = 0;
    std::string bone;
    int32_t effectId = -1;
};

struct ZelkStateRow {
    int32_t id = 0, type = 0;
    std::string name, tip;
    int32_t icon = -1, icon2 = -1;
    std::vector<ZelkStateFx> fx;
};

struct ZelkSkillDataFile {
    std::string source;
    // A file that names no profession counts as one for 9, which is also where ZelkSkillDb begins.
    // A default object is what that code takes as its empty book.
    int32_t profession = 9;
    std::string figure = "C_ZhuJue_NanZhanShi_001";
    int32_t normalAttackSkill = 1000001, closeSlot = 64;
    std::string atlas = "Zelk/Icons/beceri_atlas_";
    int32_t closeSkill = -1, castSkill = -1;
    std::vector<int32_t> normalUnits, normalGraphs;
    std::vector<std::string> normalAnims;
    std::vector<ZelkSkillSlotRow> slots;
    std::vector<ZelkSkillDef> skills;
    std::vector<ZelkBulletRow> bullets;
    std::vector<ZelkStateRow> states;
    std::vector<ZelkSkillIconRow> icons;

    // Lists that the text lacks come back empty.
    static ZelkSkillDataFile Parse(std::string_view json);    // throws DataFormatError
};

struct ZelkStateTableFile {
    std::string source;
    // Unlike the atlas of the skill data, so the two kinds of file do not share their icon sheets
    // by default.
    std::string atlas = "Zelk/Icons/durum_atlas_";
    std::vector<ZelkStateRow> states;
    std::vector<ZelkSkillIconRow> icons;

    static ZelkStateTableFile Parse(std::string_view json);    // throws DataFormatError
};

}
