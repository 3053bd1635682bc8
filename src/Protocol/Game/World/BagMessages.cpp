/*
 * Maps panel ids to bag positions, reads the request to sort a panel and builds two bag packets.
 */
#include "Protocol/Game/World/BagMessages.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Protocol::Game {

// Panel 24 gives 2, its place in Panels.
int32_t BagLimits::Index(int32_t panel)
{
    const auto found = std::ranges::find(Panels, panel);
    return found == Panels.end() ? -1 : int32_t(found - Panels.begin());
}

bool BagLimits::IsPackage(int32_t panel) { return Index(panel) >= 0; }

std::optional<SortTrimPanelRequest> SortTrimPanelRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_SORT_TRIM_PANEL)
        return std::nullopt;
    // The parameter is taken as signed, so 0xFFFF gives -1.
    return SortTrimPanelRequest{int16_t(m.Para1)};
}

SPackMessage BagMessages::ChangeBackNum(uint8_t b1, uint8_t b2, uint8_t b3, uint8_t b4)
{
    // Each parameter carries two bytes, the first one high: 24 and 80 give 24 * 256 + 80 = 6224.
    return {FmiCmd::FMI_STOC_CHANGE_BACK_NUM, NoPara, uint16_t(b1 << 8 | b2), uint16_t(b3 << 8 | b4)};
}

SPackMessage BagMessages::FunctionalItem(int32_t excelId, uint32_t count, int64_t begin, int64_t end)
{
    return {FmiCmd::FMI_STOC_GAME_SHOP_PRICE, 0, 1, NoPara, ArchiveExtensions::Pack(excelId, count, begin, end)};
}

}
