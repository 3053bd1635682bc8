/*
 * Runs trade with a shop: opening and closing it, buying, selling, buying back and reading the
 * results. Commands wait in _tradeQueue and leave one at a time, spaced by TradeSpacing. Trade
 * notes the mode of each in _pendingTrades, and OnTradeResult pairs results with modes purely by
 * order. Closing is asked of the server first; WatchShopClose closes the window locally if no
 * answer comes. PumpTrades and WatchShopClose therefore have to be called regularly.
 */
#include "Features/Items/ZelkInventory.h"

#include "Engine/Core/Time.h"
#include "Features/Items/ZelkCountRules.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"

#include <algorithm>

namespace Zelk::Items {

using Base::Format;
using Base::Refusal;
using Engine::Time::Real;

namespace {

// NoTrade is not sent: it stands for a result that arrives with no trade pending.
enum TradeMode : int32_t { NoTrade = -1, Selling = 0, Buying = 2, BuyingBack = 3 };
constexpr uint32_t RemoteShopTitle = 41491;

// Pairs of result code and text number, searched from the front. Codes missing here have no text.
constexpr std::pair<int32_t, uint32_t> ResultTexts[] = {{-115, 31757}, {-114, 31756}, {-113, 31755}, {-112, 31754}, {-111, 31753},
                                                        {-102, 31752}, {-101, 24582}, {-11, 10810},  {-10, 10811},  {-8, 6564},
                                                        {-7, 6563},    {-2, 5056},    {-1, 5054}};

}

void ZelkInventory::OpenShop(const Net::TradeEvent& te)
{
    // Cancels a close still awaited for the previous shop, which would otherwise time out and shut
    // the new one.
    _closeAskedAt = -1;
    const auto shop = std::make_shared<ZelkShop>(ZelkShop{.Group = int32_t(te.Group),
                                                          .Pages = te.Pages,
                                                          .NpcType = te.NpcType,
                                                          .PricePara = te.PricePara,
                                                          .TitleTextId = te.TitleTextId,
                                                          .PageTitleIds = te.PageTitleIds,
                                                          .Rows = ZelkItemDb::ShopGroup(int32_t(te.Group))});
    // Set before the signals, so listeners already find the shop open.
    Shop = shop;
    Log(Format("[eşya] dükkân açıldı: grup {0}, {1} sayfa, {2} mal, {3}", shop->Group, shop->Pages, shop->Rows.size(),
               shop->IsSmith() ? "demirci" : "satıcı"));
    ShopOpened.Raise(shop);
    onChanged.Raise();
}

// Builds the event that the server would send, so a remote shop takes the same path as one opened
// at an NPC.
void ZelkInventory::OpenRemoteShop(int32_t group)
{
    OpenShop({.Pages = 1, .Group = uint32_t(group), .TitleTextId = RemoteShopTitle, .PageTitleIds = {RemoteShopTitle}});
}

void ZelkInventory::CloseShop()
{
    // Outside the world there is no answer to wait for, so the window closes right away.
    if (!client || client->Phase != Net::NetPhase::InWorld)
        return CloseShopLocal();
    // A second request while the first is unanswered is not sent, and the timeout does not start
    // over.
    if (Shop && ShopClosePending())
        return;
    SendTrade(Net::CmdNpcTradeEnd{});
    // The wait starts only with a shop to close, though the command goes out either way.
    if (Shop)
        _closeAskedAt = Real();
}

void ZelkInventory::CloseShopLocal()
{
    // Shop is emptied before the signals go out, so a listener that closes the shop again ends
    // here and ShopClosed is not raised twice.
    if (!std::exchange(Shop, nullptr))
        return;
    ShopClosed.Raise();
    onChanged.Raise();
}

void ZelkInventory::WatchShopClose()
{
    if (!ShopClosePending() || Real() - _closeAskedAt <= CloseAckTimeout)
        return;
    CloseAckTimeouts++;
    // Reset before closing, so the same wait is not counted as a timeout again.
    _closeAskedAt = -1;
    Log(Format("[eşya] dükkân kapanışına {0:0} sn'de 13121 {{1}} gelmedi, pencere yerelde kapatıldı", CloseAckTimeout));
    CloseShopLocal();
}

void ZelkInventory::SendTrade(const Net::NetCommand& c)
{
    // Goes through the queue even when it is empty, which keeps the order. PumpTrades sends it at
    // once if the spacing has passed.
    _tradeQueue.push_back(c);
    PumpTrades();
}

// Sends at most one command per call, oldest first. Three queued together leave at least
// TradeSpacing apart.
void ZelkInventory::PumpTrades()
{
    if (_tradeQueue.empty() || Real() - _lastTradeSent < TradeSpacing)
        return;
    const Net::NetCommand next = _tradeQueue.front();
    _tradeQueue.pop_front();
    _lastTradeSent = Real();
    Send(next);
}

void ZelkInventory::Trade(const Net::CmdNpcTrade& command)
{
    // Noted when queued and not when sent. Both lists are first in, first out, so the order stays
    // the same.
    _pendingTrades.push_back(command.Mode);
    SendTrade(command);
}

Refusal ZelkInventory::ShopBuy(const ZelkShopRow* row, int32_t count)
{
    if (!Ready())
        return NotReady;
    if (!Shop)
        return "dükkân açık değil";
    // A row kept from an earlier shop belongs to another group and is refused.
    if (!row || row->Group != Shop->Group)
        return "mal bu dükkânda yok";
    if (count < 1 || count > ZelkCountRules::BuyCap)
        return "adet 1…1000";
    // Goods without a definition are not held to single purchases here; the general limit above
    // still applies.
    if (count > 1 && row->Def() && !ZelkCountRules::IsMultiBuy(row->Def()->TableType))
        return "bu mal tek tek alınır";
    Trade({.Mode = Buying, .Para2 = row->Page, .Count = count, .ItemId = uint32_t(row->ItemId), .Row = row->Row});
    Buys++;
    return {};
}

Refusal ZelkInventory::ShopTakes(const ItemPtr& item) const
{
    if (!Ready())
        return NotReady;
    return !Shop ? "dükkân açık değil" : item ? Refusal() : "eşya yok";
}

// Needs an item that is not null: NoNpcSell lets null pass, and the search below reads its erid.
// ShopSell and ShopSellFromMouse make sure of it through ShopTakes.
Refusal ZelkInventory::Sell(const ItemPtr& item, int32_t panel)
{
    if (NoNpcSell(item))
        return "NPC'ye satılamaz";
    const auto sellsIt = [&](const Net::NetCommand& waiting) {
        const auto* const trade = waiting.As<Net::CmdNpcTrade>();
        // The mode must match as well, because a purchase puts the number of the goods in ItemId
        // and not an erid.
        return trade && trade->Mode == Selling && trade->ItemId == item->Erid;
    };
    if (std::ranges::any_of(_tradeQueue, sellsIt))
        return Refusal::Told("satışı sırada");
    Trade({.Mode = Selling, .Para2 = panel, .ItemId = item->Erid});
    Sells++;
    return {};
}

Refusal ZelkInventory::ShopSell(const ItemPtr& item)
{
    if (Refusal no = ShopTakes(item))
        return no;
    // An item in a panel that does not sell is refused silently, with a line in the log.
    if (SellablePanel(item))
        return Sell(item, item->Panel);
    Log(Format("[dükkân] satılmadı: panel {0} (sessiz, D.56)", item->Panel));
    return Refusal::Told();
}

Refusal ZelkInventory::ShopSellFromMouse(const ItemPtr& item)
{
    if (Refusal no = ShopTakes(item))
        return no;
    // The panel is given as the pointer's, not read from the item.
    return Sell(item, ZelkPanels::Mouse);
}

Refusal ZelkInventory::ShopBuyBack(const ItemPtr& sold)
{
    if (Refusal no = ShopTakes(sold))
        return no;
    Trade({.Mode = BuyingBack, .Para2 = Protocol::Game::NoPara, .ItemId = sold->Erid});
    return {};
}

bool ZelkInventory::NoNpcSell(const ItemPtr& item)
{
    // The deal flags are used when the item has its raw record; the definition is the fallback.
    // With neither, or without an item, nothing forbids the sale.
    if (item && item->Raw)
        return item->DealType & ItemDealFlags::NoNpcSell;
    return item && item->Def() && !item->Def()->CanSellToNpc();
}

// 0 means that the code has no text. For example, -2 gives 5056.
uint32_t ZelkInventory::TradeTextId(int32_t code)
{
    for (const auto& [result, text] : ResultTexts)
        if (result == code)
            return text;
    return 0;
}

std::string ZelkInventory::TradeText(int32_t code) { return TradeTextId(code) ? Game::ZelkTexts::Get(TradeTextId(code)) : ""; }

void ZelkInventory::OnTradeResult(int32_t code)
{
    LastTradeResult = code;
    // The oldest pending mode belongs to this result and is taken off even on failure, or later
    // results would be paired with the wrong trade.
    const int32_t mode = _pendingTrades.empty() ? NoTrade : _pendingTrades.front();
    if (!_pendingTrades.empty())
        _pendingTrades.pop_front();
    if (code != 0)
        TradeErrors++;
    else if (mode == Selling)
        SellsOk++;
    else if (mode == Buying)
        BuysOk++;
    const std::string text = TradeText(code);
    TradeResult.Raise(code, text);
    UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Modal, "dukkan", text, Format("{0}:I.DUKKAN.SONUC", TradeTextId(code)));
    onChanged.Raise();
}

void ZelkInventory::TestAddBuyBack(const ItemPtr& copy)
{
    if (copy)
        _buyBack.push_back(copy);
}

void ZelkInventory::TestRemoveBuyBack(uint32_t erid)
{
    std::erase_if(_buyBack, [erid](const ItemPtr& sold) { return sold->Erid == erid; });
}

}
