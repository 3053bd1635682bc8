/*
 * Lets players buy, sell, buy back and repair at a counter, a record on the player that holds the
 * open group of goods, the type of NPC, the place and the things he has sold. Open or Allow sets
 * it up, and ending the trade sets the group back to 0. A trade request is first checked for
 * distance and then goes by its mode to one of three functions, each of which answers with an
 * Outcome. Money is tested before goods are handed over and taken after, so a refusal leaves both
 * sides as they were.
 */
#include "Server/Trade/Shop.h"

#include "GameData/Items/ItemPricing.h"
#include "Protocol/Game/Items/ItemRequests.h"
#include "Protocol/Game/Items/RepairMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/TextIds.h"
#include "Server/Items/Bag.h"
#include "Server/Trade/Prices.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t Merchant = 30423, Smith = 30424;
constexpr uint32_t Groceries = 505, Weapons = 514;
constexpr int32_t SmithType = 0, MerchantType = 1;

enum Outcome : int16_t { Done = 0, NoMoney = -1, BagIsFull = -2, NotTrading = -101, TooFar = -102 };

struct Counter {
    int32_t NpcType = MerchantType;
    uint32_t Group = 0;                   // none is open
    std::optional<SceneStart> At = {};    // where it was opened; none: it goes along
    std::vector<Item> Sold = {};          // since it came into the game
};

// The failures are negative and travel as unsigned 16-bit numbers: -1 goes out as 65535, -101 as
// 65435.
void Answer(Player& player, Outcome result) { player.Send(ItemMessages::NpcTradeResult(uint16_t(result))); }

bool IsAtCounter(Player& player)
{
    constexpr float Reach = 15;
    const auto& at = player.More.Get<Counter>().At;
    // The scene is compared first, as a distance to coordinates in another scene means nothing.
    // Without a place the counter can be used anywhere.
    return !at || (at->Scene == player.Scene && player.DistanceTo(at->X, at->Z) <= Reach);
}

void Buy(Player& player, const NpcTradeActionRequest& wanted)
{
    const GameWorld& world = player.World;
    // The goods must belong to the group that the player has open on the server; the request names
    // only the item.
    const auto shop = world.Rows.Shops.find(player.More.Get<Counter>().Group);
    if (shop == world.Rows.Shops.end()
        || std::none_of(shop->second.begin(), shop->second.end(), [&](const Good& good) { return good.ItemId == wanted.ItemId; }))
        return Answer(player, NotTrading);
    const int64_t price = Prices::Of(player, wanted.ItemId, wanted.Count);
    if (!Bag::CanSpend(player, price))
        return Answer(player, NoMoney);
    if (!Bag::GiveAll(player, wanted.ItemId, wanted.Count))
        return Answer(player, BagIsFull);
    Answer(player, Done);
    Bag::Spend(player, price);
}

void Sell(Player& player, uint32_t erid)
{
    const Item* const item = Bag::Find(player.Who, erid);
    if (!item || player.More.Get<Counter>().Group == 0)
        return Answer(player, NotTrading);
    // The copy is needed because removing the item ends what the pointer refers to, while the
    // price is still reckoned from it afterwards. The same copy on the Sold list keeps its erid,
    // by which BuyBack finds it.
    const Item sold = *item;
    player.More.Get<Counter>().Sold.push_back(sold);
    Bag::Remove(player, sold, sold.Count, Bag::Reason::Sold);
    Answer(player, Done);
    Bag::Pay(player, Prices::For(player, sold));
}

void BuyBack(Player& player, uint32_t erid)
{
    std::vector<Item>& sold = player.More.Get<Counter>().Sold;
    const auto item = std::find_if(sold.begin(), sold.end(), [&](const Item& each) { return each.Erid == erid; });
    if (item == sold.end())
        return Answer(player, NotTrading);
    // The price has to be worked out before the entry is erased, since the iterator is no longer
    // good after that.
    const int64_t price = Prices::OfOwn(player, *item);
    if (!Bag::CanSpend(player, price))
        return Answer(player, NoMoney);
    if (!Bag::Add(player, *item))
        return Answer(player, BagIsFull);
    // The entry leaves the list only once the bag has the item, so with a full bag it can still be
    // bought back later.
    sold.erase(item);
    player.Send(ItemMessages::RemoveReservedItem(erid));
    Answer(player, Done);
    Bag::Spend(player, price);
}

void OnTrade(Player& player, const HPackMessage& request)
{
    const auto wanted = NpcTradeActionRequest::Parse(request);
    if (!wanted)
        return;
    if (!IsAtCounter(player)) {
        player.Refuse("trades with a shop from afar");
        return Answer(player, TooFar);
    }
    // ItemId names a kind of goods when buying; in the other two modes it carries the erid of a
    // single item.
    if (wanted->Mode == NpcTradeActionRequest::Buy)
        Buy(player, *wanted);
    else if (wanted->Mode == NpcTradeActionRequest::Sell)
        Sell(player, wanted->ItemId);
    else if (wanted->Mode == NpcTradeActionRequest::BuyBack)
        BuyBack(player, wanted->ItemId);
}

