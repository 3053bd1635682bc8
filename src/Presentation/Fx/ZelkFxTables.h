#pragma once

#include "Engine/Core/Node.h"

#include <string>
#include <vector>

/// Which effects belong to states, NPCs and their bullets. Read on first use; what is asked for and missing is null.
namespace Zelk::Fx::ZelkFxTables {

struct StateFx {
    int32_t state = 0, type = 0;
    bool user = false;
    int32_t effectId = 0;    // of the catalog, or a tint
    std::string place, bone;
    bool root = false;
    bool yaw = false;    // turns with the unit
    std::string file;
};

struct NpcFx {
    int32_t npc = 0, effectId = 0;
    std::string place, bone;
    bool root = false, yaw = false;
};

struct BulletFx {
    int32_t effectId = 0;
    std::string place, bone;
    bool root = false;
    std::string link;
    float time = 0;
};

struct Bullet {
    enum Type : int32_t { Aimed = 1, Level = 2 };
    enum Flight : int32_t { Arc = 1, OverGround = 2 };

    int32_t id = 0, type = 0, flight = 0;
    float speed = 0, range = 0;
    std::string blastBone = "Bip01";
    float parabola = 0;      // the arc's height, as a share of its length
    bool missile = false;    // follows its target
    std::string blastPoint = "attacker";
    Engine::Vec3 blastOffset;
    float duration = 0;    // of one that doesn't fly
    std::vector<BulletFx> fly, hit;

    bool Flies() const { return speed >= 0.1f && (type == Aimed || type == Level); }
};

struct BulletTime {
    int32_t bullet = 0;
    float fraction = 0;    // of the attack, after which it leaves
};

const std::vector<StateFx>* State(int32_t id);
bool StatePlays(const StateFx& r, bool selfApplied);
const NpcFx* Npc(int32_t excelId);
const std::vector<int32_t>* UnitBullets(int32_t unit);
const std::vector<BulletTime>* UnitBulletTimes(int32_t unit);
const Bullet* GetBullet(int32_t id);

/// Where on a unit the effect of a row stands.
Engine::Ref<Engine::Node> Anchor(const Engine::Ref<Engine::Node>& unit, std::string_view place, std::string_view bone, bool root,
                                 Engine::Vec3& offset);

void Reload();
int32_t StateRows();
int32_t NpcRows();
int32_t UnitRows();
Engine::Vec3 Vec(std::string_view s);    // zero unless it has three parts

}
