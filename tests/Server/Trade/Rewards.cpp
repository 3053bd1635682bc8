/*
 * Hands out gifts, timed prizes, daily pay and experience, and keeps what a player can still claim
 * in one Claims record on his character. The code reaches that record through ClaimsOf, which
 * first resets the daily parts when a new day has begun. Leaving notes the time, entering turns
 * the time away into experience in the pool, and FromAbsence draws from that pool for other code.
 * Where a claim gives items, it is marked as used only after the bag has taken them.
 */
#include "Server/Trade/Rewards.h"

#include "Base/Format.h"
#include "Protocol/Game/Items/GiftMessages.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Server/Activity/Festival.h"
#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"
#include "Server/Quests/Circle.h"

// The gift box, the prize for being online, the experience for being away, and the gift and pay of the day.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t DailyGift = 650771, Potion = 411000, Herb = 424865, Biscuit = 651043;
// Each number is the wait from one prize to the next, not from the start of the day: the second
// comes 5 minutes after the first is taken. All ten together wait 211 minutes.
constexpr int32_t PrizeMinutes[] = {1, 5, 10, 10, 15, 15, 20, 30, 45, 60}, PrizeCount = 5, BiscuitGift = 454;
constexpr uint32_t OfflineMinutes = 129600, AwayMinutes = 480;
constexpr int32_t OfflineFromLevel = 20, NoGift = -1;
constexpr uint16_t OldOfflineIsOff = 3;

struct Claims {
    std::vector<GiftWire> Box = {{1, 1, 1, 0}};    // gift 1 is a potion
    // Counts up and is never lowered, so the number of a claimed entry isn't given to another
    // gift.
    int32_t LastEntry = 1;
    size_t Prizes = 0;
    // INT64_MAX means that no countdown runs. As no time reaches it, it also bars taking a prize
    // that wasn't offered.
    int64_t PrizeDue = INT64_MAX;
    std::optional<uint32_t> Pool;    // of experience for being away; at first that of one night
    // INT64_MAX means that no leaving is waiting to be counted.
    int64_t LeftAt = INT64_MAX;
    Zelk::Base::DateTime Day;
    bool Gift = false, Pay = false;    // of that day
};

Claims& ClaimsOf(Player& player)
{
    Claims& claims = player.Who.More.Get<Claims>();
    // A countdown that already runs keeps its due time over the change of day; only the number of
    // prizes taken starts again.
    if (player.World.IsNewDay(claims.Day)) {
        claims.Gift = claims.Pay = false;
        claims.Prizes = 0;
    }
    return claims;
}

uint32_t ExpAMinuteAway(const Player& player)
{
    const auto level = float(player.Who.Level);
    // At level 20 this is 100 + 7.2 + 40 + 160 = 307.2, cut to 307 a minute. At level 19 it is 0.
    return player.Who.Level < OfflineFromLevel
               ? 0
               : uint32_t(5 * level
                          + ((0.000045f * std::pow(level, 4.0f) + 0.005f * std::pow(level, 3.0f)) + 0.4f * level * level));
}

// Until something is stored, the pool follows the level: at level 20 it is 307 * 480 = 147,360.
uint32_t PoolOf(Player& player) { return ClaimsOf(player).Pool.value_or(ExpAMinuteAway(player) * AwayMinutes); }

void SendPool(Player& player)
{
    player.Send(GiftMessages::OfflineExpChange(PoolOf(player), ExpAMinuteAway(player) * OfflineMinutes, player.Who.Level));
}

void SendFlags(Player& player)
{
    const Claims& claims = ClaimsOf(player);
    player.Send(GiftMessages::PerDayFlags(claims.Gift, claims.Pay));
    // False goes out only while the next countdown has yet to be started: neither when one runs
    // nor when the day's prizes are all taken.
    player.Send(GiftMessages::OnlineGift(claims.PrizeDue != INT64_MAX || claims.Prizes == std::size(PrizeMinutes)));
}

void SendAll(Player& player)
{
    SendPool(player);
    SendFlags(player);
}

void OnClaim(Player& player, const HPackMessage& request)
{
    // A request that can't be read becomes entry -1, which the box never holds, and is answered as
    // not listed.
    const int32_t entry = GiftMessages::ParseUse(request).value_or(-1);
    auto& box = ClaimsOf(player).Box;
    const auto gift = std::ranges::find(box, entry, &GiftWire::Fid);
    // The end of the box must be tested first, since the rest reads the gift found. BiscuitGift
    // gives biscuits, any other gift potions.
    if (gift == box.end() || !Bag::GiveAll(player, gift->GiftId == BiscuitGift ? Biscuit : Potion, gift->Count))
        return player.Send(GiftMessages::UseResult(gift == box.end() ? GiftUseResult::NotListed : GiftUseResult::BagFull, entry));
    box.erase(gift);
    player.Send(GiftMessages::UseResult(GiftUseResult::Ok, entry));
}

