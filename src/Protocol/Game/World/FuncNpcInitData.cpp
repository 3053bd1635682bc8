/*
 * Reads and writes the NPC layer behind that of the movable object. A writer computes a flag byte
 * from the values that differ from their defaults, and a reader goes by the byte it received. The
 * flags come before the parts they announce, so the order of the calls is the wire format.
 */
#include "Protocol/Game/World/FuncNpcInitData.h"

#include "Base/Errors.h"

#include <cmath>

namespace Zelk::Protocol::Game {

using ArchiveExtensions::AddIf;
using ArchiveExtensions::Has;

uint8_t FuncNpcInitData::ComputeNpcFlags() const
{
    uint8_t flags = 0;
    AddIf(flags, NPC_FLAG_IS_HAVE_EFFECT, !ScriptEffects.empty());
    AddIf(flags, NPC_FLAG_IS_RADAR_VIP, IsRadarVip);
    AddIf(flags, NPC_FLAG_IS_HAVE_SEE_MODE, SeeMode != 0);
    // Times within 0.01 of zero count as none, and FinalScale is then left out too, whatever it
    // holds.
    AddIf(flags, NPC_FLAG_IS_SCALING, std::abs(ScalingTime) > 0.01f);
    AddIf(flags, NPC_FLAG_IS_HAVE_GATHERNUM, GatherNumber != 0);
    AddIf(flags, NPC_FLAG_IS_HAVE_IDLE_ACTION, IdleActionId != 0);
    AddIf(flags, NPC_FLAG_IS_HAVE_FACTION, NpcFactionId != 0xFFFFFFFF);
    return flags;
}

void FuncNpcInitData::Fields(ArchiveFields& f)
{
    DynamicInitData::Fields(f);
    if (!f.Reading() && std::abs(int64_t(RadarIconType)) > 127)
        throw Base::ArgumentOutOfRange("RadarIconType");
    const uint8_t version = f.Stamp(CurrentNpcVersion, NpcVersion);
    const uint8_t flags = f.Stamp(ComputeNpcFlags(), NpcFlagsRead);
    // The bit itself is the value; no further bytes carry it.
    f.Bit(flags, NPC_FLAG_IS_RADAR_VIP, IsRadarVip);

    // Without the flag a reader drops old effects, so that a reused object keeps none.
    if (Has(flags, NPC_FLAG_IS_HAVE_EFFECT))
        f.List<uint8_t>(ScriptEffects, MaxScriptEffects);
    else if (f.Reading())
        ScriptEffects.clear();
    f.As<int8_t>(RadarIconType);
    f.Optional(Has(flags, NPC_FLAG_IS_HAVE_SEE_MODE), SeeMode, 0);
    // Shares the bit of SeeMode: with SeeMode 0, a value of 5 is not sent.
    f.Optional(Has(flags, NPC_FLAG_IS_HAVE_SEE_MODE), SeeModeVal, -1);
    if (version != 0)
        f(ObjType);
    f.Optional(Has(flags, NPC_FLAG_IS_HAVE_GATHERNUM), GatherNumber, 0);
    f.Optional(Has(flags, NPC_FLAG_IS_SCALING), ScalingTime, 0);
    f.Optional(Has(flags, NPC_FLAG_IS_SCALING), FinalScale, 0);
    f.Optional(Has(flags, NPC_FLAG_IS_HAVE_IDLE_ACTION), IdleActionId, 0);
    f.Optional(Has(flags, NPC_FLAG_IS_HAVE_FACTION), NpcFactionId, 0xFFFFFFFF);
}

}
