/*
 * Builds and reads the packets of the in-game shop in both directions. Client requests are added
 * to an HPackChainWriter and parsed back into optionals, which stay empty when the message does
 * not fit. Apart from the one that opens the panel, the server's answers share the command
 * FMI_STOC_CHANGE_GOLD_RESERVE, and Para1 carries the GameShopOp that tells them apart, so a
 * reader has to look at it before interpreting the data.
 */
#include "Protocol/Game/Items/GameShopMessages.h"

#include "Protocol/Game/Core/IntList.h"
#include "Protocol/Game/Items/DepotRequests.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;
using ArchiveExtensions::Pack;

std::optional<BuyGoodsInfo> BuyGoodsInfo::TryParse(std::string_view data)
{
    return data.size() < GameShopLimits::BuyInfoSize ? std::nullopt : std::optional(FromBytes(data));
}

HPackMessage BuyGoodsRequest::AddTo(HPackChainWriter& w, uint16_t tab, uint16_t count, uint16_t coin, int32_t unitPrice,
                                    int32_t goodsId, int32_t goodsIndex)
{
    // The empty braces stand for the FeatureRecord base, which counts as the first element of the
    // aggregate; the 0 after them is Version.
    return w.Add(FMI_CTOS_ER_BUY_GOODS_FROM_SYS, tab, count, coin, BuyGoodsInfo{{}, 0, unitPrice, goodsId, goodsIndex}.ToArray());
}

std::optional<BuyGoodsRequest> BuyGoodsRequest::Parse(const HPackMessage& m)
{
    const auto info = BuyGoodsInfo::TryParse(m.Data);
    if (m.Cmd != FMI_CTOS_ER_BUY_GOODS_FROM_SYS || !info)
        return {};
    return BuyGoodsRequest{m.Para1, m.Para2, m.Para3, *info};
}

HPackMessage GameShopRequests::AddQueryMoney(HPackChainWriter& w) { return w.Add(FMI_CTOS_ER_GET_REMNANT_MONEY, N, N, N); }
HPackMessage GameShopRequests::AddPanelState(HPackChainWriter& w, bool open)
{
    return DepotRequests::AddPanelState(w, GameShopLimits::Panel, open);
}

std::optional<bool> GameShopRequests::ParsePanelState(const HPackMessage& m)
{
    // Three outcomes: true when Para2 is 1, false for another Para2, and empty when the message
    // concerns another command or panel.
    return m.Cmd == FMI_CTOS_ER_PANELSTATE && m.Para1 == GameShopLimits::Panel ? std::optional(m.Para2 == 1) : std::nullopt;
}

namespace GameShopMessages {

SPackMessage OpenPanel() { return {FMI_STOC_OPEN_PLAYER_PANEL, GameShopLimits::Panel, N, N}; }
SPackMessage Pair(uint16_t op, int32_t a, int32_t b) { return {FMI_STOC_CHANGE_GOLD_RESERVE, op, N, N, Pack(a, b)}; }
SPackMessage Result(uint16_t op) { return {FMI_STOC_CHANGE_GOLD_RESERVE, op, N, N}; }

SPackMessage InitData(int32_t gold, int32_t bindGold, int32_t rate, int32_t bindRate, std::string_view address)
{
    const std::string units = FeatureWire::PlainText(address);
    // Each UTF-16 unit takes two bytes, so 255 units are 510 bytes. The count travels in a single
    // byte, where 256 would wrap to 0.
    if (units.size() / 2 > UINT8_MAX)
        throw Base::ArgumentError("adres en çok 255 karakter");
    return {FMI_STOC_CHANGE_GOLD_RESERVE, GameShopOp::Init, N, N,
            Pack(uint8_t(0), gold, bindGold, rate, bindRate, uint8_t(units.size() / 2)) + units};
}

SPackMessage BuyPart(uint16_t coin, int32_t goodsId, int32_t total, int32_t count)
{
    return {FMI_STOC_CHANGE_GOLD_RESERVE, GameShopOp::Bought, coin, N, Pack(goodsId, total, count)};
}

// Checks neither command nor operation; the caller has to know that the data is a list of
// integers.
Reading Read(const SPackMessage& m) { return {m.Para1, m.Para2, IntList::Read(m.Data)}; }

std::optional<Init> ReadInit(const SPackMessage& m)
try {
    if (!FeatureWire::Is(m, FMI_STOC_CHANGE_GOLD_RESERVE, {GameShopOp::Init}))
        return {};
    ArchiveReader r(m.Data);
    r.U8();
    // Braces evaluate their elements from left to right, so the reads follow the byte order that
    // InitData writes. The last U8 is the length in units of the address after it.
    return Init{r.I32(), r.I32(), r.I32(), r.I32(), r.Utf16(r.U8())};
} catch (const ArchiveUnderflowException&) {
    return {};
}

}

}
