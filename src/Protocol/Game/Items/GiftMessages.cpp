/*
 * Builds the server's answers about gifts, online prizes, offline experience and daily rewards,
 * and reads the entry a client claims. Small values travel in the three 16-bit parameters; 32-bit
 * ones go into the data or, as in PayPerDayOk, are split over two parameters.
 */
#include "Protocol/Game/Items/GiftMessages.h"

#include "Base/Bytes.h"

namespace Zelk::Protocol::Game::GiftMessages {

using namespace FmiCmd;
using ArchiveExtensions::Pack;

SPackMessage GiftList(const std::vector<GiftWire>& gifts, int32_t total)
{
    // The capped count goes into the message as well, so it matches the entries that follow. With
    // 30 gifts it is 24, while total is passed on as the caller gave it, cut to 16 bits.
    const size_t count = std::min(gifts.size(), MaxListed);
    SPackMessage list{FMI_STOC_GET_GIFT_RETURN, uint16_t(count), uint16_t(total), 0};
    for (const GiftWire& gift : std::span(gifts).first(count))
        list.Data += Pack(gift.Fid, gift.GiftId, gift.Count, gift.Type);
    return list;
}

SPackMessage CheckGift() { return {FMI_STOC_CHECK_GIFT_RETURN, 0, 0, 0}; }
SPackMessage UseResult(uint16_t code, int32_t value) { return {FMI_STOC_USE_GIFT_RETURN, code, 0, 0, Pack(value)}; }
SPackMessage OnlineGift(bool opened) { return {FMI_STOC_ONLINE_GIFT, opened, N, N}; }
SPackMessage OnlinePrizeReturn(uint16_t a, uint16_t b, uint16_t c) { return {FMI_STOC_ER_QUERY_ONLINEPRIZE_RETURN, a, b, c}; }
SPackMessage OpenOnlinePrize(int32_t minutes) { return FeatureWire::OpenPanel(OnlinePrizePanel, uint32_t(minutes)); }
SPackMessage OfflineExpChange(uint32_t cur, uint32_t max, int32_t level)
{
    return {FMI_STOC_OFFLINEEXP_CHANGE, N, N, N, Pack(cur, max, level)};
}
SPackMessage OfflineExpAdd(uint32_t exp) { return {FMI_STOC_OFFLINEEXP_ADDEXP, N, N, N, Pack(exp)}; }
SPackMessage GiftPerDayOk() { return {FMI_STOC_GIFTPERDAY_OK, N, N, N}; }
SPackMessage PayPerDayOk(uint32_t money)
{
    return {FMI_STOC_TAKEPAYPERDAY_OK, FeatureWire::High(money), FeatureWire::Low(money), N};
}
SPackMessage PerDayFlags(bool giftTaken, bool payTaken) { return {FMI_STOC_ABOUT_ZHUSHOU_PERDAY, giftTaken, payTaken, N}; }
SPackMessage OldOfflineExp(uint16_t code) { return {FMI_STOC_FETCH_OFFLINE_EXP, N, N, code}; }

std::optional<int32_t> ParseUse(const HPackMessage& m)
{
    // Accepts exactly four bytes and does not look at the command, so the caller must have picked
    // the message out already.
    return m.Data.size() == 4 ? std::optional(Base::Load<int32_t>(m.Data)) : std::nullopt;
}

}
