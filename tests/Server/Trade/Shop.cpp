#include "Server/Trade/Shop.h"

#include "Protocol/Game/Items/ItemRequests.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/TextIds.h"
#include "Server/Items/Bag.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t Merchant = 30423, Smith = 30424;
constexpr uint32_t Groceries = 505, Weapons = 514;
constexpr int32_t SmithType = 0, MerchantType = 1;

enum Result : int16_t { Done = 0, NoMoney = -1, NoRoom = -2, NotTrading = -101 };

struct Counter {
    uint32_t Group = 0;             // none is open
    std::vector<Item> Sold = {};    // since it came into the game
};

void Answer(Player& player, Result result) { player.Send(ItemMessages::NpcTradeResult(uint16_t(result))); }

void Buy(Player& player, const NpcTradeActionRequest& wanted)
{
    const GameWorld& world = player.World;
    const auto shop = world.Rows.Shops.find(player.More.Get<Counter>().Group);
    if (shop == world.Rows.Shops.end()
        || std::none_of(shop->second.begin(), shop->second.end(), [&](const Good& good) { return good.ItemId == wanted.ItemId; }))
        return Answer(player, NotTrading);
    const int64_t price = int64_t(world.Rows.ItemOf(wanted.ItemId).Price) * wanted.Count;
    if (price > player.Who.Money)
        return Answer(player, NoMoney);
    if (!Bag::GiveAll(player, wanted.ItemId, wanted.Count))
        return Answer(player, NoRoom);
    Answer(player, Done);
    Bag::Pay(player, -price);
}

void Sell(Player& player, uint32_t erid)
{
    const Item* const item = Bag::Find(player.Who, erid);
    if (!item || player.More.Get<Counter>().Group == 0)
        return Answer(player, NotTrading);
    const Item sold = *item;
    player.More.Get<Counter>().Sold.push_back(sold);
    Bag::Remove(player, sold, sold.Count, Bag::Reason::Sold);
    Answer(player, Done);
    Bag::Pay(player, int64_t(player.World.Rows.ItemOf(sold.ExcelId).SellPrice) * sold.Count);
}

void BuyBack(Player& player, uint32_t erid)
{
    std::vector<Item>& sold = player.More.Get<Counter>().Sold;
    const auto item = std::find_if(sold.begin(), sold.end(), [&](const Item& each) { return each.Erid == erid; });
    if (item == sold.end())
        return Answer(player, NotTrading);
    const int64_t price = int64_t(player.World.Rows.ItemOf(item->ExcelId).SellPrice) * item->Count;
    if (price > player.Who.Money)
        return Answer(player, NoMoney);
    if (!Bag::GiveAll(player, item->ExcelId, item->Count))
        return Answer(player, NoRoom);
    sold.erase(item);
    Answer(player, Done);
    Bag::Pay(player, -price);
}

void OnTrade(Player& player, const HPackMessage& request)
{
    const auto wanted = NpcTradeActionRequest::Parse(request);
    if (!wanted)
        return;
    if (wanted->Mode == NpcTradeActionRequest::Buy)
        Buy(player, *wanted);
    else if (wanted->Mode == NpcTradeActionRequest::Sell)
        Sell(player, wanted->ItemId);
    else if (wanted->Mode == NpcTradeActionRequest::BuyBack)
        BuyBack(player, wanted->ItemId);
}

void OnEnd(Player& player, const HPackMessage&)
{
    player.More.Get<Counter>().Group = 0;
    player.Send(ItemMessages::NpcTradeEnd());
}

const Area shops("Shops",
                 {.Requests = {{FmiCmd::FMI_CTOS_ER_NPC_TRADEACTION, OnTrade}, {FmiCmd::FMI_CTOS_ER_NPC_TRADEEND, OnEnd}},
                  .GmCommands = {{".shop",
                                  [](Player& p, const GmWords& w) {
                                      Shop::Open(p, uint32_t(w.Int(0, Groceries)), w.Int(1, MerchantType));
                                  }}},
                  .Choices = {{Merchant, TextIds::AskGoods, [](Player& p, Npc&) { Shop::Open(p, Groceries, MerchantType); }},
                              {Smith, TextIds::AskGoods, [](Player& p, Npc&) { Shop::Open(p, Weapons, SmithType); }}}});

}

void Shop::Open(Player& player, uint32_t group, int32_t npcType)
{
    player.More.Get<Counter>().Group = group;
    player.Send(ItemMessages::NpcTradeBegin(1, group, TextIds::Goods, {TextIds::Goods}, npcType));
}

}
