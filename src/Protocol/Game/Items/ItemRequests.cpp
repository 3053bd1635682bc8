/*
 * Turns the client's item messages into typed requests, and builds two of the forms in which
 * panels are asked for. Each Parse compares the command number, and those that read numbers from
 * the data check its length before they load from fixed offsets. A failed check gives none instead
 * of an exception. Only the form of a message is judged here; whether the panel, slot or item
 * exists is for the caller to find out.
 */
#include "Protocol/Game/Items/ItemRequests.h"

#include "Base/Bytes.h"
#include "Protocol/Game/Core/ArchiveReader.h"

namespace Zelk::Protocol::Game {

using Base::Load;

namespace {

// The six int32 members of ItemMove, 6 * 4.
constexpr size_t MoveSize = 24;

// Reads one move from the front and ignores what follows, so callers may pass a longer view; they
// check the length beforehand.
ItemMove ReadMove(std::string_view data)
{
    ArchiveReader reader(data);
    ArchiveFields f(reader);
    ItemMove move;
    f(move);
    return move;
}

/// How long the data of a trade is; none: anything from one number on.
std::optional<size_t> TradeSize(uint16_t mode)
{
    switch (mode) {
    case NpcTradeActionRequest::Sell:
    case NpcTradeActionRequest::BuyBack:
    case NpcTradeActionRequest::WithoutRow: return 4;
    case NpcTradeActionRequest::Buy: return 12;
    case NpcTradeActionRequest::WithRow: return 8;
    // None makes the caller ask for at least four bytes, enough for ItemId, so modes not listed
    // here still get through.
    default: return std::nullopt;
    }
}

}

std::optional<CanOptItemPanelRequest> CanOptItemPanelRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_GET_CAN_OPT_ITEM_PANEL)
        return std::nullopt;
    return CanOptItemPanelRequest{m.Para1};
}

std::optional<GetUiItemInfoRequest> GetUiItemInfoRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_GETUIITEMINFO)
        return std::nullopt;
    // The parameters choose the form: a Para2 other than zero means a whole panel, both zero mean
    // a batch, and Para1 alone names the panel of a slot. A slot of panel 0 therefore cannot be
    // asked for.
    if (m.Para2 != 0)
        return GetUiItemInfoRequest{.Kind = GetUiItemInfoKind::Panel, .Panel = m.Para1};
    if (m.Para1 == 0) {
        // In a batch Para3 repeats the number of panel bytes, and the two must agree.
        if (m.Data.size() != m.Para3)
            return std::nullopt;
        return GetUiItemInfoRequest{.Kind = GetUiItemInfoKind::Batch, .Panels = m.Data};
    }
    GetUiItemInfoRequest slot{.Kind = GetUiItemInfoKind::Slot, .Panel = m.Para1};
    // A slot comes as two bytes or as two int32; lengths of 0, 1 and 3 to 7 are refused. The cast
    // to uint8_t keeps a byte such as 200 from turning negative where char is signed.
    if (m.Data.size() == 2) {
        slot.X = uint8_t(m.Data[0]);
        slot.Y = uint8_t(m.Data[1]);
    } else if (m.Data.size() >= 8) {
        slot.X = Load<int32_t>(m.Data, 0);
        slot.Y = Load<int32_t>(m.Data, 4);
    } else {
        return std::nullopt;
    }
    return slot;
}

HPackMessage GetUiItemInfoRequest::AddPanel(HPackChainWriter& writer, uint16_t panel)
{
    // The 1 in Para2 is what makes Parse take this as a whole panel, even for panel 0.
    return writer.Add(FmiCmd::FMI_CTOS_ER_GETUIITEMINFO, panel, 1, NoPara);
}

HPackMessage GetUiItemInfoRequest::AddBatch(HPackChainWriter& writer, std::string_view panels)
{
    // The list may hold at most 65535 panels, since its length has to fit the 16 bits of Para3
    // that Parse compares it with.
    return writer.Add(FmiCmd::FMI_CTOS_ER_GETUIITEMINFO, 0, 0, uint16_t(panels.size()), panels);
}

std::optional<UpdateItemPosRequest> UpdateItemPosRequest::Parse(const HPackMessage& m)
{
    // Para1 counts the moves, 1 to 30, and the data must be exactly that many: 3 moves need 72
    // bytes.
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_UPDATEUIITEMPOS || m.Para1 < 1 || m.Para1 > MaxMoves || m.Data.size() != m.Para1 * MoveSize)
        return std::nullopt;
    UpdateItemPosRequest request;
    for (size_t i = 0; i < m.Para1; i++)
        request.Moves.push_back(ReadMove(std::string_view(m.Data).substr(i * MoveSize)));
    return request;
}

std::optional<DiscardItemRequest> DiscardItemRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_DISCARDUIITEM || m.Data.size() != 8)
        return std::nullopt;
    return DiscardItemRequest{m.Para1, m.Para2, m.Para3, Finite(Load<float>(m.Data, 0)), Finite(Load<float>(m.Data, 4))};
}

std::optional<UseItemRequest> UseItemRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_USEUIITEM || m.Data.size() != 12)
        return std::nullopt;
    return UseItemRequest{
        m.Para1, m.Para2, m.Para3, Load<uint32_t>(m.Data, 0), Finite(Load<float>(m.Data, 4)), Finite(Load<float>(m.Data, 8))};
}

std::optional<SplitUniteItemRequest> SplitUniteItemRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd == FmiCmd::FMI_CTOS_ER_UNITE_ITEM && m.Data.size() == MoveSize)
        return SplitUniteItemRequest{.IsSplit = false, .Move = ReadMove(m.Data)};
    // A unite message of the wrong length also ends here, because its command is not the split
    // one. A split has the count behind the move, 24 + 4 = 28 bytes.
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_SPLIT_ITEM || m.Data.size() != MoveSize + sizeof(int32_t))
        return std::nullopt;
    const SplitUniteItemRequest split{.IsSplit = true, .Move = ReadMove(m.Data), .Count = Load<int32_t>(m.Data, MoveSize)};
    // These two rules hold for splits alone; a unite has no count and may start from ItemSpecial.
    if (split.Count < 1 || split.Move.SrcPanel == UiPanel::ItemSpecial)
        return std::nullopt;
    return split;
}

std::optional<NpcTradeActionRequest> NpcTradeActionRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_NPC_TRADEACTION || m.Para3 < 1 || m.Para3 > MaxCount)
        return std::nullopt;
    const std::optional<size_t> size = TradeSize(m.Para1);
    if (size ? m.Data.size() != *size : m.Data.size() < 4)
        return std::nullopt;
    NpcTradeActionRequest request{.Mode = m.Para1, .Para2 = m.Para2, .Count = m.Para3, .ItemId = Load<uint32_t>(m.Data)};
    // Row follows ItemId in these two modes, whose sizes of 12 and 8 bytes were checked above. In
    // the other modes it stays -1, even if more data came along.
    if (request.Mode == Buy || request.Mode == WithRow)
        request.Row = Load<int32_t>(m.Data, 4);
    return request;
}

std::optional<NpcTradeEndRequest> NpcTradeEndRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_NPC_TRADEEND)
        return std::nullopt;
    // The id may be missing: with fewer than four bytes the request is still accepted and keeps
    // 0xFFFFFFFF.
    return NpcTradeEndRequest{m.Data.size() >= 4 ? Load<uint32_t>(m.Data) : 0xFFFFFFFF};
}

}
