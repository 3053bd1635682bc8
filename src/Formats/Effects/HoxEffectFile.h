#pragma once

#include "Formats/Effects/EffectRuleSet.h"
#include "Formats/Effects/ParticleEmitterParam.h"

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace Zelk::Formats::Effects {

enum class HoxEffectKind : int32_t { Unit, Set, Particle, Trail, Change, Render, NewParticle };

/// One effect with its rules.
struct EffectUnitBody {
    uint32_t BaseVersion = 0;
    uint32_t UnitVersion = 0;
    uint32_t HoxId = 0;
    EffectRuleSet Rules;

    static EffectUnitBody Read(IO::ByteReader& reader);
};

/// An effect that belongs to a set.
struct EffectContainer {
    uint32_t Version = 0;
    uint32_t EffectId = 0;
    EffectRuleSet Rules;
};

struct EffectSetBody {
    uint32_t BaseVersion = 0;
    uint32_t SetVersion = 0;
    std::vector<EffectContainer> Children;    // in file order

    static EffectSetBody Read(IO::ByteReader& reader);
};

/// A graphic effect of the legacy client: a sound, how the screen quakes, and a body of one of several kinds.
struct HoxEffectFile {
    static constexpr uint32_t Head1 = 1979;
    static constexpr uint32_t Head2 = 1206;

    // The classes of the records inside a body.
    static constexpr int32_t XscidDynamicRule = 1001;
    static constexpr int32_t XscidStaticRule = 1002;
    static constexpr int32_t XscidEffectContainer = 2000;
    static constexpr int32_t XscidRuleFrame = 2002;

    uint32_t Version = 0;
    uint32_t ExternRuleVersion = 0;
    uint32_t SoundIndex = 0xFFFFFFFF;    // all ones for none
    float SoundStart = -1;
    int32_t SoundMode = 0;
    uint32_t QuakeType = 0;
    float QuakeStart = -1;
    float QuakeRadius = 0;
    int32_t Type = -1;
    HoxEffectKind Kind() const { return HoxEffectKind(Type); }

    // The body, when it is of a kind that is read here.
    std::optional<EffectUnitBody> Unit;
    std::optional<EffectSetBody> Set;
    std::optional<ParticleEmitterParam> NewParticle;
    int32_t BodyOffset = 0;
    bool BodyParsed = false;
    int32_t TrailingBytes = 0;

    static bool LooksLikeEffect(std::string_view data);
    static HoxEffectFile Read(std::string_view data);
};

}
