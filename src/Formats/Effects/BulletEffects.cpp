/*
 * Decodes one bullet record front to back through a single reader. Read takes the fixed fields,
 * then fills the six effect lists with ReadList, handing it the record's version because that
 * decides how wide a list's count is.
 */
#include "Formats/Effects/BulletEffects.h"

#include "Base/Errors.h"
#include "Base/Format.h"

namespace Zelk::Formats::Effects {

BulletEffects BulletEffects::Read(std::string_view data)
{
    IO::ByteReader reader(data);
    BulletEffects bullet{.Version = reader.U32(),
                         .AttackType = reader.I32(),
                         .FlightMode = reader.I32(),
                         .BlastOffPoint = reader.I32(),
                         .BlastOffPlace = reader.I32(),
                         .BlastOffOffset = reader.Vec3(),
                         .Missile = reader.Flag32()};
    // Values read without being stored are still consumed, since each later field depends on the
    // position.
    reader.F32();
    bullet.Range = reader.F32();
    bullet.ParabolaParam = reader.F32();
    reader.I32();
    reader.I32();
    bullet.Speed = reader.F32();
    reader.I32();
    bullet.Radius = reader.F32();
    reader.F32();
    bullet.Duration = reader.F32();
    // From version 2 on there are four such words, before it three.
    for (int32_t left = bullet.Version >= 2 ? 4 : 3; left > 0; left--)
        reader.U32();
    for (EffectList* list :
         {&bullet.Moving, &bullet.UnitBeHit, &bullet.HitGround, &bullet.HitUnit, &bullet.HitWater, &bullet.Miss})
        *list = ReadList(reader, bullet.Version);
    return bullet;
}

BulletEffects::EffectList BulletEffects::ReadList(IO::ByteReader& reader, uint32_t version)
{
    constexpr uint32_t versionWithShortCounts = 3;
    constexpr int32_t most = 1024;
    // Version 3 narrowed the count to 16 bits; a wrong choice here would shift everything behind
    // it.
    const int32_t count = version >= versionWithShortCounts ? reader.U16() : reader.I32();
    if (count > most)
        throw Base::DataFormatError(Base::Format("mermi efekt listesi boyu geçersiz: {0}", count));
    EffectList effects;
    for (int32_t i = 0; i < count; i++)    // a negative count has none
        effects.push_back(GraphicEffectRef::Read(reader, false));
    return effects;
}

}
