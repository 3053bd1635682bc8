/*
 * Builds and reads repair requests and the server's reports of item wear. What a request carries
 * depends on its mode, so Add and Parse have to agree on which modes use the panel and the
 * payload. UpdateItemWear and ReadItemWear form a second pair with a payload of fixed size.
 */
#include "Protocol/Game/Items/RepairMessages.h"

#include "Base/Bytes.h"
#include "Protocol/Game/Items/ItemMessages.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;
using ArchiveExtensions::Pack;

static int32_t PanelOf(uint16_t para) { return para == NoPara ? -1 : para; }

HPackMessage RepairItemRequest::Add(HPackChainWriter& w, RepairMode mode, int32_t panel, uint32_t erid)
{
    // Repairing everything needs neither panel nor item: both arguments are ignored and no payload
    // is sent.
    if (mode == RepairMode::All)
        return w.Add(FMI_CTOS_ER_REPAIRITEM, 0, uint16_t(mode), NoPara);
    // Body overrides the caller's panel with Equipment1 and sends 0 as the item.
    return w.Add(FMI_CTOS_ER_REPAIRITEM, uint16_t(mode == RepairMode::Body ? UiPanel::Equipment1 : panel), uint16_t(mode), NoPara,
                 Pack(mode == RepairMode::One ? erid : 0));
}

std::optional<RepairItemRequest> RepairItemRequest::Parse(const HPackMessage& m)
{
    const auto mode = RepairMode(m.Para2);
    // The cast above accepts any number, so the range is checked here. The payload size matters
    // for One alone.
    if (m.Cmd != FMI_CTOS_ER_REPAIRITEM || mode > RepairMode::All || (mode == RepairMode::One && m.Data.size() != 4))
        return {};
    return RepairItemRequest{PanelOf(m.Para1), mode, mode == RepairMode::One ? Base::Load<int32_t>(m.Data) : -1};
}

namespace RepairMessages {

SPackMessage UpdateItemWear(int32_t panel, int32_t x, int32_t y, uint32_t playerCrid, uint32_t excelOrErid, int32_t wear,
                            float repairIntensity)
{
    return {FMI_STOC_UPDATEITEMWEAR, uint16_t(panel), uint16_t(x), uint16_t(y),
            Pack(playerCrid, excelOrErid, wear, int32_t(3), repairIntensity)};
}

std::optional<ItemWear> ReadItemWear(const SPackMessage& m)
{
    if (m.Cmd != FMI_STOC_UPDATEITEMWEAR || m.Data.size() != ItemWearSize)
        return {};
    ArchiveReader r(m.Data);
    // Braces fix the reads from left to right, which the reader depends on. An x sent as -1 comes
    // back as 65535.
    return ItemWear{PanelOf(m.Para1), m.Para2, m.Para3, r.U32(), r.U32(), r.I32(), r.I32(), r.F32()};
}

SPackMessage RepairItemReturn(int32_t result) { return {FMI_STOC_ER_REPAIRITEM_RETURN, uint16_t(result), N, N}; }

bool IsReported(int32_t result)
{
    constexpr int32_t reported[] = {-10009, -10007, -10001, -10000, -9, -7, -1, 0};
    // Exact matches only: -9 is reported, -8 isn't.
    return std::ranges::count(reported, result) > 0;
}

}

}
