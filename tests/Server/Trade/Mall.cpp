/*
 * Sells goods from a table on disk for one of three currencies and tells the client its point
 * balances. A purchase runs through one handler: the request is parsed and checked against the
 * table, the count is cut to what the balance can pay, the items go into the bag, and only then is
 * the money taken. The two point balances live in a purse kept with the character, the free money
 * in the character itself. The GM commands change these same balances.
 */
#include "Base/Format.h"
#include "GameData/Items/MallRules.h"
#include "GameData/Items/MallTable.h"
#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"

namespace Server {

using namespace Zelk::GameData::Items;
using namespace Zelk::Protocol::Game;

namespace {

enum Failure : uint16_t { NoSuchGoods = 10, TooDear = 11, NoRoom = 12 };

void SendBalances(Player& player)
{
    const auto& purse = player.Who.More.Get<Points::Purse>();
    player.Send(GameShopMessages::InitData(int32_t(purse.Held), int32_t(purse.Bound), 1, 1, ""));
}

void OnMallBuy(Player& player, const HPackMessage& request)
{
    const auto wanted = BuyGoodsRequest::Parse(request);
    const auto tables = player.World.Rows.Root / "erdata" / "Data";
    if (!wanted || !std::filesystem::exists(tables / MallTable::FileName))
        return;
    const BuyGoodsInfo& goods = wanted->Info;
    // Price, id and index come from the request, and goods.Money is charged below as it stands, so
    // nothing may be given or taken before this check has passed.
    if (!MallRules::Check(MallTable::Load(tables),
                          {wanted->Tab, wanted->Count, wanted->Coin, goods.Money, goods.GoodsId, goods.GoodsIndex}, true)
             .Ok())
        return player.Send(GameShopMessages::Result(NoSuchGoods));
    auto& purse = player.Who.More.Get<Points::Purse>();
    const auto coin = MallCoin(wanted->Coin);
    // The player may get fewer than he asked for, as the balance of the chosen coin sets the
    // limit. A coin that is neither kind of TongBao draws on the free money.
    const int32_t count = MallRules::AffordableCount(goods.Money, wanted->Count,
                                                     coin == MallCoin::TongBao       ? purse.Held
                                                     : coin == MallCoin::BindTongBao ? purse.Bound
                                                                                     : player.Who.FreeMoney);
    // A count of 0 skips the giving, and the same test then picks the answer. The goods come
    // before the payment, so a full bag costs nothing.
    if (count == 0 || !Bag::GiveAll(player, uint32_t(goods.GoodsId), count))
        return player.Send(GameShopMessages::Result(count == 0 ? TooDear : NoRoom));
    const int32_t total = goods.Money * count;
    if (coin == MallCoin::TongBao)
        Points::Pay(player, total);
    else if (coin == MallCoin::BindTongBao)
        player.Send(GameShopMessages::BindGoldChanged(int32_t(purse.Bound -= total), -total));
    else
        Bag::PayFree(player, -total);
    player.Send(GameShopMessages::BuyPart(wanted->Coin, goods.GoodsId, total, count));
}

void OnMallPanel(Player& player, const HPackMessage& request)
{
    if (GameShopRequests::ParsePanelState(request) == true)
        player.Send(GameShopMessages::OpenPanel());
}

void SetFreeMoney(Player& player, const GmWords& words)    // to so much; the bare word tells it
{
    const int32_t wanted = words.Int(0, -1);
    if (wanted < 0)
        return player.Tell(Zelk::Base::Format("serbest para {0}", player.Who.FreeMoney));
    // PayFree takes a change, not a new balance: from 300 to 1000 it is +700, from 300 to 100 it
    // is -200.
    Bag::PayFree(player, wanted - int64_t(player.Who.FreeMoney));
}

// Points::Pay takes points away, so .tongbao negates its number to add them, while Bag::PayFree
// adds a positive amount.
const Area mall("Mall",
                {.Requests = {{FmiCmd::FMI_CTOS_ER_BUY_GOODS_FROM_SYS, OnMallBuy},
                              {FmiCmd::FMI_CTOS_ER_GET_REMNANT_MONEY, [](Player& p, const HPackMessage&) { SendBalances(p); }},
                              {FmiCmd::FMI_CTOS_ER_PANELSTATE, OnMallPanel}},
                 .GmCommands = {{".tongbao", [](Player& p, const GmWords& w) { Points::Pay(p, -w.Int(0)); }},
                                {".freemoney", SetFreeMoney},
                                {".freeadd", [](Player& p, const GmWords& w) { Bag::PayFree(p, w.Int(0)); }},
                                {".serbestpara", SetFreeMoney}},
                 .Entered = SendBalances});

}

}
