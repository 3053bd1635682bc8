/*
 * Describes the request to raise a skill and the messages about skills and abnormal states, with
 * the sizes both ends rely on. The request is a struct that builds and parses itself; the messages
 * are free functions, of which ParseAbnormity alone reads. SkillState instead adds the state flags
 * to a property block.
 */
#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Game/Core/HPackChain.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/World/PropBlock.h"
#include "Protocol/Game/World/SkillStateFlags.h"

namespace Zelk::Protocol::Game {

/// Raises a skill by steps.
struct AddSkillStepRequest {
    // Two 32-bit numbers, the slot and the reserved one.
    static constexpr size_t DataSize = 8;
    // Both ends are legal, so a request reaches 64 of the 78 slots in the list.
    static constexpr int32_t MinSlot = 0, MaxSlot = 63;

    int32_t Slot = 0;
    uint16_t Step = 0;
    uint16_t Panel = 0;
    int32_t Reserved = 0;

    static HPackMessage Build(int32_t slot, uint16_t sequence, uint16_t step);
    static std::optional<AddSkillStepRequest> Parse(const HPackMessage& m);
};

namespace SkillMessages {

// 100 is the target id with 4 bytes and 8 effects of 12 bytes each.
constexpr size_t SkillSlots = 78, AbnormityDataSize = 100, AbnormityMaxEffects = 8;
constexpr uint16_t AbnormityInfinite = 65535;    // seconds
constexpr uint16_t SkillBookNoUnit = 10;

struct Skill {
    int32_t Id = 0;
    int32_t Level = 0;
    int32_t ExtraLevel = 0;
};

/// A side effect of an abnormal state.
struct Effect {
    // -1 marks a place that holds no effect.
    int32_t Id = -1;
    int32_t Value = 0;
    int32_t Extra = 0;
    void Fields(ArchiveFields& f) { f(Id, Value, Extra); }
};

// The result of ParseAbnormity; Effects is empty for a removal and otherwise holds at most 8.
struct Abnormity {
    uint32_t TargetId = 0;
    uint16_t StateId = 0;
    uint16_t Seconds = 0;    // 0: removed
    std::vector<Effect> Effects = {};
};

SPackMessage SkillList(const std::vector<Skill>& slots);    // exactly as many as there are slots
SPackMessage SetSkillStep(int32_t slot, int32_t newLevel, int32_t skillPoint, int32_t washPoint, int32_t extraLevel);
SPackMessage SkillBookReturn(uint16_t code);
SPackMessage Error(uint16_t code);
SPackMessage OpenSkillDlg(int32_t newSkill);
SPackMessage AbnormityData(uint32_t targetId, int32_t stateId, uint16_t seconds, const std::vector<Effect>& effects);
SPackMessage AbnormityRemove(uint32_t targetId, int32_t stateId);
Abnormity ParseAbnormity(const SPackMessage& m);    // throws ProtocolException
uint16_t CheckState(int32_t stateId);               // throws ArgumentOutOfRange
// Returns the block it was given, so calls can be chained.
PropBlock& SkillState(PropBlock& block, const SkillStateFlags& flags);

}

}
