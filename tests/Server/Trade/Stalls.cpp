/*
 * Lets players rent a numbered place in a scene and sell items there to others. A stall is either
 * absent, rented but closed while goods are laid out, or open: OnClick rents it, OnInfo prices the
 * goods and opens it, OnPrepare closes it for changes, and End gives it up. The seller's Stand and
 * the buyer's Customer are joined only by the owner's Crid: Browse makes that link, OnBuy trades
 * through it, and DismissCustomers cuts it. Goods that find no room in the bag wait in BakPanel
 * and block a new stall until fetched.
 */
#include "Server/Trade/Stalls.h"

#include "Base/DateTime.h"
#include "Base/Format.h"
#include "GameData/Maps/GameMap.h"
#include "Protocol/Game/Items/StallMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Spoken.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using StallLimits::BakPanel;

namespace {

constexpr uint32_t StallKeeper = 31116, AskStore = 50'023'002;
constexpr int32_t LeastLevel = 10;

// Open implies a Place of at least 0: OnInfo and Seed open only a stall that has one, and End
// resets all fields together.
struct Stand {
    int32_t Place = -1;    // -1: he has none
    uint8_t Scene = 0;
    std::string Name = {};
    bool Open = false;
};

// Of is never his own Crid, since OnClick shows him his own stall as a panel and not through
// Browse.
struct Customer {
    uint32_t Of = 0;
};

Stand& StandOf(Player& player) { return player.More.Get<Stand>(); }

// Reads place, scene and name from the stand, so it must run after OnClick has filled it and
// before End clears it. With taken false, -1 goes out instead of the owner.
void Announce(Player& owner, bool taken)
{
    const Stand& stand = StandOf(owner);
    for (Player* const player : owner.World.Players())
        if (player->Scene == stand.Scene)
            player->Send(StallMessages::Name(stand.Place, taken ? int32_t(owner.Crid) : -1, stand.Name, ""));
}

void ToCustomers(Player& owner, const SPackMessage& message)
{
    for (Player* const player : owner.World.Players())
        if (player->More.Get<Customer>().Of == owner.Crid)
            player->Send(message);
}

/// A purchase that is still on its way is lost with the window: the prices may be others when the stall opens again.
void DismissCustomers(Player& owner, uint16_t reason)
{
    // Sent before the links are cut, as ToCustomers finds its receivers by them; the other way
    // round nobody would get it.
    ToCustomers(owner, StallMessages::CloseBuyDlg(reason));
    for (Player* const player : owner.World.Players())
        if (Customer& customer = player->More.Get<Customer>(); customer.Of == owner.Crid)
            customer = {};
}

void End(Player& owner, uint16_t kind)
{
    if (StandOf(owner).Place < 0)
        return;
    DismissCustomers(owner, StallBuyDlgClose::OwnerClosed);
    Announce(owner, false);
    StandOf(owner) = {};
    // What doesn't fit into the bag goes to BakPanel, from where OnTakeBack fetches it.
    for (Item& item : owner.Who.Items)
        if (item.Panel == StallLimits::Panel && !Bag::Stow(owner, item)) {
            item.Panel = BakPanel;
            Bag::Show(owner, item);
        }
    owner.Send(StallMessages::End(kind));
}

void Browse(Player& player, Player& owner)
{
    const Stand& stand = StandOf(owner);
    if (!stand.Open)
        return player.Send(StallMessages::CloseBuyDlg(StallBuyDlgClose::NotOpenYet));
    player.More.Get<Customer>().Of = owner.Crid;
    player.SendAll(StallMessages::Items(stand.Place, Bag::In(owner.Who, StallLimits::Panel)));
    player.Send(StallMessages::OpenBuyDlg(stand.Place, 0));
}

void OnClick(Player& player, const ObjCmd& command)
{
    int32_t place = -1;
    const auto* const map = player.World.Rows.MapOf(player.Scene);
    // A negative place turns into a huge size_t and fails the same check as one past the end: with
    // 10 stalls, 0 to 9 pass.
    if (!StallObjCmd::TryParse(command, place) || !map || size_t(place) >= map->Stalls().size())
        return;
    for (Player* const owner : player.World.Players())
        if (StandOf(*owner).Place == place && StandOf(*owner).Scene == player.Scene)
            return owner == &player ? player.Send(StallMessages::OpenPanel(StallLimits::Panel)) : Browse(player, *owner);
    if (StandOf(player).Place >= 0 || player.Who.Level < LeastLevel || !Bag::In(player.Who, BakPanel).empty())
        return player.Send({FmiCmd::FMI_STOC_STALLPREPARE, StallPrepareKind::Failed});
    StandOf(player) = {place, player.Scene};
    player.Send(StallMessages::Rented(place, 0, 0));
    Announce(player, true);
}

// Works only on a rented, closed stall. A request of kind Name renames it; any other one prices
// the goods and opens it.
void OnInfo(Player& player, const HPackMessage& request)
{
    const auto wanted = StallInfoRequest::Parse(request);
    Stand& stand = StandOf(player);
    if (!wanted || stand.Place < 0 || stand.Open)
        return;
    if (wanted->Kind == StallInfoType::Name) {
        stand.Name = wanted->Name;
        return Announce(player, true);
    }
    for (Item& item : player.Who.Items) {
        if (item.Panel != StallLimits::Panel)
            continue;
        const auto price = std::ranges::find(wanted->Items, int32_t(item.Erid), &StallItemPrice::Erid);
        if (price == wanted->Items.end())
            Bag::Stow(player, item);
        else
            std::tie(item.Price, item.Point) = std::pair(uint32_t(price->Money), uint32_t(price->Point));
    }
    stand.Open = true;
    player.Send(StallMessages::Opening());
}

void OnBuy(Player& player, const HPackMessage& request)
{
    const auto wanted = StallBuyRequest::Parse(request);
    Player* const owner = player.World.Find<Player>(player.More.Get<Customer>().Of);
    const Item* const onSale = wanted && owner && StandOf(*owner).Open ? Bag::Find(owner->Who, uint32_t(wanted->Erid)) : nullptr;
    // Without the check of the panel, an item in the owner's bag could be bought by its Erid.
    if (!onSale || onSale->Panel != StallLimits::Panel)
        return player.Send(StallMessages::ShowInfo(StallShowInfo::AlreadySold));
    // A copy, because Remove takes the original away from the owner while its price and count are
    // still needed below.
    const Item item = *onSale;
    if (wanted->Count != item.Count || wanted->BuyType != (item.Point > 0)) {    // heaps are sold whole
        player.Refuse(Zelk::Base::Format("buys {0} of a heap of {1}, paying by {2}", wanted->Count, item.Count, wanted->BuyType));
        return player.Send(StallMessages::ShowInfo(StallShowInfo::AlreadySold));
    }
    // Prices are per piece: 5 pieces at 6 cost 30. Widened before multiplying, since 3 pieces at
    // 2'000'000'000 would overflow 32 bits.
    const int64_t money = int64_t(item.Price) * item.Count, points = int64_t(item.Point) * item.Count;
    if (money > player.Who.FreeMoney || points > Points::Of(player))
        return player.Send(StallMessages::ShowInfo(points > 0 ? StallShowInfo::NoPoint : StallShowInfo::NoMoney));
    // Comes before removal and payment, so a buyer without room loses nothing and the owner keeps
    // his item.
    if (!Bag::Receive(player, item))
        return player.Send(StallMessages::ShowInfo(StallShowInfo::NoSpace));
    Bag::Remove(*owner, item, item.Count, Bag::Reason::Other);
    Bag::PayFree(player, -money);
    Bag::PayFree(*owner, money);
    // The sign is the other way round than for PayFree: a positive number is taken away here.
    Points::Pay(player, points);
    Points::Pay(*owner, -points);
    StallSellInfo sale;
    sale.ExcelId = int32_t(item.ExcelId);
    sale.Erid = int32_t(item.Erid);
    sale.Count = item.Count;
    sale.BuyerName = player.Who.Name;
    sale.BuyTime = Zelk::Base::DateTime::UtcNow().UnixSeconds();
    sale.Type = points > 0;
    sale.Cost = uint32_t(points > 0 ? points : money);
    owner->Send(StallMessages::SellLog(sale));
    // The buyer gets this too, being still a customer; it has to come before End, which cuts the
    // links.
    ToCustomers(*owner, StallMessages::Sold(StandOf(*owner).Place, wanted->Erid));
    if (Bag::In(owner->Who, StallLimits::Panel).empty())
        End(*owner, StallEndKind::SoldOut);
}

// One request serves both sides: with Para1 of 0 the player gives up his own stall, with anything
// else he leaves the one he is looking at.
void OnEnd(Player& player, const HPackMessage& request)
{
    if (request.Para1 == 0)
        return End(player, StallEndKind::Closed);
    player.More.Get<Customer>() = {};
    player.Send(StallMessages::CloseBuyDlg(0));
}

// Back to laying out goods: place, name and goods stay, but nobody can buy until OnInfo opens the
// stall again. The exchange makes a second request do nothing.
void OnPrepare(Player& player, const HPackMessage&)
{
    if (!std::exchange(StandOf(player).Open, false))
        return;
    DismissCustomers(player, StallBuyDlgClose::NotOpenYet);
    player.Send(StallMessages::Reprepare(StandOf(player).Place));
}

void OnTakeBack(Player& player, const HPackMessage&)
{
    for (Item& item : player.Who.Items)
        if (item.Panel == BakPanel && !Bag::Stow(player, item))
            return Bag::SayFull(player);
}

void OnAskStore(Player& player, Npc&)
{
    Talks::End(player);
    player.Send(StallMessages::OpenPanel(BakPanel));
}

void OnStallArrived(Player& player)    // his client has forgotten the stalls of the scene before
{
    for (Player* const owner : player.World.Players())
        if (const Stand& stand = StandOf(*owner); stand.Place >= 0 && stand.Scene == player.Scene)
            player.Send(StallMessages::Name(stand.Place, int32_t(owner->Crid), stand.Name, ""));
}

void OnStallEntered(Player& player)
{
    player.Send(StallMessages::LevelLimit(1, LeastLevel));
    if (const auto unsold = Bag::In(player.Who, BakPanel); !unsold.empty())
        player.SendAll(ItemMessages::UpdateUiItem(BakPanel, unsold, true, false));
}

const Area stalls("Stalls", {.Requests = {{FmiCmd::FMI_CTOS_ER_STALLINFO, OnInfo},
                                          {FmiCmd::FMI_CTOS_ER_BUYSTALLITEM, OnBuy},
                                          {FmiCmd::FMI_CTOS_ER_ENDSTALL, OnEnd},
                                          {FmiCmd::FMI_CTOS_ER_PREPARESTALL, OnPrepare},
                                          {FmiCmd::FMI_CTOS_ER_GETITEMFROMSTALLBAK, OnTakeBack}},
                             .Commands = {{CmdUnit::CMD_UNIT_STALL, OnClick}},
                             .Choices = {{StallKeeper, AskStore, OnAskStore}},
                             .Entered = OnStallEntered,
                             .Arrived = OnStallArrived,
                             .Left = [](Player& player) { End(player, StallEndKind::Closed); }});

}

