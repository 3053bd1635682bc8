/*
 * Builds the server's star soul messages and converts panel positions to and from payload bytes.
 * Small codes go into the 16-bit parameters, unused ones hold N, and wider values are packed into
 * the payload.
 */
#include "Protocol/Game/Items/XingHunMessages.h"

#include "Base/Bytes.h"

namespace Zelk::Protocol::Game::XingHunMessages {

using ArchiveExtensions::Pack;
using namespace FmiCmd;

std::optional<XingHunPos> ParsePos(std::string_view data)
{
    // Checked before loading, so that the reads at offsets 0 and 4 stay inside data. Four or
    // twelve bytes give none, not half a position.
    if (data.size() != 2 * sizeof(int32_t))
        return std::nullopt;
    return XingHunPos{Base::Load<int32_t>(data), Base::Load<int32_t>(data, sizeof(int32_t))};
}

std::string Pos(int32_t x, int32_t y) { return Pack(x, y); }

SPackMessage AuguryReturn(int32_t level, int32_t score)
{
    return {FMI_STOC_XINGHUN_AUGURY_RETURN, uint16_t(level), N, N, Pack(score)};
}
SPackMessage Sold(int32_t x, int32_t y, int32_t money)
{
    return {FMI_STOC_XINGHUN_AUGURY_RETURN, SoldTag, N, N, Pack(x, y, money)};
}
SPackMessage AuguryNum(int32_t num) { return {FMI_STOC_GS_UPDATEAUGURYNUM, N, N, N, Pack(num)}; }
SPackMessage UpdateLevelResult(uint16_t code) { return {FMI_CTOS_XINGHUN_UPDATELEVEL_RETURN, code, N, N}; }

SPackMessage ShopResult(uint16_t code, uint32_t a, uint32_t b)
{
    // Success carries eight bytes and ScoreSet four; for Short and BagFull the payload stays
    // empty, whatever a and b are.
    return {FMI_STOC_AUGURY_OPERATE_RESULT, code, N, N,
            code == AuguryShopResult::Success    ? Pack(a, b)
            : code == AuguryShopResult::ScoreSet ? Pack(a)
                                                 : std::string()};
}

}
