/*
 * Runs a trade from the request to the exchange. Each player holds a Side with his offer, and the
 * two Sides point at each other through Peer. A request is remembered as Asked until the other
 * accepts; Begin then links the Sides, and each change of an offer takes back the locks and
 * confirmations of both. Both must lock before either can confirm, and the second confirmation
 * starts Swap, which checks both halves before it touches anything. Break unlinks the two and also
 * runs when a player leaves.
 */
#include "Base/Bytes.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/Items/TradeMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Company.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"

// Trades between players. Nothing moves until both have confirmed; the company offers a herb and agrees to everything.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr float Reach = 30;

// One player's half of a trade. Peer is the Crid of the other, 0 outside a trade; Items is keyed
// by Erid. Assigning {} ends the trade for this player.
struct Side {
    uint32_t Peer = 0;
    std::map<uint32_t, int32_t> Items = {};    // their counts when they were offered
    int32_t Money = 0, Points = 0;
    bool Locked = false, Confirmed = false;
};

// Kept apart from Side because it must outlast a trade: resetting the Side must not forget that he
// refuses requests. Asked is the Crid of the player he asked last.
struct Manners {
    bool Refuses = false;
    uint32_t Asked = 0;
};

Side& SideOf(Player& player) { return player.More.Get<Side>(); }
Player* PeerOf(Player& player) { return player.World.Find<Player>(SideOf(player).Peer); }

// Called after each change, so that a confirmation holds only for the offers as they stood when it
// was given.
void Unlock(Player& one, Player& other)
{
    for (Player* const player : {&one, &other})
        SideOf(*player).Locked = SideOf(*player).Confirmed = false;
}

bool IsBound(const Catalog& rows, const Item& item)
{
    constexpr int32_t NoTrade = 8;
    // Either the item itself or its row can forbid the trade. A combined value of 9 contains the 8
    // and is bound; 7 does not and is free.
    return ((item.DealType | rows.ItemOf(item.ExcelId).DealFlags) & NoTrade) != 0;
}

void Offer(Player& player, Player& peer, const Item& item, int32_t x, int32_t y)
{
    // Offering the same item again overwrites its entry and notes the present count; it is not
    // counted twice.
    SideOf(player).Items[item.Erid] = item.Count;
    peer.Send(TradeMessages::AddItem(x, y, item));
}

void Begin(Player& asker, Player& asked)
{
    constexpr uint32_t herb = 424865;
    // Uses up the request, so that one request can't be accepted twice.
    asker.More.Get<Manners>().Asked = 0;
    // Whole new Sides, so nothing of an earlier offer is carried over.
    SideOf(asker) = {asked.Crid};
    SideOf(asked) = {asker.Crid};
    asker.Send(TradeMessages::Accepted(asked.Crid, int32_t(Points::Of(asker))));
    asked.Send(TradeMessages::AcceptOk(asker.Crid, int32_t(Points::Of(asked))));
    // Relies on Bag::Add putting the new herb at the end of Items. If it can't be added, the trade
    // begins without an offer.
    if (IsCompany(asked) && Bag::Add(asked, Bag::New(asked.World.Rows, herb)))
        Offer(asked, asker, asked.Who.Items.back(), 0, 0);
}

void Break(Player& player)
{
    // The peer has to be looked up before the player's own Side is cleared, as that holds the
    // link. Without a peer only the own Side is reset.
    if (Player* const peer = PeerOf(player)) {
        SideOf(*peer) = {};
        peer->Send(TradeMessages::Cancel());
    }
    SideOf(player) = {};
}

