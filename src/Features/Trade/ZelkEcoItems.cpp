/*
 * Keeps one store of items and money for each link and follows the server's messages about them.
 * While an inventory is attached, its table is the one read and changed, and item messages are
 * left to it; without one, the messages are parsed here into the store's own table. Money and wear
 * messages are handled in both cases. Changes are applied first and announced afterwards, so a
 * subscriber reads the new state.
 */
#include "Features/Trade/ZelkEcoItems.h"

#include "Base/Bytes.h"
#include "Base/Text.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Game/Notices/ZelkNoticeOut.h"

namespace Zelk::Economy {

using Base::Format;
using Base::Load;
using Base::Refusal;
using Protocol::Game::ItemMove;
using Protocol::Game::ArchiveExtensions::Pack;
using namespace Protocol::Game::FmiCmd;

namespace {

constexpr uint32_t LevelProperty = 3;

std::map<const Systems::ZelkLink*, ZelkEcoItems*>& Stores()
{
    static auto* const stores = new std::map<const Systems::ZelkLink*, ZelkEcoItems*>();    // links may outlive any static
    return *stores;
}

/// The whole records of a payload, at most so many.
template <typename Record>
std::vector<Record> RecordsOf(std::string_view data, size_t most = SIZE_MAX)
{
    // The count is capped by the whole records that the data really holds, so no read goes past
    // its end. With records of 12 bytes, 30 bytes give 2, and the last 6 are dropped without a
    // word.
    std::vector<Record> records;
    for (size_t i = 0; i < std::min(most, data.size() / sizeof(Record)); i++)
        records.push_back(Load<Record>(data, i * sizeof(Record)));
    return records;
}

// Keeps the first of each value in order: {5, 2, 5} becomes {5, 2}.
std::vector<int32_t> Distinct(const std::vector<int32_t>& values)
{
    std::vector<int32_t> distinct;
    for (const int32_t value : values)
        if (std::ranges::find(distinct, value) == distinct.end())
            distinct.push_back(value);
    return distinct;
}

}

ZelkEcoItems& ZelkEcoItems::For(Systems::ZelkLink& link)
{
    // A reference to the map's own slot, so the assignment below registers the store. std::map
    // keeps it valid even when other links are added meanwhile.
    ZelkEcoItems*& store = Stores()[&link];
    if (!store) {
        store = new ZelkEcoItems(link);
        // The link owns the store through a subscription to itself.
        link.Keep(link.LeftWorld.Subscribe([owned = std::shared_ptr<ZelkEcoItems>(store)] {}));
    }
    return *store;
}

// Takes the entry out, or a later link at the same address would be given a store that no longer
// exists.
ZelkEcoItems::~ZelkEcoItems() { Stores().erase(&Link); }

void ZelkEcoItems::SetInventory(const Engine::Ref<Items::ZelkInventory>& inventory)
{
    // Needed for more than speed: a second call with null would otherwise clear the store's own
    // table, which is the one in use then.
    if (inventory == _inventory)
        return;
    // When an inventory is attached, the store's own records are dropped in favour of that one's.
    // When it is detached, they are filled again with clones, so later changes here do not reach
    // the items the inventory still holds. This has to come before _inventory is replaced below.
    _table.Clear();
    if (_inventory && !inventory)    // it goes on from what the inventory had
        for (const ItemPtr& item : _inventory->All())
            _table.Put(item->Clone());
    _inventory = inventory;
    _relay = inventory ? inventory->PanelChanged.Subscribe([this](int32_t panel) { PanelChanged.Raise(panel); })
                       : Base::Subscription();
}

// Lookups and changes choose the table here. It is const yet gives a table that can be changed,
// which is why _table is mutable.
Items::ZelkItemTable& ZelkEcoItems::Table() const { return _inventory ? _inventory->Table : _table; }

std::optional<ZelkCell> ZelkEcoItems::FreeCell(int32_t panel, int32_t width, int32_t height, int32_t limit) const
{
    // The limit caps the cells searched: 8 × 10 with a limit of 30 passes on 30, and without a
    // limit 80.
    return Table().FreeCell(panel, width, std::min(limit, width * height));
}

bool ZelkEcoItems::HasMoney(int64_t price) const
{
    // An unknown sum of -1 counts as nothing. With -1 free and 500 bound, a price of 500 is met;
    // added as they stand, the two would give 499.
    return std::max<int64_t>(FreeMoney, 0) + std::max<int64_t>(BoundMoney, 0) >= price;
}

Refusal ZelkEcoItems::Move(const ItemPtr& item, int32_t dstPanel, int32_t dx, int32_t dy)
{
    return item ? Move(item->Panel, item->X, item->Y, dstPanel, dx, dy) : "eşya yok";
}

Refusal ZelkEcoItems::Move(int32_t srcPanel, int32_t sx, int32_t sy, int32_t dstPanel, int32_t dx, int32_t dy)
{
    if (!Link.InWorld)
        return "oyunda değil";
    // Only the source is checked here; whether the target cell is taken is not.
    if (!At(srcPanel, sx, sy))
        return Format("({0},{1},{2}) boş", srcPanel, sx, sy);
    if (Refusal no = _inventory ? _inventory->RefuseEquipLocked(srcPanel, dstPanel) : Refusal())
        return no;
    // An inventory with a client makes the move itself. The lock above is tested first, so it
    // holds on both paths.
    if (_inventory && _inventory->client)
        return _inventory->Move(srcPanel, sx, sy, dstPanel, dx, dy);
    Link.Raw(FMI_CTOS_ER_UPDATEUIITEMPOS, 1, 0, 0, Pack(srcPanel, sx, sy, dstPanel, dx, dy),
             Format("4212 ({0},{1},{2}) → ({3},{4},{5})", srcPanel, sx, sy, dstPanel, dx, dy));
    // The move is applied at once, without waiting for an answer from the server.
    Table().Move({{srcPanel, sx, sy, dstPanel, dx, dy}});
    PanelChanged.Raise(srcPanel);
    PanelChanged.Raise(dstPanel);
    return {};
}

Refusal ZelkEcoItems::Split(const ItemPtr& item, int32_t dstPanel, int32_t dx, int32_t dy, int32_t count)
{
    if (!item)
        return "eşya yok";
    // At least one piece has to stay behind: a stack of 10 allows 1 to 9, and a stack of 1 cannot
    // be split.
    if (count < 1 || count >= item->Count)
        return Format("adet {0} geçersiz (yığın {1})", count, item->Count);
    if (At(dstPanel, dx, dy))
        return "hedef dolu";
    if (_inventory && _inventory->IsBeingSorted(item))
        return Items::ZelkWorkPanel::HasMoved;
    // Unlike Move, this leaves the table alone; the new stack appears when the server's item
    // messages report it.
    Link.Raw(FMI_CTOS_ER_SPLIT_ITEM, None, None, None, Pack(item->Panel, item->X, item->Y, dstPanel, dx, dy, count),
             Format("4323 böl ({0},{1},{2}) → ({3},{4},{5}) × {6}", item->Panel, item->X, item->Y, dstPanel, dx, dy, count));
    return {};
}

void ZelkEcoItems::ClearPanel(int32_t panel)
{
    // The list is taken before the first removal, so the loop does not walk over what it changes.
    const ItemList items = InPanel(panel);
    for (const ItemPtr& item : items)
        Table().Remove(*item);
    if (!items.empty())
        Notify({panel});
}

void ZelkEcoItems::Notify(const std::vector<int32_t>& panels)
{
    // With an inventory the news goes through it, and the relay from SetInventory passes its event
    // on here. Raising PanelChanged as well would tell subscribers twice.
    for (const int32_t panel : Distinct(panels))
        _inventory ? _inventory->Changed(panel) : PanelChanged.Raise(panel);
}

void ZelkEcoItems::OnEvent(const Net::NetEvent& e)
{
    if (const auto* raw = e.As<Net::RawGameEvent>()) {
        switch (raw->Msg.Cmd) {
        case FMI_STOC_SETMONEY: return OnMoney(raw->Msg);
        case FMI_STOC_OPERATE_DEPOT_MONEY_AND_POINT: return OnDepotMoney(raw->Msg);
        case FMI_STOC_UPDATEITEMWEAR: return OnWear(raw->Msg);
        default: return _inventory ? void() : OnItemMessage(raw->Msg);
        }
    }
    if (const auto* contents = e.As<Net::ItemUpdateEvent>(); contents && _inventory) {
        // Adds one for each faulty message, not for each record: 3 bad records with bytes left
        // over still count as 1. An empty key map leaves the earlier one in place.
        BadRecords += contents->Bad > 0 || contents->Leftover > 0;
        if (!contents->KeyMap.empty())
            KeyMap = contents->KeyMap;
    } else if (const auto* update = e.As<Net::PropUpdateEvent>(); update && update->Crid == Link.SelfCrid) {
        if (const Net::PropValue* level = update->TryGet(LevelProperty))
            Level = int32_t(level->I);
    }
}

void ZelkEcoItems::OnItemMessage(const Message& m)
{
    switch (m.Cmd) {
    case FMI_STOC_UPDATEUIITEM: return OnContents(m);
    case FMI_STOC_UPDATEUIITEMPOS: return OnPositions(m);
    case FMI_STOC_REMOVEUIITEM: return OnRemovals(m);
    case FMI_STOC_UPDATEITEMCONTAIN: return OnCounts(m);
    }
}

void ZelkEcoItems::OnContents(const Message& m)
{
    enum : uint16_t { Clear = 1, WithKeyMap = 2 };
    constexpr size_t keyMapSize = 24;
    // None means that no flags were given and must not be read as bits.
    const uint16_t flags = m.Para3 == None ? 0 : m.Para3;
    // With the Clear flag the message replaces the panel; without it the records are added to what
    // is there.
    for (const ItemPtr& item : flags& Clear ? InPanel(m.Para1) : ItemList())
        _table.Remove(*item);

    std::string_view rest = m.Data;
    bool readable = true;
    for (uint16_t i = 0; readable && i < m.Para2 && m.Para2 != None; i++) {
        int32_t consumed = 0;
        const auto record = Items::ItemWholeInfo::TryRead(rest, consumed);
        // A record that cannot be read ends the loop, since its length is what tells where the
        // next one starts. Those read before it stay in the table.
        if ((readable = record.has_value())) {
            const ItemPtr item = Items::ZelkItem::From(*record);
            // The panel comes from the message header and overrides whatever the record gave.
            item->Panel = m.Para1;
            _table.Put(item);
            rest.remove_prefix(size_t(consumed));
        }
    }
    // The key map is the last 24 bytes: of 30 left over, it starts at byte 6. Otherwise an
    // unreadable record or any remainder counts as bad. If the flag is set but nothing is left,
    // the old key map stays and nothing is counted.
    if (readable && (flags & WithKeyMap) && rest.size() >= keyMapSize)
        KeyMap = rest.substr(rest.size() - keyMapSize);
    else if (!readable || !rest.empty())
        BadRecords++;
    PanelChanged.Raise(m.Para1);
}

void ZelkEcoItems::OnPositions(const Message& m)
{
    std::vector<int32_t> panels;
    for (const ItemMove& move : _table.Move(RecordsOf<ItemMove>(m.Data)))
        panels.push_back(move.DstPanel);
    Notify(panels);
}

void ZelkEcoItems::OnRemovals(const Message& m)
{
    std::vector<int32_t> panels;
    for (const auto& entry : RecordsOf<Protocol::Game::ItemSlotRef>(m.Data, m.Para1)) {
        if (const ItemPtr item = At(entry.Panel, entry.X, entry.Y))
            _table.Remove(*item);
        // The panel is announced even if the cell was already empty.
        panels.push_back(entry.Panel);
    }
    Notify(panels);
}

void ZelkEcoItems::OnCounts(const Message& m)
{
    std::vector<int32_t> panels;
    for (const auto& entry : RecordsOf<Protocol::Game::ItemCountRef>(m.Data, m.Para1)) {
        // The Erid must match too, or a late count would land on another item that has since taken
        // the cell.
        if (const ItemPtr item = At(entry.Panel, entry.X, entry.Y); item && item->Erid == entry.Erid)
            item->Count = entry.Count;
        panels.push_back(entry.Panel);
    }
    Notify(panels);
}

void ZelkEcoItems::OnWear(const Message& m)
{
    constexpr size_t kindAt = 4, wearAt = 8, size = 12;
    WearMessages++;
    // A short payload or a missing panel ends as "no item", just like an empty cell.
    const ItemPtr item = m.Data.size() < size || m.Para1 == None ? nullptr : At(m.Para1, m.Para2, m.Para3);
    if (!item || item->ExcelId != Load<int32_t>(m.Data, kindAt))
        return;
    // ApplyWear runs before the event is raised, so subscribers see the item with its new wear and
    // get the old one as a number.
    WearChanged.Raise(item, item->ApplyWear(Load<int32_t>(m.Data, wearAt)));
    Notify({m.Para1});
}

void ZelkEcoItems::OnMoney(const Message& m)
{
    constexpr size_t boundAt = 4, boundChangeAt = 8, freeAt = 12, freeChangeAt = 16, size = 20;
    if (m.Data.size() < size)
        return;
    // The sums are unsigned while the changes further down are signed, as a change may be a loss.
    // Read as signed, 3000000000 would turn into -1294967296 and pass for unknown.
    BoundMoney = Load<uint32_t>(m.Data, boundAt);
    FreeMoney = Load<uint32_t>(m.Data, freeAt);
    MoneyChanged.Raise();
    // Other values of Para1 update the sums without a chat line.
    if (m.Para1 <= 1)
        Tell(UI::ZelkUiNotify::Kind::Chat, "para",
             MoneyLine(Load<int32_t>(m.Data, boundChangeAt), Load<int32_t>(m.Data, freeChangeAt)), "4476:P2-A");
}

void ZelkEcoItems::OnDepotMoney(const Message& m)
{
    constexpr size_t freeAt = 4, size = 24;
    if ((m.Para1 != 1 && m.Para1 != 4) || m.Data.size() != size)
        return;
    FreeMoney = Load<uint32_t>(m.Data, freeAt);    // unsigned, as in every other message: a negative sum would mean "unknown"
    // The inventory gets its own Money back, so its free money is the part that changes here.
    if (_inventory)
        _inventory->SetMoney(_inventory->Money, FreeMoney, 0, 0);
    MoneyChanged.Raise();
}

void ZelkEcoItems::OnEnteredWorld()
{
    if (Link.SelfInit)
        Level = Link.SelfInit->Level;
}

void ZelkEcoItems::OnLeftWorld()
{
    KeyMap.reset();
    // Collected before the table is cleared, as nothing tells afterwards which panels had items.
    std::vector<int32_t> panels;
    for (const ItemPtr& item : Table().All())
        panels.push_back(item->Panel);
    Table().Clear();
    Level = 0;
    FreeMoney = BoundMoney = -1;

    // Makes a handler that logs what a subscriber threw, under the name of the event.
    const auto noting = [this](const char* event) {
        return [this, event](std::string_view, const std::exception_ptr& error) {
            Ev(Format("{0} abonesi fırlattı: {1}", event, Base::Message(error)), true);
        };
    };
    for (const int32_t panel : Distinct(panels))
        PanelChanged.RaiseEach(noting("PanelChanged"), panel);
    MoneyChanged.RaiseEach(noting("MoneyChanged"));
}

std::string ZelkEcoItems::MoneyLine(int64_t money, int64_t freeMoney)
{
    constexpr uint32_t gained = 4476, lost = 4477, freeGained = 4478, freeLost = 4479;
    const auto line = [](int64_t amount, uint32_t gain, uint32_t loss) {
        if (amount == 0)
            return std::string();
        return Base::Replace(UI::ZelkNoticeOut::T(amount > 0 ? gain : loss), "&001",
                             UI::ZelkNoticeOut::MoneyJyt(amount > 0 ? amount : -amount));
    };
    const std::string bound = line(money, gained, lost), free = line(freeMoney, freeGained, freeLost);
    // A blank goes in only between two texts that would touch. 50 and -20 give the gain text, a
    // blank if needed, and the loss text with 20; 0 and 0 give an empty string.
    const bool touches = !bound.empty() && !free.empty() && !bound.ends_with(' ');    // gold and silver end with a blank
    return bound + (touches ? " " : "") + free;
}

}