void SetWear(Player& player, Item& item, int32_t wear)
{
    player.Send(RepairMessages::UpdateItemWear(item.Panel, item.X, item.Y, player.Crid, item.ExcelId, item.Wear = wear, 0));
}

void OnRepair(Player& player, const HPackMessage& request)
{
    const auto wanted = RepairItemRequest::Parse(request);
    const Counter& counter = player.More.Get<Counter>();
    if (!wanted || counter.Group == 0 || counter.NpcType != SmithType)
        return;
    // The worn items are gathered first and paid for in one sum, so either all are repaired or
    // none. The pointers lead into the player's item list, which must not gain or lose items until
    // the last loop is done.
    std::vector<std::pair<Item*, int32_t>> worn;    // with their full durability
    int64_t price = 0;
    for (Item& item : player.Who.Items) {
        const ItemKind kind = player.World.Rows.ItemOf(item.ExcelId);
        // One item is picked by its erid. The other modes take what is worn as equipment, and All
        // adds what lies in panel Item1.
        const bool meant =
            wanted->Mode == RepairMode::One
                ? item.Erid == uint32_t(wanted->Erid)
                : item.Panel == UiPanel::Equipment1 || (wanted->Mode == RepairMode::All && item.Panel == UiPanel::Item1);
        // This also skips items that can't wear out, with both wear and maximum at 0.
        if (!meant || item.Wear >= kind.WearMax)
            continue;
        worn.emplace_back(&item, kind.WearMax);
        price += Zelk::GameData::Items::ItemPricing::Repair(kind.NeedLevel, item.MatchingLevel, item.Wear, kind.WearMax);
    }
    if (!Bag::Spend(player, price))
        return player.Send(RepairMessages::RepairItemReturn(NoMoney));
    for (const auto& [item, full] : worn)
        SetWear(player, *item, full);
    player.Send(RepairMessages::RepairItemReturn(Done));
}

/// ".wear 500": all that can wear out has that much left. ".wear 3 5 500": only what lies in panel 3, column 5.
void WearDown(Player& player, const GmWords& words)
{
    // The last word is the durability, and fewer than three words mean all items. Each is capped
    // by its own kind: 9999 on an item with a maximum of 600 gives 600.
    for (Item& item : player.Who.Items)
        if (item.Wear >= 0 && (words.Count() < 3 || (item.Panel == words.Int(0) && item.X == words.Int(1))))
            SetWear(player, item, std::min(words.Int(words.Count() - 1), player.World.Rows.ItemOf(item.ExcelId).WearMax));
}

void OnTradeEnd(Player& player, const HPackMessage&)
{
    // With group 0 selling and repairing are refused. The list of sold things stays for the next
    // visit.
    player.More.Get<Counter>().Group = 0;
    player.Send(ItemMessages::NpcTradeEnd());
}

const Area shops("Shops",
                 {.Requests = {{FmiCmd::FMI_CTOS_ER_NPC_TRADEACTION, OnTrade},
                               {FmiCmd::FMI_CTOS_ER_NPC_TRADEEND, OnTradeEnd},
                               {FmiCmd::FMI_CTOS_ER_REPAIRITEM, OnRepair}},
                  .GmCommands = {{".wear", WearDown},
                                 {".shop",
                                  [](Player& p, const GmWords& w) {
                                      Shop::Open(p, uint32_t(w.Int(0, Groceries)), w.Int(1, MerchantType));
                                      // Open has just noted the place, and clearing it lets this
                                      // shop go along with the player.
                                      p.More.Get<Counter>().At.reset();
                                  }}},
                  .Choices = {{Merchant, TextIds::AskGoods, [](Player& p, Npc&) { Shop::Open(p, Groceries, MerchantType); }},
                              {Smith, TextIds::AskGoods, [](Player& p, Npc&) { Shop::Open(p, Weapons, SmithType); }}}});

}

// Opens a group without a place and without telling the client; the caller sends the message for
// the window, as the VIP pet does.
void Shop::Allow(Player& player, uint32_t group)
{
    Counter& counter = player.More.Get<Counter>();
    counter.Group = group;
    counter.NpcType = MerchantType;
    counter.At.reset();
}

void Shop::Open(Player& player, uint32_t group, int32_t npcType)
{
    Counter& counter = player.More.Get<Counter>();
    counter.Group = group;
    counter.NpcType = npcType;
    // This is where the player stands, not the NPC, so the reach is measured from here.
    counter.At = SceneStart{player.Scene, player.X, player.Z};
    player.Send(ItemMessages::NpcTradeBegin(1, group, TextIds::Goods, {TextIds::Goods}, npcType));
}

}
