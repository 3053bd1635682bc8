#include "Protocol/Game/Items/GiftMessages.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"

// The gift box, the prize for being online, the experience for being away, and the gift and pay of the day.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t DailyGift = 650771, Potion = 411000, Herb = 424865;
constexpr int32_t PrizeMinutes[] = {1, 5, 10}, PrizeCount = 5;
constexpr uint32_t OfflineMinutes = 129600;

struct Claims {
    std::vector<GiftWire> Box = {{1, 1, 1, 0}};    // gift 1 is a potion
    size_t Prizes = 0;
    int64_t PrizeDue = INT64_MAX;
    bool Gift = false, Pay = false;
};

Claims& Of(Player& player) { return player.Who.More.Get<Claims>(); }

void OnClaim(Player& player, const HPackMessage& request)
{
    const int32_t entry = GiftMessages::ParseUse(request).value_or(-1);
    auto& box = Of(player).Box;
    const auto gift = std::ranges::find(box, entry, &GiftWire::Fid);
    if (gift == box.end() || !Bag::GiveAll(player, Potion, gift->Count))
        return player.Send(GiftMessages::UseResult(gift == box.end() ? GiftUseResult::NotListed : GiftUseResult::BagFull, entry));
    box.erase(gift);
    player.Send(GiftMessages::UseResult(GiftUseResult::Ok, entry));
}

void OfferPrize(Player& player, int32_t minutes)
{
    std::vector<Item> shown;
    for (const uint32_t kind : {Potion, Herb}) {
        Item& item = shown.emplace_back(Bag::New(player.World.Rows, kind));
        item.Erid = player.World.NewErid();
        item.Panel = GiftMessages::OnlinePrizePanel;
        item.X = uint8_t(shown.size() - 1);
        item.Y = 0;
        item.Count = PrizeCount;
    }
    Of(player).PrizeDue = player.World.Now + minutes * 59'000;    // a little early: the client's clock starts later
    player.SendAll(ItemMessages::UpdateUiItem(GiftMessages::OnlinePrizePanel, shown, true, false));
    player.Send(GiftMessages::OpenOnlinePrize(minutes));
    player.Send(GiftMessages::OnlineGift(true));
}

void OnPrize(Player& player, const HPackMessage& request)
{
    constexpr uint16_t take = 2;
    Claims& claims = Of(player);
    if (request.Para1 == take) {
        if (player.World.Now < claims.PrizeDue)
            return;
        claims.PrizeDue = INT64_MAX;
        claims.Prizes++;
        for (const uint32_t kind : {Potion, Herb})
            Bag::Give(player, kind, PrizeCount);
        player.Send(GiftMessages::OnlinePrizeReturn(1, 0, 0));
    }
    if (claims.Prizes < std::size(PrizeMinutes))
        OfferPrize(player, PrizeMinutes[claims.Prizes]);
    else
        player.Send(GiftMessages::OnlinePrizeReturn(0, 0, 0));
}

void OnDailyGift(Player& player, const HPackMessage&)
{
    if (!Of(player).Gift && (Of(player).Gift = Bag::GiveAll(player, DailyGift, 1)))
        player.Send(GiftMessages::GiftPerDayOk());
}

void OnDailyPay(Player& player, const HPackMessage&)
{
    if (std::exchange(Of(player).Pay, true))
        return;
    const int32_t pay = 100 * player.Who.Level;
    Bag::PayFree(player, pay);
    player.Send(GiftMessages::PayPerDayOk(uint32_t(pay)));
}

void OnOffline(Player& player, const HPackMessage&)
{
    constexpr uint32_t awayMinutes = 480;
    const auto perMinute = uint32_t(player.Who.Level);
    player.Send(GiftMessages::OfflineExpChange(perMinute * awayMinutes, perMinute * OfflineMinutes, player.Who.Level));
}

const Area rewards("Rewards", {.Requests = {{FmiCmd::FMI_CTOS_ER_GET_GIFT,
                                             [](Player& p, const HPackMessage&) {
                                                 p.Send(GiftMessages::GiftList(Of(p).Box, int32_t(Of(p).Box.size())));
                                             }},
                                            {FmiCmd::FMI_CTOS_ER_USE_GIFT, OnClaim},
                                            {FmiCmd::FMI_CTOS_ER_QUERY_ONLINEPRIZE, OnPrize},
                                            {FmiCmd::FMI_CTOS_ER_GIFTPERDAY, OnDailyGift},
                                            {FmiCmd::FMI_CTOS_ER_DRAWMONEY, OnDailyPay},
                                            {FmiCmd::FMI_CTOS_ER_QUERY_OFFLINEEXP, OnOffline},
                                            {FmiCmd::FMI_CTOS_FETCH_OFFLINE_EXP,
                                             [](Player& p, const HPackMessage&) { p.Send(GiftMessages::OldOfflineExp(1)); }},
                                            {FmiCmd::FMI_CTOS_ER_QUERY__ABOUT_ZHUSHOU_PERDAY, [](Player& p, const HPackMessage&) {
                                                 p.Send(GiftMessages::PerDayFlags(Of(p).Gift, Of(p).Pay));
                                             }}}});

}

}