void ShowPrize(Player& player, int32_t minutes)
{
    std::vector<Item> shown;
    // These items are made for display and go to the client's panel, not into the bag; OnPrize
    // gives the real ones. The new item is already counted in the size, so the potion gets column
    // 0 and the herb column 1.
    for (const uint32_t kind : {Potion, Herb}) {
        Item& item = shown.emplace_back(Bag::New(player.World.Rows, kind));
        item.Erid = player.World.NewErid();
        item.Panel = GiftMessages::OnlinePrizePanel;
        item.X = uint8_t(shown.size() - 1);
        item.Y = 0;
        item.Count = PrizeCount;
    }
    player.SendAll(ItemMessages::UpdateUiItem(GiftMessages::OnlinePrizePanel, shown, true, false));
    player.Send(GiftMessages::OpenOnlinePrize(minutes));
    player.Send(GiftMessages::OnlineGift(true));
}

constexpr int64_t PrizeMinute = 59'000;    // a little early: the client's clock starts later

void OfferPrize(Player& player, int32_t minutes)
{
    // An offer of 5 minutes falls due after 295,000 ms.
    ClaimsOf(player).PrizeDue = player.World.Now + minutes * PrizeMinute;
    ShowPrize(player, minutes);
}

void ResumeRewards(Player& player)
{
    // The exchange makes sure that one absence is counted once. If no leaving was noted, the
    // difference is far below zero and no minutes are credited.
    const int64_t aMinute = ExpAMinuteAway(player),
                  minutes = (player.World.Now - std::exchange(ClaimsOf(player).LeftAt, INT64_MAX)) / 60'000;
    // Ten minutes away at level 20 add 3,070 to the pool. The sum is made in 64 bits and capped
    // before it is cut to 32.
    if (aMinute > 0 && minutes > 0)
        ClaimsOf(player).Pool = uint32_t(std::min(PoolOf(player) + aMinute * minutes, aMinute * OfflineMinutes));
    SendAll(player);
    // The due time runs on during the absence. What remains is rounded up: 30 seconds show as 1
    // minute, 60 seconds as 2, and a time already past as 0.
    if (const int64_t due = ClaimsOf(player).PrizeDue; due != INT64_MAX)    // a short absence costs nobody his prize
        ShowPrize(player, int32_t((std::max<int64_t>(due - player.World.Now, 0) + PrizeMinute - 1) / PrizeMinute));
}

/// All of it or nothing.
bool GiveTogether(Player& player, std::pair<uint32_t, int32_t> one, std::pair<uint32_t, int32_t> other)
{
    if (!Bag::GiveAll(player, one.first, one.second))
        return false;
    if (Bag::GiveAll(player, other.first, other.second))
        return true;
    // The first gift is already in the bag when the second finds no room, so it has to come out
    // again.
    Bag::Take(player, one.first, one.second);
    return false;
}

void OnPrize(Player& player, const HPackMessage& request)
{
    constexpr uint16_t take = 2;
    Claims& claims = ClaimsOf(player);
    if (request.Para1 == take) {
        // Coming too early gets no answer. The same test stops a player to whom no prize is
        // offered, as his due time is INT64_MAX.
        if (player.World.Now < claims.PrizeDue)
            return;
        if (!GiveTogether(player, {Potion, PrizeCount}, {Herb, PrizeCount}))    // it waits until there is room
            return player.Send(GiftMessages::UseResult(GiftUseResult::BagFull, NoGift));
        claims.PrizeDue = INT64_MAX;
        claims.Prizes++;
        player.Send(GiftMessages::OnlinePrizeReturn(1, 0, 0));
    }
    // A prize just taken leads straight on to the next offer, and a request that takes nothing
    // starts the wait for the current one. The bound also guards the index, since Prizes can equal
    // the length of the list.
    if (claims.Prizes < std::size(PrizeMinutes))
        OfferPrize(player, PrizeMinutes[claims.Prizes]);
    else
        player.Send(GiftMessages::OnlinePrizeReturn(0, 0, 0));
}

void OnDailyGift(Player& player, const HPackMessage&)
{
    Claims& claims = ClaimsOf(player);
    if (claims.Gift)
        return;    // he has it, and his client knows
    // With a full bag the flag stays false, so he can ask again on the same day.
    claims.Gift = Bag::GiveAll(player, DailyGift, 1);
    player.Send(claims.Gift ? GiftMessages::GiftPerDayOk() : GiftMessages::UseResult(GiftUseResult::BagFull, NoGift));
}

void OpenDailyGift(Player& player)
{
    constexpr uint32_t strongPotion = 412001, lotteryCard = 440547;
    // The box is taken away only after both contents have found room; otherwise he keeps it and
    // can open it later.
    if (GiveTogether(player, {strongPotion, 3}, {lotteryCard, 1}))
        Bag::Take(player, DailyGift, 1);
    else
        player.Send(GiftMessages::UseResult(GiftUseResult::BagFull, NoGift));
}

