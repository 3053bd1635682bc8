/*
 * Reads and writes a soldier through one Fields method that serves both directions. The monster
 * part comes first, then the version, the fixed fields and a word of flags that tells which
 * optional parts follow. On writing the flags are derived from the fields; on reading those in the
 * data decide, and absent parts mostly fall back to their defaults. The data has no field names,
 * so the order of the calls is the format, and a change to it shifts all that follows.
 */
#include "Protocol/Game/World/SoldierInitData.h"

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Base/Text.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::AddIf;
using ArchiveExtensions::Has;
using ArchiveExtensions::NoId;

namespace {}

// Nothing stores these flags for writing; a field is left out by giving it its empty value, such
// as NoId, -1 or 0.
uint32_t SoldierInitData::ComputeSoldierFlags() const
{
    uint32_t flags = 0;
    AddIf(flags, SOLDIER_IS_HAVE_TEAM_NAME, !TeamName.empty());
    AddIf(flags, SOLDIER_IS_TEAM_LEADER, IsTeamLeader);
    AddIf(flags, SOLDIER_IS_APPLY_PLAYER, IsApplyPlayer);
    AddIf(flags, SOLDIER_IS_BLUE_NAME, IsBlueName);
    AddIf(flags, SOLDIER_IS_MINING, IsMining);
    AddIf(flags, SOLDIER_IS_HAVE_PRAISE, PraiseType != -1);
    // Type -1 is no praise and 1 is praise without a name of its own. Type 3 sets both flags, type
    // 1 only the one above.
    AddIf(flags, SOLDIER_IS_CUSTOM_PRAISE, PraiseType != 1 && PraiseType != -1);
    AddIf(flags, SOLDIER_IS_EQUIPRIDESHAPEID, EquipRideShapeIds != NoShapes());
    AddIf(flags, SOLDIER_IS_DOACTION, CurrentDoActionIndex != -1);
    AddIf(flags, SOLDIER_IS_HAVE_RIDEEXCELID, RideExcelId != NoId);
    // A small id is written as a single byte: 200 sets the flag, 300 does not.
    AddIf(flags, SOLDIER_IS_NATION_8, NationId < 256);
    AddIf(flags, SOLDIER_IS_FACTIONMEMBERLEVEL_ZERO, FactionMemberLevel == 0);
    AddIf(flags, SOLDIER_IS_NATIONMEMBERLEVEL_ZERO, NationMemberLevel == 0);
    AddIf(flags, SOLDIER_IS_INVALID_KINDRED_ID, KindredId == NoId);
    // Also set without a kindred, as no icon is written then.
    AddIf(flags, SOLDIER_IS_INVALID_KINDRED_ICON_ID, KindredIconId == NoId || KindredId == NoId);
    // The bit stands for not flying, and Flight reads it inverted.
    AddIf(flags, SOLDIER_IS_INFLYING, IsFlying == 0);
    AddIf(flags, SOLDIER_IS_HAVE_HONOR_ITEM, HonorItemExcelId != NoId);
    AddIf(flags, SOLDIER_IS_DRESS_MODE, DressMode == 1);
    AddIf(flags, SOLDIER_IS_WING_MODE, WingMode == 1);
    AddIf(flags, SOLDIER_IS_FOLLOWPET_MODE, FollowPetMode == 1);
    return flags;
}

// Runs only on writing, before the soldier's own part begins; on reading, Name cuts and notes
// instead. Lengths are in UTF-16 units, not bytes.
void SoldierInitData::CheckLengths() const
{
    if (Base::Utf16Length(PlayerName) > MaxPlayerName)
        throw Base::ArgumentError(Base::Format("player name > {0} chars", MaxPlayerName));
    if (Base::Utf16Length(TeamName) > MaxTeamName)
        throw Base::ArgumentError(Base::Format("team name > {0} chars", MaxTeamName));
    if (Base::Utf16Length(PraiseName) > MaxPraiseName)
        throw Base::ArgumentError(Base::Format("praise name > {0} chars", MaxPraiseName));
    // Worn writes the index as 16 bits, so a value that narrowing would change, such as 40000, is
    // refused here.
    if (CurrentDoActionIndex != int16_t(CurrentDoActionIndex))
        throw Base::ArgumentOutOfRange("CurrentDoActionIndex");
}

