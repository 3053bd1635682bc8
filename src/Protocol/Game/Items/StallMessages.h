/*
 * Holds the limits, codes and message types for renting a place, naming and pricing a stall,
 * buying from it and closing it. Requests come with an Add method that writes into a chain and,
 * where the payload matters, a Parse that returns an empty optional on bad input. StallMessages
 * builds the server's side, and its codes come from the enums at the top. Those numbers travel in
 * messages, so they have to stay as they are.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Items/ItemMessages.h"

namespace Zelk::Protocol::Game {

namespace StallLimits {
// MaxItems is the whole grid, 5 by 3, and has to follow if the grid changes.
constexpr int32_t Panel = 39, PanelWidth = 5, PanelHeight = 3, MaxItems = 15;
constexpr int32_t BakPanel = 40, BakWidth = 5, BakHeight = 5;    // the store, where unsold goods wait
// ItemInfoSize is the packed size of a StallItemPrice, three numbers of four bytes.
// StallInfoRequest::Parse multiplies by it, so a new field there needs a new value here.
constexpr int32_t NameMax = 32, ItemInfoSize = 12;
constexpr int32_t LicenseFirst = 659900, LicenseLast = 659999, YuanBaoA = 659902, YuanBaoB = 659903;
// Both ends count: 659900 and 659999 are licenses, 660000 isn't.
constexpr bool IsLicense(int32_t excelId) { return excelId >= LicenseFirst && excelId <= LicenseLast; }
// Both ids also lie in the license range, so IsLicense holds for them as well; test this one first
// to tell them apart.
constexpr bool IsYuanBao(int32_t excelId) { return excelId == YuanBaoA || excelId == YuanBaoB; }
}

namespace StallInfoType {
// Written out because the numbers have a gap: 4 and 5 have no name here.
enum : uint16_t { Name = 0, Items = 1, Buyers = 2, Sold = 3, Count = 6, SellLog = 7 };
}
namespace StallPrepareKind {
// Counted from 0, so Rented is 1 and Reprepare 2.
enum : uint16_t { Failed, Rented, Reprepare, TimeSync };
}
namespace StallEndKind {
enum : uint16_t { TimeUp, SoldOut, Closed, PanelOnly };
}
namespace StallBuyDlgClose {
enum : uint16_t { OwnerClosed = 1, NotOpenYet = 2 };
}
namespace StallShowInfo {
// Sent with the same command as TradeShowInfo, so both share one range of numbers; 9 is a point
// overflow in either.
enum : uint16_t { NoMoney = 1, NoSpace = 2, PointOverflow = 9, AlreadySold = 10, NoPoint = 11, SellerMoneyOverflow = 13 };
}

struct StallItemPrice : FeatureRecord<StallItemPrice> {
    int32_t Erid = 0, Money = 0, Point = 0;

    void Fields(ArchiveFields& f) { f(Erid, Money, Point); }
    std::string ToString() const;
};

/// Names the own stall, or lists its prices.
struct StallInfoRequest {
    // Tells which of the two members below is filled; the other stays empty.
    uint16_t Kind = StallInfoType::Name;
    std::string Name = {};
    std::vector<StallItemPrice> Items = {};

    static HPackMessage AddName(HPackChainWriter& w, std::string_view name);
    static HPackMessage AddItems(HPackChainWriter& w, const std::vector<StallItemPrice>& items);
    static std::string ItemsPayload(const std::vector<StallItemPrice>& items);
    static std::optional<StallInfoRequest> Parse(const HPackMessage& m);
};

struct StallBuyRequest {
    uint16_t BuyType = 0;
    // Narrower than the parameters they come from: Parse keeps the low eight bits.
    uint8_t X = 0, Y = 0;
    int32_t Erid = 0, Count = 0;

    static HPackMessage Add(HPackChainWriter& w, uint16_t buyType, int32_t x, int32_t y, int32_t erid, int32_t count);
    static std::optional<StallBuyRequest> Parse(const HPackMessage& m);
};

/// One sale of the own stall.
struct StallSellInfo : FeatureRecord<StallSellInfo> {
    uint8_t Version = 0;
    // -1 stands for an item or buyer not set, while Count starts at one piece.
    int32_t ExcelId = -1, Count = 1, BuyerGid = -1;
    std::string BuyerName;
    int64_t BuyTime = 0;
    uint32_t Cost = 0;
    uint8_t Type = 0;    // 0: in money
    int32_t Erid = -1;
    uint32_t ItemPtr = 0;
    int32_t ServerId = 0;

    void Fields(ArchiveFields& f);
    using FeatureRecord::Read;
    // A Read declared here hides the inherited ones, which is why the using line above brings them
    // back.
    static StallSellInfo Read(std::string_view data) { return FromBytes(data); }
};

/// A click on a place: rents it, or shows its stall.
namespace StallObjCmd {
// One four-byte stall index; TryParse refuses any other length.
constexpr size_t PayloadSize = 4;
ObjCmd Create(uint32_t selfCrid, int32_t stallIndex);
// Sets stallIndex to -1 when it returns false.
bool TryParse(const ObjCmd& c, int32_t& stallIndex);
}

namespace StallRequests {
constexpr uint16_t N = NoPara;
HPackMessage AddEnd(HPackChainWriter& w, bool buyerDialog);
HPackMessage AddPrepare(HPackChainWriter& w);
HPackMessage AddTakeFromBak(HPackChainWriter& w);
HPackMessage AddCloseInfoDlg(HPackChainWriter& w);
}

/// Stalls as the server reports them.
namespace StallMessages {

constexpr uint16_t N = NoPara;

SPackMessage Rented(int32_t index, uint32_t time, uint32_t licenseErid);
SPackMessage Reprepare(int32_t index);
SPackMessage Opening();
SPackMessage Name(int32_t index, int32_t ownerCrid, std::string_view name, std::string_view brief);
// May return several messages, to be sent in order, or none for an empty list.
std::vector<SPackMessage> Items(int32_t index, const std::vector<ItemWholeInfo>& items);
SPackMessage Buyers(int32_t index, int32_t buyers, float time);
SPackMessage Sold(int32_t index, int32_t erid);
SPackMessage Count(int32_t count);
SPackMessage SellLog(const StallSellInfo& info);
SPackMessage OpenBuyDlg(int32_t index, float time);
SPackMessage CloseBuyDlg(uint16_t code);
SPackMessage End(uint16_t kind);
SPackMessage OpenPanel(int32_t panel);
SPackMessage LevelLimit(int32_t tradeLevel, int32_t stallLevel);
SPackMessage ShowInfo(uint16_t code);
SPackMessage MoneyChanged(uint32_t bound, uint32_t free, int32_t freeDelta);

std::pair<int32_t, std::string> ParseName(const SPackMessage& m);    // owner and name; throws ArgumentError

}

}
