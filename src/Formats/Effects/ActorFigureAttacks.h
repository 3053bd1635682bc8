#pragma once

#include "Formats/Effects/GraphicEffectRef.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

namespace Zelk::Formats::Effects {

/// A step of an attack: an action of the figure with its sound, its effects and how the screen quakes.
struct AttackFrame {
    uint32_t Version = 0;
    float Duration = 0;
    uint32_t ActionId = 0;
    uint32_t FrameIndex = 0;
    float Scaling = 0;
    Base::Vec3 Displacement;
    uint32_t SoundId = 0;
    std::vector<GraphicEffectRef> Effects;
    int32_t ExtraEffectType = -1;
    uint32_t Flag = 0;
    float QuakeSwing = 0, QuakeRadius = 0, QuakeFrequency = 0, QuakeDuration = 0;
    bool QuakeLocal = false;

    static AttackFrame Read(IO::ByteReader& reader);
};

struct FigureAttack {
    static constexpr uint32_t NoTrail = 0xFFFFFFFF;

    uint32_t Version = 0;
    std::vector<AttackFrame> Frames;
    uint32_t Flags = 0;
    std::array<uint32_t, 4> TrailIds = {NoTrail, NoTrail, NoTrail, NoTrail};
    uint32_t TrailXmlId = NoTrail;

    float Duration() const;    // of all frames
    static FigureAttack Read(IO::ByteReader& reader);
};

/// The attacks of one figure: an entry of `ActorFigure.idx`.
struct ActorFigureAttacks {
    static constexpr uint32_t SkillAttackBeginId = 10000;    // where the ids of skill attacks begin for others

    uint32_t Version = 0;
    uint32_t SkeletonId = 0;
    std::map<uint32_t, FigureAttack> NormalAttacks;
    std::map<uint32_t, FigureAttack> SkillAttacks;
    uint32_t ViewTrailXmlId = FigureAttack::NoTrail;
    std::optional<float> Scale;
    int32_t TrailingBytes = 0;

    static ActorFigureAttacks Read(std::string_view data);
    const FigureAttack* Get(uint32_t attackId) const;    // null when there is none
};

}