void SoldierInitData::Fields(ArchiveFields& f)
{
    MonsterInitData::Fields(f);
    // The notes belong to one read; an object that is read into again starts without the old ones.
    if (f.Reading())
        ReadClamps.clear();
    else
        CheckLengths();

    // From here on this version decides which fields exist and how wide they are.
    const uint8_t version = f.Stamp(CurrentSoldierVersion, SoldierVersion);
    f(BattleUnitLogic, Profession, Age, Level, RideState, PortraitId, MaxHP, MaxMP, IdCard);
    f(FaceId, HairId, UseWeaponState, PlayerState, PkValue);
    // Computed on reading too, but the next step then replaces it with the flags from the data.
    uint32_t flags = ComputeSoldierFlags();
    // Version 0 has 16 bits for the flags, later ones 32.
    if (version == 0)
        f.As<uint16_t>(flags);
    else
        f(flags);
    if (f.Reading())
        SoldierFlagsRead = flags;
    // These four have no data behind them; the bit itself is the value.
    f.Bit(flags, SOLDIER_IS_TEAM_LEADER, IsTeamLeader);
    f.Bit(flags, SOLDIER_IS_APPLY_PLAYER, IsApplyPlayer);
    f.Bit(flags, SOLDIER_IS_BLUE_NAME, IsBlueName);
    f.Bit(flags, SOLDIER_IS_MINING, IsMining);

    // Without the clearing below, an object read into twice would keep the earlier team name.
    if (Has(flags, SOLDIER_IS_HAVE_TEAM_NAME))
        Name(f, TeamName, MaxTeamName, "team name");
    else if (f.Reading())
        TeamName.clear();
    f(PkType);
    Praise(f, version, flags);
    Worn(f, flags);

    if (Has(flags, SOLDIER_IS_NATION_8))
        f.As<uint8_t>(NationId);
    else
        f(NationId);
    f(FactionMemberLevel);
    f.Optional(!Has(flags, SOLDIER_IS_NATIONMEMBERLEVEL_ZERO), NationMemberLevel, 0);
    Name(f, PlayerName, MaxPlayerName, "player name");
    f.As<int8_t>(PlayerRights);
    Kindred(f, flags);
    f.Optional(Has(flags, SOLDIER_IS_HAVE_HONOR_ITEM), HonorItemExcelId, NoId);
    f(HoldWeaponState);
    Flight(f, version, flags);
    if (version >= 5)
        f(ComposeProType, ComposeLevel);
    // Older versions have four bytes here that must still be passed, or Modes would start too
    // early.
    if (version <= 9)
        f.Constant(uint32_t(0));    // has no meaning any more
    Modes(f, version, flags);
}

/// A name that is too long is cut, and all that follows is read from the wrong place; the checks of the object tell.
void SoldierInitData::Name(ArchiveFields& f, std::string& name, size_t most, const char* what)
{
    if (!f.Reading()) {
        f.ShortText(name);
        return;
    }
    // Read by hand, because the limit has to be applied between the length and the text.
    const size_t count = f.Reader().U8();
    // With a limit of 16, a length of 20 is noted here and 16 units are read.
    if (count > most)
        ReadClamps.push_back(Base::Format("{0} length {1}", what, count));
    name = f.Reader().Utf16(int64_t(std::min(count, most)));
}

void SoldierInitData::Praise(ArchiveFields& f, uint8_t version, uint32_t flags)
{
    if (!Has(flags, SOLDIER_IS_HAVE_PRAISE)) {
        if (f.Reading())
            PraiseType = -1;
        return;
    }
    const bool named = Has(flags, SOLDIER_IS_CUSTOM_PRAISE);
    // Before version 2 the type is in the data only when a name follows.
    f.Optional(named || version >= 2, PraiseType, -1);
    if (named) {
        Name(f, PraiseName, MaxPraiseName, "praise name");
    } else if (version >= 9) {
        f(PraiseId, JhPraiseId, PkTitleId);
    } else {
        f.Constant(uint64_t(0));    // ids of an older kind
        PraiseId = JhPraiseId = PkTitleId = NoId;
    }
}

