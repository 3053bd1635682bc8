/*
 * Applies what the server reports to the player's items, money and open cells, and raises the
 * signals that other code listens to. OnNet hands each kind of network event to its handler, and
 * raw messages go on to OnMessage, which picks by command number. Moves are made locally before
 * the server confirms them, so OnContents and OnPositions consult _unconfirmed, where those moves
 * are noted, lest a late answer or an echo undo them. OnRemovals and OnCounts tell a sale from a
 * use by the reason in the event: a sale feeds the buy-back list, a use starts the cooldown.
 */
#include "Features/Items/ZelkInventory.h"

#include "Base/Log.h"
#include "Engine/Core/Time.h"
#include "Features/Items/ZelkArrivals.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"

namespace Zelk::Items {

using Base::Format;
using Protocol::Game::ItemMove;
using namespace Net;
using namespace Protocol::Game::FmiCmd;

namespace {

enum Reason : uint16_t { UsedUp = 0, Sold = 1 };

/// What one message has changed, in the order in which it was met.
struct Touched {
    // Neither list holds duplicates, so a panel or slot touched by ten records is announced once
    // at the end of OnContents.
    std::vector<int32_t> Panels, Worn;

    static void Add(std::vector<int32_t>& list, int32_t value)
    {
        if (std::ranges::find(list, value) == list.end())
            list.push_back(value);
    }
    void Note(const ZelkItem& item)
    {
        Add(Panels, item.Panel);
        // For a worn item X is the dress position, which is what EquipmentChanged expects.
        if (item.IsEquipped())
            Add(Worn, item.X);
    }
};

bool SameMove(const ItemMove& a, const ItemMove& b)
{
    return std::tie(a.SrcPanel, a.SrcX, a.SrcY, a.DstPanel, a.DstX, a.DstY)
           == std::tie(b.SrcPanel, b.SrcX, b.SrcY, b.DstPanel, b.DstX, b.DstY);
}

}

// Conditions inside the chain matter: player data with negative Money fails its test, falls
// through the later ones and leaves the stored amounts alone.
void ZelkInventory::OnNet(const NetEvent& event)
{
    if (const auto* raw = event.As<RawGameEvent>())
        OnMessage(raw->Msg);
    else if (event.Is<LeftWorldEvent>())
        OnLeftGame();
    else if (const auto* data = event.As<PlayerDataEvent>(); data && data->Money >= 0) {
        // This event brings no free money, so the present FreeMoney is passed back in. Both deltas
        // are 0, as it states a total and not a change.
        SetMoney(data->Money, FreeMoney, 0, 0);
        DepotMoney = data->DepotMoney;
    } else if (const auto* open = event.As<ItemPanelsOpenEvent>(); open && open->Panel == ZelkPanels::Bag)
        OpenBagCount = std::max(1, int32_t(open->Panels.size()));
    else if (const auto* contents = event.As<ItemUpdateEvent>())
        OnContents(*contents);
    else if (const auto* positions = event.As<ItemPosEvent>())
        OnPositions(*positions);
    else if (const auto* removals = event.As<ItemRemoveEvent>())
        OnRemovals(*removals);
    else if (const auto* counts = event.As<ItemCountEvent>())
        OnCounts(*counts);
    else if (const auto* money = event.As<MoneyEvent>())
        OnMoney(*money);
    else if (const auto* shop = event.As<TradeEvent>())
        OpenShop(*shop);
    else if (event.Is<TradeEndEvent>()) {
        // The server has ended the trade, so the wait begun by CloseShop is over. Left running,
        // WatchShopClose would have a stale time to measure against.
        _closeAskedAt = -1;
        CloseShopLocal();
    } else if (const auto* result = event.As<TradeResultEvent>())
        OnTradeResult(result->Code);
    else if (const auto* gone = event.As<ReservedItemRemovedEvent>()) {
        TestRemoveBuyBack(gone->Erid);
        onChanged.Raise();
    } else if (const auto* picked = event.As<PickItemEvent>(); picked && picked->Info)
        OnPicked(*picked->Info);
    else if (event.Is<EnterCooldownEvent>())
        _cooldownEnd.clear();
    else if (const auto* worn = event.As<EquipChangeEvent>(); worn && client && client->Self && client->Self->crid == worn->Crid)
        EquipBroadcasts++;
}

void ZelkInventory::OnMessage(const Message& m)
{
    switch (m.Cmd) {
    case FMI_STOC_LOCK_EQUIP_PANEL:
        // Exactly 1 locks the panel; other values of Para1 unlock it.
        EquipPanelLocked = m.Para1 == 1;
        return Log(Format("[eşya] 13284 ekipman paneli {0}", EquipPanelLocked ? "kilitlendi" : "açıldı"));
    case FMI_STOC_ACTIVE_ITEM_RETURN: return OnTalisman(m);
    case FMI_STOC_CHANGE_BACK_NUM: return OnOpenCells(m);
    default: return OnGuideMessage(m);
    }
}

void ZelkInventory::OnLeftGame()
{
    ResetAll();
    FaBao.LeaveWorld();
    FaBaoGuideStep = BagExtendGuideStep = SkillBookGuideStep = 0;
    BagExtendGuideItem = SkillBookGuideItem = 0;
}

// With Clear set the message replaces the whole panel: its items are removed first and the records
// then put in. Without Clear nothing is removed up front and the records are merged into what is
// there.
void ZelkInventory::OnContents(const ItemUpdateEvent& event)
{
    PanelMessages++;
    Records += int32_t(event.Items.size());
    // Unread bytes at the end count as one more bad record, however many there are. Two bad
    // records and 7 leftover bytes add 3.
    BadRecords += event.Bad + (event.Leftover > 0);
    if (!event.KeyMap.empty())
        DepotKeyMapBytes = event.KeyMap;

    // An answer that was written before the latest move must not take that move back. The panel is asked for once more.
    const bool mayBeOld = !_unconfirmed.Overtaken.empty() && _unconfirmed.Asked.contains(event.Panel);
    // Items moved here after the panel was asked for keep their place: they are neither cleared
    // nor overwritten by this message. An item that Find no longer knows has no place to protect,
    // so its record is accepted.
    const auto overtaken = [&](uint32_t erid) { return mayBeOld && _unconfirmed.Overtaken.contains(erid) && Find(erid); };
    // Back in Panels, the panel is asked for again by the next VerifyMoves that finds things
    // quiet.
    if (mayBeOld)
        _unconfirmed.Panels.insert(event.Panel);
    else if (event.Clear)
        _unconfirmed.Asked.erase(event.Panel);    // that was the answer: whatever comes after later moves was written later, too

    // EarlierAnswers counts the full answers that were under way before the sort was sent. With 1,
    // the first answer only lowers it to 0 and the second ends the sorting. The Clear test comes
    // first, so partial updates don't use up the count.
    if (const auto sorting = _sorting.find(event.Panel);
        event.Clear && sorting != _sorting.end() && sorting->second.EarlierAnswers-- == 0)
        _sorting.erase(sorting);

    // The panel itself is listed from the start, so Changed is raised for it even when the message
    // is empty.
    Touched touched{.Panels = {event.Panel}, .Worn = {}};
    for (const ItemPtr& item : event.Clear ? InPanel(event.Panel) : ItemList())
        if (!overtaken(item->Erid)) {
            Table.Remove(*item);
            touched.Note(*item);
            ItemRemoved.Raise(item);
        }
    MyNode().Get<ZelkArrivals>()->Expect(event);
    for (const ItemWholeInfo& record : event.Items) {
        if (overtaken(record.Erid))
            continue;
        const ItemPtr item = ZelkItem::From(record);
        const auto [older, displaced] = Table.Put(item);
        if (displaced)
            ItemRemoved.Raise(displaced);
        // The older record still has the former place. Noting both it and the new one refreshes
        // the panel the item left as well as the one it came to.
        if (older)
            touched.Note(*older);
        touched.Note(*item);
        (older ? ItemChanged : ItemAdded).Raise(item);
    }

    // A full answer with unreadable records is asked for once more per panel. The insert fails the
    // second time, so a panel that stays unreadable counts as loaded instead of being requested
    // forever.
    if (event.Bad > 0 && event.Clear && _reasked.insert(event.Panel).second) {
        Base::Log::Warning("[ZELK] envanter: panel {0} kaydı okunamadı ({1}) → bir kez yeniden isteniyor", event.Panel,
                           event.Bad);
        RequestPanel(event.Panel);
    } else
        _loadedPanels.insert(event.Panel);

    // Raised after the last record, so listeners see the finished panel and not a half-filled one.
    for (const int32_t panel : touched.Panels)
        Changed(panel);
    // The slot is read now rather than remembered: if one item left it and another came in,
    // listeners get the new one.
    for (const int32_t position : touched.Worn)
        EquipmentChanged.Raise(position, Equipped(position));
}

// Is for moves the server reports on its own account or as an echo. The comparison ignores order,
// so the two halves of a swap match whichever comes first.
void ZelkInventory::OnPositions(const ItemPosEvent& event)
{
    // A server that repeats the player's own move confirms it. Done again, a swap would be undone.
    const auto echoed = std::ranges::find_if(
        _unconfirmed.Sent, [&](const Moves& sent) { return std::ranges::is_permutation(sent, event.Moves, SameMove); });
    if (echoed != _unconfirmed.Sent.end()) {
        // One echo settles one sent move. The same move sent twice has two entries and waits for
        // two echoes.
        _unconfirmed.Sent.erase(echoed);
        return;
    }
    for (const ItemMove& move : Table.Move(event.Moves)) {
        Changed(move.SrcPanel);
        Changed(move.DstPanel);
    }
}

/// Also before something leaves: the server may send it anew, in one piece or in two.
void ZelkInventory::ExpectMore(const ZelkItem& item)
{
    if (ZelkPanels::IsBagSource(item.Panel))
        MyNode().Get<ZelkArrivals>()->Expect(item.ExcelId);
}

void ZelkInventory::OnRemovals(const ItemRemoveEvent& event)
{
    for (const auto& entry : event.Entries) {
        const ItemPtr item = Find(entry.Erid);
        if (!item)
            continue;
        ExpectMore(*item);
        // Panel, X and IsEquipped are read further down, so Table.Remove must leave the item's own
        // place as it was.
        Table.Remove(*item);
        // The buy-back list gets a clone, so later count changes to it do not reach the item that
        // listeners of ItemRemoved hold.
        if (event.Reason == Sold)
            _buyBack.push_back(item->Clone());
        else if (event.Reason == UsedUp)
            Used(*item);
        ItemRemoved.Raise(item);
        Changed(item->Panel);
        if (item->IsEquipped())
            EquipmentChanged.Raise(item->X, nullptr);
    }
}

void ZelkInventory::OnCounts(const ItemCountEvent& event)
{
    for (const auto& entry : event.Entries) {
        // For a sale the entry speaks of the copy in the buy-back list. The bag stack is left
        // alone, and an erid not in that list is ignored.
        if (event.Reason == Sold) {
            if (const auto sold = std::ranges::find(_buyBack, entry.Erid, &ZelkItem::Erid); sold != _buyBack.end())
                (*sold)->Count = entry.Count;
            continue;
        }
        const ItemPtr item = Find(entry.Erid);
        if (!item)
            continue;
        // Called before the new count is set, so the clone that ItemUsed hands out has the count
        // from before the use.
        if (event.Reason == UsedUp)
            Used(*item);
        ExpectMore(*item);
        // A count of 0 removes the item only when it was used up. With another reason the item
        // stays in the table with Count 0.
        if (entry.Count > 0 || event.Reason != UsedUp) {
            item->Count = entry.Count;
            ItemChanged.Raise(item);
        } else {
            Table.Remove(*item);
            ItemRemoved.Raise(item);
        }
        Changed(item->Panel);
    }
}

void ZelkInventory::OnOpenCells(const Message& m)
{
    // Four flag bytes are packed in two parameters, high byte first: Para2 = 0x0102 gives 1 and 2,
    // then Para3 gives the last two.
    _panelFlags = {uint8_t(m.Para2 >> 8), uint8_t(m.Para2), uint8_t(m.Para3 >> 8), uint8_t(m.Para3)};
    PanelFlagsKnown = true;
    CellUpdates++;
    for (const int32_t panel : FlagPanels)
        CellsChanged.Raise(panel, OpenCells(panel));
    Changed(ZelkPanels::Bag);
}

void ZelkInventory::OnMoney(const MoneyEvent& event)
{
    enum : int16_t { AtLogin = -1, Paid = 0, FromGround = 1 };
    constexpr uint32_t noDepotMoney = 9;
    // The mode is read as signed, so 65535 on the wire becomes -1, AtLogin.
    const int16_t mode = int16_t(event.Mode);
    const bool unchanged = event.BoundDelta == 0 && event.FreeDelta == 0;
    // In the login message ChangeType carries the depot money. It is taken so only while Money is
    // still negative, that is before a first amount has come, hence before SetMoney below.
    if (mode == AtLogin && event.ChangeType != noDepotMoney && unchanged && Money < 0)
        DepotMoney = event.ChangeType;
    SetMoney(event.Bound, event.Free, event.BoundDelta, event.FreeDelta);
    // Widened before adding, so two large 32-bit changes cannot overflow.
    const int64_t sum = int64_t(event.BoundDelta) + event.FreeDelta;
    // A negative sum brings its own minus sign, so only a gain gets a plus: 30 shows as +30 and
    // -30 as -30.
    if (mode == Paid && !unchanged)
        Say(Format(sum > 0 ? "+{0} para" : "{0} para", sum));
    else if (mode == FromGround)
        Say(Format("Yerden para toplandı (+{0})", sum));
}

void ZelkInventory::OnPicked(const Protocol::Game::PickItemInfo& info)
{
    Picks++;
    const int32_t excelId = int32_t(info.ExcelId);
    const ZelkPickInfo pick{.ExcelId = excelId, .Count = info.Count, .Erid = info.Erid, .Name = ZelkItemDb::Name(excelId)};
    ItemPicked.Raise(pick);
    // Counts of 0 and 1 are shown without a number.
    Say(pick.Count < 2 ? pick.Name + " aldınız." : Format("{0} ×{1} aldınız.", pick.Name, pick.Count));
}

}
