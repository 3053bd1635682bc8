#pragma once

#include "Features/Items/ZelkItem.h"

#include <unordered_map>

namespace Zelk::Protocol::Game {
struct ItemMove;
}

namespace Zelk::Items {

using ItemTest = std::function<bool(const ZelkItem&)>;

/// Where a player's items lie. Whatever it is told, an item has one cell and a cell has one item. Lists are in the order in
/// which the items came; null means that there is none.
class ZelkItemTable {
public:
    ItemPtr At(const ZelkCell& cell) const;
    ItemPtr Find(uint32_t erid) const;
    ItemList Where(const ItemTest& test) const;
    ItemList All() const;
    ItemList InPanel(int32_t panel) const;
    int32_t Count(int32_t panel, int32_t excelId) const;                                    // pieces
    std::optional<ZelkCell> FreeCell(int32_t panel, int32_t width, int32_t cells) const;    // row by row, among the first `cells`

    struct Replaced {
        ItemPtr Older;        // the record that the item had
        ItemPtr Displaced;    // another item that lay in its cell, and is gone
    };
    Replaced Put(const ItemPtr& item);
    void Remove(const ZelkItem& item);
    void Clear();

    /// All at once, so that two items can change places. One that is in the way goes to a cell that the others have left.
    /// Gives the moves that took place.
    std::vector<Protocol::Game::ItemMove> Move(const std::vector<Protocol::Game::ItemMove>& moves);

private:
    struct CellHash {
        size_t operator()(const ZelkCell& cell) const { return size_t(cell.Panel) * 4099 + size_t(cell.Y) * 64 + size_t(cell.X); }
    };
    void Seat(const ItemPtr& item, const ZelkCell& cell);

    Base::OrderedMap<uint32_t, ItemPtr> _byErid;
    std::unordered_map<ZelkCell, ItemPtr, CellHash> _byCell;
};

}
