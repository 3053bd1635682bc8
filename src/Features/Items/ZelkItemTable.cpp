/*
 * Holds the items under two indexes, by erid and by cell, and keeps the two in step. The cell
 * index is keyed by an item's own Panel, X and Y, so those fields have to change together with it,
 * as they do in Seat. Put, Remove and Clear update both indexes, while Move only reseats items
 * that are already held.
 */
#include "Features/Items/ZelkItemTable.h"

#include "Protocol/Game/Items/ItemMessages.h"

namespace Zelk::Items {

using Protocol::Game::ItemMove;

ItemPtr ZelkItemTable::At(const ZelkCell& cell) const
{
    const auto found = _byCell.find(cell);
    return found == _byCell.end() ? nullptr : found->second;
}

ItemPtr ZelkItemTable::Find(uint32_t erid) const
{
    const ItemPtr* item = _byErid.Find(erid);
    return item ? *item : nullptr;
}

ItemList ZelkItemTable::Where(const ItemTest& test) const
{
    ItemList items;
    for (const auto& [erid, item] : _byErid)
        if (test(*item))
            items.push_back(item);
    return items;
}

ItemList ZelkItemTable::All() const
{
    return Where([](const ZelkItem&) { return true; });
}

ItemList ZelkItemTable::InPanel(int32_t panel) const
{
    return Where([panel](const ZelkItem& item) { return item.Panel == panel; });
}

// Adds in 64 bits and clamps at the end: two stacks of 2,000,000,000 give 2,147,483,647 instead of
// wrapping to a negative number.
int32_t ZelkItemTable::Count(int32_t panel, int32_t excelId) const
{
    int64_t count = 0;
    for (const auto& [erid, item] : _byErid)
        if (item->Panel == panel && item->ExcelId == excelId)
            count += item->Count;
    return int32_t(std::clamp<int64_t>(count, INT32_MIN, INT32_MAX));
}

// With a width of 8, i = 10 is X 2, Y 1. A width of zero or less ends the loop before the
// division.
std::optional<ZelkCell> ZelkItemTable::FreeCell(int32_t panel, int32_t width, int32_t cells) const
{
    for (int32_t i = 0; i < cells && width > 0; i++)
        if (const ZelkCell cell{panel, i % width, i / width}; !_byCell.contains(cell))
            return cell;
    return std::nullopt;
}

ZelkItemTable::Replaced ZelkItemTable::Put(const ItemPtr& item)
{
    Replaced replaced{.Older = Find(item->Erid), .Displaced = nullptr};
    // The old cell is freed before the new one is looked up. Otherwise an update that stays in its
    // cell would find its own older record there and report it as Displaced.
    if (replaced.Older)
        _byCell.erase(replaced.Older->Cell());
    replaced.Displaced = At(item->Cell());
    if (replaced.Displaced)
        _byErid.Remove(replaced.Displaced->Erid);
    _byErid.Set(item->Erid, item);
    _byCell[item->Cell()] = item;
    return replaced;
}

void ZelkItemTable::Remove(const ZelkItem& item)
{
    // Goes by the held record's cell, since the argument may be another copy of the item with a
    // different position.
    if (const ItemPtr held = Find(item.Erid)) {
        _byCell.erase(held->Cell());
        _byErid.Remove(held->Erid);
    }
}

void ZelkItemTable::Clear()
{
    _byCell.clear();
    _byErid.Clear();
}

void ZelkItemTable::Seat(const ItemPtr& item, const ZelkCell& cell)
{
    item->Panel = cell.Panel;
    item->X = cell.X;
    item->Y = cell.Y;
    _byCell[cell] = item;
}

std::vector<ItemMove> ZelkItemTable::Move(const std::vector<ItemMove>& moves)
{
    std::vector<ItemMove> done;
    ItemList lifted, displaced;
    std::vector<ZelkCell> left;
    // Lifts every item before any is put down, which is what lets two change places. A source that
    // is empty, or named a second time, is skipped; lifted and done grow together, so index i
    // means the same move in both.
    for (const ItemMove& move : moves)
        if (const ItemPtr item = At({move.SrcPanel, move.SrcX, move.SrcY})) {
            _byCell.erase(item->Cell());
            left.push_back(item->Cell());
            lifted.push_back(item);
            done.push_back(move);
        }
    for (size_t i = 0; i < lifted.size(); i++) {
        const ZelkCell to{done[i].DstPanel, done[i].DstX, done[i].DstY};
        if (const ItemPtr there = At(to))
            displaced.push_back(there);
        Seat(lifted[i], to);
    }
    // As many cells were left as items were put down, so one is free for each that was in the way.
    for (const ItemPtr& item : displaced) {
        const ZelkCell to = *std::ranges::find_if(left, [this](const ZelkCell& cell) { return !_byCell.contains(cell); });
        // Written before Seat, which overwrites the position that the move starts from. If A moves
        // onto B alone, B's move to A's old cell is added here, after A's.
        done.push_back({item->Panel, item->X, item->Y, to.Panel, to.X, to.Y});
        Seat(item, to);
    }
    return done;
}

}
