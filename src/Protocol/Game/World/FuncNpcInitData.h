/*
 * Describes an NPC as a layer on the movable object, with parts that travel only when they are
 * set. Callers fill in the values, and Fields has ComputeNpcFlags derive the flag byte from them,
 * so the two cannot disagree. MonsterInitData builds on this layer and runs its Fields first.
 */
#pragma once

#include "Protocol/Game/World/DynamicInitData.h"

#include <vector>

namespace Zelk::Protocol::Game {

/// An effect that a script has hung on an object.
struct ScriptEffect {
    int8_t SingPlace = 0;
    int8_t LinkType = 0;
    uint32_t EffectId = 0;
    void Fields(ArchiveFields& f) { f(SingPlace, LinkType, EffectId); }
};

/// An NPC that one can talk to.
class FuncNpcInitData : public DynamicInitData {
public:
    static constexpr uint8_t CurrentNpcVersion = 3;
    static constexpr size_t MaxScriptEffects = 8;

    enum NpcFlags : uint8_t {
        NPC_FLAG_IS_HAVE_EFFECT = 0x01,
        NPC_FLAG_IS_RADAR_VIP = 0x02,
        NPC_FLAG_IS_HAVE_SEE_MODE = 0x04,
        NPC_FLAG_IS_SCALING = 0x08,
        NPC_FLAG_IS_HAVE_GATHERNUM = 0x10,
        NPC_FLAG_IS_HAVE_IDLE_ACTION = 0x20,
        NPC_FLAG_IS_HAVE_FACTION = 0x40,
    };

    void Fields(ArchiveFields& f) override;
    uint8_t ComputeNpcFlags() const;

    uint8_t NpcVersion = CurrentNpcVersion;
    // The byte last read; writing computes a new one.
    uint8_t NpcFlagsRead = 0;
    bool IsRadarVip = false;
    int32_t RadarIconType = 0;    // -127..127
    std::vector<ScriptEffect> ScriptEffects;
    int8_t SeeMode = 0;
    // Travels only when SeeMode is not 0.
    int8_t SeeModeVal = -1;
    // MonsterInitData derives its pet and guard flags from this.
    ErActorType ObjType = ErActorType::Player;
    uint8_t GatherNumber = 0;
    uint8_t IdleActionId = 0;
    float ScalingTime = 0;
    float FinalScale = 0;
    uint32_t NpcFactionId = 0xFFFFFFFF;
};

}