void SoldierInitData::Worn(ArchiveFields& f, uint32_t flags)
{
    // Bit i stands for Equipment[i]: pieces at 0 and 3 give 9, and just these two follow, in that
    // order. On reading, the mask from the data replaces the one computed here.
    uint32_t worn = 0;
    for (size_t i = 0; i < Equipment.size(); i++)
        AddIf(worn, 1u << i, HasEquip(i));
    f(worn);
    for (size_t i = 0; i < Equipment.size(); i++)
        if (!(worn >> i & 1)) {
            if (f.Reading())
                Equipment[i].reset();
        } else {
            // Reading creates the piece anew before filling it, so nothing of an old one remains.
            // Writing dereferences it on the word of HasEquip, which set the bit.
            f(f.Reading() ? Equipment[i].emplace() : *Equipment[i]);
        }

    // Stays 0 without the flag, so the second loop then runs with no shape present and gives each
    // place NoId on reading.
    uint16_t shapes = 0;
    if (Has(flags, SOLDIER_IS_EQUIPRIDESHAPEID)) {
        for (size_t i = 0; i < EquipRideShapeIds.size(); i++)
            AddIf(shapes, 1u << i, EquipRideShapeIds[i] != NoId);
        f(shapes);
    }
    for (size_t i = 0; i < EquipRideShapeIds.size(); i++)
        f.Optional(shapes >> i & 1, EquipRideShapeIds[i], NoId);

    // The index and its target share one flag: without an action they read as -1 and NoId.
    const bool acting = Has(flags, SOLDIER_IS_DOACTION);
    if (acting)
        f.As<int16_t>(CurrentDoActionIndex);
    else if (f.Reading())
        CurrentDoActionIndex = -1;
    f.Optional(acting, DoActionTarget, NoId);
    f.Optional(Has(flags, SOLDIER_IS_HAVE_RIDEEXCELID), RideExcelId, NoId);
}

void SoldierInitData::Kindred(ArchiveFields& f, uint32_t flags)
{
    const bool member = !Has(flags, SOLDIER_IS_INVALID_KINDRED_ID);
    f.Optional(member, KindredId, NoId);
    f.Optional(member, KindredPro, 0);
    // A member may lack an icon; then only the id and KindredPro are in the data.
    f.Optional(member && !Has(flags, SOLDIER_IS_INVALID_KINDRED_ICON_ID), KindredIconId, NoId);
}

void SoldierInitData::Flight(ArchiveFields& f, uint8_t version, uint32_t flags)
{
    const bool flying = !Has(flags, SOLDIER_IS_INFLYING);
    f.Optional(flying, IsFlying, 0);
    f.Optional(flying, FlyExcelId, NoId);
    f.Optional(flying, FlyLine, NoId);
    f.Optional(flying, FlyDir, 0);
    f.Optional(flying, NextPoint, 0);
    // When not flying, the call takes nothing from the data and only sets the default, so it may
    // run for any version. A flying soldier has CurPoint from version 3 on; before that the field
    // keeps its value.
    if (!flying || version >= 3)
        f.Optional(flying, CurPoint, 0);
    // The same pattern from version 4 on, but the default is 1000 and not 0.
    if (!flying || version >= 4)
        f.Optional(flying, PosY, 1000);
}

void SoldierInitData::Modes(ArchiveFields& f, uint8_t version, uint32_t flags)
{
    // Version and flag must both agree: with the wing bit set in version 12, nothing is read and
    // WingMode becomes 0.
    f.Optional(version >= 7 && Has(flags, SOLDIER_IS_DRESS_MODE), DressMode, 0);
    f.Optional(version >= 13 && Has(flags, SOLDIER_IS_WING_MODE), WingMode, 0);
    // This field and TeamId depend on the version alone; for older data they keep what the object
    // held.
    if (version >= 11)
        f(IsHaveVipCardName);
    if (version >= 12)
        f(TeamId);
    f.Optional(version >= 14 && Has(flags, SOLDIER_IS_FOLLOWPET_MODE), FollowPetMode, 0);
}

}
