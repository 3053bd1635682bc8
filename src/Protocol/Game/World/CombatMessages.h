/*
 * Describes attacks, damage, deaths and revivals as records and declares the functions that pack
 * them for sending. A caller fills a record and passes it with the crid of the object it concerns,
 * which is the attacker for DoAttack but the target for Damage. The order in Fields, not the order
 * of the members, decides the wire layout.
 */
#pragma once

#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/World/PropBlock.h"
#include "Protocol/Game/World/SoldierInitData.h"

#include <limits>

namespace Zelk::Protocol::Game {

struct DoAttackInfo : ArchiveRecord<DoAttackInfo> {
    uint8_t Flags = 0;
    float AttackerX = 0;
    float AttackerZ = 0;
    float TargetX = 0;
    float TargetZ = 0;
    uint32_t SkillId = 0;
    uint32_t SkillUnitId = 0;
    uint32_t TargetCrid = 0;
    int32_t Erid = 0;    // the skill's or item's entry
    BattleUnitLogic Logic = BattleUnitLogic::UseErItem;
    void Fields(ArchiveFields& f);
};

struct DamageInfo : ArchiveRecord<DamageInfo> {
    int8_t IsReflect = 0;
    int8_t DamageType = 0;
    int8_t CalcType = 1;
    int8_t BeHitState = 1;
    int8_t HurtType = 1;
    // Who dealt the damage; the one hit is not in the record and is passed to Damage.
    uint32_t AttackerCrid = 0;
    float Value = 0;
    void Fields(ArchiveFields& f);
};

/// A death, or a return to life.
struct DeathInfo : ArchiveRecord<DeathInfo> {
    float PosX = 0;
    float PosZ = 0;
    // Fields passes this through MayBeEndless and not as a plain float.
    float ReliveTime = std::numeric_limits<float>::max();
    uint8_t ReliveType = 255;
    void Fields(ArchiveFields& f);
};

/// Fights as the server reports them.
namespace CombatMessages {

// SkillList writes this many slots each time, so CloseSkillSlot has to stay below it.
constexpr int32_t SkillSlots = 78;
constexpr int32_t CloseSkillSlot = 64;    // the attack without a skill

SPackMessage DoAttack(uint32_t attackerCrid, const DoAttackInfo& a);
SPackMessage UseErItem(uint32_t selfCrid, int32_t erid);
SPackMessage Damage(uint32_t targetCrid, const DamageInfo& d);
SPackMessage Death(uint32_t crid, const DeathInfo& d);
SPackMessage Relive(uint32_t crid, const DeathInfo& d);
SPackMessage UpdateObj(const std::vector<PropBlock>& blocks);
SPackMessage SkillList(int32_t closeAttackErid, int32_t slot = CloseSkillSlot);    // all other slots empty
SPackMessage EnterGameCooldown();
SPackMessage UseItemReturn(int32_t erid);

}

}