/// What the giver is told and what the taker, when one half of the trade can't be done.
std::optional<std::pair<uint16_t, uint16_t>> Obstacle(Player& giver, Player& taker)
{
    using namespace TradeResultCode;
    const Side& side = SideOf(giver);
    for (const auto& [erid, count] : side.Items)
        if (const Item* const item = Bag::Find(giver.Who, erid); !item || item->Count != count)
            return item ? std::pair(SelfCountChanged, PeerCountChanged) : std::pair(SelfMissing, PeerMissing);
    if (side.Money > int64_t(giver.Who.FreeMoney) || side.Points > Points::Of(giver))
        return std::pair(SelfMissing, PeerMissing);
    // What the taker gives away himself frees a cell, but only if it lies in his main bag.
    const auto makesRoom = [&](const auto& offered) {
        const Item* const item = Bag::Find(taker.Who, offered.first);
        return item && item->Panel == UiPanel::Item1;
    };
    // Each offered item is counted as one whole cell. A taker with one free cell who gets three
    // items and gives two from his bag just fits: his items are one below OpenCells, plus 3,
    // against OpenCells plus 2.
    if (std::ssize(Bag::In(taker.Who, UiPanel::Item1)) + std::ssize(side.Items)
        > Bag::OpenCells + std::ranges::count_if(SideOf(taker).Items, makesRoom))
        return std::pair(PeerBagFull, SelfBagFull);
    return {};
}

void Swap(Player& one, Player& other)
{
    const std::pair<Player*, Player*> halves[] = {{&one, &other}, {&other, &one}};
    // Both halves are checked before the first item moves, since nothing below can be undone.
    for (const auto& [giver, taker] : halves)
        if (const auto obstacle = Obstacle(*giver, *taker)) {
            giver->Send(TradeMessages::Result(obstacle->first));
            taker->Send(TradeMessages::Result(obstacle->second));
            // The offers stay on the table; only locks and confirmations are taken back, so the
            // two can correct them and go on.
            return Unlock(one, other);
        }
    // Everything is taken from both before anything is handed out. The room was reckoned with the
    // given items gone, so receiving first could find a bag full. The copies keep the items in
    // between.
    std::map<Player*, std::vector<Item>> given;
    for (const auto& [giver, taker] : halves)
        for (const auto& [erid, count] : SideOf(*giver).Items) {
            const Item item = given[giver].emplace_back(*Bag::Find(giver->Who, erid));
            Bag::Remove(*giver, item, count, Bag::Reason::Other);
        }
    for (const auto& [giver, taker] : halves) {
        // Empties the Side, which ends the trade, and keeps the amounts for the payments below.
        const Side side = std::exchange(SideOf(*giver), {});
        for (const Item& item : given[giver])
            Bag::Receive(*taker, item);
        // PayFree adds its amount while Points::Pay charges it, hence the opposite signs. For 500
        // money and 20 points the giver gets -500 and 20, the taker 500 and -20.
        Bag::PayFree(*giver, -side.Money);
        Bag::PayFree(*taker, side.Money);
        Points::Pay(*giver, side.Points);
        Points::Pay(*taker, -side.Points);
        giver->Send(TradeMessages::Result(TradeResultCode::Done));
    }
}

void Agree(Player& player, Player& peer, uint16_t action)
{
    Side &mine = SideOf(player), &theirs = SideOf(peer);
    // A confirmation that comes before both have locked is ignored, for instance one that crossed
    // with a change of the offer.
    if (action == TradeAction::Confirm && !(mine.Locked && theirs.Locked))
        return;
    (action == TradeAction::Lock ? mine.Locked : mine.Confirmed) = true;
    peer.Send(TradeMessages::Act(action));
    if (mine.Confirmed && theirs.Confirmed)
        Swap(player, peer);
    else if (IsCompany(peer) && !IsCompany(player))
        Agree(peer, player, action);
}

void OnRequest(Player& player, Player* asked)
{
    if (!asked || asked->Scene != player.Scene || asked->DistanceTo(player) > Reach)
        return player.Send(TradeMessages::ShowInfo(TradeShowInfo::TooFar));
    if (PeerOf(*asked) || asked->More.Get<Manners>().Refuses)
        return player.Send(TradeMessages::ShowInfo(PeerOf(*asked) ? TradeShowInfo::PeerBusy : TradeShowInfo::PeerRefusesTrade));
    // The company needs no asking, so the trade begins without a pending request.
    if (IsCompany(*asked))
        return Begin(player, *asked);
    // Overwrites an earlier request: only the player asked last can still accept.
    player.More.Get<Manners>().Asked = asked->Crid;
    asked->Send(TradeMessages::Request(player.Crid));
}

