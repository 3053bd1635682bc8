/*
 * Answers questions about the player's items, cells and money, and tells listeners when they
 * change. Searches and room counts read Table, while OpenCells decides how much of a panel may be
 * used; IsCellOpen, FreeCellsIn and CanPutItemNum build on it. Start renews the subscription to
 * the client's events and lends Table to the modules' store, and Update drives queued trades, shop
 * closing and move checks. SetMoney, Say and ResetAll write their state before they raise events,
 * so handlers read the new values.
 */
#include "Features/Items/ZelkInventory.h"

#include "Engine/Core/Scene.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkCountRules.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"

namespace Zelk::Items {

using Base::Format;

void ZelkInventory::Wake()
{
    Instance = this;
    if (!client)
        client = Engine::FindAny<Game::ZelkGameClient>();
}

void ZelkInventory::Enable()
{
    if (client)
        client->NetEventSeen.Subscribe<&ZelkInventory::OnNet>(this);
}

void ZelkInventory::Disable()
{
    if (client)
        client->NetEventSeen.Unsubscribe<&ZelkInventory::OnNet>(this);
}

void ZelkInventory::Start()
{
    // Unsubscribing first leaves a single subscription when Enable has already run with this
    // client.
    Disable();    // the client may have been set since
    Enable();
    ZelkItemDb::Load();
    LendTable();
}

void ZelkInventory::Update()
{
    PumpTrades();
    WatchShopClose();
    VerifyMoves();
}

void ZelkInventory::Destroyed()
{
    // A later inventory may have taken over Instance in its Wake; that one must stay.
    if (Instance == this)
        Instance = {};
}

void ZelkInventory::LendTable()
{
    // The store is found by the systems' link, so the table is lent only if that link belongs to
    // this very client.
    const auto& systems = Systems::ZelkSystems::Instance;
    if (systems && systems->Set && client && systems->client == client)
        Economy::ZelkEcoItems::For(systems->Set->Link).SetInventory(this);
}

ItemList ZelkInventory::Search(int32_t panel, const ItemTest& test) const
{
    // An empty test accepts every item of the panel.
    ItemList items = Table.Where([&](const ZelkItem& item) { return item.Panel == panel && (!test || test(item)); });
    // Row before column: an item at x 5, y 0 comes before one at x 0, y 1.
    std::ranges::sort(items, {}, [](const ItemPtr& item) { return std::pair(item->Y, item->X); });
    return items;
}

ItemList ZelkInventory::SearchBags(const ItemTest& test) const
{
    ItemList items;
    for (const int32_t panel : FlagPanels)
        std::ranges::copy(Search(panel, test), std::back_inserter(items));
    return items;
}

ItemPtr ZelkInventory::FirstInBag(int32_t excelId) const
{
    // Search sorts, so the front item is the topmost one, and the leftmost in its row.
    const ItemList items = Search(ZelkPanels::Bag, [excelId](const ZelkItem& item) { return item.ExcelId == excelId; });
    return items.empty() ? nullptr : items.front();
}

int32_t ZelkInventory::OpenCells(int32_t panel) const
{
    const int32_t all = ZelkPanels::Width(panel) * ZelkPanels::Height(panel);
    // For a panel that isn't in FlagPanels this gives 4, the array's size, which the check below
    // catches before _panelFlags is indexed.
    const size_t bag = size_t(std::ranges::find(FlagPanels, panel) - FlagPanels.begin());
    // Until the flags are known, a bag counts as fully open: 8 × 10 = 80 cells. With a flag of 30
    // it has 30.
    return PanelFlagsKnown && bag < FlagPanels.size() ? std::min<int32_t>(all, _panelFlags[bag]) : all;
}

bool ZelkInventory::IsCellOpen(int32_t panel, int32_t x, int32_t y) const
{
    const int32_t width = ZelkPanels::Width(panel);
    // Cells open in reading order. With 30 open, x 5, y 3 is index 29 and open, while x 6, y 3 is
    // index 30 and locked. Without the width check, x 8, y 0 would pass as the first cell of the
    // next row.
    return x >= 0 && y >= 0 && x < width && y < ZelkPanels::Height(panel) && x + y * width < OpenCells(panel);
}

std::vector<int32_t> ZelkInventory::BagsInUse() const
{
    std::vector<int32_t> bags;
    // The extra bags wait for the flags, because OpenCells would report all 80 of their cells
    // before that.
    for (const int32_t panel : FlagPanels)
        if (panel == ZelkPanels::Bag || (PanelFlagsKnown && OpenCells(panel) > 0))
            bags.push_back(panel);
    return bags;
}

std::optional<ZelkCell> ZelkInventory::FreeBagCell(int32_t panel) const
{
    return Table.FreeCell(panel, ZelkPanels::Width(panel), OpenCells(panel));
}

std::optional<ZelkCell> ZelkInventory::FreeCellInBags() const
{
    for (const int32_t panel : BagsInUse())
        if (const auto cell = FreeBagCell(panel))
            return cell;
    return std::nullopt;
}

int32_t ZelkInventory::FreeCellsIn(int32_t panel) const
{
    // An item in a locked cell takes none of the open ones, so it isn't subtracted. With 30 open
    // cells and 12 items, 2 of them in locked cells, 20 are free.
    const auto takesACell = [&](const ZelkItem& item) { return item.Panel == panel && IsCellOpen(panel, item.X, item.Y); };
    return OpenCells(panel) - int32_t(Table.Where(takesACell).size());
}

int32_t ZelkInventory::FreeBagCells() const
{
    int32_t cells = 0;
    for (const int32_t panel : BagsInUse())
        cells += FreeCellsIn(panel);
    return cells;
}

int32_t ZelkInventory::CanPutItemNum(int32_t excelId) const
{
    const ZelkItemDef* def = ZelkItemDb::Get(excelId);
    if (!def)
        return 0;
    int64_t room = 0;
    // Special kinds go to their own panel only; the others may fill every bag in use, both free
    // cells and started stacks of the same kind.
    for (const int32_t panel : ZelkCountRules::IsSpecial(def->DealFlags) ? std::vector{ZelkPanels::Special} : BagsInUse()) {
        std::vector<int32_t> stacks;
        for (const ItemPtr& item : InPanel(panel))
            if (item->ExcelId == excelId)
                stacks.push_back(item->Count);
        room += ZelkCountRules::RoomInPanel(FreeCellsIn(panel), stacks, def->Stackable(), def->MaxStack);
    }
    return Base::ToInt(double(room));
}

std::string ZelkInventory::Summary() const
{
    return Format("para {0}/{1} (depo {2}), çanta {3} eşya, ekipman {4}, ", Money, FreeMoney, DepotMoney, Bag().size(),
                  InPanel(ZelkPanels::Equipment).size())
           + Format("kayıt {0} (bozuk {1}), 13324 {2}, kullanım {3}, toplama {4}, alış {5}/{6}, satış {7}/{8}, dükkân hatası {9}",
                    Records, BadRecords, PanelMessages, UsesConfirmed, Picks, BuysOk, Buys, SellsOk, Sells, TradeErrors);
}

bool ZelkInventory::Ready() const { return client && client->Phase == Net::NetPhase::InWorld && client->SelfReady; }

int32_t ZelkInventory::SelfLevel() const
{
    // Combat data comes first, then the level told on entering; 1 stands in while neither is
    // there.
    return !client ? 1 : client->combat ? client->combat->Level : client->SelfInit ? client->SelfInit->Level : 1;
}

bool ZelkInventory::SelfDead() const { return client && client->combat && client->combat->Dead(); }
Base::Vec2 ZelkInventory::SelfPos() const { return client && client->Self ? client->Self->Pos2() : Base::Vec2(); }

void ZelkInventory::Send(const Net::NetCommand& command)
{
    if (client)
        client->SendNet(command);
}

void ZelkInventory::Log(const std::string& line) const
{
    if (client)
        client->AddLog(line);
}

void ZelkInventory::RequestPanel(int32_t panel)
{
    if (Ready())
        Send(Net::CmdGetPanel{panel});
}

bool ZelkInventory::CellCheck(int32_t panel, int32_t x, int32_t y) const
{
    // Only carried panels are held to their open cells. Others pass whatever x and y are, so this
    // is no bounds check for them.
    return IsCellOpen(panel, x, y) || !ZelkPanels::IsCarried(panel);
}

void ZelkInventory::Changed(int32_t panel)
{
    PanelChanged.Raise(panel);
    onChanged.Raise();
}

void ZelkInventory::Say(const std::string& text)
{
    LastNotice = text;
    Notice.Raise(text);
    Log("[eşya] " + text);
}

void ZelkInventory::SetMoney(int64_t bound, int64_t free, int64_t boundDelta, int64_t freeDelta)
{
    Money = bound;
    FreeMoney = free;
    MoneyChanged.Raise(bound, free, boundDelta, freeDelta);
    onChanged.Raise();
}

void ZelkInventory::ResetAll()
{
    EquipPanelLocked = false;
    Table.Clear();
    _unconfirmed = {};
    _sorting.clear();
    _buyBack.clear();
    _loadedPanels.clear();
    _reasked.clear();
    _cooldownEnd.clear();
    _pendingTrades.clear();
    _tradeQueue.clear();
    Shop = nullptr;
    Money = FreeMoney = DepotMoney = -1;
    OpenBagCount = 0;
    // Listeners get this one event for the whole reset, not one for each item or panel.
    onChanged.Raise();
}

void ZelkInventory::Place(const ItemPtr& it, int32_t panel, int32_t x, int32_t y)
{
    // The table is told only about its own object; a copy with the same Erid just gets new
    // coordinates. The move reads the old cell from the item, so it must come before the fields
    // are overwritten.
    if (Find(it->Erid) == it)
        Table.Move({{it->Panel, it->X, it->Y, panel, x, y}});
    it->Panel = panel;
    it->X = x;
    it->Y = y;
}

}
