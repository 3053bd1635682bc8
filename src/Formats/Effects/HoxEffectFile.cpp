/*
 * Reads a whole effect: two magic numbers, a versioned head with sound and quake, then a body
 * chosen by its type. At most one of Unit, Set and NewParticle is filled, and BodyParsed tells
 * whether one was. The rules inside units and sets are left to EffectRuleSet, which goes on with
 * the same reader.
 */
#include "Formats/Effects/HoxEffectFile.h"

#include "Base/Errors.h"
#include "Base/Format.h"

namespace Zelk::Formats::Effects {

using IO::ByteReader;

EffectUnitBody EffectUnitBody::Read(ByteReader& reader)
{
    // Braces evaluate from left to right, so the members are read in the order they are declared.
    return {reader.U32(), reader.U32(), reader.U32(), EffectRuleSet::Read(reader)};
}

EffectSetBody EffectSetBody::Read(ByteReader& reader)
{
    EffectSetBody set{.BaseVersion = reader.U32(), .SetVersion = reader.U32()};
    for (int64_t left = reader.Limited(reader.I32(), 4096, "Set çocuk sayısı geçersiz: {0}"); left > 0; left--) {
        const int64_t at = reader.Position;
        if (const int32_t kind = reader.I32(); kind != HoxEffectFile::XscidEffectContainer)
            throw Base::DataFormatError(Base::Format("Set çocuğu sınıfı {0} (2000 beklenirdi) @ {1}", kind, at));
        set.Children.push_back({reader.U32(), reader.U32(), EffectRuleSet::Read(reader)});
    }
    return set;
}

bool HoxEffectFile::LooksLikeEffect(std::string_view data)
{
    ByteReader reader(data);
    // Twelve bytes cover both magic numbers and the version. The size is tested first so that
    // short data yields false without a read.
    return data.size() >= 12 && reader.U32() == Head1 && reader.U32() == Head2;
}

HoxEffectFile HoxEffectFile::Read(std::string_view data)
{
    ByteReader reader(data);
    const uint32_t first = reader.U32(), second = reader.U32();
    if (first != Head1 || second != Head2)
        throw Base::DataFormatError("hoxeffect başlığı (1979, 1206) yok");

    HoxEffectFile effect;
    effect.Version = reader.U32();
    // Version 2 put nine bytes before the fields of version 1, hence the newer check comes first.
    // Version 0 has neither and keeps the defaults.
    if (effect.Version >= 2)
        reader.Skip(9);
    if (effect.Version >= 1) {
        effect.ExternRuleVersion = reader.U32();
        effect.SoundIndex = reader.U32();
        effect.SoundStart = reader.F32();
        effect.SoundMode = reader.I32();
        effect.QuakeType = reader.U32();
        effect.QuakeStart = reader.F32();
        effect.QuakeRadius = reader.F32();
    }
    effect.Type = reader.I32();
    effect.BodyOffset = int32_t(reader.Position);
    effect.BodyParsed = true;
    switch (effect.Kind()) {
    case HoxEffectKind::NewParticle:
        reader.U32();
        effect.NewParticle = ParticleEmitterParam::Read(reader);
        break;
    case HoxEffectKind::Set: effect.Set = EffectSetBody::Read(reader); break;
    case HoxEffectKind::Unit: effect.Unit = EffectUnitBody::Read(reader); break;
    // Other types are no error. Moving to the end leaves TrailingBytes at 0, so a body that wasn't
    // read does not count as left over.
    default: effect.BodyParsed = false; reader.Position = reader.Length();
    }
    effect.TrailingBytes = int32_t(reader.Remaining());
    return effect;
}

}
