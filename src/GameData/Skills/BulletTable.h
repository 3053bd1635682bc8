#pragma once

#include "Base/Vector.h"

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Zelk::GameData::Skills {

// Files may hold other values, too.
enum class BulletAttackType : int32_t { Direct, Fake, Genuine, Trap, Follow, SelfBomb, TimeBomb };
enum class BulletHitType : int32_t { Sphere, Bowed, Column };

/// How a bullet flies and hits.
struct BulletDef {
    uint32_t Id = 0;
    std::string EntryName;
    uint32_t Version = 0;
    BulletAttackType AttackType = BulletAttackType::Direct;
    int32_t FlightMode = 0;
    int32_t BlastOffPoint = 0;
    int32_t BlastOffPlace = 0;
    Base::Vec3 BlastOffOffset;
    bool Missile = false;
    float Angle = 0;
    float Range = 0;
    float ParabolaParam = 0;
    int32_t WeaponRangeAssociate = 0;
    int32_t SpeedAssociate = 0;
    float Speed = 0;
    BulletHitType HitType = BulletHitType::Sphere;
    float Radius = 0;
    float Height = 0;
    float Duration = 0;
    uint32_t HitNum = 0;
    bool RepetitiousHit = false;
    bool PushTarget = false;
    bool UseWeaponBulletMesh = false;
    bool HitParentTargets = true;

    float Radian() const { return Radius; }    // what the radius is of a bowed hit
    static BulletDef Parse(std::string_view data, uint32_t id, std::string_view entryName);
    std::string ToString() const;
};

/// The bullets of the skills (`Bullet.idx`). Never changes; safe to read from any thread.
class BulletTable {
public:
    static constexpr const char* FileName = "Bullet.idx";

    static BulletTable Load(const std::filesystem::path& bulletIdxPath);
    explicit BulletTable(std::vector<BulletDef> bullets);

    const std::vector<BulletDef>& Bullets() const { return _bullets; }    // in file order, those with a repeated id too
    int32_t Count() const { return int32_t(_bullets.size()); }
    const BulletDef* Find(uint32_t id) const;    // the first one, or null

private:
    std::vector<BulletDef> _bullets;
    std::unordered_map<uint32_t, size_t> _byId;
};

}
