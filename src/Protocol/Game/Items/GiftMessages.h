#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

namespace GiftUseResult {
enum : uint16_t { Ok, DbFail, NotListed, NoTable, BagFull, NotIdle };
}

/// An entry of the gift box.
struct GiftWire {
    static constexpr size_t Size = 16;
    int32_t Fid = 0, GiftId = 0, Count = 0, Type = 0;
};

/// The gift box, the online prize, offline experience and the daily rewards, as the server reports them.
namespace GiftMessages {

constexpr uint16_t N = NoPara, OnlinePrizePanel = 45;
constexpr size_t MaxListed = 24;

SPackMessage CheckGift();
SPackMessage GiftList(const std::vector<GiftWire>& gifts, int32_t total);
SPackMessage UseResult(uint16_t code, int32_t value);
SPackMessage OnlineGift(bool opened);
SPackMessage OnlinePrizeReturn(uint16_t a, uint16_t b, uint16_t c);
SPackMessage OpenOnlinePrize(int32_t minutes);
SPackMessage OfflineExpChange(uint32_t cur, uint32_t max, int32_t level);
SPackMessage OfflineExpAdd(uint32_t exp);
SPackMessage GiftPerDayOk();
SPackMessage PayPerDayOk(uint32_t money);
SPackMessage PerDayFlags(bool giftTaken, bool payTaken);
SPackMessage OldOfflineExp(uint16_t code);

std::optional<int32_t> ParseUse(const HPackMessage& m);    // the entry that is claimed

}

}