void OnAccept(Player& player, const HPackMessage& request)
{
    constexpr uint16_t oneIsDead = 1;
    Player* const asker = player.World.Find<Player>(Zelk::Base::LoadOr<uint32_t>(request.Data, 0, 0));
    // The asker must really have asked this player, and neither may have begun another trade
    // since. Otherwise a client could open a trade with someone who never asked for it.
    if (!asker || asker->More.Get<Manners>().Asked != player.Crid || PeerOf(*asker) || PeerOf(player))
        return player.Send(TradeMessages::AcceptFailed(TradeLimits::PersonStatePlayerTrade));
    if (asker->Dead || player.Dead)
        return player.Send(TradeMessages::AcceptFailed(oneIsDead));
    Begin(*asker, player);
}

void OnChange(Player& player, Player& peer, const TradeActionRequest& wanted)
{
    Side& side = SideOf(player);
    const Item* const item = Bag::Find(player.Who, uint32_t(wanted.Value));
    if (wanted.Action == TradeAction::AddItem && item && IsBound(player.World.Rows, *item))
        return player.Refuse("offers what is bound to it");
    if (wanted.Action == TradeAction::AddItem && item)
        Offer(player, peer, *item, wanted.Para2, wanted.Para3);
    else if (wanted.Action == TradeAction::RemoveItem)
        side.Items.erase(uint32_t(wanted.Value));
    else if (wanted.Action == TradeAction::SetMoney || wanted.Action == TradeAction::SetPoint)
        (wanted.Action == TradeAction::SetMoney ? side.Money : side.Points) = std::max(0, wanted.Value);
    // For AddItem, Offer has already told the peer, with the item's details.
    if (wanted.Action != TradeAction::AddItem)
        peer.Send(TradeMessages::Act(wanted.Action, NoPara, NoPara, TradeMessages::I32(wanted.Value)));
    Unlock(player, peer);
}

void OnAction(Player& player, const HPackMessage& request)
{
    const auto wanted = TradeActionRequest::Parse(request);
    if (!wanted)
        return;
    // Value is a player's Crid only for Request and Refuse. Other actions use it for an item or an
    // amount, so named means nothing there.
    Player *const peer = PeerOf(player), *const named = player.World.Find<Player>(uint32_t(wanted->Value));
    switch (wanted->Action) {
    case TradeAction::Request: return peer || named == &player ? void() : OnRequest(player, named);
    case TradeAction::Refuse: return named ? named->Send(TradeMessages::Refuse(player.Crid)) : void();
    case TradeAction::Cancel: Break(player); return player.Send(TradeMessages::CancelAck());
    case TradeAction::Lock:
    case TradeAction::Confirm: return peer ? Agree(player, *peer, wanted->Action) : void();
    case TradeAction::CancelConfirm:
        // The lock remains, so he can confirm again without locking anew.
        SideOf(player).Confirmed = false;
        return peer ? peer->Send(TradeMessages::CancelConfirm()) : void();
    default: return peer ? OnChange(player, *peer, *wanted) : void();
    }
}

// Left uses Break too, so the peer of one who leaves is freed and told.
const Area barter("Barter",
                  {.Requests = {{FmiCmd::FMI_CTOS_ER_PLAYER_TRADEACTION, OnAction},
                                {FmiCmd::FMI_CTOS_GS_PLAYER_TRADEACTION, OnAccept},
                                {FmiCmd::FMI_CTOS_ER_SET_TRADE_STATUS,
                                 [](Player& p, const HPackMessage& m) { p.More.Get<Manners>().Refuses = m.Para1 == 0; }}},
                   .Left = Break});

}

}
