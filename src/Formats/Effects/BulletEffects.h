/*
 * Holds a bullet's flight values and its effect lists, filled by Read from one block of bytes.
 */
#pragma once

#include "Formats/Effects/GraphicEffectRef.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace Zelk::Formats::Effects {

/// What one sees of a bullet: an entry of `Bullet.idx`. Its rules: GameData::Skills::BulletDef.
struct BulletEffects {
    using EffectList = std::vector<GraphicEffectRef>;

    uint32_t Version = 0;
    int32_t AttackType = 0;
    int32_t FlightMode = 0;
    int32_t BlastOffPoint = 0;
    int32_t BlastOffPlace = 0;
    Base::Vec3 BlastOffOffset;
    bool Missile = false;
    float Range = 0;
    float ParabolaParam = 0;
    float Speed = 0;
    float Radius = 0;
    float Duration = 0;
    // Read fills these in exactly this order, which is that of the record.
    EffectList Moving, UnitBeHit, HitGround, HitUnit, HitWater, Miss;

    // Must match the number of lists declared above.
    static constexpr int32_t ListCount = 6;

    static BulletEffects Read(std::string_view data);
    // The version is the bullet's, not that of the references in the list.
    static EffectList ReadList(IO::ByteReader& reader, uint32_t version);
};

}
