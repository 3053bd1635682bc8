/*
 * Turns combat events into server packets. The Fields methods fix the order of the values on the
 * wire, and ToBytes makes a payload of a filled record. Attacks, item use, damage, deaths and
 * revivals go through ReceiveCommand with the crid of the object concerned, while the other
 * packets have a command of their own.
 */
#include "Protocol/Game/World/CombatMessages.h"

#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::ToBytes;
using GsMessages::ReceiveCommand;

void DoAttackInfo::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(1));
    f(Flags);
    f.Pos(AttackerX);
    f.Pos(AttackerZ);
    f.Pos(TargetX);
    f.Pos(TargetZ);
    f(SkillId, SkillUnitId, TargetCrid, Erid, Logic);
}

void DamageInfo::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(0));
    f(IsReflect, DamageType, CalcType, BeHitState, HurtType, AttackerCrid, Value);
}

void DeathInfo::Fields(ArchiveFields& f)
{
    // This constant and the one before the relive time belong to the layout; without them the
    // values behind would shift.
    f.Constant(uint32_t(1000));
    f(PosX, PosZ);
    f.Constant(uint32_t(1001));
    f.MayBeEndless(ReliveTime);
    f(ReliveType);
}

SPackMessage CombatMessages::DoAttack(uint32_t attackerCrid, const DoAttackInfo& a)
{
    return ReceiveCommand(attackerCrid, Nucl::NUCL_DO_ATTACK, ToBytes(a));
}

SPackMessage CombatMessages::UseErItem(uint32_t selfCrid, int32_t erid)
{
    return ReceiveCommand(selfCrid, Nucl::NUCL_USE_ER_ITEM, GsMessages::U32(0) + GsMessages::U32(uint32_t(erid)));
}

SPackMessage CombatMessages::Damage(uint32_t targetCrid, const DamageInfo& d)
{
    return ReceiveCommand(targetCrid, Nucl::NUCL_DAMAGE, ToBytes(d));
}

SPackMessage CombatMessages::Death(uint32_t crid, const DeathInfo& d)
{
    return ReceiveCommand(crid, Nucl::NUCL_DEATH, ToBytes(d));
}

// Takes the same record as a death, so only the command tells the two apart.
SPackMessage CombatMessages::Relive(uint32_t crid, const DeathInfo& d)
{
    return ReceiveCommand(crid, Nucl::NUCL_RELIVE, ToBytes(d));
}

SPackMessage CombatMessages::UpdateObj(const std::vector<PropBlock>& blocks)
{
    ArchiveWriter w;
    for (const PropBlock& block : blocks)
        block.Write(w);
    // The blocks lie back to back, and the first parameter tells how many there are, so the count
    // must fit 16 bits.
    return {FmiCmd::FMI_STOC_UPDATE_OBJ, uint16_t(blocks.size()), 0, 0, std::move(w).ToArray()};
}

SPackMessage CombatMessages::SkillList(int32_t closeAttackErid, int32_t slot)
{
    ArchiveWriter w(SkillSlots * 12);
    // A slot takes three 32-bit words, 78 * 12 = 936 bytes in all. The chosen slot holds the erid,
    // 0, 0 and the others -1, -1, 0; a slot outside 0..77 leaves all of them empty.
    for (int32_t i = 0; i < SkillSlots; i++) {
        w.I32(i == slot ? closeAttackErid : -1);
        w.I32(i == slot ? 0 : -1);
        w.I32(0);
    }
    return {FmiCmd::FMI_STOC_UPDATE_SKILL_LIST, uint16_t(SkillSlots), 0, 0, std::move(w).ToArray()};
}

SPackMessage CombatMessages::EnterGameCooldown() { return {FmiCmd::FMI_STOC_ENTERGAME_COOLDOWN, NoPara, NoPara, NoPara}; }

SPackMessage CombatMessages::UseItemReturn(int32_t erid)
{
    return {FmiCmd::FMI_STOC_USE_ITEM_RETURN, 0, NoPara, NoPara, GsMessages::U32(uint32_t(erid))};
}

}
