/*
 * Builds the server's messages about skills and abnormal states, and reads back the request for a
 * skill step and the message of an abnormal state. An abnormal state is set and removed by the
 * same command, and the seconds tell the two apart. CheckState guards both builders, so a state id
 * that leaves here also has its place in SkillStateFlags.
 */
#include "Protocol/Game/World/SkillMessages.h"

#include "Base/Format.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/Nupl.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

namespace {
constexpr uint16_t SkillPanel = 4;
}

HPackMessage AddSkillStepRequest::Build(int32_t slot, uint16_t sequence, uint16_t step)
{
    // The second number is 0 here and comes out of Parse as Reserved.
    return {FmiCmd::FMI_CTOS_ER_ADDSKILLSTEP, SkillPanel, step, NoPara, sequence, Pack(slot, int32_t(0))};
}

std::optional<AddSkillStepRequest> AddSkillStepRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_ADDSKILLSTEP || m.Data.size() != DataSize)
        return std::nullopt;
    ArchiveReader r(m.Data);
    const int32_t slot = r.I32();
    // Both bounds are legal; a slot outside them refuses the whole request.
    if (slot < MinSlot || slot > MaxSlot)
        return std::nullopt;
    // The slot has used the first four bytes, so this I32 reads the second number.
    return AddSkillStepRequest{slot, m.Para2, m.Para1, r.I32()};
}

SPackMessage SkillMessages::SkillList(const std::vector<Skill>& slots)
{
    // The records carry no slot number, their position is the slot. All 78 must therefore be
    // there, empty ones too, which makes 78 * 12 = 936 bytes.
    if (slots.size() != SkillSlots)
        throw Base::ArgumentError(Base::Format("tam {0} yuva gerekir ({1})", SkillSlots, slots.size()));
    std::string data;
    for (const Skill& skill : slots)
        data += Pack(skill.Id, skill.Level, skill.ExtraLevel);
    return {FmiCmd::FMI_STOC_UPDATE_SKILL_LIST, uint16_t(SkillSlots), 0, 0, std::move(data)};
}

SPackMessage SkillMessages::SetSkillStep(int32_t slot, int32_t newLevel, int32_t skillPoint, int32_t washPoint,
                                         int32_t extraLevel)
{
    // newLevel and skillPoint travel as 16 bits, so they must lie within 0 to 65535; the values in
    // the data keep all 32 bits.
    return {FmiCmd::FMI_STOC_SETSKILLSTEP, SkillPanel, uint16_t(newLevel), uint16_t(skillPoint),
            Pack(slot, int32_t(0), washPoint, extraLevel)};
}

SPackMessage SkillMessages::SkillBookReturn(uint16_t code)
{
    return {FmiCmd::FMI_STOC_USE_SKILL_BOOK_RETURN, code, NoPara, NoPara};
}

SPackMessage SkillMessages::Error(uint16_t code) { return {FmiCmd::FMI_STOC_ERRO, code, NoPara, NoPara}; }

SPackMessage SkillMessages::OpenSkillDlg(int32_t newSkill)
{
    return {FmiCmd::FMI_STOC_OPEN_SKILL_DLG, uint16_t(newSkill), NoPara, NoPara};
}

SPackMessage SkillMessages::AbnormityData(uint32_t targetId, int32_t stateId, uint16_t seconds,
                                          const std::vector<Effect>& effects)
{
    if (effects.empty() || effects.size() > AbnormityMaxEffects)
        throw Base::ArgumentOutOfRange("effects", "1..8 ek etki (orijinal 0 iken göndermez)");
    if (seconds == 0)
        throw Base::ArgumentOutOfRange("seconds", "0 = silme; AbnormityRemove kullanın");
    std::string data = Pack(targetId);
    // All eight places are written, the free ones with the default Effect, whose Id is -1. The
    // data is thus 4 + 8 * 12 = 100 bytes for one effect as for eight, and Para3 tells how many
    // count.
    for (size_t i = 0; i < AbnormityMaxEffects; i++) {
        const Effect effect = i < effects.size() ? effects[i] : Effect();
        data += Pack(effect.Id, effect.Value, effect.Extra);
    }
    return {FmiCmd::FMI_STOC_ABNORMITY_DATA, CheckState(stateId), seconds, uint16_t(effects.size()), std::move(data)};
}

SPackMessage SkillMessages::AbnormityRemove(uint32_t targetId, int32_t stateId)
{
    // A removal carries the target id alone, 4 bytes in place of 100.
    return {FmiCmd::FMI_STOC_ABNORMITY_DATA, CheckState(stateId), 0, 0, Pack(targetId)};
}

SkillMessages::Abnormity SkillMessages::ParseAbnormity(const SPackMessage& m)
{
    // Four bytes are enough, because a removal has no more than the target id.
    if (m.Cmd != FmiCmd::FMI_STOC_ABNORMITY_DATA || m.Data.size() < sizeof(uint32_t))
        throw ProtocolException("13391 değil ya da kesik");
    ArchiveReader r(m.Data);
    Abnormity abnormity{r.U32(), m.Para1, m.Para2};
    // Zero seconds mean a removal, whatever Para3 says; a count above 8 is cut to 8.
    const size_t count = m.Para2 == 0 ? 0 : std::min(size_t(m.Para3), AbnormityMaxEffects);
    // Data that ends early gives fewer effects and no error. The braces evaluate their reads from
    // left to right, which keeps the order Id, Value, Extra.
    while (abnormity.Effects.size() < count && r.Remaining() >= 12)
        abnormity.Effects.push_back({r.I32(), r.I32(), r.I32()});
    return abnormity;
}

uint16_t SkillMessages::CheckState(int32_t stateId)
{
    // StateCount is 256, so an id that passes always fits the 16-bit parameter.
    if (stateId < 0 || stateId >= SkillStateFlags::StateCount)
        throw Base::ArgumentOutOfRange("stateId");
    return uint16_t(stateId);
}

PropBlock& SkillMessages::SkillState(PropBlock& block, const SkillStateFlags& flags)
{
    // Appends without looking for an earlier SKILL_STATE in the block.
    block.Props.push_back({Nupl::SKILL_STATE, flags.ToPropValue()});
    return block;
}

}
