/*
 * Reads and writes the monster layer behind that of the NPC: first the stats, then the flags, then
 * the parts that the flags announce. The same calls serve both directions, with Buffs and Hirer
 * handling two stretches in the middle, so moving a call changes the wire format. A writer derives
 * the flags from the values, while a reader uses the flags received. The version guards the parts
 * that older data does not have.
 */
#include "Protocol/Game/World/MonsterInitData.h"

#include "Base/Numbers.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::AddIf;
using ArchiveExtensions::Has;
using ArchiveExtensions::NoId;

namespace {

// Carries a value as hundredths in a signed 16-bit number: 250 on the wire reads as 2.5, and the
// largest is 327.67.
void Hundredths(ArchiveFields& f, float& value)
{
    int16_t carried = int16_t(Base::ToInt(double(value) * 100 + 0.5));
    f(carried);
    if (f.Reading())
        value = float(carried) * 0.01f;
}

}

bool MonsterInitData::IsPetType() const
{
    return ObjType == ErActorType::SumSysNoHit || ObjType == ErActorType::Hireling || ObjType == ErActorType::NoMovePet;
}

uint16_t MonsterInitData::ComputeMonsterFlags() const
{
    uint16_t flags = 0;
    AddIf(flags, FLAG_IS_HAVE_FACTION, FactionId != NoId);
    AddIf(flags, FLAG_IS_HAVE_FOLLOWOBJ, FollowingObjectCrid != NoId);
    AddIf(flags, FLAG_IS_PETOBJ, IsPetType());
    AddIf(flags, FLAG_IS_TASKGUARD, ObjType == ErActorType::TaskGuard);
    AddIf(flags, FLAG_IS_HAVE_TASK_LEAVE_TIME, TaskLeaveTime != 0);
    // Tells the width of Country, not whether it is there. From -126 to 127 it takes one byte;
    // -127 and -128 take the wide form.
    AddIf(flags, FLAG_IS_COUNTRY_8, Country >= -126 && Country <= 127);
    AddIf(flags, FLAG_IS_HAVE_ABNORMITY_STATE, AbnormityState != 0);
    // A camp outside 0..127 is not sent, and the reader then has -1.
    AddIf(flags, FLAG_IS_HAVE_CAMP, CampId >= 0 && CampId <= 127);
    AddIf(flags, FLAG_IS_HAVE_CUSTOM_SHAPE_ID, CustomShapeId != NoId);
    AddIf(flags, FLAG_IS_HAVE_TASK_SIGN, TaskSign != 0);
    AddIf(flags, FLAG_HOUSECARL_ATTRIB_FLAG, HousecarlAttribFlag != 0);
    // Works the other way round from the flags above: it is set when the buff header is zero and
    // left out.
    AddIf(flags, FLAG_IS_SKILLINNERSTATE_ZERO, BufferStateFlagHeader == 0);
    return flags;
}

void MonsterInitData::Fields(ArchiveFields& f)
{
    FuncNpcInitData::Fields(f);
    const uint8_t version = f.Stamp(CurrentMonsterVersion, MonsterVersion);
    f(MoveMode, RunSpeed, WalkSpeed, TurnSpeed, MaxHP0, HP, AttackSpeed, MaxMP0, MP);
    Hundredths(f, WeaponAttackRange);
    uint16_t flags = ComputeMonsterFlags();
    // Data before version 2 has a single byte of flags, so those above the low eight count as
    // unset.
    if (version < 2)
        f.As<uint8_t>(flags);
    else
        f(flags);
    if (f.Reading())
        MonsterFlagsRead = flags;

    f.Optional(Has(flags, FLAG_IS_HAVE_FACTION), FactionId, NoId);
    f.Optional(Has(flags, FLAG_IS_HAVE_FOLLOWOBJ), FollowingObjectCrid, NoId);
    if (Has(flags, FLAG_IS_COUNTRY_8))
        f.As<int8_t>(Country);
    else
        f(Country);
    Buffs(f, flags);
    Hirer(f, version, flags);
    f.Optional(Has(flags, FLAG_IS_HAVE_ABNORMITY_STATE), AbnormityState, 0);
    if (Has(flags, FLAG_IS_HAVE_CAMP))
        f.As<uint8_t>(CampId);
    else if (f.Reading())
        CampId = -1;
    f.Optional(Has(flags, FLAG_IS_HAVE_CUSTOM_SHAPE_ID), CustomShapeId, NoId);
    f.Optional(Has(flags, FLAG_IS_HAVE_TASK_SIGN), TaskSign, 0);
    f.Optional(Has(flags, FLAG_HOUSECARL_ATTRIB_FLAG), HousecarlAttribFlag, 0);
    if (version >= 7)
        f(TargetCrid);
    if (version >= 8)
        f(IsPlayBirthAction);
}

void MonsterInitData::Buffs(ArchiveFields& f, uint32_t flags)
{
    f.Optional(!Has(flags, FLAG_IS_SKILLINNERSTATE_ZERO), BufferStateFlagHeader, 0);
    // Bit i of the header tells whether slot i has its two values on the wire, so the header must
    // be known first. A header of 5, binary 101, carries slots 0 and 2. A writer skips a slot
    // whose bit is off, even if it holds something.
    for (size_t i = 0; i < BuffSlots; i++) {
        const bool used = BufferStateFlagHeader >> i & 1;
        f.Optional(used, IntFlag[i], 0);
        f.Optional(used, IntFlagReleaser[i], 0);
    }
}

void MonsterInitData::Hirer(ArchiveFields& f, uint8_t version, uint32_t flags)
{
    // A writer sets at most one of these, since both come from the single ObjType.
    const bool pet = Has(flags, FLAG_IS_PETOBJ), guard = Has(flags, FLAG_IS_TASKGUARD);
    if (pet || guard) {
        f(HirerCrid);
        if (version != 0)
            f(HirerHPMax, HirerMPMax);
    }
    if (pet) {
        f.ShortText(HireName);
        f(PosFlag);
        if (version > 5) {
            f(TaskMode);
            f.ShortText(HostName);
        }
    }
    if (guard) {
        f.ShortText(HostName);
        if (Has(flags, FLAG_IS_HAVE_TASK_LEAVE_TIME))
            f(TaskLeaveTime);
    }
    // Empties the names and the time that the received flags rule out, so that a reused object
    // does not keep them. HostName can come with a pet or a guard, so it goes only when there is
    // neither.
    if (f.Reading()) {
        if (!pet)
            HireName.clear();
        if (!guard)
            TaskLeaveTime = 0;
        if (!pet && !guard)
            HostName.clear();
    }
}

}
