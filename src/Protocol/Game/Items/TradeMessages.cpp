/*
 * Builds and reads the messages of a trade between two players. Client actions carry their code in
 * the first parameter, and Parse folds their different payloads into one struct. On the server's
 * side Act frames what the partner did, while the answers to a player's own accept or cancel use a
 * separate result command. Positions in the trade grid travel in the parameters, items and amounts
 * in the payload.
 */
#include "Protocol/Game/Items/TradeMessages.h"

#include "Base/Bytes.h"
#include "Protocol/Game/Items/ItemMessages.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;
using ArchiveExtensions::Pack;

HPackMessage TradeActionRequest::AddRequest(HPackChainWriter& w, uint32_t targetCrid)
{
    return w.Add(FMI_CTOS_ER_PLAYER_TRADEACTION, TradeAction::Request, 0, 0, Pack(targetCrid));
}

HPackMessage TradeActionRequest::AddRefuse(HPackChainWriter& w, uint32_t requesterCrid)
{
    return w.Add(FMI_CTOS_ER_PLAYER_TRADEACTION, TradeAction::Refuse, 0, 0, Pack(requesterCrid));
}

HPackMessage TradeActionRequest::AddAccept(HPackChainWriter& w, uint32_t requesterCrid)
{
    // Goes out under the GS command, unlike the other actions here.
    return w.Add(FMI_CTOS_GS_PLAYER_TRADEACTION, TradeAction::Accept, 0, 0, Pack(requesterCrid));
}

HPackMessage TradeActionRequest::AddItem(HPackChainWriter& w, int32_t destX, int32_t destY, uint32_t erid, int32_t panel,
                                         int32_t x, int32_t y)
{
    // The parameters hold the target cell in the trade grid and the payload the source: item,
    // panel, x and y, 16 bytes in all. Parse insists on that size.
    return w.Add(FMI_CTOS_ER_PLAYER_TRADEACTION, TradeAction::AddItem, uint16_t(destX), uint16_t(destY), Pack(erid, panel, x, y));
}

HPackMessage TradeActionRequest::AddRemoveItem(HPackChainWriter& w, int32_t destX, int32_t destY, uint32_t erid)
{
    return w.Add(FMI_CTOS_ER_PLAYER_TRADEACTION, TradeAction::RemoveItem, uint16_t(destX), uint16_t(destY), Pack(erid));
}

HPackMessage TradeActionRequest::AddSetMoney(HPackChainWriter& w, int32_t money)
{
    return w.Add(FMI_CTOS_ER_PLAYER_TRADEACTION, TradeAction::SetMoney, NoPara, NoPara, Pack(money));
}

HPackMessage TradeActionRequest::AddSimple(HPackChainWriter& w, uint16_t action)
{
    // For actions that need nothing but their code, such as Lock or Confirm.
    return w.Add(FMI_CTOS_ER_PLAYER_TRADEACTION, action, NoPara, NoPara);
}

std::optional<TradeActionRequest> TradeActionRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FMI_CTOS_ER_PLAYER_TRADEACTION)
        return {};
    // Other actions have at most one number of interest. Without a payload, as from AddSimple,
    // Value is 0 and the source fields keep their -1.
    if (m.Para1 != TradeAction::AddItem)
        return TradeActionRequest{m.Para1, m.Para2, m.Para3, Base::LoadOr<int32_t>(m.Data, 0, 0)};
    if (m.Data.size() != 16)
        return {};
    ArchiveReader r(m.Data);
    // The braces guarantee that the four reads run in the order AddItem packed them: item, panel,
    // x, y.
    return TradeActionRequest{m.Para1, m.Para2, m.Para3, r.I32(), r.I32(), r.I32(), r.I32()};
}

namespace TradeMessages {

SPackMessage Act(uint16_t action, uint16_t p2, uint16_t p3, std::string data)
{
    return {FMI_STOC_PLAYER_TRADEACTION, action, p2, p3, std::move(data)};
}

SPackMessage Accepted(uint32_t acceptorCrid, int32_t requesterPoint)
{
    return Act(TradeAction::Accept, N, N, Pack(acceptorCrid, requesterPoint));
}

SPackMessage AcceptOk(uint32_t requesterCrid, int32_t ownPoint)
{
    // A second parameter of 1 marks success; AcceptFailed sends 0 there and the requester's state
    // in the third.
    return {FMI_STOC_PLAYER_TRADEACTION_RESULT, TradeAction::Accept, 1, N, Pack(requesterCrid, ownPoint)};
}

SPackMessage AcceptFailed(uint16_t requesterState)
{
    return {FMI_STOC_PLAYER_TRADEACTION_RESULT, TradeAction::Accept, 0, requesterState};
}
SPackMessage CancelAck() { return {FMI_STOC_PLAYER_TRADEACTION_RESULT, TradeAction::Cancel, N, N}; }
SPackMessage ShowInfo(uint16_t code) { return {FMI_STOC_SHOWINFO, code, N, N}; }

SPackMessage AddItem(int32_t destX, int32_t destY, const ItemWholeInfo& item)
{
    // The whole item is sent, not just its id, so the payload is longer than in the client's
    // AddItem.
    return Act(TradeAction::AddItem, uint16_t(destX), uint16_t(destY), item.ToArray());
}

SPackMessage CheckItem(const std::vector<TradeCheckInfo>& items)
{
    std::string data;
    // Each record takes six bytes, four of id and two of position, with no count in front;
    // ParseCheckItem works it out from the length.
    for (const TradeCheckInfo& item : items)
        data += Pack(item.Erid, item.DestX, item.DestY);
    return Act(TradeAction::CheckItem, N, N, data);
}

SPackMessage MoneyChanged(uint32_t bound, uint32_t free, int32_t freeDelta)
{
    return ItemMessages::SetMoneyChanged(TradeLimits::MoneyChangeType, bound, 0, free, freeDelta);
}

std::vector<TradeCheckInfo> ParseCheckItem(const SPackMessage& m)
{
    ArchiveReader r(m.Data);
    // The division drops an incomplete tail: 20 bytes give three records and leave two bytes
    // unread. The braces keep the reads in order.
    return FeatureWire::ReadList(r, r.Length() / TradeLimits::CheckInfoSize,
                                 [](ArchiveReader& from) { return TradeCheckInfo{from.U32(), from.U8(), from.U8()}; });
}

}

}
