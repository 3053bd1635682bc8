/*
 * Defines the vocabulary of a trade: action codes used in both directions, result and notice
 * codes, grid limits, and the structs parsed from messages. A client action is written by one of
 * the Add methods and read by Parse. The functions in TradeMessages have similar names but build
 * what the server sends, most of them through Act. The code enums are wire numbers, so their order
 * matters.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Items/ItemWholeInfo.h"

namespace Zelk::Protocol::Game {

namespace TradeAction {
// Counted from 0: Accept is 2, AddItem 10 and CheckItem 14. New actions belong at the end, or the
// later ones change their meaning.
enum : uint16_t {
    Request,
    CancelRequest,
    Accept,
    Refuse,
    Lock,
    Unlock,
    Confirm,
    CancelConfirm,
    Cancel,
    Result,
    AddItem,
    RemoveItem,
    SetMoney,
    SetPoint,
    CheckItem
};
}
enum class TradeState : uint8_t { End, Request, Exchange, Locked, Confirm };
namespace TradeResultCode {
// Success isn't zero: Done is 2, and 0 means that the own bag is full.
enum : uint16_t {
    SelfBagFull,
    PeerBagFull,
    Done,
    PeerUntradable,
    SelfUntradable,
    PeerBadPlace,
    SelfBadPlace,
    PeerMissing,
    SelfMissing,
    PeerCountChanged,
    SelfCountChanged
};
}
namespace TradeShowInfo {
// Explicit numbers, since they share the notice command, and so their range, with StallShowInfo.
enum : uint16_t {
    TooFar = 3,
    PeerRefusesTrade = 7,
    PointOverflow = 9,
    PeerBusy = 12,
    PeerMoneyOverflow = 13,
    SelfMoneyOverflow = 14
};
}
namespace TradeLimits {
// MaxItems equals the 5 by 2 cells of the grid.
constexpr int32_t GridWidth = 5, GridHeight = 2, MaxItems = 10;
constexpr int32_t PersonStateIdle = 0, PersonStatePlayerTrade = 3;
// CheckInfoSize is the packed size, 4 + 1 + 1. The struct itself is usually padded to 8, so sizeof
// can't replace it.
constexpr int32_t MoneyChangeType = 8, CheckInfoSize = 6;
}

/// Where the server has one of the partner's items.
struct TradeCheckInfo {
    uint32_t Erid = 0;
    uint8_t DestX = 0, DestY = 0;
};

/// What a player does in a trade.
struct TradeActionRequest {
    // For AddItem and RemoveItem the two parameters are the column and row in the trade grid.
    uint16_t Action = 0, Para2 = 0, Para3 = 0;
    int32_t Value = 0;    // a player, an item or an amount
    // Where the item comes from. Filled for AddItem alone and otherwise -1.
    int32_t SrcPanel = -1, SrcX = -1, SrcY = -1;

    static HPackMessage AddRequest(HPackChainWriter& w, uint32_t targetCrid);
    static HPackMessage AddRefuse(HPackChainWriter& w, uint32_t requesterCrid);
    static HPackMessage AddAccept(HPackChainWriter& w,
                                  uint32_t requesterCrid);    // has a number of its own: Parse doesn't read it
    static HPackMessage AddItem(HPackChainWriter& w, int32_t destX, int32_t destY, uint32_t erid, int32_t panel, int32_t x,
                                int32_t y);
    static HPackMessage AddRemoveItem(HPackChainWriter& w, int32_t destX, int32_t destY, uint32_t erid);
    static HPackMessage AddSetMoney(HPackChainWriter& w, int32_t money);
    static HPackMessage AddSimple(HPackChainWriter& w, uint16_t action);
    // Empty for another command, or for an AddItem whose payload isn't exactly 16 bytes. Unknown
    // action codes pass through, so the caller has to judge them.
    static std::optional<TradeActionRequest> Parse(const HPackMessage& m);
};

/// What the server tells of the partner.
namespace TradeMessages {

constexpr uint16_t N = NoPara;

inline std::string I32(int32_t v) { return ArchiveExtensions::Pack(v); }
inline std::string I32x2(int32_t a, int32_t b) { return ArchiveExtensions::Pack(a, b); }

// The defaults let an action without details be sent by its code alone.
SPackMessage Act(uint16_t action, uint16_t p2 = N, uint16_t p3 = N, std::string data = {});
// The cast to a signed number keeps the four bytes: 3000000000 becomes -1294967296 and is read
// back unchanged as unsigned.
inline SPackMessage Request(uint32_t requesterCrid) { return Act(TradeAction::Request, N, N, I32(int32_t(requesterCrid))); }
inline SPackMessage Refuse(uint32_t refuserCrid) { return Act(TradeAction::Refuse, N, N, I32(int32_t(refuserCrid))); }
inline SPackMessage RemoveItem(uint32_t erid) { return Act(TradeAction::RemoveItem, N, N, I32(int32_t(erid))); }
inline SPackMessage SetMoney(int32_t money) { return Act(TradeAction::SetMoney, N, N, I32(money)); }
inline SPackMessage Lock() { return Act(TradeAction::Lock); }
inline SPackMessage Unlock() { return Act(TradeAction::Unlock); }
inline SPackMessage Confirm() { return Act(TradeAction::Confirm); }
inline SPackMessage CancelConfirm() { return Act(TradeAction::CancelConfirm); }
inline SPackMessage Cancel() { return Act(TradeAction::Cancel); }
// The code takes the place of p2, so the payload stays empty.
inline SPackMessage Result(uint16_t code) { return Act(TradeAction::Result, code); }
SPackMessage Accepted(uint32_t acceptorCrid, int32_t requesterPoint);
SPackMessage AcceptOk(uint32_t requesterCrid, int32_t ownPoint);
SPackMessage AcceptFailed(uint16_t requesterState);
SPackMessage AddItem(int32_t destX, int32_t destY, const ItemWholeInfo& item);
SPackMessage CancelAck();
SPackMessage CheckItem(const std::vector<TradeCheckInfo>& items);
SPackMessage ShowInfo(uint16_t code);
SPackMessage MoneyChanged(uint32_t bound, uint32_t free, int32_t freeDelta);

// Reverses CheckItem. It looks at the payload only, so the caller has to check command and action
// first.
std::vector<TradeCheckInfo> ParseCheckItem(const SPackMessage& m);

}

}
