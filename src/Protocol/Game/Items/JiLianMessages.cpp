/*
 * Packs requests into a chain writer through the housecarl operation command and turns received
 * messages back into plain structs. Parse looks at the command and copies the rest; the Try
 * methods then decode the payload, judging it by its exact length. In the server's direction
 * Return fills the three parameters with operation, success and error, and Read takes them out in
 * the same order.
 */
#include "Protocol/Game/Items/JiLianMessages.h"

#include "Base/Bytes.h"

#include "Protocol/Game/Items/HousecarlMessages.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;
using HousecarlMessages::AddOperate;

HPackMessage JiLianRequest::AddBeginSuck(HPackChainWriter& w, int32_t x)
{
    return AddOperate(w, JiLianOp::BeginSuck, N, 0, Pack(x));
}

HPackMessage JiLianRequest::AddRandEffect(HPackChainWriter& w, uint32_t erid, bool super)
{
    // super goes out as 0 or 1.
    return AddOperate(w, JiLianOp::RandEffect, super, N, U32(erid));
}

HPackMessage JiLianRequest::AddCompose(HPackChainWriter& w, uint32_t main, uint32_t ass)
{
    return AddOperate(w, JiLianOp::Compose, N, N, Pack(main, ass));
}

std::string JiLianRequest::U32(uint32_t v) { return Pack(v); }

std::optional<JiLianRequest> JiLianRequest::Parse(const HPackMessage& m)
{
    // An unknown operation or an odd payload size still parses; the size is judged later by TryD0
    // or TryCompose.
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_HOUSECARL_BASE_OPERATOR)
        return std::nullopt;
    return JiLianRequest{m.Para1, m.Para2, m.Para3, m.Data};
}

bool JiLianRequest::TryD0(uint32_t& v) const
{
    const bool fits = Data.size() == sizeof v;
    // The output is written on failure too, so a five-byte payload leaves 0 in v, not its old
    // value.
    v = fits ? Base::Load<uint32_t>(Data) : 0;
    return fits;
}

bool JiLianRequest::TryCompose(uint32_t& main, uint32_t& ass) const
{
    const bool fits = Data.size() == sizeof main + sizeof ass;
    main = fits ? Base::Load<uint32_t>(Data) : 0;
    // The second number starts at byte 4, right behind main.
    ass = fits ? Base::Load<uint32_t>(Data, sizeof main) : 0;
    return fits;
}

namespace JiLianMessages {

void Refined::Fields(ArchiveFields& f)
{
    f(Erid, Successes, Total, Matches);
    // Eight two-byte values follow the 16 bytes of the four numbers, which makes the 32 of Size.
    for (uint16_t& matches : EffectMatches)
        f(matches);
}

SPackMessage Return(uint16_t op, uint16_t success, uint16_t error, std::string data)
{
    return {FmiCmd::FMI_STOC_HOUSECARL_BASE_OPERATOR_RETURN, op, success, error, std::move(data)};
}

SPackMessage RandEffectDone(uint32_t erid) { return Return(JiLianOp::RandEffect, 1, JiLianError::None, Pack(erid)); }
Reply Read(const SPackMessage& m) { return {m.Para1, m.Para2, m.Para3, HousecarlMessages::U32At(m.Data, 0)}; }

}

}
