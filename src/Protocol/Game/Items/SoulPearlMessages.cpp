/*
 * Builds soul pearl operations, which share one command and differ by the code in the first
 * parameter, and parses them back. AddRouse carries a number and AddOp an empty payload; after
 * Parse, TryX tells the two apart by length.
 */
#include "Protocol/Game/Items/SoulPearlMessages.h"

#include "Base/Bytes.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;

HPackMessage SoulPearlRequest::AddRouse(HPackChainWriter& w, uint16_t op, int32_t x)
{
    return w.Add(FMI_CTOS_ER_SOULPEARL_BASE_OPERATOR, op, N, N, ArchiveExtensions::Pack(x));
}

HPackMessage SoulPearlRequest::AddOp(HPackChainWriter& w, uint16_t op)
{
    return w.Add(FMI_CTOS_ER_SOULPEARL_BASE_OPERATOR, op, N, N, std::string_view());
}

std::optional<SoulPearlRequest> SoulPearlRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FMI_CTOS_ER_SOULPEARL_BASE_OPERATOR)
        return std::nullopt;
    return SoulPearlRequest{m.Para1, m.Para2, m.Para3, m.Data};
}

bool SoulPearlRequest::TryX(int32_t& x) const
{
    const bool fits = Data.size() == sizeof x;
    // x becomes 0 when the payload isn't exactly four bytes.
    x = fits ? Base::Load<int32_t>(Data) : 0;
    return fits;
}

SPackMessage SoulPearlMessages::Return(uint16_t op, uint16_t error)
{
    // The error travels in the third parameter, where Read looks for it.
    return {FMI_STOC_SOULPEARL_BASE_OPERATOR_RETURN, op, 0, error};
}
SPackMessage SoulPearlMessages::SoulEquipNum(uint8_t n) { return {FMI_STOC_SOULEQUIPNUM, n, NoPara, NoPara}; }

}