// Goods can be laid only while the stall is closed, so what is added still has to pass through
// OnInfo. The casts turn -1 into 4'294'967'295, so negative cells fail the upper bound too.
bool Stalls::IsCell(Player& player, int32_t panel, int32_t x, int32_t y)
{
    return panel == StallLimits::Panel && StandOf(player).Place >= 0 && !StandOf(player).Open
           && uint32_t(x) < StallLimits::PanelWidth && uint32_t(y) < StallLimits::PanelHeight;
}

bool Stalls::IsKeeping(Player& player) { return StandOf(player).Open; }

// Skips OnClick and OnInfo, and with them the check of the level: the goods go straight into the
// panel, already priced, and the stall starts open.
void Stalls::Seed(Player& keeper)
{
    constexpr struct {
        uint32_t Kind;
        int32_t Count;
        uint32_t Money, Points;
    } goods[] = {{424865, 5, 6, 0}, {411000, 10, 4, 0}, {150002, 1, 320, 0}, {280002, 1, 12050, 0}, {582000, 1, 0, 40}};
    for (uint8_t x = 0; const auto& good : goods) {
        Item& item = keeper.Who.Items.emplace_back(Bag::New(keeper.World.Rows, good.Kind));
        item.Erid = keeper.World.NewErid();
        item.Panel = StallLimits::Panel;
        item.X = x++;
        item.Y = 0;
        std::tie(item.Count, item.Price, item.Point) = std::tie(good.Count, good.Money, good.Points);
    }
    StandOf(keeper) = {0, keeper.Scene, Zelk::Base::Format(Spoken("Ucuzcu {0}", "{0}'s Bargains"), keeper.Who.Name), true};
    Announce(keeper, true);
}

}