void OnDailyPay(Player& player, const HPackMessage&)
{
    // Marks the pay as drawn and tests the old mark in one step, so a second request that day ends
    // here.
    if (std::exchange(ClaimsOf(player).Pay, true))
        return;
    const float rank = 0.01f * float(player.Who.Level);
    // At level 50 this is (1.125 - 0.1375) * 40000, about 39,500.
    const auto pay = int32_t((4.5f * rank * rank - 1.1f * rank * rank * rank) * 40000);
    Bag::PayFree(player, pay);
    player.Send(GiftMessages::PayPerDayOk(uint32_t(pay)));
}

void OnCommand(Player& player, const GmWords& words)    // [sifirla | cevrimdisi minutes | sihir experience | ver gift count]
{
    using Zelk::Base::Format;
    Claims& claims = ClaimsOf(player);
    const std::string what = words.Text(0);
    // A negative number becomes 0 before the cast, which would otherwise make it huge.
    const auto amount = uint32_t(std::max(words.Int(1), 0));
    if (what == "ver") {
        claims.Box.push_back({++claims.LastEntry, int32_t(amount), std::clamp(words.Int(2, 1), 1, 100), 0});
        player.Send(GiftMessages::CheckGift());
        return player.Tell(Format("hediye {0} kutuya kondu", amount));
    }
    if (what == "sihir")    // as a master's errand draws on the pool
        return player.Tell(Format("师门: havuzdan {0} deneyim", Rewards::FromAbsence(player, amount)));
    if (what == "sifirla") {
        // The fields not named fall back to their defaults, which also stops a countdown. The pool
        // must be set to 0, because an empty one would count as a full night again.
        claims = {.Box = claims.Box, .LastEntry = claims.LastEntry, .Pool = 0, .Day = claims.Day};
        player.SendAll(ItemMessages::UpdateUiItem(GiftMessages::OnlinePrizePanel, {}, true, false));
        player.Send(GiftMessages::OnlinePrizeReturn(0, 0, 0));
        SendAll(player);
    } else if (what == "cevrimdisi") {
        // Replaces the pool instead of adding to it: 60 minutes at level 20 make 18,420.
        claims.Pool = std::min(amount, OfflineMinutes) * ExpAMinuteAway(player);
        SendPool(player);
    }
    player.Tell(Format("hediye: havuz={0} alım={1}/{2} hediye_bugün={3} maaş_bugün={4}", PoolOf(player), claims.Prizes,
                       std::size(PrizeMinutes), int32_t(claims.Gift), int32_t(claims.Pay)));
}

void OnList(Player& player, const HPackMessage&)
{
    player.Send(GiftMessages::GiftList(ClaimsOf(player).Box, int32_t(ClaimsOf(player).Box.size())));
}

void OnOldOffline(Player& player, const HPackMessage&) { player.Send(GiftMessages::OldOfflineExp(OldOfflineIsOff)); }

const Area rewards("Rewards",
                   {.Requests = {{FmiCmd::FMI_CTOS_ER_GET_GIFT, OnList},
                                 {FmiCmd::FMI_CTOS_ER_USE_GIFT, OnClaim},
                                 {FmiCmd::FMI_CTOS_ER_QUERY_ONLINEPRIZE, OnPrize},
                                 {FmiCmd::FMI_CTOS_ER_GIFTPERDAY, OnDailyGift},
                                 {FmiCmd::FMI_CTOS_ER_DRAWMONEY, OnDailyPay},
                                 {FmiCmd::FMI_CTOS_ER_QUERY_OFFLINEEXP, [](Player& p, const HPackMessage&) { SendPool(p); }},
                                 {FmiCmd::FMI_CTOS_FETCH_OFFLINE_EXP, OnOldOffline},
                                 {FmiCmd::FMI_CTOS_ER_QUERY__ABOUT_ZHUSHOU_PERDAY,
                                  [](Player& p, const HPackMessage&) {
                                      // This one query gathers the daily state of three areas.
                                      SendFlags(p);
                                      Circle::LookAtDay(p);
                                      Festival::DungeonsToday(p);    // tells him, too
                                  }}},
                    .GmCommands = {{".hediye", OnCommand}},
                    .ItemUses = {{DailyGift, OpenDailyGift}},
                    .Entered = ResumeRewards,
                    .Left = [](Player& player) { ClaimsOf(player).LeftAt = player.World.Now; }});

}

uint32_t Rewards::FromAbsence(Player& player, int64_t wanted)
{
    // Asked for 500 with 300 in the pool, it yields 300; a negative wish yields 0.
    const auto drawn = uint32_t(std::clamp<int64_t>(wanted, 0, PoolOf(player)));
    if (drawn == 0)
        return 0;    // below the level for it a pool of 0 would be stored, and stay
    // From here on the pool is a stored number and no longer follows the level by itself.
    ClaimsOf(player).Pool = PoolOf(player) - drawn;
    player.Send(GiftMessages::OfflineExpAdd(drawn));
    SendPool(player);
    return drawn;
}

}
