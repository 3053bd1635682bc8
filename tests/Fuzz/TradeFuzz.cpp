/*
 * Puts eight trade, shop, gift and repair modules on one server link and lets a message from the
 * input reach them in a running session. Run enters the world, opens a trade, delivers the
 * message, reads some of the resulting state and leaves the world again. Seeds combines built
 * messages with raw ones for commands that get a uniform payload.
 */
#include "Features/Forge/ZelkRepair.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Fuzz/Fuzz.h"
#include "Fuzz/Messages.h"
#include "Protocol/Game/Items/GameShopMessages.h"
#include "Protocol/Game/Items/TradeMessages.h"

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using namespace FmiCmd;
using ArchiveExtensions::Pack;

std::vector<std::string> Fuzz::Seeds()
{
    // One item serves both the trade and the stall seeds; the id and table number are the fields
    // set here, the rest stays at its defaults.
    ItemWholeInfo armour;
    armour.Erid = 1;
    armour.ExcelId = 280001;
    std::vector<SPackMessage> messages = {TradeMessages::AddItem(1, 0, armour),
                                          TradeMessages::CheckItem({{1, 1, 0}}),
                                          TradeMessages::AcceptFailed(2),
                                          StallMessages::Items(0, {armour}).at(0),
                                          StallMessages::Name(0, 5, "Pazar", ""),
                                          StallMessages::SellLog({}),
                                          StallMessages::OpenPanel(5),
                                          GameShopMessages::InitData(1, 2, 3, 4, "a"),
                                          GameShopMessages::BuyPart(0, 280001, 10, 1),
                                          VipCardInfo().ToSPack(),
                                          VipCardStateMsg().ToSPack(),
                                          VipMessages::EndTime(1),
                                          VipMessages::CardResult(1, 0, 0, {1, 2}),
                                          VipPetMessages::All({VipPetInfo()})};
    for (const uint16_t cmd :
         {FMI_STOC_CHANGE_DEPOT_LINE, FMI_STOC_DEPOT_GUIDE, FMI_STOC_INIT_DEPOT_NUM, FMI_STOC_OPERATE_DEPOT_MONEY_AND_POINT,
          FMI_STOC_WAREHOUSE_RESULT, FMI_STOC_ER_REPAIRITEM_RETURN, FMI_STOC_ABOUT_ZHUSHOU_PERDAY, FMI_STOC_CHECK_GIFT_RETURN,
          FMI_STOC_ER_QUERY_ONLINEPRIZE_RETURN, FMI_STOC_FETCH_OFFLINE_EXP, FMI_STOC_GET_GIFT_RETURN, FMI_STOC_OFFLINEEXP_CHANGE,
          FMI_STOC_ONLINE_GIFT, FMI_STOC_USE_GIFT_RETURN})
        messages.push_back({cmd, 1, 1, 1, std::string(48, '\1')});
    return Inputs(messages);
}

void Fuzz::Run(std::string_view input)
{
    // Declared before the modules so that it is destroyed after them, as they are built on its
    // Link.
    TestData::ModuleLink server;
    Economy::ZelkDepot depot(server.Link);
    Economy::ZelkTrade trade(server.Link);
    Economy::ZelkStall stall(server.Link);
    Shop::ZelkGameShop mall(server.Link);
    Vip::ZelkVip vip(server.Link);
    Vip::ZelkVipPet pets(server.Link);
    Gifts::ZelkGifts gifts(server.Link);
    Repair::ZelkRepair repair(server.Link);
    // Comes after the modules have been constructed, so that they are on the link when the world
    // is entered.
    server.EnterWorld();
    // A trade is accepted first, so that a message about trades from the input meets one that is
    // under way.
    server.Say(FMI_STOC_PLAYER_TRADEACTION, {TradeAction::Accept}, Pack(5, 0));
    server.Say(ToMessage(input));
    // The log may have been filled by the input, so its entries are turned into text as a window
    // would do.
    for (const auto& sale : stall.SellLog)
        Economy::ZelkStall::SaleLogText(sale);
    vip.SecondsLeft();
    // Leaving last makes the modules clean up whatever state the input has put them in.
    server.LeaveWorld();
}
