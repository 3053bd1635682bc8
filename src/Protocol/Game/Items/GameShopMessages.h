/*
 * Defines the limits, operation codes and records of the shop traffic and declares the functions
 * that build and parse it. A purchase travels as three message parameters plus a BuyGoodsInfo in
 * the data. On the reply side, Reading holds the plain integers of an answer, while Init holds the
 * decoded opening data, whose mixed layout needs a parser of its own.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

namespace GameShopLimits {
constexpr int32_t Panel = 140, MaxStoredReserve = 100000000;
// One version byte and three int32 values: 1 + 3 * 4 = 13. It has to change together with
// BuyGoodsInfo::Fields.
constexpr size_t BuyInfoSize = 13;
}

namespace GameShopOp {
enum : uint16_t {
    Init = 3,
    Gold = 5,
    BindGold = 6,
    Converted = 7,
    Exchanged = 8,
    Busy = 9,
    FirstFailure = 10,
    // Bought takes the next number, 14, so the failure range cannot grow upwards.
    LastFailure = 13,
    Bought = 14,
    Refused = 17
};
}

struct BuyGoodsInfo : FeatureRecord<BuyGoodsInfo> {
    uint8_t Version = 0;
    int32_t Money = 0;    // the price of a piece, as the buyer saw it
    int32_t GoodsId = 0, GoodsIndex = 0;

    // The order of this list is the order of the bytes on the wire.
    void Fields(ArchiveFields& f) { f(Version, Money, GoodsId, GoodsIndex); }
    static std::optional<BuyGoodsInfo> TryParse(std::string_view data);
};

struct BuyGoodsRequest {
    uint16_t Tab = 0, Count = 0, Coin = 0;
    BuyGoodsInfo Info = {};

    static HPackMessage AddTo(HPackChainWriter& w, uint16_t tab, uint16_t count, uint16_t coin, int32_t unitPrice,
                              int32_t goodsId, int32_t goodsIndex);
    static std::optional<BuyGoodsRequest> Parse(const HPackMessage& m);
};

namespace GameShopRequests {
constexpr uint16_t N = NoPara;
HPackMessage AddQueryMoney(HPackChainWriter& w);
HPackMessage AddPanelState(HPackChainWriter& w, bool open);
std::optional<bool> ParsePanelState(const HPackMessage& m);
}

/// The mall as the server reports it.
namespace GameShopMessages {

constexpr uint16_t N = NoPara;

SPackMessage OpenPanel();
SPackMessage InitData(int32_t gold, int32_t bindGold, int32_t rate, int32_t bindRate,
                      std::string_view address);    // throws ArgumentError
SPackMessage Pair(uint16_t op, int32_t a, int32_t b);
// The balance goes first and the change second; both are int32_t, so swapped arguments would still
// compile.
inline SPackMessage GoldChanged(int32_t balance, int32_t delta) { return Pair(GameShopOp::Gold, balance, delta); }
inline SPackMessage BindGoldChanged(int32_t balance, int32_t delta) { return Pair(GameShopOp::BindGold, balance, delta); }
SPackMessage Result(uint16_t op);
SPackMessage BuyPart(uint16_t coin, int32_t goodsId, int32_t total, int32_t count);

struct Reading {
    uint16_t Op = 0, Para2 = 0;
    std::vector<int32_t> Values;
};
struct Init {
    int32_t Gold = 0, BindGold = 0, Rate = 0, BindRate = 0;
    std::string Address;
};
Reading Read(const SPackMessage& m);
std::optional<Init> ReadInit(const SPackMessage& m);

}

}
